/*
 * Checks how the minimap, the world map and the warp windows follow the game: which markers they
 * show, how cells of the map relate to places on the screen, and which warps the realm grants. A
 * test typically opens a window, waits until its data has come in, and compares it with sent
 * packets, the realm's record of the player or a known place. The pointer tests rest on
 * WorldMapPicture, where PlaceOf turns a cell into a place in the picture and CellAt reverses it.
 * Each test has its own game, which Dispose ends.
 */
using System.Numerics;
using Talveria.Client.Hud;
using Talveria.Client.Map;
using Talveria.Client.Social;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

public sealed class WorldMapTests : IDisposable
{
    // A warp that requires a higher level, and one from the list of the Free Keels
    const ushort FROZEN_CAIRNS = 9, KEELS_RIBWATER = 31;

    readonly TestGame _game = TestGame.InTown();

    public void Dispose() => _game.Dispose();

    /// <summary>
    /// Copies the present markers of one kind into a new list, so a list taken earlier does not
    /// change with the map. The window is found even while it is closed, which the test of repeated
    /// markers relies on.
    /// </summary>
    static List<UIMiniMapObject> Markers(MarkerType type) => [.. UIWindow.Find<UIMap>()!.Markers.Where(marker => marker.Type == type)];

    [Fact]
    public void A_click_on_the_minimap_opens_the_world_map()
    {
        _game.Click("UIMiniMap/_map");
        Assert.True(TestGame.IsOpen<UIMap>());
    }

    [Fact]
    public void The_world_map_shows_the_markers_of_each_map_and_reports_to_the_server_when_it_is_open()
    {
        _game.PressKey(Key.M);
        _game.WaitUntil(() => Markers(MarkerType.Data).Count > 0);
        Assert.Equal(["Ribwater"], Markers(MarkerType.Gate).Select(static gate => gate.Text));
        Assert.Contains(Markers(MarkerType.Data), static mark => mark.ToolTip.ToString() == "Hesk, Keeper of the Warehouse");
        Assert.True(_game.LastSent(PacketCode.MINIMAP).GetBool());

        // Warping closes the map, and the client has to tell the server so: the last packet now
        // holds false.
        _game.Command("peace").Warp(TestGame.HUNTING_GROUND, 112, 124);
        Assert.False(_game.LastSent(PacketCode.MINIMAP).GetBool());
        _game.Open<UIMap>();
        _game.WaitUntil(() => Markers(MarkerType.Spot).Count > 0);
        // Late spots must stay below the other markers.
        CharacterManager.UpdateWorldSpotEvent.Invoke();
        Assert.Equal(2, Markers(MarkerType.Gate).Count);
        var boss = Assert.Single(Markers(MarkerType.Spot), static spot => spot.ToolTip.ToString().EndsWith(" - Boss"));
        // A spot only knows its kind. The name of the boss is in the tooltip of another marker above it.
        Assert.StartsWith("Old Tollen, Warden of the Slip, level ", ToolTipOf(boss).Single());
    }

    [Fact]
    public void A_world_map_that_is_opened_while_loading_shows_the_new_map()
    {
        var picture = _game.Find<WorldMapPicture>("UIMap/_mapImage");
        _game.Open<UIMap>();
        _game.WaitUntil(() => picture.Sprite is not null);
        var town = picture.Sprite;
        // The warp is given as a command instead of through Warp, because the map has to be opened
        // before loading ends. The check below makes sure of that.
        _game.Command("peace").Command("warp 2 112 124");
        _game.PressKey(Key.M);
        Assert.True(WorldManager.IsLoading && TestGame.IsOpen<UIMap>());
        _game.AwaitWorld();
        Assert.NotSame(town, picture.Sprite);
        Assert.Contains(Markers(MarkerType.Spot), static spot => spot.ToolTip.ToString().EndsWith(" - Boss"));
    }

