using System.Numerics;
using Talveria.Client.Items;
using Talveria.Client.Map;
using Talveria.Client.World;
using static Talveria.Client.Combat.SkillChainedId;

namespace Talveria.Client.Combat;

// The hunt: it decides what a player would do, and does it the same way
partial class AutoAttackProc
{
    /// <summary>The type of the skills that leave a buff on a friend.</summary>
    public const int BUFF_SKILL = 1;

    /// <summary>Cells that the hunt walks at most to a foe which may be near, but beyond a river.</summary>
    const int LONGEST_DETOUR = 20;

    /// <summary>Seconds without a foe until the hunt says so.</summary>
    const double LULL = 3;

    /// <summary>Those whom the hunt could not fight, since there is no way to them or they stand on safe ground.</summary>
    readonly LeftOut<uint> _hopeless = new(8);

    Vector3 _initialPosition;
    double _initialPositionTime, _updateLocationTime, _updateBuffItemTime, _updateAutoRepairTime;
    double _updateAutoPotionTime, _updatePetChangeTime, _updateAutoLootTime, _updateMainTime, _lastFoeTime;
    bool _isMovingToInitialPosition, _isLull;

    /// <summary>This hunt has met somebody, or who sees monsters that it leaves alone has read why.</summary>
    bool _hasExplained;

    /// <summary>Who led the hunt elsewhere has read why it went back.</summary>
    bool _hasToldWay;

    /// <summary>Who chose no skills for the hunt has read where that is done.</summary>
    bool _hasToldSkills;
    ushort _petId = Item.Empty;

    static double Now => Game.Clock.Now;

    /// <summary>Only these classes heal by a skill.</summary>
    public static bool IsHealer => CharacterManager.ClassData.Id is CharacterClass.Elf or CharacterClass.Mage;

    /// <summary>Whether the hunt finds nobody to fight.</summary>
    public static Signal<bool> OnLull { get; } = new();

    internal static bool IsHopeless(uint id) => Instance._hopeless.Contains(id);

