/*
 * Keeps the friends, requests and blocked players of each character in a saved Circle, and tells
 * the client of each change. A name from the client becomes a Contact through Find, and Check
 * decides whether it may go on a list. A friend is then added at once through Befriend, or a
 * request waits in the other's Circle until Respond settles it. Contacts are copies of a name and
 * class, so lists are matched by id and brought up to date by UpdateContacts. Characters who are
 * away have their lists changed too, but get no packets.
 */
using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>A character or simulated player, as a friend, a blocked player or the recipient of a mail.</summary>
public sealed record Contact(uint Id, string Name, CharacterClassData ClassData)
{
    /// <summary>This bit marks the ids of simulated players, which are hashes of their names.</summary>
    const uint SIMULATED = 0x8000_0000;

    public static Contact Of(Character character) => new(character.Id, character.Name, character.ClassData);

    /// <summary>
    /// The id depends only on the name, so a saved contact still matches after a restart. For "AB"
    /// the hash is 65 * 31 + 66 = 2081, and with the marking bit the id is 0x80000821. Names that
    /// differ only in case get different ids.
    /// </summary>
    public static Contact Of(string name, CharacterClassData classData) =>
        new(SIMULATED | name.Aggregate(0u, static (hash, letter) => hash * 31 + letter), name, classData);
}

/// <summary>Friends, requests and blocked players. Simulated players become friends at once. Other players are asked first.</summary>
sealed class FriendsAnswers : Answers
{
    /// <summary>The limit of each list.</summary>
    const int MAX_CONTACTS = 50;

    /// <summary>The results of adding somebody to a list.</summary>
    const byte DONE = 0, NOBODY = 1, YOURSELF = 2, REFUSED = 3, ALREADY = 4, FULL = 5;

    /// <summary>The result of accepting a request when the player's list of friends is full.</summary>
    const byte FRIENDS_FULL = 2;

    /// <summary>Changes to the names that the chat suggests.</summary>
    const byte NAME_ADDED = 0, NAME_REMOVED = 1, NAME_CHANGED = 2;

    /// <summary>
    /// Belongs to one character. The lists may hold old names and classes until UpdateContacts
    /// runs, so compare their entries by id.
    /// </summary>
    public sealed class Circle
    {
        public List<Contact> Friends { get; init; } = [];
        public List<Contact> Requests { get; init; } = [];
        public List<Contact> Blocked { get; init; } = [];
        /// <summary>
        /// Set when the character enters and again when it leaves. 0 means that it has not been
        /// seen yet.
        /// </summary>
        public long LastSeen { get; set; }
    }

    /// <summary>Simulated players who are always offline, with the seconds since they left.</summary>
    static readonly Dictionary<Contact, int> s_offline = new()
    {
        [Offline("Orlaith", CharacterClass.Elf)] = 2 * HOUR,
        [Offline("Teskel", CharacterClass.DarkWizard)] = 3 * DAY,
        [Offline("Bramwen", CharacterClass.DarkLord)] = 20 * DAY,
    };

