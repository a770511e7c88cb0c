using System.Numerics;
using Talveria.Client.Items;
using Talveria.Client.Map;
using Talveria.Client.World;
using static Talveria.Client.Combat.SkillChainedId;
using static Talveria.Client.Combat.SkillDef;

namespace Talveria.Client.Combat;

// The attacks of the own character: checked as far as the game can, shown at once, and sent
partial class AttackManager
{
    /// <summary>Cells that a weapon for blows reaches, and a bow or gun.</summary>
    const int MELEE_RANGE = 1, SHOT_RANGE = 5;

    /// <summary>A creature whose body is wider than this, in cells from its middle, is struck from the edge of its body.</summary>
    const float HUGE = 1.2f;

    /// <summary>After so many blows at huge bodies that the server has not reported, the character steps close up to such bodies, too.</summary>
    const int UNECHOED_TRIES = 3;

    /// <summary>The skill of the master tree that gives the strike of destruction its second motion.</summary>
    const ushort SWIFT_DESTRUCTION = 807;

    static readonly ushort[] s_curses = [WEAKNESS, INNOVATION, PARALYZE];

    /// <summary>How many blows from the edge of a huge body, and so from beyond the weapon's range, the server has not reported.</summary>
    static int s_unechoed;

    /// <summary>In place of a point: the attack goes to its target, or to where the character stands.</summary>
    public static Vector3 NoPoint { get; } = new(-1);

    public static int GetWeaponRange() => IsRanged ? SHOT_RANGE : MELEE_RANGE;

    static bool IsRanged => KindIn(EquipmentType.WEAPON_01) is ItemKind2.BOW or ItemKind2.CROSSBOW or ItemKind2.MAGIC_GUN;

    /// <summary>The weapon in hand makes spells stronger, and is hardly meant for blows.</summary>
    internal static bool IsForSpells => KindIn(EquipmentType.WEAPON_01) is ItemKind2.STAFF or ItemKind2.STICK or ItemKind2.ORB or ItemKind2.RUNIC_MACE;

    internal static bool IsHandToHand => !IsRanged && !IsForSpells;

    /// <summary>
    /// Attacks a unit or a place; true when that was sent. Every attack of the own character comes this way. A unit out of reach or out of sight
    /// becomes the character's <see cref="Plan"/>, which ends here again.
    /// </summary>
    /// <param name="isSkill">With the selected skill rather than the weapon.</param>
    public static bool ProcessAttack(uint id, bool isSkill, Vector3 position)
    {
        var skillId = isSkill ? SkillManager.SelectedSkill : (ushort)0;
        if (isSkill && (skillId == 0 || SkillManager.IsSkillCooldown(skillId) || !SkillManager.IsAllowedToUseSkill(skillId))) return false;
        var skill = isSkill ? SkillManager.GetSkill(skillId) : null;
        if (ViewportManager.Me is not { IsLive: true, IsStun: false } me || me.IsNonLoopAnimation()) return false;
        if (skillId == TELEPORT && CharacterManager.IsTeleporting) return false;

        var target = ViewportManager.FindUnit(id);
        if (target is null && !isSkill) return false;
        if (target is { IsLive: false }) return false;
        var hasPoint = position != NoPoint;
        var aim = target?.Position ?? (hasPoint ? position : me.Position);
        var isSafe = me.IsSafe() || WorldManager.IsSafeZone(aim.X, aim.Z);
        var isHidden = skillId is not (DEFENSE or TELEPORT or MASS_TELEPORT) && IsHidden(me.Position, aim, target is not null);
        if (isHidden && AutoAttack.IsAutoAttack)
        {
            // The hunt seeks a foe that it sees. For a foe of the player's choice, the character goes around a tree.
            ClearTarget();
            return false;
        }
        if (isSafe && !IsFightAllowedInSafeZone())
        {
            if (AutoAttack.IsAutoAttack) AutoAttackProc.GiveUp(id);
            return false;
        }
        if (isHidden && target is null) return false;

        if (skillId == DEFENSE) target = me;
        else if (target is not null)
        {
            if (target == me || target.Type is not (WorldObjectType.Player or WorldObjectType.Creature)) return false;
            // A press or a walk may have led to somebody who is not selected yet.
            if (hasPoint) ViewportManager.Target = id;
        }
        var isAllowed = skill is null ? MayStrike(target, isSafe) : MayCast(me, skill, ref target, isSafe);
        if (!isAllowed) return false;
        var range = skill?.GetChainedValue(RANGE) ?? GetWeaponRange();
        if (skillId != TELEPORT && !Reach(me, target, aim, range, isHidden, isSkill)) return false;
        Attack(me, target, skill, aim);
        return true;
    }

