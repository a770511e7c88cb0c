/*
 * Breaks one thing at a time, such as a silent server, a damaged download, a lost connection or a
 * repeated packet, and checks that the player can go on from there. Tests of the first screens use
 * Start, which can apply a fault before the first scene begins, while tests of the world begin in
 * town and cut the connection or change the realm there. The realm looks up its answers by packet
 * code, so a test removes, repeats or delays a reply by changing the entry for that code. Time is
 * simulated by stepping the game, and the seconds are chosen just below or above the timeout in
 * question.
 */
using Talveria.Client;
using Talveria.Client.Map;
using Talveria.Client.Social;
using Talveria.Client.Startup;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

/// <summary>After each failure, the player can continue, or sees a message and a button.</summary>
public sealed class StrandedTests
{
    /// <summary>
    /// Runs prepare before Scenes.Begin, so a fault set there already affects the first connection.
    /// A fault set after Start returns meets a game that has been running for three seconds. The
    /// caller must dispose the returned game.
    /// </summary>
    static TestGame Start(Action<TestGame>? prepare = null)
    {
        var game = new TestGame();
        Background.RunsOnMainThread = true;
        ConnectServerService.LauncherUrl = "";
        prepare?.Invoke(game);
        Scenes.Begin();
        game.Step(3);
        return game;
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_login_without_an_answer_ends_with_a_message(bool hangsUp)
    {
        using var game = Start();
        // The answer can be missing in two ways: the server hangs up when the login arrives, or it
        // keeps the connection and says nothing. Both must lead back to the LOGIN state with the
        // same message.
        if (hangsUp) game.Realm.ConnectServer.DisconnectsAt = PacketCodeCSS.NORMAL_LOGIN;
        else game.Realm.ConnectServer.IsSilent = true;
        var login = Game.Scene!.GetBelow<LoginHandler>()!;
        // The game keeps a silent connection as long as no request is open.
        game.Step(20);
        Assert.True(NetworkManagerCSS.IsConnected);

        // The shorter timeout of this request does not apply to the login.
        AssetLoader.LoadBundle("late", static _ => { });
        login.LogInAsGuest();
        if (!hangsUp)
        {
            // One second before the limit no message may be open, and the two seconds below end
            // one second past it. If the server hangs up, this wait is skipped and those two
            // seconds alone must be enough.
            game.Step(NetworkManagerCSS.LONG_TIMEOUT - 1);
            Assert.Empty(TestGame.OpenPopUps);
        }
        game.Step(2);
        Assert.Equal((LoginHandler.State.LOGIN, "The connection to the server was lost. Please try again."), (login.CurrentState, game.PopUp.Text));
    }

    [Fact]
    public void A_bundle_is_requested_again_after_a_reconnect()
    {
        using var game = Start();
        game.Realm.Web.Bundles.Put("late", InMemoryHttpServer.Zip(("A.txt", "a")));
        game.Realm.ConnectServer.IsSilent = true;
        Bundle? arrived = null;
        AssetLoader.LoadBundle("late", bundle => arrived = bundle);
        game.Step();
        // The limit of 12 seconds covers the ten until the timeout and leaves two for the
        // reconnect and the download.
        game.Realm.ConnectServer.IsSilent = false;
        // After ten seconds without an answer, the game reconnects and repeats the request.
        game.WaitUntil(() => arrived is not null, 12);
    }

    [Theory, InlineData(true), InlineData(false)]
    public void The_game_stays_connected_to_a_server_that_does_not_name_missing_bundles(bool refuses)
    {
        using var game = Start();
        // Without this entry the realm has no reply to a request for a bundle. Either the test
        // sends the refusal itself, or nothing comes and the game must give up on its own.
        game.Realm.ConnectPackets.Remove(PacketCodeCSS.BUNDLE_DATA);
        // During the first request, the game may reconnect until it has recognised such a server.
        RequestMissingBundle();
        var ends = 0;
        // The listener lives only as long as the using statement, so disconnects during the first
        // request are not counted.
        using (NetworkManagerCSS.OnDisconnect.Listen(() => ends++)) RequestMissingBundle();
        Assert.Equal(0, ends);

        // A request that was never sent does not count as refused.
        game.Realm.ConnectServer.DisconnectAll();
        game.Realm.ConnectServer.IsSilent = true;
        var isRefused = false;
        AssetLoader.LoadBundle("unsent", _ => isRefused = true);
        // Fifteen seconds are longer than the ten after which an unanswered request times out. The
        // callback must still not run, because the server never saw this request.
        game.Step(15);
        Assert.False(isRefused);

        void RequestMissingBundle()
        {
            const byte REFUSED = 1;
            var isAnswered = false;
            // The callback ignores its argument, so a result without a bundle counts as an answer
            // too. What matters is that the loader calls back at all, since a caller would
            // otherwise wait forever.
            AssetLoader.LoadBundle("missing", _ => isAnswered = true);
            game.Step();
            if (refuses) game.ReceiveCSS(PacketCodeCSS.BUNDLE_DATA, static packet => packet.AddUInt8(REFUSED));
            game.WaitUntil(() => isAnswered);
        }
    }

    [Fact]
    public void An_unreachable_server_is_shown_by_address_with_buttons_for_settings_and_quit()
    {
        using var game = Start(static game => game.Realm.ConnectServer.IsDown = true);
        game.Step(5);
        Assert.Contains($"127.0.0.1:{game.Realm.ConnectServer.Port}", game.Text("UpdateScreen/_troubleText"));
        game.Click("UpdateScreen/_settingsButton");
        Assert.True(game.Locate().Find<Element>("UISettings").IsOn);
        game.PressKey(Key.Escape);
        game.Click("UpdateScreen/_quitButton");
        Assert.True(Game.WantsToQuit);
    }

    [Fact]
    public void If_the_program_is_too_old_the_game_quits_once_the_download_page_has_opened()
    {
        const byte TOO_OLD = 1;

        // A silent server sends no bundle list of its own during the start, so the packet below
        // decides what the update screen shows.
        using var game = Start(static game => game.Realm.ConnectServer.IsSilent = true);
        game.Realm.ConnectServer.IsSilent = false;
        game.ReceiveCSS(PacketCodeCSS.UPDATE_BUNDLES, static packet =>
            packet.AddUInt8(TOO_OLD).AddString("").AddString("Too old").AddString("Get the new one").AddString("https://example.org/new"));
        // The browser is a static hook. Its value is kept here and put back for the second click,
        // whose address must appear in OpenedUrls. In between, the hook reports that no page has
        // opened, and the game must then stay open so that the button can be used again.
        var open = AppHelper.Browser;
        AppHelper.Browser = static _ => Task.FromResult(false);
        game.Click("UpdateScreen/_updateRequiredButton");
        game.Step(0.5);
        Assert.StartsWith("No page has opened", game.PopUp.Text);
        Assert.False(Game.WantsToQuit);

        game.PopUp.Hide();
        AppHelper.Browser = open;
        game.Click("UpdateScreen/_updateRequiredButton");
        game.Step(0.5);
        Assert.Equal(["https://example.org/new"], game.OpenedUrls);
        Assert.True(Game.WantsToQuit);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_damaged_database_is_downloaded_until_it_is_intact(bool isArchive)
    {
        // With isArchive, the archive can be read but the XML inside it breaks off. Without it,
        // three bytes are sent that are no archive at all.
        using var game = Start(game => game.Realm.Web.Bundles.Put("database", isArchive ? InMemoryHttpServer.Zip(("Text.xml", "<t")) : [1, 2, 3]));
        game.Step(20);
        Assert.Contains("are damaged", game.Text("UpdateScreen/_troubleText"));
        Assert.True(game.Find<Button>("UpdateScreen/_quitButton").IsOn);

        game.Realm.Web.Bundles.Put("database", InMemoryHttpServer.Zip(("Text.xml", "<t><t id=\"5\">Low tide</t></t>")));
        // Nothing is clicked here: the game must fetch the repaired bundle by its own retry and go
        // on to the login.
        game.WaitUntil(static () => SceneLoader.IsLogin);
        Assert.Equal("Low tide", TextManager.GetText(5));
        // A damaged archive may be a download error, so only a damaged file in an intact archive is reported.
        Assert.Equal(isArchive, game.TakeErrors().Count > 0);
    }

    /// <summary>
    /// The faults strike at different depths: "host" lets each request fail, "archive" delivers a
    /// cut file, and "scene" delivers a readable archive with broken JSON in it. The last value
    /// tells whether the player waits for the retry or goes back to the login.
    /// </summary>
    [Theory]
    [InlineData("host", "has failed", true)]
    [InlineData("host", "has failed", false)]
    [InlineData("archive", "are damaged", true)]
    [InlineData("scene", "are damaged", true)]
    public void A_failed_map_download_is_retried_until_the_player_leaves(string fault, string text, bool waits)
    {
        using var game = TestGame.InTown();
        var web = game.Realm.Web;
        var findOpenBundle = BundleCache.FindOpenBundle!;
        var intact = web.Bundles.Read("world2")!;
        // The game must download this map. All other bundles are already open.
        BundleCache.FindOpenBundle = id => id == "world2" ? null : findOpenBundle(id);
        // The realm itself reads the map on this command, so the bundle must be intact until then.
        game.Command("warp 2");
        if (fault == "host") web.RequestsToFail = int.MaxValue;
        else web.Bundles.Put("world2", fault == "archive" ? intact[..^30] : InMemoryHttpServer.Zip(("Scene.json", "{")));
        game.Step(20);
        Assert.True(WorldManager.IsLoading);
        Assert.Contains(text, game.Text("WorldLoading/_troubleText"));

        // Both repairs are made in all cases, as the one that does not fit the fault changes
        // nothing. The bundle must be the same intact one as before, or the map could not load.
        web.RequestsToFail = 0;
        web.Bundles.Put("world2", intact);
        if (!waits) game.Click("WorldLoading/_backButton");
        game.WaitUntil(() => waits ? WorldManager.GetMapScene() is not null && !WorldManager.IsLoading : SceneLoader.IsLogin);
        Assert.Equal(fault == "scene", game.TakeErrors().Count > 0);
    }

    [Theory, InlineData(true), InlineData(false)]
    public void The_game_reconnects_if_a_game_server_stops_answering_after_the_login(bool isMove)
    {
        using var game = TestGame.InTown();
        // The realm receives the request for the character list but does not act on it. The
        // connection therefore stands while the game waits, and only a timeout can free it. The
        // code is ignored until the 28 seconds are over, so that the next attempt can succeed.
        game.IgnoredCodes.Add(PacketCode.CHARACTER_LIST);
        if (isMove) game.Command("move 2");
        else game.CutConnection();
        // A few seconds for the reconnect, and twenty until the silent server times out.
        game.Step(28);
        game.IgnoredCodes.Clear();
        game.AwaitReconnect();
    }

    [Fact]
    public void A_duplicate_character_list_does_not_enter_the_world_twice()
    {
        using var game = TestGame.InTown();
        // Keeps the normal answer and wraps it, so that one request brings two lists. Each list
        // could make the game select a character, and the second selection would enter the world
        // again.
        var list = game.Realm.GamePackets[PacketCode.CHARACTER_LIST];
        game.Realm.GamePackets[PacketCode.CHARACTER_LIST] = list with
        {
            Run = (player, packet) =>
            {
                list.Run(player, packet);
                list.Run(player, packet);
            },
        };
        game.CutConnection();
        // Forgets the packets sent before, including the selection from the first entry into town,
        // so that the count covers the reconnect only.
        game.Sent.Clear();
        game.AwaitReconnect();
        Assert.Equal(1, game.CountSent(PacketCode.CHARACTER_SELECT));
    }

    [Fact]
    public void A_late_character_list_is_ignored_in_the_world()
    {
        using var game = TestGame.InTown();
        game.Sent.Clear();
        // Asks for the list while the character is already in the world, so the answer comes when
        // nothing waits for it.
        OutPacket.SendSimple(PacketCode.CHARACTER_LIST);
        game.Step(1);
        Assert.Equal((0, true), (game.CountSent(PacketCode.CHARACTER_SELECT), SceneLoader.IsGameplay));
    }

    [Fact]
    public void A_logout_that_the_server_does_not_complete_can_be_cancelled()
    {
        using var game = TestGame.InTown();
        const int WAIT_SECONDS = 5;
        const bool IS_CLOSABLE = false;
        game.Receive(PacketCode.LOGOUT, static packet => packet
            .AddUInt8((byte)LogoutKind.CharacterSelect).AddUInt8(Logout.WAIT).AddInt32(WAIT_SECONDS).AddBool(IS_CLOSABLE));
        // Six seconds in, the announced wait of five is over, but the button is still off. It must
        // work after sixteen.
        game.Step(WAIT_SECONDS + 1);
        Assert.False(game.Find<Button>("UILogout/_cancelButton").IsOn);
        // After ten more seconds without an answer, the logout can be cancelled.
        game.Step(10);
        game.Click("UILogout/_cancelButton");
        // An inventory that opens by key shows that the cancelled logout no longer blocks the
        // player's input.
        game.PressKey(Key.I);
        Assert.True(UIWindow.IsWindowOpen(WindowId.Inventory));
    }

    [Theory, InlineData(Key.Escape), InlineData(Key.Enter)]
    public void A_message_without_buttons_can_be_closed(Key key)
    {
        using var game = TestGame.InTown();
        var settings = game.Open<UISettings>().Node.Get<UIWindow>()!;
        PopUp.Show(new PopUpData { TypePopUp = PopUpType.CLEAN, Content = "Wait" });
        // A new message ignores keys at first, because they may be meant for the previous window.
        game.Step(0.5);
        game.PressKey(key);
        // Reading PopUp throws if no message is open, which proves here that the key has closed
        // it. The same key must not reach the settings behind it, which need an Escape of their
        // own.
        Assert.Throws<GameDriverException>(() => game.PopUp);
        Assert.True(settings.IsOpen);
        game.PressKey(Key.Escape);
        Assert.False(settings.IsOpen);
    }

    [Fact]
    public void No_packet_removes_the_players_character()
    {
        using var game = TestGame.InTown();
        var me = ViewportManager.Me!;
        // Both packets carry the ID of the player's own character: the first could replace it with
        // a creature, the second could remove it. Assert.Same compares references, so a new unit
        // with the same ID would fail as well.
        game.Receive(PacketCode.VIEWPORT_CREATURE, packet => packet.AddUInt32(me.ID));
        Assert.Same(me, ViewportManager.FindUnit(me.ID));
        game.Receive(PacketCode.VIEWPORT_REMOVE, packet => packet.AddBool(false).AddUInt32(me.ID));
        Assert.Same(me, ViewportManager.FindUnit(me.ID));
    }

    [Fact]
    public void A_new_password_is_used_for_reconnects_and_remembered()
    {
        using var game = TestGame.InTown();
        // Stores the old password first, so that reading the new one at the end proves that the
        // entry was overwritten.
        RememberedLogin.Write(TestGame.ACCOUNT, TestGame.PASSWORD);
        // The reconnect changes the token, which must be sent with the new password.
        game.CutConnection();
        game.AwaitReconnect();
        game.Open<UIAccountMgr>().Type("_passwordInput", "high tide").Type("_passwordAgainInput", "high tide").Click("_passwordButton");
        game.Accept();
        game.CutConnection();
        game.AwaitReconnect();
        Assert.Equal((TestGame.ACCOUNT, "high tide"), RememberedLogin.Read());

        // Changes the password in the realm only. The game still reconnects with the old one, is
        // turned away, and must end at the login with a message.
        game.Player.Account!.Password = "changed elsewhere";
        game.CutConnection();
        game.WaitUntil(static () => SceneLoader.IsLogin);
        Assert.Equal(Reconnect.ConnectionLost, game.PopUp.Text);
    }

    [Theory, InlineData(true), InlineData(false)]
    public void A_reconnect_logs_in_only_once_even_if_the_server_is_slow(bool hasGreeted)
    {
        using var game = TestGame.InTown();
        // Without a greeting, the connect server is silent and its open connection is dropped, so
        // the game meets the silence before it can send a login. With a greeting, only the answer
        // to the login is slow.
        game.Realm.ConnectServer.IsSilent = !hasGreeted;
        if (!hasGreeted) game.Realm.ConnectServer.DisconnectAll();
        // The server may take up to thirty seconds for a login.
        DelayLogins(game, 25);
        game.CutConnection();
        // Forty seconds are well past the 25 of the delayed answer, so a game that lost patience
        // would have sent a second login by then.
        game.Step(40);
        game.Realm.ConnectServer.IsSilent = false;
        game.Step(20);
        game.AwaitReconnect();
        Assert.Single(game.SentCSS, static packet => packet.Code == PacketCodeCSS.NORMAL_LOGIN);
    }

    static void DelayLogins(TestGame game, double seconds) => Delay(game, game.Realm.ConnectPackets, PacketCodeCSS.NORMAL_LOGIN, seconds);

    /// <summary>
    /// Replaces the answer to a code with a copy that runs the old one after some simulated
    /// seconds. The old answer is read before the entry changes, so the copy calls it and not
    /// itself. If the player's session has ended by then, the reply is dropped, as it belongs to a
    /// connection that is gone. The code must already have an answer, or the lookup throws.
    /// </summary>
    static void Delay(TestGame game, Dictionary<ushort, Answer> answers, ushort code, double seconds)
    {
        var answer = answers[code];
        answers[code] = answer with
        {
            Run = (player, packet) => game.Realm.Later(seconds, () => { if (player.Server.Sessions.Contains(player)) answer.Run(player, packet); }),
        };
    }

    [Fact]
    public void A_reconnect_succeeds_on_a_slow_game_server()
    {
        using var game = TestGame.InTown();
        // The timeout is twenty seconds at first, and forty for the next attempt.
        Delay(game, game.Realm.GamePackets, PacketCode.CHARACTER_SELECT, 25);
        game.CutConnection();
        game.AwaitReconnect();
    }

    [Fact]
    public void After_cancelling_a_reconnect_the_player_can_use_another_account()
    {
        using var game = TestGame.InTown();
        game.Realm.Accounts.Add("odrec", "saltwater");
        DelayLogins(game, 5);
        game.CutConnection();
        game.Step(6);
        game.Click("UIReconnect/_cancelButton");
        game.WaitUntil(static () => SceneLoader.IsLogin);
        game.Step(0.3);

        var login = Game.Scene!.GetBelow<LoginHandler>()!;
        login.Login[LoginField.Account] = "odrec";
        login.Login[LoginField.Password] = "saltwater";
        login.Submit();
        // Seven seconds are enough for the new login, which is delayed by five like the cancelled
        // one.
        game.Step(7);
        Assert.Equal("odrec", LoginData.Account);
    }

    [Fact]
    public void Of_two_requests_with_the_same_code_only_the_last_one_is_queued()
    {
        using var game = Start(static game => game.Realm.ConnectServer.IsSilent = true);
        // Both packets are created while the server is silent, so they have to wait. The second
        // takes the place of the first, and the server must get "high" alone.
        foreach (var tenant in (string[])["low", "high"]) OutPacket.Create(PacketCodeCSS.SERVER_SELECT).AddString(tenant).SendCSS();
        game.Realm.ConnectServer.IsSilent = false;
        game.Step(12);
        Assert.Equal("high", Assert.Single(game.SentCSS, static packet => packet.Code == PacketCodeCSS.SERVER_SELECT).GetString());
    }

    [Fact]
    public void Each_server_has_its_own_remembered_login()
    {
        using var game = new TestGame();
        RememberedLogin.Write("corva", "low tide");
        RememberedLogin.Server = "elsewhere:44407";
        Assert.Equal(("", ""), RememberedLogin.Read());
        // Writing a login for the second server must leave that of the first intact, which the
        // last Read checks.
        RememberedLogin.Write("odrec", "salt");
        RememberedLogin.Server = "";
        Assert.Equal(("corva", "low tide"), RememberedLogin.Read());
    }

    [Theory]
    [InlineData("soon", true)]
    [InlineData("late", false)]
    [InlineData("after a logout", false)]
    [InlineData("without a page", false)]
    public void A_browser_login_is_accepted_only_within_an_hour_of_opening_the_page(string when, bool isAccepted)
    {
        using var game = TestGame.Online();
        // Without an endpoint there is no page to open, so a login that arrives later has nothing
        // to belong to and is refused.
        FakeBrowser.SocialEndpoint = when == "without a page" ? "" : "https://ribwater.org/";
        FakeBrowser.InitSocial(LoginDataType.Google, accountManager: true);
        if (when == "after a logout") LoginData.ClearData();
        // The login expires after an hour.
        game.Step(60 * (when == "late" ? 61 : 10));
        Assert.Equal(isAccepted, FakeBrowser.Complete(LoginDataType.Google, new("7", ""), accountManager: true));
        Assert.Equal(when == "late", game.PopUps.Any(static box => $"{box.Content}".Contains("took too long")));
    }

    [Fact]
    public void Extremely_long_names_titles_and_messages_are_truncated()
    {
        using var game = TestGame.InTown();
        var plate = Game.Root.All<Name3D>()[0];
        var longText = new string('a', 200_000);
        plate.SetName(longText);
        // A short format can also produce a huge text: this one pads its value to 900,000
        // characters, and "{0:D900000}" below writes as many digits. Limiting the length of the
        // input would therefore not be enough.
        plate.SetTitle(1, "{0,900000}");
        plate.SetDialog(longText, 1);
        plate.SetTeam(Color.White, longText, []);
        var id = 0u;
        using (ChatManager.AddMessageEvent.Listen(added => id = added)) ChatManager.Instance.AddMessage(ChatType.System, longText, longText, Color.White);
        Assert.All([plate.Name, plate.Dialog, plate.Guild, ChatManager.Instance.FindMessage(id)!.Text, MyUtil.BuildString("{0:D900000}", 1)],
            static text => Assert.InRange(text.Length, 1, 3000));
        // The invalid title is reported to the server.
        Assert.Contains(nameof(Name3D), Assert.Single(game.TakeErrors()));
    }
}
