using System.Numerics;
using Talveria.Client.Items;
using static Talveria.Realm.ItemId;

namespace Talveria.Realm;

/// <summary>A trade with one of the town's people, who pays for things with coins and for coins with pearls and potions.</summary>
sealed class Bargain(Person partner, Vector2 place)
{
    /// <summary>The dearest first.</summary>
    static readonly Thing[] s_stock = [new(BRIGHT_PEARL), new(BOLD_PEARL), new(LARGE_HEALING_POTION), new(SMALL_HEALING_POTION)];

    public Person Partner { get; } = partner;

    /// <summary>Where the player stood when it began.</summary>
    public Vector2 Place { get; } = place;

    /// <summary>The player's offer as the partner saw it last. The coins stay in the purse until the end.</summary>
    public List<(Spot Spot, Thing Thing)> Offered { get; set; } = [];
    public long Coins { get; set; }

    /// <summary>The partner's offer, and when it changed.</summary>
    public List<Thing> Goods { get; private set; } = [];
    public long Payment { get; private set; }
    public double ChangedAt { get; set; } = double.MinValue;

    /// <summary>Stands for one acceptance of the player's, until that is taken back.</summary>
    public object? Acceptance { get; set; }

    /// <summary>Things fetch half as much again as a merchant pays; goods go at their worth, and the change comes back.</summary>
    public void Answer()
    {
        var left = Coins;
        Goods = [];
        foreach (var thing in s_stock)
        {
            var count = Math.Min(thing.Most, left / Worth.Price(thing));
            if (count > 0) Goods.Add(thing with { Count = count });
            left -= count * Worth.Price(thing);
        }
        Payment = left + Offered.Sum(static one => one.Thing.Complete().SellPrice is { Id: Purse.COINS } price ? price.Count * 3 / 2 : 0);
    }

    public static bool IsTradable(Thing thing) =>
        !thing.Complete().Marks.Any(static mark =>
            mark is ItemChainedFlag.EXCHANGE or ItemChainedFlag.EXCHANGE_TIME or ItemChainedFlag.BIND or ItemChainedFlag.RETURN_NPC);
}
