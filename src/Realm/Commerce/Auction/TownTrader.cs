using Talveria.Client.Commerce;
using Talveria.Client.Items;
using Talveria.Client.World;
using static Talveria.Realm.ItemId;

namespace Talveria.Realm;

/// <summary>The town as a trader in the auction house: creates its lots, and decides which prices it pays.</summary>
static class TownTrader
{
    const ushort PENTAGRAM = 6344;

    /// <summary>An ancient armour set.</summary>
    const ushort GULL_WATCH = 2;

    /// <summary>The harmony option that adds damage.</summary>
    const byte HARMONY_OF_DAMAGE = 1;

    /// <param name="ValueInCoins">The value of one piece in coins.</param>
    /// <param name="Fee">The fee on a sale, in percent.</param>
    public sealed record Currency(ushort Id, long ValueInCoins, int Fee);

    public static IReadOnlyList<Currency> Currencies { get; } =
        [new(Purse.COINS, 1, 5), new(Purse.TALVERIANS, 1000, 5), new(BRIGHT_PEARL, Worth.Price(new(BRIGHT_PEARL)), 0)];

    static readonly ushort[] s_goods = [HEALING_POTION, MANA_POTION, BOLD_PEARL, LIVING_PEARL, GALE_ELIXIR, MAKERS_PEARL, IRON_BAR];
    static readonly List<ItemInfo> s_gear = [.. ItemList.All.Where(static item => item is { Slot: >= 0 and <= EquipmentType.BOOTS, Tier: > 1 })];
    static readonly List<ItemInfo> s_accessories = [.. ItemList.All.Where(static item => item.Slot is >= EquipmentType.WINGS and <= EquipmentType.MOUNT)];

    public static Currency? FindCurrency(ushort id) => Currencies.FirstOrDefault(currency => currency.Id == id);

    public static double InCoins(Thing price) => (double)price.Count * (FindCurrency(price.Id)?.ValueInCoins ?? 1);

    /// <summary>
    /// Whether the town pays a price. It pays at most what a merchant asks, and never sells for less, so that buying and reselling
    /// earns nothing.
    /// </summary>
    public static bool IsFair(Thing thing, Thing price) => InCoins(price) <= Worth.Price(thing) * thing.Count;

    /// <summary>Creates a random lot. Its price is above the merchant's, and a round number.</summary>
    public static Lot Create(PracticeRealm realm, uint id)
    {
        var thing = CreateThing(realm);
        var coins = Worth.Price(thing) * thing.Count * realm.Random.Next(101, 160) / 100;
        // The price must be at least three pieces of its currency, or rounding would change it too much.
        var currency = realm.Pick([.. Currencies.Where(currency => currency.ValueInCoins * 3 <= coins)]);
        var amount = coins / currency.ValueInCoins;
        var step = (long)Math.Pow(10, Math.Max(0, Math.Floor(Math.Log10(amount)) - 1));
        var seller = realm.Pick([.. realm.World.SimulatedPlayersInTown.Select(static person => person.Name).DefaultIfEmpty(T("Harbour office").ToString())]);
        var ends = realm.Now + realm.Random.Next(600, UIAuctionHouse.SaleDurations[^1]);
        return new(id, thing, new(currency.Id, (amount / step + 1) * step), seller, SellerId: 0, ends);
    }

    static Thing CreateThing(PracticeRealm realm)
    {
        var dice = realm.Random;
        switch (dice.Next(12))
        {
            case 0 or 1: return new(realm.Pick(s_goods), 5 * dice.Next(1, 7));
            case 2: return new(realm.Pick(s_accessories).Id);
            case 3: return new(PENTAGRAM) { Level = (byte)dice.Next(5), Element = (byte)dice.Next(ElementAttributeType.FIRE, ElementAttributeType.MAX) };
        }
        var gear = new Thing(realm.Pick(s_gear).Id) { Level = (byte)dice.Next(14), Luck = (byte)dice.Next(2), Option = (byte)Math.Max(0, dice.Next(-3, 5)) };
        return dice.Next(8) switch
        {
            0 or 1 => gear with { Excellent = (byte)(1 << dice.Next(6)) },
            2 when gear.Info.Slot >= EquipmentType.HELM => gear with { Ancient = new(GULL_WATCH) },
            3 => gear with { Sockets = [.. Enumerable.Repeat(new SeedSocket(), dice.Next(1, 4))] },
            4 => gear with { HarmonyEnhanced = [new(HARMONY_OF_DAMAGE, Grade: (byte)dice.Next(4))] },
            5 => gear with { OptionPvP = 1 },
            6 => Ratings.WithQuality(gear, dice.Next(2, Ratings.BestQuality + 1)),
            _ => gear,
        };
    }
}
