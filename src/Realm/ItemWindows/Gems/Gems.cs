using Talveria.Client.Items;
using static Talveria.Realm.OptionCodes;

namespace Talveria.Realm;

/// <summary>What a gem gives, by its number among the attributes.</summary>
public enum GemGift : uint { Damage = 10, Defense = 13, Block = 15, Critical = 17, SkillDamage = 36 }

/// <summary>Which gems there are, what they give, which things have sockets for them, and the dust that all of it is ground to.</summary>
public static class Gems
{
    [Currency] public const ushort SHARDS = 6164, SALT = 6165;

    /// <summary>Sockets have so many colours, which take turns.</summary>
    const int COLORS = 4;

    /// <summary>From this tier on all arms have sockets.</summary>
    const int SOCKETED_TIER = 3;

    /// <param name="Value">How much of the gift the gem gives at the first grade.</param>
    sealed record Kind(ushort Id, byte Color, GemGift Gift, int Value, bool IsPercent);

    static readonly Dictionary<ushort, Kind> s_kinds = Catalogue.Read<Kind>("GemKinds").ToDictionary(static kind => kind.Id);

    /// <summary>A gem is of the first grade until it is raised. Arms of the last tier have two sockets, and excellent ones one more.</summary>
    [Completes]
    public static Thing Complete(Thing thing)
    {
        if (IsGem(thing))
        {
            var kind = s_kinds[thing.Id];
            ItemStatAttributeData gift = new((uint)kind.Gift, kind.Value, kind.IsPercent ? PERCENT : POINTS, ItemColorType.OPTION);
            return thing with { GemAttributes = thing.GemAttributes.Count > 0 ? thing.GemAttributes : [gift], Quality = thing.Quality ?? Ratings.QualityOf(1) };
        }
        if (!Upgrades.IsArms(thing)) return thing;
        var count = (thing.Info.Tier >= SOCKETED_TIER ? 2 : 0) + (thing.Excellent != 0 ? 1 : 0);
        var old = thing.GemSockets.Count;
        if (count <= old) return thing;
        // The colours begin with another one on each part of the outfit.
        var more = Enumerable.Range(thing.Info.Slot + old, count - old).Select(static place => new GemSocket((byte)(place % COLORS)));
        return thing with { GemSockets = [.. thing.GemSockets, .. more] };
    }

    /// <summary>Whether a thing is a gem. A merchant's sample that only shows what a gem may turn out to give is none.</summary>
    public static bool IsGem(Thing? thing) => thing is { RandomGemAttributes.Count: 0 } && s_kinds.ContainsKey(thing.Id);
    public static bool Fits(Thing? gem, GemSocket socket) => IsGem(gem) && s_kinds[gem!.Id].Color == socket.ColorId;

    /// <summary>A gem's grade is its quality.</summary>
    public static int GradeOf(Thing gem) => gem.Quality?.Quality ?? 1;

    /// <summary>The gem of the next grade; null after the last. It gives as much more as the first grade gave, but at least one more.</summary>
    public static Thing? Raised(Thing gem)
    {
        var grade = GradeOf(gem);
        if (grade >= Ratings.BestQuality) return null;
        return gem with
        {
            Quality = Ratings.QualityOf(grade + 1),
            GemAttributes = [.. Complete(gem).GemAttributes.Select(one => one with { Value = one.Value + Math.Max(1, one.Value / grade) })],
        };
    }

    /// <summary>The piece with a gem in one of its sockets, or with none.</summary>
    public static Thing With(Thing piece, int socket, Thing? gem) => piece with
    {
        GemSockets = [.. Complete(piece).GemSockets.Select((one, place) => place == socket ? new(one.ColorId, gem is null ? null : Complete(gem)) : one)],
    };

    /// <summary>Salt by tier and level, and shards for higher tiers, sockets and gems.</summary>
    public static Thing[] DustOf(Thing piece)
    {
        var tier = Math.Max(1, piece.Info.Tier);
        var shards = tier - 1 + Complete(piece).GemSockets.Sum(static socket => 1 + (socket.Gem is { } gem ? 2 * GradeOf(gem) : 0));
        return [.. new Thing[] { new(SALT, 5 * tier + piece.Level), new(SHARDS, shards) }.Where(static dust => dust.Count > 0)];
    }
}
