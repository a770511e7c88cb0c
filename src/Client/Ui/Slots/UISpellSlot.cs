using Talveria.Client.Combat;
using Talveria.Client.Foundation;
using Talveria.Client.Items;
using Talveria.Engine;

namespace Talveria.Client.Ui;

/// <summary>What a skill slot is there for; its window tells its slots apart by it.</summary>
public enum UISpellSlot_Group { None, Binded, List, ActionBind, Mobile, BindedUI, Tree }

/// <summary>Shows a skill and how long it still cools down.</summary>
public class UISpellSlot : UISlotBase
{
    /// <summary>The skill takes the character's own element.</summary>
    const int OWN_ELEMENT = 6;

    Skill? _skill;

    public UISpellSlot(float size = 60) : base(size) => IsSkill = true;

    public UISpellSlot_Group SlotGroup { get; init; }

    public Action<UISpellSlot>? OnAssign { get; set; }
    public Action<UISpellSlot>? OnUnassign { get; set; }
    public Action<UISpellSlot>? OnLeftClick { get; set; }
    public Action<UISpellSlot>? OnRightClick { get; set; }

    public override bool IsAssigned => _skill is not null;
    public Skill? GetSkill() => _skill;

    /// <summary>Shows a skill, or nothing.</summary>
    public void Assign(Skill? skill)
    {
        if (_skill is not null) Unassign();
        if (skill is null) return;
        Art.SetSkillIcon(skill.Id);
        UpdateData(skill);
        Explain();
        OnAssign?.Invoke(this);
    }

    public override bool Assign(UISlotBase source)
    {
        if (source is not UISpellSlot { _skill: { } skill }) return false;
        Assign(skill);
        return true;
    }

    public override void Unassign()
    {
        base.Unassign();
        StopCooldown();
        if (_skill is null) return;
        _skill = null;
        OnUnassign?.Invoke(this);
    }

    /// <summary>Shows news about the same skill.</summary>
    public void UpdateData(Skill skill)
    {
        _skill = skill;
        Rarity = SkillRank.GetColor(skill.GetChainedValue(SkillChainedId.LEVEL));
        UpdateElementalAttribute();
    }

    /// <summary>The badge compares the skill with what the character wears.</summary>
    public void UpdateElementalAttribute()
    {
        if (_skill is null) return;
        var own = WardrobeManager.Instance.GetElementalAttribute();
        var element = _skill.GetChainedValue(SkillChainedId.ELEMENTAL_ATTRIBUTE);
        SetElementalAttribute(element == OWN_ELEMENT ? own : 0);
    }

    /// <summary>Both by the clock of the game.</summary>
    public void StartCooldown(double start, double end) => CoolDown(Math.Max(0, end - Game.Clock.Now), end - start);
    public void StopCooldown() => CoolDown(0);

    protected override (string, string) BuildToolTip() =>
        _skill is null ? ("", "") : (LanguageManager.GetText(LanguageFile.SkillName, _skill.Id), LanguageManager.GetText(LanguageFile.SkillToolTip, _skill.Id));

    protected override void OnClick(PointerEvent e)
    {
        if (_skill is null) return;
        if (e.Button == MouseButton.Left) OnLeftClick?.Invoke(this);
        else if (e.Button == MouseButton.Right) OnRightClick?.Invoke(this);
    }

    protected override bool CanSwapWith(UISlotBase target) => target is UISpellSlot;

    protected override void SwapWith(UISlotBase target)
    {
        var (mine, other) = (_skill, ((UISpellSlot)target)._skill);
        ((UISpellSlot)target).Assign(mine);
        Assign(other);
    }
}
