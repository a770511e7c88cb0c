using Talveria.Client.Events;
using Talveria.Client.Items;
using static Talveria.Client.Events.UICastleSiegeNPC;

namespace Talveria.Realm;

/// <summary>
/// The owner of the castle, and the clerk who registers guilds for the siege. A registered guild can enter after a minute, or once it has
/// handed in pennants. Packets call them signs, and each adds a fighter. The holders can always enter, to defend.
/// </summary>
sealed class CastleAnswers : Answers
{
    const string CLERK = "SiegeClerk";
    const int SIGN_SECONDS = 60;
    const byte DONE = 0;

    /// <summary>The answer to a player who may not go to the siege.</summary>
    const byte MAY_NOT_GO = 1;

    /// <summary>A guild's part in the next siege, for the list of guilds.</summary>
    const byte DEFENDS = 0, ATTACKS = 1, WAITS = 2;

    /// <summary>The state of a guild's registration for the siege.</summary>
    sealed class Besieger(Guild guild, Castle.Stake stake)
    {
        public Guild Guild => guild;
        public Castle.Stake Stake => stake;

        /// <summary>When the clerk stops accepting the guild's pennants.</summary>
        public double SignsUntil { get; set; }

        /// <summary>The first pennants came after <see cref="SignsUntil"/>. The clerk waits another minute for them, but the guild can already enter.</summary>
        public bool IsLate { get; set; }
    }

    readonly Dictionary<Guild, Besieger> _besiegers = [];

    public CastleAnswers(PracticeRealm realm) : base(realm)
    {
        OnTalk(new Role(CLERK, Creature: 52, Dialog: 1701, Sentences: 2), (player, _) => HandleTalk(player));
        On(PacketCode.CASTLE_SIEGE_GUILD_LIST, (player, _) => SendGuilds(player));
        On(PacketCode.CASTLE_SIEGE_SIGN_INFORMATION, (player, _) =>
        {
            var signs = Guilds.Of(player) is { } guild ? Castle.StakeOf(guild).Signs : 0;
            player.Send(PacketCode.CASTLE_SIEGE_SIGN_INFORMATION, packet => packet.AddInt32(signs));
        });
        On(PacketCode.CASTLE_SIEGE_REGISTER, (player, _) => Register(player));
        On(PacketCode.CASTLE_SIEGE_REGISTER_SIGN, (player, packet) => HandIn(player, packet.GetInt32()));
        On(PacketCode.CASTLE_SIEGE_MOVE_TO_EVENT, (player, _) => SendToSiege(player));
        OnEntered(player => { if (player.Character.World == EventMaps.CROWN_ATOLL) SendEmblem(player); });
        OnMidnight(player => { if (player.IsTalkingTo(CLERK)) SendInformation(player); });
        Command("atoll", T("your guild holds the castle, with a gate to mend and some mercenaries"), (player, _) =>
        {
            HandTo(Guilds.GetOrCreate(player));
            Castle.StructureOf(StructureKind.Gate, 1).Health = 0;
            Castle.StructureOf(StructureKind.Gate, 3).Health = 45;
            foreach (var kind in Mercenary.All) Castle.StakeOf(Owner).Mercenaries.TryAdd(kind.Creature, kind.MaxCount / 2);
        });
    }

    Guilds Guilds => field ??= Realm.Get<Guilds>();
    public Castle Castle => Realm.GetSaved<Castle>();

    /// <summary>
    /// The guild that holds the castle at first, and attacks it later. Not the first simulated guild: that one invites players, who would
    /// then hold the castle at once.
    /// </summary>
    Guild FirstOwner => Guilds.SimulatedGuilds[1];

    /// <summary>The guild that holds the castle. After it is disbanded, <see cref="FirstOwner"/>.</summary>
    public Guild Owner => Guilds.Find(Castle.OwnerId) ?? FirstOwner;

