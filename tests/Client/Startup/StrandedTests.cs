using Talveria.Client;
using Talveria.Client.Map;
using Talveria.Client.Social;
using Talveria.Client.Startup;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

/// <summary>Whatever fails, the player is told, and has something to press.</summary>
public sealed class StrandedTests
{
    static TestGame Start(Action<TestGame>? prepare = null)
    {
        var game = new TestGame();
        Background.IsInStep = true;
        ConnectServerService.LauncherUrl = "";
        prepare?.Invoke(game);
        Scenes.Begin();
        game.Step(3);
        return game;
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_login_that_loses_its_server_says_so(bool hangsUp)
    {
        using var game = Start();
        if (hangsUp) game.Realm.ConnectServer.HangsUpAt = PacketCodeCSS.NORMAL_LOGIN;
        else game.Realm.ConnectServer.IsSilent = true;
        var login = Game.Scene!.GetBelow<LoginHandler>()!;
        // A server may be silent while nobody waits for an answer.
        game.Step(20);
        Assert.True(NetworkManagerCSS.IsConnected);

        // A request with less patience does not cut the wait of the login short.
        AssetLoader.LoadBundle("late", static _ => { });
        login.LogInAsGuest();
        if (!hangsUp)
        {
            game.Step(NetworkManagerCSS.LONG_PATIENCE - 1);
            Assert.Empty(TestGame.Boxes);
        }
        game.Step(2);
        Assert.Equal((LoginHandler.State.LOGIN, "The connection to the server was lost. Please try again."), (login.CurrentState, game.PopUp.Text));
    }

    [Fact]
    public void A_question_for_a_bundle_outlives_a_dead_link()
    {
        using var game = Start();
        game.Realm.Web.Bundles.Put("late", MemoryWeb.Zip(("A.txt", "a")));
        game.Realm.ConnectServer.IsSilent = true;
        Bundle? arrived = null;
        AssetLoader.LoadBundle("late", bundle => arrived = bundle);
        game.Step();
        game.Realm.ConnectServer.IsSilent = false;
        // After ten silent seconds the game hangs up, and asks anew on the next link.
        game.Until(() => arrived is not null, 12);
    }

    [Theory, InlineData(true), InlineData(false)]
    public void A_server_that_does_not_name_the_bundles_it_lacks_keeps_its_link(bool refuses)
    {
        using var game = Start();
        game.Realm.ConnectPackets.Remove(PacketCodeCSS.BUNDLE_DATA);
        // The first question may cost some links, until the game knows how this server refuses.
        Ask();
        var ends = 0;
        using (NetworkManagerCSS.OnDisconnect.Listen(() => ends++)) Ask();
        Assert.Equal(0, ends);

        // A request that never went out does not count as refused.
        game.Realm.ConnectServer.HangUp();
        game.Realm.ConnectServer.IsSilent = true;
        var isRefused = false;
        AssetLoader.LoadBundle("unasked", _ => isRefused = true);
        game.Step(15);
        Assert.False(isRefused);

        void Ask()
        {
            const byte REFUSED = 1;
            var isAnswered = false;
            AssetLoader.LoadBundle("lacking", _ => isAnswered = true);
            game.Step();
            if (refuses) game.ReceiveCSS(PacketCodeCSS.BUNDLE_DATA, static packet => packet.AddUInt8(REFUSED));
            game.Until(() => isAnswered);
        }
    }

    [Fact]
    public void A_dead_address_is_named_with_settings_and_a_way_out()
    {
        using var game = Start(static game => game.Realm.ConnectServer.IsDown = true);
        game.Step(5);
        Assert.Contains($"127.0.0.1:{game.Realm.ConnectServer.Port}", game.Text("UpdateScreen/_troubleText"));
        game.Click("UpdateScreen/_settingsButton");
        Assert.True(game.Look().Find<Element>("UISettings").IsOn);
        game.Strike(Key.Escape);
        game.Click("UpdateScreen/_quitButton");
        Assert.True(Game.WantsToQuit);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_damaged_database_is_fetched_until_it_is_sound(bool isArchive)
    {
        using var game = Start(game => game.Realm.Web.Bundles.Put("database", isArchive ? MemoryWeb.Zip(("Text.xml", "<t")) : [1, 2, 3]));
        game.Step(20);
        Assert.Contains("are damaged", game.Text("UpdateScreen/_troubleText"));
        Assert.True(game.Find<Button>("UpdateScreen/_quitButton").IsOn);

        game.Realm.Web.Bundles.Put("database", MemoryWeb.Zip(("Text.xml", "<t><t id=\"5\">Low tide</t></t>")));
        game.Until(static () => SceneLoader.IsLogin);
        Assert.Equal("Low tide", TextManager.GetText(5));
        // Only a damaged file in a sound archive is the maker's fault, and reported.
        Assert.Equal(isArchive, game.TakeErrors().Count > 0);
    }

    [Theory]
    [InlineData("host", "has failed", true)]
    [InlineData("host", "has failed", false)]
    [InlineData("archive", "are damaged", true)]
    [InlineData("scene", "are damaged", true)]
    public void A_map_that_does_not_come_is_tried_again_until_the_player_leaves(string fault, string text, bool waits)
    {
        using var game = TestGame.InTown();
        var web = game.Realm.Web;
        var atHand = BundleCache.FindAtHand!;
        var sound = web.Bundles.Read("world2")!;
        // This map alone must come from the host.
        BundleCache.FindAtHand = id => id == "world2" ? null : atHand(id);
        // The realm reads its own copy at this command, so the bundle can be broken afterwards.
        game.Command("warp 2");
        if (fault == "host") web.Failures = int.MaxValue;
        else web.Bundles.Put("world2", fault == "archive" ? sound[..^30] : MemoryWeb.Zip(("Scene.json", "{")));
        game.Step(20);
        Assert.True(WorldManager.IsLoading);
        Assert.Contains(text, game.Text("WorldLoading/_troubleText"));

        web.Failures = 0;
        web.Bundles.Put("world2", sound);
        if (!waits) game.Click("WorldLoading/_backButton");
        game.Until(() => waits ? WorldManager.GetMapScene() is not null && !WorldManager.IsLoading : SceneLoader.IsLogin);
        Assert.Equal(fault == "scene", game.TakeErrors().Count > 0);
    }

    [Theory, InlineData(true), InlineData(false)]
    public void A_game_server_that_lets_the_player_in_and_says_no_more_counts_as_gone(bool isMove)
    {
        using var game = TestGame.InTown();
        game.Unanswered.Add(PacketCode.CHARACTER_LIST);
        if (isMove) game.Command("move 2");
        else game.CutLink();
        // A few seconds until the game comes back, and twenty until it hangs up on the silent server.
        game.Step(28);
        game.Unanswered.Clear();
        game.ComeBack();
    }

    [Fact]
    public void A_server_that_answers_twice_lets_the_player_in_once()
    {
        using var game = TestGame.InTown();
        var list = game.Realm.GamePackets[PacketCode.CHARACTER_LIST];
        game.Realm.GamePackets[PacketCode.CHARACTER_LIST] = list with
        {
            Run = (player, packet) =>
            {
                list.Run(player, packet);
                list.Run(player, packet);
            },
        };
        game.CutLink();
        game.Sent.Clear();
        game.ComeBack();
        Assert.Equal(1, game.CountSent(PacketCode.CHARACTER_SELECT));
    }

    [Fact]
    public void A_late_list_of_characters_takes_nobody_out_of_the_world()
    {
        using var game = TestGame.InTown();
        game.Sent.Clear();
        OutPacket.SendSimple(PacketCode.CHARACTER_LIST);
        game.Step(1);
        Assert.Equal((0, true), (game.CountSent(PacketCode.CHARACTER_SELECT), SceneLoader.IsGameplay));
    }

    [Fact]
    public void A_player_whom_the_server_forgets_to_let_go_can_stay()
    {
        using var game = TestGame.InTown();
        const int WAIT_SECONDS = 5;
        const bool IS_CLOSABLE = false;
        game.Receive(PacketCode.LOGOUT, static packet => packet
            .AddUInt8((byte)LogoutKind.CharacterSelect).AddUInt8(Logout.WAIT).AddInt32(WAIT_SECONDS).AddBool(IS_CLOSABLE));
        game.Step(WAIT_SECONDS + 1);
        Assert.False(game.Find<Button>("UILogout/_cancelButton").IsOn);
        // If the server says nothing for ten more seconds, it must have forgotten the player.
        game.Step(10);
        game.Click("UILogout/_cancelButton");
        game.Strike(Key.I);
        Assert.True(UIWindow.IsWindowOpen(WindowId.Inventory));
    }

    [Theory, InlineData(Key.Escape), InlineData(Key.Enter)]
    public void A_box_without_buttons_can_be_closed(Key key)
    {
        using var game = TestGame.InTown();
        var settings = game.Open<UISettings>().Node.Get<UIWindow>()!;
        PopUp.Show(new PopUpData { TypePopUp = PopUpType.CLEAN, Content = "Wait" });
        // A box hears no key that was meant for what stood there before.
        game.Step(0.5);
        game.Strike(key);
        Assert.Throws<VisitException>(() => game.PopUp);
        Assert.True(settings.IsOpen);
        game.Strike(Key.Escape);
        Assert.False(settings.IsOpen);
    }

    [Fact]
    public void No_packet_takes_the_own_character_away()
    {
        using var game = TestGame.InTown();
        var me = ViewportManager.Me!;
        game.Receive(PacketCode.VIEWPORT_CREATURE, packet => packet.AddUInt32(me.ID));
        Assert.Same(me, ViewportManager.FindUnit(me.ID));
        game.Receive(PacketCode.VIEWPORT_REMOVE, packet => packet.AddBool(false).AddUInt32(me.ID));
        Assert.Same(me, ViewportManager.FindUnit(me.ID));
    }

    [Fact]
    public void A_new_password_serves_the_reconnect_and_the_next_start()
    {
        using var game = TestGame.InTown();
        RememberedLogin.Write(TestGame.ACCOUNT, TestGame.PASSWORD);
        // The reconnect brings a new token, which must go with the new password.
        game.CutLink();
        game.ComeBack();
        game.Open<UIAccountMgr>().Type("_passwordInput", "high tide").Type("_passwordAgainInput", "high tide").Click("_passwordButton");
        game.Accept();
        game.CutLink();
        game.ComeBack();
        Assert.Equal((TestGame.ACCOUNT, "high tide"), RememberedLogin.Read());

        game.Player.Account!.Password = "changed elsewhere";
        game.CutLink();
        game.Until(static () => SceneLoader.IsLogin);
        Assert.Equal(Reconnect.Lost, game.PopUp.Text);
    }

    [Theory, InlineData(true), InlineData(false)]
    public void The_way_back_logs_in_once_however_long_the_server_takes(bool hasGreeted)
    {
        using var game = TestGame.InTown();
        game.Realm.ConnectServer.IsSilent = !hasGreeted;
        if (!hasGreeted) game.Realm.ConnectServer.HangUp();
        // The server may take up to thirty seconds for a login.
        DelayLogins(game, 25);
        game.CutLink();
        game.Step(40);
        game.Realm.ConnectServer.IsSilent = false;
        game.Step(20);
        game.ComeBack();
        Assert.Single(game.SentCSS, static packet => packet.Code == PacketCodeCSS.NORMAL_LOGIN);
    }

    static void DelayLogins(TestGame game, double seconds) => Delay(game, game.Realm.ConnectPackets, PacketCodeCSS.NORMAL_LOGIN, seconds);

    static void Delay(TestGame game, Dictionary<ushort, Answer> answers, ushort code, double seconds)
    {
        var answer = answers[code];
        answers[code] = answer with
        {
            Run = (player, packet) => game.Realm.Later(seconds, () => { if (player.Server.Sessions.Contains(player)) answer.Run(player, packet); }),
        };
    }

    [Fact]
    public void A_game_server_that_takes_its_time_lets_the_player_back_in()
    {
        using var game = TestGame.InTown();
        // The game hangs up after twenty seconds, but the next time after forty.
        Delay(game, game.Realm.GamePackets, PacketCode.CHARACTER_SELECT, 25);
        game.CutLink();
        game.ComeBack();
    }

    [Fact]
    public void A_player_who_gives_up_waiting_can_come_back_as_somebody_else()
    {
        using var game = TestGame.InTown();
        game.Realm.Accounts.Add("odrec", "saltwater");
        DelayLogins(game, 5);
        game.CutLink();
        game.Step(6);
        game.Click("UIReconnect/_cancelButton");
        game.Until(static () => SceneLoader.IsLogin);
        game.Step(0.3);

        var login = Game.Scene!.GetBelow<LoginHandler>()!;
        login.Login[LoginField.Account] = "odrec";
        login.Login[LoginField.Password] = "saltwater";
        login.Submit();
        game.Step(7);
        Assert.Equal("odrec", LoginData.Account);
    }

    [Fact]
    public void Of_two_wishes_for_an_absent_server_the_later_one_counts()
    {
        using var game = Start(static game => game.Realm.ConnectServer.IsSilent = true);
        foreach (var tenant in (string[])["low", "high"]) OutPacket.Create(PacketCodeCSS.SERVER_SELECT).AddString(tenant).SendCSS();
        game.Realm.ConnectServer.IsSilent = false;
        game.Step(12);
        Assert.Equal("high", Assert.Single(game.SentCSS, static packet => packet.Code == PacketCodeCSS.SERVER_SELECT).GetString());
    }

    [Fact]
    public void A_remembered_login_belongs_to_its_server()
    {
        using var game = new TestGame();
        RememberedLogin.Write("corva", "low tide");
        RememberedLogin.Server = "elsewhere:44407";
        Assert.Equal(("", ""), RememberedLogin.Read());
        RememberedLogin.Write("odrec", "salt");
        RememberedLogin.Server = "";
        Assert.Equal(("corva", "low tide"), RememberedLogin.Read());
    }

    [Theory]
    [InlineData("soon", true)]
    [InlineData("late", false)]
    [InlineData("after a logout", false)]
    [InlineData("without a page", false)]
    public void A_link_from_the_browser_counts_only_for_a_player_who_just_opened_the_page(string when, bool counts)
    {
        using var game = TestGame.Online();
        FakeBrowser.SocialEndpoint = when == "without a page" ? "" : "https://ribwater.org/";
        FakeBrowser.InitSocial(LoginDataType.Google, accountManager: true);
        if (when == "after a logout") LoginData.ClearData();
        // The player has an hour.
        game.Step(60 * (when == "late" ? 61 : 10));
        Assert.Equal(counts, FakeBrowser.Complete(LoginDataType.Google, new("7", ""), accountManager: true));
        Assert.Equal(when == "late" ? 1 : 0, game.PopUps.Count);
    }

    [Fact]
    public void Endless_names_titles_and_lines_are_cut()
    {
        using var game = TestGame.InTown();
        var plate = Game.Root.All<Name3D>()[0];
        var endless = new string('a', 200_000);
        plate.SetName(endless);
        plate.SetTitle(1, "{0,900000}");
        plate.SetDialog(endless, 1);
        plate.SetTeam(Color.White, endless, []);
        var id = 0u;
        using (ChatManager.AddMessageEvent.Listen(added => id = added)) ChatManager.Instance.AddMessage(ChatType.System, endless, endless, Color.White);
        Assert.All([plate.Name, plate.Dialog, plate.Guild, ChatManager.Instance.FindMessage(id)!.Text, MyUtil.BuildString("{0:D900000}", 1)],
            static text => Assert.InRange(text.Length, 1, 3000));
        // The server hears of the broken title.
        Assert.Contains(nameof(Name3D), Assert.Single(game.TakeErrors()));
    }
}
