namespace Talveria.Engine;

/// <summary>What the world's picture may cost.</summary>
public static class Quality
{
    /// <summary>Samples of the shadow map for each point: 0 no shadows, 1 hard ones, 9 soft ones.</summary>
    public static int Shadows { get; set; } = 9;
    public static int ShadowMapSize { get; set; } = 2048;
    public static bool Bloom { get; set; } = true;

    /// <summary>Pixels drawn for each pixel of the window, along one edge.</summary>
    public static float Resolution { get; set; } = 1;

    /// <summary>Samples that smooth the edges; 0 for none.</summary>
    public static int Samples { get; set; } = 4;
}
