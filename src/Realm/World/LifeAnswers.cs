using System.Numerics;
using Talveria.Client.World;
using static Talveria.Realm.ItemId;

namespace Talveria.Realm;

/// <summary>Spawns the monsters and simulated players of the maps, and lets them move about.</summary>
sealed class LifeAnswers : Answers
{
    /// <summary>
    /// The monsters around a mark: a kind, maybe with a leader of another kind, and the kind that replaces both on the snow map.
    /// </summary>
    sealed record Herd(ushort Id, ushort? Leader, int Count, int Level, float Speed, ushort InSnow = 0, int LevelInSnow = 0);

    /// <summary>The herds of the first hunting ground and of the snow map by their marks. The levels in the snow continue those of the first.</summary>
    static readonly Dictionary<string, Herd> s_herds = new()
    {
        // Id, leader, count, level and speed; then id and level in the snow, if that map has the mark.
        ["Burrs"] = new(0, 8, 7, 1, 1.4f, 20, 48),
        ["Crabs"] = new(1, 9, 5, 6, 1.2f),
        ["Gliders"] = new(2, null, 5, 12, 2),
        ["Hounds"] = new(3, 10, 5, 18, 2.2f, 21, 56),
        ["Wreckers"] = new(4, null, 4, 26, 1.5f, 23, 65),
        ["Jellies"] = new(5, null, 4, 33, 1, 22, 75),
        ["Golems"] = new(6, null, 3, 45, 0.9f, 24, 88),
        ["Warden"] = new(7, null, 1, 214, 0.8f, 25, 400),
    };

    /// <summary>The herds of the Land of Trials, for players above the levels of the snow map.</summary>
    static readonly Dictionary<string, Herd> s_trials = new()
    {
        ["Golems"] = new(6, null, 3, 105, 0.9f),
        ["Jellies"] = new(5, null, 4, 140, 1),
        ["Wreckers"] = new(4, null, 4, 190, 1.5f),
        ["Hounds"] = new(3, null, 5, 250, 2.2f),
        ["Mossbacks"] = new(14, null, 3, 310, 1),
        ["Anglers"] = new(13, null, 4, 380, 1.6f),
    };

    /// <summary>From this level on, the first of a herd without a leader is an elite.</summary>
    const int ELITE_LEVEL = 20;

    /// <summary>The simulated players in town, one for each class. The index is the id of the class.</summary>
    static readonly string[] s_people =
        ["Maedra", "Corrin", "Odrec", "Ilvane", "Tolvar", "Brenna", "Sefton", "Senara", "Ysolt", "Harrow", "Pell", "Dunmere", "Isketh", "Vedra"];

    /// <summary>The titles of the simulated players, repeated in this order. Empty for none.</summary>
    static readonly Caption[] s_titles = ["", T("{0} of the Long Road"), "", T("Captain {0}"), "", T("{0} the Patient")];

    /// <summary>The greatest distance of simulated players from the start, in cells.</summary>
    const float MAX_DISTANCE = 20;

    /// <summary>Their least distance from the start, which leaves space for arriving players.</summary>
    const float MIN_DISTANCE = 3;

    /// <summary>The gear tiers of simulated players by class, if above 1. Tier 3 comes with wings.</summary>
    static readonly Dictionary<byte, int> s_tiers = new() { [CharacterClass.DarkLord] = 2, [CharacterClass.GrowLancer] = 2, [CharacterClass.WhiteMage] = 3 };

    /// <summary>The mounts of simulated players, by class.</summary>
    static readonly Dictionary<byte, ushort> s_mounts = new() { [CharacterClass.DarkLord] = STRIDER, [CharacterClass.Mage] = MANTA };

    public LifeAnswers(PracticeRealm realm) : base(realm)
    {
        EachStep(MoveAbout);
        OnMapLoaded(Populate);
    }

    /// <summary>The class of a simulated player in town; null for other names.</summary>
    public static byte? ClassOf(string name) => Array.IndexOf(s_people, name) is >= 0 and var place ? (byte)place : null;

    void Populate(Map map)
    {
        var herds = map.Number == EventMaps.PROVING_DEEP ? s_trials : s_herds;
        foreach (var mark in map.Marks)
            if (herds.TryGetValue(mark.Name, out var herd)) AddHerd(map, mark, herd);
        if (map.Number == World.TOWN && map.Find("Start") is { } start) AddPeople(map, start.Place);
    }

