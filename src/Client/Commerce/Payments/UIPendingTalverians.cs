/*
 * Lists the paid top-ups with the time until each arrives, as one text that a single countdown
 * keeps current. Show takes the amounts and waiting times and starts that countdown. The window
 * hides when nothing is pending, and on every signal about the shop's state.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Commerce;

/// <summary>The top-ups that are paid but not yet credited.</summary>
public sealed class UIPendingTalverians(UIWindow window) : Panel
{
    public static readonly Caption Title = T("On their way");

    [InGameplayScene(Dock.Windows)] static UIWindow Window() => new(Title, static window => new UIPendingTalverians(window)) { Kind = WindowKind.Dialog };

    [Gallery]
    static Locator Sample(GameDriver driver) =>
        UIInGameShop.Visit(driver.Command("pending 1200 5400")).Click("_pendingTalverianButton").Driver.Locate<UIPendingTalverians>();

    Label _currencyText = null!;

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Children =
        [
            new Stage(new Picture(ItemArt.Hourglass.Sprite) { Size = (72, 72) }) { Height = 96 },
            new ScrollView { MaxHeight = 360, Children = [_currencyText = new Label { TextAlign = Align.Centre }] },
            Footer.WithCloseButton(window),
        ],
    };

    /// <summary>
    /// The value is ignored, so the window hides when the shop opens as well as when it closes.
    /// </summary>
    protected override void OnCreate() => Listen(Channels.InGameShopState, _ => window.Hide());

    public void Show(List<(int Amount, int Seconds)> pending)
    {
        // The countdown lasts as long as the longest wait. For an empty list DefaultIfEmpty
        // supplies a 0, without which Max would throw.
        var longest = pending.Select(static topUp => topUp.Seconds).DefaultIfEmpty().Max();
        _currencyText.CountDown(new(longest), left =>
        {
            // The time since Show, taken off each wait: with waits of 60 and 300 seconds and 250
            // left, 50 have passed, so the first top-up has 10 left.
            var passed = longest - left;
            return string.Join("\n\n", pending.Select(topUp => Describe(topUp.Amount, topUp.Seconds - passed)));
        });
        if (pending.Count == 0) window.Hide();
    }

    static Caption Describe(int amount, long secondsLeft) => T(2352, "<color=#{0}>{1}</color> arrive in <color=#{2}>{3}</color>.",
        ItemColorType.GetColorString(ItemColorType.LEVEL), CurrencyConverter.ConvertToString(amount),
        ItemColorType.GetColorString(ItemColorType.LOW_LEVEL), MyUtil.SecToString(secondsLeft, seconds: false));
}
