using Talveria.Client.Events;
using Talveria.Client.Items;
using static Talveria.Client.Events.UICastleSiegeNPC;

namespace Talveria.Realm;

/// <summary>
/// Who holds the castle, and its clerk. Each guild has a calendar of its own: it registers, hands in signs or lets the time for that
/// pass, and may then go to the siege. The holders may always go, to defend.
/// </summary>
sealed class CastleAnswers : Answers
{
    const string CLERK = "SiegeClerk";
    const int SIGN_SECONDS = 60;
    const byte DONE = 0, DEFENDS = 0, ATTACKS = 1, WAITS = 2, MAY_NOT_GO = 1;

    readonly Dictionary<Guild, double> _signsUntil = [];

    /// <summary>Those that may go, though the clerk waits for their signs once more.</summary>
    readonly HashSet<Guild> _late = [];

    public CastleAnswers(PracticeRealm realm) : base(realm)
    {
        Talked(new Role(CLERK, 52, Dialog: 1701, Sentences: 2), (player, _) =>
        {
            if (Realm.Get<SiegeAnswers>() is { Match: not null } siege) player.Tell(EventWindowAnswers.Taken(siege));
            if (Guilds.Of(player) is { } guild && IsReady(guild) && BringsFirstSigns(player, guild))
            {
                // Who went for pennants may have come back too late; who then talks to her again wants to go.
                if (SignSeconds(guild) > 0) Admit(guild);
                else AwaitLateSigns(player, guild);
            }
            if (StateOf(Guilds.Of(player)) == CastleSiegeState.REGISTER_GUILD)
                player.Tell(Guilds.Of(player) is null ? T("Guilds fight for the castle. Join one, or found your own with Clerk Tilde.")
                    : T("A guild can go to the siege a minute after its master has registered it here. Bring pennants from Dorrel the Trader: each brings one more to fight for it."));
            else if (Holds(player)) player.Tell(T("Your guild holds the castle. Whoever goes to the siege defends it, and may lose it."));
            SendInformation(player);
        });
        On(PacketCode.CASTLE_SIEGE_GUILD_LIST, (player, _) => SendGuilds(player));
        On(PacketCode.CASTLE_SIEGE_SIGN_INFORMATION, (player, _) =>
            player.Send(PacketCode.CASTLE_SIEGE_SIGN_INFORMATION, packet => packet.AddInt32(Guilds.Of(player) is { } guild ? Castle.StakeOf(guild).Signs : 0)));
        On(PacketCode.CASTLE_SIEGE_REGISTER, (player, _) => Register(player));
        On(PacketCode.CASTLE_SIEGE_REGISTER_SIGN, (player, packet) => HandIn(player, packet.GetInt32()));
        On(PacketCode.CASTLE_SIEGE_MOVE_TO_EVENT, (player, _) =>
        {
            // The game closes the window right after it has asked.
            var siege = Realm.Get<SiegeAnswers>();
            if (player.IsAt(CLERK) && player.Person is { IsDead: false } && siege.Begin(player)) return;
            if (siege.Match is null) player.Send(PacketCode.CASTLE_SIEGE_MOVE_TO_EVENT, MAY_NOT_GO);
            else player.ShowBox(EventWindowAnswers.Taken(siege));
        });
        Entered(player => { if (player.Character.World == Grounds.CROWN_ATOLL) SendEmblem(player); });
        Midnight(player => { if (player.IsTalkingTo(CLERK)) SendInformation(player); });
        Command("atoll", T("your guild holds the castle, with a gate to mend and some mercenaries"), (player, _) =>
        {
            HandTo(Guilds.Provide(player));
            (Castle.WorkOf(WorkKind.Gate, 1).Health, Castle.WorkOf(WorkKind.Gate, 3).Health) = (0, 45);
            foreach (var kind in Mercenary.All) Castle.StakeOf(Owner).Mercenaries.TryAdd(kind.Creature, kind.Most / 2);
        });
    }

    Guilds Guilds => field ??= Realm.Get<Guilds>();
    public Castle Castle => Realm.Kept<Castle>();

    /// <summary>A castle whose guild is gone falls to the town's people.</summary>
    public Guild Owner => Guilds.Find(Castle.OwnerId) ?? Rival;

