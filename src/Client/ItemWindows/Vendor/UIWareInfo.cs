using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>The card of a ware, with its price and a button to buy or return it.</summary>
public abstract class UIWareInfo(UIWindow window, StorageType group) : UICommonItemInfo(window, group)
{
    PriceTag _price = null!;
    Button _deal = null!;

    protected Ware Ware { get; private set; } = null!;

    protected sealed override Element[] Extras() =>
    [
        _price = new PriceTag(),
        _deal = new Button(T("Buy")) { Kind = ButtonKind.Primary, Clicked = () => { if (CanAct) BuyOrReturn(); } },
    ];

    protected override void OnCreate()
    {
        base.OnCreate();
        WhenFundsChange(Window, Refresh);
    }

    public void HandleOpen(UIItemSlot slot, Ware ware)
    {
        Ware = ware;
        HandleDisplay(slot);
    }

    protected abstract void BuyOrReturn();

    protected void ShowTerms(Caption priceName, Caption action)
    {
        SetItemPriceState(false);
        _price.Title = priceName;
        _deal.Caption = action;
        _deal.Interactable = ShowPrice(_price);
    }

    /// <summary>Shows the price, and returns whether the button is enabled.</summary>
    protected virtual bool ShowPrice(PriceTag price) => price.Show(Ware.CurrencyItem, Ware.Price);

    void Refresh()
    {
        if (Slot.IsAssigned) Display(Slot);
    }
}

/// <summary>The card of a ware in <see cref="UIVendor"/>.</summary>
public sealed class UIVendorItemInfo(UIWindow window) : UIWareInfo(window, StorageType.Vendor)
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Card() => MakeWindow(static window => new UIVendorItemInfo(window), WindowId.VendorItemInfo);

    protected override void Display(UIItemSlot slot) => ShowTerms(T("Price"), Ware.Group == StorageType.Buyback ? T("Buy back") : T("Buy"));

    protected override void BuyOrReturn()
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

/// <summary>The card of a ware in <see cref="UIVendorExtension"/>.</summary>
public sealed class UIVendorExtensionItemInfo(UIWindow window) : UIWareInfo(window, StorageType.VendorExtension)
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Card() => MakeWindow(static window => new UIVendorExtensionItemInfo(window), WindowId.VendorExtensionItemInfo);

    bool IsRefund => Ware.Group == StorageType.VendorExtensionRefund;

    /// <summary>This merchant accepts payment only from the inventory.</summary>
    protected override bool ShowPrice(PriceTag price) => price.Show(Ware.CurrencyItem, Ware.Price, Ware.IsAffordable);

    protected override void Display(UIItemSlot slot)
    {
        // The default text uses only the currency, but the texts of some servers include the amount too.
        var price = T(1908, "Price in {0}", Item.GetNameSimple(Ware.CurrencyItem), CurrencyConverter.ConvertToString(Ware.Price));
        if (IsRefund) ShowTerms(T("You get back"), T("Return"));
        else ShowTerms(price, T("Buy"));
    }

    protected override void BuyOrReturn()
    {
        if (IsRefund) UIWindow.Find<UIVendorExtension>()?.HandleItemRefund(Ware);
        else UIWindow.Find<UIVendorExtension>()?.HandleItemBuy(Ware);
        Window.Hide();
    }
}
