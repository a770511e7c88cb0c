using System.Numerics;
using Talveria.Client.Map;

namespace Talveria.Client.Events;

/// <summary>The leaf of the drawbridge. It falls onto the planks that carry people, and is then no longer needed.</summary>
public sealed class AI_BloodCastleBridge : Component, IEventObject
{
    /// <summary>Pitch, yaw and roll of the fallen bridge, in degrees.</summary>
    public Vector3 Rotation { get; set; } = new(90, 180, 0);

    /// <summary>The seconds that the fall takes.</summary>
    public float RotationSpeed { get; set; } = 2;

    /// <summary>The seconds from the fall until the leaf is hidden.</summary>
    public float RemoveTime { get; set; } = 1;

    /// <summary>The node that is hidden after the fall; without one, the leaf's own.</summary>
    public Node? Renderer { get; set; }

    protected override void OnCreate() => Listen(BloodCastle.OnBridgeFall, Fall);

    protected override void OnEnable()
    {
        if (BloodCastle.Instance is { State: EventState.PLAYING, SubState: > BloodCastleSubState.MONSTER_KILL }) Hide();
    }

    void Fall()
    {
        var angles = Rotation * (MathF.PI / 180);
        var start = Node.LocalRotation;
        var end = Quaternion.CreateFromYawPitchRoll(angles.Y, angles.X, angles.Z);
        StopRoutines();
        Tween(RotationSpeed, part => Node.LocalRotation = Quaternion.Slerp(start, end, part));
        Later(RotationSpeed + RemoveTime, Hide);
    }

    void Hide() => (Renderer ?? Node).Active = false;
}
