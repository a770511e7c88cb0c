using Talveria.Client.Social;

namespace Talveria.Realm;

/// <summary>Manages all guilds.</summary>
sealed class Guilds : Answers
{
    /// <summary>The relations between guilds.</summary>
    public const byte NEUTRAL = 0, ALLIED = 1, HOSTILE = 2;

    /// <summary>The first value of GUILD_INFO.</summary>
    const bool EXISTS = false, IS_GONE = true;

    sealed record Charter(Caption Name, int Score, Caption Alliance, string[] Members, string Emblem, Caption Announcement);

    public sealed class Book
    {
        public List<Guild> Guilds { get; init; } = [];
        public uint LastGuild { get; set; }
        public uint LastMember { get; set; } = Member.FIRST_SIMULATED;
    }

    static readonly List<Charter> s_charters = Catalogue.Read<Charter>("Guilds");
    static readonly Caption[] s_alliances = [T("Salt Pact"), T("Lamp League"), T("Tide Union"), T("Anchor Bond")];

    public Guilds(PracticeRealm realm) : base(realm)
    {
        OnFirstEntered(_ => RemoveDeletedCharacters(), HookOrder.World);
        // The first entry also sends "no guild", because the client keeps its guild during a reconnect.
        OnEntered(player => { if (player.Entries == 1 || Of(player) is not null) Show(player, player.Person!); });
        OnSeen((player, being) => { if (being is Person person && Of(person) is not null) Show(player, person); });
        OnLeft(player => MemberOf(player)?.SeenAt = DateTimeOffset.UtcNow);
        On(PacketCode.GUILD_INFO, (player, packet) =>
        {
            if (Find(packet.GetUInt32()) is { } guild)
                player.Send(PacketCode.GUILD_INFO, info => info.AddBool(EXISTS).AddUInt32(guild.Id).AddString(guild.Name).AddArray(guild.Emblem));
        });
    }

    Book Kept
    {
        get
        {
            var book = Realm.GetSaved<Book>();
            if (book.LastGuild == 0) s_charters.ForEach(charter => AddGuild(book, charter));
            return book;
        }
    }

    // Finding guilds and members

    public IReadOnlyList<Guild> All => Kept.Guilds;

    /// <summary>The guilds that simulated players lead.</summary>
    public List<Guild> SimulatedGuilds => [.. All.Where(static guild => !guild.Master.IsCharacter)];

    public Guild? Find(uint id) => All.FirstOrDefault(guild => guild.Id == id);
    public Guild? Find(string name) => All.FirstOrDefault(guild => string.Equals(guild.Name, name, StringComparison.OrdinalIgnoreCase));
    public Guild? Of(Session player) => All.FirstOrDefault(guild => guild.Members.Exists(member => member.Id == player.Character.Id));
    public Guild? Of(Person person) => All.FirstOrDefault(guild => guild.Members.Exists(member => member.Is(person)));
    public Member? MemberOf(Session player) => Of(player)?.Members.Find(member => member.Id == player.Character.Id);

    /// <summary>The guild that a player leads.</summary>
    public Guild? LedBy(Session player) => Of(player) is { } guild && guild.Master.Id == player.Character.Id ? guild : null;
    public Guild? LedBy(Person person) => Of(person) is { } guild && guild.Master.Is(person) ? guild : null;

    /// <summary>The guild that a player leads. If there is none, cancels the chat command.</summary>
    public Guild RequireLedBy(Session player) => LedBy(player) ?? throw new CommandFault(T("You lead no guild; #found gives you one."));

    /// <summary>The guilds in a guild's alliance, including itself. The leader is the first. Empty without an alliance.</summary>
    public List<Guild> Allies(Guild guild) => [.. All.Where(guild.IsAlliedWith).OrderBy(static ally => ally.Id != ally.AllianceId)];
    public List<Session> Online(Guild guild) => [.. Realm.Playing.Where(player => Of(player) == guild)];

    /// <summary>The members who are on any map.</summary>
    public List<Person> MembersInWorld(Guild guild) => [.. World.Beings.OfType<Person>().Where(person => guild.Members.Exists(member => member.Is(person)))];

