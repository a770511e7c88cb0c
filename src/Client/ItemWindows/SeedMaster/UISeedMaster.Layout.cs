using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

partial class UISeedMaster
{
    static readonly Caption s_howTo = T("One sphere grows when another is given up for it.");

    [Stands(Dock.Windows)]
    static UIWindow MakeWindow() => new(T("Seed master"), static window => new UISeedMaster(window))
    {
        Size = WindowSize.Wide, Help = new(HelpTopic.CRAFTS, SOCKETS_HELP), DisconnectEvent = NetworkManager.OnDisconnect,
    };

    [Gallery]
    static Sight Sample(Visitor visitor)
    {
        const ushort SEED_MASTER = 341;

        visitor.Command("hero").Command("materials").TalkTo(SEED_MASTER);
        return visitor.Look<UISeedMaster>();
    }

    [Gallery]
    static Sight Upgrade(Visitor visitor)
    {
        var master = Sample(visitor);
        visitor.Click(master.Node.All<ListRow>().Last());
        master.Click("_slotCurrent/UIItemSlot");
        visitor.Look<UIOwnItemPicker>().Click("UISeedSphereItem");
        visitor.Look<UISeedMaster>().Click("_slotSacrifice/UIItemSlot");
        return visitor.Look();
    }

    SideList<Section> _sections = null!;
    RecipePanel _create = null!, _upgrade = null!;
    ChoiceSlot _slotCurrent = null!, _slotSacrifice = null!;
    UIMixResultItem _slotNext = null!;
    Label _gainText = null!;

    protected override Element Layout() => RecipePanel.Beside(
        _sections = new(MakeRow) { Chosen = HandleUpdateTab },
        _create = new RecipePanel(T("Create"), HandleClickCreate),
        _upgrade = new RecipePanel(T("Raise"), HandleClickButtonUpgrade)
        {
            Visible = false, Subject = UpgradeStage(), IsReady = () => _slotSacrifice.Held is not null, CapsRate = false,
        });

    static ListRow MakeRow(Section section) =>
        section == Section.Create ? new(T("Make spheres")) { Icon = Icon.Leaf } : new(T("Raise a sphere")) { Icon = Icon.ArrowUp };

    Column UpgradeStage() => new()
    {
        Gap = Theme.Wide,
        AlignChildren = Align.Centre,
        Children =
        [
            RecipePanel.Change(
                new Row
                {
                    AlignChildren = Align.Start,
                    Children =
                    [
                        _slotCurrent = new ChoiceSlot { Clicked = () => HandleSelectSlot(isCurrent: true), Emptied = () => ShowOffer(null, null) },
                        new Stack { Height = 84, Children = [new Glyph(Icon.Plus, 18)] },
                        _slotSacrifice = new ChoiceSlot
                        {
                            Interactable = false, Alpha = .5f, Clicked = () => HandleSelectSlot(isCurrent: false), Emptied = () => _upgrade.Refresh(),
                        },
                    ],
                },
                _slotNext = new UIMixResultItem { Sign = Icon.Leaf }),
            _gainText = new Label(s_howTo) { Look = Look.Quiet, Lines = 2, TextAlign = Align.Centre },
        ],
    };
}
