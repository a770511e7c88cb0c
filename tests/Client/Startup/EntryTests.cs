/*
 * Drives the client through its own controls from the login screen to the world, against a realm
 * that runs within the test. The constructor stops at the login, and LogIn, EnterChannel and
 * Create lead on to the channel list, the creation screen and the character selection, each
 * relying on the screen that the one before has reached. Tests provoke trouble by silencing or
 * disconnecting servers, by ignoring packet codes and by sending packets of their own. The last
 * tests call the link decoder and the name rules directly, without going through the screens.
 */
using Talveria.Client;
using Talveria.Client.Startup;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

/// <summary>Uses the controls on the screen to get from the login, through the channels and characters, into the world.</summary>
public sealed class EntryTests : IDisposable
{
    readonly TestGame _game = new();

    public EntryTests()
    {
        // The address of the test realm's web server is set before the scenes begin, so the login
        // scene starts with it already in place.
        ConnectServerService.LauncherUrl = _game.Realm.Web.LauncherUrl;
        Scenes.Begin();
        _game.WaitUntil(static () => SceneLoader.IsLogin);
        _game.Step(0.5);
    }

    public void Dispose() => _game.Dispose();

    /// <summary>
    /// Submits the login form but does not check the outcome, so a test can also use it for a
    /// refused login.
    /// </summary>
    void LogIn(string account = "corva", string password = "low tide")
    {
        // A new account gets the password "low tide" whatever the argument says, so passing
        // another password produces a refusal. An existing account is kept, which lets a test log
        // in repeatedly or add characters beforehand.
        if (_game.Realm.Accounts.Find(account) is null) _game.Realm.Accounts.Add(account, "low tide");
        _game.Type("LoginScreen/_usernameInput", account);
        _game.Type("LoginScreen/_passwordInput", password);
        _game.Click("LoginScreen/_loginButton");
        _game.Step(0.2);
    }

    /// <summary>
    /// Suits an account without characters: with at least one, the game goes to the character
    /// selection, and the wait for the creation screen would fail.
    /// </summary>
    void EnterChannel()
    {
        LogIn();
        _game.Click("UIChannel/_selectButton");
        _game.WaitUntil(static () => SceneLoader.IsCharacterCreate);
        _game.Step(0.5);
    }

    /// <summary>
    /// Types into the name field as it stands, so after a refusal the argument is added to the
    /// earlier text.
    /// </summary>
    void Create(string name)
    {
        _game.Type("Qel_CharacterCreate/_nameInput", name);
        _game.Click("Qel_CharacterCreate/_createButton");
        _game.Step(1);
    }

    [Fact]
    public void A_new_player_can_register_create_a_character_and_enter_the_world()
    {
        _game.Click("LoginScreen/_registerButton");
        // The first word is typed without pressing Tab before it, so the form must focus its first
        // field when it opens. The words follow the order of the fields, with the password entered
        // twice.
        foreach (var word in (string[])["corva", "corva@ribwater.org", "low tide", "low tide"])
        {
            Game.Input.Type(word);
            _game.Step();
            _game.PressKey(Key.Tab);
        }
        _game.Click("LoginScreen/_registerConfirmButton");
        _game.Step(0.5);
        _game.Click("UIChannel/_selectButton");
        _game.WaitUntil(static () => SceneLoader.IsCharacterCreate);
        _game.Step(0.5);

        // While the figure changes to another class, no frame shows two figures or an incomplete one.
        _game.Click($"Qel_CharacterCreate/class{CharacterClass.Elf}");
        for (var frames = 0; frames < 30; frames++)
        {
            // Single fails both for no active figure and for two, so each of the 30 frames must
            // show exactly one.
            var figure = Assert.Single(Game.Root.All<WorldPlayer>(), static figure => figure.Node.ActiveInTree);
            Assert.True(figure.IsModelLoaded);
            Assert.InRange((CharacterAction)figure.CurrentAction, CharacterAction.CharacterCreateIdle01, CharacterAction.CharacterCreateIdle02);
            _game.Step();
        }

        Create("Corva");
        Assert.True(SceneLoader.IsCharacterSelect);
        _game.Locate().DoubleClick("Qel_CharacterSelect/Corva");
        _game.WaitUntil(static () => ViewportManager.Me is not null);
        Assert.Equal(("Corva", CharacterClass.Elf), (UserManager.Name, CharacterManager.ClassData.Id));
        // The client must also have told the server that the world scene is loaded, not merely
        // have created the player's figure.
        Assert.NotEqual(0, _game.CountSent(PacketCode.LOADED_WORLD_SCENE));
    }

