using System.Numerics;
using Talveria.Client.World;
using static Talveria.Realm.ItemId;

namespace Talveria.Realm;

/// <summary>Who lives on the maps without a player, and what they do all day.</summary>
sealed class LifeAnswers : Answers
{
    /// <summary>
    /// The creatures that roam around a mark: a kind, maybe with a leader of another, and the relatives that take their place in the snow.
    /// </summary>
    sealed record Herd(ushort Id, ushort? Leader, int Count, int Level, float Speed, ushort InSnow = 0, int LevelInSnow = 0);

    /// <summary>The herds of the hunting grounds by their marks. The levels in the snow begin where those of the first land end.</summary>
    static readonly Dictionary<string, Herd> s_herds = new()
    {
        // Id, leader, count, level and speed; then id and level in the snow.
        ["Burrs"] = new(0, 8, 7, 1, 1.4f, 20, 48),
        ["Crabs"] = new(1, 9, 5, 6, 1.2f),
        ["Gliders"] = new(2, null, 5, 12, 2),
        ["Hounds"] = new(3, 10, 5, 18, 2.2f, 21, 56),
        ["Wreckers"] = new(4, null, 4, 26, 1.5f, 23, 65),
        ["Jellies"] = new(5, null, 4, 33, 1, 22, 75),
        ["Golems"] = new(6, null, 3, 45, 0.9f, 24, 88),
        ["Warden"] = new(7, null, 1, 214, 0.8f, 25, 400),
    };

    /// <summary>The herds of the land of trials, for players who have outgrown the snow: harder from mark to mark.</summary>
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
    const int ELITES = 20;

    /// <summary>The realm's own people: one of each class, in the order of the classes' ids.</summary>
    static readonly string[] s_people =
        ["Maedra", "Corrin", "Odrec", "Ilvane", "Tolvar", "Brenna", "Sefton", "Senara", "Ysolt", "Harrow", "Pell", "Dunmere", "Isketh", "Vedra"];

    /// <summary>The titles of those people, who take them in turn; an empty one is none.</summary>
    static readonly Caption[] s_titles = ["", T("{0} of the Long Road"), "", T("Captain {0}"), "", T("{0} the Patient")];

    /// <summary>The realm's own people stroll no farther than this from the start.</summary>
    const float STROLLING = 20;

    /// <summary>So far around the start they leave room for players who arrive.</summary>
    const float WELCOME = 3;

    /// <summary>The few who wear more than plain gear, by their class; only the best of them has wings.</summary>
    static readonly Dictionary<byte, int> s_tiers = new() { [CharacterClass.DarkLord] = 2, [CharacterClass.GrowLancer] = 2, [CharacterClass.WhiteMage] = 3 };

    /// <summary>The items that some of the people ride, by their class.</summary>
    static readonly Dictionary<byte, ushort> s_mounts = new() { [CharacterClass.DarkLord] = STRIDER, [CharacterClass.Mage] = MANTA };

    public LifeAnswers(PracticeRealm realm) : base(realm)
    {
        EachStep(MoveAbout);
        Opened(Populate);
    }

    /// <summary>The class of one of the town's people, of whom there is one for each class.</summary>
    public static byte? ClassOf(string name) => Array.IndexOf(s_people, name) is >= 0 and var place ? (byte)place : null;

    void Populate(Map map)
    {
        var herds = map.Number == Grounds.PROVING_DEEP ? s_trials : s_herds;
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
                ComesBack = true,
                IsElite = i == 0 && leader is null && level >= ELITES && herd.Count > 1,
            };
            if (creature.IsElite) creature.MaxLife *= 2;
            World.Spawn(World.Settle(creature, mark.Place, mark.Reach));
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
                Next = Realm.Now + Realm.Random.NextDouble() * 10,
            });
            for (var tries = 0; tries < 9 && Vector2.Distance(person.Place, square) < WELCOME; tries++) World.Settle(person, square, STROLLING);
        }
    }

    static CharacterClassData NewClass(byte id, int tier) => new(id, (byte)(tier - 1), 0, Version: 1, ModelChangeUp: 0);

    // What they do

    void MoveAbout()
    {
        foreach (var being in World.Beings)
            switch (being)
            {
                case Creature { Kind: WorldObjectType.Creature, IsDead: false, IsBusy: false } creature when creature.Next <= Realm.Now:
                    creature.Next = Realm.Now + 3 + Realm.Random.NextDouble() * 7;
                    Wander(creature, creature.Home.Place, least: 0, creature.Home.Reach, step: 5);
                    break;
                case Person { Player: null, IsDead: false, IsBusy: false } person when person.Next <= Realm.Now:
                    person.Next = Realm.Now + 4 + Realm.Random.NextDouble() * 14;
                    if (person is { Target: null, Mount: null } && Realm.Random.Next(3) == 0) Rest(person);
                    else Wander(person, person.Map.Start.Place, WELCOME, STROLLING, step: 9);
                    break;
            }
    }

    /// <summary>Lets a being walk a little way, to a place whose distance from its home lies between the least and the reach.</summary>
    void Wander(Being being, Vector2 home, float least, float reach, float step)
    {
        if (!World.Viewers(being).Any()) return;
        // A being that was drawn off its ground comes back.
        var farthest = MathF.Max(reach, Vector2.Distance(being.Place, home));
        for (var tries = 0; tries < 6; tries++)
        {
            var target = farthest > reach + step ? being.Map.Draw(home, reach, Realm.Random) : being.Map.Draw(being.Place, step, Realm.Random);
            var away = Vector2.Distance(target, home);
            if (away < least || away > farthest || !World.HasWay(being, target)) continue;
            if (being is Person person) person.State = PlayerState.Normal;
            World.Go(being, target);
            return;
        }
    }

    /// <summary>Now and then, somebody who stands still sits down.</summary>
    void Rest(Person person)
    {
        if (Realm.Random.Next(4) < 3) return;
        person.State = PlayerState.Sit;
        World.Tell(person, PacketCode.ACTION, packet =>
            packet.AddUInt16(person.State).AddFloat(person.Direction).AddUInt32(ViewportManager.NO_TARGET));
    }
}
