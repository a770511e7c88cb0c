using System.Numerics;
using Talveria.Client.Items;
using Talveria.Client.Map;
using Talveria.Client.World;
using static Talveria.Client.Combat.SkillChainedId;

namespace Talveria.Client.Combat;

/// <summary>The automatic hunt. It attacks, heals and loots through the same methods as the player's clicks.</summary>
partial class AutoAttackProc
{
    /// <summary>The longest path to a monster that the hunt takes, in cells. A monster may be near, but across a river.</summary>
    const int LONGEST_DETOUR = 20;

    /// <summary>Seconds without a monster after which the hunt reports a lull.</summary>
    const double LULL = 3;

    /// <summary>Within this many cells the character counts as back if another player stands on its spot.</summary>
    const float BESIDE_SPOT = 3;

    /// <summary>Monsters that the hunt ignores for a while, because they are unreachable or in a safe zone.</summary>
    readonly TemporarySet<uint> _hopeless = new(8);

    /// <summary>The spot where the hunt began.</summary>
    Vector3 _initialPosition;

    /// <summary>When the character was last on that spot, or last set out for it.</summary>
    double _initialPositionTime;

    /// <summary>The hunt is moving the character back to that spot.</summary>
    bool _isMovingToInitialPosition;

    // When each of the regular checks ran last.
    double _updateLocationTime, _updateBuffItemTime, _updateAutoRepairTime, _updateAutoPotionTime, _updatePetChangeTime, _updateMainTime;

    /// <summary>When the hunt last picked something up.</summary>
    double _updateAutoLootTime;

    /// <summary>When the hunt last had a target.</summary>
    double _lastFoeTime;

    /// <summary>The state that <see cref="OnIdleChange"/> last reported.</summary>
    bool _isLull;

    /// <summary>The hunt has had a target, or has explained why it has none.</summary>
    bool _hasExplained;

    // These messages are shown only once.
    bool _hasExplainedReturn, _hasExplainedSkills;

    /// <summary>The pet that was equipped when the hunt began.</summary>
    ushort _petId = Item.Empty;

    static double Now => Game.Clock.Now;

    /// <summary>Only these classes have a healing skill.</summary>
    public static bool IsHealer => CharacterManager.ClassData.Id is CharacterClass.Elf or CharacterClass.Mage;

    /// <summary>True when the hunt has had no target for a while, false when it has one again.</summary>
    public static Signal<bool> OnIdleChange { get; } = new();

    internal static bool IsIgnored(uint id) => Instance._hopeless.Contains(id);

    /// <summary>Ignores a monster for a while, so that the hunt selects another one.</summary>
    internal static void IgnoreTarget(uint id)
    {
        Instance._hopeless.Add(id);
        EndFollowing();
        ViewportManager.RemoveTarget(id);
    }

    internal void BeginHunt()
    {
        _hopeless.Clear();
        _lastFoeTime = Now;
        _isLull = false;
        _hasExplained = false;
        EndFollowing();
        if (ViewportManager.Me is { } me)
        {
            me.SetMoving(false);
            _initialPosition = me.Position;
            _initialPositionTime = Now;
        }
        _isMovingToInitialPosition = false;
        _updateBuffItemTime = Now;
        _updateAutoRepairTime = Now;
        _updateAutoPotionTime = Now;
        _updateAutoLootTime = Now;
        _updatePetChangeTime = Now;
        _petId = WardrobeManager.Instance.GetItemID(EquipmentType.PET);
        if (_hasExplainedSkills || AutoAttack.Skill.Any(static id => id != 0)) return;
        _hasExplainedSkills = true;
        Channels.EventMessage.Invoke(T("Auto hunt strikes without skills. Choose some for it under Z."), Theme.Bone);
    }