    /// <summary>The simulated players who would fight for a guild: first its members, then all without a guild.</summary>
    public IEnumerable<Member> FightersFor(Guild guild) => guild.Members.Where(static member => !member.IsCharacter).Concat(
        World.SimulatedPlayers.Where(person => Of(person) is null)
            .Select(static person => new Member
            {
                // These ids are higher than those of all members.
                Id = uint.MaxValue - person.Index, Name = person.Name, ClassData = person.ClassData, Rank = GuildRankingType.NONE,
            }));

    /// <summary>Shows news at the top of the screen, and in the guild channel, where members can read them later.</summary>
    public static void SendNews(Session member, Caption news)
    {
        member.Tell(news, ChatType.System);
        member.Tell(news, ChatType.Guild);
    }

    public static byte Relation(Guild? own, Guild other)
    {
        if (own is null) return NEUTRAL;
        if (own == other || own.IsAlliedWith(other)) return ALLIED;
        return own.Hostiles.Contains(other.Id) ? HOSTILE : NEUTRAL;
    }

    // Changes

    public Guild Create(Person master, string name, byte[] emblem)
    {
        var guild = new Guild { Id = ++Kept.LastGuild, Name = name, Emblem = emblem };
        Kept.Guilds.Add(guild);
        Join(guild, master, GuildRankingType.MASTER);
        return guild;
    }

    /// <summary>The guild of a player. If there is none, creates one with simulated members, for commands that need a guild.</summary>
    public Guild GetOrCreate(Session player)
    {
        if (Of(player) is { } own) return own;
        var master = player.Person ?? throw new CommandFault(T("Wait until you stand in the world."));
        string firstName = T("Saltborn");
        var name = Enumerable.Range(1, All.Count + 1).Select(n => n == 1 ? firstName : $"{firstName}{n}").First(name => Find(name) is null);
        var guild = Create(master, name, Guild.ParseEmblem("CCCCCCCC CCC333CC CC3AAA3C C3AACCCC 3AAACCCC AAAAACCA BAABAAAB BBBBBBBB"));
        guild.Score = 3200;
        guild.Announcement = T("We gather at the anchor when the lamps are lit. Bring potions, and a friend.");
        string[] crew = ["Maedra", "Ilvane", "Brenna", "Sefton", "Arlen", "Perrow", "Senna", "Thorne"];
        foreach (var person in crew)
            if (!HasGuild(person)) guild.Members.Add(NewSimulatedMember(Kept, person, guild.Members.Count));
        Refresh(guild);
        player.Tell(T("This is for guilds, so you lead one from now on: \"{0}\".", name));
        return guild;

        bool HasGuild(string person) => All.Any(other => other.Members.Exists(member => member.Name == person));
    }

    public void Join(Guild guild, Person person, byte rank = GuildRankingType.NORMAL)
    {
        var id = person.Player?.Character.Id ?? ++Kept.LastMember;
        guild.Members.Add(new() { Id = id, Name = person.Name, ClassData = person.ClassData, Rank = rank });
        Refresh(person);
    }

    public void Remove(Guild guild, Member member)
    {
        guild.Members.Remove(member);
        foreach (var person in World.Beings.OfType<Person>().Where(member.Is)) Refresh(person);
    }

    public void Disband(Guild guild)
    {
        foreach (var member in Online(guild)) SendNews(member, T("{0} has been disbanded.", guild.Name));
        LeaveAlliance(guild);
        var present = MembersInWorld(guild);
        Kept.Guilds.Remove(guild);
        foreach (var other in All) other.Hostiles.Remove(guild.Id);
        present.ForEach(Refresh);
        foreach (var player in Realm.Playing) player.Send(PacketCode.GUILD_INFO, packet => packet.AddBool(IS_GONE).AddUInt32(guild.Id));
    }

