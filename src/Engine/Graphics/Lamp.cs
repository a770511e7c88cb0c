using System.Numerics;

namespace Talveria.Engine;

/// <summary>A point light at its node. It lights only models that can move.</summary>
public sealed class Lamp : Component
{
    static readonly List<Lamp> s_all = [];

    Vector3 _place;

    static Lamp() => Game.OnRestart(s_all.Clear);

    /// <summary>Linear red, green and blue.</summary>
    public Vector3 Color { get; set; } = new(1, 0.60f, 0.20f);
    public float Strength { get; set; } = 1.15f;
    public float Reach { get; set; } = 5.4f;

    protected internal override void OnEnable() => s_all.Add(this);
    protected internal override void OnDisable() => s_all.Remove(this);

    /// <summary>Caches the positions of all lamps for <see cref="LightAt"/>, because only the main thread may ask a node for its position.</summary>
    internal static void LocateAll()
    {
        foreach (var lamp in s_all) lamp._place = lamp.Node.Position;
    }

    /// <summary>The light of all lamps at a point, those of the map included. Thread-safe.</summary>
    internal static Vector3 LightAt(Vector3 place)
    {
        var sum = Props.Current?.Lamps?.LightAt(place) ?? default;
        foreach (var lamp in s_all) sum += LightOf(lamp._place, lamp.Color * lamp.Strength, lamp.Reach, place);
        return sum;
    }

    internal static Vector3 LightOf(Vector3 lamp, Vector3 color, float reach, Vector3 place)
    {
        var distance = (lamp - place).LengthSquared();
        if (distance >= reach * reach) return Vector3.Zero;
        var near = 1 - MathF.Sqrt(distance) / reach;
        return color * (near * near);
    }
}
