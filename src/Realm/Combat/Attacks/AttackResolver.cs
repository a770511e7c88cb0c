using System.Numerics;
using System.Runtime.CompilerServices;
using Talveria.Client.Combat;
using Talveria.Client.World;
using static Talveria.Client.Combat.DamageData;
using static Talveria.Client.Quests.UIHuntingLog;

namespace Talveria.Realm;

/// <summary>Deals damage: decides whether an attack hits and how hard, shows the numbers, and gives experience for kills.</summary>
sealed class AttackResolver : Answers
{
    /// <summary>The index in packets for no being, such as the target of an attack that has none.</summary>
    public const uint NOBODY = uint.MaxValue;

    /// <summary>The most damage numbers that the client shows at the same time.</summary>
    const int NUMBERS_SHOWN = 60;

    /// <summary>Seconds without dealing or taking damage until health regenerates.</summary>
    const double REST = 6;

    readonly ConditionalWeakTable<Being, StrongBox<double>> _lastBlows = [];

    public AttackResolver(PracticeRealm realm) : base(realm)
    {
        OnFirstEntered(static player => player.Send(PacketCode.DAMAGE_SETTING, static packet => packet.AddInt32(NUMBERS_SHOWN)));
        OnMonsterKilled(static (player, creature) => CharacterSheet.GainExperience(player, CombatFormulas.Experience(creature) * CombatFormulas.ExperiencePercent(player) / 100));
        Command("wounds", T("shows every kind of wound on those around you, and hurts nobody"), (player, _) => ShowWounds(player));
    }

    RingFights RingFights => field ??= Realm.Get<RingFights>();

    void ShowWounds(Session player)
    {
        if (player.Person is not { IsDead: false } person) return;
        var near = World.Near<Being>(person.Map, person.Place, 7);
        (int Health, int Shield, uint Flags)[] wounds =
        [
            (1264, 310, TYPE_NORMAL), (12907, 0, TYPE_CRITICAL), (3482, 0, PROP_DOUBLE), (5120, 0, TYPE_EXCELLENT), (4377, 0, TYPE_IGNORE),
            (212, 0, TYPE_REFLECT), (96, 0, TYPE_POISON), (140, 0, TYPE_DEBUFF), (0, 0, TYPE_NORMAL), (0, 0, TYPE_BLOCK),
        ];
        foreach (var (place, wound) in wounds.Index())
            World.SendToViewers(near[place % near.Count], PacketCode.DAMAGE, packet => packet.AddInt32(wound.Health).AddInt32(wound.Shield).AddUInt32(wound.Flags));
    }

    public static bool IsMonster(Being being) => being is Creature { Kind: WorldObjectType.Creature, Master: null };

    /// <summary>Whether one being can hit another now.</summary>
    public bool CanHit(Being attacker, Being victim)
    {
        if (attacker == victim || attacker.Map != victim.Map) return false;
        if (attacker.IsDead || victim.IsDead) return false;
        if (victim is not Person && !IsMonster(victim)) return false;
        if (attacker.Map.IsSafe(attacker.Place) || victim.Map.IsSafe(victim.Place)) return false;
        if (!World.Beings.Contains(attacker) || !World.Beings.Contains(victim)) return false;
        return !RingFights.AreSeparated(attacker, victim);
    }

    /// <summary>Whether a being has fought and rested since. It is false before the first fight, so that #hurt has a lasting effect.</summary>
    public bool IsOutOfCombat(Being being) => _lastBlows.TryGetValue(being, out var last) && Realm.Now - last.Value > REST;

    /// <summary>Shows an attack to all viewers, and to the attacker's own client, which shows most skills only now.</summary>
    /// <param name="isSilent">The animation ends without a hit sound, because a projectile is still flying.</param>
    public void Show(Being attacker, AttackType type, ushort skill, Being? target, Vector2 aim,
        byte targetType = SkillTargetType.SINGLE, bool isSilent = false)
    {
        // Other values select a variant of the skill: a faster animation, or one more arrow.
        const int NO_VARIANT = 0;

        World.SendToViewers(attacker, PacketCode.ATTACK, packet => packet.AddUInt8((byte)type).AddUInt16(skill).AddUInt32(target?.Index ?? NOBODY)
            .AddFloat(aim.X).AddFloat(aim.Y).AddFloat(attacker.Direction).AddInt32(NO_VARIANT).AddUInt8(targetType).AddBool(isSilent));
    }

    /// <summary>Stops a being, turns it to a target and shows a normal attack, without any effect.</summary>
    public void ShowNormalAttack(Being attacker, Being target)
    {
        World.Halt(attacker);
        attacker.Face(target.Place);
        Show(attacker, AttackType.NORMAL, 0, target, target.Place);
    }

