using Talveria.Client.Items;
using Talveria.Client.Map;
using Talveria.Client.World;
using static Talveria.Client.Combat.DamageData;

namespace Talveria.Client.Combat;

// Handles the server's reports of attacks, damage and health
partial class AttackManager
{
    const ushort HARD_HIT_EFFECT = 20;

    /// <summary>Puts elemental damage numbers beside normal ones.</summary>
    const float ELEMENTAL_OFFSET = 4;

    /// <summary>Seconds after an attack in which a death counts as the attacker's kill.</summary>
    const double KILL_TIME = 10;

    static readonly Color s_dealt = Look.Damage.Color, s_taken = Theme.Hex(0xFF8F7A), s_missed = Theme.Hex(0xC9CCC6), s_shield = Theme.Hex(0xFFCC00);

    /// <summary>Horizontal offset of the last normal damage number, to place the elemental one that follows.</summary>
    static float s_lastMove;

    /// <summary>The last attacker of the player's character. Not every server names the killer in the DIE packet.</summary>
    public static (string Name, double Time)? LastAttacker { get; private set; }

    /// <summary>Whether the player's character is over a hole. A death there is a fall, not a kill.</summary>
    public static bool HasFallenIntoHole => ViewportManager.Me is { Position: var place } && WorldManager.IsHoleZone(place.X, place.Z);

    public static string? LikelyKiller => LastAttacker is var (name, time) && Game.Clock.Now - time < KILL_TIME && !HasFallenIntoHole ? name : null;

    public static bool DisplayDamageEnemies { get; private set; } = true;

    /// <summary>The player's character has lost health (<see cref="AutoPotionData.HP"/>) or shield (<see cref="AutoPotionData.SD"/>).</summary>
    public static Signal<int> OnDamageReceive { get; } = new();

    /// <summary>A unit's ID and its health in percent.</summary>
    public static Signal<uint, byte> OnHP { get; } = new();
    public static Signal<DamageNumber> OnDamageNumber { get; } = new();

    static void HandleObjectAttack(InPacket packet)
    {
        if (!SceneLoader.IsGameplay) return;
        var source = ViewportManager.FindUnit(packet.GetUInt32());
        var type = (AttackType)packet.GetUInt8();
        var skill = packet.GetUInt16();
        var targetId = packet.GetUInt32();
        var target = ViewportManager.FindUnit(targetId);
        if (type == AttackType.EFFECT)
        {
            target?.SkillEffect(skill, follow: packet.GetBool());
            return;
        }
        var x = packet.GetFloat();
        var z = packet.GetFloat();
        var direction = packet.GetFloat();
        var data = packet.GetInt32();
        var targetType = packet.GetUInt8();
        var isSilent = packet.GetBool();
        if (source is null) return;
        // Once the limit is reached, the character attacks from nearby. Reports of such attacks do not reset the count.
        if (source.IsMe && s_unreported < MAX_UNREPORTED) s_unreported = 0;

        if (!SkillDef.IsStaticSkill(skill))
        {
            if (source.ID != targetId) source.LastTarget = targetId;
            // Heals and buffs are reported as attacks, too.
            if (!source.IsMe && target is { IsMe: true, IsLive: true } && !SkillDef.IsFriendly(skill) && !WorldCallbacks.IsPartyMember(source.ID))
                LastAttacker = (source.Name, Game.Clock.Now);
            if (!source.IsMe)
            {
                source.SetMoving(false);
                source.Attack(targetId, type, skill, x, z, direction, data);
                // Attack has started the animation. StartAttack hides a thrown weapon, which monsters' special attacks don't have.
                if (type != AttackType.SPECIAL_SKILL) source.StartAttack(skill);
                if (skill == 0) PlaySwordSwing(source);
                if (targetType == SkillTargetType.SINGLE && !isSilent) PlaySingleTargetHit(source);
            }
        }

        if (type == AttackType.SPECIAL_SKILL) SpecialSkillManager.ProcessSkill(source, skill);
        else if (skill != 0) SkillManager.LaunchSkill(skill, targetType, source, target, WorldManager.GetHeight(x, z), data);
        else SkillProcessor.LaunchArrow(source, target, 0, initial: false);

        if (skill == SkillDef.TELEPORT && source.IsMe) source.ToPlayer?.Vanish();
    }

    static void HandleChainEffect(InPacket packet)
    {
        if (SceneLoader.IsGameplay) SkillProcessor.ProcessChainSkill(packet);
    }

    static void HandleHP(InPacket packet)
    {
        if (!SceneLoader.IsGameplay || ViewportManager.FindUnit(packet.GetUInt32()) is not { } unit) return;
        unit.UpdateHP(packet.GetUInt8());
        OnHP.Invoke(unit.ID, unit.HP);
    }

