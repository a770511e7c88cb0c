using Talveria.Client.Items;

namespace Talveria.Client.ItemWindows;

/// <summary>The costs and chance of an errtel upgrade.</summary>
/// <param name="Rank">Counts from 0, unlike the ranks in the data table.</param>
public sealed record ErrtelUpgradeData(byte Rank, byte Type, float SuccessRate, long Price, ushort MaterialID, int MaterialAmount)
{
    /// <summary>Values of <see cref="Type"/>: raises a rank by one level, or unlocks the next rank.</summary>
    public const byte LEVEL = 0, RANK = 1;

    /// <summary>The highest level, counted from 0.</summary>
    public const byte HIGHEST_LEVEL = ItemDefine.MAX_ERRTEL_LEVEL - 1;

    public string PriceText => CurrencyConverter.ConvertToString(Price);
    public string MaterialName => Item.NameOf(MaterialID);

    public static ErrtelUpgradeData Read(InPacket packet) =>
        new(packet.GetUInt8(), packet.GetUInt8(), packet.GetFloat(), packet.GetInt64(), packet.GetUInt16(), packet.GetInt32());
}

/// <summary>One of the three ranks of an errtel.</summary>
/// <param name="Option">Null while the rank is locked, or if the data table lacks its option.</param>
/// <param name="Step">The type of the upgrade that is possible now, if any.</param>
public sealed record ErrtelRank(int Index, ItemErrtel? Option, byte Level, byte? Step)
{
    public static ErrtelRank Of(Item errtel, int index)
    {
        // A rank opens once the level of all lower ones, here called grade, is high enough.
        var isOpen = Enumerable.Range(0, index).All(lower => errtel.GetErrtelOption(lower)?.Grade >= ItemDefine.MIN_ERRTEL_RANK_LEVEL);
        if (errtel.GetErrtelOption(index) is not var (id, level)) return new(index, null, 0, isOpen ? ErrtelUpgradeData.RANK : null);
        var option = DatabaseManager.GetItemErrtel(errtel.Id, index + 1, id);
        var canGrow = isOpen && option is not null && level < ErrtelUpgradeData.HIGHEST_LEVEL;
        return new(index, option, level, canGrow ? ErrtelUpgradeData.LEVEL : null);
    }

    /// <param name="rank">Counts from 1, as in the data table.</param>
    public static Caption Name(int rank, int level) => T(1471, "Rank {0}, level {1}", rank, level);

    /// <summary>The coloured text of an option at a level. Empty if the option has no text.</summary>
    public static string Describe(ItemErrtel option, int level) =>
        ItemDescription.ErrtelText(option, level) is { Length: > 0 } text ? text.SetColorID(ItemColorType.OPTION) : "";
}
