/*
 * Turns the option fields of an item into coloured tooltip lines: a field selects a row in
 * DatabaseManager, and the row's id and value fill a text from LanguageFile. WriteOptions runs the
 * sections in display order, and a section writes nothing if the item lacks its option. Markers
 * for a random choice make a section list the candidates or say that the option is possible. The
 * static text builders depend only on their arguments and the tables, so they also work outside a
 * description. WriteGuardianChanges isn't part of WriteOptions and needs its own call.
 */
using Talveria.Client.World;
using static Talveria.Client.Items.ItemColorType;
using Flag = Talveria.Client.Items.ItemChainedFlag;

namespace Talveria.Client.Items;

// The options of an item. Its record contains their ids, the tables contain the values. If an option is still random, all candidates are listed.
partial class ItemDescription
{
    /// <summary>Means that the option will be chosen at random.</summary>
    const byte ANY = 255;

    /// <summary>Replaces <see cref="ANY"/> in fields where 255 is <see cref="NONE"/>.</summary>
    const byte ANY_BONUS = 254;
    const byte NONE = Item.NO_OPTION;

    /// <summary>The upgrade type of items that will get one of the listed set or excellent options.</summary>
    internal const int GAINS_LISTED_OPTION = 4;

    /// <summary>The upgrade type of items that will get one of the listed additional options.</summary>
    const int CHOOSES_OPTION = 1;

    void WriteOptions()
    {
        WriteSeed();
        WriteSetStat();
        WritePvP();
        WriteHarmony();
        WriteSkill();
        WriteLuck();
        WriteAdditionalOption();
        WriteExcellent();
        WriteWingsGraded();
        WriteMasteryBonus();
        WriteWingsElemental();
        WriteEarring();
        WriteGuardian(addElite: true);
    }

    void WriteSeed()
    {
        if (DatabaseManager.GetItemSocketSeed(item.Id) is not { } seed) return;
        // For a seed, the item level isn't a strength but the key of the option within the seed's
        // type. The strength comes from seed.Level, which picks the value in the row.
        if (item.Level == ANY)
        {
            lines.Heading(T(624, "One of these options"), OPTION);
            WriteGroup(OPTION, (DatabaseManager.GetItemSockets(seed.Type) ?? []).Select(row => SocketText(row, seed.Level)));
        }
        else if (DatabaseManager.GetItemSocket(seed.Type, item.Level) is { } row) WriteGroup(OPTION, SocketText(row, seed.Level));
    }

    void WriteSetStat()
    {
        // NONE has to be excluded first, because as the highest byte it would otherwise count as
        // "all stats" below.
        if (!Has(Flag.ANCIENT) || item.SetStatId == NONE) return;
        // Ids up to Leadership name one stat; higher ones stand for all stats.
        var isAll = item.SetStatId > CharacterStats.Leadership;
        if (item.UpgradeType != GAINS_LISTED_OPTION)
        {
            lines.Separate().Line(Stat(item.SetStatValue), OPTION);
            return;
        }
        // The value will be one of two, at random.
        lines.Heading(T(1415, "One of these set options"), OPTION).Blank();
        // The two candidates are fixed here and not read from the item: 7 or 15 for all stats, 5
        // or 10 for a single one.
        lines.Line(Stat(isAll ? 7 : 5), OPTION).Line(Stat(isAll ? 15 : 10), OPTION);

        Caption Stat(int value) => isAll ? T(625, "All stats +{0}", value) : T(626, "{0} +{1}", CharacterStats.GetStatName(item.SetStatId), value);
    }

    void WritePvP()
    {
        // OptionPvP only tells that the item has the options. Which two they are follows from the
        // item's id.
        if (item.OptionPvP == 0 || DatabaseManager.GetItemPVP(item.Id) is not { } row) return;
        WriteGroup(PVP, Text(LanguageFile.ItemPVPOption, row.OptionId1, row.OptionValue1), Text(LanguageFile.ItemPVPOption, row.OptionId2, row.OptionValue2));
    }

