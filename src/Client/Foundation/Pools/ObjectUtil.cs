using System.Numerics;

namespace Talveria.Client.Foundation;

/// <summary>Helpers for the position and rotation of nodes.</summary>
public static class ObjectUtil
{
    /// <summary>Makes a node the child of another, with a local position and rotation.</summary>
    public static void Attach(Node child, Node parent, Vector3 position, Vector3 degrees)
    {
        child.SetParent(parent, keepPlace: false);
        child.LocalPosition = position;
        child.LocalRotation = EulerRotation(degrees);
    }

    /// <summary>The rotation for a pitch, a yaw and a roll in degrees.</summary>
    public static Quaternion EulerRotation(Vector3 degrees)
    {
        var radians = degrees * (MathF.PI / 180);
        return Quaternion.CreateFromYawPitchRoll(radians.Y, radians.X, radians.Z);
    }

    public static Quaternion YawRotation(float degrees) => Quaternion.CreateFromAxisAngle(Vector3.UnitY, degrees * (MathF.PI / 180));

    /// <summary>A random number between -<paramref name="reach"/> and +<paramref name="reach"/>.</summary>
    public static float RandomWithin(float reach) => (Game.Random.NextSingle() * 2 - 1) * reach;
    public static Vector3 RandomWithin(Vector3 reach) => new(RandomWithin(reach.X), RandomWithin(reach.Y), RandomWithin(reach.Z));

    /// <summary>Moves a node one step towards a goal, but not past it. Returns true once it is there.</summary>
    public static bool Approach(Node node, Vector3 goal, float step)
    {
        var offset = goal - node.Position;
        var distance = offset.Length();
        if (distance <= step)
        {
            node.Position = goal;
            return true;
        }
        // Effect data may have a negative speed, which has no direction at distance 0.
        if (distance > 0) node.Position += offset * (step / distance);
        return false;
    }

    /// <summary>The number of one of eight directions: 0 is down and left, the others follow counter-clockwise. No packet uses it yet.</summary>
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
