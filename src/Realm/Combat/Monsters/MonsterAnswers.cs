using System.Numerics;
using Talveria.Client.Combat;

namespace Talveria.Realm;

/// <summary>Monsters notice, chase and attack people. Too far from their ground, they give up, walk back and recover all health.</summary>
sealed class MonsterAnswers : Answers
{
    /// <summary>Cells beyond its body within which a monster notices somebody.</summary>
    const float NOTICE = 3.5f;

    /// <summary>Cells beyond its ground at which a monster gives up.</summary>
    const float LEASH = 9;

    /// <summary>The most monsters that attack the same player unprovoked.</summary>
    const int CROWD = 2;

    /// <summary>
    /// From this level on, players can fight several monsters at once. Below it, only one attacks unprovoked, and if a player has provoked
    /// more, each of them attacks less often.
    /// </summary>
    const int HARDENED = 8;

    /// <summary>Monsters up to this level start no fight with players up to this level, who are still learning the game.</summary>
    const int TAME = 5;

    /// <summary>Seconds between two decisions of a monster.</summary>
    const double THINK_INTERVAL = 0.2;

    /// <summary>Seconds for which a hit stops a monster.</summary>
    const double INTERRUPT_TIME = 0.34;

    /// <summary>Seconds without a path to its enemy until a monster gives up.</summary>
    const double PATIENCE = 5;

    /// <summary>Seconds after entering a map in which a player is not attacked.</summary>
    const double GRACE = 4;

    /// <summary>How a kind of monster attacks. Tempers.txt explains the columns.</summary>
    sealed record Temper(ushort Creature, float Impact, float Motion, float Pause, ushort Buff = 0, float Seconds = 0, int Chance = 0);

    sealed class Feud(Being foe, double now)
    {
        /// <summary>The monster's enemy; null on the way home.</summary>
        public Being? Foe { get; set; } = foe;

        /// <summary>The places where the monster has walked, for the way back.</summary>
        public List<Vector2> Trail { get; } = [];

        public double NextAttack { get; set; } = now + 0.4;

        /// <summary>When the monster's attack animation ends. Until then it does not walk, and hits do not interrupt it.</summary>
        public double AttacksUntil { get; set; }

        /// <summary>When a monster that was interrupted by a hit walks on.</summary>
        public double InterruptedUntil { get; set; }
        public double GivesUpAt { get; set; } = now + PATIENCE;
    }

    static readonly Dictionary<ushort, Temper> s_tempers = Catalogue.Read<Temper>("Tempers").ToDictionary(static temper => temper.Creature);
    static readonly Temper s_usual = new(0, 0.28f, 0.65f, 1.7f);

    readonly Dictionary<Creature, Feud> _feuds = [];
    readonly Dictionary<Session, double> _arrivals = [];

    /// <summary>Characters that are not attacked unprovoked.</summary>
    readonly HashSet<Character> _spared = [];

    public MonsterAnswers(PracticeRealm realm) : base(realm)
    {
        Every(THINK_INTERVAL, Think);
        OnEntered(player => _arrivals[player] = Realm.Now);
        OnLeft(player => _arrivals.Remove(player));
        OnDied((victim, _) =>
        {
            if (victim is Creature monster) End(monster);
        });
        Command("peace", T("beasts leave you alone unless you strike them, or no longer"), (player, _) =>
        {
            if (!_spared.Remove(player.Character)) _spared.Add(player.Character);
        });
    }

    AttackResolver AttackResolver => field ??= Realm.Get<AttackResolver>();

    public Being? FoeOf(Creature monster) => _feuds.GetValueOrDefault(monster)?.Foe;

    /// <summary>Makes a monster attack somebody, unless it already fights a player or another subject controls it.</summary>
    public void Provoke(Creature monster, Being by)
    {
        if (monster.IsDead || by.IsDead) return;
        if (_feuds.TryGetValue(monster, out var feud))
        {
            var isGoingHome = feud.Foe is null;
            // GoHome has removed the current destination from the trail, and a stun could make the monster forget it.
            if (isGoingHome && monster.Target is { } place) feud.Trail.Add(place);
            if (isGoingHome && !IsOnGround(monster, by)) return;
            if (feud.Foe is not Person { Player: not null }) feud.Foe = by;
            feud.GivesUpAt = Realm.Now + PATIENCE;
        }
        else if (!monster.IsControlled)
        {
            _feuds[monster] = new(by, Realm.Now);
            monster.IsControlled = true;
        }
    }

    /// <summary>Stops a monster that was hit, unless it is attacking. Returns whether it was interrupted.</summary>
    public bool Interrupt(Creature monster, Being by)
    {
        Provoke(monster, by);
        if (!_feuds.TryGetValue(monster, out var feud) || feud.Foe is null) return false;
        if (feud.AttacksUntil > Realm.Now) return false;
        if (BossAnswers.IsBoss(monster) || monster.IsStunned()) return false;
        World.Halt(monster);
        feud.InterruptedUntil = Realm.Now + INTERRUPT_TIME;
        return true;
    }

