namespace Talveria.Art.Sounds;

/// <summary>Measures and sets how loud a sound seems to a listener.</summary>
public static class Loudness
{
    const double Ceiling = .89;

    /// <summary>Decibels of the loudest tenth of a second. Low frequencies count less, as they do for the ear.</summary>
    public static double Of(params float[][] channels)
    {
        var window = Sound.Rate / 10;
        var loudest = 0.0;
        var filtered = channels.Select(channel => new Sound(channel).HighPass(180, resonance: .5).Samples).ToArray();
        for (var start = 0; start == 0 || start + window / 2 < filtered[0].Length; start += window / 2)
        {
            var power = 0.0;
            foreach (var channel in filtered)
                for (var i = start; i < Math.Min(start + window, channel.Length); i++)
                    power += channel[i] * channel[i];
            loudest = Math.Max(loudest, power / window / channels.Length);
        }
        return 10 * Math.Log10(loudest + 1e-12);
    }

    /// <summary>Scales a sound to the given loudness. Soft clipping limits its peaks.</summary>
    public static void Level(double decibels, params float[][] channels)
    {
        var gain = Math.Pow(10, (decibels - Of(channels)) / 20);
        foreach (var channel in channels)
            for (var i = 0; i < channel.Length; i++)
                channel[i] = SoftClip(channel[i] * gain);
    }

    static float SoftClip(double sample)
    {
        const double Knee = .6;
        var size = Math.Abs(sample);
        return size <= Knee ? (float)sample : (float)(Math.Sign(sample) * (Knee + (Ceiling - Knee) * Math.Tanh((size - Knee) / (Ceiling - Knee))));
    }
}
