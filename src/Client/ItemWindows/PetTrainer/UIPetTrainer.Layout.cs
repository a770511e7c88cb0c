/*
 * Builds the pet trainer's window: a list of sections beside three recipe panels, for creating
 * pets, upgrading them and changing guardian mounts. The panels share one place, and
 * HandleSelectList shows the one that fits the chosen section. The upgrade and guardian panels
 * carry a stage of their own above the recipe, with a slot for the player's pet or mount. The
 * gallery samples reach these states by clicking through the window as a player would.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

partial class UIPetTrainer
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow MakeWindow() => new(T("Pet trainer"), static window => new UIPetTrainer(window))
    {
        Size = WindowSize.Wide, Help = new(HelpTopic.CRAFTS, RECIPES_HELP), DisconnectEvent = NetworkManager.OnDisconnect,
    };

    [Gallery] static Locator Sample(GameDriver driver) => Visit(driver, section: 0);

    [Gallery]
    static Locator Upgrade(GameDriver driver)
    {
        // The slot's click asks for the item requirement window, where the next line picks the
        // first item and confirms it.
        Visit(driver, section: 4).Click("_slotCurrent/UIItemSlot");
        driver.Locate<UIItemRequirement>().Click("UIItemRequirementElement").Click("_buttonSelect");
        return driver.Locate<UIPetTrainer>();
    }

    [Gallery]
    static Locator Options(GameDriver driver)
    {
        // Picking a mount closes the picker through OnSelectGuardianEvent. The slot is then
        // clicked again to ask for the picker while a mount is already chosen.
        var trainer = Visit(driver, section: 5).Click("_guardianMountOptionSlotCurrent/UIItemSlot");
        driver.Locate<UIOwnItemPicker>().Click("UIGuardianMountItem");
        trainer.Click("_guardianMountOptionSlotCurrent/UIItemSlot");
        return driver.Locate();
    }

    /// <summary>
    /// Opens the trainer's window and selects a section by its position in the list, not by its id.
    /// Positions depend on what the server offers: recipes come first, then upgrades, then the
    /// guardian services.
    /// </summary>
    static Locator Visit(GameDriver driver, int section)
    {
        const ushort PET_TRAINER = 309;

        driver.Command("hero").Command("materials").TalkTo(PET_TRAINER);
        var trainer = driver.Locate<UIPetTrainer>();
        driver.Click(trainer.Node.All<UIPetTrainerListItem>().ElementAt(section));
        return trainer;
    }

    SideList<Section> _sections = null!;
    RecipePanel _create = null!, _upgrade = null!, _guardian = null!;
    Label _upgradeTitle = null!, _guardianMountOptionsTitleText = null!;
    ChoiceSlot _slotCurrent = null!, _guardianMountOptionSlotCurrent = null!;
    MixResults _resultsUpgrade = null!;
    /// <summary>
    /// Takes the place of _resultsUpgrade until a pet has been chosen. ShowOffer makes exactly one
    /// of the two visible.
    /// </summary>
    Slot _unknownResult = null!;
    ItemDetails _guardianMountOptionsText = null!;

    /// <summary>
    /// Only the create panel starts out visible, which matches the service that HandleSelectList
    /// falls back to when there is no section.
    /// </summary>
    protected override Element Layout() => RecipePanel.ListWithDetails(
        RecipePanel.MakeScrollable(_sections = new(static section => new UIPetTrainerListItem(section)) { Key = KeyOf, Chosen = HandleSelectList }),
        _create = new RecipePanel(T("Create"), HandleClickCreate),
        _upgrade = new RecipePanel(T("Train"), HandleClickUpgrade)
        {
            Visible = false,
            Subject = UpgradeStage(),
            // The chosen pet's bonus alone is not enough: the base rate must be above 0.
            IsReady = () => _upgrade.Recipe is { SuccessRate: > 0 },
        },
        _guardian = new RecipePanel(s_change, HandleClickGuardian)
        {
            Visible = false, Subject = GuardianStage(), IsReady = CanChangeGuardian, CapsRate = false,
        });

    /// <summary>
    /// Shows the chosen pet next to what it may become. Emptying the slot withdraws the offer,
    /// since its costs and results belong to that pet.
    /// </summary>
    Column UpgradeStage() => new()
    {
        Gap = Theme.WideGap,
        AlignChildren = Align.Centre,
        Children =
        [
            _upgradeTitle = new Label { Look = Look.Name, Lines = 1, IsPlainText = true },
            RecipePanel.BeforeAndAfter(
                _slotCurrent = new ChoiceSlot { Clicked = HandleClickSlot, Emptied = () => ShowOffer(null) },
                new Row { Children = [_resultsUpgrade = new MixResults(3) { Visible = false }, _unknownResult = new UIItemSlot(84) { Sign = Icon.Paw }] }),
        ],
    };

    /// <summary>
    /// Both a change and an emptying of the slot run UpdateGuardianOptionChangeData, because the
    /// costs and the option text are both derived from the mount in it.
    /// </summary>
    Column GuardianStage() => new()
    {
        Gap = Theme.Gap,
        Align = Align.Stretch,
        Children =
        [
            _guardianMountOptionsTitleText = new Label { Look = Look.Name, TextAlign = Align.Centre },
            new Row
            {
                Gap = Theme.Margin,
                Padding = (Theme.Margin, 0, 0, 0),
                Children =
                [
                    _guardianMountOptionSlotCurrent = new ChoiceSlot
                    {
                        Clicked = HandleClickGuardianSlot, Emptied = UpdateGuardianOptionChangeData, Changed = UpdateGuardianOptionChangeData,
                    },
                    _guardianMountOptionsText = new ItemDetails(T("Choose a mount to see its options.")) { MaxHeight = 156 },
                ],
            },
        ],
    };

    sealed class UIPetTrainerListItem : ListRow
    {
        /// <summary>
        /// The default arm serves OptionRemove, and would also catch any service added later.
        /// </summary>
        public UIPetTrainerListItem(Section section) : base(section.Name) => Icon = section.Service switch
        {
            Service.Create => Icon.Paw,
            Service.Upgrade => Icon.ArrowUp,
            Service.OptionChange => Icon.Dice,
            _ => Icon.Refresh,
        };
    }
}