    /// <summary>The hunt turns to others for a while.</summary>
    internal static void GiveUp(uint id)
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
        if (_hasToldSkills || AutoAttack.Skill.Any(static id => id != 0)) return;
        _hasToldSkills = true;
        Channels.EventMessage.Invoke(T("Auto hunt strikes without skills. Choose some for it under Z."), Theme.Bone);
    }

    /// <param name="isBusy">The character can begin nothing new in this frame.</param>
    void UpdateHunt(WorldPlayer? me, bool isBusy)
    {
        var isIdle = !StickController.IsMoving;
        if (isIdle && me is not null && Every(ref _updateLocationTime, 2)) ReturnToSpot(me);
        if (Every(ref _updateBuffItemTime, 5)) UseBuffItems();
        if (Every(ref _updateAutoRepairTime, 1)) Repair();
        if (Every(ref _updateAutoPotionTime, 0.5) && UserManager.GetPowerPercent(UnitPower.Life) < AutoAttack.UsePotionPercent) UserManager.HPPotionUse();
        if (AutoAttack.AutoPetChange && Every(ref _updatePetChangeTime, 5)) ChangePet();
        if (me is null || isBusy) return;
        if (me is { IsMove: true, IsOwnWalk: true })
        {
            // On the way it seeks nobody, so it cannot say that nobody is near.
            _lastFoeTime = Now;
            NoteFoe(null);
        }
        if (Now - _updateAutoLootTime > 1 && LootManager.AutoLoot(AutoAttack.IsLootable)) _updateAutoLootTime = Now;
        else if (isIdle && !me.IsMove && Every(ref _updateMainTime, 0.1)) Act(me);
    }

    static bool Every(ref double last, double period)
    {
        if (Now - last <= period) return false;
        last = Now;
        return true;
    }

    // Care

    void ReturnToSpot(WorldPlayer me)
    {
        if (!me.IsMove) _isMovingToInitialPosition = false;
        if (AutoAttack.GetTimeToGoBack() == 0) return;
        var distance = WorldData.DistanceFloor(me.Position, _initialPosition);
        // A spot that somebody else stands on counts as reached from beside it.
        var isThere = distance == 0 || distance < 3 && IsTaken(me, _initialPosition);
        var isSentElsewhere = me.IsOwnWalk || Plan is { Foe: null, Stays: true };
        if (isThere || isSentElsewhere) _initialPositionTime = Now;
        if (Now - _initialPositionTime <= AutoAttack.GetTimeToGoBack() || !me.IsPathFindingEnabled()) return;
        _isMovingToInitialPosition = me.FindPath(_initialPosition, WalkSource.Hunt);
        _initialPositionTime = Now;
        _searched = null;
        // So far away no foe of the spot has lured it.
        if (_hasToldWay || !_isMovingToInitialPosition || distance <= AutoAttack.GetAttackRange()) return;
        _hasToldWay = true;
        Channels.EventMessage.Invoke(T("Auto hunt goes back to where it began. Z sets when, or that it stays."), Theme.Bone);
    }

    static void UseBuffItems()
    {
        foreach (var item in AutoAttack.BuffItem)
            if (item?.GetChainedFlagValue(ItemChainedFlag.BUFF, 0, -1) is >= 0 and var buff && !BuffManager.HasBuff((ushort)buff))
                UserManager.UseByItself(item.Id);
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

    // The fight

    void Act(WorldPlayer me)
    {
        if (me.IsSafe())
        {
            AutoAttack.StartStopAutoAttack(false);
            Channels.Complain(T("You cannot hunt in a safe place."));
            return;
        }
        if (ViewportManager.FindUnit(ViewportManager.Target) is { } target && !IsInRange(me, target)) ViewportManager.Target = ViewportManager.NO_TARGET;
        if (!Buff(me) && !Heal(me)) Attack(me);
    }

    static bool IsInRange(WorldPlayer me, WorldUnit unit) => WorldData.DistanceFloor(me.Position, unit.Position) <= AutoAttack.GetAttackRange();

    static bool IsReady(ushort id) => !SkillManager.IsSkillCooldown(id) && SkillManager.IsAllowedToUseSkill(id);

    static bool Buff(WorldPlayer me)
    {
        foreach (var id in AutoAttack.Buff)
        {
            if (id == 0 || SkillManager.GetSkill(id) is not { } skill || skill.GetChainedValue(TYPE) != BUFF_SKILL || !IsReady(id)) continue;
            if (skill.GetChainedValue(BUFF_ID) != 0 && FindUnblessed(me, skill) is { } receiver && Help(id, receiver)) return true;
        }
        return false;
    }

    /// <summary>Who lacks what a skill gives: the own character first, then its party, then what it has called.</summary>
    static WorldUnit? FindUnblessed(WorldPlayer me, Skill skill)
    {
        var (buff, group) = ((ushort)skill.GetChainedValue(BUFF_ID), (ushort)skill.GetChainedValue(BUFF_GROUP_ID));
        if (!me.HasBuffOrGroup(buff, group)) return me;
        if (skill.GetChainedValue(TARGET_TYPE) == SkillTargetType.NONE) return null;
        return WorldQuestions.GetPartyMembers().Select(ViewportManager.FindPlayer).OfType<WorldUnit>().Concat(ViewportManager.FindSummonedMonsters(me))
            .FirstOrDefault(unit => unit != me && !WorldManager.IsWall(me, unit) && !unit.HasBuffOrGroup(buff, group));
    }

    static bool Heal(WorldPlayer me)
    {
        if (!IsHealer || (SkillManager.GetSkill(SkillDef.HEAL) ?? SkillManager.GetSkill(SkillDef.BEGINNER_HEAL)) is not { } skill) return false;
        return SkillManager.IsAllowedToUseSkill(skill.Id) && FindWounded(me) is { } receiver && Help(skill.Id, receiver);
    }

    static WorldUnit? FindWounded(WorldPlayer me)
    {
        var (percent, partyPercent) = (AutoAttack.AutoHealingPercent, AutoAttack.AutoPartyHealingPercent);
        if (partyPercent != 0 && WorldQuestions.FindLowestHPMember(partyPercent, AutoAttack.GetAttackRange()) is { } member) return member;
        WorldUnit? weakest = null;
        foreach (var creature in ViewportManager.FindSummonedMonsters(me))
            if (creature.HP <= (weakest?.HP ?? percent) && IsInRange(me, creature) && !WorldManager.IsWall(me, creature)) weakest = creature;
        return weakest ?? (UserManager.GetPowerPercent(UnitPower.Life) < percent ? me : null);
    }

    static bool Help(ushort skill, WorldUnit receiver)
    {
        AutoAttack.SelectSkill(skill);
        if (!receiver.IsMe) ViewportManager.Target = receiver.ID;
        return AttackManager.ProcessAttack(receiver.IsMe ? ViewportManager.NO_TARGET : receiver.ID, true, AttackManager.NoPoint);
    }

    void Attack(WorldPlayer me)
    {
        if (ViewportManager.Target != ViewportManager.NO_TARGET
            && ViewportManager.FindCreature(ViewportManager.Target) is not { Type: WorldObjectType.Creature, IsSummoned: false })
            ViewportManager.Target = ViewportManager.NO_TARGET;
        foreach (var id in AutoAttack.Skill.AsSpan(1))
            if (SkillDef.MarkFor(id) is not null && SkillManager.IsAllowedToUseSkill(id) && AttackManager.UpdateAutoTarget(id)) break;
        if (ViewportManager.Target == ViewportManager.NO_TARGET) AttackManager.UpdateAutoTarget(0);

        var skill = ChooseSkill();
        AutoAttack.SelectSkill(skill);
        var foe = ViewportManager.FindUnit(ViewportManager.Target);
        var hidden = foe is null ? ViewportManager.GetHiddenTarget() : null;
        NoteFoe(foe ?? hidden);
        if (hidden is not null) BeingFollowHidden(me, hidden);
        if (foe is null || skill == 0 && !AutoAttack.RegularAttack) return;
        if (AttackManager.ProcessAttack(ViewportManager.Target, skill != 0, AttackManager.NoPoint)) AutoAttack.LastSkillUse[skill] = Now;
    }

    void NoteFoe(WorldUnit? foe)
    {
        if (foe is not null) (_lastFoeTime, _hasExplained) = (Now, true);
        if (_isLull == Now - _lastFoeTime > LULL) return;
        _isLull = !_isLull;
        OnLull.Invoke(_isLull);
        if (!_isLull || _hasExplained || ViewportManager.UnitList.Where(MouseAttack.IsFoe).ToList() is not [_, ..] foes) return;
        _hasExplained = true;
        Channels.Complain(foes.TrueForAll(static foe => foe is WorldPlayer) ? T("Auto hunt fights no people. Click your foe.")
            : T("Nobody within {0} steps. Begin Auto hunt closer to the beasts.", AutoAttack.GetAttackRange()));
    }

    /// <summary>The first skill whose conditions hold, else the main one; 0 is the weapon.</summary>
    static ushort ChooseSkill()
    {
        var (around, attacking) = (0, 0);
        ViewportManager.GetMonstersNearMe(ref around, ref attacking);
        for (var k = 0; k < AutoAttack.MaxSkillData; k++)
        {
            var (id, data) = (AutoAttack.Skill[k + 1], AutoAttack.SkillData[k]);
            if (id == 0 || !IsReady(id) || !data.Holds(around, attacking)) continue;
            if (!SkillDef.IsOpenTo(id, ViewportManager.FindCreature(ViewportManager.Target))) continue;
            if (!AutoAttack.LastSkillUse.TryGetValue(id, out var last) || Now >= last + data.Delay) return id;
        }
        return MainSkill();
    }

    /// <summary>The main skill, or 0 for the weapon. A staff is no weapon: a wizard whose spell rests would run up to the beasts to club them.</summary>
    static ushort MainSkill()
    {
        var id = AutoAttack.Skill[0];
        if (!SkillManager.IsAllowedToUseSkill(id)) return 0;
        return SkillManager.IsSkillCooldown(id) && !AttackManager.IsForSpells ? (ushort)0 : id;
    }
}
