/*
 * Turns one item into tooltip lines, written straight into the given ToolTipText, so the order of
 * calls in Write is the order of the sections. Write starts with the head, then either ends with
 * the tovra section or runs through the sections for other items. The options in data switch parts
 * on or off, and its storage type changes what is said about expiry and tovras. At the end, Write
 * passes the item's AppendItem to ItemToolTipManager, which describes it into the same lines with
 * a new instance.
 */
using static Talveria.Client.Items.ItemColorType;
using Flag = Talveria.Client.Items.ItemChainedFlag;

namespace Talveria.Client.Items;

/// <summary>Builds the tooltip of one item. This file has the order of the sections, the head, and the tooltip of tovras.</summary>
sealed partial class ItemDescription(ToolTipText lines, ItemToolTipData data, Item item)
{
    public void Write()
    {
        WriteHead();
        if (item.IsTovra)
        {
            WriteTovra();
            return;
        }
        WriteBaseStats();
        WriteClasses();
        WriteCompanion();
        WriteAttributeLists();
        WriteTableLines();
        // Rule fills this line whether or not the item has the flag, so the check has to be made
        // here; without it, items with no buff could show a duration.
        if (Has(Flag.BUFF_DURATION)) AddToolTip(lines.BeginGroup(), BUFF_DURATION, ARCHANGEL);
        WriteUpgradeAttributes();
        WriteAttributeGroups();
        WriteOptions();
        WriteGemSockets();
        WritePentagram();
        WriteErrtel();
        WriteSockets();
        WriteSet();
        WriteContents();
        // Passes on only the storage type. The other options return to their defaults, so the
        // appended item gets no name line even if the first one had it. InternalBuild returns at
        // once when AppendItem is null, which ends the chain.
        ItemToolTipManager.InternalBuild(lines, new(item.AppendItem, data.StorageType) { Append = true });
    }

    bool IsWorn => data.StorageType == StorageType.Wardrobe;

    bool Has(uint flag) => item.HasChainedId(flag);

    /// <summary>A text of a language file with its placeholders filled; empty if it is missing.</summary>
    public static string Text(LanguageFile file, int id, params ReadOnlySpan<object?> values) =>
        values.IsEmpty ? LanguageManager.GetText(file, id) : CurrencyConverter.Fill(LanguageManager.GetText(file, id), values);

    /// <summary>The price to repair an item or to heal a tovra.</summary>
    public static Caption RepairPrice(Item item) => (item.IsTovra ? T("Healing: {0} {1}") : T(1742, "Repair: {0} {1}"))
        .With(CurrencyConverter.ConvertToString(item.RepairPrice), Item.GetNameSimple(item.RepairItem));

    /// <summary>Adds a line without a blank line before it. An empty text adds nothing.</summary>
    void Continue(string text, ColorOrId color)
    {
        if (text != "") lines.Line(text, color);
    }

    /// <summary>Adds a group of lines in one colour.</summary>
    void WriteGroup(int color, params IEnumerable<string> texts)
    {
        var group = lines.BeginGroup();
        foreach (var text in texts) group.Line(text, color);
    }

    void WriteHead()
    {
        if (data.Append) lines.Separate().Line("------------------");
        if (data.AddName) lines.Separate().Line(Item.GetItemNameWithColor(item));
        // The pattern binds tighter than &&, so the element check applies to both kinds: a
        // pentagram with a chosen element skips this block just as an errtel does.
        if (item.Kind2 is ItemKind2.PENTAGRAM or ItemKind2.ERRTEL && !ElementAttributeType.Is(item.ElementalAttribute))
        {
            lines.Heading(T(614, "Its element is not yet chosen"), OPTION).Blank();
            foreach (var element in ElementAttributeType.All)
                lines.Line(T(615, "Can be of {0}", ElementAttributeType.GetName(element)), ElementAttributeType.GetThemeColor(element));
        }
        if (item.ItemLevel > 0) lines.Line(T(2948, "Item level {0}", item.ItemLevel), LEVEL);
        if (item.Quality != 0) Continue(Text(LanguageFile.ItemQuality, item.Quality), item.QualityColorId);
        if (data.StorageType == StorageType.SpecialEvent) lines.Separate().Line(T(1649, "From the prize exchange"));
        if (data.AddRepair && Has(Flag.REPAIR))
        {
            // ItemToolTipText has no text for healing.
            if (item.IsTovra) lines.Separate().Line(RepairPrice(item), LOW_LEVEL);
            else AddToolTip(lines.BeginGroup(), REPAIR_PRICE, LOW_LEVEL);
        }
        if (data.AddFlags)
        {
            WriteExpiry();
            if (Has(Flag.EXCHANGE)) lines.Separate().Line(T(1536, "Cannot be traded"));
            if (Has(Flag.WAREHOUSE)) lines.Separate().Line(T(1537, "Cannot go into the warehouse"));
            if (Has(Flag.BIND)) lines.Separate().Line(T(1538, "Bound to you"));
        }
        // Stands outside the AddFlags check, so it can appear even when restrictions are hidden.
        // Rule returns null when less than 1 is left on the BROKEN timer, and then no line is
        // added.
        AddToolTip(lines.BeginGroup(), BROKEN);
    }

