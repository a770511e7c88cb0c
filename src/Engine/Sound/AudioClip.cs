namespace Talveria.Engine;

/// <summary>A sound. Its length is known even without a sound device.</summary>
public sealed class AudioClip
{
    /// <summary>Seconds. A longer clip stays compressed and is decoded while it plays, so that music uses little memory.</summary>
    const double LongLength = 12;

    readonly byte[] _file = [];

    AudioClip(string name, byte[] file)
    {
        var sound = AudioFile.Open(file);
        Name = name;
        Length = (double)sound.Samples / sound.Channels / sound.Rate;
        Channels = sound.Channels;
        Rate = sound.Rate;
        if (IsLong)
        {
            _file = file;
            return;
        }
        Samples = new short[sound.Samples];
        sound.Read(Samples);
    }

    public string Name { get; }

    /// <summary>Seconds.</summary>
    public double Length { get; }

    internal bool IsLong => Length > LongLength;
    internal int Channels { get; }

    /// <summary>Samples per second in each channel.</summary>
    internal int Rate { get; }

    /// <summary>All samples of a short clip; empty for a long one.</summary>
    internal short[] Samples { get; } = [];

    /// <summary>Reads uncompressed WAV and Ogg Vorbis files. Anything else throws <see cref="InvalidDataException"/>.</summary>
    public static AudioClip Read(string name, byte[] file)
    {
        try { return new(name, file); }
        // The decoder throws many types of exceptions for damaged files.
        catch (Exception e) when (e is not OutOfMemoryException)
        {
            throw new InvalidDataException($"The sound \"{name}\" is damaged: {e.Message}", e);
        }
    }

    /// <summary>Opens a long clip at its start.</summary>
    internal AudioFile Open() => AudioFile.Open(_file);
}
