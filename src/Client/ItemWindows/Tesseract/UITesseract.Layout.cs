/*
 * Builds the tesseract window: tabs and a list of sections beside two recipe panels, of which the
 * one for the open tab is visible. The apply panel also holds a stage with the item now, the item
 * afterwards and a comparison of both. Layout sets the fields on which the handlers work, so it
 * has to run before any of them.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

partial class UITesseract
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow MakeWindow() => new(s_title, static window => new UITesseract(window))
    {
        WindowId = WindowId.Tesseract, Size = WindowSize.Wide, Help = new(HelpTopic.CRAFTS, RECIPES_HELP), DisconnectEvent = NetworkManager.OnDisconnect,
        With = [new FeatureElement(FeatureId.Tesseract)],
    };

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        const ushort GLASS_FOLDER = 342;

        driver.Command("hero").Command("materials").TalkTo(GLASS_FOLDER);
        return driver.Locate<UITesseract>();
    }

    [Gallery]
    static Locator Apply(GameDriver driver)
    {
        Sample(driver).Tab(APPLY).Click("_slotCurrent/UIItemSlot");
        driver.Locate<UIOwnItemPicker>().Click("UITesseractApplyItem");
        driver.Accept();
        // Leaves time for the reply that fills _slotNext, which is clicked next.
        driver.Step(0.5);
        return driver.Locate<UITesseract>().Click("_slotNext");
    }

    Tabs _tabs = null!;
    SideList<Section> _sections = null!;
    RecipePanel _create = null!, _apply = null!;
    ChoiceSlot _slotCurrent = null!;
    UIItemSlot _slotNext = null!;
    Label _gainText = null!;
    ItemDetails _description = null!;

    protected override Element Layout()
    {
        _tabs = new Tabs(T("Create"), T("Apply")) { HasEqualWidths = true, Width = 186 };
        // Selected before Changed is attached, so that HandleTab does not run yet. It would use
        // the list and the panels, which are still null here, and send a request.
        _tabs.Selected = CREATE;
        _tabs.Changed = HandleTab;
        _sections = new(static section => new ListRow(Item.NameOf(section.ItemId))) { Chosen = HandleSelectListEvent };
        var list = RecipePanel.MakeScrollable(_sections, 480);
        list.Grow = 1;
        // The apply panel starts hidden to match the selected tab. It is ready only with an item
        // in _slotNext, which is filled from the server's answer to the chosen item.
        return RecipePanel.ListWithDetails(
            new Column { Gap = Theme.Gap, AlignChildren = Align.Start, Children = [_tabs, list] },
            _create = new RecipePanel(T("Create"), HandleClickCreate) { NeedsChance = false, ShowsTotalPoints = true, IsReady = () => HasOnlyFixed(_create) },
            _apply = new RecipePanel(T("Apply"), HandleClickApply)
            {
                Visible = false, NeedsChance = false, Subject = ApplyStage(), IsReady = () => _slotNext.IsAssigned && HasOnlyFixed(_apply),
            });
    }

    Row ApplyStage() => new()
    {
        Gap = Theme.WideGap,
        Align = Align.Stretch,
        Children =
        [
            new Column
            {
                // A click on either filled slot describes its item. A click on the empty current
                // slot asks for the items to choose from instead.
                Gap = Theme.Gap,
                Children =
                [
                    RecipePanel.BeforeAndAfter(
                        _slotCurrent = new ChoiceSlot { Clicked = HandleClickCurrent, Emptied = HandleEmptied, Changed = () => Describe(_slotCurrent.Held?.Item) },
                        _slotNext = new UIItemSlot(84) { Sign = Icon.Cube, OnLeftClick = slot => Describe(slot.GetItem()) }),
                    _gainText = new Label { Lines = 1, MaxWidth = 228, TextAlign = Align.Centre },
                ],
            },
            _description = new ItemDetails(T("Choose an item to see what it may gain.")),
        ],
    };

    sealed class UITesseractApplyItem(Action<StorageItem> chosen) : OwnItemRow(chosen)
    {
        /// <summary>
        /// Marks what the player wears, since the list can hold items from the wardrobe as well as
        /// others. The others get no extra line.
        /// </summary>
        protected override IEnumerable<string> Describe(Item item) => Slot.SlotGroup == StorageType.Wardrobe ? [T(2756, "Equipped")] : [];
    }
}
