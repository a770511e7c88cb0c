namespace Talveria.Client.Combat;

/// <summary>A way from a slot to another of its section.</summary>
/// <param name="Slot">The position of the other slot.</param>
/// <param name="Line">Whether the way is drawn.</param>
public sealed record SkillTreeMajesticLinkData(int Slot, bool Line)
{
    /// <summary>The other slot; null where the section has none in that position.</summary>
    public SkillTreeMajesticData? Data { get; internal set; }

    public static SkillTreeMajesticLinkData Read(InPacket packet) => new(packet.GetInt32(), packet.GetBool());
}

/// <summary>A skill that must have so many points first.</summary>
public readonly record struct SkillTreeMajesticSkillData(ushort SkillId, int Points)
{
    public static SkillTreeMajesticSkillData Read(InPacket packet) => new(packet.GetUInt16(), packet.GetInt32());
}

/// <summary>A skill slot of a majestic tree.</summary>
/// <param name="Position">Ten times its column, and its row.</param>
/// <param name="UIGroup">Chooses its frame; the points of group 0 open the side slots.</param>
/// <param name="Rank">From 1 to 4.</param>
/// <param name="ActiveNextPoints">Sent by the server, and not used.</param>
/// <param name="SkillTreeRequired">Skills of the master tree.</param>
/// <param name="MajesticRequired">Skills of its own section.</param>
public sealed record SkillTreeMajesticData(byte Section, byte Position, byte UIGroup, ushort SkillId, byte Rank, ushort FormulaId,
    List<SkillTreeMajesticLinkData> LinkData, int RequiredPoints, int MaxPoints, int ActiveNextPoints, List<SkillTreeMajesticSkillData> SkillTreeRequired,
    List<SkillTreeMajesticSkillData> MajesticRequired, ushort BaseSkillId, byte SkillRank, bool IsPreview) : ITreeSlot
{
    public byte Level { get; set; }

    public int Column => Position / SkillDefine.SKILL_TREE_MAJESTIC_ROW;
    public int Row => Position % SkillDefine.SKILL_TREE_MAJESTIC_ROW;

    /// <summary>The slot takes no points itself, but lets the player choose one of the slots that it leads to.</summary>
    public bool IsChoice => SkillId == 0;
    public bool IsChoiceMade => IsChoice && LinkData.Exists(static link => link.Data?.Level > 0);

    public SkillTreeMajesticData? GetLinkData(int index) => LinkData.ElementAtOrDefault(index)?.Data;

    public (int Points, int MaxLevel) GetLimits() => (RequiredPoints, MaxPoints);
    public bool IsEnabled() => SkillTreeMajesticManager.IsEnabled(Section, Position);
    public ToolTipText Describe(int addPoints = 0) => SkillTreeMajesticManager.Describe(this, addPoints);

    // Links may lead in a circle, so a slot is the same only as itself.
    public bool Equals(SkillTreeMajesticData? other) => ReferenceEquals(this, other);
    public override int GetHashCode() => Section << 8 | Position;

    /// <summary>Reads the fields in the order in which the record names them, and the level at the end.</summary>
    public static SkillTreeMajesticData Read(InPacket p) =>
        new(p.GetUInt8(), p.GetUInt8(), p.GetUInt8(), p.GetUInt16(), p.GetUInt8(), p.GetUInt16(), p.List(p.GetUInt8(), SkillTreeMajesticLinkData.Read),
            p.GetInt32(), p.GetInt32(), p.GetInt32(), p.List(p.GetUInt8(), SkillTreeMajesticSkillData.Read),
            p.List(p.GetUInt8(), SkillTreeMajesticSkillData.Read), p.GetUInt16(), p.GetUInt8(), p.GetBool())
        {
            Level = p.GetUInt8(),
        };
}