    [Fact]
    public void The_world_map_opens_with_both_the_quest_and_the_character_visible()
    {
        // The second step of the tutorial leads to a gate, which has a marker.
        _game.Command("steps 2");
        var picture = _game.Find<WorldMapPicture>("UIMap/_mapImage");
        foreach (var (x, z) in ((float, float)[])[(125, 145), (90, 190)])
        {
            _game.Warp(TestGame.TOWN, x, z);
            _game.Open<UIMap>();
            _game.WaitUntil(() => Markers(MarkerType.Quest).Count > 0);
            _game.Step(0.1);
            foreach (var cell in (Vector2[])[Markers(MarkerType.Quest).Single().Position, new(x, z)])
            {
                var place = picture.PlaceOf(cell);
                Assert.True(picture.Box.Contains(place.X, place.Y));
            }
            // Some servers do not send the markers at each opening.
            _game.IgnoredCodes.Add(PacketCode.MINIMAP);
        }
        _game.Step(1);
        // Late markers don't change the view any more.
        var zoom = picture.Zoom;
        // The zoom and the cell at one fixed place define the view together. The late quest marker
        // lies at (1, 1), far from both places used above, so fitting the view to it would change
        // them.
        var middle = picture.CellAt(default);
        _game.Receive(PacketCode.QUEST_MINI_MAP, static packet => packet.AddUInt8(1).AddInt32(1).AddString("").AddFloat(1).AddFloat(1));
        Assert.Equal((zoom, middle), (picture.Zoom, picture.CellAt(default)));
    }

    /// <summary>
    /// Moves the pointer onto a marker and returns the texts of the tooltip. The offset of the
    /// marker from the corner of the picture is multiplied by the scale of the screen: at a scale
    /// of 2, an offset of 10 becomes 20. The marker has to lie within the visible part, or the
    /// pointer would land beside the picture. The pointer stays there afterwards.
    /// </summary>
    IEnumerable<string> ToolTipOf(UIMiniMapObject mark)
    {
        var picture = _game.Find<WorldMapPicture>("UIMap/_mapImage");
        var place = picture.PlaceOf(mark.Position) - new Vector2(picture.Box.Left, picture.Box.Top);
        _game.MovePointer(new Vector2(picture.ScreenBox.Left, picture.ScreenBox.Top) + place * Screen.Scale);
        _game.Step(0.5);
        return _game.Locate<UIToolTipManager>().Texts;
    }

    [Fact]
    public void A_click_on_the_map_walks_there_unless_the_server_forbids_it()
    {
        var picture = _game.Open<UIMap>().Find<WorldMapPicture>("_mapImage");
        var me = ViewportManager.Me!;
        var middle = new Vector2(me.Position.X, me.Position.Z);
        _game.WaitUntil(() => picture.Clicked is not null);
        Assert.Equal(new(picture.Box.MidX, picture.Box.MidY), picture.PlaceOf(middle));
        Assert.True(Vector2.Distance(new(10, 200), picture.CellAt(picture.PlaceOf(new(10, 200)))) < 0.01f);

        var clicked = new List<Vector3>();
        using var heard = Channels.TerrainClick.Listen(clicked.Add);
        _game.Hover(picture);
        _game.Click(picture.ScreenMiddle);
        Assert.True(Vector2.Distance(middle, new(clicked.Single().X, clicked[0].Z)) < 1);
        // A second click right after the first is also accepted.
        _game.Click(picture.ScreenMiddle + new Vector2(60, 0));
        Assert.Equal(2, clicked.Count);

        // The character arrives, here in front of a gate.
        var gate = GateManager.Gates[0];
        picture.Clicked!(new(gate.X - 3, gate.Y));
        _game.Step(20);
        Assert.InRange(me.Position.X, gate.X - 5, gate.X);

        _game.Receive(PacketCode.MINI_MAP_NAVIGATE, static packet => packet.AddBool(false));
        _game.Click(picture);
        // The three are the two clicks and the direct call of the handler, which also goes through
        // the channel. The click after the packet has added none.
        Assert.Equal(3, clicked.Count);
    }

