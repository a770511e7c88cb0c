using Talveria.Client;
using Talveria.Client.Startup;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

/// <summary>The way from the first start into the world, as a player goes it: by the controls on the screen.</summary>
public sealed class EntryTests : IDisposable
{
    readonly TestGame _game = new();

    public EntryTests()
    {
        ConnectServerService.LauncherUrl = _game.Realm.Web.LauncherUrl;
        Scenes.Begin();
        _game.Until(static () => SceneLoader.IsLogin);
        _game.Step(0.5);
    }

    public void Dispose() => _game.Dispose();

    void LogIn(string account = "corva", string password = "low tide")
    {
        if (_game.Realm.Accounts.Find(account) is null) _game.Realm.Accounts.Add(account, "low tide");
        _game.Type("LoginScreen/_usernameInput", account);
        _game.Type("LoginScreen/_passwordInput", password);
        _game.Click("LoginScreen/_loginButton");
        _game.Step(0.2);
    }

    void EnterChannel()
    {
        LogIn();
        _game.Click("UIChannel/_selectButton");
        _game.Until(static () => SceneLoader.IsCharacterCreate);
        _game.Step(0.5);
    }

    void Create(string name)
    {
        _game.Type("Qel_CharacterCreate/_nameInput", name);
        _game.Click("Qel_CharacterCreate/_createButton");
        _game.Step(1);
    }

    [Fact]
    public void The_first_start_leads_into_the_world()
    {
        _game.Click("LoginScreen/_registerButton");
        foreach (var word in (string[])["corva", "corva@ribwater.org", "low tide", "low tide"])
        {
            Game.Input.Type(word);
            _game.Step();
            _game.Strike(Key.Tab);
        }
        _game.Click("LoginScreen/_registerConfirmButton");
        _game.Step(0.5);
        _game.Click("UIChannel/_selectButton");
        _game.Until(static () => SceneLoader.IsCharacterCreate);
        _game.Step(0.5);

        // While the figure changes, no frame shows two of them, or half of one.
        _game.Click($"Qel_CharacterCreate/class{CharacterClass.Elf}");
        for (var frames = 0; frames < 30; frames++)
        {
            var figure = Assert.Single(Game.Root.All<WorldPlayer>(), static figure => figure.Node.ActiveInTree);
            Assert.True(figure.IsWhole);
            Assert.InRange((CharacterAction)figure.CurrentAction, CharacterAction.CharacterCreateIdle01, CharacterAction.CharacterCreateIdle02);
            _game.Step();
        }

        Create("Corva");
        Assert.True(SceneLoader.IsCharacterSelect);
        _game.Look().DoubleClick("Qel_CharacterSelect/Corva");
        _game.Until(static () => ViewportManager.Me is not null);
        Assert.Equal(("Corva", CharacterClass.Elf), (UserManager.Name, CharacterManager.ClassData.Id));
        Assert.NotEqual(0, _game.CountSent(PacketCode.LOADED_WORLD_SCENE));
    }

    [Fact]
    public void Further_clicks_on_the_way_into_a_channel_change_nothing()
    {
        LogIn();
        var button = _game.Find<Button>("UIChannel/_selectButton");
        button.Click();
        _game.Until(() => _game.CountSent(PacketCode.LOGIN) > 0);
        _game.Step();
        for (var frames = 0; SceneLoader.IsLogin && frames < 60; frames++)
        {
            _game.Step();
            if (SceneLoader.IsLogin) button.Click();
        }
        _game.Step(15);
        Assert.True(SceneLoader.IsCharacterCreate);
    }

    [Fact]
    public void An_incomplete_form_says_so_or_leads_to_its_empty_field()
    {
        _game.Click("LoginScreen/_loginButton");
        Assert.Equal("Please fill in the empty fields.", _game.LastBox);
        _game.Type("LoginScreen/_usernameInput", "corva");
        _game.Strike(Key.Enter);
        Assert.True(_game.Find<TextField>("LoginScreen/_passwordInput").HasFocus);
        Assert.Single(_game.PopUps);
    }

