/*
 * Plays the shipped maps through a running game and checks what a player would see and hear there.
 * xUnit makes a new instance for each test, so the constructor starts a game and warps to the
 * street, and Dispose takes it down again. The tests act through clicks, warps, the wheel or
 * packets handed to Receive, advance the game's clock with Step or WaitUntil, and then read the
 * node tree and the static managers. Sounds are observed in two ways: _played gathers the clips
 * requested through AudioManager, while PlayingOn reads the sources that are sounding at that
 * moment.
 */
using Talveria.Client.Events;
using Talveria.Client.Map;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Tests.Client;

/// <summary>Tests on the maps that ship with the game. They begin on the street in front of the tavern.</summary>
public sealed class MapLifeTests : IDisposable
{
    /// <summary>
    /// DOOR_X is an x coordinate, while STREET and TAVERN are z coordinates. Walking between the
    /// two at DOOR_X is a straight line of seven units through the door.
    /// </summary>
    const float DOOR_X = 144.5f, STREET = 127.5f, TAVERN = 134.5f;

    readonly TestGame _game = TestGame.InTown();
    readonly TestLog _log = new();
    readonly List<string> _played = [];

    public MapLifeTests()
    {
        // Added before the warp, so that clips requested on arrival are recorded too.
        AudioManager.OnPlayClip.AddListener(Record);
        _game.Warp(TestGame.TOWN, DOOR_X, STREET);
    }

    void Record(AudioEventData sound) => _played.Add(sound.Asset);

    public void Dispose()
    {
        // The event is static and outlives the test. Without this, later tests would still write
        // into the list of this instance.
        AudioManager.OnPlayClip.RemoveListener(Record);
        _log.Dispose();
        _game.Dispose();
    }

    void WalkTo(float x, float z)
    {
        // The click only starts the walk. Nothing here checks the arrival, so the destination must
        // lie within what the character covers in the five seconds below. The longest walk in
        // these tests is about seven units.
        Channels.TerrainClick.Invoke(WorldManager.GetHeight(x, z));
        _game.Step(5);
    }

    /// <summary>
    /// Takes what GetBelow returns for the whole scene. If the map has no such component, the test
    /// fails with a null reference at the caller.
    /// </summary>
    static T Find<T>() where T : class => Game.Root.GetBelow<T>()!;

    /// <summary>
    /// Names are sorted, and a clip that plays on two sources is listed twice. Expected lists must
    /// therefore be in alphabetical order and repeat such names.
    /// </summary>
    static List<string> PlayingOn(AudioBus bus) =>
        [.. Game.Root.All<AudioSource>().Where(source => source.Bus == bus && source.IsPlaying).Select(source => source.Clip!.Name).Order()];

    /// <summary>
    /// Waits for an exact match, so one sound too many keeps it waiting just as a missing one does.
    /// Without names it waits for silence on the bus.
    /// </summary>
    void AwaitSounds(AudioBus bus, params string[] names) => _game.WaitUntil(() => PlayingOn(bus).SequenceEqual(names));

    [Fact]
    public void The_tavern_opens_its_door_and_hides_its_roof()
    {
        var door = Find<AI_SimpleDoor>().Node;
        var roof = Find<AI_Roof>().Node.Get<Model>()!;
        AwaitSounds(AudioBus.Music, "TownTheme");
        AwaitSounds(AudioBus.Ambient, "TownAir");
        Assert.Equal((0f, true), (door.LocalRotation.Y, roof.Enabled));

        WalkTo(DOOR_X, TAVERN);
        // Y is a component of a quaternion and not an angle. A turn of -90 degrees around the
        // vertical axis gives sin(-45°) = -0.707, which is -√0.5. The 3 is the number of decimals
        // compared.
        Assert.Equal(-MathF.Sqrt(0.5f), door.LocalRotation.Y, 3);
        Assert.False(roof.Enabled);
        // Requires exactly one "DoorOpen" but allows other clips in the list, so a door that
        // starts its sound again on a later frame fails here.
        Assert.Single(_played, "DoorOpen");
        AwaitSounds(AudioBus.Music, "RoofTheme");
        AwaitSounds(AudioBus.Ambient, "RoofAir");

        WalkTo(DOOR_X, STREET);
        Assert.Equal(0f, door.LocalRotation.Y);
        // Enabled alone would also be true for a roof that is still half transparent, so the
        // opacity must be back at its full value as well.
        Assert.Equal(1f, roof.Opacity);
        Assert.True(roof.Enabled);
        AwaitSounds(AudioBus.Music, "TownTheme");
        AwaitSounds(AudioBus.Ambient, "TownAir");
    }

