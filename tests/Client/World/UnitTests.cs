/*
 * Checks how units in the client's world come into being, change, walk and disappear. Packets
 * create or update a unit by its index, ViewportManager finds it again, and the tests read its
 * state directly. The player's own character moves by clicks or the stick and reports its steps,
 * whereas other units only follow what the server sends. The last part deals with models that
 * arrive after their unit is gone. Walking depends on the cell attributes of WorldManager, which
 * tests change to build walls.
 */
using System.Numerics;
using Talveria.Client.Items;
using Talveria.Client.Map;
using Talveria.Client.World;
using static Talveria.Tests.TestMap;

namespace Talveria.Tests.Client;

/// <summary>
/// Packets are written as hexadecimal bytes with little-endian numbers, so 07000000 is index 7 and
/// the float 0000A040 is 5. A cell's middle lies half a unit further on both axes: cell 1, 2 has
/// its middle at 1.5, 2.5, where the character starts.
/// </summary>
public sealed class UnitTests : InWorld
{
    // Viewport packets

    [Fact]
    public void A_second_packet_updates_the_same_player()
    {
        GameInWorld.Receive(PacketCode.VIEWPORT_PLAYER,
            "07000000 0000A040 0000C040 0000B442 50 2C01 00 04 01 00 01 02 05 426F7200 00004040 01 2366663030303000 00");
        // The values below come straight from the bytes: 0000B442 is the direction 90, 50 is 80
        // HP, 2C01 is level 300, 426F7200 is the text Bor with its closing zero, and 00004040 is
        // the speed 3.
        var player = ViewportManager.FindPlayer(7)!;
        Assert.Equal(new Vector3(5, 0, 6), player.Position);
        Assert.Equal(80, player.HP);
        Assert.Equal(300, player.Level);
        Assert.Equal(90, player.Direction, 3);
        Assert.Equal(new CharacterClassData(4, 1, 0, 1, 2), player.ClassData);
        Assert.Equal("Bor", player.NamePlate!.Name);
        Assert.Equal(3f, player.MovementSpeed);
        Assert.Equal(PKLevelType.KILLER, player.PKLevel);
        // The dark red of killers replaces the packet's red.
        Assert.Equal(new Color(0xCC, 0, 0), player.NamePlate.NameColor.Top);

        // With this status the unit is no killer any more, and the plate shows the full red that
        // the first packet also named.
        GameInWorld.Receive(PacketCode.PK_STATUS, "07000000 03");
        Assert.Equal(new Color(0xFF, 0, 0), player.NamePlate.NameColor.Bottom);

        // This packet ends after the position, at 1, 1. The unit must be the same object as
        // before, because targets and other references to it would otherwise point to a unit that
        // is gone.
        GameInWorld.Receive(PacketCode.VIEWPORT_PLAYER, "07000000 0000803F 0000803F");
        Assert.Same(player, ViewportManager.FindUnit(7));
        Assert.Equal(new Vector3(1, 0, 1), player.Position);
    }

    [Fact]
    public void The_guild_name_has_the_colour_of_the_PvP_mark_during_a_fight()
    {
        // The usual colour is kept so that the end of the fight can be checked against it. The
        // second packet brings no colour, so the client has to restore it by itself.
        var usual = Me.NamePlate!.GuildColor;
        GameInWorld.Receive(PacketCode.PVP, static packet => packet.AddUInt32(Me.ID).AddBool(true).AddBool(true).AddString("00FF00"));
        Assert.Equal(new Color(0, 0xFF, 0), Me.NamePlate.GuildColor);
        GameInWorld.Receive(PacketCode.PVP, static packet => packet.AddUInt32(Me.ID).AddBool(false).AddBool(false));
        Assert.Equal(usual, Me.NamePlate.GuildColor);
    }

