/*
 * Keeps one party for each player, made of the player and simulated players, and keeps the
 * client's party frame up to date. Parties grow through AddMember or Join and shrink through
 * RemoveMember, which work with Companions so that simulated members follow the player or are let
 * go. A change of leader goes through Lead. SendList sends all members and forgets what was sent
 * of their bars and places; SendChanges then sends these in full, and later, on a timer, only what
 * differs. When a player leaves, the simulated members are remembered under the character, and
 * they rejoin if the player is back in time.
 */
using Talveria.Client.Social;

namespace Talveria.Realm;

/// <summary>Parties of a player and simulated players. A party is restored if its player returns to the game soon.</summary>
sealed class PartyAnswers : Answers
{
    /// <summary>The maximum distance of people who are invited, or who help with a monster.</summary>
    const float REACH = 14;

    /// <summary>Seconds until an invitation expires.</summary>
    const int TIME_TO_ANSWER = 20;

    /// <summary>Seconds until a player may travel to a member again.</summary>
    const int TRAVEL_COOLDOWN = 120;

    /// <summary>Seconds between two updates of the members' bars and places.</summary>
    const double UPDATE_INTERVAL = 0.4;

    /// <summary>Seconds within which a player who has left the game gets the party back.</summary>
    const double RESTORE_TIME = 5 * MINUTE;

    /// <summary>Seconds from a player's return until opponents from the party rejoin. A defeated player returns before them.</summary>
    const double REJOIN_DELAY = 5;

    /// <summary>
    /// A player without an entry has no party. An entry holds the player and at least one simulated
    /// player, since RemoveMember ends a party that would fall below two.
    /// </summary>
    readonly Dictionary<Session, Party> _parties = [];
    /// <summary>
    /// One invitation per player; a newer one replaces it. The invited player's time runs out at
    /// Until, in the realm's time.
    /// </summary>
    readonly Dictionary<Session, (Person By, double Until)> _invitations = [];

    /// <summary>The simulated party members of characters who have left the game, and until when they rejoin.</summary>
    readonly Dictionary<Character, (List<Person> Members, Person? Leader, double Until)> _formerParties = [];

    /// <summary>Former members who have left the party to fight against its player.</summary>
    readonly List<(Session Player, Person Companion)> _opponents = [];

    public PartyAnswers(PracticeRealm realm) : base(realm)
    {
        Every(UPDATE_INTERVAL, SendChanges);
        Answer(PacketCode.PARTY_REQUEST, Ask);
        Answer(PacketCode.PARTY_LEADER_CHANGE, HandOver);
        Answer(PacketCode.PARTY_SUMMON, (player, _) => Summon(player));
        Answer(PacketCode.PARTY_ASSIST, (player, _) => Assist(player));
        On(PacketCode.PARTY_ANSWER, TakeAnswer);
        On(PacketCode.PARTY_MOVE, Move);
        On(PacketCode.PARTY_MEMBER_REMOVE, Remove);
        OnEntered(player =>
        {
            if (Of(player) is { } party) SendList(player, party);
            // RejoinOpponents checks the map again, because the player may have moved on during
            // the delay.
            if (!Realm.Get<EventMaps>().IsOnMatchMap(player) && _opponents.Exists(one => one.Player == player))
                Realm.Later(REJOIN_DELAY, () => RejoinOpponents(player));
        });
        // Restores the party after a change of the channel or a lost connection.
        OnFirstEntered(player =>
        {
            // Remove takes the entry out even if it has expired, so a former party is restored at
            // most once.
            if (!_formerParties.Remove(player.Character, out var last) || last.Until < Realm.Now) return;
            foreach (var companion in last.Members.Where(Companions.IsFree)) AddMember(player, companion);
            // AddMember has made the player the leader, so the lead is handed back here. If the
            // player led before, last.Leader is null and matches the player's own member, whose
            // SimulatedPlayer is null as well. If the old leader is no longer free, nobody matches
            // and the player keeps the lead.
            if (Of(player) is { } party && party.Members.Find(member => member.SimulatedPlayer == last.Leader) is { } leader) Lead(player, party, leader);
        });
        OnLeft(player =>
        {
            // The character is the key because the entry has to be found again from another
            // session.
            if (_parties.Remove(player, out var party))
                _formerParties[player.Character] = ([.. party.SimulatedMembers], party.Leader.SimulatedPlayer, Realm.Now + RESTORE_TIME);
            _invitations.Remove(player);
            _opponents.RemoveAll(one => one.Player == player);
        });
        Command("invite", T("lets somebody of the town invite you to a party"), (player, _) => Invite(player));
        Command("party", T("[count]: lets so many of the town's people join you"), (player, words) =>
        {
            // People beyond the limit are turned away by AddMember: with three members and a count
            // of 4, two join.
            foreach (var person in FindCandidates(player).Take(words.Number(0, 1, Party.MAX_MEMBERS - 1, defaultValue: 1))) AddMember(player, person);
        });

        // For requests that are answered with a single result byte under their own code. Handlers
        // with longer answers, or with none, use On directly.
        void Answer(ushort code, Func<Session, InPacket, byte> decide) => On(code, (player, packet) => player.Send(code, decide(player, packet)));
    }

