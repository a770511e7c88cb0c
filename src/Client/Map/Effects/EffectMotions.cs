using System.Numerics;

namespace Talveria.Client.Map;

/// <summary>Turns its node towards the camera of the world.</summary>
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
    Vector3? _stood;

    protected override void OnEnable() => _stood = null;

    protected override void OnUpdate()
    {
        if (Node.Position != _stood) _stood = Node.Position = WorldManager.GetHeight(Node.Position);
    }
}

/// <summary>Swings its node to and fro about the vertical.</summary>
public sealed class PingPong1DEffect : Component
{
    /// <summary>Degrees to each side.</summary>
    public float Angle { get; set; } = 60;

    /// <summary>Degrees a second.</summary>
    public float Speed { get; set; } = 50;

    protected override void OnUpdate() => Node.LocalRotation = ObjectUtil.Heading(PingPong(Game.Clock.Now * Speed, -Angle, Angle));

    /// <summary>Runs from the lower to the upper end and back, as the value grows.</summary>
    public static float PingPong(double value, float min, float max)
    {
        var way = max - min;
        if (way <= 0) return min;
        var place = Math.Abs(value) % (2 * way);
        return min + (float)(place < way ? place : 2 * way - place);
    }
}

/// <summary>Lets its node bob up and down.</summary>
public sealed class SinNoise1DEffect : Component
{
    public float HeightScale { get; set; } = 0.05f;
    public float XScale { get; set; } = 2;

    protected override void OnUpdate() =>
        Node.LocalPosition = Node.LocalPosition with { Y = HeightScale * (float)Math.Sin(Game.Clock.Now * XScale) };
}

/// <summary>Lets an object fade away, and ends it.</summary>
public sealed class Fade : Component
{
    /// <summary>Opacity lost in a second.</summary>
    const float SPEED = 3;

    List<Model> _models = [];

    /// <summary>The object that fades; without one it is the own node.</summary>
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
