/*
 * Plays whole sessions against the servers of a TestGame's realm, from the launcher to the login
 * form, the character list and the world. A test makes a server fail through DisconnectsAt,
 * IsSilent or IsDown, or dials a host that does not answer. It then advances the game with Step or
 * WaitUntil and checks what the client did by that time. Start and TakeNextStep drive the tests
 * that begin at the login form. InWorld prepares those that begin with a player in the world, and
 * returns a list to which Reconnect's events are added while the game is stepped. Many checks
 * depend on the exact number of seconds stepped, so changed timeouts need changed steps.
 */
using Talveria.Client.Startup;
using static Talveria.Client.Startup.LoginHandler.State;

namespace Talveria.Tests.Client;

/// <summary>Logins and reconnects while servers disconnect, stop answering or cannot be reached.</summary>
public class JourneyTests
{
    /// <summary>The timeout in seconds, for the connection and then for the server's greeting.</summary>
    const double TIMEOUT = 10;

    /// <summary>Starts the game up to the login form.</summary>
    static LoginHandler Start(TestGame game)
    {
        // The address is set before the node exists, so the service already has it in its first
        // step.
        ConnectServerService.LauncherUrl = game.Realm.Web.LauncherUrl;
        Game.Persistent.Add(new Node("service", new ConnectServerService()));
        game.Step(0.1);
        // In the game, InitScene raises this signal.
        Channels.UpdateInit.Invoke();
        SceneLoader.SetCurrentScene(SceneID.Login);
        var login = new LoginHandler();
        Game.Root.Add(new Node("login", login));
        // Readiness depends on the launcher's response, so this waits for the flag and not for a
        // fixed time. The tests that count attempts or seconds begin their count after this
        // method, which has by then stepped a further 0.3 seconds.
        game.WaitUntil(() => NetworkManagerCSS.IsReadyForConnection);
        game.Step(0.3);
        return login;
    }

    /// <summary>Takes the next step towards the game server, or cancels a wait.</summary>
    static void TakeNextStep(TestGame game, LoginHandler login)
    {
        // A login without trouble needs two calls: LOGIN leads to SELECT_SERVER, from which the
        // second call connects. A wait that hangs costs one more call, as it must be cancelled
        // first. In a state without a case, such as PLAY_NOW, the call just lets three seconds
        // pass.
        switch (login.CurrentState)
        {
            case LOGIN:
                login.LogInAsGuest();
                break;
            case WAITING or LOAD_SERVERS or CONNECT_TO_SERVER:
                Channels.ClickCancelWait.Invoke();
                break;
            case SELECT_SERVER:
                NetworkManager.Connect("127.0.0.1", game.Realm.GameServers[0].Port);
                break;
        }
        // Three seconds are less than TIMEOUT, so a login without an answer is still waiting at
        // the next call, which then cancels it.
        game.Step(3);
    }

    /// <summary>
    /// The flag selects the server that disconnects and the code is the packet at which it does so.
    /// They belong together: the connect server uses the codes of PacketCodeCSS, a game server
    /// those of PacketCode.
    /// </summary>
    public static TheoryData<bool, ushort> Steps => new()
    {
        { false, PacketCodeCSS.CONNECT_SUCCESS }, { false, PacketCodeCSS.NORMAL_LOGIN }, { false, PacketCodeCSS.CHANNEL_LIST },
        { true, PacketCode.CONNECT_SUCCESS }, { true, PacketCode.LOGIN },
    };

