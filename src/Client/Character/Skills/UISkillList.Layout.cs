/*
 * Builds the controls of the skill page: the list with its action buttons, the runes and the skill
 * bar. Layout fills the fields that ShowActions, SlotInBar and HandleRunes read, so it has to run
 * before them. Clicks in the list and in the bar both end in SelectSkill, whose fromList flag
 * helps decide whether the page offers to bind or to unbind.
 */
using Talveria.Client.Combat;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Character;

partial class UISkillList
{
    const int SKILLS_PER_PAGE = 6;

    /// <summary>The item group of the runes, and the index of the first one in it.</summary>
    const byte RUNE_GROUP = 12, FIRST_RUNE = 16;

    [SkillPage(SkillTab.Skills)] static UISkillList Page(UIWindow _) => new();

    [Gallery] static Locator Sample(GameDriver driver) => driver.Command("hero").Open(WindowId.Skill);
    [Gallery] static Locator Beginner(GameDriver driver) => driver.Open(WindowId.Skill);

    SkillListView _list = null!;
    UISpellSlot[] _bindSlots = null!;
    UISkillRune[] _runes = null!;
    Button _upgradeButton = null!, _bindButton = null!, _unbindButton = null!;

    protected override Element Layout()
    {
        // Array order is bar order: SlotInBar returns an index into this array, which is then
        // passed to BindSkill as the place to clear.
        _bindSlots = [.. Enumerable.Range(0, SkillManager.BIND_SLOTS).Select(BindSlot)];
        // Position 0 holds item 16 of the group, and HandleRunes takes the index in its packet as
        // a position here.
        _runes = [.. Enumerable.Range(FIRST_RUNE, SkillRank.HIGHEST).Select(static i => new UISkillRune(new(GameDefines.ItemId(RUNE_GROUP, (ushort)i))))];
        _list = new(static skill => new(skill, Description: true, ClassData: CharacterManager.ClassData), SKILLS_PER_PAGE,
            _upgradeButton = new Button(Icon.ArrowUp, T("Upgrade")) { Grow = 1, Clicked = OpenUpgrades },
            _bindButton = new Button(T("Put on the bar")) { Grow = 1, Kind = ButtonKind.Primary, Clicked = () => Bind(_list.Selected!) },
            _unbindButton = new Button(T("Take off the bar")) { Grow = 1, Clicked = () => SkillManager.BindSkill(SlotInBar, SkillManager.NO_SKILL) })
        {
            // The list has already made this selection, so fromList keeps SelectSkill from
            // selecting again.
            Grow = 1, Chosen = () => SelectSkill(_list.Selected, fromList: true), BindRequested = Bind,
        };
        return new Column
        {
            Gap = Theme.WideGap,
            Children =
            [
                _list,
                new SectionHead(T("Skill bar"), new Row { Gap = Theme.SectionGap, Children = _runes, With = [new FeatureElement(FeatureId.SkillUpgrade)] }),
                new Row { Gap = Theme.Gap, Spread = Spread.Centre, Children = _bindSlots, With = [new SkillBindView(_bindSlots)] },
            ],
        };
    }

    SkillBindSlot BindSlot(int place) => new()
    {
        SlotGroup = UISpellSlot_Group.Binded,
        // The slot's key: 1 to 9, then 0.
        CornerText = $"{(place + 1) % SkillManager.BIND_SLOTS}",
        OnLeftClick = slot => SelectSkill(slot.GetSkill(), fromList: false),
        OnRightClick = static slot => slot.Unassign(),
    };
}
