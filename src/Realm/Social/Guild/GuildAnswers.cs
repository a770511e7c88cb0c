/*
 * Answers guild packets from the clients: it sends guild data and lists, and carries out the
 * changes that members and masters ask for. The constructor ties each packet code to a handler,
 * and the guilds themselves are kept in Guilds. Changing a rank, leaving and ending an alliance
 * follow one path: read the packet, let a Check method choose a result byte, stop if SendRefusal
 * has sent a refusal, then change the guild and send the news. IsAtWar asks GuildWarAnswers, so
 * that nobody leaves or disbands a guild during a war.
 */
using Talveria.Client.Social;

namespace Talveria.Realm;

/// <summary>Shows guilds to their members, and changes them for their masters.</summary>
sealed partial class GuildAnswers : Answers
{
    /// <summary>
    /// The only result that the checks share. Other numbers depend on the request: 2 is NOT_MASTER
    /// for a rank, but NO_MEMBER for leaving.
    /// </summary>
    const byte DONE = 0;
    const int LONGEST_ANNOUNCEMENT = 120;

    public GuildAnswers(PracticeRealm realm) : base(realm)
    {
        OnMember(PacketCode.GUILD_DATA, WriteData);
        OnMember(PacketCode.GUILD_MEMBERS, WriteMembers);
        On(PacketCode.GUILD_ALLIANCE, (player, packet) =>
        {
            // A player without a guild still gets the packet, with nothing in it.
            player.Send(packet.Code, answer => { if (Guilds.Of(player) is { } guild) Write(answer, Guilds.Allies(guild)); });
            if (Guilds.LedBy(player) is { AllianceId: 0 })
                player.Tell(T("In a practice realm only guilds of the town offer an alliance: with each new member, from the third on."));
        });
        OnMember(PacketCode.GUILD_HOSTILE, WriteHostiles);
        On(PacketCode.GUILD_ANNOUNCEMENT, Announce);
        On(PacketCode.GUILD_POSITION, SetRank);
        On(PacketCode.GUILD_LEAVE, Leave);
        On(PacketCode.GUILD_REMOVE, (player, _) => Disband(player));
        On(PacketCode.GUILD_ALLIANCE_REMOVE, EndAlliance);
        On(PacketCode.GUILD_HOSTILE_REMOVE, MakePeace);
        OnFirstEntered(ShowPresence);
        OnLeft(ShowPresence);
        // Sending the list again is enough after a change of name, because writing a row reads the
        // current name from the account.
        OnDeed((player, deed) => { if (deed.Kind == Deed.NAME && Guilds.Of(player) is { } guild) SendMembers(guild); });
        AnswerClerk();
        AnswerProposals();
        Command("found", T("makes you the master of a guild with members, an ally and an enemy"), (player, _) => AddSampleRelations(Guilds.GetOrCreate(player)));

        // Wraps a writer so that it runs only if the player has a guild. Otherwise the answer goes
        // out with an empty body.
        void OnMember(ushort code, Action<Guild, OutPacket> write) =>
            On(code, (player, _) => player.Send(code, packet => { if (Guilds.Of(player) is { } guild) write(guild, packet); }));
    }

    Guilds Guilds => field ??= Realm.Get<Guilds>();

    bool IsAtWar(Guild guild) => Realm.Get<GuildWarAnswers>().IsAtWar(guild);

    void AddSampleRelations(Guild guild)
    {
        // Only guilds that are free to join an alliance are candidates, both for the enemy and for
        // the ally.
        var strangers = Guilds.SimulatedGuilds.FindAll(other => other.AllianceId == 0 && other != guild);
        // The enemy is the first stranger and the ally the last. The second pattern needs at least
        // two strangers, so one guild cannot be picked for both: of A, B and C, A becomes the
        // enemy and C the ally, while A alone becomes only the enemy.
        if (guild.Hostiles.Count == 0 && strangers is [var enemy, ..]) Guilds.SetHostile(guild, enemy, true);
        if (guild.AllianceId == 0 && strangers is [_, .., var ally]) Guilds.FormAlliance(guild, ally);
    }

