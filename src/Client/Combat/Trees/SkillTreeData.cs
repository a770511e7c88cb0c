namespace Talveria.Client.Combat;

/// <summary>A slot of a master skill tree.</summary>
/// <param name="Position">Counted from 1 over all sections, row by row.</param>
/// <param name="Points">The least that can be spent on it at once.</param>
/// <param name="LinkFlag">Which arrows lead on from it.</param>
/// <param name="RequiredId1">A skill of the tree that must be complete first; 0 for none.</param>
/// <param name="BaseSkillId">A known skill that must be learned first; 0 for none.</param>
/// <param name="IsPreview">It is only shown, and asks for nothing.</param>
public sealed record SkillTreeData(byte Position, byte Section, byte Points, byte MaxLevel, byte LinkFlag, ushort RequiredId1, ushort RequiredId2,
    ushort SkillId, ushort BaseSkillId, byte SkillRank, int FormulaId, bool IsPreview)
{
    const int COMPLETE_LEVEL = 10;

    /// <summary>The points spent on it.</summary>
    public byte Level { get; set; }

    /// <summary>The skill whose picture it shows.</summary>
    public ushort Icon => BaseSkillId != 0 ? BaseSkillId : SkillId;

    /// <summary>Within its section, from 0.</summary>
    public int Row => (Position - 1) % SkillDefine.SKILL_TREE_COUNT_PER_SECTION / SkillDefine.SKILL_TREE_COLUMN;

    /// <summary>It opens what waits for it, though it may still grow.</summary>
    public bool IsComplete => Level >= COMPLETE_LEVEL;

    public static SkillTreeData Read(InPacket packet) =>
        new(packet.GetUInt8(), packet.GetUInt8(), packet.GetUInt8(), packet.GetUInt8(), packet.GetUInt8(), packet.GetUInt16(), packet.GetUInt16(),
            packet.GetUInt16(), packet.GetUInt16(), packet.GetUInt8(), packet.GetUInt16(), packet.GetBool())
        {
            Level = packet.GetUInt8(),
        };
}
