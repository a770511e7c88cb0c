/*
 * Builds the window's four tabs and the controls that the rest of the class works on, and connects
 * their events to its handlers. Layout calls the builders for the filters, the sale form and the
 * two lists, which assign the control fields, and then puts the tab heads and the pages into one
 * column. The order of several arrays carries meaning: sort orders, options and durations are
 * exchanged with the server by index. The gallery methods drive the finished window through a
 * GameDriver to show typical states.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Commerce;

partial class UIAuctionHouse
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(Title, static window => new UIAuctionHouse(window))
    {
        WindowId = WindowId.AuctionHouse, Size = WindowSize.NarrowAndHalf, DisconnectEvent = NetworkManager.OnDisconnect,
        With = [new MenuTile(MenuEntry.Auctions)],
    };

    /// <summary>
    /// Ticks the first option, picks two entries in the picker that the equipment filter opens, and
    /// narrows the first range to 7 to 13.
    /// </summary>
    [Gallery]
    static Locator Search(GameDriver driver)
    {
        var house = driver.Open<UIAuctionHouse>().Click("_options0").Click("_equipmentFilter");
        driver.Locate<FilterPicker>().Click("1").Click("3");
        house.Find<UISliderRange>("_ranges0").SetValues(7, 13);
        return driver.Locate();
    }

    /// <summary>
    /// Searches, asks the pager for page 5 and clicks the second row, index 1. The row is looked up
    /// after the page request, so that it belongs to the rows shown by then.
    /// </summary>
    [Gallery]
    static Locator Results(GameDriver driver)
    {
        driver.Open<UIAuctionHouse>().Click("_searchButton").Find<Pager>("_searchList/_page").PageRequested!(5);
        driver.Click(driver.Locate<UIAuctionHouse>().Node.All<UIAuctionHouseItem>()[1]);
        return driver.Locate();
    }

    /// <summary>
    /// Tabs count from 0 here, so 2 is the tab with the player's own offers and 3 is the sale.
    /// </summary>
    [Gallery] static Locator OwnOffers(GameDriver driver) => driver.Command("auction offer").Open<UIAuctionHouse>().Tab(2);

    /// <summary>
    /// The currency has to be selected before the price is typed, because the price field is
    /// disabled without one.
    /// </summary>
    [Gallery]
    static Locator Sale(GameDriver driver)
    {
        var house = driver.Open<UIAuctionHouse>().Tab(3).Click("_inventorySlots1");
        house.Find<DropDown>("_currencyField").Selected = 0;
        return house.Type("_priceInput", "45000");
    }

    /// <summary>
    /// WriteFilters sends the index of the chosen order, and FIRST_SORT points into this array.
    /// Inserting or moving an entry changes what the server is asked for.
    /// </summary>
    static readonly Caption[] s_orders =
    [
        T(2891, "Ending soonest"), T(2892, "Ending latest"), T(2893, "Lowest price first"),
        T(2894, "Highest price first"), T(2895, "Lowest level first"), T(2896, "Highest level first"),
    ];

    /// <summary>
    /// Layout and its builders assign all the controls below. They are null before that, so nothing
    /// may use them earlier.
    /// </summary>
    Tab _searchTab = null!, _searchListTab = null!, _sellListTab = null!, _inventoryTab = null!;
    ListingPage<AuctionListing> _searchList = null!, _sellList = null!;

    FilterTile _itemFilter = null!, _currencyFilter = null!, _equipmentFilter = null!, _elementFilter = null!, _qualityFilter = null!;
    UISliderRange[] _ranges = null!;
    /// <summary>
    /// The index of a box is its AuctionHouseSearchFlag.
    /// </summary>
    CheckBox[] _options = null!;
    DropDown _sortField = null!;
    Button _clearButton = null!, _searchButton = null!;

    /// <summary>
    /// The slots of one page of the bag, filled anew by ShowItems. The single _inventorySlot below
    /// shows the chosen item on the stage.
    /// </summary>
    UIItemSlot[] _inventorySlots = null!;
    Grid _inventoryList = null!;
    Pager _inventoryPage = null!;
    Stage _stage = null!;
    UIItemSlot _inventorySlot = null!;
    Label _nameText = null!, _nothingToSell = null!;
    Column _sellBlock = null!;
    UISelectFieldItem _currencyField = null!;
    TextField _priceInput = null!;
    Row _durationBlock = null!;
    Glyph _durationHint = null!;
    Label[] _durationTexts = null!;
    /// <summary>
    /// The index of the ticked tile is the duration that the server receives.
    /// </summary>
    Tile[] _durations = null!;
    StatRow _feeText = null!, _proceedsLine = null!;
    UICurrency _proceeds = null!;
    Button _sellButton = null!;

    protected override Element Layout()
    {
        var filters = Filters();
        var sale = SaleForm();
        // Both lists share one builder. The last argument is called with the page that is wanted,
        // so turning a page sends a request.
        _searchList = Listings(T("Seller"), new(Icon.Search, T(316, "Nothing was found."), T("Try fewer filters.")), SendSearchListPage);
        _sellList = Listings(T("State"), new(Icon.Gavel, T(1847, "You have nothing on sale.")), SendSellListPage);
        var tabs = new Tabs
        {
            HasEqualWidths = true,
            Changed = _ => HandleTabChange(),
            Children =
            [
                _searchTab = new Tab(T("Search")) { Value = true, Page = filters },
                _searchListTab = new Tab(T("Results")) { Page = _searchList },
                _sellListTab = new Tab(T("My offers")) { Page = _sellList },
                _inventoryTab = new Tab(T("Sell")) { Page = sale },
            ],
        };
        // Each page is named by its tab and is also a child here, which gives it its place below
        // the tab heads.
        return new Column { Gap = Theme.WideGap, Children = [tabs, filters, _searchList, _sellList, sale] };
    }

    /// <summary>
    /// Builds a list with its heading. The caller provides what differs: the second column's
    /// heading, the text for an empty list and the request for a page.
    /// </summary>
    static ListingPage<AuctionListing> Listings(Caption owner, EmptyState empty, Action<int> wanted)
    {
        // Declared before it is created, because the Chosen handler refers to the variable itself.
        // The handler reads it only when a row is chosen, and by then it is assigned.
        Rows<AuctionListing> rows = null!;
        rows = new(static listing => new UIAuctionHouseItem(listing))
        {
            IsStriped = true, Key = static listing => listing.Id, Chosen = listing => ShowCard(rows, listing),
        };
        // The widths are constants of the row class, so that the headings stay in line with the
        // cells.
        var head = new TableHead(new(T("Item")), new(owner, UIAuctionHouseItem.OWNER_WIDTH), new(T("Price"), UIAuctionHouseItem.PRICE_WIDTH, IsNumber: true));
        head.Padding = (Theme.WideGap, 0);
        return new(rows, empty, wanted, head);
    }

    Column Filters()
    {
        // The ranges stay hidden until ReadFilters shows those that the server has enabled. Their
        // order here is their order in both packets.
        _ranges = [.. ((Caption[])[T("Level"), T("Option"), T("Sockets")]).Select(static text => new UISliderRange(text) { Visible = false })];
        // The position of each box must match its AuctionHouseSearchFlag: the first one is sent
        // and read as flag 0. A new box in the middle would shift the meaning of those after it.
        _options = [new(T("Luck")), new(T("Excellent")), new(T("Ancient")), new(T("Harmony")), new(T("Against players")), new(T("For my class"))];
        return new()
        {
            Grow = 1,
            Gap = Theme.Gap,
            Children =
            [
                new Row
                {
                    Gap = Theme.Gap,
                    Padding = (0, 0, 0, Theme.Gap),
                    Children =
                    [
                        _itemFilter = new FilterTile(Icon.Search, T("Items"), T(1892, "Chosen items")) { Clicked = HandleClickItemFilter },
                        _currencyFilter = new FilterTile(Icon.Coins, T("Currency"), T(2552, "Currencies")) { PictureOf = CurrencyPicture },
                        _equipmentFilter = new FilterTile(Icon.Armour, T("Kind"), T(1852, "Kinds of items")),
                        _elementFilter = new FilterTile(Icon.Flame, T("Element"), T(1855, "Elements")) { PictureOf = ElementPicture },
                        _qualityFilter = new FilterTile(Icon.Sparkles, T("Quality"), T(2951, "Qualities")) { Visible = false },
                    ],
                },
                .. _ranges,
                new Spacer(3),
                new SectionHead(T("Must have")),
                new Grid { Columns = 3, Gap = Theme.Gap, Children = _options },
                new Spacer(),
                new Footer(
                    _clearButton = new Button(T("Clear")) { Clicked = HandleClickClear },
                    new Spacer(),
                    _sortField = new DropDown { Width = 198, Options = s_orders, Changed = _ => HandleClickSearch() },
                    _searchButton = new Button(Icon.Search, T("Search")) { Kind = ButtonKind.Primary, Clicked = HandleClickSearch }),
            ],
        };
    }

    Column SaleForm()
    {
        // The slots are created once and reused for every page. A left click chooses the item for
        // sale, and a right click opens its card without a listing.
        _inventorySlots = [.. Enumerable.Range(0, INVENTORY_SLOT_AMOUNT).Select(_ => new UIItemSlot
        {
            OnLeftClick = slot => Choose(slot.GetStorageItem()), OnRightClick = static slot => ItemCard?.HandleOpen(slot, null),
        })];
        var bag = new Column
        {
            Width = 258,
            Gap = Theme.Gap,
            Children =
            [
                _inventoryList = new Grid { Columns = 4, Gap = Theme.Gap, Cell = (60, 60), Children = _inventorySlots },
                _inventoryPage = new Pager { Changed = _ => ShowSale() },
                _nothingToSell = new Label(T("Nothing in your bag can be sold here.")) { Look = Look.Quiet, TextAlign = Align.Centre },
            ],
        };
        // A right click on the stage deselects the item, since Choose(null) empties the form.
        _inventorySlot = new UIItemSlot { Sign = Icon.Tag, OnRightClick = _ => Choose(null) };
        _stage = new Stage(_inventorySlot, _nameText = new Label { TextAlign = Align.Centre, Lines = 3 }) { Height = 162, Padding = Theme.Gap };
        return new()
        {
            Grow = 1,
            Children =
            [
                new Row
                {
                    Grow = 1, Gap = Theme.Margin, AlignChildren = Align.Start,
                    Children = [bag, new Column { Grow = 1, Gap = Theme.Gap, Children = [_stage, _sellBlock = SaleTerms()] }],
                },
                new Footer(
                    _proceedsLine = new StatRow(T("You receive"), _proceeds = new UICurrency()) { Title = { Grow = 0 } },
                    new Spacer(),
                    _sellButton = new Button(Icon.Gavel, SellText) { Kind = ButtonKind.Primary, Clicked = HandleClickSell }),
            ],
        };
    }

    /// <summary>
    /// Builds the currency, price, duration and fee controls. A change of the price text only
    /// refreshes the button, while the end of editing also rewrites the text as a plain number.
    /// </summary>
    Column SaleTerms()
    {
        // The labels stay empty here, because ShowChosen writes the durations whenever it runs.
        _durationTexts = [.. SaleDurations.Select(static _ => new Label { Look = Look.Value, Lines = 1, Place = Place.On(Corner.Centre) })];
        // One tile per label in the same order, so a tile's index is also an index in
        // SaleDurations.
        _durations = [.. _durationTexts.Select(static text => new Tile { Size = (60, 36), Grow = 1, Padding = 0, Children = [text] })];
        // One day.
        _durations[1].Value = true;
        // AllowDurations shows this hint while the durations are disabled.
        _durationHint = new Glyph(Icon.Info, 15) { Visible = false, TakesPointer = true, With = [new UIToolTip(T("The time cannot be chosen here."))] };
        return new()
        {
            Gap = Theme.Gap,
            Children =
            [
                new Label(T("Price")) { Look = Look.Quiet },
                _currencyField = new UISelectFieldItem { Placeholder = T("Choose a currency"), Changed = _ => UpdateSellButtonState() },
                _priceInput = new TextField
                {
                    Accepts = char.IsAsciiDigit, IsAmount = true, Limit = NumberInput.MaxDigits, DefaultText = "0", Look = Look.Value,
                    Changed = _ => UpdateSellButtonState(), EditEnded = HandleBuyInputChange,
                },
                new Row { Gap = Theme.Gap, Children = [new Label(T("Offered for")) { Look = Look.Quiet }, _durationHint] },
                _durationBlock = new Row { Gap = Theme.Gap, With = [new ToggleGroup()], Children = _durations },
                _feeText = new StatRow(default, default(Caption)),
            ],
        };
    }
}
