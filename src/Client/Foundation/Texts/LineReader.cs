using System.Globalization;
using System.Numerics;

namespace Talveria.Client.Foundation;

/// <summary>Reads a line of a table column by column. A missing column returns the lowest value of its number type, or an empty string.</summary>
public sealed class LineReader(string[] entries)
{
    int _readIndex;

    public bool IsEmpty() => _readIndex >= entries.Length;
    public void Skip(int amount) => _readIndex += amount;
    public void Rewind() => _readIndex = 0;

    public byte GetUInt8() => Get<byte>(0);
    public short GetInt16() => Get(short.MinValue);
    public ushort GetUInt16() => Get<ushort>(0);
    public int GetInt32() => Get(int.MinValue);
    public uint GetUInt32() => Get<uint>(0);
    public long GetInt64() => Get(long.MinValue);
    public ulong GetUInt64() => Get<ulong>(0);
    public float GetFloat() => Get(float.MinValue, NumberStyles.Float | NumberStyles.AllowThousands);
    public bool GetBool() => GetUInt8() != 0;
    public string GetString() => IsEmpty() ? "" : entries[_readIndex++];

    /// <summary>Reads an item id from two columns, group and index.</summary>
    public ushort ReadItem() => GameDefines.ItemId(GetUInt8(), GetUInt16());

    /// <summary>Reads records up to the end of the line.</summary>
    public List<T> ReadToEnd<T>(Func<LineReader, T> read)
    {
        var list = new List<T>();
        while (!IsEmpty()) list.Add(read(this));
        return list;
    }

    /// <summary>Reads one value per level, up to the end of the line or the first value that is not positive.</summary>
    public List<T> ReadLevels<T>(Func<LineReader, T> read) where T : INumber<T>
    {
        var list = new List<T>();
        while (!IsEmpty())
        {
            var value = read(this);
            if (value <= T.Zero) break;
            list.Add(value);
        }
        return list;
    }

    T Get<T>(T missing, NumberStyles style = NumberStyles.Integer) where T : INumberBase<T> =>
        IsEmpty() ? missing : T.Parse(entries[_readIndex++], style, CultureInfo.InvariantCulture);
}
