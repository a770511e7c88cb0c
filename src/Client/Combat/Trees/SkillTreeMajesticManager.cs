using Talveria.Client.World;

namespace Talveria.Client.Combat;

/// <summary>The majestic skill tree of the player's character, as sent by the server. Every scene change clears it.</summary>
public static class SkillTreeMajesticManager
{
    /// <summary>The rank of the slots that a choice slot offers.</summary>
    const byte CHOSEN_RANK = 3;

    static readonly Color s_nameColor = Theme.NearestColor(new(255, 255, 150));

    [RunAtStart]
    static void Init()
    {
        SceneLoader.OnLoadScene.AddPermanentListener(static _ => Clear(MaxSections));
        Game.OnRestart(static () => Clear(0));
        PacketReceiver.RegisterHandler(PacketCode.MAJESTIC_SKILL_TREE_DATA, HandleData);
        PacketReceiver.RegisterHandler(PacketCode.MAJESTIC_SKILL_TREE_LIST, HandleList);
    }

    static void Clear(int maxSections)
    {
        Points = 0;
        Tree = new([], [], maxSections);
    }

    public static MajesticTree Tree { get; private set; } = new([], [], 0);

    /// <summary>Unspent points.</summary>
    public static int Points { get; private set; }

    /// <summary>Kept on scene changes, so that the window has its pages before the tree arrives.</summary>
    public static int MaxSections => Tree.MaxSections;

    public static IReadOnlyList<SkillTreeMajesticSideData> SideData => Tree.SideSlots;
    public static int DataCount => Tree.Slots.Count + SideData.Count;

    public static Signal<int> OnUpdatePoints { get; } = new();
    public static Signal OnUpdateData { get; } = new();
    public static Signal<SkillTreeMajesticData> UpdateDataEvent { get; } = new();
    public static Signal<SkillTreeMajesticSideData> UpdateSideDataEvent { get; } = new();

    /// <summary>The rest of the packet, with the quests that the tree requires.</summary>
    public static Signal<InPacket> OnQuestStatus { get; } = new();

    static bool IsMajestic => CharacterManager.IsChangeUP(CharacterClass.ChangeUp.MAJESTIC);

    public static SkillTreeMajesticData? GetData(int section, int position) => Tree.GetData(section, position);

    public static SkillTreeMajesticData? GetDataBySkill(int section, ushort skillId) =>
        Tree.Slots.Find(slot => slot.Section == section && slot.SkillId == skillId);

    public static SkillTreeMajesticSideData? GetSideData(int section, int position) =>
        Tree.SideSlots.Find(slot => slot.Section == section && slot.Position == position);

    public static int GetLevel(int section, int position) => GetData(section, position)?.Level ?? 0;
    public static int GetSideLevel(int section, int position) => GetSideData(section, position)?.Level ?? 0;
    public static bool HasSkill(byte section, ushort skillId, int level) => skillId == 0 || IsSkillComplete(section, skillId, level);
    public static bool IsSkillComplete(int section, ushort skillId, int level) => GetDataBySkill(section, skillId)?.Level >= level;

    /// <summary>
    /// Whether all slots that link to this one are complete. A choice slot never is, but it does not block the chosen slot, which already has a
    /// point.
    /// </summary>
    public static bool IsLinkedComplete(int section, int position) => GetData(section, position) is { } slot && LeadingTo(slot)
        .All(other => other.IsComplete || other.IsChoice && slot is { Rank: CHOSEN_RANK, Level: > 0 });

    static IEnumerable<SkillTreeMajesticData> LeadingTo(SkillTreeMajesticData slot) => Tree.Slots
        .Where(other => other.Section == slot.Section && other != slot && other.LinkData.Exists(link => link.Slot == slot.Position));

    /// <summary>Whether a skill slot may take points.</summary>
    public static bool IsEnabled(int section, int position)
    {
        if (!IsMajestic || GetData(section, position) is not { } slot) return false;
        // A choice slot has no skill, so it requires none to be learned.
        if (!slot.IsChoice && (!slot.HasBaseSkill || UnmetMasterSkills(slot).Any())) return false;
        if (!slot.MajesticRequired.TrueForAll(need => IsSkillComplete(section, need.SkillId, need.Points))) return false;
        return IsLinkedComplete(section, position);
    }

    /// <summary>The points that unlock side slots: of ranks 1 and 2 for type 0, of ranks 3 and 4 for type 1.</summary>
    public static int GetTypePoints(int type) =>
        Tree.Slots.Where(slot => slot.UIGroup == 0 && (type, slot.Rank) is (0, 1 or 2) or (1, 3 or 4)).Sum(static slot => slot.Level);

