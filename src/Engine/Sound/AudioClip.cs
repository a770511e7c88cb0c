using System.Buffers.Binary;
using System.Runtime.InteropServices;
using NVorbis;

namespace Talveria.Engine;

/// <summary>A sound, unpacked. How long it lasts is known without any sound device.</summary>
public sealed class AudioClip
{
    /// <summary>Ten minutes at the usual rate.</summary>
    const int MostSamples = 600 * 48_000;

    /// <summary>How a wave's head calls samples that are not packed.</summary>
    const int Plain = 1;

    AudioClip(string name, byte[] file, double length) => (Name, File, Length) = (name, file, length);

    public string Name { get; }

    /// <summary>Seconds.</summary>
    public double Length { get; }

    /// <summary>A plain wave.</summary>
    internal byte[] File { get; }

    /// <summary>Takes plain waves and Vorbis files; anything else throws <see cref="InvalidDataException"/>.</summary>
    public static AudioClip Read(string name, byte[] file)
    {
        Exception? cause = null;
        try
        {
            var wave = file.AsSpan().StartsWith("OggS"u8) ? ReadVorbis(file) : file.AsSpan().StartsWith("RIFF"u8) ? ReadWave(file) : null;
            if (wave is var (plain, length)) return new(name, plain, length);
        }
        // The decoder stumbles over damaged files in many ways.
        catch (Exception e) when (e is not OutOfMemoryException) { cause = e; }
        throw new InvalidDataException($"The sound \"{name}\" is damaged.", cause);
    }

    /// <summary>Puts the samples under a head of our own. The device's library believes what a head claims, and writes past its memory.</summary>
    static (byte[] File, double Length)? ReadWave(ReadOnlySpan<byte> file)
    {
        var format = ReadOnlySpan<byte>.Empty;
        for (var at = 12; at + 8 <= file.Length;)
        {
            var size = BinaryPrimitives.ReadUInt32LittleEndian(file[(at + 4)..]);
            var rest = file[(at + 8)..];
            if (file[at..].StartsWith("fmt "u8) && rest.Length >= 16) format = rest[..16];
            if (file[at..].StartsWith("data"u8))
            {
                if (format.IsEmpty || BinaryPrimitives.ReadUInt16LittleEndian(format) != Plain) return null;
                var channels = BinaryPrimitives.ReadUInt16LittleEndian(format[2..]);
                var bits = BinaryPrimitives.ReadUInt16LittleEndian(format[14..]);
                return WritePlain(channels, BinaryPrimitives.ReadUInt32LittleEndian(format[4..]), bits, rest[..(int)Math.Min(size, rest.Length)]);
            }
            if (size > int.MaxValue - at - 16) return null;
            at += 8 + (int)(size + (size & 1));
        }
        return null;
    }

    static (byte[] File, double Length)? WritePlain(int channels, uint rate, int bits, ReadOnlySpan<byte> samples)
    {
        const int Head = 44, FormatSize = 16;

        if (channels is not (1 or 2) || rate is < 8000 or > 192_000 || bits is not (8 or 16 or 24 or 32)) return null;
        var frame = channels * bits / 8;
        samples = samples[..(samples.Length / frame * frame)];
        var file = new byte[Head + samples.Length];
        var head = file.AsSpan();
        "RIFF"u8.CopyTo(head);
        BinaryPrimitives.WriteInt32LittleEndian(head[4..], file.Length - 8);
        "WAVEfmt "u8.CopyTo(head[8..]);
        BinaryPrimitives.WriteInt32LittleEndian(head[16..], FormatSize);
        BinaryPrimitives.WriteInt16LittleEndian(head[20..], Plain);
        BinaryPrimitives.WriteInt16LittleEndian(head[22..], (short)channels);
        BinaryPrimitives.WriteUInt32LittleEndian(head[24..], rate);
        BinaryPrimitives.WriteInt32LittleEndian(head[28..], (int)rate * frame);
        BinaryPrimitives.WriteInt16LittleEndian(head[32..], (short)frame);
        BinaryPrimitives.WriteInt16LittleEndian(head[34..], (short)bits);
        "data"u8.CopyTo(head[36..]);
        BinaryPrimitives.WriteInt32LittleEndian(head[40..], samples.Length);
        samples.CopyTo(head[Head..]);
        return (file, (double)samples.Length / frame / rate);
    }

    static (byte[] File, double Length)? ReadVorbis(byte[] file)
    {
        var packets = new VorbisPackets(file);
        using var decoder = new StreamDecoder(packets) { ClipSamples = false };
        if (decoder.Channels > 2 || packets.Samples is <= 0 or > MostSamples) return null;
        var samples = new short[packets.Samples * decoder.Channels];
        var count = 0;
        Span<float> piece = stackalloc float[4096];
        for (int read; (read = decoder.Read(piece, 0, Math.Min(piece.Length, samples.Length - count))) > 0;)
            foreach (var sample in piece[..read])
                samples[count++] = (short)Math.Clamp(MathF.Round(sample * -short.MinValue), short.MinValue, short.MaxValue);
        return count == 0 ? null : WritePlain(decoder.Channels, (uint)decoder.SampleRate, 16, MemoryMarshal.AsBytes(samples.AsSpan(0, count)));
    }
}
