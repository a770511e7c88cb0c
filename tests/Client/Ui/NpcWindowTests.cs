/*
 * Checks when the windows of NPCs open and close as the player clicks, walks and warps. Each test
 * starts its own game in town, begins a conversation and then compares the window in the client
 * with the state of the player in the realm.
 */
using Talveria.Client.Events;
using Talveria.Client.ItemWindows;
using Talveria.Client.Map;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Tests.Client;

public sealed class NpcWindowTests
{
    const ushort SMITH = 300, SALT_BOILER = 340;

    [Theory]
    [InlineData(SMITH)]
    [InlineData(SALT_BOILER)]
    public void A_warp_to_another_map_closes_the_window_of_an_NPC(ushort npc)
    {
        using var game = TestGame.InTown();
        game.TalkTo(npc);
        // Each NPC opens a different kind of window, so the case decides which one is watched.
        var window = (npc == SMITH ? UIWindow.GetWindow<UIVendor>() : UIWindow.GetWindow<UIMix>())!;
        Assert.True(window.IsOpen);
        game.Warp(TestGame.HUNTING_GROUND, 68, 130);
        Assert.False(window.IsOpen);
    }

    [Fact]
    public void The_window_of_an_NPC_stays_open_if_the_server_warps_the_player_there_even_in_slow_frames()
    {
        using var game = TestGame.InTown();
        // This runs ten slow frames.
        game.Command("beacons").Step(1);
        Assert.True(UIWindow.GetWindow<UIArkaWarNPC>()!.IsOpen);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void The_player_stops_in_front_of_an_NPC_and_the_conversation_ends_after_walking_or_warping_away(bool walks)
    {
        using var game = TestGame.InTown();
        var me = ViewportManager.Me!;
        var start = me.Position;
        game.Click(ViewportManager.UnitList.OfType<WorldCreature>().First(static npc => npc.CreatureId == SMITH).Node);
        game.WaitUntil(() => UIWindow.IsWindowOpen(WindowId.Vendor), 10);
        // The lower bound shows that the player stops before reaching the NPC, the upper one that
        // the player really walked up to it.
        Assert.InRange(game.Player.Person!.DistanceTo(game.Player.CurrentNpc!), 1.3f, 3);

        // Walking covers six units, while the warp moves the player by one unit on the same map.
        // The conversation has to end in both cases, so a short warp counts as leaving too.
        if (walks) me.FindPath(start with { X = start.X - 6 }, WalkSource.Click);
        else game.Warp(TestGame.TOWN, me.Position.X - 1, me.Position.Z);
        game.WaitUntil(() => !UIWindow.IsWindowOpen(WindowId.Vendor), 10);
        // The window closes in the client first, and the realm needs a moment to learn of it.
        game.Step(0.2);
        Assert.Null(game.Player.CurrentNpc);
    }

    [Fact]
    public void A_click_on_an_NPC_behind_a_wall_leads_around_it()
    {
        const ushort GLASS_FOLDER = 342;

        using var game = TestGame.InTown();
        game.Warp(TestGame.TOWN, 142.5f, 122.5f);
        var folder = ViewportManager.UnitList.OfType<WorldCreature>().First(static npc => npc.CreatureId == GLASS_FOLDER);
        // This secures the premise: without a wall in between, the test would pass without any
        // detour.
        Assert.True(WorldManager.IsWall(ViewportManager.Me!, folder));
        // The press goes straight to the collider, so it does not matter what covers the NPC on
        // the screen.
        folder.Node.GetBelow<Collider>()!.OnPress.Invoke();
        game.WaitUntil(() => TestGame.IsOpen<UITesseract>(), 10);
    }
}
