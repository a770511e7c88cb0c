using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;
using static Talveria.Client.Items.ItemChainedFlag;

namespace Talveria.Client.ItemWindows;

/// <summary>The player's inventory, in any window. The window's id decides what a right click does with an item.</summary>
public sealed class UIInventory(UIWindow window) : Panel
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Bag"), static window => new UIInventory(window))
    {
        Name = "Inventory", WindowId = WindowId.Inventory, Size = WindowSize.Inventory, With = [new MenuTile(MenuEntry.Inventory)],
    };

    [Gallery] static Locator Sample(GameDriver driver) => driver.Command("hero").Open(WindowId.Inventory);

    StorageView _bag = null!;

    protected override Element Layout() => _bag = new StorageView
    {
        Slots = { OnRightClick = HandleRightClick },
        CoinsClicked = ToggleCurrencies,
        SortClicked = Sort,
        With = [.. Enumerable.Range(0, StorageView.PAGES).Select(PageKey)],
    };

    /// <summary>The number key that opens a page. While the inventory is hidden, lacks the page or has only one, the key uses a skill.</summary>
    UIKeyBind PageKey(int page) => new((Key)((int)Key.D1 + page))
    {
        OverridesOthers = true, Pressed = () => _bag.Page = page, CanOverride = () => InventoryManager.Instance.Expansions >= Math.Max(1, page),
    };

    protected override void OnCreate()
    {
        Listen(InventoryManager.OnCurrencyList, ShowCoins);
        Listen(InventoryManager.OnUpdateCurrency, _ => ShowCoins());
        ShowCoins();
    }

    /// <summary>Asks the server to sort the inventory. No slot can be used until the reply, because its item may change.</summary>
    void Sort()
    {
        // Only a few seconds, because some servers never reply, and the player may need a potion.
        const double TIMEOUT = 3;

        var request = OutPacket.Create(PacketCode.SORT_STORAGE).AddUInt8((byte)StorageType.Inventory);
        Request.Send(this, InventoryManager.Instance.SetSorting, request, TIMEOUT);
    }

    void ShowCoins()
    {
        var coins = InventoryManager.Instance.GetCurrencyDataById(Item.Zen);
        _bag.Coins.SetCurrency(coins?.Item ?? Item.Coins);
        _bag.Coins.SetValue(coins?.Amount ?? 0);
    }

    void ToggleCurrencies()
    {
        if (UIWindow.GetWindow<UIInventoryCurrency>() is { IsOpen: true } open && open.Owner == window) open.Hide();
        else UIWindow.Open<UIInventoryCurrency>(this);
    }

    void HandleRightClick(UIItemSlot slot)
    {
        if (slot.GetStorageItem() is not { Item: { } item, IsBusy: false } held) return;
        switch (window.WindowId)
        {
            case WindowId.Inventory or WindowId.Equipment or WindowId.Character:
                UseOrWear(held, item);
                break;
            case WindowId.Warehouse:
                UserManager.MoveToFreeSlot(held, StorageType.Warehouse);
                break;
            case WindowId.Trade:
                UserManager.MoveToFreeSlot(held, StorageType.Trade01);
                break;
            case WindowId.Vendor:
                Channels.ItemSell.Invoke(held);
                break;
        }
    }

    static void UseOrWear(StorageItem held, Item item)
    {
        if (item.HasChainedId(USABLE))
        {
            UserManager.ItemUse(held.SlotId);
            return;
        }
        if (!item.IsWearable)
        {
            Channels.ShowError(T("This does nothing by itself. Click it to see what it is for."));
            return;
        }
        if (UserManager.Equip(held)) return;
        // The character can wear it, but the equipment slot is busy.
        if (item.IsAvailable()) return;
        var isForOwnClass = item.ClassNames == "" || item.IsClassAllowed(CharacterManager.ClassData.Id);
        Channels.ShowError(isForOwnClass
            ? T("You cannot wear this. Click it to see what it asks for.")
            : T("You cannot wear this. It is made for: {0}", item.ClassNames));
    }
}
