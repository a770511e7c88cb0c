using System.Numerics;
using Talveria.Client.Map;

namespace Talveria.Client.World;

/// <summary>How large an object is, and the marks below and above it.</summary>
partial class ObjectBase
{
    // The height of the own character, whose collider is off.
    const float OWN_HEIGHT = 2.5f;

    /// <summary>The width of a mark on the ground, in radii of the object.</summary>
    const int MARK_WIDTH = 3;

    sealed class EntityProjector(ObjectBase owner) : IDisposable
    {
        readonly Spawned _mark = new();

        /// <summary>The colour of the mark; null leaves the mark's own.</summary>
        public Color? Color
        {
            get;
            set
            {
                field = value;
                Paint();
            }
        }

        public void Load(EntityProjectorId id) => _mark.Want(AssetBundleID.PROJECTORS, id.ToString(), new AsyncData { Parent = owner.Node }, _ =>
        {
            Fit();
            Paint();
        });

        public void Fit() => _mark.Node?.LocalScale = new(MARK_WIDTH * owner.GetColliderRadius());

        void Paint()
        {
            if (Color is { } color) _mark.Node?.Get<DecalController>()?.SetColor(color);
        }

        public void Dispose() => ((IDisposable)_mark).Dispose();
    }

    readonly Dictionary<EntityProjectorId, EntityProjector> _projectors = [];
    Spawned? _questMarker;

    /// <summary>The body that the pointer hits.</summary>
    public WorldObjectCollider? Collider { get; protected set; }

    /// <summary>Where skills start and strike. Set to the model of a body, this gives its hips, or the model itself if that has none.</summary>
    public Node RootBone
    {
        get
        {
            if (field.Live() is not { } root) return Node;
            if (root.Get<Model>() is not { } model) return root;
            return model.Bone("Bip01 Pelvis") ?? model.Bone("body") ?? model.Bone("hips") ?? root;
        }
        protected set;
    } = null!;

    public Node GetRootBone() => RootBone;
    public Vector3 GetRootBonePosition() => RootBone.Position;

    /// <summary>The height of the object's head above the sea.</summary>
    public float GetHeight() => IsMe ? Position.Y + OWN_HEIGHT : Collider?.GetHeight() ?? 0;

    /// <summary>The height at which the object's name floats.</summary>
    public virtual float GetNameHeight() => GetHeight();

    public float GetColliderRadius() => Collider?.GetRadius() ?? 1;

    /// <summary>The distances from the middle of the object to its sides.</summary>
    public Vector3 GetColliderBounds() => Collider?.GetExtents() ?? Vector3.One;

    public void SetColliderActive(bool value)
    {
        if (!IsMe) Collider?.UpdateCollider(value && IsLive);
    }

    // Marks on the ground

    public bool HasProjector(EntityProjectorId id) => _projectors.ContainsKey(id);
    public Color? GetProjectorColor(EntityProjectorId id) => _projectors.GetValueOrDefault(id)?.Color;

    public void LoadProjector(EntityProjectorId id)
    {
        if (HasProjector(id)) return;
        var projector = _projectors[id] = new(this);
        projector.Load(id);
    }

    /// <summary>Fits the marks below and above the object to its size, which is known only once its model has come.</summary>
    protected void FitMarks()
    {
        foreach (var projector in _projectors.Values) projector.Fit();
        _questMarker?.Node?.Position = Position with { Y = GetHeight() };
    }

    public void SetProjectorColor(EntityProjectorId id, Color color)
    {
        if (_projectors.GetValueOrDefault(id) is { } projector) projector.Color = color;
    }

    public void UnloadProjector(EntityProjectorId id)
    {
        if (_projectors.Remove(id, out var projector)) projector.Dispose();
    }

    /// <summary>The server marks the people and things that belong to a quest.</summary>
    internal void HandleQuestMarker(InPacket packet)
    {
        const byte ON_PLATE = 0, OVER_HEAD = 1;
        var display = packet.GetBool();
        var kind = packet.GetUInt8();
        if (kind == ON_PLATE) Plate?.SetQuestMarkerState(display);
        if (kind != OVER_HEAD) return;
        _questMarker ??= new();
        if (!display) _questMarker.Clear();
        else _questMarker.Want(AssetBundleID.EFFECT, "QuestEffect", new AsyncData { Parent = Node }, _ => FitMarks());
    }

    protected override void OnDestroy()
    {
        RemoveName();
        foreach (var projector in _projectors.Values) projector.Dispose();
        _projectors.Clear();
        _questMarker?.Clear();
    }
}
