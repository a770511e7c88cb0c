using Talveria.Client.Combat;

namespace Talveria.Client.Ui;

/// <summary>Updates skill slots from <see cref="SkillManager"/>. They get copies, so that nothing else changes the manager's skills.</summary>
public static class SkillSlotExtensions
{
    /// <summary>Shows the skill in a slot of the skill bar.</summary>
    public static void UpdateSkillBindSlot(this UISpellSlot slot, int slotId)
    {
        var id = SkillManager.GetSkillBind(slotId);
        if (id == SkillManager.NO_SKILL || SkillManager.GetSkill(id) is not { } skill)
        {
            slot.Unassign();
            return;
        }
        if (slot.GetSkill()?.Id == id) slot.UpdateData(skill.GetCopy());
        else slot.Assign(skill.GetCopy());
        slot.UpdateSkillCooldown(id);
    }

    /// <summary>Has no effect if the slot shows another skill.</summary>
    public static void UpdateSkillCooldown(this UISpellSlot slot, ushort skillId)
    {
        if (slot.GetSkill()?.Id != skillId) return;
        if (SkillManager.GetSkillCooldown(skillId) is { RemainTime: > 0 } cooldown) slot.StartCooldown(cooldown.StartTime, cooldown.EndTime);
        else slot.StopCooldown();
    }

    /// <summary>Marks the slot as busy if its skill cannot be used now, for example without mana. Clears it if the skill was removed.</summary>
    public static void UpdateSkillBindSlotState(this UISpellSlot slot)
    {
        if (slot.GetSkill() is not { } shown) return;
        if (SkillManager.GetSkill(shown.Id) is not { } skill)
        {
            slot.Unassign();
            return;
        }
        var isUsable = SkillManager.IsRequiredStat(skill, basic: false) == SkillRequirement.OK && skill.HasChainedId(SkillChainedId.LEARNED);
        slot.SetBusy(!isUsable);
    }
}
