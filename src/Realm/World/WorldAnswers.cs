/*
 * Runs the shared world: it answers the packets of players, moves all beings and tells each client
 * what its player can see. A client that has loaded a map comes in through Enter, which builds a
 * Person from the stored Character. Send takes that Person away again and writes the destination
 * into the Character, where the next Enter finds it. _beings holds everybody, _players just the
 * people with a connection, and both must change together. Step drives movement and timers, and
 * Look keeps each viewer's InView, which decides who gets later packets.
 */
using System.Numerics;
using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>The maps, everybody on them, and who sees whom.</summary>
sealed partial class WorldAnswers : Answers
{
    /// <summary>People run at this speed; where it is safe they walk, and those with nothing to do stroll.</summary>
    const float RUN = 4.8f, WALK = 3, STROLL = 2;

    /// <summary>
    /// The gap keeps beings at the border from flickering in and out. At a distance of 33, one
    /// already in view stays and one not in view stays hidden.
    /// </summary>
    const float VIEW = 30, LOST = 36;

    /// <summary>The numbers below are those of players, who get one with each connection.</summary>
    const uint FIRST_INDEX = 100_000;

    /// <summary>
    /// The position is the map's number, used by characters, gates and bundles alike: index 0 is
    /// Saltgate and reads world1. A change of order would change all of these.
    /// </summary>
    static readonly string[] s_names = ["Saltgate", "Ribwater", "Whitewake"];

    readonly List<Being> _beings = [];
    readonly Dictionary<Session, Person> _players = [];
    /// <summary>
    /// Enter runs again after each change of map; this keeps the welcome from being repeated.
    /// </summary>
    readonly HashSet<Character> _welcomed = [];
    Map[]? _maps;
    uint _lastIndex = FIRST_INDEX;
    double _nextLook;

    public WorldAnswers(PracticeRealm realm) : base(realm)
    {
        // Either of two packets brings a player in. If both come, the second Enter replaces the
        // Person of the first, so no double is left.
        On(PacketCode.LOADED_WORLD_SCENE, (player, _) =>
        {
            Enter(player);
            if (Find(player) is { } person) SendGates(player, person.Map);
        });
        On(PacketCode.WORLD_LOADED, (player, _) => Enter(player));
        On(PacketCode.WALK, Walk);
        On(PacketCode.ACTION, Act);
        On(PacketCode.NPC_TALK, Talk);
        On(PacketCode.CLOSE_INTERFACE, static (_, _) => { });
        On(PacketCode.GATE_USE, UseGate);
        On(PacketCode.OBJECT_INTERACT, Open);
        AddCommands();
        AddLooks();
    }

    // The bundles are read when somebody first comes.
    Map[] Maps => _maps ??= Populate([.. s_names.Select((name, number) => new Map((ushort)number, name, ReadBundle(number)))]);

    Bundle? ReadBundle(int number) => Realm.Web.Bundles.Read($"world{number + 1}") is { } archive ? new Bundle($"world{number + 1}", archive) : null;

    public Person? Find(Session player) => _players.GetValueOrDefault(player);

    /// <summary>Where a new character begins.</summary>
    public void Place(Character character)
    {
        // A first map without a Start mark still gives new characters a place, at 128, 128.
        var start = Maps[0].Find("Start") ?? new("Start", new(128, 128), 0, 0);
        (character.World, character.MapName, character.X, character.Y, character.Direction) = (0, Maps[0].Name, start.Place.X, start.Place.Y, start.Direction);
    }

    // Coming and going

