using System.Numerics;
using Talveria.Client.Map;

namespace Talveria.Client.World;

/// <summary>How a pet accompanies its owner.</summary>
public enum GuardianType : byte { FollowFly, Shoulder, FollowGround, FollowFlyAround, FollowGroundAround }

/// <summary>A pet: it sits on the shoulder of its owner, or comes along.</summary>
public sealed class GuardianItem : Component
{
    /// <summary>From this distance on the pet moves towards its owner.</summary>
    const float MAX_DISTANCE = 1;

    /// <summary>How high over the feet of its owner a pet flies.</summary>
    const float FLY_HEIGHT = 2;

    /// <summary>An owner who is farther away than this was put somewhere else, so the pet appears beside him at once.</summary>
    internal const float LOST = 15;

    /// <summary>Where the pet appears, seen from its owner.</summary>
    static readonly Vector3 s_spawn = new(-2, 0, -2);

    WorldUnit? _owner;

    public GuardianType Kind { get; set; }

    /// <summary>How the pet leans while it moves, in degrees.</summary>
    public Vector3 MovementRotation { get; set; }

    /// <summary>How fast the pet turns.</summary>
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
        if (distance > LOST)
        {
            Appear(owner);
            return;
        }
        var isMoving = distance >= MAX_DISTANCE;
        var way = owner.Position - Node.Position;
        var seconds = (float)Game.Clock.Delta;
        if (isMoving) Node.Position = AtHeight(owner, Node.Position + way * Math.Min(1, seconds));
        else if (Flies) Node.Position = AtHeight(owner, Node.Position);
        var lean = isMoving ? MovementRotation : default;
        var yaw = Node.YawOf(way);
        Node.Rotation = Quaternion.Slerp(Node.Rotation, ObjectUtil.Turn(lean with { Y = yaw }), Math.Min(1, seconds * RotationSpeed));
    }

    Vector3 AtHeight(WorldUnit owner, Vector3 place)
    {
        if (Flies) return place with { Y = owner.Position.Y + FLY_HEIGHT };
        // A stage has no land that could tell the height, so the pet stands as high as its owner.
        return owner is WorldPlayer { IsPreview: true } ? place with { Y = owner.Position.Y } : WorldManager.GetHeight(place);
    }
}