    [Fact]
    public void A_player_who_respawns_is_still_in_the_team()
    {
        // The order matters: the team is announced first, the death removes the name plate, and
        // SetName builds a new one. The team must therefore be stored outside the plate, or the
        // new plate would lack it.
        GameInWorld.Receive(PacketCode.TOURNAMENT_TEAM_VIEWPORT, static packet =>
            packet.AddUInt32(Me.ID).AddString("Reds").AddString("#FF0000").AddArray(new byte[GuildEmblemColor.PIXEL_COUNT]));
        GameInWorld.Receive(PacketCode.DIE, static packet => packet.AddUInt32(Me.ID).AddUInt32(0));
        Assert.Null(Me.NamePlate);
        Me.SetName("Corva");
        Assert.Equal(("<Reds>", new Color(255, 0, 0)), (Me.NamePlate!.Guild, Me.NamePlate.GuildColor));
    }

    [Fact]
    public void The_flags_of_a_creature_are_read()
    {
        // BLOCK_COORDINATE (3), SUMMONED (4), ELITE (5), COLLIDER (6) and GROUP_TYPE (8).
        GameInWorld.Receive(PacketCode.VIEWPORT_CREATURE, "09000000 00002041 00002041 00000000 64 05000000 0300 01 00000040 02"
            + "01 00 78010000 07000000 426F7200 01 00000000 0000803F 00000000 00000040 04");
        // The flags 78010000 are 0x178, which is 8 + 16 + 32 + 64 + 256, so bits 3 to 6 and 8 are
        // set. Values that belong to flags, such as the master's index 7 and the group type 4,
        // follow them in the packet, and a value read out of order would shift those after it.
        var creature = ViewportManager.FindCreature(9)!;
        Assert.Equal(3, creature.CreatureId);
        Assert.Equal(5, creature.Level);
        Assert.Equal(7u, creature.MasterIndex);
        Assert.True(creature.IsSummoned);
        Assert.True(creature.IsElite);
        Assert.Equal(4, creature.GroupType);
        Assert.Equal(2f, creature.GetColliderRadius());
        Assert.Equal(3f, creature.GetHeight());
        // The creature stands at 10, 10, and its flag for blocking makes that cell closed to
        // walking. Its removal has to open the cell again, as the end of the test checks.
        Assert.False(WorldManager.IsWalkZone(10, 10, WorldManager.NO_CLEARANCE));

        // This only removes loot with the same index.
        GameInWorld.Receive(PacketCode.VIEWPORT_REMOVE, "01 09000000");
        Assert.NotNull(ViewportManager.FindUnit(9));
        GameInWorld.Receive(PacketCode.VIEWPORT_REMOVE, "00 09000000");
        Assert.Null(ViewportManager.FindUnit(9));
        Assert.True(creature.IsDestroyed && WorldManager.IsWalkZone(10, 10, WorldManager.NO_CLEARANCE));
    }

    [Fact]
    public void A_new_unit_replaces_another_with_the_same_index()
    {
        // The index alone is enough to create a unit. A creature cannot become a player, so the
        // second packet must destroy the old unit instead of updating it.
        GameInWorld.Receive(PacketCode.VIEWPORT_CREATURE, "07000000");
        var creature = ViewportManager.FindUnit(7)!;
        GameInWorld.Receive(PacketCode.VIEWPORT_PLAYER, "07000000");
        Assert.True(creature.IsDestroyed);
        Assert.NotNull(ViewportManager.FindPlayer(7));
        // The two units are the player's own character and the new player. A creature left in the
        // list would make three.
        Assert.Equal(2, ViewportManager.UnitList.Count);

        // Leaving the world empties the list and also drops the player's own character.
        SceneLoader.SetCurrentScene(SceneID.CharacterSelect);
        Assert.Empty(ViewportManager.UnitList);
        Assert.Null(ViewportManager.Me);
    }

