using Talveria.Client.Items;
using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>The client's tables of item options. With them, crafts give only options that have a tooltip, and the options do what it says.</summary>
static class OptionTables
{
    /// <summary>The kind of excellent option whose first value is multiplied by the item's level.</summary>
    const byte PER_LEVEL = 5;

    /// <summary>The type of the formulas for guardian mounts in FormulaData.</summary>
    const int GUARDIAN_FORMULAS = 8;

    /// <summary>The percentage that each step of the harmony bonus adds to all harmony options.</summary>
    const float HARMONY_PERCENT = 10;

    /// <summary>The value of each pentagram option, as in its tooltip.</summary>
    const float PENTAGRAM_BONUS = 10;

    // The header of each table explains its columns. Text is the id of an option's tooltip text.

    sealed record PvPRow(byte Group, ushort Index, byte First, int FirstValue, byte Second, int SecondValue);
    sealed record ExcellentRow(int Text, byte Type, byte Number, byte Kind, int First, int Second);
    sealed record SeedRow(byte Group, ushort Index, byte Element, byte Level);
    sealed record SocketBonusRow(byte Id, byte Type, float Value);
    sealed record EarringValueRow(int Value, byte Group, int Points);
    sealed record FormulaRow(int Type, int Id, string Formula);
    sealed record StatBonusRow(string Table, int Text, StatBonus Bonus);

    static readonly Dictionary<ushort, PvPRow> s_pvp = Catalogue.Read<PvPRow>("ItemPVP").ToDictionary(static row => Item.Get(row.Group, row.Index));
    static readonly List<ExcellentRow> s_excellents = Catalogue.Read<ExcellentRow>("ItemExcellent");
    static readonly List<SeedRow> s_seeds = Catalogue.Read<SeedRow>("ItemSocketSeed");
    static readonly List<SocketBonusRow> s_socketBonuses = Catalogue.Read<SocketBonusRow>("ItemSocketBonus");
    static readonly List<EarringValueRow> s_earringValues = Catalogue.Read<EarringValueRow>("ItemEarringOptionValue");
    static readonly List<FormulaRow> s_formulas = Catalogue.Read<FormulaRow>("FormulaData");

    static readonly List<ItemGuardianOptionValue> s_guardians = Catalogue.Read("ItemGuardianOptionValue", ItemGuardianOptionValue.Read);
    static readonly List<ItemGuardianEliteOptionValue> s_elites =
        Catalogue.Read("ItemGuardianEliteOptionValue", ItemGuardianEliteOptionValue.Read);
    static readonly List<ItemWingsElementalOptions> s_elementals = Catalogue.Read("ItemWingsElementalOptions", ItemWingsElementalOptions.Read);
    static readonly List<ItemPentagramOption> s_pentagramOptions = Catalogue.Read("ItemPentagramOption", ItemPentagramOption.Read);
    static readonly List<ItemErrtel> s_errtels = Catalogue.Read("ItemErrtel", ItemErrtel.Read);
    static readonly List<ItemEarring> s_earrings = Catalogue.Read("ItemEarring", ItemEarring.Read);
    static readonly List<ItemEarringBonus> s_earringBonuses = Catalogue.Read("ItemEarringBonus", ItemEarringBonus.Read);
    static readonly List<ItemHarmony> s_plainHarmonies = Catalogue.Read("ItemHarmony", ItemHarmony.Read);
    static readonly List<ItemHarmonyEnhanced> s_harmonies = Catalogue.Read("ItemHarmonyEnhanced", ItemHarmonyEnhanced.Read);
    static readonly List<ItemSocket> s_sockets = Catalogue.Read("ItemSocket", ItemSocket.Read);
    static readonly List<ItemMasteryBonus> s_masteries = Catalogue.Read("ItemMasteryBonus", ItemMasteryBonus.Read);
    static readonly List<ItemWingsGradedOption> s_gradedOptions = Catalogue.Read("ItemWingsGradedOption", ItemWingsGradedOption.Read);
    static readonly Dictionary<(string, int), StatBonus> s_bonuses =
        Catalogue.Read<StatBonusRow>("GearBonuses").ToDictionary(static row => (row.Table, row.Text), static row => row.Bonus);

    public static List<byte> WingsGraded { get; } = [.. s_gradedOptions.Select(static row => (byte)row.Id)];

    /// <summary>The options of guardian mounts, by the mount's base level.</summary>
    public static ILookup<int, byte> GuardianOptions { get; } = s_guardians.ToLookup(static row => (int)row.Type, static row => row.Id);

    public static bool HasPvP(Thing thing) => s_pvp.ContainsKey(thing.Id);

    public static List<byte> HarmonyOptionsOf(Thing thing) =>
        [.. s_harmonies.Where(row => row.Type == thing.WithCalculatedValues().HarmonyType).Select(static row => (byte)row.Id)];

    public static List<byte> EliteOptionsOf(Thing mount) =>
        [.. s_elites.Where(row => row.Type == mount.WithCalculatedValues().BaseLevel).Select(static row => (byte)row.Group)];