    [Fact]
    public void A_click_on_a_bench_seats_the_character()
    {
        // Takes the seat nearest to the player, so the test does not depend on the order of the
        // seats in the tree.
        var seat = Game.Root.All<AI_Rest>().MinBy(rest => WorldData.Distance2(rest.Node.Position, ViewportManager.Me!.Position))!.Node;
        _game.Click(seat);
        _game.Step(5);
        Assert.Equal(PlayerState.SitChair, ViewportManager.Me!.State);
        // The state alone could change where the character stood. It must also have been moved
        // onto the seat.
        Assert.InRange(WorldData.Distance2(seat.Position, ViewportManager.Me.Position), 0, 0.1f);
    }

    [Theory]
    [InlineData(25)]
    [InlineData(144)]
    public void The_mouse_wheel_zooms_equally_at_any_frame_rate(int rate)
    {
        var field = Camera.Main!.Field;
        Game.Input.Scroll(1);
        // The division drops the remainder: 25 gives 5 steps, exactly 0.2 seconds, but 144 gives
        // 28 steps, which is 0.194 seconds. The tolerance of 0.1 degrees has to cover that
        // difference.
        for (var i = 0; i < rate / 5; i++) _game.Step(1.0 / rate);
        // One step of the wheel zooms by six degrees. The smoothing has covered 5.2 of them after a fifth of a second.
        Assert.Equal(field - 5.2, Camera.Main.Field, 0.1);
    }

    [Fact]
    public void Collapsed_ground_can_be_restored_except_at_the_far_edge()
    {
        var ground = Find<Ground>();
        bool[] Holes() => [ground.IsHole(251, 9), ground.IsHole(252, 9), ground.IsHole(253, 9)];
        // The packet holds the attribute, whether to set or clear it, and two opposite corners as
        // x, z, x, z. Here that is cells 252 and 253 of row 9.
        void Zone(bool apply) => _game.Receive(PacketCode.ZONE_ATTRIBUTE, packet =>
            packet.AddUInt8(TileType.Hole).AddBool(apply).AddInt32(252).AddInt32(9).AddInt32(253).AddInt32(9));

        // Cell 251 lies just outside the area and shows that neighbours are left alone. After the
        // second call, 252 is solid again while 253 remains a hole.
        Zone(true);
        Assert.Equal([false, true, true], Holes());
        Zone(false);
        Assert.Equal([false, false, true], Holes());
    }

    [Fact]
    public void Small_props_disappear_with_collapsed_ground_but_stay_above_a_chasm()
    {
        var ground = Find<Ground>();
        var props = Find<Props>().Table!.Props;
        var bridge = props.Find(static prop => prop.Name == "Bridge");
        // Small means that the radius after scaling is below 1. The map needs at least two such
        // props, as the first and the last play different roles below.
        var stones = props.FindAll(static prop => prop.Kind == PropTable.Kind.Model && prop.Model!.Radius * prop.Scale < 1);
        var fallen = stones[0];
        var placed = stones[^1];
        // Each prop covers one case: the bridge gets a hole and stays, one stone gets a chasm and
        // stays, the other gets a hole and disappears. The casts turn a position into the index of
        // its cell.
        ground.AddChasm((int)placed.Place.X, (int)placed.Place.Z);
        foreach (var prop in new[] { bridge, fallen }) WorldManager.UpdateAttribute(prop.Place.X, prop.Place.Z, TileType.Hole, true);
        Assert.Equal([true, true, false], new[] { bridge, placed, fallen }.Select(Props.IsStanding));
    }

    [Fact]
    public void A_map_that_the_server_has_not_announced_shows_an_error_and_can_be_left()
    {
        // The town's map. It stays loaded until the player leaves.
        AssetBundleManager.RemoveAssetBundleData(AssetBundleID.CURRENT_WORLD);
        _game.Warp(TestGame.SNOW, 128, 128);
        // The trip to the snow map has unloaded the town, so this return must load it again and
        // finds its bundle data gone.
        _game.Warp(TestGame.TOWN, DOOR_X, STREET);
        Assert.Null(WorldManager.GetMapScene());
        Assert.StartsWith("The server has sent no map", _game.PopUp.Text);
        // The message is closed first. The next warp then shows that a failed load does not
        // prevent a later one.
        _game.Accept();
        _game.Warp(TestGame.SNOW, 128, 128);
        Assert.NotNull(WorldManager.GetMapScene());
    }

    [Fact]
    public void The_camera_takes_the_background_of_each_map()
    {
        var town = Camera.Main!.Background;
        _game.Warp(TestGame.SNOW, 128, 128);
        Assert.Equal(WorldManager.GetMapScene()!.BackgroundColor, Camera.Main.Background);
        // If both maps had the same colour, the check above would pass even with a camera that
        // never changes.
        Assert.NotEqual(town, Camera.Main.Background);
    }

