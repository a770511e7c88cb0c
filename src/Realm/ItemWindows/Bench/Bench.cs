using Talveria.Client.Social;
using static Talveria.Client.ItemWindows.RecipePanel;

namespace Talveria.Realm;

/// <summary>The result of a craft. The values are the result bytes of the packets; this realm never sends 10.</summary>
public enum Verdict : byte
{
    Success, Failure, NoRecipe, NotHere, NoLongerOffered, BadAmount, NoRoom, NoCoins, NoTalisman, NoMaterials, BadChoice = 11,
}

/// <summary>A craft's result, with the items that were gained or, after a failure, lost. A refusal changes nothing.</summary>
public sealed record Outcome(Verdict Verdict, params IReadOnlyList<Thing> Things)
{
    public static implicit operator Outcome(Verdict verdict) => new(verdict);

    public bool IsRefusal => Verdict > Verdict.Failure;

    /// <summary>The result byte for packets that have their own codes for refusals.</summary>
    public byte ToResultByte(byte noCoins, byte noMaterials, byte other) => Verdict switch
    {
        Verdict.Success or Verdict.Failure => (byte)Verdict,
        Verdict.NoCoins => noCoins,
        Verdict.NoMaterials or Verdict.NoTalisman => noMaterials,
        _ => other,
    };

    /// <summary>Writes the result byte and, unless the craft was refused, the items.</summary>
    public OutPacket Write(OutPacket packet) => IsRefusal ? packet.AddUInt8((byte)Verdict) : WriteThings(packet.AddUInt8((byte)Verdict));

    /// <summary>Also writes, after a success, whether the player has reached the daily limit of reward points.</summary>
    public OutPacket Write(OutPacket packet, Session player) => Verdict == Verdict.Success ? Write(packet).AddBool(Bench.HasReachedDailyLimit(player)) : Write(packet);

    public OutPacket WriteThings(OutPacket packet)
    {
        packet.AddUInt16((ushort)Things.Count);
        foreach (var thing in Things) packet.AddThing(thing);
        return packet;
    }
}

/// <summary>One attempt at a recipe: checks and takes the materials, and rolls for success. <c>new Bench(Realm, player, recipe).Make()</c></summary>
public sealed class Bench(PracticeRealm realm, Session player, Recipe recipe)
{
    /// <summary>The daily limit of reward points, and how many of them earn a token.</summary>
    const int MAX_DAILY_POINTS = 1000, POINTS_PER_TOKEN = 10;

    /// <summary>The reward points that a character has earned by crafting.</summary>
    public sealed class RewardPoints
    {
        public long Day { get; set; }
        public long OfThatDay { get; set; }
    }

    public long Amount { get; init; } = 1;

    /// <summary>A single talisman covers the whole amount.</summary>
    public bool UsesTalisman { get; init; }

    /// <summary>The slots of items that the player chose. One item from each is used up, even on failure. The caller checks that they fit.</summary>
    public IReadOnlyList<Spot> Chosen { get; init; } = [];

    /// <summary>What the chosen items add to the success rate.</summary>
    public int Bonus { get; init; }

    public string Deed { get; init; } = Realm.Deed.MIX;

    Bags Bags => player.Bags;

    List<Thing> Materials
    {
        get
        {
            List<Thing> materials = [.. recipe.Materials.Select(material => material with { Count = material.Count * Amount })];
            if (UsesTalisman) materials.Add(new(LUCK_TALISMAN));
            return materials;
        }
    }

    public static bool HasReachedDailyLimit(Session player) => Today(player).OfThatDay >= MAX_DAILY_POINTS;

    public static void GiveRewardPoints(Session player, long points)
    {
        var today = Today(player);
        var before = today.OfThatDay;
        today.OfThatDay = Math.Min(before + points, MAX_DAILY_POINTS);
        var tokens = today.OfThatDay / POINTS_PER_TOKEN - before / POINTS_PER_TOKEN;
        if (tokens > 0 && player.Purse.Give(tokens, PrizeAnswers.TOKENS))
            player.Tell(T("Shore Tokens for your reward points: {0}", tokens), ChatType.SystemSimple);
    }

