namespace Talveria.Art.Sounds;

/// <summary>Computes the echoes of a room.</summary>
public static class Reverb
{
    // Delays of the filters in samples. None is a multiple of another, so that no echo stands out.
    static readonly int[] s_combs = [1557, 1617, 1491, 1422, 1277, 1356, 1188, 1116];
    static readonly int[] s_allPasses = [225, 556, 441, 341];

    /// <summary>Additional delay of the right channel in samples, for a stereo effect.</summary>
    const int Spread = 23;

    /// <summary>Returns only the echoes. In a loop, those of the end continue at the start.</summary>
    public static (float[] Left, float[] Right) Wet(float[] left, float[] right, double seconds, bool loop = false)
    {
        var centre = new float[left.Length];
        for (var i = 0; i < centre.Length; i++)
            centre[i] = (left[i] + right[i]) * .5f;
        return (Echo(centre, 0, seconds, loop), Echo(centre, Spread, seconds, loop));
    }

    static float[] Echo(float[] dry, int spread, double seconds, bool loop)
    {
        // In a loop, the echoes at the start come from its last seconds.
        var lead = loop ? Math.Min(dry.Length, Sound.Count(seconds * 1.2)) : 0;
        var wet = new float[dry.Length];
        foreach (var delay in s_combs)
            Comb(dry, wet, delay + spread, (float)Math.Pow(.001, (delay + spread) / (seconds * Sound.Rate)), lead);
        foreach (var delay in s_allPasses)
            AllPass(wet, delay + spread, lead);
        return wet;
    }

    static void Comb(float[] dry, float[] wet, int delay, float feedback, int lead)
    {
        var line = new float[delay];
        var soft = 0f;
        var at = 0;
        for (var i = -lead; i < dry.Length; i++)
        {
            var back = line[at];
            soft += (back - soft) * .55f;
            line[at] = dry[i < 0 ? i + dry.Length : i] * .12f + soft * feedback;
            if (i >= 0)
                wet[i] += back;
            at = at + 1 == delay ? 0 : at + 1;
        }
    }

    static void AllPass(float[] wet, int delay, int lead)
    {
        var line = new float[delay];
        var at = 0;
        for (var i = -lead; i < wet.Length; i++)
        {
            var now = wet[i < 0 ? i + wet.Length : i];
            var back = line[at];
            line[at] = now + back * .5f;
            if (i >= 0)
                wet[i] = back - now * .5f;
            at = at + 1 == delay ? 0 : at + 1;
        }
    }
}
