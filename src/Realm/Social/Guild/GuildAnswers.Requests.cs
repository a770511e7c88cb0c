using Talveria.Client.Social;

namespace Talveria.Realm;

// Invitations, hostilities and alliances, proposed by players or by the guilds of simulated players.
partial class GuildAnswers
{
    /// <summary>Results that all kinds of proposals share.</summary>
    const byte NOT_NOW = 1, TOO_FAR = 2;
    const int MAX_MEMBERS = 40, MAX_ALLIES = 5;

    /// <summary>Seconds from when a member joins until another guild offers an alliance.</summary>
    const double OFFER_DELAY = 6;

    /// <summary>
    /// From this number of members on, a guild without an alliance gets an offer whenever somebody joins, because the client
    /// has no button to propose one.
    /// </summary>
    const int MEMBERS_FOR_OFFER = 3;

    static readonly Caption s_hasGuild = T("You are in a guild already.");

    Requests Requests => field ??= Realm.Get<Requests>();

    void AnswerProposals()
    {
        On(PacketCode.GUILD_JOIN, Invite);
        On(PacketCode.GUILD_HOSTILE_REQUEST, DeclareHostility);
        On(PacketCode.GUILD_ALLIANCE_JOIN, ProposeAlliance);
        Command("guild", T("[name]: lets a guild invite you"), (player, words) =>
        {
            if (Guilds.Of(player) is not null) throw new CommandFault(s_hasGuild);
            LetInvite(Choose(words, static _ => true), player);
        });
        Command("hostile", T("[name]: lets a guild ask yours for a feud"), (player, words) =>
        {
            var own = Guilds.RequireLedBy(player);
            var other = Choose(words, other => Guilds.Relation(own, other) == Guilds.NEUTRAL);
            Ask(player, PacketCode.GUILD_HOSTILE_ANSWER, other, () => BeginHostility(player, own, other));
        });
        Command("alliance", T("[name]: lets a guild offer yours an alliance"), (player, words) =>
        {
            var own = Guilds.RequireLedBy(player);
            // A guild with allies would add the player's guild to its alliance, so it is only chosen by name.
            var isNamed = words.Length > 0;
            LetOfferAlliance(Choose(words, other => MayAlly(own, other) && (isNamed || other.AllianceId == 0)), player, own);
        });
    }

    Guild Choose(string[] words, Predicate<Guild> fits) =>
        Guilds.SimulatedGuilds.Find(guild => fits(guild) && guild.Name.StartsWith(string.Join(' ', words), StringComparison.OrdinalIgnoreCase))
        ?? throw new CommandFault(T("No such guild would ask that."));

    // Proposals by players

    void Invite(Session player, InPacket packet)
    {
        var guild = Guilds.Of(player);
        var other = World.Find(packet.GetUInt32()) as Person;
        Propose(player, PacketCode.GUILD_JOIN, CheckInvite(player, guild, other), other, PacketCode.GUILD_JOIN_ANSWER, () =>
        {
            if (Guilds.Of(other!) is not null) other!.Player?.Tell(s_hasGuild);
            else Welcome(other!, guild!);
        });
    }

    byte CheckInvite(Session player, Guild? guild, Person? other)
    {
        const byte HAS_GUILD = 6, NO_RIGHT = 7, AT_WAR = 8, ASKED_ALREADY = 11, FULL = 12;

        if (guild is null || Guilds.MemberOf(player)!.Rank > GuildRankingType.ASSISTANT) return NO_RIGHT;
        if (other is null) return NOT_NOW;
        if (!Requests.IsInReach(player, other)) return TOO_FAR;
        if (Guilds.Of(other) is not null) return HAS_GUILD;
        if (IsAtWar(guild)) return AT_WAR;
        if (guild.Members.Count >= MAX_MEMBERS) return FULL;
        return Requests.HasOpenQuestion(other) ? ASKED_ALREADY : DONE;
    }

    void Welcome(Person newcomer, Guild guild)
    {
        Guilds.Join(guild, newcomer);
        SendCount(guild);
        SendMembers(guild);
        TellMembers(T("{0} has joined {1}.", newcomer.Name, guild.Name), guild);

        if (guild.Members.Count < MEMBERS_FOR_OFFER || guild.AllianceId != 0) return;
        // Guilds.txt begins with the strongest guild, so a weak one makes the offer.
        var ally = Guilds.SimulatedGuilds.FindLast(one => one.AllianceId == 0 && MayAlly(guild, one));
        var master = Guilds.Online(guild).Find(member => Guilds.LedBy(member) == guild);
        if (ally is not null && master is not null) Realm.Later(OFFER_DELAY, master, () => LetOfferAlliance(ally, master, guild));
    }

    void DeclareHostility(Session player, InPacket packet)
    {
        var own = Guilds.LedBy(player);
        var master = World.Find(packet.GetUInt32()) as Person;
        var other = master is null ? null : Guilds.LedBy(master);
        Propose(player, PacketCode.GUILD_HOSTILE_REQUEST, CheckDeclareHostility(player, own, master, other), master, PacketCode.GUILD_HOSTILE_ANSWER,
            () => BeginHostility(player, own!, other!));
    }

    byte CheckDeclareHostility(Session player, Guild? own, Person? master, Guild? other)
    {
        const byte NOT_MASTER = 6, NO_MASTER = 7, ASKED_ALREADY = 11, HOSTILE_ALREADY = 13, ALLIED = 14;

        if (own is null) return NOT_MASTER;
        if (other is null || other == own) return NO_MASTER;
        if (!Requests.IsInReach(player, master!)) return TOO_FAR;
        if (own.Hostiles.Contains(other.Id)) return HOSTILE_ALREADY;
        if (own.IsAlliedWith(other)) return ALLIED;
        return Requests.HasOpenQuestion(master!) ? ASKED_ALREADY : DONE;
    }

