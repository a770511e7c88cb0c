namespace Talveria.Client.Combat;

/// <summary>A link from a slot to another of its section.</summary>
/// <param name="Slot">The position of the other slot.</param>
/// <param name="Line">Whether the link is drawn.</param>
public sealed record SkillTreeMajesticLinkData(int Slot, bool Line)
{
    /// <summary>The other slot; null if the section has none at that position.</summary>
    public SkillTreeMajesticData? Data { get; internal set; }

    public static SkillTreeMajesticLinkData Read(InPacket packet) => new(packet.GetInt32(), packet.GetBool());
}

/// <summary>A required skill and its minimum points.</summary>
public readonly record struct SkillTreeMajesticSkillData(ushort SkillId, int Points)
{
    public static SkillTreeMajesticSkillData Read(InPacket packet) => new(packet.GetUInt16(), packet.GetInt32());
}

/// <summary>A skill slot of a majestic tree.</summary>
/// <param name="Position">Ten times its column plus its row.</param>
/// <param name="UIGroup">Selects the frame's colour. Only points in group 0 unlock side slots.</param>
/// <param name="Rank">From 1 to 4.</param>
/// <param name="ActiveNextPoints">Sent by the server, but unused.</param>
/// <param name="SkillTreeRequired">Required skills of the master tree.</param>
/// <param name="MajesticRequired">Required skills of its own section.</param>
public sealed record SkillTreeMajesticData(byte Section, byte Position, byte UIGroup, ushort SkillId, byte Rank, ushort FormulaId,
    List<SkillTreeMajesticLinkData> LinkData, int RequiredPoints, int MaxPoints, int ActiveNextPoints, List<SkillTreeMajesticSkillData> SkillTreeRequired,
    List<SkillTreeMajesticSkillData> MajesticRequired, ushort BaseSkillId, byte SkillRank, bool IsPreview) : ITreeSlot
{
    public byte Level { get; set; }

    public int Column => Position / SkillDefine.SKILL_TREE_MAJESTIC_ROW;
    public int Row => Position % SkillDefine.SKILL_TREE_MAJESTIC_ROW;

    /// <summary>The slot has no skill. It lets the player choose one of the slots that it links to.</summary>
    public bool IsChoice => SkillId == 0;
    public bool IsChoiceMade => IsChoice && LinkData.Exists(static link => link.Data?.Level > 0);

    public SkillTreeMajesticData? GetLinkData(int index) => LinkData.ElementAtOrDefault(index)?.Data;

    public (int Points, int MaxLevel) GetLimits() => (RequiredPoints, MaxPoints);
    public bool IsEnabled() => SkillTreeMajesticManager.IsEnabled(Section, Position);
    public ToolTipText Describe(int addPoints = 0) => SkillTreeMajesticManager.Describe(this, addPoints);

    // Links may be circular, so slots are compared by reference.
    public bool Equals(SkillTreeMajesticData? other) => ReferenceEquals(this, other);
    public override int GetHashCode() => Section << 8 | Position;

    /// <summary>The packet holds the fields in the constructor's order, and then the level.</summary>
    public static SkillTreeMajesticData Read(InPacket p) =>
        new(p.GetUInt8(), p.GetUInt8(), p.GetUInt8(), p.GetUInt16(), p.GetUInt8(), p.GetUInt16(), p.List(p.GetUInt8(), SkillTreeMajesticLinkData.Read),
            p.GetInt32(), p.GetInt32(), p.GetInt32(), p.List(p.GetUInt8(), SkillTreeMajesticSkillData.Read),
            p.List(p.GetUInt8(), SkillTreeMajesticSkillData.Read), p.GetUInt16(), p.GetUInt8(), p.GetBool())
        {
            Level = p.GetUInt8(),
        };
}

/// <summary>A step of a side slot.</summary>
/// <param name="ConditionPoints">The points in skill slots that unlock the step.</param>
/// <param name="RequiredPoints">The minimum number of points to spend at once.</param>
/// <param name="MaxPoints">The highest level of the step.</param>
public readonly record struct SkillTreeMajesticSideLevelData(int ConditionPoints, int RequiredPoints, int MaxPoints)
{
    public static SkillTreeMajesticSideLevelData Read(InPacket packet) => new(packet.GetInt32(), packet.GetInt32(), packet.GetInt32());
}

