namespace Talveria.Engine;

/// <summary>A sound file, unpacked piece by piece from its start. What is damaged throws, at the opening or on the way.</summary>
abstract class AudioFile
{
    const int LowestRate = 8000, HighestRate = 192_000;

    /// <summary>One or two; their samples take turns.</summary>
    public int Channels { get; private set; }

    /// <summary>Samples of each channel in a second.</summary>
    public int Rate { get; private set; }

    /// <summary>Samples of all channels together.</summary>
    public long Samples { get; private set; }

    public static AudioFile Open(byte[] file) => file.AsSpan().StartsWith("OggS"u8) ? new VorbisFile(file) : new WaveFile(file);

    /// <summary>Fills a piece with the next samples and says how many they are: fewer than it holds only at the end.</summary>
    public abstract int Read(Span<short> piece);

    /// <summary>Takes over what a file says about itself.</summary>
    protected void Describe(int channels, int rate, long samples)
    {
        if (channels is not (1 or 2)) throw new InvalidDataException($"It has {channels} channels.");
        if (rate is < LowestRate or > HighestRate) throw new InvalidDataException($"It has {rate} samples a second.");
        if (samples <= 0) throw new InvalidDataException("It holds no sound.");
        Channels = channels;
        Rate = rate;
        Samples = samples;
    }

    /// <summary>A sample between -1 and 1 as a whole number.</summary>
    protected static short Round(float sample) => (short)Math.Clamp(MathF.Round(sample * -short.MinValue), short.MinValue, short.MaxValue);
}
