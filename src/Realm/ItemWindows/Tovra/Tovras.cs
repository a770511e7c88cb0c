using Talveria.Client.Items;
using static Talveria.Realm.ItemId;

namespace Talveria.Realm;

/// <summary>What tovras are: their gifts, and what it costs to raise, evolve and repair them.</summary>
static class Tovras
{
    public const byte DAMAGE = 1, DEFENSE = 2, EXPERIENCE = 4;

    /// <summary>What a bonus for a time adds to, by its number.</summary>
    static readonly byte[] s_bonuses = [0, DAMAGE, DEFENSE, EXPERIENCE];

    const ushort STRENGTH = 255, WISPS_TO_EVOLVE = 3, COINS_A_POINT = 4;

    /// <param name="Evolves">What it becomes once it has all its levels; 0 when it is the last of its line.</param>
    public sealed record Breed(ushort Id, byte Type, byte Levels, byte Gift, int Growth, ushort Evolves);

    public static IReadOnlyDictionary<ushort, Breed> Breeds { get; } = Catalogue.Read<Breed>("Breeds").ToDictionary(static breed => breed.Id);

    /// <summary>Those that are out, the fighter first.</summary>
    public static IEnumerable<(Spot Spot, Thing Thing)> Out(Session player)
    {
        for (var spot = new Spot(StorageType.Tovra, 0); spot.Slot < TovraManager.TYPES; spot = spot with { Slot = (byte)(spot.Slot + 1) })
            if (player.Bags[spot] is { } tovra) yield return (spot, tovra);
    }

    /// <summary>What those that are out add to something; a spent one adds nothing.</summary>
    public static int Gift(Session? player, byte gift) => player is null ? 0
        : Out(player).Select(static one => Describe(one.Thing)).Where(static tovra => tovra.Durability is ( > 0, _)).SelectMany(GiftsOf)
            .Where(one => one.Id == gift).Sum(static one => one.Value);

    static IEnumerable<(byte Id, int Value)> GiftsOf(Thing tovra)
    {
        if (tovra.TovraAttribute is { } talent) yield return talent;
        if (tovra is { TovraBonus: > 0, TovraSpecialAttribute: var (id, value) }) yield return (s_bonuses.ElementAtOrDefault(id), value);
    }

    [Completes]
    static Thing Describe(Thing thing)
    {
        if (!Breeds.TryGetValue(thing.Id, out var breed)) return thing;
        var (now, most) = thing.Durability ?? (STRENGTH, STRENGTH);
        var isGrown = thing.Level >= breed.Levels;
        var color = breed.Evolves == 0 ? ItemColorType.EXCELLENT : ItemColorType.OPTION;
        return thing with
        {
            TovraType = breed.Type,
            TovraLevel = breed.Levels,
            TovraAttribute = (breed.Gift, breed.Growth * (2 + thing.Level)),
            TovraUpgrade = isGrown ? null : new(GLIDER_SCALE, 1 + thing.Level),
            TovraEvolve = isGrown && breed.Evolves != 0 ? new(WISP_LIGHT, WISPS_TO_EVOLVE) : null,
            Durability = (now, most),
            RepairPrice = now < most ? Thing.Coins(COINS_A_POINT * (most - now)) : null,
            Equipment = thing.WornAt(0),
            NameColorId = color,
            FrameColorId = color,
        };
    }
}
