using System.Buffers.Binary;
using System.Numerics;
using System.Text;

namespace Talveria.Client.Network;

/// <summary>A received packet, read field by field. Missing fields at the end are read as 0 or an empty string.</summary>
public sealed class InPacket(ushort code, byte[] data) : IDisposable
{
    byte[]? _buffer = data;
    int _readOffset;

    public ushort Code { get; } = code;
    public bool IsValid => _buffer != null;

    int Length => _buffer?.Length ?? 0;

    /// <summary>The number of unread bytes.</summary>
    public int Left => Length - _readOffset;

    public bool IsEmpty() => _readOffset >= Length;

    /// <summary>Resets the position, for the next reader.</summary>
    internal InPacket FromStart()
    {
        _readOffset = 0;
        return this;
    }

    public byte GetUInt8() => IsEmpty() ? (byte)0 : _buffer![_readOffset++];
    public bool GetBool() => GetUInt8() != 0;
    public short GetInt16() => Take(2, out var bytes) ? BinaryPrimitives.ReadInt16LittleEndian(bytes) : (short)0;
    public ushort GetUInt16() => (ushort)GetInt16();
    public int GetInt32() => Take(4, out var bytes) ? BinaryPrimitives.ReadInt32LittleEndian(bytes) : 0;
    public uint GetUInt32() => (uint)GetInt32();
    public long GetInt64() => Take(8, out var bytes) ? BinaryPrimitives.ReadInt64LittleEndian(bytes) : 0;
    public ulong GetUInt64() => (ulong)GetInt64();
    public Vector2 GetVector2() => new(GetFloat(), GetFloat());
    public Vector3 GetVector3() => new(GetFloat(), GetFloat(), GetFloat());

    /// <summary>Infinity and NaN are read as 0, because they would make all further calculations useless.</summary>
    public float GetFloat()
    {
        var value = BitConverter.Int32BitsToSingle(GetInt32());
        return float.IsFinite(value) ? value : 0;
    }

    /// <summary>Reads up to a 0 byte or the end of the body.</summary>
    public string GetString()
    {
        var rest = _buffer.AsSpan(_readOffset);
        var length = rest.IndexOf((byte)0);
        if (length < 0) length = rest.Length;
        Skip(length + 1);
        return length == 0 ? "" : Encoding.UTF8.GetString(rest[..length]);
    }

    public byte[] GetArray(int length)
    {
        var result = new byte[length];
        if (Take(length, out var bytes)) bytes.CopyTo(result);
        return result;
    }

    public Color GetColorFromBytes() => new(GetUInt8(), GetUInt8(), GetUInt8());

    /// <summary>Reads an HTML colour; white if it is invalid.</summary>
    public Color GetColor() => Color.TryParse(GetString(), out var color) ? color : Color.White;

    /// <summary>Reads the result byte of an answer. 0 means success.</summary>
    public bool GetSuccess() => GetUInt8() == 0;

    public void Skip(int count) => _readOffset = (int)Math.Clamp((long)_readOffset + count, 0, Length);

    /// <summary>Reads <paramref name="count"/> records, or fewer if the body ends earlier.</summary>
    public List<T> List<T>(long count, Func<InPacket, T> read)
    {
        var list = new List<T>();
        while (list.Count < count && !IsEmpty()) list.Add(read(this));
        return list;
    }

    /// <summary>Reads records up to the end of the body.</summary>
    public List<T> ReadToEnd<T>(Func<InPacket, T> read) => List(int.MaxValue, read);

    /// <summary>Reads up to <paramref name="count"/> records, sorted by key. A duplicate key replaces the earlier record.</summary>
    public SortedList<TKey, TValue> Map<TKey, TValue>(byte count, Func<InPacket, TKey> readKey, Func<InPacket, TValue> readValue) where TKey : notnull
    {
        var map = new SortedList<TKey, TValue>();
        for (; count > 0 && !IsEmpty(); count--) map[readKey(this)] = readValue(this);
        return map;
    }

    public ChainedFlags GetChainedFlags() => new(this);

    public void Dispose()
    {
        _buffer = null;
        _readOffset = 0;
    }

    public string ToLog() => BitConverter.ToString(_buffer ?? []);

    // A truncated field consumes the rest of the body, so that the next fields do not read its remains.
    bool Take(int count, out ReadOnlySpan<byte> bytes)
    {
        bytes = default;
        if (IsEmpty()) return false;

        var start = _readOffset;
        Skip(count);
        if (_readOffset - start < count) return false;

        bytes = _buffer.AsSpan(start, count);
        return true;
    }
}
