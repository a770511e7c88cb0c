/*
 * Serves the ark, where the guild that holds the castle keeps its valuables, hires mercenaries and
 * orders work on structures. Talking to it opens the window, and the client then requests tabs,
 * details and transactions by separate packets. Details go through Show, which also stores how to
 * send them again. After a successful transaction, UpdateOthers runs the stored actions of the
 * other members at the ark. Transactions check IsAtArk anew, because the player may have left, or
 * a siege may have begun, since the window opened.
 */
using Talveria.Client.Events;
using Talveria.Client.Items;
using static Talveria.Client.Events.ArkButton;
using static Talveria.Realm.ItemId;

namespace Talveria.Realm;

/// <summary>The treasury of the guild that holds the castle. Members can deposit, and buy with their own money. Only the master can withdraw.</summary>
sealed partial class ArkAnswers : Answers
{
    /// <summary>
    /// Names the role as well as the place, so OnTalk, IsAt and IsTalkingTo must all use this same
    /// value.
    /// </summary>
    const string ARK = "Ark";
    const byte DONE = 0, REFUSED = 1;

    /// <summary>The items that the vault accepts. The fee for the Land of Trials is one of these.</summary>
    public static readonly ushort[] Valuables = [Purse.COINS, BRIGHT_PEARL, BOLD_PEARL, LIVING_PEARL, GUARDIAN_PEARL];

    /// <summary>For each player, resends the displayed details after another member has changed them.</summary>
    readonly Dictionary<Session, Action> _shown = [];

    public ArkAnswers(PracticeRealm realm) : base(realm)
    {
        OnTalk(new Role(ARK, Creature: 49) { NeedsMark = true }, (player, _) =>
        {
            if (IsAtArk(player)) player.Send(PacketCode.CASTLE_SIEGE_ARK_WINDOW_OPEN);
            else player.Tell(T("The ark opens only to {0}, who hold the castle, and not during a siege.", Holders.Owner.Name));
        });
        On(PacketCode.CASTLE_SIEGE_ARK_TAB_OPEN, (player, packet) => SendTab(player, packet.GetUInt8()));
        On(PacketCode.CASTLE_SIEGE_ARK_ITEM_DATA, (player, packet) =>
        {
            // Read before Show, because the stored action runs again long after this packet has
            // been handled.
            var id = packet.GetUInt16();
            Show(player, () => SendItem(player, id));
        });
        // Arguments are evaluated from left to right, so their order here is the order of the
        // fields in the packet.
        On(PacketCode.CASTLE_SIEGE_ARK_ITEM_TRANSACTION, (player, packet) =>
            Answer(player, packet.Code, Transfer(player, kind: packet.GetUInt8(), id: packet.GetUInt16(), amount: packet.GetInt64())));
        On(PacketCode.CASTLE_SIEGE_ARK_MERCENARY_DATA, (player, packet) =>
        {
            if (Mercenary.Find(packet.GetUInt32()) is not { } kind) return;
            // Limits only the preview: for Harpooners, 0 becomes 1 and 20 becomes 8. Hire checks
            // the quantity of the purchase itself.
            var quantity = Math.Clamp(packet.GetInt64(), 1, kind.MaxCount);
            Show(player, () => SendMercenary(player, kind, quantity));
        });
        On(PacketCode.CASTLE_SIEGE_ARK_MERCENARY_TRANSACTION, (player, packet) =>
            Answer(player, packet.Code, Hire(player, Mercenary.Find(packet.GetUInt32()), packet.GetInt64())));
        AddStructureHandlers();
        // Otherwise the dictionary would hold on to the sessions of players who have left.
        OnLeft(player => _shown.Remove(player));
    }

    CastleAnswers Holders => field ??= Realm.Get<CastleAnswers>();
    /// <summary>
    /// Evaluated at each use, so it follows a change of owner. The first use for a guild creates
    /// its stake.
    /// </summary>
    Castle.Stake Stake => Holders.Castle.StakeOf(Holders.Owner);

    /// <summary>The most of an item that the vault can hold.</summary>
    public static long Capacity(ushort item) => item == Purse.COINS ? 2_000_000_000 : 5000;

    bool IsAtArk(Session player) => player.IsAt(ARK) && Holders.Holds(player) && Realm.Get<SiegeAnswers>().Match is null;

    void Answer(Session player, ushort code, bool isDone)
    {
        player.Send(code, isDone ? DONE : REFUSED);
        if (isDone) UpdateOthers(player);
    }

    void Show(Session player, Action send)
    {
        // One entry for each player: a new request replaces the previous one, so only the details
        // opened last are resent.
        _shown[player] = send;
        send();
    }

    void UpdateOthers(Session by)
    {
        // The player who made the change has already had the answer. Entries of players who have
        // turned away from the ark remain, but are passed over.
        foreach (var (player, send) in _shown)
            if (player != by && player.IsTalkingTo(ARK)) send();
    }

    /// <summary>Refuses a request that is outdated because another member has changed the ark.</summary>
    static bool Refuse(Session player)
    {
        player.Tell(T("Others of your guild were faster. Look again."));
        return false;
    }