    /// <summary>The guild of the town that comes for the castle.</summary>
    public Guild Rival => Guilds.OfTown[1];

    public bool Holds(Session player) => Guilds.Of(player) == Owner;
    public bool IsMaster(Session player) => Guilds.LedBy(player) == Owner;
    public bool IsReady(Guild guild) => StateOf(guild) == CastleSiegeState.READY || Castle.StakeOf(guild).IsRegistered && _late.Contains(guild);

    public void HandTo(Guild guild)
    {
        Castle.StakeOf(Owner).Built = Castle.Works.ToDictionary(static one => one.Key, static one => one.Value.Levels);
        (Castle.OwnerId, Castle.Trials) = (guild.Id, new());
        if (!guild.Master.IsCharacter) Castle.Works.Clear();
        foreach (var work in Castle.Works.Values) work.Levels = [];
        foreach (var (name, levels) in Castle.StakeOf(guild).Built) Castle.WorkOf(name).Levels = levels;
        foreach (var person in World.Players.Where(static person => person.Map.Number == Grounds.CROWN_ATOLL)) SendEmblem(person.Player!);
    }

    /// <summary>Registers a guild without the waiting.</summary>
    public void Admit(Guild guild)
    {
        Castle.StakeOf(guild).IsRegistered = guild != Owner;
        _signsUntil[guild] = Realm.Now;
    }

    /// <summary>A flag shows clear fields white, and a white sign would be lost on them.</summary>
    void SendEmblem(Session player)
    {
        const byte CLEAR = 0, GREY = 2;
        player.Send(PacketCode.CASTLE_SIEGE_EMBLEM, packet => packet.AddArray([.. Owner.Emblem.Select(static field => field == CLEAR ? GREY : field)]));
    }

    double SignSeconds(Guild? guild) => guild is null ? 0 : _signsUntil.GetValueOrDefault(guild) - Realm.Now;

    byte StateOf(Guild? guild) => guild == Owner ? CastleSiegeState.READY
        : guild is null || !Castle.StakeOf(guild).IsRegistered ? CastleSiegeState.REGISTER_GUILD
        : SignSeconds(guild) > 0 ? CastleSiegeState.REGISTER_MARK : CastleSiegeState.READY;

    void SendInformation(Session player) => player.Send(PacketCode.CASTLE_SIEGE_INFORMATION, packet =>
    {
        var (guild, now) = (Guilds.Of(player), RealTime.Clock);
        var state = StateOf(guild);
        var ready = now.AddSeconds(SignSeconds(guild));
        var end = state == CastleSiegeState.REGISTER_MARK ? ready : now.Date.AddDays(1);
        packet.AddString(Owner.Name).AddString(Owner.Master.Name).AddUInt8(state)
            .AddUInt8(state != CastleSiegeState.REGISTER_GUILD ? REGISTERED : Guilds.LedBy(player) is null ? MAY_NOT_REGISTER : MAY_REGISTER);
        // No guild should think that the siege waits for the end of the day. Without one it would always seem a minute away.
        var siege = state == CastleSiegeState.READY ? now : state == CastleSiegeState.REGISTER_MARK || guild is null ? end : now.AddSeconds(SIGN_SECONDS);
        var start = state == CastleSiegeState.REGISTER_MARK ? ready.AddSeconds(-SIGN_SECONDS)
            : state == CastleSiegeState.READY && guild != Owner && ready > now.Date ? ready : now.Date;
        foreach (var date in new[] { start, end, siege })
            packet.AddUInt16((ushort)date.Year).AddUInt8((byte)date.Month).AddUInt8((byte)date.Day).AddUInt8((byte)date.Hour).AddUInt8((byte)date.Minute);
        packet.AddUInt32((uint)(end - now).TotalSeconds).AddBool(true).AddBool(true);
    });

    /// <summary>To all of a guild, or of every one, who talk to the clerk, for the game opens the window with every news.</summary>
    public void SendNews(Guild? guild = null)
    {
        foreach (var player in Realm.Playing.Where(player => player.IsTalkingTo(CLERK) && (guild is null || Guilds.Of(player) == guild))) SendInformation(player);
    }

