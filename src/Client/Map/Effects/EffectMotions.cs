using System.Numerics;

namespace Talveria.Client.Map;

/// <summary>Turns its node towards the world's camera.</summary>
public sealed class LookAtCamera : Component
{
    protected override void OnLateUpdate()
    {
        if (CameraManager.CameraTransform is { } camera) Node.LookAt(camera.Position);
    }
}

/// <summary>Keeps its node on the ground.</summary>
public sealed class KeepAboveTerrain : Component
{
    Vector3? _lastPosition;

    protected override void OnEnable() => _lastPosition = null;

    protected override void OnUpdate()
    {
        if (Node.Position != _lastPosition) _lastPosition = Node.Position = WorldManager.GetHeight(Node.Position);
    }
}

/// <summary>Swings its node back and forth about the vertical axis.</summary>
public sealed class PingPong1DEffect : Component
{
    /// <summary>Degrees to each side.</summary>
    public float Angle { get; set; } = 60;

    /// <summary>Degrees per second.</summary>
    public float Speed { get; set; } = 50;

    protected override void OnUpdate() => Node.LocalRotation = ObjectUtil.YawRotation(PingPong(Game.Clock.Now * Speed, -Angle, Angle));

    /// <summary>Returns a number that moves from min to max and back as the value grows.</summary>
    public static float PingPong(double value, float min, float max)
    {
        var range = max - min;
        if (range <= 0) return min;
        var offset = Math.Abs(value) % (2 * range);
        return min + (float)(offset < range ? offset : 2 * range - offset);
    }
}

/// <summary>Moves its node up and down.</summary>
public sealed class SinNoise1DEffect : Component
{
    public float HeightScale { get; set; } = 0.05f;
    public float XScale { get; set; } = 2;

    protected override void OnUpdate() =>
        Node.LocalPosition = Node.LocalPosition with { Y = HeightScale * (float)Math.Sin(Game.Clock.Now * XScale) };
}

/// <summary>Fades an object out and destroys it.</summary>
public sealed class Fade : Component
{
    /// <summary>Opacity lost per second.</summary>
    const float SPEED = 3;

    List<Model> _models = [];

    /// <summary>The object that fades; null for the component's own node.</summary>
    public Node? Prefab { get; set; }
    public bool FadeEnabled { get; set; }
    public float WaitSeconds { get; set; } = 0.1f;
    public float StartingAlpha { get; set; } = 1;
    public float MinAlpha { get; set; }

    protected override void OnStart()
    {
        _models = (Prefab ?? Node).All<Model>();
        SetAlpha(StartingAlpha);
        if (FadeEnabled) Run(FadeAll());
    }

    IEnumerator<Wait> FadeAll()
    {
        yield return Wait.Seconds(WaitSeconds);
        for (var alpha = StartingAlpha; alpha > MinAlpha; alpha -= SPEED * (float)Game.Clock.Delta)
        {
            SetAlpha(alpha);
            yield return Wait.Frame;
        }
        (Prefab ?? Node).Destroy();
    }

    void SetAlpha(float value)
    {
        foreach (var model in _models) model.Opacity = value;
    }
}