    [Fact]
    public void A_refused_login_says_why_and_keeps_what_was_typed()
    {
        LogIn(password: "high tide");
        Assert.Equal("Account or password is wrong.", _game.LastBox);
        Assert.True(SceneLoader.IsLogin);
        _game.Accept();
        Assert.Equal("corva", _game.Look().Find<TextField>("LoginScreen/_usernameInput").Text);

        _game.Type("LoginScreen/_passwordInput", "low tide");
        _game.Click("LoginScreen/_loginButton");
        _game.Step(0.2);
        Assert.True(_game.Look().Find<UIWindow>("UIChannel").IsOpen);
    }

    [Fact]
    public void A_forgotten_password_is_changed_and_the_player_types_on_when_the_boxes_are_closed()
    {
        // Only the machine that made an account can change a forgotten password.
        _game.Realm.Accounts.Add("corva", "low tide").DeviceId = _game.Realm.ConnectServer.Sessions[^1].DeviceId;
        void Fill(params string[] words)
        {
            foreach (var word in words)
            {
                Game.Input.Type(word);
                _game.Step();
                _game.Strike(word == words[^1] ? Key.Enter : Key.Tab);
            }
        }

        _game.Click("LoginScreen/_passwordRecoveryButton");
        Fill("corva", "high tide", "high tied");
        Assert.Equal("The two passwords are not the same.", _game.LastBox);

        _game.Accept();
        // These two keys delete the last word.
        _game.Strike(Key.Backspace, Key.LeftControl);
        Fill("tide");
        Assert.Equal("Change password", $"{_game.PopUps[^1].Title}");

        _game.Accept();
        Fill("high tide");
        _game.Step(0.2);
        Assert.True(_game.Find<UIWindow>("UIChannel").IsOpen);
    }

    [Fact]
    public void Enter_answers_a_box_before_it_sends_the_form_below_again()
    {
        _game.Click("LoginScreen/_registerButton");
        foreach (var word in (string[])["corva", "corva@ribwater.org", "low tide", "high tide"])
        {
            _game.Strike(Key.Tab);
            Game.Input.Type(word);
            _game.Step();
        }
        _game.Strike(Key.Enter);
        Assert.True(UIPopUpManager.IsActiveInstance());

        _game.Step(Pointer.ClickPause);
        _game.Strike(Key.Enter);
        Assert.False(UIPopUpManager.IsActiveInstance());
        Assert.True(Focus.IsTyping);

        _game.Strike(Key.Escape);
        Assert.True(_game.Look().Find<Element>("LoginScreen/_loginWindow").IsOn);
    }

    [Fact]
    public void Enter_struck_twice_leads_only_one_screen_further()
    {
        void EnterTwice()
        {
            _game.Strike(Key.Enter);
            // Two strikes within half a second are one to the game.
            _game.Step(0.35);
            _game.Strike(Key.Enter);
            _game.Step(1);
        }

        _game.Realm.Accounts.Add("corva", "low tide");
        _game.Type("LoginScreen/_usernameInput", "corva");
        _game.Type("LoginScreen/_passwordInput", "low tide");
        EnterTwice();
        Assert.Equal((true, true), (SceneLoader.IsLogin, _game.Find<UIWindow>("UIChannel").IsOpen));

        _game.Strike(Key.Enter);
        _game.Until(static () => SceneLoader.IsCharacterCreate);
        _game.Step(0.5);
        _game.Type("Qel_CharacterCreate/_nameInput", "Corva");
        EnterTwice();
        Assert.True(SceneLoader.IsCharacterSelect);

        EnterTwice();
        Assert.True(SceneLoader.IsGameplay);
    }

    [Fact]
    public void Impatient_clicks_over_a_slow_line_still_lead_into_the_channel()
    {
        _ = new SlowNetwork(_game.Realm) { Delay = 0.5 };
        LogIn();
        for (var clicks = 0; SceneLoader.IsLogin && clicks < 20; clicks++)
        {
            _game.Find<Button>("UIChannel/_selectButton").Click();
            _game.Step(0.7);
        }
        _game.Step(3);
        Assert.True(SceneLoader.IsCharacterCreate);
    }

