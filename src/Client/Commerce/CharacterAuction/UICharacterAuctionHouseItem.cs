using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Commerce;

/// <summary>A list row for a character on sale, with its seller, the remaining time and the price.</summary>
public sealed class UICharacterAuctionHouseItem : ListEntry
{
    /// <summary>From this price on, the column of the owner and the time is narrower, so that the price fits.</summary>
    const long LONG_PRICE = 1_000_000_000;

    readonly Remark _time = new(Icon.Hourglass) { Text = { Lines = 1, ShrinksToFit = true, Grow = 1 } };

    public UICharacterAuctionHouseItem(UiCharacterAH.CharacterData listed)
        : base(new Portrait(listed.ClassData.IsValid() ? listed.ClassData : null), listed.Name, DatabaseManager.GetCharacterName(listed.ClassData))
    {
        Name = $"Listing{listed.Id}";
        Title.Look = Look.Name;
        Padding = (3, 0, Theme.Gap, 0);
        Right =
        [
            new Badge(45) { Text = $"{listed.Level}", Edge = Theme.LineHigh },
            new Column { Width = listed.Price < LONG_PRICE ? 165 : 78, Children = [new Label(listed.Owner) { Lines = 1, IsPlainText = true }, _time] },
            new UICurrency { MinWidth = 78, Spread = Spread.End }.SetPrice(
                listed.CurrencyItem, listed.Price, InventoryManager.Instance.GetCurrencyAmount(listed.CurrencyItem)),
        ];
        UpdateTimeText(listed);
    }

    void UpdateTimeText(UiCharacterAH.CharacterData listed)
    {
        var isWaiting = listed.Waiting.RemainingTime > 0;
        _time.Color = isWaiting ? Theme.Amber : Theme.Ash;
        if (isWaiting) _time.Text.CountDown(listed.Waiting, DescribeWait, () => UpdateTimeText(listed));
        else _time.Text.CountDown(listed.Remaining, Durations.Coarse);

        // The last minute is counted in seconds, because the text "less than a minute" would not fit.
        static string DescribeWait(long left) => T(2277, "Buy in {0}", left < MINUTE ? Durations.Left(left) : Durations.Coarse(left));
    }
}
