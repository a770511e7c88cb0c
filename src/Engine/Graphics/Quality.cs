namespace Talveria.Engine;

/// <summary>
/// The graphics quality. Unless the player has chosen one, a slow machine lowers it step by step: first the details that are
/// missed least, shadows last.
/// </summary>
public sealed record Quality
{
    /// <summary>Samples per pixel for anti-aliasing; 0 for none.</summary>
    public int Samples { get; init; } = 4;

    /// <summary>Whether the finished image is anti-aliased instead, which is cheaper but less precise.</summary>
    public bool SmoothsEdges { get; init; }

    /// <summary>Samples of the shadow map per pixel: 0 for no shadows, 1 for hard ones, 9 for soft ones.</summary>
    public int Shadows { get; init; } = 9;
    public int ShadowMapSize { get; init; } = 2048;
    public bool Bloom { get; init; } = true;

    /// <summary>Tufts, flowers and reeds.</summary>
    public bool Grass { get; init; } = true;

    /// <summary>Width and height of the image, as a fraction of the window's.</summary>
    public float Resolution { get; init; } = 1;

    public static Quality High { get; } = new();
    public static Quality Medium { get; } = new() { Samples = 0, SmoothsEdges = true, Shadows = 1, ShadowMapSize = 1024 };
    public static Quality Low { get; } = new() { Samples = 0, Shadows = 0, Bloom = false, Grass = false };

    /// <summary>The automatic levels, best first.</summary>
    static readonly Quality[] s_levels =
    [
        High,
        new() { Samples = 0, SmoothsEdges = true },
        new() { Samples = 0, SmoothsEdges = true, Bloom = false },
        Medium with { Bloom = false },
        Medium with { Bloom = false, SmoothsEdges = false, Grass = false },
        Medium with { Bloom = false, SmoothsEdges = false, Grass = false, Resolution = 0.7f },
        Low with { Resolution = 0.7f },
    ];

    /// <summary>The player's choice, which holds however slow the frames are; null for the automatic levels.</summary>
    public static Quality? Chosen
    {
        get;
        set
        {
            field = value;
            Begin();
        }
    }

    /// <summary>The player's setting. It multiplies the level's resolution.</summary>
    public static float ResolutionFactor { get; set; } = 1;

    public static Quality Current { get; internal set; } = High;
    public static Signal OnChange { get; } = new();

    // Average frame times in seconds.
    const double Slow = 1 / 28.0, VerySlow = 1 / 14.0, Fast = 1 / 90.0;

    /// <summary>Seconds of slow frames before the next lower level.</summary>
    const double SecondsToLower = 2.5;

    /// <summary>Seconds of fast frames before the next higher level.</summary>
    const double SecondsToRaise = 10;

    /// <summary>Seconds until a level that was too slow is tried again.</summary>
    const double SecondsToRetry = 60;

    /// <summary>The initial level if the CPU draws. A fast CPU raises it.</summary>
    const int SoftwareLevel = 3;

    static int s_level;

    /// <summary>The last level that was too slow; -1 for none.</summary>
    static int s_tooSlow;

    /// <summary>The moving average of the frame time in seconds.</summary>
    static double s_average;

    /// <summary>Seconds on this level, including the waits between frames.</summary>
    static double s_since;

    internal static void Begin()
    {
        s_tooSlow = -1;
        GoTo(Gl.IsSoftware ? SoftwareLevel : 0);
    }

    /// <summary>Adapts the level to the duration of a frame, without the wait for the next one.</summary>
    public static void Observe(double seconds)
    {
        if (Chosen is not null) return;
        // One long frame, as when a scene loads, must not lower the level.
        s_average += (Math.Min(seconds, 0.1) - s_average) * 0.05;
        s_since += Math.Max(seconds, 1 / 60.0);
        if (s_level < s_levels.Length - 1 && s_since > SecondsToLower && s_average > Limit)
        {
            s_tooSlow = s_level;
            GoTo(s_level + 1);
            return;
        }
        var wasTooSlow = s_level - 1 == s_tooSlow && s_since <= SecondsToRetry;
        if (s_level > 0 && s_average < Fast && s_since > SecondsToRaise && !wasTooSlow) GoTo(s_level - 1);
    }

    /// <summary>The average frame time that lowers the level. Players prefer slow frames to coarse pixels, so those come late.</summary>
    static double Limit => s_levels[s_level + 1].Resolution < 1 ? VerySlow : Slow;

    static void GoTo(int level)
    {
        s_level = level;
        s_since = 0;
        s_average = (Slow + Fast) / 2;
        Current = Chosen ?? s_levels[level];
        OnChange.Invoke();
    }
}
