using System.Numerics;

namespace Talveria.Client.Foundation;

/// <summary>Places and turns of nodes.</summary>
public static class ObjectUtil
{
    /// <summary>Hangs a node on another one: place and turn count from there.</summary>
    public static void Attach(Node child, Node parent, Vector3 position, Vector3 degrees)
    {
        child.SetParent(parent, keepPlace: false);
        (child.LocalPosition, child.LocalRotation) = (position, Turn(degrees));
    }

    /// <summary>Pitch, yaw and roll.</summary>
    public static Quaternion Turn(Vector3 degrees)
    {
        var turn = degrees * (MathF.PI / 180);
        return Quaternion.CreateFromYawPitchRoll(turn.Y, turn.X, turn.Z);
    }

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