    void SendGuilds(Session player) => player.Send(PacketCode.CASTLE_SIEGE_GUILD_LIST, packet =>
    {
        // Some of the town's guilds are always waiting for their turn.
        var waiting = Guilds.OfTown.Take(5).ToList();
        var guilds = Guilds.All.Where(guild => Castle.StakeOf(guild).IsRegistered).Append(Rival).Append(Owner).Union(waiting)
            .Select(guild => (Guild: guild, Signs: waiting.Contains(guild) ? guild.Members.Count : Castle.StakeOf(guild).Signs))
            .OrderByDescending(static one => one.Signs).ToList();
        packet.AddInt32(guilds.Count);
        foreach (var (guild, signs) in guilds)
            packet.AddString(guild.Name).AddInt32(signs).AddUInt8(guild == Owner ? DEFENDS : guild == Rival || IsReady(guild) ? ATTACKS : WAITS);
    });

    void Register(Session player)
    {
        const byte FAILED = 1, ALREADY = 2, HOLDS_IT = 3, NO_GUILD = 4, NOT_MASTER = 5;
        var guild = Guilds.Of(player);
        var result = !player.IsAt(CLERK) ? FAILED : guild is null ? NO_GUILD : Guilds.LedBy(player) is null ? NOT_MASTER
            : guild == Owner ? HOLDS_IT : Castle.StakeOf(guild).IsRegistered ? ALREADY : DONE;
        player.Send(PacketCode.CASTLE_SIEGE_REGISTER, result);
        if (result != DONE) return;
        Castle.StakeOf(guild!).IsRegistered = true;
        _late.Remove(guild!);
        AwaitSigns(guild!);
        SendNews(guild!);
        foreach (var member in Guilds.Online(guild!).Where(member => member != player))
            Guilds.Inform(member, T("{0} has registered your guild for the siege.", player.Character.Name));
        player.Tell(T("You can go to the siege in a minute, or once you hand in pennants. Each brings one more to fight for your guild, up to four; Dorrel the Trader sells them."));
    }

    bool BringsFirstSigns(Session player, Guild guild) =>
        Castle.StakeOf(guild) is { IsRegistered: true, Signs: 0 } && player.Bags.Has(new(Item.Pennant));

    void AwaitLateSigns(Session player, Guild guild)
    {
        _late.Add(guild);
        AwaitSigns(guild);
        player.Tell(T("Aldith still takes your pennants. Talk to her again to go to the siege without them."));
    }

    void AwaitSigns(Guild guild)
    {
        var until = _signsUntil[guild] = Realm.Now + SIGN_SECONDS;
        Realm.Later(SIGN_SECONDS + 0.1, () =>
        {
            if (_signsUntil[guild] != until) return;
            // The page must not close on whoever has just come with pennants.
            if (!_late.Contains(guild) && Guilds.Online(guild).FirstOrDefault(member => member.IsTalkingTo(CLERK) && BringsFirstSigns(member, guild)) is { } late)
                AwaitLateSigns(late, guild);
            SendNews(guild);
            if (SignSeconds(guild) > 0 || !Castle.StakeOf(guild).IsRegistered) return;
            // Whoever has closed the window gets a line instead.
            foreach (var member in Guilds.Online(guild).Where(static member => !member.IsTalkingTo(CLERK) && member.Character.World != Grounds.CROWN_ATOLL))
                member.Tell(T("Your guild is ready for the siege, and pennants are still taken. Press O and look under \"Guild wars\"."));
        });
    }

    void HandIn(Session player, int amount)
    {
        const byte NOT_REGISTERED = 1, NO_GUILD = 3, NOT_NOW = 4, TOO_FEW = 5;
        var guild = Guilds.Of(player);
        var result = guild is null ? NO_GUILD : !Castle.StakeOf(guild).IsRegistered ? NOT_REGISTERED
            : !player.IsAt(CLERK) || SignSeconds(guild) <= 0 ? NOT_NOW : amount > 0 && player.Bags.Take(new Thing(Item.Pennant, amount)) ? DONE : TOO_FEW;
        if (result == DONE) Castle.StakeOf(guild!).Signs += amount;
        player.Send(PacketCode.CASTLE_SIEGE_REGISTER_SIGN, packet =>
        {
            packet.AddUInt8(result);
            if (result == DONE) packet.AddInt32(Castle.StakeOf(guild!).Signs);
        });
        if (result != DONE) return;
        Admit(guild!);
        SendNews(guild!);
    }
}
