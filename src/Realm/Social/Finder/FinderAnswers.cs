/*
 * Answers the party finder's packets from a list of posts loaded once and a Visit kept for each
 * session. Opening the finder starts an empty screen, SendPage fills it with posts, and Apply
 * notes an application with the time of its answer. AnswerAll runs on each step, and when that
 * time comes it hands the post's people to PartyAnswers. Who is free is worked out anew by
 * PeopleOf for each packet, so Refresh must be called after a change to bring an open finder up to
 * date.
 */
using Talveria.Client.Social;
using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>The party finder. Simulated players have posts there, and accept every player who applies.</summary>
sealed partial class FinderAnswers : Answers
{
    const int POSTS_PER_PAGE = 5;

    /// <summary>Seconds until simulated players answer an application or a player's post.</summary>
    const double ANSWER_DELAY = 3;

    /// <summary>A post of simulated players. It is listed while its leader is free, and shows only the members who are free.</summary>
    sealed record Notice(uint Id, uint Interest, ushort Zone, int Size, string[] People, string Password);

    sealed record Interest(uint Id, Caption Name, string Color);

    /// <summary>A player's state in the finder.</summary>
    sealed class Visit
    {
        /// <summary>The posts on the player's screen. Null while the finder is closed.</summary>
        public List<Notice>? Shown { get; set; }

        /// <summary>The post that the player has applied to.</summary>
        public Notice? AppliedTo { get; set; }

        /// <summary>When the application is answered.</summary>
        public double AnsweredAt { get; set; }

        /// <summary>The player's own post.</summary>
        public Post? Post { get; set; }
    }

    static readonly List<Notice> s_notices = Catalogue.Read<Notice>("Notices");

    /// <summary>
    /// AddNotice looks a post's interest up with First, which throws if the id is missing here, so
    /// each interest used in the notices needs an entry.
    /// </summary>
    static readonly Interest[] s_interests =
    [
        new(1, T("Experience"), "#A6DB6E"), new(2, T("Boss hunt"), "#F0A095"), new(3, T("Treasure"), "#EFC878"),
        new(4, T("Events"), "#BBA3F7"), new(5, T("Quests"), "#83B5EE"),
    ];

    /// <summary>
    /// VisitOf adds entries on first use. AnswerAll loops over this dictionary, so nothing it calls
    /// may add a player who isn't in it yet.
    /// </summary>
    readonly Dictionary<Session, Visit> _visits = [];

    public FinderAnswers(PracticeRealm realm) : base(realm)
    {
        EachStep(AnswerAll);
        On(PacketCode.PARTY_FINDER, (player, packet) =>
        {
            // The leaderboards show other levels for the same simulated players, so the first visit explains the difference.
            if (!_visits.ContainsKey(player)) player.Tell(T("In your party the people of the town fight at your level, as their posts show."));
            // An empty list means open with no posts yet, and null makes Refresh send no packets.
            // VisitOf creates the entry, so this has to come after the ContainsKey check, or the
            // explanation would never be told.
            VisitOf(player).Shown = packet.GetBool() ? [] : null;
        });
        On(PacketCode.PARTY_FINDER_DATA, (player, _) => SendOwnParty(player));
        On(PacketCode.PARTY_FINDER_LIST, SendPage);
        On(PacketCode.PARTY_FINDER_APPLY, Apply);
        AnswerRecruiting();
        // The player's level is written into the own party's seats and into the posts, so a new
        // level makes both out of date.
        OnDeed((player, deed) => { if (deed.Kind == Deed.LEVEL) Refresh(player); });
        OnLeft(player => _visits.Remove(player));
    }

    PartyAnswers Parties => field ??= Realm.Get<PartyAnswers>();

    Visit VisitOf(Session player) => _visits.TryGetValue(player, out var visit) ? visit : _visits[player] = new();

    /// <summary>The free members of a post, its leader first. Empty while the leader is not free.</summary>
    List<Person> PeopleOf(Notice notice)
    {
        // People who aren't free stay in the list as null at first, so that index 0 still stands
        // for the leader. With the leader and the third member free, the result is those two; with
        // only the second and third free, it is empty. A post must name at least one person.
        var people = notice.People.Select(FindFree).ToList();
        return people[0] is null ? [] : [.. people.OfType<Person>()];

        Person? FindFree(string name) => World.SimulatedPlayersInTown.FirstOrDefault(person => person.Name == name && Companions.IsFree(person));
    }

    JoinState StateOf(Session player, Notice? notice)
    {
        // The order decides: being in a party hides a pending application, and a pending
        // application hides the lock of a post with a password. A null post is Open for a player
        // without a party.
        if (Parties.Of(player) is not null) return JoinState.InParty;
        if (notice is not null && VisitOf(player).AppliedTo == notice) return JoinState.Pending;
        return notice is { Password: not "" } ? JoinState.Locked : JoinState.Open;
    }

    /// <summary>Updates an open finder after the player's party, post or level has changed.</summary>
    public void Refresh(Session player)
    {
        // This doesn't use VisitOf, so players who have never used the finder get no entry.
        if (!_visits.TryGetValue(player, out var visit)) return;
        // Joining a party ends the application even while the finder is closed, so this comes
        // before the check of Shown.
        if (Parties.Of(player) is not null) visit.AppliedTo = null;
        if (visit.Shown is null) return;
        SendOwnParty(player);
        foreach (var notice in visit.Shown)
            player.Send(PacketCode.PARTY_FINDER_LIST_UPDATE, packet =>
            {
                // A post that is gone is sent as its id and true, with nothing after it, because
                // AddNotice needs a leader. It stays in Shown, so a later refresh can bring it
                // back when its leader is free again.
                var isGone = PeopleOf(notice) is [];
                packet.AddUInt32(notice.Id).AddBool(isGone);
                if (!isGone) AddNotice(packet, player, notice);
            });
    }

