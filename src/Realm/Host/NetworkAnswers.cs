using Talveria.Client.Startup;

namespace Talveria.Realm;

/// <summary>Handles connections to the game servers: greeting, login, channel changes and logout.</summary>
sealed class NetworkAnswers : Answers
{
    /// <summary>Seconds from the request until the character leaves the world.</summary>
    const int LOGOUT_TIME = 3;
    const byte DONE = 0, NOT_EXPECTED = 1;
    const byte WELCOME = 1, REFUSED = 2;
    const byte LOGIN_RUN_OUT = 2;
    const byte CHANNEL_CLOSED = 1, ALREADY_THERE = 3, IN_FIGHT = 4;

    readonly Dictionary<Session, (LogoutKind Kind, double Time)> _leaving = [];

    /// <summary>Players who have changed the channel and not entered the world yet.</summary>
    readonly HashSet<Session> _moved = [];
    uint _lastIndex;

    public NetworkAnswers(PracticeRealm realm) : base(realm)
    {
        EachStep(EndLogouts);
        OnAnyone(PacketCode.CONNECT_SUCCESS, Greet);
        OnAnyone(PacketCode.LOGIN, LogIn);
        OnAnyone(PacketCode.SERVER_MOVE_AUTH, Arrive);
        OnAnyone(PacketCode.PING, static (player, packet) => player.Send(PacketCode.PING, answer => answer.AddFloat(packet.GetFloat())));
        OnAccount(PacketCode.CHANNEL_SELECT, ChangeChannel);
        OnAccount(PacketCode.LOGOUT, LogOut);
        OnLeft(player => _leaving.Remove(player));
        OnFirstEntered(player => { if (_moved.Remove(player)) player.Tell(T("All channels of a practice realm lead into the same world.")); });

        Command("drop", T("ends the connection"), static (player, _) => player.Close());
        Command("move", T("channel: sends you to another channel"),
            (player, words) => Move(player, realm.GameServers[words.Number(0, 1, realm.GameServers.Count) - 1]));
        Command("logout", T("kind: 0 quit, 1 characters, 2 login, 3 servers"), (player, words) => BeginLogout(player, (LogoutKind)words.Number(0, 0, 3)));
    }

    void EndLogouts()
    {
        // Leave removes the player from _leaving, which a Dictionary allows during a loop.
        foreach (var (player, (kind, time)) in _leaving)
            if (Realm.Now >= time) Leave(player, kind);
    }

    void Greet(Session player, InPacket packet)
    {
        var account = Realm.Accounts.Find(packet.GetUInt32());
        var token = packet.GetString();
        var version = packet.GetUInt32();
        if (!IsWelcome(account, token, version))
        {
            player.Send(PacketCode.CONNECT_SUCCESS, REFUSED);
            return;
        }
        player.Index = ++_lastIndex;
        player.Send(PacketCode.CONNECT_SUCCESS, answer => answer.AddUInt8(WELCOME).AddUInt32(player.Index).AddInt64(Realm.Milliseconds));
    }

    static bool IsWelcome(Account? account, string token, uint version)
    {
        if (account is null) return false;
        if (version != SceneLoader.BuildVersion) return false;
        // Clients send a token only when they change the channel.
        return token == "" || token == account.MoveToken;
    }

    void LogIn(Session player, InPacket packet)
    {
        var data = packet.GetString();
        var token = packet.GetString();
        var account = Realm.Accounts.FindByTicket(data, token);
        player.Send(PacketCode.LOGIN, account is null ? LOGIN_RUN_OUT : DONE);
        if (account is null) return;
        // Without being logged out, the other client would reconnect at once, and disconnect this one in turn.
        foreach (var other in OthersOf(account, player)) SendOff(other, T("Your account has been logged in somewhere else."));
        Enter(player, account);
    }

