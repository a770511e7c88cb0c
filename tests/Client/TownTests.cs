/*
 * Enters the town as a player does and checks the units, sounds, windows and items found there.
 * Most tests warp, click or drag through the game and then compare what the client shows with what
 * the realm holds or has received. Several first leave the town or move something, because the
 * result only means something after a change.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Tests.Client;

/// <summary>The town, where most tests start.</summary>
public class TownTests
{
    const ushort VAULT_KEEPER = 303;

    [Fact]
    public void Every_visit_has_the_same_result()
    {
        static string Visit()
        {
            using var game = TestGame.InTown(CharacterClass.Elf);
            game.Step(10);
            Assert.Equal(CharacterClass.Elf, CharacterManager.ClassData.Id);
            Assert.Empty(game.MissingAssets);
            // The text holds the frame count and each unit's position and number of models. A
            // random value, or state left over from the first visit, would make the second text
            // differ.
            return $"{Game.Clock.Frame} {string.Join(" ", ViewportManager.UnitList.Select(static unit => $"{unit.Position}{unit.Node.All<Model>().Count()}"))}";
        }

        Assert.Equal(Visit(), Visit());
    }

    [Theory]
    [InlineData(SceneID.ServerSelect)]
    [InlineData(SceneID.Login)]
    public void No_unit_is_left_on_the_start_screens(SceneID scene)
    {
        using var game = TestGame.InTown();
        SceneLoader.LoadScene(scene);
        game.WaitUntil(() => SceneLoader.CurrentScene == scene);
        Assert.Empty(ViewportManager.UnitList);
    }

    [Fact]
    public void No_monster_is_heard_when_the_townspeople_come_into_view()
    {
        using var game = TestGame.InTown();
        var (x, z) = (ViewportManager.Me!.Position.X, ViewportManager.Me.Position.Z);
        game.Warp(TestGame.HUNTING_GROUND, 64, 121);
        var heard = new List<string>();
        // Listening starts only after the arrival at the hunting ground, whose monsters may be
        // heard. The check for creatures below makes sure that the silence is not due to an empty
        // town.
        using var listening = AudioManager.OnPlayClip.Listen(sound => heard.Add(sound.Asset));
        game.Warp(TestGame.TOWN, x, z);
        Assert.NotEmpty(ViewportManager.UnitList.OfType<WorldCreature>());
        // The names of monster sounds begin with "m": "mBurrIdle1".
        Assert.DoesNotContain(heard, static sound => sound.StartsWith('m'));
    }

    [Fact]
    public void Every_NPC_in_town_answers_a_click()
    {
        using var game = TestGame.InTown();
        var start = ViewportManager.Me!.Position;
        foreach (var npc in game.Realm.World.Roles.Where(static role => !role.NeedsMark).Select(static role => role.Creature))
        {
            // Each talk starts from the same place, so the result does not depend on where the
            // previous NPC stood.
            game.Warp(TestGame.TOWN, start.X, start.Z);
            game.TalkTo(npc);
            // The packet names the unit's ID in the viewport, not the kind of creature, so it is
            // looked up before the comparison. The loop below then closes the windows, which could
            // otherwise cover the next NPC.
            Assert.Equal(npc, ViewportManager.FindCreature(game.LastSent(PacketCode.NPC_TALK).GetUInt32())!.CreatureId);
            if (npc == VAULT_KEEPER) Assert.True(UIWindow.IsWindowOpen(WindowId.Warehouse));
            while (UIWindow.FocusedWindow is { IsCloseOnEscape: true }) game.PressKey(Key.Escape);
        }
    }

    [Fact]
    public void A_character_that_the_server_moves_during_a_walk_stays_there()
    {
        using var game = TestGame.InTown();
        game.Warp(TestGame.HUNTING_GROUND, 112, 124);
        var me = ViewportManager.Me!;
        var start = game.Player.Person!.Place;
        // A place in the realm has two coordinates, and its Y is the Z of the scene. The walk
        // leads six units away, and the teleport interrupts it after half a second. If the client
        // kept the old target, the three seconds below would carry the character off again.
        Channels.TerrainClick.Invoke(new(start.X + 6, 0, start.Y));
        game.Step(0.5);
        game.Realm.World.Teleport(game.Player.Person!, start);
        game.Step(3);
        Assert.Equal((start, start), (new(me.Position.X, me.Position.Z), game.Player.Person!.Place));
    }

    [Fact]
    public void A_crowd_appears_over_several_frames_and_packets_stay_in_order()
    {
        const uint FIRST = 50_000, LAST = FIRST + 199;
        const bool IS_LOOT = false;
        using var game = TestGame.InTown();
        for (var index = FIRST; index <= LAST; index++)
            // Position, direction and life. The missing rest of the record is read as 0.
            game.Player.Send(PacketCode.VIEWPORT_PLAYER, packet => packet.AddUInt32(index).AddFloat(130).AddFloat(120).AddFloat(0).AddUInt8(100));
        // The removal follows the 200 arrivals from 50,000 to 50,199 and names the last. If it
        // overtook the arrivals still waiting, it would find nothing to remove, and 200 units
        // would remain instead of 199.
        game.Receive(PacketCode.VIEWPORT_REMOVE, static packet => packet.AddBool(IS_LOOT).AddUInt32(LAST));
        Assert.InRange(Crowd(), 1, 20);
        game.Step(0.5);
        Assert.Equal(199, Crowd());

        static int Crowd() => ViewportManager.UnitList.Count(static unit => unit.ID is >= FIRST and <= LAST);
    }

    [Fact]
    public void An_ignored_packet_reaches_the_realm_and_changes_nothing()
    {
        using var game = TestGame.InTown();
        game.IgnoredCodes.Add(PacketCode.NPC_TALK);
        game.TalkTo(VAULT_KEEPER);
        // The count proves that the click did send the packet, so the closed window is due to the
        // ignored code.
        Assert.Equal(1, game.CountSent(PacketCode.NPC_TALK));
        Assert.False(UIWindow.IsWindowOpen(WindowId.Warehouse));
    }

    [Fact]
    public void A_moved_item_keeps_its_slot_after_a_reconnect_and_a_restart()
    {
        const int FREE = 24;
        using var game = TestGame.InTown();
        game.Open(WindowId.Inventory);
        var from = Game.Root.All<UIItemSlot>().First(static slot => slot is { SlotGroup: StorageType.Inventory, IsOn: true } && slot.GetItem() is not null);
        var name = from.GetItem()!.Name;
        game.Drag(from, game.Slot(StorageType.Inventory, FREE));

        // The second restart loads what the first has saved.
        foreach (var interrupt in (Action[])[() => { game.CutConnection(); game.AwaitReconnect(); }, game.Restart, game.Restart])
        {
            interrupt();
            game.Open(WindowId.Inventory);
            Assert.Equal(name, game.Slot(StorageType.Inventory, FREE).GetItem()?.Name);
        }
    }
}
