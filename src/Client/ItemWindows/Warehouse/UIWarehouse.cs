/*
 * Handles coin transfers between the player and the warehouse, and defines the card of a stored
 * item. A button calls SendTransaction, which checks the amount and sends a request. The answer
 * only shows a text for its result code, while the balance changes through the event of
 * WarehouseManager.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>The warehouse beside the inventory, for items and coins.</summary>
public sealed partial class UIWarehouse(UIWindow window) : Panel
{
    /// <summary>The id with which the server opens this window.</summary>
    const ushort NPC_WINDOW = 2;
    const byte DEPOSIT = 0, WITHDRAW = 1;

    static readonly ResultTexts s_moneyTexts = new()
    {
        { 1, Phrase.Impossible },
        { 2, T(463, "This amount does not work.") },
        { 3, T(464, "The warehouse is locked.") },
        { 4, T(465, Phrase.NoCoins) },
        { 5, T(466, "The warehouse cannot hold that many coins.") },
        { 10, T(467, "You cannot withdraw coins right now.") },
        { 11, T(468, "You cannot withdraw this amount.") },
        { 12, T(469, "There are not that many coins in the warehouse.") },
        { 13, T(470, "Your purse cannot hold that many coins.") },
    };

    protected override void OnCreate()
    {
        On(PacketCode.WAREHOUSE_MONEY_TRANSACTION, static packet => s_moneyTexts.Show(packet));
        Listen(WarehouseManager.OnUpdateMoneyEvent, HandleUpdateZen);
        WhenOpened(window, HandleOpened);
    }

    void HandleOpened()
    {
        // The currency is chosen here, with coins as the fallback. HandleUpdateZen later passes
        // only the amount.
        _zenCurrency.SetPrice(WarehouseManager.Instance.CurrencyItem ?? Item.Coins, WarehouseManager.Instance.Money);
        _amount.Text = "";
        _own.ShowBag();
    }

    void HandleUpdateZen() => _zenCurrency.SetValue(WarehouseManager.Instance.Money);

    /// <summary>
    /// A deposit is limited by the coins the player carries, a withdrawal by those in the
    /// warehouse.
    /// </summary>
    void OnClickDeposit() => SendTransaction(DEPOSIT, InventoryManager.Instance.Coins);
    void OnClickWithdraw() => SendTransaction(WITHDRAW, WarehouseManager.Instance.Money);

    /// <summary>
    /// With 500 coins available, 500 is sent and 600 shows an error. An empty field or 0 only moves
    /// the focus to the field. The server can still refuse an amount that passes, for example
    /// because the purse would overflow.
    /// </summary>
    void SendTransaction(byte type, long available)
    {
        if (!long.TryParse(_amount.Text, out var amount) || amount <= 0) _amount.TakeFocus();
        else if (amount > available) PopUp.ShowError(T(461, "There are not that many coins."));
        else SendRequest(PacketCode.WAREHOUSE_MONEY_TRANSACTION, packet => packet.AddUInt8(type).AddInt64(amount));
    }

    /// <summary>Disables only the controls for coins. Items can still be moved.</summary>
    protected override void ShowWaiting(bool isWaiting) => _money.Interactable = !isWaiting;
}

/// <summary>The card of an item in the warehouse.</summary>
public sealed class UIWarehouseItemInfo(UIWindow window) : UICommonItemInfo(window, StorageType.Warehouse)
{
    [InGameplayScene(Dock.Windows)] static UIWindow Card() => MakeWindow(static window => new UIWarehouseItemInfo(window));

    protected override void Display(UIItemSlot slot) { }
}
