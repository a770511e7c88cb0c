using System.Numerics;
using System.Runtime.InteropServices;

namespace Talveria.Client.Network;

/// <summary>
/// The tables that client and server share. The first two bytes of a frame select the value by which all other bytes
/// are shifted.
/// </summary>
public sealed class FrameKey
{
    public const int MAX_KEY = 8;
    public const int Size = (2 + MAX_KEY) * MAX_KEY;

    readonly byte[] _keys;

    /// <param name="keys">8 values of the first index byte, 8 of the second, then 8 rows of shift values.</param>
    public FrameKey(ReadOnlySpan<byte> keys)
    {
        if (keys.Length != Size) throw new FormatException($"A frame key has {Size} bytes, not {keys.Length}.");

        _keys = keys.ToArray();
        if (Repeats(Key1) || Repeats(Key2)) throw new FormatException("The index bytes of a frame key must differ.");
    }

    /// <summary>The key of the practice realm.</summary>
    public static FrameKey Default { get; } = Parse("""
        1122334455667788 91A2B3C4D5E6F708
        030A11181F262D34 222930373E454C53 41484F565D646B72 60676E757C838A91
        7F868D949BA2A9B0 9EA5ACB3BAC1C8CF BDC4CBD2D9E0E7EE DCE3EAF1F8FF060D
        """);

    /// <summary>The key for new connections.</summary>
    public static FrameKey Current { get; set; } = Default;

    public ReadOnlySpan<byte> Key1 => _keys.AsSpan(0, MAX_KEY);
    public ReadOnlySpan<byte> Key2 => _keys.AsSpan(MAX_KEY, MAX_KEY);

    public byte this[int row, int column] => _keys[(2 + row) * MAX_KEY + column];

    /// <summary>Reads 160 hexadecimal digits; white space between them is allowed.</summary>
    public static FrameKey Parse(string text) => new(Convert.FromHexString(string.Concat(text.Where(c => !char.IsWhiteSpace(c)))));

    /// <summary>Adds <paramref name="key"/> to every byte; target and source may be the same.</summary>
    public static void Shift(ReadOnlySpan<byte> source, Span<byte> target, byte key)
    {
        target = target[..source.Length];
        var sources = MemoryMarshal.Cast<byte, Vector<byte>>(source);
        var targets = MemoryMarshal.Cast<byte, Vector<byte>>(target);
        for (var i = 0; i < sources.Length; i++) targets[i] = sources[i] + new Vector<byte>(key);
        for (var i = sources.Length * Vector<byte>.Count; i < source.Length; i++) target[i] = (byte)(source[i] + key);
    }

    static bool Repeats(ReadOnlySpan<byte> keys) => keys.ToArray().Distinct().Count() < keys.Length;
}
