using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Commerce;

/// <summary>Texts that several windows of the shop share.</summary>
static class ShopTexts
{
    public static readonly Caption Shop = T(235, "Shop"), Free = T(353, "Free"), Cancel = T(609, Phrase.Cancel), NoRoom = T(349, Phrase.BagFull);

    /// <summary>Thanks for a purchase. Closes when the player opens the bought items.</summary>
    public static readonly PopUpData Bought = new()
    {
        Title = Shop, Content = T(344, "Thank you. It waits among your bought items: the chest at the top of the shop opens them."),
    };

    public static Caption DurationText(long duration) => duration > 0 ? T(1856, "Lasts {0}", MyUtil.SecToString(duration, seconds: false)) : "";
    public static Caption DurationText(Item item) => DurationText(item.BuffDuration > 0 ? item.BuffDuration : item.GetTimer(ItemTimer.ID.EXPIRE));

    public static void OfferTopUp(Caption title, int missing) => PopUp.Show(new PopUpData
    {
        TypePopUp = PopUpType.FULL,
        Title = title,
        Content = T(2709, "You do not have enough for this. Do you want to top up?"),
        Accept = T(2710, "Top up"),
        Cancel = Cancel,
        OnAccept = () => Channels.PurchaseClick.Invoke(missing),
    });
}

/// <summary>An amount with its currency icon, or "Free". A price times a quantity may exceed 64 bits.</summary>
sealed class ShopPrice : Row
{
    readonly Picture _icon = new() { Size = (24, 24) };
    readonly Label _text = new() { Lines = 1 };

    public ShopPrice(Look look)
    {
        Gap = Theme.Gap;
        _text.Look = look;
        Add(_icon);
        Add(_text);
    }

    /// <param name="canPay">A price that the player cannot pay is red.</param>
    public void Show(Item currency, Int128 price, bool canPay = true)
    {
        _icon.Visible = price > 0;
        if (price <= 0)
        {
            _text.Caption = ShopTexts.Free;
            _text.Color = Theme.Good;
            return;
        }
        _icon.SetItemIcon(currency);
        _text.Caption = CurrencyConverter.ConvertToString(price);
        _text.Color = canPay ? Theme.Bone : Theme.Bad;
    }
}
