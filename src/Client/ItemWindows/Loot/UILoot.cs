/*
 * Shows LootManager's items in a small window and offers a HUD button that toggles it. The rows
 * are filled from LootManager when the window opens, and add and remove events change them only
 * while it stays open. The button listens to the same events on its own, so its count is right
 * even while the window is closed.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>Lists the items on the ground. A click on a row picks the item up.</summary>
public sealed class UILoot(UIWindow window) : Panel
{
    const int ROW_HEIGHT = 51, MAX_ROWS = 4;

    [InGameplayScene(Dock.LootList)]
    static UIWindow Window() => new(window => new UILoot(window)) { IsCloseOnEscape = true, DisconnectEvent = NetworkManager.OnDisconnect };

    [InGameplayScene(Dock.HuntButtons, HudOrder.Loot)] static LootButton Button() => new();

    [Gallery] static Locator Sample(GameDriver driver) => driver.Command("loot").Open<UILoot>();

    VirtualList<LootData> _list = null!;

    protected override Element Layout() => new HudPanel
    {
        Padding = (6, 9, 6, 6),
        Children =
        [
            new Row
            {
                Padding = (6, 0, 0, 0),
                Children =
                [
                    new Label(T("On the ground")) { Look = Look.Name, Lines = 1, Grow = 1 },
                    new Button(Icon.Close) { Size = (24, 24), IconSize = 15, Clicked = window.Hide },
                ],
            },
            _list = new(loot => new UILootItem(loot.Item) { Clicked = () => HandleClickLoot(loot.Index) }) { RowHeight = ROW_HEIGHT },
        ],
    };

    protected override void OnCreate()
    {
        // The list grows with its rows between one and four, then keeps its height. No items give
        // 51, three give 153, and seven give 204.
        _list.CountChanged = count => _list.Height = ROW_HEIGHT * Math.Clamp(count, 1, MAX_ROWS);
        Listen(window.OnStateChangeEvent, isShown => { if (isShown) _list.Fill(LootManager.ItemList); });
        // A closed window ignores new items, because opening it fills the list from LootManager
        // again.
        Listen(LootManager.LootAddEvent, loot => { if (window.IsOpen) _list.Append(loot); });
        Listen(LootManager.LootRemoveEvent, RemoveLoot);
    }

    void RemoveLoot(uint index)
    {
        if (!window.IsOpen) return;
        // The amount comes from LootManager and not from the rows, so LootManager must have
        // dropped the item before it raises the event. An index without a row changes nothing.
        if (LootManager.GetLootAmount() == 0) window.Hide();
        else if (_list.Models.FirstOrDefault(loot => loot.Index == index) is { } gone) _list.Remove(gone);
    }

    void HandleClickLoot(uint index)
    {
        // While a pick-up request is pending, the list stays open for another click.
        if (!LootManager.IsLootAvailable) return;
        // The window closes right after the request, without waiting for the item to be removed
        // from the list.
        LootManager.Loot(index, checkDistance: true);
        window.Hide();
    }

    sealed class UILootItem : Pickable
    {
        public UILootItem(Item item)
        {
            Height = ROW_HEIGHT;
            Padding = (6, 0);
            // Names may take two lines and shrink, since the row's height is fixed and the list's
            // height is calculated from it.
            var name = new Label(Item.GetNameFull(item, loot: true)) { Look = Look.Value with { Line = 18 }, Lines = 2, ShrinksToFit = true, Grow = 1 };
            Add(new Row { Gap = 9, Children = [new UIItemSlot(item, 36) { Count = "" }, name] });
        }
    }

    /// <summary>Opens the list and shows the number of items. Hidden while there are none.</summary>
    sealed class LootButton : HudButton
    {
        public LootButton() : base(Icon.Purse, T("On the ground")) => ShowsOnlyWithNews = true;

        protected override void OnCreate()
        {
            base.OnCreate();
            // Without a loot window the button stays without a click action and never gets a
            // count.
            if (UIWindow.GetWindow<UILoot>() is not { } list) return;
            Clicked = list.Toggle;
            Listen(list.OnStateChangeEvent, isOpen => IsActive = isOpen);
            // The count is read afresh on each event instead of being raised or lowered by one, so
            // it cannot drift from LootManager.
            Listen(LootManager.LootAddEvent, _ => Count = LootManager.GetLootAmount());
            Listen(LootManager.LootRemoveEvent, _ => Count = LootManager.GetLootAmount());
        }
    }
}
