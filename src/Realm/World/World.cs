using System.Numerics;
using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>The maps, the beings on them, and what each player sees of them.</summary>
public sealed partial class World(PracticeRealm realm)
{
    public const ushort TOWN = 0, HUNTING_GROUND = 1, SNOW = 2;

    /// <summary>A being comes into a player's view within the first distance, and leaves it beyond the second.</summary>
    public const float SHOW_DISTANCE = 30, HIDE_DISTANCE = 36;

    /// <summary>Monsters, NPCs and simulated players have higher indexes than this. Players get lower ones when they connect.</summary>
    const uint FIRST_INDEX = 100_000;

    /// <summary>Replaces the killer's index in a DIE packet if there is no killer, or if the being died before it came into view.</summary>
    const uint NOBODY = 0;

    readonly Dictionary<ushort, Caption> _names = new() { [TOWN] = T("Saltgate"), [HUNTING_GROUND] = T("Ribwater"), [SNOW] = T("Whitewake") };
    readonly Dictionary<ushort, Map> _maps = [];
    readonly List<Being> _beings = [];
    readonly Dictionary<Session, Person> _players = [];
    uint _lastIndex = FIRST_INDEX;

    /// <summary>All beings on the loaded maps. Iterate over a copy to spawn or remove some.</summary>
    public IReadOnlyList<Being> Beings => _beings;

    /// <summary>The players' characters, except those that are being warped.</summary>
    public IReadOnlyCollection<Person> Players => _players.Values;

    /// <summary>The simulated players who are in town.</summary>
    public IEnumerable<Person> SimulatedPlayersInTown => On(Town).OfType<Person>().Where(static person => person.Player is null);

    /// <summary>The simulated players in town and those who follow a player. Their copies in a match are left out.</summary>
    public IEnumerable<Person> SimulatedPlayers =>
        SimulatedPlayersInTown.Concat(Beings.OfType<Person>().Where(static person => person.FollowedPlayer is not null)).DistinctBy(static person => person.Name);

    internal List<Role> Roles { get; } = [];

    // Maps

    public Map Town => Map(TOWN);
    public Mark Start => Town.Start;

    /// <summary>Registers a map. The bundle of map 0 is "world1", and so on.</summary>
    public void AddMap(ushort number, Caption name) => _names.Add(number, name);

    public IReadOnlyCollection<ushort> MapNumbers => _names.Keys;
    public bool HasMap(ushort number) => _names.ContainsKey(number);
    public Caption NameOf(ushort number) => _names[number];

    /// <summary>Loads a map on the first call. Constructors of subjects are too early for that: handlers of MapLoaded are missing.</summary>
    public Map Map(ushort number)
    {
        if (_maps.TryGetValue(number, out var map)) return map;
        var id = $"world{number + 1}";
        var bundle = realm.Web.Bundles.Read(id) is { } archive ? new Bundle(id, archive) : null;
        map = new(number, _names[number], bundle);
        _maps[number] = map;
        realm.Hooks.MapLoaded.Raise(map);
        return map;
    }

    // Searching

    public Person? Find(Session player) => _players.GetValueOrDefault(player);
    public Being? Find(uint index) => _beings.Find(being => being.Index == index);

    /// <summary>Prefers a player to a simulated player of the same name.</summary>
    public Person? Find(string name) =>
        Players.Concat(_beings.OfType<Person>()).FirstOrDefault(person => string.Equals(person.Name, name, StringComparison.OrdinalIgnoreCase));

    public List<Being> On(Map map) => _beings.FindAll(being => being.Map == map);

    /// <summary>The living beings around a place, the nearest first.</summary>
    public List<T> Near<T>(Map map, Vector2 place, float reach) where T : Being =>
        [.. _beings.OfType<T>().Where(being => being.Map == map && !being.IsDead && Vector2.Distance(being.Place, place) <= reach)
            .OrderBy(being => Vector2.Distance(being.Place, place))];

    /// <summary>The living beings around another one.</summary>
    public List<T> Near<T>(Being being, float reach) where T : Being => Near<T>(being.Map, being.Place, reach).FindAll(other => other != being);

    // Spawning and removing

    /// <summary>Returns a new index for a being, loot or an object.</summary>
    public uint NextIndex() => ++_lastIndex;

    /// <summary>Adds a being to the world. Players see it after the next <see cref="UpdateViews"/>.</summary>
    public T Spawn<T>(T being) where T : Being
    {
        _beings.Add(being);
        if (being is Person { Player: { } player } person) _players[player] = person;
        return being;
    }

    /// <summary>Spawns a monster that neither roams nor respawns.</summary>
    public Creature Spawn(ushort id, Map map, Vector2 place, int level = 1) =>
        Spawn(new Creature(NextIndex(), map, new("", place, 0, 0), id, WorldObjectType.Creature) { Level = level, Speed = 2 });

    public void Remove(Being being)
    {
        _beings.Remove(being);
        Hide(being);
    }

    internal void Remove(Session player)
    {
        if (!_players.Remove(player, out var person)) return;
        NotePlace(person);
        Remove(person);
        foreach (var summoned in _beings.OfType<Creature>().Where(creature => creature.Master == person).ToArray()) Remove(summoned);
    }

