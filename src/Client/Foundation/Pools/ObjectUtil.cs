using System.Numerics;

namespace Talveria.Client.Foundation;

/// <summary>Places and turns of nodes.</summary>
public static class ObjectUtil
{
    /// <summary>Hangs a node on another one: place and turn count from there.</summary>
    public static void Attach(Node child, Node parent, Vector3 position, Vector3 degrees)
    {
        child.SetParent(parent, keepPlace: false);
        child.LocalPosition = position;
        child.LocalRotation = Turn(degrees);
    }

    /// <summary>The rotation by a pitch, a yaw and a roll.</summary>
    public static Quaternion Turn(Vector3 degrees)
    {
        var turn = degrees * (MathF.PI / 180);
        return Quaternion.CreateFromYawPitchRoll(turn.Y, turn.X, turn.Z);
    }

    public static Quaternion Heading(float degrees) => Quaternion.CreateFromAxisAngle(Vector3.UnitY, degrees * (MathF.PI / 180));

    /// <summary>A random number from minus to plus <paramref name="reach"/>.</summary>
    public static float Within(float reach) => (Game.Random.NextSingle() * 2 - 1) * reach;
    public static Vector3 Within(Vector3 reach) => new(Within(reach.X), Within(reach.Y), Within(reach.Z));

    /// <summary>Moves a node one step towards a place, but not past it; true when it is there.</summary>
    public static bool Approach(Node node, Vector3 goal, float step)
    {
        var way = goal - node.Position;
        var left = way.Length();
        if (left <= step)
        {
            node.Position = goal;
            return true;
        }
        // A negative step leads away, and from the place itself it has no direction.
        if (left > 0) node.Position += way * (step / left);
        return false;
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
