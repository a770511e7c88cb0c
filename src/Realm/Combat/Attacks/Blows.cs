using System.Numerics;
using System.Runtime.CompilerServices;
using Talveria.Client.Combat;
using Talveria.Client.World;
using static Talveria.Client.Combat.DamageData;
using static Talveria.Client.Quests.UIHuntingLog;

namespace Talveria.Realm;

/// <summary>The one way in which anybody strikes anybody: the dice, the number that flies up, the flinch and the experience.</summary>
sealed class Blows : Answers
{
    /// <summary>Stands for a being in a packet when there is none, such as the target of a blow at the air.</summary>
    public const uint NOBODY = uint.MaxValue;

    /// <summary>So many numbers of damage the game shows at the same time.</summary>
    const int NUMBERS_SHOWN = 60;

    /// <summary>Seconds after the last blow, given or taken, until wounds begin to close.</summary>
    const double REST = 6;

    readonly ConditionalWeakTable<Being, StrongBox<double>> _lastBlows = [];

    public Blows(PracticeRealm realm) : base(realm)
    {
        EnteredFirst(static player => player.Send(PacketCode.DAMAGE_SETTING, static packet => packet.AddInt32(NUMBERS_SHOWN)));
        Killed(static (player, creature) => Sheet.Gain(player, Might.Experience(creature) * Might.Learning(player) / 100));
        Command("wounds", T("shows every kind of wound on those around you, and hurts nobody"), (player, _) => ShowWounds(player));
    }

