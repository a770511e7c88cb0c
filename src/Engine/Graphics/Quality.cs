namespace Talveria.Engine;

/// <summary>What the world's picture may cost. On a slow machine it gives way by itself, the dearest and least missed first.</summary>
public sealed record Quality
{
    /// <summary>Samples that smooth the edges; 0 for none.</summary>
    public int Samples { get; init; } = 4;

    /// <summary>Smooths the edges of the finished picture instead, which is cheaper and not as fine.</summary>
    public bool Smooths { get; init; }

    /// <summary>Samples of the shadow map for each point: 0 no shadows, 1 hard ones, 9 soft ones.</summary>
    public int Shadows { get; init; } = 9;
    public int ShadowMapSize { get; init; } = 2048;
    public bool Bloom { get; init; } = true;

    /// <summary>Tufts, flowers and reeds.</summary>
    public bool Grass { get; init; } = true;

    /// <summary>Pixels drawn for each pixel of the window, along one edge.</summary>
    public float Resolution { get; init; } = 1;

    /// <summary>From the finest to the fastest.</summary>
    public static IReadOnlyList<Quality> Levels { get; } =
    [
        new(),
        new() { Samples = 0, Smooths = true },
        new() { Samples = 0, Smooths = true, Shadows = 1, ShadowMapSize = 1024 },
        new() { Samples = 0, Smooths = true, Shadows = 1, ShadowMapSize = 1024, Bloom = false },
        new() { Samples = 0, Shadows = 1, ShadowMapSize = 1024, Bloom = false, Grass = false },
        new() { Samples = 0, Shadows = 0, Bloom = false, Grass = false },
        new() { Samples = 0, Shadows = 0, Bloom = false, Grass = false, Resolution = 0.7f },
    ];

    /// <summary>The level wanted by setting. It is the finest that will be drawn.</summary>
    public static int Level
    {
        get;
        set
        {
            field = Math.Clamp(value, 0, Levels.Count - 1);
            // Where the processor draws, it begins lower and climbs if there is time.
            Now = Levels[s_level = Math.Max(field, Gl.IsSoftware ? 2 : 0)];
        }
    }

    /// <summary>The player's own wish, on top of the level's resolution.</summary>
    public static float ResolutionFactor { get; set; } = 1;

    /// <summary>What is drawn now.</summary>
    public static Quality Now { get; internal set; } = Levels[0];

    /// <summary>Whether it gives way when frames take too long.</summary>
    public static bool Adapts { get; set; } = true;

    const double Slow = 1 / 28.0, VerySlow = 1 / 14.0, Fast = 1 / 90.0, Patience = 2.5, Trust = 10, Forgetting = 60;

    static int s_level, s_tooMuch = -1;
    static double s_average, s_since;

    /// <summary>Learns how long a frame took, waiting aside.</summary>
    internal static void Observe(double seconds)
    {
        if (!Adapts) return;
        // One long frame, such as a scene that loads, says nothing.
        s_average += (Math.Min(seconds, 0.1) - s_average) * 0.05;
        s_since += Math.Max(seconds, 1 / 60.0);
        if (s_level < Levels.Count - 1 && s_since > Patience && s_average > Limit)
        {
            s_tooMuch = s_level;
            Step(1);
        }
        else if (s_average < Fast && s_since > Trust && s_level > Level && (s_level - 1 != s_tooMuch || s_since > Forgetting)) Step(-1);
    }

    /// <summary>Coarse pixels are worse than slow frames, so they come last and late.</summary>
    static double Limit => Levels[s_level + 1].Resolution < Now.Resolution ? VerySlow : Slow;

    static void Step(int by)
    {
        Now = Levels[s_level += by];
        (s_since, s_average) = (0, (Slow + Fast) / 2);
    }
}