    void Enter(Session player)
    {
        if (player.Character is not { } character) return;
        // Takes away an earlier Person of the same player. Remove also notes where that one stood,
        // so the new one, built from the character below, goes on from there.
        Remove(player);
        // A stored number beyond the last map is held to it: with three maps, 7 becomes 2.
        var map = Maps[Math.Min(character.World, Maps.Length - 1)];
        var person = new Person(player.Index, map, new(character.X, character.Y), character.Direction, character.Name, character.ClassData, character.Equipment)
        {
            Player = player,
            Speed = RUN,
            Level = character.Level,
            PKLevel = character.PKLevel,
            Mount = character.Mount,
            Buffs = character.Buffs,
        };
        _players[player] = person;
        _beings.Add(person);
        // Look leaves out the viewer itself, so players must be shown their own figure here.
        person.Show(player);
        player.Send(PacketCode.MAP_NAME, packet => packet.AddString(map.Name));
        SheetAnswers.Send(player, character);
        Realm.Get<ItemsAnswers>().Send(player, character);
        ShowChests(player, map, areThere: true);
        // Shows the surroundings at once instead of at the next round. Others notice the newcomer
        // in their own next Look.
        Look(person);
        Realm.Get<UiAnswers>().SendCount(player);
        if (_welcomed.Add(character)) Welcome(player);
    }

    void Welcome(Session player)
    {
        Realm.Get<UiAnswers>().Teach(player);
        SocialAnswers.Tell(player, "Click people to talk to them. I opens your bag, Escape the menu. The gates at the edge of the map lead on.");
        SocialAnswers.Tell(player, "This is a practice realm: write #help to see what it does for you.");
    }

    protected internal override void Left(Session player) => Remove(player);

    void Remove(Session player)
    {
        // A player who is not on a map is passed over, so Enter, Send and Left can all call this
        // without asking first.
        if (!_players.Remove(player, out var person)) return;
        NotePlace(player, person);
        Remove(person);
        // The copy is needed because removing a creature changes _beings, which the query is still
        // reading.
        foreach (var summoned in _beings.OfType<Creature>().Where(one => one.Master == person).ToArray()) Remove(summoned);
    }

    static void NotePlace(Session player, Person person)
    {
        if (player.Character is { } character) (character.X, character.Y, character.Direction) = (person.Place.X, person.Place.Y, person.Direction);
    }

    /// <summary>Notes where every character stands, as if all had left.</summary>
    public void NotePlaces()
    {
        foreach (var (player, person) in _players) NotePlace(player, person);
    }

    void Remove(Being being)
    {
        _beings.Remove(being);
        // Lose sends something just to those who had the being in view.
        foreach (var other in _players.Values) Lose(other, being);
    }

    // View

    void Look(Person viewer)
    {
        foreach (var being in _beings)
        {
            if (being == viewer) continue;
            // Beings on another map count as infinitely far, so the test below drops them from
            // view.
            var distance = being.Map == viewer.Map ? Vector2.Distance(being.Place, viewer.Place) : float.MaxValue;
            // Add stands last in the second condition: it enters the being and is true only if it
            // was new, so Show is sent once for each time it comes into view. Dead creatures are
            // not shown anew, dead people are.
            if (distance > LOST) Lose(viewer, being);
            else if (distance < VIEW && being is not Creature { IsDead: true } && viewer.InView.Add(being))
            {
                being.Show(viewer.Player!);
                // A being seen for the first time missed the earlier packets, so its death and its
                // present walk are sent after it.
                if (being.IsDead) viewer.Player!.Send(PacketCode.DIE, packet => packet.AddUInt32(being.Index).AddUInt32(0));
                if (being.Target is { } target) SendWalk(viewer.Player!, being, target);
            }
        }
    }

    static void Lose(Person viewer, Being being)
    {
        if (viewer.InView.Remove(being)) viewer.Player!.Send(PacketCode.VIEWPORT_REMOVE, packet => packet.AddUInt8(0).AddUInt32(being.Index));
    }

    /// <summary>Tells everybody who sees a being, and its own player.</summary>
    void Tell(Being about, ushort code, Action<OutPacket> body)
    {
        // The being's index goes in front of whatever body writes. Body runs anew for each
        // receiver.
        foreach (var viewer in _players.Values)
            if (viewer == about || viewer.InView.Contains(about))
                viewer.Player!.Send(code, packet => body(packet.AddUInt32(about.Index)));
    }

    // Time

