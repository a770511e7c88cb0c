using System.Numerics;
using Talveria.Client.Map;
using static Talveria.Client.Foundation.ObjectUtil;

namespace Talveria.Client.Combat;

/// <summary>Spawns the effects that make up a skill. They despawn by themselves. An empty name or a null node shows nothing.</summary>
public static class SkillEffects
{
    /// <summary>The most effects that a template can spawn at once.</summary>
    const int MAX_COUNT = 64;

    static readonly Dictionary<string, string> s_bundles = [];

    [RunAtStart]
    static void RegisterParts()
    {
        Template.RegisterKinds<SkillTemplate>();
        Template.RegisterKinds<SkillMotion>();
        Template.Register<SkillEffect_284>();
        Template.Register<Arrow>();
        Template.Register<Projectile>();
    }

    public static void Show(string asset, AsyncData place, Action<Node>? arrived = null)
    {
        if (asset == "") return;
        if (!s_bundles.TryGetValue(asset, out var bundle)) s_bundles[asset] = bundle = AssetBundleID.GetSkillEffectBundle(asset);
        RCManagerAsync.LoadSceneObjectAsset(bundle, asset, place, arrived is null ? null : Found(arrived));

        static Action<Node?> Found(Action<Node> arrived) => effect =>
        {
            // If the node that it follows is already gone, the effect has returned to its pool.
            if (effect is { Active: true }) arrived(effect);
        };
    }

    public static void ShowAt(string asset, Vector3 position, Quaternion? rotation = null, Action<Node>? arrived = null) =>
        Show(asset, new AsyncData { Position = position, Rotation = rotation ?? Quaternion.Identity }, arrived);

    /// <summary>Shows an effect that follows a node, and despawns when the node is gone.</summary>
    public static void ShowOn(string asset, Node? leader, Action<Node>? arrived = null)
    {
        if (leader is not null) Show(asset, new AsyncData { Parent = leader, Follow = true }, arrived);
    }

    /// <summary>Starts the lightning of a loaded effect towards a node.</summary>
    public static Action<Node> AimLightning(Node target) => effect =>
    {
        if (effect.GetBelow<LighteningScript>() is not { } bolt) return;
        bolt.Target = target;
        bolt.StartProcess();
    };

    /// <summary>Makes the homing particles of a loaded effect fly to a node.</summary>
    public static Action<Node> AimParticles(Node? target) => effect =>
    {
        if (target is not { ActiveInTree: true, IsDestroyed: false }) return;
        foreach (var homing in effect.All<ParticleHoming>()) homing.Target = target;
    };

    public static int LimitCount(int count) => Math.Clamp(count, 0, MAX_COUNT);

    public static Quaternion RandomYawRotation() => YawRotation(RandomWithin(180));
}

/// <summary>Moves a pooled node. The movement ends when the node returns to its pool, so it does not affect the next use.</summary>
sealed class Mover : Component
{
    Func<float, float, bool>? _step;
    float _age;

    /// <param name="step">Gets the seconds since the start and since the last frame. Returns false to end the movement.</param>
    public static void Steer(Node node, Func<float, float, bool> step)
    {
        var mover = node.GetOrAdd<Mover>();
        mover._step = step;
        mover._age = 0;
        mover.Enabled = true;
    }

    protected override void OnUpdate()
    {
        var seconds = (float)Game.Clock.Delta;
        _age += seconds;
        if (_step?.Invoke(_age, seconds) != true) Enabled = false;
    }

    protected override void OnDisable() => _step = null;
}
