namespace Talveria.Engine;

/// <summary>
/// What the world's picture may cost. Unless the player has chosen, a slow machine draws less of it: what is least missed goes
/// first, the shadows last.
/// </summary>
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

    public static Quality High { get; } = new();
    public static Quality Medium { get; } = new() { Samples = 0, Smooths = true, Shadows = 1, ShadowMapSize = 1024 };
    public static Quality Low { get; } = new() { Samples = 0, Shadows = 0, Bloom = false, Grass = false };

    /// <summary>The steps for slower and slower machines.</summary>
    static readonly Quality[] s_levels =
    [
        High,
        new() { Samples = 0, Smooths = true },
        new() { Samples = 0, Smooths = true, Bloom = false },
        Medium with { Bloom = false },
        Medium with { Bloom = false, Smooths = false, Grass = false },
        Medium with { Bloom = false, Smooths = false, Grass = false, Resolution = 0.7f },
        Low with { Resolution = 0.7f },
    ];

    /// <summary>What the player chose; it holds however slow the frames are. Without a choice the quality follows the machine.</summary>
    public static Quality? Chosen
    {
        get;
        set
        {
            field = value;
            Begin();
        }
    }

    /// <summary>The player's own wish, on top of the level's resolution.</summary>
    public static float ResolutionFactor { get; set; } = 1;

    public static Quality Now { get; internal set; } = High;
    public static Signal OnChange { get; } = new();

    // Seconds that an average frame takes.
    const double Slow = 1 / 28.0, VerySlow = 1 / 14.0, Fast = 1 / 90.0;

    /// <summary>Seconds of slow frames before the next lower level.</summary>
    const double Patience = 2.5;

    /// <summary>Seconds of fast frames before the next higher level.</summary>
    const double Trust = 10;

    /// <summary>Seconds until a level that was too much for the machine is tried again.</summary>
    const double Forgetting = 60;

    /// <summary>The first level where the processor draws. It climbs if there is time.</summary>
    const int SoftwareLevel = 3;

    static int s_level;

    /// <summary>The level that the machine was last too slow for.</summary>
    static int s_tooMuch;

    /// <summary>Seconds that a frame has taken of late.</summary>
    static double s_average;

    /// <summary>Seconds on this level. The wait after a quick frame counts, too.</summary>
    static double s_since;

    internal static void Begin()
    {
        s_tooMuch = -1;
        GoTo(Gl.IsSoftware ? SoftwareLevel : 0);
    }

    /// <summary>Learns how long a frame took, without the wait for the next one.</summary>
    public static void Observe(double seconds)
    {
        if (Chosen is not null) return;
        // One long frame, such as a scene that loads, says nothing.
        s_average += (Math.Min(seconds, 0.1) - s_average) * 0.05;
        s_since += Math.Max(seconds, 1 / 60.0);
        if (s_level < s_levels.Length - 1 && s_since > Patience && s_average > Limit)
        {
            s_tooMuch = s_level;
            GoTo(s_level + 1);
            return;
        }
        var wasTooMuch = s_level - 1 == s_tooMuch && s_since <= Forgetting;
        if (s_level > 0 && s_average < Fast && s_since > Trust && !wasTooMuch) GoTo(s_level - 1);
    }

    /// <summary>Coarse pixels and a world without shadows are worse than slow frames, so they come late.</summary>
    static double Limit => s_levels[s_level + 1].Resolution < 1 ? VerySlow : Slow;

    static void GoTo(int level)
    {
        s_level = level;
        s_since = 0;
        s_average = (Slow + Fast) / 2;
        Now = Chosen ?? s_levels[level];
        OnChange.Invoke();
    }
}
