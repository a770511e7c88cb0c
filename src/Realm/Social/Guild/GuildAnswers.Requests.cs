using Talveria.Client.Social;

namespace Talveria.Realm;

// Invitations, feuds and alliances: what a player asks of others, and what the town's guilds ask of a player.
partial class GuildAnswers
{
    const byte NOT_NOW = 1, TOO_FAR = 2;
    const int MOST_MEMBERS = 40, MOST_ALLIES = 5;

    /// <summary>A guild of so many is offered an alliance with each new member, until it has one: the game has no way to ask.</summary>
    const int WORTH_AN_ALLIANCE = 3;

    Requests Requests => field ??= Realm.Get<Requests>();

    void HearRequests()
    {
        On(PacketCode.GUILD_JOIN, Invite);
        On(PacketCode.GUILD_HOSTILE_REQUEST, DeclareHostility);
        On(PacketCode.GUILD_ALLIANCE_JOIN, OfferAlliance);
        Command("guild", T("[name]: lets a guild invite you"), (player, words) =>
            Court(player, Guilds.Of(player) is null ? Choose(words, static _ => true) : throw new CommandFault(T("You are in a guild already."))));
        Command("hostile", T("[name]: lets a guild ask yours for a feud"), (player, words) =>
        {
            var own = Guilds.Demand(player);
            var other = Choose(words, other => Guilds.Relation(own, other) == Guilds.NEUTRAL);
            Ask(player, PacketCode.GUILD_HOSTILE_ANSWER, other, () => { if (Guilds.LedBy(player) == own) SetHostile(own, other, true); });
        });
        Command("alliance", T("[name]: lets a guild offer yours an alliance"), (player, words) =>
        {
            var own = Guilds.Demand(player);
            Woo(player, own, Choose(words, other => MayAlly(own, other) && (words.Length > 0 || other.AllianceId == 0)));
        });
    }

    Guild Choose(string[] words, Predicate<Guild> fits) =>
        Guilds.OfTown.Find(guild => fits(guild) && guild.Name.StartsWith(string.Join(' ', words), StringComparison.OrdinalIgnoreCase))
        ?? throw new CommandFault(T("No such guild would ask that."));

    // What a player asks

    void Invite(Session player, InPacket packet)
    {
        const byte HAS_GUILD = 6, NO_RIGHT = 7, AT_WAR = 8, ASKED_ALREADY = 11, FULL = 12;

        var (guild, other) = (Guilds.Of(player), World.Find(packet.GetUInt32()) as Person);
        var result = guild is null || Guilds.MemberOf(player)!.Rank > GuildRankingType.ASSISTANT ? NO_RIGHT
            : other is null ? NOT_NOW : !Requests.Reaches(player, other) ? TOO_FAR : Guilds.Of(other) is not null ? HAS_GUILD
            : IsAtWar(guild) ? AT_WAR : guild.Members.Count >= MOST_MEMBERS ? FULL : Requests.IsAsked(other) ? ASKED_ALREADY : DONE;
        Pass(player, PacketCode.GUILD_JOIN, result, other, PacketCode.GUILD_JOIN_ANSWER, () =>
        {
            if (Guilds.Of(player) != guild || Guilds.Of(other!) is not null) return;
            Guilds.Join(guild!, other!);
            SendCount(guild!);
            SendMembers(guild!);
            Spread(T("{0} has joined {1}.", other!.Name, guild!.Name), guild);
            if (guild.Members.Count < WORTH_AN_ALLIANCE || guild.AllianceId != 0) return;
            if (Guilds.OfTown.FindLast(one => one.AllianceId == 0 && MayAlly(guild, one)) is not { } suitor) return;
            if (Guilds.Online(guild).Find(member => Guilds.LedBy(member) == guild) is { } master) Realm.Later(6, master, () => Woo(master, guild, suitor));
        });
    }

    void DeclareHostility(Session player, InPacket packet)
    {
        const byte NOT_MASTER = 6, NO_MASTER = 7, ASKED_ALREADY = 11, HOSTILE_ALREADY = 13, ALLIED = 14;

        var (own, master) = (Guilds.LedBy(player), World.Find(packet.GetUInt32()) as Person);
        var other = master is null ? null : Guilds.LedBy(master);
        var result = own is null ? NOT_MASTER : other is null || other == own ? NO_MASTER : !Requests.Reaches(player, master!) ? TOO_FAR
            : own.Hostiles.Contains(other.Id) ? HOSTILE_ALREADY : own.IsAlliedWith(other) ? ALLIED : Requests.IsAsked(master!) ? ASKED_ALREADY : DONE;
        Pass(player, PacketCode.GUILD_HOSTILE_REQUEST, result, master, PacketCode.GUILD_HOSTILE_ANSWER, () =>
        {
            if (Guilds.LedBy(player) == own) SetHostile(own!, other!, true);
        });
    }

