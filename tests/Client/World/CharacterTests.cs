using Talveria.Client.Items;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

/// <summary>The own character: where it is put, what it has, and its sheet.</summary>
public sealed class CharacterTests : InWorld
{
    /// <summary>Adds the shortest record of an item: a single one, without anything to tell of it.</summary>
    static OutPacket AddItem(OutPacket packet, ushort id) => packet.AddUInt16(id).AddUInt16(1).AddUInt8(0).AddArray(new byte[7]);

    void Fill(params (byte Slot, ushort Id)[] items) => Play.Receive(PacketCode.STORAGE_ITEMS, packet =>
    {
        packet.AddUInt8((byte)StorageType.Inventory);
        foreach (var (slot, id) in items) AddItem(packet.AddUInt8(slot), id);
    });

    void Bind(params (byte Slot, ushort Id)[] items) => Play.Receive(PacketCode.POTION_BIND, packet =>
    {
        packet.AddUInt8((byte)items.Length);
        foreach (var (slot, id) in items) AddItem(packet.AddUInt8(slot), id);
    });

    /// <summary>The slot of the last request to use something.</summary>
    int Used()
    {
        Play.Step();
        var request = Play.AllSent(PacketCode.ITEM_USE).LastOrDefault();
        Play.Sent.Clear();
        // The storage, which is always the bag.
        request?.Skip(sizeof(byte));
        return request?.GetUInt8() ?? -1;
    }

    [Fact]
    public void A_request_keeps_its_slot_until_the_answer()
    {
        const byte NOT_YET = 3;

        Fill((3, 7168), (4, 9));
        UserManager.ItemUse(3);
        UserManager.ItemUse(3);
        Play.Step();
        Assert.Equal(1, Play.CountSent(PacketCode.ITEM_USE));
        Assert.True(InventoryManager.Instance.IsBusy(3));

        Play.Receive(PacketCode.ITEM_USE, packet => packet.AddSpot(Spot.InBag(3)).AddUInt8(NOT_YET));
        Assert.False(InventoryManager.Instance.IsBusy(3));
        Assert.Equal("You cannot use this item yet.", Play.LastBox);

        // The item is moved, then refused for a reason that nobody knows, then locked for a while.
        foreach (var (result, from, to) in ((byte, byte, byte)[])[(1, 4, 7), (9, 7, 8), (4, 7, 8)])
        {
            UserManager.StorageItemMove(StorageType.Inventory, from, StorageType.Inventory, to);
            Play.Receive(PacketCode.STORAGE_ITEM_MOVE, packet =>
                packet.AddUInt8(result).AddSpot(Spot.InBag(from)).AddSpot(Spot.InBag(to)).AddInt64(5));
            Assert.Equal(9, InventoryManager.Instance.GetItemID(7));
            Assert.False(InventoryManager.Instance.IsBusy(7));
            Assert.False(InventoryManager.Instance.IsBusy(4));
        }
        Assert.StartsWith("Your items stay locked for", Play.LastBox);
    }

    [Fact]
    public void The_right_potion_is_drunk()
    {
        // An apple, a potion and the best potion for the health; then two potions for the shield.
        Fill((1, 7168), (2, 7170), (3, 7238), (4, 7203), (5, 7206));
        Play.Receive(PacketCode.CHARACTER_POWERS, packet => packet.AddUInt8((byte)UnitPower.Life).AddInt32(10).AddInt32(100));
        UserManager.HPPotionUse();
        Assert.Equal(1, Used());
        UserManager.AutoPotionHP();
        Assert.Equal(-1, Used());

        Bind((0, 7170), (0, 7168), (1, 7203), (2, 7206));
        UserManager.AutoPotionHP();
        Assert.Equal(2, Used());
        UserManager.AutoPotionSD();
        Assert.Equal(5, Used());
        Bind((0, 7238));
        Assert.True(UserManager.HasBoundHealing);

        // A refused potion rests for a while, unless the player asks for it himself or it only came too soon.
        const byte REFUSED = 2, TOO_SOON = 11;
        Fill((2, 7170), (3, 7238));
        Refuse(REFUSED);
        Play.Step(1);
        UserManager.HPPotionUse();
        Assert.Equal(3, Used());

        UserManager.SearchItemAndUse(7170);
        Assert.Equal(2, Used());
        Refuse(TOO_SOON);
        UserManager.HPPotionUse();
        Assert.Equal(-1, Used());

        Play.Step(1);
        UserManager.HPPotionUse();
        Assert.Equal(2, Used());

        // The dead drink nothing.
        Play.Receive(PacketCode.CHARACTER_POWERS, packet => packet.AddUInt8((byte)UnitPower.Life).AddInt32(0).AddInt32(100));
        Fill((3, 7238));
        UserManager.HPPotionUse();
        Assert.Equal(-1, Used());

        void Refuse(byte result) => Play.Receive(PacketCode.ITEM_USE, packet => packet.AddSpot(Spot.InBag(2)).AddUInt8(result));
    }

    [Fact]
    public void An_empty_record_empties_its_slot()
    {
        Fill((1, 7168), (2, Item.Empty));
        Play.Receive(PacketCode.STORAGE_ITEM_UPDATE, packet => AddItem(packet.AddUInt8((byte)StorageType.Inventory).AddUInt8(1), Item.Empty));
        Assert.Empty(InventoryManager.Instance.GetItems());
    }