    [Fact]
    public void A_walk_to_the_marker_of_an_npc_ends_before_the_npc()
    {
        var picture = _game.Open<UIMap>().Find<WorldMapPicture>("_mapImage");
        _game.WaitUntil(() => picture.Clicked is not null && Markers(MarkerType.Data).Count > 0);
        var guard = _game.Player.Person!.Map.Find("HarbourGuard")!.Value.Place;
        picture.Clicked!(guard);
        _game.Step(8);
        // The distance is measured in the realm. At least 1 means that the player did not walk
        // onto the guard, and at most 3 that the walk did not end early.
        Assert.InRange(Vector2.Distance(guard, _game.Player.Person.Place), 1, 3);
    }

    [Fact]
    public void A_marker_has_a_tooltip_and_stays_under_the_pointer_when_the_wheel_zooms()
    {
        var picture = _game.Open<UIMap>().Find<WorldMapPicture>("_mapImage");
        var smith = Markers(MarkerType.Data).Single(static mark => mark.ToolTip.ToString() == "Brannoc the Smith");
        var zoom = picture.Zoom;
        var place = picture.PlaceOf(smith.Position);
        // Apart from its check, this call leaves the pointer on the marker, and the wheel zooms
        // around the pointer. The place was stored before the zoom, and afterwards it may differ
        // by less than 2.
        Assert.Contains("Brannoc the Smith", ToolTipOf(smith));

        Game.Input.Scroll(2);
        _game.Step(0.1);
        Assert.True(picture.Zoom > zoom && Vector2.Distance(place, picture.PlaceOf(smith.Position)) < 2);
    }

    [Theory]
    [InlineData(112, 124)]
    [InlineData(40, 200)]
    public void A_drag_moves_the_map_with_the_pointer_and_does_not_start_a_walk(float x, float z)
    {
        _game.Command("peace").Warp(TestGame.HUNTING_GROUND, x, z);
        var picture = _game.Open<UIMap>().Find<WorldMapPicture>("_mapImage");
        var cell = new Vector2(x, z);
        var clicks = 0;
        var before = picture.PlaceOf(cell);
        // Points from the centre of the map to the character, in units of the picture, and is
        // scaled to a length of 40 so that both starting places drag equally far.
        var towardsEdge = Vector2.Normalize(picture.PlaceOf(cell) - picture.PlaceOf(new(128, 128))) * 40;
        using var heard = Channels.TerrainClick.Listen(_ => clicks++);
        Assert.True(picture.Box.Contains(before.X, before.Y));

        // Towards its edge, the map may stop before the pointer does.
        _game.Drag(picture.ScreenMiddle, picture.ScreenMiddle - towardsEdge * Screen.Scale);
        // The limit is the drag of 40 plus 1 as a tolerance. A shorter way is accepted, and a drag
        // must not count as a click.
        Assert.True(Vector2.Distance(before, picture.PlaceOf(cell)) <= 41 && clicks == 0);

        // Back towards its centre, it follows the pointer all the way.
        Game.Input.Set(MouseButton.Left, true);
        // The press must be processed before the place is read and the pointer moves, or the
        // movement would not belong to a drag.
        _game.Step();
        before = picture.PlaceOf(cell);
        _game.MovePointer(Game.Input.Pointer + towardsEdge * Screen.Scale);
        _game.Step(0.1);
        Assert.True(Vector2.Distance(before + towardsEdge, picture.PlaceOf(cell)) < 1);
    }

    [Fact]
    public void The_wheel_zooms_the_minimap_within_limits_and_does_not_zoom_the_camera()
    {
        var minimap = _game.Find<MiniMapPicture>("UIMiniMap/_map");
        var rig = Game.Root.All<CameraZoom>().Single();
        var usual = minimap.Zoom;
        var field = rig.AppliedZoom;
        _game.Hover(minimap);
        // Thirty steps go beyond either limit, so the results are exactly the limits: twice the
        // usual zoom and a quarter of it.
        Assert.Equal(2 * usual, Turn(30));
        Assert.Equal(usual / 4, Turn(-30));
        Assert.Equal(field, rig.AppliedZoom);

        float Turn(int steps)
        {
            Game.Input.Scroll(steps);
            _game.Step(0.3);
            return minimap.Zoom;
        }
    }

