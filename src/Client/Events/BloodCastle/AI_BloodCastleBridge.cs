using System.Numerics;
using Talveria.Client.Map;

namespace Talveria.Client.Events;

/// <summary>The raised drawbridge. It falls onto the planks that players walk on, and is then hidden.</summary>
public sealed class AI_BloodCastleBridge : Component, IEventObject
{
    /// <summary>Pitch, yaw and roll of the fallen bridge, in degrees.</summary>
    public Vector3 Rotation { get; set; } = new(90, 180, 0);

    /// <summary>The duration of the fall in seconds.</summary>
    public float RotationSpeed { get; set; } = 2;

    /// <summary>The seconds from the end of the fall until the bridge is hidden.</summary>
    public float RemoveTime { get; set; } = 1;

    /// <summary>The node to hide after the fall. Null hides the component's own node.</summary>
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
