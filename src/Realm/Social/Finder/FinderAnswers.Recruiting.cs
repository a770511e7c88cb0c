/*
 * Lets a party leader, or a player without a party, put up a post for new members and deal with
 * the simulated players who apply to it. The post is kept in the player's visit and holds both
 * those still waiting and everyone who ever applied. SavePost replaces it but hands both
 * collections on, Recruit adds one applicant or, with TakesAll, one member per call, and Respond
 * settles a waiting applicant. Applicants leave the list through RemoveApplicant, which keeps the
 * client's list and count in step. Once the party reaches the post's size, EndIfFull removes the
 * post, and callers must stop using it.
 */
namespace Talveria.Realm;

// The player's own post and its applicants.
partial class FinderAnswers
{
    const int SHORTEST_PASSWORD = 4, LONGEST_PASSWORD = 12;
    const int APPLICANTS_PER_PAGE = 8;

    /// <summary>The maximum number of unanswered applicants.</summary>
    const int MAX_WAITING = 3;

    /// <summary>The maximum number of maps in a post.</summary>
    const int MAX_ZONES = 2;

    /// <summary>What has changed for an applicant.</summary>
    const byte ADDED = 0, REMOVED = 1;

    /// <summary>The maps that a post can name.</summary>
    static readonly ushort[] s_zones = [World.TOWN, World.HUNTING_GROUND, World.SNOW];

    /// <param name="Password">Null if anybody may apply.</param>
    sealed record Post(byte Size, uint Interest, List<byte> Classes, List<ushort> Zones, bool TakesAll, string? Password)
    {
        public List<Person> Applicants { get; init; } = [];

        /// <summary>Everyone who has ever applied, also those who were rejected. Nobody applies twice.</summary>
        public HashSet<Person> AllApplicants { get; init; } = [];

        /// <summary>When the next simulated player may apply.</summary>
        public double NextApplicantAt { get; set; }

        /// <summary>
        /// Builds a new post on each access, so players never share its mutable collections.
        /// </summary>
        public static Post Default => new(Party.MAX_MEMBERS, s_interests[0].Id, Classes: [], Zones: [], TakesAll: false, Password: null);

        /// <summary>
        /// Checks only what the post itself can tell; CheckPost adds leadership and the current
        /// party size. Empty lists of classes and zones pass.
        /// </summary>
        public bool IsValid()
        {
            if (Size is < 2 or > Party.MAX_MEMBERS) return false;
            if (!s_interests.Any(interest => interest.Id == Interest)) return false;
            if (!Classes.TrueForAll(static id => id < Character.ClassNames.Length)) return false;
            if (Zones.Count > MAX_ZONES || !Zones.TrueForAll(s_zones.Contains)) return false;
            // Both bounds are inclusive: 4 and 12 characters pass, 3 and 13 fail.
            return Password is null or { Length: >= SHORTEST_PASSWORD and <= LONGEST_PASSWORD };
        }
    }

    void AnswerRecruiting()
    {
        On(PacketCode.PARTY_FINDER_RECRUIT_DATA, (player, _) => SendEditor(player));
        On(PacketCode.PARTY_FINDER_RECRUIT_UPDATE, SavePost);
        On(PacketCode.PARTY_FINDER_RECRUIT_REMOVE, (player, _) =>
        {
            // The argument is evaluated first, so the client hears of each removed applicant
            // before it gets this result.
            player.Send(PacketCode.PARTY_FINDER_RECRUIT_REMOVE, TryRemovePost(player));
            Refresh(player);
        });
        On(PacketCode.FINDER_APPLICANT_LIST, SendApplicants);
        On(PacketCode.FINDER_APPLICANT_RESPONSE, Respond);
        Command("applicants", T("puts up a post for you, which some answer at once"), (player, _) =>
        {
            if (!IsLeader(player)) throw new CommandFault(T("You do not lead your party."));
            var post = VisitOf(player).Post ??= Post.Default;
            // Recruit removes the post once the party is complete.
            for (var i = 0; i < MAX_WAITING && VisitOf(player).Post == post; i++) Recruit(player, post);
        });
    }

    /// <summary>
    /// A player without a party counts as a leader, since null does not match the pattern, and
    /// CountOf then gives 1.
    /// </summary>
    bool IsLeader(Session player) => Parties.Of(player) is not { IsLedByPlayer: false };
    int CountOf(Session player) => Parties.Of(player)?.Members.Count ?? 1;

