using System.Numerics;
using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>The maps, everybody on them, and who sees whom.</summary>
public sealed partial class World(PracticeRealm realm)
{
    public const ushort TOWN = 0, HUNTING_GROUND = 1, SNOW = 2;

    /// <summary>A being comes into view at the first distance, and is lost at the second.</summary>
    public const float VIEW = 30, LOST = 36;

    /// <summary>The realm's own beings have higher numbers than this. Lower ones are for players, who get one with each connection.</summary>
    const uint FIRST_INDEX = 100_000;

    /// <summary>Stands for the killer in the news of a death, when there is none or the death is long past.</summary>
    const uint NOBODY = 0;

    readonly Dictionary<ushort, Caption> _names = new() { [TOWN] = T("Saltgate"), [HUNTING_GROUND] = T("Ribwater"), [SNOW] = T("Whitewake") };
    readonly Dictionary<ushort, Map> _maps = [];
    readonly List<Being> _beings = [];
    readonly Dictionary<Session, Person> _players = [];
    uint _lastIndex = FIRST_INDEX;

    /// <summary>Everybody on the maps that are open. Take a copy to spawn or remove while going through them.</summary>
    public IReadOnlyList<Being> Beings => _beings;

    /// <summary>The players who stand in the world, without those who are being warped.</summary>
    public IReadOnlyCollection<Person> Players => _players.Values;

    /// <summary>The realm's own people, who play the other side.</summary>
    public IEnumerable<Person> Townsfolk => On(Town).OfType<Person>().Where(static person => person.Player is null);

    /// <summary>The townsfolk, and those of them who are out with a player. Somebody who also helps in a siege counts once.</summary>
    public IEnumerable<Person> People =>
        Townsfolk.Concat(Beings.OfType<Person>().Where(static person => person.Follows is not null)).DistinctBy(static person => person.Name);

    internal List<Role> Roles { get; } = [];

    // Maps

    public Map Town => Map(TOWN);
    public Mark Start => Town.Start;

    /// <summary>Makes a map known, whose bundle is "world" and its number plus one.</summary>
    public void AddMap(ushort number, Caption name) => _names.Add(number, name);

    public IReadOnlyCollection<ushort> MapNumbers => _names.Keys;
    public bool HasMap(ushort number) => _names.ContainsKey(number);
    public Caption NameOf(ushort number) => _names[number];

    /// <summary>A map is read and filled when it is first asked for, so no subject asks in its constructor.</summary>
    public Map Map(ushort number)
    {
        if (_maps.TryGetValue(number, out var map)) return map;
        var id = $"world{number + 1}";
        var bundle = realm.Web.Bundles.Read(id) is { } archive ? new Bundle(id, archive) : null;
        map = new(number, _names[number], bundle);
        _maps[number] = map;
        realm.Hooks.Opened.Raise(map);
        return map;
    }

    // Finding

    public Person? Find(Session player) => _players.GetValueOrDefault(player);
    public Being? Find(uint index) => _beings.Find(being => being.Index == index);
    public Person? Find(string name) =>
        Players.Concat(_beings.OfType<Person>()).FirstOrDefault(person => string.Equals(person.Name, name, StringComparison.OrdinalIgnoreCase));

    public List<Being> On(Map map) => _beings.FindAll(being => being.Map == map);

    /// <summary>The living around a place, the nearest first.</summary>
    public List<T> Near<T>(Map map, Vector2 place, float reach) where T : Being =>
        [.. _beings.OfType<T>().Where(being => being.Map == map && !being.IsDead && Vector2.Distance(being.Place, place) <= reach)
            .OrderBy(being => Vector2.Distance(being.Place, place))];

    /// <summary>The living around a being, without itself.</summary>
    public List<T> Near<T>(Being being, float reach) where T : Being => Near<T>(being.Map, being.Place, reach).FindAll(other => other != being);

    // Coming and going

    /// <summary>A number that nothing else in the world has.</summary>
    public uint NextIndex() => ++_lastIndex;

    /// <summary>Puts a being into the world. Players see it within a moment, or at once after <see cref="Look"/>.</summary>
    public T Spawn<T>(T being) where T : Being
    {
        _beings.Add(being);
        if (being is Person { Player: { } player } person) _players[player] = person;
        return being;
    }

    /// <summary>A monster that keeps to its place, and is gone for good when it has died.</summary>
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

