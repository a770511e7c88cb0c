using System.Numerics;
using Talveria.Client.Combat;

namespace Talveria.Realm;

/// <summary>Monsters notice people, go for them and strike; led too far from their ground, they give up, walk back and are whole again.</summary>
sealed class MonsterAnswers : Answers
{
    /// <summary>Cells beyond its body within which a monster notices somebody.</summary>
    const float NOTICE = 3.5f;

    /// <summary>Cells beyond its ground at which a monster gives up.</summary>
    const float LEASH = 9;

    /// <summary>So many monsters go for one person unprovoked.</summary>
    const int CROWD = 2;

    /// <summary>
    /// The level from which on people can take several monsters at once. Below it only one goes for them unprovoked, and when their
    /// skills have provoked more, these take turns.
    /// </summary>
    const int HARDENED = 8;

    /// <summary>Monsters up to this level begin no fight with people up to this level, who still have much to read.</summary>
    const int TAME = 5;

    /// <summary>Seconds between two thoughts of a monster.</summary>
    const double THOUGHT = 0.2;

    /// <summary>Seconds for which a blow stops a monster.</summary>
    const double FLINCH = 0.34;

    /// <summary>Seconds without a way to its foe until a monster gives up.</summary>
    const double PATIENCE = 5;

    /// <summary>Seconds of peace for players who have just arrived.</summary>
    const double GRACE = 4;

    /// <summary>How a kind fights: when its blow lands, how long its motion takes, how often it strikes, and what a blow may leave behind.</summary>
    sealed record Temper(ushort Creature, float Impact, float Motion, float Pause, ushort Buff = 0, float Seconds = 0, int Chance = 0);

    sealed class Feud(Being foe, double now)
    {
        /// <summary>Whom the monster fights; null on its way home.</summary>
        public Being? Foe { get; set; } = foe;

        /// <summary>Where the monster has walked, for the way back.</summary>
        public List<Vector2> Trail { get; } = [];

        public double NextBlow { get; set; } = now + 0.4;

        /// <summary>When the motion of the monster's own blow ends. Until then it neither walks nor flinches.</summary>
        public double StrikesUntil { get; set; }

        /// <summary>When a monster that flinched from a blow walks on.</summary>
        public double ReelsUntil { get; set; }
        public double GivesUpAt { get; set; } = now + PATIENCE;
    }

    static readonly Dictionary<ushort, Temper> s_tempers = Catalogue.Read<Temper>("Tempers").ToDictionary(static temper => temper.Creature);
    static readonly Temper s_usual = new(0, 0.28f, 0.65f, 1.7f);

    readonly Dictionary<Creature, Feud> _feuds = [];
    readonly Dictionary<Session, double> _arrivals = [];

    /// <summary>Characters with whom no monster begins a fight.</summary>
    readonly HashSet<Character> _spared = [];

    public MonsterAnswers(PracticeRealm realm) : base(realm)
    {
        Every(THOUGHT, Think);
        Entered(player => _arrivals[player] = Realm.Now);
        Left(player => _arrivals.Remove(player));
        Died((victim, _) =>
        {
            if (victim is Creature monster) End(monster);
        });
        Command("peace", T("beasts leave you alone unless you strike them, or no longer"), (player, _) =>
        {
            if (!_spared.Remove(player.Character)) _spared.Add(player.Character);
        });
    }

    Blows Blows => field ??= Realm.Get<Blows>();

    public Being? FoeOf(Creature monster) => _feuds.GetValueOrDefault(monster)?.Foe;

    /// <summary>Sets a monster on somebody, unless it fights a player already or another subject leads it.</summary>
    public void Provoke(Creature monster, Being by)
    {
        if (monster.IsDead || by.IsDead) return;
        if (_feuds.TryGetValue(monster, out var feud))
        {
            // A monster that is struck on its way back still knows where it was bound.
            if (feud.Foe is null && monster.Target is { } place) feud.Trail.Add(place);
            if (feud.Foe is null && !IsOnGround(monster, by)) return;
            if (feud.Foe is not Person { Player: not null }) feud.Foe = by;
            feud.GivesUpAt = Realm.Now + PATIENCE;
        }
        else if (!monster.IsBusy)
        {
            _feuds[monster] = new(by, Realm.Now);
            monster.IsBusy = true;
        }
    }

