using Talveria.Client.Combat;
using Talveria.Client.Map;
using Talveria.Client.World;

namespace Talveria.Client.Events;

/// <summary>The state of the objects on the castle's map: the emblem on the flags, and the shield over the crown.</summary>
public static class AI_CastleSiegeManager
{
    public const int EMBLEM_SIZE = 16;

    const float CLOTH_THICKNESS = 0.08f;

    static readonly Color s_border = new(204, 153, 0), s_field = new(77, 77, 77);

    public static Signal OnEmblem { get; } = new();
    public static Signal OnShield { get; } = new();

    /// <summary>The flags' model with the emblem of the castle's owner. Cleared with the map; the server sends it after each load.</summary>
    public static ModelAsset? Emblem { get; private set; }
    public static bool IsCrownShield { get; private set; }

    [RunAtStart]
    static void Init()
    {
        Template.Register<AI_CastleSiegeFlag>();
        Template.Register<AI_CastleSiegeShield>();
        Game.OnRestart(static () =>
        {
            Emblem = null;
            IsCrownShield = false;
        });
        WorldManager.OnClearWorld.AddPermanentListener(static _ => Emblem = null);
        PacketReceiver.RegisterHandler(PacketCode.CASTLE_SIEGE_EMBLEM, HandleEmblem);
        PacketReceiver.RegisterHandler(PacketCode.CASTLE_SIEGE_CROWN_SHIELD, HandleCrownShield);
    }

    /// <summary>Draws a flag, bottom row first: the emblem on grey in a gold border, which is wider at the top and bottom.</summary>
    public static Color[] PaintFlag(ReadOnlySpan<byte> emblem)
    {
        const int SIDE = GuildEmblemColor.SIDE, MARGIN = (EMBLEM_SIZE - SIDE) / 2;
        var pixels = new Color[EMBLEM_SIZE * EMBLEM_SIZE];
        for (var i = 0; i < pixels.Length; i++)
        {
            var isInside = i % EMBLEM_SIZE is >= 1 and <= 14 && i / EMBLEM_SIZE is >= 2 and <= 13;
            pixels[i] = isInside ? s_field : s_border;
        }
        for (var i = 0; i < emblem.Length; i++)
            pixels[(MARGIN + i / SIDE) * EMBLEM_SIZE + MARGIN + i % SIDE] = GuildEmblemColor.GetColor(emblem[i]) with { A = 255 };
        return pixels;
    }

    static void HandleEmblem(InPacket packet)
    {
        Emblem = ModelAsset.FromPixels(PaintFlag(packet.GetArray(GuildEmblemColor.PIXEL_COUNT)), EMBLEM_SIZE, CLOTH_THICKNESS);
        OnEmblem.Invoke();
    }

    static void HandleCrownShield(InPacket packet)
    {
        var isCrownFree = packet.GetBool();
        IsCrownShield = !isCrownFree;
        OnShield.Invoke();
    }
}

/// <summary>Shows the emblem of the castle's owner on a flag. The node's scale is the emblem's side length.</summary>
public sealed class AI_CastleSiegeFlag : Component
{
    readonly Model _emblem = new() { CastsShadow = false };

    protected override void OnBuild() => Node.Add(_emblem);

    protected override void OnCreate()
    {
        Listen(AI_CastleSiegeManager.OnEmblem, UpdateFlag);
        UpdateFlag();
    }

    void UpdateFlag() => _emblem.Asset = AI_CastleSiegeManager.Emblem;
}

/// <summary>The shield over the crown. Its child nodes are visible while it is up.</summary>
public sealed class AI_CastleSiegeShield : Component, IEventObject
{
    protected override void OnCreate()
    {
        Listen(AI_CastleSiegeManager.OnShield, UpdateState);
        UpdateState();
    }

    void UpdateState()
    {
        foreach (var child in Node.Children) child.Active = AI_CastleSiegeManager.IsCrownShield;
    }
}

/// <summary>Makes a tower shoot at the target that the server sends.</summary>
public sealed class CastleSiegeTower : Component, ITower
{
    /// <summary>The bone at which a shot starts.</summary>
    public string TowerAttackBone { get; set; } = "";

    public void Attack(WorldUnit target)
    {
        var from = Node.Get<Model>()?.Bone(TowerAttackBone) ?? Node;
        var aim = target.GetRootBone();
        SkillEffects.ShowAt("CastleSiegeTower_Attack", from.Position, arrived: shot =>
        {
            if (shot.Get<Projectile>() is not { } projectile)
            {
                PoolManager.Despawn(shot);
                return;
            }
            projectile.FollowTarget = true;
            projectile.Target = aim;
            projectile.Run();
        });
    }
}