/// <summary>The formula of a side slot for a range of levels, inclusive.</summary>
public readonly record struct SkillTreeMajesticSideFormulaData(int StartPoints, int EndPoints, ushort FormulaId)
{
    public static SkillTreeMajesticSideFormulaData Read(InPacket packet) => new(packet.GetInt32(), packet.GetInt32(), packet.GetUInt16());
}

/// <summary>A side slot of a majestic tree. Points in the skill slots unlock its steps.</summary>
/// <param name="Section">The column of the slot, and the type of points that unlock its steps.</param>
public sealed record SkillTreeMajesticSideData(byte Section, byte Position, ushort SkillId, List<SkillTreeMajesticSideLevelData> Steps,
    List<SkillTreeMajesticSideFormulaData> Formulas, ushort BaseSkillId, bool IsPreview) : ITreeSlot
{
    /// <summary>The two skills that give stat points.</summary>
    const ushort FIRST_STATS = 1138, SECOND_STATS = 1143;

    public byte Level { get; set; }
    public byte SkillRank => (byte)GetCurrentStep(Level);

    /// <summary>The slot gives stat points, which the player distributes.</summary>
    public bool GivesStats => SkillId is FIRST_STATS or SECOND_STATS;

    /// <summary>The step of the next points; the last one when all are full.</summary>
    public int NextStep
    {
        get
        {
            var step = GetCurrentStep(Level);
            var isFull = Level >= GetMaxPoints(step);
            return isFull && step + 1 < Steps.Count ? step + 1 : step;
        }
    }

    /// <summary>The last step that is full at a level; 0 while none is.</summary>
    public int GetCurrentStep(int level) => Math.Max(0, Steps.FindLastIndex(step => level >= step.MaxPoints));

    /// <summary>The last step that this many points in the skill slots unlock.</summary>
    public int GetRealStep(int points) => Math.Max(0, Steps.FindLastIndex(step => points >= step.ConditionPoints));

    public int GetMaxPoints(int step) => Steps.ElementAtOrDefault(step).MaxPoints;
    public int GetRequiredPoints(int step) => Steps.ElementAtOrDefault(step).RequiredPoints;
    public int GetConditionPoints(int step) => Steps.ElementAtOrDefault(step).ConditionPoints;
    public ushort GetFormula(int level) => Formulas.Find(range => range.StartPoints <= level && level <= range.EndPoints).FormulaId;

    /// <summary>
    /// The stat points for spending points here. By the rules of the game, the slot's level selects the formula of each point, but the formula gets
    /// the number of the point within this spend, not the level.
    /// </summary>
    public int GetStatPoints(int points) =>
        Enumerable.Range(1, Math.Clamp(points, 0, byte.MaxValue)).Sum(k => (int)TreeSlots.ValueOf(GetFormula(Level + k - 1), k));

    public (int Points, int MaxLevel) GetLimits() => (GetRequiredPoints(NextStep), GetMaxPoints(NextStep));
    public int UnlockedLevel => GetMaxPoints(GetRealStep(SkillTreeMajesticManager.GetTypePoints(Section)));
    public bool IsEnabled() => SkillTreeMajesticManager.IsStatSlotEnabled(Section, Position);
    public ToolTipText Describe(int addPoints = 0) => SkillTreeMajesticManager.Describe(this, addPoints);

    public static SkillTreeMajesticSideData Read(InPacket p) =>
        new(p.GetUInt8(), p.GetUInt8(), p.GetUInt16(), p.List(p.GetUInt8(), SkillTreeMajesticSideLevelData.Read),
            p.List(p.GetUInt8(), SkillTreeMajesticSideFormulaData.Read), p.GetUInt16(), p.GetBool())
        {
            Level = p.GetUInt8(),
        };
}

/// <summary>A character's whole majestic tree.</summary>
public sealed record MajesticTree(List<SkillTreeMajesticData> Slots, List<SkillTreeMajesticSideData> SideSlots, int MaxSections)
{
    public SkillTreeMajesticData? GetData(int section, int position) => Slots.Find(slot => slot.Section == section && slot.Position == position);

    public static MajesticTree Read(InPacket p)
    {
        var tree = new MajesticTree(p.List(p.GetInt32(), SkillTreeMajesticData.Read), p.List(p.GetInt32(), SkillTreeMajesticSideData.Read), p.GetUInt8());
        foreach (var slot in tree.Slots)
            foreach (var link in slot.LinkData) link.Data = tree.GetData(slot.Section, link.Slot);
        return tree;
    }
}