    [Fact]
    public void A_full_channel_lets_nobody_in_until_it_has_room()
    {
        LogIn();
        void Tell(bool isFull) => _game.ReceiveCSS(PacketCodeCSS.CHANNEL_DATA, packet => packet
            .AddUInt32(1).AddUInt32(1).AddUInt32(1).AddFloat(1).AddString("#ff0000").AddBool(isFull));
        Tell(isFull: true);
        _game.Click("UIChannel/_selectButton");
        Assert.Equal("This channel is full. Please choose another one.", _game.LastBox);
        Assert.Empty(_game.Sent);
        _game.Accept();

        Tell(isFull: false);
        _game.Click("UIChannel/_selectButton");
        _game.Until(static () => SceneLoader.IsCharacterCreate);

        // The next login offers the same channel again, and still does when its server hung up.
        SceneLoader.LoadLogin();
        _game.Step(1);
        LogIn();
        _game.Realm.GameServers[0].HangsUpAt = PacketCode.LOGIN;
        _game.Click("LoginScreen/_channelStoredPlayButton");
        _game.Step(0.5);
        Assert.Equal("The game server does not answer. Please try again later.", _game.LastBox);
        _game.Strike(Key.Enter);
        _game.Realm.GameServers[0].HangsUpAt = null;
        _game.Click("LoginScreen/_channelStoredPlayButton");
        _game.Until(static () => SceneLoader.IsCharacterCreate);
    }

    [Fact]
    public void A_name_that_will_not_do_can_be_mended()
    {
        _game.Realm.Accounts.AddCharacter(_game.Realm.Accounts.Add("other", "secret"), "Maedra", default);
        EnterChannel();
        // The field keeps its text after a refusal, so each word is added to it. It takes no spaces and signs.
        Create("Ma");
        Assert.Equal("This name does not work. Please check its length and letters.", _game.LastBox);
        Assert.Equal(0, _game.CountSent(PacketCode.CHARACTER_CREATE));
        _game.Strike(Key.Enter);

        Create("ed ra!");
        Assert.Equal("This name is already taken.", _game.LastBox);
        _game.Strike(Key.Enter);
        Create("s");
        Assert.True(SceneLoader.IsCharacterSelect);
        Assert.Equal("Maedras", _game.Player.Account!.Characters[0].Name);
    }

    [Fact]
    public void A_late_yes_still_leads_into_the_world()
    {
        EnterChannel();
        Create("Corva");
        _game.Unanswered.Add(PacketCode.CHARACTER_SELECT);
        _game.Click("Qel_CharacterSelect/_playButton");
        // Only this screen hears the answer, so nothing leads away from it meanwhile.
        _game.Click("Qel_CharacterSelect/_createButton");
        _game.Step(Request.TIMEOUT + 1);

        _game.Unanswered.Clear();
        OutPacket.Create(PacketCode.CHARACTER_SELECT).AddUInt32(_game.Player.Account!.Characters[0].Id).Send();
        _game.Step(1);
        Assert.True(SceneLoader.IsGameplay);
    }

    /// <summary>A server ignores steps with the stamp of an earlier answer.</summary>
    [Fact]
    public void Whoever_presses_twice_on_a_slow_line_stands_where_the_last_answer_says()
    {
        EnterChannel();
        Create("Corva");
        var select = _game.Realm.GamePackets[PacketCode.CHARACTER_SELECT];
        _game.Realm.GamePackets[PacketCode.CHARACTER_SELECT] = select with
        {
            Run = (player, packet) =>
            {
                select.Run(player, packet);
                Place(player, stamp: 7);
            },
        };
        _game.Click("Qel_CharacterSelect/_playButton");
        _game.Until(static () => ViewportManager.Me is not null);
        Assert.Equal(7, UserManager.MapChangeTimestamp);

        Place(_game.Player, stamp: 8);
        _game.Step();
        Assert.Equal(8, UserManager.MapChangeTimestamp);
        const byte REFUSED = 2;
        _game.Receive(PacketCode.CHARACTER_SELECT, static packet => packet.AddUInt8(REFUSED));
        _game.Step(1);
        Assert.True(SceneLoader.IsGameplay);

        static void Place(Session player, long stamp) => player.Send(PacketCode.CHARACTER_SELECT, packet =>
        {
            var character = player.Character!;
            packet.AddUInt8(0).AddUInt16(character.World).AddFloat(character.X).AddFloat(character.Y).AddFloat(0).AddInt64(stamp);
        });
    }

