using Talveria.Client.World;

namespace Talveria.Client.Map;

/// <summary>Pulses the camera once when its node becomes visible.</summary>
public sealed class BeatIt : Component
{
    protected override void OnEnable() => ViewportManager.BeatCamera.Invoke(false, false);
}

/// <summary>Shakes the camera when its node becomes visible.</summary>
public sealed class ShakeIt : Component
{
    public float Delay { get; set; }
    public float RepeatTime { get; set; }

    /// <summary>How often the camera shakes; 0 for once.</summary>
    public int RepeatCount { get; set; }

    protected override void OnEnable()
    {
        if (RepeatCount > 0 && RepeatTime > 0) Run(Repeat());
        else if (Delay > 0) Later(Delay, ViewportManager.ShakeCamera.Invoke);
        else ViewportManager.ShakeCamera.Invoke();
    }

    IEnumerator<Wait> Repeat()
    {
        // By the rules of the game, the total time includes the delay.
        var end = Game.Clock.Now + RepeatTime * RepeatCount;
        if (Delay > 0) yield return Wait.Seconds(Delay);
        while (Game.Clock.Now < end)
        {
            ViewportManager.ShakeCamera.Invoke();
            yield return Wait.Seconds(RepeatTime);
        }
    }
}
