/*
 * Plays the client against the practice realm, from the drop of an item to its pickup, refusal or
 * disappearance. Each test starts its own game with InField, lets the realm drop things through
 * Drop, then acts through LootManager or the windows and steps the game until packets have gone
 * back and forth. LootManager is static, so its list of loot is reached without the game object.
 * Requests counts the packets sent since the start of the game, which shows what the client
 * decided by itself and what it left to the realm.
 */
using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.ItemWindows;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

/// <summary>Tests items on the ground with the practice realm.</summary>
public sealed class LootTests
{
    /// <summary>Drops an item at this distance from the player's character, in cells.</summary>
    static LootData Drop(TestGame game, Thing thing, float distance = 0, float degrees = 90)
    {
        // The realm drops loot at the place of a creature, so one is made up at the wanted spot.
        // With the default distance of 0 the loot lies at the player's feet, within reach.
        var person = game.Player.Person!;
        var from = new Creature(0, person.Map, new("", person.Place + distance * Map.DirectionOf(degrees), 0, 0), 0, WorldObjectType.Creature);
        game.Realm.Get<LootAnswers>().DropItem(thing, from, reach: 0, game.Player);
        // Gives the drop time to arrive at the client. The last entry of the list is the new one
        // only after that.
        game.Step(0.8);
        return LootManager.ItemList[^1];
    }

    static TestGame InField()
    {
        var game = TestGame.InTown();
        game.Command("peace").Warp(TestGame.HUNTING_GROUND, 64, 121);
        return game;
    }

    /// <summary>
    /// Relies on Give to return false as soon as nothing fits any more.
    /// </summary>
    static void FillBag(TestGame game)
    {
        while (game.Player.Bags.Give(new Thing(0))) { }
    }

    static int Requests(TestGame game) => game.CountSent(PacketCode.ITEM_LOOT);

    /// <summary>
    /// The item lies 6 cells away. A request without the distance check is sent anyway and refused
    /// by the realm, whereas a click in the list makes the character walk there first.
    /// </summary>
    [Fact]
    public void An_item_clicked_in_the_loot_list_is_approached_and_picked_up_once()
    {
        using var game = InField();
        var loot = Drop(game, new(ItemId.LIVING_PEARL, 2), distance: 6);
        Assert.NotNull(loot.LootObject!.Renderer!.Sprite);
        LootManager.Loot(loot.Index, checkDistance: false);
        game.Step(0.1);
        Assert.Contains("You are too far away.", game.Locate().Texts);

        game.Click("LootButton");
        game.Step(0.3);
        game.Click("UILootItem");
        game.WaitUntil(() => !LootManager.IsLoot(loot.Index), 5);
        // The loot is gone by now, so this second attempt must not change the count of 2 checked
        // below.
        LootManager.Loot(loot.Index, checkDistance: false);
        game.Step(0.3);
        Assert.Equal(2, game.Player.Bags.Count(ItemId.LIVING_PEARL));
        Assert.Contains("Living Pearl x2", Assert.Single(game.Locate<UILootNotification>().Texts));
        Assert.False(game.Locate<UILoot>().IsShown || game.Locate("LootButton").IsShown);
    }

    /// <summary>
    /// The sword is dropped before the coins, so auto hunt must pass over an item that does not fit
    /// to get to them. It does so without asking the realm: the only request is the one for the
    /// coins.
    /// </summary>
    [Fact]
    public void With_a_full_inventory_auto_hunt_complains_once_and_picks_up_only_coins()
    {
        using var game = InField();
        FillBag(game);
        var sword = Drop(game, new(1));
        var coins = game.Player.Purse.Coins;
        var complaints = 0;
        Drop(game, Thing.Coins(70));
        using var listening = Channels.EventMessage.Listen((_, _) => complaints++);
        for (var i = 0; i < 50; i++)
        {
            // The filter accepts everything, so only the full bag keeps the sword on the ground.
            LootManager.AutoLoot(static (_, _, _) => true);
            Assert.Equal(1, complaints);
            game.Step();
        }
        Assert.Equal(coins + 70, game.Player.Purse.Coins);
        Assert.Equal(1, complaints);
        Assert.Equal(1, Requests(game));

        // A click by the player is answered with a new complaint, even though auto hunt stays
        // silent after its first.
        Assert.True(LootManager.Loot(sword.Index, checkDistance: true));
        game.Step(0.1);
        Assert.Equal(2, complaints);
        Assert.True(LootManager.IsLoot(sword.Index));
    }

