namespace Talveria.Client.Assets;

/// <summary>An effect on a monster's bone.</summary>
/// <param name="DestroyOnDie">Not used.</param>
/// <param name="ModelCommon">Whether the effect is also for all monsters whose model has this id.</param>
/// <param name="ApplyOnChild">Whether all bones below get the effect, too.</param>
public sealed record MonsterEffect(ushort Id, string Effect, string Node, bool DestroyOnDie, bool ModelCommon, bool ApplyOnChild)
{
    public static MonsterEffect Read(LineReader line) =>
        new(line.GetUInt16(), $"Effect_{line.GetInt32()}", line.GetString(), line.GetBool(), line.GetBool(), line.GetBool());
}

/// <summary>The sounds of a monster model, by action.</summary>
public sealed class MonsterSound
{
    public List<string> Idle { get; } = [];
    public List<string> Attack { get; } = [];
    public List<string> Interrupt { get; } = [];
    public List<string> Die { get; } = [];
    public List<string> Move { get; } = [];

    /// <summary>Sounds by skill id.</summary>
    public SortedList<int, string> SpecialAttack { get; } = [];

    public static MonsterSound Read(LineReader line)
    {
        var sound = new MonsterSound();
        // Skips the key.
        line.Skip(1);
        while (!line.IsEmpty())
        {
            var kind = line.GetString();
            var clip = line.GetString();
            if (kind == "AttackSpecial") sound.SpecialAttack.Add(line.GetInt32(), clip);
            else sound.Of(kind)?.Add(clip);
        }
        return sound;
    }

    List<string>? Of(string kind) => kind switch
    {
        "Idle" => Idle,
        "Attack" => Attack,
        "Interrupt" => Interrupt,
        "Die" => Die,
        "Move" => Move,
        _ => null,
    };
}
