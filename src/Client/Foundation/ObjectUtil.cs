namespace Talveria.Client.Foundation;

public static class ObjectUtil
{
    /// <summary>One of eight directions, as packets number them: 0 is down and left, then counter-clockwise.</summary>
    public static byte GetPathPacketDirPos(float x, float y) => (MathF.Floor(x), MathF.Floor(y)) switch
    {
        (0, < 0) => 1,
        ( > 0, < 0) => 2,
        ( > 0, 0) => 3,
        ( > 0, > 0) => 4,
        (0, > 0) => 5,
        ( < 0, > 0) => 6,
        ( < 0, 0) => 7,
        _ => 0,
    };
}
