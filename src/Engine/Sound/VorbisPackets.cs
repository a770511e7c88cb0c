using System.Buffers.Binary;
using NVorbis;
using NVorbis.Contracts;
using IPacketProvider = NVorbis.Contracts.IPacketProvider;

namespace Talveria.Engine;

/// <summary>Splits a Vorbis file into packets. The decoder trusts every size that the file declares, so this class limits its time and memory.</summary>
sealed class VorbisPackets : IPacketProvider
{
    const int MaxMilliseconds = 5_000;

    /// <summary>Ten minutes of sound in the shortest packets that encoders make.</summary>
    const int MaxPackets = 1 << 18;

    /// <summary>Codebook values, four times as many as encoders need.</summary>
    const int MaxCodebookValues = 1 << 18;

    /// <summary>An empty comment header. It replaces that of the file, which is not needed.</summary>
    static readonly byte[] s_emptyComments = [.. "\x03vorbis"u8, 0, 0, 0, 0, 0, 0, 0, 0, 1];

    /// <summary>The most samples per channel in a packet.</summary>
    const long MaxSamples = 4096;

    readonly Queue<Packet> _packets = [];
    long _deadline;

    public VorbisPackets(byte[] file)
    {
        // Offsets in a page: its last sample, the number of its stream, and the sizes of its segments. The byte before the sizes is their count.
        const int PositionAt = 6, StreamAt = 14, SizesAt = 27;
        // After a segment of this size, the packet continues in the next one.
        const int Unfinished = 255;

        LimitTime();
        var stream = BinaryPrimitives.ReadInt32LittleEndian(file.AsSpan(StreamAt));
        using var packet = new MemoryStream();
        for (var at = 0; file.AsSpan(at).StartsWith("OggS"u8);)
        {
            var page = file.AsSpan(at);
            var sizes = page.Slice(SizesAt, page[SizesAt - 1]);
            // The file may contain several streams. Only the first is read.
            var isWanted = BinaryPrimitives.ReadInt32LittleEndian(page[StreamAt..]) == stream;
            // The position is -1 on a page where no packet ends.
            if (isWanted && BinaryPrimitives.ReadInt64LittleEndian(page[PositionAt..]) is not -1 and var position) Samples = position;
            at += SizesAt + sizes.Length;
            foreach (var size in sizes)
            {
                at += size;
                if (!isWanted) continue;
                packet.Write(file, at - size, size);
                if (size == Unfinished) continue;
                if (_packets.Count == MaxPackets) throw new InvalidDataException("It has too many packets.");
                if (packet.Length > 0) Add(packet.ToArray());
                packet.SetLength(0);
            }
        }
        // With a false length, the clip would count as playing long after its end.
        Samples = Math.Min(Samples, _packets.Count * MaxSamples);
    }

    /// <summary>Restarts the time limit, after which reading throws.</summary>
    public void LimitTime() => _deadline = Environment.TickCount64 + MaxMilliseconds;

    /// <summary>Samples per channel.</summary>
    public long Samples { get; }

    /// <summary>Adds a packet. The first three are headers, the second of them with comments.</summary>
    void Add(byte[] packet)
    {
        var isHeader = _packets.Count < 3;
        var isComments = _packets.Count == 1;
        _packets.Enqueue(new(this, isComments ? s_emptyComments : packet, isHeader));
    }

    public IPacket? GetNextPacket() => _packets.TryDequeue(out var packet) ? packet : null;

    public IPacket PeekNextPacket() => _packets.Peek();

    bool IPacketProvider.CanSeek => false;
    int IPacketProvider.StreamSerial => 0;
    long IPacketProvider.GetGranuleCount() => Samples;
    long IPacketProvider.SeekTo(long position, int before, GetPacketGranuleCount count) => throw new NotSupportedException();

    sealed class Packet(VorbisPackets file, byte[] data, bool isHeader) : DataPacket, IPacket
    {
        int _next;

        /// <summary>The last value read, if it had 16 bits and so may be the dimensions of a codebook; otherwise 0.</summary>
        ulong _dimensions;

        /// <summary>The sum of entries times dimensions of all codebooks so far.</summary>
        ulong _codebookValues;

        protected override int TotalBits => data.Length * 8;

        protected override int ReadNextByte()
        {
            if (Environment.TickCount64 > file._deadline) throw new TimeoutException();
            if (_next < data.Length) return data[_next++];
            // Past the end of a header, the decoder would read zeros for ever.
            if (isHeader) throw new EndOfStreamException();
            return -1;
        }

        /// <summary>A codebook starts with its dimensions in 16 bits and its entries in 24, and the decoder allocates memory for their product.</summary>
        ulong IPacket.ReadBits(int count)
        {
            var value = TryPeekBits(count, out _);
            SkipBits(count);
            if (isHeader && count == 24) _codebookValues += _dimensions * value;
            if (_codebookValues > MaxCodebookValues) throw new InvalidDataException("Its codebooks are too large.");
            // Even with 0 dimensions, the decoder allocates memory for each entry.
            _dimensions = count == 16 ? Math.Max(value, 1) : 0;
            return value;
        }
    }
}
