using System.Numerics;
using Talveria.Client.Items;
using Talveria.Client.Map;
using Talveria.Client.World;
using static Talveria.Client.Combat.SkillChainedId;

namespace Talveria.Client.Combat;

/// <summary>The automatic hunt. It decides what a player would do, and does it the same way.</summary>
partial class AutoAttackProc
{
    /// <summary>The longest way to a foe that the hunt takes, in steps. A foe may look near, but stand beyond a river.</summary>
    const int LONGEST_DETOUR = 20;

    /// <summary>Seconds without a foe until the hunt says so.</summary>
    const double LULL = 3;

    /// <summary>Cells from the hunt's spot within which the character is near enough while another player stands there.</summary>
    const float BESIDE_SPOT = 3;

    /// <summary>Foes that the hunt leaves alone for a while, since no way leads to them or they stand on safe ground.</summary>
    readonly LeftOut<uint> _hopeless = new(8);

    /// <summary>The spot where the hunt began.</summary>
    Vector3 _initialPosition;

    /// <summary>When the character last stood on that spot, or set out for it.</summary>
    double _initialPositionTime;

    /// <summary>The hunt leads the character back to that spot.</summary>
    bool _isMovingToInitialPosition;

    // When each of the regular checks ran last.
    double _updateLocationTime, _updateBuffItemTime, _updateAutoRepairTime, _updateAutoPotionTime, _updatePetChangeTime, _updateMainTime;

    /// <summary>When the hunt last picked something up.</summary>
    double _updateAutoLootTime;

    /// <summary>When the hunt last had somebody to fight.</summary>
    double _lastFoeTime;

    /// <summary>The player has been told that nobody is near.</summary>
    bool _isLull;

    /// <summary>The player knows why the hunt fights nobody, or has seen it fight.</summary>
    bool _hasExplained;

    /// <summary>The player has been told why the hunt goes back to its spot.</summary>
    bool _hasToldWay;

    /// <summary>The player has been told where to choose skills for the hunt.</summary>
    bool _hasToldSkills;

    /// <summary>The pet with which the hunt began.</summary>
    ushort _petId = Item.Empty;

    static double Now => Game.Clock.Now;

    /// <summary>Only these classes heal by a skill.</summary>
    public static bool IsHealer => CharacterManager.ClassData.Id is CharacterClass.Elf or CharacterClass.Mage;

    /// <summary>Whether the hunt finds nobody to fight.</summary>
    public static Signal<bool> OnLull { get; } = new();

    internal static bool IsHopeless(uint id) => Instance._hopeless.Contains(id);

    /// <summary>Leaves a foe alone for a while, so that the hunt turns to others.</summary>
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
    void UpdateHunt(WorldPlayer me, bool isBusy)
    {
        var isStickAtRest = !StickController.IsMoving;
        if (isStickAtRest && Every(ref _updateLocationTime, 2)) ReturnToSpot(me);
        if (Every(ref _updateBuffItemTime, 5)) UseBuffItems();
        if (Every(ref _updateAutoRepairTime, 1)) Repair();
        if (Every(ref _updateAutoPotionTime, 0.5)) DrinkWhenHurt();
        if (AutoAttack.AutoPetChange && Every(ref _updatePetChangeTime, 5)) ChangePet();
        if (isBusy) return;
        if (me.IsMove && IsSentElsewhere(me))
        {
            // On the way the hunt seeks nobody, so it cannot say that nobody is near.
            _lastFoeTime = Now;
            NoteFoe(null);
            // On a walk to a place, loot beside the way would turn the character around. With the stick the player simply leads it on.
            if (isStickAtRest) return;
        }
        if (Now - _updateAutoLootTime > 1 && LootManager.AutoLoot(AutoAttack.IsLootable)) _updateAutoLootTime = Now;
        else if (isStickAtRest && !me.IsMove && Every(ref _updateMainTime, 0.1)) Act(me);
    }

    /// <summary>The player walks, or has sent the character to something at which it will stay.</summary>
    bool IsSentElsewhere(WorldPlayer me) => me.IsOwnWalk || Plan is { Foe: null, Stays: true };