    // Damage

    static void HandleDamage(InPacket packet)
    {
        if (!SceneLoader.IsGameplay || ReadDamagedUnit(packet) is not { } unit) return;
        var health = packet.GetInt32();
        var shield = packet.GetInt32();
        var flags = packet.GetUInt32();
        var type = flags & TYPE_MASK;
        if ((flags & PROP_INTERRUPT) != 0) unit.PlayInterrupt();

        var (color, size) = health <= 0 ? (s_missed, 1) : type switch
        {
            TYPE_IGNORE => (Theme.Hex(0xBDCEF5), 1.2f),
            TYPE_EXCELLENT => (Theme.Excellent, 1.2f),
            TYPE_CRITICAL => (Theme.Teal, 1.1f),
            TYPE_REFLECT => (Theme.PvP, 1),
            TYPE_POISON => (Theme.Good, 1),
            TYPE_DEBUFF => (Theme.Ancient, 1),
            _ => (unit is WorldPlayer ? s_taken : s_dealt, 1),
        };
        var word = health > 0 ? DamageWord.None : type switch
        {
            TYPE_RESIST => DamageWord.Resist,
            TYPE_BLOCK => DamageWord.Block,
            TYPE_PARRY => DamageWord.Parry,
            TYPE_ABSORB => DamageWord.Absorb,
            _ => DamageWord.Miss,
        };
        s_lastMove = Game.Random.NextSingle() * 4 - 2;
        var number = NumberOver(unit, health, color, size, s_lastMove, word) with { RepeatCount = EchoesOf(flags) };
        OnDamageNumber.Invoke(number);
        if (shield > 0) OnDamageNumber.Invoke(number with { Damage = shield, Color = s_shield, Word = DamageWord.None });

        if (type is TYPE_IGNORE or TYPE_EXCELLENT or TYPE_CRITICAL) ShowHardHit(unit);
        if (unit.IsMe && health > 0) OnDamageReceive.Invoke(AutoPotionData.HP);
        if (unit.IsMe && shield > 0) OnDamageReceive.Invoke(AutoPotionData.SD);
    }

    static int EchoesOf(uint flags)
    {
        if ((flags & (PROP_COMBO | PROP_TRIPLE)) != 0) return 2;
        return (flags & PROP_DOUBLE) != 0 ? 1 : 0;
    }

    static void ShowHardHit(WorldUnit unit)
    {
        unit.PlayEffect(HARD_HIT_EFFECT);
        // The packet does not name the attacker. A hit on the player's last target is most likely the player's.
        if (ViewportManager.Me?.LastTarget == unit.ID) ViewportManager.ShakeCamera.Invoke();
    }

    static void HandleElementalDamage(InPacket packet)
    {
        if (ReadDamagedUnit(packet) is not { } unit) return;
        var element = packet.GetUInt8();
        var damage = packet.GetInt32();
        var kind = packet.GetUInt8();
        var (color, size) = kind switch
        {
            ELEMENTAL_PUNISH => (Theme.Hex(0xF2F2F2), 1.2f),
            ELEMENTAL_CRITICAL => (Theme.Hex(0xB3B3B3), 1.2f),
            ELEMENTAL_AVOID => (s_missed, 1),
            _ => (ElementAttributeType.GetColor(element), 1),
        };
        var word = (kind, damage) switch
        {
            (ELEMENTAL_AVOID, _) => DamageWord.Avoid,
            (_, <= 0) => DamageWord.Miss,
            _ => DamageWord.None,
        };
        OnDamageNumber.Invoke(NumberOver(unit, damage, color, size, s_lastMove + ELEMENTAL_OFFSET, word));
    }

    /// <summary>Reads the damaged unit; null if damage to it is not shown.</summary>
    static WorldUnit? ReadDamagedUnit(InPacket packet)
    {
        if (ViewportManager.FindUnit(packet.GetUInt32()) is not { } unit) return null;
        return DisplayDamageEnemies || unit.IsMe ? unit : null;
    }

    static DamageNumber NumberOver(WorldUnit unit, int damage, Color color, float size, float move, DamageWord word)
    {
        var ground = unit.Position.Y;
        var chest = ground + Math.Clamp((unit.GetHeight() - ground) * 0.45f, 0.4f, 1.6f);
        return new(unit.Position with { Y = chest }, damage, color, size, move, word);
    }
}

/// <summary>Shows the special attacks of monsters.</summary>
public static class SpecialSkillManager
{
    public static void ProcessSkill(WorldUnit source, ushort skill) => source.ToCreature?.Spawn(
        AssetBundleID.GetSkillSpecialBundle(skill), $"SpecialSkill_{skill}", new AsyncData { Position = source.Position, Rotation = source.Node.Rotation });
}