    /// <summary>
    /// Looked up on first use and then kept, so that the constructor doesn't need it.
    /// </summary>
    Companions Companions => field ??= Realm.Get<Companions>();

    public Party? Of(Session player) => _parties.GetValueOrDefault(player);

    /// <summary>The simulated players who can join, the nearest first.</summary>
    public List<Person> FindCandidates(Session player) => [.. World.SimulatedPlayersInTown.Where(Companions.IsFree).OrderBy(person => player.Person?.DistanceTo(person))];

    // Joining

    /// <summary>Adds a person to the player's party, which is created if needed. Returns false if it is full.</summary>
    public bool AddMember(Session player, Person person)
    {
        if (Of(player) is not { } party)
        {
            party = new(player);
            _parties[player] = party;
            // The player comes first, and so gets id 0 and the lead. In Join it is the other way
            // round.
            party.Add(simulatedPlayer: null);
        }
        // A party that was just created has one member and passes, so a refusal never leaves a
        // party of one behind. The person must be free; the callers check that, not this method.
        if (party.Members.Count == Party.MAX_MEMBERS) return false;
        party.Add(person);
        Companions.Join(person, player);
        player.Tell(T("{0} joins the party, and fights at your level.", person.Name));
        SendList(player, party);
        return true;
    }

    /// <summary>Lets a player without a party join simulated players. The first of them leads.</summary>
    public void Join(Session player, List<Person> people)
    {
        // Replaces any party the player has, so callers must rule that out first. The list needs
        // one to four people: the message names the first, and Party.Add finds no free id for a
        // sixth member.
        var party = new Party(player);
        _parties[player] = party;
        foreach (var person in people)
        {
            party.Add(person);
            Companions.Join(person, player);
        }
        // Added last, so that the first of the people has id 0 and leads.
        party.Add(simulatedPlayer: null);
        player.Tell(T("You join the party of {0}. They all fight at your level.", people[0].Name));
        Realm.Get<FinderAnswers>().RemovePost(player);
        SendList(player, party);
    }

    byte Ask(Session player, InPacket packet)
    {
        const byte ASKED = 0, NOBODY = 2, TOO_FAR = 3, BUSY = 4, IN_PARTY = 7, NOT_LEADER = 8, NOT_NOW = 9, FULL = 10;

        if (World.Find(packet.GetUInt32()) is not Person other) return NOBODY;
        if (other.Player is not null)
        {
            // The box explains the refusal. With ASKED, the client adds no message of its own.
            player.ShowBox(T("Two players of a practice realm cannot form a party, but you can hunt side by side. The people of the town like to join you."));
            return ASKED;
        }
        if (player.Person is not { IsDead: false } person) return NOT_NOW;
        // A player without a party passes, because null doesn't match the pattern. AddMember then
        // creates a party that the player leads.
        if (Of(player) is { IsLedByPlayer: false }) return NOT_LEADER;
        // Comes before the test for being free, so that a person who already follows a player
        // gives the more exact answer.
        if (other.FollowedPlayer is not null) return IN_PARTY;
        if (!Companions.IsFree(other)) return BUSY;
        if (person.DistanceTo(other) > REACH) return TOO_FAR;
        return AddMember(player, other) ? ASKED : FULL;
    }

