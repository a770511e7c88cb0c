using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>An item with its price, under the number by which the merchant knows it.</summary>
/// <param name="Group">The list in which it stands.</param>
public sealed record Ware(StorageType Group, byte SlotId, Item Item, Item CurrencyItem, long Price)
{
    /// <summary>Whether the player can pay. To return an item costs nothing: its price is what the player gets.</summary>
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
    public Wares(Func<Pickable> make, Func<UIWareInfo?> card) : base(_ => Answering(make()))
    {
        Key = static ware => ware.SlotId;
        Chosen = ware => card()?.HandleOpen(((IWareRow)RowAt(IndexOf(ware.SlotId))).Slot, ware);
    }

    /// <summary>Lets a row answer clicks even while it is selected, because its card may have been closed.</summary>
    static Pickable Answering(Pickable row)
    {
        row.Clicked = () => row.Node.GetAbove<Wares>()!.Select(((IWareRow)row).Slot.RealSlot);
        return row;
    }

    // Prices turn bad and good with what the player holds.
    protected override void OnCreate() => Listen(InventoryManager.OnMeansChange, () => { if (IsOn) Refresh(); });

    protected override void OnEnable() => Refresh();
}

/// <summary>A ware in a line.</summary>
sealed class UIVendorItem : ItemRow, IWareRow
{
    readonly UICurrency _currency = new();

    public UIVendorItem() => Right = [_currency];

    public void Show(Ware ware)
    {
        Slot.SlotGroup = ware.Group;
        Slot.Id = ware.SlotId;
        Show(ware.Item);
        // Gear for several levels may share one name, so the level tells the pieces apart.
        Line = ware.Item.RequiredLevel > 0 ? T(425, "From level {0}", ware.Item.RequiredLevel) : default;
        ware.ShowPrice(_currency);
    }
}

/// <summary>A ware on a card, two in a line.</summary>
sealed class UIVendorExtensionItem : Card, IWareRow
{
    readonly Label _nameText = new() { Look = Look.Value, Lines = 2, Plain = true };
    readonly UICurrency _currency = new();

    public UIVendorExtensionItem()
    {
        Height = 102;
        Padding = (Theme.Wide, 0);
        Add(new Row { Gap = Theme.Wide, Children = [Slot, new Column { Grow = 1, Gap = Theme.Gap, Children = [_nameText, _currency] }] });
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
