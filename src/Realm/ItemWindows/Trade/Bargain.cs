using System.Numerics;
using Talveria.Client.Items;
using static Talveria.Realm.ItemId;

namespace Talveria.Realm;

/// <summary>A trade with a simulated player, who buys items for coins, and sells pearls and potions.</summary>
sealed class Bargain(Person partner, Vector2 place)
{
    /// <summary>What simulated players sell, the most expensive first.</summary>
    static readonly Thing[] s_stock = [new(BRIGHT_PEARL), new(BOLD_PEARL), new(LARGE_HEALING_POTION), new(SMALL_HEALING_POTION)];

    public Person Partner { get; } = partner;

    /// <summary>Where the player stood when the trade began.</summary>
    public Vector2 Place { get; } = place;

    /// <summary>The player's items when the partner's offer was last updated.</summary>
    public List<(Spot Spot, Thing Thing)> Offered { get; set; } = [];

    /// <summary>The coins that the player offers. They stay in the purse until the trade is done.</summary>
    public long Coins { get; set; }

    /// <summary>The items that the partner offers.</summary>
    public List<Thing> Goods { get; private set; } = [];

    /// <summary>The coins that the partner offers.</summary>
    public long Payment { get; private set; }

    /// <summary>When the partner's offer changed last.</summary>
    public double ChangedAt { get; set; } = double.MinValue;

    /// <summary>
    /// A new object each time the player accepts, so that delayed steps can detect a withdrawal. Null while nothing is accepted.
    /// </summary>
    public object? Acceptance { get; set; }

    /// <summary>
    /// Calculates the partner's offer: for items, one and a half times what a merchant pays; for coins, goods at their full price, and
    /// the change.
    /// </summary>
    public void UpdateOffer()
    {
        var left = Coins;
        Goods = [];
        foreach (var thing in s_stock)
        {
            var count = Math.Min(thing.MaxStackSize, left / Worth.Price(thing));
            if (count > 0) Goods.Add(thing with { Count = count });
            left -= count * Worth.Price(thing);
        }
        Payment = left + Offered.Sum(static one => one.Thing.WithCalculatedValues().SellPrice is { Id: Purse.COINS } price ? price.Count * 3 / 2 : 0);
    }

    /// <summary>Whether an item can be traded. Each of these marks forbids it.</summary>
    public static bool IsTradable(Thing thing) =>
        !thing.WithCalculatedValues().Marks.Any(static mark =>
            mark is ItemChainedFlag.EXCHANGE or ItemChainedFlag.EXCHANGE_TIME or ItemChainedFlag.BIND or ItemChainedFlag.RETURN_NPC);
}