    /// <summary>Lets an attack hit or miss, and returns the damage.</summary>
    /// <param name="power">The damage in percent of a normal attack.</param>
    /// <param name="isHeavy">The hit never misses, interrupts people, and costs their shield, too.</param>
    /// <param name="isRaven">The attacker's raven attacks, with its own damage and chances.</param>
    public int Attack(Being attacker, Being victim, int power = 100, byte element = 0, bool isHeavy = false, bool isRaven = false)
    {
        if (!CanHit(attacker, victim)) return 0;
        Realm.Hooks.Attacked.Raise((attacker, victim));
        if (victim is Creature { IsInvulnerable: true }) return 0;
        // With Realm.Chance, every attack would miss while Realm.Luck is true.
        if (!isHeavy && 100 * Realm.Random.NextSingle() < CombatFormulas.MissChance(attacker, victim))
        {
            DealDamage(attacker, victim, 0, TYPE_NORMAL);
            return 0;
        }
        var critical = CombatFormulas.CriticalChance(attacker) + OfRaven(StatBonus.RavenCritical);
        var excellent = attacker is Person one ? CombatFormulas.ExcellentChance(one) + OfRaven(StatBonus.RavenExcellent) : 0;
        var (type, factor) = DrawHit();
        var luck = Realm.Random.NextSingle();
        var force = isRaven ? CombatFormulas.RavenDamage((Person)attacker, luck) : CombatFormulas.Attack(attacker) * (power / 100f) * (1 - CombatFormulas.DAMAGE_VARIATION + 2 * CombatFormulas.DAMAGE_VARIATION * luck);
        var blow = force * factor;
        if (victim is Person) blow += Bonuses.Of(attacker, StatBonus.PlayerDamage);
        if (type == TYPE_CRITICAL) blow += Bonuses.Of(attacker, StatBonus.Critical);
        if (type == TYPE_EXCELLENT) blow += Bonuses.Of(attacker, StatBonus.Excellent);
        blow += CombatFormulas.SkillDamageBonus(power, (int)Bonuses.Of(attacker, StatBonus.SkillDamage));
        // Monsters have no defence to ignore.
        if (victim is Person && Realm.Chance(Bonuses.Of(attacker, StatBonus.Ignore) + OfRaven(StatBonus.RavenIgnore))) type = TYPE_IGNORE;
        else blow *= CombatFormulas.DefenseFactor(attacker, victim);
        if (Realm.Chance(Bonuses.Of(attacker, StatBonus.Double) + OfRaven(StatBonus.RavenDouble)))
        {
            blow *= 2;
            type |= PROP_DOUBLE;
        }
        var points = Math.Max(1, (int)blow);

        World.Dispel(victim, Buffs.ASLEEP);
        var isInterrupted = points < victim.Life && (victim is Creature monster ? Realm.Get<MonsterAnswers>().Interrupt(monster, attacker) : isHeavy);
        var meetsShield = isHeavy || attacker is Person;
        var shield = victim is Person person && meetsShield ? Math.Min(points / 2, CharacterSheet.CurrentOf(person, CharacterSheet.SHIELD)) : 0;
        DealDamage(attacker, victim, points - shield, type | (isInterrupted ? PROP_INTERRUPT : 0), shield);
        // Shown even if the hit has killed; otherwise strong players would never see their elemental damage.
        if (element != 0) WoundByElement(attacker, victim, element, CombatFormulas.ElementalDamageTo(attacker, victim, points, element));
        if ((int)(points * CombatFormulas.Reflected(victim) / 100) is > 0 and var thorns) DealDamage(victim, attacker, thorns, TYPE_REFLECT);
        return points;

        float OfRaven(StatBonus chance) => isRaven ? CombatFormulas.RavenChance((Person)attacker, chance) : 0;

        (uint Type, float Factor) DrawHit()
        {
            if (Realm.Chance(critical)) return (TYPE_CRITICAL, CombatFormulas.CRITICAL);
            // The details window shows the share among all hits, but only a hit that is not critical can be excellent.
            if (Realm.Chance(100 * excellent / (100 - critical))) return (TYPE_EXCELLENT, CombatFormulas.EXCELLENT);
            return (TYPE_NORMAL, 1);
        }
    }

    /// <summary>Deals a fixed amount of damage and shows the number.</summary>
    public void DealDamage(Being by, Being victim, int points, uint flags, int shield = 0)
    {
        if (victim is { IsDead: true } or Creature { IsInvulnerable: true }) return;
        // The client shows a double hit as two numbers, each with half of the damage.
        var hits = (flags & PROP_DOUBLE) != 0 ? 2 : 1;
        World.SendToViewers(victim, PacketCode.DAMAGE, packet => packet.AddInt32((points + hits - 1) / hits).AddInt32((shield + hits - 1) / hits).AddUInt32(flags));
        if (victim is Person person) CharacterSheet.Fill(person, CharacterSheet.SHIELD, -shield);
        Hurt(by, victim, points, GraphTypeData.NORMAL_DAMAGE);
    }

    /// <summary>Deals elemental damage and shows the number.</summary>
    void WoundByElement(Being by, Being victim, byte element, int points)
    {
        const byte PLAIN = 0;

        World.SendToViewers(victim, PacketCode.ELEMENTAL_DAMAGE, packet => packet.AddUInt8(element).AddInt32(points).AddUInt8(PLAIN));
        Hurt(by, victim, points, GraphTypeData.ELEMENTAL_DAMAGE);
    }

    void Hurt(Being by, Being victim, int points, GraphTypeData kind)
    {
        _lastBlows.GetOrCreateValue(by).Value = Realm.Now;
        _lastBlows.GetOrCreateValue(victim).Value = Realm.Now;
        if (victim is Creature { IsDead: false } monster) Realm.Get<MonsterAnswers>().Provoke(monster, by);
        Realm.Get<BossAnswers>().RecordHit(by, victim, points);
        Realm.Get<HuntingLogAnswers>().RecordHit(by, victim, kind, points);
        World.Hurt(victim, points, by);
    }
}
