using System.Numerics;
using Talveria.Client.Events;
using Talveria.Client.Items;
using Talveria.Client.Map;
using Talveria.Client.Social;
using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>One run of an event for one player. At its end, everything that it has spawned or blocked on the map is removed.</summary>
sealed class Match(PracticeRealm realm, Session player, Map map, byte tier)
{
    /// <summary>Seconds until a dead being disappears.</summary>
    const double CORPSE_TIME = 2;

    /// <summary>Seconds until an objective is shown again. The interval doubles each time.</summary>
    const double REMINDER = 15;

    readonly List<Being> _beings = [];
    readonly List<(int X1, int Z1, int X2, int Z2, byte Attribute)> _closed = [];
    int? _objective;

    /// <summary>When the objective is shown again.</summary>
    double _remindsAt;

    /// <summary>Seconds from that reminder to the next.</summary>
    double _pause;

    public Session Player { get; } = player;
    public Map Map { get; } = map;

    /// <summary>The tier of the event, counted from 0.</summary>
    public byte Tier { get; } = tier;

    /// <summary>The level of the monsters, relative to the player's, so that everybody can win the first tier.</summary>
    public int Level { get; } = Math.Max(1, player.Character.Level * (2 + tier) / 5);

    /// <summary>The difficulty: 1 for newcomers, up to 3 for players whose skills and gear kill a few weak enemies at once.</summary>
    public int Strength { get; } = Math.Clamp(player.Character.Level / 10, 1, 3);

    /// <summary>Scales a newcomer's amount by the difficulty, up to double for strong players.</summary>
    public int Scale(int amount) => amount * (1 + Strength) / 2;

    /// <summary>The level of simulated players, relative to the player's. It rises with the difficulty.</summary>
    public int GuestLevel => Math.Max(1, Person.Level * (1 + Strength) / 5);

    /// <summary>The level of simulated players who compete with the player, and so are nearly as strong.</summary>
    public int RivalLevel => Math.Max(1, Person.Level * 4 / 5);

    /// <summary>Whether the player has won; null until that is decided. Setting it ends the script.</summary>
    public bool? IsWon { get; set; }

    /// <summary>Where the player revives after a death. If null, a death loses the match.</summary>
    public Vector2? RespawnPlace { get; set; }

    /// <summary>When the match's clock runs out. The match is then lost, unless the script has set another verdict.</summary>
    public double EndsAt { get; private set; } = double.MaxValue;
    public uint SecondsLeft => (uint)Math.Clamp(Math.Ceiling(EndsAt - realm.Now), 0, uint.MaxValue);

    /// <summary>The player's character. It exists whenever the event's script runs.</summary>
    public Person Person => Player.Person!;

    World World => realm.World;

    public List<Mark> Marks(string name) => Map.Marks.FindAll(mark => mark.Name == name);
    public Mark Mark(string name) => Marks(name)[0];

    // Time

    /// <summary>A script yields this to wait for some seconds.</summary>
    public Func<bool> After(double seconds)
    {
        var end = realm.Now + seconds;
        return () => realm.Now >= end;
    }

    /// <summary>Shows a countdown at the bottom of the screen. A script yields this to wait for its end.</summary>
    public Func<bool> CountDown(int text, uint seconds)
    {
        Player.CountDown(text, seconds);
        return After(seconds);
    }

    /// <summary>Starts the clock at the top of the screen, which clears the lines below it.</summary>
    public void StartClock(uint seconds)
    {
        EndsAt = realm.Now + seconds;
        Player.ShowClock(SecondsLeft);
    }

    /// <summary>Shows a text by its id, by default as a chat line.</summary>
    /// <param name="number">Replaces the placeholder of the text.</param>
    public void Announce(int text, EventManager.Display display = EventManager.Display.ChatLine, int? number = null) =>
        Player.Send(PacketCode.EVENT_NOTIFICATION, packet =>
        {
            var argument = number is null ? EventManager.Argument.None : EventManager.Argument.Number;
            packet.AddInt32(text).AddUInt8((byte)argument).AddUInt8((byte)display);
            if (number is { } value) packet.AddInt32(value);
            if (display == EventManager.Display.ChatLine) packet.AddUInt8((byte)ChatType.System).AddInt32(ItemColorType.LEVEL);
        });

    /// <summary>Announces the player's next objective, and repeats it until another one is set. Null ends the reminders.</summary>
    public void SetObjective(int? text)
    {
        _objective = text;
        _remindsAt = realm.Now + REMINDER;
        _pause = 2 * REMINDER;
        if (text is { } id) Announce(id);
    }

