/*
 * Builds the elements of the shop and declares its window and HUD button. Layout puts a header
 * above two columns, the sections at the left and the banner with the packages at the right, and
 * lays the search panel over them. While building, it keeps the elements that change later in
 * fields and connects clicks and input to the handlers of the class. Those send requests, and the
 * server's answers fill the same elements: a tab loads the sections of its group, and a section
 * loads its packages.
 */
using Talveria.Client.Items;
using Talveria.Client.ItemWindows;
using Talveria.Client.Quests;
using Talveria.Client.Ui;

namespace Talveria.Client.Commerce;

partial class UIInGameShop
{
    const float SIDE = 186;

    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(ShopTexts.Shop, static window => new UIInGameShop(window))
    {
        WindowId = WindowId.InGameShop, Size = WindowSize.Shop, Help = new(HelpTopic.SHOP), DisconnectEvent = NetworkManager.OnDisconnect,
        With = [new MenuTile(MenuEntry.Shop)],
    };

    [InGameplayScene(Dock.UpperButtons, HudOrder.Shop)]
    static HudButton Button() => new(MenuEntry.Shop)
    {
        // In the corner, because the icon's coins have the same colour as the mark.
        Children = [new UIQuestMark(QuestMarkType.InGameShop) { Place = Place.On(Corner.TopLeft, -6, -9) }],
    };

    [Gallery] static Locator Sample(GameDriver driver) => Visit(driver);
    [Gallery] static Locator Special(GameDriver driver) => Visit(driver).Click("_sections/2");
    [Gallery] static Locator Search(GameDriver driver) => Visit(driver).Type("_searchField", "pearl");

    /// <summary>
    /// Opens the shop with the test driver and lets half a second pass before returning. The rows
    /// that callers click, such as "_sections/2", do not exist until the server's answers have
    /// filled the lists.
    /// </summary>
    internal static Locator Visit(GameDriver driver)
    {
        var shop = driver.Command("talverians 2340").Command("shopping").Open(WindowId.InGameShop);
        driver.Step(0.5);
        return shop;
    }

    /// <summary>
    /// Chooses no section or page first, so the package must be on the page that opening the shop
    /// loads.
    /// </summary>
    internal static GameDriver Pick(GameDriver driver, uint package) => Visit(driver).Click($"_packages/{package}").Driver;

    /// <summary>
    /// These fields are null until Layout has built the tree, so no handler that uses them may run
    /// earlier.
    /// </summary>
    Tabs _groups = null!;
    BalanceCard _purse = null!;
    Button _topUpButton = null!, _pendingTalverianButton = null!, _searchButton = null!, _cancelSearchButton = null!;
    TextField _searchField = null!;
    /// <summary>
    /// The visibility of the two contents is also state: SendShownPage requests the pager's page
    /// while _commonContent is visible, and page 1 otherwise.
    /// </summary>
    Element _searchPanel = null!, _commonContent = null!, _specialContent = null!;
    Rows<ItemFilterModel> _searchRows = null!;
    Rows<UIInGameShopSection.Data> _sections = null!;
    ScrollView _packageView = null!;
    Rows<InGameShopPackageData> _packages = null!;
    Pager _pager = null!;
    Picture _specialBackground = null!;
    Rows<UIInGameShopSpecialSectionButton.Data> _specialButtons = null!;

    /// <summary>
    /// The right column contains both kinds of content, and both grow. ShowPage and ShowSpecialPage
    /// make one visible and hide the other, so that it gets all the height left under the banner.
    /// </summary>
    protected override Element Layout() => new Stack
    {
        Grow = 1,
        Children =
        [
            new Column
            {
                Gap = Theme.WideGap,
                Children =
                [
                    Header(),
                    new Row
                    {
                        Gap = Theme.WideGap,
                        Grow = 1,
                        AlignChildren = Align.Stretch,
                        Children =
                        [
                            Side(),
                            new Plate { Width = 1, Fill = Theme.LineHigh.Fade(.35f) },
                            new Column { Gap = Theme.WideGap, Grow = 1, Children = [new ShopBanner(window), CommonContent(), SpecialContent()] },
                        ],
                    },
                ],
            },
            SearchPanel(),
        ],
    };

    /// <summary>
    /// The stack around the tabs takes the free width, so the other buttons stay at the right even
    /// when HandleOpen hides the tabs of a shop with a single group. The top-up button sends 0
    /// because no particular amount is missing, unlike OfferTopUp, which passes the missing amount.
    /// </summary>
    Row Header() => new()
    {
        Gap = Theme.Gap,
        Height = 36,
        Children =
        [
            new Stack { Grow = 1, Children = [_groups = new Tabs()] },
            new ShopPromotion(window,
                (PacketCode.IN_GAME_SHOP_SHOW_TEXT_PROMO, T(2430, "+{0} % on top-ups")),
                (PacketCode.IN_GAME_SHOP_SHOW_POPUP_PROMO, T(2429, "Every top-up brings {0} % more for another {1}."))),
            _pendingTalverianButton = new Button(Icon.Warn)
            {
                Visible = false, Clicked = () => UIWindow.Open<UIPendingTalverians>(this), With = [new UIToolTip(UIPendingTalverians.Title)],
            },
            new Row
            {
                Padding = (Theme.Gap, 0),
                Children =
                [
                    _purse = new BalanceCard(),
                    _topUpButton = new Button(Icon.Plus)
                    {
                        Kind = ButtonKind.Normal, AttachedSide = Corner.Left, Clicked = static () => Channels.PurchaseClick.Invoke(0),
                        With = [new UIToolTip(T("Top up"))],
                    },
                ],
            },
            new UIShopInventoryButton(),
            new UiShopCartButton(),
        ],
    };

