using System.Numerics;
using Talveria.Client.Items;

namespace Talveria.Realm;

/// <summary>
/// Trades between a player and a simulated player. The player's offer is a storage, which is saved. Items that are still there outside a
/// trade go back into the inventory.
/// </summary>
sealed class TradeAnswers : Answers
{
    /// <summary>The maximum distance in cells: from the partner at first, then from where the trade began.</summary>
    const float REACH = 12;

    /// <summary>Seconds in which an invitation can be accepted.</summary>
    const int TIME_TO_ANSWER = 20;

    const byte ASKED = 0;

    /// <summary>The partner's reaction time in seconds. An offer must also be this old before it can be accepted.</summary>
    const double REACTION_TIME = 0.6;

    enum Ending : byte { Done = 1, CalledOff = 2, NoRoom = 3, NoCoins = 5, TooFar = 6 }

    /// <summary>Tells the client who has accepted the offers.</summary>
    enum Agreement : byte { BothCleared = 2, OwnAccepted, OtherAccepted }

    readonly Dictionary<Session, Bargain> _bargains = [];
    readonly Dictionary<Session, (Person By, double Until)> _invitations = [];

    public TradeAnswers(PracticeRealm realm) : base(realm)
    {
        EachStep(WatchBargains);
        On(PacketCode.TRADE_REQUEST, Ask);
        On(PacketCode.TRADE_ANSWER, Answer);
        On(PacketCode.TRADE_MONEY_SET, OfferCoins);
        On(PacketCode.TRADE_PROCESS, Process);
        SetStorageRule(StorageType.Trade01, (player, thing, _) =>
        {
            var isTradable = Bargain.IsTradable(thing);
            if (!isTradable) player.Tell(T("That cannot be traded."));
            return isTradable && _bargains.ContainsKey(player);
        });
        OnEntered(player =>
        {
            // After a reconnect, the client still shows the old offer.
            player.Bags.Send(StorageType.Trade01);
            GiveBack(player);
        });
        OnLeft(player =>
        {
            _invitations.Remove(player);
            End(player, Ending.CalledOff);
        });
        Command("trade", T("lets somebody in town ask you to trade"), (player, _) => Invite(player));
    }

    // Beginning

    void Ask(Session player, InPacket packet)
    {
        var partner = World.Find(packet.GetUInt32()) as Person;
        if (partner?.Player is not null)
        {
            player.ShowBox(T("Two players of a practice realm cannot trade. Drop what you want to give, and {0} can pick it up.", partner.Name));
            return;
        }
        var result = CheckAsk(player, partner);
        player.Send(PacketCode.TRADE_REQUEST, result);
        if (result == ASKED) Open(player, partner!);
    }

    byte CheckAsk(Session player, Person? partner)
    {
        const byte NOBODY = 1, TRADING = 2, NOT_NOW = 3, BUSY = 4, TOO_FAR = 5, NO_ROOM = 12;

        if (partner is not { IsDead: false }) return NOBODY;
        if (_bargains.ContainsKey(player)) return TRADING;
        if (player.Person is not { IsDead: false } person) return NOT_NOW;
        if (partner.IsControlled && partner.FollowedPlayer != player) return BUSY;
        if (person.DistanceTo(partner) > REACH) return TOO_FAR;
        return HasLeftovers(player) ? NO_ROOM : ASKED;
    }

    void Invite(Session player)
    {
        const byte INVITED = 0;

        if (_bargains.ContainsKey(player)) throw new CommandFault(T("You are already trading."));
        var partner = player.Person is { } person && person.Map == World.Town
            ? World.SimulatedPlayersInTown.Where(static one => !one.IsControlled).MinBy(person.DistanceTo)
            : null;
        if (partner is null) throw new CommandFault(T("Those who trade are in town."));
        _invitations[player] = (partner, Realm.Now + TIME_TO_ANSWER);
        player.Send(PacketCode.TRADE_ANSWER, packet =>
            packet.AddUInt8(INVITED).AddUInt32(partner.Index).AddString(partner.Name).AddInt32(TIME_TO_ANSWER));
    }

    void Answer(Session player, InPacket packet)
    {
        const byte TOO_LATE = 2;

        var isInvited = _invitations.Remove(player, out var invitation) && Realm.Now <= invitation.Until;
        if (!packet.GetBool()) return;
        var isFree = player.Person is { IsDead: false } && !_bargains.ContainsKey(player) && !HasLeftovers(player);
        if (isInvited && isFree && !invitation.By.IsControlled) Open(player, invitation.By);
        else player.Send(PacketCode.TRADE_ANSWER, TOO_LATE);
    }

    void Open(Session player, Person partner)
    {
        _bargains[player] = new(partner, player.Person!.Place);
        partner.IsControlled = true;
        World.Go(partner, target: null);
        player.Send(PacketCode.TRADE_OPEN, packet => packet.AddString(partner.Name).AddThing(Thing.Currency(Purse.COINS)));
        player.Tell(T("{0} pays coins for your items, and has pearls and potions for your coins.", partner.Name));
    }

    // The offers

    static List<(Spot Spot, Thing Thing)> OfferOf(Session player) => player.Bags.In(StorageType.Trade01);

    /// <summary>Outside a trade: whether items are left from the last one, because the inventory had no room for them.</summary>
    static bool HasLeftovers(Session player) => OfferOf(player) is not [];

    void WatchBargains()
    {
        // End removes entries during this loop, which a Dictionary allows.
        foreach (var (player, bargain) in _bargains)
        {
            if (player.Person is not { IsDead: false } person || Vector2.Distance(person.Place, bargain.Place) > REACH) End(player, Ending.TooFar);
            else CheckOffer(player, bargain);
        }
    }

