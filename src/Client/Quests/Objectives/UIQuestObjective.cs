/*
 * Draws objectives as rows that are kept by id. ObjectiveList.Read replaces the whole list, while
 * ReadProgress changes one stored objective and puts its line back, which leads to
 * UIQuestObjective.Show. That method derives text, colours, icon and bar from the objective alone,
 * so it can run again on the same row.
 */
namespace Talveria.Client.Quests;

/// <summary>An objective with its count. In the quest window it also has an icon and a bar.</summary>
public sealed class UIQuestObjective(bool hasBar) : Composite, IRow<UIQuestObjective.Line>
{
    public sealed record Line(uint Id, ObjectiveData Objective)
    {
        /// <summary>
        /// The order of reading is the packet's layout: the id, then what the ObjectiveData
        /// constructor reads, and last the state, because an object initializer runs after the
        /// constructor.
        /// </summary>
        public static Line Read(InPacket packet) => new(packet.GetUInt32(), new(packet, isAmount: true) { State = packet.GetUInt8() });
    }

    Glyph _sign = null!;
    Label _text = null!, _countText = null!;
    Bar _bar = null!;

    protected override Element Layout() => new Row
    {
        Gap = 9,
        AlignChildren = Align.Start,
        Children =
        [
            _sign = new Glyph(Icon.Lozenge, 15) { Visible = hasBar, Offset = new(0, 3) },
            new Column
            {
                Grow = 1,
                Gap = Theme.Gap,
                Children =
                [
                    new Row
                    {
                        Gap = 9,
                        AlignChildren = Align.Start,
                        Children = [_text = new Label { Grow = 1 }, _countText = new Label { Look = Look.Value, Lines = 1 }],
                    },
                    _bar = new Bar(BarFill.Progress, 6) { Visible = hasBar },
                ],
            },
        ],
    };

    public void Show(Line line)
    {
        var objective = line.Objective;
        var isDone = objective.State == ObjectiveData.DONE;
        _text.Text = ObjectiveDefines.Build(objective, isObjective: true);
        _text.Color = _countText.Color = ObjectiveDefines.GetColor(objective);
        _countText.Text = CurrencyConverter.OutOf(objective.Amount, objective.MaxAmount);
        // The sentence may already contain the count.
        var isCountInText = WithoutSpaces(_text).Contains(WithoutSpaces(_countText));
        // Without a bar, a goal of 1 needs no count, as the tick says enough. Spaces are ignored
        // in the comparison, so "3 / 10" in the sentence matches a count of "3/10".
        _countText.Visible = (hasBar || objective.MaxAmount > 1) && !isCountInText;
        _sign.Icon = isDone ? Icon.Check : Icon.Lozenge;
        _sign.Color = isDone ? Theme.Good : Theme.LineHigh;
        _bar.Fill = isDone ? BarFill.Done : BarFill.Progress;
        _bar.SetAtOnce(objective.Progress);

        static string WithoutSpaces(Label label) => label.Text.Replace(" ", "");
    }
}

/// <summary>The objectives of one quest, in the server's order.</summary>
public sealed class ObjectiveList : Rows<UIQuestObjective.Line>
{
    public ObjectiveList(bool hasBars) : base(_ => new UIQuestObjective(hasBars)) => (Key, Gap) = (static line => line.Id, hasBars ? 9 : 3);

    public void Read(InPacket packet)
    {
        Clear();
        packet.List(packet.GetUInt8(), UIQuestObjective.Line.Read).ForEach(Put);
    }

    /// <summary>Updates the progress of one objective.</summary>
    public void ReadProgress(InPacket packet)
    {
        // Progress for an objective that is not in the list is dropped, with the rest of the
        // packet unread.
        if (Find(packet.GetUInt32()) is not { } line) return;
        line.Objective.Amount = packet.GetInt32();
        line.Objective.State = packet.GetUInt8();
        // The objective was changed in place, which does not touch the labels; putting the line
        // back shows the new values.
        Put(line);
    }
}
