namespace Talveria.Engine;

/// <summary>A group of sounds with one volume. All lead into <see cref="Master"/>.</summary>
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

    /// <summary>What is left of a sound's strength behind this bus and the master.</summary>
    internal float Gain => this == Master ? Own : Own * Master.Own;

    float Own => Decibels <= -80 ? 0 : MathF.Pow(10, Decibels / 20);
}
