/*
 * Builds the window of bought items, its rows and the button that opens it. A row keeps no state
 * of its own beyond the entry it shows: it reports ticks and clicks through two callbacks, and the
 * panel answers a tick by putting a changed entry, which comes back through Show. The button
 * listens for the number of items by itself and does not depend on the list in the window.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Commerce;

partial class UIShopInventory
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(s_title, static window => new UIShopInventory(window)) { Kind = WindowKind.Dialog, Size = WindowSize.NarrowAndHalf };

    [Gallery]
    static Locator Sample(GameDriver driver) =>
        UIInGameShop.Visit(driver).Click("UIShopInventoryButton").Driver.Locate<UIShopInventory>().Click("_entries/2/tick");

    ScrollView _view = null!;
    /// <summary>
    /// Holds the current page only. The key lets Find, Put and RemoveKey address an entry by its
    /// id, and an id from another page is not found.
    /// </summary>
    Rows<InventoryShopItem> _entries = null!;
    /// <summary>
    /// Also remembers the current page, which the handlers read when they load the list again after
    /// an item was taken.
    /// </summary>
    Pager _pager = null!;
    Button _takeButton = null!, _takeAllButton = null!;

    protected override Element Layout() => new Column
    {
        Gap = Theme.Gap,
        Grow = 1,
        Children =
        [
            _view = new ScrollView
            {
                Grow = 1,
                Children =
                [
                    _entries = new(_ => new UiInventoryShopItem(HandleInventoryShopItemToggleState, HandleClickTakeOne))
                    {
                        Gap = Theme.Gap, Key = static entry => entry.Id,
                        Empty = new EmptyState(Icon.Chest, T("You have taken everything")) { Height = 360 },
                    },
                ],
            },
            _pager = new Pager { PageRequested = SendInventoryShopListPage },
            new Footer(
                _takeButton = new Button(Icon.Check, T("Take chosen")) { Clicked = HandleInventoryClickTake },
                _takeAllButton = new Button(Icon.Bag, T("Take all")) { Clicked = HandleInventoryClickTakeAll }),
        ],
    };
}

/// <summary>The row of a bought item.</summary>
public sealed class UiInventoryShopItem : Tile, IRow<InventoryShopItem>
{
    readonly CheckBox _toggle = new() { Name = "tick" };
    readonly ItemRow _item = new() { Grow = 1 };
    readonly Button _button = new(T("Take")) { Name = "take" };
    InventoryShopItem _data = null!;

    public UiInventoryShopItem(Action<InventoryShopItem, bool> ticked, Action<InventoryShopItem> take)
    {
        Height = 66;
        Padding = (Theme.WideGap, 0);
        Clicked = _toggle.Click;
        // Reads _data when the box changes, not when the row is built, so it reports the entry
        // shown at that time. The same holds for the button below.
        _toggle.Changed = isOn => ticked(_data, isOn);
        _button.Clicked = () => take(_data);
        Add(new Row { Gap = Theme.Gap, Children = [_toggle, _item, _button] });
    }

    public void Show(InventoryShopItem entry)
    {
        _data = entry;
        Stripe = entry.IsOn ? Theme.Amber : default;
        // The gallery sample uses this name: "_entries/2/tick" is the check box of the entry with
        // id 2.
        Node.Name = $"{entry.Id}";
        _item.Show(entry.Item);
        _item.Line = ShopTexts.DurationText(entry.Item);
        // Silent, because Changed would report the tick to the panel, which puts the entry again
        // and so leads back here.
        _toggle.SetSilently(entry.IsOn);
    }
}

/// <summary>Opens the bought items. Hidden while there are none; plays a sound when more arrive.</summary>
public sealed class UIShopInventoryButton() : Button(Icon.Chest)
{
    protected override void OnCreate()
    {
        base.OnCreate();
        Kind = ButtonKind.Normal;
        Visible = false;
        Node.Add(new UIToolTip(T("Bought items")));
        Own(PacketReceiver.Listen(PacketCode.IN_GAME_SHOP_INVENTORY_COUNT_UPDATE, HandleInventoryAmount));
        Clicked = () =>
        {
            UIWindow.GetWindow<UIShopCart>()?.Hide();
            UIWindow.Open<UIShopInventory>(this);
        };
    }

    void HandleInventoryAmount(InPacket packet)
    {
        var count = Math.Max(0, packet.GetInt32());
        // Compares with the previous number, so it must come before the assignment. Going from 2
        // to 5 plays the sound, going from 5 to 3 does not.
        if (count > Count) UIShopInventory.PlaySound();
        Count = count;
        Visible = count > 0;
    }
}