    void BeginHostility(Session player, Guild own, Guild other)
    {
        if (Guilds.LedBy(player) == own) SetHostile(own, other, true);
    }

    /// <summary>Begins or ends hostility between two guilds, and updates their windows and name plates.</summary>
    void SetHostile(Guild own, Guild other, bool isHostile)
    {
        Guilds.SetHostile(own, other, isHostile);
        foreach (var guild in (Guild[])[own, other])
        {
            Guilds.Refresh(guild);
            Guilds.SendToMembers(guild, PacketCode.GUILD_HOSTILE, packet => WriteHostiles(guild, packet));
        }
        var news = isHostile ? T("{0} and {1} are enemies now.", own.Name, other.Name) : T("{0} and {1} have made peace.", own.Name, other.Name);
        TellMembers(news, own, other);
    }

    void ProposeAlliance(Session player, InPacket packet)
    {
        var own = Guilds.LedBy(player);
        var master = World.Find(packet.GetUInt32()) as Person;
        var other = master is null ? null : Guilds.LedBy(master);
        Propose(player, PacketCode.GUILD_ALLIANCE_JOIN, CheckProposeAlliance(player, own, master, other), master, PacketCode.GUILD_ALLIANCE_JOIN_ANSWER,
            () => Unite(player, own!, other!));
    }

    byte CheckProposeAlliance(Session player, Guild? own, Person? master, Guild? other)
    {
        const byte NOT_MASTER = 4, NO_MASTER = 5, HAS_ALLIANCE = 6, HOSTILE = 7, NOT_LEADING = 9, CANNOT = 15;

        if (own is null) return NOT_MASTER;
        if (other is null || other == own) return NO_MASTER;
        if (!Requests.IsInReach(player, master!)) return TOO_FAR;
        if (other.AllianceId != 0) return HAS_ALLIANCE;
        if (own.Hostiles.Contains(other.Id)) return HOSTILE;
        if (own.AllianceId != 0 && own.AllianceId != own.Id) return NOT_LEADING;
        return MayAlly(own, other) && !Requests.HasOpenQuestion(master!) ? DONE : CANNOT;
    }

    /// <summary>Sends news to all members of some guilds.</summary>
    void TellMembers(Caption news, params Guild[] guilds)
    {
        foreach (var member in guilds.SelectMany(Guilds.Online)) Guilds.SendNews(member, news);
    }

    /// <summary>Sends a player the result of a proposal. If that is <see cref="DONE"/>, the other side is asked.</summary>
    void Propose(Session player, ushort code, byte result, Person? to, ushort question, Action accepted)
    {
        player.Send(code, result);
        if (result != DONE) return;
        var guild = Guilds.Of(player)!;
        var otherGuild = Guilds.Of(to!);
        Requests.Ask(player, to!, question, packet => packet.AddString(player.Character.Name).AddString(guild.Name), () =>
        {
            // Each of them may have left or disbanded the guild since the question. The other one is told.
            if (Guilds.Of(player) != guild) to!.Player?.Tell(Departure(player.Character.Name, guild));
            else if (otherGuild is not null && Guilds.Of(to!) != otherGuild) player.Tell(Departure(to!.Name, otherGuild));
            else accepted();
        });

        static Caption Departure(string name, Guild guild) => T("{0} is no longer in {1}.", name, guild.Name);
    }

    // Proposals by guilds of simulated players

    void Ask(Session player, ushort question, Guild by, Action accepted) =>
        Requests.Ask(player, question, packet => packet.AddString(by.Master.Name).AddString(by.Name), accepted);

    void LetInvite(Guild guild, Session player)
    {
        if (Guilds.Of(player) is not null) return;
        Ask(player, PacketCode.GUILD_JOIN_ANSWER, guild, () =>
        {
            if (player.Person is not { } person) return;
            // The player may have founded a guild before accepting.
            if (Guilds.Of(player) is not null)
            {
                player.Tell(s_hasGuild);
                return;
            }
            Welcome(person, guild);
            player.Tell(T("Welcome to {0}. G shows your guild.", guild.Name));
        });
    }

    void LetOfferAlliance(Guild other, Session player, Guild own)
    {
        if (Guilds.LedBy(player) != own || !MayAlly(own, other)) return;
        // Two new members in a row cause two offers. The second one is dropped if the first is still open.
        if (Requests.HasOpenQuestion(player.Person!)) return;
        Ask(player, PacketCode.GUILD_ALLIANCE_JOIN_ANSWER, other, () => Unite(player, own, other));
    }

    /// <summary>Allies two guilds. The player's guild leads, unless the other one already leads an alliance.</summary>
    void Unite(Session player, Guild own, Guild other)
    {
        if (Guilds.LedBy(player) != own || !MayAlly(own, other)) return;
        if (other.AllianceId == 0) Guilds.FormAlliance(own, other);
        else Guilds.FormAlliance(other, own);
    }

    bool MayAlly(Guild one, Guild other) => Guilds.Relation(one, other) == Guilds.NEUTRAL && (CanAdd(one, other) || CanAdd(other, one));

    bool CanAdd(Guild leader, Guild other)
    {
        var mayLead = leader.AllianceId == 0 || leader.AllianceId == leader.Id;
        return mayLead && other.AllianceId == 0 && Guilds.Allies(leader).Count < MAX_ALLIES;
    }
}