    [Fact]
    public void A_character_is_deleted_and_called_back()
    {
        EnterChannel();
        Create("Corva");
        _game.Click("Qel_CharacterSelect/_careButton");
        _game.Click("UIPopUpManager/_checkbox");
        _game.Click("UIPopUpManager/_accept");
        var play = _game.Look().Find<Button>("Qel_CharacterSelect/_playButton");
        Assert.False(play.IsUsable);

        _game.Unanswered.Add(PacketCode.CHARACTER_RECOVER);
        _game.Click("Qel_CharacterSelect/_careButton");
        _game.Click("UIPopUpManager/_accept");
        // The button rests until the answer comes, or has failed to come.
        _game.Click("Qel_CharacterSelect/_careButton");
        Assert.False(UIPopUpManager.IsActiveInstance());

        _game.Unanswered.Clear();
        _game.Step(Request.TIMEOUT + 1);
        _game.Click("Qel_CharacterSelect/_careButton");
        _game.Click("UIPopUpManager/_accept");
        _game.Step(0.2);
        Assert.True(play.IsUsable);

        // A lock that runs out opens by itself, and a character that is gone leaves its place.
        var id = _game.Player.Account!.Characters[0].Id;
        const byte CHANGED = 0, GONE = 1;
        _game.Receive(PacketCode.CHARACTER_LIST_UPDATE_STATE,
            packet => packet.AddUInt8(CHANGED).AddUInt32(id).AddUInt8((byte)CharacterState.TimeLocked).AddInt32(2));
        Assert.False(play.IsUsable);
        _game.Step(3);
        Assert.True(play.IsUsable);
        _game.Receive(PacketCode.CHARACTER_LIST_UPDATE_STATE, packet => packet.AddUInt8(GONE).AddUInt32(id));
        Assert.False(play.IsUsable);
    }

    [Fact]
    public void The_character_that_was_played_last_stands_ready_and_never_one_that_cannot_be_played()
    {
        var account = _game.Realm.Accounts.Add("corva", "low tide");
        foreach (var name in (string[])["Maedra", "Ysmerin"]) _game.Realm.Accounts.AddCharacter(account, name, default);
        string Return()
        {
            SceneLoader.LoadLogin();
            _game.Step(1);
            LogIn();
            var screen = _game.Look("LoginScreen");
            if (screen.Find<Button>("_channelStoredPlayButton").IsOn) screen.Click("_channelStoredPlayButton");
            else _game.Click("UIChannel/_selectButton");
            _game.Until(static () => SceneLoader.IsCharacterSelect);
            return _game.Step(1).Look().Text("Qel_CharacterSelect/_nameText");
        }

        Assert.Equal("Maedra", Return());

        _game.Look().DoubleClick("Qel_CharacterSelect/Ysmerin");
        _game.Until(static () => ViewportManager.Me is not null);
        // This realm has no maps, and the game says so.
        _game.Accept();
        Assert.Equal("Ysmerin", Return());

        _game.Click("Qel_CharacterSelect/_careButton");
        _game.TickAndAccept();
        Assert.Equal("Maedra", Return());
    }

    [Fact]
    public void The_remembered_one_of_many_channels_is_in_view()
    {
        LogIn();
        UIWindow.GetWindow<UIChannel>()!.Hide();
        var list = OutPacket.Create(PacketCodeCSS.CHANNEL_LIST)
            .AddUInt8(1).AddInt32(1).AddString("Talveria").AddUInt8(1).AddInt32(1).AddString("Common").AddBool(false).AddUInt8(9);
        for (var id = 1; id <= 9; id++) list.AddInt32(id).AddString($"{id}").AddFloat(0).AddString("").AddBool(false).AddUInt8(1).AddUInt8(0);
        Channels.ChannelListLoaded.Invoke(
            new(ChannelZoneData.ReadAll(list.AsReceived()), OpenAtOnce: false, ZoneId: 1, GroupId: 1, ChannelId: 9, MirrorId: 1));
        Channels.DisplayChannelWindow.Invoke(false);
        _game.Step(0.5);
        AssertInView(_game.Find<UIChannelItem>("UIChannel/channel9"));
    }