    [Fact]
    public void Further_clicks_while_entering_a_channel_have_no_effect()
    {
        LogIn();
        var button = _game.Find<Button>("UIChannel/_selectButton");
        button.Click();
        // Waiting for the login packet makes sure that the extra clicks fall into the time when
        // the channel is already being entered.
        _game.WaitUntil(() => _game.CountSent(PacketCode.LOGIN) > 0);
        _game.Step();
        for (var frames = 0; SceneLoader.IsLogin && frames < 60; frames++)
        {
            _game.Step();
            // The scene is checked again after the step, because that step may have left the login
            // and taken the button with it.
            if (SceneLoader.IsLogin) button.Click();
        }
        // A second login caused by the extra clicks would have time to disturb the new scene
        // before the last check.
        _game.Step(15);
        Assert.True(SceneLoader.IsCharacterCreate);
    }

    [Fact]
    public void An_incomplete_login_shows_an_error_on_click_and_focuses_the_empty_field_on_Enter()
    {
        _game.Click("LoginScreen/_loginButton");
        Assert.Equal("Please fill in the empty fields.", _game.LastPopUpText);
        _game.Type("LoginScreen/_usernameInput", "corva");
        _game.PressKey(Key.Enter);
        Assert.True(_game.Find<TextField>("LoginScreen/_passwordInput").HasFocus);
        // The one message comes from the click on the empty form, so pressing Enter has added
        // none.
        Assert.Single(_game.PopUps);
    }

    [Fact]
    public void A_refused_login_shows_the_reason_and_keeps_the_account_name()
    {
        LogIn(password: "high tide");
        Assert.Equal("Account or password is wrong.", _game.LastPopUpText);
        Assert.True(SceneLoader.IsLogin);
        _game.Accept();
        Assert.Equal("corva", _game.Locate().Find<TextField>("LoginScreen/_usernameInput").Text);

        // Only the password is typed again, so this login succeeds only if the form has kept the
        // account name.
        _game.Type("LoginScreen/_passwordInput", "low tide");
        _game.Click("LoginScreen/_loginButton");
        _game.Step(0.2);
        Assert.True(_game.Locate().Find<UIWindow>("UIChannel").IsOpen);
    }

    [Fact]
    public void A_forgotten_password_can_be_changed_and_closed_messages_return_the_focus()
    {
        // Only the computer that registered an account can change a forgotten password.
        _game.Realm.Accounts.Add("corva", "low tide").DeviceId = _game.Realm.ConnectServer.Sessions[^1].DeviceId;
        // Types into the focused field, goes on with Tab and submits with Enter after the last
        // word. The last word is recognised by its value, so it must differ from the earlier ones,
        // or Enter would come too soon.
        void Fill(params string[] words)
        {
            foreach (var word in words)
            {
                Game.Input.Type(word);
                _game.Step();
                _game.PressKey(word == words[^1] ? Key.Enter : Key.Tab);
            }
        }

        _game.Click("LoginScreen/_passwordRecoveryButton");
        Fill("corva", "high tide", "high tied");
        Assert.Equal("The two passwords are not the same.", _game.LastPopUpText);

        _game.Accept();
        // Ctrl+Backspace deletes the last word.
        _game.PressKey(Key.Backspace, Key.LeftControl);
        Fill("tide");
        Assert.Equal("Change password", $"{_game.PopUps[^1].Title}");

        _game.Accept();
        // The login form already contains the account name.
        Fill("high tide");
        _game.Step(0.2);
        Assert.True(_game.Find<UIWindow>("UIChannel").IsOpen);
    }

    [Fact]
    public void Enter_closes_a_message_before_it_submits_the_form_again()
    {
        _game.Click("LoginScreen/_registerButton");
        foreach (var word in (string[])["corva", "corva@ribwater.org", "low tide", "high tide"])
        {
            _game.PressKey(Key.Tab);
            Game.Input.Type(word);
            _game.Step();
        }
        _game.PressKey(Key.Enter);
        Assert.True(UIPopUpManager.IsActiveInstance());

        // Pause, so that the next Enter counts as a new press and is not dropped as a quick
        // repetition.
        _game.Step(Pointer.DoubleClickTime);
        _game.PressKey(Key.Enter);
        // An Enter that also submitted the form would have opened the message again.
        // Focus.IsTyping shows that a text field has regained the focus.
        Assert.False(UIPopUpManager.IsActiveInstance());
        Assert.True(Focus.IsTyping);

        _game.PressKey(Key.Escape);
        Assert.True(_game.Locate().Find<Element>("LoginScreen/_loginWindow").IsOn);
    }

    [Fact]
    public void Two_quick_presses_of_Enter_lead_only_one_screen_further()
    {
        // Presses Enter twice within the ignored period, then waits a second so that the next call
        // starts with a press that counts.
        void EnterTwice()
        {
            _game.PressKey(Key.Enter);
            // The game ignores a second press within half a second.
            _game.Step(0.35);
            _game.PressKey(Key.Enter);
            _game.Step(1);
        }

        _game.Realm.Accounts.Add("corva", "low tide");
        _game.Type("LoginScreen/_usernameInput", "corva");
        _game.Type("LoginScreen/_passwordInput", "low tide");
        EnterTwice();
        // If the second Enter counted, it would confirm the offered channel and leave the login
        // scene.
        Assert.Equal((true, true), (SceneLoader.IsLogin, _game.Find<UIWindow>("UIChannel").IsOpen));

        _game.PressKey(Key.Enter);
        _game.WaitUntil(static () => SceneLoader.IsCharacterCreate);
        _game.Step(0.5);
        _game.Type("Qel_CharacterCreate/_nameInput", "Corva");
        EnterTwice();
        // The first Enter creates the character. A second one that counted would already start the
        // game with it.
        Assert.True(SceneLoader.IsCharacterSelect);

        EnterTwice();
        Assert.True(SceneLoader.IsGameplay);
    }