    public FriendsAnswers(PracticeRealm realm) : base(realm)
    {
        // SendLists is registered before TellFriends, and renews the contacts before it sends
        // them.
        OnFirstEntered(SendLists);
        OnFirstEntered(player => TellFriends(player.Character, isOnline: true));
        OnLeft(player => TellFriends(player.Character, isOnline: false));
        OnDeed((player, deed) => { if (deed.Kind == Deed.NAME) SendNewName(player.Character); });
        OnDied((victim, _) =>
        {
            // Deaths in a match are not reported, because they are part of it.
            if (victim is not Person { Player.Character: { } fallen } || Realm.Get<EventMaps>().IsInMatch(fallen.Player!)) return;
            // Only friends on the map where it happened are told.
            foreach (var player in FriendsOf(fallen).Where(friend => friend.Person?.Map == victim.Map)) player.Tell(T("{0} has fallen.", fallen.Name));
        });
        On(PacketCode.SOCIAL_FRIEND_ADD, AddFriend);
        On(PacketCode.SOCIAL_INCOMING_RESPONSE, Respond);
        On(PacketCode.SOCIAL_BLOCKED_ADD, Block);
        On(PacketCode.SOCIAL_FRIEND_REMOVE, (player, packet) =>
        {
            var id = packet.GetUInt32();
            // An id that isn't among the friends gets no answer.
            if (Of(player.Character).Friends.Find(one => one.Id == id) is { } friend) Separate(player.Character, friend);
        });
        On(PacketCode.SOCIAL_BLOCKED_REMOVE, static (player, packet) => Unblock(player.Character, packet.GetUInt32()));
        Command("friend", T("one of the town's people asks to be your friend"), (player, _) =>
        {
            // Request does the work inside the test: Any stops at the first person whose request
            // was stored, so each command brings one request. If Request refuses for all of them,
            // the command fails.
            if (!World.SimulatedPlayersInTown.Any(person => Request(player.Character, Contact.Of(person.Name, person.ClassData))))
                throw new CommandFault(T("You know them all."));
        });
        Command("friends", T("puts some of the town's people on your list"), (player, _) =>
        {
            var friends = Of(player.Character).Friends;
            var people = World.SimulatedPlayersInTown.Take(4).Select(static person => Contact.Of(person.Name, person.ClassData)).Concat(s_offline.Keys);
            // Take leaves out what doesn't fit: with 48 friends, two are added. The query reads
            // the list of friends while it runs, so it is collected into a new list before
            // AddRange changes that one.
            friends.AddRange([.. people.Where(one => !Has(friends, one)).Take(MAX_CONTACTS - friends.Count)]);
            SendLists(player);
        });
    }

    static Contact Offline(string name, byte classId) => Contact.Of(name, new(classId, 0, 0, Version: 1, ModelChangeUp: 0));
    static Circle Of(Character character) => character.GetSaved<Circle>();
    /// <summary>
    /// Compares ids and not whole records, because a stored copy may have an old name or class.
    /// </summary>
    static bool Has(List<Contact> list, Contact contact) => list.Exists(one => one.Id == contact.Id);
    static bool IsSame(string name, string other) => string.Equals(name, other, StringComparison.OrdinalIgnoreCase);

    // Finding people

    public Character? CharacterOf(Contact contact) => Realm.Accounts.FindCharacter(contact.Id);

    /// <summary>The person with this name on any map. Some people in events have no name, and cannot be found.</summary>
    public Person? FindPerson(string name) => name == "" ? null : World.Find(name);

    /// <summary>
    /// Characters come first, whether they are playing or not, then people on the maps, then those
    /// who are always offline. The first match wins, and null means that nobody has the name.
    /// </summary>
    public Contact? Find(string name)
    {
        if (Realm.Accounts.Characters.FirstOrDefault(character => IsSame(character.Name, name)) is { } found) return Contact.Of(found);
        if (FindPerson(name) is { } person) return Contact.Of(person.Name, person.ClassData);
        return s_offline.Keys.FirstOrDefault(contact => IsSame(contact.Name, name));
    }

    /// <summary>
    /// Compares names and not ids, so a caller needs nothing but the name.
    /// </summary>
    public static bool Blocks(Character character, string name) => Of(character).Blocked.Exists(blocked => IsSame(blocked.Name, name));

    // Requests

    void AddFriend(Session player, InPacket packet)
    {
        var me = player.Character;
        var friend = Find(packet.GetString());
        // Null for simulated players too, who have no character and so no Circle of their own.
        var other = friend is null ? null : CharacterOf(friend);
        // Being blocked comes before the other results, so the player gets REFUSED even if the own
        // list is full.
        var result = other is not null && Blocks(other, me.Name) ? REFUSED : Check(me, friend, Of(me).Friends);
        if (friend is null || result != DONE)
        {
            player.Send(packet.Code, result);
            return;
        }
        // Asking somebody to be a friend ends the player's own block of them, even if they have
        // yet to answer.
        Unblock(me, friend.Id);
        // Simulated players and players who have sent a request need not be asked. In old saved games, a friendship may be one-sided.
        if (other is null || Has(Of(me).Requests, friend) || Has(Of(other).Friends, Contact.Of(me)))
        {
            Befriend(me, friend);
            return;
        }
        // If the same request is waiting already, Request adds nothing, and the player gets the
        // same reply as the first time.
        Request(other, Contact.Of(me));
        // There is no result yet. The client covers its list until a reply comes, so it gets the same list again.
        SendFriends(player);
        player.Tell(T("{0} has been asked.", friend.Name));
    }

