using System.Buffers.Binary;

namespace Talveria.Engine;

/// <summary>Reads uncompressed samples: integers of 1 to 4 bytes, or 32-bit floats.</summary>
sealed class WaveFile : AudioFile
{
    /// <summary>Codes of sample formats. After <see cref="Extensible"/>, the actual code follows later in the chunk.</summary>
    const int Integers = 1, Floats = 3, Extensible = 0xFFFE;

    /// <summary>Offsets in the chunk "fmt ".</summary>
    const int FormatAt = 0, ChannelsAt = 2, RateAt = 4, BitsAt = 14, ActualFormatAt = 24;

    readonly byte[] _file;
    readonly bool _areFloats;

    /// <summary>Bytes of a sample.</summary>
    readonly int _size;

    int _next, _end;

    public WaveFile(byte[] file)
    {
        _file = file;
        if (!file.AsSpan().StartsWith("RIFF"u8)) throw new InvalidDataException("It is neither a wave nor a Vorbis file.");
        var header = file.AsSpan(Find("fmt "u8));
        var format = BinaryPrimitives.ReadUInt16LittleEndian(header[FormatAt..]);
        if (format == Extensible) format = BinaryPrimitives.ReadUInt16LittleEndian(header[ActualFormatAt..]);
        var bits = BinaryPrimitives.ReadUInt16LittleEndian(header[BitsAt..]);
        _areFloats = (format, bits) == (Floats, 32);
        if (!_areFloats && (format != Integers || bits is not (8 or 16 or 24 or 32))) throw new InvalidDataException("Its sample format is not supported.");

        var samples = Find("data"u8);
        var channels = BinaryPrimitives.ReadUInt16LittleEndian(header[ChannelsAt..]);
        _size = bits / 8;
        _next = samples.Start.Value;
        var count = (samples.End.Value - _next) / _size;
        // A truncated file may lack the last sample of a channel.
        count -= count % channels;
        SetFormat(channels, BinaryPrimitives.ReadInt32LittleEndian(header[RateAt..]), count);
        _end = _next + (int)Samples * _size;
    }

    /// <summary>Finds the content of a chunk. In a truncated file, it is shorter than declared.</summary>
    Range Find(ReadOnlySpan<byte> name)
    {
        const int FirstChunk = 12, HeaderSize = 8;

        for (long at = FirstChunk; at + HeaderSize <= _file.Length;)
        {
            var chunk = _file.AsSpan((int)at);
            var size = BinaryPrimitives.ReadUInt32LittleEndian(chunk[4..]);
            at += HeaderSize;
            if (chunk.StartsWith(name)) return (int)at..(int)Math.Min(at + size, _file.Length);
            // Chunks start at even offsets.
            at += size + (size & 1);
        }
        throw new InvalidDataException("A chunk is missing.");
    }

    public override int Read(Span<short> buffer)
    {
        var count = Math.Min(buffer.Length, (_end - _next) / _size);
        for (var i = 0; i < count; i++)
        {
            buffer[i] = Sample(_file.AsSpan(_next, _size));
            _next += _size;
        }
        return count;
    }

    /// <summary>Converts a sample to 16 bits. One-byte samples are unsigned, with silence at 128.</summary>
    short Sample(ReadOnlySpan<byte> bytes)
    {
        if (_areFloats) return Round(BinaryPrimitives.ReadSingleLittleEndian(bytes));
        return _size == 1 ? (short)((bytes[0] - 128) << 8) : BinaryPrimitives.ReadInt16LittleEndian(bytes[^2..]);
    }
}