    protected internal override void Step(double seconds)
    {
        // With nobody here the world stands still. Timers compare with Realm.Now, so what fell due
        // meanwhile happens in the first step after somebody comes.
        if (_players.Count == 0) return;
        // This enumerates _beings itself, so nothing called in the loop may add or remove a being.
        // Wake, which can send players elsewhere, therefore runs after it.
        foreach (var being in _beings)
        {
            being.Move((float)seconds);
            if (being is Person person) ChoosePace(person);
        }
        Live();
        Wake();
        Revive();
        Refill();
        Release();
        // Look compares each player with every being, so it runs at most five times a second, not
        // at each step.
        if (Realm.Now < _nextLook) return;
        _nextLook = Realm.Now + 0.2;
        foreach (var person in _players.Values) Look(person);
    }

    // Walking

    static void SendWalk(Session to, Being being, Vector2 target) =>
        to.Send(PacketCode.WALK, packet => packet.AddUInt32(being.Index).AddUInt8(1).AddFloat(target.X).AddFloat(target.Y));

    // Feet that walk must not slide, so they go no faster than they can.
    void ChoosePace(Person person)
    {
        // Walking needs a place where it is safe, no mount and no wings.
        var isWalking = person.Map.IsSafe(person.Place) && person.Mount is null && !person.HasWings;
        // A speed set by command wins. Otherwise a rider in town keeps 4.8, a player on foot there
        // gets 3 and a person without a player 2.
        var speed = person.OwnSpeed ?? (!isWalking ? RUN : person.Player is null ? STROLL : WALK);
        if (speed == person.Speed) return;
        person.Speed = speed;
        Tell(person, PacketCode.VIEWPORT_MOVEMENT_SPEED, packet => packet.AddFloat(speed));
    }

    /// <summary>
    /// The walker's own client is not told, since nobody is in their own view.
    /// </summary>
    void Go(Being being, Vector2 target)
    {
        being.WalkTo(target);
        foreach (var viewer in _players.Values)
            if (viewer.InView.Contains(being)) SendWalk(viewer.Player!, being, target);
    }

    void Stop(Being being)
    {
        being.WalkTo(null);
        foreach (var viewer in _players.Values)
            if (viewer.InView.Contains(being)) viewer.Player!.Send(PacketCode.WALK, packet => packet.AddUInt32(being.Index).AddUInt8(0));
    }

    void Walk(Session player, InPacket packet)
    {
        if (Find(player) is not { IsDead: false } person) return;
        // Passes over 25 bytes: 8 + 4 + 4 + 4 + 1 + 4. The fields must match the client's packet,
        // or all that follows is read from the wrong place.
        packet.Skip(sizeof(long) + sizeof(int) + sizeof(uint) + sizeof(float) + sizeof(bool) + sizeof(float));
        var (state, count) = (packet.GetUInt8(), packet.GetInt32());
        if (state == 0 || count < 1)
        {
            Stop(person);
            return;
        }
        var target = packet.GetVector2();
        // The sum is not finite if either part is not, so one test covers both. A refused target
        // leaves the present walk as it is.
        if (!float.IsFinite(target.X + target.Y) || !person.Map.IsOpen(target)) return;
        person.State = PlayerState.Normal;
        Go(person, target);
    }

    void Act(Session player, InPacket packet)
    {
        if (Find(player) is not { IsDead: false } person) return;
        // The tuple is read from left to right, so its order is that of the packet. The first
        // number is dropped, and viewers get the index of the Person instead.
        var (_, action, direction, target) = (packet.GetUInt32(), packet.GetUInt16(), packet.GetFloat(), packet.GetUInt32());
        // Tested before it is stored, as the direction goes on to viewers and into the character.
        if (!float.IsFinite(direction)) return;
        person.Direction = direction;
        // Only the actions from Sit to Lean last as a state, until Walk sets it back to Normal.
        // Others are just passed on.
        if (action is >= PlayerState.Sit and <= PlayerState.Lean) person.State = (byte)action;
        foreach (var viewer in _players.Values)
            if (viewer.InView.Contains(person))
                viewer.Player!.Send(PacketCode.ACTION, answer => answer.AddUInt32(person.Index).AddUInt16(action).AddFloat(direction).AddUInt32(target));
    }

    // Gates and merchants

