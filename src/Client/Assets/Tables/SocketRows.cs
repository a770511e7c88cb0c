namespace Talveria.Client.Assets;

/// <param name="Type">The element.</param>
/// <param name="SubType">The option's number within the element.</param>
/// <param name="ValueType">The unit: points or percent.</param>
public sealed record ItemSocket(byte Id, byte Type, byte SubType, byte ValueType, IReadOnlyList<float> Values)
{
    public float GetValue(int level) => Values.ElementAtOrDefault(level);

    public static ItemSocket Read(LineReader line) =>
        new(line.GetUInt8(), line.GetUInt8(), line.GetUInt8(), line.GetUInt8(), line.ReadLevels(l => l.GetFloat()));
}

/// <summary>A bonus for a matching set of sockets.</summary>
public sealed record ItemSocketBonus(byte ValueType, float Value)
{
    public static ItemSocketBonus Read(LineReader line)
    {
        // Skips the key.
        line.Skip(1);
        return new(line.GetUInt8(), line.GetFloat());
    }
}

/// <param name="Type">The seed's element.</param>
public sealed record ItemSocketSeed(ushort Id, byte Type, byte Level)
{
    public static ItemSocketSeed Read(LineReader line) => new(line.ReadItem(), line.GetUInt8(), line.GetUInt8());
}

/// <summary>The value and success rate of an errtel's option at one level.</summary>
public readonly record struct ItemErrtelLevelData(int Value, ushort SuccessRate);

/// <param name="Kind">The pentagram socket that the errtel fits.</param>
/// <param name="Rank">The position of the option in the errtel, from 1.</param>
public sealed record ItemErrtel(int Id, ushort Item, byte Kind, byte Rank, byte Option, ushort SuccessRate, ItemErrtelLevelData[] LevelData)
{
    const int LEVELS = 11;

    public int GetValue(int level) => LevelData.ElementAtOrDefault(level).Value;

    public static ItemErrtel Read(LineReader line)
    {
        var row = new ItemErrtel(
            line.GetInt32(), line.ReadItem(), line.GetUInt8(), line.GetUInt8(), line.GetUInt8(), line.GetUInt16(), new ItemErrtelLevelData[LEVELS]);
        // The line lists the values of all levels first, then all rates.
        for (var level = 0; level < LEVELS; level++) row.LevelData[level] = new(line.GetInt32(), 0);
        for (var level = 0; level < LEVELS; level++) row.LevelData[level] = row.LevelData[level] with { SuccessRate = line.GetUInt16() };
        return row;
    }
}

/// <param name="OptionList">Ids of <see cref="ItemPentagramOption"/>.</param>
public sealed record ItemPentagram(byte Rank, IReadOnlyList<byte> OptionList)
{
    public static ItemPentagram Read(LineReader line)
    {
        // Skips the key.
        line.ReadItem();
        return new(line.GetUInt8(), line.ReadToEnd(l => l.GetUInt8()));
    }
}

/// <summary>The rank and level that the errtel in the socket <c>Errtel</c> must have.</summary>
public readonly record struct ItemPentagramOptionCondition(byte Errtel, byte Rank, byte Level);

/// <summary>An option of a pentagram, and the errtels that it requires.</summary>
public sealed record ItemPentagramOption(IReadOnlyList<ItemPentagramOptionCondition> Conditions)
{
    public static ItemPentagramOption Read(LineReader line)
    {
        // Skips the key.
        line.Skip(1);
        return new(line.ReadToEnd(l => new ItemPentagramOptionCondition(l.GetUInt8(), l.GetUInt8(), l.GetUInt8())));
    }
}