    [Fact]
    public void Repeated_clicks_on_a_slow_connection_still_enter_the_channel()
    {
        // The object works through the realm it is given, so the result can be discarded.
        _ = new SlowNetwork(_game.Realm) { Delay = 0.5 };
        LogIn();
        // The clicks come every 0.7 seconds while answers are delayed, so some may fall into a
        // login that is still under way. The limit of 20 ends the loop if the game never leaves
        // the login.
        for (var clicks = 0; SceneLoader.IsLogin && clicks < 20; clicks++)
        {
            _game.Find<Button>("UIChannel/_selectButton").Click();
            _game.Step(0.7);
        }
        _game.Step(3);
        Assert.True(SceneLoader.IsCharacterCreate);
    }

    [Fact]
    public void A_full_channel_cannot_be_entered_until_it_has_a_free_place()
    {
        LogIn();
        // Updates a channel of the list that is already shown. Only the last value differs between
        // the calls, so the full state alone decides whether the channel can be entered.
        void SendChannelState(bool isFull) => _game.ReceiveCSS(PacketCodeCSS.CHANNEL_DATA, packet => packet
            .AddUInt32(1).AddUInt32(1).AddUInt32(1).AddFloat(1).AddString("#ff0000").AddBool(isFull));
        SendChannelState(isFull: true);
        _game.Click("UIChannel/_selectButton");
        Assert.Equal("This channel is full. Please choose another one.", _game.LastPopUpText);
        // The game refuses by itself: no packet has gone to a game server.
        Assert.Empty(_game.Sent);
        _game.Accept();

        SendChannelState(isFull: false);
        _game.Click("UIChannel/_selectButton");
        _game.WaitUntil(static () => SceneLoader.IsCharacterCreate);

        // The next login offers the last channel, and offers it again after the server has disconnected.
        SceneLoader.LoadLogin();
        _game.Step(1);
        LogIn();
        // The game server now drops the connection when it gets the login packet, so the attempt
        // fails after connecting. Setting this to null lets the next attempt through with the same
        // button.
        _game.Realm.GameServers[0].DisconnectsAt = PacketCode.LOGIN;
        _game.Click("LoginScreen/_channelStoredPlayButton");
        _game.Step(0.5);
        Assert.Equal("The game server does not answer. Please try again later.", _game.LastPopUpText);
        _game.PressKey(Key.Enter);
        _game.Realm.GameServers[0].DisconnectsAt = null;
        _game.Click("LoginScreen/_channelStoredPlayButton");
        _game.WaitUntil(static () => SceneLoader.IsCharacterCreate);
    }

    [Fact]
    public void A_refused_character_name_can_be_corrected()
    {
        // The name Maedra belongs to another account, so the realm can refuse it as taken.
        _game.Realm.Accounts.AddCharacter(_game.Realm.Accounts.Add("other", "secret"), "Maedra", default);
        EnterChannel();
        // The field keeps its text after a refusal, so the next text is appended. It ignores spaces and punctuation.
        Create("Ma");
        Assert.Equal("This name does not work. Please check its length and letters.", _game.LastPopUpText);
        // The short name is refused by the game itself, before any request to the realm.
        Assert.Equal(0, _game.CountSent(PacketCode.CHARACTER_CREATE));
        _game.PressKey(Key.Enter);

        // The space and the exclamation mark are dropped, so "Ma" and "edra" make "Maedra", which
        // is taken. The "s" below turns it into "Maedras", which is free.
        Create("ed ra!");
        Assert.Equal("This name is already taken.", _game.LastPopUpText);
        _game.PressKey(Key.Enter);
        Create("s");
        Assert.True(SceneLoader.IsCharacterSelect);
        Assert.Equal("Maedras", _game.Player.Account!.Characters[0].Name);
    }

    [Fact]
    public void A_late_answer_still_leads_into_the_world()
    {
        EnterChannel();
        Create("Corva");
        _game.IgnoredCodes.Add(PacketCode.CHARACTER_SELECT);
        _game.Click("Qel_CharacterSelect/_playButton");
        // Another screen would not handle the answer, so this click is ignored.
        _game.Click("Qel_CharacterSelect/_createButton");
        // Goes past the timeout, so the game has stopped waiting when the answer arrives.
        _game.Step(Request.TIMEOUT + 1);

        // Repeats the request that the realm has ignored.
        _game.IgnoredCodes.Clear();
        // The packet is sent directly, not with the play button, so the game receives an answer to
        // a request that it has already given up.
        OutPacket.Create(PacketCode.CHARACTER_SELECT).AddUInt32(_game.Player.Account!.Characters[0].Id).Send();
        _game.Step(1);
        Assert.True(SceneLoader.IsGameplay);
    }