    void SendEditor(Session player) => player.Send(PacketCode.PARTY_FINDER_RECRUIT_DATA, packet =>
    {
        var isFull = CountOf(player) == Party.MAX_MEMBERS;
        if (isFull) player.ShowBox(T("Your party is full."));
        var isRefused = isFull || !IsLeader(player);
        packet.AddBool(isRefused);
        // A refused editor consists of the flag alone; the fields below follow only when it is
        // false.
        if (isRefused) return;
        var post = VisitOf(player).Post ?? Post.Default;
        // Offers only sizes that CheckPost accepts: a party of 3 gets 4 and upwards.
        packet.AddList(Enumerable.Range(2, Party.MAX_MEMBERS - 1).Where(size => size > CountOf(player)), size => packet.AddUInt8((byte)size));
        packet.AddList(s_interests, interest => packet.AddUInt32(interest.Id).AddString(interest.Name));
        packet.AddList(Character.ClassNames.Index(), one => packet.AddUInt8((byte)one.Index).AddString(one.Item));
        packet.AddList(s_zones, zone => packet.AddUInt16(zone).AddString(World.NameOf(zone)));
        packet.AddUInt8(MAX_ZONES).AddUInt8(post.Size).AddUInt32(post.Interest);
        packet.AddList(post.Classes, id => packet.AddUInt8(id)).AddList(post.Zones, zone => packet.AddUInt16(zone));
        packet.AddBool(post.TakesAll).AddBool(post.Password is not null);
        if (post.Password is not null) packet.AddString(post.Password);
        packet.AddInt32(SHORTEST_PASSWORD).AddInt32(LONGEST_PASSWORD);
    });

    void SavePost(Session player, InPacket packet)
    {
        const byte DONE = 0, NOT_LEADER = 1, INVALID = 2;

        var visit = VisitOf(player);
        // The arguments are evaluated as written, and each reads the next field of the packet, so
        // their order is the packet's layout.
        var post = new Post(
            Size: packet.GetUInt8(),
            Interest: packet.GetUInt32(),
            Classes: packet.List(packet.GetUInt8(), static packet => packet.GetUInt8()),
            Zones: packet.List(packet.GetUInt8(), static packet => packet.GetUInt16()),
            TakesAll: packet.GetBool(),
            Password: packet.GetBool() ? packet.GetString() : null)
        {
            // The same collections pass to the new post, so an edit neither drops waiting
            // applicants nor lets rejected ones apply again. If the check below fails, the old
            // post stays in place with them.
            Applicants = visit.Post?.Applicants ?? [],
            AllApplicants = visit.Post?.AllApplicants ?? [],
            NextApplicantAt = Realm.Now + ANSWER_DELAY,
        };
        var result = CheckPost();
        if (result == DONE)
        {
            visit.Post = post;
            // Joining another party would remove the new post.
            visit.AppliedTo = null;
        }
        player.Send(PacketCode.PARTY_FINDER_RECRUIT_UPDATE, result);
        if (result == DONE && Realm.Playing.Any(other => other != player)) player.Tell(T("Only the people of the town read posts in a practice realm."));
        Refresh(player);

        byte CheckPost()
        {
            if (!IsLeader(player)) return NOT_LEADER;
            // The size must exceed the present party: with 3 members, a size of 3 is INVALID, as
            // EndIfFull would take such a post down at once.
            return post.IsValid() && post.Size > CountOf(player) ? DONE : INVALID;
        }
    }

    byte TryRemovePost(Session player)
    {
        const byte DONE = 0, NO_POST = 1, NOT_LEADER = 2;

        if (VisitOf(player).Post is null) return NO_POST;
        if (!IsLeader(player)) return NOT_LEADER;
        RemovePost(player);
        return DONE;
    }

    /// <summary>
    /// Does not check leadership, unlike TryRemovePost, and does nothing for a player without a
    /// visit or a post.
    /// </summary>
    public void RemovePost(Session player)
    {
        if (_visits.GetValueOrDefault(player) is not { Post: { } post } visit) return;
        // Iterates over a copy, because RemoveApplicant changes the list, which would break the
        // enumeration.
        foreach (var person in post.Applicants.ToArray()) RemoveApplicant(player, post, person);
        visit.Post = null;
    }

