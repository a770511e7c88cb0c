using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.World;

namespace Talveria.Client.Ui;

/// <summary>Where a skill slot is used. Windows set it, but no code reads it.</summary>
public enum UISpellSlot_Group { None, Binded, List, ActionBind, Mobile, BindedUI, Tree }

/// <summary>Shows a skill and its cooldown.</summary>
public class UISpellSlot : UISlotBase<UISpellSlot, Skill>
{
    public UISpellSlot(float size = 60) : base(size) => IsSkill = true;

    public UISpellSlot_Group SlotGroup { get; init; }

    public Skill? GetSkill() => Content;

    protected override void Show(Skill skill)
    {
        Art.SetSkillIcon(skill.Id);
        UpdateData(skill);
    }

    public override void Unassign()
    {
        StopCooldown();
        base.Unassign();
    }

    /// <summary>Updates the slot with new data of the same skill.</summary>
    public void UpdateData(Skill skill)
    {
        Content = skill;
        Rarity = Theme.NearestColor(SkillRank.GetColor(skill.GetChainedValue(SkillChainedId.LEVEL)));
        UpdateElementalAttribute();
    }

    /// <summary>Shows the character's element if the skill uses it. Other skills show none.</summary>
    public void UpdateElementalAttribute()
    {
        if (Content is null) return;
        var own = WardrobeManager.Instance.GetElementalAttribute();
        var element = Content.GetChainedValue(SkillChainedId.ELEMENTAL_ATTRIBUTE);
        SetElementalAttribute(element == Skill.CHARACTER_ELEMENT ? own : 0);
    }

    /// <summary>Shows a cooldown. Both times are in game time.</summary>
    public void StartCooldown(double start, double end) => CoolDown(Math.Max(0, end - Game.Clock.Now), end - start);
    public void StopCooldown() => CoolDown(0);

    protected override (string, string, ToolTipText) BuildToolTip() =>
        (LanguageManager.GetText(LanguageFile.SkillName, Content!.Id), "",
            SkillToolTipManager.Describe(new(Content, Description: true, ClassData: CharacterManager.ClassData)));

    protected override void OnClick(PointerEvent e)
    {
        // A busy skill can still be selected.
        if (!IsAssigned && !TakesEmptyClicks) return;
        if (e.Button == MouseButton.Left) OnLeftClick?.Invoke(this);
        else if (e.Button == MouseButton.Right) OnRightClick?.Invoke(this);
    }
}
