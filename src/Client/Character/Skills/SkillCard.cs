/*
 * Shows one skill at a time and is reused for the next, with its content hidden until Show
 * receives data that holds a skill. The owner passes in the action controls, which sit in the same
 * hidden column and so disappear together with the details.
 */
using Talveria.Client.Combat;
using Talveria.Client.Ui;

namespace Talveria.Client.Character;

/// <summary>The details of a skill: icon, name, rank and description, with buttons for actions below.</summary>
public sealed class SkillCard : Card
{
    readonly UISpellSlot _skillSlot = new() { BlocksPointer = false };
    readonly Label _nameText = new() { Name = nameof(_nameText), Look = Look.Name, Lines = 1, ShrinksToFit = true };
    readonly Label _levelText = new() { Name = nameof(_levelText), Look = Look.Quiet, Lines = 1 };
    readonly ToolTipLines _tooltipText = new();
    readonly ScrollView _scroll;
    readonly Column _information;

    public SkillCard(params Element[] actions) => _information = Add(new Column
    {
        Gap = Theme.Gap,
        Visible = false,
        Children =
        [
            new Row { Gap = Theme.WideGap, Children = [_skillSlot, new Column { Grow = 1, Children = [_nameText, _levelText] }] },
            new Divider { HasLozenge = true },
            _scroll = new ScrollView { Grow = 1, Children = [_tooltipText] },
            new Row { Gap = Theme.Gap, Children = actions },
        ],
    });

    /// <summary>Shows a skill, or an empty card if there is none.</summary>
    public void Show(SkillToolTipData data)
    {
        // Default data has no skill, so passing it clears the card. The old texts stay in the
        // hidden controls until the next skill replaces them.
        _information.Visible = data.Skill is not null;
        if (data.Skill is not { } skill) return;
        // Must run before the slot is assigned, while it still holds the previous skill.
        // Refreshing the same skill keeps the reader's scroll position.
        if (skill.Id != _skillSlot.GetSkill()?.Id) _scroll.ScrollToTop();
        _skillSlot.Assign(skill.GetCopy());
        _nameText.Text = skill.Name;
        _levelText.Caption = UISkillSlot.StateOf(skill);
        _tooltipText.Show(SkillToolTipManager.Describe(data));
    }
}