    Ring Ring => field ??= Realm.Get<Ring>();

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
            World.Tell(near[place % near.Count], PacketCode.DAMAGE, packet => packet.AddInt32(wound.Health).AddInt32(wound.Shield).AddUInt32(wound.Flags));
    }

    public static bool IsMonster(Being being) => being is Creature { Kind: WorldObjectType.Creature, Master: null };

    /// <summary>Whether a blow can pass between two, now.</summary>
    public bool CanMeet(Being attacker, Being victim)
    {
        if (attacker == victim || attacker.Map != victim.Map) return false;
        if (attacker.IsDead || victim.IsDead) return false;
        if (victim is not Person && !IsMonster(victim)) return false;
        if (attacker.Map.IsSafe(attacker.Place) || victim.Map.IsSafe(victim.Place)) return false;
        if (!World.Beings.Contains(attacker) || !World.Beings.Contains(victim)) return false;
        return !Ring.Parts(attacker, victim);
    }

    /// <summary>Whether a being has fought, and has rested since. So wounds of #hurt alone do not close.</summary>
    public bool IsResting(Being being) => _lastBlows.TryGetValue(being, out var last) && Realm.Now - last.Value > REST;

    /// <summary>Shows everybody the motion of an attack; its own player too, who sees most skills only now.</summary>
    /// <param name="isSilent">No hit is heard at the end of the motion, because what was shot still flies.</param>
    public void Show(Being attacker, AttackType type, ushort skill, Being? target, Vector2 aim,
        byte targetType = SkillTargetType.SINGLE, bool isSilent = false)
    {
        // Another number would ask for a variant of the skill: a faster motion, or one more arrow.
        const int NO_VARIANT = 0;

        World.Tell(attacker, PacketCode.ATTACK, packet => packet.AddUInt8((byte)type).AddUInt16(skill).AddUInt32(target?.Index ?? NOBODY)
            .AddFloat(aim.X).AddFloat(aim.Y).AddFloat(attacker.Direction).AddInt32(NO_VARIANT).AddUInt8(targetType).AddBool(isSilent));
    }

    /// <summary>Stops, turns to a target and makes the motion of a plain blow; what comes of it is the caller's.</summary>
    public void Swing(Being attacker, Being target)
    {
        World.Halt(attacker);
        attacker.Face(target.Place);
        Show(attacker, AttackType.NORMAL, 0, target, target.Place);
    }

    /// <summary>Lets a blow land or miss, and returns what it took.</summary>
    /// <param name="power">The strength of the blow in percent of a plain one.</param>
    /// <param name="isHeavy">The blow never misses, makes people flinch, and meets their shield first.</param>
    /// <param name="isPeck">The attacker's raven strikes for him, with a strength of its own.</param>
    public int Strike(Being attacker, Being victim, int power = 100, byte element = 0, bool isHeavy = false, bool isPeck = false)
    {
        if (!CanMeet(attacker, victim)) return 0;
        Realm.Hooks.Struck.Raise((attacker, victim));
        if (victim is Creature { IsInert: true }) return 0;
        // Realm.Chance would make every blow miss while Realm.Luck is true.
        if (!isHeavy && 100 * Realm.Random.NextSingle() < Might.MissChance(attacker, victim))
        {
            Wound(attacker, victim, 0, TYPE_NORMAL);
            return 0;
        }
        var critical = Might.CriticalChance(attacker) + OfRaven(Gift.RavenCritical);
        var excellent = attacker is Person one ? Might.ExcellentChance(one) + OfRaven(Gift.RavenExcellent) : 0;
        var (type, factor) = DrawHit();
        var luck = Realm.Random.NextSingle();
        var force = isPeck ? Might.Peck((Person)attacker, luck) : Might.Attack(attacker) * (power / 100f) * (1 - Might.SCATTER + 2 * Might.SCATTER * luck);
        var blow = force * factor;
        if (victim is Person) blow += Growth.Of(attacker, Gift.PlayerDamage);
        if (type == TYPE_CRITICAL) blow += Growth.Of(attacker, Gift.Critical);
        if (type == TYPE_EXCELLENT) blow += Growth.Of(attacker, Gift.Excellent);
        blow += Might.OfSkill(power, (int)Growth.Of(attacker, Gift.SkillDamage));
        // A beast has no defence to ignore.
        if (victim is Person && Realm.Chance(Growth.Of(attacker, Gift.Ignore) + OfRaven(Gift.RavenIgnore))) type = TYPE_IGNORE;
        else blow *= Might.Through(attacker, victim);
        if (Realm.Chance(Growth.Of(attacker, Gift.Double) + OfRaven(Gift.RavenDouble)))
        {
            blow *= 2;
            type |= PROP_DOUBLE;
        }
        var points = Math.Max(1, (int)blow);

        World.Dispel(victim, Buffs.ASLEEP);
        var flinches = points < victim.Life && (victim is Creature monster ? Realm.Get<MonsterAnswers>().Stagger(monster, attacker) : isHeavy);
        var meetsShield = isHeavy || attacker is Person;
        var shield = victim is Person person && meetsShield ? Math.Min(points / 2, Sheet.Left(person, Sheet.SHIELD)) : 0;
        Wound(attacker, victim, points - shield, type | (flinches ? PROP_INTERRUPT : 0), shield);
        // The element works even with a blow that kills, or the strong would never see what theirs does.
        if (element != 0) Scorch(attacker, victim, element, Might.ElementalAgainst(attacker, victim, points, element));
        if ((int)(points * Might.Reflected(victim) / 100) is > 0 and var thorns) Wound(victim, attacker, thorns, TYPE_REFLECT);
        return points;

        float OfRaven(Gift gift) => isPeck ? Might.Raven((Person)attacker, gift) : 0;

        (uint Type, float Factor) DrawHit()
        {
            if (Realm.Chance(critical)) return (TYPE_CRITICAL, Might.CRITICAL);
            // The details count excellent hits among all blows, but only a blow that is not critical can still become one.
            if (Realm.Chance(100 * excellent / (100 - critical))) return (TYPE_EXCELLENT, Might.EXCELLENT);
            return (TYPE_NORMAL, 1);
        }
    }

    /// <summary>Takes life without dice, and shows the number.</summary>
    public void Wound(Being by, Being victim, int points, uint flags, int shield = 0)
    {
        if (victim is { IsDead: true } or Creature { IsInert: true }) return;
        // A double hit shows two numbers, each with half of the points.
        var hits = (flags & PROP_DOUBLE) != 0 ? 2 : 1;
        World.Tell(victim, PacketCode.DAMAGE, packet => packet.AddInt32((points + hits - 1) / hits).AddInt32((shield + hits - 1) / hits).AddUInt32(flags));
        if (victim is Person person) Sheet.Fill(person, Sheet.SHIELD, -shield);
        Hurt(by, victim, points, GraphTypeData.NORMAL_DAMAGE);
    }

    /// <summary>Takes the life that the element of a blow costs, and shows the number.</summary>
    void Scorch(Being by, Being victim, byte element, int points)
    {
        const byte PLAIN = 0;

        World.Tell(victim, PacketCode.ELEMENTAL_DAMAGE, packet => packet.AddUInt8(element).AddInt32(points).AddUInt8(PLAIN));
        Hurt(by, victim, points, GraphTypeData.ELEMENTAL_DAMAGE);
    }

    void Hurt(Being by, Being victim, int points, GraphTypeData kind)
    {
        _lastBlows.GetOrCreateValue(by).Value = Realm.Now;
        _lastBlows.GetOrCreateValue(victim).Value = Realm.Now;
        if (victim is Creature { IsDead: false } monster) Realm.Get<MonsterAnswers>().Provoke(monster, by);
        Realm.Get<BossAnswers>().NoteBlow(by, victim, points);
        Realm.Get<HuntingLogAnswers>().NoteBlow(by, victim, kind, points);
        World.Hurt(victim, points, by);
    }
}
