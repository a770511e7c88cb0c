using System.Numerics;

namespace Talveria.Client.Combat;

/// <summary>The kinds of attacks that the server reports. EFFECT only shows a skill on its target.</summary>
public enum AttackType : byte { NORMAL, SKILL, SPECIAL_SKILL, EFFECT }

/// <summary>The flags of a wound: its type in the lowest four bits, its properties above. TYPE_IGNORE stands for ignored defence.</summary>
public static class DamageData
{
    public const uint TYPE_NORMAL = 0, TYPE_IGNORE = 1, TYPE_EXCELLENT = 2, TYPE_CRITICAL = 3, TYPE_REFLECT = 4, TYPE_POISON = 5, TYPE_DEBUFF = 6;
    public const uint TYPE_RESIST = 7, TYPE_BLOCK = 8, TYPE_PARRY = 9, TYPE_ABSORB = 10, TYPE_MASK = 15;
    public const uint PROP_RIGHT = 16, PROP_LEFT = 32, PROP_DOUBLE = 64, PROP_COMBO = 128, PROP_TRIPLE = 256, PROP_INTERRUPT = 512;

    /// <summary>The kinds of elemental damage; 0 is plain.</summary>
    public const byte ELEMENTAL_AVOID = 1, ELEMENTAL_CRITICAL = 2, ELEMENTAL_PUNISH = 3;
}

/// <summary>The word in place of a number when an attack took nothing.</summary>
public enum DamageWord { None, Miss, Resist, Block, Parry, Absorb, Avoid }

/// <summary>A number, or a word, that rises over somebody who was struck.</summary>
/// <param name="Size">1 for a plain one; larger ones leap out and stay longer.</param>
/// <param name="Move">How far to the side it rises: from -2 to 2, so that numbers don't cover each other, or more to set one apart.</param>
/// <param name="Echoes">How often it is repeated, for double and triple blows.</param>
public readonly record struct DamageNumber(Vector3 Position, int Damage, Color Color, float Size, float Move, DamageWord Word, int Echoes = 0);
