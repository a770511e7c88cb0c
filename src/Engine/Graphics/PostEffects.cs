using System.Numerics;

namespace Talveria.Engine;

/// <summary>Full-screen effects that the game sets, such as a red border as a warning, blindness, or the player's gamma.</summary>
public static class PostEffects
{
    static PostEffects() => Game.OnRestart(static () =>
    {
        Bloom = true;
        Gamma = 0;
        Vignette = null;
        Aberration = false;
    });

    /// <summary>A coloured border: how far it reaches inwards, and how softly it fades.</summary>
    public readonly record struct Edge(Color Color, float Intensity, float Smoothness);

    public static bool Bloom { get; set; } = true;

    /// <summary>0 changes nothing. Negative values darken the image, positive ones brighten it.</summary>
    public static float Gamma { get; set; }

    public static Edge? Vignette { get; set; }

    /// <summary>Separates the colours towards the edges of the screen, as while the player's character is stunned.</summary>
    public static bool Aberration { get; set; }

    internal static bool AreOn => Gamma != 0 || Vignette is not null || Aberration;

    internal static void Apply(Shader shader)
    {
        var edge = Vignette ?? default;
        shader.Set("edge", new Vector4(edge.Color.R, edge.Color.G, edge.Color.B, edge.Color.A) / 255);
        shader.Set("effects", new Vector4(edge.Intensity, Math.Max(0.01f, edge.Smoothness), 1 / Math.Max(0.1f, 1 + Gamma), Aberration ? 0.0044f : 0));
    }
}
