namespace Talveria.Client.Map;

/// <summary>The bits of a map's cell. Plain ground has none.</summary>
public static class TileType
{
    public const byte Walk = 0;
    public const byte Safe = 1;

    /// <summary>Set in some maps, but without effect.</summary>
    public const byte Stand = 2;

    /// <summary>Not walkable, and blocks attacks.</summary>
    public const byte NotWalk = 4;
    public const byte Hole = 8;

    /// <summary>Not walkable, but does not block attacks.</summary>
    public const byte NotWalk2 = 16;

    // Whole cell values in map data, not single bits. The game never tests for them.
    public const byte BCBridgeMiddle = 32;
    public const byte BCBridgeStart = 36;
    public const byte BCBridgeFinish = 40;

    /// <summary>All bits that make a cell unwalkable.</summary>
    public const byte Closed = NotWalk | Hole | NotWalk2;
}
