namespace Talveria.Art.Sounds;

/// <summary>A row of samples. Sounds are added up, made louder, moved in time and filtered until they sound as they should.</summary>
public sealed class Sound(float[] samples)
{
    public const int Rate = 44100;

    public float[] Samples => samples;

    public static int Count(double seconds) => (int)(seconds * Rate);

    public static Sound operator *(Sound sound, double gain) => sound.Each(sample => sample * gain);

    public static Sound operator +(Sound one, Sound other)
    {
        var (longer, shorter) = one.Samples.Length >= other.Samples.Length ? (one, other) : (other, one);
        var sum = (float[])longer.Samples.Clone();
        for (var i = 0; i < shorter.Samples.Length; i++)
            sum[i] += shorter.Samples[i];
        return new(sum);
    }

    /// <summary>The same sound, so many seconds later.</summary>
    public Sound At(double seconds)
    {
        var moved = new float[Count(seconds) + samples.Length];
        samples.CopyTo(moved, moved.Length - samples.Length);
        return new(moved);
    }

    /// <summary>Only what lies below a pitch, which may glide to another.</summary>
    public Sound Low(double from, double to = 0, double ring = .7) => Filter(from, to, ring, 1, 0, 0);

    /// <summary>Only what lies above a pitch.</summary>
    public Sound High(double from, double ring = .7) => Filter(from, 0, ring, 0, 0, 1);

    /// <summary>Only what lies around a pitch. The more it rings, the narrower.</summary>
    public Sound Band(double from, double to = 0, double ring = 2) => Filter(from, to, ring, 0, 1 / ring, 0);

    /// <summary>Swells and fades along points of time (0 to 1) and loudness.</summary>
    public Sound Shape(params (double Time, double Gain)[] points)
    {
        var shaped = new float[samples.Length];
        var p = 0;
        for (var i = 0; i < samples.Length; i++)
        {
            var time = i / (double)samples.Length;
            while (p < points.Length - 2 && time > points[p + 1].Time)
                p++;
            var a = points[p];
            var b = points[p + 1];
            var part = Math.Clamp((time - a.Time) / (b.Time - a.Time), 0, 1);
            shaped[i] = (float)(samples[i] * (a.Gain + (b.Gain - a.Gain) * part));
        }
        return new(shaped);
    }

    /// <summary>Louder and softer, so many times a second.</summary>
    public Sound Shiver(double hertz, double depth)
    {
        var shaken = new float[samples.Length];
        for (var i = 0; i < samples.Length; i++)
            shaken[i] = (float)(samples[i] * (1 - depth * (.5 + .5 * Math.Sin(2 * Math.PI * hertz * i / Rate))));
        return new(shaken);
    }

    /// <summary>Presses loud parts together, which adds warmth and grit.</summary>
    public Sound Drive(double amount) => Each(sample => Math.Tanh(sample * amount) / Math.Tanh(amount));

    /// <summary>The sound in a room: the sound itself and what comes back from the walls.</summary>
    public Sound Room(double amount, double seconds = .8)
    {
        var padded = new float[samples.Length + Count(seconds)];
        samples.CopyTo(padded, 0);
        var (left, right) = Reverb.Wet(padded, padded, seconds);
        for (var i = 0; i < padded.Length; i++)
            padded[i] += (float)(amount * .5 * (left[i] + right[i]));
        return new(padded);
    }

    Sound Each(Func<double, double> change)
    {
        var changed = new float[samples.Length];
        for (var i = 0; i < changed.Length; i++)
            changed[i] = (float)change(samples[i]);
        return new(changed);
    }

    // A state variable filter, which stays stable while its pitch moves.
    Sound Filter(double from, double to, double ring, double lows, double middles, double highs)
    {
        const int Step = 32;
        var filtered = new float[samples.Length];
        var glide = to <= 0 ? 1 : Math.Pow(to / from, (double)Step / samples.Length);
        var pitch = from;
        var damping = 1 / ring;
        var g = 0.0;
        double one = 0, two = 0;
        for (var i = 0; i < samples.Length; i++)
        {
            if (i % Step == 0 && (i == 0 || glide != 1))
            {
                g = Math.Tan(Math.PI * Math.Min(pitch, Rate * .45) / Rate);
                pitch *= glide;
            }
            var high = (samples[i] - (damping + g) * one - two) / (1 + g * (g + damping));
            var band = g * high + one;
            var low = g * band + two;
            one = g * high + band;
            two = g * band + low;
            filtered[i] = (float)(low * lows + band * middles + high * highs);
        }
        return new(filtered);
    }
}
