namespace Talveria.Client.Combat;

/// <summary>A slot of a master skill tree.</summary>
/// <param name="Position">Starts at 1 and counts through all sections, row by row.</param>
/// <param name="Points">The minimum number of points to spend at once.</param>
/// <param name="LinkFlag">Selects the arrows to the slots that require this one.</param>
/// <param name="RequiredId1">A skill of the tree that must be complete first; 0 for none.</param>
public sealed record SkillTreeData(byte Position, byte Section, byte Points, byte MaxLevel, byte LinkFlag, ushort RequiredId1, ushort RequiredId2,
    ushort SkillId, ushort BaseSkillId, byte SkillRank, int FormulaId, bool IsPreview) : ITreeSlot
{
    public byte Level { get; set; }

    /// <summary>Within its section, from 0.</summary>
    public int Row => (Position - 1) % SkillDefine.SKILL_TREE_COUNT_PER_SECTION / SkillDefine.SKILL_TREE_COLUMN;
    public int Column => (Position - 1) % SkillDefine.SKILL_TREE_COLUMN;

    public (int Points, int MaxLevel) GetLimits() => (Points, MaxLevel);
    public bool IsEnabled() => SkillTreeManager.IsSlotEnabled(Section, Position);
    public ToolTipText Describe(int addPoints = 0) => SkillTreeManager.Describe(this, addPoints);

    /// <summary>The packet holds the fields in the constructor's order, and then the level.</summary>
    public static SkillTreeData Read(InPacket packet) =>
        new(packet.GetUInt8(), packet.GetUInt8(), packet.GetUInt8(), packet.GetUInt8(), packet.GetUInt8(), packet.GetUInt16(), packet.GetUInt16(),
            packet.GetUInt16(), packet.GetUInt16(), packet.GetUInt8(), packet.GetUInt16(), packet.GetBool())
        {
            Level = packet.GetUInt8(),
        };
}