    [Theory]
    [InlineData(0u)]
    [InlineData(40u)]
    public void A_new_connection_ends_buffs_and_stun_with_the_same_or_a_new_index(uint shift)
    {
        // The index is read before the reconnect, because the character may have another one
        // afterwards.
        var index = UserManager.Index;
        GameInWorld.Receive(PacketCode.VIEWPORT_BUFF_UPDATE, packet => packet.AddUInt32(index).AddUInt16(5).AddBool(false));
        GameInWorld.Receive(PacketCode.VIEWPORT_STUN, packet => packet.AddUInt32(index).AddBool(true));
        Assert.True(Me.HasBuff(5));
        Assert.True(Me.IsStun);

        // With a shift of 0 the character keeps its index, with 40 it gets a new one. Both times
        // the same object has to remain and be found under the index from this packet, without the
        // old buff and stun.
        PacketReceiver.ReceivePacket(new OutPacket(PacketCode.CONNECT_SUCCESS).AddUInt8(1).AddUInt32(index + shift).AddInt64(0).AsReceived());
        Assert.False(Me.HasBuff(5));
        Assert.False(Me.IsStun);
        Assert.Same(Me, ViewportManager.FindUnit(index + shift));
    }

    /// <summary>
    /// On a chair the character takes over the seat's heading of 90. For the other kind it keeps
    /// its own heading of 0, although the seat is turned the same way.
    /// </summary>
    [Theory]
    [InlineData(RestType.SitChair, 3, 90)]
    [InlineData(RestType.Sit, 2, 0)]
    public void Resting_is_sent_and_does_not_move_the_character(RestType kind, ushort action, float heading)
    {
        var rest = new AI_Rest { Kind = kind };
        var place = Me.Position;
        // The seat is in the cell next to the character, so a change of position could not be
        // mistaken for a necessary walk.
        Game.Root.Add(new Node("Seat", rest) { LocalPosition = TestMap.Middle(2, 2), Yaw = 90 });
        ViewportManager.OnClickRest(rest);
        GameInWorld.Step(1);

        Assert.Equal(place, Me.Position);
        var sent = Assert.Single(GameInWorld.AllSent(PacketCode.ACTION));
        Assert.Equal(Me.ID, sent.GetUInt32());
        Assert.Equal(action, sent.GetUInt16());
        Assert.Equal(heading, MathF.Round(sent.GetFloat()));
    }

    [Fact]
    public void Resting_with_an_orb_is_not_sent()
    {
        GameInWorld.Receive(PacketCode.EQUIPMENT_ITEM_UPDATE, $"{OwnIndexHex} 00 00 0100 01 00 20000000 {ItemKind2.ORB:X2}");
        ViewportManager.OnClickRest(Game.Root.Add(new Node("Seat")).Add(new AI_Rest()));
        GameInWorld.Step(1);

        // The pose with the orb is shown by the client alone, so the realm hears nothing of it.
        Assert.Equal((int)CharacterAction.RestSitOrb, Me.CurrentAction);
        Assert.Equal(0, GameInWorld.CountSent(PacketCode.ACTION));
    }

    // Walking

    [Fact]
    public void Other_players_follow_the_path_from_the_server()
    {
        GameInWorld.Receive(PacketCode.VIEWPORT_PLAYER, "07000000 0000A040 0000C040 00000000 64 0100 00 0000000000 00 4100 00004040");
        var unit = ViewportManager.FindUnit(7)!;
        // The count says 2 billion, but only two points follow.
        GameInWorld.Receive(PacketCode.WALK, "07000000 02 FFFFFF7F 0000C040 0000C040 0000C040 0000E040");
        // The reader has to stop at the end of the data instead of relying on the count FFFFFF7F,
        // which is 2147483647. The two points are 6, 6 and 6, 7.
        Assert.True(unit.IsMove);

        // At a speed of 3, a tenth of a second moves the unit 0.3 from 5. The upper limit leaves
        // room for one more frame.
        GameInWorld.Step(0.1);
        Assert.InRange(unit.Position.X, 5.3f, 5.4f);
        // The whole path is two units long and takes about 0.67 seconds, so the unit has arrived
        // and stopped by now.
        GameInWorld.Step(1);
        Assert.Equal(new Vector3(6, 0, 7), unit.Position);
        Assert.False(unit.IsMove);

        GameInWorld.Receive(PacketCode.POSITION, "07000000 00000041 00000041 00003443");
        GameInWorld.Step(0.5);
        Assert.Equal(new Vector3(8, 0, 8), unit.Position);
        // Headings of 180 and -180 are the same direction, hence the absolute value.
        Assert.Equal(180, MathF.Abs(unit.Direction), 1);
    }

