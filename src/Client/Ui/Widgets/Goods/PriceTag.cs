using Talveria.Client.Items;

namespace Talveria.Client.Ui;

/// <summary>
/// Shows a price above the button that pays it, with a warning if the player has too little.
/// <c>_buyButton.Interactable = _price.Show(ware.CurrencyItem, ware.Price);</c>
/// </summary>
public sealed class PriceTag : Column
{
    readonly Label _word = new() { Look = Look.Quiet, Lines = 1, Grow = 1 };
    readonly Remark _tooDear = new(Icon.Warn, Phrase.CannotPay) { Color = Theme.Bad, Visible = false };

    public PriceTag()
    {
        Gap = Theme.WideGap;
        Add(new Footer(_word, Amount) { MinHeight = 36 });
        Add(_tooDear);
        ShowWord();
    }

    public UICurrency Amount { get; } = new();

    /// <summary>The price as text, for the confirmation.</summary>
    public string Text { get; private set; } = "";

    /// <summary>Replaces the word "Price". Some texts of servers read "Price: 500": only the part before the colon is shown.</summary>
    public Caption Title
    {
        get;
        set
        {
            field = value;
            ShowWord();
        }
    } = T("Price");

    protected override void OnCreate() => Listen(LanguageManager.OnChangeLanguage, ShowWord);

    /// <summary>
    /// Shows a price. Returns false if the player has too little of a currency. If other items are missing in the inventory, the player is
    /// only warned, because the server may find them in another storage.
    /// </summary>
    public bool Show(Item currency, long price)
    {
        var inventory = InventoryManager.Instance;
        var mayPay = inventory.CanTryToPay(currency.Id, price);
        Show(currency, price, inventory.HasEnoughCurrency(currency, price));
        if (mayPay && inventory.GetCurrencyAmount(currency) == 0) _tooDear.Text.Caption = Phrase.BagLacks;
        return mayPay;
    }

    /// <summary>Shows a price if the caller already knows whether the player can pay it.</summary>
    public bool Show(Item? currency, long price, bool canPay)
    {
        // The colour depends only on canPay, not on what the player holds.
        Amount.SetPrice(currency, price, held: canPay ? price : price - 1);
        Text = Item.PriceText(currency, price);
        var held = InventoryManager.Instance.GetCurrencyAmount(currency);
        _tooDear.Text.Caption = held > 0 && held < price ? T("You have only {0}.", held) : Phrase.CannotPay;
        _tooDear.Visible = !canPay;
        return canPay;
    }

    void ShowWord() => _word.Text = Title.ToString().Split(':')[0];
}
