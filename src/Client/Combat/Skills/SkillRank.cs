namespace Talveria.Client.Combat;

/// <summary>The colours of skill ranks.</summary>
public static class SkillRank
{
    public const byte MOST = 5;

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
