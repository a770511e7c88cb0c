using System.Numerics;
using Talveria.Client.Events;
using Talveria.Client.Items;
using Talveria.Client.World;
using static Talveria.Realm.ItemId;

namespace Talveria.Realm;

/// <summary>
/// A war of the player's guild against two others. A guild takes a beacon by breaking its obelisk and lighting its pedestals. The player
/// wins with three beacons, or with the most when the time is up.
/// </summary>
sealed partial class FiveBeaconsAnswers : EventAnswers
{
    /// <summary>The creature id of the first beacon's obelisk. The others follow.</summary>
    const ushort FIRST_OBELISK = 60;

    /// <summary>Seconds before the war begins, and until it ends.</summary>
    const int COUNTDOWN = 6, SECONDS = 300;

    /// <summary>With this many beacons, the player's guild wins at once.</summary>
    const int TO_WIN = 3;

    /// <summary>The normal attacks that the player needs to break an obelisk.</summary>
    const int OBELISK_BLOWS = 15;

    /// <summary>The text ids of the messages to the player.</summary>
    const int BROKEN = 10703, TAKEN = 10704, BEGUN = 10706;

    /// <summary>Points for a broken obelisk, a taken beacon and a killed enemy.</summary>
    const int FOR_OBELISK = 100, FOR_BEACON = 250, FOR_FOE = 150;

    /// <summary>The distance from which pedestals are lit, in cells.</summary>
    const float PEDESTAL_REACH = 3;

    /// <summary>The radius of a beacon around its obelisk, in cells.</summary>
    const float SQUARE_RADIUS = 13;

    static readonly Caption[] s_names = [T("Kiln of Fire"), T("Pool of Water"), T("Steps of Earth"), T("Masts of Wind"), T("Dark Yard")];

    List<Beacon> _beacons = [];
    List<Guild> _rivals = [];
    Guild _own = null!;
    byte _state;

    /// <summary>The player's points for obelisks and beacons, and for killed enemies.</summary>
    int _creaturePoints, _playerPoints;

    public FiveBeaconsAnswers(PracticeRealm realm) : base(realm, "beacons", EventMaps.FIVE_BEACONS)
    {
        OnSeen(ShowSide);
        // The client clears these markers whenever the world map opens.
        OnWorldMapOpened(player => { if (MatchOf(player) is { } match) SendField(match); });
        OnLanguageChanged(player => { if (MatchOf(player) is { } match) SendField(match); });
    }

    public override EventListing Listing { get; } = new(EventListing.GUILD_WARS, Id: 1,
        [new(BRIGHT_PEARL, 2), new(BOLD_PEARL, 2), new(MAKERS_PEARL), new(GUARDIAN_PEARL), new(Item.Pennant, 3)])
    {
        Players = (1, 5),
    };

    BeaconKeeperAnswers Keeper => field ??= Realm.Get<BeaconKeeperAnswers>();

    public override void Force(Session player)
    {
        Keeper.Enrol(player);
        if (!Begin(player)) throw new CommandFault(T("The field is taken, or you cannot go there from here."));
    }

    public override Caption EntryObstacle(Session player) =>
        Keeper.IsEnrolled(player) ? default
            : T("This is a war of guilds. Register for it first: Ansa Wick, the Keeper of the Beacons, stands in Saltgate.");

    public override bool Begin(Session player, byte tier = 0, Vector2? place = null)
    {
        if (!Keeper.IsEnrolled(player) || Match is not null || !Realm.Get<RingFights>().CanEnter(player)) return false;
        _own = Realm.Get<Guilds>().Of(player)!;
        return base.Begin(player, tier, place);
    }

