using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Commerce;

/// <summary>A character in the list of those on sale: who it is, who offers it and for how long, and the price.</summary>
public sealed class UICharacterAuctionHouseItem : Entry, IRow<UiCharacterAH.CharacterData>
{
    readonly Portrait _portrait;
    readonly Badge _level = new(48) { Edge = Theme.LineHigh };
    readonly Label _ownerText = new() { Lines = 1, Plain = true };
    readonly Remark _time = new(Icon.Hourglass) { Text = { Lines = 1, Grow = 1 } };
    readonly UICurrency _price = new() { MinWidth = 84, Spread = Spread.End };

    public UICharacterAuctionHouseItem() : this(new Portrait()) { }

    UICharacterAuctionHouseItem(Portrait portrait) : base(portrait)
    {
        (_portrait, Title.Look, Padding) = (portrait, Look.Name, (Theme.Gap, 0, Theme.Gap, 0));
        Right = [_level, new Column { Width = 147, Children = [_ownerText, _time] }, _price];
    }

    public void Show(UiCharacterAH.CharacterData listed)
    {
        (Name, Title.Text, _level.Text, _ownerText.Text) = ($"Listing{listed.Id}", listed.Name, $"{listed.Level}", listed.Owner);
        Line = DatabaseManager.GetCharacterName(listed.ClassData);
        _portrait.Show(listed.ClassData.IsValid() ? listed.ClassData : null);
        _price.SetPrice(listed.CurrencyItem, listed.Price);
        UpdateTimeText(listed);
    }

    void UpdateTimeText(UiCharacterAH.CharacterData listed)
    {
        var isWaiting = listed.Waiting.RemainingTime > 0;
        _time.Color = isWaiting ? Theme.Amber : Theme.Ash;
        if (isWaiting) _time.Text.CountDown(listed.Waiting, static left => T(2277, "On sale in {0}", Durations.Coarse(left)), () => UpdateTimeText(listed));
        else _time.Text.CountDown(listed.Remaining, Durations.Coarse);
    }
}
