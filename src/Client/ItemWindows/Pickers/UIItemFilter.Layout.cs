/*
 * Builds the window for choosing item types: a searchable list on the left, the chosen items on
 * the right and a footer button that returns the choice. Layout calls Available and Chosen, which
 * assign the control fields while they build the tree, so the handlers can use those fields only
 * afterwards. A click on a left row goes to HandleSelectItemFilter, and the button of a right row
 * to HandleRemoveItemFilter. Two gallery samples open the window, one through its signal and one
 * from the auto attack window.
 */
using Talveria.Client.Hud;
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

partial class UIItemFilter
{
    const float LIST_WIDTH = 318;

    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Choose items"), static window => new UIItemFilter(window)) { Kind = WindowKind.Picker, Size = WindowSize.Wide };

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        const int BRIGHT_PEARL = 7181, BOLD_PEARL = 7182, POTION = 7169, ORE = 8704;

        Channels.ItemFilterDisplay.Invoke(new(
            AvailableItems: [.. LanguageManager.GetTexts(LanguageFile.ItemName)!.Keys],
            Items: [BRIGHT_PEARL, BOLD_PEARL, POTION, ORE], FinishEvent: new(), Count: 30));
        // If the clicked row is BRIGHT_PEARL, it is only selected, because that id is already
        // chosen: the count stays at 4 / 30 and _buttonSelect stays disabled.
        return driver.Locate<UIItemFilter>().Type("_inputField", Item.NameOf(BRIGHT_PEARL)).Click("_buttonFilter").Click("_scrollRect/UIItemFilterComponent");
    }

    [Gallery]
    static Locator ForTheHunt(GameDriver driver)
    {
        driver.Open<UIAutoAttack>().Tab(1).Click("_itemFilterButton");
        driver.Step(1);
        return driver.Locate();
    }

    TextField _inputField = null!;
    Button _buttonFilter = null!, _buttonSelect = null!, _buttonSave = null!;
    VirtualList<ItemFilterModel> _scrollRect = null!;
    EmptyState _nothingFound = null!;
    /// <summary>
    /// Holds the player's choice itself, not a copy of it. ReturnList reads the ids back from these
    /// rows, so whatever clears or refills them also changes what the caller receives.
    /// </summary>
    Rows<ItemFilterModel> _currentScrollRect = null!;
    Label _currentCountText = null!;

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Grow = 1,
        Children =
        [
            new Row
            {
                Gap = Theme.WideGap,
                Grow = 1,
                Children =
                [
                    Available(),
                    _buttonSelect = new Button(Icon.Right) { Kind = ButtonKind.Normal, Clicked = HandleClickSelect, With = [new UIToolTip(T("Add"))] },
                    Chosen(),
                ],
            },
            new Footer(_buttonSave = new Button(T("Choose")) { Kind = ButtonKind.Primary, MinWidth = 120, Clicked = HandleClickSave }),
        ],
    };

    /// <summary>
    /// Typing alone does not filter: submitting the field and clicking the button both run
    /// HandleClickFilter. RowHeight equals the height that UIItemFilterComponent gives itself, so
    /// change the two together.
    /// </summary>
    Column Available() => new()
    {
        Width = LIST_WIDTH,
        Gap = Theme.Gap,
        Align = Align.Stretch,
        Children =
        [
            new Row
            {
                Gap = Theme.Gap,
                Children =
                [
                    _inputField = new TextField { Placeholder = T("Name of an item"), Grow = 1, Submitted = HandleClickFilter },
                    _buttonFilter = new Button(Icon.Search) { Kind = ButtonKind.Normal, Clicked = HandleClickFilter, With = [new UIToolTip(T("Search"))] },
                ],
            },
            _nothingFound = new EmptyState(Icon.Search, T("No item has such a name")) { Visible = false },
            _scrollRect = new(_ => new UIItemFilterComponent(selected: HandleSelectItemFilter)) { RowHeight = 36, Grow = 1 },
        ],
    };

    /// <summary>
    /// The key is the item id because IndexOf and RemoveKey are called with ids. It also means that
    /// an id can be chosen only once, which IsNewSelected checks before a row is appended.
    /// </summary>
    Column Chosen() => new()
    {
        Grow = 1,
        Gap = Theme.WideGap,
        Align = Align.Stretch,
        Children =
        [
            new SectionHead(T(1892, "Chosen items"), _currentCountText = new Label { Look = Look.Value }),
            new Card(new ScrollView
            {
                Grow = 1,
                Children =
                [
                    _currentScrollRect = new(_ => new UIItemFilterComponent(removed: HandleRemoveItemFilter))
                    {
                        Key = static model => model.Id, Empty = new EmptyState(Icon.Filter, T("Nothing chosen yet"), T("Click an item on the left.")),
                    },
                ],
            }) { Grow = 1, Padding = 3 },
        ],
    };
}