    /// <param name="isBusy">The character cannot start anything new in this frame.</param>
    void UpdateHunt(WorldPlayer me, bool isBusy)
    {
        var isStickIdle = !StickController.IsMoving;
        if (isStickIdle && IsDue(ref _updateLocationTime, 2)) WalkBackToSpot(me);
        if (IsDue(ref _updateBuffItemTime, 5)) UseBuffItems();
        if (IsDue(ref _updateAutoRepairTime, 1)) Repair();
        if (IsDue(ref _updateAutoPotionTime, 0.5)) DrinkWhenHurt();
        if (AutoAttack.AutoPetChange && IsDue(ref _updatePetChangeTime, 5)) ChangePet();
        if (isBusy) return;
        if (me.IsMove && IsSentElsewhere(me))
        {
            // The hunt looks for no monsters on the way, so this is not a lull.
            _lastFoeTime = Now;
            UpdateLull(null);
            // Loot beside the path would make the character turn around. With the stick, the player can simply walk on.
            if (isStickIdle) return;
        }
        if (Now - _updateAutoLootTime > 1 && LootManager.AutoLoot(AutoAttack.IsLootable)) _updateAutoLootTime = Now;
        else if (isStickIdle && !me.IsMove && IsDue(ref _updateMainTime, 0.1)) BuffHealOrAttack(me);
    }

    /// <summary>True while the player moves the character, or has sent it to something like an NPC or a chest.</summary>
    bool IsSentElsewhere(WorldPlayer me) => me.IsWalkByPlayer || Plan is { Foe: null, IsLoot: false };

    /// <summary>True once per <paramref name="period"/> seconds.</summary>
    static bool IsDue(ref double last, double period)
    {
        if (Now - last <= period) return false;
        last = Now;
        return true;
    }

    // Regular checks

    void WalkBackToSpot(WorldPlayer me)
    {
        if (!me.IsMove) _isMovingToInitialPosition = false;
        if (AutoAttack.GetTimeToGoBack() == 0) return;
        var distance = WorldData.DistanceFloor(me.Position, _initialPosition);
        var isThere = distance == 0 || distance < BESIDE_SPOT && IsTaken(me, _initialPosition);
        if (isThere || IsSentElsewhere(me)) _initialPositionTime = Now;
        if (Now - _initialPositionTime <= AutoAttack.GetTimeToGoBack()) return;
        // Limits path searches to a few per second.
        if (!me.IsPathFindingEnabled()) return;
        _isMovingToInitialPosition = me.FindPath(_initialPosition, WalkSource.Plan);
        _initialPositionTime = Now;
        // A plan must search a new path from there.
        _destination = null;
        // Near the spot, the return needs no explanation.
        if (_hasExplainedReturn || !_isMovingToInitialPosition || distance <= AutoAttack.GetAttackRange()) return;
        _hasExplainedReturn = true;
        Channels.EventMessage.Invoke(T("Auto hunt goes back to where it began. Z sets when, or that it stays."), Theme.Bone);
    }

    static void DrinkWhenHurt()
    {
        if (UserManager.GetPowerPercent(UnitPower.Life) < AutoAttack.UsePotionPercent) UserManager.HPPotionUse();
    }

    static void UseBuffItems()
    {
        foreach (var item in AutoAttack.BuffItem)
            if (item?.GetChainedFlagValue(ItemChainedFlag.BUFF, 0, -1) is >= 0 and var buff && !BuffManager.HasBuff((ushort)buff))
                UserManager.UseAutomatically(item.Id);
    }

    static void Repair()
    {
        if (AutoAttack.AutoRepairPercent != 0) WardrobeManager.Instance.AutoRepair(AutoAttack.AutoRepairPercent);
        if (AutoAttack.AutoRepairPetPercent != 0) TovraManager.Instance.AutoRepair(AutoAttack.AutoRepairPetPercent);
    }

