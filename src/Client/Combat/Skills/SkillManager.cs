using Talveria.Client.World;
using static Talveria.Client.Combat.SkillChainedId;

namespace Talveria.Client.Combat;

/// <summary>The first reason why the player's character cannot use a skill.</summary>
public enum SkillRequirement { OK, ERROR, STAT, LEVEL, MANA, STAMINA, CLASS, EQUIPMENT }

/// <summary>The cooldown of a skill, in game time.</summary>
public readonly record struct CooldownData(ushort Id, double StartTime, double EndTime)
{
    public double RemainTime => EndTime - Game.Clock.Now;
}

/// <summary>The skills of the player's character, the skill bar and the cooldowns. Every scene change clears them.</summary>
public static partial class SkillManager
{
    public const int BIND_SLOTS = 10;

    /// <summary>An empty slot of the skill bar, or no selection.</summary>
    public const ushort NO_SKILL = ushort.MaxValue;

    static readonly SortedList<int, Skill> s_skills = [];
    static readonly Dictionary<int, CooldownData> s_cooldowns = [];
    static readonly ushort[] s_binds = [.. Enumerable.Repeat(NO_SKILL, BIND_SLOTS)];

    [RunAtStart]
    static void Init()
    {
        Game.OnRestart(Clear);
        SceneLoader.OnLoadScene.AddPermanentListener(static _ => Clear());
        PacketReceiver.RegisterHandler(PacketCode.SKILLS, HandleSkillList);
        PacketReceiver.RegisterHandler(PacketCode.SKILL_UPDATE, HandleSkillUpdate);
        PacketReceiver.RegisterHandler(PacketCode.SKILL_BIND, HandleSkillBind);
        PacketReceiver.RegisterHandler(PacketCode.SKILL_CD, HandleSkillCooldown);
        WorldCallbacks.GetSkillSpeed = static id => GetSkill(id)?.GetChainedValue(ATTACK_SPEED) ?? 0;
    }

    static void Clear()
    {
        s_skills.Clear();
        s_cooldowns.Clear();
        Array.Fill(s_binds, NO_SKILL);
        SelectedSkill = NO_SKILL;
    }

    /// <summary>The server has sent all skills.</summary>
    public static Signal OnSkillInit { get; } = new();

    /// <summary>A skill was added or changed.</summary>
    public static Signal<ushort> OnSkillAdd { get; } = new();
    public static Signal<ushort> OnSkillRemove { get; } = new();

    /// <summary>The skill bar has changed.</summary>
    public static Signal OnSkillBindInit { get; } = new();

    /// <summary>Skills may have become usable or unusable.</summary>
    public static Signal OnSkillBindState => Channels.SkillBindState;
    public static Signal<ushort> OnSkillCooldown { get; } = new();
    public static Signal<ushort> OnSkillSelect { get; } = new();

    public static void SkillBindState() => OnSkillBindState.Invoke();

    // Skills

    /// <summary>The skill of the next attack.</summary>
    public static ushort SelectedSkill { get; private set; } = NO_SKILL;

    public static IReadOnlyDictionary<int, Skill> GetSkills() => s_skills;
    public static int GetSkillCount() => s_skills.Count;
    public static Skill? GetSkill(int id) => s_skills.GetValueOrDefault(id);

    /// <summary>All skills, the learned ones first.</summary>
    public static List<Skill> GetSortedList() => [.. s_skills.Values.OrderBy(static skill => !skill.IsLearned)];

    public static void AddSkill(Skill skill) => s_skills[skill.Id] = skill;

    public static void SelectSkill(ushort id)
    {
        SelectedSkill = id;
        OnSkillSelect.Invoke(id);
    }

    static void HandleSkillList(InPacket packet)
    {
        s_skills.Clear();
        foreach (var skill in packet.ReadToEnd(static p => p.GetSkill())) AddSkill(skill);
        SkillBindState();
        OnSkillInit.Invoke();
        SelectFirstIfNone();
    }

    static void HandleSkillUpdate(InPacket packet)
    {
        var id = packet.GetUInt16();
        var isRemoved = packet.GetBool();
        if (isRemoved) s_skills.Remove(id);
        else AddSkill(new(id, packet));
        (isRemoved ? OnSkillRemove : OnSkillAdd).Invoke(id);
        SkillBindState();
    }

    // Requirements

    public static SkillRequirement IsRequiredStat(ushort skillId, bool basic) => IsRequiredStat(GetSkill(skillId), basic);

