using System.Numerics;
using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>Simulated players who hunt while a player can see them. They avoid monsters that fight somebody else or are near a player.</summary>
sealed class HunterAnswers : Answers
{
    /// <summary>Cells around a player in which hunters attack no monsters.</summary>
    const float COURTESY = 5;

    static readonly (string Name, byte Class, int Level, string Ground)[] s_hunters =
    [
        ("Averil", CharacterClass.DarkWizard, 7, "Crabs"), ("Joss", CharacterClass.Elf, 15, "Hounds"),
        ("Merrow", CharacterClass.DarkKnight, 22, "Wreckers"), ("Tamsin", CharacterClass.Summoner, 28, "Jellies"),
    ];

    readonly List<(Person Person, Mark Ground)> _hunters = [];

    public HunterAnswers(PracticeRealm realm) : base(realm)
    {
        EachStep(Hunt);
        // After the monsters, so that each hunter gets a place where none of them stands.
        OnMapLoaded(SpawnHunters, HookOrder.Last);
    }

    void SpawnHunters(Map map)
    {
        if (map.Number != World.HUNTING_GROUND) return;
        foreach (var (name, classId, level, mark) in s_hunters)
        {
            if (map.Find(mark) is not { } ground) continue;
            var outfit = ItemList.Outfit(classId, 1 + level / 20);
            var person = new Person(World.NextIndex(), map, ground.Place, 0, name, new(classId, 0, 0, Version: 1, ModelChangeUp: 0), outfit)
            {
                Level = level,
                Speed = WalkAnswers.RUN,
                IsControlled = true,
            };
            _hunters.Add((World.Spawn(World.PlaceRandomly(person, ground.Place, ground.Radius)), ground));
        }
    }

    void Hunt()
    {
        foreach (var (hunter, ground) in _hunters)
        {
            if (hunter.NextActionTime > Realm.Now || hunter.IsDead || hunter.IsStunned()) continue;
            hunter.NextActionTime = Realm.Now + 0.3;
            if (World.Viewers(hunter).Any()) Hunt(hunter, ground);
        }
    }

    void Hunt(Person hunter, Mark ground)
    {
        // Hunters do not regenerate.
        if (hunter.LifePercent < 40) World.Heal(hunter, hunter.MaxLife / 2);
        if (FindPrey(hunter, ground) is { } prey) Realm.Get<Companions>().Engage(hunter, prey);
        else World.Halt(hunter);
    }

    /// <summary>The monster for a hunter to attack. One that attacks the hunter comes first.</summary>
    Creature? FindPrey(Person hunter, Mark ground)
    {
        // Cells beyond the ground in which a monster may still chase the hunter.
        const float CHASE = 5;

        var monsters = Realm.Get<MonsterAnswers>();
        var near = World.Near<Creature>(hunter, 2 * ground.Radius + CHASE).FindAll(AttackResolver.IsMonster);
        return near.Find(monster => monsters.FoeOf(monster) == hunter) ?? near.Find(IsLeftToHunters);

        bool IsLeftToHunters(Creature monster)
        {
            if (monster.IsControlled || Vector2.Distance(monster.Place, ground.Place) > ground.Radius + 1) return false;
            return World.Players.All(player => player.DistanceTo(monster) > COURTESY);
        }
    }
}
