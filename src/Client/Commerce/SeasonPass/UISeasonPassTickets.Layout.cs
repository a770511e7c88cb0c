/*
 * Builds the dialog for exchanging tickets. Layout assigns the element fields, so they are null
 * until it has run, and code that uses them must come later. The controls hold no logic: the
 * arrows call Switch, a changed amount asks for a preview, and Exchange opens the question.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Commerce;

partial class UISeasonPassTickets
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Use tickets"), static window => new UISeasonPassTickets(window))
    {
        Kind = WindowKind.Dialog, With = [new FeatureElement(FeatureId.SeasonPass)],
    };

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        // These paths are plain strings, so the compiler does not notice when an element in them
        // is renamed.
        UISeasonPass.Sample(driver).Click("_useTicketButton");
        return driver.Locate<UISeasonPassTickets>().Type("_amountInput/_field", "5");
    }

    Badge _levelBadge = null!;
    Bar _experienceBar = null!;
    /// <summary>
    /// Also serves as state: while it is visible, a preview is pending and UpdateUseTicketText
    /// keeps Exchange disabled.
    /// </summary>
    Spinner _levelSpinner = null!;
    UIItemSlot _ticketIcon = null!;
    Label _ticketNameText = null!;
    /// <summary>
    /// Minus and plus are visible only with two or more kinds of ticket, which keeps Switch from
    /// dividing by zero. Switch wraps around: of 3 kinds, minus on index 0 gives (0 - 1 + 3) % 3 =
    /// 2.
    /// </summary>
    Button _minusButton = null!, _plusButton = null!, _exchangeButton = null!;
    /// <summary>
    /// The only place that stores the chosen amount. SelectUseTicketData sets its range and writes
    /// to it silently, then requests the preview itself.
    /// </summary>
    NumberInput _amountInput = null!;
    StatRow _held = null!, _increase = null!;
    Remark _notEnough = null!;

    protected override Element Layout() => new Column
    {
        Gap = Theme.Gap,
        Children =
        [
            new Stage(_levelBadge = new Badge(84), _experienceBar = new Bar(BarFill.Experience, 18) { Width = 264 })
            {
                Height = 150, Children = [_levelSpinner = new Spinner(24) { Place = Place.On(Corner.TopRight), Visible = false }],
            },
            new Row
            {
                Gap = Theme.WideGap, Height = 60,
                Children =
                [
                    // Minus and plus select the kind of ticket.
                    _minusButton = new Button(Icon.Left) { AllowsRapidClicks = true, Clicked = () => Switch(-1) },
                    _ticketIcon = new UIItemSlot(48),
                    _ticketNameText = new Label { Look = Look.Value, Lines = 2, Grow = 1 },
                    _plusButton = new Button(Icon.Right) { AllowsRapidClicks = true, Clicked = () => Switch(1) },
                ],
            },
            _held = new StatRow(T("You have")),
            new StatRow(T("Amount"), _amountInput = new NumberInput { Changed = _ => UseTicketRequestInformation() }),
            _increase = new StatRow(T("Season experience")) { Color = Theme.Good },
            _notEnough = new Remark(Icon.Warn) { Color = Theme.Bad },
            new Footer(
                new Button(Phrase.Close) { Clicked = window.Hide },
                _exchangeButton = new Button(T("Exchange")) { Kind = ButtonKind.Primary, Clicked = HandleUseTicketExchangeClick }) { HasEqualWidths = true },
        ],
    };
}
