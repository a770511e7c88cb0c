namespace Talveria.Client.Assets;

// UniqueId is the id of an option's tooltip text. ValueType is the unit: points or percent. An item's rows are found by Type.

/// <param name="Type">Unlike in the other rows, how the value is calculated: 5 multiplies Value1 by the item's level.</param>
public sealed record ItemExcellent(int UniqueId, byte Type, int Value1, int Value2)
{
    public static ItemExcellent Read(LineReader line)
    {
        var uniqueId = line.GetInt32();
        // Skips the key.
        line.Skip(2);
        return new(uniqueId, line.GetUInt8(), line.GetInt32(), line.GetInt32());
    }
}

/// <param name="MinLevel">The lowest item level for the option.</param>
/// <param name="Value">The value at each harmony level.</param>
public sealed record ItemHarmony(int UniqueId, byte Type, byte Id, byte MinLevel, int[] Value)
{
    const int LEVELS = 14;

    public static ItemHarmony Read(LineReader line)
    {
        var row = new ItemHarmony(line.GetInt32(), line.GetUInt8(), line.GetUInt8(), line.GetUInt8(), new int[LEVELS]);
        for (var level = 0; level < LEVELS; level++) row.Value[level] = line.GetInt32();
        return row;
    }
}

/// <summary>An enhanced harmony option, with its value at each grade.</summary>
public sealed record ItemHarmonyEnhanced(int UniqueId, int Type, int Id, int ValueType, IReadOnlyList<int> Values)
{
    public int GetValue(int level) => Values.ElementAtOrDefault(level);

    public static ItemHarmonyEnhanced Read(LineReader line) =>
        new(line.GetInt32(), line.GetInt32(), line.GetInt32(), line.GetInt32(), line.ReadLevels(l => l.GetInt32()));
}

/// <param name="FormulaId">The formula for the value, which depends on the item's level.</param>
/// <param name="Condition">Not used.</param>
public sealed record ItemGuardianOptionValue(byte Type, byte Id, byte FormulaId, byte ValueType, int Condition)
{
    public static ItemGuardianOptionValue Read(LineReader line) =>
        new(line.GetUInt8(), line.GetUInt8(), line.GetUInt8(), line.GetUInt8(), line.GetInt32());
}

/// <summary>Two options that an item gets together.</summary>
public sealed record ItemGuardianEliteOptionValue(int Type, int Group, byte[] Id, byte[] FormulaId, byte[] ValueType)
{
    public static ItemGuardianEliteOptionValue Read(LineReader line)
    {
        var row = new ItemGuardianEliteOptionValue(line.GetInt32(), line.GetInt32(), new byte[2], new byte[2], new byte[2]);
        for (var i = 0; i < 2; i++)
        {
            row.Id[i] = line.GetUInt8();
            row.FormulaId[i] = line.GetUInt8();
            row.ValueType[i] = line.GetUInt8();
        }
        return row;
    }
}

/// <summary>The bonus of a piece of mastery equipment.</summary>
public sealed record ItemMasteryBonus(int Id, byte Type, int Value)
{
    public static ItemMasteryBonus Read(LineReader line) => new(line.GetInt32(), line.GetUInt8(), line.GetInt32());
}

/// <summary>An item's bonuses against other players.</summary>
public sealed record ItemPVP(byte OptionId1, int OptionValue1, byte OptionId2, int OptionValue2)
{
    public static ItemPVP Read(LineReader line)
    {
        // Skips the key.
        line.ReadItem();
        return new(line.GetUInt8(), line.GetInt32(), line.GetUInt8(), line.GetInt32());
    }
}

/// <summary>An elemental option of wings, with its value at each level.</summary>
public sealed record ItemWingsElementalOptions(int Id, byte Type, IReadOnlyList<int> Values)
{
    public int GetValue(int level) => Values.ElementAtOrDefault(level);

    public static ItemWingsElementalOptions Read(LineReader line) => new(line.GetInt32(), line.GetUInt8(), line.ReadLevels(l => l.GetInt32()));
}

/// <summary>An option of wings, with its value at each grade.</summary>
public sealed record ItemWingsGradedOption(int Id, IReadOnlyList<int> Values)
{
    public int OptionCount => Values.Count;
    public int GetValue(int grade) => Values.ElementAtOrDefault(grade);

    public static ItemWingsGradedOption Read(LineReader line) => new(line.GetInt32(), line.ReadLevels(l => l.GetInt32()));
}
