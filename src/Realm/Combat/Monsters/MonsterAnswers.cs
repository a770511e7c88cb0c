using System.Numerics;
using Talveria.Client.Combat;

namespace Talveria.Realm;

/// <summary>Monsters notice people, go for them and strike; led too far from their ground, they give up, walk back and are whole again.</summary>
sealed class MonsterAnswers : Answers
{
    /// <summary>Cells beyond its body at which a monster notices somebody, and beyond its ground at which it gives up.</summary>
    const float NOTICE = 3.5f, LEASH = 9;

    /// <summary>
    /// So many go for one person unprovoked, but only one before the level at which a hero can take more; whoever a newcomer's skills
    /// meet beside it takes turns with it.
    /// </summary>
    const int CROWD = 2, HARDENED = 8;

    /// <summary>Up to this level they begin no fight with one who is of no higher level either, and has much to read in their midst.</summary>
    const int TAME = 5;

    /// <summary>Seconds: between two thoughts, of a flinch, without a way until it gives up, and of peace for whoever has just arrived.</summary>
    const double THOUGHT = 0.2, FLINCH = 0.34, PATIENCE = 5, GRACE = 4;

    /// <summary>How a kind fights: when its blow lands, how long its motion takes, how often it strikes, and what a blow may leave behind.</summary>
    sealed record Temper(ushort Creature, float Impact, float Motion, float Pause, ushort Buff = 0, float Seconds = 0, int Chance = 0);

    sealed class Feud(Being foe, double now)
    {
        /// <summary>Nobody on the way home.</summary>
        public Being? Foe { get; set; } = foe;

        /// <summary>Where it has walked, for the way back.</summary>
        public List<Vector2> Trail { get; } = [];
        public double NextBlow { get; set; } = now + 0.4;
        public double StrikesUntil { get; set; }
        public double ReelsUntil { get; set; }
        public double GivesUpAt { get; set; } = now + PATIENCE;
    }

    static readonly Dictionary<ushort, Temper> s_tempers = Catalogue.Read<Temper>("Tempers").ToDictionary(static temper => temper.Creature);
    static readonly Temper s_usual = new(0, 0.28f, 0.65f, 1.7f);

    readonly Dictionary<Creature, Feud> _feuds = [];
    readonly Dictionary<Session, double> _arrivals = [];

    /// <summary>With them no monster begins a fight.</summary>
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

    /// <summary>Sets a monster on somebody, unless it has a foe or another subject leads it. A player counts before the realm's own people.</summary>
    public void Provoke(Creature monster, Being by)
    {
        if (monster.IsDead || by.IsDead) return;
        if (_feuds.TryGetValue(monster, out var feud))
        {
            // Struck on its way back, it still knows where it was bound.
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

    /// <summary>A blow stops it in its tracks, but not in the middle of its own; says whether it flinches.</summary>
    public bool Stagger(Creature monster, Being by)
    {
        Provoke(monster, by);
        if (!_feuds.TryGetValue(monster, out var feud) || feud.Foe is null || feud.StrikesUntil > Realm.Now || BossAnswers.IsBoss(monster) || monster.IsStunned()) return false;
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
        if (person.IsDead || person.Map.IsSafe(person.Place) || Realm.Now < _arrivals.GetValueOrDefault(person.Player!) + GRACE) return;
        foreach (var being in person.InView)
        {
            if (being is not Creature { IsBusy: false, IsDead: false } monster || !Blows.IsMonster(monster)) continue;
            if (monster.DistanceTo(person) > NOTICE + monster.Body || Math.Max(monster.Level, person.Level) <= TAME) continue;
            if (CountFoes(person) < (person.Level < HARDENED ? 1 : CROWD) && monster.Map.IsClear(monster.Place, person.Place)) Provoke(monster, person);
        }
    }

    int CountFoes(Being being) => _feuds.Values.Count(feud => feud.Foe == being);

    void Fight(Creature monster, Feud feud, Being foe)
    {
        // Without its foe, or led off its ground, it turns to whoever has struck it and stands there.
        if ((!Blows.CanMeet(monster, foe) || !IsOnGround(monster, monster)) && NextFoe(monster) is var next && next != foe)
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
            // Who has stepped away meanwhile is missed.
            if (!World.IsInReach(monster, foe, slack: 1)) Blows.Wound(monster, foe, 0, DamageData.TYPE_NORMAL);
            else if (Blows.Strike(monster, foe) > 0 && Realm.Chance(temper.Chance)) World.Buff(foe, temper.Buff, temper.Seconds, monster);
        });
    }

    void GoHome(Creature monster, Feud feud)
    {
        if (monster.HasBuff(Buffs.ROOTED)) return;
        // It may stand far off without having walked there in this feud.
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
        // To the earliest place of its trail that it can see.
        var earliest = feud.Trail.FindIndex(place => monster.Map.IsClear(monster.Place, place)) is >= 0 and var found ? found : feud.Trail.Count - 1;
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
