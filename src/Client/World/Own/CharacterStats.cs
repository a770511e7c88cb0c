namespace Talveria.Client.World;

/// <summary>The five stats of a character.</summary>
public static class CharacterStats
{
    public const byte Strength = 0;
    public const byte Agility = 1;
    public const byte Vitality = 2;
    public const byte Energy = 3;
    public const byte Leadership = 4;
    public const byte Max = 5;

    static readonly IndexedTexts s_names = new(100, "Strength", "Agility", "Vitality", "Intellect", "Leadership");

    static readonly Caption[] s_uses =
    [
        T("Whoever fights with steel or fists strikes harder."), T("Shots and quick blades strike harder, and critical hits come more often."),
        T("You have more life, and suffer less from each blow."), T("Spells and curses strike harder."), T("The raven at a lord's side strikes harder."),
    ];

    public static Caption GetStatName(int index) => index is >= 0 and < Max ? s_names[index] : "";

    /// <summary>Explains to the player what a stat improves.</summary>
    public static Caption GetStatDescription(int index) => s_uses[index];

    /// <summary>Returns the lowest and highest stat, for the radar chart. A lowest stat of 0 is replaced by the next stat.</summary>
    public static (int Min, int Max) GetRange(ReadOnlySpan<int> stats)
    {
        var min = 0;
        var max = 0;
        foreach (var stat in stats)
        {
            if (min == 0 || stat < min) min = stat;
            max = Math.Max(max, stat);
        }
        return (min, max);
    }
}