    /// <summary>The guild that attacks when a player defends the castle.</summary>
    public Guild Rival => Owner == FirstOwner ? Guilds.SimulatedGuilds[2] : FirstOwner;

    public bool Holds(Session player) => Guilds.Of(player) == Owner;
    public bool IsMaster(Session player) => Guilds.LedBy(player) == Owner;
    public bool IsReady(Guild guild) => StateOf(guild) == CastleSiegeState.READY || BesiegerOf(guild) is { Stake.IsRegistered: true, IsLate: true };

    Besieger BesiegerOf(Guild guild) =>
        _besiegers.TryGetValue(guild, out var known) ? known : _besiegers[guild] = new(guild, Castle.StakeOf(guild));

    /// <summary>Gives the castle to a guild. The former holders' upgrades are stored until they take it back.</summary>
    public void HandTo(Guild guild)
    {
        Castle.StakeOf(Owner).Built = Castle.Works.ToDictionary(static one => one.Key, static one => one.Value.Levels);
        Castle.OwnerId = guild.Id;
        Castle.Trials = new();
        // Simulated guilds repair everything at once.
        if (!guild.Master.IsCharacter) Castle.Works.Clear();
        foreach (var work in Castle.Works.Values) work.Levels = [];
        foreach (var (name, levels) in Castle.StakeOf(guild).Built) Castle.StructureOf(name).Levels = levels;
        foreach (var person in World.Players)
            if (person.Map.Number == EventMaps.CROWN_ATOLL) SendEmblem(person.Player!);
    }

    /// <summary>Registers a guild unless it holds the castle, and lets it enter at once.</summary>
    public void Admit(Guild guild)
    {
        var besieger = BesiegerOf(guild);
        besieger.Stake.IsRegistered = guild != Owner;
        besieger.SignsUntil = Realm.Now;
    }

    /// <summary>Sends the holders' emblem for the flags of the castle.</summary>
    void SendEmblem(Session player)
    {
        // The client draws transparent fields in white, which would hide a white emblem.
        const byte CLEAR = 0, GREY = 2;

        player.Send(PacketCode.CASTLE_SIEGE_EMBLEM, packet => packet.AddArray([.. Owner.Emblem.Select(static field => field == CLEAR ? GREY : field)]));
    }

    /// <summary>The seconds until the clerk stops accepting a guild's pennants, negative afterwards.</summary>
    double SignSeconds(Guild? guild) => guild is null ? 0 : BesiegerOf(guild).SignsUntil - Realm.Now;

    byte StateOf(Guild? guild)
    {
        if (guild == Owner) return CastleSiegeState.READY;
        if (guild is null || !Castle.StakeOf(guild).IsRegistered) return CastleSiegeState.REGISTER_GUILD;
        return SignSeconds(guild) > 0 ? CastleSiegeState.REGISTER_MARK : CastleSiegeState.READY;
    }

    // Talking to the clerk

    void HandleTalk(Session player)
    {
        if (Realm.Get<SiegeAnswers>() is { Match: not null } siege) player.Tell(EventWindowAnswers.OccupiedText(siege));
        var guild = Guilds.Of(player);
        // Each talk switches between waiting for the pennants and letting the player enter without them.
        if (guild is not null && IsReady(guild) && BringsFirstSigns(player, BesiegerOf(guild)))
        {
            if (SignSeconds(guild) > 0) Admit(guild);
            else AwaitLateSigns(player, BesiegerOf(guild));
        }
        if (guild is null) player.Tell(T("Guilds fight for the castle. Join one, or found your own with Clerk Tilde."));
        else if (guild == Owner) player.Tell(T("Your guild holds the castle. Whoever goes to the siege defends it, and may lose it."));
        else if (!Castle.StakeOf(guild).IsRegistered)
            player.Tell(T("A guild can go to the siege a minute after its master has registered it here. Bring pennants from Dorrel the Trader: each brings one more to fight for it."));
        SendInformation(player);
    }

