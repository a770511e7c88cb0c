/*
 * Runs the token shop from the list of sections to the purchase. The client asks for the sections,
 * opens one, may choose an item or options, and then sends the exchange request. Each request
 * looks its prize up again among those on offer to the character at that moment, so a prize on
 * screen can already be refused. The open section and a chosen item live in memory per session,
 * while the purchase counts are saved with the character. A purchase is recorded only after
 * payment and delivery have succeeded.
 */
using static Talveria.Client.Events.SpecialRewardFlags;
using static Talveria.Client.Events.UISpecialEvent;

namespace Talveria.Realm;

/// <summary>The prize exchange. Events pay its tokens, and the first victory in some of them adds a gift.</summary>
sealed class PrizeAnswers : Answers
{
    [Currency] public const ushort TOKENS = 7207;

    /// <summary>
    /// The hero command fills the balance up to this number: a player with 1200 tokens gets 1800,
    /// one with 5000 gets none.
    /// </summary>
    const int HERO_TOKENS = 3000;
    /// <summary>
    /// The first byte of the answer to a choice or an exchange. A choice is answered only with DONE
    /// or REFUSED.
    /// </summary>
    const byte DONE = 0, REFUSED = 1, TOO_DEAR = 2, NO_ROOM = 3;

    /// <summary>The section whose limits are reset weekly, unless a prize has its own hours.</summary>
    const uint FEAST = 1;

    /// <summary>The client selects the first section, so gifts come first.</summary>
    static readonly (uint Id, Caption Name)[] s_sections = [(GIFTS, T("Gifts")), (FEAST, T("Lamp Feast")), (2, T("Quartermaster"))];
    static readonly List<Prize> s_prizes = Catalogue.Read<Prize>("Prizes");

    /// <param name="Until">When the count is reset.</param>
    public sealed record Bought(int Count, long Until);

    public sealed class Purchases
    {
        /// <summary>
        /// Entries are not removed when they expire. BoughtOf ignores them, and the next purchase
        /// of the prize overwrites them.
        /// </summary>
        public Dictionary<uint, Bought> OfPrize { get; set; } = [];
    }

    /// <summary>The section that a player has open, and the item chosen for a prize. Without options, the purchase packet does not name it.</summary>
    sealed record Visit(uint Section, uint Prize = 0, Thing? Chosen = null);

    readonly Dictionary<Session, Visit> _visits = [];

    public PrizeAnswers(PracticeRealm realm) : base(realm)
    {
        On(PacketCode.SPECIAL_REWARD_LIST, static (player, _) => SendSections(player));
        On(PacketCode.SPECIAL_REWARD_ITEMS, (player, packet) =>
        {
            var section = packet.GetUInt32();
            // Replaces the whole visit, so an item chosen earlier is forgotten when a section is
            // opened.
            _visits[player] = new(section);
            SendPrizes(player, section);
        });
        // The offer can change with the day number, so players with an open section get fresh
        // lists.
        OnMidnight(player =>
        {
            if (!_visits.TryGetValue(player, out var visit)) return;
            SendSections(player);
            SendPrizes(player, visit.Section);
        });
        On(PacketCode.SPECIAL_REWARD_SELECT_ITEM_ID, ChooseItem);
        On(PacketCode.SPECIAL_REWARD_SELECT_OPTIONS, static (player, packet) =>
        {
            var prize = Find(player, packet.GetUInt32());
            // The built item is only checked and shown, not stored. The exchange request has to
            // carry the options again.
            SendChoice(player, packet.Code, prize?.Build(packet, prize.ItemsFor(player.Character)));
        });
        On(PacketCode.SPECIAL_REWARD_EXCHANGE, Exchange);
        On(PacketCode.SPECIAL_REWARD_CLOSE, (player, _) => _visits.Remove(player));
        OnLeft(player => _visits.Remove(player));
        OnDeed((player, deed) =>
        {
            // The section of gifts shows no balance, so it needs no update when tokens arrive.
            if (deed is { Kind: Deed.GET, Id: TOKENS } && _visits.GetValueOrDefault(player) is { Section: not GIFTS } visit)
                player.Send(PacketCode.SPECIAL_REWARD_POINTS, packet => packet.AddUInt32(visit.Section).AddInt32(Points(player)));
        });
        OnHeroCommand(static player => player.Purse.Give(Math.Max(0, HERO_TOKENS - Points(player)), TOKENS));
        Command("tokens", T("amount: gives you tokens for the prize exchange"),
            static (player, words) => player.Purse.Give(words.Number(0, 1, 1_000_000), TOKENS));
    }

