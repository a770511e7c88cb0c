using Talveria.Client.Items;

namespace Talveria.Client.ItemWindows;

/// <summary>A material of a recipe: so many of an item for each piece that is made, or a place that the player fills.</summary>
public sealed record MixMaterials(Item? Item, int Amount)
{
    /// <summary>Its place in the recipe.</summary>
    public byte SlotId { get; init; }
    public bool Selectable => Item is null;

    /// <summary>Reads a material that the player does not choose.</summary>
    public static MixMaterials Read(InPacket packet) => new(packet.GetItem(), packet.GetInt32());

    /// <summary>Reads the materials of a recipe. Each begins with whether the player chooses it.</summary>
    public static MixMaterials[] ReadList(InPacket packet) =>
    [
        .. packet.List(packet.GetUInt8(), static body => body.GetBool() ? new MixMaterials(null, 0) : Read(body))
            .Select(static (material, place) => material with { SlotId = (byte)place }),
    ];
}

/// <summary>What a craft takes, costs and may give. Many crafts fill only some of it.</summary>
public sealed record MixInformation
{
    /// <summary>Bits of <see cref="Flags"/>: the recipe takes a talisman, or gives only one of its results.</summary>
    public const byte TALISMAN = 2, DISCLAIMER = 4;

    public ushort Id { get; init; }
    public byte Flags { get; init; }
    public string Name { get; init; } = "";
    public byte SuccessRate { get; init; }
    public byte AdditionalSuccessRate { get; init; }
    public int RewardPoints { get; init; }

    /// <summary>Whether the player has all reward points that can be earned.</summary>
    public bool RewardPointsCap { get; set; }

    /// <summary>Coins for each piece.</summary>
    public long Price { get; init; }
    public int MaxAmount { get; init => field = Math.Max(1, value); } = 1;

    /// <summary>Only of a recipe that is offered for a while.</summary>
    public Timer? Timer { get; init; }
    public IReadOnlyList<MixMaterials> Materials { get; init; } = [];
    public IReadOnlyList<Item> Results { get; init; } = [];

    public int TotalSuccessRate => SuccessRate + AdditionalSuccessRate;
    public bool TakesTalisman => (Flags & TALISMAN) != 0;
    public bool HasDisclaimer => (Flags & DISCLAIMER) != 0;
    public bool IsOver => Timer is { RemainingTime: <= 0 };

    public static MixInformation Read(InPacket packet) => new()
    {
        Id = packet.GetUInt16(),
        Flags = packet.GetUInt8(),
        Name = packet.GetString(),
        SuccessRate = packet.GetUInt8(),
        AdditionalSuccessRate = packet.GetUInt8(),
        RewardPoints = packet.GetInt32(),
        RewardPointsCap = packet.GetBool(),
        Price = packet.GetInt64(),
        MaxAmount = packet.GetUInt8(),
        Timer = packet.GetInt32() is > 0 and var seconds ? new(seconds) : null,
        Materials = MixMaterials.ReadList(packet),
        Results = packet.List(packet.GetUInt8(), ItemPackets.GetItem),
    };

    /// <summary>Reads a recipe of a craft whose requests have no place for the talisman.</summary>
    public static MixInformation ReadWithoutTalisman(InPacket packet)
    {
        var recipe = Read(packet);
        return recipe with { Flags = (byte)(recipe.Flags & ~TALISMAN) };
    }

    /// <summary>Reads price, rate, reward points and materials, all that an offer for a single item consists of.</summary>
    public static MixInformation ReadTerms(InPacket packet) => new()
    {
        Price = packet.GetInt64(),
        SuccessRate = packet.GetUInt8(),
        RewardPoints = packet.GetInt32(),
        RewardPointsCap = packet.GetBool(),
        Materials = packet.List(packet.GetUInt8(), MixMaterials.Read),
    };

    /// <summary>The recipes of a list in its order. If an id comes twice, the later recipe counts.</summary>
    public static IEnumerable<MixInformation> Distinct(IEnumerable<MixInformation> recipes) =>
        recipes.GroupBy(static recipe => recipe.Id).Select(static same => same.Last());
}
