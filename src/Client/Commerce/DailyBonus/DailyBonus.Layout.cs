/*
 * Builds the daily bonus window: a grid of gifts, a countdown line, and a footer with the login
 * check box and the claim button. HandleData in the class's other part updates these elements from
 * the server's data.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Commerce;

partial class DailyBonus
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Daily bonus"), static window => new DailyBonus(window))
    {
        Width = WindowSize.NarrowAndHalf.Width, With = [new FeatureElement(FeatureId.LoginBonus)],
    };

    [Gallery] static Locator Sample(GameDriver driver) => driver.Command("bonus 4").Locate<DailyBonus>();

    /// <summary>
    /// The number is the gift's zero-based position, which DailyBonusReward.Show uses to tell a day
    /// from the extra reward.
    /// </summary>
    Rows<(int, DailyBonusReward.Gift)> _dailyBonusRewards = null!;
    Label _disclaimerText = null!;
    CheckBox _showOnLoginCheck = null!;
    Button _claimButton = null!;

    /// <summary>
    /// The fields are assigned while this tree is built and are null before that.
    /// </summary>
    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Children =
        [
            _dailyBonusRewards = new(static _ => new DailyBonusReward())
            {
                Columns = 4, Gap = Theme.Gap, Empty = new EmptyState(Icon.Gift, T("No gifts right now")),
            },
            new Row { Gap = Theme.Gap, Children = [new Glyph(Icon.Hourglass, 15), _disclaimerText = new Label { Look = Look.Quiet, Grow = 1 }] },
            new Footer(
                _showOnLoginCheck = new CheckBox(T("Show when I log in")) { Changed = OnToggleLoginCheckChange },
                new Spacer(),
                _claimButton = new Button(Icon.Gift, T("Claim")) { Kind = ButtonKind.Primary, Clicked = OnClickClaim }),
        ],
    };
}