    [Fact]
    public void Auto_hunt_picks_up_loot_of_monsters_killed_at_maximum_range()
    {
        // The realm drops the loot of distant monsters closer to the player.
        const float MAX_RANGE = 9;

        using var game = InField();
        var map = game.Player.Person!.Map;
        var place = game.Player.Person.Place;
        // Tries 24 directions in steps of 15 degrees and skips those where something blocks the
        // way.
        foreach (var degrees in Enumerable.Range(0, 24).Select(static i => i * 15f))
        {
            if (!map.IsClear(place, place + MAX_RANGE * Map.DirectionOf(degrees), body: 1)) continue;
            var loot = Drop(game, new(1), MAX_RANGE, degrees);
            Assert.True(AutoAttack.IsLootable(loot.Item, loot.X, loot.Y), $"{degrees}");
        }
    }

    /// <summary>
    /// Dropping removes the whole stack, so picking it up must bring back the same count as before.
    /// </summary>
    [Fact]
    public void A_dropped_item_can_be_picked_up_again()
    {
        using var game = InField();
        var (spot, thing) = game.Player.Bags.In(StorageType.Inventory).Find(one => one.Thing.Id == ItemId.SMALL_HEALING_POTION);
        game.Open(WindowId.Inventory);
        game.Click(game.Slot(StorageType.Inventory, spot.Slot));
        game.Locate<UIItemInfo>().Click("_drop");
        game.Step(0.8);
        Assert.Equal(0, game.Player.Bags.Count(ItemId.SMALL_HEALING_POTION));

        LootManager.Loot(Assert.Single(LootManager.ItemList).Index, checkDistance: true);
        game.WaitUntil(() => game.Player.Bags.Count(ItemId.SMALL_HEALING_POTION) == thing.Count, 5);
    }

    [Fact]
    public void An_unanswered_request_blocks_the_next_one_for_five_seconds()
    {
        using var game = InField();
        var loot = Drop(game, new(1));
        game.IgnoredCodes.Add(PacketCode.ITEM_LOOT);
        // The attempts come 0, 2 and 5.1 seconds after the start. The second falls into the five
        // seconds of waiting, the third does not, so two requests are sent.
        foreach (var wait in new[] { 2, 3.1, 0.1 })
        {
            LootManager.LootClosestItem();
            game.Step(wait);
        }
        Assert.Equal(2, Requests(game));
        Assert.True(LootManager.IsLoot(loot.Index));
    }

    [Fact]
    public void Items_clicked_during_a_request_are_requested_after_it()
    {
        using var game = InField();
        var things = Enumerable.Range(1, 3).Select(amount => Drop(game, new(ItemId.LIVING_PEARL, amount))).ToList();
        // Four clicks on three items, as the first one is clicked twice. One request goes out at
        // once, the others wait for its answer, and the repeated click must not cause a fourth.
        foreach (var thing in things.Append(things[0])) LootManager.Loot(thing.Index, checkDistance: true);
        Assert.Equal(1, Requests(game));
        game.Step(1);
        Assert.Equal(3, Requests(game));
        Assert.Equal(1 + 2 + 3, game.Player.Bags.Count(ItemId.LIVING_PEARL));

        // A refused item does not block the others.
        FillBag(game);
        var coins = game.Player.Purse.Coins;
        foreach (var thing in new[] { Drop(game, new(1)), Drop(game, Thing.Coins(70)) }) LootManager.Loot(thing.Index, checkDistance: true);
        game.Step(1);
        // The three requests from before plus one each for the sword and the coins. Unlike auto
        // hunt, a click asks the realm even if the bag is full.
        Assert.Equal(5, Requests(game));
        Assert.Equal(coins + 70, game.Player.Purse.Coins);
    }

