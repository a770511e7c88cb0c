using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.World;

namespace Talveria.Client.Ui;

/// <summary>
/// Fills slots from the skill bar, with cooldowns and whether the skills can be used: <c>With = [new SkillBindView(_slots)]</c>.
/// If the player clears a slot, its skill is removed from the bar.
/// </summary>
public sealed class SkillBindView(UISpellSlot[] slots) : Component
{
    /// <summary>True while this view fills its slots. Clearing a slot must not remove the player's skill from the bar then.</summary>
    bool _isUpdating;

    /// <summary>The index in the skill bar that the first slot shows.</summary>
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
        foreach (var slot in slots) slot.OnUnassign += Unbind;
        Listen(SkillManager.OnSkillBindInit, ShowBinds);
        Listen(SkillManager.OnSkillInit, ShowBinds);
        Listen(SkillManager.OnSkillAdd, _ => ShowBinds());
        Listen(SkillManager.OnSkillBindState, ShowStates);
        Listen(SkillManager.OnSkillCooldown, ShowCooldown);
        Listen(WardrobeManager.OnItemUpdateEvent, (slot, _) => ShowElements(slot));
        Listen(WardrobeManager.OnItemRemoveEvent, ShowElements);
        ShowBinds();
    }

    /// <summary>Hidden slots skip changes of state and cooldown.</summary>
    protected override void OnEnable() => ShowBinds();

    void Unbind(UISpellSlot slot)
    {
        if (!_isUpdating) SkillManager.BindSkill(slot.Id, SkillManager.NO_SKILL);
    }

    void ShowBinds()
    {
        _isUpdating = true;
        for (var i = 0; i < slots.Length; i++)
        {
            slots[i].Id = FirstBind + i;
            slots[i].UpdateSkillBindSlot(slots[i].Id);
        }
        _isUpdating = false;
        ShowStates();
    }

    void ShowStates()
    {
        _isUpdating = true;
        if (Node.ActiveInTree)
            foreach (var slot in slots) slot.UpdateSkillBindSlotState();
        _isUpdating = false;
    }

    void ShowCooldown(ushort skillId)
    {
        if (!Node.ActiveInTree) return;
        foreach (var slot in slots) slot.UpdateSkillCooldown(skillId);
    }

    void ShowElements(int changedSlot)
    {
        if (changedSlot != EquipmentType.PENTAGRAM) return;
        foreach (var slot in slots) slot.UpdateElementalAttribute();
    }
}

/// <summary>A slot of a <see cref="SkillBindView"/> whose skill the player can set, swap or remove by dragging.</summary>
public sealed class SkillBindSlot : UISpellSlot
{
    public SkillBindSlot() : base(60) => (IsDragAndDropEnabled, AllowThrowAway) = (true, true);

    /// <summary>A busy slot accepts drops too: busy only means that its skill cannot be used right now.</summary>
    protected override bool TakesDrops => true;

    protected override void Take(UISlotBase source)
    {
        if ((source as UISpellSlot)?.GetSkill() is not { } skill) return;
        var former = SkillManager.GetSkillBind(Id);
        SkillManager.BindSkill(Id, skill.Id);
        if (source is SkillBindSlot && source.Id != Id) SkillManager.BindSkill(source.Id, former);
    }
}