    [Fact]
    public void The_character_walks_around_a_wall_and_sends_each_step()
    {
        // The attribute of a cell is recorded at the moment the character enters it, so a path
        // that cuts through the wall would leave a value other than Walk.
        var cells = new List<byte>();
        using var listening = WorldManager.OnUpdateCoordinate.Listen(at => cells.Add(WorldManager.GetAttribute(at.X, at.Y)));
        Channels.TerrainClick.Invoke(Middle(4, 2));
        Assert.True(Me.IsMove);
        GameInWorld.Step(5);
        Assert.Equal(Middle(4, 2), Me.Position);
        Assert.False(Me.IsMove);
        Assert.All(cells, cell => Assert.Equal(TileType.Walk, cell));

        var steps = GameInWorld.AllSent(PacketCode.WALK).ConvertAll(Step);
        // The path leads from 1.5, 2.5 around the lower end of the wall. The last entry is the
        // stop: it has no point, so the helper returns 0, 0 for it.
        Assert.Equal([(1.5f, 1.5f), (2.5f, 0.5f), (3.5f, 1.5f), (4.5f, 2.5f), (0, 0)], steps.Select(step => (step.X, step.Z)));
        Assert.Equal([1, 2, 3, 4, 5], steps.Select(step => step.Serial));
        Assert.Equal([1, 1, 1, 1, 0], steps.Select(step => (int)step.State));

        // Reads a walk packet in the order of its fields, checks those that are the same in all
        // steps and returns the rest.
        static (int Serial, byte State, float X, float Z) Step(InPacket packet)
        {
            // The timestamp of the last warp.
            packet.Skip(sizeof(long));
            var serial = packet.GetInt32();
            Assert.Equal(UserManager.Index, packet.GetUInt32());
            Assert.Equal(3f, packet.GetFloat());
            // An unused field and the frame time.
            packet.Skip(sizeof(bool) + sizeof(float));
            var state = packet.GetUInt8();
            var count = packet.GetInt32();
            // The state equals the number of points: 1 for a step and 0 for the stop.
            Assert.Equal(state, (byte)count);
            const int POINT = 2 * sizeof(float), TIMESTAMP = sizeof(long);
            // Only the points and a closing timestamp may remain: 16 bytes for a step and 8 for a
            // stop.
            Assert.Equal(POINT * count + TIMESTAMP, packet.Left);
            return (serial, state, count == 0 ? 0 : packet.GetFloat(), count == 0 ? 0 : packet.GetFloat());
        }
    }

    [Theory]
    [InlineData(PacketCode.VIEWPORT_STUN)]
    [InlineData(PacketCode.VIEWPORT_IMMOBILIZE)]
    public void Stunned_and_immobilized_units_do_not_walk(ushort code)
    {
        var monster = Creature(9, 4, 1);
        foreach (var unit in (ReadOnlySpan<WorldUnit>)[Me, monster])
        {
            var place = unit.Position;
            GameInWorld.Receive(code, packet => packet.AddUInt32(unit.ID).AddBool(true));
            // The character is moved by a click, but the monster only by the server's packet, so
            // both ways have to respect the effect.
            if (unit == Me) Channels.TerrainClick.Invoke(TestMap.Middle(1, 4));
            else GameInWorld.Receive(PacketCode.WALK, packet => packet.AddUInt32(9).AddUInt8(1).AddFloat(4.5f).AddFloat(4.5f));
            GameInWorld.Step(1);
            Assert.Equal(place, unit.Position);
        }
        Assert.Equal(0, GameInWorld.CountSent(PacketCode.WALK));

        // A new connection ends both.
        GameInWorld.Receive(PacketCode.CONNECT_SUCCESS, static packet => packet.AddUInt8(1).AddUInt32(77).AddInt64(0));
        Channels.TerrainClick.Invoke(TestMap.Middle(1, 4));
        Assert.Equal(77u, Me.ID);
        Assert.True(Me.IsMove);
    }