    /// <summary>Adds each to the other's friends.</summary>
    void Befriend(Character asking, Contact friend)
    {
        // The one who asked gets the packet that carries a result, also when Respond calls this
        // much later.
        Add(asking, friend, PacketCode.SOCIAL_FRIEND_ADD);
        if (CharacterOf(friend) is { } other) Add(other, Contact.Of(asking), PacketCode.SOCIAL_FRIEND_STATE);
    }

    /// <param name="code">SOCIAL_FRIEND_ADD for the player who has sent the request, SOCIAL_FRIEND_STATE for the other.</param>
    void Add(Character character, Contact friend, ushort code)
    {
        var circle = Of(character);
        // Only one side of an old friendship may be missing, so each side is checked before
        // adding.
        if (!Has(circle.Friends, friend)) circle.Friends.Add(friend);
        // The friendship settles a waiting request from this friend, so Respond need not remove it
        // when accepting.
        DropRequest(character, friend.Id);
        // The list has changed by now. A character who isn't playing gets it from SendLists on
        // entering.
        if (character.Player is not { } player) return;
        player.Send(code, packet =>
        {
            if (code == PacketCode.SOCIAL_FRIEND_ADD) packet.AddUInt8(DONE);
            AddState(packet, friend);
        });
        SendName(player, NAME_ADDED, friend);
    }

    /// <summary>
    /// Serves both the friends and the blocked players. ALREADY is tested before the limit, so a
    /// full list still reports somebody who is on it. With 49 entries the result is DONE, with 50
    /// it is FULL.
    /// </summary>
    static byte Check(Character me, Contact? contact, List<Contact> list)
    {
        if (contact is null) return NOBODY;
        if (contact.Id == me.Id) return YOURSELF;
        if (Has(list, contact)) return ALREADY;
        return list.Count < MAX_CONTACTS ? DONE : FULL;
    }

    /// <summary>
    /// Returns false, without a word to either side, if the asker is a friend already, has asked
    /// before or is blocked. If the asked character isn't playing, the request is stored and shown
    /// by SendLists later.
    /// </summary>
    static bool Request(Character asked, Contact by)
    {
        var circle = Of(asked);
        if (Has(circle.Friends, by) || Has(circle.Requests, by) || Has(circle.Blocked, by)) return false;
        circle.Requests.Add(by);
        asked.Player?.Send(PacketCode.SOCIAL_INCOMING_ADD, packet => AddContact(packet, by));
        return true;
    }

    void Respond(Session player, InPacket packet)
    {
        var id = packet.GetUInt32();
        var accepts = packet.GetBool();
        var circle = Of(player.Character);
        var asking = circle.Requests.Find(one => one.Id == id);
        // The limit matters only when accepting, so a player with a full list can still decline.
        // After FRIENDS_FULL the request stays, and can be accepted once there is room.
        if (asking is null || accepts && circle.Friends.Count >= MAX_CONTACTS)
        {
            player.Send(packet.Code, asking is null ? NOBODY : FRIENDS_FULL);
            return;
        }
        var other = CharacterOf(asking);
        // The arguments are turned round: the other character asked, so that one gets
        // SOCIAL_FRIEND_ADD. A simulated player has no list to change, so the next case adds only
        // to the player's own.
        if (accepts && other is not null) Befriend(other, Contact.Of(player.Character));
        else if (accepts) Add(player.Character, asking, PacketCode.SOCIAL_FRIEND_STATE);
        else
        {
            // This also sends the answer to the client. The asker hears of it only while playing.
            DropRequest(player.Character, id);
            other?.Player?.Tell(T("{0} does not want to be your friend just now.", player.Character.Name));
        }
    }

