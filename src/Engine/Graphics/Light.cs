using System.Numerics;

namespace Talveria.Engine;

/// <summary>Sun, sky, fog and post-processing. The defaults make a clear day. The light that was enabled last is the scene's.</summary>
public sealed class Light : Component
{
    static readonly List<Light> s_all = [];
    static readonly Light s_day = new();

    static Light() => Game.OnRestart(s_all.Clear);

    public static Light Current => s_all.Count > 0 ? s_all[^1] : s_day;

    /// <summary>The direction from the ground to the sun.</summary>
    public Vector3 Sun { get; set; } = new(-0.36f, 0.80f, -0.66f);
    public Color SunColor { get; set; } = new(0xff, 0xe3, 0xb4);
    public float SunStrength { get; set; } = 1.62f;

    /// <summary>Ambient light from above.</summary>
    public Color SkyColor { get; set; } = new(0xa3, 0xbd, 0xea);

    /// <summary>Ambient light from below.</summary>
    public Color GroundColor { get; set; } = new(0x86, 0x70, 0x6c);
    public float Ambient { get; set; } = 0.60f;

    public Color FogColor { get; set; } = new(0xa9, 0xcb, 0xe0);

    /// <summary>The distances where the fog begins and where it is thickest, and its greatest opacity.</summary>
    public Vector3 Fog { get; set; } = new(24, 84, 0.75f);

    public float Bloom { get; set; } = 0.50f;
    public float Vignette { get; set; } = 0.25f;

    /// <summary>Multiplies the glow of props, such as windows, which are paler by day.</summary>
    public float Glow { get; set; } = 0.6f;

    public Color SkyTop { get; set; } = new(0x6f, 0x9c, 0xba);
    public Color SkyHorizon { get; set; } = new(0xdc, 0xdc, 0xcf);

    /// <summary>Whether props are covered with snow.</summary>
    public bool Snow { get; set; }

    /// <summary>1 for the usual breeze.</summary>
    public float Wind { get; set; } = 1;

    protected internal override void OnEnable() => s_all.Add(this);
    protected internal override void OnDisable() => s_all.Remove(this);
}

/// <summary>Converts between sRGB colours and linear light.</summary>
public static class Linear
{
    static readonly float[] s_values =
    [
        .. Enumerable.Range(0, 256).Select(static i => i / 255f)
            .Select(static c => c <= 0.04045f ? c / 12.92f : MathF.Pow((c + 0.055f) / 1.055f, 2.4f)),
    ];

    public static Color ToColor(Vector3 linear)
    {
        return new(Channel(linear.X), Channel(linear.Y), Channel(linear.Z));

        static byte Channel(float c)
        {
            var bent = c <= 0.0031308f ? c * 12.92f : 1.055f * MathF.Pow(c, 1 / 2.4f) - 0.055f;
            return (byte)(Math.Clamp(bent, 0, 1) * 255 + 0.5f);
        }
    }

    public static Vector3 ToLinear(this Color color) => new(s_values[color.R], s_values[color.G], s_values[color.B]);
}