    /// <summary>Servers ignore movement packets with the timestamp of an earlier answer.</summary>
    [Fact]
    public void If_the_server_answers_twice_the_last_timestamp_is_used()
    {
        EnterChannel();
        Create("Corva");
        var select = _game.Realm.GamePackets[PacketCode.CHARACTER_SELECT];
        // A copy of the handler replaces the entry. It calls the saved handler, not the entry
        // itself, which would call itself without end. The realm's own answer comes first and the
        // one with timestamp 7 second, so 7 must win.
        _game.Realm.GamePackets[PacketCode.CHARACTER_SELECT] = select with
        {
            Run = (player, packet) =>
            {
                select.Run(player, packet);
                LetIn(player, timestamp: 7);
            },
        };
        _game.Click("Qel_CharacterSelect/_playButton");
        _game.WaitUntil(static () => ViewportManager.Me is not null);
        Assert.Equal(7, UserManager.MapChangeTimestamp);

        // The same answer now arrives in the world, where it must still update the timestamp.
        LetIn(_game.Player, timestamp: 8);
        _game.Step();
        Assert.Equal(8, UserManager.MapChangeTimestamp);
        // A refusal that comes after the player has entered must not lead out of the world.
        const byte REFUSED = 2;
        _game.Receive(PacketCode.CHARACTER_SELECT, static packet => packet.AddUInt8(REFUSED));
        _game.Step(1);
        Assert.True(SceneLoader.IsGameplay);

        // Writes the answer of a successful selection, with 0 as its first byte where a refusal
        // has another value. The session must already have a character, so in the handler above
        // this runs after the original one.
        static void LetIn(Session player, long timestamp) => player.Send(PacketCode.CHARACTER_SELECT, packet =>
        {
            var character = player.Character!;
            packet.AddUInt8(0).AddUInt16(character.World).AddFloat(character.X).AddFloat(character.Y).AddFloat(0).AddInt64(timestamp);
        });
    }

    [Fact]
    public void A_deleted_character_can_be_restored()
    {
        EnterChannel();
        Create("Corva");
        _game.Click("Qel_CharacterSelect/_deleteOrRestoreButton");
        // Deleting needs the tick before the message can be accepted, while restoring below needs
        // only the acceptance.
        _game.Click("UIPopUpManager/_checkbox");
        _game.Click("UIPopUpManager/_accept");
        // The button is kept in a variable and checked again after each change, because the test
        // stays on this screen until its end.
        var play = _game.Locate().Find<Button>("Qel_CharacterSelect/_playButton");
        Assert.False(play.IsUsable);

        // The realm ignores the first attempt to restore, so the game is left waiting for an
        // answer.
        _game.IgnoredCodes.Add(PacketCode.CHARACTER_RECOVER);
        _game.Click("Qel_CharacterSelect/_deleteOrRestoreButton");
        _game.Click("UIPopUpManager/_accept");
        // The button does nothing until the answer or a timeout.
        _game.Click("Qel_CharacterSelect/_deleteOrRestoreButton");
        Assert.False(UIPopUpManager.IsActiveInstance());

        _game.IgnoredCodes.Clear();
        // After the timeout the button must work again, and this time the realm answers.
        _game.Step(Request.TIMEOUT + 1);
        _game.Click("Qel_CharacterSelect/_deleteOrRestoreButton");
        _game.Click("UIPopUpManager/_accept");
        _game.Step(0.2);
        Assert.True(play.IsUsable);

        // The game itself ends a lock when its time is up. A removed character cannot be played.
        var id = _game.Player.Account!.Characters[0].Id;
        const byte CHANGED = 0, GONE = 1;
        // The last number is the time left, 2 seconds. Stepping 3 seconds without another packet
        // shows that the game unlocks the character by itself.
        _game.Receive(PacketCode.CHARACTER_LIST_UPDATE_STATE,
            packet => packet.AddUInt8(CHANGED).AddUInt32(id).AddUInt8((byte)CharacterState.TimeLocked).AddInt32(2));
        Assert.False(play.IsUsable);
        _game.Step(3);
        Assert.True(play.IsUsable);
        _game.Receive(PacketCode.CHARACTER_LIST_UPDATE_STATE, packet => packet.AddUInt8(GONE).AddUInt32(id));
        Assert.False(play.IsUsable);
    }