    Column Side() => new()
    {
        Width = SIDE,
        Gap = Theme.WideGap,
        Children =
        [
            _searchField = new TextField { Placeholder = T("Find an item"), Changed = HandleFilter, Submitted = SubmitSearch },
            new ScrollView
            {
                Grow = 1,
                Children = [_sections = new(static data => new UIInGameShopSection(data)) { Key = static data => data.Id, Chosen = HandleSectionSelect }],
            },
        ],
    };

    /// <summary>
    /// Lies in the outer stack, so opening it moves nothing. It is 324 wide and the side column
    /// 186, so it covers 138 beyond that column. A double click and the search button both call
    /// HandleClickSearch, which takes no item and uses _selectedFilterItemId, so a row must have
    /// reported its id through HandleSelectItemFilter before.
    /// </summary>
    Element SearchPanel() => _searchPanel = new Plate
    {
        Place = Place.At(0, 90), Width = 324, Padding = Theme.Gap, Fill = Theme.Ink, Border = Theme.LineHigh, Corner = Theme.Corner, Visible = false,
        Children =
        [
            new Column
            {
                Gap = Theme.Gap,
                Children =
                [
                    new ScrollView
                    {
                        MaxHeight = 360,
                        Children =
                        [
                            _searchRows = new(_ => new UIItemFilterV2Component(HandleSelectItemFilter) { DoubleClicked = HandleClickSearch })
                            {
                                // A search sends a single item id, so only one row may be on.
                                // HandleFilter turns on the first match.
                                With = [new ToggleGroup()],
                                Empty = new Label(T("The shop has nothing by this name.")) { Look = Look.Quiet, Height = 36, TextAlign = Align.Centre },
                            },
                        ],
                    },
                    new Footer(
                        _cancelSearchButton = new Button(Phrase.Cancel) { Clicked = ResetSearch },
                        _searchButton = new Button(Icon.Search, T("Search")) { Kind = ButtonKind.Primary, Clicked = HandleClickSearch }) { HasEqualWidths = true },
                ],
            },
        ],
    };

    Element CommonContent() => _commonContent = new Column
    {
        Gap = Theme.Gap,
        Grow = 1,
        Children =
        [
            _packageView = new ScrollView
            {
                Grow = 1,
                Children =
                [
                    _packages = new(data => new UIInGameShopPackage(data) { Clicked = () => HandlePackageSelect(data) })
                    {
                        // TileOf finds a tile by this key when an answer about its package
                        // arrives.
                        Columns = 4, Gap = Theme.Gap, Key = static data => data.Id,
                        Empty = new EmptyState(Icon.Stall, T("This shelf is empty")) { Height = 360 },
                    },
                ],
            },
            _pager = new Pager { PageRequested = SendPage },
        ],
    };

    /// <summary>
    /// The picture comes first, so that the buttons lie over it. They are attached to the bottom
    /// and scroll beyond a height of 420, which leaves the upper part of a taller picture free.
    /// </summary>
    Element SpecialContent() => _specialContent = new Stage
    {
        Grow = 1,
        Padding = 0,
        Children =
        [
            _specialBackground = new Picture { Place = Place.Fill(), KeepsAspectRatio = false, Corner = Theme.Corner },
            new ScrollView
            {
                Place = Place.Along(Corner.Bottom, Theme.WideGap),
                MaxHeight = 420,
                Children =
                [
                    _specialButtons = new(data => new UIInGameShopSpecialSectionButton(data) { Clicked = () => HandlePackageSelect(data.Package) })
                    {
                        // The data has no id of its own. The favourite and wish list handlers look
                        // up buttons by the package's id.
                        Columns = 4, Gap = Theme.Gap, Key = static data => data.Package.Id,
                    },
                ],
            },
        ],
    };
}

/// <summary>The tab of a group, named after its item.</summary>
public sealed class UIInGameShopGroup : Tab
{
    /// <summary>
    /// Reports only the tab that is turned on. Otherwise a change from group 1 to group 2 could
    /// also request group 1 again, as its tab turns off. HandleOpen turns on the first tab, and
    /// this callback then requests its sections.
    /// </summary>
    public UIInGameShopGroup(byte id, Item item, Action<byte> selected) : base(Item.GetNameSimple(item)) => Changed = isOn => { if (isOn) selected(id); };
}

/// <summary>The row of a section, with a lozenge in its colour if it has one.</summary>
public sealed class UIInGameShopSection : ListRow
{
    public sealed record Data(byte Id, string Name, string Color)
    {
        /// <summary>
        /// The caller reads the id first, because HandleSectionUpdate needs it even for a removed
        /// section, for which it reads no name or colour. The name must be read before the colour.
        /// </summary>
        public static Data Read(InPacket packet, byte id) => new(id, packet.GetString(), packet.GetString());
    }

    public UIInGameShopSection(Data data) : base(data.Name)
    {
        // The id as text matches the last part of a path such as "_sections/2".
        Name = $"{data.Id}";
        var icons = Add(new Row { Place = Place.On(Corner.Right), Children = [new UIQuestMark(QuestMarkType.InGameShopSection) { Id = data.Id }] });
        // A text that is not a colour adds no lozenge and raises no error.
        if (Color.TryParse(data.Color, out var color)) icons.Add(new Glyph(Icon.Lozenge, 12) { Color = color });
    }
}
