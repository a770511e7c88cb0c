namespace Talveria.Client.Map;

/// <summary>Colours the decals of an effect, and can pulse their opacity.</summary>
public sealed class DecalController : Component
{
    List<Decal> _decals = [];
    double _began;

    /// <summary>The decal that follows the ground.</summary>
    public Node? DecalObj { get; set; }

    /// <summary>The flat image that replaces the decal on maps without ground.</summary>
    public Node? DecalQuad { get; set; }

    /// <summary>Whether the opacity pulses.</summary>
    public bool IsOpacity { get; set; }

    /// <summary>Seconds from the lowest to the highest opacity.</summary>
    public float OpacityDuration { get; set; } = 1;
    public System.Numerics.Vector2 OpacityRange { get; set; } = new(0, 1);

    public void SetColor(Color color)
    {
        foreach (var decal in _decals) decal.Color = color;
    }

    protected override void OnCreate()
    {
        _decals = Node.All<Decal>();
        Listen(WorldManager.OnLoadMapFinished, _ => ChooseDecal());
    }

    protected override void OnEnable()
    {
        _began = Game.Clock.Now;
        ChooseDecal();
    }

    void ChooseDecal()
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

    /// <summary>Returns an opacity that oscillates between two fractions. <paramref name="seconds"/> is the time from one to the other.</summary>
    internal static byte Pulse(double began, float seconds, float low, float high)
    {
        var angle = (float)(Game.Clock.Now - began) / seconds * MathF.PI;
        var share = float.Lerp(low, high, 0.5f - 0.5f * MathF.Cos(angle));
        return (byte)(255 * Math.Clamp(share, 0, 1));
    }
}

/// <summary>Colours the decal on the same node, and can pulse its opacity.</summary>
public sealed class SimpleDecal : Component
{
    Decal? _decal;
    double _began;

    /// <summary>Whether the opacity pulses.</summary>
    public bool Opacity { get; set; }

    /// <summary>Seconds from the lowest to the highest opacity.</summary>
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