    /// <summary>Checks the player's offer for changes. Items are moved there like into any storage, which raises no event.</summary>
    void CheckOffer(Session player, Bargain bargain)
    {
        if (!OfferOf(player).SequenceEqual(bargain.Offered)) UpdateOffer(player, bargain);
    }

    void OfferCoins(Session player, InPacket packet)
    {
        const byte OWN = 0, REFUSED = 2;

        if (!_bargains.TryGetValue(player, out var bargain)) return;
        var amount = packet.GetInt64();
        var isHeld = amount >= 0 && amount <= player.Purse.Coins;
        player.Send(PacketCode.TRADE_MONEY_SET, answer => answer.AddUInt8(isHeld ? OWN : REFUSED).AddInt64(amount));
        if (!isHeld) return;
        bargain.Coins = amount;
        UpdateOffer(player, bargain);
    }

    /// <summary>Updates the partner's offer after a change of the player's. This cancels any acceptance.</summary>
    void UpdateOffer(Session player, Bargain bargain)
    {
        const byte OTHER = 1;

        var goodsBefore = bargain.Goods;
        var paymentBefore = bargain.Payment;
        bargain.Offered = OfferOf(player);
        bargain.Acceptance = null;
        bargain.UpdateOffer();
        for (byte slot = 0; slot < Math.Max(goodsBefore.Count, bargain.Goods.Count); slot++)
        {
            if (bargain.Goods.ElementAtOrDefault(slot) is not { } thing)
                player.Send(OutPacket.Create(PacketCode.TRADE_ITEM_REMOVE).AddUInt8(slot));
            else if (thing != goodsBefore.ElementAtOrDefault(slot))
                player.Send(OutPacket.Create(PacketCode.TRADE_ITEM_ADD).AddUInt8(slot).AddThing(thing));
        }
        var isPaymentNew = bargain.Payment != paymentBefore;
        if (isPaymentNew) player.Send(PacketCode.TRADE_MONEY_SET, packet => packet.AddUInt8(OTHER).AddInt64(bargain.Payment));
        if (isPaymentNew || !bargain.Goods.SequenceEqual(goodsBefore)) bargain.ChangedAt = Realm.Now;
        SendAgreement(player, Agreement.BothCleared);
    }

    // Agreeing

    static void SendAgreement(Session player, Agreement state) => player.Send(PacketCode.TRADE_PROCESS, packet => packet.AddUInt8((byte)state));

    void Process(Session player, InPacket packet)
    {
        const byte CANCEL = 0, ACCEPT = 1;

        if (!_bargains.TryGetValue(player, out var bargain)) return;
        var step = packet.GetUInt8();
        if (step == CANCEL)
        {
            End(player, Ending.CalledOff);
            return;
        }
        CheckOffer(player, bargain);
        // Right after a change, the player may have accepted the previous offer, so this does not count.
        var isForCurrentOffer = Realm.Now >= bargain.ChangedAt + REACTION_TIME;
        // Any other step withdraws the acceptance.
        var acceptance = step == ACCEPT && isForCurrentOffer ? new object() : null;
        bargain.Acceptance = acceptance;
        SendAgreement(player, acceptance is null ? Agreement.BothCleared : Agreement.OwnAccepted);
        if (acceptance is null) return;
        WhileAccepted(REACTION_TIME, () => SendAgreement(player, Agreement.OtherAccepted));
        WhileAccepted(2 * REACTION_TIME, () => End(player, Exchange(player, bargain)));

        void WhileAccepted(double seconds, Action act) => Realm.Later(seconds, () =>
        {
            if (_bargains.GetValueOrDefault(player) != bargain) return;
            CheckOffer(player, bargain);
            if (bargain.Acceptance == acceptance) act();
        });
    }

    static Ending Exchange(Session player, Bargain bargain)
    {
        var bags = player.Bags;
        if (player.Purse.Coins < bargain.Coins) return Ending.NoCoins;
        var isDone = bags.TryTransaction(() => bargain.Offered.All(one => bags.Replace(one.Spot, null)) && player.Purse.TryPay(bargain.Coins)
            && bags.Give([.. bargain.Goods, Thing.Coins(bargain.Payment)]));
        if (isDone) player.Report(Deed.TRADE);
        return isDone ? Ending.Done : Ending.NoRoom;
    }

    // The end

    void End(Session player, Ending ending)
    {
        if (!_bargains.Remove(player, out var bargain)) return;
        // A partner who follows a player stays busy.
        bargain.Partner.IsControlled = bargain.Partner.FollowedPlayer is not null;
        GiveBack(player);
        player.Send(PacketCode.TRADE_CLOSE, packet => packet.AddUInt8((byte)ending));
    }

    void GiveBack(Session player)
    {
        if (TryGiveBack(player)) return;
        player.Tell(T("What you offered does not fit into your bag. It comes back as soon as there is room."));
        Realm.Later(1, player, Retry);

        void Retry()
        {
            if (!TryGiveBack(player)) Realm.Later(1, player, Retry);
        }
    }

    bool TryGiveBack(Session player)
    {
        // These items belong to a new trade.
        if (_bargains.ContainsKey(player)) return true;
        var bags = player.Bags;
        foreach (var (spot, thing) in OfferOf(player)) bags.TryTransaction(() => bags.Replace(spot, null) && bags.Put(StorageType.Inventory, thing));
        return OfferOf(player) is [];
    }
}