    void WriteExpiry()
    {
        if (item.FindTimer(ItemTimer.ID.EXPIRE) is not { } timer) return;
        // The time of an item for sale has not started yet.
        var left = timer.IsStatic || data.StorageType == StorageType.Vendor ? timer.Time : timer.Remain;
        if (left <= 0) return;

        var time = Durations.Left(left);
        // Only the first match is written, so the order ranks the messages: an item with both
        // EXCHANGE_TIME and RETURN_NPC shows just the wait for trading. A static timer gets its
        // "Lasts" line only if none of the three flags is set.
        if (Has(Flag.EXCHANGE_TIME)) lines.Separate().Line(T(1419, "Cannot be traded yet")).Line(T(1418, "Free to trade in {0}", time));
        else if (Has(Flag.RETURN_NPC))
            lines.Separate().Line(T(1544, "You can still sell this item back.")).Line(T(1543, "The merchant takes it back for {0}", time));
        else if (Has(Flag.SEASON_PASS)) lines.Line(T(3011, "Ends with the season in {0}", time), LEGENDARY);
        else if (timer.IsStatic) lines.Separate().Line(T(1856, "Lasts {0}", time), ARCHANGEL);
        else lines.Separate().Line(T(1207, "Gone in {0}", time));
    }

    void WriteTovra()
    {
        // Tovras that are not in a storage, such as prizes, show no type, growth or life.
        if (data.StorageType != StorageType.None)
        {
            var highestLevel = item.GetChainedFlagValue(Flag.TOVRA_LEVEL);
            if (TovraManager.NameOf(item.TovraType) is { IsEmpty: false } type) lines.Separate().Line(type);
            lines.Separate().Line(T(616, "Highest level {0}", highestLevel), OPTION);
            // Either flag is enough. At level 3 with a highest level of 5, the line reads "Growth
            // 3 of 5"; with neither flag it says fully grown, whatever the level.
            var canGrow = Has(Flag.TOVRA_UPGRADE) || Has(Flag.TOVRA_EVOLVE);
            lines.Line(canGrow ? T(618, "Growth {0} of {1}", item.Level, highestLevel) : T(617, "Fully grown"), EXCELLENT);
            lines.Line(T(620, "Life: {0}", item.Durability), item.Durability == 0 ? LOW_LEVEL : COMMON);
        }
        if (item.TovraAttributeValue > 0 && Text(LanguageFile.TovraOptionToolTip, item.TovraAttribute, item.TovraAttributeValue) is { Length: > 0 } talent)
            lines.Heading(T(622, "Talent"), LEVEL).Line(talent, OPTION);

        var left = item.GetRemainTimer(ItemTimer.ID.TOVRA_BONUS);
        if (left < 1) return;
        // Attribute 3 with value 20 gives "Experience +20 %". An unlisted attribute leaves the
        // caption empty, so its value is skipped, but the remaining time is still written.
        var bonus = item.TovraSpecialAttribute switch
        {
            1 => T(1639, "Attack +{0}"),
            2 => T(1640, "Defence +{0}"),
            3 => T(1641, "Experience +{0} %"),
            _ => default,
        };
        if (!bonus.IsEmpty) lines.Line(bonus.With(item.TovraSpecialAttributeValue));
        lines.Line(T(1638, "Bonus ends in {0}", Durations.Left(left)));
    }
}
