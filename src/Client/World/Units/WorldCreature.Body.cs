using System.Numerics;

namespace Talveria.Client.World;

/// <summary>The collider for clicks on a creature, if the server sends one.</summary>
/// <param name="Direction">The axis of a capsule: 0 is x, 1 is y, 2 is z.</param>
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

/// <summary>A creature's model, shadow and collider.</summary>
partial class WorldCreature
{
    /// <summary>A model with a larger radius, in cells, becomes half transparent where it would hide the player's character.</summary>
    const float GIANT = 3;

    MonsterCollider? _monsterCollider;

    /// <summary>A creature with the player skeleton that also hovers in safe zones.</summary>
    const ushort HOVERING_MODEL = 257;

    protected override bool IsAlwaysFlying() => Model == HOVERING_MODEL;

    // The game's rules list the models without a body and those without a shadow. No table contains them.

    /// <summary>Creatures without a body model have the player skeleton or are invisible.</summary>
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
        if (BodyModel is { } body) body.Yields = body.Bounds.Radius > GIANT;
        CreateCollider();
        PlayLastAnimation();
    }

    void PlaceEffect(Node bone, MonsterEffect effect)
    {
        foreach (var part in effect.ApplyOnChild ? Engine.Model.DescendantsAndSelf(bone) : [bone])
            this.Spawn(AssetBundleID.EFFECT_MONSTER, effect.Effect, new AsyncData { Parent = part, Follow = true });
    }

    /// <summary>Sets the collider for clicks: the one from the server, or else a capsule around the model.</summary>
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
        else if (BodyModel is { Asset: { } model } body)
        {
            var scale = BodyContainer.LocalScale.X * body.Node.LocalScale.X;
            collider.SetCapsule(new(0, model.Height * scale / 2, 0), UPRIGHT, model.Radius * scale, model.Height * scale);
        }
        FitMarks();
        SetColliderActive(Type != WorldObjectType.Misc);
    }
}