    /// <summary>
    /// Works in two phases with the same login handler: four steps while the server disconnects at
    /// the given packet, then up to six after it has stopped doing so. The second phase succeeds
    /// only if the first has left no state behind that blocks a new login.
    /// </summary>
    [Theory, MemberData(nameof(Steps))]
    public void The_player_can_log_in_after_a_server_has_disconnected_at_any_step(bool isGame, ushort code)
    {
        using var game = new TestGame();
        var server = isGame ? game.Realm.GameServers[0] : game.Realm.ConnectServer;
        server.DisconnectsAt = code;
        var login = Start(game);
        for (var i = 0; i < 4; i++) TakeNextStep(game, login);
        Assert.Empty(game.SceneRequests);
        // The handler must have left this state by itself after the broken connection, because the
        // last call ended with a step of three seconds and not with a cancel.
        Assert.NotEqual(CONNECT_TO_SERVER, login.CurrentState);
        // The game retries, but does not flood the servers.
        Assert.InRange(game.Sent.Count + game.SentCSS.Count, 1, 100);

        server.DisconnectsAt = null;
        // The loop ends at the first scene request. If none arrives within six calls, the index in
        // the next line throws and the test fails too.
        for (var i = 0; i < 6 && game.SceneRequests.Count == 0; i++) TakeNextStep(game, login);
        Assert.Equal(SceneID.CharacterSelect, game.SceneRequests[0]);
    }

    [Fact]
    public void The_first_start_downloads_the_database_and_reaches_the_character_list()
    {
        using var game = new TestGame();
        game.Realm.Web.Bundles.Put("database", InMemoryHttpServer.Zip(("Database/Text.xml", "<t><t id=\"5\">Low tide</t></t>")));
        // Two failed requests mean that the start succeeds only if the game repeats them.
        game.Realm.Web.RequestsToFail = 2;
        var update = new UICheckUpdate();
        Game.Root.Add(new Node("update", new GoogleInAppUpdate(), update));
        var login = Start(game);
        game.WaitUntil(() => game.SceneRequests.Count > 0);
        // The text can only come from the served archive, so finding it proves that the bundle was
        // downloaded, unpacked and read.
        Assert.Equal(("Low tide", 1), (TextManager.GetText(5), update.Progress));
        Assert.Equal(SceneID.Login, game.SceneRequests[0]);

        // The list already holds the request for the login scene, so the loop looks at the last
        // entry instead of waiting for the first.
        for (var i = 0; i < 6 && game.SceneRequests[^1] != SceneID.CharacterSelect; i++) TakeNextStep(game, login);
        // Stays at -1 if no list arrives, which differs from the 0 of an empty list.
        var characters = -1;
        using var listening = PacketReceiver.Listen(PacketCode.CHARACTER_LIST, packet =>
        {
            // The minimum and maximum length of names
            packet.Skip(2 * sizeof(int));
            characters = packet.GetUInt8();
        });
        const byte CLASS = 2, GENDER = 1;
        OutPacket.Create(PacketCode.CHARACTER_CREATE).AddUInt8(CLASS).AddUInt8(GENDER).AddString("Corva").Send();
        Sender.SendCharacterList();
        game.Step(0.1);
        Assert.Equal(1, characters);
    }

    [Fact]
    public void All_server_addresses_are_tried_in_turn()
    {
        using var game = new TestGame();
        // Some launchers start their response with a byte order mark.
        game.Realm.Web.LauncherResponse =
            "\uFEFF" + $$"""{"user_ip":null,"connect_ip":"dead1","servers":["dead2","dead3","127.0.0.1"],"connect_port":{{game.Realm.ConnectServer.Port}}}""";
        var tried = new List<string>();
        // Records the host, then passes the call on to the realm, so the attempts still succeed or
        // fail as they would without the recording.
        PacketLink.Dial = (host, port, listener) => { tried.Add(host); return game.Realm.Dial(host, port, listener); };
        Start(game);
        OutPacket.SendSimpleCSS(PacketCodeCSS.SERVER_LIST);
        // Each dead host takes the full ten seconds, so the attempts start at about 0, 10 and 20
        // seconds. After 29 seconds the third is still running, and two seconds later the fourth
        // has begun.
        game.Step(3 * TIMEOUT - 1);
        Assert.Equal(["dead1", "dead2", "dead3"], tried);
        game.Step(2);
        Assert.Equal("127.0.0.1", tried[^1]);
        // The server list was requested before there was a connection, yet it is third here. The
        // request has to be kept until the greeting is over, and may not overtake it.
        Assert.Equal([PacketCodeCSS.CONNECT_SUCCESS, PacketCodeCSS.ANNOUNCEMENT_REQUEST, PacketCodeCSS.SERVER_LIST],
            game.SentCSS.Take(3).Select(packet => packet.Code));
    }

