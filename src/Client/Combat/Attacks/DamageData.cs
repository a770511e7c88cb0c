using System.Numerics;

namespace Talveria.Client.Combat;

/// <summary>The kinds of attacks that the server reports. EFFECT only shows a skill's effect on the target.</summary>
public enum AttackType : byte { NORMAL, SKILL, SPECIAL_SKILL, EFFECT }

/// <summary>The flags of a damage packet: a type in the lowest four bits, properties above. TYPE_IGNORE means ignored defence.</summary>
public static class DamageData
{
    public const uint TYPE_NORMAL = 0, TYPE_IGNORE = 1, TYPE_EXCELLENT = 2, TYPE_CRITICAL = 3, TYPE_REFLECT = 4, TYPE_POISON = 5, TYPE_DEBUFF = 6;
    public const uint TYPE_RESIST = 7, TYPE_BLOCK = 8, TYPE_PARRY = 9, TYPE_ABSORB = 10, TYPE_MASK = 15;
    public const uint PROP_RIGHT = 16, PROP_LEFT = 32, PROP_DOUBLE = 64, PROP_COMBO = 128, PROP_TRIPLE = 256, PROP_INTERRUPT = 512;

    /// <summary>The kinds of elemental damage; 0 is a normal hit.</summary>
    public const byte ELEMENTAL_AVOID = 1, ELEMENTAL_CRITICAL = 2, ELEMENTAL_PUNISH = 3;
}

/// <summary>The word shown in place of a number when an attack did no damage.</summary>
public enum DamageWord { None, Miss, Resist, Block, Parry, Absorb, Avoid }

/// <summary>A number or word that rises over a unit that was attacked.</summary>
/// <param name="Size">1 is normal. Larger numbers pop out and stay longer.</param>
/// <param name="Move">Horizontal offset: random from -2 to 2, so that numbers don't overlap; larger for elemental damage.</param>
/// <param name="RepeatCount">How many copies follow, for double and triple hits.</param>
public readonly record struct DamageNumber(Vector3 Position, int Damage, Color Color, float Size, float Move, DamageWord Word, int RepeatCount = 0);
