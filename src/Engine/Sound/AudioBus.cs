namespace Talveria.Engine;

/// <summary>A group of sounds that share a volume. All buses are mixed into <see cref="Master"/>.</summary>
public sealed class AudioBus
{
    AudioBus() { }

    public static AudioBus Master { get; } = new();
    public static AudioBus Music { get; } = new();
    public static AudioBus Sound { get; } = new();
    public static AudioBus Ambient { get; } = new();
    public static AudioBus NPCDialog { get; } = new();

    public static IReadOnlyList<AudioBus> All { get; } = [Master, Music, Sound, Ambient, NPCDialog];

    static AudioBus() => Game.OnRestart(static () =>
    {
        foreach (var bus in All) bus.Decibels = 0;
    });

    /// <summary>0 is full volume; -80 and below is silence.</summary>
    public float Decibels { get; set; }

    /// <summary>The volume factor of this bus and the master together.</summary>
    internal float Gain => this == Master ? OwnGain : OwnGain * Master.OwnGain;

    float OwnGain => Decibels <= -80 ? 0 : MathF.Pow(10, Decibels / 20);
}
