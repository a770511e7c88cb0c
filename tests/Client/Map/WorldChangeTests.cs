/*
 * Checks the change of maps and the gates with tiny bundles made in memory. The constructor
 * registers two worlds and a gate model before it opens a scene whose WorldLoader does the
 * loading. Go then picks a world, starts the loading and steps the game until the map is shown,
 * while Note writes each covering and uncovering of the screen into _events. Tests read that list
 * to tell a real load from one that was skipped.
 */
using System.Numerics;
using Talveria.Client.Map;
using Talveria.Client.World;

namespace Talveria.Tests.Client;

public sealed class WorldChangeTests : IDisposable
{
    const string SCENE = """{ "components": [{ "type": "MapEditor", "backgroundColor": "#102030" }] }""";

    readonly TestGame _game = TestGame.Online();
    readonly List<string> _events = [];

    public WorldChangeTests()
    {
        // Bundles count from one and worlds from zero: Go(0) loads "world1" and Go(2) loads
        // "world3".
        foreach (var world in (string[])["world1", "world3"]) TestBundle.Add(world, ("Scene.json", SCENE));
        TestBundle.Add("gates", ("Gate_1.json", "{}"));
        WorldManager.OnDisplayLoading.AddListener(Note);
        Game.ChangeScene(() => new Node("Gameplay", new WorldLoader()));
    }

    void Note(bool isLoading) => _events.Add(isLoading ? "covered" : "shown");

    public void Dispose()
    {
        // The event is static, so the listener would otherwise stay attached after the test.
        WorldManager.OnDisplayLoading.RemoveListener(Note);
        _game.Dispose();
    }

    void Go(ushort world)
    {
        UserManager.World = world;
        // Must come before the loading starts. A "shown" left from the previous call would end the
        // wait at once.
        _events.Clear();
        WorldManager.StartLoading();
        _game.WaitUntil(() => _events.Contains("shown"));
    }

    [Fact]
    public void A_new_map_replaces_the_previous_one()
    {
        Go(0);
        Assert.Equal(["covered", "shown"], _events);
        var first = WorldManager.GetMapScene();
        Assert.NotNull(first);

        Go(0);
        // The world is already loaded, so the screen is never covered and the scene stays the same
        // object.
        Assert.Equal(["shown"], _events);
        Assert.Same(first, WorldManager.GetMapScene());

        Go(2);
        Assert.True(first.IsDestroyed);
        Assert.Equal((2, "world3"), (WorldManager.World, AssetBundleID.CURRENT_WORLD));
        // The bundle of the previous map has to be released too, not only its scene.
        Assert.Null(AssetManager.GetAssetBundle("world1"));

        // A missing map must not leave the player on the loading screen.
        Go(77);
        // Go has returned, so the screen was uncovered even though no bundle exists for this
        // world.
        Assert.Null(WorldManager.GetMapScene());
    }

    [Fact]
    public void An_interrupted_map_change_starts_again()
    {
        Go(0);
        UserManager.World = 2;
        // Each load is interrupted one frame later than the previous one.
        for (var frames = 1; frames < 8; frames++)
        {
            // The runs last from 1 to 7 frames, so that the next start meets the loading at
            // different stages.
            WorldManager.StartLoading();
            for (var i = 0; i < frames; i++) _game.Step();
        }
        Go(2);
        Assert.Equal(2, WorldManager.World);
        // An abandoned load that still finished would leave a second map in the scene.
        Assert.Single(Game.Root.All<MapEditor>());
    }

    [Fact]
    public void Elemental_variants_of_a_map_share_its_scene()
    {
        TestBundle.Add("world124", ("Scene.json", SCENE));
        Go(125);
        // Worlds from 123 on share one scene, and the offset gives the attribute: 125 is 123 + 2
        // and yields 3, 124 yields 2 and 123 yields 1. An ordinary world has 0.
        Assert.Equal((123, 3), (WorldManager.World, WorldManager.ElementalAttribute));
        Go(124);
        // Moving between variants changes the attribute without loading the map again.
        Assert.Equal(["shown"], _events);
        Assert.Equal((123, 2), (WorldManager.World, WorldManager.ElementalAttribute));
        Go(123);
        Assert.Equal(1, WorldManager.ElementalAttribute);
        Go(0);
        Assert.Equal(0, WorldManager.ElementalAttribute);
    }

    [Fact]
    public void A_gate_appears_where_the_server_places_it_and_asks_before_the_player_travels()
    {
        Go(0);
        // The count is wrong: only one gate follows.
        _game.Receive(PacketCode.GATE_LIST, packet => packet.AddInt32(int.MaxValue)
            .AddUInt16(4).AddString("Ribwater").AddUInt8(1).AddUInt8(0).AddFloat(20.5f).AddFloat(30.5f).AddFloat(90).AddUInt8(3));
        GateObject? gate = null;
        _game.WaitUntil(() => (gate = Game.Root.GetBelow<GateObject>()) is not null);
        // The first two numbers become x and z. The packet carries no height for the gate.
        Assert.Equal((4, new Vector3(20.5f, 0, 30.5f)), (gate!.ID, gate.Node.Position));

        // A click only opens the question. The request goes out once the box is accepted.
        GateManager.OnClick(4);
        _game.PopUps[^1].OnAccept!();
        _game.Step();
        Assert.Equal(4, _game.LastSent(PacketCode.GATE_USE).GetUInt16());

        const byte LOW_LEVEL = 3;
        _game.Receive(PacketCode.GATE_USE, packet => packet.AddUInt8(LOW_LEVEL).AddInt32(40));
        Assert.Equal("You need level 40 to travel there.", _game.LastPopUpText);
        // A refusal must also end the pending request.
        Assert.False(GateManager.IsGateRequest);

        _game.Receive(PacketCode.GATE_LIST, packet => packet.AddInt32(0));
        Assert.False(gate.Node.ActiveInTree);
    }

    [Fact]
    public void Gates_are_cleared_when_the_player_changes_the_character()
    {
        Go(0);
        // The packet breaks off after the first byte behind the name, before any position. The
        // gate must be listed all the same.
        _game.Receive(PacketCode.GATE_LIST, packet => packet.AddInt32(1).AddUInt16(4).AddString("Ribwater").AddUInt8(1));
        Assert.Single(GateManager.Gates);
        // Raises the event directly, without changing the scene, so only the reaction of its
        // listeners is tested.
        SceneLoader.OnLoadScene.Invoke(SceneID.CharacterSelect);
        Assert.Empty(GateManager.Gates);
    }
}
