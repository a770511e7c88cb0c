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
        Opened(SpawnHunters, Turn.Last);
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
                IsBusy = true,
            };
            _hunters.Add((World.Spawn(World.Settle(person, ground.Place, ground.Reach)), ground));
        }
    }

    void Hunt()
    {
        foreach (var (hunter, ground) in _hunters)
        {
            if (hunter.Next > Realm.Now || hunter.IsDead || hunter.IsStunned()) continue;
            hunter.Next = Realm.Now + 0.3;
            if (World.Viewers(hunter).Any()) Hunt(hunter, ground);
        }
    }

    void Hunt(Person hunter, Mark ground)
    {
        // Hunters do not regenerate.
        if (hunter.Health < 40) World.Heal(hunter, hunter.MaxLife / 2);
        if (FindPrey(hunter, ground) is { } prey) Realm.Get<Companions>().Engage(hunter, prey);
        else World.Halt(hunter);
    }

    /// <summary>The monster for a hunter to attack. One that attacks the hunter comes first.</summary>
    Creature? FindPrey(Person hunter, Mark ground)
    {
        // Cells beyond the ground in which a monster may still chase the hunter.
        const float CHASE = 5;

        var monsters = Realm.Get<MonsterAnswers>();
        var near = World.Near<Creature>(hunter, 2 * ground.Reach + CHASE).FindAll(Blows.IsMonster);
        return near.Find(monster => monsters.FoeOf(monster) == hunter) ?? near.Find(IsLeftToHunters);

        bool IsLeftToHunters(Creature monster)
        {
            if (monster.IsBusy || Vector2.Distance(monster.Place, ground.Place) > ground.Reach + 1) return false;
            return World.Players.All(player => player.DistanceTo(monster) > COURTESY);
        }
    }
}
