namespace Talveria.Client.Map;

/// <summary>A mark on the ground that may pulse.</summary>
public sealed class DecalController : Component
{
    List<Decal> _decals = [];
    double _began;

    /// <summary>The mark as it lies on the ground.</summary>
    public Node? DecalObj { get; set; }

    /// <summary>Takes its place on maps that hang in the air, if there is one.</summary>
    public Node? DecalQuad { get; set; }

    public bool IsOpacity { get; set; }

    /// <summary>Seconds from one end of the range to the other.</summary>
    public float OpacityDuration { get; set; } = 1;
    public System.Numerics.Vector2 OpacityRange { get; set; } = new(0, 1);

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
        var part = 0.5f - 0.5f * MathF.Cos((float)(Game.Clock.Now - _began) / OpacityDuration * MathF.PI);
        var opacity = (byte)(255 * Math.Clamp(float.Lerp(OpacityRange.X, OpacityRange.Y, part), 0, 1));
        foreach (var decal in _decals) decal.Color = decal.Color with { A = opacity };
    }
}