    /// <summary>Puts a player's character somewhere else; it enters again once its game has the map.</summary>
    /// <param name="place">Without one, the map's start.</param>
    /// <param name="code">RESPAWN for somebody who has died, and lives again with that.</param>
    public void Warp(Session player, ushort map, Vector2? place = null, float direction = 0, ushort code = PacketCode.WARP)
    {
        if (Find(player) is { } person)
            foreach (var being in person.InView.ToArray()) Lose(person, being);
        Remove(player);
        player.TalksTo = null;
        var character = player.Character;
        character.Put(Map(map), Beside(character, Map(map), place ?? Map(map).Start.Place), direction);
        player.Send(code, packet => packet.AddUInt16(map).AddFloat(character.X).AddFloat(character.Y).AddFloat(direction).AddInt64(realm.Milliseconds));
        realm.Hooks.Warped.Raise(player);
    }

    static void NotePlace(Person person) => person.Player!.Character.Put(person.Map, person.Place, person.Direction);

    /// <summary>Notes where every character stands, as if all had left.</summary>
    internal void NotePlaces()
    {
        foreach (var person in Players) NotePlace(person);
    }

    // View

    /// <summary>Brings every player's view up to date.</summary>
    public void Look()
    {
        foreach (var viewer in Players)
            for (var i = 0; i < _beings.Count; i++)
                if (_beings[i] != viewer) Look(viewer, _beings[i]);
    }

    void Look(Person viewer, Being being)
    {
        var distance = viewer.DistanceTo(being);
        if (distance > LOST || IsElsewhere(being)) Lose(viewer, being);
        else if (distance < VIEW && being is not Creature { IsDead: true } && viewer.InView.Add(being))
        {
            being.Show(viewer.Player!);
            if (being.IsDead) viewer.Player!.Send(PacketCode.DIE, packet => packet.AddUInt32(being.Index).AddUInt32(NOBODY));
            if (being.Target is not null) viewer.Player!.Send(PacketCode.WALK, packet => AddWalk(packet.AddUInt32(being.Index), being));
            realm.Hooks.Seen.Raise((viewer.Player!, being));
        }
    }

    /// <summary>Whether one of the townsfolk is away at an event, where a busy double stands for them.</summary>
    bool IsElsewhere(Being being)
    {
        if (being is not Person { Player: null, IsBusy: false } person) return false;
        foreach (var other in _beings)
            if (other.Map != person.Map && other is Person figure && figure.Name == person.Name) return true;
        return false;
    }

    static void Lose(Person viewer, Being being)
    {
        const bool IS_LOOT = false;

        if (viewer.InView.Remove(being)) viewer.Player!.Send(PacketCode.VIEWPORT_REMOVE, packet => packet.AddBool(IS_LOOT).AddUInt32(being.Index));
    }

    void Hide(Being being)
    {
        foreach (var viewer in Players) Lose(viewer, being);
    }

    /// <summary>The players who see a being, and its own.</summary>
    public IEnumerable<Session> Viewers(Being being) =>
        Players.Where(viewer => viewer == being || viewer.InView.Contains(being)).Select(static viewer => viewer.Player!);

    /// <summary>Tells everybody who sees a being, and its own player; the packet begins with its index.</summary>
    public void Tell(Being about, ushort code, Action<OutPacket>? body = null) => Tell(Viewers(about), about, code, body);

    /// <summary>Tells everybody who sees a player, and the player too; nobody while the player is not in the world.</summary>
    public void Tell(Session about, ushort code, Action<OutPacket>? body = null)
    {
        if (Find(about) is { } person) Tell(person, code, body);
    }

    /// <summary>Tells everybody who sees a being, but not its own player, whose game knows already.</summary>
    public void TellOthers(Being about, ushort code, Action<OutPacket>? body = null) =>
        Tell(Viewers(about).Where(viewer => viewer != (about as Person)?.Player), about, code, body);

    static void Tell(IEnumerable<Session> viewers, Being about, ushort code, Action<OutPacket>? body)
    {
        var packet = OutPacket.Create(code).AddUInt32(about.Index);
        body?.Invoke(packet);
        foreach (var viewer in viewers) viewer.Send(packet);
    }

    // Moving

    /// <summary>Lets a being walk straight to a place, unless something holds it; without one it stops.</summary>
    public void Go(Being being, Vector2? target)
    {
        if (target is not null && being.IsHeld()) return;
        being.WalkTo(target);
        TellOthers(being, PacketCode.WALK, packet => AddWalk(packet, being));
    }

    /// <summary>Puts a being on another place of its map at once.</summary>
    /// <param name="isOwnMove">Its own game has put it there already, and may have gone on since.</param>
    public void Put(Being being, Vector2 place, bool isOwnMove = false)
    {
        Action<Being, ushort, Action<OutPacket>> tell = isOwnMove ? TellOthers : Tell;
        // A game that isn't stopped walks on from there to its old target.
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