    [Fact]
    public void A_server_without_a_greeting_is_disconnected_after_ten_seconds()
    {
        using var game = new TestGame();
        // A silent server can be reached but sends nothing, so this tests the wait for the
        // greeting and not the wait for the connection.
        game.Realm.ConnectServer.IsSilent = true;
        var attempts = 0;
        PacketLink.Dial = (host, port, listener) => { attempts++; return game.Realm.Dial(host, port, listener); };
        Start(game);
        // The timeout runs in real time, even while the game is paused.
        Game.Clock.Scale = 0;
        game.Step(TIMEOUT - 1);
        Assert.Equal(1, attempts);
        game.Step(2);
        // By now 11 seconds have passed. A second attempt shows that the first connection was
        // given up.
        Assert.Equal(2, attempts);
    }

    [Fact]
    public void The_connection_to_a_game_server_is_tried_three_times()
    {
        using var game = new TestGame();
        var events = new List<string>();
        using var begin = NetworkManager.OnBeginConnect.Listen(() => events.Add("begin"));
        using var retry = NetworkManager.ConnectTimeOutRetryEvent.Listen(() => events.Add("retry"));
        using var end = NetworkManager.OnConnectTimeOut.Listen(() => events.Add("end"));
        NetworkManager.Connect("nowhere", 1);
        game.Step(3 * TIMEOUT - 1);
        // The attempts begin at about 0, 10 and 20 seconds, with a retry event between two of
        // them. The final event follows at 30 seconds, so it is missing after 29 and present after
        // 31.
        Assert.Equal(["begin", "retry", "begin", "retry", "begin"], events);
        game.Step(2);
        Assert.Equal("end", events[^1]);
    }

    /// <summary>Puts a player in the world, and records the events of <see cref="Reconnect"/>.</summary>
    static (TestGame, Reconnect, List<string>) InWorld()
    {
        var game = TestGame.InWorld();
        var id = game.Player.Character!.Id;
        // The id is read once, in advance, so Reconnect gets the same character even if it asks
        // after the connection has broken.
        var reconnect = new Reconnect(() => id);
        Game.Root.Add(new Node("reconnect", reconnect));
        var events = new List<string>();
        reconnect.OnOpen.AddListener(open => events.Add(open ? "open" : "closed"));
        reconnect.OnLost.AddListener(() => events.Add("lost"));
        reconnect.OnEnter.AddListener(_ => events.Add("enter"));
        return (game, reconnect, events);
    }

    [Fact]
    public void After_a_broken_connection_the_player_enters_the_world_again()
    {
        var (game, _, events) = InWorld();
        // A deconstruction cannot declare a using variable, so this second name makes sure that
        // the game is disposed at the end of the test.
        using var _game = game;
        game.Realm.GameServers[0].DisconnectAll();
        // The reconnect starts after five seconds.
        game.Step(4);
        Assert.Equal(["lost", "open"], events);
        game.Step(3);
        // The window closes after the character has entered, so the player sees it until the world
        // is back.
        Assert.Equal(["lost", "open", "enter", "closed"], events);
        Assert.Equal("Corva", game.Player.Character!.Name);
        // The game sends the player's settings every time the character enters the world.
        Assert.NotEqual(0, game.CountSent(PacketCode.LIVE_GAME_SETTINGS));
    }

    [Fact]
    public void A_server_that_answers_no_pings_is_disconnected()
    {
        var (game, _, events) = InWorld();
        using var _game = game;
        // Longer than the timeout, with several checks in between, so answered pings must have
        // kept the connection alive.
        game.Step(50);
        Assert.Empty(events);
        // The timeout is 35 seconds, and is checked every 10 seconds.
        game.Realm.GameServers[0].IsSilent = true;
        game.Step(25);
        Assert.Empty(events);
        // The silence has now lasted 50 seconds. Even in the worst case, with a check just before
        // the timeout ends, the disconnect comes after 35 + 10 = 45.
        game.Step(25);
        Assert.Equal(["lost", "open"], events);
    }