    // Showing

    /// <summary>Updates the number of members in all open guild windows.</summary>
    void SendCount(Guild guild) => Guilds.SendToMembers(guild, PacketCode.GUILD_DATA, packet => WriteData(guild, packet));

    /// <summary>Updates the list of members in all open guild windows.</summary>
    void SendMembers(Guild guild) => Guilds.SendToMembers(guild, PacketCode.GUILD_MEMBERS, packet => WriteMembers(guild, packet));

    /// <summary>
    /// Finds the guild at once, but its online members only after the delay, so a player who has
    /// left by then is not sent the list.
    /// </summary>
    void ShowPresence(Session player)
    {
        // OnLeft runs before the player is removed from the world, so the list is sent later.
        if (Guilds.Of(player) is { } guild) Realm.Later(0.5, () => SendMembers(guild));
    }

    static void WriteData(Guild guild, OutPacket packet)
    {
        // Guilds led by simulated players keep the source text of their announcement, which is
        // translated here. The words of a real master are sent as they were typed.
        var announcement = guild.Master.IsCharacter ? (Caption)guild.Announcement : T(guild.Announcement);
        packet.AddInt32(guild.Score).AddInt32(guild.Members.Count).AddString(announcement).AddUInt32(guild.AllianceId).AddString(guild.AllianceName);
    }

    /// <summary>
    /// Hostiles holds only ids, so the guilds are looked up among all guilds and come in that
    /// order.
    /// </summary>
    void WriteHostiles(Guild guild, OutPacket packet) => Write(packet, Guilds.All.Where(other => guild.Hostiles.Contains(other.Id)));

    /// <summary>
    /// The sort is stable: members of equal rank stay in the order in which they joined.
    /// </summary>
    void WriteMembers(Guild guild, OutPacket packet) =>
        packet.AddList(guild.Members.OrderBy(static member => member.Rank), member => Write(packet, member));

    /// <summary>Writes a row of the list. Simulated players who are on no map get an offline time computed from their id.</summary>
    void Write(OutPacket packet, Member member)
    {
        const ushort OFFLINE = ushort.MaxValue, CHANNEL = 1;

        // A real player's character is found in the accounts even when offline. A simulated one
        // can only be found as a person on a map.
        var character = Realm.Accounts.FindCharacter(member.Id);
        var person = World.Beings.OfType<Person>().FirstOrDefault(member.Is);
        // The name and the class may have changed since the list was last read.
        member.Name = character?.Name ?? member.Name;
        // Prefers the saved character, then the person on the map, then the class last known.
        member.ClassData = character?.ClassData ?? person?.ClassData ?? member.ClassData;
        var isOnline = person is not null || character?.Player is not null;
        // Seconds since the member was last seen. For simulated members, a remainder of 0 gives 2
        // hours, 3 gives 2 * 4^2.5 = 64 hours, and 6 gives about 259 hours.
        var away = member.IsCharacter ? (DateTimeOffset.UtcNow - member.SeenAt).TotalSeconds : 2 * HOUR * Math.Pow(1 + member.Id % 7, 2.5);
        // SeenAt is set when a player leaves, so zero ticks mean that this has not happened yet.
        // Counted from the year 1, the seconds would not fit into an Int32, so 0 is sent instead.
        var wasNeverSeen = member is { IsCharacter: true, SeenAt.Ticks: 0 };
        packet.AddUInt32(member.Id).AddString(member.Name).AddClass(member.ClassData).AddUInt8(member.Rank)
            .AddUInt16(isOnline ? CHANNEL : OFFLINE).AddInt32(isOnline || wasNeverSeen ? 0 : (int)away);
    }

    /// <summary>
    /// Allies and hostile guilds share this row. The rows follow each other with no count in front.
    /// </summary>
    static void Write(OutPacket packet, IEnumerable<Guild> guilds)
    {
        foreach (var guild in guilds) packet.AddUInt32(guild.Id).AddString(guild.Name).AddInt32(guild.Members.Count).AddArray(guild.Emblem);
    }