    [Fact]
    public void A_dying_unit_is_alive_again_after_a_new_viewport_packet()
    {
        Creature(9, 4, 1);
        GameInWorld.Receive(PacketCode.DIE, packet => packet.AddUInt32(9).AddUInt32(0));
        // The death is still in progress when the monster is sent again. The three seconds
        // afterwards would show a removal left over from it.
        GameInWorld.Step(0.5);
        var monster = Creature(9, 4, 1);
        GameInWorld.Step(3);
        Assert.Same(monster, ViewportManager.FindUnit(9));
        Assert.True(monster.IsLive);
    }

    [Fact]
    public void A_repeated_death_is_ignored_and_a_dead_unit_is_no_target()
    {
        Creature(9, 4, 1);
        var deaths = 0;
        using var listening = ViewportManager.OnUnitDeath.Listen(_ => deaths++);
        // The second round targets the unit after its death and repeats the packet. The target has
        // to be empty again, but the event must not be raised twice.
        for (var i = 0; i < 2; i++)
        {
            ViewportManager.Target = 9;
            GameInWorld.Receive(PacketCode.DIE, packet => packet.AddUInt32(9).AddUInt32(0));
            Assert.Equal(ViewportManager.NO_TARGET, ViewportManager.Target);
        }
        Assert.Equal(1, deaths);
    }

    [Fact]
    public void A_walk_packet_can_only_stop_the_players_character()
    {
        // The packet of a stop contains no point.
        const int LENGTH_OF_STOP = 38;

        // A path for the player's own character is ignored, since the client decides where it
        // walks. Only the state 00 has an effect.
        GameInWorld.Receive(PacketCode.WALK, $"{OwnIndexHex} 01 0000A040 0000A040");
        Assert.False(Me.IsMove);
        Channels.TerrainClick.Invoke(Middle(1, 9));
        GameInWorld.Receive(PacketCode.WALK, $"{OwnIndexHex} 00");
        Assert.False(Me.IsMove);
        // A stop has 8 + 4 + 4 + 4 + 1 + 4 + 1 + 4 + 8 = 38 bytes. A step has one point more and
        // thus 46, so the length alone tells them apart.
        Assert.Single(GameInWorld.AllSent(PacketCode.WALK), static packet => packet.Left == LENGTH_OF_STOP);
    }

    [Fact]
    public void The_stick_moves_relative_to_the_camera_and_walls_stop_the_character()
    {
        var stick = Vector2.UnitY;
        // The controller asks the function for its input, so the test steers by assigning the
        // variable.
        Game.Root.Add(new Node("Stick", new StickController(() => stick)));
        GameInWorld.Step(0.2);
        var step = Me.Position - Middle(1, 2);
        // The camera looks diagonally across the map: up on the stick leads towards lower X and
        // higher Z.
        Assert.True(step is { X: < -0.2f, Z: > 0.2f });

        // There is a wall in this direction.
        stick = Vector2.Normalize(new(1, -1));
        GameInWorld.Step(2);
        Assert.InRange(Me.Position.X, 1, 2);
        // Pushing against the wall still counts as moving. Only releasing the stick ends it, as
        // checked below.
        Assert.True(Me.IsMove);

        stick = Vector2.Zero;
        GameInWorld.Step(0.5);
        Assert.False(Me.IsMove);
    }

