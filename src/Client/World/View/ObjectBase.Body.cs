using System.Numerics;
using Talveria.Client.Map;

namespace Talveria.Client.World;

/// <summary>An object's size, and the marks below and above it.</summary>
partial class ObjectBase
{
    // The height of the player's character. Other objects are as high as their colliders.
    const float OWN_HEIGHT = 2.5f;

    /// <summary>The width of a ground mark, as a multiple of the object's radius.</summary>
    const int MARK_WIDTH = 3;

    sealed class EntityProjector(ObjectBase owner) : IDisposable
    {
        readonly SpawnedObject _mark = new();

        /// <summary>The colour of the mark; null for the default.</summary>
        public Color? Color
        {
            get;
            set
            {
                field = value;
                Paint();
            }
        }

        public void Load(EntityProjectorId id) => _mark.Load(AssetBundleID.PROJECTORS, id.ToString(), new AsyncData { Parent = owner.Node }, _ =>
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
    SpawnedObject? _questMarker;

    /// <summary>The collider for clicks.</summary>
    public WorldObjectCollider? Collider { get; protected set; }

    /// <summary>The node where skills start and hit. If it is set to a model, this returns the model's hip bone, if it has one.</summary>
    public Node RootBone
    {
        get
        {
            if (field.NullIfDestroyed() is not { } root) return Node;
            if (root.Get<Model>() is not { } model) return root;
            return model.Bone("Bip01 Pelvis") ?? model.Bone("body") ?? model.Bone("hips") ?? root;
        }
        protected set;
    } = null!;

    public Node GetRootBone() => RootBone;
    public Vector3 GetRootBonePosition() => RootBone.Position;

    /// <summary>The Y coordinate of the object's top.</summary>
    public float GetHeight() => IsMe ? Position.Y + OWN_HEIGHT : Collider?.GetHeight() ?? 0;

    /// <summary>The Y coordinate of the object's name.</summary>
    public virtual float GetNameHeight() => GetHeight();

    public float GetColliderRadius() => Collider?.GetRadius() ?? 1;

    /// <summary>The distances from the object's centre to its sides.</summary>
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

    /// <summary>Fits the marks to the object's size, which is only known after its model has loaded.</summary>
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

    /// <summary>Shows or hides the mark of an object that belongs to a quest.</summary>
    internal void HandleQuestMarker(InPacket packet)
    {
        const byte ON_PLATE = 0, OVER_HEAD = 1;
        var display = packet.GetBool();
        var kind = packet.GetUInt8();
        if (kind == ON_PLATE) NamePlate?.SetQuestMarkerState(display);
        if (kind != OVER_HEAD) return;
        _questMarker ??= new();
        if (!display) _questMarker.Clear();
        else _questMarker.Load(AssetBundleID.EFFECT, "QuestEffect", new AsyncData { Parent = Node }, _ => FitMarks());
    }

    protected override void OnDestroy()
    {
        RemoveName();
        foreach (var projector in _projectors.Values) projector.Dispose();
        _projectors.Clear();
        _questMarker?.Clear();
    }
}