    /// <summary>The first requirement of a skill that the player's character does not meet.</summary>
    /// <param name="basic">Checks only stats, level and class, not mana, stamina and equipment.</param>
    public static SkillRequirement IsRequiredStat(Skill? skill, bool basic)
    {
        if (skill is null) return SkillRequirement.ERROR;
        for (byte stat = 0; stat < CharacterStats.Max; stat++)
            if (CharacterManager.GetStat(stat) < skill.GetChainedValue(REQUIRED_STRENGTH + stat)) return SkillRequirement.STAT;

        if (CharacterManager.Level < skill.GetChainedValue(REQUIRED_LEVEL)) return SkillRequirement.LEVEL;
        if (!CharacterManager.IsChangeUP(skill.GetChainedValue(REQUIRED_CHANGEUP))) return SkillRequirement.CLASS;
        if (basic) return SkillRequirement.OK;
        if (UserManager.GetPower(UnitPower.Mana) < skill.GetChainedValue(MANA)) return SkillRequirement.MANA;
        if (UserManager.GetPower(UnitPower.Stamina) < skill.GetChainedValue(STAMINA)) return SkillRequirement.STAMINA;
        return skill.HasChainedId(DISABLED) ? SkillRequirement.EQUIPMENT : SkillRequirement.OK;
    }

    /// <summary>Whether the player's character can use a skill now. If mana is missing, uses a mana potion for the next attempt.</summary>
    public static bool IsAllowedToUseSkill(ushort skillId)
    {
        if (GetSkill(skillId) is not { IsLearned: true } skill) return false;
        var requirement = IsRequiredStat(skill, basic: false);
        if (requirement == SkillRequirement.MANA) UserManager.ManaPotionUse();
        return requirement == SkillRequirement.OK;
    }

    // The skill bar

    public static ushort GetSkillBind(int slotId) => (uint)slotId < BIND_SLOTS ? s_binds[slotId] : NO_SKILL;

    /// <summary>The first empty slot of the skill bar, or -1.</summary>
    public static int GetFreeSkillBindSlot() => Array.IndexOf(s_binds, NO_SKILL);

    public static void BindSkill(ushort skillId) => BindSkill(GetFreeSkillBindSlot(), skillId);

    /// <summary>Puts a skill into a slot, and removes it from any other. <see cref="NO_SKILL"/> empties the slot.</summary>
    public static void BindSkill(int slotId, ushort skillId)
    {
        if ((uint)slotId >= BIND_SLOTS || s_binds[slotId] == skillId) return;
        s_binds.AsSpan().Replace(skillId, NO_SKILL);
        s_binds[slotId] = skillId;
        SendSkillBind();
        NotifyBindsChanged();
    }

    public static void SendSkillBind()
    {
        var packet = OutPacket.Create(PacketCode.SKILL_BIND);
        foreach (var id in s_binds) packet.AddUInt16(id);
        packet.Send();
    }

    static void HandleSkillBind(InPacket packet)
    {
        for (var slot = 0; slot < BIND_SLOTS; slot++) s_binds[slot] = packet.GetUInt16();
        NotifyBindsChanged();
    }

    static void NotifyBindsChanged()
    {
        OnSkillBindInit.Invoke();
        SkillBindState();
        SelectFirstIfNone();
    }

    /// <summary>Selects the first skill of the skill bar if no learned skill is selected, for example after entering the game.</summary>
    static void SelectFirstIfNone()
    {
        if (GetSkill(AutoAttack.PlayerSkill) is { IsLearned: true }) return;
        foreach (var id in s_binds)
        {
            if (GetSkill(id) is not { IsLearned: true }) continue;
            SelectSkill(id);
            return;
        }
    }

    // Cooldowns

    public static CooldownData? GetSkillCooldown(ushort id) => s_cooldowns.TryGetValue(id, out var cooldown) ? cooldown : null;
    public static bool IsSkillCooldown(ushort id) => GetSkillCooldown(id) is { RemainTime: > 0 };

    /// <summary>Starts the skill's own cooldown, if it has one.</summary>
    public static void SetSkillCooldown(ushort id)
    {
        if (GetSkill(id)?.GetChainedValue(COOLDOWN) is > 0 and var milliseconds) SetSkillCooldown(id, milliseconds / 1000f);
    }

    public static void SetSkillCooldown(ushort id, float seconds)
    {
        s_cooldowns[id] = new(id, Game.Clock.Now, Game.Clock.Now + seconds);
        OnSkillCooldown.Invoke(id);
    }

    static void HandleSkillCooldown(InPacket packet) => SetSkillCooldown(packet.GetUInt16(), packet.GetFloat());
}
