/*
 * Tests the forms and states of LoginHandler, the packets they send and the login data they
 * remember. Before each test, the constructor adds a known account to the realm, marks the connect
 * server as ready and opens the login. A test then fills a form, submits it and steps the game,
 * and compares the state, pop-ups, wait texts and sent packets. Tests that change stored data call
 * OpenLogin again, because a new handler has to read it. Where a test needs a particular answer
 * from the connect server, it sends the packet itself.
 */
using Talveria.Client.Startup;
using static Talveria.Client.Startup.LoginField;
using static Talveria.Client.Startup.LoginHandler.State;

namespace Talveria.Tests.Client;

/// <summary>
/// xUnit creates a new instance for each test, so the constructor and Dispose surround every single
/// case, and the fields start afresh.
/// </summary>
public sealed class LoginTests : IDisposable
{
    readonly TestGame _game = new();
    /// <summary>
    /// Collects the texts in the order in which they were shown, so the last entry is the most
    /// recent one.
    /// </summary>
    readonly List<Caption?> _waitTexts = [];
    LoginHandler _login = null!;

    public LoginTests()
    {
        Channels.DisplayWaitWindow.AddListener(_waitTexts.Add);
        _game.Realm.Accounts.Add("corva", "seasalt");
        // Takes the place of the launcher's response, which these tests do not load. It must be
        // set before the login opens.
        NetworkManagerCSS.IsReadyForConnection = true;
        OpenLogin();
    }

    public void Dispose()
    {
        // Channels is static and outlives the test, so the list must be removed. The new delegate
        // equals the added one, as both have the same target and method.
        Channels.DisplayWaitWindow.RemoveListener(_waitTexts.Add);
        _game.Dispose();
    }

    void OpenLogin()
    {
        // The old handler must go first, or two of them would react to the same signals. In the
        // constructor there is none yet, hence the null check.
        _login?.Node.Destroy();
        SceneLoader.SetCurrentScene(SceneID.Login);
        _login = new();
        Game.Root.Add(new Node("login", _login));
        _game.Step();
    }

    static void Fill(LoginForm form, params (LoginField Field, string Text)[] entries)
    {
        foreach (var (field, text) in entries) form[field] = text;
    }

    /// <summary>
    /// Gives the server 0.3 seconds to answer but does not check the result, so it also serves for
    /// logins that are refused or stay without an answer.
    /// </summary>
    void LogIn(string account, string password)
    {
        Fill(_login.Login, (Account, account), (Password, password));
        _login.Submit();
        _game.Step(0.3);
    }

    /// <summary>
    /// A login that is already open does not take the channel into account, so tests call OpenLogin
    /// afterwards.
    /// </summary>
    void Remember(uint channel) =>
        DataStorage.Save(DataStorageKey.StoredServer, new StoredChannelId { zone_id = 1, id = channel, mirror_id = 1 }, flush: true);

    [Fact]
    public void After_the_login_the_remembered_channel_leads_to_the_characters()
    {
        Remember(channel: 2);
        OpenLogin();
        Assert.False(_login.Login.CanSubmit);
        LogIn("corva", "wrong!");
        Assert.Equal(LOGIN, _login.CurrentState);
        Assert.Equal("Account or password is wrong.", $"{Assert.Single(_game.PopUps).Content}");

        LogIn("corva", "seasalt");
        // The remembered channel makes the difference: without one, the same login ends in
        // SELECT_SERVER.
        Assert.Equal(PLAY_NOW, _login.CurrentState);
        Assert.Equal("Tides - Flood", _login.StoredChannelText);

        _login.PlayStoredChannel();
        _game.Step(0.5);
        Assert.Equal(SceneID.CharacterSelect, Assert.Single(_game.SceneRequests));
        // The login to the connect server has shown texts of its own before, so only the last
        // three are compared.
        Assert.Equal(["Connecting to the game server", "Signing in", "Loading your characters"], _waitTexts.TakeLast(3).Select(static text => $"{text}"));
        Assert.Equal(1u, LoginData.ChannelMirrorId);
        // Channel 2 belongs to the second game server, so the player did not simply land on the
        // first.
        Assert.Equal(_game.Realm.GameServers[1], _game.Player.Server);

        // The connection to the game server stays open.
        Sender.SendCharacterList();
        _game.Step(0.1);
        Assert.Equal(PacketCode.CHARACTER_LIST, _game.Sent[^1].Code);
    }

