using System.Numerics;
using Talveria.Client.Hud;
using Talveria.Client.Map;
using Talveria.Client.Social;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Tests.Client;

public sealed class WorldMapTests : IDisposable
{
    // A journey for those of a higher level, and one from the list of the Free Keels
    const ushort TO_CAIRNS = 9, WITH_KEELS = 31;

    readonly TestGame _game = TestGame.InTown();

    public void Dispose() => _game.Dispose();

    static List<UIMiniMapObject> Marks(MarkerType type) => [.. UIWindow.Find<UIMap>()!.Markers.Where(marker => marker.Type == type)];

    [Fact]
    public void A_click_on_the_corner_map_opens_the_large_one()
    {
        _game.Click("UIMiniMap/_map");
        Assert.True(TestGame.IsOpen<UIMap>());
    }

    [Fact]
    public void The_map_shows_what_is_on_each_map_and_tells_the_server_when_it_is_open()
    {
        _game.Strike(Key.M);
        _game.Until(() => Marks(MarkerType.Data).Count > 0);
        Assert.Equal(["Ribwater"], Marks(MarkerType.Gate).Select(static gate => gate.Text));
        Assert.Contains(Marks(MarkerType.Data), static mark => mark.ToolTip.ToString() == "Hesk, Keeper of the Warehouse");
        Assert.True(_game.LastSent(PacketCode.MINIMAP).GetBool());

        _game.Command("peace").Warp(TestGame.HUNTING_GROUND, 112, 124);
        Assert.False(_game.LastSent(PacketCode.MINIMAP).GetBool());
        _game.Open<UIMap>();
        _game.Until(() => Marks(MarkerType.Spot).Count > 0);
        // The spots may come after all other marks.
        CharacterManager.UpdateWorldSpotEvent.Invoke();
        Assert.Equal(2, Marks(MarkerType.Gate).Count);
        var boss = Assert.Single(Marks(MarkerType.Spot), static spot => spot.ToolTip.ToString().EndsWith(" - Boss"));
        // A spot knows only its kind; who lives there stands on a sign over it.
        Assert.StartsWith("Old Tollen, Warden of the Slip, level ", Explain(boss).Single());
    }

    [Fact]
    public void A_map_that_is_opened_during_the_journey_shows_where_it_leads()
    {
        var picture = _game.Find<WorldMapPicture>("UIMap/_mapImage");
        _game.Open<UIMap>();
        _game.Until(() => picture.Sprite is not null);
        var town = picture.Sprite;
        _game.Command("peace").Command("warp 2 112 124");
        _game.Strike(Key.M);
        Assert.True(WorldManager.IsLoading && TestGame.IsOpen<UIMap>());
        _game.AwaitWorld();
        Assert.NotSame(town, picture.Sprite);
        Assert.Contains(Marks(MarkerType.Spot), static spot => spot.ToolTip.ToString().EndsWith(" - Boss"));
    }

    [Fact]
    public void The_map_opens_with_the_quest_in_sight_wherever_the_character_stands()
    {
        // The second of a newcomer's steps leads to a gate, which the map marks.
        _game.Command("steps 2");
        var picture = _game.Find<WorldMapPicture>("UIMap/_mapImage");
        foreach (var (x, z) in ((float, float)[])[(125, 145), (90, 190)])
        {
            _game.Warp(TestGame.TOWN, x, z);
            _game.Open<UIMap>();
            _game.Until(() => Marks(MarkerType.Quest).Count > 0);
            _game.Step(0.1);
            foreach (var cell in (Vector2[])[Marks(MarkerType.Quest).Single().Position, new(x, z)])
            {
                var place = picture.PlaceOf(cell);
                Assert.True(picture.Box.Contains(place.X, place.Y));
            }
            // Some servers send the marks only when they change.
            _game.Unanswered.Add(PacketCode.MINIMAP);
        }
        _game.Step(1);
        // Marks that come late leave the map to the player.
        var zoom = picture.Zoom;
        var middle = picture.CellAt(default);
        _game.Receive(PacketCode.QUEST_MINI_MAP, static packet => packet.AddUInt8(1).AddInt32(1).AddString("").AddFloat(1).AddFloat(1));
        Assert.Equal((zoom, middle), (picture.Zoom, picture.CellAt(default)));
    }

    IEnumerable<string> Explain(UIMiniMapObject mark)
    {
        var picture = _game.Find<WorldMapPicture>("UIMap/_mapImage");
        var place = picture.PlaceOf(mark.Position) - new Vector2(picture.Box.Left, picture.Box.Top);
        _game.Point(new Vector2(picture.ScreenBox.Left, picture.ScreenBox.Top) + place * Screen.Scale);
        _game.Step(0.5);
        return _game.Look<UIToolTipManager>().Texts;
    }