    protected override IEnumerable<Func<bool>> Play(Match match)
    {
        _rivals = Keeper.Rivals(_own);
        _creaturePoints = 0;
        _playerPoints = 0;
        match.RespawnPlace = match.Map.Start.Place;
        var pedestals = match.Marks("Pedestal").Chunk(3).ToList();
        _beacons = [.. match.Marks("Obelisk").Select((mark, zone) => new Beacon((byte)zone, s_names[zone], mark, pedestals[zone]))];
        // The rivals hold every other beacon from the start.
        foreach (var beacon in _beacons) PlaceObelisk(match, beacon, beacon.Zone % 2 == 0 ? _rivals[beacon.Zone / 2 % _rivals.Count] : null);
        PlaceFighters(match);
        SendField(match);
        SendState(match, ArkaWarState.STANDBY, COUNTDOWN);
        match.ExplainGuestLevel();
        yield return match.CountDown(EventTexts.BEGINS, COUNTDOWN);

        match.StartClock(SECONDS);
        SendState(match, ArkaWarState.PLAYING, SECONDS);
        match.SetObjective(BEGUN);
        yield return () => CountHeld(_own) >= TO_WIN || match.SecondsLeft == 0;
        match.IsWon = _rivals.All(rival => CountHeld(rival) < CountHeld(_own));
        if (_rivals.Max(CountHeld) == CountHeld(_own)) match.Player.Warn(T("Another guild holds as many beacons as yours, so nobody wins."));
    }

    int CountHeld(Guild guild) => _beacons.Count(beacon => beacon.Holder == guild);
    Beacon? BeaconAt(Being being) => _beacons.Find(beacon => Vector2.Distance(beacon.Mark.Place, being.Place) < SQUARE_RADIUS);

    /// <summary>Spawns a beacon's obelisk. The player's own is an NPC, so that auto hunt and area skills don't break it.</summary>
    void PlaceObelisk(Match match, Beacon beacon, Guild? holder)
    {
        var id = (ushort)(FIRST_OBELISK + beacon.Zone);
        beacon.Holder = holder;
        beacon.Obelisk = holder != _own ? match.SpawnPassive(id, beacon.Mark, OBELISK_BLOWS)
            : match.Add(new Creature(World.NextIndex(), match.Map, beacon.Mark, id, WorldObjectType.NPC) { Level = match.Level, IsControlled = true });
        foreach (var pedestal in beacon.Pedestals)
        {
            pedestal.Guild = holder;
            pedestal.Rings = holder is null ? (byte)0 : Beacon.Pedestal.RINGS;
        }
    }

    protected override void Tick(Match match)
    {
        SendMaster(match);
        if (_state != ArkaWarState.PLAYING) return;
        UpdateFighters(match);
        foreach (var beacon in _beacons.Where(static beacon => beacon.Obelisk is null))
        {
            foreach (var pedestal in beacon.Pedestals) Light(match, beacon, pedestal);
            if (beacon.Pedestals[0].Guild is not { } guild || !beacon.Pedestals.All(pedestal => pedestal.BurnsFor(guild))) continue;
            PlaceObelisk(match, beacon, guild);
            SendBeacon(match, beacon);
            if (guild == _own) match.Announce(TAKEN, number: CountHeld(_own));
            else match.Player.Warn(CountHeld(guild) < TO_WIN ? T("{0} have taken {1}.", guild.Name, beacon.Name)
                : T("{0} have taken {1}. You can still win until the time is up.", guild.Name, beacon.Name));
            if (guild == _own) _creaturePoints += FOR_BEACON;
            // The pedestals here are done, so the player is told to take another beacon.
            if (guild == _own || BeaconAt(match.Person) == beacon) match.SetObjective(CountHeld(_own) < TO_WIN ? BEGUN : null);
        }
    }

    /// <summary>Called each second. Lights a ring if only one guild is at the pedestal. Rings of another guild go out first.</summary>
    void Light(Match match, Beacon beacon, Beacon.Pedestal pedestal)
    {
        if (GuildsAt(pedestal) is not [{ } guild] || pedestal.BurnsFor(guild)) return;
        if (pedestal.Guild != guild && pedestal.Rings > 0) pedestal.Rings--;
        else
        {
            pedestal.Guild = guild;
            pedestal.Rings++;
        }
        SendPedestal(match, beacon, pedestal, pedestal.State);
        var all = beacon.Pedestals.Count;
        var others = beacon.Pedestals.FindAll(other => !other.BurnsFor(_own));
        // All flames look alike, so the player is told where to go next. Pedestals where the player's guild already stands are left out.
        if (pedestal.BurnsFor(_own) && others.Find(other => !GuildsAt(other).Contains(_own)) is { } next)
            match.Player.Tell(T("{0}: {1} of {2} pedestals burn for your guild. The next stands at {3}, {4}.",
                beacon.Name, all - others.Count, all, (int)next.Place.X, (int)next.Place.Y));

        List<Guild?> GuildsAt(Beacon.Pedestal lit) => [.. World.Near<Person>(match.Map, lit.Place, PEDESTAL_REACH).Select(GuildOf).Distinct()];
    }

