using Talveria.Client.Items;

namespace Talveria.Client.Combat;

/// <summary>A slot of either skill tree. Rules and descriptions refer to the player's character.</summary>
public interface ITreeSlot
{
    /// <summary>At this level a slot is complete and unlocks the slots that require it, even if it has further levels.</summary>
    const int COMPLETE_LEVEL = 10;

    byte Section { get; }
    byte Position { get; }
    ushort SkillId { get; }

    /// <summary>A skill that must be learned first; 0 for none.</summary>
    ushort BaseSkillId { get; }

    /// <summary>The rank shown on the slot as a Roman numeral; 0 for none.</summary>
    byte SkillRank { get; }

    /// <summary>Whether the slot is only displayed: it takes no points, and its description lists no requirements.</summary>
    bool IsPreview { get; }

    /// <summary>The points spent on the slot.</summary>
    byte Level { get; }

    /// <summary>The minimum number of points to spend at once, and the highest level of the slot or its next step.</summary>
    (int Points, int MaxLevel) GetLimits();

    /// <summary>The highest level that does not require more points in other slots.</summary>
    int UnlockedLevel => GetLimits().MaxLevel;

    /// <summary>Whether the player may spend points on the slot.</summary>
    bool IsEnabled();

    /// <param name="addPoints">The points that the player is about to spend. 0 means the minimum.</param>
    ToolTipText Describe(int addPoints = 0);
}

/// <summary>Helpers for the slots of both trees, and the lines of their descriptions.</summary>
public static class TreeSlots
{
    /// <summary>The type of skill tree formulas in <see cref="FormulaManager"/>.</summary>
    const int FORMULA_TYPE = 3;

    static readonly Color s_headingColor = new(175, 152, 135);

    extension(ITreeSlot slot)
    {
        /// <summary>The skill whose icon the slot shows.</summary>
        public ushort Icon => slot.BaseSkillId != 0 ? slot.BaseSkillId : slot.SkillId;

        public bool IsComplete => slot.Level >= ITreeSlot.COMPLETE_LEVEL;

        internal bool HasBaseSkill => slot.BaseSkillId == 0 || SkillManager.GetSkill(slot.BaseSkillId) is { IsLearned: true };
    }

    public static string NameOf(int skillId) => LanguageManager.GetText(LanguageFile.SkillName, skillId);
    public static float ValueOf(int formulaId, int level) => FormulaManager.GetValue(FORMULA_TYPE, formulaId, level, FormulaRoundType.None, 0);

    /// <summary>Describes a skill's effect at a level; empty if the language has no text for it.</summary>
    public static string DescribeEffect(int skillId, int formulaId, int level)
    {
        var format = LanguageManager.GetText(LanguageFile.SkillTreeToolTip, skillId, "");
        if (format == "") return "";
        var value = ValueOf(formulaId, level);
        // The format {0:0} would round up, and promise too much.
        return CurrencyConverter.Fill(format, format.Contains("{0:0}") ? MathF.Floor(value) : value);
    }

    extension(ToolTipText lines)
    {
        internal ToolTipText Head(ITreeSlot slot, int maxLevel, Color color) => lines.Line($"{NameOf(slot.SkillId)} ({slot.Level}/{maxLevel})", color);

        internal void CurrentEffect(string gift) => lines.Value(T(765, "Now"), gift);
        internal void NextEffect(string gift) => lines.Value(T(766, "Afterwards"), gift);
        internal void MinimumPoints(int points) => lines.Blank().Line(T(872, "Least points at a time: {0}", points));
        internal void UnmetRequirement(string text) => lines.Blank().Line(text, ItemColorType.GetColor(ItemColorType.LOW_LEVEL));

        /// <summary>Adds a slot's effect now and with more points and, unless it is a preview, its requirements.</summary>
        internal void EffectAndRequirements(ITreeSlot slot, int formulaId, int addPoints)
        {
            var (points, maxLevel) = slot.GetLimits();
            var nextLevel = slot.Level + (addPoints > 0 ? addPoints : points);
            // A formula may be invalid for level 0.
            if (slot.Level > 0 && DescribeEffect(slot.SkillId, formulaId, slot.Level) is { Length: > 0 } now) lines.CurrentEffect(now);
            if (slot.Level < maxLevel && DescribeEffect(slot.SkillId, formulaId, nextLevel) is { Length: > 0 } next) lines.NextEffect(next);
            if (slot.IsPreview) return;
            if (slot.Level < maxLevel) lines.MinimumPoints(points);
            if (!slot.HasBaseSkill) lines.UnmetRequirement(T(1553, "You must learn {0} first.", NameOf(slot.BaseSkillId)));
        }

        void Value(string heading, string gift)
        {
            lines.Heading(heading, s_headingColor);
            if (gift != "") lines.Blank().Line(gift);
        }
    }
}