    void WriteHarmony()
    {
        // Three cases: a random option lists its candidates if the tooltip may show them. Id 0, or
        // a random option without that permission, falls through to the enhanced options. Another
        // id selects a single row, which is shown at the item's harmony level.
        if (item.HarmonyId == ANY && data.AddPossibleOptions) WritePossibleHarmony();
        else if (item.HarmonyId is 0 or ANY) WriteEnhancedHarmony();
        else if (DatabaseManager.GetItemHarmony(item.HarmonyType, item.HarmonyId) is { } row) WriteGroup(IfValid(LEVEL), HarmonyText(row, item.HarmonyLevel));
    }

    void WritePossibleHarmony()
    {
        if (ItemDefine.ClassicHarmony)
        {
            var rows = DatabaseManager.GetItemHarmony(item.HarmonyType, item.Level, Needed(CharacterStats.Strength), Needed(CharacterStats.Agility));
            if (rows.Count > 0) lines.Heading(T(627, "Possible harmony options"), LEVEL);
            // The final level isn't known yet, so each candidate shows its value at the lowest
            // level at which it occurs.
            WriteGroup(LEVEL, rows.Select(static row => HarmonyText(row, row.MinLevel)));
            return;
        }
        var enhanced = DatabaseManager.GetItemHarmonyEnhanced(item.HarmonyType);
        if (enhanced.Count > 0) lines.Heading(T(1952, "Possible harmony options, at least"), LEVEL);
        // Grade 0 supplies the values, in line with "at least" in the heading.
        WriteGroup(COMMON, enhanced.Select(static row => HarmonyText(row, grade: 0)));
    }

    void WriteEnhancedHarmony()
    {
        if (item.HarmonyEnhanced.Count == 0) return;
        var group = lines.Heading(T(1955, "Harmony options"), LEVEL).BeginGroup();
        // Grades 2 and 3 have their own colours, others the common one. Options without a row in
        // the table are skipped.
        foreach (var (id, grade) in item.HarmonyEnhanced)
            if (DatabaseManager.GetItemHarmonyEnhanced(item.HarmonyType, id) is { } row)
                group.Line(HarmonyText(row, grade), IfValid(grade switch { 2 => OPTION, 3 => ARCHANGEL, _ => COMMON }));
        if (item.HarmonyBonus == 0) return;
        // The bonus is stored in steps of ten percent: 3 is shown as +30 %.
        lines.Heading(T(1953, "Harmony bonus"), LEVEL).Blank().Line(T(1954, "All harmony options +{0} %", item.HarmonyBonus * 10), IfValid(ARCHANGEL));
    }

    /// <summary>
    /// Harmony options that aren't valid for the item stay visible, but in the disabled colour.
    /// </summary>
    int IfValid(int color) => item.HarmonyValid ? color : DISABLED;

    /// <summary>
    /// A level beyond the end of the row's values gives an empty text instead of an exception.
    /// </summary>
    public static string HarmonyText(ItemHarmony row, int level) =>
        level < row.Value.Length ? Text(LanguageFile.ItemHarmonyToolTip, row.UniqueId, row.Value[level]) : "";

    public static string HarmonyText(ItemHarmonyEnhanced row, int grade)
    {
        const int NUMBER = 1, PERCENT = 2;

        var name = Text(LanguageFile.ItemHarmonyEnhancedToolTip, row.UniqueId);
        if (name == "") return "";
        // With the value 5, type 1 gives "name +5" and type 2 gives "name +5%". Other types give
        // an empty text, as does a missing name above.
        return row.ValueType switch
        {
            NUMBER => CurrencyConverter.Fill("{0} +{1}", name, row.GetValue(grade)),
            PERCENT => CurrencyConverter.Fill("{0} +{1}%", name, row.GetValue(grade)),
            _ => "",
        };
    }

    void WriteSkill()
    {
        const int ARCHANGELS_WORK = 8, ARCHANGELS_SKILL = 740;

        // The skill doesn't come from the item's record: this kind has one fixed skill, and the
        // line is left out if the skill has no name.
        if (item.Kind3 == ARCHANGELS_WORK && Text(LanguageFile.SkillName, ARCHANGELS_SKILL) is { Length: > 0 } skill) WriteGroup(OPTION, T(628, "Teaches {0}", skill));
    }

