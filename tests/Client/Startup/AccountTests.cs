using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.Startup;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

/// <summary>What a player in the world does with the account.</summary>
public sealed class AccountTests : IDisposable
{
    readonly TestGame _game = TestGame.InTown();

    public void Dispose() => _game.Dispose();

    [Fact]
    public void An_account_is_deleted_after_two_questions_and_its_player_leaves()
    {
        _game.Open<UIAccountMgr>().Click("_deleteButton");
        _game.Accept();
        Assert.NotNull(_game.Realm.Accounts.Find(TestGame.ACCOUNT));
        _game.TickAndAccept();
        Assert.Equal("Your account has been deleted.", _game.PopUp.Text);
        Assert.Null(_game.Realm.Accounts.Find(TestGame.ACCOUNT));
        _game.Until(static () => SceneLoader.IsLogin);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Neither_a_guest_nor_an_account_without_a_password_is_offered_a_new_one(bool isToldByServer)
    {
        Assert.True(_game.Open<UIAccountMgr>().Find<Button>("_passwordButton").IsOn);
        // The server tells of an account without a password. A guest's own game knows by itself.
        if (isToldByServer) _game.Player.Account.Password = "";
        _game.Restart();
        LoginData.IsGuest = !isToldByServer;
        var account = _game.Open<UIAccountMgr>();
        Assert.False(account.Find<Button>("_passwordButton").IsOn || account.Find<Tab>("_emailTab").IsOn);
        Assert.Equal(!isToldByServer, account.Texts.Contains("Guest"));
    }

    [Theory]
    [InlineData("abc", "Account and password need 4 to 20 characters.")]
    [InlineData("abcd", "Your password has been changed.")]
    public void A_new_password_is_as_long_as_a_first_one_must_be(string password, string answer)
    {
        var account = _game.Open<UIAccountMgr>();
        account.Type("_passwordInput", password);
        account.Type("_passwordAgainInput", password);
        account.Click("_passwordButton");
        Assert.Equal(answer, _game.PopUp.Text);
    }

    [Fact]
    public void A_new_address_is_written_twice()
    {
        _game.Open<UIAccountMgr>().Tab(1).Type("_emailInput", "corva@ribwater.org").Type("_emailAgainInput", "corva@ribwater");
        _game.Strike(Key.Enter);
        Assert.Equal("The two addresses are not the same.", _game.PopUp.Text);
        // A second Enter that comes sooner is taken for a slip of the finger.
        _game.Step(Pointer.ClickPause);
        _game.Strike(Key.Enter);
        Game.Input.Type(".org");
        _game.Strike(Key.Enter);
        Assert.Equal("Your e-mail address has been changed.", _game.PopUp.Text);
        Assert.Equal("corva@ribwater.org", _game.Player.Account.Email);
    }

    [Theory]
    [InlineData("https://login.example/", true, true)]
    [InlineData("https://login.example/", false, false)]
    [InlineData("", true, false)]
    public void Other_logins_need_a_page_and_a_server_that_links_them(string page, bool isLinking, bool areOffered)
    {
        FakeBrowser.SocialEndpoint = page;
        var account = _game.Open<UIAccountMgr>();
        if (isLinking) _game.ReceiveCSS(PacketCodeCSS.GET_SOCIAL_NETWORKS, static packet => packet.AddUInt8(0).AddUInt8(0));
        Assert.Equal(areOffered, account.Find<Tab>("_socialTab").IsOn);
    }

    [Fact]
    public void A_character_moves_to_another_account_and_a_refusal_costs_nothing()
    {
        var character = _game.Player.Character;
        var own = _game.Player.Account;
        var heir = _game.Realm.Accounts.Add("odrec", "salt");
        for (var i = 0; i < StartupAnswers.MAX_CHARACTERS; i++) _game.Realm.Accounts.AddCharacter(heir, $"Crew{i}", character.ClassData);
        _game.Command("transfer");
        var letter = character.Bags.In(StorageType.Inventory).Single(static one => one.Thing.Id == Item.CharacterTransferParchment()).Spot;
        void Send(uint account)
        {
            UserManager.ItemUse(letter.Slot);
            _game.Step(0.3);
            _game.Look<UICharacterTransfer>().Type("_accountInput", $"{account}").Click("_transferButton");
            _game.Accept();
        }
        string Give(uint account)
        {
            Send(account);
            _game.Step(2);
            var said = _game.PopUp.Text;
            _game.Accept();
            return said;
        }

        Assert.Contains("No account has so high a number.",
            _game.Open<UICharacterTransfer>().Type("_accountInput", "9999999999").Click("_transferButton").Find<TextField>("_accountInput").Error.ToString());
        UIWindow.GetWindow<UICharacterTransfer>()!.Hide();
        Assert.Equal("No other account has that number.", Give(own.Id));
        Assert.Equal("The other account has no free place for this character.", Give(heir.Id));

        // A request that is lost with the link costs nothing either.
        heir.Characters.Clear();
        _game.Unanswered.Add(PacketCode.CHARACTER_TRANSFER);
        Send(heir.Id);
        _game.CutLink();
        _game.ComeBack();

        _game.Unanswered.Clear();
        Assert.Equal($"Corva now belongs to account {heir.Id}.", Give(heir.Id));
        Assert.Contains(SceneID.CharacterSelect, _game.SceneRequests);
        Assert.Empty(own.Characters);
        Assert.Equal(character, Assert.Single(heir.Characters));
        Assert.Null(character.Bags[letter]);
    }

    [Fact]
    public void The_captcha_of_the_world_takes_the_right_digits_only_and_keeps_its_keys_to_itself()
    {
        var passed = 0;
        _game.Realm.Random = new Always(2026);
        Channels.RegisterCaptcha.Invoke(() => passed++, static () => { });
        _game.Step(0.3);
        _game.Look<UICaptcha>().Click("key1").Click("key0").Click("key6").Click("key6").Click("_acceptButton");
        _game.Accept();
        Assert.Equal(0, passed);

        var skill = SkillManager.SelectedSkill;
        foreach (var key in (Key[])[Key.D3, Key.Backspace, Key.D2, Key.Pad0, Key.D2, Key.D6, Key.Enter]) _game.Strike(key);
        _game.Step(0.3);
        Assert.Equal(1, passed);
        Assert.Equal(skill, SkillManager.SelectedSkill);
        Assert.False(Focus.IsTyping);
        _game.Strike(Key.D3);
        Assert.NotEqual(skill, SkillManager.SelectedSkill);
    }

    [Fact]
    public void Notifications_outlive_a_restart()
    {
        int Unread() => _game.Find<HudButton>("SignsDock/Notifications").Count;
        var before = Unread();
        _game.Command("notify Harbour, A ship came in");
        _game.Restart();
        Assert.Equal(before + 1, Unread());
    }

    /// <summary>The realm draws the same digits for every captcha.</summary>
    sealed class Always(int digits) : Random(1)
    {
        public override int Next(int limit) => limit == 10_000 ? digits : base.Next(limit);
    }
}