    // Changes by the master

    void Announce(Session player, InPacket packet)
    {
        const float SECONDS = 8;

        // A player who leads no guild gets no answer.
        if (Guilds.LedBy(player) is not { } guild) return;
        // Trims first, so that outer spaces don't use up the limit. An empty text clears the
        // announcement.
        guild.Announcement = TextBlock.Truncate(packet.GetString().Trim(), LONGEST_ANNOUNCEMENT);
        Guilds.SendToMembers(guild, PacketCode.GUILD_ANNOUNCEMENT, answer => answer.AddString(guild.Announcement));
        Guilds.SendToMembers(guild, PacketCode.GUILD_ANNOUNCEMENT_DISPLAY, banner => banner.AddString(guild.Announcement).AddFloat(SECONDS));
    }

    /// <summary>
    /// The guild must be checked first: without one the member is null too, and a player who is no
    /// master would be told NOBODY.
    /// </summary>
    static byte CheckSetRank(Guild? guild, Member? member, byte rank)
    {
        const byte NOBODY = 1, NOT_MASTER = 2, ENOUGH_ASSISTANTS = 3;
        const int MAX_PER_RANK = 3;

        if (guild is null) return NOT_MASTER;
        if (member is null || rank is < GuildRankingType.ASSISTANT or > GuildRankingType.NORMAL) return NOBODY;
        // Normal members are not limited. With three assistants, a fourth is refused with 3 + 0 =
        // 3; for the rank numbered one higher, the result is 4.
        var isFull = rank != GuildRankingType.NORMAL && guild.Members.Count(other => other.Rank == rank) >= MAX_PER_RANK;
        // Each rank has its own result, in the order of the ranks.
        return isFull ? (byte)(ENOUGH_ASSISTANTS + rank - GuildRankingType.ASSISTANT) : DONE;
    }

    void SetRank(Session player, InPacket packet)
    {
        var id = packet.GetUInt32();
        var rank = packet.GetUInt8();
        var guild = Guilds.LedBy(player);
        // Skips the master, whose rank cannot change.
        var member = guild?.Members.Skip(1).FirstOrDefault(member => member.Id == id);
        // Past this line guild and member are not null, because the check refuses both cases.
        if (SendRefusal(player, PacketCode.GUILD_POSITION, CheckSetRank(guild, member, rank))) return;
        member!.Rank = rank;
        // The name plates show the rank, so it has to be set before this.
        Guilds.Refresh(guild!);
        Guilds.SendToMembers(guild!, PacketCode.GUILD_POSITION, answer => answer.AddUInt8(DONE).AddUInt32(id).AddUInt8(rank));
        // Finds nobody if the member is simulated or offline; then only the guild gets the news.
        var ranked = Guilds.Online(guild!).Find(other => other.Character.Id == id);
        ranked?.Tell(T("{0} has given you another rank in the guild. G shows it.", player.Character.Name));
    }

    /// <summary>
    /// Leaving and expelling are the same request: members may name themselves, and only the master
    /// may name others. The master is refused in either case, and has to disband the guild instead.
    /// </summary>
    byte CheckLeave(Session player, Guild? guild, Member? member)
    {
        const byte NO_GUILD = 1, NO_MEMBER = 2, NOT_MASTER = 3, IS_MASTER = 4, AT_WAR = 5;

        if (guild is null) return NO_GUILD;
        if (member is null) return NO_MEMBER;
        if (member == guild.Master) return IS_MASTER;
        if (member.Id != player.Character.Id && Guilds.LedBy(player) is null) return NOT_MASTER;
        return IsAtWar(guild) ? AT_WAR : DONE;
    }

