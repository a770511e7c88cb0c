/*
 * Plays the server's side for the player's character: packets go in through GameInWorld.Receive,
 * and the tests check the state of the managers and the requests that the client sends back. Fill
 * and Bind deliver an inventory and a potion bar, and TakeUsedSlot tells which slot the client
 * asked to use. UserManager, InventoryManager and CharacterManager keep their state between calls,
 * so the steps of a test build on each other. A request has to be followed by a Step before it is
 * counted.
 */
using Talveria.Client.Items;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

/// <summary>The player's character: items, potions, warps and stats.</summary>
public sealed class CharacterTests : InWorld
{
    /// <summary>Adds the shortest record of an item: one piece without optional fields.</summary>
    static OutPacket AddItem(OutPacket packet, ushort id) => packet.AddUInt16(id).AddUInt16(1).AddUInt8(0).AddArray(new byte[7]);

    /// <summary>
    /// Has no count, unlike Bind: the slot and item pairs run to the end of the packet.
    /// </summary>
    void Fill(params (byte Slot, ushort Id)[] items) => GameInWorld.Receive(PacketCode.STORAGE_ITEMS, packet =>
    {
        packet.AddUInt8((byte)StorageType.Inventory);
        foreach (var (slot, id) in items) AddItem(packet.AddUInt8(slot), id);
    });

    void Bind(params (byte Slot, ushort Id)[] items) => GameInWorld.Receive(PacketCode.POTION_BIND, packet =>
    {
        packet.AddUInt8((byte)items.Length);
        foreach (var (slot, id) in items) AddItem(packet.AddUInt8(slot), id);
    });

    /// <summary>The slot of the last request to use an item; -1 if there was none.</summary>
    int TakeUsedSlot()
    {
        // The Step lets a pending request go out. Sent is then cleared, so a later -1 means that
        // nothing was requested since this call.
        GameInWorld.Step();
        var request = GameInWorld.AllSent(PacketCode.ITEM_USE).LastOrDefault();
        GameInWorld.Sent.Clear();
        // The storage is always the inventory.
        request?.Skip(sizeof(byte));
        return request?.GetUInt8() ?? -1;
    }

    /// <summary>
    /// The second use of slot 3 is dropped because the first has not been answered. An answer frees
    /// the slot even if it is a refusal, or the item would stay locked.
    /// </summary>
    [Fact]
    public void A_slot_is_busy_until_its_request_is_answered()
    {
        const byte NOT_YET = 3;

        Fill((3, 7168), (4, 9));
        UserManager.ItemUse(3);
        UserManager.ItemUse(3);
        GameInWorld.Step();
        Assert.Equal(1, GameInWorld.CountSent(PacketCode.ITEM_USE));
        Assert.True(InventoryManager.Instance.IsBusy(3));

        GameInWorld.Receive(PacketCode.ITEM_USE, packet => packet.AddSpot(Spot.InBag(3)).AddUInt8(NOT_YET));
        Assert.False(InventoryManager.Instance.IsBusy(3));
        Assert.Equal("You cannot use this item yet.", GameInWorld.LastPopUpText);

        // The results are: moved, an unknown error, and locked for a while.
        foreach (var (result, from, to) in ((byte, byte, byte)[])[(1, 4, 7), (9, 7, 8), (4, 7, 8)])
        {
            // Only result 1 moves the item, from 4 to 7. The other two refuse the move from 7 to
            // 8, so item 9 is in slot 7 after each pass, and neither slot 7 nor slot 4 may stay
            // busy.
            UserManager.StorageItemMove(StorageType.Inventory, from, StorageType.Inventory, to);
            GameInWorld.Receive(PacketCode.STORAGE_ITEM_MOVE, packet =>
                packet.AddUInt8(result).AddSpot(Spot.InBag(from)).AddSpot(Spot.InBag(to)).AddInt64(5));
            Assert.Equal(9, InventoryManager.Instance.GetItemID(7));
            Assert.False(InventoryManager.Instance.IsBusy(7));
            Assert.False(InventoryManager.Instance.IsBusy(4));
        }
        Assert.StartsWith("Your items stay locked for", GameInWorld.LastPopUpText);
    }