    static byte State(bool isAvailable) => isAvailable ? AVAILABLE : UNAVAILABLE;
    static bool CanPay(Session player, params Thing[] costs) => costs.All(cost => player.Purse[cost.Id] >= cost.Count);

    /// <summary>
    /// Checks each cost by itself, so that only the things the player lacks are coloured as
    /// missing.
    /// </summary>
    static OutPacket AddCosts(OutPacket packet, Session player, params Thing[] costs) => packet.AddList(costs, cost =>
        packet.AddThing(new(cost.Id)).AddInt64(cost.Count).AddUInt8(CanPay(player, cost) ? ItemColorType.COMMON : ItemColorType.LOW_LEVEL));

    void SendTab(Session player, byte tab) => player.Send(PacketCode.CASTLE_SIEGE_ARK_TAB_OPEN, packet =>
    {
        const byte EMPTY_LIST = 0;

        packet.AddUInt8(tab);
        // A player who may not use the ark still gets a well-formed answer, with nothing in it.
        if (!IsAtArk(player)) packet.AddUInt8(EMPTY_LIST);
        else if (s_families.TryGetValue(tab, out var family)) AddWorks(packet, family.Kind);
        else if (tab == UiCastleSiegeArk.MERCENARIES) packet.AddList(Mercenary.All, kind => kind.Write(packet));
        else packet.AddList(Valuables, id => packet.AddThing(new(id, 0)));
    });

    // The vault

    void SendItem(Session player, ushort id) => player.Send(PacketCode.CASTLE_SIEGE_ARK_ITEM_DATA, packet =>
    {
        var kept = IsAtArk(player) ? Stake.Vault.GetValueOrDefault(id) : 0;
        packet.AddUInt16(id).AddInt64(kept).AddInt64(Capacity(id))
            .AddUInt8(State(kept < Capacity(id) && player.Purse[id] > 0)).AddUInt8(Holders.IsMaster(player) ? State(kept > 0) : HIDDEN);
    });

    bool Transfer(Session player, byte kind, ushort id, long amount)
    {
        var kept = Stake.Vault.GetValueOrDefault(id);
        var isDeposit = kind == ArkVault.DEPOSIT;
        // A negative amount would pass the check against the limit below and turn a deposit into a
        // withdrawal.
        if (!IsAtArk(player) || !Valuables.Contains(id) || amount <= 0) return false;
        if (!isDeposit && !Holders.IsMaster(player)) return false;
        // The room left for a deposit, or the stock for a withdrawal. With 4000 of 5000 pearls
        // kept, a deposit of 1500 exceeds the room of 1000 and is refused.
        var most = isDeposit ? Capacity(id) - kept : kept;
        if (amount > most) return Refuse(player);
        var hasMoved = isDeposit ? player.Purse.TryPay(amount, id) : player.Purse.Give(amount, id);
        if (!hasMoved)
        {
            player.Tell(isDeposit ? T("You do not have so many.") : T("Your bag has no room for so many."));
            return false;
        }
        // Written only after the purse has accepted its side, so a failed payment or a full bag
        // leaves the vault as it was.
        Stake.Vault[id] = isDeposit ? kept + amount : kept - amount;
        return true;
    }

    // Mercenaries

    void SendMercenary(Session player, Mercenary kind, long quantity) => player.Send(PacketCode.CASTLE_SIEGE_ARK_MERCENARY_DATA, packet =>
    {
        var hired = Stake.Mercenaries.GetValueOrDefault(kind.Creature);
        // The client has its own descriptions of mercenaries, so this text is empty.
        packet.AddUInt32(kind.Creature).AddUInt16(kind.Creature).AddString("").AddInt64(hired).AddInt64(kind.MaxCount).AddInt64(quantity);
        // This state also locks the quantity input, so it must not depend on the quantity.
        var isAvailable = hired < kind.MaxCount && CanPay(player, Thing.Coins(kind.Price));
        // The costs are for the whole quantity, but the state is for a single fighter. With 6000
        // coins, 4 Harpooners show 8000 coins as too expensive while the state stays available.
        AddCosts(packet, player, Thing.Coins(kind.Price * quantity)).AddUInt8(State(isAvailable));
    });

    bool Hire(Session player, Mercenary? kind, long quantity)
    {
        if (!IsAtArk(player) || kind is null || quantity <= 0) return false;
        // With 6 of 8 Harpooners hired, 2 more are accepted and 3 are refused. This limit also
        // keeps the price small and makes the cast to int below lossless.
        if (quantity > kind.MaxCount - Stake.Mercenaries.GetValueOrDefault(kind.Creature)) return Refuse(player);
        if (!player.Purse.TryPay(kind.Price * quantity))
        {
            player.Tell(T("You do not have enough coins."));
            return false;
        }
        Stake.Mercenaries[kind.Creature] = Stake.Mercenaries.GetValueOrDefault(kind.Creature) + (int)quantity;
        return true;
    }
}
