namespace Talveria.Art.Sounds;

/// <summary>The basic waves and instruments that sounds are mixed from.</summary>
public static class Synth
{
    /// <summary>A sine tone that may glide to another pitch. The higher its fall, the faster it decays.</summary>
    public static Sound Tone(double seconds, double from, double to = 0, double fall = 5, double attack = .003) =>
        Draw(seconds, from, to, fall, attack, phase => Math.Sin(2 * Math.PI * phase));

    /// <summary>A tone with overtones, like a small horn.</summary>
    public static Sound Reed(double seconds, double from, double to = 0, double fall = 3, double attack = .01) =>
        Draw(seconds, from, to, fall, attack, phase =>
            Math.Sin(2 * Math.PI * phase) + .5 * Math.Sin(4 * Math.PI * phase) + .33 * Math.Sin(6 * Math.PI * phase)
                + .2 * Math.Sin(8 * Math.PI * phase) + .1 * Math.Sin(12 * Math.PI * phase));

    /// <summary>White noise. Filters turn it into wind, cloth, sand or steel.</summary>
    public static Sound Noise(double seconds, double fall = 5, double attack = .002, int seed = 1)
    {
        var dice = new Dice(seed);
        return Draw(seconds, 1, 0, fall, attack, _ => dice.Next());
    }

    public static Sound Mix(this IEnumerable<Sound> sounds) => sounds.Aggregate((sum, next) => sum + next);

    /// <summary>A struck bar or bell. It sounds like metal because its overtones are not whole multiples.</summary>
    public static Sound Bell(double seconds, double hertz, double fall = 5) =>
        Tone(seconds, hertz, fall: fall) + Tone(seconds, hertz * 2.76, fall: fall * 1.7) * .45
            + Tone(seconds, hertz * 5.4, fall: fall * 2.6) * .22 + Tone(seconds * .5, hertz * 8.93, fall: fall * 2) * .1;

    /// <summary>A plucked string (Karplus-Strong synthesis).</summary>
    public static Sound Pluck(double seconds, double hertz, double softness = .5, int seed = 1)
    {
        // The ring buffer, the averaging (half a sample) and an all-pass filter together delay by one period.
        var period = Sound.Rate / hertz - .5;
        var ring = new double[(int)(period - .1)];
        var fraction = period - ring.Length;
        var tune = (1 - fraction) / (1 + fraction);

        var dice = new Dice(seed);
        double soft = 0;
        for (var i = 0; i < ring.Length; i++)
        {
            soft += (dice.Next() - soft) * (1 - softness * .85);
            ring[i] = soft;
        }

        // High strings decay faster.
        var loss = Math.Pow(.001, 1 / (hertz * Math.Clamp(1400 / hertz, 2.4, 6)));
        var samples = new float[Sound.Count(seconds)];
        double before = 0, into = 0, outOf = 0;
        var at = 0;
        for (var i = 0; i < samples.Length; i++)
        {
            var now = ring[at];
            samples[i] = (float)now;
            var average = (now + before) * .5 * loss;
            outOf = tune * (average - outOf) + into;
            before = now;
            into = average;
            ring[at] = outOf;
            at = at + 1 == ring.Length ? 0 : at + 1;
        }
        return new Sound(samples).HighPass(60).Envelope((0, 1), (.9, 1), (1, 0));
    }

    /// <summary>
    /// A voice: a buzz, filtered by the three formants of each vowel. Size 1 is a person, 2 a monster twice as large.
    /// The vowels, "aeiou" or a hummed "m", blend into each other.
    /// </summary>
    public static Sound Voice(double seconds, double from, double to, string vowels, double size = 1, double breath = .15, double fall = 1.5, int seed = 1)
    {
        var dice = new Dice(seed);
        double phase = 0, wobble = 0, before = 0;
        var count = Sound.Count(seconds);
        var buzz = new float[count];
        for (var i = 0; i < count; i++)
        {
            var time = i / (double)count;
            wobble += (dice.Next() * .03 - wobble) * .004;
            phase += from * Math.Pow(to / from, time) * (1 + wobble * 6) / Sound.Rate;
            phase -= Math.Floor(phase);

            // The vocal folds open slowly and close abruptly.
            var pulse = phase < .6 ? Math.Pow(Math.Sin(Math.PI * phase / .6), 2) * phase / .6 : 0;

            // The lips let high frequencies pass better than low ones.
            buzz[i] = (float)((pulse - .96 * before) * 9 + dice.Next() * breath * .4);
            before = pulse;
        }

        var spoken = new float[count];
        var parts = Math.Max(1, vowels.Length - 1);
        for (var formant = 0; formant < 3; formant++)
        {
            var gain = formant switch { 0 => 1, 1 => .6, _ => .3 };
            for (var part = 0; part < parts; part++)
            {
                var a = Formants(vowels[part])[formant] / size;
                var b = Formants(vowels[Math.Min(part + 1, vowels.Length - 1)])[formant] / size;
                var first = count * part / parts;
                var last = count * (part + 1) / parts;

                // Each piece starts a little early, so that the filter has settled when its output is used.
                var lead = Math.Min(first, 600);
                var piece = new Sound(buzz[(first - lead)..last]).BandPass(a, b, 7);
                for (var i = first; i < last; i++)
                    spoken[i] += (float)(gain * 7 * piece.Samples[i - first + lead]);
            }
        }
        return new Sound(spoken).Envelope((0, 0), (.08, 1), (.08 + .5 / fall, .8), (1, 0));
    }

    static double[] Formants(char vowel) => vowel switch
    {
        'a' => [750, 1200, 2500],
        'e' => [480, 1900, 2550],
        'i' => [300, 2250, 3000],
        'o' => [450, 820, 2500],
        'u' => [320, 700, 2300],
        _ => [250, 1100, 2200],
    };

    static Sound Draw(double seconds, double from, double to, double fall, double attack, Func<double, double> wave)
    {
        var samples = new float[Sound.Count(seconds)];
        var glide = to <= 0 ? 1 : Math.Pow(to / from, 1.0 / samples.Length);
        var rise = Math.Max(1, Sound.Count(attack));
        var end = Math.Min(samples.Length / 4 + 1, Sound.Count(.01));
        var phase = 0.0;
        var loudness = 1.0;
        var loss = Math.Exp(-fall / samples.Length);
        for (var i = 0; i < samples.Length; i++, from *= glide, loudness *= loss)
        {
            phase += from / Sound.Rate;
            samples[i] = (float)(wave(phase) * loudness * Math.Min(1, i / (double)rise) * Math.Min(1, (samples.Length - 1 - i) / (double)end));
        }
        return new(samples);
    }
}

/// <summary>Random numbers from -1 to 1 that are the same on every machine and in every version.</summary>
public sealed class Dice(int seed)
{
    uint _state = (uint)seed * 2654435761u ^ 0x9E3779B9u;

    public double Next()
    {
        _state ^= _state << 13;
        _state ^= _state >> 17;
        _state ^= _state << 5;
        return _state / (double)uint.MaxValue * 2 - 1;
    }
}
