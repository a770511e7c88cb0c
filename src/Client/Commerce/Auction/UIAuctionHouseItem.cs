using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Commerce;

/// <summary>A listing in a list: the item, who sells it or how it stands, the time that is left, and the price.</summary>
public sealed class UIAuctionHouseItem : ItemRow, IRow<AuctionListing>
{
    public const float OWNER_WIDTH = 126, PRICE_WIDTH = 108;

    readonly Label _ownerText = new() { Lines = 1, MaxWidth = OWNER_WIDTH - 24 };
    readonly Remark _time = new(Icon.Hourglass) { Text = { Lines = 1, Grow = 1 } };
    readonly UICurrency _final = new() { MinWidth = PRICE_WIDTH, Spread = Spread.End };
    readonly Button _buttonSendMail;
    string _ownerName = "";

    public UIAuctionHouseItem()
    {
        _buttonSendMail = new(Icon.Mail)
        {
            Name = nameof(_buttonSendMail), Size = (24, 21), IconSize = 15, Clicked = WriteMail, With = [new UIToolTip(T("Write to the seller"))],
        };
        Right = [new Column { Width = OWNER_WIDTH, Children = [new Row { Children = [_ownerText, _buttonSendMail] }, _time] }, _final];
    }

    public void Show(AuctionListing listing)
    {
        (Name, _ownerName) = ($"Listing{listing.Id}", listing.Seller ?? "");
        Slot.SlotGroup = listing.Seller is null ? StorageType.AuctionHouseSell : StorageType.AuctionHouseBuy;
        Show(listing.Item);
        Line = string.Join(" - ", ((string[])[DescribeChanges(listing.Item), listing.Item.BuildAttributesPreview()]).Where(static part => part != ""));
        _final.SetPrice(listing.Currency, listing.Price).Enabled = listing.Price > 0;
        _time.Text.CountDown(listing.Remaining, Durations.Coarse);
        (_ownerText.Caption, _ownerText.Color) = listing switch
        {
            { Seller: { } seller } => (T(1846, "{0}", seller.AsName().SetColorID(ItemColorType.TOOLTIP)), Theme.Bone),
            { State: AuctionListing.WAITING } => (T(2834, "Waiting"), DatabaseManager.GetColor(ItemColorType.LEVEL)),
            { State: AuctionListing.ENDED } => (T(2835, "Ended"), DatabaseManager.GetColor(ItemColorType.LOW_LEVEL)),
            { State: AuctionListing.ON_SALE } => (T(2836, "On sale"), DatabaseManager.GetColor(ItemColorType.EXCELLENT)),
            _ => (default(Caption), Theme.Bone),
        };
        _buttonSendMail.Visible = listing.Seller is not null;
    }

    /// <summary>How often a guardian mount's options were changed decides much of its worth.</summary>
    static string DescribeChanges(Item item)
    {
        var (changes, most) = (item.GuardianMountOptionChangeCount, item.GuardianMountOptionChangeCountMax);
        if (item.Kind2 != ItemKind2.GUARDIAN_MOUNT || most <= 0) return "";
        return T(1948, "Options changed: {0} of {1}", changes, most).SetColorID(changes < most ? ItemColorType.LEVEL : ItemColorType.LOW_LEVEL);
    }

    void WriteMail()
    {
        if (_ownerName != "") Channels.WriteMail.Invoke(_ownerName);
    }
}