    static void AssertInView(Element row)
    {
        var view = row.Node.GetAbove<ScrollView>()!.Box;
        Assert.InRange(row.Box.Top, view.Top, view.Bottom - row.Box.Height);
    }

    [Fact]
    public void The_chosen_one_of_many_characters_is_in_view()
    {
        var account = _game.Realm.Accounts.Add("corva", "low tide");
        for (var letter = 'a'; letter <= 'l'; letter++) _game.Realm.Accounts.AddCharacter(account, $"Corva{letter}", default);
        Qel_CharacterSelect.Latest = "Corvak";
        LogIn();
        _game.Click("UIChannel/_selectButton");
        _game.Until(static () => SceneLoader.IsCharacterSelect);
        _game.Step(1);
        AssertInView(_game.Find<UICharacterListItem>("Qel_CharacterSelect/Corvak"));
    }

    [Theory]
    [InlineData(SceneID.CharacterCreate)]
    [InlineData(SceneID.CharacterSelect)]
    public void A_lost_link_leads_back_to_the_login_and_says_so(SceneID station)
    {
        EnterChannel();
        if (station == SceneID.CharacterSelect) Create("Corva");
        Assert.Equal(station, SceneLoader.CurrentScene);

        _game.Realm.GameServers[0].HangUp();
        _game.Until(static () => SceneLoader.IsLogin);
        Assert.StartsWith("The connection to the game server was lost.", _game.LastBox);

        _game.Step(0.5);
        _game.Strike(Key.Enter);
        LogIn();
        Assert.Equal(_game.Realm.Accounts.Find("corva")!.Id, LoginData.AccountID);
    }

    [Fact]
    public void A_link_that_is_lost_in_the_world_is_mended_there()
    {
        EnterChannel();
        Create("Corva");
        _game.Click("Qel_CharacterSelect/_playButton");
        _game.Until(static () => ViewportManager.Me is not null);
        _game.Step(0.5);

        _game.Realm.GameServers[0].HangUp();
        _game.Step(0.5);
        Assert.True(_game.Look().Find<Element>("UIReconnect/_window").IsOn);

        _game.Until(() => _game.Realm.Players.Any(static player => player.Character is not null));
        _game.Step(1);
        Assert.False(_game.Look().Find<Element>("UIReconnect/_window").IsOn);
        Assert.True(SceneLoader.IsGameplay);
    }

    [Fact]
    public void The_newest_request_for_a_scene_counts()
    {
        SceneLoader.LoadScene(SceneID.Gameplay);
        SceneLoader.LoadScene(SceneID.ServerSelect);
        _game.Until(static () => SceneLoader.CurrentScene == SceneID.ServerSelect);

        // The curtain has not yet opened when the next request comes.
        _game.Step(0.06);
        SceneLoader.LoadLogin();
        _game.Step(1);
        Assert.True(SceneLoader.IsLogin);

        SceneLoader.LoadScene(SceneID.ServerSelect);
        _game.Step(1);
        Assert.True(_game.Find<Button>("StartCorners/_quitButton").IsOn);
        _game.Click("ServerSelectScene/Practice");
        _game.Step(1);
        Assert.True(SceneLoader.IsLogin);
    }

    [Fact]
    public void A_character_whose_creation_was_never_confirmed_is_found()
    {
        EnterChannel();
        var server = _game.Player.Server;
        server.IsSilent = true;
        Create("Corva");

        server.IsSilent = false;
        _game.Step(Request.TIMEOUT);
        // The realm now says that the name is taken: by this very character.
        _game.Click("Qel_CharacterCreate/_createButton");
        _game.Step(1);
        _game.Accept();
        Assert.True(_game.Find<Button>("Qel_CharacterSelect/_playButton").IsUsable);
    }

    [Fact]
    public void The_screens_of_the_characters_ask_again_while_no_answer_comes()
    {
        _game.Unanswered.UnionWith([PacketCode.CHARACTER_LIST, PacketCode.CHARACTER_CREATE_SCENE]);
        LogIn();
        _game.Click("UIChannel/_selectButton");
        _game.Until(static () => SceneLoader.IsCharacterSelect);
        _game.Step(3);

        // An empty list leads on to the first character.
        _game.Unanswered.Remove(PacketCode.CHARACTER_LIST);
        _game.Until(static () => SceneLoader.IsCharacterCreate, 15);
        _game.Step(3);

        _game.Unanswered.Clear();
        _game.Step(15);
        Create("Corva");
        Assert.True(SceneLoader.IsCharacterSelect);
    }