    public static bool IsStatSlotEnabled(int section, int position) =>
        IsMajestic && GetSideData(section, position) is { } slot && GetTypePoints(section) >= slot.GetConditionPoints(slot.NextStep);

    /// <summary>Called when the server has accepted spent points.</summary>
    public static void UpdateLevel(byte section, byte position, byte level)
    {
        if (GetData(section, position) is not { } slot) return;
        slot.Level = level;
        UpdateDataEvent.Invoke(slot);
    }

    public static void UpdateSideLevel(byte section, byte position, byte level)
    {
        if (GetSideData(section, position) is not { } slot) return;
        slot.Level = level;
        UpdateSideDataEvent.Invoke(slot);
    }

    /// <summary>Called when the server has reset the skill slots. Its new tree may have arrived already, so the slots are kept.</summary>
    public static void ResetData()
    {
        foreach (var slot in Tree.Slots) slot.Level = 0;
        OnUpdateData.Invoke();
    }

    public static string BuildToolTip(SkillTreeMajesticData? data, int addLevel) => data is null ? "" : Describe(data, addLevel).ToString();
    public static string BuildSideToolTip(SkillTreeMajesticSideData? data, int addLevel) => data is null ? "" : Describe(data, addLevel).ToString();

    internal static ToolTipText Describe(SkillTreeMajesticData slot, int addPoints)
    {
        var lines = new ToolTipText();
        if (slot.IsChoice) return lines.Line(T(769, "Here you choose one of the paths that lead on."));
        lines.Head(slot, slot.MaxPoints, s_nameColor).EffectAndRequirements(slot, slot.FormulaId, addPoints);
        if (slot.IsPreview) return lines;
        var unmetMajestic = slot.MajesticRequired.Where(need => !HasSkill(slot.Section, need.SkillId, need.Points));
        var unmet = UnmetMasterSkills(slot).Concat(unmetMajestic).ToList();
        foreach (var (skill, points) in unmet) lines.UnmetRequirement(T(1554, "You need {1} points in {0}.", TreeSlots.NameOf(skill), points));
        if (unmet is not [] || IsLinkedComplete(slot.Section, slot.Position)) return lines;
        var isBehindChoice = LeadingTo(slot).Any(static other => other.IsChoice);
        lines.UnmetRequirement(isBehindChoice ? T("You must choose this path first.") : T(2684, "You must bring what leads here to level 10 first."));
        return lines;
    }

    internal static ToolTipText Describe(SkillTreeMajesticSideData slot, int addPoints)
    {
        var step = slot.GetCurrentStep(slot.Level);
        var next = slot.NextStep;
        var points = GetTypePoints(slot.Section);
        var reach = slot.GetRealStep(points);
        var lines = new ToolTipText().Head(slot, slot.UnlockedLevel, s_nameColor).Line(T(1560, "Step {0}", step + 1));
        if (slot.Level > 0) lines.CurrentEffect(GiftAt(slot.Level));
        var nextLevel = slot.Level + (addPoints > 0 ? addPoints : slot.GetRequiredPoints(next));
        if (slot.Level < slot.GetMaxPoints(next)) lines.NextEffect(GiftAt(nextLevel));
        if (slot.IsPreview || slot.Steps is []) return lines;

        // A rule of the game: only the first step shows its minimum.
        if (slot.Level < slot.GetMaxPoints(step)) lines.MinimumPoints(slot.GetRequiredPoints(step));
        var missing = slot.GetConditionPoints(next) - points;
        if (missing > 0)
        {
            lines.Blank().Line(next == 0 ? T("To open it, spend more points:") : T(1557, "To open the next step, spend more points:"));
            lines.Line(slot.Section == 1 ? T(1561, "{0} on skills of ranks 3 and 4.", missing) : T(1558, "{0} on skills of ranks 1 and 2.", missing));
        }
        return lines.Blank().Line(T(1559, "Step {0} leads up to level {1}.", reach + 1, slot.GetMaxPoints(reach)));

        string GiftAt(int level) => TreeSlots.DescribeEffect(slot.SkillId, slot.GetFormula(level), level);
    }

    // HasBaseSkill checks the base skill.
    static IEnumerable<SkillTreeMajesticSkillData> UnmetMasterSkills(SkillTreeMajesticData slot) =>
        slot.SkillTreeRequired.Where(need => need.SkillId != slot.BaseSkillId && !SkillTreeManager.HasSkill(need.SkillId, need.Points));

    static void HandleData(InPacket packet)
    {
        Points = packet.GetInt32();
        OnQuestStatus.Invoke(packet);
        OnUpdatePoints.Invoke(Points);
    }

    static void HandleList(InPacket packet)
    {
        Tree = MajesticTree.Read(packet);
        OnUpdateData.Invoke();
    }
}
