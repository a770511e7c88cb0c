using Talveria.Client.Items;
using static Talveria.Client.Events.ArkaWarState;

namespace Talveria.Realm;

/// <summary>Registration for the Five Beacons. A war has no fixed date: it can begin as soon as a guild and one of its members have registered.</summary>
sealed class BeaconKeeperAnswers : Answers
{
    const string KEEPER = "BeaconKeeper";
    const byte DONE = 0, NOT_NOW = 1, NO_GUILD = 2, NOT_MASTER = 3, ALREADY_REGISTERED = 4, GUILD_NOT_REGISTERED = 5, TOO_FEW = 6;

    /// <summary>The number of helpers without pennants, and the maximum. Each pennant adds one.</summary>
    const int HELPERS = 2, MAX_HELPERS = 4;

    public sealed class Roll
    {
        public bool IsSigned { get; set; }
        public int Pennants { get; set; }

        /// <summary>The ids of the registered characters.</summary>
        public HashSet<uint> Fighters { get; init; } = [];
    }

    public sealed class Book
    {
        public Dictionary<uint, Roll> Rolls { get; init; } = [];
    }

    public BeaconKeeperAnswers(PracticeRealm realm) : base(realm)
    {
        OnTalk(new Role(KEEPER, Creature: 69, Dialog: 1691, Sentences: 2), (player, _) =>
        {
            if (Realm.Get<FiveBeaconsAnswers>() is { Match: not null } war) player.Tell(EventWindowAnswers.OccupiedText(war));
            SendInformation(player);
        });
        On(PacketCode.ARKA_WAR_GUILD_REGISTER, (player, packet) => Answer(player, packet.Code, RegisterGuild(player)));
        On(PacketCode.ARKA_WAR_GUILD_MEMBER_REGISTER, (player, packet) => Answer(player, packet.Code, RegisterFighter(player)));
        On(PacketCode.ARKA_WAR_SIGN_OF_LORD_REGISTER, (player, packet) =>
        {
            var result = HandInPennants(player, packet.GetInt32());
            player.Send(packet.Code, answer => answer.AddUInt8(result).AddInt32(RollOf(player)?.Pennants ?? 0));
            if (result == DONE) UpdateWindows(player);
        });
        On(PacketCode.ARKA_WAR_VIEW_GUILD_LIST, (player, _) => SendGuilds(player));
        On(PacketCode.ARKA_WAR_VIEW_SELF_GUILD, (player, _) => SendFighters(player));
        On(PacketCode.ARKA_WAR_ENTER, (player, _) =>
        {
            var war = Realm.Get<FiveBeaconsAnswers>();
            if (player.IsAt(KEEPER) && !war.Begin(player))
                player.Tell(war.Match is null ? T("You cannot go to the beacons right now.") : EventWindowAnswers.OccupiedText(war));
        });
        Command("beacons", T("[signed]: takes you to the keeper of the beacons, with a guild"), (player, words) =>
        {
            if (player.Person is not { IsDead: false, Map.Number: World.TOWN } person) throw new CommandFault(T("Only in town."));
            Guilds.GetOrCreate(player);
            if (words is ["signed"]) Enrol(player);
            var keeper = World.On(World.Town).OfType<Creature>().First(static npc => npc.Role?.Name == KEEPER);
            player.CurrentNpc = keeper;
            World.Teleport(person, World.PlaceRandomly(person, keeper.Place, 3).Place);
            SendInformation(player);
        });
    }

    Guilds Guilds => field ??= Realm.Get<Guilds>();

    /// <summary>A guild's registration. The guilds of the town are always registered.</summary>
    Roll RollOf(Guild guild)
    {
        var rolls = Realm.GetSaved<Book>().Rolls;
        if (!rolls.TryGetValue(guild.Id, out var roll))
        {
            roll = new();
            rolls[guild.Id] = roll;
        }
        roll.IsSigned |= !guild.Master.IsCharacter;
        return roll;
    }

    Roll? RollOf(Session player) => Guilds.Of(player) is { } guild ? RollOf(guild) : null;

    public bool IsEnrolled(Session player) => RollOf(player) is { IsSigned: true } roll && roll.Fighters.Contains(player.Character.Id);

    /// <summary>Registers a player and the player's guild. Founds one if there is none.</summary>
    public void Enrol(Session player)
    {
        var roll = RollOf(Guilds.GetOrCreate(player));
        roll.IsSigned = true;
        roll.Fighters.Add(player.Character.Id);
    }

    /// <summary>Two guilds of the town, if possible not allied with this one.</summary>
    public List<Guild> Rivals(Guild? own) => [.. Guilds.SimulatedGuilds.OrderBy(other => Guilds.Relation(own, other) == Guilds.ALLIED).Take(2)];

    /// <summary>The simulated players who would help a guild now.</summary>
    List<Member> Crew(Guild guild) => [.. Guilds.FightersFor(guild).Take(Math.Min(MAX_HELPERS, HELPERS + RollOf(guild).Pennants))];

