using SkiaSharp;
using Talveria.Client.Items;

namespace Talveria.Client.Ui;

public static class ItemLabels
{
    /// <summary>Shows an item's name in the colour of its rarity. A long name is set smaller.</summary>
    public static void ShowName(this Label label, Item item)
    {
        label.Text = Item.GetName(item, additional: false, loot: false);
        label.Color = item.ThemedNameColor;
        label.ShrinksToFit = true;
    }
}

/// <summary>A list row for an item: its slot and its name. For a skill or a buff, set <see cref="Slot"/> and the title directly.</summary>
public class ItemRow : ListEntry
{
    public ItemRow(Item? item = null, Caption line = default) : this(new UIItemSlot(48), line)
    {
        if (item is not null) Show(item);
    }

    // The height is automatic, because a long name takes two lines.
    ItemRow(UIItemSlot slot, Caption line) : base(slot, line: line) =>
        (Slot, Height, MinHeight, Padding) = (slot, float.NaN, 54, (3, 3, Theme.WideGap, 3));

    public UIItemSlot Slot { get; }

    public void Show(Item item)
    {
        Slot.Assign(item);
        Title.ShowName(item);
    }
}

/// <summary>The header of an item's info window: slot, name and type, tinted in the colour of its rarity.</summary>
public sealed class ItemBanner : Card
{
    readonly Label _name = new() { Look = Look.Name, Lines = 1 }, _kind = new() { Look = Look.Quiet, Lines = 1, ShrinksToFit = true };

    /// <summary>The item's icon, pale behind the text. It is scaled up, because a larger size would make the header higher.</summary>
    readonly Picture _ghost = new() { Size = (63, 63), Scale = 2, Place = Place.On(Corner.Right, 13.5f), Color = Color.White.Fade(.12f) };

    public ItemBanner()
    {
        MinHeight = 84;
        Add(_ghost);
        Add(new Row { Gap = Theme.WideGap, Children = [Slot, new Column { Grow = 1, Children = [_name, _kind] }] });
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

    protected override void DrawBackground(Painter painter)
    {
        base.DrawBackground(painter);
        painter.Fill(Box, _name.Color.Fade(.22f), _name.Color.Fade(.03f), Theme.Corner, across: true);
    }
}

/// <summary>A material of a recipe: a slot over "have / need". While empty, it asks the player to choose an item.</summary>
public sealed class MaterialSlot : Column
{
    readonly Label _amount = new() { Look = Look.Quiet, Lines = 1, ShrinksToFit = true };
    readonly Stack _placeholder;

    public MaterialSlot(float size = 60)
    {
        Width = size + Theme.WideGap;
        Gap = 3;
        AlignChildren = Align.Centre;
        Slot = new(size) { TakesEmptyClicks = true, OnLeftClick = _ => Clicked?.Invoke() };
        _placeholder = new Placeholder { BlocksPointer = false };
        Add(new Stack { Children = [Slot, _placeholder] });
        Add(_amount);
        Show(null, T("Choose"));
    }

    public UIItemSlot Slot { get; }
    public Action? Clicked { get; set; }

    /// <summary>Whether the player has enough of the material.</summary>
    public bool IsMet { get; private set; }

    /// <param name="have">How many the player has; by default the amount in the inventory.</param>
    public MaterialSlot Show(Item item, long need, long? have = null)
    {
        var held = have ?? InventoryManager.Instance.GetItemAmount(item);
        var isMet = held >= need;
        var amount = $"<b>{Amount(held)}</b>".SetColor(isMet ? Theme.Good : Theme.Bad);
        Show(item.AsStackOf(int.CreateSaturating(held)), $"{amount} / {Amount(need)}");
        // The text below already shows the amount.
        Slot.Count = "";
        IsMet = isMet;
        return this;
    }

    /// <summary>Abbreviates only large amounts. Otherwise, 1100 of 1200 would read "1K / 1K".</summary>
    static string Amount(long value) => value < 10_000 ? CurrencyConverter.ConvertToString(value) : CurrencyConverter.ConvertToFormat(value);

    /// <summary>Shows the chosen item with a text below. Without an item, the slot asks for a choice again.</summary>
    public MaterialSlot Show(Item? item, Caption text)
    {
        Slot.Assign(item);
        _placeholder.Visible = item is null;
        _amount.Caption = text;
        IsMet = item is not null;
        return this;
    }

    sealed class Placeholder : Stack
    {
        protected override void Draw(Painter painter)
        {
            painter.Dashes(Box, Theme.Amber, Theme.Corner);
            painter.DrawIcon(Icon.Plus, SKRect.Create(Box.MidX - 11, Box.MidY - 11, 22, 22), Theme.Amber);
        }
    }
}

/// <summary>A row of rewards. A click on one opens its info window.</summary>
public sealed class RewardStrip : Row
{
    readonly List<UIItemSlot> _slots = [];

    public RewardStrip(params IEnumerable<Item> items)
    {
        Gap = Theme.Gap;
        Show(items);
    }

    /// <summary>Whether the player already has these rewards. They are then dimmed and ticked.</summary>
    public bool IsClaimed
    {
        get;
        set
        {
            field = value;
            foreach (var slot in _slots)
            {
                slot.IsDim = value;
                slot.OverlayIcon = value ? Icon.Check : Icon.None;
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
        // New slots must be dimmed and ticked, too.
        IsClaimed = IsClaimed;
    }
}
