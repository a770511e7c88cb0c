using System.Numerics;
using Talveria.Client.Map;
using static Talveria.Client.Foundation.ObjectUtil;

namespace Talveria.Client.Combat;

/// <summary>The moves that skills are shown with. What they bring looks after itself; an empty name or an absent node brings nothing.</summary>
public static class SkillEffects
{
    /// <summary>More pieces than this a template cannot ask for at once.</summary>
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
            // One whose leader has gone meanwhile is back in its pool already.
            if (effect is { Active: true }) arrived(effect);
        };
    }

    public static void ShowAt(string asset, Vector3 position, Quaternion? rotation = null, Action<Node>? arrived = null) =>
        Show(asset, new AsyncData { Position = position, Rotation = rotation ?? Quaternion.Identity }, arrived);

    /// <summary>It stays with a node, and ends when that is gone.</summary>
    public static void ShowOn(string asset, Node? leader, Action<Node>? arrived = null)
    {
        if (leader is not null) Show(asset, new AsyncData { Parent = leader, Follow = true }, arrived);
    }

    /// <summary>For the arrival of a bolt: it reaches for a node.</summary>
    public static Action<Node> Striking(Node target) => effect =>
    {
        if (effect.GetBelow<LighteningScript>() is not { } bolt) return;
        bolt.Target = target;
        bolt.StartProcess();
    };

    /// <summary>For the arrival of a swarm: its pieces fly to a node.</summary>
    public static Action<Node> Seeking(Node? target) => effect =>
    {
        if (target is not { ActiveInTree: true, IsDestroyed: false }) return;
        foreach (var homing in effect.All<ParticleHoming>()) homing.Target = target;
    };

    public static int Few(int count) => Math.Clamp(count, 0, MOST);

    public static Quaternion AnyHeading() => Heading(Within(180));
}

/// <summary>Moves a thing from a pool for somebody else. It lets go when the thing returns there, so it never drags what was handed out again.</summary>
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
        if (_step?.Invoke(_age += seconds, seconds) != true) Enabled = false;
    }

    protected override void OnDisable() => _step = null;
}
