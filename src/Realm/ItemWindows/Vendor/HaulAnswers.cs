/*
 * Sells catalogue items at one NPC and takes them back for the price paid. The catalogue is read
 * once into sections, and the list sent on talking numbers its entries by section and slot, which
 * a purchase uses to find the entry again. A bought item that doesn't stack carries its own
 * refund: a flag, a timer and the price. A refund reads these from the item and not from the
 * catalogue, and the check made every minute strips them near the end of the timer.
 */
using Talveria.Client.Items;
using static Talveria.Client.Items.ItemChainedFlag;

namespace Talveria.Realm;

/// <summary>The old fisher sells the items in Hauls.txt for other items. Items that don't stack can be returned within an hour of play.</summary>
sealed class HaulAnswers : Answers
{
    const string FISHER = "OldFisher";
    const byte DONE = 0, NO_SUCH_ITEM = 1, NOT_ALLOWED = 4;
    const int RETURN_TIME = HOUR;

    sealed record Haul(Caption Section, Thing Thing, Thing Price);

    /// <summary>
    /// Sections keep the order in which they first appear, and entries the order of their rows.
    /// Write and Buy both count on this order.
    /// </summary>
    static readonly IGrouping<Caption, Haul>[] s_sections = [.. Catalogue.Read<Haul>("Hauls").GroupBy(static haul => haul.Section)];

    public HaulAnswers(PracticeRealm realm) : base(realm)
    {
        OnTalk(FISHER, static (player, _) => player.Send(PacketCode.VENDOR_EXTENSION_OPEN, packet => Write(player, packet)));
        On(PacketCode.VENDOR_EXTENSION_PURCHASE, Buy);
        On(PacketCode.VENDOR_EXTENSION_REFUND, Refund);
        OnMinutePlayed(static player => EndReturns(player.Bags));
    }

    static void Write(Session player, OutPacket packet)
    {
        packet.AddList(s_sections.Index(), section => packet.AddUInt8((byte)section.Index).AddString(section.Item.Key));
        packet.AddInt32(s_sections.Sum(static section => section.Count()));
        foreach (var (id, section) in s_sections.Index())
            foreach (var (slot, haul) in section.Index())
                packet.AddUInt8((byte)id).AddUInt8((byte)slot).AddThing(ErrtelAnswers.WithOwnElement(player, haul.Thing))
                    .AddThing(haul.Price with { Count = 1 }).AddInt64(haul.Price.Count);
    }

    void Buy(Session player, InPacket packet)
    {
        var section = packet.GetUInt8();
        var slot = packet.GetUInt8();
        // A section or slot out of range gives null, which TryBuy answers with NO_SUCH_ITEM.
        var haul = s_sections.ElementAtOrDefault(section)?.ElementAtOrDefault(slot);
        player.Send(PacketCode.VENDOR_EXTENSION_PURCHASE, TryBuy(player, haul));
    }

    byte TryBuy(Session player, Haul? haul)
    {
        const byte NO_ROOM = 2, CANNOT_PAY = 3;

        var bags = player.Bags;
        if (!player.IsAt(FISHER)) return NOT_ALLOWED;
        if (haul is null) return NO_SUCH_ITEM;
        // Checked apart from the transaction, so that a failure there can be answered as NO_ROOM.
        if (!bags.Has(haul.Price)) return CANNOT_PAY;
        var thing = WithReturn(haul, Realm.Get<ErrtelAnswers>().WithOwnOrRandomElement(player, haul.Thing));
        if (!bags.TryTransaction(() => bags.Take(haul.Price) && bags.Give(thing))) return NO_ROOM;
        player.Report(Deed.BUY, haul.Thing.Id, haul.Thing.Count);
        return DONE;
    }

    // Stacks can't be returned, because each half of a split stack would refund the whole price.
    static Thing WithReturn(Haul haul, Thing thing) => thing.IsStack ? thing : thing.WithFlags(RETURN_NPC) with { Expire = RETURN_TIME, SellPrice = haul.Price };

    static void Refund(Session player, InPacket packet)
    {
        var spot = Spot.InBag(packet.GetUInt8());
        var result = TryRefund(player, spot);
        player.Send(PacketCode.VENDOR_EXTENSION_REFUND, answer => answer.AddUInt8(spot.Slot).AddUInt8(result));
    }

    static byte TryRefund(Session player, Spot spot)
    {
        const byte NO_ROOM = 3;

        var bags = player.Bags;
        if (!player.IsAt(FISHER)) return NOT_ALLOWED;
        // Only an item that still has both the flag and a price can be returned, so clearing them
        // in EndReturns closes the refund.
        if (bags[spot] is not { SellPrice: { } price } thing || !thing.HasFlag(RETURN_NPC)) return NO_SUCH_ITEM;
        // The slot is emptied first, so the price may use it. If the price doesn't fit, the
        // transaction restores the item. Put reports no deed, so the returned price doesn't count
        // as newly gained.
        return bags.TryTransaction(() => bags.Replace(spot, null) && bags.Put(StorageType.Inventory, price)) ? DONE : NO_ROOM;
    }

    /// <summary>Ends the time for returns. Item timers stop at their last minute, so that counts as the end.</summary>
    static void EndReturns(Bags bags)
    {
        // The list is copied first, because Replace changes the dictionary that is being read.
        foreach (var (spot, thing) in bags.Things.Where(static one => one.Value is { Expire: <= MINUTE } && one.Value.HasFlag(RETURN_NPC)).ToList())
            bags.Replace(spot, thing.WithoutFlags(RETURN_NPC) with { Expire = null, SellPrice = null });
    }
}
