using Talveria.Client.Items;
using Talveria.Client.World;
using static Talveria.Client.Items.ItemChainedFlag;

namespace Talveria.Realm;

/// <summary>
/// Calculates an item's values, prices, colours and flags, unless the item sets them itself. Read the results from
/// <see cref="Thing.WithCalculatedValues"/>.
/// </summary>
public static class Worth
{
    /// <summary>Items with at least this price, in coins, are marked as expensive.</summary>
    const long EXPENSIVE_FROM = 100_000;
    const long MIN_REPAIR = 5;

    static readonly Dictionary<ushort, long> s_prices = Catalogue.Read<Listed>("Prices").ToDictionary(static one => one.Id, static one => one.Price);

    sealed record Listed(ushort Id, long Price);

    /// <summary>The price of a single piece at merchants, in coins.</summary>
    public static long Price(Thing thing)
    {
        var plain = s_prices.GetValueOrDefault(thing.Id, thing.Info.Slot switch
        {
            EquipmentType.WEAPON_01 => 300,
            EquipmentType.WINGS => 6000,
            > EquipmentType.WINGS => 1500,
            >= 0 => 180,
            _ => 600,
        } * (long)Math.Pow(8, Ratings.TierPosition(thing)));
        var extras = Math.Min(thing.Luck, (byte)1) + thing.Sockets.Count + 3 * byte.PopCount(thing.Excellent) + (thing.Ancient is null ? 0 : 6);
        var level = thing.Info.Slot >= 0 ? thing.Level : 0;
        // The price rises with the square of the level, and by a quarter for each extra.
        return plain * (10 + level * level) / 10 * (4 + extras) / 4;
    }

    public static Thing Complete(Thing thing)
    {
        if (thing.IsCurrency || ItemList.Find(thing.Id) is null) return thing;
        return SetFlags(SetPrices(SetColors(Ratings.Complete(thing))));
    }

    /// <summary>Colours the name and the frame of an item by its rarest property.</summary>
    static Thing SetColors(Thing thing)
    {
        if (thing.NameColor is not null || thing.NameColorId is not null) return thing;
        byte? color = thing switch
        {
            { Ancient: not null } => ItemColorType.ANCIENT,
            { Excellent: not 0 } or { WingsGradedOptions.Count: > 0 } => ItemColorType.EXCELLENT,
            { Sockets.Count: > 0 } => ItemColorType.SOCKET,
            { Quality: { } quality } => quality.ColorId,
            { Level: >= 7, Slot: not null } => ItemColorType.LEVEL,
            { Luck: not 0 } or { Option: not 0 } => ItemColorType.OPTION,
            _ => null,
        };
        return thing with { NameColorId = color, FrameColorId = thing.FrameColor is null ? thing.FrameColorId ?? color : null };
    }

    /// <summary>Adds the sell price, the repair price, and the flag of expensive items.</summary>
    static Thing SetPrices(Thing thing)
    {
        var price = Price(thing);
        // The flag SELL forbids selling.
        if (!thing.HasFlag(SELL))
        {
            // Merchants pay a third of the price, but less for pearls, so that players use them instead.
            var paid = Math.Max(1, price / (thing.Kind2 == ItemKind2.JEWEL ? 12 : 3));
            thing = thing with { SellPrice = thing.SellPrice ?? Thing.Coins(paid * thing.Count) };
        }
        if (thing is { Slot: not null, Broken: null, Durability: var (now, most) } && now < most)
        {
            // A full repair costs a tenth of the price.
            var repair = Math.Max(MIN_REPAIR, price * (most - now) / most / 10);
            thing = thing with { RepairPrice = thing.RepairPrice ?? Thing.Coins(repair) };
        }
        var isRare = thing is { Kind2: ItemKind2.JEWEL } or { Excellent: not 0 } or { Ancient: not null } or { Sockets.Count: > 0 } or { ErrtelOptions.Count: > 0 }
            or { GemAttributes.Count: > 0 } or { Slot: not null, Level: >= 7 };
        return isRare || price >= EXPENSIVE_FROM ? thing.WithFlags(EXPENSIVE) : thing;
    }

    /// <summary>Adds the flags for what players can do with an item. EXCHANGE forbids trading; the others allow something.</summary>
    static Thing SetFlags(Thing thing)
    {
        List<uint> marks = [DESTROY];
        if (thing.HasFlag(BIND)) marks.Add(EXCHANGE);
        else if (!thing.HasFlag(EXCHANGE) && !thing.HasFlag(EXCHANGE_TIME)) marks.AddRange(DROP, AUCTION);
        if (thing.IsStack) marks.Add(SPLIT);
        // Using several return scrolls at once would waste them.
        if (thing is { IsConsumable: true, Id: not ItemId.RETURN_SCROLL }) marks.Add(MULTIUSE);
        if (thing.IsConsumable) marks.Add(ACTION_BAR_BIND);
        // The raven shares the slot of the second weapon, but is an animal.
        if (thing.Slot <= EquipmentType.BOOTS && thing.Durability is not null && thing.Id != Item.Raven) marks.Add(DISASSEMBLE);
        return thing.WithFlags([.. marks]);
    }
}
