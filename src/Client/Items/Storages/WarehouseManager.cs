/*
 * Adds the warehouse's money and its currency to the item storage of the base class. Two packet
 * handlers, registered at start, write both to the single instance. Reset returns the money to 0
 * but leaves the currency, which is cleared on a restart of the game instead.
 */
namespace Talveria.Client.Items;

/// <summary>The player's warehouse with items and money.</summary>
public sealed partial class WarehouseManager() : StorageManager(maxItems: 30, pageSelect: Channels.WarehouseExpansionBagSelect)
{
    [RunAtStart]
    static void Init()
    {
        Game.OnRestart(static () => Instance.CurrencyItem = null);
        PacketReceiver.RegisterHandler(PacketCode.WAREHOUSE_MONEY, HandleMoney);
        PacketReceiver.RegisterHandler(PacketCode.WAREHOUSE_CURRENCY, static packet => Instance.CurrencyItem = packet.GetItem());
    }

    public static WarehouseManager Instance { get; } = new();

    public static Signal<int, Item> OnItemUpdateEvent => Instance.OnItemUpdate;
    public static Signal<int> OnItemRemoveEvent => Instance.OnItemRemove;
    public static Signal<int, bool> OnItemBusyEvent => Instance.OnItemBusy;
    public static Signal OnExpansionUpdateEvent => Instance.OnExpansionUpdate;
    public static Signal OnUpdateMoneyEvent { get; } = new();

    public long Money { get; private set; }

    /// <summary>The currency of the money. It is kept across scenes, and has no signal for changes.</summary>
    public Item? CurrencyItem { get; private set; }

    protected override void Reset()
    {
        base.Reset();
        Money = 0;
    }

    static void HandleMoney(InPacket packet)
    {
        Instance.Money = packet.GetInt64();
        // The signal carries no amount, so Money must be set before it; listeners then read the
        // new value there.
        OnUpdateMoneyEvent.Invoke();
    }
}