    void Invite(Session player)
    {
        const byte INVITED = 0;

        if (Of(player) is not null) throw new CommandFault(T("You are in a party already."));
        var person = FindCandidates(player).FirstOrDefault() ?? throw new CommandFault(T("Everybody is busy."));
        // The person is not reserved and may join somebody else meanwhile, which is why TakeAnswer
        // tests again whether they are free.
        _invitations[player] = (person, Realm.Now + TIME_TO_ANSWER);
        player.Send(PacketCode.PARTY_ANSWER, packet => packet.AddUInt8(INVITED).AddUInt32(person.Index).AddString(person.Name).AddInt32(TIME_TO_ANSWER));
    }

    void TakeAnswer(Session player, InPacket packet)
    {
        const byte TOO_LATE = 1, IN_PARTY = 3;

        // Removing comes first, so that any answer uses up the invitation, a refusal too. The
        // invitation's fields are read only if there was one.
        var isInvited = _invitations.Remove(player, out var invitation) && Realm.Now <= invitation.Until && Companions.IsFree(invitation.By);
        if (!packet.GetBool()) return;
        // IN_PARTY means that the invitation still held, but the player found a party in the
        // meantime. TOO_LATE also covers a missing invitation and a person who is busy by now.
        if (isInvited && Of(player) is null) Join(player, [invitation.By]);
        else player.Send(PacketCode.PARTY_ANSWER, isInvited ? IN_PARTY : TOO_LATE);
    }

    // Leaving

    void Remove(Session player, InPacket packet)
    {
        if (Of(player) is not { } party || party.Find(packet.GetUInt8()) is not { } member) return;
        // Players can always remove themselves, which ends the party. Others can be removed only
        // by a player who leads. Other requests are dropped without an answer.
        if (member == party.PlayerMember || party.IsLedByPlayer) RemoveMember(player, party, member);
    }

    /// <summary>Removes a member who will fight against the player.</summary>
    public void RemoveOpponent(Session player, string name)
    {
        if (Of(player) is not { } party || party.Members.Find(one => one.SimulatedPlayer?.Name == name) is not { } member) return;
        player.Tell(T("{0} fights against you now, and leaves the party.", name));
        _opponents.Add((player, member.SimulatedPlayer!));
        RemoveMember(player, party, member);
    }

    /// <summary>Lets former members who fought against the player rejoin.</summary>
    void RejoinOpponents(Session player)
    {
        // The opponents stay listed here, so the next time the player enters a map they get
        // another chance.
        if (player.Person is null || Realm.Get<EventMaps>().IsOnMatchMap(player)) return;
        foreach (var (_, companion) in _opponents.FindAll(one => one.Player == player))
            if (Companions.IsFree(companion)) AddMember(player, companion);
        // Forgets all of them, including those who were busy or found the party full.
        _opponents.RemoveAll(one => one.Player == player);
    }

    /// <summary>Removes a member. The party ends if the player leaves or would be alone.</summary>
    void RemoveMember(Session player, Party party, Party.Member member)
    {
        // With three members, the player and one companion remain. With two, the player would be
        // alone, so the party ends just as if the player had left.
        if (member.SimulatedPlayer is { } companion && party.Members.Count > 2)
        {
            party.Members.Remove(member);
            Companions.Dismiss(companion);
            player.Send(PacketCode.PARTY_MEMBER_REMOVE, member.Id);
            // Members are sorted by id, so the lowest id left takes over, which may be the player.
            // Lead sends the whole list; without a change of leader, the removal alone is enough
            // for the client.
            if (member == party.Leader) Lead(player, party, party.Members[0]);
        }
        else
        {
            _parties.Remove(player);
            // Dismisses everybody who follows the player, which includes the member to be removed.
            Companions.Following(player).ForEach(Companions.Dismiss);
            player.Send(PacketCode.PARTY_LEAVE);
            Realm.Get<FinderAnswers>().RemovePost(player);
        }
        Realm.Get<FinderAnswers>().Refresh(player);
    }

