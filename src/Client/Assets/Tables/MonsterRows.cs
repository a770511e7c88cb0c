namespace Talveria.Client.Assets;

/// <summary>An effect on a bone of a creature.</summary>
/// <param name="Id">The creature, or with <paramref name="ModelCommon"/> the model of several.</param>
/// <param name="ApplyOnChild">The bones below have it too.</param>
public sealed record MonsterEffect(ushort Id, string Effect, string Node, bool DestroyOnDie, bool ModelCommon, bool ApplyOnChild)
{
    public static MonsterEffect Read(LineReader line) =>
        new(line.GetUInt16(), $"Effect_{line.GetInt32()}", line.GetString(), line.GetBool(), line.GetBool(), line.GetBool());
}

/// <summary>The sounds of a model, by what it does.</summary>
public sealed class MonsterSound
{
    public List<string> Idle { get; } = [];
    public List<string> Attack { get; } = [];
    public List<string> Interrupt { get; } = [];
    public List<string> Die { get; } = [];
    public List<string> Move { get; } = [];

    /// <summary>The sound of each skill.</summary>
    public SortedList<int, string> SpecialAttack { get; } = [];

    public static MonsterSound Read(LineReader line)
    {
        var sound = new MonsterSound();
        // The model by which the row is found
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
