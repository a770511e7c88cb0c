namespace Talveria.Engine;

/// <summary>Decodes a sound file from its start, piece by piece. A damaged file throws when it is opened or read.</summary>
abstract class AudioFile
{
    const int LowestRate = 8000, HighestRate = 192_000;

    /// <summary>1 for mono, 2 for stereo with interleaved samples.</summary>
    public int Channels { get; private set; }

    /// <summary>Samples per second and channel.</summary>
    public int Rate { get; private set; }

    /// <summary>Samples of all channels together.</summary>
    public long Samples { get; private set; }

    public static AudioFile Open(byte[] file) => file.AsSpan().StartsWith("OggS"u8) ? new VorbisFile(file) : new WaveFile(file);

    /// <summary>Fills a buffer with the next samples and returns their number, which is lower than its length only at the end.</summary>
    public abstract int Read(Span<short> buffer);

    /// <summary>Checks and sets the format that the file declares.</summary>
    protected void SetFormat(int channels, int rate, long samples)
    {
        if (channels is not (1 or 2)) throw new InvalidDataException($"It has {channels} channels.");
        if (rate is < LowestRate or > HighestRate) throw new InvalidDataException($"It has {rate} samples a second.");
        if (samples <= 0) throw new InvalidDataException("It holds no sound.");
        Channels = channels;
        Rate = rate;
        Samples = samples;
    }

    /// <summary>Converts a sample between -1 and 1 to 16 bits.</summary>
    protected static short Round(float sample) => (short)Math.Clamp(MathF.Round(sample * -short.MinValue), short.MinValue, short.MaxValue);
}