    [Fact]
    public void The_stick_moves_along_the_walls_of_a_narrow_passage()
    {
        var stick = Vector2.Zero;
        Game.Root.Add(new Node("Stick", new StickController(() => stick)));
        // Only the cells along x are open, but single keys move diagonally.
        foreach (var (x, z) in new[] { (0, 1), (0, 2), (0, 3), (1, 1), (1, 3) }) WorldManager.UpdateAttribute(x, z, TileType.NotWalk, true);
        // This opens the wall beside the character's cell, so that the passage leads from cell 1,
        // 2 to cell 2, 2.
        WorldManager.UpdateAttribute(2, 2, TileType.NotWalk, false);
        // Right alone leads towards higher X and Z, down alone towards higher X and lower Z. In
        // the passage only the part along X is left, so both keys must give the heading 90.
        foreach (var key in new[] { Vector2.UnitX, -Vector2.UnitY })
        {
            // Z 2.85 is close to the wall that begins at 3, where a diagonal step is blocked
            // almost at once.
            Me.UpdatePosition(1.2f, 2.85f, 0, Placement.AtOnce);
            stick = key;
            GameInWorld.Step(0.3);
            // The character faces its path.
            Assert.Equal(90, Me.LootAtDirection, 1f);
            GameInWorld.Step(2);
            Assert.True(Me.Position.X > 2);
        }
    }

    [Fact]
    public void Two_keys_move_along_a_narrow_passage_even_close_to_its_wall()
    {
        var stick = Vector2.Zero;
        Game.Root.Add(new Node("Stick", new StickController(() => stick)));
        // With this column closed and the wall at X 2, only column 1 is open, so this passage runs
        // along Z.
        for (var z = 0; z < 5; z++) WorldManager.UpdateAttribute(0, z, TileType.NotWalk, true);
        // Up and right together cancel along X and lead to higher Z, and the opposite keys to
        // lower Z.
        foreach (var keys in new Vector2[] { new(1, 1), new(-1, -1) })
        {
            // The character starts 0.1 from the wall. In 0.3 seconds it can cover about 0.9 units,
            // so more than 0.5 means that the wall hardly slows it.
            Me.UpdatePosition(1.9f, 2.5f, 0, Placement.AtOnce);
            stick = Vector2.Normalize(keys);
            GameInWorld.Step(0.3);
            Assert.True(MathF.Abs(Me.Position.Z - 2.5f) > 0.5f);
        }
    }

    // Models that load late

    [Fact]
    public void A_model_that_loads_after_its_unit_was_removed_returns_to_the_pool()
    {
        TestBundle.Add("effect", ("Corpse_1.json", "{}"), ("Elite.json", "{}"));
        // Corpse 1 is removed before its model can load, while corpse 2 stays. The creature's
        // flags 20000000 are bit 5, ELITE, and it too is removed at once.
        GameInWorld.Receive(PacketCode.CORPSE_VIEWPORT, "01000000 01 01 0000A040 0000A040");
        GameInWorld.Receive(PacketCode.CORPSE_VIEWPORT, "01000000 00");
        GameInWorld.Receive(PacketCode.CORPSE_VIEWPORT, "02000000 01 01 0000A040 0000A040");
        GameInWorld.Receive(PacketCode.VIEWPORT_CREATURE, "09000000 00002041 00002041 00000000 64 05000000 0300 01 00000040 02 01 00 20000000");
        GameInWorld.Receive(PacketCode.VIEWPORT_REMOVE, "00 09000000");
        // Both pools must exist before the check, because until then no late model could have
        // appeared.
        InMemoryHttpServer.StepUntil(() => PoolManager.Exist("effect/Elite") is not null && PoolManager.Exist("effect/Corpse_1") is not null);
        GameInWorld.Step();

        var corpses = Game.Persistent.Find("Corpses")!;
        // Exactly one corpse is left, and it is active: the late model for corpse 1 must not show
        // up beside it.
        Assert.Equal([true], corpses.Children.Select(one => one.Active));
        Assert.All(Game.Persistent.Find("effect/Elite (Pool)")!.Children, one => Assert.False(one.Active));
    }
}