    [Fact]
    public void A_new_account_is_logged_in_at_once()
    {
        _login.ShowRegistration();
        var form = _login.Registration;
        // Contains two mistakes, a dot at the end of the address and a different repeated
        // password. Each submit reports one: first the passwords, then, once they match, the
        // address.
        Fill(form, (Account, "newcomer"), (Email, "new@comer.example."), (Password, "abcde"), (Repeated, "abcdf"));
        _login.Submit();
        form[Repeated] = "abcde";
        _login.Submit();
        Assert.Equal(["The two passwords are not the same.", "Please check the e-mail address."], _game.PopUps.Select(static box => $"{box.Content}"));
        // Both mistakes are found by the client, so no registration may have reached the server.
        Assert.DoesNotContain(_game.SentCSS, packet => packet.Code == PacketCodeCSS.NORMAL_REGISTER);

        form[Email] = "new@comer.example";
        _login.Submit();
        _game.Step(0.3);
        Assert.Equal(SELECT_SERVER, _login.CurrentState);
        Assert.Equal("newcomer", LoginData.Account);

        // The form still contains the same name, which is now taken.
        _login.ShowRegistration();
        Fill(form, (Password, "abcde"), (Repeated, "abcde"));
        _login.Submit();
        _game.Step(0.3);
        Assert.Equal(REGISTER, _login.CurrentState);
        // Two messages came from the client's own checks, and the third is the refusal of the
        // name.
        Assert.Equal(3, _game.PopUps.Count);
    }

    [Fact]
    public void A_form_is_disabled_during_its_captcha_until_a_text_changes()
    {
        LoginData.UseAccountRegisterCaptcha = true;
        _login.ShowRegistration();
        var form = _login.Registration;
        Fill(form, (Account, "newcomer"), (Email, "new@comer.example"), (Password, "abcde"), (Repeated, "abcde"));
        _login.Submit();
        // The captcha is now pending, and a disabled form cannot be submitted a second time.
        // Changing a text makes the entries new, so the form can be sent again.
        Assert.False(form.CanSubmit);
        form[Account] = "newcomers";
        Assert.True(form.CanSubmit);
    }

    [Fact]
    public void A_long_wait_shows_a_message_if_the_connect_server_is_down()
    {
        Remember(channel: 2);
        _game.Realm.ConnectServer.IsDown = true;
        // The login opened by the constructor may already have a connection. It is closed so that
        // the next login needs a new one, which the server refuses.
        NetworkManagerCSS.CloseConnection();
        OpenLogin();
        LogIn("corva", "seasalt");
        // The message appears after five seconds.
        _game.Step(6);
        Assert.Equal("The server does not answer. The game keeps trying.", $"{_waitTexts[^1]}");

        _game.Realm.ConnectServer.IsDown = false;
        // Nobody submits the form again. The handler has to repeat the connection and the login by
        // itself.
        _game.WaitUntil(() => _login.CurrentState == PLAY_NOW);
        // The login to a game server does not need the connect server, so no message appears.
        NetworkManagerCSS.CloseConnection();
        // The silent server keeps the login waiting for longer than the five seconds after which
        // the message would appear.
        _game.Realm.GameServers[1].IsSilent = true;
        _login.PlayStoredChannel();
        _game.Step(6);
        Assert.Equal("Connecting to the game server", $"{_waitTexts[^1]}");
    }

    [Fact]
    public void Answers_to_a_cancelled_login_are_ignored()
    {
        _game.Realm.ConnectServer.IsSilent = true;
        // The server is silent, so this login gets no answer and stays in its wait.
        LogIn("corva", "sealast");
        Assert.Equal((WAITING, "Logging in"), (_login.CurrentState, $"{_waitTexts[^1]}"));

        // The session is kept before the cancel, because the second login may open another one and
        // then be the last in the list.
        var cancelled = _game.Realm.ConnectServer.Sessions[^1];
        Channels.ClickCancelWait.Invoke();
        Assert.Equal(LOGIN, _login.CurrentState);
        _game.Step();
        _game.Realm.ConnectServer.IsSilent = false;
        Fill(_login.Login, (Account, "corva"), (Password, "seasalt"));
        _login.Submit();
        const byte REFUSED_WITH_TEXT = 2;
        // The refusal of the first login arrives while the second is under way. If it were taken
        // for the answer to the second, the player would see a pop-up and return to the form.
        cancelled.Send(PacketCodeCSS.NORMAL_LOGIN, static packet => packet.AddUInt8(REFUSED_WITH_TEXT).AddString("Account or password is wrong."));
        _game.Step(1);
        Assert.Equal(SELECT_SERVER, _login.CurrentState);
        Assert.Equal("corva", LoginData.Account);
        Assert.Empty(_game.PopUps);
    }