    void ChangePet()
    {
        if (_petId == Item.Empty || WardrobeManager.Instance.GetItem(EquipmentType.PET) is not null) return;
        if (InventoryManager.Instance.SearchItem(_petId) is >= 0 and var slot)
            UserManager.StorageItemMove(StorageType.Inventory, slot, StorageType.Wardrobe, EquipmentType.PET);
    }

    // Fighting

    void BuffHealOrAttack(WorldPlayer me)
    {
        if (me.IsSafe())
        {
            AutoAttack.StartStopAutoAttack(false);
            Channels.ShowError(T("You cannot hunt in a safe place."));
            return;
        }
        var target = ViewportManager.FindUnit(ViewportManager.Target);
        if (target is not null && !IsInRange(me, target)) ViewportManager.Target = ViewportManager.NO_TARGET;
        if (!Buff(me) && !Heal(me)) Attack(me);
    }

    static bool IsInRange(WorldPlayer me, WorldUnit unit) => WorldData.DistanceFloor(me.Position, unit.Position) <= AutoAttack.GetAttackRange();

    static bool IsReady(ushort id) => !SkillManager.IsSkillCooldown(id) && SkillManager.IsAllowedToUseSkill(id);

    static bool Buff(WorldPlayer me)
    {
        foreach (var id in AutoAttack.Buff)
        {
            if (id == 0 || SkillManager.GetSkill(id) is not { } skill) continue;
            if (!skill.IsBuff || !IsReady(id)) continue;
            if (skill.GetChainedValue(BUFF_ID) != 0 && FindWithoutBuff(me, skill) is { } receiver && UseOn(id, receiver)) return true;
        }
        return false;
    }

    /// <summary>A unit without the skill's buff: first the player's character, then party members, then summoned creatures.</summary>
    static WorldUnit? FindWithoutBuff(WorldPlayer me, Skill skill)
    {
        var buff = (ushort)skill.GetChainedValue(BUFF_ID);
        var group = (ushort)skill.GetChainedValue(BUFF_GROUP_ID);
        if (!me.HasBuffOrGroup(buff, group)) return me;
        if (skill.GetChainedValue(TARGET_TYPE) == SkillTargetType.NONE) return null;
        return WorldCallbacks.GetPartyMembers().Select(ViewportManager.FindPlayer).OfType<WorldUnit>()
            .Concat(ViewportManager.FindSummonedMonsters(me))
            .FirstOrDefault(unit => unit != me && !WorldManager.IsWall(me, unit) && !unit.HasBuffOrGroup(buff, group));
    }

    static bool Heal(WorldPlayer me)
    {
        if (!IsHealer) return false;
        var skill = SkillManager.GetSkill(SkillDef.HEAL) ?? SkillManager.GetSkill(SkillDef.BEGINNER_HEAL);
        if (skill is null || !IsReady(skill.Id)) return false;
        return FindWounded(me) is { } receiver && UseOn(skill.Id, receiver);
    }

    static WorldUnit? FindWounded(WorldPlayer me)
    {
        var percent = AutoAttack.AutoHealingPercent;
        var partyPercent = AutoAttack.AutoPartyHealingPercent;
        if (partyPercent != 0 && WorldCallbacks.FindLowestHPMember(partyPercent, AutoAttack.GetAttackRange()) is { } member) return member;
        // A rule of the game: creatures are healed at or below the percentage, the character only below it.
        WorldUnit? weakest = null;
        foreach (var creature in ViewportManager.FindSummonedMonsters(me))
            if (creature.HP <= (weakest?.HP ?? percent) && IsInRange(me, creature) && !WorldManager.IsWall(me, creature)) weakest = creature;
        return weakest ?? (UserManager.GetPowerPercent(UnitPower.Life) < percent ? me : null);
    }

    static bool UseOn(ushort skill, WorldUnit receiver)
    {
        AutoAttack.SelectSkill(skill);
        // A skill without a target affects the character itself, and the hunt keeps its target.
        if (receiver.IsMe) return AttackManager.ProcessAttack(ViewportManager.NO_TARGET, true, AttackManager.NoPoint);
        ViewportManager.Target = receiver.ID;
        return AttackManager.ProcessAttack(receiver.ID, true, AttackManager.NoPoint);
    }