    [Fact]
    public void Removed_gates_disappear_from_the_minimap_even_if_the_player_stands_still()
    {
        var minimap = _game.Find<MiniMapPicture>("UIMiniMap/_map");
        // The gates are compared as pixels. Drawing only the layer of the minimap keeps changes
        // elsewhere in the HUD out of the picture.
        using var device = new BitmapDevice(1920, 1080);
        Screen.Device = device;
        Screen.OnlyLayer = minimap;
        try
        {
            minimap.UpdateScale(1);
            var withGates = DrawMinimap();
            MiniMapManager.RemoveGates();
            Assert.NotEqual(withGates, DrawMinimap());
        }
        finally
        {
            // Device and layer are static and would reach into later tests, so they are reset even
            // if a check fails, and before the device is disposed at the end of the method.
            Screen.Device = null;
            Screen.OnlyLayer = null;
        }

        // Lets the minimap update itself first, then returns the encoded image. xUnit compares the
        // arrays by content, so an unchanged picture would fail the check.
        byte[] DrawMinimap()
        {
            _game.Step(0.5);
            using var picture = device.Take(Color.Black);
            using var file = picture.Encode();
            return file.ToArray();
        }
    }

    [Fact]
    public void The_markers_of_the_party_follow_its_members_and_are_removed_with_them()
    {
        _game.Command("level 60").Command("party 2").Command("peace").Warp(TestGame.HUNTING_GROUND, 112, 124);
        var picture = _game.Step(4).Open<UIMap>().Find<WorldMapPicture>("_mapImage");
        _game.WaitUntil(() => picture.Clicked is not null);
        picture.Clicked!(new(128, 124));
        _game.Step(10);
        // The walk covers 16 units, from 112 to 128. Markers left at the place of arrival would be
        // 16 away and fail the limit of 8.
        Assert.Equal(2, Markers(MarkerType.Party).Count(static mark => Vector2.Distance(mark.Position, new(128, 124)) < 8));

        var gone = Markers(MarkerType.Party)[0];
        var stays = Markers(MarkerType.Party)[1];
        _game.Receive(PacketCode.PARTY_MEMBER_REMOVE, packet => packet.AddUInt8(PartyManager.FindMember(gone.Index)!.Id));
        Assert.Equal([stays], Markers(MarkerType.Party));
        _game.Command("party 1").Step(0.3);
        Assert.Equal(2, Markers(MarkerType.Party).Count);
    }

    [Fact]
    public void Every_warp_arrives_at_a_walkable_place_of_its_own()
    {
        // The general warps have the ids from 1 to this one.
        const ushort LAST = 11;

        _game.Command("hero").Command("peace");
        var places = new HashSet<Vector2>();
        for (ushort id = 1; id <= LAST; id++)
        {
            OutPacket.Create(PacketCode.WARP).AddUInt16(id).Send();
            // The step lets the warp begin. Without it, the wait could end at once, at the place
            // before the warp.
            _game.Step(0.1);
            _game.WaitUntil(() => _game.Player.Person is not null && !WorldManager.IsLoading);
            var person = _game.Player.Person!;
            // Add returns false for a place that is already in the set, so one condition covers
            // both walkable and distinct places.
            Assert.True(person.Map.IsOpen(person.Place) && places.Add(person.Place), $"Warp {id}");
        }
    }

