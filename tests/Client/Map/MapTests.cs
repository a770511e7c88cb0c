/*
 * Checks WorldManager and PathFinder on small maps drawn as text. Load turns each string into a
 * row of cells along x, with the first string at z = 0, and leaves the rest of the 256 by 256
 * cells open. In the drawings "#" is a wall, "~" an obstacle one can see over, and "o" a hole.
 * Middle gives the centre of a cell, and the tests pass such points to the static methods and
 * compare the results.
 */
using System.Numerics;
using Talveria.Client.Map;
using static Talveria.Tests.TestMap;

namespace Talveria.Tests.Client;

public sealed class MapTests : CleanStart
{
    [Fact]
    public void Without_a_map_no_cell_is_walkable_and_every_line_of_sight_is_blocked()
    {
        Assert.False(WorldManager.IsWalkZone(5, 5, WorldManager.NO_CLEARANCE));
        Assert.True(WorldManager.IsWall(Vector3.Zero, Vector3.One, true));
        // With no ground to measure, the point comes back with the height it was given.
        Assert.Equal(new Vector3(1, 7, 2), WorldManager.GetHeight(new Vector3(1, 7, 2)));
        Assert.Equal(TileType.NotWalk, WorldManager.GetAttribute(5, 5));
    }

    /// <summary>
    /// Only cell 11,11 is closed. From 10.5, no clearance looks at cell 10 alone, the clearance of
    /// a cell reaches the closed one, and that of the feet does not. The value -0.5 guards the
    /// rounding: a plain cast would turn it into the open cell 0. On the far side 255.9 is the last
    /// cell and 256 is outside.
    /// </summary>
    [Theory]
    [InlineData(10.5f, 10.5f, WorldManager.NO_CLEARANCE, true)]
    [InlineData(10.5f, 10.5f, WorldManager.CELL_CLEARANCE, false)]
    [InlineData(10.5f, 10.5f, WorldManager.FEET_CLEARANCE, true)]
    [InlineData(11.2f, 11.2f, WorldManager.NO_CLEARANCE, false)]
    [InlineData(-0.5f, 10, WorldManager.NO_CLEARANCE, false)]
    [InlineData(255.9f, 255.9f, WorldManager.NO_CLEARANCE, true)]
    [InlineData(256, 3, WorldManager.NO_CLEARANCE, false)]
    [InlineData(float.NaN, 3, WorldManager.NO_CLEARANCE, false)]
    public void A_larger_footprint_needs_more_open_cells(float x, float z, int type, bool isOpen)
    {
        Load();
        WorldManager.UpdateAttribute(11, 11, TileType.NotWalk, true);
        Assert.Equal(isOpen, WorldManager.IsWalkZone(x, z, type));
    }

    /// <summary>
    /// With target set, a wall in the last cell does not count: from 0,1 to the wall at 1,1 the
    /// view is free with true and blocked with false. A line that leaves the map is blocked, and
    /// the huge coordinate must neither overflow nor take long.
    /// </summary>
    [Theory]
    [InlineData(0, 0, 3, 1, true, false)]
    [InlineData(0, 1, 3, 1, true, true)]
    [InlineData(0, 1, 1, 1, true, false)]
    [InlineData(0, 1, 1, 1, false, true)]
    [InlineData(0, 2, 3, 2, true, false)]
    [InlineData(4, 0, -1, 1, true, true)]
    [InlineData(1, 1, 1, 1, false, true)]
    [InlineData(0, 0, 0, int.MaxValue, true, true)]
    public void Walls_block_the_line_of_sight_but_low_obstacles_do_not(int x1, int z1, int x2, int z2, bool target, bool isWall)
    {
        Load("....", ".#..", ".~..");
        Assert.Equal(isWall, WorldManager.IsWall(Middle(x1, z1), Middle(x2, z2), target));
    }

