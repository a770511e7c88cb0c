using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>An item with its price, and its slot in the merchant's list.</summary>
/// <param name="Group">The list that it belongs to.</param>
public sealed record Ware(StorageType Group, byte SlotId, Item Item, Item CurrencyItem, long Price)
{
    /// <summary>Whether the player can pay. Always true for returns, whose price is paid to the player.</summary>
    public bool IsAffordable => Group == StorageType.VendorExtensionRefund || InventoryManager.Instance.HasEnoughCurrency(CurrencyItem, Price);

    public void ShowPrice(UICurrency price) => price.SetPrice(CurrencyItem, Price, held: IsAffordable ? Price : 0);
}

interface IWareRow : IRow<Ware>
{
    UIItemSlot Slot { get; }
}

/// <summary>A list of wares. A click on one opens its card.</summary>
sealed class Wares : Rows<Ware>
{
    public Wares(Func<Pickable> make, Func<UIWareInfo?> card) : base(_ => Reselectable(make()))
    {
        Key = static ware => ware.SlotId;
        Chosen = ware => card()?.HandleOpen(((IWareRow)RowAt(IndexOf(ware.SlotId))).Slot, ware);
    }

    /// <summary>Lets a click select a row again, because its card may have been closed.</summary>
    static Pickable Reselectable(Pickable row)
    {
        row.Clicked = () => row.Node.GetAbove<Wares>()!.Select(((IWareRow)row).Slot.RealSlot);
        return row;
    }

    // The colour of a price shows whether the player can pay it.
    protected override void OnCreate() => Listen(InventoryManager.OnFundsChange, () => { if (IsOn) Refresh(); });

    protected override void OnEnable() => Refresh();
}

/// <summary>A ware as a list row.</summary>
sealed class UIVendorItem : ItemRow, IWareRow
{
    readonly UICurrency _currency = new();

    public UIVendorItem() => Right = [_currency];

    public void Show(Ware ware)
    {
        Slot.SlotGroup = ware.Group;
        Slot.Id = ware.SlotId;
        Show(ware.Item);
        // Gear for different levels may have the same name.
        Line = ware.Item.RequiredLevel > 0 ? T(425, "From level {0}", ware.Item.RequiredLevel) : default;
        ware.ShowPrice(_currency);
    }
}

/// <summary>A ware as a card, two per line.</summary>
sealed class UIVendorExtensionItem : Card, IWareRow
{
    readonly Label _nameText = new() { Look = Look.Value, Lines = 2, IsPlainText = true };
    readonly UICurrency _currency = new();

    public UIVendorExtensionItem()
    {
        Height = 102;
        Padding = (Theme.WideGap, 0);
        Add(new Row { Gap = Theme.WideGap, Children = [Slot, new Column { Grow = 1, Gap = Theme.Gap, Children = [_nameText, _currency] }] });
    }

    public UIItemSlot Slot { get; } = new();

    public void Show(Ware ware)
    {
        Slot.SlotGroup = ware.Group;
        Slot.Id = ware.SlotId;
        Slot.Assign(ware.Item);
        _nameText.ShowName(ware.Item);
        ware.ShowPrice(_currency);
    }
}