    /// <summary>Warps a player's character. It enters the world again when the client has loaded the map.</summary>
    /// <param name="place">The default is the map's start.</param>
    /// <param name="code">RESPAWN also revives a dead character.</param>
    public void Warp(Session player, ushort map, Vector2? place = null, float direction = 0, ushort code = PacketCode.WARP)
    {
        if (Find(player) is { } person)
            foreach (var being in person.InView.ToArray()) RemoveFromView(person, being);
        Remove(player);
        player.CurrentNpc = null;
        var character = player.Character;
        character.SetEntryPlace(Map(map), ArrivalPlace(character, Map(map), place ?? Map(map).Start.Place), direction);
        player.Send(code, packet => packet.AddUInt16(map).AddFloat(character.X).AddFloat(character.Y).AddFloat(direction).AddInt64(realm.Milliseconds));
        realm.Hooks.Warped.Raise(player);
    }

    static void NotePlace(Person person) => person.Player!.Character.SetEntryPlace(person.Map, person.Place, person.Direction);

    /// <summary>Stores the places of all characters, so that they are saved.</summary>
    internal void StorePlaces()
    {
        foreach (var person in Players) NotePlace(person);
    }

    // View

    /// <summary>Updates which beings each player sees.</summary>
    public void UpdateViews()
    {
        // A for loop, because handlers of Seen may spawn beings.
        foreach (var viewer in Players)
            for (var i = 0; i < _beings.Count; i++)
                if (_beings[i] != viewer) UpdateViews(viewer, _beings[i]);
    }

    void UpdateViews(Person viewer, Being being)
    {
        var distance = viewer.DistanceTo(being);
        if (distance > HIDE_DISTANCE || HasCopyElsewhere(being)) RemoveFromView(viewer, being);
        else if (distance < SHOW_DISTANCE && being is not Creature { IsDead: true } && viewer.InView.Add(being))
        {
            being.Show(viewer.Player!);
            if (being.IsDead) viewer.Player!.Send(PacketCode.DIE, packet => packet.AddUInt32(being.Index).AddUInt32(NOBODY));
            if (being.Target is not null) viewer.Player!.Send(PacketCode.WALK, packet => AddWalk(packet.AddUInt32(being.Index), being));
            realm.Hooks.Seen.Raise((viewer.Player!, being));
        }
    }

    /// <summary>Whether a copy of a simulated player is in a match or duel. The original in town is hidden then.</summary>
    bool HasCopyElsewhere(Being being)
    {
        if (being is not Person { Player: null, IsControlled: false } person) return false;
        foreach (var other in _beings)
            if (other.Map != person.Map && other is Person copy && copy.Name == person.Name) return true;
        return false;
    }

    static void RemoveFromView(Person viewer, Being being)
    {
        const bool IS_LOOT = false;

        if (viewer.InView.Remove(being)) viewer.Player!.Send(PacketCode.VIEWPORT_REMOVE, packet => packet.AddBool(IS_LOOT).AddUInt32(being.Index));
    }

    void Hide(Being being)
    {
        foreach (var viewer in Players) RemoveFromView(viewer, being);
    }

    /// <summary>The players who see a being, including its own player.</summary>
    public IEnumerable<Session> Viewers(Being being) =>
        Players.Where(viewer => viewer == being || viewer.InView.Contains(being)).Select(static viewer => viewer.Player!);

    /// <summary>Sends a packet about a being to all <see cref="Viewers"/>. It begins with the being's index.</summary>
    public void SendToViewers(Being about, ushort code, Action<OutPacket>? body = null) => SendToViewers(Viewers(about), about, code, body);

    /// <summary>The same for a player's character. Does nothing while the character is not in the world.</summary>
    public void SendToViewers(Session about, ushort code, Action<OutPacket>? body = null)
    {
        if (Find(about) is { } person) SendToViewers(person, code, body);
    }

    /// <summary>Like SendToViewers, but leaves out the being's own player, whose client already knows.</summary>
    public void SendToOtherViewers(Being about, ushort code, Action<OutPacket>? body = null) =>
        SendToViewers(Viewers(about).Where(viewer => viewer != (about as Person)?.Player), about, code, body);

    static void SendToViewers(IEnumerable<Session> viewers, Being about, ushort code, Action<OutPacket>? body)
    {
        var packet = OutPacket.Create(code).AddUInt32(about.Index);
        body?.Invoke(packet);
        foreach (var viewer in viewers) viewer.Send(packet);
    }

    // Moving

    /// <summary>Makes a being walk straight to a place, unless it is stunned or rooted. Null stops it.</summary>
    public void Go(Being being, Vector2? target)
    {
        if (target is not null && being.CannotMove()) return;
        being.WalkTo(target);
        SendToOtherViewers(being, PacketCode.WALK, packet => AddWalk(packet, being));
    }

    /// <summary>Moves a being to another place on its map without walking.</summary>
    /// <param name="isOwnMove">The player's client has already moved the character, perhaps even further, so it gets no packets.</param>
    public void Teleport(Being being, Vector2 place, bool isOwnMove = false)
    {
        Action<Being, ushort, Action<OutPacket>> tell = isOwnMove ? SendToOtherViewers : SendToViewers;
        // Without a stop, clients would continue the old walk from the new place.
        var wasWalking = being.Target is not null;
        being.WalkTo(null);
        if (wasWalking) tell(being, PacketCode.WALK, packet => AddWalk(packet, being));
        being.Place = place;
        tell(being, PacketCode.POSITION, packet => packet.AddFloat(place.X).AddFloat(place.Y).AddFloat(being.Direction));
    }

    static void AddWalk(OutPacket packet, Being being)
    {
        packet.AddBool(being.Target is not null);
        if (being.Target is { } target) packet.AddFloat(target.X).AddFloat(target.Y);
    }

    internal void Step(double seconds)
    {
        if (_players.Count == 0) return;
        foreach (var being in _beings) being.Move((float)seconds);
    }
}
