using System.Buffers.Binary;

namespace Talveria.Engine;

/// <summary>Samples as they are: whole numbers of one to four bytes, or fractions.</summary>
sealed class WaveFile : AudioFile
{
    /// <summary>Kinds of samples, as the file numbers them. For the last one, the real kind stands further behind.</summary>
    const int WholeNumbers = 1, Fractions = 3, SaidLater = 0xFFFE;

    /// <summary>Where the part "fmt " tells the kind of samples and how they lie.</summary>
    const int KindAt = 0, ChannelsAt = 2, RateAt = 4, BitsAt = 14, RealKindAt = 24;

    readonly byte[] _file;
    readonly bool _areFractions;

    /// <summary>Bytes of a sample.</summary>
    readonly int _size;

    int _next, _end;

    public WaveFile(byte[] file)
    {
        _file = file;
        if (!file.AsSpan().StartsWith("RIFF"u8)) throw new InvalidDataException("It is neither a wave nor a Vorbis file.");
        var format = file.AsSpan(Find("fmt "u8));
        var kind = BinaryPrimitives.ReadUInt16LittleEndian(format[KindAt..]);
        if (kind == SaidLater) kind = BinaryPrimitives.ReadUInt16LittleEndian(format[RealKindAt..]);
        var bits = BinaryPrimitives.ReadUInt16LittleEndian(format[BitsAt..]);
        _areFractions = (kind, bits) == (Fractions, 32);
        if (!_areFractions && (kind != WholeNumbers || bits is not (8 or 16 or 24 or 32))) throw new InvalidDataException("Its samples are packed.");

        var samples = Find("data"u8);
        var channels = BinaryPrimitives.ReadUInt16LittleEndian(format[ChannelsAt..]);
        _size = bits / 8;
        _next = samples.Start.Value;
        var count = (samples.End.Value - _next) / _size;
        // A cut file may end with samples for some of the channels only.
        count -= count % channels;
        Describe(channels, BinaryPrimitives.ReadInt32LittleEndian(format[RateAt..]), count);
        _end = _next + (int)Samples * _size;
    }

    /// <summary>A part of the file. The last one may claim to be longer than the file is.</summary>
    Range Find(ReadOnlySpan<byte> name)
    {
        const int FirstPart = 12, Head = 8;

        for (long at = FirstPart; at + Head <= _file.Length;)
        {
            var part = _file.AsSpan((int)at);
            var size = BinaryPrimitives.ReadUInt32LittleEndian(part[4..]);
            at += Head;
            if (part.StartsWith(name)) return (int)at..(int)Math.Min(at + size, _file.Length);
            // Each part begins at an even place.
            at += size + (size & 1);
        }
        throw new InvalidDataException("A part of it is missing.");
    }

    public override int Read(Span<short> piece)
    {
        var count = Math.Min(piece.Length, (_end - _next) / _size);
        for (var i = 0; i < count; i++)
        {
            piece[i] = Sample(_file.AsSpan(_next, _size));
            _next += _size;
        }
        return count;
    }

    /// <summary>Of longer numbers the highest 16 bits count; those of one byte have their middle at 128.</summary>
    short Sample(ReadOnlySpan<byte> bytes)
    {
        if (_areFractions) return Round(BinaryPrimitives.ReadSingleLittleEndian(bytes));
        return _size == 1 ? (short)((bytes[0] - 128) << 8) : BinaryPrimitives.ReadInt16LittleEndian(bytes[^2..]);
    }
}
