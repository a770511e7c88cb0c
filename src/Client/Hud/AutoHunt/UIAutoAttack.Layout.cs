/*
 * Builds the window in which the player sets up auto hunt: two tabs with two panes each, made by
 * Skills, Hunting, Looting and Manager. Each of these builders places its controls and keeps them
 * in fields. SetSettings later copies the stored settings into those fields, and ApplySettings
 * copies them back, so Layout must have run before either of them. Slots and options are made from
 * the limits and tables in AutoAttack and AutoAttackSettings, so a slot's Id or a control's
 * position serves directly as the stored index.
 */
using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Hud;

partial class UIAutoAttack
{
    /// <summary>
    /// The panel receives its window because it loads the settings when that window opens and saves
    /// them when it closes.
    /// </summary>
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Auto hunt"), static window => new UIAutoAttack(window))
    {
        Size = WindowSize.Wide, With = [new MenuTile(MenuEntry.AutoHunt)],
    };

    [InGameplayScene(Dock.HuntButtons, HudOrder.AutoHuntSettings)] static HudButton SettingsButton() => new(MenuEntry.AutoHunt, Icon.Sliders);

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        driver.Command("hero").Step(0.2);
        // The settings must be filled before the window opens, since SetSettings copies them into
        // the slots at that moment.
        for (var place = 0; place < 3; place++) AutoAttack.Skill[place] = SkillManager.GetSkillBind(place);
        AutoAttack.BuffItem[0] = InventoryManager.Instance.GetBuffItemList().Values.FirstOrDefault().Item;
        return driver.Open<UIAutoAttack>();
    }

    [Gallery] static Locator Loot(GameDriver driver) => driver.Command("manager 0").Open<UIAutoAttack>().Tab(1);

    /// <summary>
    /// Layout fills these fields, not the constructor, so nothing may use them before it has run.
    /// In the slot arrays, a slot's position equals its Id.
    /// </summary>
    UISpellSlot[] _skills = null!, _buffs = null!;
    UIItemSlot[] _buffItems = null!;
    UISlider _attackRangeSlider = null!, _moveToPositionSlider = null!, _lootRangeSlider = null!;
    UISlider _potionUseSlider = null!, _healingSlider = null!, _partyHealingSlider = null!, _repairSlider = null!, _repairPetSlider = null!;
    UISwitchSelect _targetSearchType = null!;
    Toggle _regularAttackToggle = null!, _returnToSpotToggle = null!, _petChangeToggle = null!, _eliteHPToggle = null!, _eliteMPToggle = null!;
    Toggle _lootAllToggle = null!, _lootListToggle = null!, _lootJewelToggle = null!, _lootZenToggle = null!;
    Toggle _lootExcellentToggle = null!, _lootAncientToggle = null!;
    Button _itemFilterButton = null!, _qualityFilterButton = null!;
    Button _managerStartButton = null!, _managerObtainInGameShop = null!, _managerObtainSubscription = null!;
    /// <summary>
    /// These hold several elements, so that a label disappears with its control, or a whole group
    /// is switched at once.
    /// </summary>
    Element _returnToSpot = null!, _elfExclusive = null!, _manager = null!, _managerObtain = null!;
    Rows<uint> _managerTimeContent = null!;

    protected override Element Layout() => new TabPages((T("Fight"), Panes(Skills(), Hunting())), (T("Loot and manager"), Panes(Looting(), Manager())));

    /// <summary>
    /// Sets the widths on the elements passed in. With the gap, the panes take 324 + 24 + 348 =
    /// 696.
    /// </summary>
    static Row Panes(Element left, Element right)
    {
        left.Width = 324;
        right.Width = 348;
        return new Row { Gap = 24, Grow = 1, AlignChildren = Align.Stretch, Children = [left, right] };
    }

    /// <summary>
    /// The rows come from AutoAttack's limits, so each setting has one slot. _returnToSpot keeps
    /// the whole row and _returnToSpotToggle only its switch: ShowOffered hides the former, while
    /// the settings use the latter.
    /// </summary>
    Column Skills() => new()
    {
        Gap = 9,
        Children =
        [
            new SectionHead(T("Attack skills")),
            Slots("Skills", _skills = SkillSlots(AutoAttack.MaxSkill, HandleClickSkill, hasConditions: true)),
            new SectionHead(T("Buff skills")),
            Slots("Buffs", _buffs = SkillSlots(AutoAttack.MaxBuff, HandleClickSkillBuff, hasConditions: false)),
            new SectionHead(T("Buff items")),
            Slots("BuffItems", _buffItems = [.. Enumerable.Range(0, AutoAttack.MaxBuffItem).Select(id => new UIItemSlot(60)
            {
                Id = id, Sign = Icon.Plus, TakesEmptyClicks = true, OnLeftClick = HandleClickItemBuff, OnRightClick = static slot => slot.Unassign(),
            })]),
            Switch(T("Attack without a skill"), _regularAttackToggle = new Toggle()),
            _returnToSpot = Switch(T("Return to the spot"), _returnToSpotToggle = new Toggle()),
            Switch(T("Replace a worn-out pet"), _petChangeToggle = new Toggle()),
            Switch(T("Elite potions"), _eliteHPToggle = new CheckBox(T("Life")), _eliteMPToggle = new CheckBox(T("Mana"))),
        ],
    };

    /// <summary>
    /// The Id is the index into AutoAttack.Skill or AutoAttack.Buff, so it must start at 0 and have
    /// no gaps. In the attack row, slot 0 gets no conditions and slot 1 is the first that does; its
    /// conditions are stored in SkillData[0].
    /// </summary>
    static UISpellSlot[] SkillSlots(int count, Action<UISpellSlot> clicked, bool hasConditions) =>
        [.. Enumerable.Range(0, count).Select(id =>
            new UIAutoAttackSkillSlot(hasConditions && id != MAIN_SKILL) { Id = id, Sign = Icon.Plus, OnLeftClick = clicked })];

    /// <summary>
    /// The row shows the same slot objects that the caller's field holds, so assigning a skill or
    /// item there changes what is seen here.
    /// </summary>
    static Row Slots(string name, Element[] slots) => new() { Name = name, Gap = Theme.Gap, Children = slots };

    /// <summary>
    /// The label takes the free width and so pushes the controls to the end of the row. Several
    /// controls can share one label, as the two elite potion boxes do.
    /// </summary>
    static Row Switch(Caption text, params Element[] controls) => new() { Height = 30, Gap = 18, Children = [new Label(text) { Grow = 1 }, .. controls] };

    /// <summary>
    /// The order of the target options matters, because the selected index is stored as the target
    /// type. The two healing sliders share a column so that they vanish together for a class that
    /// cannot heal.
    /// </summary>
    Column Hunting() => new()
    {
        Gap = 3,
        Children =
        [
            new SectionHead(T("Hunting")),
            _attackRangeSlider = Cells(T("Attack range"), AutoAttackSettings.AttackRange),
            _moveToPositionSlider = new UISlider(T("Return to the spot after"))
            {
                Names = [.. AutoAttackSettings.ReturnToOriginalPositionTime.Select(static time => time == 0 ? UIAutoAttackConditions.Off : T("{0} s", time))],
            },
            new Row
            {
                Children =
                [
                    new Label(T("Target")) { Look = Look.Quiet, Grow = 1 },
                    _targetSearchType = new UISwitchSelect { Options = [T(671, "Nearest"), T(672, "Weakest")] },
                ],
            },
            new Spacer(Theme.Gap),
            new SectionHead(T("Upkeep")),
            _potionUseSlider = Percent(T("Drink a potion below")),
            _elfExclusive = new Column
            {
                Gap = 3, Children = [_healingSlider = Percent(T("Heal myself below")), _partyHealingSlider = Percent(T("Heal the party below"))],
            },
            _repairSlider = Percent(T("Repair below")),
            _repairPetSlider = Percent(T("Heal tovras below")),
        ],
    };

    /// <summary>
    /// The slider's value is a position in the table, not the range itself: with ranges 2, 4 and 6,
    /// value 1 shows "4" and 1 is stored.
    /// </summary>
    static UISlider Cells(Caption text, byte[] ranges) => new(text) { Names = [.. ranges.Select(static range => (Caption)$"{range}")] };

    /// <summary>
    /// Here the value is the percentage itself: 35 shows "35 %", and 0 turns the function off.
    /// </summary>
    static UISlider Percent(Caption text) => new(text) { Describe = static value => value == 0 ? UIAutoAttackConditions.Off : $"{value} %" };

    /// <summary>
    /// Both filter buttons need a tooltip from the start, though an empty one, because ShowFilters
    /// looks it up on the button and sets its text.
    /// </summary>
    Column Looting() => new()
    {
        Gap = Theme.WideGap,
        Children =
        [
            new SectionHead(T("Pick up")),
            _lootRangeSlider = Cells(T("Loot range"), AutoAttackSettings.LootRange),
            new Grid
            {
                Columns = 2, Gap = Theme.WideGap,
                Children =
                [
                    _lootAllToggle = new CheckBox(T("Everything")), _lootZenToggle = new CheckBox(T("Coins")),
                    _lootJewelToggle = new CheckBox(T("Jewels")), _lootExcellentToggle = new CheckBox(T("Excellent items")),
                    _lootListToggle = new CheckBox(T("Chosen items")), _lootAncientToggle = new CheckBox(T("Ancient items")),
                ],
            },
            _itemFilterButton = new Button(Icon.Filter, T("Choose items")) { Clicked = HandleClickItemFilter, With = [new UIToolTip(default)] },
            _qualityFilterButton = new Button(Icon.Gem, T("Choose qualities")) { Clicked = HandleClickLootQualityList, With = [new UIToolTip(default)] },
        ],
    };

    /// <summary>
    /// ShowManagerTimes fills the rows with one button for each time on offer. The part about
    /// getting more time stays hidden until HandleManagerState learns that the hunt cannot be
    /// started and where time can be had.
    /// </summary>
    Element Manager()
    {
        _manager = new Card(new Column
        {
            Gap = Theme.WideGap, Grow = 1,
            Children =
            [
                new Stage(new Picture(ItemArt.Hourglass.Sprite) { Size = (102, 102), Align = Align.Centre }) { HasRays = true, Height = 150 },
                new Label(T("Hunt manager")) { Look = Look.Name },
                new Label(T("You leave the game, and it hunts on.")) { Look = Look.Quiet },
                _managerTimeContent = new(ManagerTime) { Columns = 3, Gap = Theme.Gap },
                _managerStartButton = new Button(T("Start the manager")) { Kind = ButtonKind.Primary, Clicked = HandleClickStartManager },
                new Spacer(),
                _managerObtain = new Column
                {
                    Gap = Theme.Gap, Visible = false,
                    Children =
                    [
                        new Label(T("More time can be had here:")) { Look = Look.Quiet },
                        new Row
                        {
                            Gap = Theme.Gap,
                            Children =
                            [
                                _managerObtainInGameShop = new Button(Icon.Cart, T("Shop")) { Grow = 1, Clicked = HandleClickManagerObtainInGameShop },
                                _managerObtainSubscription = new Button(Icon.Crown, T("Subscription"))
                                {
                                    Grow = 1, Clicked = HandleClickManagerObtainSubscription,
                                },
                            ],
                        },
                    ],
                },
            ],
        });
        // The card stays disabled until the server's state packet says that the manager is
        // available.
        _manager.SetState(false);
        return _manager;
    }
}
