using System.Numerics;

namespace Talveria.Engine;

/// <summary>Changes to the whole picture that the game asks for: a warning, blindness, a blow to the head, the player's own gamma.</summary>
public static class PostEffects
{
    static PostEffects() => Game.OnRestart(static () =>
    {
        Bloom = true;
        Gamma = 0;
        Vignette = null;
        Aberration = false;
    });

    /// <summary>A coloured edge: how far it reaches in, and how softly.</summary>
    public readonly record struct Edge(Color Color, float Intensity, float Smoothness);

    public static bool Bloom { get; set; } = true;

    /// <summary>0 leaves the picture as it is; below it gets darker, above lighter.</summary>
    public static float Gamma { get; set; }

    public static Edge? Vignette { get; set; }

    /// <summary>Colours part towards the edges, by so little that the ground can still be read.</summary>
    public static bool Aberration { get; set; }

    internal static bool AreOn => Gamma != 0 || Vignette is not null || Aberration;

    internal static void Apply(Shader shader)
    {
        var edge = Vignette ?? default;
        shader.Set("edge", new Vector4(edge.Color.R, edge.Color.G, edge.Color.B, edge.Color.A) / 255);
        shader.Set("effects", new Vector4(edge.Intensity, Math.Max(0.01f, edge.Smoothness), 1 / Math.Max(0.1f, 1 + Gamma), Aberration ? 0.0044f : 0));
    }
}