    FinderStatus StatusOf(Session player)
    {
        if (VisitOf(player).Post is not null) return IsLeader(player) ? FinderStatus.LeaderWithPost : FinderStatus.MemberWithPost;
        if (Parties.Of(player) is not { } party) return FinderStatus.Alone;
        return party.IsLedByPlayer ? FinderStatus.LeaderWithoutPost : FinderStatus.MemberWithoutPost;
    }

    void SendOwnParty(Session player) => player.Send(PacketCode.PARTY_FINDER_DATA, packet =>
    {
        var party = Parties.Of(player);
        var post = VisitOf(player).Post;
        packet.AddUInt8((byte)StatusOf(player));
        // The number of applicants is only in the packet if there is a post. The status byte
        // before it tells the two layouts apart.
        if (post is not null) packet.AddInt32(post.Applicants.Count);
        // A player without a party fills one seat, marked as leader only if there is a post.
        // Without a post the size is the maximum, so no seat is closed.
        AddSeats(packet, post?.Size ?? Party.MAX_MEMBERS, party is null
            ? [(post is not null, player.Character.Level, player.Character.ClassData)]
            : party.Members.ConvertAll(seat => (seat == party.Leader, seat.Level, seat.ClassData)));
    });

    void SendPage(Session player, InPacket request)
    {
        var listed = s_notices.FindAll(notice => PeopleOf(notice) is not []);
        var (page, pages, shown) = Page.Of(listed, request.GetInt32(), POSTS_PER_PAGE);
        // Refresh updates just the posts noted here, so this must match what the client gets.
        VisitOf(player).Shown = shown;
        player.Send(PacketCode.PARTY_FINDER_LIST, packet =>
        {
            // The client ignores the first three values.
            packet.AddBool(false).AddInt32(0).AddInt32(0);
            // The id is written here and not in AddNotice, because Refresh puts another value
            // between the id and the rest.
            packet.AddInt32(pages).AddInt32(page).AddListWithInt32Count(shown, notice => AddNotice(packet.AddUInt32(notice.Id), player, notice));
        });
    }

    void AddNotice(OutPacket packet, Session player, Notice notice)
    {
        var interest = s_interests.First(interest => interest.Id == notice.Interest);
        var people = PeopleOf(notice);
        packet.AddString(interest.Color).AddString(interest.Name).AddString(World.NameOf(notice.Zone)).AddString(people[0].Name);
        packet.AddUInt8((byte)StateOf(player, notice));
        // Simulated players in the player's party have the player's level.
        AddSeats(packet, notice.Size, people.ConvertAll(person => (person == people[0], player.Character.Level, person.ClassData)));
    }

    /// <summary>
    /// Writes MAX_MEMBERS seats whatever the size. With size 3 and two members, the seats are
    /// taken, taken, free, and closed from there on.
    /// </summary>
    static void AddSeats(OutPacket packet, int size, List<(bool IsLeader, int Level, CharacterClassData ClassData)> members) =>
        packet.AddList(Enumerable.Range(0, Party.MAX_MEMBERS), place =>
        {
            if (place >= members.Count) packet.AddUInt8(place < size ? FinderSeat.FREE : FinderSeat.CLOSED);
            else packet.AddUInt8(FinderSeat.TAKEN).AddBool(members[place].IsLeader).AddInt32(members[place].Level).AddClass(members[place].ClassData);
        });

    void Apply(Session player, InPacket packet)
    {
        const byte DONE = 0, GONE = 2, IN_PARTY = 3, REFUSED = 5;

        var id = packet.GetUInt32();
        var isApplying = packet.GetBool();
        var password = packet.GetString();
        var visit = VisitOf(player);
        // Null if the id is unknown or the post's leader is no longer free, which CheckApply
        // reports as GONE.
        var notice = s_notices.Find(notice => notice.Id == id && PeopleOf(notice) is not []);
        var result = CheckApply();
        // Nobody else can tell the player the password.
        if (result == REFUSED) player.Tell(T("{0} leans over: \"The word is {1}.\"", notice!.People[0], notice.Password));
        if (result == DONE && isApplying)
        {
            // A new application replaces an earlier one and starts the delay again.
            visit.AppliedTo = notice;
            visit.AnsweredAt = Realm.Now + ANSWER_DELAY;
        }
        else if (result == DONE && visit.AppliedTo == notice) visit.AppliedTo = null;
        // Sent after AppliedTo has changed, so that the state is already Pending or open again.
        player.Send(PacketCode.PARTY_FINDER_APPLY, answer => answer.AddUInt32(id).AddUInt8(result).AddUInt8((byte)StateOf(player, notice)));
        Refresh(player);

        byte CheckApply()
        {
            // Withdrawing needs neither the password nor being without a party, so it is decided
            // before those checks.
            if (notice is null) return GONE;
            if (!isApplying) return DONE;
            if (Parties.Of(player) is not null) return IN_PARTY;
            return password == notice.Password ? DONE : REFUSED;
        }
    }

    void AnswerAll()
    {
        foreach (var (player, visit) in _visits)
        {
            if (visit.Post is { } post && Realm.Now >= post.NextApplicantAt) Recruit(player, post);
            // An application made at 100 is answered on the first step at 103 or later.
            if (visit.AppliedTo is not { } notice || Realm.Now < visit.AnsweredAt) continue;
            // Cleared before joining, so that an application is answered only once.
            visit.AppliedTo = null;
            // The people are looked up again, because they may have become busy during the delay.
            // If the leader has, the player only sees the post disappear.
            if (PeopleOf(notice) is [_, ..] people) Parties.Join(player, people);
            else Refresh(player);
        }
    }
}