    [Fact]
    public void Markers_that_are_sent_again_replace_the_earlier_ones()
    {
        // Both rounds use the same ids and names and differ only in x. If the second added markers
        // instead of replacing them, Single would throw; the place (2, 9) shows that the later one
        // won.
        for (var x = 1; x <= 2; x++)
        {
            _game.Receive(PacketCode.MINIMAP_PARTY, packet => packet.AddUInt32(7).AddString("Ysmera").AddFloat(x).AddFloat(9));
            _game.Receive(PacketCode.QUEST_MINI_MAP, packet => packet.AddUInt8(1).AddUInt32(4).AddString("Lamps").AddFloat(x).AddFloat(9));
            _game.Receive(PacketCode.MINIMAP, packet => packet.AddFloat(x).AddFloat(9).AddUInt8(200).AddString("Well"));
            MiniMapManager.AddMiningArea(new(3, 200, x, 9));
        }
        Assert.All([MarkerType.Party, MarkerType.Quest, MarkerType.Data, MarkerType.Mining],
            static type => Assert.Equal(new(2, 9), Markers(type).Single().Position));
        MiniMapManager.RemoveMiningArea(3);
        Assert.Empty(Markers(MarkerType.Mining));
    }

    [Fact]
    public void The_minimap_marks_players_and_living_monsters_but_the_world_map_no_other_players()
    {
        _game.Command("peace").Warp(TestGame.HUNTING_GROUND, 68, 130);
        _game.Step(1);
        var minimap = _game.Find<MiniMapPicture>("UIMiniMap/_map");
        var world = _game.Open<UIMap>().Find<WorldMapPicture>("_mapImage");
        // As units, creatures are on both maps and npcs on neither. Another player is only on the
        // minimap, and the player's own character only on the world map.
        Assert.All(ViewportManager.UnitList.Where(static unit => unit.IsLive), unit =>
        {
            Assert.Equal(!unit.IsMe && unit.Type != WorldObjectType.NPC, minimap.FindUnit(unit.ID) is not null);
            Assert.Equal(unit.IsMe || unit.Type == WorldObjectType.Creature, world.FindUnit(unit.ID) is not null);
        });

        var monster = ViewportManager.UnitList.First(static unit => unit is { Type: WorldObjectType.Creature, IsLive: true });
        _game.Receive(PacketCode.DIE, packet => packet.AddUInt32(monster.ID).AddUInt32(0));
        // Both lookups must give null: if the minimap still had the monster, ?? would return it,
        // and otherwise it passes on the result of the world map.
        Assert.Null(minimap.FindUnit(monster.ID) ?? world.FindUnit(monster.ID));
    }

    [Fact]
    public void A_warp_requires_level_and_coins_and_takes_its_price()
    {
        // Paying with all coins empties the purse, so level and price can be tested one after the
        // other: level 4 alone is not enough.
        _game.Player.Purse.TryPay(_game.Player.Purse.Coins);
        var warp = _game.Open<UIWarp>().Click("_teleportContent/1").Click("_teleportContent/4");
        Assert.Equal(("Crab Shallows", false), (warp.Text("_name"), CanTravel()));
        _game.Command("level 4");
        Assert.False(CanTravel());
        _game.Player.Purse.Give(350);
        _game.Step(0.1);
        warp.Click("_teleportContent/3").Click("_teleportContent/4");
        // The spots of a map are requested only if the previously selected destination was on another map.
        Assert.Equal(3, _game.CountSent(PacketCode.WORLD_SPOT));

        warp.Click("_button");
        _game.WaitUntil(static () => WorldManager.World == 1 && !WorldManager.IsLoading);
        // The price is 300, as 350 coins were given and 50 are left.
        Assert.Equal((50, false), (_game.Player.Purse.Coins, warp.IsShown));

        // The warp window requests the spots of other maps too, and the world map shows none of those.
        _game.AwaitWorld();
        _game.Open<UIMap>();
        _game.WaitUntil(() => Markers(MarkerType.Spot).Count > 0);
        _game.Warp(TestGame.TOWN, 128, 130);
        _game.Open<UIWarp>().Click("_teleportContent/1");
        _game.Step(0.1);
        _game.Open<UIMap>();
        // This gives the spots of the other map time to arrive, since an early look could find
        // none in any case.
        _game.Step(1);
        Assert.Empty(Markers(MarkerType.Spot));

        bool CanTravel() => warp.Find<Button>("_button").Interactable;
    }