    /// <summary>Notifies a player of the gift for the first victory in an event, which few would look for among the prizes.</summary>
    public void TellOfGift(Session player, EventAnswers won)
    {
        if (s_prizes.Exists(prize => prize.Event == won.Name))
            Realm.Get<UiAnswers>().Notify(player, World.NameOf(won.MapNumber),
                T("Your first victory has left a gift. It waits in the menu, under Prizes and then Gifts."), won.Name);
    }

    /// <summary>
    /// A balance beyond the range of an int is sent as 2147483647 instead of wrapping round to a
    /// wrong number.
    /// </summary>
    static int Points(Session player) => int.CreateSaturating(player.Purse[TOKENS]);

    /// <summary>
    /// Null both before the first purchase and once the period has run out, so callers can treat
    /// the two alike.
    /// </summary>
    static Bought? BoughtOf(Session player, Prize prize) =>
        player.Character.GetSaved<Purchases>().OfPrize.GetValueOrDefault(prize.Id) is { } bought && bought.Until > RealTime.Now ? bought : null;

    /// <summary>
    /// A limit of 0 means no limit. Without a current count, the comparison with null is false.
    /// </summary>
    static bool IsUsedUp(Session player, Prize prize) => prize.Limit > 0 && BoughtOf(player, prize)?.Count >= prize.Limit;

    /// <summary>
    /// A Day of 0 or 1 offers the prize on every second day, by the parity of the day number.
    /// Used-up gifts vanish, while other used-up prizes stay listed with their count.
    /// </summary>
    static IEnumerable<Prize> Offered(Session player) => s_prizes.Where(prize =>
        (prize.Day is null || prize.Day == RealTime.DayNumber % 2)
        && (prize.Event == "" || player.Character.GetSaved<EventRecord>().Of(prize.Event).Wins > 0)
        && (prize.Section != GIFTS || !IsUsedUp(player, prize)));

    static Prize? Find(Session player, uint id) => Offered(player).FirstOrDefault(prize => prize.Id == id);

    static void SendSections(Session player) => player.Send(PacketCode.SPECIAL_REWARD_LIST, packet =>
        packet.AddList(s_sections.Where(section => section.Id != GIFTS || Offered(player).Any(static prize => prize.Section == GIFTS)),
            section => packet.AddUInt32(section.Id).AddString(section.Name).AddInt32(section.Id == FEAST ? RealTime.SecondsLeft(WEEK) : 0)));

    void SendPrizes(Session player, uint section) => player.Send(PacketCode.SPECIAL_REWARD_ITEMS, packet =>
    {
        const bool HAS_CURRENCY = true;

        packet.AddUInt32(section);
        if (section != GIFTS) packet.AddInt32(Points(player)).AddBool(HAS_CURRENCY).AddThing(Thing.Currency(TOKENS));
        packet.AddList(Offered(player).Where(prize => prize.Section == section), prize => Write(packet, player, prize));
    });

    void Write(OutPacket packet, Session player, Prize prize)
    {
        var record = new FlaggedRecord();
        var things = prize.ItemsFor(player.Character);
        var bought = BoughtOf(player, prize);
        record.Number(PRICE, prize.Price > 0 ? prize.Price : null);
        if (record.SetIf(BUILD_DATA, things.Count > 1 || prize.Options.Length > 0)) prize.WriteOffer(record.Body, things);
        if (Realm.All<EventAnswers>().FirstOrDefault(contest => contest.Name == prize.Event) is { } won && record.SetIf(EVENT, true))
            record.Body.AddUInt32(won.MapNumber).AddString(World.Map(won.MapNumber).Name);
        record.Number(EXPIRATION_DATE, prize.Day is null ? null : RealTime.SecondsLeft(DAY));
        record.Numbers(PURCHASE_LIMIT, prize.Limit > 0 && prize.Section != GIFTS ? (bought?.Count ?? 0, prize.Limit) : null);
        // With a limit of 2, the remaining time appears only after the second purchase. Prizes
        // without a limit have no count, so they show none.
        record.Number(PURCHASE_COOLDOWN, prize.Hours > 0 && bought?.Count >= prize.Limit ? (int)(bought.Until - RealTime.Now) : null);
        record.Write(packet.AddUInt32(prize.Id).AddThing(things[0]));
    }