    void WriteLuck()
    {
        // 1 means that the item has luck, ANY that it may get it. Other values write nothing.
        if (item.Luck == 1) WriteGroup(OPTION, T(630, "Luck: upgrades succeed +25 %"), T(631, "Luck: critical hits +5 %"));
        if (item.Luck == ANY) WriteGroup(OPTION, T(629, "May come with luck"));
    }

    void WriteAdditionalOption()
    {
        if (item.Option == ANY) WriteGroup(OPTION, T(632, "May come with an option"));
        // From here on Option only tells that there is something to show. The ids and values come
        // from OptionMap, and entries with a value below 1 are left out.
        if (item.Option is 0 or ANY) return;
        if (item.UpgradeType == CHOOSES_OPTION && item.OptionMap.Count > 1) lines.Heading(T(1878, "One of these added options"), OPTION);
        var options = item.OptionMap.Where(static option => option.Value >= 1);
        WriteGroup(OPTION, options.Select(static option => Text(LanguageFile.ItemOptionToolTip, option.Key, option.Value)));
    }

    void WriteExcellent()
    {
        if (item.ExcellentType == NONE || item.Excellent == 0) return;
        if (item.UpgradeType == GAINS_LISTED_OPTION) lines.Heading(T(1414, "One of these excellent options"), EXCELLENT);
        var group = lines.BeginGroup();
        // Excellent is a set of bits, one for each option. The value 5 is 101 in binary, so bits 0
        // and 2 are written.
        for (var bit = 0; bit < ItemDefine.MAX_EXCELLENT; bit++)
            if ((item.Excellent >> bit & 1) != 0) group.Line(ExcellentText(item, bit), EXCELLENT);
    }

    /// <summary>
    /// Bits count from 0 but the table from 1, so bit 2 selects row 3. Without a row the text is
    /// empty.
    /// </summary>
    public static string ExcellentText(Item item, int bit) => DatabaseManager.GetItemExcellent(item.ExcellentType, bit + 1) is { } row
        ? Text(LanguageFile.ItemExcellentToolTip, row.UniqueId, ExcellentValues(item, row, bit))
        : "";

    /// <summary>
    /// The values for the text of an excellent option. Most texts only contain the value from the table. Some, selected by the excellent type
    /// and the option's bit, also contain the kind of damage, or a value that depends on the item's base level.
    /// </summary>
    static object?[] ExcellentValues(Item item, ItemExcellent row, int bit)
    {
        const byte BY_LEVEL = 5;

        // Value1 grows with the item's level only for rows of type 5. With Value1 = 3, Value2 = 2
        // and level 4, such a row gives 3 * 4 + 2 = 14, another row 3 + 2 = 5.
        var value = row.Value1 * (row.Type == BY_LEVEL ? item.Level : 1) + row.Value2;
        // The fractions and formulas below use the base level of the item, not the level used for
        // the value above.
        var level = item.BaseLevel;
        string damage = item.Kind2 switch
        {
            ItemKind2.BOOK => T(1549, "Curse damage"),
            ItemKind2.STAFF or ItemKind2.STICK or ItemKind2.CROOK or ItemKind2.RUNIC_MACE
            or ItemKind2.MAGIC_GUN or ItemKind2.MAGIC_BOOK or ItemKind2.ORB => T(1548, "Magic damage"),
            _ => T(1547, "Attack damage"),
        };
        // The order within each array matters, since it fills the numbered places of the option's
        // text. For type 7 and bit 4 at base level 70, these are the kind of damage, the value and
        // 0.7. The cases don't overlap, so their own order is free.
        return (item.ExcellentType, bit) switch
        {
            (1, 3 or 4) => [damage, value],
            (7, 3) => [damage, Fraction(2, 7)],
            (7, 4) => [damage, value, level / 100f],
            (8, 0) => [value, level / 100f],
            (10, 0) => [FormulaManager.GetValueInt(type: 1, id: 9, level)],
            (6 or 8 or 10, 3) => [Fraction(3, 10)],
            (6 or 8 or 10, 4 or 5) => [Fraction(11, 10)],
            (6, 0) => [Fraction(2, 7)],
            _ => [value],
        };

