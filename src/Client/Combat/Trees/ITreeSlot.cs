using Talveria.Client.Items;

namespace Talveria.Client.Combat;

/// <summary>What the slots of both skill trees have in common. Rules and descriptions are those of the own character.</summary>
public interface ITreeSlot
{
    /// <summary>From this level on a slot counts as complete and opens the slots that wait for it, though it may still grow.</summary>
    const int COMPLETE_LEVEL = 10;

    byte Section { get; }
    byte Position { get; }
    ushort SkillId { get; }

    /// <summary>A skill that must be learned first; 0 for none.</summary>
    ushort BaseSkillId { get; }

    /// <summary>The rank that stands on the slot as a Roman number; 0 for none.</summary>
    byte SkillRank { get; }

    /// <summary>Whether the slot is only shown: it takes no points, and its description names no conditions.</summary>
    bool IsPreview { get; }

    /// <summary>The points spent on the slot.</summary>
    byte Level { get; }

    /// <summary>The fewest points that the slot takes at once, and the level up to which it can grow now.</summary>
    (int Points, int MaxLevel) GetLimits();

    /// <summary>The level that the slot can reach without more points in others.</summary>
    int Reach => GetLimits().MaxLevel;

    /// <summary>Whether the player may spend points on the slot.</summary>
    bool IsEnabled();

    /// <param name="addPoints">The points that the player thinks of spending. 0 stands for the fewest that the slot takes.</param>
    ToolTipText Describe(int addPoints = 0);
}

/// <summary>What the slots of both trees share, and the lines of their descriptions.</summary>
public static class TreeSlots
{
    /// <summary>The formulas of skill trees, among those of <see cref="FormulaManager"/>.</summary>
    const int FORMULA_TYPE = 3;

    static readonly Color s_headingColor = new(175, 152, 135);

    extension(ITreeSlot slot)
    {
        /// <summary>The skill whose picture the slot shows.</summary>
        public ushort Icon => slot.BaseSkillId != 0 ? slot.BaseSkillId : slot.SkillId;

        public bool IsComplete => slot.Level >= ITreeSlot.COMPLETE_LEVEL;

        internal bool HasBaseSkill => slot.BaseSkillId == 0 || SkillManager.GetSkill(slot.BaseSkillId) is { IsLearned: true };
    }

    public static string NameOf(int skillId) => LanguageManager.GetText(LanguageFile.SkillName, skillId);
    public static float ValueOf(int formulaId, int level) => FormulaManager.GetValue(FORMULA_TYPE, formulaId, level, FormulaRoundType.None, 0);

    /// <summary>What a skill gives at a level, in words; empty where the language has none.</summary>
    public static string Gift(int skillId, int formulaId, int level)
    {
        var format = LanguageManager.GetText(LanguageFile.SkillTreeToolTip, skillId, "");
        if (format == "") return "";
        var value = ValueOf(formulaId, level);
        // A format for whole numbers would round up, and promise too much.
        return CurrencyConverter.Fill(format, format.Contains("{0:0}") ? MathF.Floor(value) : value);
    }

    extension(ToolTipText lines)
    {
        internal ToolTipText Head(ITreeSlot slot, int maxLevel, Color color) => lines.Line($"{NameOf(slot.SkillId)} ({slot.Level}/{maxLevel})", color);

        internal void Now(string gift) => lines.Value(T(765, "Now"), gift);
        internal void Next(string gift) => lines.Value(T(766, "Afterwards"), gift);
        internal void Needs(int points) => lines.Blank().Line(T(872, "Least points at a time: {0}", points));
        internal void Lacks(string text) => lines.Blank().Line(text, ItemColorType.GetColor(ItemColorType.LOW_LEVEL));

        /// <summary>What a slot gives, what it would give with more points, and unless it is only shown, what that takes.</summary>
        internal void Growth(ITreeSlot slot, int formulaId, int addPoints)
        {
            var (points, maxLevel) = slot.GetLimits();
            var nextLevel = slot.Level + (addPoints > 0 ? addPoints : points);
            // A formula need not hold for level 0.
            if (slot.Level > 0 && Gift(slot.SkillId, formulaId, slot.Level) is { Length: > 0 } now) lines.Now(now);
            if (slot.Level < maxLevel && Gift(slot.SkillId, formulaId, nextLevel) is { Length: > 0 } next) lines.Next(next);
            if (slot.IsPreview) return;
            if (slot.Level < maxLevel) lines.Needs(points);
            if (!slot.HasBaseSkill) lines.Lacks(T(1553, "You must learn {0} first.", NameOf(slot.BaseSkillId)));
        }

        void Value(string heading, string gift)
        {
            lines.Heading(heading, s_headingColor);
            if (gift != "") lines.Blank().Line(gift);
        }
    }
}
