using Talveria.Client.Items;
using static Talveria.Realm.OptionCodes;

namespace Talveria.Realm;

/// <summary>The attribute that a gem increases. The values are attribute ids.</summary>
public enum GemBonus : uint { Damage = 10, Defense = 13, Block = 15, Critical = 17, SkillDamage = 36 }

/// <summary>The rules of gems: what they give, which items have sockets for them, and the dust from grinding.</summary>
public static class Gems
{
    [Currency] public const ushort SHARDS = 6164, SALT = 6165;

    /// <summary>The number of socket colours.</summary>
    const int COLORS = 4;

    /// <summary>From this tier on, all weapons and armour have sockets.</summary>
    const int SOCKETED_TIER = 3;

    /// <param name="Value">The amount at the first grade.</param>
    sealed record Kind(ushort Id, byte Color, GemBonus Gift, int Value, bool IsPercent);

    static readonly Dictionary<ushort, Kind> s_kinds = Catalogue.Read<Kind>("GemKinds").ToDictionary(static kind => kind.Id);

    /// <summary>Adds a new gem's attribute and grade, and the sockets of weapons and armour. Excellent pieces have one more.</summary>
    [ItemRule]
    public static Thing Complete(Thing thing)
    {
        if (IsGem(thing))
        {
            var kind = s_kinds[thing.Id];
            ItemStatAttributeData gift = new((uint)kind.Gift, kind.Value, kind.IsPercent ? PERCENT : POINTS, ItemColorType.OPTION);
            return thing with { GemAttributes = thing.GemAttributes.Count > 0 ? thing.GemAttributes : [gift], Quality = thing.Quality ?? Ratings.QualityOf(1) };
        }
        if (!Upgrades.IsWeaponOrArmour(thing)) return thing;
        var count = (thing.Info.Tier >= SOCKETED_TIER ? 2 : 0) + (thing.Excellent != 0 ? 1 : 0);
        var old = thing.GemSockets.Count;
        if (count <= old) return thing;
        // The equipment slot shifts the colours, so that they differ between the pieces of an outfit.
        var more = Enumerable.Range(thing.Info.Slot + old, count - old).Select(static place => new GemSocket((byte)(place % COLORS)));
        return thing with { GemSockets = [.. thing.GemSockets, .. more] };
    }

    /// <summary>Whether an item is a gem. A merchant's sample, which only lists possible attributes, is not.</summary>
    public static bool IsGem(Thing? thing) => thing is { RandomGemAttributes.Count: 0 } && s_kinds.ContainsKey(thing.Id);
    public static bool Fits(Thing? gem, GemSocket socket) => IsGem(gem) && s_kinds[gem!.Id].Color == socket.ColorId;

    public static int GradeOf(Thing gem) => gem.Quality?.Quality ?? 1;

    /// <summary>The gem at the next grade, or null after the last. Each grade adds the value of the first, but at least 1.</summary>
    public static Thing? NextGradeOf(Thing gem)
    {
        var grade = GradeOf(gem);
        if (grade >= Ratings.BestQuality) return null;
        return gem with
        {
            Quality = Ratings.QualityOf(grade + 1),
            GemAttributes = [.. Complete(gem).GemAttributes.Select(one => one with { Value = one.Value + Math.Max(1, one.Value / grade) })],
        };
    }

    /// <summary>The piece with a gem in a socket. Null empties the socket.</summary>
    public static Thing WithGem(Thing piece, int socket, Thing? gem) => piece with
    {
        GemSockets = [.. Complete(piece).GemSockets.Select((one, place) => place == socket ? new(one.ColorId, gem is null ? null : Complete(gem)) : one)],
    };

    /// <summary>The dust from a piece: salt by tier and level, and shards for higher tiers, sockets and gems.</summary>
    public static Thing[] DustOf(Thing piece)
    {
        var tier = Math.Max(1, piece.Info.Tier);
        var shards = tier - 1 + Complete(piece).GemSockets.Sum(static socket => 1 + (socket.Gem is { } gem ? 2 * GradeOf(gem) : 0));
        return [.. new Thing[] { new(SALT, 5 * tier + piece.Level), new(SHARDS, shards) }.Where(static dust => dust.Count > 0)];
    }
}
