/*
 * Drives the subscription shop from the client's side while a test realm answers it, then compares
 * the card states with what the account and the bags hold. xUnit builds a new instance for each
 * test, so each one starts with its own game in town, which Dispose ends. Tests either use the
 * realm's own offers and checkout, or feed in a hand-made list through ReceiveOffers. Answers and
 * windows take game time, so many checks come after a Step.
 */
using Talveria.Client.Commerce;
using Talveria.Client.Items;
using Talveria.Client.Startup;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;
using static Talveria.Client.Commerce.SubscriptionState;

namespace Talveria.Tests.Client;

public sealed class SubscriptionTests : IDisposable
{
    /// <summary>The id of the offer for level 0. Offers count levels from 0, accounts from 1.</summary>
    const uint FIRST_OFFER = 70;

    readonly TestGame _game = TestGame.InTown();

    public void Dispose() => _game.Dispose();

    static bool IsOpen => TestGame.IsOpen<UISubscription>();
    static string Details => string.Join("|", CharacterManager.StatDataList);
    /// <summary>The account's subscription, with its remaining time in rounded days.</summary>
    static (int Level, long Days) Own => (LoginData.Subscription.Level, (LoginData.Subscription.GetRemainingTime() + DAY / 2) / DAY);

    Locator Window => _game.Locate<UISubscription>();
    /// <summary>
    /// The cards are read anew at each use, in window order, so expected arrays run from the lowest
    /// level to the highest.
    /// </summary>
    IEnumerable<SubscriptionState> States => Window.Node.All<UISubscriptionItem>().Select(static card => card.SubscriptionState);

    /// <summary>Sends offers without a checkout URL.</summary>
    void ReceiveOffers(params byte[] levels) => ReceiveOffers(levels, tokens: []);

    /// <summary>
    /// Both lists share one entry layout, in which only the level and the id derived from it
    /// differ: level 2 gets id 72. The window shows the first price, 9, as the old one and the
    /// second, 7, as the one to pay.
    /// </summary>
    void ReceiveOffers(byte[] levels, byte[] tokens) => _game.ReceiveCSS(PacketCodeCSS.SUBSCRIPTION_LIST, packet =>
    {
        packet.AddUInt8(0).AddString("").AddList(levels, AddOffer).AddList(tokens, AddOffer);

        void AddOffer(byte level) => packet.AddUInt8(level).AddUInt32(FIRST_OFFER + level).AddBool(false).AddBool(false)
            .AddString("9").AddString("7").AddInt64(DAY).AddUInt8(0);
    });

    int UseToken(int level)
    {
        _game.Command($"token {level}");
        // The slot is taken from the inventory's last entry, so the new token has to come last
        // there. It is returned for checks on whether that slot is busy.
        var slot = _game.Player.Bags.In(StorageType.Inventory).Last().Spot.Slot;
        UserManager.ItemUse(slot);
        _game.Step(0.5);
        return slot;
    }

    [Fact]
    public void A_subscription_paid_at_the_checkout_survives_a_restart_with_its_benefits()
    {
        _game.Click("UpperButtonsDock/Subscription");
        _game.Step(0.3);
        Assert.Equal([Acquire, Acquire, Acquire], States);
        // The cancelled purchase must open no page, so the single URL below belongs to card 1,
        // which is level 2 for the account.
        Window.Click("0/_buyButton");
        _game.Cancel();
        Window.Click("1/_buyButton");
        _game.Accept();
        Assert.EndsWith($"/2?jwt={LoginData.JWT}", Assert.Single(_game.OpenedUrls));
        // Opening the checkout closes the window but grants nothing yet. The subscription starts
        // only once CheckOut has completed the payment.
        Assert.False(IsOpen || LoginData.Subscription.IsActive());
        Assert.True(_game.CheckOut());

        _game.Restart();
        Assert.Equal(((2, 30), 120), (Own, CombatFormulas.ExperiencePercent(_game.Player)));
        _game.Open<UISubscription>();
        Assert.Equal([Below, Renew, SubscriptionState.Upgrade], States);
    }

    [Fact]
    public void The_login_token_does_not_appear_in_logs_reports_or_messages()
    {
        using var log = new TestLog();
        var token = LoginData.JWT = _game.Player.Account.Token = "k3pt.s3cret";
        // The failing browser puts the URL into both the exception message and the logged data, so
        // the token must be masked in both.
        AppHelper.Browser = static url =>
        {
            var failure = new InvalidOperationException($"cannot start {url}");
            Logger.LogException(failure, sendPacket: true, data: url);
            throw failure;
        };
        _game.Open<UISubscription>().Click("0/_buyButton");
        _game.Accept();
        _game.Step(0.5);
        Assert.Single(_game.TakeErrors());
        // The masked form proves that the URL did reach the report. Without this check, the search
        // for the token below could pass on a report that lacks the URL.
        Assert.Contains("?jwt=***", Assert.Single(_game.Realm.ClientErrors));
        Assert.Contains("No browser", $"{log}");
        Assert.DoesNotContain(token, string.Join('\n', [$"{log}", .. _game.Realm.ClientErrors, .. _game.PopUps.Select(static box => $"{box.Content}")]));
        Assert.True(IsOpen);
    }

