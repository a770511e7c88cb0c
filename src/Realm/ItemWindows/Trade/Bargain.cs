using System.Numerics;
using Talveria.Client.Items;
using static Talveria.Realm.ItemId;

namespace Talveria.Realm;

/// <summary>A trade with one of the town's people, who pays for things with coins and for coins with pearls and potions.</summary>
sealed class Bargain(Person partner, Vector2 place)
{
    /// <summary>What the town's people sell, the dearest first.</summary>
    static readonly Thing[] s_stock = [new(BRIGHT_PEARL), new(BOLD_PEARL), new(LARGE_HEALING_POTION), new(SMALL_HEALING_POTION)];

    public Person Partner { get; } = partner;

    /// <summary>Where the player stood when the trade began.</summary>
    public Vector2 Place { get; } = place;

    /// <summary>The things that the player offers, as the partner saw them last.</summary>
    public List<(Spot Spot, Thing Thing)> Offered { get; set; } = [];

    /// <summary>The coins that the player offers. They stay in the purse until the end.</summary>
    public long Coins { get; set; }

    /// <summary>The things that the partner offers.</summary>
    public List<Thing> Goods { get; private set; } = [];

    /// <summary>The coins that the partner offers.</summary>
    public long Payment { get; private set; }

    /// <summary>When the partner's offer changed last.</summary>
    public double ChangedAt { get; set; } = double.MinValue;

    /// <summary>
    /// A new object for each time that the player accepts, so that one acceptance is not taken for another; null without any.
    /// </summary>
    public object? Acceptance { get; set; }

    /// <summary>
    /// Works out what the partner offers. The player's things fetch half as much again as a merchant pays; goods go at their worth, and
    /// the change comes back.
    /// </summary>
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

    /// <summary>Each of these marks keeps a thing from being traded.</summary>
    public static bool IsTradable(Thing thing) =>
        !thing.Complete().Marks.Any(static mark =>
            mark is ItemChainedFlag.EXCHANGE or ItemChainedFlag.EXCHANGE_TIME or ItemChainedFlag.BIND or ItemChainedFlag.RETURN_NPC);
}