    /// <summary>Stops a monster that was struck, but not in the middle of a blow of its own; says whether it flinches.</summary>
    public bool Stagger(Creature monster, Being by)
    {
        Provoke(monster, by);
        if (!_feuds.TryGetValue(monster, out var feud) || feud.Foe is null) return false;
        if (feud.StrikesUntil > Realm.Now) return false;
        if (BossAnswers.IsBoss(monster) || monster.IsStunned()) return false;
        World.Halt(monster);
        feud.ReelsUntil = Realm.Now + FLINCH;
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
            else if (feud.StrikesUntil > Realm.Now || monster.IsStunned()) feud.GivesUpAt = Realm.Now + PATIENCE;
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
            if (being is not Creature { IsBusy: false, IsDead: false } monster || !Blows.IsMonster(monster)) continue;
            if (monster.DistanceTo(person) > NOTICE + monster.Body || Math.Max(monster.Level, person.Level) <= TAME) continue;
            if (CountFoes(person) < crowd && monster.Map.IsClear(monster.Place, person.Place)) Provoke(monster, person);
        }
    }

    int CountFoes(Being being) => _feuds.Values.Count(feud => feud.Foe == being);

    void Fight(Creature monster, Feud feud, Being foe)
    {
        // A monster whose foe is dead, gone or safe, or has led it off its ground, turns to the nearest attacker on that ground.
        var mustTurn = !Blows.CanMeet(monster, foe) || !IsOnGround(monster, monster);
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
            if (Realm.Now < feud.NextBlow && World.StepBack(monster, foe)) return;
            World.Halt(monster);
            if (Realm.Now >= feud.NextBlow) Attack(monster, feud, foe);
        }
        else if (feud.ReelsUntil <= Realm.Now && !monster.HasBuff(Buffs.ROOTED) && World.CloseIn(monster, foe))
        {
            feud.GivesUpAt = Realm.Now + PATIENCE;
            if (feud.Trail.Count == 0 || Vector2.Distance(feud.Trail[^1], monster.Place) > 1) feud.Trail.Add(monster.Place);
        }
    }

    Person? NextFoe(Creature monster) => monster.Hunters.Select(static player => player.Person).OfType<Person>()
        .Where(person => Blows.CanMeet(monster, person) && IsOnGround(monster, person)).MinBy(monster.DistanceTo);

    static bool IsOnGround(Creature monster, Being being) => Vector2.Distance(being.Place, monster.Home.Place) <= monster.Home.Reach + LEASH;

    void Attack(Creature monster, Feud feud, Being foe)
    {
        var temper = s_tempers.GetValueOrDefault(monster.Id, s_usual);
        var turns = foe.Level < HARDENED ? CountFoes(foe) : 1;
        feud.StrikesUntil = Realm.Now + temper.Motion;
        feud.NextBlow = Realm.Now + turns * temper.Pause * (0.85 + 0.3 * Realm.Random.NextDouble());
        monster.Face(foe.Place);
        if (BossAnswers.IsBoss(monster) && Realm.Get<BossAnswers>().TrySlam(monster)) return;
        Blows.Show(monster, AttackType.NORMAL, 0, foe, foe.Place);
        Realm.Later(temper.Impact, () =>
        {
            if (monster.IsStunned() || !Blows.CanMeet(monster, foe)) return;
            // A foe that has stepped away meanwhile is missed.
            if (!World.IsInReach(monster, foe, slack: 1)) Blows.Wound(monster, foe, 0, DamageData.TYPE_NORMAL);
            else if (Blows.Strike(monster, foe) > 0 && Realm.Chance(temper.Chance)) World.Buff(foe, temper.Buff, temper.Seconds, monster);
        });
    }

    void GoHome(Creature monster, Feud feud)
    {
        if (monster.HasBuff(Buffs.ROOTED)) return;
        // A monster may stand far off without having walked there in this feud.
        if (feud.Trail.Count == 0 && !IsOnGround(monster, monster) && World.HasWay(monster, monster.Home.Place))
        {
            World.Go(monster, monster.Home.Place);
            return;
        }
        if (feud.Trail.Count == 0)
        {
            World.Dispel(monster, Buffs.IsHarm);
            World.Heal(monster, monster.MaxLife);
            End(monster);
            return;
        }
        // The monster goes to the earliest place of its trail that it can see.
        var earliest = feud.Trail.FindIndex(place => monster.Map.IsClear(monster.Place, place));
        if (earliest < 0) earliest = feud.Trail.Count - 1;
        World.Go(monster, feud.Trail[earliest]);
        feud.Trail.RemoveRange(earliest, feud.Trail.Count - earliest);
    }

    void End(Creature monster)
    {
        if (_feuds.Remove(monster))
        {
            monster.IsBusy = false;
            monster.Next = Realm.Now + 2;
        }
    }
}