    [Fact]
    public void Potions_are_chosen_by_kind_and_potion_bar()
    {
        // An apple, a potion and an elite potion for health, then two potions for the shield.
        Fill((1, 7168), (2, 7170), (3, 7238), (4, 7203), (5, 7206));
        // Sets life to 10 of 100, so that healing is of use.
        GameInWorld.Receive(PacketCode.CHARACTER_POWERS, packet => packet.AddUInt8((byte)UnitPower.Life).AddInt32(10).AddInt32(100));
        UserManager.HPPotionUse();
        Assert.Equal(1, TakeUsedSlot());
        // The automatic potion uses only what is on the potion bar. The bar is still empty, so
        // nothing is requested although the bag holds three healing items.
        UserManager.AutoPotionHP();
        Assert.Equal(-1, TakeUsedSlot());

        // The second item for slot 0 is ignored.
        Bind((0, 7170), (0, 7168), (1, 7203), (2, 7206));
        UserManager.AutoPotionHP();
        Assert.Equal(2, TakeUsedSlot());
        // Takes 7206 from slot 2 of the bar, which lies in bag slot 5, although 7203 in slot 1 of
        // the bar is a shield potion, too.
        UserManager.AutoPotionSD();
        Assert.Equal(5, TakeUsedSlot());
        Bind((0, 7238));
        Assert.True(UserManager.HasBoundHealing);

        // A refused potion is skipped for a while, but less long after TOO_SOON, and never if the player chose it.
        const byte REFUSED = 2, TOO_SOON = 11;
        // Without the apple, the potion in slot 2 comes first and the elite potion in slot 3 is
        // the alternative.
        Fill((2, 7170), (3, 7238));
        Refuse(REFUSED);
        // One second is too short for REFUSED to wear off, so slot 3 is chosen. The same second is
        // enough after TOO_SOON below.
        GameInWorld.Step(1);
        UserManager.HPPotionUse();
        Assert.Equal(3, TakeUsedSlot());

        // The player names the item here, so the refusal of slot 2 does not matter.
        UserManager.SearchItemAndUse(7170);
        Assert.Equal(2, TakeUsedSlot());
        Refuse(TOO_SOON);
        UserManager.HPPotionUse();
        // Slot 2 has just been refused again, and the request for slot 3 has had no answer yet, so
        // no potion is left to use.
        Assert.Equal(-1, TakeUsedSlot());

        GameInWorld.Step(1);
        UserManager.HPPotionUse();
        Assert.Equal(2, TakeUsedSlot());

        // Dead characters use no potions.
        GameInWorld.Receive(PacketCode.CHARACTER_POWERS, packet => packet.AddUInt8((byte)UnitPower.Life).AddInt32(0).AddInt32(100));
        Fill((3, 7238));
        UserManager.HPPotionUse();
        Assert.Equal(-1, TakeUsedSlot());

        void Refuse(byte result) => GameInWorld.Receive(PacketCode.ITEM_USE, packet => packet.AddSpot(Spot.InBag(2)).AddUInt8(result));
    }

    /// <summary>
    /// Covers both ways in which an empty item can arrive: in the full list for slot 2 and as an
    /// update for slot 1. Neither may leave an entry in GetItems.
    /// </summary>
    [Fact]
    public void An_update_with_an_empty_item_clears_the_slot()
    {
        Fill((1, 7168), (2, Item.Empty));
        GameInWorld.Receive(PacketCode.STORAGE_ITEM_UPDATE, packet => AddItem(packet.AddUInt8((byte)StorageType.Inventory).AddUInt8(1), Item.Empty));
        Assert.Empty(InventoryManager.Instance.GetItems());
    }

    [Fact]
    public void The_potion_bar_is_only_sent_when_it_changes()
    {
        const ushort POTION = 7168;

        Fill((1, POTION));
        var item = InventoryManager.Instance.GetItem(1);
        // Nothing can be changed before the server has sent the bar.
        CharacterManager.SetBindPotion(0, item);
        // A bar with nothing but an empty item still counts as received, so changes are allowed
        // from here on.
        Bind((1, Item.Empty));
        // Of these three calls only the first changes the bar. The second sets the same item
        // again, and the third clears a slot that is already empty.
        CharacterManager.SetBindPotion(0, item);
        CharacterManager.SetBindPotion(0, item);
        CharacterManager.SetBindPotion(1, null);
        GameInWorld.Step();
        var bar = Assert.Single(GameInWorld.AllSent(PacketCode.POTION_BIND));
        // The packet holds a count, then the slot and item id of each entry. The empty slot 1 is
        // not listed.
        Assert.Equal((0, POTION), Assert.Single(bar.List(bar.GetUInt8(), static p => (p.GetUInt8(), p.GetUInt16()))));
    }

