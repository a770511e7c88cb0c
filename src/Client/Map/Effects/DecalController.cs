namespace Talveria.Client.Map;

/// <summary>A mark on the ground that may pulse.</summary>
public sealed class DecalController : Component
{
    List<Decal> _decals = [];
    double _began;

    /// <summary>The mark as it lies on the ground.</summary>
    public Node? DecalObj { get; set; }

    /// <summary>Takes the mark's place on maps that hang in the air.</summary>
    public Node? DecalQuad { get; set; }

    /// <summary>Whether the opacity pulses.</summary>
    public bool IsOpacity { get; set; }

    /// <summary>Seconds from one end of the range to the other.</summary>
    public float OpacityDuration { get; set; } = 1;
    public System.Numerics.Vector2 OpacityRange { get; set; } = new(0, 1);

    public void SetColor(Color color)
    {
        foreach (var decal in _decals) decal.Color = color;
    }

    protected override void OnCreate()
    {
        _decals = Node.All<Decal>();
        Listen(WorldManager.OnLoadMapFinished, _ => ChooseMark());
    }

    protected override void OnEnable()
    {
        _began = Game.Clock.Now;
        ChooseMark();
    }

    void ChooseMark()
    {
        if (DecalObj is null || DecalQuad is null) return;
        DecalQuad.Active = WorldData.IsFlyZone();
        DecalObj.Active = !DecalQuad.Active;
    }

    protected override void OnUpdate()
    {
        if (!IsOpacity) return;
        var opacity = Pulse(_began, OpacityDuration, OpacityRange.X, OpacityRange.Y);
        foreach (var decal in _decals) decal.Color = decal.Color with { A = opacity };
    }

    /// <summary>An opacity that swings softly between two shares, and takes so many seconds from one to the other.</summary>
    internal static byte Pulse(double began, float seconds, float low, float high)
    {
        var angle = (float)(Game.Clock.Now - began) / seconds * MathF.PI;
        var share = float.Lerp(low, high, 0.5f - 0.5f * MathF.Cos(angle));
        return (byte)(255 * Math.Clamp(share, 0, 1));
    }
}

/// <summary>Colours the decal beside it, and may let it pulse. Every decal hugs the ground by itself.</summary>
public sealed class SimpleDecal : Component
{
    Decal? _decal;
    double _began;

    /// <summary>Whether the opacity pulses.</summary>
    public bool Opacity { get; set; }

    /// <summary>Seconds from one end of the range to the other.</summary>
    public float OpacityTime { get; set; } = 1;
    public float MinAlpha { get; set; } = 0.5f;
    public float MaxAlpha { get; set; } = 1;

    public void SetColor(Color color) => _decal?.Color = color;

    protected override void OnCreate() => _decal = Node.Get<Decal>();
    protected override void OnEnable() => _began = Game.Clock.Now;

    protected override void OnUpdate()
    {
        if (Opacity) _decal?.Color = _decal.Color with { A = DecalController.Pulse(_began, OpacityTime, MinAlpha, MaxAlpha) };
    }
}