    [Fact]
    public void The_last_played_character_is_selected_unless_it_cannot_be_played()
    {
        var account = _game.Realm.Accounts.Add("corva", "low tide");
        foreach (var name in (string[])["Maedra", "Ysmerin"]) _game.Realm.Accounts.AddCharacter(account, name, default);
        // Returns to the login scene, logs in, enters the channel and gives the name of the
        // character that is then selected.
        string LogInAgain()
        {
            SceneLoader.LoadLogin();
            _game.Step(1);
            LogIn();
            var screen = _game.Locate("LoginScreen");
            // Once a channel has been entered, the login offers it again with its own button.
            // Before that, the channel list opens.
            if (screen.Find<Button>("_channelStoredPlayButton").IsOn) screen.Click("_channelStoredPlayButton");
            else _game.Click("UIChannel/_selectButton");
            _game.WaitUntil(static () => SceneLoader.IsCharacterSelect);
            return _game.Step(1).Locate().Text("Qel_CharacterSelect/_nameText");
        }

        // No character has been played yet, so the first one is selected.
        Assert.Equal("Maedra", LogInAgain());

        _game.Locate().DoubleClick("Qel_CharacterSelect/Ysmerin");
        _game.WaitUntil(static () => ViewportManager.Me is not null);
        // This realm has no maps, so the game shows an error.
        _game.Accept();
        Assert.Equal("Ysmerin", LogInAgain());

        // Ysmerin, the last character played, is deleted and so cannot be played, and the
        // selection must fall back to Maedra.
        _game.Click("Qel_CharacterSelect/_deleteOrRestoreButton");
        _game.TickAndAccept();
        Assert.Equal("Maedra", LogInAgain());
    }

    [Fact]
    public void The_remembered_channel_is_scrolled_into_view()
    {
        LogIn();
        // The login has opened the window with the realm's list. It is hidden so that it opens
        // anew with the list below and has to scroll.
        UIWindow.GetWindow<UIChannel>()!.Hide();
        // One zone with one group of nine channels. The 9 at the end must match the loop that adds
        // them.
        var list = OutPacket.Create(PacketCodeCSS.CHANNEL_LIST)
            .AddUInt8(1).AddInt32(1).AddString("Talveria").AddUInt8(1).AddInt32(1).AddString("Common").AddBool(false).AddUInt8(9);
        for (var id = 1; id <= 9; id++) list.AddInt32(id).AddString($"{id}").AddFloat(0).AddString("").AddBool(false).AddUInt8(1).AddUInt8(0);
        // The remembered channel is the last of the nine, the row farthest from the top.
        // OpenAtOnce is false, so the window waits for the call that displays it.
        Channels.ChannelListLoaded.Invoke(
            new(ChannelZoneData.ReadAll(list.AsReceived()), OpenAtOnce: false, ZoneId: 1, GroupId: 1, ChannelId: 9, MirrorId: 1));
        Channels.DisplayChannelWindow.Invoke(false);
        _game.Step(0.5);
        AssertInView(_game.Find<UIChannelItem>("UIChannel/channel9"));
    }

    /// <summary>
    /// Passes only if the whole row is visible. In a view from 100 to 400, a row of height 50 must
    /// start between 100 and 350, or its lower edge would be cut off.
    /// </summary>
    static void AssertInView(Element row)
    {
        var view = row.Node.GetAbove<ScrollView>()!.Box;
        Assert.InRange(row.Box.Top, view.Top, view.Bottom - row.Box.Height);
    }

    [Fact]
    public void The_selected_character_is_scrolled_into_view()
    {
        var account = _game.Realm.Accounts.Add("corva", "low tide");
        // Creates twelve characters, Corvaa to Corval. Corvak is the eleventh, near the end of the
        // list.
        for (var letter = 'a'; letter <= 'l'; letter++) _game.Realm.Accounts.AddCharacter(account, $"Corva{letter}", default);
        // Must be set before the selection screen loads, since the screen chooses its character
        // from it.
        Qel_CharacterSelect.Latest = "Corvak";
        LogIn();
        _game.Click("UIChannel/_selectButton");
        _game.WaitUntil(static () => SceneLoader.IsCharacterSelect);
        _game.Step(1);
        AssertInView(_game.Find<UICharacterListItem>("Qel_CharacterSelect/Corvak"));
    }

    [Theory]
    [InlineData(SceneID.CharacterCreate)]
    [InlineData(SceneID.CharacterSelect)]
    public void A_lost_connection_leads_back_to_the_login_with_a_message(SceneID scene)
    {
        EnterChannel();
        // EnterChannel already ends on the creation screen, so only the other case needs a
        // character to get further.
        if (scene == SceneID.CharacterSelect) Create("Corva");
        Assert.Equal(scene, SceneLoader.CurrentScene);

        _game.Realm.GameServers[0].DisconnectAll();
        _game.WaitUntil(static () => SceneLoader.IsLogin);
        Assert.StartsWith("The connection to the game server was lost.", _game.LastPopUpText);

        _game.Step(0.5);
        _game.PressKey(Key.Enter);
        LogIn();
        // A matching account id shows that the second login has gone through after the lost
        // connection.
        Assert.Equal(_game.Realm.Accounts.Find("corva")!.Id, LoginData.AccountID);
    }

