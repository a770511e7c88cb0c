/*
 * Plays account functions through the windows of the client and compares what the player is told
 * with what the realm has stored. Each test starts in town with its own game, operates a window by
 * the names of its controls, and reads the answer from a pop-up, the window or the account itself.
 * Several tests depend on time or on a restart, because answers arrive only after the game has run
 * for a while and some state is read only at login.
 */
using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.Startup;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

/// <summary>The account window and other account functions in the world.</summary>
public sealed class AccountTests : IDisposable
{
    readonly TestGame _game = TestGame.InTown();

    public void Dispose() => _game.Dispose();

    [Fact]
    public void An_account_is_deleted_after_two_confirmations_and_the_player_is_logged_out()
    {
        // The click asks for the first confirmation. The account must still exist after that one
        // is accepted, and be gone after the second.
        _game.Open<UIAccountMgr>().Click("_deleteButton");
        _game.Accept();
        Assert.NotNull(_game.Realm.Accounts.Find(TestGame.ACCOUNT));
        _game.TickAndAccept();
        Assert.Equal("Your account has been deleted.", _game.PopUp.Text);
        Assert.Null(_game.Realm.Accounts.Find(TestGame.ACCOUNT));
        _game.WaitUntil(static () => SceneLoader.IsLogin);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Guests_and_accounts_without_a_password_cannot_change_it(bool isGuest)
    {
        // Shows that a normal account has the button, so that its absence below is due to the
        // changed account and not to a wrong name.
        Assert.True(_game.Open<UIAccountMgr>().Find<Button>("_passwordButton").IsOn);
        // The server reports that an account has no password. The client itself knows whether the player is a guest.
        if (!isGuest) _game.Player.Account.Password = "";
        _game.Restart();
        // Set after the restart and before the window opens, so that the window finds this value.
        LoginData.IsGuest = isGuest;
        var account = _game.Open<UIAccountMgr>();
        // Fails if either control is on, so both must be hidden.
        Assert.False(account.Find<Button>("_passwordButton").IsOn || account.Find<Tab>("_emailTab").IsOn);
        Assert.Equal(isGuest, account.Texts.Contains("Guest"));
    }

    [Theory]
    [InlineData("abc", "Account and password need 4 to 20 characters.")]
    [InlineData("abcd", "Your password has been changed.")]
    public void A_new_password_must_have_the_minimum_length(string password, string answer)
    {
        var account = _game.Open<UIAccountMgr>();
        // Both fields get the same text, so that only the length can decide. The cases lie on both
        // sides of the limit, with 3 and 4 characters.
        account.Type("_passwordInput", password);
        account.Type("_passwordAgainInput", password);
        account.Click("_passwordButton");
        Assert.Equal(answer, _game.PopUp.Text);
    }

    [Fact]
    public void A_new_email_address_must_be_repeated()
    {
        _game.Open<UIAccountMgr>().Tab(1).Type("_emailInput", "corva@ribwater.org").Type("_emailAgainInput", "corva@ribwater");
        _game.PressKey(Key.Enter);
        Assert.Equal("The two addresses are not the same.", _game.PopUp.Text);
        // A second Enter within this time is ignored.
        _game.Step(Pointer.DoubleClickTime);
        // Closes the message. The ending typed next then goes to the second field, which was
        // filled last, and makes both addresses equal for the third Enter.
        _game.PressKey(Key.Enter);
        Game.Input.Type(".org");
        _game.PressKey(Key.Enter);
        Assert.Equal("Your e-mail address has been changed.", _game.PopUp.Text);
        Assert.Equal("corva@ribwater.org", _game.Player.Account.Email);
    }

    [Theory]
    [InlineData("https://login.example/", true, true)]
    [InlineData("https://login.example/", false, false)]
    [InlineData("", true, false)]
    public void Linked_logins_need_a_login_page_and_a_server_that_supports_them(string page, bool isSupported, bool areOffered)
    {
        FakeBrowser.SocialEndpoint = page;
        var account = _game.Open<UIAccountMgr>();
        // Without support no packet is sent, so the tab must stay hidden by default. The three
        // cases show that neither condition is enough alone.
        if (isSupported) _game.ReceiveCSS(PacketCodeCSS.GET_SOCIAL_NETWORKS, static packet => packet.AddUInt8(0).AddUInt8(0));
        Assert.Equal(areOffered, account.Find<Tab>("_socialTab").IsOn);
    }

    [Fact]
    public void A_transfer_parchment_is_used_up_only_if_the_character_is_transferred()
    {
        var character = _game.Player.Character;
        var sender = _game.Player.Account;
        var recipient = _game.Realm.Accounts.Add("odrec", "salt");
        // Fills the recipient's account to its limit, which causes the refusal for lack of a place
        // further down.
        for (var i = 0; i < StartupAnswers.MAX_CHARACTERS; i++) _game.Realm.Accounts.AddCharacter(recipient, $"Crew{i}", character.ClassData);
        _game.Command("transfer");
        // Keeps the spot and not the item, so that the end of the test can check that this place
        // is empty. Single throws unless the command has given exactly one parchment.
        var parchment = character.Bags.In(StorageType.Inventory).Single(static one => one.Thing.Id == Item.CharacterTransferParchment()).Spot;
        // Stops before the answer arrives, so that the connection can be cut at that moment.
        // Transfer adds the wait for the answer.
        void RequestTransfer(uint account)
        {
            UserManager.ItemUse(parchment.Slot);
            _game.Step(0.3);
            _game.Locate<UICharacterTransfer>().Type("_accountInput", $"{account}").Click("_transferButton");
            _game.Accept();
        }
        string Transfer(uint account)
        {
            RequestTransfer(account);
            _game.Step(2);
            // The text must be read before the pop-up is accepted, as accepting closes it and
            // clears the way for the next attempt.
            var message = _game.PopUp.Text;
            _game.Accept();
            return message;
        }

        // The number exceeds the largest uint, 4294967295, so the error appears at the field and
        // not in a pop-up.
        Assert.Contains("No account has so high a number.",
            _game.Open<UICharacterTransfer>().Type("_accountInput", "9999999999").Click("_transferButton").Find<TextField>("_accountInput").Error.ToString());
        UIWindow.GetWindow<UICharacterTransfer>()!.Hide();
        Assert.Equal("No other account has that number.", Transfer(sender.Id));
        Assert.Equal("The other account has no free place for this character.", Transfer(recipient.Id));

        // The parchment is also kept if the connection breaks before the answer.
        recipient.Characters.Clear();
        // With a free place in the recipient's account, the lost request is the only obstacle
        // left.
        _game.IgnoredCodes.Add(PacketCode.CHARACTER_TRANSFER);
        RequestTransfer(recipient.Id);
        _game.CutConnection();
        _game.AwaitReconnect();

        _game.IgnoredCodes.Clear();
        // Uses the same slot once more, which works only if the refusals and the broken connection
        // have left the parchment there.
        Assert.Equal($"Corva now belongs to account {recipient.Id}.", Transfer(recipient.Id));
        Assert.Contains(SceneID.CharacterSelect, _game.SceneRequests);
        Assert.Empty(sender.Characters);
        Assert.Equal(character, Assert.Single(recipient.Characters));
        Assert.Null(character.Bags[parchment]);
    }

    [Fact]
    public void The_captcha_accepts_only_the_right_digits_and_typing_them_selects_no_skill()
    {
        var passed = 0;
        // Must be set before the captcha is requested, as its digits are drawn from this
        // generator.
        _game.Realm.Random = new FixedCaptcha(2026);
        Channels.RegisterCaptcha.Invoke(() => passed++, static () => { });
        _game.Step(0.3);
        // Enters 1066 with the mouse, which is wrong, so the callback must not run.
        _game.Locate<UICaptcha>().Click("key1").Click("key0").Click("key6").Click("key6").Click("_acceptButton");
        _game.Accept();
        Assert.Equal(0, passed);

        var skill = SkillManager.SelectedSkill;
        // The 3 is deleted again, which leaves 2026. One digit comes from the number pad, and
        // Enter confirms.
        foreach (var key in (Key[])[Key.D3, Key.Backspace, Key.D2, Key.Pad0, Key.D2, Key.D6, Key.Enter]) _game.PressKey(key);
        _game.Step(0.3);
        Assert.Equal(1, passed);
        Assert.Equal(skill, SkillManager.SelectedSkill);
        Assert.False(Focus.IsTyping);
        // The same key selects a skill once the captcha is closed. This proves that the unchanged
        // selection above was due to the captcha.
        _game.PressKey(Key.D3);
        Assert.NotEqual(skill, SkillManager.SelectedSkill);
    }

    [Fact]
    public void Notifications_survive_a_restart()
    {
        int Unread() => _game.Find<HudButton>("SignsDock/Notifications").Count;
        // Compared as a difference, because the game may start with notifications.
        var before = Unread();
        _game.Command("notify Harbour, A ship came in");
        _game.Restart();
        Assert.Equal(before + 1, Unread());
    }

    /// <summary>Makes the realm use the same digits for every captcha.</summary>
    sealed class FixedCaptcha(int digits) : Random(1)
    {
        /// <summary>
        /// Only a limit of 10,000 yields the fixed digits. Other draws come from the base class,
        /// whose seed of 1 makes them repeatable.
        /// </summary>
        public override int Next(int limit) => limit == 10_000 ? digits : base.Next(limit);
    }
}