    [Fact]
    public void A_captcha_is_read_and_typed()
    {
        var answers = new List<string>();
        void Ask()
        {
            Channels.RegisterCaptcha.Invoke(() => answers.Add("passed"), () => answers.Add("given up"));
            _game.Step(0.2);
        }

        Ask();
        _game.Strike(Key.Escape);
        Ask();
        // The fifth digit has no place, and must do no harm.
        foreach (var digit in "20261") _game.Click($"UICaptcha/key{digit}");
        _game.ReceiveCSS(PacketCodeCSS.CAPTCHA_RESULT, static packet => packet.AddUInt8(0));
        Assert.Equal(["given up", "passed"], answers);

        // A digit that is struck before the next captcha is no part of its answer.
        _game.Strike(Key.D1);
        Ask();
        foreach (var key in (Key[])[Key.D2, Key.Pad0, Key.D2, Key.D6, Key.Enter]) _game.Strike(key);
        Assert.Equal("2026", _game.SentCSS.Last(static packet => packet.Code == PacketCodeCSS.CAPTCHA_RESULT).GetString());
    }

    [Fact]
    public void A_captcha_stands_and_falls_with_the_form_that_asks_for_it()
    {
        LoginData.UseAccountRegisterCaptcha = true;
        _game.Click("LoginScreen/_registerButton");
        foreach (var word in (string[])["corva", "corva@ribwater.org", "low tide", "low tide"])
        {
            Game.Input.Type(word);
            _game.Step();
            _game.Strike(Key.Tab);
        }
        var confirm = _game.Find<Button>("LoginScreen/_registerConfirmButton");
        var captcha = _game.Find<UIWindow>("UICaptcha");
        var form = Game.Root.All<LoginHandler>()[0].Registration;
        const byte RIGHT = 0, TOO_OFTEN = 2;
        void Confirm()
        {
            _game.Click(confirm);
            _game.Step(0.3);
            Assert.True(captcha.IsOpen);
            Assert.False(confirm.Interactable);
        }
        int Registrations() => _game.SentCSS.Count(static packet => packet.Code == PacketCodeCSS.NORMAL_REGISTER);

        Confirm();
        _game.ReceiveCSS(PacketCodeCSS.CAPTCHA_RESULT, static packet => packet.AddUInt8(TOO_OFTEN));
        _game.Accept();
        Assert.False(captcha.IsOpen);
        Assert.True(confirm.Interactable);
        Assert.Equal(0, Registrations());

        // The captcha is right, but the form no longer is.
        Confirm();
        form[LoginField.Email] = "nowhere";
        _game.ReceiveCSS(PacketCodeCSS.CAPTCHA_RESULT, static packet => packet.AddUInt8(RIGHT));
        Assert.Equal(("Please check the e-mail address.", 0), (_game.LastBox, Registrations()));
        _game.Accept();

        form[LoginField.Email] = "corva@ribwater.org";
        Confirm();
        _game.Realm.ConnectServer.HangUp();
        _game.Step(0.3);
        Assert.False(captcha.IsOpen);
        Assert.True(confirm.Interactable);
        Assert.Equal("The connection to the server was lost. Please try again.", _game.LastBox);
        _game.Accept();

        Confirm();
        _game.Click("LoginScreen/_registerCancelButton");
        Assert.False(captcha.IsOpen);
    }

