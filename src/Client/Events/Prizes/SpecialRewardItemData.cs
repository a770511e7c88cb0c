using Talveria.Client.Items;
using static Talveria.Client.Events.SpecialRewardFlags;

namespace Talveria.Client.Events;

/// <summary>The optional fields of a prize's record.</summary>
public static class SpecialRewardFlags
{
    public const uint PRICE = 0, BUILD_DATA = 1, EVENT = 2, EXPIRATION_DATE = 3, PURCHASE_LIMIT = 4, PURCHASE_COOLDOWN = 5;
}

/// <summary>A prize in the exchange window.</summary>
public sealed class SpecialRewardItemData
{
    public SpecialRewardItemData(InPacket packet)
    {
        Id = packet.GetUInt32();
        Item = packet.GetItem();
        Flags = packet.GetChainedFlags();
        if (Flags.HasId(PRICE)) Price = packet.GetInt32();
        if (Flags.HasId(BUILD_DATA)) StoredItem = new(packet);
        if (Flags.HasId(EVENT))
        {
            EventId = packet.GetUInt32();
            EventName = packet.GetString();
        }
        if (Flags.HasId(EXPIRATION_DATE)) RemainingTimer.SetTime(packet.GetInt32());
        if (Flags.HasId(PURCHASE_LIMIT))
        {
            PurchaseAmount = packet.GetInt32();
            PurchaseMaxAmount = packet.GetInt32();
        }
        if (Flags.HasId(PURCHASE_COOLDOWN)) PurchaseTimer.SetTime(packet.GetInt32());
    }

    public uint Id { get; }
    public Item Item { get; }
    public ChainedFlags Flags { get; }
    public int Price { get; }

    /// <summary>The items and options from which the player chooses before buying the prize.</summary>
    public ItemBuildDataServer? StoredItem { get; }

    /// <summary>The event that grants the prize, or 0.</summary>
    public uint EventId { get; }
    public string EventName { get; } = "";

    public SimpleTimer RemainingTimer { get; } = new();
    public int PurchaseAmount { get; }
    public int PurchaseMaxAmount { get; }

    /// <summary>Runs until the purchase limit is reset.</summary>
    public SimpleTimer PurchaseTimer { get; } = new();
}

/// <param name="Timer">Null for a section without a time limit.</param>
public sealed record SpecialEventSectionModel(uint Id, string Name, Timer? Timer)
{
    public static SpecialEventSectionModel Read(InPacket packet) =>
        new(packet.GetUInt32(), packet.GetString(), packet.GetInt32() is > 0 and var seconds ? new(seconds) : null);
}

/// <summary>A purchase as the player confirmed it.</summary>
public sealed record SpecialEventPurchaseProcess(uint PrizeId, ItemBuildDataClient? ItemBuildSend);