    [Fact]
    public void A_browser_login_is_accepted_once_and_only_if_the_game_started_it()
    {
        FakeBrowser.SocialEndpoint = "https://login.example/";
        var data = new SocialData("id", "e@mail.example");
        // No login has been started yet, so this result must change nothing.
        FakeBrowser.Complete(LoginDataType.Google, data, accountManager: false);
        Assert.Equal(LOGIN, _login.CurrentState);

        _login.LogInWith(LoginDataType.Google);
        Assert.StartsWith("https://login.example/?s=google&m=", Assert.Single(_game.OpenedUrls));
        FakeBrowser.Complete(LoginDataType.Google, data, accountManager: false);
        _game.Step(0.3);
        // Single fails for no packet as well as for two, so it also checks that the result was
        // sent exactly once.
        var request = _game.SentCSS.Single(packet => packet.Code == PacketCodeCSS.SOCIAL_LOGIN);
        Assert.Equal(1, request.GetUInt8());
        Assert.Equal("id", request.GetString());
        Assert.Equal("e@mail.example", request.GetString());

        FakeBrowser.Complete(LoginDataType.Google, data, accountManager: false);
        // The first result has used up the login that the game started, so the same data is not
        // sent again.
        Assert.Single(_game.SentCSS, packet => packet.Code == PacketCodeCSS.SOCIAL_LOGIN);
    }