    [Fact]
    public void Auto_hunt_goes_on_to_other_items_after_a_refusal()
    {
        const byte TAKEN = 0, NOT_YOURS = 2;

        using var game = InField();
        // The first coins belong to another player. The refusal does not contain their index.
        var dropped = Enumerable.Range(0, 3).Select(_ => Drop(game, Thing.Coins(5)).Index).ToList();
        // Keeps the realm from answering, so that the test can send the replies itself.
        game.IgnoredCodes.Add(PacketCode.ITEM_LOOT);
        for (var i = 0; i < 3; i++)
        {
            Assert.True(LootManager.AutoLoot(static (_, _, _) => true));
            game.Step();
            var requested = game.LastSent(PacketCode.ITEM_LOOT).GetUInt32();
            // Shows that the client remembers which item was refused: in the second round it has
            // to go on to the next coins instead of asking for the first again.
            Assert.Equal(dropped[i], requested);
            if (i == 0) game.Receive(PacketCode.ITEM_LOOT, static packet => packet.AddUInt8(NOT_YOURS));
            else game.Receive(PacketCode.ITEM_LOOT, packet => packet.AddUInt8(TAKEN).AddUInt32(requested));
        }
        Assert.Equal(dropped[..1], LootManager.ItemList.Select(static loot => loot.Index));
    }

    [Fact]
    public void Items_survive_a_warp_but_disappear_when_they_expire_or_the_connection_is_lost()
    {
        using var game = InField();
        Drop(game, new(1));
        game.Warp(TestGame.TOWN, 128, 128);
        Assert.Empty(LootManager.ItemList);
        game.Warp(TestGame.HUNTING_GROUND, 64, 121);
        // State 0: the item was there before, so its drop is not animated again.
        game.WaitUntil(() => LootManager.ItemList is [{ State: 0 }], 2);
        // Lets two minutes pass in the realm alone, so that the item expires there. The client
        // learns of it during the wait that follows.
        game.Realm.Step(120);
        game.WaitUntil(() => LootManager.GetLootAmount() == 0, 2);

        // The object is kept in a variable because the list no longer leads to it after the cut,
        // yet it has to be switched off, too.
        var body = Drop(game, new(1)).LootObject!;
        game.CutConnection();
        game.Step(0.1);
        Assert.False(LootManager.GetLootAmount() > 0 || body.IsOn);
    }

    [Fact]
    public void Settings_hide_item_names_and_coin_notifications()
    {
        using var game = InField();
        var loot = Drop(game, Thing.Coins(70));
        var name = loot.LootObject!.Node.GetBelow<Label>()!;
        Assert.True(name.IsOn);

        SettingsManager.Change(SettingId.ItemNameFloor, false);
        SettingsManager.Change(SettingId.DisplayZenLoot, false);
        // No step lies between the change and this check, so the setting has to affect labels that
        // are already there at once.
        Assert.False(name.IsOn);

        // The same notification is sent twice. The setting hides the normal one, while the forced
        // one is shown regardless, which leaves a single text.
        foreach (var isForced in new[] { false, true }) game.Receive(PacketCode.ITEM_NOTIFICATION, packet => packet.AddThing(Thing.Coins(5)).AddBool(isForced));
        Assert.Single(game.Locate<UILootNotification>().Texts);
    }

    [Fact]
    public void A_hundred_items_on_the_ground_allocate_nothing_per_frame()
    {
        using var game = InField();
        var before = MinAllocated();
        game.Command("loot 100").Step(3);
        // Makes sure that all the items have their objects on the ground, as the measurement would
        // otherwise prove nothing.
        Assert.Equal(100, LootManager.ItemList.Count(loot => loot.LootObject is not null));
        // Compares with the empty field, so a frame may allocate as much as before, but the items
        // must add nothing. Taking the minimum ignores frames with occasional extra work.
        Assert.Equal(before, MinAllocated());

        // The fewest bytes that any of sixty frames allocates.
        long MinAllocated() => Enumerable.Range(0, 60).Min(_ =>
        {
            var bytes = GC.GetAllocatedBytesForCurrentThread();
            game.Step();
            return GC.GetAllocatedBytesForCurrentThread() - bytes;
        });
    }
}
