namespace Talveria.Client.Map;

/// <summary>A place that can be heard whenever it shows: once, or again and again after pauses.</summary>
public sealed class EnvironmentSound : Component
{
    public string ClipAsset { get; set; } = "";
    public bool Loop { get; set; }

    /// <summary>Seconds from one to the next, at least and at most.</summary>
    public float LoopDelay { get; set; }
    public float LoopDelayMax { get; set; }

    protected override void OnEnable()
    {
        if (Loop) Run(Repeat());
        else AudioManager.PlayClip(ClipAsset);
    }

    IEnumerator<Wait> Repeat()
    {
        while (true)
        {
            AudioManager.PlayClip(ClipAsset);
            var pause = LoopDelay + Math.Max(0, LoopDelayMax - LoopDelay) * Game.Random.NextSingle();
            // Without a pause the clip begins again as soon as it has ended: one that still plays is left alone.
            yield return pause > 0 ? Wait.Seconds(pause) : Wait.Frame;
        }
    }
}

/// <summary>Sounds a number of times whenever it shows.</summary>
public sealed class SoundRepeat : Component
{
    public string AssetName { get; set; } = "";
    public float Delay { get; set; }
    public int Count { get; set; }

    /// <summary>Seconds from one sound to the next.</summary>
    public float RepeatFrequency { get; set; }

    /// <summary>Begins anew even while the last one is still heard.</summary>
    public bool Force { get; set; } = true;

    protected override void OnEnable() => Run();

    public void Run()
    {
        if (AssetName != "") Run(Repeat());
    }

    IEnumerator<Wait> Repeat()
    {
        if (Delay > 0) yield return Wait.Seconds(Delay);
        for (var i = 0; i < Count; i++)
        {
            AudioManager.PlayClip(new AudioEventData(AssetName, Force: Force));
            yield return Wait.Seconds(RepeatFrequency);
        }
    }
}
