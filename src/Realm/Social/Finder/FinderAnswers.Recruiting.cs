namespace Talveria.Realm;

// The player's own post, and those who answer it.
partial class FinderAnswers
{
    const int SHORTEST_PASSWORD = 4, LONGEST_PASSWORD = 12;
    const int APPLICANTS_A_PAGE = 8;

    /// <summary>How many applicants wait for the player's answer at most. Then no more come.</summary>
    const int MOST_WAITING = 3;

    /// <summary>How many of <see cref="s_zones"/> a post can name.</summary>
    const int MOST_ZONES = 2;

    /// <summary>What an update says of an applicant.</summary>
    const byte LISTED = 0, UNLISTED = 1;

    /// <summary>The maps that a post can name.</summary>
    static readonly ushort[] s_zones = [World.TOWN, World.HUNTING_GROUND, World.SNOW];

    /// <param name="Password">Nothing for a post that anybody may answer.</param>
    sealed record Post(byte Size, uint Interest, List<byte> Classes, List<ushort> Zones, bool TakesAll, string? Password)
    {
        public List<Person> Applicants { get; init; } = [];

        /// <summary>All who have ever answered the post, also those who were turned away. Nobody answers it twice.</summary>
        public HashSet<Person> AllApplicants { get; init; } = [];

        /// <summary>When the next of the town's people may answer.</summary>
        public double NextAnswerAt { get; set; }

        public static Post Usual => new(Party.MOST, s_interests[0].Id, Classes: [], Zones: [], TakesAll: false, Password: null);

        public bool IsSound()
        {
            if (Size is < 2 or > Party.MOST) return false;
            if (!s_interests.Any(interest => interest.Id == Interest)) return false;
            if (!Classes.TrueForAll(static id => id < Character.ClassNames.Length)) return false;
            if (Zones.Count > MOST_ZONES || !Zones.TrueForAll(s_zones.Contains)) return false;
            return Password is null or { Length: >= SHORTEST_PASSWORD and <= LONGEST_PASSWORD };
        }
    }

    void AnswerRecruiting()
    {
        On(PacketCode.PARTY_FINDER_RECRUIT_DATA, (player, _) => SendEditor(player));
        On(PacketCode.PARTY_FINDER_RECRUIT_UPDATE, PutUp);
        On(PacketCode.PARTY_FINDER_RECRUIT_REMOVE, (player, _) =>
        {
            player.Send(PacketCode.PARTY_FINDER_RECRUIT_REMOVE, TryTakeDown(player));
            Refresh(player);
        });
        On(PacketCode.FINDER_APPLICANT_LIST, SendApplicants);
        On(PacketCode.FINDER_APPLICANT_RESPONSE, Respond);
        Command("applicants", T("puts up a post for you, which some answer at once"), (player, _) =>
        {
            if (!IsLeader(player)) throw new CommandFault(T("You do not lead your party."));
            var post = VisitOf(player).Post ??= Post.Usual;
            // The post is taken down in between if the party is complete.
            for (var i = 0; i < MOST_WAITING && VisitOf(player).Post == post; i++) Recruit(player, post);
        });
    }

    bool IsLeader(Session player) => Parties.Of(player) is not { IsLedByPlayer: false };
    int CountOf(Session player) => Parties.Of(player)?.Seats.Count ?? 1;

    void SendEditor(Session player) => player.Send(PacketCode.PARTY_FINDER_RECRUIT_DATA, packet =>
    {
        var isFull = CountOf(player) == Party.MOST;
        if (isFull) player.ShowBox(T("Your party is full."));
        var isRefused = isFull || !IsLeader(player);
        packet.AddBool(isRefused);
        if (isRefused) return;
        var post = VisitOf(player).Post ?? Post.Usual;
        packet.AddList(Enumerable.Range(2, Party.MOST - 1).Where(size => size > CountOf(player)), size => packet.AddUInt8((byte)size));
        packet.AddList(s_interests, interest => packet.AddUInt32(interest.Id).AddString(interest.Name));
        packet.AddList(Character.ClassNames.Index(), one => packet.AddUInt8((byte)one.Index).AddString(one.Item));
        packet.AddList(s_zones, zone => packet.AddUInt16(zone).AddString(World.NameOf(zone)));
        packet.AddUInt8(MOST_ZONES).AddUInt8(post.Size).AddUInt32(post.Interest);
        packet.AddList(post.Classes, id => packet.AddUInt8(id)).AddList(post.Zones, zone => packet.AddUInt16(zone));
        packet.AddBool(post.TakesAll).AddBool(post.Password is not null);
        if (post.Password is not null) packet.AddString(post.Password);
        packet.AddInt32(SHORTEST_PASSWORD).AddInt32(LONGEST_PASSWORD);
    });