/// <summary>A step of a side slot.</summary>
/// <param name="ConditionPoints">The step opens when the skill slots of its type have so many points.</param>
/// <param name="RequiredPoints">The least that can be spent at once.</param>
/// <param name="MaxPoints">The level at which it ends.</param>
public readonly record struct SkillTreeMajesticSideLevelData(int ConditionPoints, int RequiredPoints, int MaxPoints)
{
    public static SkillTreeMajesticSideLevelData Read(InPacket packet) => new(packet.GetInt32(), packet.GetInt32(), packet.GetInt32());
}

/// <summary>The formula of a side slot from one level to another, both included.</summary>
public readonly record struct SkillTreeMajesticSideFormulaData(int StartPoints, int EndPoints, ushort FormulaId)
{
    public static SkillTreeMajesticSideFormulaData Read(InPacket packet) => new(packet.GetInt32(), packet.GetInt32(), packet.GetUInt16());
}

/// <summary>A side slot of a majestic tree: it grows in steps, which the points in the skill slots open.</summary>
/// <param name="Section">The column of the slot, and the type of points that it waits for.</param>
public sealed record SkillTreeMajesticSideData(byte Section, byte Position, ushort SkillId, List<SkillTreeMajesticSideLevelData> Steps,
    List<SkillTreeMajesticSideFormulaData> Formulas, ushort BaseSkillId, bool IsPreview) : ITreeSlot
{
    /// <summary>The two skills that bring points for stats.</summary>
    const ushort FIRST_GIFT = 1138, SECOND_GIFT = 1143;

    public byte Level { get; set; }
    public byte SkillRank => (byte)GetCurrentStep(Level);

    /// <summary>The points of the slot are handed on to the stats that the player chooses.</summary>
    public bool GivesStats => SkillId is FIRST_GIFT or SECOND_GIFT;

    /// <summary>The step that the next points go to; the last one when all are full.</summary>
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

    /// <summary>The last step that so many points in the skill slots open.</summary>
    public int GetRealStep(int points) => Math.Max(0, Steps.FindLastIndex(step => points >= step.ConditionPoints));

    public int GetMaxPoints(int step) => Steps.ElementAtOrDefault(step).MaxPoints;
    public int GetRequiredPoints(int step) => Steps.ElementAtOrDefault(step).RequiredPoints;
    public int GetConditionPoints(int step) => Steps.ElementAtOrDefault(step).ConditionPoints;
    public ushort GetFormula(int level) => Formulas.Find(range => range.StartPoints <= level && level <= range.EndPoints).FormulaId;

    /// <summary>
    /// How many points for stats a spend brings. Each point of the spend has the formula of the level to which it is added. By the rules of the
    /// game, its value follows from its number within the spend, not from that level.
    /// </summary>
    public int GetStatPoints(int points) =>
        Enumerable.Range(1, Math.Clamp(points, 0, byte.MaxValue)).Sum(k => (int)TreeSlots.ValueOf(GetFormula(Level + k - 1), k));

    public (int Points, int MaxLevel) GetLimits() => (GetRequiredPoints(NextStep), GetMaxPoints(NextStep));
    public int Reach => GetMaxPoints(GetRealStep(SkillTreeMajesticManager.GetTypePoints(Section)));
    public bool IsEnabled() => SkillTreeMajesticManager.IsStatSlotEnabled(Section, Position);
    public ToolTipText Describe(int addPoints = 0) => SkillTreeMajesticManager.Describe(this, addPoints);

    public static SkillTreeMajesticSideData Read(InPacket p) =>
        new(p.GetUInt8(), p.GetUInt8(), p.GetUInt16(), p.List(p.GetUInt8(), SkillTreeMajesticSideLevelData.Read),
            p.List(p.GetUInt8(), SkillTreeMajesticSideFormulaData.Read), p.GetUInt16(), p.GetBool())
        {
            Level = p.GetUInt8(),
        };
}

/// <summary>All of somebody's majestic tree.</summary>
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
