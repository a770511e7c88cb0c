/*
 * Builds the description of a skill from its chained values, the language files and the state of
 * the player's character. Describe adds the parts in display order: name and text, costs and
 * values, unmet requirements, class change, formula, then equipment and buff conditions. Need
 * writes costs and requirements alike, and a positive missing amount decides their colour and
 * suffix. A preview passes 0 as that amount and ends before the conditions. Build flattens the
 * same lines into one string.
 */
using Talveria.Client.Items;
using Talveria.Client.World;
using static Talveria.Client.Combat.SkillChainedId;

namespace Talveria.Client.Combat;

/// <summary>Selects a skill and the parts of its description.</summary>
/// <param name="ClassData">Selects the formula of this class. Its tier is compared with the tier that the skill requires.</param>
/// <param name="IsPreview">Does not mark what the player's character lacks for the skill.</param>
public readonly record struct SkillToolTipData(
    Skill? Skill, bool Name = false, bool Description = false, CharacterClassData? ClassData = null, bool IsPreview = false);

/// <summary>Describes what a skill does and costs, and which requirements the player's character does not meet.</summary>
public static class SkillToolTipManager
{
    static readonly Color s_met = ItemColorType.GetColor(ItemColorType.OPTION), s_unmet = ItemColorType.GetColor(ItemColorType.LOW_LEVEL),
        s_title = ItemColorType.GetColor(ItemColorType.LEVEL);

    /// <summary>The description as one text with colour tags.</summary>
    public static string Build(SkillToolTipData data) => Describe(data).ToString();

    /// <summary>The description line by line, as a tooltip or a card shows it.</summary>
    public static ToolTipText Describe(SkillToolTipData data)
    {
        var lines = new ToolTipText();
        // Without a skill the result is an empty text, not null, so callers can use it unchecked.
        if (data.Skill is not { } skill) return lines;
        if (data.Name) lines.Line(LanguageManager.GetText(LanguageFile.SkillName, skill.Id), s_title).Blank();
        if (data.Description) lines.Line(LanguageManager.GetText(LanguageFile.SkillToolTip, skill.Id)).Blank();
        WriteValues(lines, skill, data.IsPreview);
        WriteRequirements(lines, skill, data.IsPreview);
        // Compares the tier of the given class data, not that of the player's character, so
        // another class can be described too.
        if (data.ClassData is { } classData && classData.ChangeUp < skill.GetChainedValue(REQUIRED_CHANGEUP))
            lines.AddClassChange(classData.Id, skill.GetChainedValue(REQUIRED_CHANGEUP));
        // Without class data the formula is looked up for class ID 0.
        WriteFormula(lines, DatabaseManager.GetSkillFormula(skill.Id, data.ClassData?.Id ?? 0));
        if (data.IsPreview) return lines;

        Condition(T(3137, "Needs: {0}"), skill.GetAllowedEquipment());
        Condition(T(3138, "Not with: {0}"), skill.GetDeniedEquipment());
        Condition(T(3141, "Only while under: {0}"), skill.GetAllowedBuff());
        Condition(T(3142, "Not while under: {0}"), skill.GetDeniedBuff());
        return lines;

        void Condition(Caption text, string names)
        {
            // An empty list of names means that the skill has no such condition, so no line
            // appears.
            if (names != "") lines.Blank().Line(text.With(names), s_unmet);
        }
    }

    static void WriteValues(ToolTipText lines, Skill skill, bool isPreview)
    {
        var element = skill.GetChainedValue(ELEMENTAL_ATTRIBUTE);
        Cost(T(255, "Mana: {0}"), skill.GetChainedValue(MANA), UnitPower.Mana);
        Cost(T(256, "Stamina: {0}"), skill.GetChainedValue(STAMINA), UnitPower.Stamina);
        Value(T(257, "Damage: {0}"), DAMAGE);
        // The imprint is shown only if the skill has an element, either a fixed one or that of the
        // character.
        if (element == Skill.CHARACTER_ELEMENT || ElementAttributeType.Is(element)) Value(T(1580, "Elemental imprint: {0}"), ELEMENTAL_IMPRINT);
        Value(T(258, "Range: {0}"), RANGE);
        // The cooldown is in milliseconds. Dividing by a float keeps the fraction: 1500 gives 1.5,
        // where integer division would give 1.
        if (skill.GetChainedValue(COOLDOWN) is > 0 and var time) lines.Line(T(259, "Cooldown: {0} s", MyUtil.BuildString("{0:0.0}", time / 1000f)), s_met);

        void Cost(Caption text, int cost, UnitPower power)
        {
            // Compares with the maximum, not the current amount, so a cost is marked only if a
            // full bar could not pay it: cost 50 with a maximum of 30 gives 20 missing.
            if (cost > 0) Need(lines, text.With(cost), isPreview ? 0 : cost - UserManager.GetPowerMax(power));
        }

        void Value(Caption text, uint id)
        {
            if (skill.GetChainedValue(id) is > 0 and var value) lines.Line(text.With(value), s_met);
        }
    }

    // Lists only requirements that the character does not meet.
    static void WriteRequirements(ToolTipText lines, Skill skill, bool isPreview)
    {
        var level = skill.GetChainedValue(REQUIRED_LEVEL);
        // Adding the stat's number to REQUIRED_STRENGTH relies on the requirement IDs following
        // the order of the stats.
        var unmetStats = Enumerable.Range(0, CharacterStats.Max)
            .Select(stat => (Stat: stat, Needed: skill.GetChainedValue(REQUIRED_STRENGTH + (uint)stat)))
            .Where(static need => need.Needed > CharacterManager.GetStat(need.Stat)).ToList();
        // Either branch adds the blank line, so the block is set apart once, whether it starts
        // with the level or a stat.
        if (level > 1 && CharacterManager.Level < level)
            Need(lines.Blank(), $"{T(252, "Needs level ")}{level}", isPreview ? 0 : level - CharacterManager.Level);
        else if (unmetStats.Count > 0) lines.Blank();

        foreach (var (stat, needed) in unmetStats)
            Need(lines, T(260, "{0}: {1}", CharacterStats.GetStatName(stat), needed), isPreview ? 0 : needed - CharacterManager.GetStat(stat));
    }

    static void Need(ToolTipText lines, string text, int missing)
    {
        if (missing > 0) lines.Line($"{text} ({T(261, "{0} missing", missing)})", s_unmet);
        else lines.Line(text, s_met);
    }

    static void WriteFormula(ToolTipText lines, SkillFormula? formula)
    {
        if (formula is null) return;
        // Other formula types get no heading, but their text still follows.
        if (formula.Type == 0) lines.Heading(T(1447, "How the damage is counted"), s_title);
        else if (formula.Type == 1) lines.Heading(T(1448, "Effect"), s_title);
        lines.Blank().Line(LanguageManager.GetText(LanguageFile.SkillFormulaToolTip, formula.TextID), s_title);
    }
}