    /// <summary>Lets one more simulated player apply to the post.</summary>
    void Recruit(Session player, Post post)
    {
        // Set before any return, so an attempt that finds nobody also waits for the full delay.
        post.NextApplicantAt = Realm.Now + ANSWER_DELAY;
        // The limit of waiting applicants applies only without TakesAll. The size is checked
        // before anyone is added, so a full party gains nobody.
        if (EndIfFull(player, post) || !post.TakesAll && post.Applicants.Count == MAX_WAITING) return;
        // Those who are waiting already come first.
        var person = Parties.FindCandidates(player).Where(IsWanted).MaxBy(post.Applicants.Contains);
        if (person is null) return;
        post.AllApplicants.Add(person);
        if (post.TakesAll)
        {
            if (post.Applicants.Contains(person)) RemoveApplicant(player, post, person);
            Parties.AddMember(player, person);
            return;
        }
        post.Applicants.Add(person);
        player.Send(PacketCode.FINDER_APPLICANT_UPDATE, packet =>
            AddApplicant(packet.AddUInt32(person.Index).AddUInt8(ADDED).AddBool(IsLeader(player)), player, person));
        SendCount(player, post);
        Refresh(player);

        bool IsWanted(Person person)
        {
            // The player may have ticked automatic acceptance only after people had applied.
            var canBeAccepted = post.TakesAll && post.Applicants.Contains(person);
            if (post.AllApplicants.Contains(person) && !canBeAccepted) return false;
            // An empty list of classes admits every class.
            return post.Classes is [] || post.Classes.Contains(person.ClassData.Id);
        }
    }

    /// <summary>
    /// Returns true if the post was removed. The client has then been refreshed already, so Respond
    /// skips its own Refresh.
    /// </summary>
    bool EndIfFull(Session player, Post post)
    {
        if (CountOf(player) < post.Size) return false;
        RemovePost(player);
        player.Tell(T("Your party is complete, and its post is taken down."));
        Refresh(player);
        return true;
    }

    /// <summary>
    /// Leaves AllApplicants alone, which is what keeps a rejected person from applying again.
    /// </summary>
    static void RemoveApplicant(Session player, Post post, Person person)
    {
        post.Applicants.Remove(person);
        player.Send(PacketCode.FINDER_APPLICANT_UPDATE, packet => packet.AddUInt32(person.Index).AddUInt8(REMOVED));
        SendCount(player, post);
    }

    static void SendCount(Session player, Post post) => player.Send(PacketCode.PARTY_FINDER_APPLICANT_COUNT, packet => packet.AddInt32(post.Applicants.Count));

    // Applicants are simulated players, who have the level of the player in a party.
    static void AddApplicant(OutPacket packet, Session player, Person person) =>
        packet.AddString(person.Name).AddString(Character.ClassNames[person.ClassData.Id]).AddInt32(player.Character.Level).AddClass(person.ClassData);

    void SendApplicants(Session player, InPacket request)
    {
        const byte DONE = 0;

        SkipFinderType(request);
        // Without a post, the reply is built from an empty list. The request's page number can be
        // read only after the finder type is skipped.
        var (page, pages, shown) = Page.Of(VisitOf(player).Post?.Applicants ?? [], request.GetInt32(), APPLICANTS_PER_PAGE);
        player.Send(PacketCode.FINDER_APPLICANT_LIST, packet => packet.AddUInt8(DONE).AddBool(IsLeader(player)).AddInt32(pages).AddInt32(page)
            .AddList(shown, person => AddApplicant(packet.AddUInt32(person.Index), player, person)));
    }

    /// <summary>The client sends the type of finder, but there is only one.</summary>
    static void SkipFinderType(InPacket packet) => packet.Skip(sizeof(byte));

    void Respond(Session player, InPacket packet)
    {
        const byte DONE = 0, GONE = 1, NOT_LEADER = 2, FULL = 4;

        SkipFinderType(packet);
        var id = packet.GetUInt32();
        var isAccepted = packet.GetBool();
        var post = VisitOf(player).Post;
        var person = post?.Applicants.Find(person => person.Index == id);
        // Decide also adds an accepted person to the party, so it must run only once per response.
        var result = Decide();
        player.Send(PacketCode.FINDER_APPLICANT_RESPONSE, answer => answer.AddUInt32(id).AddUInt8(result));
        // After NOT_LEADER or FULL the applicant keeps waiting. GONE also removes someone who is
        // still listed but no longer free.
        if (post is null || person is null || result is not (DONE or GONE)) return;
        RemoveApplicant(player, post, person);
        // Comes after the removal, so that RemovePost does not report the same applicant as
        // removed a second time.
        if (!EndIfFull(player, post)) Refresh(player);

        byte Decide()
        {
            if (!IsLeader(player)) return NOT_LEADER;
            if (person is null) return GONE;
            // A rejection is settled before the check for being free, so it succeeds even for
            // someone who is busy elsewhere.
            if (!isAccepted) return DONE;
            if (!Companions.IsFree(person)) return GONE;
            return Parties.AddMember(player, person) ? DONE : FULL;
        }
    }
}