    [Fact]
    public void Clips_of_the_map_can_overlap_and_loops_are_ignored()
    {
        AwaitSounds(AudioBus.Ambient, "TownAir");
        AudioClip? clip = null;
        // The clip arrives through the callback, possibly some frames later, so the test waits
        // until it is set. "RoofAir" is not heard on the street, so each later occurrence comes
        // from the events below.
        AssetLoader.Load<AudioClip>(AssetBundleID.GetSoundBundle("RoofAir"), "RoofAir", arrived => clip = arrived);
        _game.WaitUntil(() => clip is not null);
        foreach (var loop in (bool[])[false, true, false]) Channels.AudioClipEvent.Invoke(clip!, loop);
        // Three events give two new sounds: the looping one is dropped, and the second plain one
        // does not cut off the first. "TownAir" goes on beneath them.
        Assert.Equal(["RoofAir", "RoofAir", "TownAir"], PlayingOn(AudioBus.Ambient));
    }

    [Fact]
    public void A_looping_sound_from_the_server_stops_when_the_player_leaves_the_world()
    {
        const bool IS_FORCED = false, IS_LOOP = true;
        // The third string names the clip. The two flags follow in the order forced, loop.
        _game.Receive(PacketCode.SOUND, static packet => packet.AddString("").AddString("").AddString("Bow").AddBool(IS_FORCED).AddBool(IS_LOOP));
        AwaitSounds(AudioBus.Sound, "Bow");
        // A looping source does not run out by itself, so the silence checked next can only come
        // from the change of scene.
        SceneLoader.SetCurrentScene(SceneID.CharacterSelect);
        Assert.Empty(PlayingOn(AudioBus.Sound));
    }

    [Fact]
    public void Gates_open_near_the_player_and_close_again()
    {
        _game.Warp(TestGame.TOWN, 161, 126);
        var wings = Game.Root.All<AI_GateDoor>().ConvertAll(wing => wing.Node);
        // Measures how far the two wings are apart, whichever comes first in the list. It is 2.1
        // when closed and 6.3 when open, so they part by 4.2 in total.
        float Gap() => MathF.Abs(wings[0].LocalPosition.X - wings[1].LocalPosition.X);
        Assert.Equal(2.1f, Gap(), 2);
        WalkTo(164.5f, 126);
        Assert.Equal(6.3f, Gap(), 2);
        WalkTo(158.5f, 126);
        Assert.Equal(2.1f, Gap(), 2);

        _game.Warp(TestGame.TOWN, 128, 205);
        WalkTo(128.5f, 210.5f);
        var grate = Find<AI_AnimatedGate>().Node.Get<Animator>()!;
        Assert.Equal(AnimationState.HashOf("Open"), grate.State);
        // Length divided by speed is the time the opening really takes, here 0.7 seconds.
        Assert.Equal(0.7f, grate.Length / grate.Speed, 2);
        WalkTo(128.5f, 205.5f);
        Assert.Equal(AnimationState.HashOf("Close"), grate.State);
        // Compares the order as well as the names. The sliding wings visited earlier must not have
        // played a clip whose name starts with "Gate", or it would show up here.
        Assert.Equal(["GateOpen", "GateClose"], _played.Where(sound => sound.StartsWith("Gate", StringComparison.Ordinal)));
    }

    [Fact]
    public void Music_plays_without_a_gap_until_the_next_map_starts_its_own()
    {
        AwaitSounds(AudioBus.Music, "TownTheme");
        var silences = 0;
        void Listen() => silences += PlayingOn(AudioBus.Music).Count == 0 ? 1 : 0;
        // Listening starts only once the town's music plays and ends before the music is stopped
        // on purpose. Silence outside that span would be counted as a gap.
        Game.OnLayout.AddListener(Listen);
        _game.Warp(TestGame.SNOW, 128, 128);
        AwaitSounds(AudioBus.Music, "WinterTheme");

        WorldManager.PlayBackground(EventTrack.PLAYING, loop: true);
        AwaitSounds(AudioBus.Music, "EventTheme");
        Game.OnLayout.RemoveListener(Listen);
        Assert.Equal(0, silences);
        // A track that the map lacks stops the music.
        WorldManager.PlayBackground(9, loop: true);
        AwaitSounds(AudioBus.Music);

        SceneLoader.SetCurrentScene(SceneID.CharacterSelect);
        AwaitSounds(AudioBus.Music, "StartTheme");
    }

    [Fact]
    public void Event_music_does_not_resume_outside_if_the_event_ended_while_the_player_was_indoors()
    {
        WalkTo(DOOR_X, TAVERN);
        // Both calls come while the player is indoors and with no step between them, so the later
        // one has to decide what plays outside.
        WorldManager.PlayBackground(EventTrack.PLAYING, loop: true);
        WorldManager.PlayBackground(EventTrack.USUAL, loop: true);
        WalkTo(DOOR_X, STREET);
        AwaitSounds(AudioBus.Music, "TownTheme");
    }

