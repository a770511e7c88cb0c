/*
 * Shows the bought items page by page and moves them into the inventory, singly, as a selection or
 * all at once. Both ways of taking go through Take, which removes an entry from the customer's
 * waiting list only after the bags have accepted its thing. The new count is sent after each
 * attempt.
 */
namespace Talveria.Realm;

// Bought items, which wait until the player takes them into the inventory.
partial class ShopAnswers
{
    const int ENTRIES_PER_PAGE = 6;
    const byte TAKEN = 0, GONE = 1, BAG_FULL = 2;

    void AnswerWaiting()
    {
        On(PacketCode.IN_GAME_SHOP_INVENTORY_DATA, static (player, packet) => SendWaiting(player, packet.GetInt32()));
        On(PacketCode.IN_GAME_SHOP_INVENTORY_ITEM_USE, static (player, packet) => TakeOne(player, packet.GetUInt32()));
        // The first field tells whether a list of ids follows. Without one, everything that waits
        // is taken.
        On(PacketCode.IN_GAME_SHOP_INVENTORY_ITEM_MULTI_USE, static (player, packet) =>
            TakeSeveral(player, packet.GetBool() ? packet.List(packet.GetInt32(), static packet => packet.GetUInt32()) : null));
    }

    static void SendWaitingCount(Session player) =>
        player.Send(PacketCode.IN_GAME_SHOP_INVENTORY_COUNT_UPDATE, packet => packet.AddInt32(CustomerOf(player).Waiting.Count));

    static void SendWaiting(Session player, int wanted) => player.Send(PacketCode.IN_GAME_SHOP_INVENTORY_DATA, packet =>
    {
        var (page, pages, shown) = Page.Of(CustomerOf(player).Waiting, wanted, ENTRIES_PER_PAGE);
        packet.AddInt32(page).AddInt32(pages);
        foreach (var entry in shown) packet.AddUInt32(entry.Id).AddThing(entry.Thing);
    });

    /// <summary>
    /// The order matters: if the bags refuse the thing, the right side does not run and the entry
    /// goes on waiting.
    /// </summary>
    static bool Take(Session player, Customer.Entry entry) => player.Bags.Give(entry.Thing) && CustomerOf(player).Waiting.Remove(entry);

    static void TakeOne(Session player, uint id)
    {
        var entry = CustomerOf(player).Waiting.Find(entry => entry.Id == id);
        var result = GONE;
        if (entry is not null) result = Take(player, entry) ? TAKEN : BAG_FULL;
        player.Send(PacketCode.IN_GAME_SHOP_INVENTORY_ITEM_USE, packet => packet.AddUInt32(id).AddUInt8(result));
        SendWaitingCount(player);
        if (result == TAKEN) TovraAnswers.TellWhereTovrasAre(player, entry!.Thing);
    }

    /// <param name="ids">The entries to take; null for all.</param>
    static void TakeSeveral(Session player, List<uint>? ids)
    {
        var wanted = CustomerOf(player).Waiting.FindAll(entry => ids?.Contains(entry.Id) ?? true);
        // Take runs for each entry while this list is built. It removes from the waiting list and
        // not from wanted, so the loop is not disturbed, and a thing that does not fit does not
        // stop the later ones.
        var taken = wanted.FindAll(entry => Take(player, entry));
        // If 3 of 5 fit, the result is BAG_FULL, and the list still names the 3 that were taken.
        var result = taken.Count < wanted.Count ? BAG_FULL : TAKEN;
        // With nothing found, 0 is not less than 0 and the result would be TAKEN.
        if (wanted.Count == 0) result = GONE;
        player.Send(PacketCode.IN_GAME_SHOP_INVENTORY_ITEM_MULTI_USE, packet =>
            packet.AddUInt8(result).AddBool(ids is not null).AddListWithInt32Count(taken, entry => packet.AddUInt32(entry.Id)));
        SendWaitingCount(player);
        TovraAnswers.TellWhereTovrasAre(player, taken.Select(static entry => entry.Thing));
    }
}
