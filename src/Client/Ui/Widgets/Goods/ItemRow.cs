using SkiaSharp;
using Talveria.Client.Items;

namespace Talveria.Client.Ui;

/// <summary>Items in words.</summary>
public static class ItemLabels
{
    /// <summary>The name of an item, in the colour of its rarity. A long one is set smaller.</summary>
    public static void ShowName(this Label label, Item item)
    {
        label.Text = Item.GetName(item, additional: false, loot: false);
        label.Color = item.Tint;
        label.Squeezes = true;
    }
}

/// <summary>An item in a list: its slot, and its name in its rarity. For a skill or a state, fill <see cref="Slot"/> and the title by hand.</summary>
public class ItemRow : Entry
{
    public ItemRow(Item? item = null, Caption line = default) : this(new UIItemSlot(48), line)
    {
        if (item is not null) Show(item);
    }

    // A long name takes two lines, and the row is as high as they need.
    ItemRow(UIItemSlot slot, Caption line) : base(slot, line: line) =>
        (Slot, Height, MinHeight, Padding) = (slot, float.NaN, 54, (3, 3, Theme.Wide, 3));

    public UIItemSlot Slot { get; }

    public void Show(Item item)
    {
        Slot.Assign(item);
        Title.ShowName(item);
    }
}

/// <summary>The head of an item's card: slot, name and kind on the colour of its rarity.</summary>
public sealed class ItemBanner : Card
{
    readonly Label _name = new() { Look = Look.Name, Lines = 1 }, _kind = new() { Look = Look.Quiet, Lines = 1, Squeezes = true };

    /// <summary>The item's picture, pale behind the text. It is drawn twice as large as its room, so that it makes the head no higher.</summary>
    readonly Picture _ghost = new() { Size = (63, 63), Scale = 2, Place = Place.On(Corner.Right, 13.5f), Color = Color.White.Fade(.12f) };

    public ItemBanner()
    {
        MinHeight = 84;
        Add(_ghost);
        Add(new Row { Gap = Theme.Wide, Children = [Slot, new Column { Grow = 1, Children = [_name, _kind] }] });
    }

    public UIItemSlot Slot { get; } = new() { BlocksPointer = false };

    public ItemBanner Show(Item item, Caption kind = default)
    {
        Slot.Assign(item);
        _ghost.SetItemIcon(item);
        _name.ShowName(item);
        _kind.Caption = kind;
        _kind.Visible = !kind.IsEmpty;
        Redraw();
        return this;
    }

    protected override bool Clips => true;

    protected override void DrawGround(Painter painter)
    {
        base.DrawGround(painter);
        painter.Fill(Box, _name.Color.Fade(.22f), _name.Color.Fade(.03f), Theme.Corner, across: true);
    }
}

/// <summary>What a craft needs: a slot over "have / need". Empty, it asks the player to choose one.</summary>
public sealed class MaterialSlot : Column
{
    readonly Label _amount = new() { Look = Look.Quiet, Lines = 1, Squeezes = true };
    readonly Stack _place;

    public MaterialSlot(float size = 60)
    {
        Width = size + Theme.Wide;
        Gap = 3;
        AlignChildren = Align.Centre;
        Slot = new(size) { TakesEmptyClicks = true, OnLeftClick = _ => Clicked?.Invoke() };
        _place = new Invitation { BlocksPointer = false };
        Add(new Stack { Children = [Slot, _place] });
        Add(_amount);
        Show(null, T("Choose"));
    }

    public UIItemSlot Slot { get; }
    public Action? Clicked { get; set; }

    /// <summary>Whether the player has what the craft needs.</summary>
    public bool IsMet { get; private set; }

    /// <param name="have">How many the player has: by default as many as lie in the inventory.</param>
    public MaterialSlot Show(Item item, long need, long? have = null)
    {
        var held = have ?? InventoryManager.Instance.GetItemAmount(item);
        var isMet = held >= need;
        var amount = $"<b>{Amount(held)}</b>".SetColor(isMet ? Theme.Good : Theme.Bad);
        Show(item.AsStackOf(int.CreateSaturating(held)), $"{amount} / {Amount(need)}");
        // The text below tells the amount already.
        Slot.Count = "";
        IsMet = isMet;
        return this;
    }

    /// <summary>An amount, shortened only when it is long: 1.100 must not look enough for 1.200.</summary>
    static string Amount(long value) => value < 10_000 ? CurrencyConverter.ConvertToString(value) : CurrencyConverter.ConvertToFormat(value);

    /// <summary>Shows what the player chose, with a text below. Without an item the slot asks for a choice again.</summary>
    public MaterialSlot Show(Item? item, Caption text)
    {
        Slot.Assign(item);
        _place.Visible = item is null;
        _amount.Caption = text;
        IsMet = item is not null;
        return this;
    }

    sealed class Invitation : Stack
    {
        protected override void Draw(Painter painter)
        {
            painter.Dashes(Box, Theme.Amber, Theme.Corner);
            painter.Sign(Icon.Plus, SKRect.Create(Box.MidX - 11, Box.MidY - 11, 22, 22), Theme.Amber);
        }
    }
}

/// <summary>Rewards side by side. A click on one opens its card.</summary>
public sealed class RewardStrip : Row
{
    readonly List<UIItemSlot> _slots = [];

    public RewardStrip(params IEnumerable<Item> items)
    {
        Gap = Theme.Gap;
        Show(items);
    }

    /// <summary>The player has these rewards already: they are dim, with a tick.</summary>
    public bool IsClaimed
    {
        get;
        set
        {
            field = value;
            foreach (var slot in _slots)
            {
                slot.IsDim = value;
                slot.Stamp = value ? Icon.Check : Icon.None;
            }
        }
    }

    public void Show(IEnumerable<Item> items)
    {
        var count = 0;
        foreach (var item in items)
        {
            if (count == _slots.Count) _slots.Add(Add(new UIItemSlot(48) { IsResult = true, OnLeftClick = UIItemSlot.ShowInfo }));
            _slots[count++].Assign(item);
        }
        for (var i = 0; i < _slots.Count; i++) _slots[i].Visible = i < count;
        // Slots that have just been made are dimmed and ticked as the others are.
        IsClaimed = IsClaimed;
    }
}