    [Fact]
    public void A_connection_that_is_lost_in_the_world_is_restored_there()
    {
        EnterChannel();
        Create("Corva");
        _game.Click("Qel_CharacterSelect/_playButton");
        _game.WaitUntil(static () => ViewportManager.Me is not null);
        _game.Step(0.5);

        _game.Realm.GameServers[0].DisconnectAll();
        _game.Step(0.5);
        // The game stays in the world and shows the reconnect window there, unlike on the
        // character screens, which lead back to the login.
        Assert.True(_game.Locate().Find<Element>("UIReconnect/_window").IsOn);

        // A connected session is not enough: the wait ends when a player in the realm has a
        // character again.
        _game.WaitUntil(() => _game.Realm.Players.Any(static player => player.Character is not null));
        _game.Step(1);
        Assert.False(_game.Locate().Find<Element>("UIReconnect/_window").IsOn);
        Assert.True(SceneLoader.IsGameplay);
    }

    [Fact]
    public void The_last_requested_scene_is_loaded()
    {
        // Both requests come before a frame has passed, so the second one has to replace the
        // first.
        SceneLoader.LoadScene(SceneID.Gameplay);
        SceneLoader.LoadScene(SceneID.ServerSelect);
        _game.WaitUntil(static () => SceneLoader.CurrentScene == SceneID.ServerSelect);

        // The next request comes before the new scene has faded in.
        _game.Step(0.06);
        SceneLoader.LoadLogin();
        _game.Step(1);
        Assert.True(SceneLoader.IsLogin);

        SceneLoader.LoadScene(SceneID.ServerSelect);
        _game.Step(1);
        Assert.True(_game.Find<Button>("StartCorners/_quitButton").IsOn);
        // Choosing a server leads back to the login scene.
        _game.Click("ServerSelectScene/Practice");
        _game.Step(1);
        Assert.True(SceneLoader.IsLogin);
    }

    [Fact]
    public void A_created_character_is_shown_even_if_the_answer_was_lost()
    {
        EnterChannel();
        // The server is kept in a variable because it has to be silenced before the request and
        // released after it.
        var server = _game.Player.Server;
        server.IsSilent = true;
        Create("Corva");

        server.IsSilent = false;
        // Waits until the unanswered request has timed out, so that the button accepts another
        // click.
        _game.Step(Request.TIMEOUT);
        // The realm now refuses the name, because the first request has created this character.
        _game.Click("Qel_CharacterCreate/_createButton");
        _game.Step(1);
        _game.Accept();
        // After the refusal the game must show the character selection, with the character from
        // the first request ready to play.
        Assert.True(_game.Find<Button>("Qel_CharacterSelect/_playButton").IsUsable);
    }

    [Fact]
    public void The_character_screens_repeat_unanswered_requests()
    {
        // Each of the two screens has a request of its own ignored: the list for the selection and
        // the scene data for the creation.
        _game.IgnoredCodes.UnionWith([PacketCode.CHARACTER_LIST, PacketCode.CHARACTER_CREATE_SCENE]);
        LogIn();
        _game.Click("UIChannel/_selectButton");
        _game.WaitUntil(static () => SceneLoader.IsCharacterSelect);
        _game.Step(3);

        // An empty character list opens the creation screen.
        _game.IgnoredCodes.Remove(PacketCode.CHARACTER_LIST);
        // The wait is limited to 15 seconds, so the selection screen must repeat its request
        // within that time.
        _game.WaitUntil(static () => SceneLoader.IsCharacterCreate, 15);
        _game.Step(3);

        _game.IgnoredCodes.Clear();
        // Gives the creation screen the same time to repeat its request before a character is
        // created with it.
        _game.Step(15);
        Create("Corva");
        Assert.True(SceneLoader.IsCharacterSelect);
    }

    [Fact]
    public void A_captcha_can_be_answered_with_the_mouse_or_the_keyboard()
    {
        // Collects the outcomes in order, so the check below sees both which callback ran and that
        // neither ran twice.
        var answers = new List<string>();
        string SentDigits() => _game.SentCSS.Last(static packet => packet.Code == PacketCodeCSS.CAPTCHA_RESULT).GetString();
        void OpenCaptcha()
        {
            Channels.RegisterCaptcha.Invoke(() => answers.Add("passed"), () => answers.Add("given up"));
            _game.Step(0.2);
        }

        OpenCaptcha();
        _game.PressKey(Key.Escape);
        OpenCaptcha();
        foreach (var digit in "2026") _game.Click($"UICaptcha/key{digit}");
        // The silent server sends no verdict of its own, so the result comes from the packet that
        // the test sends below, where 0 means passed.
        _game.Realm.ConnectServer.IsSilent = true;
        _game.Click("UICaptcha/_acceptButton");
        Assert.Equal("2026", SentDigits());
        _game.Realm.ConnectServer.IsSilent = false;
        _game.ReceiveCSS(PacketCodeCSS.CAPTCHA_RESULT, static packet => packet.AddUInt8(0));
        Assert.Equal(["given up", "passed"], answers);

        // A digit before the captcha opens is not part of its answer, nor is a fifth digit.
        _game.PressKey(Key.D1);
        OpenCaptcha();
        // Mixes the number row with the keypad. The 1 comes after four digits and must be dropped,
        // and Enter submits the answer.
        foreach (var key in (Key[])[Key.D2, Key.Pad0, Key.D2, Key.D6, Key.D1, Key.Enter]) _game.PressKey(key);
        Assert.Equal("2026", SentDigits());
    }

