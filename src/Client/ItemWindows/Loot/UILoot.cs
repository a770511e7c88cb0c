using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>Lists what lies on the ground; a click on a row goes for it.</summary>
public sealed class UILoot(UIWindow window) : Panel
{
    const int ROW = 51, MOST_ROWS = 4;

    [Stands(Dock.LootList)]
    static UIWindow Window() => new(window => new UILoot(window)) { IsCloseOnEscape = true, DisconnectEvent = NetworkManager.OnDisconnect };

    [Stands(Dock.HuntButtons, HudOrder.Loot)] static LootButton Button() => new();

    [Gallery] static Sight Sample(Visitor visitor) => visitor.Command("loot").Open<UILoot>();

    LongList<LootData> _list = null!;

    protected override Element Layout() => new Glass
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
            _list = new(loot => new UILootItem(loot.Item) { Clicked = () => HandleClickLoot(loot.Index) }) { RowHeight = ROW },
        ],
    };

    protected override void OnCreate()
    {
        _list.CountChanged = count => _list.Height = ROW * Math.Clamp(count, 1, MOST_ROWS);
        Listen(window.OnStateChangeEvent, isShown => { if (isShown) _list.Fill(LootManager.ItemList); });
        Listen(LootManager.LootAddEvent, loot => { if (window.IsOpen) _list.Append(loot); });
        Listen(LootManager.LootRemoveEvent, RemoveLoot);
    }

    void RemoveLoot(uint index)
    {
        if (!window.IsOpen) return;
        if (LootManager.GetLootAmount() == 0) window.Hide();
        else if (_list.Models.FirstOrDefault(loot => loot.Index == index) is { } gone) _list.Remove(gone);
    }

    void HandleClickLoot(uint index)
    {
        if (!LootManager.IsLootAvailable) return;
        LootManager.Loot(index, checkDistance: true);
        window.Hide();
    }

    sealed class UILootItem : Pickable
    {
        public UILootItem(Item item)
        {
            Height = ROW;
            Padding = (6, 0);
            var name = new Label(Item.GetNameFull(item, loot: true)) { Look = Look.Value with { Line = 18 }, Lines = 2, Squeezes = true, Grow = 1 };
            Add(new Row { Gap = 9, Children = [new UIItemSlot(item, 36) { Count = "" }, name] });
        }
    }

    /// <summary>The button that opens the list. It counts what lies on the ground, and shows only while there is something.</summary>
    sealed class LootButton : HudButton
    {
        public LootButton() : base(Icon.Purse, T("On the ground")) => IsSign = true;

        protected override void OnCreate()
        {
            base.OnCreate();
            if (UIWindow.GetWindow<UILoot>() is not { } list) return;
            Clicked = list.Toggle;
            Listen(list.OnStateChangeEvent, isOpen => IsActive = isOpen);
            Listen(LootManager.LootAddEvent, _ => Count = LootManager.GetLootAmount());
            Listen(LootManager.LootRemoveEvent, _ => Count = LootManager.GetLootAmount());
        }
    }
}
