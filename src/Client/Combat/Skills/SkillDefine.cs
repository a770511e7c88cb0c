namespace Talveria.Client.Combat;

/// <summary>The grid sizes of a section in both skill trees.</summary>
public static class SkillDefine
{
    public const int SKILL_TREE_COLUMN = 4;
    public const int SKILL_TREE_ROW = 9;
    public const int SKILL_TREE_COUNT_PER_SECTION = SKILL_TREE_COLUMN * SKILL_TREE_ROW;

    /// <summary>Columns and rows of the skill slots in a majestic tree, and of the side slots, which improve stats.</summary>
    public const int SKILL_TREE_MAJESTIC_COLUMN = 7, SKILL_TREE_MAJESTIC_ROW = 10, SKILL_TREE_MAJESTIC_STAT_COLUMN = 2, SKILL_TREE_MAJESTIC_STAT_ROW = 4;
}
