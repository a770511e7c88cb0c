using System.Buffers.Binary;
using NVorbis;
using NVorbis.Contracts;
using IPacketProvider = NVorbis.Contracts.IPacketProvider;

namespace Talveria.Engine;

/// <summary>Takes a Vorbis file apart for the decoder, which believes any claim in it: here its work, time and memory end.</summary>
sealed class VorbisPackets : IPacketProvider
{
    const int MostMilliseconds = 5_000;

    /// <summary>Ten minutes in the shortest pieces that encoders make, and four times the codes that they need.</summary>
    const int MostPackets = 1 << 18, MostCodes = 1 << 18;

    /// <summary>The most that a packet can hold for each channel.</summary>
    const long MostSamples = 4096;

    readonly Queue<Packet> _packets = [];
    long _ends;

    public VorbisPackets(byte[] file)
    {
        const int PositionAt = 6, StreamAt = 14, SizesAt = 27, Unfinished = 255;

        Hurry();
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

    /// <summary>Whatever is read next has to be done in time.</summary>
    public void Hurry() => _ends = Environment.TickCount64 + MostMilliseconds;

    /// <summary>For each channel, as the file claims.</summary>
    public long Samples { get; }

    /// <summary>The second packet holds remarks, which nobody reads.</summary>
    void Add(byte[] packet) => _packets.Enqueue(new(this, _packets.Count == 1 ? [.. "\x03vorbis"u8, 0, 0, 0, 0, 0, 0, 0, 0, 1] : packet, _packets.Count < 3));

    public IPacket? GetNextPacket() => _packets.TryDequeue(out var packet) ? packet : null;

    public IPacket PeekNextPacket() => _packets.Peek();

    bool IPacketProvider.CanSeek => false;
    int IPacketProvider.StreamSerial => 0;
    long IPacketProvider.GetGranuleCount() => Samples;
    long IPacketProvider.SeekTo(long position, int before, GetPacketGranuleCount count) => throw new NotSupportedException();

    sealed class Packet(VorbisPackets file, byte[] data, bool isHead) : DataPacket, IPacket
    {
        int _next;
        ulong _width, _codes;

        protected override int TotalBits => data.Length * 8;

        /// <summary>Behind the end of a head the decoder would read noughts for ever.</summary>
        protected override int ReadNextByte()
        {
            if (Environment.TickCount64 > file._ends) throw new TimeoutException();
            return _next < data.Length ? data[_next++] : isHead ? throw new EndOfStreamException() : -1;
        }

        /// <summary>A table of codes begins with its width in 16 bits and its length in 24, and the decoder sets aside whatever they ask for.</summary>
        ulong IPacket.ReadBits(int count)
        {
            var value = TryPeekBits(count, out _);
            SkipBits(count);
            if (isHead && count == 24 && (_codes += _width * value) > MostCodes) throw new InvalidDataException("Its tables are too large.");
            _width = count == 16 ? Math.Max(value, 1) : 0;
            return value;
        }
    }
}
