/*
 * Lays out the wheel on one side and the balance, price, dates, disclaimer and spin button on the
 * other. The elements start without values, and the packet handlers fill them through the fields.
 * The wheel's hub and the spin button share one click handler, and SetSpinButtonState enables or
 * disables them together.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Commerce;

partial class WheelFortune
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Wheel of fortune"), static window => new WheelFortune(window))
    {
        Size = WindowSize.Wide, DisconnectEvent = NetworkManager.OnDisconnect, With = [new FeatureElement(FeatureId.WheelOfFortune)],
    };

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        // Clicks the HUD button instead of opening the window directly, so the window opens
        // through the server's answer and has its data.
        driver.Command("spins 18").Locate().Click("UpperButtonsDock/Wheel");
        return driver.Locate<WheelFortune>();
    }

    PrizeWheel _wheel = null!;
    UICurrency _balanceText = null!, _priceText = null!;
    Remark _startDate = null!, _endDate = null!;
    /// <summary>
    /// _tooLittle stays hidden until ShowBalance finds a balance below the price.
    /// </summary>
    Label _disclaimerText = null!, _tooLittle = null!;
    Button _spinButton = null!;

    /// <summary>
    /// The braces after Hub set the click handler on the hub that the wheel already has; they do
    /// not create a new one.
    /// </summary>
    protected override Element Layout() => new Row
    {
        Gap = Theme.WideGap,
        Children =
        [
            _wheel = new PrizeWheel { Hub = { Clicked = HandleClickSpin } },
            new Column
            {
                Grow = 1, Gap = Theme.Gap, Align = Align.Stretch,
                Children =
                [
                    new Label(T("You have")) { Look = Look.Quiet },
                    new Card(_balanceText = new UICurrency()) { Padding = (9, Theme.Gap) },
                    new Label(T("One spin")) { Look = Look.Quiet },
                    _priceText = new UICurrency { Look = Look.Large },
                    new Divider(),
                    _startDate = new Remark(Icon.Calendar),
                    _endDate = new Remark(Icon.Hourglass),
                    new ScrollView { Grow = 1, Children = [_disclaimerText = new Label { Look = Look.Hint }] },
                    _tooLittle = new Label(T("You do not have enough for a spin.")) { Color = Theme.Bad, Visible = false },
                    _spinButton = new Button(Icon.Wheel, T("Spin")) { Kind = ButtonKind.Primary, Large = true, Clicked = HandleClickSpin },
                ],
            },
        ],
    };
}
