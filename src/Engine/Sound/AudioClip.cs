using System.Buffers.Binary;

namespace Talveria.Engine;

/// <summary>A sound as it lies in its file, packed. How long it lasts is known without any sound device.</summary>
public sealed class AudioClip
{
    AudioClip(string name, string ending, byte[] file, double length) => (Name, Ending, File, Length) = (name, ending, file, length);

    public string Name { get; }

    /// <summary>Seconds.</summary>
    public double Length { get; }

    /// <summary>"wav" or "ogg".</summary>
    internal string Ending { get; }
    internal byte[] File { get; }

    /// <summary>Takes a wave or Vorbis file; what is neither throws <see cref="InvalidDataException"/>.</summary>
    public static AudioClip Read(string name, byte[] file)
    {
        if (file.AsSpan().StartsWith("RIFF"u8)) return new(name, "wav", file, WaveLength(file) ?? throw Damaged(name));
        if (file.AsSpan().StartsWith("OggS"u8)) return new(name, "ogg", file, VorbisLength(file) ?? throw Damaged(name));
        throw Damaged(name);
    }

    static InvalidDataException Damaged(string name) => new($"The sound \"{name}\" is damaged.");

    static double? WaveLength(ReadOnlySpan<byte> file)
    {
        var bytesASecond = 0u;
        for (var at = 12; at + 8 <= file.Length;)
        {
            var size = BinaryPrimitives.ReadUInt32LittleEndian(file[(at + 4)..]);
            if (file[at..].StartsWith("fmt "u8) && at + 20 <= file.Length) bytesASecond = BinaryPrimitives.ReadUInt32LittleEndian(file[(at + 16)..]);
            if (file[at..].StartsWith("data"u8)) return bytesASecond == 0 ? null : (double)Math.Min(size, file.Length - at - 8) / bytesASecond;
            if (size > int.MaxValue - at - 16) return null;
            at += 8 + (int)(size + (size & 1));
        }
        return null;
    }

    /// <summary>The last page tells how many samples lie before its end, the first packet how many make a second.</summary>
    static double? VorbisLength(ReadOnlySpan<byte> file)
    {
        var head = file.IndexOf("\x01vorbis"u8);
        var last = file.LastIndexOf("OggS"u8);
        if (head < 0 || head + 16 > file.Length || last + 14 > file.Length) return null;
        var rate = BinaryPrimitives.ReadUInt32LittleEndian(file[(head + 12)..]);
        var samples = BinaryPrimitives.ReadInt64LittleEndian(file[(last + 6)..]);
        return rate == 0 || samples < 0 ? null : (double)samples / rate;
    }
}
