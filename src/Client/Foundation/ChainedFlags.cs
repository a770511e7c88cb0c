/*
 * Keeps a set of ids in a list and converts it to and from the chunked masks of a packet. Add and
 * Set skip ids already present; Read replaces the contents with what the packet holds. Write
 * groups the ids by chunk and leaves the set unchanged.
 */
namespace Talveria.Client.Foundation;

/// <summary>A set of ids that says which optional fields a record contains.</summary>
public sealed class ChainedFlags
{
    // A packet holds the ids in chunks: a byte for the chunk number and a mask of 32 bits.
    const int MAX_VALUE = 32;
    /// <summary>
    /// 8191, because the chunk number has to fit in one byte.
    /// </summary>
    const uint MAX_ID = 255 * MAX_VALUE + MAX_VALUE - 1;

    readonly List<uint> _flags = [];

    public ChainedFlags(params ReadOnlySpan<uint> ids)
    {
        foreach (var id in ids) Add(id);
    }

    public ChainedFlags(ChainedFlags? other) => Set(other);
    public ChainedFlags(InPacket packet) => Read(packet);

    public void Read(InPacket packet)
    {
        _flags.Clear();
        for (var chunks = packet.GetUInt8(); chunks > 0; chunks--)
        {
            var first = packet.GetUInt8() * (uint)MAX_VALUE;
            var mask = packet.GetUInt32();
            for (var bit = 0; bit < MAX_VALUE; bit++)
                if ((mask >> bit & 1) != 0) _flags.Add(first + (uint)bit);
        }
    }

    public void Write(OutPacket packet)
    {
        // Grouping ends before anything is added, so an id that is too large throws with the
        // packet untouched.
        var masks = new SortedList<byte, uint>();
        foreach (var id in _flags)
        {
            ArgumentOutOfRangeException.ThrowIfGreaterThan(id, MAX_ID);
            var chunk = (byte)(id / MAX_VALUE);
            // Id 70 sets bit 6 of chunk 2, which Read turns back into 2 * 32 + 6.
            masks[chunk] = masks.GetValueOrDefault(chunk) | 1u << (int)(id % MAX_VALUE);
        }

        packet.AddUInt8(checked((byte)masks.Count));
        foreach (var (chunk, mask) in masks)
            packet.AddUInt8(chunk).AddUInt32(mask);
    }

    public void Clear() => _flags.Clear();

    public void Add(uint id)
    {
        if (!HasId(id)) _flags.Add(id);
    }

    public void Remove(uint id) => _flags.Remove(id);

    public bool HasId(uint id) => _flags.Contains(id);

    public void Set(ChainedFlags? chainedFlags)
    {
        // Get copies the ids before Clear empties the list, so a set can be passed to itself. Null
        // gives an empty set.
        var ids = chainedFlags?.Get() ?? [];
        Clear();
        foreach (var id in ids) Add(id);
    }

    public uint[]? Get() => IsEmpty() ? null : [.. _flags];

    /// <summary>Whether both hold the same ids, in any order.</summary>
    public bool Equals(ChainedFlags? data) =>
        data != null && _flags.TrueForAll(data.HasId) && data._flags.TrueForAll(HasId);

    public bool IsEmpty() => _flags.Count == 0;
}
