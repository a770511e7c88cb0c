using System.Numerics;
using Talveria.Client.Items;
using Talveria.Client.Map;
using Talveria.Client.World;
using static Talveria.Client.Combat.SkillChainedId;
using static Talveria.Client.Combat.SkillDef;

namespace Talveria.Client.Combat;

// Attacks of the player's character: checks them, shows them at once and sends them
partial class AttackManager
{
    /// <summary>Weapon ranges in cells: melee weapons, and bows, crossbows and guns.</summary>
    const int MELEE_RANGE = 1, SHOT_RANGE = 5;

    /// <summary>Creatures with a larger radius than this, in cells, are attacked from the edge of their body.</summary>
    const float HUGE = 1.2f;

    /// <summary>After this many unreported attacks on huge bodies, the character walks as close to them as to others.</summary>
    const int MAX_UNREPORTED = 3;

    /// <summary>The master tree skill that selects the second animation of STRIKE_OF_DESTRUCTION.</summary>
    const ushort SWIFT_DESTRUCTION = 807;

    static readonly ushort[] s_curses = [WEAKNESS, INNOVATION, PARALYZE];

    /// <summary>Attacks from beyond the normal range that the server has not reported.</summary>
    static int s_unreported;

    /// <summary>Means no point: the attack goes to its target, or else to the character's own position.</summary>
    public static Vector3 NoPoint { get; } = new(-1);

    public static int GetWeaponRange() => IsRanged ? SHOT_RANGE : MELEE_RANGE;

    static bool IsRanged => KindIn(EquipmentType.WEAPON_01) is ItemKind2.BOW or ItemKind2.CROSSBOW or ItemKind2.MAGIC_GUN;

    /// <summary>The equipped weapon strengthens spells, and is weak in melee.</summary>
    internal static bool HasMagicWeapon => KindIn(EquipmentType.WEAPON_01) is ItemKind2.STAFF or ItemKind2.STICK or ItemKind2.ORB or ItemKind2.RUNIC_MACE;

    internal static bool IsMelee => !IsRanged && !HasMagicWeapon;

    /// <summary>
    /// Attacks a unit or a point. Returns true if the attack was sent. Every attack of the player's character goes through here. If the unit is
    /// out of range or out of sight, a <see cref="Plan"/> walks to it and then calls this method again.
    /// </summary>
    /// <param name="isSkill">Uses the selected skill, not the weapon.</param>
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
        var isHidden = skillId is not (DEFENSE or TELEPORT or MASS_TELEPORT) && IsSightBlocked(me.Position, aim, target is not null);
        if (isHidden && AutoAttack.IsAutoAttack)
        {
            // Auto hunt selects a visible target instead. For the player's own target, the character walks around the obstacle.
            ClearTarget();
            return false;
        }
        if (isSafe && !IsFightAllowedInSafeZone())
        {
            if (AutoAttack.IsAutoAttack) AutoAttackProc.IgnoreTarget(id);
            return false;
        }
        if (isHidden && target is null) return false;

