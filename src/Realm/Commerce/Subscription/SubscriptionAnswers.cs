/*
 * A subscription is bought at the checkout for 30 days, or comes from a token item worth a week.
 * An offer id links the steps: SendOffers and the opening of a token send it to the client, and
 * FindSale, DescribeToken and UseToken turn it back into a Plan. The time is kept in the account's
 * saved Subscription, whose Add accepts or refuses it. Code that changes it calls SendStatus
 * afterwards, so that the account's open sessions show the new state.
 */
using Talveria.Client.Items;

namespace Talveria.Realm;

/// <summary>
/// Sells subscriptions at the checkout, and lets players use subscription tokens. Accounts with the highest plan can also buy tokens for others.
/// </summary>
sealed class SubscriptionAnswers : Answers
{
    const string PRODUCT = "subscription";
    const long MONTH = 30 * DAY;

    /// <summary>Text ids of the refusals.</summary>
    const int NO_ACCOUNT = 18502, NO_TOKEN = 18503, HOLDS_HIGHER = 18504;
    const byte DONE = 0, FAILED = 1, REFUSED = 2;

    /// <summary>The id of a subscription offer is its plan's level; a token offer adds this to it.</summary>
    const uint TOKENS = 100;

    static readonly HashSet<ushort> s_tokenItems = [.. Plan.All.Select(static plan => plan.Token)];

    public SubscriptionAnswers(PracticeRealm realm) : base(realm)
    {
        realm.Checkout.AddProduct(PRODUCT, FindSale);
        OnFirstEntered(static player =>
        {
            player.Send(PacketCode.SUBSCRIPTION_BUTTON, static packet => packet.AddBool(true));
            player.Send(PacketCode.SUBSCRIPTION_DATA, player.Account.GetSaved<Subscription>().Write);
        });
        OnCSS(PacketCodeCSS.ACCOUNT_SUBSCRIPTION_DATA, (player, packet) =>
        {
            var subscription = Realm.Accounts.Find(packet.GetUInt32())?.GetSaved<Subscription>() ?? new();
            player.Send(PacketCodeCSS.ACCOUNT_SUBSCRIPTION_DATA, subscription.Write);
        });
        OnCSS(PacketCodeCSS.SUBSCRIPTION_LIST, SendOffers);
        OnCSS(PacketCodeCSS.SUBSCRIPTION_DATA, DescribeToken);
        On(PacketCode.SUBSCRIPTION_TOKEN_USE, UseToken);
        // Opening a token uses nothing up. The client gets the token's spot and offer id, such as
        // 102 for level 2, the two values that UseToken reads.
        foreach (var plan in Plan.All)
            OnItemOpened(plan.Token, (player, spot) =>
                player.Send(PacketCode.SUBSCRIPTION_TOKEN_DATA, packet => packet.AddSpot(spot).AddUInt8(plan.Level).AddUInt32(TOKENS + plan.Level)));
        Command("subscribe", T("level [days]: gives you that subscription, or with 0 none"), (player, words) =>
        {
            var plan = Plan.Of(words.Number(0, 0, Plan.All.Count));
            var days = words.Number(1, 1, 999, defaultValue: 30);
            var subscription = player.Account.GetSaved<Subscription>();
            // With Level at 0, Add finds no held plan, so it neither refuses a lower level nor
            // carries over old time. For "subscribe 0" this reset is the whole change.
            subscription.Level = 0;
            if (plan is not null) subscription.Add(plan, days * DAY);
            SendStatus(player.Account);
        });
        Command("token", T("level: gives you a token for that subscription"), static (player, words) =>
            player.Bags.Give(new Thing(Plan.Of(words.Number(0, 1, Plan.All.Count))!.Token)));
    }

    [ItemRule]
    static Thing Usable(Thing thing) => s_tokenItems.Contains(thing.Id) ? thing.WithFlags(ItemChainedFlag.USABLE) : thing;

    /// <summary>
    /// Widening to long lets ids below 100 go negative, which Of answers with null: 103 gives level
    /// 3, while 3 gives -97 and no plan.
    /// </summary>
    static Plan? PlanOfToken(uint id) => Plan.Of((long)id - TOKENS);

    static bool MayBuyTokens(Account account) => account.GetSaved<Subscription>().Held() == Plan.All[^1];

    /// <summary>
    /// Reads the saved subscription, so it has to run after the change. Game and connect server
    /// sessions are separate lists with their own packet codes, hence two loops.
    /// </summary>
    void SendStatus(Account account)
    {
        var subscription = account.GetSaved<Subscription>();
        foreach (var player in Realm.Players.Where(player => player.Account == account))
        {
            player.Send(PacketCode.SUBSCRIPTION_DATA, subscription.Write);
            Realm.Get<DetailAnswers>().Update(player);
        }
        foreach (var player in Realm.ConnectServer.Sessions.Where(player => player.Account == account))
            player.Send(PacketCodeCSS.ACCOUNT_SUBSCRIPTION_DATA, subscription.Write);
    }