    public static List<byte> GuardianOptionsOf(Thing mount) => mount.WithCalculatedValues().BaseLevel is { } level ? [.. GuardianOptions[level]] : [];

    /// <summary>The excellent options that an item can have, as bit indices.</summary>
    public static List<byte> ExcellentOptionsOf(Thing thing) =>
        [.. s_excellents.Where(row => row.Type == thing.WithCalculatedValues().ExcellentType).Select(static row => (byte)(row.Number - 1))];

    public static List<byte> WingsElemental(int step) => [.. s_elementals.Where(row => row.Type == step).Select(static row => (byte)row.Id)];

    public static List<GradedOptionData> EarringOptionsOf(Thing earring) =>
        EarringOf(earring) is { } row ? [.. row.Options.Select(static one => new GradedOptionData((byte)one.Option, (byte)one.Value))] : [];

    /// <summary>The options that an errtel can have in a rank.</summary>
    /// <param name="rank">Counted from 1.</param>
    public static List<byte> ErrtelOptionsOf(Thing errtel, int rank) =>
        [.. s_errtels.Where(row => row.Item == errtel.Id && row.Rank == rank).Select(static row => row.Option)];

    /// <summary>The bonuses from all options of worn items. The items must have their calculated values.</summary>
    public static IEnumerable<(StatBonus Bonus, float Value)> BonusesOf(IReadOnlyList<Thing> worn) => worn.SelectMany(Lines).Concat(SetLines(worn))
        .Where(static line => s_bonuses.ContainsKey((line.Table, line.Text))).Select(static line => (s_bonuses[(line.Table, line.Text)], line.Value));

    /// <summary>Whether an option is of use to a player.</summary>
    /// <param name="text">The id of the option's text in the table.</param>
    public static bool IsUseful(Session player, string table, uint text) =>
        player.Person is not { } person || !s_bonuses.TryGetValue((table, (int)text), out var bonus) || CombatFormulas.IsUseful(person, bonus);

    /// <summary>The bonuses of sets and of a pair of earrings. Those of a pair don't depend on its level.</summary>
    static IEnumerable<(string Table, int Text, float Value)> SetLines(IReadOnlyList<Thing> worn)
    {
        var earrings = worn.Select(EarringOf).OfType<ItemEarring>().ToList();
        return
        [
            .. from pieces in worn.Where(static thing => thing.Ancient is not null).GroupBy(static thing => thing.Ancient!.Id)
               from step in pieces.First().Ancient!.Options
               let neededPieces = step.Group
               where pieces.DistinctBy(static piece => piece.Id).Count() >= neededPieces
               from option in step.Options
               select ("Set", (int)option.Id, (float)option.Value),
            .. from bonus in s_earringBonuses
               where earrings is [var one, var other] && one.Group == other.Group && (bonus.Link1 == one.Link || bonus.Link2 == one.Link)
               from option in bonus.Options
               select ("Earring", option.Option, EarringValue(option.Option, option.Value, earrings[0].Group, level: 0)),
        ];
    }

    /// <summary>The level of an errtel's rank in a pentagram, or -1.</summary>
    static int GradeOf(Thing pentagram, ItemPentagramOptionCondition wanted)
    {
        var errtel = pentagram.Errtels.FirstOrDefault(one => one.Socket == wanted.Errtel).Errtel;
        return errtel?.ErrtelOptions.ElementAtOrDefault(wanted.Rank - 1) is { Id: > 0 } option ? option.Grade : -1;
    }

    static ItemEarring? EarringOf(Thing thing) => s_earrings.Find(row => row.Id == thing.Id);

    /// <summary>
    /// The value of an earring's option. The last options depend on the earring's level, so the table has the id of a formula for them
    /// instead of a value.
    /// </summary>
    static float EarringValue(int option, int value, byte group, int level)
    {
        const int FIRST_WITH_FORMULA = 28, FORMULAS = 9;

        var points = s_earringValues.Find(row => (row.Value, row.Group) == (value, group))?.Points ?? 0;
        return option < FIRST_WITH_FORMULA ? points : MathF.Floor(Formula(FORMULAS, points, level));
    }

    static float Formula(int type, int id, int level) =>
        s_formulas.Find(row => (row.Type, row.Id) == (type, id)) is { } row ? FormulaManager.Evaluate(row.Formula, level) : 0;