    [Fact]
    public void A_captcha_disables_the_registration_form_and_closes_with_it()
    {
        LoginData.UseAccountRegisterCaptcha = true;
        _game.Click("LoginScreen/_registerButton");
        foreach (var word in (string[])["corva", "corva@ribwater.org", "low tide", "low tide"])
        {
            Game.Input.Type(word);
            _game.Step();
            _game.PressKey(Key.Tab);
        }
        var confirm = _game.Find<Button>("LoginScreen/_registerConfirmButton");
        var captcha = _game.Find<UIWindow>("UICaptcha");
        var form = Game.Root.All<LoginHandler>()[0].Registration;
        const byte RIGHT = 0, TOO_OFTEN = 2;
        // Starts a registration and checks that the captcha has opened and blocks the button. Each
        // call therefore needs a button that the previous attempt has released.
        void Confirm()
        {
            _game.Click(confirm);
            _game.Step(0.3);
            Assert.True(captcha.IsOpen);
            Assert.False(confirm.Interactable);
        }
        int Registrations() => _game.SentCSS.Count(static packet => packet.Code == PacketCodeCSS.NORMAL_REGISTER);

        Confirm();
        // After too many attempts the captcha must close, release the form and send no
        // registration.
        _game.ReceiveCSS(PacketCodeCSS.CAPTCHA_RESULT, static packet => packet.AddUInt8(TOO_OFTEN));
        _game.Accept();
        Assert.False(captcha.IsOpen);
        Assert.True(confirm.Interactable);
        Assert.Equal(0, Registrations());

        // The captcha is solved, but the form has become invalid.
        Confirm();
        // The address is changed in the form object itself, while the captcha is open. A right
        // answer must therefore check the form again before it registers the account.
        form[LoginField.Email] = "nowhere";
        _game.ReceiveCSS(PacketCodeCSS.CAPTCHA_RESULT, static packet => packet.AddUInt8(RIGHT));
        Assert.Equal(("Please check the e-mail address.", 0), (_game.LastPopUpText, Registrations()));
        _game.Accept();

        form[LoginField.Email] = "corva@ribwater.org";
        Confirm();
        // Without a connection no verdict can arrive, so the game has to close the captcha and
        // release the form by itself.
        _game.Realm.ConnectServer.DisconnectAll();
        _game.Step(0.3);
        Assert.False(captcha.IsOpen);
        Assert.True(confirm.Interactable);
        Assert.Equal("The connection to the server was lost. Please try again.", _game.LastPopUpText);
        _game.Accept();

        Confirm();
        _game.Click("LoginScreen/_registerCancelButton");
        Assert.False(captcha.IsOpen);
    }

    [Fact]
    public void The_channel_list_closes_on_logout_and_opens_if_the_remembered_channel_needs_a_subscription()
    {
        LogIn();
        var channels = _game.Find<UIWindow>("UIChannel");
        // A publisher's SDK logs the player out.
        Channels.TreloSDK.Logout.Invoke();
        _game.Step(0.5);
        Assert.Equal((false, true), (channels.IsOpen, _game.Find<Element>("LoginScreen/_loginWindow").IsOn));

        // Only the password is entered, because the account name remains in the form after the
        // logout.
        _game.Type("LoginScreen/_passwordInput", "low tide");
        _game.Click("LoginScreen/_loginButton");
        _game.Click("UIChannel/_selectButton");
        _game.WaitUntil(static () => SceneLoader.IsCharacterCreate);
        SceneLoader.LoadLogin();
        _game.Step(1);
        LogIn();
        // Since the last login, the channel has become available to subscribers only.
        LoginData.StoredChannelData.Subscription = true;
        _game.Click("LoginScreen/_channelStoredPlayButton");
        // The remembered channel is not entered. The full list replaces the window that offered
        // it, and Escape leads back to that window.
        Assert.Equal((true, false), (_game.Find<UIWindow>("UIChannel").IsOpen, _game.Find<Element>("LoginScreen/_channelStoredWindow").IsOn));
        _game.PressKey(Key.Escape);
        Assert.True(_game.Locate("LoginScreen/_channelStoredWindow").IsShown);
    }

