using Talveria.Client.Items;

namespace Talveria.Client.Ui;

/// <summary>
/// What something costs, above the button that pays it: the word, the currency and the amount, and a remark when the player has too little.
/// <c>_buyButton.Interactable = _price.Show(ware.CurrencyItem, ware.Price);</c>
/// </summary>
public sealed class PriceTag : Column
{
    readonly Label _word = new(T("Price")) { Look = Look.Quiet, Lines = 1, Grow = 1 };
    readonly Remark _tooDear = new(Icon.Warn, Phrase.CannotPay) { Color = Theme.Bad, Visible = false };

    public PriceTag()
    {
        Gap = Theme.Wide;
        Add(new Foot(_word, Amount) { MinHeight = 36 });
        Add(_tooDear);
    }

    public UICurrency Amount { get; } = new();

    /// <summary>The price in words, for the question that follows.</summary>
    public string Text { get; private set; } = "";

    /// <summary>The word in place of "Price". Of a server's "Price: 500" only the word is taken.</summary>
    public Caption Word { set => _word.Text = value.ToString().Split(':')[0]; }

    /// <summary>
    /// Shows a price, and tells whether the player may try to pay it. Too little of a currency forbids that. Other items may lie where only
    /// the server finds them, so their absence from the bag is only a warning.
    /// </summary>
    public bool Show(Item currency, long price)
    {
        var inventory = InventoryManager.Instance;
        var mayPay = inventory.MayPay(currency.Id, price);
        Show(currency, price, inventory.HasEnoughCurrency(currency, price));
        if (mayPay && inventory.GetCurrencyAmount(currency) == 0) _tooDear.Text.Caption = Phrase.BagLacks;
        return mayPay;
    }

    /// <summary>Shows a price where the server itself says whether the player can pay it.</summary>
    public bool Show(Item? currency, long price, bool canPay)
    {
        // The colour follows canPay, whatever the player holds.
        Amount.SetPrice(currency, price, held: canPay ? price : price - 1);
        Text = Item.PriceText(currency, price);
        var held = InventoryManager.Instance.GetCurrencyAmount(currency);
        _tooDear.Text.Caption = held > 0 && held < price ? T("You have only {0}.", held) : Phrase.CannotPay;
        _tooDear.Visible = !canPay;
        return canPay;
    }
}