        if (skillId == DEFENSE) target = me;
        else if (target is not null)
        {
            if (target == me || target.Type is not (WorldObjectType.Player or WorldObjectType.Creature)) return false;
            // The target of a click or a plan may not be selected yet.
            if (hasPoint) ViewportManager.Target = id;
        }
        var isAllowed = skill is null ? MayStrike(target, isSafe) : MayCast(me, skill, ref target, isSafe);
        if (!isAllowed) return false;
        var range = skill?.GetChainedValue(RANGE) ?? GetWeaponRange();
        if (skillId != TELEPORT && !IsInRangeOrFollow(me, target, aim, range, isHidden, isSkill)) return false;
        Attack(me, target, skill, aim);
        return true;
    }

    // Rules

    /// <summary>
    /// Whether safe zones have no general ban on fights here. By the rules of the game, <see cref="MayStrike"/> and <see cref="MayCast"/> still
    /// refuse most attacks there.
    /// </summary>
    static bool IsFightAllowedInSafeZone() => WorldData.IsArena() || WorldCallbacks.IsArkaWarRunning();

    /// <summary>Whether fighting is forbidden at a position.</summary>
    internal static bool IsFightForbidden(Vector3 place) => WorldManager.IsSafeZone(place.X, place.Z) && !IsFightAllowedInSafeZone();

    /// <summary>Whether an obstacle blocks an attack. In the castle siege, none does.</summary>
    /// <param name="hasTarget">Ignores an obstacle in the cell of <paramref name="aim"/>.</param>
    public static bool IsSightBlocked(Vector3 from, Vector3 aim, bool hasTarget) =>
        WorldManager.World != WorldLocation.CastleSiege && WorldManager.IsWall(from, aim, hasTarget);

    /// <summary>Whether the character could attack a target outside safe zones.</summary>
    internal static bool MayAttack(WorldPlayer me, Skill? skill, WorldUnit? target)
    {
        if (skill is null) return MayStrike(target, isSafe: false);
        return SkillManager.IsAllowedToUseSkill(skill.Id) && MayCast(me, skill, ref target, isSafe: false);
    }

    static bool MayStrike(WorldUnit? target, bool isSafe)
    {
        var isPeace = WorldManager.World == WorldLocation.ChaosCastle ? !WorldCallbacks.IsChaosCastleRunning() : isSafe;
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

    /// <param name="target">Set to null if a friendly skill targets an enemy, or an attack a friend.</param>
    static bool MayCast(WorldPlayer me, Skill skill, ref WorldUnit? target, bool isSafe)
    {
        if (skill.Id is not (TELEPORT or MASS_TELEPORT) && target is WorldPlayer player && player != me)
        {
            var isFriend = !IsAttackable(player);
            if (IsFriendly(skill.Id) != isFriend) target = null;
        }
        if (!WorksOn(skill.Id, target)) return false;

        // At these events, safe zones forbid only attacks, and in a running chaos castle nothing. All others forbid every skill.
        var isPeaceKept = WorldManager.World == WorldLocation.BloodCastle || WorldCallbacks.IsArkaWarRunning()
            || WorldManager.World == WorldLocation.ChaosCastle && !WorldCallbacks.IsChaosCastleRunning();
        if (isSafe && isPeaceKept && !skill.IsPeaceful) return false;
        // The server sets this flag only while the ammunition is missing.
        if (skill.HasChainedId(AMMUNITION_REQUIRED))
        {
            AskForAmmunition();
            return false;
        }
        if (target is null && skill.GetChainedValue(TARGET_TYPE) == SkillTargetType.SINGLE) return false;
        return skill.Id switch
        {
            SUMMON => WorldCallbacks.IsInParty(),
            MASS_TELEPORT => target is not null && WorldCallbacks.IsInParty() && WorldCallbacks.IsPartyMember(target.ID),
            _ => true,
        };
    }

    static void AskForAmmunition()
    {
        // If auto hunt has shown this message recently, the last reload is pending or was refused.
        if (AutoAttack.TryShowError(T(1374, "You have no ammunition for this weapon."))) ReloadArrowBolt();
    }

    /// <summary>Whether the aim is in sight and in range; 0 means unlimited. If not, starts to follow the target.</summary>
    static bool IsInRangeOrFollow(WorldPlayer me, WorldUnit? target, Vector3 aim, int range, bool isHidden, bool isSkill)
    {
        // For a skill without a range, such as a buff on oneself, the character does not walk around obstacles.
        if (range == 0) return !isHidden;
        float reach = Math.Max(range, MELEE_RANGE + GetExtraRange(target));
        if (AutoAttack.IsAutoAttack) reach = Math.Min(reach, GetAttackRange());
        // A target that blocks its own cell, such as a gate, may only be reachable diagonally.
        if (target is not null) reach = WorldManager.ExtendReach(aim, reach);
        var distance = WorldData.DistanceFloor(me.Position, aim);
        if (distance <= reach && !isHidden)
        {
            if (distance > range) s_unreported++;
            return true;
        }
        if (target is not null) AutoAttackProc.BeingFollowTarget(target, reach, isSkill);
        return false;
    }

    /// <summary>The cells that a huge body adds to the range; 0 for others, and after <see cref="MAX_UNREPORTED"/> ignored attacks.</summary>
    static int GetExtraRange(WorldUnit? target)
    {
        if (target is not WorldCreature || s_unreported >= MAX_UNREPORTED) return 0;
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
        // A teleport goes in the direction that the character faces, so it must not turn to a target.
        if (id == TELEPORT) aim = me.Position;
        if (aim.X != me.Position.X || aim.Z != me.Position.Z) me.SetDirection(aim, smooth: false);
        if (skill?.GetChainedValue(TARGET_AREA) == 1) aim = me.Position;

        me.PlayAttack(id, data: id == STRIKE_OF_DESTRUCTION && SkillTreeManager.HasSkill(SWIFT_DESTRUCTION) ? 1 : 0);
        me.StartAttack(id);
        var isDash = skill is not null && (skill.HasChainedId(MOVE_TO_POSITION) || skill.HasChainedId(MOVE_TO_TARGET) && target is not null);
        if (isDash) Dash(me, aim);

        // The two fields that are always false are unused.
        OutPacket.Create(PacketCode.ATTACK)
            .AddUInt32(UserManager.Index).AddUInt32(target?.ID ?? ViewportManager.NO_TARGET)
            .AddBool(skill is not null).AddUInt16(id)
            .AddFloat(aim.X).AddFloat(aim.Z).AddFloat(me.Direction)
            .AddFloat((float)Game.Clock.Now).AddBool(false)
            .AddInt32(CharacterManager.AttackSpeed).AddFloat(me.GetAnimationTime()).AddBool(false)
            .AddFloat((float)Game.Clock.Delta)
            .SendTick();

        if (skill is null) SkillProcessor.LaunchArrow(me, target, 0, initial: true);
        else if (IsPredicted(id)) SkillManager.LaunchSkillInitial(id, skill.GetChainedValue(TARGET_TYPE), me, target, aim);

        if (skill is null) PlaySwordSwing(me);
        else CoolDown(id);
        if (id == ICE_BLAST) AudioManager.PlayClip("Iceblast");
        var isBlow = skill is null || skill.GetChainedValue(TARGET_TYPE) == SkillTargetType.SINGLE && skill.IsAttack;
        if (isBlow && id != DEFENSE && !IsRanged) PlaySingleTargetHit(me);
    }

    /// <summary>Whether a skill shows its effect at once. All others wait for the server's report.</summary>
    public static bool IsPredicted(ushort skill) =>
        skill is (>= FALLING_SLASH and <= SLASH) or IMPALE or FIRE_SLASH or DAMAGE_REFLECTION or BERSERKER or SLEEP or WEAKNESS or INNOVATION
            or FLAME_STRIKE or LARGE_RING_BLOWER or UPPER_BEAST or DARK_SIDE or DRAGON_SLAYER or MAGIC_PIN or HARSH_STRIKE or SPIRIT_HOOK
            or LIGHTNING_STORM or DARKNESS or BLOOD_STORM or NIGHT or EARTH_PRISON or RUSH or ILLUSION or PARALYZE or RAINING_ARROW
            or ILLUSION_BLADE;

    /// <summary>Moves the character to one cell before its aim.</summary>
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

    /// <summary>Starts the cooldown of a skill. The three curses share theirs.</summary>
    static void CoolDown(ushort skill)
    {
        if (s_curses.Contains(skill))
        {
            foreach (var curse in s_curses) SkillManager.SetSkillCooldown(curse);
        }
        else SkillManager.SetSkillCooldown(skill);
    }
}