    /// <summary>Removes each from the other's friends.</summary>
    void Separate(Character character, Contact friend)
    {
        RemoveFriend(character, friend);
        if (CharacterOf(friend) is { } other) RemoveFriend(other, Contact.Of(character));
    }

    static void RemoveFriend(Character character, Contact friend)
    {
        // RemoveAll runs first, so a character who isn't playing loses the friend too. Nothing is
        // sent if the friend wasn't on the list.
        if (Of(character).Friends.RemoveAll(one => one.Id == friend.Id) == 0 || character.Player is not { } player) return;
        player.Send(PacketCode.SOCIAL_FRIEND_REMOVE, packet => packet.AddUInt8(DONE).AddUInt32(friend.Id));
        SendName(player, NAME_REMOVED, friend);
    }

    /// <summary>
    /// Uses the code of an answer to a request, so the client drops the request from its list in
    /// the same way whether the player answered it or something else ended it.
    /// </summary>
    static void DropRequest(Character character, uint id) => RemoveFrom(character, Of(character).Requests, id, PacketCode.SOCIAL_INCOMING_RESPONSE);
    static void Unblock(Character character, uint id) => RemoveFrom(character, Of(character).Blocked, id, PacketCode.SOCIAL_BLOCKED_REMOVE);

    static void RemoveFrom(Character character, List<Contact> list, uint id, ushort code)
    {
        // Sends nothing if the id wasn't on the list, so callers may drop an entry without
        // checking for it first.
        if (list.RemoveAll(one => one.Id == id) > 0) character.Player?.Send(code, packet => packet.AddUInt8(DONE).AddUInt32(id));
    }

    void Block(Session player, InPacket packet)
    {
        var contact = Find(packet.GetString());
        var blocked = Of(player.Character).Blocked;
        var result = Check(player.Character, contact, blocked);
        if (contact is null || result != DONE)
        {
            player.Send(packet.Code, result);
            return;
        }
        blocked.Add(contact);
        player.Send(packet.Code, answer => answer.AddUInt8(DONE).AddUInt32(contact.Id).AddString(contact.Name));
        // Requests are dropped in both directions, or one that is still waiting could be accepted
        // after the block.
        DropRequest(player.Character, contact.Id);
        if (CharacterOf(contact) is { } other) DropRequest(other, player.Character.Id);
        // Must come before Separate, which takes the friend off the list that is tested here.
        if (Has(Of(player.Character).Friends, contact)) player.Tell(T("{0} is blocked, and your friendship has ended.", contact.Name));
        Separate(player.Character, contact);
    }

    // Updates for the client

    /// <summary>Sends the lists that aren't empty. The client begins with empty ones.</summary>
    void SendLists(Session player)
    {
        var circle = Of(player.Character);
        // Runs before anything is sent, so that names changed while the player was away are right
        // in all the lists.
        UpdateContacts(circle);
        if (circle.Friends.Count > 0) SendFriends(player);
        // The chat has its own list of friends, which holds only names.
        Send(PacketCode.CHAT_FRIEND_LIST, circle.Friends, static (packet, friend) => packet.AddString(friend.Name));
        Send(PacketCode.SOCIAL_INCOMING_LIST, circle.Requests, AddContact);
        Send(PacketCode.SOCIAL_BLOCKED_LIST, circle.Blocked, static (packet, blocked) => packet.AddUInt32(blocked.Id).AddString(blocked.Name));

        void Send(ushort code, List<Contact> list, Func<OutPacket, Contact, OutPacket> add)
        {
            if (list.Count > 0) player.Send(code, packet => packet.AddListWithInt32Count(list, contact => add(packet, contact)));
        }
    }