    [Fact]
    public void The_server_can_open_and_close_areas_of_the_map()
    {
        Load("#...");
        Zone(TileType.Safe, true, 10, 20, 12, 20);
        // Looks at x from 9 to 13: both corners, 10 and 12, belong to the area, and their
        // neighbours do not.
        Assert.Equal([false, true, true, true, false], Enumerable.Range(9, 5).Select(x => WorldManager.IsSafeZone(x, 20)));
        Assert.False(WorldManager.IsSafeZone(11, 21));
        // The corners go far beyond the map and must be cut to it. Clearing one attribute leaves
        // the others, so 11,20 is still safe.
        Zone(TileType.NotWalk, false, int.MinValue, int.MinValue, int.MaxValue, int.MaxValue);
        Assert.Equal((TileType.Walk, TileType.Safe), (WorldManager.GetAttribute(0, 0), WorldManager.GetAttribute(11, 20)));

        static void Zone(byte attribute, bool apply, int x1, int z1, int x2, int z2) =>
            WorldManager.HandleZoneAttribute(new InPacket(PacketCode.ZONE_ATTRIBUTE, new OutPacket(0)
                .AddUInt8(attribute).AddBool(apply).AddInt32(x1).AddInt32(z1).AddInt32(x2).AddInt32(z2).GetBuffer().ToArray()));
    }

    [Fact]
    public void Bridges_can_be_walked_on_and_truncated_map_data_leaves_all_cells_open()
    {
        var map = new Node("Map", new MapEditor { AttributesAsset = new byte[500] });
        map.Add(new Node("Bridge", new Floor { Size = new(2, 6) }) { LocalPosition = new(10, 3, 10), Yaw = 90, LocalScale = new(2) });
        Game.Root.Add(map);
        // 500 bytes are far too few for all cells, so even a cell beyond the data must count as
        // open.
        Assert.True(WorldManager.IsWalkZone(200, 200, WorldManager.NO_CLEARANCE));
        // Rotated and scaled by 2, the bridge covers twelve cells along x and four along z.
        Assert.Equal([3f, 3, 0, 0],
            new (float X, float Z)[] { (15.9f, 10), (10, 11.9f), (16.1f, 10), (10, 12.1f) }.Select(at => WorldManager.GetHeight(at.X, at.Z).Y));
        // The ray falls from a height of 20. At x = 10 it hits the bridge at 3, and at x = 30 it
        // finds nothing, so the plain ground gives no hit.
        Assert.Equal([new(10, 3, 10), null], new[] { 10f, 30 }.Select(x => WorldManager.GetMapScene()!.Raycast(new Ray(new(x, 20, 10), -Vector3.UnitY))));
    }

    /// <summary>
    /// A path leaves out the cell of the start. An empty text stands for a path without steps,
    /// because the player is already beside the closed target, while null stands for no path at
    /// all. From 5,0 to 6,1 the step squeezes between the walls at 6,0 and 5,1, so corners do not
    /// block a diagonal.
    /// </summary>
    [Theory]
    [InlineData("open ground: diagonal steps first", 10, 10, 20, 13, "11,11 12,12 13,13 14,13 15,13 16,13 17,13 18,13 19,13 20,13")]
    [InlineData("next to it", 10, 10, 11, 10, "11,10")]
    [InlineData("the same cell", 10, 10, 10, 10, null)]
    [InlineData("off the map", 10, 10, 256, 10, null)]
    [InlineData("around a wall", 1, 1, 3, 1, "2,2 3,1")]
    [InlineData("to a closed cell: ends beside it", 0, 1, 2, 1, "1,1")]
    [InlineData("next to a closed cell", 1, 1, 2, 1, "")]
    [InlineData("out of a closed cell", 2, 1, 4, 1, "3,1 4,1")]
    [InlineData("diagonally between two walls", 5, 0, 6, 1, "6,1")]
    [InlineData("into an enclosed yard", 0, 0, 9, 5, null)]
    public void A_path_goes_around_closed_cells(string what, int x1, int z1, int x2, int z2, string? path)
    {
        Load("......#.....", "..#..#.o....", "............", "........ooo.", "........#.#.", "........#.#.", "........###.");
        // Holes close the top side of the yard.
        var found = PathFinder.Get(Middle(x1, z1), Middle(x2, z2));
        // The path consists of cell centres, so 0.5 is taken off to get the indices. The text
        // names the case if the check fails.
        Assert.True(path == (found is null ? null : string.Join(' ', found.Select(at => $"{at.X - 0.5f},{at.Y - 0.5f}"))), what);
    }

    [Fact]
    public void A_long_path_over_open_ground_is_diagonal_too()
    {
        Load();
        // Cells 11 to 250 make 240 steps, each one diagonal.
        Assert.Equal(Enumerable.Range(11, 240).Select(i => new Vector2(i + 0.5f)), PathFinder.Get(Middle(10, 10), Middle(250, 250)));
    }
}