    [Fact]
    public void Without_a_checkout_URL_the_publisher_takes_the_payment_and_other_payments_are_ignored()
    {
        _game.Command("subscribe 2").Open<UISubscription>();
        // Level 1 is a duplicate, and level 200 is unknown.
        ReceiveOffers(2, 0, 1, 1, 200);
        // The levels arrive as 2, 0, 1, 1, 200 and must end up as three cards in ascending order.
        Assert.Equal([Below, Current, SubscriptionState.Upgrade], States);
        Assert.Equal(("7", "9"), (Window.Text("2/_priceText"), Window.Text("2/_oldPriceText")));
        // A payment for something else, such as a top-up
        Channels.ExternalPayment.Invoke(true);
        Assert.True(IsOpen);

        Window.Click("2/_buyButton");
        var sent = _game.SentCSS.Last(static packet => packet.Code == PacketCodeCSS.SUBSCRIPTION_TRANSACTION);
        // Each read moves on through the packet, so these checks also fix the order of its fields.
        Assert.Equal(LoginData.AccountID, sent.GetUInt32());
        Assert.Equal(FIRST_OFFER + 2, sent.GetUInt32());
        Assert.Equal(LoginData.GetChannelId(), sent.GetUInt32());
        Assert.Equal(UserManager.ID, sent.GetUInt32());
        Assert.Equal("Corva", sent.GetString());
        Assert.Equal(CharacterManager.Level, sent.GetInt32());
        _game.ReceiveCSS(PacketCodeCSS.SUBSCRIPTION_TRANSACTION);
        Assert.False(IsOpen);
    }

    [Fact]
    public void Using_a_token_updates_the_open_offers_and_the_character_details()
    {
        var details = Details;
        _game.Open<UISubscription>();
        UseToken(2);
        _game.Locate<UISubscriptionToken>().Click("_useButton");
        _game.Accept();
        _game.Step(0.5);
        Assert.Equal([Below, Renew, SubscriptionState.Upgrade], States);
        Assert.NotEqual(details, Details);
    }

    [Fact]
    public void The_offers_can_be_opened_on_the_login_screen()
    {
        var account = LoginData.AccountID;
        SceneLoader.LoadScene(SceneID.Login);
        _game.Step(0.5);
        // The id is put back after the scene change, so the shop has an account to sell to
        // whatever the login scene did to it.
        LoginData.AccountID = account;
        Channels.DisplaySubscriptionShop.Invoke(true);
        _game.Step(0.5);
        Window.Click("2/_buyButton");
        Assert.StartsWith("The checkout opens", _game.PopUp.Text);
    }

    [Fact]
    public void A_token_can_be_bought_instead_and_a_new_offer_list_does_not_change_the_purchase()
    {
        _game.Command("subscribe 3").Open<UISubscription>().Click("0/_buyButton");
        _game.Step(0.3);
        var selection = _game.Locate<UISubscriptionSelection>();
        Assert.Equal(Below, selection.Find<UISubscriptionItem>("subscription").SubscriptionState);
        selection.Click("token/_buyButton");
        // The new list holds only account level 2, while the confirmation for level 1 is still
        // open. The purchase must keep the earlier choice, so the parcel holds the token of level
        // 1.
        ReceiveOffers(1);
        _game.Accept();
        Assert.True(_game.CheckOut());
        Assert.Equal(Plan.Of(1)!.Token, Assert.Single(_game.Player.Character.GetSaved<GremoryAnswers.Shelf>().Parcels).Thing.Id);
    }

    [Fact]
    public void Only_a_level_with_a_token_has_a_choice()
    {
        _game.Open<UISubscription>();
        // Level 1 is in both lists and so offers a choice, while level 0 can only be subscribed
        // to.
        ReceiveOffers([0, 1], tokens: [1]);
        Assert.Equal(("Subscribe", "Choose"), (Window.Text("0/_buyButton"), Window.Text("1/_buyButton")));
    }

    [Fact]
    public void A_token_is_consumed_unless_the_account_has_a_higher_subscription()
    {
        UseToken(2);
        var window = _game.Locate<UISubscriptionToken>();
        Assert.Contains("Experience +20 %", window.Texts);
        window.Click("_useButton");
        _game.Accept();
        _game.Step(0.3);
        Assert.Equal((2, 7), Own);
        Assert.Equal(0, _game.Player.Bags.Count(Plan.Of(2)!.Token));
        Assert.Equal("The subscription is yours.", _game.PopUp.Text);
        _game.Accept();

        // A refused token stays in the bag and adds no days, and its slot stays busy until the
        // token window is hidden.
        var slot = UseToken(1);
        window.Click("_useButton");
        _game.Accept();
        _game.Step(0.3);
        Assert.StartsWith("You hold a higher", _game.PopUp.Text);
        Assert.Equal((2, 7), Own);
        Assert.Equal(1, _game.Player.Bags.Count(Plan.Of(1)!.Token));
        Assert.True(InventoryManager.Instance.IsBusy(slot));
        UIWindow.GetWindow<UISubscriptionToken>()!.Hide();
        Assert.False(InventoryManager.Instance.IsBusy(slot));
    }
}