    void ChooseItem(Session player, InPacket packet)
    {
        var prize = Find(player, packet.GetUInt32());
        var id = packet.GetUInt16();
        var thing = prize?.ItemsFor(player.Character).Find(thing => thing.Id == id);
        // A failed choice leaves the former visit as it is. The section is kept because the
        // midnight update and the token update read it.
        if (thing is not null) _visits[player] = new(prize!.Section, prize.Id, thing);
        SendChoice(player, packet.Code, thing);
    }

    static void SendChoice(Session player, ushort code, Thing? thing) => player.Send(code, packet =>
    {
        packet.AddUInt8(thing is null ? REFUSED : DONE);
        if (thing is not null) packet.AddThing(thing);
    });

    void Exchange(Session player, InPacket request)
    {
        var section = request.GetUInt32();
        var prize = Find(player, request.GetUInt32());
        // Must run before the answer is written, so that the balance and the count in it include
        // this purchase.
        var result = TryExchange(player, section, prize, request);
        player.Send(PacketCode.SPECIAL_REWARD_EXCHANGE, packet =>
        {
            packet.AddUInt8(result);
            if (result != DONE) return;
            // A used-up gift is no longer on offer, so its ids suffice. Other prizes are written
            // anew with their current count.
            if (section == GIFTS) packet.AddUInt32(section).AddUInt32(prize!.Id);
            else Write(packet.AddUInt32(section).AddInt32(Points(player)), player, prize!);
        });
        if (result == DONE && prize!.Event != "") Realm.Get<UiAnswers>().RemoveNotifications(player, prize.Event);
    }

    byte TryExchange(Session player, uint section, Prize? prize, InPacket request)
    {
        if (prize is null || prize.Section != section || IsUsedUp(player, prize)) return REFUSED;
        return Chosen(player, prize, request) is { } thing ? Buy(player, prize, thing) : REFUSED;
    }

    Thing? Chosen(Session player, Prize prize, InPacket request)
    {
        var things = prize.ItemsFor(player.Character);
        // Must be read first, as Build goes on reading the choices from the same packet.
        var hasChoices = request.GetBool();
        if (hasChoices) return prize.Build(request, things);
        // A prize with options cannot be bought without them, even if it has a single item.
        if (prize.Options.Length > 0) return null;
        if (things is [var only]) return only;
        // The prize id must match, or an item chosen for one prize could be handed out for
        // another.
        return _visits.GetValueOrDefault(player) is { } visit && visit.Prize == prize.Id ? visit.Chosen : null;
    }

    static byte Buy(Session player, Prize prize, Thing thing)
    {
        // Checked before the transaction, whose failure is reported as a lack of room.
        if (Points(player) < prize.Price) return TOO_DEAR;
        if (!player.Bags.TryTransaction(() => (prize.Price == 0 || player.Purse.TryPay(prize.Price, TOKENS)) && player.Bags.Give(thing))) return NO_ROOM;
        // The period starts with the first purchase, and later ones keep its end. With 24 hours, a
        // second purchase 10 hours later leaves 14 hours until the reset.
        var before = BoughtOf(player, prize) ?? new(0, CountsUntil(prize));
        if (prize.Limit > 0) player.Character.GetSaved<Purchases>().OfPrize[prize.Id] = before with { Count = before.Count + 1 };
        TovraAnswers.TellWhereTovrasAre(player, thing);
        return DONE;
    }

    /// <summary>When a count of purchases that starts now is reset.</summary>
    static long CountsUntil(Prize prize)
    {
        // A prize's own hours take precedence over the weekly reset. Outside that section, a count
        // without hours is never reset.
        if (prize.Hours > 0) return RealTime.Now + prize.Hours * HOUR;
        return prize.Section == FEAST ? RealTime.Now + RealTime.SecondsLeft(WEEK) : long.MaxValue;
    }
}