    /// <summary>Completes a login on a provider's page, and sends the connect server's answer.</summary>
    void LogInThroughProvider(Action<OutPacket> answer)
    {
        FakeBrowser.SocialEndpoint = "https://login.example/";
        _login.LogInWith(LoginDataType.Apple);
        FakeBrowser.Complete(LoginDataType.Apple, new("id", "e@mail.example"), accountManager: false);
        // Hands the answer to the game directly, so a test can choose its contents freely. The
        // fields must be written in the order in which the client reads them.
        _game.ReceiveCSS(PacketCodeCSS.SOCIAL_LOGIN, answer);
        _game.Step(0.3);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_login_from_a_new_device_must_be_confirmed(bool isAccepted)
    {
        const byte DONE = 0, APPLE = 2;
        const bool IS_KNOWN_DEVICE = false, HAS_PASSWORD = true, IS_SUBSCRIBER = false;
        LogInThroughProvider(static packet => packet
            .AddUInt8(DONE).AddUInt32(77).AddString("ticket").AddBool(IS_KNOWN_DEVICE).AddString("token")
            .AddString("id").AddUInt8(APPLE).AddBool(HAS_PASSWORD).AddBool(IS_SUBSCRIBER));
        // The handler keeps waiting while the question is open, and logs in only after the player
        // has accepted.
        Assert.Equal((WAITING, "This device is new to your account. Do you want to log in here?"), (_login.CurrentState, _game.LastPopUpText));
        (isAccepted ? _game.PopUps[^1].OnAccept : _game.PopUps[^1].OnCancel)!();
        _game.Step(0.3);
        // Accepting stores the account id of the answer, 77. Cancelling returns to the form and
        // leaves the id at 0.
        Assert.Equal(isAccepted ? (SELECT_SERVER, 77u) : (LOGIN, 0u), (_login.CurrentState, LoginData.AccountID));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_provider_login_can_be_linked_to_an_old_or_a_new_account(bool hasOldAccount)
    {
        const byte OLD_ACCOUNT = 2, NO_ACCOUNT = 3, APPLE = 2, REFUSED = 1;
        const int ANY_TEXT = 5;
        LogInThroughProvider(packet =>
        {
            // The two answers differ in their layout. An old account comes with its address and
            // id; without one, the provider's number and user id come before the address.
            if (hasOldAccount) packet.AddUInt8(OLD_ACCOUNT).AddString("old@mail.example").AddUInt32(77);
            else packet.AddUInt8(NO_ACCOUNT).AddUInt8(APPLE).AddString("id").AddString("old@mail.example");
        });
        var form = _login.Legacy;
        Assert.Equal((LEGACY_UPDATE, "old@mail.example"), (_login.CurrentState, form[Email]));
        Fill(form, (Account, "corva"), (Password, "seasalt"), (Repeated, "seasalt"));
        _login.Submit();
        _game.Step(0.3);
        // The values below are read from this packet one after the other, so the checks must keep
        // the order in which they were written.
        var sent = _game.SentCSS[^1];
        if (hasOldAccount)
        {
            Assert.Equal(PacketCodeCSS.UPDATE_LEGACY_ACCOUNT, sent.Code);
            Assert.Equal("corva", sent.GetString());
            Assert.Equal("seasalt", sent.GetString());
            Assert.Equal("old@mail.example", sent.GetString());
            Assert.Equal(77u, sent.GetUInt32());
            // Here the test itself sends the refusal. In the other case the realm refuses, because
            // the constructor has already added an account of this name.
            _game.ReceiveCSS(PacketCodeCSS.UPDATE_LEGACY_ACCOUNT, static packet => packet.AddUInt8(REFUSED).AddInt32(ANY_TEXT));
        }
        else
        {
            Assert.Equal(PacketCodeCSS.NORMAL_REGISTER, sent.Code);
            Assert.True(sent.GetBool());
            Assert.Equal("corva", sent.GetString());
            Assert.Equal("seasalt", sent.GetString());
            Assert.Equal("seasalt", sent.GetString());
            Assert.Equal("old@mail.example", sent.GetString());
            Assert.Equal(0u, sent.GetUInt32());
            Assert.Equal(APPLE, sent.GetUInt8());
            Assert.Equal("id", sent.GetString());
        }
        // Both requests are refused, and the form keeps the account name.
        Assert.Equal(LEGACY_UPDATE, _login.CurrentState);
        Assert.Equal("corva", form[Account]);
        Assert.Equal("", form[Password]);
        Assert.Single(_game.PopUps);
    }

    [Fact]
    public void A_remembered_login_is_encrypted_and_unencrypted_ones_are_converted()
    {
        const string ACCOUNT_KEY = "MKQ", PASSWORD_KEY = "HKQ";
        _login.RememberMe = true;
        LogIn("corva", "seasalt");
        Assert.DoesNotContain("seasalt", Prefs.GetText(PASSWORD_KEY));
        // A new handler has to read the stored texts, which shows that they can be decrypted
        // again.
        OpenLogin();
        Assert.Equal("corva", _login.Login[Account]);
        Assert.Equal("seasalt", _login.Login[Password]);
        Assert.True(_login.RememberMe);

        // When shown for another account, the form clears the remembered password.
        _login.Login[Account] = "somebody";
        _login.ShowRegistration();
        _login.ShowLogin();
        Assert.Equal("", _login.Login[Password]);

        _login.RememberMe = false;
        LogIn("corva", "seasalt");
        // Logging in without the option removes a login that was remembered earlier, not just the
        // new one.
        Assert.Equal(("", ""), RememberedLogin.Read());

        // Older versions encoded the texts, but did not encrypt them.
        Prefs.Set(ACCOUNT_KEY, MyUtil.ToBase64("older", loop: 5));
        Prefs.Set(PASSWORD_KEY, MyUtil.ToBase64("secret", loop: 5));
        // The first call reads the old encoding and stores the texts encrypted, as the prefix
        // shows. The second call then has to read the new format.
        Assert.Equal(("older", "secret"), RememberedLogin.Read());
        Assert.StartsWith("v1:", Prefs.GetText(PASSWORD_KEY));
        Assert.Equal(("older", "secret"), RememberedLogin.Read());

        // The prefix is right, but the rest cannot be decrypted. Both texts are then empty,
        // although the account's own entry was not touched.
        Prefs.Set(PASSWORD_KEY, "v1:AAAA");
        Assert.Equal(("", ""), RememberedLogin.Read());
    }
}