    [Fact]
    public void The_potion_bar_is_told_only_when_it_changes()
    {
        const ushort POTION = 7168;

        Fill((1, POTION));
        var item = InventoryManager.Instance.GetItem(1);
        // Nothing can be changed before the server has sent the bar.
        CharacterManager.SetBindPotion(0, item);
        Bind((1, Item.Empty));
        CharacterManager.SetBindPotion(0, item);
        CharacterManager.SetBindPotion(0, item);
        CharacterManager.SetBindPotion(1, null);
        Play.Step();
        var bar = Assert.Single(Play.AllSent(PacketCode.POTION_BIND));
        Assert.Equal((0, POTION), Assert.Single(bar.List(bar.GetUInt8(), static p => (p.GetUInt8(), p.GetUInt16()))));
    }

    [Fact]
    public void The_server_puts_the_character_elsewhere()
    {
        Creature(9, 3, 3);
        var news = new List<string>();
        using var map = UserManager.OnChangeMap.Listen(id => news.Add($"map {id}"));
        using var teleport = UserManager.OnWorldTeleportEvent.Listen(() => news.Add("teleport"));
        Play.Receive(PacketCode.RESPAWN, packet => packet.AddUInt16(UserManager.World).AddFloat(4).AddFloat(5).AddFloat(90).AddInt64(77));
        Assert.Equal(4, UserManager.X);
        Assert.Equal(5, UserManager.Y);
        Assert.Equal(77, UserManager.MapChangeTimestamp);
        Assert.Equal(2, ViewportManager.UnitList.Count);

        Play.Receive(PacketCode.WARP, packet => packet.AddUInt16(3).AddFloat(4).AddFloat(5).AddFloat(90).AddInt64(78));
        Assert.Equal(["teleport", "map 3", "teleport"], news);
        Assert.Equal([Me], ViewportManager.UnitList);

        // Map 124 is map 123 in other colours, and is kept under that number. Waking there again is no change of map.
        WakeOnMap124();
        Creature(9, 3, 3);
        WakeOnMap124();
        Assert.Equal(["map 124", "teleport", "teleport"], news[3..]);
        Assert.Equal(2, ViewportManager.UnitList.Count);

        void WakeOnMap124() =>
            Play.Receive(PacketCode.RESPAWN, packet => packet.AddUInt16(124).AddFloat(4).AddFloat(5).AddFloat(90).AddInt64(79));
    }

    [Fact]
    public void The_server_leads_the_character_on_foot()
    {
        const byte LEADS = 0;

        Play.Receive(PacketCode.AUTOMATIC_MOVE, packet => packet.AddUInt8(LEADS).AddFloat(1.5f).AddFloat(5.5f).AddInt64(12));
        Assert.True(Me.IsMove);
        Play.Step(3);
        Assert.Equal(1, Play.CountSent(PacketCode.AUTOMATIC_MOVE));
        // Only the server ends this walk, or another order of the player.
        Assert.True(UserManager.IsAutomaticMove);
        Channels.TerrainClick.Invoke(TestMap.Middle(1, 2));
        Assert.False(UserManager.IsAutomaticMove);
    }

    [Fact]
    public void The_sheet_follows_the_server()
    {
        const byte NO_BAR = 9, SECTION = 3, LINE = 7, UNKNOWN_LINE = 6;

        Play.Receive(PacketCode.CHARACTER_POWERS, packet => packet.AddUInt8((byte)UnitPower.Life).AddInt32(150).AddInt32(100));
        Play.Receive(PacketCode.CHARACTER_POWERS, packet => packet.AddUInt8(NO_BAR).AddInt32(1).AddInt32(1));
        Assert.Equal(100, UserManager.GetPowerPercent(UnitPower.Life));
        Assert.Equal(0, UserManager.GetPowerPercent(UnitPower.Mana));

        Play.Receive(PacketCode.CHARACTER_POINTS, packet =>
        {
            packet.AddInt32(3);
            // The five stats, and what is added to each.
            foreach (var value in new[] { 20, 0, 10, 30, 99, 1, 0, 0, 0, 0 }) packet.AddInt32(value);
        });
        Assert.Equal(3, CharacterManager.Points);
        Assert.Equal(21, CharacterManager.GetTotalStat(0));
        // A stat of 0 doesn't count, nor does the fifth for this class.
        Assert.Equal((10, 30), CharacterManager.GetStatRange());

        Play.Receive(PacketCode.CHARACTER_STATS_LIST, packet =>
            packet.AddUInt8(1).AddInt32(5).AddUInt8(SECTION).AddUInt8(LINE).AddUInt8(0).AddUInt8(0).AddUInt8(0).AddString("x"));
        Play.Receive(PacketCode.CHARACTER_ELEMENTAL_STATS, packet =>
            packet.AddUInt8(1).AddUInt8(UNKNOWN_LINE).AddFloat(1).AddUInt8(LINE).AddFloat(2));
        Assert.Equal(2, CharacterManager.GetStatData(SECTION, LINE)!.Value1);

        Play.Receive(PacketCode.VIEWPORT_LEVEL, packet => packet.AddUInt32(UserManager.Index).AddInt32(40));
        Assert.Equal(40, CharacterManager.Level);
        Assert.Equal(40, Me.Level);
    }
}
