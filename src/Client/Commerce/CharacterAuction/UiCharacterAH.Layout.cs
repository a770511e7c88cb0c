/*
 * Builds the window of the character sale: three tabs, the search filters, the result list and the
 * sale form. Layout calls Filters and SaleForm and stores the elements in fields, which the rest
 * of the class fills, enables and reads. OnCreate already resets the filters, so the elements must
 * exist by then. Callbacks read the fields only when they run, so they may name elements that are
 * created later. The server's terms, such as the price limits and the highest level, are applied
 * afterwards by HandleOpen.
 */
using Talveria.Client.Startup;
using Talveria.Client.Ui;

namespace Talveria.Client.Commerce;

partial class UiCharacterAH
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(Title, static window => new UiCharacterAH(window))
    {
        Size = WindowSize.NarrowAndHalf, DisconnectEvent = NetworkManager.OnDisconnect,
        With = [new MenuTile(MenuEntry.CharacterSale), new FeatureElement(FeatureId.CharacterAuctionHouse)],
    };

    [Gallery] static Locator Search(GameDriver driver) => driver.Open<UiCharacterAH>();
    [Gallery] static Locator Sale(GameDriver driver) => driver.Command("hero").Open<UiCharacterAH>().Tab(2);

    /// <summary>
    /// These two lists and the icons are indexed by the number of a FilterTypes value, so their
    /// order must match that enum. Price is 3 and gives "Price", "By price" and Icon.Tag.
    /// </summary>
    static readonly IndexedTexts s_orders = new(2296, "Time left", "Level", "Class", "Price", "Wealth");
    static readonly IndexedTexts s_orderedBy = new(2301, "By time left", "By level", "By class", "By price", "By wealth");
    static readonly Icon[] s_orderIcons = [Icon.Hourglass, Icon.ArrowUp, Icon.Person, Icon.Tag, Icon.Coins];

    Tab _searchTab = null!, _resultsTab = null!, _sellTab = null!;
    ListingPage<CharacterData> _searchList = null!;
    Button _sortButton = null!, _clearButton = null!, _searchButton = null!, _sellButton = null!;
    TextField _nameInput = null!, _sellTextInput = null!;
    NumberInput _minLevelInput = null!, _maxLevelInput = null!, _priceInput = null!;
    FilterTile _classFilter = null!;
    Portrait _ownPortrait = null!;
    Label _ownName = null!, _ownClass = null!;
    Picture _priceSign = null!;
    Remark _feeText = null!, _releaseText = null!;
    CheckBox _sellConfirmToggle = null!;

    protected override Element Layout()
    {
        // The filters and the sale form are built first, because each is used twice: as the page
        // of its tab and as a child of the column below the tabs.
        var filters = Filters();
        var sale = SaleForm();
        // Rows are keyed by the listing's ID, with which HandleUpdate also removes a listing.
        // Choosing a row opens the info window and hands it the listing, unless no window is
        // returned.
        var rows = new Rows<CharacterData>(static listed => new UICharacterAuctionHouseItem(listed))
        {
            IsStriped = true, Key = static listed => listed.Id, Chosen = listed => UIWindow.Open<UiCharacterAHInfo>(this)?.OnShowCharacterInfo(listed),
        };
        // The list asks for a page through SendSearchListPage, and the answer comes back to it in
        // HandleSearchList.
        _searchList = new(rows, new(Icon.People, T(2272, "No such character is on sale."), T("Try fewer filters.")), SendSearchListPage);
        var tabs = new Tabs
        {
            Grow = 1,
            Changed = _ => HandleTabChange(),
            Children =
            [
                _searchTab = new Tab(T("Search")) { Value = true, Page = filters },
                _resultsTab = new Tab(T("Results")) { Page = _searchList },
                _sellTab = new Tab(T("Sell")) { Page = sale },
            ],
        };
        // Starts disabled because the search tab is the first one shown. HandleTabChange enables
        // it only for the results. The first caption is the one for the time left, the key that
        // every new search starts with.
        _sortButton = new Button(Icon.SortUp, s_orderedBy[0]) { Width = 162, Enabled = false, Clicked = OnClickSelectField };
        return new Column { Gap = Theme.WideGap, Children = [new Row { Gap = Theme.WideGap, Children = [tabs, _sortButton] }, filters, _searchList, sale] };
    }

    /// <summary>
    /// The level ranges are set by ResetLevels and the classes by FillClasses, so that both can be
    /// renewed when the server has answered.
    /// </summary>
    Column Filters()
    {
        // Once editing ends, the lower level is held at or below the upper one: with an upper
        // level of 400, an entry of 500 becomes 400.
        _minLevelInput = new() { EditEnded = level => _minLevelInput.SetSilently(Math.Min(level, _maxLevelInput.Value)) };
        // The opposite case: with a lower level of 300, an entry of 200 becomes 300.
        _maxLevelInput = new() { EditEnded = level => _maxLevelInput.SetSilently(Math.Max(level, _minLevelInput.Value)) };
        return new()
        {
            Grow = 1,
            Gap = Theme.WideGap,
            Children =
            [
                new Poster(new("characters", Mood.Dusk, Skyline.Masts))
                {
                    Height = 162, Title = T("Seasoned hands"), Line = T("With all their skills and gear."),
                },
                _nameInput = new TextField(T("Name"))
                {
                    // By design, the search text can be three times as long as a name.
                    Limit = 3 * GameDefines.NameLenghtMax,
                    Placeholder = T("Any part of it"), Changed = _ => _nameInput.Clean(NameGenerator.ValidateName), Submitted = () => _searchButton.Click(),
                },
                new SectionHead(T("Class and level")),
                new Row
                {
                    Gap = Theme.SectionGap,
                    Children =
                    [
                        // The text ID of a class name is also the class ID.
                        _classFilter = new FilterTile(Icon.People, T("Classes"), T("Classes"))
                        {
                            Width = 126, Grow = 0, PictureOf = static choice => Portrait.OfClass(choice.TextId),
                        },
                        new Column
                        {
                            Grow = 1, Gap = Theme.WideGap,
                            Children = [new StatRow(T("From level"), _minLevelInput), new StatRow(T("Up to level"), _maxLevelInput)],
                        },
                    ],
                },
                new Spacer(),
                new Footer(
                    _clearButton = new Button(T("Clear")) { Clicked = OnClickClear },
                    new Spacer(),
                    _searchButton = new Button(Icon.Search, T("Search")) { Kind = ButtonKind.Primary, Clicked = OnClickSearch }),
            ],
        };
    }

    /// <summary>
    /// Portrait, name and class are empty until ShowOwn fills them, and ReadTerms supplies the
    /// price range, the currency's picture and the release text. The sell button needs both a valid
    /// price and a ticked check box. Each change of the price or its validity runs
    /// HandlePriceChange, which clears the tick, so the player has to confirm after settling the
    /// price.
    /// </summary>
    Column SaleForm() => new()
    {
        Grow = 1,
        Gap = Theme.WideGap,
        Children =
        [
            new Stage(
                _ownPortrait = new Portrait(size: 48),
                _ownName = new Label { Look = Look.Name, IsPlainText = true },
                _ownClass = new Label { Look = Look.Quiet })
            {
                Height = 162, HasRays = true, Glow = Theme.Option,
            },
            _sellTextInput = new TextField(T("Offered by"))
            {
                Limit = LONGEST_SELL_TEXT, Placeholder = T("The name that buyers see"), Changed = _ => _sellTextInput.Clean(NameGenerator.ValidateTextLength),
            },
            new StatRow(T("Price"), _priceSign = new Picture { Size = (24, 24) }, _priceInput = new NumberInput
            {
                FieldWidth = 198, Changed = _ => HandlePriceChange(), ValidityChanged = _ => HandlePriceChange(),
            }),
            _feeText = new Remark(Icon.Percent) { Text = { Grow = 1 } },
            _releaseText = new Remark(Icon.Hourglass) { Text = { Grow = 1 } },
            new Spacer(),
            new Footer(
                _sellConfirmToggle = new CheckBox(T("I want to part with this character")) { Changed = _ => UpdateSellButtonState() },
                new Spacer(),
                _sellButton = new Button(Icon.Gavel, UIAuctionHouse.SellText) { Kind = ButtonKind.Primary, Clicked = HandleClickSell }),
        ],
    };
}
