using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.World;

namespace Talveria.Client.Ui;

/// <summary>
/// Lets slots show places of the skill bar, with their cooldowns and whether they can be used:
/// <c>With = [new SkillBindView(_slots)]</c>. A slot that the player empties frees its place.
/// </summary>
public sealed class SkillBindView(UISpellSlot[] slots) : Component
{
    /// <summary>Slots are also emptied to show something else, which frees no place.</summary>
    bool _isShowing;

    /// <summary>The place that the first slot shows.</summary>
    public int FirstBind
    {
        get;
        set
        {
            field = value;
            ShowBinds();
        }
    }

    protected override void OnCreate()
    {
        foreach (var slot in slots) slot.OnUnassign += Free;
        Listen(SkillManager.OnSkillBindInit, ShowBinds);
        Listen(SkillManager.OnSkillInit, ShowBinds);
        Listen(SkillManager.OnSkillAdd, _ => ShowBinds());
        Listen(SkillManager.OnSkillBindState, ShowStates);
        Listen(SkillManager.OnSkillCooldown, ShowCooldown);
        Listen(WardrobeManager.OnItemUpdateEvent, (place, _) => ShowElements(place));
        Listen(WardrobeManager.OnItemRemoveEvent, ShowElements);
        ShowBinds();
    }

    /// <summary>Hidden slots do not follow the fight, so they catch up when they show again.</summary>
    protected override void OnEnable() => ShowBinds();

    void Free(UISpellSlot slot)
    {
        if (!_isShowing) SkillManager.BindSkill(slot.Id, SkillManager.NO_SKILL);
    }

    void ShowBinds()
    {
        _isShowing = true;
        for (var i = 0; i < slots.Length; i++)
        {
            slots[i].Id = FirstBind + i;
            slots[i].UpdateSkillBindSlot(slots[i].Id);
        }
        _isShowing = false;
        ShowStates();
    }

    void ShowStates()
    {
        _isShowing = true;
        if (Node.ActiveInTree)
            foreach (var slot in slots) slot.UpdateSkillBindSlotState();
        _isShowing = false;
    }

    void ShowCooldown(ushort skillId)
    {
        if (!Node.ActiveInTree) return;
        foreach (var slot in slots) slot.UpdateSkillCooldown(skillId);
    }

    void ShowElements(int changedPlace)
    {
        if (changedPlace != EquipmentType.PENTAGRAM) return;
        foreach (var slot in slots) slot.UpdateElementalAttribute();
    }
}

/// <summary>A slot of a <see cref="SkillBindView"/> that the player arranges: skills are dropped on it, change places, or are dragged away.</summary>
public sealed class SkillBindSlot : UISpellSlot
{
    public SkillBindSlot() : base(60) => (IsDragAndDropEnabled, AllowThrowAway) = (true, true);

    /// <summary>The slot takes drops also while it is busy, which only says that its skill can't be used just now.</summary>
    protected override bool TakesDrops => true;

    protected override void Take(UISlotBase source)
    {
        if ((source as UISpellSlot)?.GetSkill() is not { } skill) return;
        var former = SkillManager.GetSkillBind(Id);
        SkillManager.BindSkill(Id, skill.Id);
        if (source is SkillBindSlot && source.Id != Id) SkillManager.BindSkill(source.Id, former);
    }
}
