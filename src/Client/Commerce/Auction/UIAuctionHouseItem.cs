using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Commerce;

/// <summary>A list row for a listing: the item, its seller or state, the remaining time and the price.</summary>
public sealed class UIAuctionHouseItem : ItemRow
{
    public const float OWNER_WIDTH = 126, PRICE_WIDTH = 108;

    public UIAuctionHouseItem(AuctionListing listing) : base(listing.Item)
    {
        Name = $"Listing{listing.Id}";
        Slot.SlotGroup = listing.Seller is null ? StorageType.AuctionHouseSell : StorageType.AuctionHouseBuy;
        string[] details = [DescribeChanges(listing.Item), listing.Item.BuildAttributesPreview()];
        Line = string.Join(" - ", details.Where(static detail => detail != ""));
        if (LineText.Text == "") Title.Lines = 2;
        var owner = new Row { Children = [new Label(DescribeOwner(listing)) { Lines = 1, MaxWidth = OWNER_WIDTH - 24 }] };
        if (listing.Seller is { Length: > 0 } seller) owner.Add(new Button(Icon.Mail)
        {
            Name = "_buttonSendMail", Size = (24, 21), IconSize = 15, Clicked = () => Channels.WriteMail.Invoke(seller),
            With = [new UIToolTip(T("Write to the seller"))],
        });
        var time = new Remark(Icon.Hourglass) { Text = { Lines = 1, Grow = 1 } };
        time.Text.CountDown(listing.Remaining, Durations.Coarse);
        var price = new UICurrency { MinWidth = PRICE_WIDTH, Spread = Spread.End, Enabled = listing.Price > 0 };
        // A price above the player's funds is shown in red, but not on the player's own listings.
        var funds = listing.Seller is null ? listing.Price : InventoryManager.Instance.GetCurrencyAmount(listing.Currency);
        price.SetPrice(listing.Currency, listing.Price, funds);
        Right = [new Column { Width = OWNER_WIDTH, Children = [owner, time] }, price];
    }

    static Caption DescribeOwner(AuctionListing listing) => listing switch
    {
        // A server's own text may add words to the name.
        { Seller: { } seller } => T(1846, "{0}", seller.ToSafeName().SetColorID(ItemColorType.TOOLTIP)),
        { State: AuctionListing.WAITING } => T(2834, "Waiting").SetColor(DatabaseManager.GetColor(ItemColorType.LEVEL)),
        { State: AuctionListing.ENDED } => T(2835, "Ended").SetColor(DatabaseManager.GetColor(ItemColorType.LOW_LEVEL)),
        { State: AuctionListing.ON_SALE } => T(2836, "On sale").SetColor(DatabaseManager.GetColor(ItemColorType.EXCELLENT)),
        _ => "",
    };

    /// <summary>Describes how often a guardian mount's options were changed, which affects its value.</summary>
    static string DescribeChanges(Item item)
    {
        var changes = item.GuardianMountOptionChangeCount;
        var most = item.GuardianMountOptionChangeCountMax;
        if (item.Kind2 != ItemKind2.GUARDIAN_MOUNT || most <= 0) return "";
        return T(1948, "Options changed: {0} of {1}", changes, most).SetColorID(changes < most ? ItemColorType.LEVEL : ItemColorType.LOW_LEVEL);
    }
}
