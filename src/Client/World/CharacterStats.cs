namespace Talveria.Client.World;

/// <summary>The five stats of a character.</summary>
public static class CharacterStats
{
    public const byte Strength = 0;
    public const byte Agility = 1;
    public const byte Vitality = 2;
    public const byte Energy = 3;
    public const byte Leadership = 4;
}