        // Rounds down: 2/7 of base level 100 is 28.57 and gives 28.
        long Fraction(int parts, int whole) => (long)Math.Floor((double)level * parts / whole);
    }

    void WriteWingsGraded()
    {
        var group = lines.BeginGroup();
        // A missing row yields null, which fails the pattern just like a value below 1, so both
        // are skipped.
        foreach (var (id, grade) in item.WingsGradedOptions)
            if (DatabaseManager.GetItemWingsGradedOption(id)?.GetValue(grade) is >= 1 and var value)
                group.Line(Text(LanguageFile.ItemWingsGradedOptionToolTip, id, value), EXCELLENT);
    }

    void WriteMasteryBonus()
    {
        if (item.MasteryBonus == NONE) return;
        // The table is asked first. ANY_BONUS counts as a random choice only if no row has that
        // id, and other unknown ids write nothing.
        if (DatabaseManager.GetItemMasteryBonus(item.MasteryBonus) is { } bonus)
        {
            lines.Heading(T(1653, "Mastery bonus"), SOCKET);
            Continue(TextOf(bonus), OPTION);
        }
        else if (item.MasteryBonus == ANY_BONUS)
        {
            lines.Heading(T(1654, "One of these mastery bonuses"), SOCKET);
            WriteGroup(OPTION, DatabaseManager.GetItemMasteryBonusList(item.MasteryEquipmentType).Select(TextOf));
        }

        static string TextOf(ItemMasteryBonus row) => Text(LanguageFile.ItemMasteryBonusToolTip, row.Id, row.Value);
    }

    void WriteWingsElemental()
    {
        // The level belongs to the item, not to a single option: it picks the value of each option
        // and is repeated in each line.
        var level = item.WingsElementalLevel;
        if (item.WingsElementalOptions.Count > 0)
        {
            var group = lines.Heading(T(1655, "Elemental options"), SOCKET).BeginGroup();
            foreach (var id in item.WingsElementalOptions)
                if (DatabaseManager.GetItemWingsElementalOption(id) is { } row && TextOf(row, level) is { Length: > 0 } text)
                    group.Line(T(1656, "Level {0}: {1}", level, text), OPTION);
        }
        // Without options, this level means that they will be chosen at random.
        else if (level == ItemDefine.MAX_WINGS_ELEMENTAL_OPTION_LEVEL)
        {
            lines.Heading(T(1657, "Possible elemental options"), SOCKET);
            // The number of steps isn't known beforehand. The loop ends at the first one that is
            // missing or empty, so the steps in the table must be numbered from 0 without gaps.
            for (var tier = 0; DatabaseManager.GetItemWingsElementalOptions(tier) is { Count: > 0 } rows; tier++)
            {
                lines.Heading(T(1658, "Step {0}", tier + 1), SOCKET);
                WriteGroup(OPTION, rows.Select(static row => TextOf(row, 0)));
            }
        }

        static string TextOf(ItemWingsElementalOptions row, int level) => Text(LanguageFile.ItemWingsElementalOptionsToolTip, row.Id, row.GetValue(level));
    }

    void WriteEarring()
    {
        if (DatabaseManager.GetItemEarring(item.Id) is not { } earring) return;
        if (item.EarringOptions.Count == 0) lines.Heading(T(1739, "Possible options"), LEVEL);
        // An earring without options of its own shows those that its table row allows. Own options
        // are converted to the same type, so that one text builder serves both.
        var options = item.EarringOptions.Count == 0 ? earring.Options : item.EarringOptions.Select(static own => new OptionData(own.Id, own.Grade));
        WriteGroup(OPTION, options.Select(TextOf));

        lines.Heading(T(1740, "When both earrings match"), LEVEL);
        var bonus = DatabaseManager.GetItemEarringBonus(earring.Link)?.Options ?? [];
        // The bonus is highlighted only in the tooltip of a worn earring. A spare one in a bag
        // shows it as disabled, even while the equipped pair has the bonus.
        WriteGroup(IsWorn && WardrobeManager.Instance.IsEarringBonus() ? EXCELLENT : DISABLED, bonus.Select(TextOf));

        string TextOf(OptionData option) => EarringText(item, earring, option);
    }