    [Fact]
    public void The_warp_window_opens_at_the_destination_of_the_current_quest()
    {
        var warp = _game.Open<UIWarp>();
        Assert.Equal("Ribwater", warp.Text("_name"));
        var list = warp.Node.GetBelow<ScrollView>()!;
        // Scrolling away from the selected entry makes sure that reopening, and not the old
        // position, brings it into view.
        list.ScrollToEnd();
        _game.PressKey(Key.Escape);
        _game.Open<UIWarp>();
        Assert.True(list.ScreenBox.Contains(warp.Find<Element>("_teleportContent/3").ScreenBox));
        _game.PressKey(Key.Escape);
        // Once the first quest is done, the next one leads to the shallows.
        foreach (var deed in (string[])["kill 0 12", "loot 1 1", "loot 2 1", "loot 3 1", "loot 4 1", "loot 5 1", "talk 306 1"]) _game.Command($"deed {deed}");
        _game.Command("level 4");
        OutPacket.Create(PacketCode.QUEST_CLAIM).AddUInt32(1).Send();
        _game.Step(1);
        Assert.Equal("Crab Shallows", _game.Open<UIWarp>().Text("_name"));
    }

    /// <summary>
    /// The ids are sent without any window, so the realm itself has to refuse them: the first for
    /// the level, the others because the player has not joined the faction. The faction's warp is
    /// tried with both codes.
    /// </summary>
    [Theory]
    [InlineData(PacketCode.WARP, FROZEN_CAIRNS)]
    [InlineData(PacketCode.WARP, KEELS_RIBWATER)]
    [InlineData(PacketCode.FACTION_WARP, KEELS_RIBWATER)]
    public void The_realm_refuses_warps_that_it_did_not_offer(ushort code, ushort id)
    {
        OutPacket.Create(code).AddUInt16(id).Send();
        _game.Step(1);
        Assert.Equal(0, _game.Player.Character.World);
    }

    [Fact]
    public void The_destinations_of_a_faction_are_shown_only_in_its_own_window()
    {
        var warp = _game.Open<UIWarp>();
        var faction = _game.Command("faction 1").Locate<UIFaction>();
        Assert.Contains("Free Keels", faction.Texts);
        // The tutorial leads to the hunting ground.
        Assert.Equal(("Ribwater", "Ribwater"), (warp.Text("_name"), faction.Text("_name")));

        faction.Click("_button");
        // The general warps end at 11, so 31 shows that the window used the faction's own warp to
        // Ribwater.
        Assert.Equal(KEELS_RIBWATER, _game.LastSent(PacketCode.FACTION_WARP).GetUInt16());
        _game.WaitUntil(static () => WorldManager.World == 1);
    }

    [Fact]
    public void A_warp_of_a_faction_asks_before_it_ends_a_match()
    {
        _game.Command("peace").Command("event deck");
        _game.AwaitMap(EventMaps.DEVILS_DECK);
        _game.AwaitWorld();
        _game.Command("faction 1").Locate<UIFaction>().Click("_button");
        // Four seconds pass without an answer. The player must still be in the match, which shows
        // that the warp waits for consent.
        _game.Step(4);
        Assert.Equal(EventMaps.DEVILS_DECK, WorldManager.World);
        _game.Accept();
        _game.AwaitMap(TestGame.HUNTING_GROUND);
    }

    /// <summary>
    /// Levels 9 and 10 lie on either side of the limit. The window has to exist in both cases, as
    /// only IsOpen may differ.
    /// </summary>
    [Theory, InlineData(9, false), InlineData(10, true)]
    public void The_guard_offers_the_warps_of_the_Watch_from_level_10(int level, bool isShown)
    {
        const ushort GUARD = 306;

        _game.Command($"level {level}").TalkTo(GUARD);
        _game.Step(0.5);
        Assert.Equal(isShown, UIWindow.GetWindow<UIFaction>()!.IsOpen);
    }
}
