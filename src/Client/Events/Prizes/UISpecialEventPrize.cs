using Talveria.Client.Items;
using Talveria.Client.Ui;
using static Talveria.Client.Events.SpecialRewardFlags;

namespace Talveria.Client.Events;

/// <summary>The tile of a prize, with its price, remaining time and purchase limit.</summary>
public sealed class UISpecialEventPrize : Offer
{
    readonly Label _remainingTimeText = new() { Look = Look.Quiet, Color = Theme.Amber, Lines = 1, Grow = 1, Visible = false };
    readonly Label _purchaseLimitText = new() { Look = Look.Quiet, Lines = 1 };
    bool _isExpired, _isUsedUp;

    /// <param name="points">The player's points. A higher price is shown in red.</param>
    public UISpecialEventPrize(SpecialRewardItemData data, Item? currency, int points)
    {
        Name = $"{data.Id}";
        Height = 183;
        Title.Lines = 2;
        Showpiece.Place = Place.On(Corner.Top, 0, 30);
        Add(new Row { Place = Place.Along(Corner.Top, (6, 3)), Spread = Spread.End, Children = [_remainingTimeText, _purchaseLimitText] });
        Show(data.Item);
        Title.Text = NameOf(data.Item);
        if (data.EventId != 0) SetPrice(data.EventName.ToSafeName(), DatabaseManager.GetColor(ItemColorType.TOOLTIP));
        else if (data.Price > 0 && currency is not null) SetPrice(currency, data.Price, held: points);
        else SetPrice(data.Price > 0 ? CurrencyConverter.ConvertToString(data.Price) : "", DatabaseManager.GetColor(ItemColorType.COMMON));
        if (data.Flags.HasId(EXPIRATION_DATE)) ShowExpiry(data);
        if (data.Flags.HasId(PURCHASE_LIMIT)) ShowLimit(data);
    }

    /// <summary>The name of a prize, with the amount if it is a stack.</summary>
    public static string NameOf(Item item) =>
        Item.GetName(item, additional: false, loot: item is { IsStackable: true, Durability: > 1 } or { Amount: > 0 });

    /// <summary>Formats the remaining time in words, or as a clock in the last hour.</summary>
    public static string TimeText(long seconds) => seconds < HOUR ? MyUtil.SecToStringNoText(seconds) : Durations.Coarse(seconds);

    void ShowExpiry(SpecialRewardItemData data)
    {
        _remainingTimeText.Visible = true;
        _remainingTimeText.CountDown(new(data.RemainingTimer.GetRemainingTime()), TimeText, () =>
        {
            _remainingTimeText.Caption = T(1417, "Expired");
            _isExpired = true;
            ShowState();
        });
    }

    void ShowLimit(SpecialRewardItemData data)
    {
        _purchaseLimitText.Text = $"{data.PurchaseAmount} / {data.PurchaseMaxAmount}";
        _purchaseLimitText.Color = DatabaseManager.GetColor(ItemColorType.OPTION);
        var hint = Node.Add(new UIToolTip(T("Taken: {0} of {1}", data.PurchaseAmount, data.PurchaseMaxAmount)));
        _isUsedUp = data.PurchaseAmount >= data.PurchaseMaxAmount;
        ShowState();
        if (!data.Flags.HasId(PURCHASE_COOLDOWN)) return;
        _purchaseLimitText.CountDown(new(data.PurchaseTimer.GetRemainingTime()), TimeText, () =>
        {
            _purchaseLimitText.Text = "";
            hint.Text = "";
            _isUsedUp = false;
            ShowState();
        });
    }

    /// <summary>Dims and disables a prize that has expired or reached its purchase limit. Its tooltip still works.</summary>
    void ShowState()
    {
        var isOpen = !_isExpired && !_isUsedUp;
        Interactable = isOpen;
        Alpha = isOpen ? 1 : .5f;
    }
}

/// <summary>The row of a section of the exchange. It is disabled when its time is up.</summary>
public sealed class UISpecialEventSection : ListEntry
{
    const int LAST_MINUTES = 5 * MINUTE;

    // The line is only visible with a text, so the countdown needs a placeholder.
    public UISpecialEventSection(SpecialEventSectionModel model) : base(null, model.Name, model.Timer is null ? "" : "-")
    {
        Name = $"{model.Id}";
        if (model.Timer is not null) LineText.CountDown(model.Timer, UpdateText, End);
    }

    string UpdateText(long remainingTime)
    {
        LineColor = DatabaseManager.GetColor(remainingTime switch
        {
            <= LAST_MINUTES => ItemColorType.LOW_LEVEL,
            <= HOUR => ItemColorType.LEVEL,
            _ => ItemColorType.EXCELLENT,
        });
        return UISpecialEventPrize.TimeText(remainingTime);
    }

    void End()
    {
        Line = "";
        SetState(isUsable: false);
    }
}