    [Fact]
    public void The_channels_go_with_the_login_and_a_remembered_one_for_subscribers_shows_among_them()
    {
        LogIn();
        var channels = _game.Find<UIWindow>("UIChannel");
        // A publisher's program ends the login.
        Channels.TreloSDK.Logout.Invoke();
        _game.Step(0.5);
        Assert.Equal((false, true), (channels.IsOpen, _game.Find<Element>("LoginScreen/_loginWindow").IsOn));

        _game.Type("LoginScreen/_passwordInput", "low tide");
        _game.Click("LoginScreen/_loginButton");
        _game.Click("UIChannel/_selectButton");
        _game.Until(static () => SceneLoader.IsCharacterCreate);
        SceneLoader.LoadLogin();
        _game.Step(1);
        LogIn();
        // The channel has become one for subscribers since the last visit.
        LoginData.StoredChannelData.Subscription = true;
        _game.Click("LoginScreen/_channelStoredPlayButton");
        Assert.Equal((true, false), (_game.Find<UIWindow>("UIChannel").IsOpen, _game.Find<Element>("LoginScreen/_channelStoredWindow").IsOn));
        _game.Strike(Key.Escape);
        Assert.True(_game.Look("LoginScreen/_channelStoredWindow").IsShown);
    }

    [Fact]
    public void A_login_link_counts_once_and_only_when_it_was_asked_for()
    {
        FakeBrowser.SocialEndpoint = "https://login.example/";
        var link = $"talveria://login?callback={Convert.ToBase64String("""{"id":"7","email":"a@b.org","meta":"m"}"""u8).TrimEnd('=')}"
            + "&error=&status=1&provider=google&accMgr=False";
        int Logins() => _game.SentCSS.Count(static packet => packet.Code == PacketCodeCSS.SOCIAL_LOGIN);

        DeepLinks.LinkActivated.Invoke(link);
        _game.Step();
        Assert.Equal(0, Logins());

        // A link that lacks a part is damaged.
        FakeBrowser.InitSocial(LoginDataType.Google, accountManager: false);
        DeepLinks.LinkActivated.Invoke(link.Replace("&error=", ""));
        _game.Step();
        Assert.Equal(0, Logins());
        Assert.NotEmpty(_game.TakeErrors());

        // Some pages put these signs behind every link.
        DeepLinks.LinkActivated.Invoke(link + "#_=_");
        DeepLinks.LinkActivated.Invoke(link);
        DeepLinks.LinkActivated.Invoke("talveria://event?code=5");
        _game.Step();
        Assert.Equal(1, Logins());
        Assert.Contains(_game.SentCSS, static packet => packet.Code == PacketCodeCSS.DEEPLINK_METRICS_LOGIN);
    }

    [Theory]
    [InlineData("""{"a":1}""")]
    [InlineData("tide")]
    public void Browsers_may_damage_the_end_of_a_callback(string text)
    {
        var whole = Convert.ToBase64String(System.Text.Encoding.UTF8.GetBytes(text));
        foreach (var form in (string[])[whole, whole.TrimEnd('='), whole.TrimEnd('=') + "#_", whole.Replace('+', ' ')])
            Assert.Equal(text, DeepLinks.DecodeBase(form));
    }

    [Fact]
    public void Names_keep_the_servers_rules()
    {
        void Rule(string valid, string invalid, bool checksLength, string single) =>
            NameGenerator.HandleCharacterFilter(new InPacket(PacketCode.CHARACTER_FILTER,
                new OutPacket(0).AddString(valid).AddString(invalid).AddBool(checksLength).AddString(single).GetBuffer().ToArray()));

        // Letters beyond the plain ones take two places, but for those that the server names: here the é.
        Rule("", "", true, "é");
        foreach (var (text, most, kept) in
            new[] { ("tides!", 6, "tides!"), ("海海海", 6, "海海海"), ("海海海海", 6, "海海海"), ("海海海a", 5, "海海"), ("ééé", 3, "ééé") })
            Assert.Equal(kept, NameGenerator.ValidateName(text, most));
        Rule("[a-z]", "ab", false, "");
        Assert.Equal("cd", NameGenerator.ValidateName("a1 b-cd", 10));
        // A broken pattern is no rule.
        Rule("[", "", false, "");
        Assert.Equal("a1", NameGenerator.ValidateName("a1", 10));
    }

    [Fact]
    public void Shortening_a_text_never_splits_an_emoji()
    {
        NameGenerator.HandleCharacterFilter(new InPacket(PacketCode.CHARACTER_FILTER,
            new OutPacket(0).AddString("").AddString("").AddBool(true).AddString("").GetBuffer().ToArray()));
        Assert.Equal("ab", NameGenerator.ValidateTextLength("ab😀", 4));
    }
}