    static readonly (ushort Id, ushort From, string Mark, ushort To, string Arrival)[] s_gates =
    [
        (1, 0, "GateRibwater", 1, "GateSaltgate"),
        (2, 1, "GateSaltgate", 0, "GateRibwater"),
        (3, 1, "GateWhitewake", 2, "GateRibwater"),
        (4, 2, "GateRibwater", 1, "GateWhitewake"),
    ];

    void SendGates(Session player, Map map) => player.Send(PacketCode.GATE_LIST, packet =>
    {
        // Gates without their mark are left out before counting, so the count fits the entries and
        // Find has a value for each of them.
        var gates = s_gates.Where(gate => gate.From == map.Number && map.Find(gate.Mark) is not null).ToList();
        packet.AddInt32(gates.Count);
        foreach (var gate in gates)
        {
            var mark = map.Find(gate.Mark)!.Value;
            packet.AddUInt16(gate.Id).AddString(Maps[gate.To].Name).AddUInt8(1).AddUInt8(0).AddFloat(mark.Place.X).AddFloat(mark.Place.Y).AddFloat(mark.Direction).AddUInt8(4);
        }
    });

    void UseGate(Session player, InPacket packet)
    {
        var id = packet.GetUInt16();
        // An unknown id gives a default tuple, whose Mark is null; hence the ?? below.
        var gate = s_gates.FirstOrDefault(gate => gate.Id == id);
        var isNear = Find(player) is { IsDead: false } person && person.Map.Number == gate.From
            && person.Map.Find(gate.Mark ?? "") is { } mark && Vector2.Distance(mark.Place, person.Place) < 7;
        player.Send(PacketCode.GATE_USE, answer => answer.AddUInt8(isNear ? (byte)0 : (byte)1));
        if (!isNear || Maps[gate.To].Find(gate.Arrival) is not { } arrival) return;
        // One steps out of the gate, away from it.
        var angle = arrival.Direction * (MathF.PI / 180);
        // Goes 4 along the direction of the arrival mark: 0 degrees adds 4 to Y, 90 degrees adds 4
        // to X.
        Send(player, gate.To, Maps[gate.To].Draw(arrival.Place + 4 * new Vector2(MathF.Sin(angle), MathF.Cos(angle)), 1, Realm.Random), arrival.Direction);
    }

    /// <summary>Puts a player's character somewhere else; its client comes back once the map stands.</summary>
    void Send(Session player, ushort world, Vector2 place, float direction, ushort code = PacketCode.WARP)
    {
        if (player.Character is not { } character) return;
        if (Find(player) is { } person)
        {
            // A copy, since Lose takes beings out of InView. This must happen while the Person is
            // still there, for Remove below does not clear what the leaving client sees.
            foreach (var being in person.InView.ToArray()) Lose(person, being);
            ShowChests(player, person.Map, areThere: false);
        }
        // Must come before the destination is written: Remove notes the old place in the character
        // and would overwrite the new one.
        Remove(player);
        (character.World, character.MapName, character.X, character.Y, character.Direction) = (world, Maps[world].Name, place.X, place.Y, direction);
        player.Send(code, packet => packet.AddUInt16(world).AddFloat(place.X).AddFloat(place.Y).AddFloat(direction).AddInt64(Realm.Milliseconds));
        // The game places them when the map stands. All else must wait for its ground.
        SendGates(player, Maps[world]);
    }

    void Talk(Session player, InPacket packet)
    {
        var index = packet.GetUInt32();
        if (Find(player) is not { } person || _beings.Find(being => being.Index == index) is not Creature { Kind: WorldObjectType.NPC } merchant
            || merchant.Map != person.Map || Vector2.Distance(merchant.Place, person.Place) > 8) return;
        // First throws if nothing matches, so every merchant needs an entry in s_trades with its
        // Id.
        var trade = s_trades.First(trade => trade.Id == merchant.Id);
        // Everybody near sees the merchant speak, while the window below opens for the asking
        // player alone. A Dialog of 100 with 3 Sentences gives 100 to 102.
        Tell(merchant, PacketCode.NPC_DIALOG, answer => answer.AddInt32(trade.Dialog + Realm.Random.Next(trade.Sentences)).AddInt32(6));
        player.Send(PacketCode.NPC_TALK, answer => answer.AddUInt16(merchant.Window));
    }
}
