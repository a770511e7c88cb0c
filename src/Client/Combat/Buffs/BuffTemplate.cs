using System.Numerics;
using Talveria.Client.World;

namespace Talveria.Client.Combat;

/// <summary>The part of the unit that a buff's effect follows.</summary>
public enum BuffType : byte { Shield, Hands, Hand1, Hand2, Head, Floor, Bounds, ColliderBounds, RootBone, Chest }

/// <summary>Shows a buff on a unit, with further effects on its arms.</summary>
public sealed class BuffTemplate : Component
{
    readonly List<SpawnedObject> _effects = [];
    WorldUnit? _unit;

    public BuffType Place { get; set; }

    /// <summary>Played when the unit gets the buff.</summary>
    public string ClipAsset { get; set; } = "";

    /// <summary>The size of the particles' area, relative to the unit's collider.</summary>
    public Vector3 BoundScale { get; set; }

    /// <summary>Shown on every bone of the arms.</summary>
    public string ArmEffect { get; set; } = "";
    public string HandEffect { get; set; } = "";
    public string ShoulderEffect { get; set; } = "";

    /// <summary>Shown at <see cref="Place"/>.</summary>
    public List<string> EffectsAssets { get; set; } = [];

    /// <param name="viewport">Whether the unit already had the buff when it came into view.</param>
    public void Set(WorldUnit unit, bool viewport)
    {
        _unit = unit;
        if (Place == BuffType.ColliderBounds)
            foreach (var particles in Node.All<Emitter>()) particles.Box = unit.GetColliderBounds() * BoundScale;
        foreach (var arm in new[] { unit.GetArmR(), unit.GetArmL() })
        {
            foreach (var bone in arm) LoadEffect(ArmEffect, bone);
            if (arm.Count > 0) LoadEffect(HandEffect, arm[0]);
            if (arm.Count > 1) LoadEffect(ShoulderEffect, arm[1]);
        }
        foreach (var effect in EffectsAssets) LoadEffect(effect, Node);
        if (!viewport && ClipAsset != "") AudioManager.PlayClip(ClipAsset);
        Move();
    }

    void LoadEffect(string asset, Node parent)
    {
        if (asset == "") return;
        var effect = new SpawnedObject();
        _effects.Add(effect);
        effect.Load(AssetBundleID.BUFF_EFFECT, asset, new AsyncData { Parent = parent, Follow = true });
    }

    protected override void OnLateUpdate() => Move();

    void Move()
    {
        if (_unit is null) return;
        if (_unit.IsDestroyed)
        {
            PoolManager.Despawn(Node);
            return;
        }
        Node.Position = Place switch
        {
            BuffType.Head => _unit.Position with { Y = _unit.GetHeight() },
            BuffType.Chest => _unit.GetChestBone()?.Position ?? _unit.GetRootBonePosition(),
            BuffType.RootBone => _unit.GetRootBonePosition(),
            // Also for hands: effects on the arms follow their bones.
            _ => _unit.Position,
        };
    }

    protected override void OnDisable()
    {
        _unit = null;
        foreach (var effect in _effects) effect.Clear();
        _effects.Clear();
    }
}
