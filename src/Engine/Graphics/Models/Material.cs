using System.Numerics;

namespace Talveria.Engine;

/// <summary>
/// How a surface is drawn, by named properties. "_BaseColor", "_Color" and "_ElementColor" tint it; "_Alpha" and "_Opacity" make it
/// transparent; "_Level", up to 15, is the shine of upgraded gear; "_isExcelent" and "_isAncient" add a coloured glow. Other properties
/// are stored without any effect.
/// </summary>
public sealed class Material
{
    readonly Dictionary<string, Vector4> _values;

    internal Material(string name, Dictionary<string, Vector4> values) => (Name, _values) = (name, values);

    public Material(string name) : this(name, []) { }

    public string Name { get; set; }

    /// <summary>The kind of material. If it ends in "Additive", the surface adds light and covers nothing.</summary>
    public string ShaderName
    {
        get;
        set
        {
            field = value;
            Version++;
        }
    } = "";

    /// <summary>Grows with every change.</summary>
    internal int Version { get; private set; }

    public void Set(string property, float value) => Set(property, new Vector4(value));
    public void Set(string property, Color value) => Set(property, new Vector4(value.R, value.G, value.B, value.A) / 255);

    public void Set(string property, Vector4 value)
    {
        if (_values.TryGetValue(property, out var old) && old == value) return;
        _values[property] = value;
        Version++;
    }

    public Vector4? Get(string property) => _values.TryGetValue(property, out var value) ? value : null;

    // Values for the renderer

    internal Vector3 Tint => TintOf("_BaseColor") * TintOf("_Color") * TintOf("_ElementColor");
    internal float Opacity => Math.Clamp((Get("_Alpha")?.X ?? 1) * (Get("_Opacity")?.X ?? 1), 0, 1);
    internal float Shine => Math.Clamp((Get("_Level")?.X ?? 0) / 15, 0, 1);
    internal bool IsAdditive => ShaderName.EndsWith("Additive", StringComparison.Ordinal);

    /// <summary>The glow of ancient gear is blue, that of excellent gear green.</summary>
    internal Vector3 Aura
    {
        get
        {
            if (Get("_isAncient")?.X > 0) return new(0.02f, 0.15f, 0.5f);
            if (Get("_isExcelent")?.X > 0) return new(0.015f, 0.38f, 0.09f);
            return default;
        }
    }

    /// <summary>A property's colour in linear light, approximated by its square.</summary>
    Vector3 TintOf(string property) => Get(property) is { } color ? new Vector3(color.X * color.X, color.Y * color.Y, color.Z * color.Z) : Vector3.One;
}
