namespace Talveria.Client.Items;

/// <summary>The offer of the player's character in a trade.</summary>
public sealed partial class TradeManager() : StorageManager(maxItems: 12)
{
    public static TradeManager Instance { get; } = new();

    public static Signal<int, Item> OnItemUpdateEvent => Instance.OnItemUpdate;
    public static Signal<int> OnItemRemoveEvent => Instance.OnItemRemove;
    public static Signal<int, bool> OnItemBusyEvent => Instance.OnItemBusy;

    /// <summary>Asks another player to trade.</summary>
    public static void SendRequest(uint index) => OutPacket.Create(PacketCode.TRADE_REQUEST).AddUInt32(index).Send();
}
