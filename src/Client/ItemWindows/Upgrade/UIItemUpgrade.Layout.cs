/*
 * Builds the controls of the upgrade window and switches between its pages. Layout puts the tabs
 * beside two pages that share one place: the bench, with the item before and after, the options
 * and the button, and the socket page, with the list of sockets or ranks. The control fields are
 * assigned while the tree is built, and the rest of the class reads and fills them. ShowPage picks
 * the page and the option row from the tab and the selected socket, so it has to run after either
 * changes; ShowOffer does that.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;
using static Talveria.Client.ItemWindows.UIItemUpgradeTab;

namespace Talveria.Client.ItemWindows;

partial class UIItemUpgrade
{
    /// <summary>
    /// Stars on one line. ShowStars spreads the count over the three lines: 20 stars give 15, 5 and
    /// 0, and the line with 0 is hidden.
    /// </summary>
    const int STARS_ACROSS = 15;

    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(s_upgrade, static window => new UIItemUpgrade(window))
    {
        Size = WindowSize.Wide, Help = new(HelpTopic.CRAFTS), DisconnectEvent = NetworkManager.OnDisconnect,
    };

    [Gallery]
    static Locator Level(GameDriver driver) =>
        Sample(driver, LEVEL, static item => item.Level == 11).Click("_slotNext").Click("_luckToggle/_talismanToggle");

    [Gallery] static Locator Harmony(GameDriver driver) => Sample(driver, HARMONY_BONUS, static item => item.HarmonyBonus > 0);
    [Gallery] static Locator Sockets(GameDriver driver) => Sample(driver, SEED, static item => item.SocketOptions.Count > 1);
    [Gallery] static Locator Errtel(GameDriver driver) => Sample(driver, ERRTEL, static item => item.ErrtelOptions.Count > 1);

    /// <summary>
    /// Rows are named by index, so "socket2" is the third socket. It has to be empty, because a
    /// click on a filled one asks for the requirements at once and opens no picker.
    /// </summary>
    [Gallery]
    static Locator Spheres(GameDriver driver)
    {
        Sockets(driver).Click("socket2");
        return driver.Locate<UIOwnItemPicker>();
    }

    /// <summary>
    /// Choosing a sphere closes the picker and leads back to the upgrade window, now with the bench
    /// in place of the socket list.
    /// </summary>
    [Gallery]
    static Locator Sphere(GameDriver driver)
    {
        Spheres(driver).Click("UISeedSphereItem");
        return driver.Locate<UIItemUpgrade>();
    }

    /// <summary>
    /// Opens the window through the same channel as the game, with the first inventory item that
    /// passes the test. First throws if none does. The tab is found by its name, which MakeTab
    /// takes from the enum value.
    /// </summary>
    static Locator Sample(GameDriver driver, UIItemUpgradeTab tab, Func<Item, bool> isShown)
    {
        driver.Command("hero");
        Channels.ItemUpgrade.Invoke(StorageManager.HeldIn(StorageType.Inventory).First(held => isShown(held.Item!)));
        driver.Step(0.5);
        return driver.Locate<UIItemUpgrade>().Click($"{tab}");
    }

    SideList<UpgradeKind> _tabs = null!;
    RecipePanel _bench = null!;
    UIItemSlot _slotCurrent = null!, _slotNext = null!, _socketItem = null!;
    Label _starsText = null!, _socketText = null!, _socketItemName = null!;
    ItemDetails _description = null!;
    Spinner _informationSpinner = null!;
    Pips[] _starLines = null!;
    Column _socketWindow = null!;
    Row _levelWindow = null!, _harmonyWindow = null!, _harmonyBonusWindow = null!, _socketInformation = null!;
    TalismanToggle _luckToggle = null!, _assemblyToggle = null!;
    CheckBox _harmonyRemoveToggle = null!, _harmonyBonusHighToggle = null!, _harmonyBonusLowToggle = null!;
    SectionHead _socketsHead = null!;
    Rows<(int Index, SocketOptionData? Socket)> _sockets = null!;
    Rows<ErrtelRank> _errtelSockets = null!;

    /// <summary>
    /// The fields above are null until this has run. The bench asks IsReady whether its button may
    /// be used, and a chosen tab goes to HandleValueChanged.
    /// </summary>
    protected override Element Layout() => RecipePanel.ListWithDetails(
        RecipePanel.MakeScrollable(_tabs = new(MakeTab) { Key = static kind => kind.Tab, Chosen = HandleValueChanged }),
        _bench = new RecipePanel(s_upgrade, HandleClickUpgrade) { Subject = BeforeAndAfter(), Extras = Choices(), IsReady = IsReady },
        _socketWindow = SocketPage());

    /// <summary>
    /// Both lists lie in one column without a switch between them: ShowSockets fills the list of
    /// the current tab and empties the other. The page stays hidden until ShowPage decides.
    /// </summary>
    Column SocketPage() => new()
    {
        Gap = Theme.Gap,
        Visible = false,
        Children =
        [
            new Stage(_socketItem = new UIItemSlot(84), _socketItemName = new Label { Look = Look.Name, Lines = 1, ShrinksToFit = true }) { Height = 210 },
            _socketsHead = new SectionHead(default),
            new Column
            {
                Children =
                [
                    _sockets = new(row => new UIItemUpgradeSocket(row.Index, row.Socket, HandleSelectSocket)) { Gap = 3 },
                    _errtelSockets = new(rank => new UIPentagramErrtelUpgrade(rank, HandleSelectErrtelSocket)) { Gap = 3 },
                ],
            },
        ],
    };

    /// <summary>
    /// The name of the row must stay the enum value, because the samples click the tab by it. The
    /// caption may differ, as it does for HARMONY_BONUS with ClassicHarmony.
    /// </summary>
    static ListRow MakeTab(UpgradeKind kind)
    {
        var isHarmonyLevel = kind.Tab == HARMONY_BONUS && ItemDefine.ClassicHarmony;
        return new(isHarmonyLevel ? T(2740, "Harmony level") : kind.Name) { Icon = kind.Icon, Name = $"{kind.Tab}" };
    }

    /// <summary>
    /// A click on either slot describes the item in it, so the player can compare both states. The
    /// spinner lies over the next slot, whose content depends on the awaited requirements.
    /// </summary>
    Row BeforeAndAfter() => new()
    {
        Height = 195,
        Gap = Theme.WideGap,
        Align = Align.Stretch,
        AlignChildren = Align.Stretch,
        Children =
        [
            new Column
            {
                Width = 222,
                Gap = Theme.WideGap,
                Spread = Spread.Centre,
                AlignChildren = Align.Centre,
                Children =
                [
                    RecipePanel.BeforeAndAfter(_slotCurrent = new UIItemSlot(84) { IsResult = true, OnLeftClick = HandleClick }, new Stack
                    {
                        Children =
                        [
                            _slotNext = new UIItemSlot(84) { IsResult = true, OnLeftClick = HandleClick },
                            _informationSpinner = new Spinner { Place = Place.On(Corner.Centre), Visible = false },
                        ],
                    }),
                    new Column { Gap = 3, AlignChildren = Align.Centre, Children = _starLines = [new Pips(), new Pips(), new Pips()] },
                    _starsText = new Label { Look = Look.Quiet, Lines = 1 },
                ],
            },
            _description = new ItemDetails(default),
        ],
    };

    /// <summary>The options of an upgrade, above its price and chance. Each tab shows its own row.</summary>
    Element[] Choices() =>
    [
        _levelWindow = new Row
        {
            Gap = Theme.WideGap,
            Children =
            [
                _luckToggle = new TalismanToggle(RecipePanel.LUCK_TALISMAN, T("Talisman of Luck"), ShowOffer),
                _assemblyToggle = new TalismanToggle(ASSEMBLY_TALISMAN, T("Talisman of Assembly"), ShowOffer),
            ],
        },
        _harmonyWindow = new Row
        {
            Padding = (Theme.Gap, 3),
            Children = [_harmonyRemoveToggle = new CheckBox(T("Remove harmony")) { Changed = _ => RequestRequirements() }],
        },
        _harmonyBonusWindow = new Row
        {
            Padding = (Theme.Gap, 3),
            Gap = Theme.Margin,
            With = [new ToggleGroup()],
            Children = [_harmonyBonusHighToggle = BonusLine(T("High refinement")), _harmonyBonusLowToggle = BonusLine(T("Low refinement"))],
        },
        _socketInformation = new Row
        {
            Gap = Theme.WideGap,
            Children = [_socketText = new Label { Lines = 2, Grow = 1 }, new Button(Icon.Left, Phrase.Back) { Clicked = HandleClickSocketBack }],
        },
    ];

    /// <summary>
    /// Asks for new requirements only when a box is turned on. Switching from high to low thus
    /// sends one request for the new choice and none for the box turned off.
    /// </summary>
    CheckBox BonusLine(Caption name) => new(name) { Changed = isOn => { if (isOn) RequestRequirements(); } };

    void ShowPage()
    {
        // The seed tab has two steps: the socket list until a socket is selected, then the bench.
        // The errtel tab stays on its list, because its upgrades are confirmed in a pop-up.
        _socketWindow.Visible = Tab == ERRTEL || Tab == SEED && _selectedSocket is null;
        _bench.Visible = !_socketWindow.Visible;
        _levelWindow.Visible = Tab == LEVEL;
        // This row is part of the bench, so it appears only once a socket is selected, although
        // the condition names just the tab.
        _socketInformation.Visible = Tab == SEED;
        _harmonyWindow.Visible = Tab == HARMONY;
        _harmonyBonusWindow.Visible = Tab == HARMONY_BONUS;
    }
}
