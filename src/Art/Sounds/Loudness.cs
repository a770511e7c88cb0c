namespace Talveria.Art.Sounds;

/// <summary>How loud a sound seems, and how to make all of a kind seem equally loud.</summary>
public static class Loudness
{
    const double Ceiling = .89;

    /// <summary>Decibels of the loudest tenth of a second. What lies below hearing's best range counts less.</summary>
    public static double Of(params float[][] ears)
    {
        var window = Sound.Rate / 10;
        var loudest = 0.0;
        var heard = ears.Select(ear => new Sound(ear).High(180, ring: .5).Samples).ToArray();
        for (var start = 0; start == 0 || start + window / 2 < heard[0].Length; start += window / 2)
        {
            var power = 0.0;
            foreach (var ear in heard)
                for (var i = start; i < Math.Min(start + window, ear.Length); i++)
                    power += ear[i] * ear[i];
            loudest = Math.Max(loudest, power / window / ears.Length);
        }
        return 10 * Math.Log10(loudest + 1e-12);
    }

    /// <summary>Makes a sound as loud as asked; peaks that would not fit are rounded off.</summary>
    public static void Level(double decibels, params float[][] ears)
    {
        var gain = Math.Pow(10, (decibels - Of(ears)) / 20);
        foreach (var ear in ears)
            for (var i = 0; i < ear.Length; i++)
                ear[i] = Round(ear[i] * gain);
    }

    static float Round(double sample)
    {
        const double Knee = .6;
        var size = Math.Abs(sample);
        return size <= Knee ? (float)sample : (float)(Math.Sign(sample) * (Knee + (Ceiling - Knee) * Math.Tanh((size - Knee) / (Ceiling - Knee))));
    }
}