    // Rules

    static bool IsFightAllowedInSafeZone() => WorldData.IsArena() || WorldQuestions.IsArkaWarRunning();

    /// <summary>Whether nobody fights at a place.</summary>
    internal static bool IsPeaceful(Vector3 place) => WorldManager.IsSafeZone(place.X, place.Z) && !IsFightAllowedInSafeZone();

    /// <summary>Whether something stands in the way of a blow. In the siege one fights across the walls.</summary>
    /// <param name="hasTarget">The aim's own cell does not count.</param>
    public static bool IsHidden(Vector3 from, Vector3 aim, bool hasTarget) =>
        WorldManager.World != WorldLocation.CastleSiege && WorldManager.IsWall(from, aim, hasTarget);

    /// <summary>Whether the character could attack somebody if it stood on other ground.</summary>
    internal static bool MayAttack(WorldPlayer me, Skill? skill, WorldUnit? target)
    {
        if (skill is null) return MayStrike(target, isSafe: false);
        return SkillManager.IsAllowedToUseSkill(skill.Id) && MayCast(me, skill, ref target, isSafe: false);
    }

    static bool MayStrike(WorldUnit? target, bool isSafe)
    {
        var isPeace = WorldManager.World == WorldLocation.ChaosCastle ? !WorldQuestions.IsChaosCastleRunning() : isSafe;
        if (isPeace) return false;
        if (!IsAttackable(target?.ToPlayer)) return false;
        var hasAmmunition = (KindIn(EquipmentType.WEAPON_01), KindIn(EquipmentType.WEAPON_02)) switch
        {
            (ItemKind2.BOW, var left) => left is ItemKind2.ARROW or ItemKind2.QUIVER,
            (ItemKind2.CROSSBOW, var left) => left is ItemKind2.BOLT or ItemKind2.QUIVER,
            _ => true,
        };
        if (!hasAmmunition) AskForAmmunition();
        return hasAmmunition;
    }

    /// <param name="target">Becomes nobody when help would go to a foe, or harm to a friend.</param>
    static bool MayCast(WorldPlayer me, Skill skill, ref WorldUnit? target, bool isSafe)
    {
        if (skill.Id is not (TELEPORT or MASS_TELEPORT) && target is WorldPlayer player && player != me)
        {
            var isFriend = !IsAttackable(player);
            if (IsFriendly(skill.Id) != isFriend) target = null;
        }
        if (!IsOpenTo(skill.Id, target)) return false;

        // At these events, safe ground forbids only attacks. While the chaos castle runs, it forbids nothing.
        var isPeaceKept = WorldManager.World == WorldLocation.BloodCastle || WorldQuestions.IsArkaWarRunning()
            || WorldManager.World == WorldLocation.ChaosCastle && !WorldQuestions.IsChaosCastleRunning();
        if (isSafe && isPeaceKept && !skill.IsPeaceful) return false;
        if (skill.HasChainedId(AMMUNITION_REQUIRED))
        {
            AskForAmmunition();
            return false;
        }
        if (target is null && skill.GetChainedValue(TARGET_TYPE) == SkillTargetType.SINGLE) return false;
        return skill.Id switch
        {
            SUMMON => WorldQuestions.IsInParty(),
            MASS_TELEPORT => target is not null && WorldQuestions.IsInParty() && WorldQuestions.IsPartyMember(target.ID),
            _ => true,
        };
    }

    static void AskForAmmunition()
    {
        // While the hunt keeps silent, the last reload is on its way or was refused.
        if (AutoAttack.Complain(T(1374, "You have no ammunition for this weapon."))) ReloadArrowBolt();
    }

    /// <summary>Whether the aim is in sight and in range; range 0 has no limit. If not, the character sets out for its target.</summary>
    static bool Reach(WorldPlayer me, WorldUnit? target, Vector3 aim, int range, bool isHidden, bool isSkill)
    {
        // A skill without a range, such as a boon upon oneself, is no reason to leave cover.
        if (range == 0) return !isHidden;
        float reach = Math.Max(range, MELEE_RANGE + GirthOf(target));
        if (AutoAttack.IsAutoAttack) reach = Math.Min(reach, GetAttackRange());
        // A target that closes its own cell, such as a gate, may be reached only across a corner.
        if (target is not null) reach = WorldManager.ReachOf(aim, reach);
        var distance = WorldData.DistanceFloor(me.Position, aim);
        if (distance <= reach && !isHidden)
        {
            if (distance > range) s_unechoed++;
            return true;
        }
        if (target is not null) AutoAttackProc.BeingFollowTarget(target, reach, isSkill);
        return false;
    }