    /// <summary>Both sides hear of it, and see it in an open window and over each other's heads.</summary>
    void SetHostile(Guild own, Guild other, bool isHostile)
    {
        Guilds.SetHostile(own, other, isHostile);
        foreach (var guild in (Guild[])[own, other])
        {
            Guilds.Refresh(guild);
            Guilds.Tell(guild, PacketCode.GUILD_HOSTILE, packet => WriteHostiles(guild, packet));
        }
        Spread(isHostile ? T("{0} and {1} are enemies now.", own.Name, other.Name) : T("{0} and {1} have made peace.", own.Name, other.Name), own, other);
    }

    void OfferAlliance(Session player, InPacket packet)
    {
        const byte NOT_MASTER = 4, NO_MASTER = 5, HAS_ALLIANCE = 6, HOSTILE = 7, NOT_LEADING = 9, CANNOT = 15;

        var (own, master) = (Guilds.LedBy(player), World.Find(packet.GetUInt32()) as Person);
        var other = master is null ? null : Guilds.LedBy(master);
        var result = own is null ? NOT_MASTER : other is null || other == own ? NO_MASTER : !Requests.Reaches(player, master!) ? TOO_FAR
            : other.AllianceId != 0 ? HAS_ALLIANCE : own.Hostiles.Contains(other.Id) ? HOSTILE
            : own.AllianceId != 0 && own.AllianceId != own.Id ? NOT_LEADING : !MayAlly(own, other) || Requests.IsAsked(master!) ? CANNOT : DONE;
        Pass(player, PacketCode.GUILD_ALLIANCE_JOIN, result, master, PacketCode.GUILD_ALLIANCE_JOIN_ANSWER, () => Unite(player, own!, other!));
    }

    void Spread(Caption news, params Guild[] guilds)
    {
        foreach (var member in guilds.SelectMany(Guilds.Online)) Guilds.Inform(member, news);
    }

    /// <summary>Tells a player the result of its request, and passes a sound one on.</summary>
    void Pass(Session player, ushort code, byte result, Person? to, ushort question, Action accepted)
    {
        player.Send(code, result);
        if (result == DONE)
            Requests.Ask(player, to!, question, packet => packet.AddString(player.Character.Name).AddString(Guilds.Of(player)!.Name), accepted);
    }

    // What a player is asked

    void Ask(Session player, ushort question, Guild by, Action accepted) =>
        Requests.Ask(player, question, packet => packet.AddString(by.Master.Name).AddString(by.Name), accepted);

    void Court(Session player, Guild guild)
    {
        if (Guilds.Of(player) is not null) return;
        Ask(player, PacketCode.GUILD_JOIN_ANSWER, guild, () =>
        {
            if (Guilds.Of(player) is not null || player.Person is not { } person) return;
            Guilds.Join(guild, person);
            player.Tell(T("Welcome to {0}. G shows your guild.", guild.Name));
        });
    }

    void Woo(Session player, Guild own, Guild other)
    {
        // It may have been asked already, for another new member.
        if (Guilds.LedBy(player) == own && MayAlly(own, other) && !Requests.IsAsked(player.Person!)) Ask(player, PacketCode.GUILD_ALLIANCE_JOIN_ANSWER, other, () => Unite(player, own, other));
    }

    /// <summary>The player's guild leads, unless the other one does so already.</summary>
    void Unite(Session player, Guild own, Guild other)
    {
        if (Guilds.LedBy(player) != own || !MayAlly(own, other)) return;
        if (other.AllianceId == 0) Guilds.Ally(own, other);
        else Guilds.Ally(other, own);
    }

    bool MayAlly(Guild one, Guild other) => Guilds.Relation(one, other) == Guilds.NEUTRAL && (TakesIn(one, other) || TakesIn(other, one));

    bool TakesIn(Guild leader, Guild other) =>
        other.AllianceId == 0 && (leader.AllianceId == 0 || leader.AllianceId == leader.Id) && Guilds.Allies(leader).Count < MOST_ALLIES;
}
