using Talveria.Client.Items;
using static Talveria.Realm.ItemId;

namespace Talveria.Realm;

/// <summary>The rules of tovras, companions that give their player bonuses: their kinds, bonuses and costs.</summary>
static class Tovras
{
    /// <summary>The ids of bonuses, as in TovraOptionToolTip.</summary>
    public const byte DAMAGE = 1, DEFENSE = 2, EXPERIENCE = 4;

    /// <summary>The bonus that each temporary <see cref="Thing.TovraSpecialAttribute"/> increases, by its id.</summary>
    static readonly byte[] s_timedBonuses = [0, DAMAGE, DEFENSE, EXPERIENCE];

    /// <summary>The maximum durability, and the coins for the repair of each point.</summary>
    const ushort DURABILITY = 255, COINS_PER_POINT = 4;

    const ushort WISPS_TO_EVOLVE = 3;

    /// <param name="Growth">What each level adds to the bonus. Level 0 gives twice as much.</param>
    /// <param name="Evolves">The item that it evolves into at its last level, or 0.</param>
    public sealed record Breed(ushort Id, byte Type, byte Levels, byte Gift, int Growth, ushort Evolves);

    public static IReadOnlyDictionary<ushort, Breed> Breeds { get; } = Catalogue.Read<Breed>("Breeds").ToDictionary(static breed => breed.Id);

    /// <summary>A player's active tovras, the fighter first.</summary>
    public static IEnumerable<(Spot Spot, Thing Thing)> ActiveOf(Session player)
    {
        for (byte slot = 0; slot < TovraManager.TYPES; slot++)
        {
            var spot = new Spot(StorageType.Tovra, slot);
            if (player.Bags[spot] is { } tovra) yield return (spot, tovra);
        }
    }

    /// <summary>The sum of a bonus from all active tovras. A tovra without durability gives nothing.</summary>
    public static int BonusOf(Session? player, byte gift)
    {
        if (player is null) return 0;
        var able = ActiveOf(player).Select(static one => Describe(one.Thing)).Where(static tovra => tovra.Durability is ( > 0, _));
        return able.SelectMany(GiftsOf).Where(one => one.Id == gift).Sum(static one => one.Value);
    }

    static IEnumerable<(byte Id, int Value)> GiftsOf(Thing tovra)
    {
        if (tovra.TovraAttribute is { } talent) yield return talent;
        if (tovra is { TovraBonus: > 0, TovraSpecialAttribute: var (id, value) }) yield return (s_timedBonuses.ElementAtOrDefault(id), value);
    }

    [ItemRule]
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
            RepairPrice = now < most ? Thing.Coins(COINS_PER_POINT * (most - now)) : null,
            // The tovra's item card shows this model. The slot does not matter there.
            Equipment = thing.WornAt(0),
            NameColorId = color,
            FrameColorId = color,
        };
    }
}
