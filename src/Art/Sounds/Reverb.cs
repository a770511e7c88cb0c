namespace Talveria.Art.Sounds;

/// <summary>What comes back from the walls of a room.</summary>
public static class Reverb
{
    // Delays without common divisors, so that no echo stands out.
    static readonly int[] Combs = [1557, 1617, 1491, 1422, 1277, 1356, 1188, 1116];
    static readonly int[] Passes = [225, 556, 441, 341];

    /// <summary>Only the echoes, for both ears. With a loop, the end of the sound still rings at its start.</summary>
    public static (float[] Left, float[] Right) Wet(float[] left, float[] right, double seconds, bool loop = false)
    {
        var centre = new float[left.Length];
        for (var i = 0; i < centre.Length; i++)
            centre[i] = (left[i] + right[i]) * .5f;
        return (Ear(centre, 0, seconds, loop), Ear(centre, 23, seconds, loop));
    }

    static float[] Ear(float[] dry, int spread, double seconds, bool loop)
    {
        var wet = new float[dry.Length];
        foreach (var delay in Combs)
            Comb(dry, wet, delay + spread, seconds, loop);
        foreach (var delay in Passes)
            Pass(wet, delay + spread, loop);
        return wet;
    }

    static void Comb(float[] dry, float[] wet, int delay, double seconds, bool loop)
    {
        var line = new float[delay];
        var feedback = (float)Math.Pow(.001, delay / (seconds * Sound.Rate));
        float soft = 0;
        for (var round = loop ? 0 : 1; round < 2; round++)
        {
            for (var (i, at) = (0, 0); i < dry.Length; i++, at = at + 1 == delay ? 0 : at + 1)
            {
                var back = line[at];
                soft += (back - soft) * .55f;
                line[at] = dry[i] * .12f + soft * feedback;
                if (round == 1)
                    wet[i] += back;
            }
            if (round == 0)
                Turn(line, dry.Length % delay);
        }
    }

    static void Pass(float[] wet, int delay, bool loop)
    {
        var line = new float[delay];
        for (var round = loop ? 0 : 1; round < 2; round++)
        {
            for (var (i, at) = (0, 0); i < wet.Length; i++, at = at + 1 == delay ? 0 : at + 1)
            {
                var (now, back) = (wet[i], line[at]);
                line[at] = now + back * .5f;
                if (round == 1)
                    wet[i] = back - now * .5f;
            }
            if (round == 0)
                Turn(line, wet.Length % delay);
        }
    }

    // The second round begins at the start of the line again.
    static void Turn(float[] line, int steps)
    {
        var turned = new float[line.Length];
        for (var i = 0; i < line.Length; i++)
            turned[i] = line[(i + steps) % line.Length];
        turned.CopyTo(line, 0);
    }
}