    /// <summary>Updates the lists, because characters may have changed their names and classes.</summary>
    void UpdateContacts(Circle circle)
    {
        // The array holds the circle's own lists, so replacing an entry changes the circle.
        // Contacts can't be changed in place, hence the loop by index. Simulated players have no
        // character and stay as they are.
        foreach (var list in (List<Contact>[])[circle.Friends, circle.Requests, circle.Blocked])
            for (var i = 0; i < list.Count; i++)
                if (CharacterOf(list[i]) is { } character) list[i] = Contact.Of(character);
    }

    void SendNewName(Character character)
    {
        foreach (var player in Realm.Playing)
        {
            var circle = Of(player.Character);
            // Must be read before UpdateContacts, which replaces the entry that has the old name.
            // The chat knows friends by name and needs the old one to find its entry.
            var before = circle.Friends.Find(friend => friend.Id == character.Id);
            // Runs for each player in the game, because the character may also be among the
            // requests or blocked players. Those who are away are brought up to date by SendLists.
            UpdateContacts(circle);
            if (before is null) continue;
            player.Send(PacketCode.SOCIAL_FRIEND_STATE, packet => AddState(packet, Contact.Of(character)));
            player.Send(PacketCode.CHAT_FRIEND_LIST_UPDATE, packet => packet.AddUInt8(NAME_CHANGED).AddString(before.Name).AddString(character.Name));
            player.Tell(T("{0} is called {1} now.", before.Name, character.Name));
        }
    }

    void SendFriends(Session player)
    {
        var friends = Of(player.Character).Friends;
        player.Send(PacketCode.SOCIAL_FRIEND_LIST, packet => packet.AddListWithInt32Count(friends, friend => AddState(packet, friend)));
    }

    /// <summary>The players who have a character among their friends.</summary>
    IEnumerable<Session> FriendsOf(Character character) => Realm.Playing.Where(player => Has(Of(player.Character).Friends, Contact.Of(character)));

    void TellFriends(Character character, bool isOnline)
    {
        const int JUST_NOW = 0;

        // Also set on entering, where it has no effect on the time shown, because SecondsAway
        // gives 0 for somebody who is playing.
        Of(character).LastSeen = RealTime.Now;
        var contact = Contact.Of(character);
        foreach (var player in FriendsOf(character))
        {
            // Has the same layout as AddState, but the caller says whether the character is
            // online, instead of character.Player.
            player.Send(PacketCode.SOCIAL_FRIEND_STATE, packet => AddContact(packet, contact).AddBool(isOnline).AddInt32(JUST_NOW));
            player.Tell(isOnline ? T("{0} has come ashore.", contact.Name) : T("{0} has left.", contact.Name));
        }
    }

    static void SendName(Session player, byte change, Contact friend) =>
        player.Send(PacketCode.CHAT_FRIEND_LIST_UPDATE, packet => packet.AddUInt8(change).AddString(friend.Name));

    static OutPacket AddContact(OutPacket packet, Contact contact) => packet.AddUInt32(contact.Id).AddString(contact.Name).AddClass(contact.ClassData);

    OutPacket AddState(OutPacket packet, Contact friend)
    {
        var character = CharacterOf(friend);
        // A simulated player is online while a person with that name is on some map, a character
        // while somebody is playing it.
        var isOnline = character is null ? FindPerson(friend.Name) is not null : character.Player is not null;
        return AddContact(packet, friend).AddBool(isOnline).AddInt32(SecondsAway(friend, character));
    }

    static int SecondsAway(Contact friend, Character? character)
    {
        // The key is a whole record, so id, name and class must all be equal. Simulated players
        // who aren't in the table get 0.
        if (character is null) return s_offline.GetValueOrDefault(friend);
        if (character.Player is not null) return 0;
        var lastSeen = Of(character).LastSeen;
        // A character who left at 1000 has been away 600 seconds at 1600. Without the test, one
        // who was never seen would seem to have been away since the clock's zero.
        return lastSeen > 0 ? (int)(RealTime.Now - lastSeen) : 0;
    }
}
