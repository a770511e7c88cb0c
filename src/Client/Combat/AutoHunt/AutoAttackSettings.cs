namespace Talveria.Client.Combat;

/// <summary>Which monster the hunt attacks first.</summary>
public enum AutoTarget : byte { Nearest, LowestHP }

/// <summary>The player's options: ranges in cells, seconds (0 means never), and target types.</summary>
public static class AutoAttackSettings
{
    public static readonly byte[] AttackRange = [1, 2, 3, 4, 5, 6, 7, 8], LootRange = AttackRange;
    public static readonly byte[] ReturnToOriginalPositionTime = [0, 3, 10, 20, 30, 45];
    public static readonly AutoTarget[] TargetSearchType = [AutoTarget.Nearest, AutoTarget.LowestHP];
}

/// <summary>When the hunt uses a skill other than its main one.</summary>
/// <param name="Delay">The least number of seconds between two uses.</param>
/// <param name="BasicCondition">Which monsters are counted: 1 those in range, 2 those that attack the character; 0 is no condition.</param>
/// <param name="SubCondition">More monsters than this must be counted.</param>
public readonly record struct AutoAttackSkill(ushort Delay, byte BasicCondition = 0, byte SubCondition = 0)
{
    public const byte WITHIN_RANGE = 1, ATTACKING_ME = 2;

    /// <summary>Bits per skill in the packed conditions: two for the basic condition, two for the number.</summary>
    internal const int BITS = 4;

    /// <summary>The largest number that fits into two bits.</summary>
    const int MAX = 3;

    internal uint Bits => (uint)((BasicCondition <= ATTACKING_ME ? BasicCondition : 0) | (SubCondition <= MAX ? SubCondition : 0) << 2);

    internal AutoAttackSkill WithBits(uint bits) =>
        new(Delay, (byte)((bits & WITHIN_RANGE) != 0 ? WITHIN_RANGE : bits & ATTACKING_ME), (byte)(bits >> 2 & MAX));

    public bool IsConditionMet(int around, int attacking) => BasicCondition switch
    {
        WITHIN_RANGE => around > SubCondition,
        ATTACKING_ME => attacking > SubCondition,
        _ => true,
    };
}

/// <summary>The bits of the loot filter, and the switches above the skills' packed conditions.</summary>
public static class AutoAttackFlag
{
    public const uint AUTO_ATTACK_LOOT_FLAG_ALL = 1, AUTO_ATTACK_LOOT_FLAG_JEWELS = 2, AUTO_ATTACK_LOOT_FLAG_ZEN = 4, AUTO_ATTACK_LOOT_FLAG_EXCELLENT = 8,
        AUTO_ATTACK_LOOT_FLAG_ANCIENT = 16, AUTO_ATTACK_LOOT_FLAG_SELECTED = 32, AUTO_ATTACK_LOOT_FLAG_TOVRA = 64;

    public const uint AUTO_ATTACK_REGULAR_ATTACK = 1 << 16, AUTO_ATTACK_ELITE_HP = 1 << 17, AUTO_ATTACK_ELITE_MP = 1 << 18,
        AUTO_ATTACK_PET_CHANGE = 1 << 19, AUTO_ATTACK_RETURN_TO_SPOT = 1 << 20;
}

/// <summary>Settings that are shown only if the server offers them.</summary>
public static class AutoAttackChainedId
{
    public const uint LOOT_EXCELLENT = 0, LOOT_ANCIENT = 1, LOOT_ZEN = 2, LOOT_JEWEL = 3, LOOT_QUALITY = 4, RETURN_TO_SPOT = 5;
}
