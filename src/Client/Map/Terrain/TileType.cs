namespace Talveria.Client.Map;

/// <summary>The marks of a map's cell. Plain ground has none.</summary>
public static class TileType
{
    public const byte Walk = 0;
    public const byte Safe = 1;

    /// <summary>Some maps carry this mark, but it changes nothing.</summary>
    public const byte Stand = 2;

    /// <summary>Closed, and nobody sees or shoots across it.</summary>
    public const byte NotWalk = 4;
    public const byte Hole = 8;

    /// <summary>Closed, but low: one sees across it.</summary>
    public const byte NotWalk2 = 16;

    // These three are no marks but the whole value of a cell. Only the data of maps holds them.
    public const byte BCBridgeMiddle = 32;
    public const byte BCBridgeStart = 36;
    public const byte BCBridgeFinish = 40;

    public const byte Closed = NotWalk | Hole | NotWalk2;
}