    [Fact]
    public void A_click_on_the_map_walks_there_unless_the_server_forbids_it()
    {
        var picture = _game.Open<UIMap>().Find<WorldMapPicture>("_mapImage");
        var me = ViewportManager.Me!;
        var middle = new Vector2(me.Position.X, me.Position.Z);
        _game.Until(() => picture.Clicked is not null);
        Assert.Equal(new(picture.Box.MidX, picture.Box.MidY), picture.PlaceOf(middle));
        Assert.True(Vector2.Distance(new(10, 200), picture.CellAt(picture.PlaceOf(new(10, 200)))) < 0.01f);

        var clicked = new List<Vector3>();
        using var heard = Channels.TerrainClick.Listen(clicked.Add);
        _game.Hover(picture);
        _game.Click(picture.ScreenMiddle);
        Assert.True(Vector2.Distance(middle, new(clicked.Single().X, clicked[0].Z)) < 1);
        // A player who thinks better of it and clicks again at once is heard, too.
        _game.Click(picture.ScreenMiddle + new Vector2(60, 0));
        Assert.Equal(2, clicked.Count);

        // The character does arrive, here at a place before a gate.
        var gate = GateManager.Gates[0];
        picture.Clicked!(new(gate.X - 3, gate.Y));
        _game.Step(20);
        Assert.InRange(me.Position.X, gate.X - 5, gate.X);

        _game.Receive(PacketCode.MINI_MAP_NAVIGATE, static packet => packet.AddBool(false));
        _game.Click(picture);
        Assert.Equal(3, clicked.Count);
    }

    [Fact]
    public void A_walk_to_the_mark_of_somebody_ends_before_them()
    {
        var picture = _game.Open<UIMap>().Find<WorldMapPicture>("_mapImage");
        _game.Until(() => picture.Clicked is not null && Marks(MarkerType.Data).Count > 0);
        var guard = _game.Player.Person!.Map.Find("HarbourGuard")!.Value.Place;
        picture.Clicked!(guard);
        _game.Step(8);
        Assert.InRange(Vector2.Distance(guard, _game.Player.Person.Place), 1, 3);
    }

    [Fact]
    public void A_mark_explains_itself_and_the_wheel_keeps_it_under_the_pointer()
    {
        var picture = _game.Open<UIMap>().Find<WorldMapPicture>("_mapImage");
        var smith = Marks(MarkerType.Data).Single(static mark => mark.ToolTip.ToString() == "Brannoc the Smith");
        var zoom = picture.Zoom;
        var place = picture.PlaceOf(smith.Position);
        Assert.Contains("Brannoc the Smith", Explain(smith));

        Game.Input.Scroll(2);
        _game.Step(0.1);
        Assert.True(picture.Zoom > zoom && Vector2.Distance(place, picture.PlaceOf(smith.Position)) < 2);
    }

    [Theory]
    [InlineData(112, 124)]
    [InlineData(40, 200)]
    public void A_drag_moves_the_map_as_far_as_the_hand_and_walks_nowhere(float x, float z)
    {
        _game.Command("peace").Warp(TestGame.HUNTING_GROUND, x, z);
        var picture = _game.Open<UIMap>().Find<WorldMapPicture>("_mapImage");
        var cell = new Vector2(x, z);
        var clicks = 0;
        var before = picture.PlaceOf(cell);
        var way = Vector2.Normalize(picture.PlaceOf(cell) - picture.PlaceOf(new(128, 128))) * 40;
        using var heard = Channels.TerrainClick.Listen(_ => clicks++);
        Assert.True(picture.Box.Contains(before.X, before.Y));

        // Towards its edge the map may stop before the hand does.
        _game.Drag(picture.ScreenMiddle, picture.ScreenMiddle - way * Screen.Scale);
        Assert.True(Vector2.Distance(before, picture.PlaceOf(cell)) <= 41 && clicks == 0);

        // Back towards its middle it follows all the way.
        Game.Input.Set(MouseButton.Left, true);
        _game.Step();
        before = picture.PlaceOf(cell);
        _game.Point(Game.Input.Pointer + way * Screen.Scale);
        _game.Step(0.1);
        Assert.True(Vector2.Distance(before + way, picture.PlaceOf(cell)) < 1);
    }