    [Fact]
    public void A_respawn_keeps_the_units_of_the_map_and_a_warp_removes_them()
    {
        Creature(9, 3, 3);
        var news = new List<string>();
        using var map = UserManager.OnChangeMap.Listen(id => news.Add($"map {id}"));
        using var teleport = UserManager.OnWorldTeleportEvent.Listen(() => news.Add("teleport"));
        // A respawn on the current map raises only the teleport event, and the creature stays in
        // the list next to the player.
        GameInWorld.Receive(PacketCode.RESPAWN, packet => packet.AddUInt16(UserManager.World).AddFloat(4).AddFloat(5).AddFloat(90).AddInt64(77));
        Assert.Equal(4, UserManager.X);
        Assert.Equal(5, UserManager.Y);
        Assert.Equal(77, UserManager.MapChangeTimestamp);
        Assert.Equal(2, ViewportManager.UnitList.Count);

        // The warp reports the new map before the teleport, and only the player is left in the
        // list.
        GameInWorld.Receive(PacketCode.WARP, packet => packet.AddUInt16(3).AddFloat(4).AddFloat(5).AddFloat(90).AddInt64(78));
        Assert.Equal(["teleport", "map 3", "teleport"], news);
        Assert.Equal([Me], ViewportManager.UnitList);

        // Map 124 is stored as map 123 with another element. A second respawn there is no change of map.
        RespawnOnMap124();
        Creature(9, 3, 3);
        RespawnOnMap124();
        // The first three entries come from the steps above. Here the first respawn changes the
        // map and the second does not. The creature added in between therefore survives, which
        // gives 2 units.
        Assert.Equal(["map 124", "teleport", "teleport"], news[3..]);
        Assert.Equal(2, ViewportManager.UnitList.Count);

        void RespawnOnMap124() =>
            GameInWorld.Receive(PacketCode.RESPAWN, packet => packet.AddUInt16(124).AddFloat(4).AddFloat(5).AddFloat(90).AddInt64(79));
    }

    [Fact]
    public void The_server_can_make_the_character_walk()
    {
        const byte START = 0;

        GameInWorld.Receive(PacketCode.AUTOMATIC_MOVE, packet => packet.AddUInt8(START).AddFloat(1.5f).AddFloat(5.5f).AddInt64(12));
        Assert.True(Me.IsMove);
        GameInWorld.Step(3);
        // The client reports once that it has arrived; three seconds are enough for the walk.
        Assert.Equal(1, GameInWorld.CountSent(PacketCode.AUTOMATIC_MOVE));
        // IsAutomaticMove stays true until the server ends it or the player walks elsewhere.
        Assert.True(UserManager.IsAutomaticMove);
        Channels.TerrainClick.Invoke(TestMap.Middle(1, 2));
        Assert.False(UserManager.IsAutomaticMove);
    }

    [Fact]
    public void Powers_and_stats_are_read_from_packets()
    {
        const byte UNKNOWN_POWER = 9, SECTION = 3, LINE = 7, UNKNOWN_LINE = 6;

        // 150 of 100 must be limited to 100 percent. The unknown power that follows must be
        // ignored without disturbing the known ones.
        GameInWorld.Receive(PacketCode.CHARACTER_POWERS, packet => packet.AddUInt8((byte)UnitPower.Life).AddInt32(150).AddInt32(100));
        GameInWorld.Receive(PacketCode.CHARACTER_POWERS, packet => packet.AddUInt8(UNKNOWN_POWER).AddInt32(1).AddInt32(1));
        Assert.Equal(100, UserManager.GetPowerPercent(UnitPower.Life));
        Assert.Equal(0, UserManager.GetPowerPercent(UnitPower.Mana));

        GameInWorld.Receive(PacketCode.CHARACTER_POINTS, packet =>
        {
            packet.AddInt32(3);
            // The five stats, then the bonus of each.
            foreach (var value in new[] { 20, 0, 10, 30, 99, 1, 0, 0, 0, 0 }) packet.AddInt32(value);
        });
        Assert.Equal(3, CharacterManager.Points);
        // Base value plus bonus, here 20 + 1.
        Assert.Equal(21, CharacterManager.GetTotalStat(0));
        // Stats of 0 don't count, nor does the fifth, which this class lacks.
        Assert.Equal((10, 30), CharacterManager.GetStatRange());

        GameInWorld.Receive(PacketCode.CHARACTER_STATS_LIST, packet =>
            packet.AddUInt8(1).AddInt32(5).AddUInt8(SECTION).AddUInt8(LINE).AddUInt8(0).AddUInt8(0).AddUInt8(0).AddString("x"));
        // The unknown line comes first, so its value must be read and skipped. Otherwise the 2
        // would not reach LINE.
        GameInWorld.Receive(PacketCode.CHARACTER_ELEMENTAL_STATS, packet =>
            packet.AddUInt8(1).AddUInt8(UNKNOWN_LINE).AddFloat(1).AddUInt8(LINE).AddFloat(2));
        Assert.Equal(2, CharacterManager.GetStatData(SECTION, LINE)!.Value1);

        // The level is kept in two places, and a packet with the player's own index must update
        // both.
        GameInWorld.Receive(PacketCode.VIEWPORT_LEVEL, packet => packet.AddUInt32(UserManager.Index).AddInt32(40));
        Assert.Equal(40, CharacterManager.Level);
        Assert.Equal(40, Me.Level);
    }
}