    // The menu of the party frame

    byte HandOver(Session player, InPacket packet)
    {
        const byte DONE = 0, NOT_LEADER = 1, NOBODY = 2, LEADS_ALREADY = 4;

        if (Of(player) is not { IsLedByPlayer: true } party) return NOT_LEADER;
        if (party.Find(packet.GetUInt8()) is not { } member) return NOBODY;
        if (member == party.Leader) return LEADS_ALREADY;
        Lead(player, party, member);
        return DONE;
    }

    void Lead(Session player, Party party, Party.Member member)
    {
        party.Leader = member;
        // The client learns who leads only from the list, so the whole list is sent again.
        SendList(player, party);
    }

    void Move(Session player, InPacket packet)
    {
        const byte DONE = 0, NOT_NOW = 1, NOT_FROM_HERE = 2, NOBODY = 3, NO_PARTY = 4, RESTING = 12;

        var party = Of(player);
        // Null without a party, for an unknown id, and for the player's own id, since there is no
        // travelling to oneself.
        var companion = party?.Find(packet.GetUInt8())?.SimulatedPlayer;
        var result = CheckMove();
        player.Send(PacketCode.PARTY_MOVE, answer =>
        {
            answer.AddUInt8(result);
            // The seconds are cut off, not rounded: 0.6 seconds left are sent as 0, although the
            // travel is still refused.
            if (result == RESTING) answer.AddInt32((int)(party!.NextTravelTime - Realm.Now));
        });
        if (result != DONE) return;
        // The cooldown belongs to the party and starts only after a successful check, so refused
        // attempts don't prolong it.
        party!.NextTravelTime = Realm.Now + TRAVEL_COOLDOWN;
        World.Warp(player, companion!.Map.Number, companion.Place);

        byte CheckMove()
        {
            if (party is null) return NO_PARTY;
            if (companion is null) return NOBODY;
            if (player.Person is not { IsDead: false } person) return NOT_NOW;
            // Tests the map the player leaves, not the one where the companion is.
            if (!Companions.OpenMaps.Contains(person.Map.Number)) return NOT_FROM_HERE;
            return party.NextTravelTime > Realm.Now ? RESTING : DONE;
        }
    }

    byte Summon(Session player)
    {
        const byte DONE = 0, NOT_LEADER = 1, NOT_NOW = 2, NOT_HERE = 3;

        if (Of(player) is not { IsLedByPlayer: true }) return NOT_LEADER;
        if (player.Person is not { IsDead: false } person) return NOT_NOW;
        if (!Companions.OpenMaps.Contains(person.Map.Number)) return NOT_HERE;
        Companions.SummonFollowers(player);
        return DONE;
    }

    /// <summary>Makes the party attack the nearest monster.</summary>
    byte Assist(Session player)
    {
        const byte DONE = 0, NO_PARTY = 1, ALONE = 2, NO_FOE = 3, NOT_NOW = 4;

        if (Of(player) is null) return NO_PARTY;
        if (player.Person is not { IsDead: false } person) return NOT_NOW;
        // At least one companion must be within reach of the player. The order to attack then goes
        // out for all who follow.
        if (!Companions.Following(player).Exists(companion => companion.DistanceTo(person) <= REACH)) return ALONE;
        // Searches around the player, not around the companions. Find takes the first match, so
        // "nearest" rests on the order in which Near returns creatures.
        if (World.Near<Creature>(person, Companions.SIGHT).Find(AttackResolver.IsMonster) is not { } monster) return NO_FOE;
        Companions.SetPriorityTarget(player, monster);
        return DONE;
    }

    // Updates for the client

    void SendList(Session player, Party party)
    {
        player.Send(PacketCode.PARTY_UPDATE_INFO, packet => packet.AddList(party.Members, member =>
        {
            var isOwn = member == party.PlayerMember;
            // The party frame has no row for the player.
            var hasRow = !isOwn;
            packet.AddUInt8(member.Id).AddBool(isOwn).AddBool(member == party.Leader).AddBool(hasRow).AddUInt32(member.Index).AddString(member.Name);
        }));
        foreach (var member in party.Members)
        {
            // A new list resets the members' values in the client.
            member.SentBars = null;
            member.SentCell = null;
        }
        // Must follow the loop above: with the sent values cleared, everything counts as changed
        // and is sent in full.
        SendChanges(player, party);
        Realm.Get<FinderAnswers>().Refresh(player);
        Realm.Get<MapAnswers>().SendPartyMarkers(player);
    }