    void Think()
    {
        foreach (var person in World.Players)
            if (!_spared.Contains(person.Player!.Character)) Notice(person);
        if (_feuds.Count == 0) return;
        foreach (var (monster, feud) in _feuds.ToArray())
        {
            if (!World.Beings.Contains(monster)) End(monster);
            else if (feud.AttacksUntil > Realm.Now || monster.IsStunned()) feud.GivesUpAt = Realm.Now + PATIENCE;
            else if (feud.Foe is { } foe) Fight(monster, feud, foe);
            else if (monster.Target is null) GoHome(monster, feud);
        }
    }

    void Notice(Person person)
    {
        if (person.IsDead || person.Map.IsSafe(person.Place)) return;
        if (Realm.Now < _arrivals.GetValueOrDefault(person.Player!) + GRACE) return;
        var crowd = person.Level < HARDENED ? 1 : CROWD;
        foreach (var being in person.InView)
        {
            if (being is not Creature { IsControlled: false, IsDead: false } monster || !AttackResolver.IsMonster(monster)) continue;
            if (monster.DistanceTo(person) > NOTICE + monster.Radius || Math.Max(monster.Level, person.Level) <= TAME) continue;
            if (CountFoes(person) < crowd && monster.Map.IsClear(monster.Place, person.Place)) Provoke(monster, person);
        }
    }

    int CountFoes(Being being) => _feuds.Values.Count(feud => feud.Foe == being);

    void Fight(Creature monster, Feud feud, Being foe)
    {
        // If its enemy is dead, gone or safe, or has lured it off its ground, the monster turns to the nearest attacker on that ground.
        var mustTurn = !AttackResolver.CanHit(monster, foe) || !IsOnGround(monster, monster);
        var next = mustTurn ? NextFoe(monster) : foe;
        if (next != foe)
        {
            feud.Foe = next;
            feud.GivesUpAt = Realm.Now + PATIENCE;
        }
        else if (Realm.Now > feud.GivesUpAt) feud.Foe = null;
        if (feud.Foe != foe) World.Halt(monster);
        else if (World.IsInReach(monster, foe))
        {
            feud.GivesUpAt = Realm.Now + PATIENCE;
            if (Realm.Now < feud.NextAttack && World.StepBack(monster, foe)) return;
            World.Halt(monster);
            if (Realm.Now >= feud.NextAttack) Attack(monster, feud, foe);
        }
        else if (feud.InterruptedUntil <= Realm.Now && !monster.HasBuff(Buffs.ROOTED) && World.CloseIn(monster, foe))
        {
            feud.GivesUpAt = Realm.Now + PATIENCE;
            if (feud.Trail.Count == 0 || Vector2.Distance(feud.Trail[^1], monster.Place) > 1) feud.Trail.Add(monster.Place);
        }
    }

    Person? NextFoe(Creature monster) => monster.Hunters.Select(static player => player.Person).OfType<Person>()
        .Where(person => AttackResolver.CanHit(monster, person) && IsOnGround(monster, person)).MinBy(monster.DistanceTo);

    static bool IsOnGround(Creature monster, Being being) => Vector2.Distance(being.Place, monster.Home.Place) <= monster.Home.Radius + LEASH;

    void Attack(Creature monster, Feud feud, Being foe)
    {
        var temper = s_tempers.GetValueOrDefault(monster.Id, s_usual);
        var turns = foe.Level < HARDENED ? CountFoes(foe) : 1;
        feud.AttacksUntil = Realm.Now + temper.Motion;
        feud.NextAttack = Realm.Now + turns * temper.Pause * (0.85 + 0.3 * Realm.Random.NextDouble());
        monster.Face(foe.Place);
        if (BossAnswers.IsBoss(monster) && Realm.Get<BossAnswers>().TrySlam(monster)) return;
        AttackResolver.Show(monster, AttackType.NORMAL, 0, foe, foe.Place);
        Realm.Later(temper.Impact, () =>
        {
            if (monster.IsStunned() || !AttackResolver.CanHit(monster, foe)) return;
            // The attack misses if the enemy has moved away.
            if (!World.IsInReach(monster, foe, slack: 1)) AttackResolver.DealDamage(monster, foe, 0, DamageData.TYPE_NORMAL);
            else if (AttackResolver.Attack(monster, foe) > 0 && Realm.Chance(temper.Chance)) World.Buff(foe, temper.Buff, temper.Seconds, monster);
        });
    }

    void GoHome(Creature monster, Feud feud)
    {
        if (monster.HasBuff(Buffs.ROOTED)) return;
        // The trail covers only this fight, and the monster may have left its ground earlier.
        if (feud.Trail.Count == 0 && !IsOnGround(monster, monster) && World.CanWalkTo(monster, monster.Home.Place))
        {
            World.Go(monster, monster.Home.Place);
            return;
        }
        if (feud.Trail.Count == 0)
        {
            World.Dispel(monster, Buffs.IsHarmful);
            World.Heal(monster, monster.MaxLife);
            End(monster);
            return;
        }
        // Goes to the earliest place of the trail with a straight path to it.
        var earliest = feud.Trail.FindIndex(place => monster.Map.IsClear(monster.Place, place));
        if (earliest < 0) earliest = feud.Trail.Count - 1;
        World.Go(monster, feud.Trail[earliest]);
        feud.Trail.RemoveRange(earliest, feud.Trail.Count - earliest);
    }

    void End(Creature monster)
    {
        if (_feuds.Remove(monster))
        {
            monster.IsControlled = false;
            monster.NextActionTime = Realm.Now + 2;
        }
    }
}
