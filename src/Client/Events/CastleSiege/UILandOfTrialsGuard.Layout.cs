/*
 * Builds the controls of the guard's window and keeps the references through which the other half
 * of the class fills them. Layout creates the parts for both kinds of visitor at once, and
 * HandleData then shows either the master's column with the Save button or the guests' column with
 * the price. The switches write straight into _currency and _time, which HandleClickSave sends.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Events;

partial class UILandOfTrialsGuard
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(s_title, static window => new UILandOfTrialsGuard(window))
    {
        Size = WindowSize.NarrowAndHalf, DisconnectEvent = NetworkManager.OnDisconnect, With = [new NpcWindow()],
    };

    [Gallery] static Locator Sample(GameDriver driver) => SiegeSamples.Talk<UILandOfTrialsGuard>(driver.Command("level 95"), SiegeSamples.GUARD);
    /// <summary>
    /// The argument is evaluated first, so "atoll" runs before Sample sends "level 95" and talks to
    /// the guard.
    /// </summary>
    [Gallery] static Locator Master(GameDriver driver) => Sample(driver.Command("atoll"));

    /// <summary>
    /// Layout assigns these fields, and HandleData uses them without a null check, so Layout must
    /// have run before a state packet arrives.
    /// </summary>
    Element _masterWindow = null!, _commonWindow = null!;
    Toggle _entranceToggle = null!;
    /// <summary>
    /// A switch reports an index, which Layout looks up in _currencyList or _timeList. ReadChoices
    /// builds the options from the same lists in the same order, so index 1 is the second entry of
    /// both.
    /// </summary>
    UISwitchSelect _currencySwitch = null!, _timeSwitch = null!;
    /// <summary>
    /// Guests never see this input, but HandleData fills it for them too, because the price check
    /// after a change of funds reads its value.
    /// </summary>
    NumberInput _priceInput = null!;
    Label _timeText = null!;
    PriceTag _price = null!;
    Button _saveButton = null!, _enterButton = null!;

    protected override Element Layout()
    {
        var poster = new Poster(new("Trials", Mood.Tide, Skyline.Ribs))
        {
            Height = 216, Title = s_title, Line = T("The hunting ground of those who hold the castle, and of their guests."),
        };
        poster.Icons[0].Sprite = ItemArt.Lantern.Sprite;
        return new Column
        {
            Gap = Theme.WideGap,
            Children =
            [
                poster,
                new SectionHead(T("Terms of entry")),
                _masterWindow = new Column
                {
                    Gap = Theme.Gap,
                    Children =
                    [
                        new StatRow(T("Open to guests"), _entranceToggle = new CheckBox()) { Icon = Icon.Gate, Height = 36 },
                        new StatRow(T("Currency"), _currencySwitch = new() { Width = 252, Changed = index => _currency = _currencyList[index] })
                        {
                            Icon = Icon.Coins, Height = 36,
                        },
                        new StatRow(T("Price"), _priceInput = new() { FieldWidth = 180 }) { Icon = Icon.Tag, Height = 36 },
                        new StatRow(T("Length of stay"), _timeSwitch = new() { Width = 252, Changed = index => _time = _timeList[index] })
                        {
                            Icon = Icon.Hourglass, Height = 36,
                        },
                    ],
                },
                _commonWindow = new Column
                {
                    Gap = Theme.WideGap,
                    Children = [Rule(Icon.Hourglass, _timeText = new())],
                },
                new Spacer(),
                _price = new PriceTag(),
                new Footer(
                    new Spacer(),
                    _saveButton = new Button(Icon.Check, T("Save")) { Clicked = HandleClickSave },
                    _enterButton = new Button(Icon.Enter, T("Enter")) { Kind = ButtonKind.Primary, Clicked = HandleClickEnter }),
            ],
        };

        // The caller assigns _timeText inside the argument, so the label in this row is the one
        // that HandleData writes to.
        static Row Rule(Icon icon, Label text) => new() { Gap = Theme.WideGap, Children = [new Badge(42) { Icon = icon, Edge = Theme.LineHigh }, text] };
    }
}