    /// <param name="isAsked">Shows the objective at once, because the player has opened the map to see where to go.</param>
    internal void Remind(bool isAsked = false)
    {
        if (_objective is not { } text || realm.Now < _remindsAt && !isAsked) return;
        _remindsAt = realm.Now + _pause;
        _pause *= 2;
        Announce(text, EventManager.Display.EventMessage);
    }

    // Beings

    /// <summary>Explains the level of simulated players, which differs from the leaderboards.</summary>
    public void ExplainGuestLevel() => Player.Tell(T("The people of the town fight here at a level that suits yours."));

    public T Add<T>(T being) where T : Being
    {
        _beings.Add(being);
        return World.Spawn(being);
    }

    public void Remove(Being being)
    {
        if (!_beings.Remove(being)) return;
        if (being is Person person) realm.Get<Companions>().Dismiss(person);
        World.Remove(being);
    }

    /// <summary>Removes a dead being after a moment.</summary>
    public void RemoveLater(Being being) => realm.Later(CORPSE_TIME, () => Remove(being));

    /// <summary>Spawns a monster that stays within the reach of a mark. A few hits kill it, because monsters come in groups.</summary>
    public Creature SpawnMonster(ushort id, Mark home, bool isElite = false) => Add(World.PlaceRandomly(
        new Creature(World.NextIndex(), Map, home, id, WorldObjectType.Creature)
        {
            Level = Level, MaxLife = (2 + Tier) * CombatFormulas.Attack(Person), Speed = 2.4f, IsElite = isElite,
        },
        home.Place, MathF.Min(home.Radius, 3)));

    /// <summary>Spawns a creature that does nothing by itself, such as a gate to destroy.</summary>
    /// <param name="hitsToDestroy">The number of normal attacks by which the player destroys it.</param>
    public Creature SpawnPassive(ushort id, Mark mark, int hitsToDestroy) => Add(new Creature(World.NextIndex(), Map, mark, id, WorldObjectType.Creature)
    {
        Level = Level, MaxLife = hitsToDestroy * CombatFormulas.Attack(Person), IsControlled = true,
    });

    /// <summary>Spawns a copy of a simulated player, in plain gear. <see cref="Companions.AssignPost"/> makes it fight.</summary>
    public Person SpawnGuest(Person townsman, Vector2 near, float reach = 3) =>
        SpawnGuest(townsman.Name, townsman.ClassData, near, reach, IsInParty(townsman) ? townsman.Level : null);

    /// <param name="level">Replaces <see cref="GuestLevel"/> for members of the player's party, who keep the level of the party list.</param>
    public Person SpawnGuest(string name, CharacterClassData classData, Vector2 near, float reach = 3, int? level = null) => Add(World.PlaceRandomly(
        new Person(World.NextIndex(), Map, near, direction: 0, name, classData, ItemList.Outfit(classData.Id, tier: 1))
        {
            Level = level ?? GuestLevel, Speed = WalkAnswers.RUN, IsControlled = true,
        }, near, reach));

    /// <summary>Spawns copies of random simulated players. Members of the player's party are only chosen if there are too few others.</summary>
    public List<Person> SpawnGuests(int count, Mark at) =>
    [
        .. World.SimulatedPlayers.ToList().OrderBy(person => (IsInParty(person), realm.Random.Next()))
            .Take(count).Select(person => SpawnGuest(person, at.Place, at.Radius)),
    ];

    bool IsInParty(Person person) => realm.Get<PartyAnswers>().Of(Player)?.SimulatedMembers.Contains(person) == true;

    // Cells

    /// <summary>Blocks the cells between two corners, or opens them again.</summary>
    /// <param name="isTold">False if the client changes the cells by itself.</param>
    public void Close(int x1, int z1, int x2, int z2, bool isClosed, byte attribute = TileType.NotWalk2, bool isTold = true)
    {
        if (isClosed) _closed.Add((x1, z1, x2, z2, attribute));
        else _closed.Remove((x1, z1, x2, z2, attribute));
        Map.Set(x1, z1, x2, z2, attribute, isClosed);
        if (isTold)
            Player.Send(PacketCode.ZONE_ATTRIBUTE, packet => packet.AddUInt8(attribute).AddBool(isClosed).AddInt32(x1).AddInt32(z1).AddInt32(x2).AddInt32(z2));
    }

    /// <summary>Removes all beings that could continue to fight after the verdict.</summary>
    internal void RemoveFighters() => _beings.FindAll(static being => being is Person || being.Speed > 0 && !being.IsDead).ForEach(Remove);

    internal void Clear()
    {
        foreach (var being in _beings.ToArray()) Remove(being);
        foreach (var (x1, z1, x2, z2, attribute) in _closed) Map.Set(x1, z1, x2, z2, attribute, false);
        _closed.Clear();
    }
}
