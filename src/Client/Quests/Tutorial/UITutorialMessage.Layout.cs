/*
 * Lays out the tutorial message: the text, a pager and a row of buttons. The pager holds the
 * current page, and its Changed callback is ShowPage, so the text follows the pager and not the
 * button that was clicked.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Quests;

partial class UITutorialMessage
{
    [Gallery] static Locator Sample(GameDriver driver) => driver.Command("tutorial").Locate<UITutorialMessage>();

    Label _contentText = null!;
    /// <summary>
    /// Next only raises Page by one, which keeps turning pages in one place, whether by this button
    /// or by the pager itself.
    /// </summary>
    Pager _pages = null!;
    Button _disableButton = null!, _closeButton = null!, _nextButton = null!;

    protected override Element Layout() => new Column
    {
        Gap = Theme.SectionGap,
        Width = 396,
        Children =
        [
            // The minimum height keeps the buttons in place when the page changes.
            new Column { MinHeight = 2 * Look.Text.Line, Children = [_contentText = new Label()] },
            _pages = new Pager { Changed = ShowPage },
            new Row
            {
                Gap = Theme.Gap,
                Children =
                [
                    _disableButton = new Button(T("No more hints")) { Kind = ButtonKind.Flat, Clicked = SwitchOff },
                    new Spacer(),
                    _closeButton = new Button(Phrase.OK) { Clicked = window.Hide },
                    _nextButton = new Button(T("Next")) { Kind = ButtonKind.Primary, Clicked = () => _pages.Page++ },
                ],
            },
        ],
    };
}
