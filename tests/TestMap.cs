using System.Numerics;
using Talveria.Client.Map;

namespace Talveria.Tests;

/// <summary>
/// Loads a map drawn in text: "#" is a wall, "~" a low obstacle, "o" a hole, "s" a safe zone, all else is open. The first line is z = 0.
/// </summary>
static class TestMap
{
    /// <summary>Bytes before the first cell.</summary>
    const int HEADER = 3;

    public static Node Load(params string[] rows)
    {
        var cells = new byte[HEADER + MapEditor.MAP_SIZE * MapEditor.MAP_SIZE];
        for (var z = 0; z < rows.Length; z++)
            for (var x = 0; x < rows[z].Length; x++)
                cells[HEADER + z * MapEditor.MAP_SIZE + x] = rows[z][x] switch
                {
                    '#' => TileType.NotWalk,
                    '~' => TileType.NotWalk2,
                    'o' => TileType.Hole,
                    's' => TileType.Safe,
                    _ => TileType.Walk,
                };
        return Game.Root.Add(new Node("Map", new MapEditor { AttributesAsset = cells }));
    }

    public static Vector3 Middle(int x, int z) => new(x + 0.5f, 0, z + 0.5f);
}
