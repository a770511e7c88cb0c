/*
 * Spreads a given number of points over the character's stats and hands the result to a receiver.
 * Show clears _addedStatPoints, creates missing rows and refreshes the display, but does not open
 * the window. Each input writes to that array through HandleStatValueChanged, and UpdateStatData
 * then brings the texts, the inputs and the button in line with it. Sending the points is left to
 * the receiver.
 */
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Character;

/// <summary>The dialog that distributes the stat points from a side slot of the majestic tree.</summary>
public sealed class TreeStats(UIWindow window) : Panel
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Spend points"), static window => new TreeStats(window)) { Kind = WindowKind.Dialog };

    readonly int[] _addedStatPoints = new int[CharacterStats.Max];
    /// <summary>
    /// The index is the stat. This holds because Show passes the current count to AddRow, which
    /// appends one entry.
    /// </summary>
    readonly List<(Row Row, Label Text, NumberInput Input)> _stats = [];
    Column _rows = null!;
    Label _remainingPointsText = null!;
    Button _statAddButton = null!;
    Action<int[]>? _receiver;
    int _totalStatPoints;

    /// <summary>
    /// With 10 points, of which two stats have 4 and 3, this gives 3.
    /// </summary>
    int RemainAddStatPoints => Math.Max(0, _totalStatPoints - _addedStatPoints.Sum());

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Children =
        [
            _remainingPointsText = new Label { Look = Look.Strong.In(Theme.Amber), TextAlign = Align.Centre },
            _rows = new Column { Gap = Theme.Gap },
            new Footer(_statAddButton = new Button(T("Add")) { Kind = ButtonKind.Primary, Clicked = HandleClickAddStat }) { HasEqualWidths = true },
        ],
    };

    /// <param name="receiver">Called with the points for each of the five stats when the player confirms.</param>
    public void Show(int points, Action<int[]> receiver)
    {
        _totalStatPoints = points;
        _receiver = receiver;
        Array.Clear(_addedStatPoints);
        // Each row loads an icon, so the rows are created on first use.
        while (_stats.Count < CharacterStats.Max) AddRow(_stats.Count);
        // Checked at each Show, because the rows are reused and the class may differ by then. A
        // hidden row adds no points, since its entry was cleared above.
        _stats[CharacterStats.Leadership].Row.Visible = CharacterManager.ClassData.Id == CharacterClass.DarkLord;
        UpdateStatData();
    }

    void AddRow(int stat)
    {
        var text = new Label { Look = Look.Value, Lines = 1 };
        var input = new NumberInput { Name = $"_pointsInput{stat}", FieldWidth = 54, Changed = value => HandleStatValueChanged(stat, value) };
        var picture = new Picture { Size = (30, 30), Corner = Theme.Corner };
        var values = new StatRow(CharacterStats.GetStatName(stat), text, input) { Height = 36, Grow = 1 };
        _stats.Add((_rows.Add(new Row { Gap = 9, Children = [picture, values] }), text, input));
        StatsView.ShowStatIcon(picture, stat);
    }

    void HandleStatValueChanged(int stat, long value)
    {
        // A stat can grow by no more than the points that are left. If it has 4, others have 3 and
        // the total is 10, then typing 9 gives Min(9, 4 + 3) = 7. Taking the minimum before the
        // cast keeps a very large entry from overflowing int. A lower value frees points for the
        // other stats.
        _addedStatPoints[stat] = (int)Math.Min(value, _addedStatPoints[stat] + RemainAddStatPoints);
        UpdateStatData();
    }

    void UpdateStatData()
    {
        _remainingPointsText.Caption = T(1564, "Points left: {0}", RemainAddStatPoints);
        // All points go to the server in one request, so none may be left over.
        _statAddButton.Interactable = RemainAddStatPoints == 0;
        foreach (var (stat, (_, text, input)) in _stats.Index())
        {
            text.Caption = T(1563, "{0} + {1}", CharacterManager.GetStat(stat), _addedStatPoints[stat] + CharacterManager.GetAddStat(stat));
            // Puts a capped value back into the field, so that a typed 9 turns into the 7 that
            // counts. A field that already agrees is left alone.
            if (input.Value != _addedStatPoints[stat]) input.SetSilently(_addedStatPoints[stat]);
        }
    }

    void HandleClickAddStat()
    {
        window.Hide();
        // Hands out a copy, because the next Show clears the array in place and would also wipe
        // the numbers that a receiver had kept.
        _receiver?.Invoke([.. _addedStatPoints]);
    }
}
