using System.Numerics;

namespace Talveria.Client.World;

/// <summary>The shape in which the pointer hits a creature, when the server gives one.</summary>
/// <param name="Direction">How a capsule lies: 0 along x, 1 along y, 2 along z.</param>
/// <param name="Size">Radius and height of a capsule, radius of a sphere, edges of a box.</param>
public readonly record struct MonsterCollider(byte Type, Vector3 Center, int Direction, Vector3 Size)
{
    public const byte CAPSULE = 0, SPHERE = 1, BOX = 2;

    public static MonsterCollider Read(InPacket packet)
    {
        var type = packet.GetUInt8();
        var center = packet.GetVector3();
        return type switch
        {
            CAPSULE => new(type, center, packet.GetInt32(), new(packet.GetFloat(), packet.GetFloat(), 0)),
            SPHERE => new(type, center, 0, new(packet.GetFloat(), 0, 0)),
            BOX => new(type, center, 0, packet.GetVector3()),
            _ => new(type, center, 0, default),
        };
    }
}

/// <summary>What belongs to the model of a creature.</summary>
partial class WorldCreature
{
    /// <summary>A radius in cells. A larger creature would hide the player who fights behind it, so its model makes way for the camera.</summary>
    const float GIANT = 3;

    MonsterCollider? _monsterCollider;

    /// <summary>The model of a creature that is built like a player, but hovers in safe zones as well.</summary>
    const ushort HOVERING_MODEL = 257;

    protected override bool IsAlwaysFlying() => Model == HOVERING_MODEL;

    // The game fixes by number which models have no body and which no shadow. No table and no bundle tells it.

    /// <summary>Creatures without a model of their own are built like players, or are not seen.</summary>
    static bool HasBodyModel(ushort model) => model is not (34 or 229 or 247 or 249 or HOVERING_MODEL or 258 or 371 or 375 or 414
        or (>= 534 and <= 539) or 707 or (>= 841 and <= 844) or (>= 881 and <= 883) or 917);

    static bool HasShadow(ushort model) => model is not ((>= 131 and <= 134) or 152 or (>= 204 and <= 209) or (>= 215 and <= 219)
        or 221 or 222 or 277 or 278 or 283 or 288);

    protected override bool IsShadow()
    {
        if (Type == WorldObjectType.Misc || !HasShadow(Model)) return false;
        return ViewportManager.CurrentShadowStatus is ViewportManager.SHOW_ALL or ViewportManager.SHOW_CREATURES;
    }

    protected override void OnModelLoaded()
    {
        foreach (var effect in MonsterManager.GetEffects(CreatureId, Model))
            if (FindBone(effect.Node) is { } bone) PlaceEffect(bone, effect);
        if (Figure is { } body) body.Yields = body.Bounds.Radius > GIANT;
        CreateCollider();
        PlayLastAnimation();
    }

    void PlaceEffect(Node bone, MonsterEffect effect)
    {
        foreach (var part in effect.ApplyOnChild ? Engine.Model.PartsFrom(bone) : [bone])
            this.Spawn(AssetBundleID.EFFECT_MONSTER, effect.Effect, new AsyncData { Parent = part, Follow = true });
    }

    /// <summary>Sets the shape in which the pointer hits the creature: the one that the server gave, else one that fits the model.</summary>
    void CreateCollider()
    {
        const int UPRIGHT = 1;
        if (Collider is not { } collider) return;
        if (_monsterCollider is { } shape)
        {
            if (shape.Type == MonsterCollider.CAPSULE) collider.SetCapsule(shape.Center, shape.Direction, shape.Size.X, shape.Size.Y);
            else if (shape.Type == MonsterCollider.SPHERE) collider.SetSphere(shape.Center, shape.Size.X);
            else if (shape.Type == MonsterCollider.BOX) collider.SetBox(shape.Center, shape.Size);
        }
        else if (Figure is { Asset: { } model } body)
        {
            var scale = BodyContainer.LocalScale.X * body.Node.LocalScale.X;
            collider.SetCapsule(new(0, model.Height * scale / 2, 0), UPRIGHT, model.Radius * scale, model.Height * scale);
        }
        FitMarks();
        SetColliderActive(Type != WorldObjectType.Misc);
    }
}