    public static string EarringText(Item item, ItemEarring earring, OptionData option)
    {
        const int FIRST_GROWING = 28, LAST_GROWING = 31;
        const int EARRING_FORMULAS = 9;

        var value = DatabaseManager.GetItemEarringOptionValue(option.Value, earring.Group);
        // The table answers -1 if the group has no value for this option.
        if (value == -1) return "";
        // The value of these options is the id of a formula for the item's level.
        var grows = option.Option is >= FIRST_GROWING and <= LAST_GROWING;
        // For option 28 with the value 4, formula 4 is calculated for the item's level. Option 27
        // with the value 4 shows the 4 itself.
        return Text(LanguageFile.ItemEarringOption, option.Option, grows ? FormulaManager.GetValueInt(EARRING_FORMULAS, value, item.Level) : value);
    }

    public void WriteGuardianChanges(bool addLimit)
    {
        var changes = item.GuardianMountOptionChangeCount;
        var most = item.GuardianMountOptionChangeCountMax;
        // A maximum of 0 means that the options of this item can't be changed, so there is nothing
        // to count.
        if (most == 0) return;
        lines.Separate().Line(T(1948, "Options changed: {0} of {1}", changes, most), LEVEL);
        // The hint appears once the limit is reached, for example at 3 of 3.
        if (addLimit && changes >= most) lines.Line(T(1949, "\"One more change\" lets you change them again."), LOW_LEVEL);
    }

    public void WriteGuardian(bool addElite)
    {
        // This also skips the elite option, which is shown only for items that have ordinary
        // guardian options.
        if (item.GuardianMountOptions.Count == 0) return;
        var group = lines.BeginGroup();
        // The base level selects the row, while the item's current level enters later through the
        // formula in GuardianValue.
        foreach (var id in item.GuardianMountOptions)
            if (DatabaseManager.GetItemGuardianOptionValue(item.BaseLevel, id) is { } row)
                group.Line(GuardianText(item, row), EXCELLENT);
        if (!addElite) return;

        // ANY_BONUS lists each elite row for the base level, NONE writes nothing, and another id
        // selects one row. In the last case the heading appears even if the row is missing.
        if (item.GuardianMountEliteOption == ANY_BONUS)
        {
            lines.Heading(T(1738, "Possible elite options"), LEVEL);
            DatabaseManager.GetItemGuardianEliteOptionValue(item.BaseLevel).ForEach(WriteElite);
        }
        else if (item.GuardianMountEliteOption != NONE)
        {
            lines.Heading(T(1735, "Elite option"), LEVEL);
            if (DatabaseManager.GetItemGuardianEliteOptionValue(item.BaseLevel, item.GuardianMountEliteOption) is { } elite) WriteElite(elite);
        }

        void WriteElite(ItemGuardianEliteOptionValue row) => WriteGroup(SOCKET, EliteTexts(item, row));
    }

    public static string GuardianText(Item item, ItemGuardianOptionValue row) =>
        Text(LanguageFile.ItemGuardianOption, row.Id, GuardianValue(item, row.FormulaId));

    /// <summary>
    /// The ids and formulas of a row are parallel lists: the first id belongs to the first formula.
    /// Zip ends with the shorter list, so an entry without a partner is dropped.
    /// </summary>
    public static IEnumerable<string> EliteTexts(Item item, ItemGuardianEliteOptionValue row) =>
        row.Id.Zip(row.FormulaId, (id, formula) => Text(LanguageFile.ItemGuardianEliteOption, id, GuardianValue(item, formula)));

    static float GuardianValue(Item item, int formula)
    {
        const int GUARDIAN_FORMULAS = 8;

        return FormulaManager.GetValue(GUARDIAN_FORMULAS, formula, item.Level, FormulaRoundType.Round, 1);
    }
}