    /// <summary>How many cells a huge body adds to the reach of a blow; 0 for others, and once the server has ignored such blows.</summary>
    static int GirthOf(WorldUnit? target)
    {
        if (target is not WorldCreature || s_unechoed >= UNECHOED_TRIES) return 0;
        var radius = target.GetColliderRadius();
        return radius > HUGE ? (int)MathF.Round(radius) : 0;
    }

    // The attack

    static void Attack(WorldPlayer me, WorldUnit? target, Skill? skill, Vector3 aim)
    {
        var id = skill?.Id ?? 0;
        AutoAttackProc.EndFollowing();
        me.SetMoving(false);
        UserManager.InitAutomaticMove();
        // A teleport leads where the character looks already, so it must not turn to anybody.
        if (id == TELEPORT) aim = me.Position;
        if (aim.X != me.Position.X || aim.Z != me.Position.Z) me.SetDirection(aim, smooth: false);
        if (skill?.GetChainedValue(TARGET_AREA) == 1) aim = me.Position;

        me.PlayAttack(id, data: id == STRIKE_OF_DESTRUCTION && SkillTreeManager.HasSkill(SWIFT_DESTRUCTION) ? 1 : 0);
        me.StartAttack(id);
        var isDash = skill is not null && (skill.HasChainedId(MOVE_TO_POSITION) || skill.HasChainedId(MOVE_TO_TARGET) && target is not null);
        if (isDash) Dash(me, aim);

        // Two of the fields have no use, and are always false.
        OutPacket.Create(PacketCode.ATTACK)
            .AddUInt32(UserManager.Index).AddUInt32(target?.ID ?? ViewportManager.NO_TARGET)
            .AddBool(skill is not null).AddUInt16(id)
            .AddFloat(aim.X).AddFloat(aim.Z).AddFloat(me.Direction)
            .AddFloat((float)Game.Clock.Now).AddBool(false)
            .AddInt32(CharacterManager.AttackSpeed).AddFloat(me.GetAnimationTime()).AddBool(false)
            .AddFloat((float)Game.Clock.Delta)
            .SendTick();

        if (skill is null) SkillProcessor.LaunchArrow(me, target, 0, initial: true);
        else if (IsForetold(id)) SkillManager.LaunchSkillInitial(id, skill.GetChainedValue(TARGET_TYPE), me, target, aim);

        if (skill is null) PlaySwordSwing(me);
        else CoolDown(id);
        if (id == ICE_BLAST) AudioManager.PlayClip("Iceblast");
        var isBlow = skill is null || skill.GetChainedValue(TARGET_TYPE) == SkillTargetType.SINGLE && skill.IsAttack;
        if (isBlow && id != DEFENSE && !IsRanged) PlaySingleTargetHit(me);
    }

    /// <summary>Whether a skill shows its effect at once. All others wait for the server's report.</summary>
    public static bool IsForetold(ushort skill) =>
        skill is (>= FALLING_SLASH and <= SLASH) or IMPALE or FIRE_SLASH or DAMAGE_REFLECTION or BERSERKER or SLEEP or WEAKNESS or INNOVATION
            or FLAME_STRIKE or LARGE_RING_BLOWER or UPPER_BEAST or DARK_SIDE or DRAGON_SLAYER or MAGIC_PIN or HARSH_STRIKE or SPIRIT_HOOK
            or LIGHTNING_STORM or DARKNESS or BLOOD_STORM or NIGHT or EARTH_PRISON or RUSH or ILLUSION or PARALYZE or RAINING_ARROW
            or ILLUSION_BLADE;

    /// <summary>Carries the character to one cell before its aim.</summary>
    static void Dash(WorldPlayer me, Vector3 aim)
    {
        var step = WorldData.DistanceFloor(me.Position, aim) - 1;
        if (step < 1) return;
        var place = me.Position + Vector3.Normalize((aim - me.Position) with { Y = 0 }) * step;
        SendPosition(me, place.X, place.Z, me.Direction);
    }

    public static void SendPosition(WorldPlayer me, float x, float z, float direction)
    {
        if (!SceneLoader.IsGameplay) return;
        OutPacket.Create(PacketCode.POSITION)
            .AddUInt32(UserManager.Index).AddFloat(x).AddFloat(z).AddFloat(direction).AddInt64(UserManager.MapChangeTimestamp).SendTick();
        me.UpdatePosition(x, z, direction, Placement.Glide);
    }

    /// <summary>Begins the cooldown of a skill. After one curse, all of them rest.</summary>
    static void CoolDown(ushort skill)
    {
        if (s_curses.Contains(skill))
        {
            foreach (var curse in s_curses) SkillManager.SetSkillCooldown(curse);
        }
        else SkillManager.SetSkillCooldown(skill);
    }
}
