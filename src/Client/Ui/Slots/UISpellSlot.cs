using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.World;

namespace Talveria.Client.Ui;

/// <summary>What a skill slot is there for, as its window says. Nothing depends on it.</summary>
public enum UISpellSlot_Group { None, Binded, List, ActionBind, Mobile, BindedUI, Tree }

/// <summary>Shows a skill and how long it still cools down.</summary>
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

    /// <summary>Shows news about the same skill.</summary>
    public void UpdateData(Skill skill)
    {
        Content = skill;
        Rarity = Theme.Near(SkillRank.GetColor(skill.GetChainedValue(SkillChainedId.LEVEL)));
        UpdateElementalAttribute();
    }

    /// <summary>Shows the element of what the character wears, if the skill takes that. Other skills have no badge.</summary>
    public void UpdateElementalAttribute()
    {
        if (Content is null) return;
        var own = WardrobeManager.Instance.GetElementalAttribute();
        var element = Content.GetChainedValue(SkillChainedId.ELEMENTAL_ATTRIBUTE);
        SetElementalAttribute(element == Skill.OWN_ELEMENT ? own : 0);
    }

    /// <summary>Shows a cooldown between two times of the game's clock.</summary>
    public void StartCooldown(double start, double end) => CoolDown(Math.Max(0, end - Game.Clock.Now), end - start);
    public void StopCooldown() => CoolDown(0);

    protected override (string, string, ToolTipText) BuildToolTip() =>
        (LanguageManager.GetText(LanguageFile.SkillName, Content!.Id), "",
            SkillToolTipManager.Describe(new(Content, Description: true, ClassData: CharacterManager.ClassData)));

    protected override void OnClick(PointerEvent e)
    {
        if (!IsAssigned && !TakesEmptyClicks) return;
        if (e.Button == MouseButton.Left) OnLeftClick?.Invoke(this);
        else if (e.Button == MouseButton.Right) OnRightClick?.Invoke(this);
    }
}
