using System.Numerics;

namespace Talveria.Engine;

/// <summary>
/// How the faces of one surface are drawn, by named properties. "_BaseColor", "_Color" and "_ElementColor" tint; "_Alpha" and
/// "_Opacity" make it clear; "_Level", up to 15, is the shine of upgraded gear; "_isExcelent" and "_isAncient" give it a light of
/// its own. Other names are kept for whoever asks.
/// </summary>
public sealed class Material
{
    readonly Dictionary<string, Vector4> _values;

    internal Material(string name, Dictionary<string, Vector4> values) => (Name, _values) = (name, values);

    public Material(string name) : this(name, []) { }

    public string Name { get; set; }

    /// <summary>The kind of material, which tells the game what it may do with it. One that ends in "Additive" adds light and covers nothing.</summary>
    public string ShaderName
    {
        get;
        set
        {
            field = value;
            Version++;
        }
    } = "";

    /// <summary>Counts the changes.</summary>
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

    // What the renderer takes from it

    internal Vector3 Tint => TintOf("_BaseColor") * TintOf("_Color") * TintOf("_ElementColor");
    internal float Opacity => Math.Clamp((Get("_Alpha")?.X ?? 1) * (Get("_Opacity")?.X ?? 1), 0, 1);
    internal float Shine => Math.Clamp((Get("_Level")?.X ?? 0) / 15, 0, 1);
    internal bool IsAdditive => ShaderName.EndsWith("Additive", StringComparison.Ordinal);

    /// <summary>The gear's own light: deep blue for the ancient, green for the excellent.</summary>
    internal Vector3 Aura
    {
        get
        {
            if (Get("_isAncient")?.X > 0) return new(0.02f, 0.15f, 0.5f);
            if (Get("_isExcelent")?.X > 0) return new(0.015f, 0.38f, 0.09f);
            return default;
        }
    }

    /// <summary>A property's colour as linear light, which its square comes close to.</summary>
    Vector3 TintOf(string property) => Get(property) is { } color ? new Vector3(color.X * color.X, color.Y * color.Y, color.Z * color.Z) : Vector3.One;
}
