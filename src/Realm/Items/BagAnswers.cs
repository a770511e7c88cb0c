/*
 * Answers the client's requests to change the inventory and its pages. Each handler reads a spot
 * or storage from the packet, lets Bags make the change, and replies whether or not it succeeded.
 * Items are looked up with Carried, so a spot in another storage counts as empty. Bags sends the
 * changed slots itself, so the replies carry only the result and what it refers to.
 */
using Talveria.Client.Items;
using static Talveria.Client.Items.ItemChainedFlag;

namespace Talveria.Realm;

/// <summary>Handles the inventory: splitting, sorting, dropping and destroying items, and buying pages.</summary>
sealed class BagAnswers : Answers
{
    const byte DONE = 0;

    /// <summary>The price in the client's question.</summary>
    const long PAGE_PRICE = 20_000;

    public BagAnswers(PracticeRealm realm) : base(realm)
    {
        On(PacketCode.ITEM_SPLIT, Split);
        On(PacketCode.ITEM_DROP, Drop);
        On(PacketCode.ITEM_DESTROY, Destroy);
        On(PacketCode.SORT_STORAGE, Sort);
        On(PacketCode.PURCHASE_EXPANSION, BuyPage);
    }

    static void Split(Session player, InPacket packet)
    {
        var spot = Spot.Read(packet);
        var amount = packet.GetUInt16();
        var result = TrySplit(player.Bags, spot, amount);
        player.Send(PacketCode.ITEM_SPLIT, answer => answer.AddUInt8(result).AddSpot(spot));
    }

    static byte TrySplit(Bags bags, Spot spot, ushort amount)
    {
        const byte NO_STACK = 1, TOO_MANY = 2, NO_ITEM = 5, NO_ROOM = 7;

        if (bags.Carried(spot) is not { } thing) return NO_ITEM;
        if (!thing.IsStack) return NO_STACK;
        // At least one piece must stay behind: a stack of 10 can give off 1 to 9.
        if (amount == 0 || amount >= thing.Count) return TOO_MANY;
        if (bags.FreeSlots(spot.Storage).ToList() is not [var free, ..]) return NO_ROOM;
        // Both steps share a transaction, so pieces are neither lost nor doubled if one fails.
        // Taking by spot reports no deed, since nothing was spent.
        return bags.TryTransaction(() => bags.Take(spot, amount) && bags.Replace(free, thing with { Count = amount })) ? DONE : NO_ROOM;
    }

    static byte CheckDrop(Session player, Thing? thing)
    {
        const byte FORBIDDEN = 1, NO_ITEM = 6, NOT_HERE = 7, BOUND = 9;

        if (thing is null) return NO_ITEM;
        // Refuses a player without a person as well as a dead one.
        if (player.Person is not { IsDead: false }) return NOT_HERE;
        var whole = thing.WithCalculatedValues();
        // DROP permits, unlike marks such as WAREHOUSE, which forbid. It is tested before BIND, so
        // an item with both can be dropped.
        if (whole.HasFlag(DROP)) return DONE;
        return whole.HasFlag(BIND) ? BOUND : FORBIDDEN;
    }

    void Drop(Session player, InPacket packet)
    {
        var spot = Spot.Read(packet);
        var thing = player.Bags.Carried(spot);
        var result = CheckDrop(player, thing);
        // The hook gets the item read earlier, because the slot is empty by now. It is raised only
        // after the removal, so a refused drop has no effect.
        if (result == DONE && player.Bags.Replace(spot, null)) Realm.Hooks.Dropped.Raise((player, thing!));
        var place = player.Person?.Place ?? default;
        player.Send(PacketCode.ITEM_DROP, answer => answer.AddSpot(spot).AddFloat(place.X).AddFloat(place.Y).AddUInt8(result));
    }

    static void Destroy(Session player, InPacket packet)
    {
        const byte REFUSED = 1;

        var spot = Spot.Read(packet);
        // An empty slot gives null, which the comparison turns into a refusal.
        var isDestroyed = player.Bags.Carried(spot)?.WithCalculatedValues().HasFlag(DESTROY) == true && player.Bags.Replace(spot, null);
        player.Send(PacketCode.ITEM_DESTROY, answer => answer.AddSpot(spot).AddUInt8(isDestroyed ? DONE : REFUSED));
    }

    static void Sort(Session player, InPacket packet)
    {
        // Bags.Sort does nothing for a storage without pages, but the reply is still sent.
        player.Bags.Sort((StorageType)packet.GetUInt8());
        // The client ignores both bytes. It only waits for the reply.
        player.Send(PacketCode.SORT_STORAGE, static answer => answer.AddUInt8(0).AddUInt8(DONE));
    }

    static void BuyPage(Session player, InPacket packet)
    {
        const byte CANNOT_PAY = 2, NO_MORE = 3;

        var storage = (StorageType)packet.GetUInt8();
        var result = NO_MORE;
        // CanGrow comes before the payment, so a player who already has all 6 pages is told
        // NO_MORE and pays nothing. With 5 pages, the price is taken and the sixth is added.
        if (player.Bags.CanGrow(storage)) result = player.Purse.TryPay(PAGE_PRICE) && player.Bags.AddPage(storage) ? DONE : CANNOT_PAY;
        player.Send(PacketCode.PURCHASE_EXPANSION, answer => answer.AddUInt8((byte)storage).AddUInt8(result));
    }
}