    void SendOffers(Session player, InPacket request) => player.Send(PacketCodeCSS.SUBSCRIPTION_LIST, packet =>
    {
        if (Realm.Accounts.Find(request.GetUInt32()) is not { } account)
        {
            packet.AddUInt8(FAILED).AddInt32(NO_ACCOUNT);
            return;
        }
        account.Characters.Find(static one => one.Player is not null)?.Player!.TellOnce(Checkout.NoMoneyNotice);
        // Levels start at 1, so 0 makes each plan purchasable and none renewable. With level 2
        // held, 1 can be neither bought nor renewed, 2 can be renewed and 3 bought.
        var held = account.GetSaved<Subscription>().Held()?.Level ?? 0;
        packet.AddUInt8(DONE).AddString(Realm.Checkout.Endpoint(PRODUCT));
        packet.AddList(Plan.All, plan =>
            AddOffer(plan, plan.Level, canPurchase: plan.Level > held, canRenew: plan.Level == held, plan.Cents, MONTH));
        // A token costs three tenths of the monthly price. Multiplying first keeps the precision,
        // and the division then rounds down: 999 cents give 2997 / 10 = 299.
        packet.AddList(MayBuyTokens(account) ? Plan.All : [], plan =>
            AddOffer(plan, TOKENS + plan.Level, canPurchase: true, canRenew: false, plan.Cents * 3 / 10, WEEK));

        // Levels count from 0 here. The client shows one of two prices, depending on the account's subscription; both are equal.
        void AddOffer(Plan plan, uint id, bool canPurchase, bool canRenew, int cents, long seconds) => packet
            .AddUInt8((byte)(plan.Level - 1)).AddUInt32(id).AddBool(canPurchase).AddBool(canRenew)
            .AddString(Checkout.Price(cents)).AddString(Checkout.Price(cents)).AddInt64(seconds).AddList(plan.Benefits(), line => packet.AddString(line));
    });

    Sale? FindSale(uint id, string loginToken)
    {
        if (Realm.Accounts.FindByToken(loginToken) is not { } account) return null;
        if (Plan.Of(id) is { } plan) return new(T("{0}, for 30 days", plan.Name), () => Subscribe(account, plan));
        if (PlanOfToken(id) is not { } kind || !MayBuyTokens(account)) return null;
        return new(T("{0}'s Token", kind.Name), () => SendToken(account, kind));
    }

    bool Subscribe(Account account, Plan plan)
    {
        // Add refuses if the account holds a higher plan by now. Otherwise the time left counts by
        // price: 10 days of a plan at 500 cents become 5 days of one at 1000, which then runs for
        // 35.
        if (!account.GetSaved<Subscription>().Add(plan, MONTH)) return false;
        SendStatus(account);
        foreach (var character in account.Characters) character.Player?.Tell(T("Your subscription has arrived: you sail as {0}.", plan.Name));
        return true;
    }

    static bool SendToken(Account account, Plan plan)
    {
        // Prefers a character in play, who can be told at once, and otherwise takes the account's
        // first. The token is held for that character, so nobody has to be online.
        var character = account.Characters.Find(static one => one.Player is not null) ?? account.Characters.FirstOrDefault();
        if (character is null) return false;
        GremoryAnswers.Hold(character, T("Purchase"), GremoryAnswers.BLUE, new Thing(plan.Token));
        character.Player?.Tell(T("Your token has arrived. {0}", GremoryAnswers.Held));
        return true;
    }

    static void DescribeToken(Session player, InPacket request) => player.Send(PacketCodeCSS.SUBSCRIPTION_DATA, packet =>
    {
        if (PlanOfToken(request.GetUInt32()) is not { } plan) packet.AddUInt8(FAILED).AddInt32(NO_TOKEN);
        else packet.AddUInt8(DONE).AddString(plan.Name).AddInt64(WEEK).AddList(plan.Benefits(), line => packet.AddString(line));
    });

    void UseToken(Session player, InPacket request)
    {
        var result = TryUse(player, Spot.Read(request), PlanOfToken(request.GetUInt32()));
        if (result == DONE) SendStatus(player.Account);
        player.Send(PacketCode.SUBSCRIPTION_TOKEN_USE, packet =>
        {
            packet.AddUInt8(result);
            if (result == REFUSED) packet.AddInt32(HOLDS_HIGHER);
        });
    }

    static byte TryUse(Session player, Spot token, Plan? plan)
    {
        var bags = player.Bags;
        // The spot and the offer id are separate values in the request. Comparing the item there
        // with the plan's token keeps a token from being used for another level.
        if (plan is null || bags.Carried(token)?.Id != plan.Token) return FAILED;
        // Take runs first, so Add changes the subscription only once the token was taken. If Add
        // returns false, so does the lambda, and the client gets HOLDS_HIGHER.
        return bags.TryTransaction(() => bags.Take(token) && player.Account.GetSaved<Subscription>().Add(plan, WEEK)) ? DONE : REFUSED;
    }
}