    public void FormAlliance(Guild leader, Guild other)
    {
        if (leader.AllianceId == 0)
        {
            leader.AllianceId = leader.Id;
            var names = s_alliances.Select(static name => name.ToString());
            leader.AllianceName = names.FirstOrDefault(name => All.All(guild => guild.AllianceName != name), leader.Name);
        }
        foreach (var ally in Allies(leader))
        {
            SetHostile(ally, other, false);
            SendToMembers(ally, PacketCode.GUILD_ALLIANCE_JOIN_NOTIFY, packet => packet.AddString(other.Name));
        }
        other.AllianceId = leader.AllianceId;
        other.AllianceName = leader.AllianceName;
        SendToMembers(other, PacketCode.GUILD_ALLIANCE_JOIN_NOTIFY, packet => packet.AddString(leader.Name));
        Allies(leader).ForEach(Refresh);
    }

    /// <summary>Removes a guild from its alliance. The alliance ends if that guild leads it, or if only the leader is left.</summary>
    public void LeaveAlliance(Guild guild)
    {
        var allies = Allies(guild);
        var isEnd = guild.AllianceId == guild.Id || allies.Count <= 2;
        foreach (var gone in isEnd ? allies : [guild])
        {
            gone.AllianceId = 0;
            gone.AllianceName = "";
            SendToMembers(gone, PacketCode.GUILD_ALLIANCE_REMOVE_NOTIFY);
            Refresh(gone);
        }
    }

    public static void SetHostile(Guild one, Guild other, bool isHostile)
    {
        foreach (var (guild, enemy) in ((Guild, Guild)[])[(one, other), (other, one)])
            if (isHostile) guild.Hostiles.Add(enemy.Id);
            else guild.Hostiles.Remove(enemy.Id);
    }

    // Updates for the clients

    public void SendToMembers(Guild guild, ushort code, Action<OutPacket>? body = null) => Online(guild).ForEach(player => player.Send(code, body));

    /// <summary>Updates the name plates of a guild's members, after its ranks or relations have changed.</summary>
    public void Refresh(Guild guild) => MembersInWorld(guild).ForEach(Refresh);

    void Refresh(Person person)
    {
        foreach (var viewer in World.Viewers(person)) Show(viewer, person);
    }

    void Show(Session viewer, Person person) => viewer.Send(PacketCode.GUILD_VIEWPORT, packet =>
    {
        var guild = Of(person);
        packet.AddUInt32(person.Index).AddBool(guild is null);
        if (guild?.Members.Find(member => member.Is(person)) is not { } member) return;
        packet.AddUInt32(guild.Id).AddUInt8(member.Rank).AddUInt8(Relation(Of(viewer), guild)).AddString(guild.AllianceName).AddUInt32(guild.AllianceId);
    });

    // Saved guilds

    static void AddGuild(Book book, Charter charter)
    {
        var guild = new Guild
        {
            Id = ++book.LastGuild,
            Name = charter.Name,
            Emblem = Guild.ParseEmblem(charter.Emblem),
            Score = charter.Score,
            Announcement = charter.Announcement.SourceText!,
            AllianceName = charter.Alliance,
            Members = [.. charter.Members.Select((name, place) => NewSimulatedMember(book, name, place))],
        };
        book.Guilds.Add(guild);
        // The first guild of an alliance leads it.
        if (!charter.Alliance.IsEmpty) guild.AllianceId = book.Guilds.First(other => other.AllianceName == guild.AllianceName).Id;
    }

    /// <summary>Creates a simulated member. Those who are on no map get a class computed from their id.</summary>
    static Member NewSimulatedMember(Book book, string name, int place) => new()
    {
        Id = ++book.LastMember, Name = name, Rank = (byte)Math.Min(place, GuildRankingType.NORMAL),
        ClassData = new(LifeAnswers.ClassOf(name) ?? (byte)(book.LastMember * 5 % Character.CLASSES), 0, 0, Version: 1, ModelChangeUp: 0),
    };

    /// <summary>Takes deleted characters out of their guilds. A guild is disbanded with the character of its master.</summary>
    void RemoveDeletedCharacters()
    {
        foreach (var guild in All.ToArray())
            if (IsGone(guild.Master)) Disband(guild);
            else guild.Members.RemoveAll(IsGone);

        bool IsGone(Member member) => member.IsCharacter && Realm.Accounts.FindCharacter(member.Id) is null;
    }
}
