using Talveria.Client.Items;
using Talveria.Client.World;

namespace Talveria.Client.Combat;

/// <summary>The master skill tree of the player's character, as sent by the server. Every scene change clears it.</summary>
public static class SkillTreeManager
{
    static readonly List<SkillTreeData> s_data = [];

    [RunAtStart]
    static void Init()
    {
        SceneLoader.OnLoadScene.AddPermanentListener(static _ => Clear());
        Game.OnRestart(static () =>
        {
            MaxSections = 0;
            Clear();
        });
        PacketReceiver.RegisterHandler(PacketCode.SKILL_TREE_DATA, HandleData);
        PacketReceiver.RegisterHandler(PacketCode.SKILL_TREE_LIST, HandleList);
    }

    /// <summary>Unspent points.</summary>
    public static int Points { get; private set; }

    /// <summary>Kept on scene changes, so that the window has its pages before the tree arrives.</summary>
    public static byte MaxSections { get; private set; }
    public static IReadOnlyList<SkillTreeData> Data => s_data;

    public static Signal<int> OnUpdatePoints { get; } = new();
    public static Signal OnUpdateData { get; } = new();

    /// <summary>Section, position and level.</summary>
    public static Signal<byte, byte, byte> OnUpdateLevel { get; } = new();

    /// <summary>The rest of the packet, with the quests that the tree requires.</summary>
    public static Signal<InPacket> OnQuestStatus { get; } = new();

    public static SkillTreeData? GetData(int section, int position) => s_data.Find(slot => slot.Section == section && slot.Position == position);

    public static SkillTreeData? GetData(int skillId)
    {
        // Called for every attack, so this avoids allocations.
        foreach (var slot in s_data)
            if (slot.SkillId == skillId) return slot;
        return null;
    }

    public static int GetDataCount() => s_data.Count;
    public static int AddedPoints() => s_data.Sum(static slot => slot.Level);
    public static bool HasSkill(int skillId, int points = 1) => GetData(skillId)?.Level >= points;

    /// <summary>The value of a skill at its level; 0 at level 0.</summary>
    public static float GetValue(int skillId) => GetData(skillId) is { Level: > 0 } slot ? TreeSlots.ValueOf(slot.FormulaId, slot.Level) : 0;

    /// <summary>Whether a skill is complete. Skills outside the tree count as complete, so that they never block a slot.</summary>
    public static bool IsSkillComplete(int skillId) => GetData(skillId)?.IsComplete ?? true;

    /// <summary>Whether a row is complete. One complete slot is enough.</summary>
    public static bool IsRowComplete(int section, int row) => s_data.Exists(slot => slot.Section == section && slot.Row == row && slot.IsComplete);

    /// <summary>Whether a slot may take points.</summary>
    public static bool IsSlotEnabled(byte section, byte position)
    {
        if (!CharacterManager.IsChangeUP(CharacterClass.ChangeUp.MASTER)) return false;
        if (GetData(section, position) is not { } slot || !slot.HasBaseSkill) return false;
        // A rule of the game: the first row requires nothing in the tree.
        if (slot.Row == 0) return true;
        return IsRowComplete(section, slot.Row - 1) && !IncompleteRequirements(slot).Any();
    }

    /// <summary>Called when the server has accepted spent points.</summary>
    public static void UpdateLevel(byte section, byte position, byte level)
    {
        if (GetData(section, position) is not { } slot) return;
        slot.Level = level;
        OnUpdateLevel.Invoke(section, position, level);
    }

    public static string BuildToolTip(SkillTreeData? skillTreeData, int addPoints) => Describe(skillTreeData, addPoints).ToString();

    /// <summary>Describes a slot's effect now and with more points, and its unmet requirements.</summary>
    /// <param name="addPoints">0 means the minimum.</param>
    public static ToolTipText Describe(SkillTreeData? slot, int addPoints = 0)
    {
        var lines = new ToolTipText();
        if (slot is null) return lines;
        lines.Head(slot, slot.MaxLevel, ItemColorType.GetColor(ItemColorType.LEVEL)).EffectAndRequirements(slot, slot.FormulaId, addPoints);
        if (slot.IsPreview) return lines;
        foreach (var skill in IncompleteRequirements(slot)) lines.UnmetRequirement(T(2682, "You must bring {0} to level 10 first.", TreeSlots.NameOf(skill)));
        // If a skill listed above is in the previous row, it will complete that row, too.
        if (slot.Row > 0 && !IsRowComplete(slot.Section, slot.Row - 1) && !IncompleteRequirements(slot).Any(IsInPreviousRow))
        {
            // The window shows rows as columns, numbered from 1.
            lines.UnmetRequirement(T(2683, "You must bring a skill in column {0} of this page to level 10 first.", slot.Row));
        }
        return lines;

        bool IsInPreviousRow(ushort skill) => GetData(skill) is { } other && other.Section == slot.Section && other.Row == slot.Row - 1;
    }

    static IEnumerable<ushort> IncompleteRequirements(SkillTreeData slot) =>
        new[] { slot.RequiredId1, slot.RequiredId2 }.Where(static id => id != 0 && !IsSkillComplete(id));

    static void HandleData(InPacket packet)
    {
        Points = packet.GetInt32();
        OnQuestStatus.Invoke(packet);
        OnUpdatePoints.Invoke(Points);
    }

    static void HandleList(InPacket packet)
    {
        s_data.Clear();
        s_data.AddRange(packet.List(packet.GetInt32(), SkillTreeData.Read));
        MaxSections = packet.GetUInt8();
        OnUpdateData.Invoke();
    }

    static void Clear()
    {
        Points = 0;
        s_data.Clear();
    }
}
