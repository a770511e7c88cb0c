/*
 * Shows one season quest as a row of fixed height. The constructor builds the elements once, and
 * Show then writes everything that depends on the quest, including the colours and the fill of the
 * bar. A row can therefore go from one quest to another, as long as Show sets each such value in
 * both the done and the open case.
 */
using Talveria.Client.Items;
using Talveria.Client.Quests;
using Talveria.Client.Ui;
using static Talveria.Client.Commerce.UISeasonPass;

namespace Talveria.Client.Commerce;

/// <summary>A season quest, with its current step and the experience that it gives.</summary>
public sealed class UISeasonPassQuest : Card, IRow<QuestData>
{
    readonly Picture _icon = new() { Size = (42, 42) };
    /// <summary>
    /// The name takes the spare width, which pushes the status to the end of the row.
    /// </summary>
    readonly Label _nameText = new() { Look = Look.Value, Lines = 1, Grow = 1 }, _statusText = new() { Lines = 1 };
    readonly Label _stepsText = new() { Look = Look.Value, Grow = 1 }, _totalExperienceText = new() { Look = Look.Value };
    readonly Label _experienceText = new() { Look = Look.Value, Color = Theme.Amber, MinWidth = 36 };
    readonly Bar _progressBar = new(BarFill.Progress, 6);

    public UISeasonPassQuest()
    {
        Height = 66;
        Padding = (Theme.WideGap, 0);
        var head = new Row { Gap = Theme.Gap, Children = [_nameText, _statusText] };
        var numbers = new Row
        {
            Gap = Theme.Gap, Children = [Word(T("Step")), _stepsText, Word(T("Experience")), _experienceText, Word(T("Total")), _totalExperienceText],
        };
        Add(new Row { Gap = Theme.WideGap, Children = [_icon, new Column { Grow = 1, Gap = 3, Children = [head, _progressBar, numbers] }] });

        static Label Word(Caption text) => new(text) { Look = Look.Hint, Lines = 1 };
    }

    public void Show(QuestData quest)
    {
        var isDone = quest.Status == QuestData.DONE;
        // The icon follows the condition of the objective, not the quest itself, so quests with
        // the same condition share one.
        _icon.SetDailyIcon($"T_{DatabaseManager.GetQuestIcon(quest.Objective.ConditionId)}_Icon");
        // Season quests use the texts of achievements.
        _nameText.Text = ObjectiveDefines.Build(quest.Objective, isObjective: false);
        _experienceText.Text = CurrencyConverter.ConvertToString(quest.Experience);
        _totalExperienceText.Text = CurrencyConverter.ConvertToString(quest.TotalExperience);
        _stepsText.Text = $"{quest.Step}/{quest.MaxStep}";
        // A status without a case gives an empty caption. Without the last arm, the switch would
        // throw.
        _statusText.Caption = quest.Status switch
        {
            QuestData.NOT_BEGUN => T(3022, "Not begun"),
            QuestData.UNDER_WAY => T(3023, "In progress"),
            QuestData.DONE => T(3024, "Done"),
            _ => default,
        };
        // Chosen for open quests too, because a row that showed a done quest would otherwise keep
        // that colour.
        var color = isDone ? DatabaseManager.GetColor(ItemColorType.EXCELLENT) : Theme.Bone;
        _nameText.Color = color;
        _stepsText.Color = color;
        _totalExperienceText.Color = color;
        _statusText.Color = color;
        _progressBar.Fill = isDone ? BarFill.Done : BarFill.Progress;
        _progressBar.SetAtOnce(quest.Objective.Progress);
    }
}
