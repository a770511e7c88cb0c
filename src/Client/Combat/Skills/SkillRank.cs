namespace Talveria.Client.Combat;

/// <summary>The names and colours of skill ranks. Learned skills start at the first.</summary>
public static class SkillRank
{
    /// <summary>The highest rank. Ranks start at 0.</summary>
    public const byte HIGHEST = 5;

    public static Caption NameOf(Skill skill) => T(422, "Rank {0}", skill.GetChainedValue(SkillChainedId.LEVEL) + 1);

    /// <summary>The first rank is transparent, so skills without upgrades are not marked.</summary>
    public static Color GetColor(int rank) => rank switch
    {
        0 => new(255, 255, 255, 0),
        1 => new(102, 255, 102),
        2 => new(51, 102, 255),
        3 => new(127, 0, 255),
        4 => new(229, 9, 127),
        _ => new(255, 153, 51),
    };
}