    static RewardPoints Today(Session player)
    {
        var points = player.Character.GetSaved<RewardPoints>();
        var day = RealTime.DayNumber;
        if (points.Day != day)
        {
            points.Day = day;
            points.OfThatDay = 0;
        }
        return points;
    }

    /// <summary>Makes new items. Each piece is rolled separately, and the craft succeeds if any piece does.</summary>
    /// <param name="finish">Adds options to a new piece.</param>
    public Outcome Make(Func<Thing, Thing>? finish = null)
    {
        if (Check() is { } refusal) return refusal;
        // The pieces are chosen before the roll, because a craft without room for them is refused even if the roll would fail.
        List<Thing> pieces = [];
        for (var i = 0; i < Amount; i++)
        {
            var piece = realm.Pick(recipe.Results);
            pieces.Add(finish is null ? piece : finish(piece));
        }
        var lost = Losses();
        var isDone = Bags.TryTransaction(() =>
        {
            if (!Pay() || !Bags.HasRoom(pieces)) return false;
            pieces = pieces.FindAll(_ => Roll());
            return Bags.Give(pieces);
        });
        if (!isDone) return Verdict.NoRoom;
        if (pieces.Count == 0) return new(Verdict.Failure, lost);
        return Succeed(pieces);
    }

    /// <summary>Replaces the item in a slot. On failure the item stays, and only the materials and coins are lost.</summary>
    public Outcome Change(Spot spot, Thing after)
    {
        if (Bags[spot] is null || Chosen.Contains(spot)) return Verdict.BadChoice;
        if (Check() is { } refusal) return refusal;
        var lost = Losses();
        var isLucky = Roll();
        // Empties the slot while the materials are taken. Otherwise the item itself could be taken as one of them.
        var before = Bags[spot];
        if (!Bags.TryTransaction(() => Bags.Replace(spot, null) && Pay() && Bags.Replace(spot, isLucky ? after : before))) return Verdict.NoMaterials;
        return isLucky ? Succeed([after]) : new(Verdict.Failure, lost);
    }

    Verdict? Check()
    {
        if (!recipe.IsOffered) return Verdict.NoLongerOffered;
        if (Amount < 1 || Amount > recipe.MaxAmount) return Verdict.BadAmount;
        if (UsesTalisman && (!recipe.TakesTalisman || Bags.Count(LUCK_TALISMAN) == 0)) return Verdict.NoTalisman;
        if (player.Purse.Coins < recipe.Price * Amount) return Verdict.NoCoins;
        if (Chosen.Distinct().Count() < Chosen.Count || Chosen.Any(spot => Bags[spot] is null)) return Verdict.BadChoice;
        return Bags.WouldSucceed(Pay) ? null : Verdict.NoMaterials;
    }

    bool Pay() => Chosen.All(spot => Bags.Take(spot)) && Bags.Take([.. Materials, Thing.Coins(recipe.Price * Amount)]);

    bool Roll() => realm.Chance(recipe.SuccessRate + Bonus + (UsesTalisman ? TALISMAN_RATE : 0));

    List<Thing> Losses() => [.. Chosen.Select(spot => Bags[spot]! with { Count = 1 }), .. Materials];

    Outcome Succeed(List<Thing> pieces)
    {
        GiveRewardPoints(player, (long)recipe.Points * pieces.Count);
        foreach (var piece in pieces) player.Report(Deed, piece.Id);
        var stacks = pieces.Where(static piece => piece.IsStack).GroupBy(static piece => (piece.Id, piece.Level))
            .Select(static same => same.First() with { Count = same.Sum(static piece => piece.Count) });
        return new(Verdict.Success, [.. pieces.Where(static piece => !piece.IsStack), .. stacks]);
    }
}
