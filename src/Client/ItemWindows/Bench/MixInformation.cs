using Talveria.Client.Items;

namespace Talveria.Client.ItemWindows;

/// <summary>A material of a recipe: an amount of an item for each crafted piece, or an item that the player chooses.</summary>
public sealed record MixMaterials(Item? Item, int Amount)
{
    /// <summary>The index in the recipe.</summary>
    public byte SlotId { get; init; }
    public bool Selectable => Item is null;

    /// <summary>Reads a material that the player does not choose.</summary>
    public static MixMaterials Read(InPacket packet) => new(packet.GetItem(), packet.GetInt32());

    /// <summary>Reads the materials of a recipe. Each starts with a flag that says whether the player chooses it.</summary>
    public static MixMaterials[] ReadList(InPacket packet) =>
    [
        .. packet.List(packet.GetUInt8(), static body => body.GetBool() ? new MixMaterials(null, 0) : Read(body))
            .Select(static (material, index) => material with { SlotId = (byte)index }),
    ];
}

/// <summary>The cost, chance and possible results of a craft. Many crafts use only some of the fields.</summary>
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

    /// <summary>Whether the player can earn no more reward points.</summary>
    public bool RewardPointsCap { get; set; }

    /// <summary>Coins for each piece.</summary>
    public long Price { get; init; }
    public int MaxAmount { get; init => field = Math.Max(1, value); } = 1;

    /// <summary>The time left; null if the recipe has no time limit.</summary>
    public Timer? Timer { get; init; }
    public IReadOnlyList<MixMaterials> Materials { get; init; } = [];
    public IReadOnlyList<Item> Results { get; init; } = [];

    public int TotalSuccessRate => SuccessRate + AdditionalSuccessRate;
    public bool TakesTalisman => (Flags & TALISMAN) != 0;
    public bool HasDisclaimer => (Flags & DISCLAIMER) != 0;
    public bool IsExpired => Timer is { RemainingTime: <= 0 };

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

    /// <summary>Reads a recipe of a craft whose requests cannot include a talisman.</summary>
    public static MixInformation ReadWithoutTalisman(InPacket packet)
    {
        var recipe = Read(packet);
        return recipe with { Flags = (byte)(recipe.Flags & ~TALISMAN) };
    }

    /// <summary>Reads an offer for a single item, which has only a price, rate, reward points and materials.</summary>
    public static MixInformation ReadOffer(InPacket packet) => new()
    {
        Price = packet.GetInt64(),
        SuccessRate = packet.GetUInt8(),
        RewardPoints = packet.GetInt32(),
        RewardPointsCap = packet.GetBool(),
        Materials = packet.List(packet.GetUInt8(), MixMaterials.Read),
    };

    /// <summary>Removes duplicate ids without changing the order. The last recipe with an id counts.</summary>
    public static IEnumerable<MixInformation> Distinct(IEnumerable<MixInformation> recipes) =>
        recipes.GroupBy(static recipe => recipe.Id).Select(static same => same.Last());
}