    [Fact]
    public void A_reconnect_is_retried_until_the_player_cancels_it()
    {
        var (game, reconnect, events) = InWorld();
        using var _game = game;
        foreach (var server in game.Realm.Servers) server.IsDown = true;
        game.Realm.GameServers[0].DisconnectAll();
        game.Step(70);
        Assert.Equal(["lost", "open"], events);

        foreach (var server in game.Realm.Servers) server.IsDown = false;
        // The servers can be reached again, but the login breaks each time. This makes the retries
        // fast enough to test their limit: 30 seconds allow at most 30 logins.
        game.Realm.GameServers[0].DisconnectsAt = PacketCode.LOGIN;
        game.Sent.Clear();
        game.Step(30);
        // The game retries at most once a second.
        Assert.InRange(game.CountSent(PacketCode.LOGIN), 5, 30);
        Assert.Equal(["lost", "open"], events);

        reconnect.Cancel();
        // Twenty more seconds without a new event show that the cancel has ended the retries.
        game.Step(20);
        Assert.Equal(["lost", "open", "closed"], events);
        Assert.Equal([SceneID.Login], game.SceneRequests);
    }

    [Fact]
    public void A_channel_change_opens_no_reconnect_window()
    {
        var (game, _, events) = InWorld();
        using var _game = game;
        OutPacket.Create(PacketCode.CHANNEL_SELECT).AddUInt32(2).AddUInt16(game.Realm.GameServers[1].Port).Send();
        game.Step(1);
        // The old connection counts as lost here too, but the character enters the other server
        // within a second, before a window opens.
        Assert.Equal(["lost", "enter"], events);
        Assert.Equal(game.Realm.GameServers[1], game.Player.Server);
        Assert.Equal("", NetworkManager.ChannelChangeToken);
        // The player must have left the old server, or the realm would count two.
        Assert.Single(game.Realm.Players);
    }

    [Fact]
    public void A_failed_channel_change_leads_to_a_reconnect()
    {
        var (game, _, events) = InWorld();
        using var _game = game;
        game.Realm.GameServers[1].DisconnectsAt = PacketCode.SERVER_MOVE_AUTH;
        OutPacket.Create(PacketCode.CHANNEL_SELECT).AddUInt32(2).AddUInt16(game.Realm.GameServers[1].Port).Send();
        game.Step(9);
        // A channel change always closes the old connection. Here, the new one breaks too.
        Assert.Equal(["lost", "lost", "open", "enter", "closed"], events);
    }

    [Fact]
    public void A_connection_lost_during_a_logout_is_not_restored()
    {
        var (game, _, events) = InWorld();
        using var _game = game;
        var logout = new Logout();
        Game.Root.Add(new Node("logout", logout));
        var titles = new List<(string, bool)>();
        logout.OnCountdown.AddListener((title, isClosable) => titles.Add(($"{title}", isClosable)));

        Channels.RequestLogout.Invoke(LogoutKind.Login);
        game.Step(1);
        logout.Abandon();
        // Without Abandon, the realm would log the player out after three seconds.
        game.Step(4);
        Assert.Empty(game.SceneRequests);

        Channels.RequestLogout.Invoke(LogoutKind.Login);
        game.Step(1);
        // There is one entry for each request, so the abandoned countdown was not announced again.
        Assert.Equal([("Back to the login screen", true), ("Back to the login screen", true)], titles);
        Assert.Empty(game.SceneRequests);
        game.Realm.GameServers[0].DisconnectAll();
        // A tenth of a second is enough: with a logout pending, the loss leads straight to the
        // login scene, without the wait before a reconnect.
        game.Step(0.1);
        Assert.Equal(["lost"], events);
        Assert.Equal([SceneID.Login], game.SceneRequests);
    }
}