    void Leave(Session player, InPacket packet)
    {
        const byte EXPELLED = 255;

        var id = packet.GetUInt32();
        var guild = Guilds.Of(player);
        var member = guild?.Members.Find(member => member.Id == id);
        if (SendRefusal(player, PacketCode.GUILD_LEAVE, CheckLeave(player, guild, member))) return;
        // Has to be read before the removal, because Online goes by membership and would miss the
        // one who leaves.
        var online = Guilds.Online(guild!);
        Guilds.Remove(guild!, member!);
        // An expelled player gets only the code EXPELLED. Everyone else, including a player who
        // leaves by choice, gets DONE and the id.
        foreach (var other in online)
            if (other != player && other.Character.Id == id) other.Send(PacketCode.GUILD_LEAVE, EXPELLED);
            else other.Send(PacketCode.GUILD_LEAVE, answer => answer.AddUInt8(DONE).AddUInt32(id));
        var expelled = id == player.Character.Id ? null : online.Find(other => other.Character.Id == id);
        expelled?.Tell(T("{0} has expelled you from {1}.", player.Character.Name, guild!.Name));
        // Comes after the removal, so that the new number of members is sent.
        SendCount(guild!);
        TellMembers(T("{0} has left {1}.", member!.Name, guild!.Name), guild);
    }

    byte CheckDisband(Session player)
    {
        const byte NO_GUILD = 1, NOT_MASTER = 2, AT_WAR = 3;

        if (Guilds.Of(player) is null) return NO_GUILD;
        if (Guilds.LedBy(player) is not { } guild) return NOT_MASTER;
        return IsAtWar(guild) ? AT_WAR : DONE;
    }

    void Disband(Session player)
    {
        var result = CheckDisband(player);
        // The result is the whole answer, for success as well, so SendRefusal is not used here.
        player.Send(PacketCode.GUILD_REMOVE, result);
        // LedBy cannot be null here, since the check gives DONE only to a master.
        if (result == DONE) Guilds.Disband(Guilds.LedBy(player)!);
    }

    static byte CheckEndAlliance(Guild? own, Guild? other)
    {
        const byte NO_ALLIANCE = 1, LOCKED = 2;

        if (own is null || other is null || !own.IsAlliedWith(other)) return NO_ALLIANCE;
        // Any master may take out the own guild, but only the leader of the alliance may take out
        // others. If guild 5 leads 8 and 9, the master of 8 can remove 8 but not 9.
        return other == own || own.AllianceId == own.Id ? DONE : LOCKED;
    }

    void EndAlliance(Session player, InPacket packet)
    {
        var own = Guilds.LedBy(player);
        var other = Guilds.Find(packet.GetUInt32());
        if (SendRefusal(player, PacketCode.GUILD_ALLIANCE_REMOVE, CheckEndAlliance(own, other))) return;
        // Has to run before the next step, which reads the new AllianceId. If a leader removes one
        // of two guilds, the alliance ends and the own id is sent; with three guilds, it is the id
        // of the removed one.
        Guilds.LeaveAlliance(other!);
        // If the alliance has ended, the client gets the id of the player's own guild, and clears its list.
        var gone = own!.AllianceId == 0 ? own : other!;
        player.Send(PacketCode.GUILD_ALLIANCE_REMOVE, answer => answer.AddUInt8(DONE).AddUInt32(gone.Id));
    }

    void MakePeace(Session player, InPacket packet)
    {
        if (Guilds.LedBy(player) is not { } own || Guilds.Find(packet.GetUInt32()) is not { } other) return;
        if (own.Hostiles.Contains(other.Id)) SetHostile(own, other, false);
        // Confirms the peace even if the guilds were not hostile.
        player.Send(PacketCode.GUILD_HOSTILE_REMOVE, answer => answer.AddUInt8(DONE).AddUInt32(other.Id));
    }

    /// <summary>Sends the reason if a request is refused. Returns false if it is not.</summary>
    static bool SendRefusal(Session player, ushort code, byte result)
    {
        // Sends nothing on success, because the callers' own answers then carry more than the
        // result.
        if (result != DONE) player.Send(code, result);
        return result != DONE;
    }
}