    /// <summary>Returns the helpers for a war that begins. Uses up the player's registration, and a pennant for each extra helper.</summary>
    public List<Member> TakeCrew(Session player, Guild guild)
    {
        var roll = RollOf(guild);
        var crew = Crew(guild);
        roll.Pennants -= Math.Max(0, crew.Count - HELPERS);
        roll.Fighters.Remove(player.Character.Id);
        // The guild stays registered while other members are.
        roll.IsSigned = roll.Fighters.Count > 0;
        return crew;
    }

    void SendInformation(Session player) => player.Send(PacketCode.ARKA_WAR_INFORMATION, packet =>
    {
        // No state ends at a fixed time.
        const int REMAINING_TIME = 0;

        var isSigned = RollOf(player)?.IsSigned ?? false;
        var isEnrolled = IsEnrolled(player);
        var state = isSigned ? GUILD_MEMBER_REGISTER : GUILD_REGISTER;
        packet.AddUInt8(isEnrolled ? READY : state).AddInt32(REMAINING_TIME);
        // The enabled actions: register the guild, register to fight, hand in pennants, view the fighters, and enter.
        packet.AddBool(!isSigned).AddBool(isSigned && !isEnrolled).AddBool(isSigned).AddBool(isSigned).AddBool(isEnrolled)
            .AddInt32(RollOf(player)?.Pennants ?? 0);
    });

    void Answer(Session player, ushort code, byte result)
    {
        player.Send(code, result);
        if (result == DONE) UpdateWindows(player);
    }

    /// <summary>Updates the keeper's window for all members of a player's guild who have it open.</summary>
    void UpdateWindows(Session player)
    {
        foreach (var member in Guilds.Online(Guilds.Of(player)!).Where(static member => member.IsTalkingTo(KEEPER))) SendInformation(member);
    }

    byte RegisterGuild(Session player)
    {
        if (!player.IsAt(KEEPER)) return NOT_NOW;
        if (RollOf(player) is not { } roll) return NO_GUILD;
        if (Guilds.LedBy(player) is null) return NOT_MASTER;
        if (roll.IsSigned) return ALREADY_REGISTERED;
        Enrol(player);
        foreach (var member in Guilds.Online(Guilds.Of(player)!).Where(member => member != player))
            Guilds.SendNews(member, T("{0} has registered your guild for the Five Beacons. To fight there, register with Ansa Wick, too.", player.Character.Name));
        return DONE;
    }

    byte RegisterFighter(Session player)
    {
        if (!player.IsAt(KEEPER)) return NOT_NOW;
        if (RollOf(player) is not { } roll) return NO_GUILD;
        if (!roll.IsSigned) return GUILD_NOT_REGISTERED;
        return roll.Fighters.Add(player.Character.Id) ? DONE : ALREADY_REGISTERED;
    }

    byte HandInPennants(Session player, int amount)
    {
        // This answer has its own codes for these two results.
        const byte CLOSED = 2, GUILDLESS = 3;

        if (!player.IsAt(KEEPER)) return CLOSED;
        if (RollOf(player) is not { } roll) return GUILDLESS;
        if (!roll.IsSigned) return GUILD_NOT_REGISTERED;
        if (amount < 1 || !player.Bags.Take(new Thing(Item.Pennant, amount))) return TOO_FEW;
        roll.Pennants += amount;
        player.Tell(T("{0} go to the beacons with you. Pennants that bring nobody stay for the next war.", Crew(Guilds.Of(player)!).Count));
        return DONE;
    }

    void SendGuilds(Session player) => player.Send(PacketCode.ARKA_WAR_VIEW_GUILD_LIST, packet =>
    {
        var own = Guilds.Of(player);
        if (own is not null && RollOf(own) is { IsSigned: true } roll) Write(own, roll.Pennants);
        // Guilds of the town have no pennants. The list shows a part of their score instead.
        foreach (var rival in Rivals(own)) Write(rival, rival.Score / 1000);

        void Write(Guild guild, int pennants) => packet.AddUInt32(guild.Id).AddString(guild.Name).AddString(guild.Master.Name).AddInt32(pennants);
    });

    void SendFighters(Session player) => player.Send(PacketCode.ARKA_WAR_VIEW_SELF_GUILD, packet =>
    {
        packet.AddInt32(RollOf(player)?.Pennants ?? 0);
        if (Guilds.Of(player) is not { } guild || RollOf(guild) is not { IsSigned: true } roll) return;
        foreach (var member in guild.Members.Where(member => roll.Fighters.Contains(member.Id)).Concat(Crew(guild)))
            packet.AddUInt32(member.Id).AddUInt8(member.Rank).AddString(guild.Members.Contains(member) ? member.Name : T("{0}, who helps out", member.Name));
    });
}