    [Fact]
    public void A_login_link_works_once_and_only_after_the_player_opened_the_login_page()
    {
        FakeBrowser.SocialEndpoint = "https://login.example/";
        // The callback is Base64 without its padding, so the link also tests that the decoder can
        // do without it.
        var link = $"talveria://login?callback={Convert.ToBase64String("""{"id":"7","email":"a@b.org","meta":"m"}"""u8).TrimEnd('=')}"
            + "&error=&status=1&provider=google&accMgr=False";
        int Logins() => _game.SentCSS.Count(static packet => packet.Code == PacketCodeCSS.SOCIAL_LOGIN);

        // No login page has been opened yet, so the link must not log anyone in.
        DeepLinks.LinkActivated.Invoke(link);
        _game.Step();
        Assert.Equal(0, Logins());

        // A link without one of its parameters is invalid.
        FakeBrowser.InitSocial(LoginDataType.Google, accountManager: false);
        // The parameter is missing altogether here, whereas the valid link has it with an empty
        // value. The rejected link must not use up the login, because the next one has to succeed.
        DeepLinks.LinkActivated.Invoke(link.Replace("&error=", ""));
        _game.Step();
        Assert.Equal(0, Logins());
        Assert.NotEmpty(_game.TakeErrors());

        // Some providers append this to every link.
        DeepLinks.LinkActivated.Invoke(link + "#_=_");
        DeepLinks.LinkActivated.Invoke(link);
        DeepLinks.LinkActivated.Invoke("talveria://event?code=5");
        _game.Step();
        // Three links were activated, but only the first counts: the second repeats it, and the
        // third is not a login link.
        Assert.Equal(1, Logins());
        Assert.Contains(_game.SentCSS, static packet => packet.Code == PacketCodeCSS.DEEPLINK_METRICS_LOGIN);
    }

    [Theory]
    [InlineData("""{"a":1}""")]
    // This is "fn5+fg==" in Base64, with a plus sign.
    [InlineData("~~~~")]
    public void A_callback_is_decoded_even_if_the_browser_has_changed_its_encoding(string text)
    {
        // The variants are the plain encoding, one without padding, one with an added ending and
        // one whose plus signs have become spaces. The last differs only for "~~~~", where
        // "fn5+fg==" turns into "fn5 fg==".
        var encoded = Convert.ToBase64String(System.Text.Encoding.UTF8.GetBytes(text));
        foreach (var variant in (string[])[encoded, encoded.TrimEnd('='), encoded.TrimEnd('=') + "#_", encoded.Replace('+', ' ')])
            Assert.Equal(text, DeepLinks.DecodeBase(variant));
    }

    [Fact]
    public void Names_follow_the_servers_rules()
    {
        // Writes the rules as the server would and reads them back as a received packet. The
        // strings and the flag must keep the order in which the handler reads them.
        void SetRules(string valid, string invalid, bool checksLength, string single) =>
            NameGenerator.HandleCharacterFilter(new InPacket(PacketCode.CHARACTER_FILTER,
                new OutPacket(0).AddString(valid).AddString(invalid).AddBool(checksLength).AddString(single).GetBuffer().ToArray()));

        // Characters outside ASCII count twice, except for those that the server lists, here é.
        SetRules("", "", true, "é");
        (string, int, string)[] cases =
            [("tides!", 6, "tides!"), ("海海海", 6, "海海海"), ("海海海海", 6, "海海海"), ("海海海a", 5, "海海"), ("ééé", 3, "ééé")];
        // Four wide characters count 8, so a limit of 6 keeps three. With a limit of 5, two count
        // 4 and the third does not fit. The text ends there, although the "a" after it would still
        // fit. Each é counts once, so three fit into 3.
        foreach (var (text, maxLength, expected) in cases)
            Assert.Equal(expected, NameGenerator.ValidateName(text, maxLength));
        // The first pattern says which characters are allowed and the second string lists
        // exceptions. From "a1 b-cd" the digit, space and hyphen fail the pattern, "a" and "b" are
        // excluded, and "cd" remains.
        SetRules("[a-z]", "ab", false, "");
        Assert.Equal("cd", NameGenerator.ValidateName("a1 b-cd", 10));
        // An invalid pattern is ignored.
        SetRules("[", "", false, "");
        Assert.Equal("a1", NameGenerator.ValidateName("a1", 10));
    }

    [Fact]
    public void Shortening_a_text_never_splits_an_emoji()
    {
        // Turns on the length check, in which characters outside ASCII count twice. The rules are
        // set here again, so the test does not depend on those of another test.
        NameGenerator.HandleCharacterFilter(new InPacket(PacketCode.CHARACTER_FILTER,
            new OutPacket(0).AddString("").AddString("").AddBool(true).AddString("").GetBuffer().ToArray()));
        // An emoji consists of two UTF-16 units. "ab" counts 2 and the first unit would bring it
        // to exactly 4, so a cut by single units would leave half an emoji. The whole emoji has to
        // go instead.
        Assert.Equal("ab", NameGenerator.ValidateTextLength("ab😀", 4));
    }
}
