using System.Numerics;
using Talveria.Client.Map;
using static Talveria.Client.Foundation.ObjectUtil;

namespace Talveria.Client.Combat;

/// <summary>Shows the effects that make up a skill. They end by themselves. An empty name, or a node that is absent, shows nothing.</summary>
public static class SkillEffects
{
    /// <summary>The most pieces that a template can ask for at once.</summary>
    const int MOST = 64;

    static readonly Dictionary<string, string> s_bundles = [];

    [Wakes]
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
            // An effect whose leader has gone meanwhile is back in its pool already.
            if (effect is { Active: true }) arrived(effect);
        };
    }

    public static void ShowAt(string asset, Vector3 position, Quaternion? rotation = null, Action<Node>? arrived = null) =>
        Show(asset, new AsyncData { Position = position, Rotation = rotation ?? Quaternion.Identity }, arrived);

    /// <summary>Shows an effect that stays with a node, and ends when the node is gone.</summary>
    public static void ShowOn(string asset, Node? leader, Action<Node>? arrived = null)
    {
        if (leader is not null) Show(asset, new AsyncData { Parent = leader, Follow = true }, arrived);
    }

    /// <summary>Makes a bolt reach for a node, once the bolt has arrived.</summary>
    public static Action<Node> Striking(Node target) => effect =>
    {
        if (effect.GetBelow<LighteningScript>() is not { } bolt) return;
        bolt.Target = target;
        bolt.StartProcess();
    };

    /// <summary>Makes the pieces of a swarm fly to a node, once the swarm has arrived.</summary>
    public static Action<Node> Seeking(Node? target) => effect =>
    {
        if (target is not { ActiveInTree: true, IsDestroyed: false }) return;
        foreach (var homing in effect.All<ParticleHoming>()) homing.Target = target;
    };

    public static int Few(int count) => Math.Clamp(count, 0, MOST);

    public static Quaternion AnyHeading() => Heading(Within(180));
}

/// <summary>Moves a thing that came from a pool. It lets go when the thing returns to the pool, so it never drags the thing's next user along.</summary>
sealed class Mover : Component
{
    Func<float, float, bool>? _step;
    float _age;

    /// <param name="step">Gets the seconds since the start and those of this frame; false ends it.</param>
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