    void SendChanges()
    {
        // Parties must not be added while this loop runs, as that would break the enumeration. The
        // method it calls only reads the party and updates its members.
        foreach (var (player, party) in _parties) SendChanges(player, party);
    }

    static void SendChanges(Session player, Party party)
    {
        var update = OutPacket.Create(PacketCode.PARTY_UPDATE);
        var positions = OutPacket.Create(PacketCode.PARTY_POSITION);
        foreach (var member in party.Members)
        {
            // The player has no person while a map loads. The sent values stay as they are, and a
            // later round sends what has changed by then.
            if (member.Person is not { } person) continue;
            var bars = BarsOf(person);
            // Fractions are cut off to save packets: a step from 10.2 to 10.9 stays in cell 10 and
            // sends nothing, while one to 11.0 sends the exact place.
            var cell = (person.Map, (int)person.Place.X, (int)person.Place.Y);
            if (bars != member.SentBars) bars.Write(update.AddUInt8(member.Id));
            if (cell != member.SentCell) positions.AddUInt8(member.Id).AddUInt16(person.Map.Number).AddFloat(person.Place.X).AddFloat(person.Place.Y);
            member.SentBars = bars;
            member.SentCell = cell;
        }
        // The changes of all members share one packet of each kind, and a packet that stayed empty
        // is not sent.
        if (update.Size > 0) player.Send(update);
        if (positions.Size > 0) player.Send(positions);
    }

    /// <summary>
    /// The made-up progress depends on the level alone, so it stays the same between updates and
    /// causes none. At level 12 it is 12 * 37 = 444, and 444 % 100 = 44.
    /// </summary>
    static Bars BarsOf(Person person)
    {
        // Simulated players gain no experience, so their progress is made up.
        var experience = person.Player is { } player ? 100 * player.Character.Experience / CharacterSheet.ExperienceNeeded(person.Level) : person.Level * 37 % 100;
        return new(person.LifePercent, Percent(CharacterSheet.MANA), Percent(CharacterSheet.SHIELD), Percent(CharacterSheet.STAMINA), (byte)experience, person.Level, person.ClassData);

        // Multiplies before dividing, as a whole-number division would otherwise give 0 for any
        // bar that isn't full. 45 of 200 gives 22.
        byte Percent(byte bar) => (byte)(100 * CharacterSheet.CurrentOf(person, bar) / CharacterSheet.MaxOf(person, bar));
    }

    /// <summary>
    /// A record, because SendChanges compares the values of two instances to detect a change. With
    /// a plain class, each new instance would count as different.
    /// </summary>
    internal sealed record Bars(byte HP, byte MP, byte SD, byte AG, byte Experience, int Level, Client.World.CharacterClassData ClassData)
    {
        /// <summary>
        /// The number of pairs in Write, currently seven. It holds as long as Class is the last
        /// property and the values run from 0 without gaps; a new property needs its own pair
        /// there.
        /// </summary>
        const byte COUNT = (byte)PartyProperty.Class + 1;

        /// <summary>
        /// Each value follows its property's number. One changed bar sends all seven, and Level
        /// takes four bytes where the bars take one.
        /// </summary>
        public void Write(OutPacket packet) => packet.AddUInt8(COUNT)
            .AddUInt8((byte)PartyProperty.HP).AddUInt8(HP).AddUInt8((byte)PartyProperty.MP).AddUInt8(MP)
            .AddUInt8((byte)PartyProperty.SD).AddUInt8(SD).AddUInt8((byte)PartyProperty.AG).AddUInt8(AG)
            .AddUInt8((byte)PartyProperty.Experience).AddUInt8(Experience).AddUInt8((byte)PartyProperty.Level).AddInt32(Level)
            .AddUInt8((byte)PartyProperty.Class).AddClass(ClassData);
    }
}
