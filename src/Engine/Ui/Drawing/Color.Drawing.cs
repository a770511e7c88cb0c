using SkiaSharp;

namespace Talveria.Engine;

partial record struct Color
{
    public static implicit operator SKColor(Color color) => new(color.R, color.G, color.B, color.A);

    /// <summary>Multiplies the opacity by a factor from 0 to 1.</summary>
    public Color Fade(float factor) => this with { A = (byte)MathF.Round(A * Math.Clamp(factor, 0, 1)) };

    /// <summary>The same colour with an opacity of 0, for the end of a gradient.</summary>
    public Color Transparent() => this with { A = 0 };

    public override string ToString() => $"#{RgbaHex}";

    public static Color Mix(Color from, Color to, float part)
    {
        if (part <= 0) return from;
        if (part >= 1) return to;
        byte Channel(byte a, byte b) => (byte)MathF.Round(a + (b - a) * part);
        return new(Channel(from.R, to.R), Channel(from.G, to.G), Channel(from.B, to.B), Channel(from.A, to.A));
    }
}
