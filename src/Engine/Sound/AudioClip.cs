namespace Talveria.Engine;

/// <summary>A sound. How long it lasts is known without any sound device.</summary>
public sealed class AudioClip
{
    /// <summary>Seconds. A longer clip stays packed and is unpacked while it plays, so that music takes little memory.</summary>
    const double Long = 12;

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

    internal bool IsLong => Length > Long;
    internal int Channels { get; }

    /// <summary>Samples of each channel in a second.</summary>
    internal int Rate { get; }

    /// <summary>All samples of a short clip; empty for a long one.</summary>
    internal short[] Samples { get; } = [];

    /// <summary>Takes waves that are not packed, and Vorbis files; anything else throws <see cref="InvalidDataException"/>.</summary>
    public static AudioClip Read(string name, byte[] file)
    {
        try { return new(name, file); }
        // The decoder stumbles over damaged files in many ways.
        catch (Exception e) when (e is not OutOfMemoryException)
        {
            throw new InvalidDataException($"The sound \"{name}\" is damaged: {e.Message}", e);
        }
    }

    /// <summary>Opens a long clip at its start.</summary>
    internal AudioFile Open() => AudioFile.Open(_file);
}