    void PutUp(Session player, InPacket packet)
    {
        const byte DONE = 0, NOT_LEADER = 1, UNSOUND = 2;

        var visit = VisitOf(player);
        var post = new Post(
            Size: packet.GetUInt8(),
            Interest: packet.GetUInt32(),
            Classes: packet.List(packet.GetUInt8(), static packet => packet.GetUInt8()),
            Zones: packet.List(packet.GetUInt8(), static packet => packet.GetUInt16()),
            TakesAll: packet.GetBool(),
            Password: packet.GetBool() ? packet.GetString() : null)
        {
            Applicants = visit.Post?.Applicants ?? [],
            AllApplicants = visit.Post?.AllApplicants ?? [],
            NextAnswerAt = Realm.Now + THINKING,
        };
        var result = CheckPutUp();
        if (result == DONE)
        {
            visit.Post = post;
            // Whoever gathers a party no longer waits for an answer from another one.
            visit.Asked = null;
        }
        player.Send(PacketCode.PARTY_FINDER_RECRUIT_UPDATE, result);
        if (result == DONE && Realm.Playing.Any(other => other != player)) player.Tell(T("Only the people of the town read posts in a practice realm."));
        Refresh(player);

        byte CheckPutUp()
        {
            if (!IsLeader(player)) return NOT_LEADER;
            return post.IsSound() && post.Size > CountOf(player) ? DONE : UNSOUND;
        }
    }

    byte TryTakeDown(Session player)
    {
        const byte DONE = 0, NO_POST = 1, NOT_LEADER = 2;

        if (VisitOf(player).Post is null) return NO_POST;
        if (!IsLeader(player)) return NOT_LEADER;
        TakeDown(player);
        return DONE;
    }

    public void TakeDown(Session player)
    {
        if (_visits.GetValueOrDefault(player) is not { Post: { } post } visit) return;
        foreach (var person in post.Applicants.ToArray()) Unlist(player, post, person);
        visit.Post = null;
    }

    /// <summary>Lets one more of the town's people answer the post.</summary>
    void Recruit(Session player, Post post)
    {
        post.NextAnswerAt = Realm.Now + THINKING;
        if (EndIfFull(player, post) || post.Applicants.Count == MOST_WAITING) return;
        var person = Parties.Free(player).Find(IsWanted);
        if (person is null) return;
        post.AllApplicants.Add(person);
        if (post.TakesAll)
        {
            Parties.Take(player, person);
            return;
        }
        post.Applicants.Add(person);
        player.Send(PacketCode.FINDER_APPLICANT_UPDATE, packet =>
            AddApplicant(packet.AddUInt32(person.Index).AddUInt8(LISTED).AddBool(IsLeader(player)), player, person));
        SendCount(player, post);
        Refresh(player);

        bool IsWanted(Person person)
        {
            if (post.AllApplicants.Contains(person)) return false;
            return post.Classes is [] || post.Classes.Contains(person.ClassData.Id);
        }
    }

    bool EndIfFull(Session player, Post post)
    {
        if (CountOf(player) < post.Size) return false;
        TakeDown(player);
        player.Tell(T("Your party is complete, and its post is taken down."));
        Refresh(player);
        return true;
    }

    static void Unlist(Session player, Post post, Person person)
    {
        post.Applicants.Remove(person);
        player.Send(PacketCode.FINDER_APPLICANT_UPDATE, packet => packet.AddUInt32(person.Index).AddUInt8(UNLISTED));
        SendCount(player, post);
    }

    static void SendCount(Session player, Post post) => player.Send(PacketCode.PARTY_FINDER_APPLICANT_COUNT, packet => packet.AddInt32(post.Applicants.Count));

    static void AddApplicant(OutPacket packet, Session player, Person person) =>
        packet.AddString(person.Name).AddString(Character.ClassNames[person.ClassData.Id]).AddInt32(player.Character.Level).AddClass(person.ClassData);

    void SendApplicants(Session player, InPacket request)
    {
        const byte DONE = 0;

        SkipFinderType(request);
        var (page, pages, shown) = Page.Of(VisitOf(player).Post?.Applicants ?? [], request.GetInt32(), APPLICANTS_A_PAGE);
        player.Send(PacketCode.FINDER_APPLICANT_LIST, packet => packet.AddUInt8(DONE).AddBool(IsLeader(player)).AddInt32(pages).AddInt32(page)
            .AddList(shown, person => AddApplicant(packet.AddUInt32(person.Index), player, person)));
    }

    /// <summary>The game says through which finder the applicants came. The realm has only this one.</summary>
    static void SkipFinderType(InPacket packet) => packet.Skip(sizeof(byte));

    void Respond(Session player, InPacket packet)
    {
        const byte DONE = 0, GONE = 1, NOT_LEADER = 2, FULL = 4;

        SkipFinderType(packet);
        var id = packet.GetUInt32();
        var isAccepted = packet.GetBool();
        var post = VisitOf(player).Post;
        var person = post?.Applicants.Find(person => person.Index == id);
        var result = Decide();
        player.Send(PacketCode.FINDER_APPLICANT_RESPONSE, answer => answer.AddUInt32(id).AddUInt8(result));
        if (post is null || person is null || result is not (DONE or GONE)) return;
        Unlist(player, post, person);
        if (!EndIfFull(player, post)) Refresh(player);

        byte Decide()
        {
            if (!IsLeader(player)) return NOT_LEADER;
            if (person is null) return GONE;
            if (!isAccepted) return DONE;
            if (!Companions.IsFree(person)) return GONE;
            return Parties.Take(player, person) ? DONE : FULL;
        }
    }
}
