using Talveria.Client.Items;
using Talveria.Client.Startup;
using Talveria.Client.Ui;
using static Talveria.Client.Commerce.SubscriptionState;

namespace Talveria.Client.Commerce;

/// <summary>The card of an offer: its benefits, its price, and a button or the reason why there is none.</summary>
public sealed class UISubscriptionItem : Tile
{
    const float SCROLL_STEP = 72;

    readonly SubscriptionRank _rank;
    readonly Poster _poster = new() { Height = 96 };
    readonly ScrollView _scrollRect = new() { Grow = 1, Gap = 3 };
    readonly Button _scrollButton = new(Icon.Down) { Height = 24, Visible = false };
    readonly Label _priceText = new() { Name = nameof(_priceText), Look = Look.Large, Lines = 1 };
    readonly Label _stateText = new() { Lines = 1, TextAlign = Align.Centre, Height = 36 };
    readonly Label _remainingTimeText = new() { Look = Look.Quiet, Lines = 1, ShrinksToFit = true, TextAlign = Align.Centre, Height = 36 };
    readonly FormerPrice _oldPriceText = new() { Name = nameof(_oldPriceText), Color = DatabaseManager.GetColor(ItemColorType.DISABLED) };
    readonly Button _buyButton = new("") { Name = nameof(_buyButton), Kind = ButtonKind.Primary };

    /// <param name="offersToken">True for a token, and for all offers of a list that also has tokens. The card then always has a button.</param>
    public UISubscriptionItem(SubscriptionData data, bool offersToken, Action purchase)
    {
        Padding = 1;
        Grow = 1;
        Align = Align.Stretch;
        SubscriptionState = offersToken ? Acquire : data.State;
        _rank = SubscriptionRank.All[data.Level];
        _buyButton.Clicked = purchase;
        _scrollButton.Clicked = () => _scrollRect.GlideTo(_scrollRect.Scroll + SCROLL_STEP);
        _scrollRect.Scrolled = () => _scrollButton.Interactable = !_scrollRect.IsAtEnd;
        var price = new Row { Gap = 9, Spread = Spread.Centre, Children = [_oldPriceText, _priceText] };
        var body = new Column
        {
            Grow = 1, Gap = 3, Padding = Theme.WideGap, Children = [_scrollRect, _scrollButton, price, _remainingTimeText, _stateText, _buyButton],
        };
        Add(new Column { Children = [_poster, body] });
        foreach (var benefit in data.Benefits) _scrollRect.Add(new UISubscriptionBenefit(benefit));
        ShowOffer(data, hasSecondPrice: offersToken || !data.CanPurchase && !data.CanRenew);
        ShowState();
    }

    public SubscriptionState SubscriptionState { get; }

    public bool IsSecondary { init => _buyButton.Kind = value ? ButtonKind.Normal : ButtonKind.Primary; }

    /// <summary>Whether the button opens <see cref="UISubscriptionSelection"/> instead of buying.</summary>
    public bool OpensSelection { init { if (value) _buyButton.Caption = T("Choose"); } }

    /// <summary>Turns the card of an offer with a token into the card of the token alone.</summary>
    public UISubscriptionItem AsToken()
    {
        _rank.ApplyTo(_poster, isToken: true);
        _poster.Title = T("Token");
        _buyButton.Caption = T("Buy");
        return this;
    }

    void ShowOffer(SubscriptionData data, bool hasSecondPrice)
    {
        var isGrey = SubscriptionState is Current or Below;
        _rank.ApplyTo(_poster, isToken: false);
        _poster.Title = _rank.Name;
        _poster.Line = MyUtil.SecToString(data.Duration, seconds: false);
        _priceText.Text = hasSecondPrice ? data.PriceB : data.PriceA;
        _oldPriceText.Text = data.PriceA;
        _oldPriceText.Visible = hasSecondPrice && data.PriceA != data.PriceB;
        _priceText.Color = DatabaseManager.GetColor(isGrey ? ItemColorType.DISABLED : ItemColorType.EXCELLENT);
        _poster.LineText.Color = isGrey ? Theme.Ash : Theme.Bone;
    }

    void ShowState()
    {
        _stateText.Visible = SubscriptionState is Current or Below;
        _buyButton.Visible = !_stateText.Visible;
        _buyButton.Caption = SubscriptionState switch { Upgrade => T(2913, "Upgrade"), Renew => T(2906, "Renew"), _ => T(2904, "Subscribe") };
        _stateText.Caption = SubscriptionState == Current ? T("Active") : T("Included");
        _stateText.Look = SubscriptionState == Current ? Look.Value.In(Theme.Good) : Look.Hint;
        if (SubscriptionState is not (Current or Renew)) return;
        Edge = Theme.Good;
        // At 0 the last text stays until the server sends new offers.
        _remainingTimeText.CountDown(new(LoginData.Subscription.GetRemainingTime()),
            left => left > 0 ? T("{0} left", MyUtil.SecToString(left, seconds: false)) : _remainingTimeText.Text);
    }

    /// <summary>Shows the scroll button if the benefits do not fit, which is known only after the layout.</summary>
    protected override void OnStart()
    {
        Screen.UpdateLayout();
        _scrollButton.Visible = _scrollRect.MaxScroll > 0;
    }
}

/// <summary>A benefit of a subscription, with a tick.</summary>
public sealed class UISubscriptionBenefit : Row
{
    public UISubscriptionBenefit(string text)
    {
        Gap = 9;
        Add(new Glyph(Icon.Check, 15) { Color = Theme.Good });
        Add(new Label { Text = text, Grow = 1, Color = DatabaseManager.GetColor(ItemColorType.COMMON) });
    }
}