    /// <summary>True once in so many seconds.</summary>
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
        var isThere = distance == 0 || distance < BESIDE_SPOT && IsTaken(me, _initialPosition);
        if (isThere || IsSentElsewhere(me)) _initialPositionTime = Now;
        if (Now - _initialPositionTime <= AutoAttack.GetTimeToGoBack()) return;
        // A way is sought only a few times a second.
        if (!me.IsPathFindingEnabled()) return;
        _isMovingToInitialPosition = me.FindPath(_initialPosition, WalkSource.Plan);
        _initialPositionTime = Now;
        // If there is a plan, it seeks its way anew from the spot.
        _destination = null;
        // No foe leads the character this far away. So the player did, and may wonder why it goes back.
        if (_hasToldWay || !_isMovingToInitialPosition || distance <= AutoAttack.GetAttackRange()) return;
        _hasToldWay = true;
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
            if (skill.GetChainedValue(BUFF_ID) != 0 && FindUnblessed(me, skill) is { } receiver && Help(id, receiver)) return true;
        }
        return false;
    }

    /// <summary>Somebody who lacks the buff of a skill: the own character first, then its party, then the creatures that it has summoned.</summary>
    static WorldUnit? FindUnblessed(WorldPlayer me, Skill skill)
    {
        var buff = (ushort)skill.GetChainedValue(BUFF_ID);
        var group = (ushort)skill.GetChainedValue(BUFF_GROUP_ID);
        if (!me.HasBuffOrGroup(buff, group)) return me;
        if (skill.GetChainedValue(TARGET_TYPE) == SkillTargetType.NONE) return null;
        return WorldQuestions.GetPartyMembers().Select(ViewportManager.FindPlayer).OfType<WorldUnit>()
            .Concat(ViewportManager.FindSummonedMonsters(me))
            .FirstOrDefault(unit => unit != me && !WorldManager.IsWall(me, unit) && !unit.HasBuffOrGroup(buff, group));
    }

    static bool Heal(WorldPlayer me)
    {
        if (!IsHealer) return false;
        var skill = SkillManager.GetSkill(SkillDef.HEAL) ?? SkillManager.GetSkill(SkillDef.BEGINNER_HEAL);
        if (skill is null || !IsReady(skill.Id)) return false;
        return FindWounded(me) is { } receiver && Help(skill.Id, receiver);
    }

    static WorldUnit? FindWounded(WorldPlayer me)
    {
        var percent = AutoAttack.AutoHealingPercent;
        var partyPercent = AutoAttack.AutoPartyHealingPercent;
        if (partyPercent != 0 && WorldQuestions.FindLowestHPMember(partyPercent, AutoAttack.GetAttackRange()) is { } member) return member;
        // A rule of the game: creatures are healed at the percentage itself, the character only below it.
        WorldUnit? weakest = null;
        foreach (var creature in ViewportManager.FindSummonedMonsters(me))
            if (creature.HP <= (weakest?.HP ?? percent) && IsInRange(me, creature) && !WorldManager.IsWall(me, creature)) weakest = creature;
        return weakest ?? (UserManager.GetPowerPercent(UnitPower.Life) < percent ? me : null);
    }

    static bool Help(ushort skill, WorldUnit receiver)
    {
        AutoAttack.SelectSkill(skill);
        // Without a target, the skill is for the own character, and the hunt keeps its foe.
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
        NoteFoe(foe ?? hidden);
        if (hidden is not null) BeingFollowHidden(me, hidden);
        if (foe is null || skill == 0 && !AutoAttack.RegularAttack) return;
        if (AttackManager.ProcessAttack(ViewportManager.Target, skill != 0, AttackManager.NoPoint)) AutoAttack.LastSkillUse[skill] = Now;
    }

    static void ChooseTarget()
    {
        var isBeast = ViewportManager.FindCreature(ViewportManager.Target) is { Type: WorldObjectType.Creature, IsSummoned: false };
        if (!isBeast && ViewportManager.Target != ViewportManager.NO_TARGET) ViewportManager.Target = ViewportManager.NO_TARGET;
        // Some skills work only on a foe that bears their mark, so such a foe comes first.
        foreach (var id in AutoAttack.Skill.AsSpan(1))
            if (SkillDef.MarkFor(id) is not null && SkillManager.IsAllowedToUseSkill(id) && AttackManager.UpdateAutoTarget(id)) break;
        if (ViewportManager.Target == ViewportManager.NO_TARGET) AttackManager.UpdateAutoTarget(0);
    }

    /// <summary>Tells the player when the hunt has had nobody to fight for a while, and when that is over.</summary>
    void NoteFoe(WorldUnit? foe)
    {
        if (foe is not null)
        {
            _lastFoeTime = Now;
            _hasExplained = true;
        }
        var isLull = Now - _lastFoeTime > LULL;
        if (isLull == _isLull) return;
        _isLull = isLull;
        OnLull.Invoke(isLull);
        if (isLull && !_hasExplained) Explain();
    }

    /// <summary>Tells the player why the hunt spares the foes that he sees.</summary>
    void Explain()
    {
        var foes = ViewportManager.UnitList.Where(MouseAttack.IsFoe).ToList();
        if (foes.Count == 0) return;
        _hasExplained = true;
        if (foes.TrueForAll(static foe => foe is WorldPlayer)) Channels.Complain(T("Auto hunt fights no people. Click your foe."));
        else Channels.Complain(T("Nobody within {0} steps. Begin Auto hunt closer to the beasts.", AutoAttack.GetAttackRange()));
    }

    /// <summary>The first skill whose conditions hold, else the main one; 0 is the weapon.</summary>
    static ushort ChooseSkill()
    {
        var around = 0;
        var attacking = 0;
        ViewportManager.GetMonstersNearMe(ref around, ref attacking);
        for (var k = 0; k < AutoAttack.MaxSkillData; k++)
        {
            var id = AutoAttack.Skill[k + 1];
            var data = AutoAttack.SkillData[k];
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
