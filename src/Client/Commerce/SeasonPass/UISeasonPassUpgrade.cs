/*
 * Shows the price of a category and unlocks it after a question. Show selects the category,
 * AskPrice requests its price and HandleUpgradeInformation displays the answer. Until a price is
 * there, the price tag is hidden and the unlock button disabled, and HandleUpgrade relies on that
 * to see whether one is missing. After a successful unlock the window closes, and UISeasonPass
 * plays the effect for each category that the server lists.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Commerce;

/// <summary>Unlocks a category of the season pass for a price that the server sets.</summary>
public sealed class UISeasonPassUpgrade(UIWindow window) : Panel
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Unlock rewards"), static window => new UISeasonPassUpgrade(window))
    {
        Kind = WindowKind.Dialog, With = [new FeatureElement(FeatureId.SeasonPass)],
    };

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        UISeasonPass.Sample(driver).Click("category2/_button");
        return driver.Locate<UISeasonPassUpgrade>();
    }

    /// <summary>
    /// The first is the category on display, the second the one of the latest price request. If the
    /// player goes from 2 to 3 while the price of 2 is pending, they differ, so that answer is
    /// dropped and the price of 3 requested.
    /// </summary>
    byte _selectedCategory, _askedCategory;
    Stage _stage = null!;
    Label _categoryText = null!;
    PriceTag _price = null!;
    Button _upgradeButton = null!;

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Children =
        [
            _stage = new Stage(new Picture(ItemArt.Key.Sprite) { Size = (72, 72) }, _categoryText = new Label { Look = Look.BossName, Lines = 1 })
            {
                Height = 150, HasRays = true,
            },
            _price = new PriceTag(),
            Footer.ForDialog(window, _upgradeButton = new Button(T("Unlock")) { Kind = ButtonKind.Primary, Clicked = HandleUpgradeClick }),
        ],
    };

    protected override void OnCreate()
    {
        On(PacketCode.SEASON_PASS_UPGRADE_INFORMATION, HandleUpgradeInformation);
        On(PacketCode.SEASON_PASS_UPGRADE, HandleUpgrade);
        // The server decides whether the player can pay, so its answer is out of date once the
        // funds change.
        WhenFundsChange(window, AskPrice);
    }

    public void Show(UISeasonPassCategory category)
    {
        _selectedCategory = category.Id;
        _categoryText.Text = category.Title;
        _categoryText.Color = category.Color;
        _stage.Glow = category.Color;
        // Removes the price of the previous category, so that nobody can confirm it for this one.
        ShowPrice(null, isEnough: false);
        window.ShowFor(category);
        // The handler of a pending answer requests this price or closes the window.
        if (!Request.IsWaiting(this)) AskPrice();
    }

    void AskPrice()
    {
        // Must be set before sending, because the packet is built from it and the handler compares
        // it with the selection.
        _askedCategory = _selectedCategory;
        SendRequest(PacketCode.SEASON_PASS_UPGRADE_INFORMATION, packet => packet.AddUInt8(_askedCategory));
    }

    void HandleUpgradeInformation(InPacket packet)
    {
        if (!window.IsOpen) return;
        // The answer does not name its category, so a late one could show the wrong price.
        if (_askedCategory != _selectedCategory) AskPrice();
        else if (packet.GetSuccess()) ShowPrice(packet.GetItem(), isEnough: packet.GetBool());
    }

    void ShowPrice(Item? item, bool isEnough)
    {
        _price.Visible = item is not null;
        // Without an item, the price tag is not asked at all and the button is disabled. With one,
        // the result of Show decides.
        _upgradeButton.Interactable = item is not null && _price.Show(item, AmountOf(item), isEnough);
    }

    /// <summary>
    /// A positive Amount counts first. With an Amount of 0, a stackable item with a Durability of
    /// 250 costs 250, and one that does not stack costs 1.
    /// </summary>
    static long AmountOf(Item price)
    {
        if (price.Amount > 0) return price.Amount;
        return price.IsStackable ? price.Durability : 1;
    }

    void HandleUpgradeClick()
    {
        // Copied, so that the request names the category of the question even if another is
        // selected before the player accepts. The check for an issue reads the button later and so
        // follows a newer price.
        var category = _selectedCategory;
        Confirm(QuestionAbout(T(3027, "Do you want to pay this and unlock the rewards?"), _categoryText.Text, _price.Text),
            () => SendRequest(PacketCode.SEASON_PASS_UPGRADE, packet => packet.AddUInt8(category)), acceptText: T("Unlock"),
            findIssue: () => _upgradeButton.Interactable ? default : Phrase.CannotPay);
    }

    void HandleUpgrade(InPacket packet)
    {
        // After a failure the window stays open, and a price that is visible stays for another
        // try.
        if (!packet.GetSuccess())
        {
            // If another category was selected during the request, its price is still missing.
            if (window.IsOpen && !_price.Visible) AskPrice();
            return;
        }
        // Also closes for another category selected since: the purchase may have unlocked it, too.
        window.Hide();
        // The list can hold several categories. If no UISeasonPass is found, the ids are read and
        // nothing is played.
        foreach (var id in packet.List(packet.GetUInt8(), static id => id.GetUInt8())) UIWindow.Find<UISeasonPass>()?.Unlock(id);
    }
}
