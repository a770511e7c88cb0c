using System.Numerics;
using Talveria.Client.Map;

namespace Talveria.Client.World;

/// <summary>How a pet moves with its owner. The kinds with Around are the same as those without.</summary>
public enum GuardianType : byte { FollowFly, Shoulder, FollowGround, FollowFlyAround, FollowGroundAround }

/// <summary>A pet that follows its owner or sits on the owner's shoulder.</summary>
public sealed class GuardianItem : Component
{
    /// <summary>The pet starts to follow at this distance from its owner.</summary>
    const float MAX_DISTANCE = 1;

    /// <summary>The height of a flying pet above its owner's feet.</summary>
    const float FLY_HEIGHT = 2;

    /// <summary>A pet farther away than this, as after a warp, is moved to its owner at once.</summary>
    internal const float CATCH_UP_DISTANCE = 15;

    /// <summary>Where the pet appears, relative to its owner.</summary>
    static readonly Vector3 s_spawn = new(-2, 0, -2);

    WorldUnit? _owner;

    public GuardianType Kind { get; set; }

    /// <summary>How the pet leans while it moves, in degrees.</summary>
    public Vector3 MovementRotation { get; set; }

    public float RotationSpeed { get; set; } = 1;

    bool Flies => Kind is GuardianType.FollowFly or GuardianType.FollowFlyAround;

    public void SetUnit(WorldUnit owner)
    {
        _owner = owner;
        if (Kind == GuardianType.Shoulder)
        {
            Node.SetParent(owner.GetBone(EquipmentType.PET) ?? owner.Node, keepPlace: false);
            Node.LocalPosition = default;
            return;
        }
        Node.SetParent(ViewportManager.PetRootOf(owner), keepPlace: false);
        Appear(owner);
    }

    void Appear(WorldUnit owner) => Node.Position = AtHeight(owner, Vector3.Transform(s_spawn, owner.Node.World));

    protected override void OnDisable() => _owner = null;

    protected override void OnUpdate()
    {
        if (_owner is null || Kind == GuardianType.Shoulder) return;
        if (_owner.IsDestroyed || _owner.GetEquipment(EquipmentType.PET)?.Node != Node)
        {
            PoolManager.Despawn(Node);
            return;
        }
        Follow(_owner);
    }

    void Follow(WorldUnit owner)
    {
        var distance = WorldData.Distance2(Node.Position, owner.Position);
        if (distance > CATCH_UP_DISTANCE)
        {
            Appear(owner);
            return;
        }
        var isMoving = distance >= MAX_DISTANCE;
        var toOwner = owner.Position - Node.Position;
        var seconds = (float)Game.Clock.Delta;
        if (isMoving) Node.Position = AtHeight(owner, Node.Position + toOwner * Math.Min(1, seconds));
        else if (Flies) Node.Position = AtHeight(owner, Node.Position);
        var lean = isMoving ? MovementRotation : default;
        var yaw = Node.YawOf(toOwner);
        Node.Rotation = Quaternion.Slerp(Node.Rotation, ObjectUtil.EulerRotation(lean with { Y = yaw }), Math.Min(1, seconds * RotationSpeed));
    }

    Vector3 AtHeight(WorldUnit owner, Vector3 place)
    {
        if (Flies) return place with { Y = owner.Position.Y + FLY_HEIGHT };
        // There is no terrain around a preview figure, so its pet uses the owner's height.
        return owner is WorldPlayer { IsPreview: true } ? place with { Y = owner.Position.Y } : WorldManager.GetHeight(place);
    }
}
