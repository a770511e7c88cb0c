using Talveria.Client.Items;
using static Talveria.Realm.ItemId;

namespace Talveria.Realm;

/// <summary>Tovras are companions that make their player stronger. Here are their gifts, and what it costs to raise, evolve and repair them.</summary>
static class Tovras
{
    /// <summary>The numbers of the gifts, as the game counts them.</summary>
    public const byte DAMAGE = 1, DEFENSE = 2, EXPERIENCE = 4;

    /// <summary>A tovra can have a bonus for a limited time. This is the gift that each bonus adds to, by the number of the bonus.</summary>
    static readonly byte[] s_bonuses = [0, DAMAGE, DEFENSE, EXPERIENCE];

    /// <summary>The durability of every tovra, and the coins that each lost point costs.</summary>
    const ushort DURABILITY = 255, COINS_A_POINT = 4;

    const ushort WISPS_TO_EVOLVE = 3;

    /// <param name="Growth">What each level adds to the gift. A tovra that has no level yet gives twice as much.</param>
    /// <param name="Evolves">What it becomes once it has all its levels; 0 when it is the last of its line.</param>
    public sealed record Breed(ushort Id, byte Type, byte Levels, byte Gift, int Growth, ushort Evolves);

    public static IReadOnlyDictionary<ushort, Breed> Breeds { get; } = Catalogue.Read<Breed>("Breeds").ToDictionary(static breed => breed.Id);

    /// <summary>The tovras that a player has called out, the fighter first.</summary>
    public static IEnumerable<(Spot Spot, Thing Thing)> Out(Session player)
    {
        for (byte slot = 0; slot < TovraManager.TYPES; slot++)
        {
            var spot = new Spot(StorageType.Tovra, slot);
            if (player.Bags[spot] is { } tovra) yield return (spot, tovra);
        }
    }

    /// <summary>How much of a gift a player has from all tovras that are called out. A tovra without durability gives nothing.</summary>
    public static int Gift(Session? player, byte gift)
    {
        if (player is null) return 0;
        var able = Out(player).Select(static one => Describe(one.Thing)).Where(static tovra => tovra.Durability is ( > 0, _));
        return able.SelectMany(GiftsOf).Where(one => one.Id == gift).Sum(static one => one.Value);
    }

    static IEnumerable<(byte Id, int Value)> GiftsOf(Thing tovra)
    {
        if (tovra.TovraAttribute is { } talent) yield return talent;
        if (tovra is { TovraBonus: > 0, TovraSpecialAttribute: var (id, value) }) yield return (s_bonuses.ElementAtOrDefault(id), value);
    }

    [Completes]
    static Thing Describe(Thing thing)
    {
        if (!Breeds.TryGetValue(thing.Id, out var breed)) return thing;
        var (now, most) = thing.Durability ?? (DURABILITY, DURABILITY);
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
            // The card of the tovra shows its model by this. The slot does not matter there.
            Equipment = thing.WornAt(0),
            NameColorId = color,
            FrameColorId = color,
        };
    }
}