    [Fact]
    public void Maps_have_no_unknown_components_and_follow_the_display_settings()
    {
        _game.Warp(TestGame.HUNTING_GROUND, 128, 128);
        _game.Warp(TestGame.SNOW, 128, 128);
        // The log is read after both warps, so one check covers the loading of both maps.
        Assert.DoesNotContain("unknown", _log.ToString());

        var snow = Find<MapEnvironmentManager>().Node.Find("Weather")!;
        Assert.True(snow.Active);
        Assert.Equal(WorldData.Vector3toVector2(ViewportManager.Me!.Position), WorldData.Vector3toVector2(snow.Position));
        foreach (var setting in new[] { SettingId.MapEnvironmentDisplay, SettingId.MapDisplay, SettingId.MapObjectDisplay, SettingId.MapGrassDisplay })
            SettingsManager.Change(setting, false);
        // No step lies between the changes and these checks, so each setting has to act at once
        // and without loading the map again.
        Assert.False(snow.Active);
        Assert.True(Find<Ground>().IsPlain);
        Assert.False(Find<Props>().ShowsThings);
        Assert.False(Find<Props>().ShowsGrass);
    }

    [Fact]
    public void Effects_end_by_themselves_and_bolts_reach_their_target()
    {
        Node? effect = null;
        RCManagerAsync.LoadSceneObjectAsset(AssetBundleID.EFFECT, "Lightning",
            new AsyncData { Position = ViewportManager.Me!.Position }, node => effect = node);
        _game.WaitUntil(() => effect is not null);
        // One short step lets the ribbon take its points, yet the bolt must still be lit. The
        // three seconds further down are for its end.
        _game.Step(0.04);
        var bolt = effect!.GetBelow<Ribbon>()!;
        Assert.True(bolt.IsOn);
        // The ribbon must start at the node "Bolt" and finish at "Foot". The points between them
        // are not checked.
        Assert.Equal(effect.Find("Bolt")!.Position, bolt.Points[0]);
        Assert.Equal(effect.Find("Foot")!.Position, bolt.Points[^1]);
        _game.Step(3);
        Assert.False(effect.Active);
    }

    [Fact]
    public void The_question_of_a_gate_closes_when_the_player_walks_away()
    {
        var gate = GateManager.Gates[0];
        _game.Warp(TestGame.TOWN, gate.X - 2, gate.Y);
        // Single throws unless the town has exactly one gate in the scene, so another gate in this
        // map would break the test here.
        _game.Click(Game.Root.All<GateObject>().Single().Node);
        _game.Step(1);
        Assert.True(UIPopUpManager.IsActiveInstance());
        // Leads from two units beside the gate to seven. The gate's Y serves as the z of the map.
        Channels.TerrainClick.Invoke(WorldManager.GetHeight(gate.X - 7, gate.Y));
        _game.Step(3);
        Assert.False(UIPopUpManager.IsActiveInstance());
    }

    [Fact]
    public void The_question_about_a_chest_closes_when_the_character_dies()
    {
        var spot = _game.Realm.World.Map(1).Find("Crabs")!.Value.Place;
        _game.Command("peace").Warp(TestGame.HUNTING_GROUND, spot.X, spot.Y);
        ObjectInteractable? chest = null;
        // Objects of this kind hang below Game.Persistent and not below the scene. Inactive ones
        // are skipped, and the condition stores the chest it finds.
        _game.WaitUntil(() => (chest = Game.Persistent.All<ObjectInteractable>().FirstOrDefault(one =>
            one.Node.ActiveInTree && WorldData.Distance2(one.Node.Position, ViewportManager.Me!.Position) < 8)) is not null);
        _game.Click(chest!.Node);
        _game.WaitUntil(() => _game.CountSent(PacketCode.OBJECT_INTERACT) > 0, 10);
        _game.Step(0.5);
        // The test server opens the chest without a question, so it is gone by now.
        Assert.False(chest.Node.ActiveInTree);

        // Other servers ask the player before they open a chest.
        const byte DONE = 0, ASKS = 0;
        const int QUESTION = 10202;
        var index = _game.LastSent(PacketCode.OBJECT_INTERACT).GetUInt32();
        // The answer repeats the index that the client sent, so that it refers to the same chest.
        // A zero in the ASKS field is what makes the client show the question.
        _game.Receive(PacketCode.OBJECT_INTERACT, packet => packet.AddUInt8(DONE).AddUInt32(index).AddUInt8(ASKS).AddInt32(QUESTION));
        Assert.True(UIPopUpManager.IsActiveInstance());
        _game.Command("die").Step(1);
        Assert.False(UIPopUpManager.IsActiveInstance());
    }
}