    void SendInformation(Session player) => player.Send(PacketCode.CASTLE_SIEGE_INFORMATION, packet =>
    {
        var guild = Guilds.Of(player);
        var state = StateOf(guild);
        var mayRegister = Guilds.LedBy(player) is null ? MAY_NOT_REGISTER : MAY_REGISTER;
        packet.AddString(Owner.Name).AddString(Owner.Master.Name).AddUInt8(state)
            .AddUInt8(state == CastleSiegeState.REGISTER_GUILD ? mayRegister : REGISTERED);

        var now = RealTime.Clock;
        var today = now.Date;
        var tomorrow = now.Date.AddDays(1);
        var signsEnd = now.AddSeconds(SignSeconds(guild));
        var (start, end, siege) = state switch
        {
            CastleSiegeState.REGISTER_MARK => (signsEnd.AddSeconds(-SIGN_SECONDS), signsEnd, signsEnd),
            CastleSiegeState.READY => (guild != Owner && signsEnd > today ? signsEnd : today, tomorrow, now),
            // A guild that registers now can enter in a minute. For a player without a guild, that time would keep moving.
            _ => (today, tomorrow, guild is null ? tomorrow : now.AddSeconds(SIGN_SECONDS)),
        };
        foreach (var date in new[] { start, end, siege })
            packet.AddUInt16((ushort)date.Year).AddUInt8((byte)date.Month).AddUInt8((byte)date.Day).AddUInt8((byte)date.Hour).AddUInt8((byte)date.Minute);
        packet.AddUInt32((uint)(end - now).TotalSeconds);
        // Allows both buttons, for registering the guild and for pennants. The client shows the one that fits the state.
        packet.AddBool(true).AddBool(true);
    });

    /// <summary>Updates the clerk's window for a guild, or for everybody. Only players who talk to her get it, because it opens the window.</summary>
    public void UpdateWindows(Guild? guild = null)
    {
        foreach (var player in Realm.Playing)
            if (player.IsTalkingTo(CLERK) && (guild is null || Guilds.Of(player) == guild)) SendInformation(player);
    }

    void SendGuilds(Session player) => player.Send(PacketCode.CASTLE_SIEGE_GUILD_LIST, packet =>
    {
        // Some simulated guilds are always listed, as if they had registered.
        var waiting = Guilds.SimulatedGuilds.Take(5).ToList();
        var guilds = Guilds.All.Where(guild => Castle.StakeOf(guild).IsRegistered).Append(Owner).Union(waiting)
            .Select(guild => (Guild: guild, Signs: waiting.Contains(guild) ? guild.Members.Count : Castle.StakeOf(guild).Signs))
            .OrderByDescending(static one => one.Signs).ToList();
        packet.AddInt32(guilds.Count);
        foreach (var (guild, signs) in guilds) packet.AddString(guild.Name).AddInt32(signs).AddUInt8(PartOf(guild));
    });

    byte PartOf(Guild guild)
    {
        if (guild == Owner) return DEFENDS;
        return guild == FirstOwner || IsReady(guild) ? ATTACKS : WAITS;
    }

    void SendToSiege(Session player)
    {
        var siege = Realm.Get<SiegeAnswers>();
        if (player.IsAt(CLERK) && player.Person is { IsDead: false } && siege.Begin(player)) return;
        // The clerk's window has closed with the request, so the reason needs a box of its own.
        if (siege.Match is not null) player.ShowBox(EventWindowAnswers.OccupiedText(siege));
        else player.Send(PacketCode.CASTLE_SIEGE_MOVE_TO_EVENT, MAY_NOT_GO);
    }

    // Registration and pennants

