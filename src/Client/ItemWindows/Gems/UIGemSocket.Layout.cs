/*
 * Builds the gem cutter's window, and plays through it for the gallery. Layout puts the list of
 * sections beside four panels that start hidden, and SectionSelect later shows the one that fits
 * the chosen section. The bench methods store their controls in fields while the tree is built, so
 * nothing may redraw a section before Layout has run. The gallery methods open the real window
 * through a GameDriver and click controls by strings that match field and class names, so a
 * renamed field or class needs its string changed as well.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

partial class UIGemSocket
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow MakeWindow() => new(T("Gems"), static window => new UIGemSocket(window))
    {
        Size = WindowSize.Wide, Help = new(HelpTopic.CRAFTS, SOCKETS_HELP), DisconnectEvent = NetworkManager.OnDisconnect,
    };

    [Gallery] static Locator Sample(GameDriver driver) => Visit(driver, SectionType.Mix);
    [Gallery] static Locator Upgrade(GameDriver driver) => Choose(Visit(driver, SectionType.Upgrade), "_gemSlot/UIItemSlot", "UIGemSocketGem");
    [Gallery] static Locator NothingChosen(GameDriver driver) => Visit(driver, SectionType.Insert);

    /// <summary>
    /// Ends with the list of gems open beside a chosen piece. The insert button works only for an
    /// empty socket, so the third socket of the sample piece must be empty.
    /// </summary>
    [Gallery]
    static Locator Sockets(GameDriver driver)
    {
        var cutter = Visit(driver, SectionType.Insert).Click("_chooseButton");
        // Takes a piece with at least four sockets, and throws if the hero owns none.
        var boots = driver.Locate<UIOwnItemPicker>().Node.All<UIGemSocketEquipment>().First(static row => row.Slot.GetItem()!.GemSockets.Count > 3);
        boots.Click();
        // The section is filled only when the server has answered the choice, so time must pass
        // before a socket is clicked.
        driver.Step(0.5);
        cutter.Click("_insertGemPentagramSlot2").Click("_insertButton");
        return driver.Locate();
    }

    /// <summary>
    /// Continues from the piece that Sockets has chosen. The button for taking a gem out works only
    /// on a filled socket, so the first socket must hold a gem.
    /// </summary>
    [Gallery]
    static Locator Warning(GameDriver driver)
    {
        Sockets(driver);
        driver.Locate<UIGemSocket>().Click("_insertGemPentagramSlot0").Click("_destroyButton");
        return driver.Locate<UIGemSocketWarning>();
    }

    [Gallery]
    static Locator Disassembly(GameDriver driver)
    {
        var cutter = Choose(Visit(driver, SectionType.Disassemble), "UIGemSocketItem/UIItemSlot", "UIGemSocketEquipment");
        driver.Click(cutter.Node.All<UIGemSocketItem>().ElementAt(1).Node.GetBelow<UIItemSlot>()!);
        return driver.Locate();
    }

    /// <summary>
    /// Opens the window by talking to the cutter, then clicks the first section of the type.
    /// FindIndex gives -1 for a type that the server does not offer, so a sample can only visit an
    /// offered section.
    /// </summary>
    static Locator Visit(GameDriver driver, SectionType type)
    {
        const ushort PEARL_CUTTER = 308;

        driver.Command("hero").TalkTo(PEARL_CUTTER);
        var sections = UIWindow.Find<UIGemSocket>()!._sections;
        driver.Click(sections.RowAt(sections.Models.ToList().FindIndex(section => section.Type == type)));
        return driver.Locate<UIGemSocket>();
    }

    /// <summary>
    /// Clicks a place that opens the item picker, then a row in it. It returns the cutter's window
    /// instead of the picker, so that further clicks can follow.
    /// </summary>
    static Locator Choose(Locator cutter, string place, string row)
    {
        cutter.Click(place).Driver.Locate<UIOwnItemPicker>().Click(row);
        return cutter.Driver.Locate<UIGemSocket>();
    }

    SideList<Section> _sections = null!;
    RecipePanel _mix = null!;
    Column _upgrade = null!, _insert = null!, _disassembly = null!;

    /// <summary>
    /// Recipes share the type Mix and the one panel for it, so KeyOf combines the type with the
    /// recipe id to tell their rows apart.
    /// </summary>
    protected override Element Layout() => RecipePanel.ListWithDetails(
        RecipePanel.MakeScrollable(_sections = new(MakeRow) { Key = KeyOf, Chosen = SectionSelect }),
        _mix = new RecipePanel(T("Create"), HandleClickCreate) { Visible = false },
        _upgrade = UpgradeBench(),
        _insert = InsertBench(),
        _disassembly = DisassemblyBench());

    /// <summary>
    /// Disassemble takes the default arm, as would a section type added later without an icon of
    /// its own.
    /// </summary>
    static ListRow MakeRow(Section section) => new(section.Name)
    {
        Icon = section.Type switch
        {
            SectionType.Mix => Icon.Cauldron,
            SectionType.Upgrade => Icon.ArrowUp,
            SectionType.Insert => Icon.Gem,
            _ => Icon.Split,
        },
    };

    Stage _upgradeStage = null!;
    ChoiceSlot _gemSlot = null!;
    UIMixResultItem _nextSlot = null!;
    UIGemSocketUpgradeGem _upgradeCurrentGem = null!, _upgradeNextGem = null!;
    ItemRow _material = null!;
    Label _materialAmount = null!, _materialHint = null!;
    Button _upgradeButton = null!;

    Column UpgradeBench()
    {
        // When the slot loses its gem, ShowUpgrade with nulls clears the result and the material
        // and disables the button. The gem of the last request is kept, because HandleUpgrade
        // needs it to ask for the next grade.
        _gemSlot = new ChoiceSlot { Clicked = HandleClickGem, Emptied = () => ShowUpgrade(null, null) };
        return new()
        {
            Gap = Theme.Gap,
            Visible = false,
            Children =
            [
                _upgradeStage = new Stage(new Row
                {
                    AlignChildren = Align.Start,
                    Children =
                    [
                        _upgradeCurrentGem = new(_gemSlot),
                        new Stack { Height = 84, Children = [new Glyph(Icon.Right) { Color = Theme.Amber }] },
                        _upgradeNextGem = new(_nextSlot = new UIMixResultItem { Sign = Icon.Gem }),
                    ],
                })
                { Grow = 1 },
                new SectionHead(T("Materials")),
                new Column
                {
                    Height = 66,
                    Children =
                    [
                        _material = new ItemRow { Visible = false, Right = [_materialAmount = new Label { Look = Look.Large }] },
                        _materialHint = new Label(T("They appear once you have chosen.")) { Look = Look.Quiet },
                    ],
                },
                _upgradeButton = new Button(T("Raise")) { Kind = ButtonKind.Primary, Large = true, Interactable = false, Clicked = HandleClickUpgrade },
            ],
        };
    }

    Stage _insertStage = null!;
    UIItemSlot _insertSlot = null!;
    /// <summary>
    /// The same sockets as the rows of the list, by the same ids. The list leads: a click on a
    /// diamond selects its row, and GemSocketSlotSelect then marks the diamond.
    /// </summary>
    UIGemSocketSlot[] _insertGemPentagramSlot = null!;
    /// <summary>
    /// Sits in a plate that does not block the pointer, so the ring and the button of the stage
    /// stay clickable. ShowChanged runs it after a gem is set or removed.
    /// </summary>
    UIFlashImage _flash = null!;
    Column _insertDetails = null!;
    EmptyState _insertEmpty = null!;
    Label _insertName = null!, _insertKind = null!, _socketHint = null!;
    Rows<IndexedGemSocket> _insertGemListSlot = null!;
    Button _chooseButton = null!, _insertButton = null!, _destroyButton = null!;

    /// <summary>
    /// The empty state and the details share the room beside the stage, and BuildInsertItem shows
    /// exactly one of them. The footer buttons get their first state from GemSocketSlotSelect, once
    /// a section is selected.
    /// </summary>
    Column InsertBench() => new()
    {
        Gap = Theme.WideGap,
        Visible = false,
        Children =
        [
            new Row
            {
                Grow = 1,
                Gap = Theme.WideGap,
                AlignChildren = Align.Stretch,
                Children =
                [
                    _insertStage = new Stage(Ring(), new Spacer(Theme.WideGap), _chooseButton = new Button(T("Choose an item")) { Clicked = HandleClickEquipment })
                    {
                        Width = 228,
                        Padding = 3,
                        Children = [new Plate { Fill = Theme.Amber.Fade(.3f), BlocksPointer = false, With = [_flash = new UIFlashImage { Speed = 4 }] }],
                    },
                    _insertEmpty = new EmptyState(Icon.Gem, T("No item chosen")) { Grow = 1 },
                    _insertDetails = new Column
                    {
                        Grow = 1,
                        Gap = Theme.Gap,
                        Children =
                        [
                            _insertName = new Label { Look = Look.Name, Lines = 2, IsPlainText = true },
                            _insertKind = new Label { Look = Look.Quiet, Lines = 1 },
                            _insertGemListSlot = new(static _ => new GemSocketRow())
                            {
                                Gap = 3, Key = static socket => socket.Id, Chosen = GemSocketSlotSelect,
                            },
                            _socketHint = new Label(T("Click a socket to fill or empty it.")) { Look = Look.Quiet },
                        ],
                    },
                ],
            },
            new Footer(
                _destroyButton = new Button(T("Take the gem out")) { Clicked = HandleClickInsertDestroy },
                new Spacer(),
                _insertButton = new Button(s_insert) { Kind = ButtonKind.Primary, Clicked = HandleClickInsert }),
        ],
    };

    SocketRing Ring()
    {
        _insertSlot = new UIItemSlot { Sign = Icon.Plus, TakesEmptyClicks = true, OnLeftClick = HandleClickCentre };
        // The list of rows does not exist yet when the ring is built. The lambda reads its field
        // only at the click, when Layout has long finished. Empty clicks are needed because an
        // empty socket has to be selectable before it can be filled.
        _insertGemPentagramSlot =
        [
            .. Enumerable.Range(0, MAX_SOCKETS).Select(id => new UIGemSocketSlot(57)
            {
                Id = id, TakesEmptyClicks = true, OnLeftClick = _ => _insertGemListSlot.Select(id),
            }),
        ];
        return new(_insertSlot, _insertGemPentagramSlot, radius: 81);

        // Once a piece is chosen, the centre shows its details, and only the button below the ring
        // opens the picker to change it.
        void HandleClickCentre(UIItemSlot slot)
        {
            if (slot.IsAssigned) UIItemSlot.ShowInfo(slot);
            else HandleClickEquipment();
        }
    }

    Rows<GemDust> _disassembleDust = null!;
    /// <summary>
    /// The models are slot ids, not items. MakeDisassemblySlot turns each into a slot that passes
    /// its id on when clicked.
    /// </summary>
    Rows<int> _disassembleItem = null!;
    Button _disassembleButton = null!;

    Column DisassemblyBench() => new()
    {
        Gap = Theme.Gap,
        Visible = false,
        Children =
        [
            new Stage(
                new Label(T("You get")) { Look = Look.Name },
                new ScrollView
                {
                    MaxHeight = 156, Align = Align.Stretch, Children = [_disassembleDust = new(static _ => new UIGemSocketDust()) { Columns = 2 }],
                })
            { Height = 219 },
            new SectionHead(T("To be ground")),
            new ScrollView
            {
                Grow = 1,
                Children = [_disassembleItem = new(MakeDisassemblySlot) { Columns = 6, Gap = 3 }],
            },
            _disassembleButton = new Button(s_disassemble) { Kind = ButtonKind.Primary, Large = true, Clicked = HandleClickDisassemble },
        ],
    };

    /// <summary>
    /// The handler takes a byte, so ids have to stay within 0 to 255. Emptied covers a slot that
    /// loses its item without a click.
    /// </summary>
    UIGemSocketItem MakeDisassemblySlot(int id) => new(() => HandleClickDisassemblySlot((byte)id)) { Emptied = UpdateDisassembly };
}
