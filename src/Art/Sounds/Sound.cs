namespace Talveria.Art.Sounds;

/// <summary>A mono sound, with operations that mix, scale, delay and filter it. Each returns a new sound.</summary>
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

    /// <summary>Delays the sound by adding silence before it.</summary>
    public Sound At(double seconds)
    {
        var moved = new float[Count(seconds) + samples.Length];
        samples.CopyTo(moved, moved.Length - samples.Length);
        return new(moved);
    }

    /// <summary>A low-pass filter. Its cutoff frequency may glide to another.</summary>
    public Sound LowPass(double from, double to = 0, double resonance = .7) => Filter(from, to, resonance, 1, 0, 0);

    /// <summary>A high-pass filter.</summary>
    public Sound HighPass(double from, double resonance = .7) => Filter(from, 0, resonance, 0, 0, 1);

    /// <summary>A band-pass filter. The higher the resonance, the narrower the band.</summary>
    public Sound BandPass(double from, double to = 0, double resonance = 2) => Filter(from, to, resonance, 0, 1 / resonance, 0);

    /// <summary>Applies a volume envelope. Its times run from 0 to 1.</summary>
    public Sound Envelope(params (double Time, double Gain)[] points)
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

    /// <summary>Makes the volume go up and down.</summary>
    public Sound Tremolo(double hertz, double depth)
    {
        var shaken = new float[samples.Length];
        for (var i = 0; i < samples.Length; i++)
            shaken[i] = (float)(samples[i] * (1 - depth * (.5 + .5 * Math.Sin(2 * Math.PI * hertz * i / Rate))));
        return new(shaken);
    }

    /// <summary>Distorts loud parts softly, which adds warmth and grit.</summary>
    public Sound Drive(double amount) => Each(sample => Math.Tanh(sample * amount) / Math.Tanh(amount));

    /// <summary>Adds the echoes of a room.</summary>
    public Sound AddReverb(double amount, double seconds = .8)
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

    // A state variable filter, which stays stable while its frequency changes.
    Sound Filter(double from, double to, double resonance, double lows, double middles, double highs)
    {
        const int Step = 32;
        var filtered = new float[samples.Length];
        var glide = to <= 0 ? 1 : Math.Pow(to / from, (double)Step / samples.Length);
        var frequency = from;
        var damping = 1 / resonance;
        var g = 0.0;
        double state1 = 0, state2 = 0;
        for (var i = 0; i < samples.Length; i++)
        {
            if (i % Step == 0 && (i == 0 || glide != 1))
            {
                g = Math.Tan(Math.PI * Math.Min(frequency, Rate * .45) / Rate);
                frequency *= glide;
            }
            var high = (samples[i] - (damping + g) * state1 - state2) / (1 + g * (g + damping));
            var band = g * high + state1;
            var low = g * band + state2;
            state1 = g * high + band;
            state2 = g * band + low;
            filtered[i] = (float)(low * lows + band * middles + high * highs);
        }
        return new(filtered);
    }
}
