using System.Buffers.Binary;
using Raylib_cs;

namespace Talveria.Engine;

/// <summary>A sound, unpacked. How long it lasts is known without any sound device.</summary>
public sealed class AudioClip
{
    /// <summary>Ten minutes at the usual rate.</summary>
    const int MostSamples = 600 * 48_000;

    AudioClip(string name, byte[] file, double length) => (Name, File, Length) = (name, file, length);

    public string Name { get; }

    /// <summary>Seconds.</summary>
    public double Length { get; }

    /// <summary>A plain wave.</summary>
    internal byte[] File { get; }

    /// <summary>Takes plain waves and Vorbis files; anything else throws <see cref="InvalidDataException"/>. The file's remarks are emptied.</summary>
    public static AudioClip Read(string name, byte[] file)
    {
        if (file.AsSpan().StartsWith("OggS"u8) && EmptyRemarks(file)) file = Unpack(file);
        if (file.AsSpan().StartsWith("RIFF"u8) && ReadWave(file) is { } wave) return new(name, wave.File, wave.Length);
        throw new InvalidDataException($"The sound \"{name}\" is damaged.");
    }

    static bool IsSound(int channels, uint rate) => channels is 1 or 2 && rate is >= 8000 and <= 192_000;

    /// <summary>Puts the samples under a head of our own. The device's library believes what a head claims, and writes past its memory.</summary>
    static (byte[] File, double Length)? ReadWave(ReadOnlySpan<byte> file)
    {
        var format = ReadOnlySpan<byte>.Empty;
        for (var at = 12; at + 8 <= file.Length;)
        {
            var size = BinaryPrimitives.ReadUInt32LittleEndian(file[(at + 4)..]);
            var rest = file[(at + 8)..];
            if (file[at..].StartsWith("fmt "u8) && rest.Length >= 16) format = rest[..16];
            if (file[at..].StartsWith("data"u8)) return format.IsEmpty ? null : WritePlain(format, rest[..(int)Math.Min(size, rest.Length)]);
            if (size > int.MaxValue - at - 16) return null;
            at += 8 + (int)(size + (size & 1));
        }
        return null;
    }

    static (byte[] File, double Length)? WritePlain(ReadOnlySpan<byte> format, ReadOnlySpan<byte> samples)
    {
        const int Head = 44, Plain = 1;

        var (kind, channels) = (BinaryPrimitives.ReadUInt16LittleEndian(format), BinaryPrimitives.ReadUInt16LittleEndian(format[2..]));
        var (rate, bits) = (BinaryPrimitives.ReadUInt32LittleEndian(format[4..]), BinaryPrimitives.ReadUInt16LittleEndian(format[14..]));
        if (kind != Plain || !IsSound(channels, rate) || bits is not (8 or 16 or 24 or 32)) return null;
        var frame = channels * bits / 8;
        samples = samples[..(samples.Length / frame * frame)];
        var file = new byte[Head + samples.Length];
        var head = file.AsSpan();
        "RIFF"u8.CopyTo(head);
        BinaryPrimitives.WriteInt32LittleEndian(head[4..], file.Length - 8);
        "WAVEfmt "u8.CopyTo(head[8..]);
        BinaryPrimitives.WriteInt32LittleEndian(head[16..], format.Length);
        format.CopyTo(head[20..]);
        BinaryPrimitives.WriteInt32LittleEndian(head[28..], (int)rate * frame);
        BinaryPrimitives.WriteInt16LittleEndian(head[32..], (short)frame);
        "data"u8.CopyTo(head[36..]);
        BinaryPrimitives.WriteInt32LittleEndian(head[40..], samples.Length);
        samples.CopyTo(head[Head..]);
        return (file, (double)samples.Length / frame / rate);
    }

    /// <summary>
    /// Empties the remarks, which nobody reads: the device's library trusts the lengths in them, and writes past its memory.
    /// It also takes the number of samples from any page that looks like the last one, so the greatest number counts.
    /// </summary>
    static bool EmptyRemarks(Span<byte> file)
    {
        // The first page holds a packet of 30 bytes and nothing else, the second begins with the remarks.
        const int First = 28, Second = 58, Pieces = 26, PageHead = 27, LeastRemarks = 16;

        if (file.Length < Second + PageHead + 1 || file[Pieces] != 1 || file[Pieces + 1] != Second - First
            || !file[First..].StartsWith("\x01vorbis"u8) || !file[Second..].StartsWith("OggS"u8)) return false;
        var pieces = file[Second + Pieces];
        var remarks = Second + PageHead + pieces;
        if (pieces == 0 || file[Second + PageHead] < LeastRemarks || remarks + LeastRemarks > file.Length
            || !file[remarks..].StartsWith("\x03vorbis"u8)) return false;
        file.Slice(remarks + 7, 8).Clear();
        file[remarks + 15] = 1;

        var (channels, rate, samples) = (file[First + 11], BinaryPrimitives.ReadUInt32LittleEndian(file[(First + 12)..]), 0ul);
        for (int at = 0, next; (next = file[at..].IndexOf("OggS"u8)) >= 0 && (at += next) + 14 <= file.Length; at += 4)
            if (BinaryPrimitives.ReadUInt64LittleEndian(file[(at + 6)..]) is not ulong.MaxValue and var claimed) samples = Math.Max(samples, claimed);
        return IsSound(channels, rate) && samples <= MostSamples;
    }

    /// <summary>The library could unpack while it plays, but then never comes back from a file in which no sound is.</summary>
    static unsafe byte[] Unpack(byte[] file)
    {
        using var ending = ".ogg".ToUtf8Buffer();
        fixed (byte* start = file)
        {
            var wave = Raylib.LoadWaveFromMemory(ending.AsPointer(), start, file.Length);
            if (!Raylib.IsWaveValid(wave)) return [];
            var format = new byte[16];
            (format[0], format[2], format[14]) = (1, (byte)wave.Channels, 16);
            BinaryPrimitives.WriteUInt32LittleEndian(format.AsSpan(4), wave.SampleRate);
            var plain = WritePlain(format, new(wave.Data, (int)(wave.SampleCount * wave.Channels * 2)));
            Raylib.UnloadWave(wave);
            return plain?.File ?? [];
        }
    }
}