    [Fact]
    public void The_wheel_zooms_the_corner_map_within_bounds_and_leaves_the_camera()
    {
        var corner = _game.Find<MiniMapPicture>("UIMiniMap/_map");
        var rig = Game.Root.All<CameraZoom>().Single();
        var usual = corner.Zoom;
        var field = rig.AppliedZoom;
        _game.Hover(corner);
        Assert.Equal(2 * usual, Turn(30));
        Assert.Equal(usual / 4, Turn(-30));
        Assert.Equal(field, rig.AppliedZoom);

        float Turn(int steps)
        {
            Game.Input.Scroll(steps);
            _game.Step(0.3);
            return corner.Zoom;
        }
    }

    [Fact]
    public void Gates_that_are_gone_leave_the_corner_map_while_the_player_stands()
    {
        var corner = _game.Find<MiniMapPicture>("UIMiniMap/_map");
        using var device = new BitmapDevice(1920, 1080);
        Screen.Device = device;
        Screen.Alone = corner;
        try
        {
            corner.UpdateScale(1);
            var withGates = Ground();
            MiniMapManager.RemoveGates();
            Assert.NotEqual(withGates, Ground());
        }
        finally
        {
            Screen.Device = null;
            Screen.Alone = null;
        }

        byte[] Ground()
        {
            _game.Step(0.5);
            using var picture = device.Take(Color.Black);
            using var file = picture.Encode();
            return file.ToArray();
        }
    }

    [Fact]
    public void The_marks_of_the_party_follow_its_members_and_go_with_them()
    {
        _game.Command("level 60").Command("party 2").Command("peace").Warp(TestGame.HUNTING_GROUND, 112, 124);
        var picture = _game.Step(4).Open<UIMap>().Find<WorldMapPicture>("_mapImage");
        _game.Until(() => picture.Clicked is not null);
        picture.Clicked!(new(128, 124));
        _game.Step(10);
        Assert.Equal(2, Marks(MarkerType.Party).Count(static mark => Vector2.Distance(mark.Position, new(128, 124)) < 8));

        var gone = Marks(MarkerType.Party)[0];
        var stays = Marks(MarkerType.Party)[1];
        _game.Receive(PacketCode.PARTY_MEMBER_REMOVE, packet => packet.AddUInt8(PartyManager.FindMember(gone.Index)!.Id));
        Assert.Equal([stays], Marks(MarkerType.Party));
        _game.Command("party 1").Step(0.3);
        Assert.Equal(2, Marks(MarkerType.Party).Count);
    }

    [Fact]
    public void Every_journey_ends_on_open_ground_beside_its_mark()
    {
        // The journeys on everybody's list are numbered from 1.
        const ushort LAST = 11;

        _game.Command("hero").Command("peace");
        var places = new HashSet<Vector2>();
        for (ushort id = 1; id <= LAST; id++)
        {
            OutPacket.Create(PacketCode.WARP).AddUInt16(id).Send();
            _game.Step(0.1);
            _game.Until(() => _game.Player.Person is not null && !WorldManager.IsLoading);
            var person = _game.Player.Person!;
            Assert.True(person.Map.IsOpen(person.Place) && places.Add(person.Place), $"Journey {id}");
        }
    }

    [Fact]
    public void Marks_that_come_again_replace_the_earlier_ones()
    {
        for (var x = 1; x <= 2; x++)
        {
            _game.Receive(PacketCode.MINIMAP_PARTY, packet => packet.AddUInt32(7).AddString("Ysmera").AddFloat(x).AddFloat(9));
            _game.Receive(PacketCode.QUEST_MINI_MAP, packet => packet.AddUInt8(1).AddUInt32(4).AddString("Lamps").AddFloat(x).AddFloat(9));
            _game.Receive(PacketCode.MINIMAP, packet => packet.AddFloat(x).AddFloat(9).AddUInt8(200).AddString("Well"));
            MiniMapManager.AddMiningArea(new(3, 200, x, 9));
        }
        Assert.All([MarkerType.Party, MarkerType.Quest, MarkerType.Data, MarkerType.Mining],
            static type => Assert.Equal(new(2, 9), Marks(type).Single().Position));
        MiniMapManager.RemoveMiningArea(3);
        Assert.Empty(Marks(MarkerType.Mining));
    }

    [Fact]
    public void The_corner_map_marks_players_and_living_monsters_and_the_world_map_no_other_players()
    {
        _game.Command("peace").Warp(TestGame.HUNTING_GROUND, 68, 130);
        _game.Step(1);
        var corner = _game.Find<MiniMapPicture>("UIMiniMap/_map");
        var world = _game.Open<UIMap>().Find<WorldMapPicture>("_mapImage");
        Assert.All(ViewportManager.UnitList.Where(static unit => unit.IsLive), unit =>
        {
            Assert.Equal(!unit.IsMe && unit.Type != WorldObjectType.NPC, corner.FindUnit(unit.ID) is not null);
            Assert.Equal(unit.IsMe || unit.Type == WorldObjectType.Creature, world.FindUnit(unit.ID) is not null);
        });

        var monster = ViewportManager.UnitList.First(static unit => unit is { Type: WorldObjectType.Creature, IsLive: true });
        _game.Receive(PacketCode.DIE, packet => packet.AddUInt32(monster.ID).AddUInt32(0));
        Assert.Null(corner.FindUnit(monster.ID) ?? world.FindUnit(monster.ID));
    }