    void Attack(WorldPlayer me)
    {
        ChooseTarget();
        var skill = ChooseSkill();
        AutoAttack.SelectSkill(skill);
        var foe = ViewportManager.FindUnit(ViewportManager.Target);
        var hidden = foe is null ? ViewportManager.GetHiddenTarget() : null;
        UpdateLull(foe ?? hidden);
        if (hidden is not null) BeingFollowHidden(me, hidden);
        if (foe is null || skill == 0 && !AutoAttack.RegularAttack) return;
        if (AttackManager.ProcessAttack(ViewportManager.Target, skill != 0, AttackManager.NoPoint)) AutoAttack.LastSkillUse[skill] = Now;
    }

    static void ChooseTarget()
    {
        var isMonster = ViewportManager.FindCreature(ViewportManager.Target) is { Type: WorldObjectType.Creature, IsSummoned: false };
        if (!isMonster && ViewportManager.Target != ViewportManager.NO_TARGET) ViewportManager.Target = ViewportManager.NO_TARGET;
        // Some skills work only on a monster with a certain debuff, so such a monster is preferred.
        foreach (var id in AutoAttack.Skill.AsSpan(1))
            if (SkillDef.RequiredDebuff(id) is not null && SkillManager.IsAllowedToUseSkill(id) && AttackManager.UpdateAutoTarget(id)) break;
        if (ViewportManager.Target == ViewportManager.NO_TARGET) AttackManager.UpdateAutoTarget(0);
    }

    void UpdateLull(WorldUnit? foe)
    {
        if (foe is not null)
        {
            _lastFoeTime = Now;
            _hasExplained = true;
        }
        var isLull = Now - _lastFoeTime > LULL;
        if (isLull == _isLull) return;
        _isLull = isLull;
        OnIdleChange.Invoke(isLull);
        if (isLull && !_hasExplained) ExplainLull();
    }

    void ExplainLull()
    {
        var foes = ViewportManager.UnitList.Where(MouseAttack.IsFoe).ToList();
        if (foes.Count == 0) return;
        _hasExplained = true;
        if (foes.TrueForAll(static foe => foe is WorldPlayer)) Channels.ShowError(T("Auto hunt fights no people. Click your foe."));
        else Channels.ShowError(T("Nobody within {0} steps. Begin Auto hunt closer to the beasts.", AutoAttack.GetAttackRange()));
    }

    /// <summary>The first skill whose conditions hold, else the main skill; 0 means the weapon.</summary>
    static ushort ChooseSkill()
    {
        var around = 0;
        var attacking = 0;
        ViewportManager.GetMonstersNearMe(ref around, ref attacking);
        for (var k = 0; k < AutoAttack.MaxSkillData; k++)
        {
            var id = AutoAttack.Skill[k + 1];
            var data = AutoAttack.SkillData[k];
            if (id == 0 || !IsReady(id) || !data.IsConditionMet(around, attacking)) continue;
            if (!SkillDef.WorksOn(id, ViewportManager.FindCreature(ViewportManager.Target))) continue;
            if (!AutoAttack.LastSkillUse.TryGetValue(id, out var last) || Now >= last + data.Delay) return id;
        }
        return MainSkill();
    }

    /// <summary>The main skill, or 0 for the weapon if it can't be used, as without mana. On cooldown, casters wait, since a walk into melee takes longer.</summary>
    static ushort MainSkill()
    {
        var id = AutoAttack.Skill[0];
        if (!SkillManager.IsAllowedToUseSkill(id)) return 0;
        return SkillManager.IsSkillCooldown(id) && !AttackManager.HasMagicWeapon ? (ushort)0 : id;
    }
}
