using System.Numerics;

namespace Talveria.Client.Items;

/// <summary>The item of a tooltip, the storage in which it is shown, and the optional parts.</summary>
public sealed record ItemToolTipData(Item? Item = null, StorageType StorageType = StorageType.None)
{
    public bool AddName { get; init; }

    /// <summary>Whether this is the <see cref="Item.AppendItem"/> of another item, which is described below a divider.</summary>
    public bool Append { get; init; }

    /// <summary>Whether to show the expiry time, and restrictions such as "Cannot be traded".</summary>
    public bool AddFlags { get; init; } = true;
    public bool AddRepair { get; init; } = true;

    /// <summary>Whether to list the harmony options and attributes that an upgrade may add.</summary>
    public bool AddPossibleOptions { get; init; } = true;

    /// <summary>Whether to list the required level and stats, and the pieces of the item's set.</summary>
    public bool AddRequirements { get; init; } = true;
}

/// <summary>Builds the tooltips of items, which compare the requirements with the player's character.</summary>
public static class ItemToolTipManager
{
    /// <summary>The types of attributes, which decide how the value is written. Any other type is a plain number.</summary>
    const byte PERCENT = 1, PRODUCT = 2, TIMES = 3, NAME_ONLY = 4;

    /// <summary>The tooltip as rich text.</summary>
    public static string Build(ItemToolTipData? data) => Describe(data).ToString();

    /// <summary>The tooltip as separate lines.</summary>
    public static ToolTipText Describe(ItemToolTipData? data)
    {
        var lines = new ToolTipText();
        if (data is not null) InternalBuild(lines, data);
        return lines;
    }

    /// <summary>Describes only the options of a guardian mount, and how often they were changed.</summary>
    /// <param name="addLimit">Whether to add a hint when no change is left.</param>
    public static ToolTipText DescribeGuardian(Item item, bool addLimit, bool addElite)
    {
        var lines = new ToolTipText();
        var description = new ItemDescription(lines, new(item), item);
        description.WriteGuardianChanges(addLimit);
        description.WriteGuardian(addElite);
        return lines;
    }

    /// <summary>Only the lines from the table of tooltips, such as the use of an item and who sells it.</summary>
    public static ToolTipText DescribeUse(Item item)
    {
        var lines = new ToolTipText();
        new ItemDescription(lines, new(item), item).WriteTableLines();
        return lines;
    }

    /// <summary>The option that a seed sphere gives in a socket; empty if the tables have none.</summary>
    public static string BuildSeedSphere(Item sphere) =>
        DatabaseManager.GetItemSocketSeed(sphere.Id) is { } seed && DatabaseManager.GetItemSocket(seed.Type, sphere.Level) is { } row
            ? ItemDescription.SocketText(row, seed.Level)
            : "";

    internal static void InternalBuild(ToolTipText lines, ItemToolTipData data)
    {
        if (data.Item is not { } item) return;
        try
        {
            new ItemDescription(lines, data, item).Write();
        }
        catch (Exception e)
        {
            // The lines before the error are still shown.
            Logger.LogException(e, sendPacket: true);
        }
    }

    /// <summary>An attribute with its value or range; empty if it has no name.</summary>
    public static string BuildAttribute<T>(uint attributeId, T minValue, T maxValue, byte type) where T : INumber<T>
    {
        var name = LanguageManager.GetText(LanguageFile.StatAttributes, attributeId);
        if (name == "" || type == NAME_ONLY) return name;
        if (minValue != maxValue) return RangeOf(type).With(name, minValue, maxValue);
        var minus = minValue < T.Zero;
        var format = type switch
        {
            PERCENT => minus ? "{0} {1}%" : "{0} +{1}%",
            PRODUCT => "{0} * {1}",
            TIMES => "{0} x{1}",
            _ => minus ? "{0} {1}" : "{0} +{1}",
        };
        return CurrencyConverter.Fill(format, name, minValue);
    }

    public static string BuildAttribute(ItemStatAttributeData attribute) =>
        BuildAttribute(attribute.Id, attribute.Value, attribute.Value, attribute.Type);

    /// <summary>The icon and all attributes of a gem in a socket, in one line; empty if it has none.</summary>
    public static string BuildGemSocketAttributes(Item gem, byte colorId, bool available)
    {
        var texts = new List<string>();
        foreach (var attribute in gem.GemAttributes)
        {
            var text = BuildAttribute(attribute);
            if (text != "") texts.Add(Paint(text, gem.GetGemColorId(attribute)));
        }
        return texts.Count == 0 ? "" : $"<sprite={GemSprite(colorId, gem.Id)}> {string.Join(Paint(" / ", ItemColorType.COMMON), texts)}";

        string Paint(string text, int color) => $"<color=#{DatabaseManager.GetColor(available ? color : ItemColorType.DISABLED).RgbHex}>{text}</color>";
    }

    static Caption RangeOf(byte type) => type switch
    {
        PERCENT => T(2765, "{0} +{1} to {2} %"),
        PRODUCT => T(2766, "{0} * {1} to {2}"),
        TIMES => T(2769, "{0} x{1} to {2}"),
        _ => T(2764, "{0} +{1} to {2}"),
    };

    /// <summary>The index of a gem's icon among those for texts. Each socket colour has its own icons.</summary>
    static int GemSprite(byte socketColor, ushort gem) => (socketColor, gem) switch
    {
        (0, 10767) => 13,
        (0, 10768) => 16,
        (0, 10770) => 14,
        (0, _) => 15,
        (1, 10767) => 5,
        (1, 10769) => 7,
        (1, 10770) => 6,
        (1, _) => 4,
        (2, 10768) => 11,
        (2, 10769) => 10,
        (2, 10770) => 9,
        (2, _) => 8,
        (3, _) => 12,
        _ => 0,
    };
}