    void Arrive(Session player, InPacket packet)
    {
        var account = Realm.Accounts.Find(packet.GetUInt32());
        var token = packet.GetString();
        var isExpected = account is { MoveToken: not null } && account.MoveToken == token;
        player.Send(PacketCode.SERVER_MOVE_AUTH, isExpected ? DONE : NOT_EXPECTED);
        if (!isExpected) return;
        account!.MoveToken = null;
        Enter(player, account);
        _moved.RemoveWhere(static other => other.HasEnded);
        _moved.Add(player);
    }

    List<Session> OthersOf(Account account, Session player) => [.. Realm.Players.Where(other => other != player && other.Account == account)];

    void Enter(Session player, Account account)
    {
        // An account has only one connection at a time. The latest replaces the others.
        foreach (var other in OthersOf(account, player)) other.Close();
        player.Account = account;
        player.Language = account.Language;
        // Items have up to 15 levels, harmony uses the newer rules, and riding and flying are allowed in safe zones.
        player.Send(PacketCode.ITEM_DEFINES, static packet => packet.AddUInt8(15).AddBool(false).AddBool(true).AddBool(true));
        // Names consist of letters and digits. The other rules are empty.
        player.Send(PacketCode.CHARACTER_FILTER, static packet => packet.AddString("[\\p{L}\\p{Nd}]").AddString("").AddBool(false).AddString(""));
    }

    void ChangeChannel(Session player, InPacket packet)
    {
        var channel = packet.GetUInt32();
        var port = packet.GetUInt16();
        var server = Realm.GameServers.FirstOrDefault(server => server.Port == port);
        var result = CheckMove(player, server);
        if (result != DONE)
        {
            player.Send(PacketCode.CHANNEL_SELECT, result);
            return;
        }
        player.Send(PacketCode.CHANNEL_SELECT, answer => answer.AddUInt8(DONE).AddUInt32(channel));
        Move(player, server!);
    }

    byte CheckMove(Session player, Server? server)
    {
        if (server is null) return CHANNEL_CLOSED;
        if (server == player.Server) return ALREADY_THERE;
        return Realm.Get<EventMaps>().IsInMatch(player) ? IN_FIGHT : DONE;
    }

    static void Move(Session player, Server server)
    {
        var token = Guid.NewGuid().ToString("N");
        player.Account.MoveToken = token;
        // The client ignores the first number.
        player.Send(PacketCode.SERVER_MOVE_DATA, answer => answer.AddUInt16(0).AddString(Server.HOST).AddUInt16(server.Port).AddString(token));
    }

    void LogOut(Session player, InPacket packet)
    {
        var kind = (LogoutKind)packet.GetUInt8();
        if (kind == LogoutKind.Abandon) _leaving.Remove(player);
        else if (!Enum.IsDefined(kind)) return;
        else if (!player.IsPlaying) Leave(player, kind);
        else Realm.Get<EventMaps>().ConfirmLeaving(player, () => BeginLogout(player, kind));
    }

    void BeginLogout(Session player, LogoutKind kind)
    {
        const bool CAN_CANCEL = true;

        _leaving[player] = (kind, Realm.Now + LOGOUT_TIME);
        player.Send(PacketCode.LOGOUT, packet => packet.AddUInt8((byte)kind).AddUInt8(Logout.WAIT).AddInt32(LOGOUT_TIME).AddBool(CAN_CANCEL));
    }

    /// <summary>Logs everybody out before the realm ends, so that other clients do not try to reconnect.</summary>
    public void LogOutAll()
    {
        foreach (var player in Realm.Players.ToList()) SendOff(player, T("The game that held this practice realm has ended, and the realm with it."));
    }

    void SendOff(Session player, Caption why)
    {
        player.ShowBox(why);
        Leave(player, LogoutKind.Login);
    }

    /// <summary>Logs a player out without a delay.</summary>
    public void Leave(Session player, LogoutKind kind)
    {
        // The client uses the last two fields only for a delayed logout.
        player.Send(PacketCode.LOGOUT, packet => packet.AddUInt8((byte)kind).AddUInt8(Logout.GO).AddInt32(0).AddBool(false));
        Realm.Leave(player);
    }
}
