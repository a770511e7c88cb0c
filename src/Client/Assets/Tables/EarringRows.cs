namespace Talveria.Client.Assets;

/// <summary>An option and the id of its value.</summary>
public readonly record struct OptionData(int Option, int Value)
{
    /// <summary>Reads options up to the end of the line or the first negative number.</summary>
    public static List<OptionData> ReadAll(LineReader line)
    {
        var options = new List<OptionData>();
        while (!line.IsEmpty())
        {
            var option = new OptionData(line.GetInt32(), line.GetInt32());
            if (option.Option < 0 || option.Value < 0) break;
            options.Add(option);
        }
        return options;
    }
}

/// <summary>Two worn earrings of the same group form a set, whose bonus is found by their link.</summary>
public sealed record ItemEarring(ushort Id, byte Group, byte Link, IReadOnlyList<OptionData> Options)
{
    public static ItemEarring Read(LineReader line) => new(line.ReadItem(), line.GetUInt8(), line.GetUInt8(), OptionData.ReadAll(line));
}

/// <summary>The bonus of a set of earrings.</summary>
public sealed record ItemEarringBonus(int Id, byte Link1, byte Link2, IReadOnlyList<OptionData> Options)
{
    public static ItemEarringBonus Read(LineReader line) => new(line.GetInt32(), line.GetUInt8(), line.GetUInt8(), OptionData.ReadAll(line));
}
