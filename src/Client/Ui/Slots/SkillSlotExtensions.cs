using Talveria.Client.Combat;

namespace Talveria.Client.Ui;

/// <summary>
/// Brings a skill slot in line with what <see cref="SkillManager"/> knows. The slot gets a copy of the skill, because only the manager may change its
/// own.
/// </summary>
public static class SkillSlotExtensions
{
    /// <summary>Shows what stands in a place of the bar.</summary>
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

    /// <summary>Concerns only a slot that shows this skill.</summary>
    public static void UpdateSkillCooldown(this UISpellSlot slot, ushort skillId)
    {
        if (slot.GetSkill()?.Id != skillId) return;
        if (SkillManager.GetSkillCooldown(skillId) is { RemainTime: > 0 } cooldown) slot.StartCooldown(cooldown.StartTime, cooldown.EndTime);
        else slot.StopCooldown();
    }

    /// <summary>Dims a skill that can't be used now, as for want of mana, and drops one that is forgotten.</summary>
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