    void Register(Session player)
    {
        var result = TryRegister(player);
        player.Send(PacketCode.CASTLE_SIEGE_REGISTER, result);
        if (result != DONE) return;
        var guild = Guilds.Of(player)!;
        AwaitSigns(BesiegerOf(guild));
        UpdateWindows(guild);
        foreach (var member in Guilds.Online(guild))
            if (member != player) Guilds.SendNews(member, T("{0} has registered your guild for the siege.", player.Character.Name));
        player.Tell(T("You can go to the siege in a minute, or once you hand in pennants. Each brings one more to fight for your guild, up to four; Dorrel the Trader sells them."));
    }

    byte TryRegister(Session player)
    {
        const byte FAILED = 1, ALREADY = 2, HOLDS_IT = 3, NO_GUILD = 4, NOT_MASTER = 5;

        if (!player.IsAt(CLERK)) return FAILED;
        if (Guilds.Of(player) is not { } guild) return NO_GUILD;
        if (Guilds.LedBy(player) is null) return NOT_MASTER;
        if (guild == Owner) return HOLDS_IT;
        var besieger = BesiegerOf(guild);
        if (besieger.Stake.IsRegistered) return ALREADY;
        besieger.Stake.IsRegistered = true;
        besieger.IsLate = false;
        return DONE;
    }

    static bool BringsFirstSigns(Session player, Besieger besieger) =>
        besieger.Stake is { IsRegistered: true, Signs: 0 } && player.Bags.Has(new(Item.Pennant));

    void AwaitLateSigns(Session player, Besieger besieger)
    {
        besieger.IsLate = true;
        AwaitSigns(besieger);
        player.Tell(T("Aldith still takes your pennants. Talk to her again to go to the siege without them."));
    }

    void AwaitSigns(Besieger besieger)
    {
        var until = Realm.Now + SIGN_SECONDS;
        besieger.SignsUntil = until;
        Realm.Later(SIGN_SECONDS, () => { if (besieger.SignsUntil == until) EndSigns(besieger); });
    }

    void EndSigns(Besieger besieger)
    {
        var members = Guilds.Online(besieger.Guild);
        // A member who is talking to the clerk can still hand in pennants.
        var bringer = members.Find(member => member.IsTalkingTo(CLERK) && BringsFirstSigns(member, besieger));
        if (bringer is not null && !besieger.IsLate) AwaitLateSigns(bringer, besieger);
        UpdateWindows(besieger.Guild);
        if (besieger.SignsUntil > Realm.Now || !besieger.Stake.IsRegistered) return;
        foreach (var member in members)
        {
            var knows = member.IsTalkingTo(CLERK) || member.Character.World == EventMaps.CROWN_ATOLL;
            if (!knows) member.Tell(T("Your guild is ready for the siege, and pennants are still taken. Press O and look under \"Guild wars\"."));
        }
    }

    void HandIn(Session player, int amount)
    {
        var result = TakeSigns(player, amount);
        if (result != DONE)
        {
            player.Send(PacketCode.CASTLE_SIEGE_REGISTER_SIGN, result);
            return;
        }
        var guild = Guilds.Of(player)!;
        player.Send(PacketCode.CASTLE_SIEGE_REGISTER_SIGN, packet => packet.AddUInt8(DONE).AddInt32(Castle.StakeOf(guild).Signs));
        Admit(guild);
        UpdateWindows(guild);
    }

    byte TakeSigns(Session player, int amount)
    {
        const byte NOT_REGISTERED = 1, NO_GUILD = 3, NOT_NOW = 4, TOO_FEW = 5;

        if (Guilds.Of(player) is not { } guild) return NO_GUILD;
        var besieger = BesiegerOf(guild);
        if (!besieger.Stake.IsRegistered) return NOT_REGISTERED;
        if (!player.IsAt(CLERK) || besieger.SignsUntil <= Realm.Now) return NOT_NOW;
        if (amount <= 0 || !player.Bags.Take(new Thing(Item.Pennant, amount))) return TOO_FEW;
        besieger.Stake.Signs += amount;
        return DONE;
    }
}