    protected override void OnDeath(Match match, Being victim, Being? by)
    {
        var isOurs = by is Person person && GuildOf(person) == _own;
        if (_beacons.Find(beacon => beacon.Obelisk == victim) is { } broken)
        {
            broken.Obelisk = null;
            broken.Holder = null;
            foreach (var pedestal in broken.Pedestals)
            {
                pedestal.Guild = null;
                pedestal.Rings = 0;
            }
            SendBeacon(match, broken);
            if (isOurs) match.SetObjective(BROKEN);
            if (isOurs) _creaturePoints += FOR_OBELISK;
        }
        else
        {
            var isRival = _fighters.RemoveAll(fighter => fighter.Person == victim && fighter.Guild != _own) > 0;
            // Members of the player's crew revive by themselves.
            if (!isRival) return;
            if (isOurs) _playerPoints += FOR_FOE;
        }
        match.RemoveLater(victim);
    }

    protected override void Resume(Match match) => SendField(match);

    protected override void ShowResult(Match match, bool isWon)
    {
        Realm.Get<EventWindowAnswers>().Pay(this, match, isWon);
        SendState(match, ArkaWarState.RESULT, 0);
        foreach (var beacon in _beacons)
            foreach (var pedestal in beacon.Pedestals) SendPedestal(match, beacon, pedestal, ArkaWarPedestal.GONE);
        match.Player.Send(PacketCode.ARKA_WAR_RESULT, packet =>
        {
            foreach (var beacon in _beacons)
                if (beacon.Holder is { } holder) packet.AddUInt8(beacon.Element).AddString(holder.Name);
        });
        match.Player.Send(PacketCode.ARKA_WAR_RESULT_SINGLE, packet => packet.AddBool(isWon).AddInt32(_creaturePoints).AddInt32(_playerPoints));
    }

    protected override void OnEnded(Match match) => _fighters.Clear();

    // Packets to the player

    void SendState(Match match, byte state, int seconds)
    {
        _state = state;
        match.Player.Send(PacketCode.ARKA_WAR_STATE, packet => packet.AddUInt8(state).AddInt32(seconds));
    }

    void SendField(Match match)
    {
        match.Player.Send(PacketCode.ARKA_WAR_OBELISK_DATA, packet => _beacons.ForEach(beacon => beacon.Write(packet)));
        foreach (var beacon in _beacons)
            foreach (var pedestal in beacon.Pedestals.Where(static pedestal => pedestal.Rings > 0))
                SendPedestal(match, beacon, pedestal, pedestal.State);
    }

    static void SendBeacon(Match match, Beacon beacon)
    {
        match.Player.Send(PacketCode.ARKA_WAR_OBELISK_STATE, packet => packet.AddUInt8(beacon.Zone).AddUInt8(beacon.State));
        match.Player.Send(PacketCode.ARKA_WAR_OBELISK_GUILD_NAME, packet => packet.AddUInt8(beacon.Zone).AddString(beacon.Holder?.Name ?? ""));
        foreach (var pedestal in beacon.Pedestals) SendPedestal(match, beacon, pedestal, pedestal.State);
    }

    static void SendPedestal(Match match, Beacon beacon, Beacon.Pedestal pedestal, byte state) =>
        match.Player.Send(PacketCode.ARKA_WAR_PEDESTAL_STATE, packet => packet.AddUInt8(beacon.Zone).AddUInt8(pedestal.Id).AddUInt8(state));

    void SendMaster(Match match) => match.Player.Send(PacketCode.ARKA_WAR_GUILD_MASTER_POSITION, packet =>
    {
        var master = World.On(match.Map).OfType<Person>().FirstOrDefault(_own.Master.Is);
        packet.AddString(master?.Name ?? "").AddString(master is null ? "" : BeaconAt(master)?.Name ?? T("The dunes"))
            .AddInt32((int)(master?.Place.X ?? 0)).AddInt32((int)(master?.Place.Y ?? 0));
    });
}
