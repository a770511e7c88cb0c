namespace Talveria.Client.Map;

/// <summary>Plays a sound when its node becomes visible, once or repeatedly.</summary>
public sealed class EnvironmentSound : Component
{
    public string ClipAsset { get; set; } = "";
    public bool Loop { get; set; }

    /// <summary>The shortest time from one start of the sound to the next, in seconds.</summary>
    public float LoopDelay { get; set; }

    /// <summary>The longest time.</summary>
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
            // Without a delay, the clip is requested every frame. PlayClip ignores the request while it is still playing.
            yield return pause > 0 ? Wait.Seconds(pause) : Wait.Frame;
        }
    }
}

/// <summary>Plays a sound several times when its node becomes visible.</summary>
public sealed class SoundRepeat : Component
{
    public string AssetName { get; set; } = "";
    public float Delay { get; set; }
    public int Count { get; set; }

    /// <summary>Seconds from one start of the sound to the next.</summary>
    public float RepeatFrequency { get; set; }

    /// <summary>Restarts the sound if it is still playing.</summary>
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
