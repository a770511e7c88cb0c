using System.Numerics;

namespace Talveria.Client.World;

/// <summary>The collider for clicks on an object of the world, which also determines the object's size.</summary>
public sealed class WorldObjectCollider(ObjectBase owner) : Component
{
    readonly Collider _collider = new() { Shape = ColliderShape.Capsule, Center = new(0, 1, 0) };

    public ObjectBase Owner => owner;

    protected override void OnBuild() => Node.Add(_collider);

    protected override void OnCreate()
    {
        Listen(_collider.OnPress, HandlePress);
        UpdateCollider(!owner.IsMe);
    }

    public void UpdateCollider(bool state) => _collider.Enabled = state;

    public void SetCapsule(Vector3 center, int axis, float radius, float height)
    {
        Set(ColliderShape.Capsule, center);
        _collider.Axis = axis;
        _collider.Radius = radius;
        _collider.Height = height;
    }

    public void SetSphere(Vector3 center, float radius)
    {
        Set(ColliderShape.Sphere, center);
        _collider.Radius = radius;
    }

    public void SetBox(Vector3 center, Vector3 size)
    {
        Set(ColliderShape.Box, center);
        _collider.Size = size;
    }

    void Set(ColliderShape shape, Vector3 center)
    {
        _collider.Shape = shape;
        _collider.Center = center;
    }

    /// <summary>The radius; 1 for a box.</summary>
    public float GetRadius() => _collider.Shape == ColliderShape.Box ? 1 : _collider.Radius;

    /// <summary>The Y coordinate of the object's top.</summary>
    public float GetHeight() => _collider.Bounds.Max.Y;

    public Vector3 GetExtents()
    {
        var (min, max) = _collider.Bounds;
        return (max - min) / 2;
    }

    /// <summary>Whether the object accepts clicks. If not, they go to the ground behind it.</summary>
    public bool AcceptsClicks => owner.Type is not (WorldObjectType.Object or WorldObjectType.Misc) && WorldCallbacks.IsTargetAvailable(owner);

    void HandlePress()
    {
        if (!SceneLoader.IsGameplay || !owner.IsLive || owner.IsMe || !AcceptsClicks) return;
        ViewportManager.Target = owner.ID;
        ViewportManager.IsManualTarget = true;
        ViewportManager.ClickOnTarget(owner);
    }
}