    static IEnumerable<(string Table, int Text, float Value)> Lines(Thing thing) =>
    [
        .. thing.OptionMap.Select(static one => ("Option", (int)one.Key, (float)one.Value)),
        .. from row in s_excellents
           where row.Type == thing.ExcellentType && (thing.Excellent & 1 << row.Number - 1) != 0
           select ("Excellent", row.Text, (float)row.First * (row.Kind == PER_LEVEL ? thing.Level : 1) + row.Second),
        .. from row in s_plainHarmonies
           where thing.Harmony is { } harmony && (row.Type, row.Id) == (thing.HarmonyType, harmony.Id)
           select ("Harmony", row.UniqueId, (float)row.Value.ElementAtOrDefault(thing.Harmony!.Value.Level)),
        .. from option in thing.HarmonyEnhanced
           from row in s_harmonies
           where (row.Type, row.Id) == (thing.HarmonyType, option.Id)
           select ("HarmonyEnhanced", row.UniqueId, row.GetValue(option.Grade) * (1 + HARMONY_PERCENT * thing.HarmonyBonus / 100)),
        .. from socket in thing.Sockets
           from row in s_sockets
           where row.Id == socket.Id
           select ("Socket", (int)row.Id, row.GetValue(socket.Step)),
        .. s_socketBonuses.Where(row => row.Id == thing.SocketBonus).Select(static row => ("SocketBonus", (int)row.Id, row.Value)),
        .. s_masteries.Where(row => row.Id == thing.MasteryBonus).Select(static row => ("MasteryBonus", row.Id, (float)row.Value)),
        .. from option in thing.WingsGradedOptions
           from row in s_gradedOptions
           where row.Id == option.Id
           select ("WingsGraded", row.Id, (float)row.GetValue(option.Grade)),
        .. from option in thing.EarringOptions
           let row = EarringOf(thing)
           where row is not null
           select ("Earring", (int)option.Id, EarringValue(option.Id, option.Grade, row.Group, thing.Level)),
        .. from option in thing.GuardianOptions
           from row in s_guardians
           where (row.Type, row.Id) == (thing.BaseLevel, option)
           select ("Guardian", (int)option, Formula(GUARDIAN_FORMULAS, row.FormulaId, thing.Level)),
        .. from row in s_elites
           where (row.Type, row.Group) == (thing.BaseLevel, thing.GuardianEliteOption)
           from option in row.Id.Index()
           select ("GuardianElite", (int)option.Item, Formula(GUARDIAN_FORMULAS, row.FormulaId[option.Index], thing.Level)),
        .. from option in thing.WingsElementalOptions
           from row in s_elementals
           where row.Id == option
           select ("WingsElemental", row.Id, (float)row.GetValue(thing.WingsElementalLevel ?? 0)),
        .. from bonus in s_pentagramOptions.Index()
           where thing.Errtels.Count > 0 && bonus.Item.Conditions.All(wanted => GradeOf(thing, wanted) >= wanted.Level)
           select ("Pentagram", bonus.Index + 1, PENTAGRAM_BONUS),
        .. thing.OptionPvP != 0 && s_pvp.GetValueOrDefault(thing.Id) is { } pvp
            ? [("PvP", pvp.First, pvp.FirstValue), ("PvP", pvp.Second, pvp.SecondValue)] : Array.Empty<(string, int, float)>(),
        .. from socket in thing.Errtels
           from option in socket.Errtel?.ActiveErrtelOptions ?? []
           from row in s_errtels
           where row.Id == option.Id
           select ("Errtel", row.Id, (float)row.GetValue(option.Grade)),
        // The first attributes are the stats. Their ids start at 1.
        .. thing.Ancient is { StatId: <= CharacterStats.Leadership } set
            ? [("Attribute", set.StatId + 1, set.StatValue)] : Array.Empty<(string, int, float)>(),
        .. thing.Attributes.Where(static group => group.IsActive).SelectMany(static group => group.Attributes)
            .Select(static one => ("Attribute", (int)one.Id, (float)one.Value)),
        .. thing.GemSockets.Where(static socket => socket.IsAvailable).SelectMany(static socket => socket.Gem?.GemAttributes ?? [])
            .Concat(thing.StatAttributes).Concat(thing.QualityAttributes).Concat(thing.RandomAttributes)
            .Select(static one => ("Attribute", (int)one.Id, (float)one.Value)),
    ];

    /// <summary>The filled socket for a seed sphere, whose level selects the option. Null for other items.</summary>
    public static SeedSocket? SocketWith(Thing sphere)
    {
        // The table also has plain seeds, which fit no socket.
        if (sphere.Id < ItemId.FIRST_SPHERE) return null;
        if (s_seeds.Find(row => Item.Get(row.Group, row.Index) == sphere.Id) is not { } seed) return null;
        if (s_sockets.Find(row => row.Type == seed.Element && row.SubType == sphere.WithCalculatedValues().Level) is not { } option) return null;
        // Levels start at 1 in sockets, and at 0 in the table.
        return new(option.Id, (byte)(seed.Level + 1), sphere.WithoutAmount());
    }

    /// <summary>The id of the bonus for two or more seeds of the same element, or null.</summary>
    public static byte? SocketBonusOf(Thing thing)
    {
        // Ids in ItemSocketBonus.
        const byte DAMAGE = 0, DEFENSE = 3;

        var elements = (from socket in thing.Sockets from row in s_sockets where row.Id == socket.Id select row.Type).ToList();
        if (elements.Distinct().Count() == elements.Count) return null;
        return Upgrades.IsWeapon(thing) ? DAMAGE : DEFENSE;
    }
}
