using Talveria.Client.Social;
using static Talveria.Client.ItemWindows.RecipePanel;

namespace Talveria.Realm;

/// <summary>How a craft ends. The numbers are the result bytes of all that is made by a recipe; the realm has no use for 10.</summary>
public enum Verdict : byte
{
    Success, Failure, NoRecipe, NotHere, NoLongerOffered, BadAmount, NoRoom, NoCoins, NoTalisman, NoMaterials, BadChoice = 11,
}

/// <summary>A craft's verdict with what was gained, or on failure what was lost. After a refusal nothing has changed.</summary>
public sealed record Outcome(Verdict Verdict, params IReadOnlyList<Thing> Things)
{
    public static implicit operator Outcome(Verdict verdict) => new(verdict);

    public bool IsRefusal => Verdict > Verdict.Failure;

    /// <summary>The result byte of a craft that numbers its refusals in a way of its own.</summary>
    public byte Byte(byte noCoins, byte noMaterials, byte other) => Verdict switch
    {
        Verdict.Success or Verdict.Failure => (byte)Verdict,
        Verdict.NoCoins => noCoins,
        Verdict.NoMaterials or Verdict.NoTalisman => noMaterials,
        _ => other,
    };

    /// <summary>The result byte and, unless it refuses, the list that the game reveals.</summary>
    public OutPacket Write(OutPacket packet) => IsRefusal ? packet.AddUInt8((byte)Verdict) : WriteThings(packet.AddUInt8((byte)Verdict));

    /// <summary>Writes the outcome and, behind a success, whether the reward points are at their cap.</summary>
    public OutPacket Write(OutPacket packet, Session player) => Verdict == Verdict.Success ? Write(packet).AddBool(Bench.IsCapped(player)) : Write(packet);

    public OutPacket WriteThings(OutPacket packet)
    {
        packet.AddUInt16((ushort)Things.Count);
        foreach (var thing in Things) packet.AddThing(thing);
        return packet;
    }
}

/// <summary>One try at a recipe: it checks what the player has, takes it, and rolls. <c>new Bench(Realm, player, recipe).Make()</c></summary>
public sealed class Bench(PracticeRealm realm, Session player, Recipe recipe)
{
    /// <summary>A character earns so many reward points a day at the most, and gets a token for every few of them.</summary>
    const int POINTS_A_DAY = 1000, POINTS_FOR_TOKEN = 10;

    /// <summary>What a character has earned by crafts.</summary>
    public sealed class RewardPoints
    {
        public long Day { get; set; }
        public long OfThatDay { get; set; }
    }

    public long Amount { get; init; } = 1;

    /// <summary>One talisman serves the whole amount.</summary>
    public bool UsesTalisman { get; init; }

    /// <summary>One thing out of each of these slots is used up, whatever the dice say. The caller has seen that they fit.</summary>
    public IReadOnlyList<Spot> Chosen { get; init; } = [];

    /// <summary>What the chosen things add to the rate.</summary>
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

    public static bool IsCapped(Session player) => Today(player).OfThatDay >= POINTS_A_DAY;

    public static void Reward(Session player, long points)
    {
        var today = Today(player);
        var before = today.OfThatDay;
        today.OfThatDay = Math.Min(before + points, POINTS_A_DAY);
        var tokens = today.OfThatDay / POINTS_FOR_TOKEN - before / POINTS_FOR_TOKEN;
        if (tokens > 0 && player.Purse.Give(tokens, PrizeAnswers.TOKENS))
            player.Tell(T("Shore Tokens for your reward points: {0}", tokens), ChatType.SystemSimple);
    }

    static RewardPoints Today(Session player)
    {
        var points = player.Character.Kept<RewardPoints>();
        var day = RealTime.Today;
        if (points.Day != day)
        {
            points.Day = day;
            points.OfThatDay = 0;
        }
        return points;
    }

    /// <summary>Makes new things. Each piece is rolled for itself. The craft succeeds if one works.</summary>
    /// <param name="finish">Gives a piece what chance adds to it.</param>
    public Outcome Make(Func<Thing, Thing>? finish = null)
    {
        if (Check() is { } refusal) return refusal;
        // The pieces are drawn before the dice fall, so that a full bag refuses whatever the dice would have said.
        List<Thing> pieces = [];
        for (var i = 0; i < Amount; i++)
        {
            var piece = realm.Pick(recipe.Results);
            pieces.Add(finish is null ? piece : finish(piece));
        }
        var lost = Losses();
        var isDone = Bags.Try(() =>
        {
            if (!Pay() || !Bags.HasRoom(pieces)) return false;
            pieces = pieces.FindAll(_ => Roll());
            return Bags.Give(pieces);
        });
        if (!isDone) return Verdict.NoRoom;
        if (pieces.Count == 0) return new(Verdict.Failure, lost);
        return Succeed(pieces);
    }

    /// <summary>Lets the thing in a slot become another. On failure it stays as it is, and only what was paid is lost.</summary>
    public Outcome Change(Spot spot, Thing after)
    {
        if (Bags[spot] is null || Chosen.Contains(spot)) return Verdict.BadChoice;
        if (Check() is { } refusal) return refusal;
        var lost = Losses();
        var isLucky = Roll();
        // The thing leaves its slot while the materials are taken, or it might be taken as one of them.
        var before = Bags[spot];
        if (!Bags.Try(() => Bags.Change(spot, null) && Pay() && Bags.Change(spot, isLucky ? after : before))) return Verdict.NoMaterials;
        return isLucky ? Succeed([after]) : new(Verdict.Failure, lost);
    }

    Verdict? Check()
    {
        if (!recipe.IsOffered) return Verdict.NoLongerOffered;
        if (Amount < 1 || Amount > recipe.Most) return Verdict.BadAmount;
        if (UsesTalisman && (!recipe.TakesTalisman || Bags.Count(LUCK_TALISMAN) == 0)) return Verdict.NoTalisman;
        if (player.Purse.Coins < recipe.Price * Amount) return Verdict.NoCoins;
        if (Chosen.Distinct().Count() < Chosen.Count || Chosen.Any(spot => Bags[spot] is null)) return Verdict.BadChoice;
        return Bags.Could(Pay) ? null : Verdict.NoMaterials;
    }

    bool Pay() => Chosen.All(spot => Bags.Take(spot)) && Bags.Take([.. Materials, Thing.Coins(recipe.Price * Amount)]);

    bool Roll() => realm.Chance(recipe.Rate + Bonus + (UsesTalisman ? TALISMAN_RATE : 0));

    List<Thing> Losses() => [.. Chosen.Select(spot => Bags[spot]! with { Count = 1 }), .. Materials];

    Outcome Succeed(List<Thing> pieces)
    {
        Reward(player, (long)recipe.Points * pieces.Count);
        foreach (var piece in pieces) player.Did(Deed, piece.Id);
        var stacks = pieces.Where(static piece => piece.IsStack).GroupBy(static piece => (piece.Id, piece.Level))
            .Select(static same => same.First() with { Count = same.Sum(static piece => piece.Count) });
        return new(Verdict.Success, [.. pieces.Where(static piece => !piece.IsStack), .. stacks]);
    }
}
