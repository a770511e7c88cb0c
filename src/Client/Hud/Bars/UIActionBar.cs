/*
 * Shows the skill slots of the action bar and, separately, the icon of the selected skill. Clicks
 * and number keys both end in UIActionBar.Select, which only tells SkillManager. The marks and the
 * icon then follow from its OnSkillSelect event, so a selection made elsewhere shows up in the
 * same way. UISelectedSkill also compares its icon with the selection every frame, to catch up on
 * what it skipped while a window was open.
 */
using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Hud;

/// <summary>The ten skill slots at the bottom of the screen. A click or the number key selects the skill for the next attack.</summary>
sealed class UIActionBar : Panel
{
    [InGameplayScene(Dock.Skills)] static UIActionBar Part() => new();
    [InGameplayScene(Dock.Potions)] static PotionBindView Potions() => new(PotionLayout.Row) { Name = "ActionBarPotions" };

    readonly UISpellSlot[] _skillBind = [.. Enumerable.Range(0, SkillManager.BIND_SLOTS).Select(SlotOf)];

    static UISpellSlot SlotOf(int place)
    {
        // Places count from 0, but the keys run from 1 to 9 and then 0: place 0 gets digit 1, and
        // place 9 gets (9 + 1) % 10 = 0.
        var digit = (place + 1) % 10;
        var slot = new SkillBindSlot
        {
            SlotGroup = UISpellSlot_Group.ActionBind, CornerText = $"{digit}", IsOnScene = true, TakesEmptyClicks = true, OnLeftClick = Select, OnRightClick = Select,
        };
        slot.Node.Add(new UIKeyBind((Key)((int)Key.D0 + digit)) { Pressed = () => Select(slot) });
        return slot;
    }

    protected override Element Layout() => new Row { Gap = Theme.Gap, TakesPointer = true, With = [new SkillBindView(_skillBind)], Children = _skillBind };

    protected override void OnCreate()
    {
        Listen(SkillManager.OnSkillSelect, _ => ShowSelected());
        Listen(SkillManager.OnSkillBindInit, ShowSelected);
        ShowSelected();
    }

    static void Select(UISpellSlot slot)
    {
        if (slot.GetSkill() is { } skill) SkillManager.SelectSkill(skill.Id);
        else Channels.ShowError(T("Place {0} of the bar is empty. Press {1} and drag a skill there.", slot.CornerText, MenuEntry.Skills.Shortcut));
    }

    /// <summary>
    /// Marks each slot that holds the selected skill, so a skill bound twice is marked twice.
    /// Without a selection, no slot is marked.
    /// </summary>
    void ShowSelected()
    {
        var selected = SkillManager.SelectedSkill;
        for (var i = 0; i < _skillBind.Length; i++)
            _skillBind[i].IsSelected = selected != SkillManager.NO_SKILL && SkillManager.GetSkillBind(i) == selected;
    }
}

/// <summary>The icon of the selected skill, above the mana bar. By design it does not change while a window is open.</summary>
sealed class UISelectedSkill : UISpellSlot
{
    [InGameplayScene(Dock.SelectedSkill)] static UISelectedSkill Part() => new();

    UISelectedSkill() : base(36) => (IsOnScene, Edge, Visible, OnUnassign) = (true, Theme.Amber, false, _ => Visible = false);

    protected override void OnCreate()
    {
        Listen(SkillManager.OnSkillSelect, HandleSkillSelect);
        Listen(SkillManager.OnSkillInit, UpdateRank);
        Listen(SkillManager.OnSkillAdd, _ => UpdateRank());
        Listen(SkillManager.OnSkillBindState, this.UpdateSkillBindSlotState);
        Listen(SkillManager.OnSkillCooldown, this.UpdateSkillCooldown);
        Listen(WardrobeManager.OnItemChangeEvent, UpdateElementalAttribute);
        HandleSkillSelect(SkillManager.SelectedSkill);
    }

    /// <summary>Shows a skill that was selected while a window was open, once all windows are closed.</summary>
    protected override void OnUpdate()
    {
        base.OnUpdate();
        HandleSkillSelect(SkillManager.SelectedSkill);
    }

    void HandleSkillSelect(ushort id)
    {
        // The window check applies only while an icon is visible, so the first skill appears even
        // with a window open. The comparison of ids comes first and makes the call in every frame
        // cheap.
        if (id == GetSkill()?.Id || Visible && UIWindow.IsWindowOpen()) return;
        // An unknown or unlearned skill leaves the present icon as it is.
        if (SkillManager.GetSkill(id) is not { } skill || !skill.HasChainedId(SkillChainedId.LEARNED)) return;
        Assign(skill.GetCopy());
        Visible = true;
        // State and cooldown are fetched here because their events may have fired before this
        // skill was shown.
        this.UpdateSkillBindSlotState();
        this.UpdateSkillCooldown(id);
    }

    void UpdateRank()
    {
        // The slot holds a copy, so a new rank must be copied into it again.
        if (GetSkill() is { } shown && SkillManager.GetSkill(shown.Id) is { } skill) UpdateData(skill.GetCopy());
    }
}
