using Talveria.Client.Items;

namespace Talveria.Realm;

/// <summary>The first columns of the game's own tables: a craft gives only options that a tooltip can name.</summary>
static class OptionTables
{
    sealed record Listed(byte Group, ushort Index);
    sealed record HarmonyRow(int Text, byte Type, byte Option);
    sealed record EliteRow(int BaseLevel, byte Group);
    sealed record GuardianRow(int BaseLevel, byte Option);
    sealed record ExcellentRow(int Text, byte Type, byte Number);
    sealed record GradedRow(byte Id);
    sealed record ElementalRow(byte Id, byte Tier);
    sealed record EarringRow(byte Group, ushort Index, byte Kind, byte Link, byte First, byte FirstValue, byte Second, byte SecondValue);
    sealed record SeedRow(byte Group, ushort Index, byte Element, byte Level);
    sealed record SocketRow(byte Id, byte Element, byte Number);
    sealed record ErrtelRow(int Id, byte Group, ushort Index, byte Kind, byte Rank, byte Option);

    static readonly HashSet<ushort> s_pvp = [.. Catalogue.Read<Listed>("ItemPVP").Select(static row => Item.Get(row.Group, row.Index))];
    static readonly List<HarmonyRow> s_harmonies = Catalogue.Read<HarmonyRow>("ItemHarmonyEnhanced");
    static readonly List<EliteRow> s_elites = Catalogue.Read<EliteRow>("ItemGuardianEliteOptionValue");
    static readonly List<ExcellentRow> s_excellents = Catalogue.Read<ExcellentRow>("ItemExcellent");
    static readonly List<ElementalRow> s_elementals = Catalogue.Read<ElementalRow>("ItemWingsElementalOptions");
    static readonly List<EarringRow> s_earrings = Catalogue.Read<EarringRow>("ItemEarring");
    static readonly List<SeedRow> s_seeds = Catalogue.Read<SeedRow>("ItemSocketSeed");
    static readonly List<SocketRow> s_sockets = Catalogue.Read<SocketRow>("ItemSocket");
    static readonly List<ErrtelRow> s_errtels = Catalogue.Read<ErrtelRow>("ItemErrtel");

    public static List<byte> WingsGraded { get; } = [.. Catalogue.Read<GradedRow>("ItemWingsGradedOption").Select(static row => row.Id)];

    /// <summary>By the base level of the mount.</summary>
    public static ILookup<int, byte> GuardianOptions { get; } =
        Catalogue.Read<GuardianRow>("ItemGuardianOptionValue").ToLookup(static row => row.BaseLevel, static row => row.Option);

    public static bool HasPvP(Thing thing) => s_pvp.Contains(thing.Id);

    public static List<byte> Harmonies(Thing thing) =>
        [.. s_harmonies.Where(row => row.Type == thing.Complete().HarmonyType).Select(static row => row.Option)];

    public static List<byte> Elites(Thing mount) =>
        [.. s_elites.Where(row => row.BaseLevel == mount.Complete().BaseLevel).Select(static row => row.Group)];

    public static List<byte> Guardians(Thing mount) => mount.Complete().BaseLevel is { } level ? [.. GuardianOptions[level]] : [];

    /// <summary>The bits of its excellent options.</summary>
    public static List<byte> Excellents(Thing thing) =>
        [.. s_excellents.Where(row => row.Type == thing.Complete().ExcellentType).Select(static row => (byte)(row.Number - 1))];

    public static List<byte> WingsElemental(int tier) => [.. s_elementals.Where(row => row.Tier == tier).Select(static row => row.Id)];

    public static List<GradedOptionData> Earrings(Thing earring) => s_earrings.Find(row => Item.Get(row.Group, row.Index) == earring.Id) is { } one
        ? [new(one.First, one.FirstValue), new(one.Second, one.SecondValue)]
        : [];

    /// <param name="rank">From 1.</param>
    public static List<byte> Errtels(Thing errtel, int rank) =>
        [.. s_errtels.Where(row => Item.Get(row.Group, row.Index) == errtel.Id && row.Rank == rank).Select(static row => row.Option)];

    /// <summary>The socket that holds a sphere, whose level names its option; none for what is no seed sphere.</summary>
    public static SeedSocket? SocketWith(Thing sphere) =>
        sphere.Id >= ItemId.FIRST_SPHERE && s_seeds.Find(row => Item.Get(row.Group, row.Index) == sphere.Id) is { } seed
        && s_sockets.Find(row => row.Element == seed.Element && row.Number == sphere.Level) is { } option
            ? new(option.Id, seed.Level, sphere.Unit())
            : null;
}
