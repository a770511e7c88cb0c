/*
 * Builds a window with two sections, one for making spheres and one for raising a sphere by giving
 * up another. The side list reports the chosen section to HandleUpdateTab; the upgrade panel
 * starts hidden. For raising, the slots are filled in order, first _slotCurrent and then
 * _slotSacrifice, and the upgrade panel counts as ready only while the second holds something.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

partial class UISeedMaster
{
    static readonly Caption s_howTo = T("One sphere grows when another is given up for it.");

    [InGameplayScene(Dock.Windows)]
    static UIWindow MakeWindow() => new(T("Seed master"), static window => new UISeedMaster(window))
    {
        Size = WindowSize.Wide, Help = new(HelpTopic.CRAFTS, SOCKETS_HELP), DisconnectEvent = NetworkManager.OnDisconnect,
    };

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        const ushort SEED_MASTER = 341;

        driver.Command("hero").Command("materials").TalkTo(SEED_MASTER);
        return driver.Locate<UISeedMaster>();
    }

    [Gallery]
    static Locator Upgrade(GameDriver driver)
    {
        var master = Sample(driver);
        // The order of clicks matters: the raise section must be open first, and the sacrifice
        // slot starts disabled, so a sphere is picked for the current slot before the other is
        // clicked.
        driver.Click(master.Node.All<ListRow>().Last());
        master.Click("_slotCurrent/UIItemSlot");
        driver.Locate<UIOwnItemPicker>().Click("UISeedSphereItem");
        driver.Locate<UISeedMaster>().Click("_slotSacrifice/UIItemSlot");
        return driver.Locate();
    }

    SideList<Section> _sections = null!;
    RecipePanel _create = null!, _upgrade = null!;
    ChoiceSlot _slotCurrent = null!, _slotSacrifice = null!;
    UIMixResultItem _slotNext = null!;
    Label _gainText = null!;

    protected override Element Layout() => RecipePanel.ListWithDetails(
        _sections = new(MakeRow) { Chosen = HandleUpdateTab },
        _create = new RecipePanel(T("Create"), HandleClickCreate),
        _upgrade = new RecipePanel(T("Raise"), HandleClickButtonUpgrade)
        {
            Visible = false, Subject = UpgradeStage(), IsReady = () => _slotSacrifice.Held is not null, CapsRate = false,
        });

    /// <summary>
    /// Every section other than Create gets the raise row, so a further section would need its own
    /// case here.
    /// </summary>
    static ListRow MakeRow(Section section) =>
        section == Section.Create ? new(T("Make spheres")) { Icon = Icon.Leaf } : new(T("Raise a sphere")) { Icon = Icon.ArrowUp };

    /// <summary>
    /// Runs inside the initializer of _upgrade, before that field is assigned. The callback that
    /// refreshes _upgrade must therefore stay a lambda, which reads the field only when the slot is
    /// emptied. Emptying the current slot clears the offer, while emptying the sacrifice only
    /// refreshes the panel, whose IsReady depends on that slot.
    /// </summary>
    Column UpgradeStage() => new()
    {
        Gap = Theme.WideGap,
        AlignChildren = Align.Centre,
        Children =
        [
            RecipePanel.BeforeAndAfter(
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