    void AddHerd(Map map, Mark mark, Herd herd)
    {
        var (id, leader, level) = map.Number == World.SNOW ? (herd.InSnow, null, herd.LevelInSnow) : (herd.Id, herd.Leader, herd.Level);
        for (var i = 0; i < herd.Count; i++)
        {
            var isLeader = i == 0 && leader is not null;
            var creature = new Creature(World.NextIndex(), map, mark, isLeader ? leader!.Value : id, WorldObjectType.Creature)
            {
                Direction = Realm.Random.Next(360),
                Level = level + (isLeader ? 3 + herd.Level / 3 : Realm.Random.Next(2 + herd.Level / 10)),
                Speed = herd.Speed,
                Respawns = true,
                IsElite = i == 0 && leader is null && level >= ELITE_LEVEL && herd.Count > 1,
            };
            if (creature.IsElite) creature.MaxLife *= 2;
            World.Spawn(World.PlaceRandomly(creature, mark.Place, mark.Radius));
        }
    }

    void AddPeople(Map map, Vector2 square)
    {
        for (byte id = 0; id < s_people.Length; id++)
        {
            var tier = s_tiers.GetValueOrDefault(id, 1);
            var outfit = ItemList.Outfit(id, tier, level: (byte)((tier - 1) * 4));
            if (tier == 3 && ItemList.All.FirstOrDefault(item => item.Slot == EquipmentType.WINGS && item.Tier == tier) is { } wings)
                outfit.Add(new(EquipmentType.WINGS, wings.Id));
            var person = World.Spawn(new Person(World.NextIndex(), map, square, Realm.Random.Next(360), s_people[id], NewClass(id, tier), outfit)
            {
                Level = 20 + 13 * id,
                Speed = WalkAnswers.STROLL,
                Title = s_titles[id % s_titles.Length],
                Mount = s_mounts.TryGetValue(id, out var mount) ? new Worn(EquipmentType.MOUNT, mount) : null,
                NextActionTime = Realm.Now + Realm.Random.NextDouble() * 10,
            });
            for (var tries = 0; tries < 9 && Vector2.Distance(person.Place, square) < MIN_DISTANCE; tries++) World.PlaceRandomly(person, square, MAX_DISTANCE);
        }
    }

    static CharacterClassData NewClass(byte id, int tier) => new(id, (byte)(tier - 1), 0, Version: 1, ModelChangeUp: 0);

    // Movement

    void MoveAbout()
    {
        foreach (var being in World.Beings)
            switch (being)
            {
                case Creature { Kind: WorldObjectType.Creature, IsDead: false, IsControlled: false } creature when creature.NextActionTime <= Realm.Now:
                    creature.NextActionTime = Realm.Now + 3 + Realm.Random.NextDouble() * 7;
                    Wander(creature, creature.Home.Place, least: 0, creature.Home.Radius, step: 5);
                    break;
                case Person { Player: null, IsDead: false, IsControlled: false } person when person.NextActionTime <= Realm.Now:
                    person.NextActionTime = Realm.Now + 4 + Realm.Random.NextDouble() * 14;
                    if (person is { Target: null, Mount: null } && Realm.Random.Next(3) == 0) Rest(person);
                    else Wander(person, person.Map.Start.Place, MIN_DISTANCE, MAX_DISTANCE, step: 9);
                    break;
            }
    }

    /// <summary>Lets a being walk a short distance, to a place between least and reach cells from its home.</summary>
    void Wander(Being being, Vector2 home, float least, float reach, float step)
    {
        if (!World.Viewers(being).Any()) return;
        // A being that was lured away returns.
        var farthest = MathF.Max(reach, Vector2.Distance(being.Place, home));
        for (var tries = 0; tries < 6; tries++)
        {
            var target = farthest > reach + step ? being.Map.RandomOpenPlace(home, reach, Realm.Random) : being.Map.RandomOpenPlace(being.Place, step, Realm.Random);
            var away = Vector2.Distance(target, home);
            if (away < least || away > farthest || !World.CanWalkTo(being, target)) continue;
            if (being is Person person) person.State = PlayerState.Normal;
            World.Go(being, target);
            return;
        }
    }

    /// <summary>Lets a person stay in place, and sit down one time in four.</summary>
    void Rest(Person person)
    {
        if (Realm.Random.Next(4) < 3) return;
        person.State = PlayerState.Sit;
        World.SendToViewers(person, PacketCode.ACTION, packet =>
            packet.AddUInt16(person.State).AddFloat(person.Direction).AddUInt32(ViewportManager.NO_TARGET));
    }
}
