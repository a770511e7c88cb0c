using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>The card of a ware: its price, and the one button that makes the deal.</summary>
public abstract class UIWareInfo(UIWindow window, StorageType group) : UICommonItemInfo(window, group)
{
    PriceTag _price = null!;
    Button _deal = null!;

    protected Ware Ware { get; private set; } = null!;

    protected sealed override Element[] Extras() =>
    [
        _price = new PriceTag(),
        _deal = new Button(T("Buy")) { Kind = ButtonKind.Primary, Clicked = () => { if (IsFree) Deal(); } },
    ];

    protected override void OnCreate()
    {
        base.OnCreate();
        WhenMeansChange(Window, Refresh);
    }

    public void HandleOpen(UIItemSlot slot, Ware ware)
    {
        Ware = ware;
        HandleDisplay(slot);
    }

    protected abstract void Deal();

    protected void ShowTerms(Caption priceName, Caption action)
    {
        SetItemPriceState(false);
        _price.Word = priceName;
        _deal.Caption = action;
        _deal.Interactable = ShowPrice(_price);
    }

    /// <summary>Shows the price, and tells whether the deal can be tried.</summary>
    protected virtual bool ShowPrice(PriceTag price) => price.Show(Ware.CurrencyItem, Ware.Price);

    void Refresh()
    {
        if (Slot.IsAssigned) Display(Slot);
    }
}

/// <summary>The card of what a merchant sells, or sells back.</summary>
public sealed class UIVendorItemInfo(UIWindow window) : UIWareInfo(window, StorageType.Vendor)
{
    [Stands(Dock.Windows)]
    static UIWindow Card() => MakeWindow(static window => new UIVendorItemInfo(window), WindowId.VendorItemInfo);

    protected override void Display(UIItemSlot slot) => ShowTerms(T("Price"), Ware.Group == StorageType.Buyback ? T("Buy back") : T("Buy"));

    protected override void Deal()
    {
        if (Ware.Group == StorageType.Vendor)
        {
            UIWindow.Find<UIVendor>()?.HandleItemBuy(Ware);
            return;
        }
        Window.Hide();
        UIWindow.Find<UIVendor>()?.HandleItemBuyback(Ware);
    }
}

/// <summary>The card of a ware that stands in a section, or of what can be handed back.</summary>
public sealed class UIVendorExtensionItemInfo(UIWindow window) : UIWareInfo(window, StorageType.VendorExtension)
{
    [Stands(Dock.Windows)]
    static UIWindow Card() => MakeWindow(static window => new UIVendorExtensionItemInfo(window), WindowId.VendorExtensionItemInfo);

    bool IsRefund => Ware.Group == StorageType.VendorExtensionRefund;

    /// <summary>This merchant takes only what the bag or the purse holds.</summary>
    protected override bool ShowPrice(PriceTag price) => price.Show(Ware.CurrencyItem, Ware.Price, Ware.IsAffordable);

    protected override void Display(UIItemSlot slot)
    {
        // Only the name of the currency is needed, but the wording of some servers names the amount as well.
        var price = T(1908, "Price in {0}", Item.GetNameSimple(Ware.CurrencyItem), CurrencyConverter.ConvertToString(Ware.Price));
        if (IsRefund) ShowTerms(T("You get back"), T("Return"));
        else ShowTerms(price, T("Buy"));
    }

    protected override void Deal()
    {
        if (IsRefund) UIWindow.Find<UIVendorExtension>()?.HandleItemRefund(Ware);
        else UIWindow.Find<UIVendorExtension>()?.HandleItemBuy(Ware);
        Window.Hide();
    }
}