    [Fact]
    public void A_warp_asks_for_level_and_coins_and_takes_its_price()
    {
        _game.Player.Purse.TryPay(_game.Player.Purse.Coins);
        var warp = _game.Open<UIWarp>().Click("_teleportContent/1").Click("_teleportContent/4");
        Assert.Equal(("Crab Shallows", false), (warp.Text("_name"), CanTravel()));
        _game.Command("level 4");
        Assert.False(CanTravel());
        _game.Player.Purse.Give(350);
        _game.Step(0.1);
        warp.Click("_teleportContent/3").Click("_teleportContent/4");
        // The spots of a map are asked for only when the place before lay on another map.
        Assert.Equal(3, _game.CountSent(PacketCode.WORLD_SPOT));

        warp.Click("_button");
        _game.Until(static () => WorldManager.World == 1 && !WorldManager.IsLoading);
        Assert.Equal((50, false), (_game.Player.Purse.Coins, warp.IsShown));

        // The window asks for the spots of other maps too, and the large map shows none of those.
        _game.AwaitWorld();
        _game.Open<UIMap>();
        _game.Until(() => Marks(MarkerType.Spot).Count > 0);
        _game.Warp(TestGame.TOWN, 128, 130);
        _game.Open<UIWarp>().Click("_teleportContent/1");
        _game.Step(0.1);
        _game.Open<UIMap>();
        _game.Step(1);
        Assert.Empty(Marks(MarkerType.Spot));

        bool CanTravel() => warp.Find<Button>("_button").Interactable;
    }

    [Fact]
    public void The_warps_open_at_the_place_to_which_a_quest_leads_by_now()
    {
        var warp = _game.Open<UIWarp>();
        Assert.Equal("Ribwater", warp.Text("_name"));
        var list = warp.Node.GetBelow<ScrollView>()!;
        list.ToEnd();
        _game.Strike(Key.Escape);
        _game.Open<UIWarp>();
        Assert.True(list.ScreenBox.Contains(warp.Find<Element>("_teleportContent/3").ScreenBox));
        _game.Strike(Key.Escape);
        // Once the first quest is done, the next one leads to the shallows.
        foreach (var deed in (string[])["kill 0 12", "loot 1 1", "loot 2 1", "loot 3 1", "loot 4 1", "loot 5 1", "talk 306 1"]) _game.Command($"deed {deed}");
        _game.Command("level 4");
        OutPacket.Create(PacketCode.QUEST_CLAIM).AddUInt32(1).Send();
        _game.Step(1);
        Assert.Equal("Crab Shallows", _game.Open<UIWarp>().Text("_name"));
    }

    [Theory]
    [InlineData(PacketCode.WARP, TO_CAIRNS)]
    [InlineData(PacketCode.WARP, WITH_KEELS)]
    [InlineData(PacketCode.FACTION_WARP, WITH_KEELS)]
    public void The_realm_refuses_journeys_that_were_not_offered(ushort code, ushort id)
    {
        OutPacket.Create(code).AddUInt16(id).Send();
        _game.Step(1);
        Assert.Equal(0, _game.Player.Character.World);
    }

    [Fact]
    public void The_places_of_a_faction_stay_in_its_own_window()
    {
        var warp = _game.Open<UIWarp>();
        var faction = _game.Command("faction 1").Look<UIFaction>();
        Assert.Contains("Free Keels", faction.Texts);
        // The first steps lead to the hunting ground.
        Assert.Equal(("Ribwater", "Ribwater"), (warp.Text("_name"), faction.Text("_name")));

        faction.Click("_button");
        Assert.Equal(WITH_KEELS, _game.LastSent(PacketCode.FACTION_WARP).GetUInt16());
        _game.Until(static () => WorldManager.World == 1);
    }

    [Theory, InlineData(9, false), InlineData(10, true)]
    public void The_guard_shows_the_roads_of_the_Watch_to_those_who_are_no_newcomers(int level, bool isShown)
    {
        const ushort GUARD = 306;

        _game.Command($"level {level}").TalkTo(GUARD);
        _game.Step(0.5);
        Assert.Equal(isShown, UIWindow.GetWindow<UIFaction>()!.IsOpen);
    }
}
