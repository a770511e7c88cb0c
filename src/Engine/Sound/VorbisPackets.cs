using System.Buffers.Binary;
using NVorbis;
using NVorbis.Contracts;
using IPacketProvider = NVorbis.Contracts.IPacketProvider;

namespace Talveria.Engine;

/// <summary>Takes a Vorbis file apart. The decoder believes any claim in the file, so this class limits its time and memory.</summary>
sealed class VorbisPackets : IPacketProvider
{
    const int MostMilliseconds = 5_000;

    /// <summary>Ten minutes of sound in the shortest packets that encoders make.</summary>
    const int MostPackets = 1 << 18;

    /// <summary>Four times the codes that encoders need.</summary>
    const int MostCodes = 1 << 18;

    /// <summary>Stands in for the packet of remarks, which nobody reads.</summary>
    static readonly byte[] s_noRemarks = [.. "\x03vorbis"u8, 0, 0, 0, 0, 0, 0, 0, 0, 1];

    /// <summary>The most that a packet can hold for each channel.</summary>
    const long MostSamples = 4096;

    readonly Queue<Packet> _packets = [];
    long _deadline;

    public VorbisPackets(byte[] file)
    {
        // Where a page holds the sample that it ends at, the number of its sound, and the sizes of its pieces. Their count stands just before.
        const int PositionAt = 6, StreamAt = 14, SizesAt = 27;
        // A piece of this size goes on in the next one.
        const int Unfinished = 255;

        LimitTime();
        var stream = BinaryPrimitives.ReadInt32LittleEndian(file.AsSpan(StreamAt));
        using var packet = new MemoryStream();
        for (var at = 0; file.AsSpan(at).StartsWith("OggS"u8);)
        {
            var page = file.AsSpan(at);
            var sizes = page.Slice(SizesAt, page[SizesAt - 1]);
            // Other sounds may lie in the same file; the first one counts.
            var isWanted = BinaryPrimitives.ReadInt32LittleEndian(page[StreamAt..]) == stream;
            // A page on which no packet ends has no position.
            if (isWanted && BinaryPrimitives.ReadInt64LittleEndian(page[PositionAt..]) is not -1 and var position) Samples = position;
            at += SizesAt + sizes.Length;
            foreach (var size in sizes)
            {
                at += size;
                if (!isWanted) continue;
                packet.Write(file, at - size, size);
                if (size == Unfinished) continue;
                if (_packets.Count == MostPackets) throw new InvalidDataException("It has too many packets.");
                if (packet.Length > 0) Add(packet.ToArray());
                packet.SetLength(0);
            }
        }
        // A sound that claims to be endless would never make room for the next.
        Samples = Math.Min(Samples, _packets.Count * MostSamples);
    }

    /// <summary>Gives the next reading a new span of time, after which it throws.</summary>
    public void LimitTime() => _deadline = Environment.TickCount64 + MostMilliseconds;

    /// <summary>For each channel, as the file claims.</summary>
    public long Samples { get; }

    /// <summary>Adds a packet of sound, or one of the three heads before it. The second head holds the remarks.</summary>
    void Add(byte[] packet)
    {
        var isHead = _packets.Count < 3;
        var holdsRemarks = _packets.Count == 1;
        _packets.Enqueue(new(this, holdsRemarks ? s_noRemarks : packet, isHead));
    }

    public IPacket? GetNextPacket() => _packets.TryDequeue(out var packet) ? packet : null;

    public IPacket PeekNextPacket() => _packets.Peek();

    bool IPacketProvider.CanSeek => false;
    int IPacketProvider.StreamSerial => 0;
    long IPacketProvider.GetGranuleCount() => Samples;
    long IPacketProvider.SeekTo(long position, int before, GetPacketGranuleCount count) => throw new NotSupportedException();

    sealed class Packet(VorbisPackets file, byte[] data, bool isHead) : DataPacket, IPacket
    {
        int _next;

        /// <summary>
        /// What was read last, if it may be the width of a table of codes; else 0. A width of 0 counts as 1, for the decoder sets aside a
        /// number for each code in any case.
        /// </summary>
        ulong _width;

        /// <summary>Codes of all tables so far.</summary>
        ulong _codes;

        protected override int TotalBits => data.Length * 8;

        protected override int ReadNextByte()
        {
            if (Environment.TickCount64 > file._deadline) throw new TimeoutException();
            if (_next < data.Length) return data[_next++];
            // Behind the end of a head the decoder would read noughts for ever.
            if (isHead) throw new EndOfStreamException();
            return -1;
        }

        /// <summary>A table of codes begins with its width in 16 bits and its length in 24, and the decoder sets aside whatever they ask for.</summary>
        ulong IPacket.ReadBits(int count)
        {
            var value = TryPeekBits(count, out _);
            SkipBits(count);
            if (isHead && count == 24) _codes += _width * value;
            if (_codes > MostCodes) throw new InvalidDataException("Its tables are too large.");
            _width = count == 16 ? Math.Max(value, 1) : 0;
            return value;
        }
    }
}
