using System.Numerics;
using SkiaSharp;

namespace Talveria.Client.Ui;

/// <summary>A list row, 54 units high: an image, a bold title over a quiet line, and on the right a price, a state or buttons.</summary>
public class ListEntry : Pickable
{
    readonly Row _row;
    readonly Remark _line = new(Icon.None) { Visible = false, Sign = { Visible = false }, Text = { Lines = 1 } };

    /// <param name="lead">A slot, a portrait, an emblem, a glyph, or nothing.</param>
    public ListEntry(Element? lead, Caption title = default, Caption line = default)
    {
        Height = 54;
        Padding = (lead is UIItemSlot or UISpellSlot ? 3 : Theme.WideGap, 0, Theme.WideGap, 0);
        Title = new Label(title) { Look = Look.Value, Lines = 1, ShrinksToFit = true, IsPlainText = true };
        _row = Add(new Row { Gap = Theme.WideGap });
        if (lead is not null) _row.Add(lead);
        _row.Add(new Column { Grow = 1, Children = [Title, _line] });
        Line = line;
    }

    /// <summary>The label of the first line. It shows tags as plain text, because the line may be a name that a player chose.</summary>
    public Label Title { get; }

    /// <summary>The label of the second line, for countdowns.</summary>
    public Label LineText => _line.Text;

    /// <summary>The second line. If it is empty, the title is centred vertically.</summary>
    public Caption Line
    {
        set
        {
            _line.Text.Caption = value;
            _line.Visible = !value.IsEmpty;
        }
    }

    /// <summary>The icon before the second line, such as an hourglass.</summary>
    public Icon LineIcon
    {
        set
        {
            _line.Sign.Icon = value;
            _line.Sign.Visible = value != Icon.None;
        }
    }

    public Color LineColor { set => _line.Color = value; }

    public IReadOnlyList<Element> Right
    {
        init => _row.Add(new Row { Gap = value.All(static element => element is Button) ? 0 : Theme.WideGap, Children = value });
    }

    /// <summary>Adds a check box at the end, which is ticked while the row is chosen.</summary>
    public bool HasCheckBox
    {
        init
        {
            if (!value) return;
            IsChoosable = true;
            // Without a group of its own, the check box would join that of the rows.
            _tick = _row.Add(new CheckBox { BlocksPointer = false, Group = new() });
        }
    }

    CheckBox? _tick;

    /// <summary>Whether the row is pale, for example for a friend who is offline.</summary>
    public bool IsDim { get => _row.Alpha < 1; set => _row.Alpha = value ? .5f : 1; }

    protected override void OnValueChange(bool notify) => _tick?.SetSilently(Value);
}

/// <summary>A column of a table. Columns without a width share the remaining space.</summary>
public readonly record struct TableColumn(Caption Name, float Width = 0, bool IsNumber = false, bool IsSortable = false);

/// <summary>A table's header. It also creates the rows, so that their cells match its columns.</summary>
public sealed class TableHead : Row
{
    readonly TableColumn[] _columns;

    public TableHead(params TableColumn[] columns)
    {
        _columns = columns;
        Height = 36;
        Gap = Theme.WideGap;
        // Leaves space on the right for the scroll bar of the rows below.
        Padding = (Theme.WideGap, 0, 2 * Theme.WideGap, 0);
        foreach (var (index, column) in columns.Index()) Add(Fit(new Cell(this, index) { Name = $"{index}" }, column));
    }

    /// <summary>The index of the column by which the rows are sorted; -1 for none.</summary>
    public int SortedBy { get; private set; } = -1;
    public bool IsDescending { get; private set; }

    /// <summary>Called when the player changes the order, with the column's index and whether it is descending.</summary>
    public Action<int, bool>? Sorted { get; set; }

    /// <summary>Shows an order without calling <see cref="Sorted"/>.</summary>
    public void SetOrder(int column, bool isDescending)
    {
        SortedBy = column;
        IsDescending = isDescending;
        RedrawAll();
    }

    /// <summary>Creates a row with a cell for each column: an element or a plain text.</summary>
    public Pickable Row(params object[] cells) => new()
    {
        Height = 30,
        Padding = (Theme.WideGap, 0),
        Children = [new Row { Gap = Gap, Children = [.. cells.Zip(_columns, static (cell, column) => Fit(CellOf(cell, column), column))] }],
    };

    /// <summary>Creates a taller row, for rankings. Columns without a width hold names, in bold.</summary>
    public Pickable RankingRow(params object[] cells)
    {
        var row = Row([.. cells.Zip(_columns, static (cell, column) => column.Width > 0 ? cell : Bold($"{cell}"))]);
        row.Height = 42;
        return row;

        static Label Bold(string name) => new(name) { Look = Look.Value, Lines = 1, IsPlainText = true };
    }

    static Element CellOf(object cell, TableColumn column) => cell is Element element
        ? new Row { Spread = column.IsNumber ? Spread.End : Spread.Start, Children = [element] }
        : new Label(cell as Caption? ?? $"{cell}") { Lines = 1, IsPlainText = true, TextAlign = column.IsNumber ? Align.End : Align.Start };

    static Element Fit(Element cell, TableColumn column)
    {
        if (column.Width > 0) cell.Width = column.Width;
        else cell.Grow = 1;
        return cell;
    }

    protected override void Draw(Painter painter) => painter.LineAcross(Box.Left, Box.Right, Box.Bottom - 1, Theme.Line);

    sealed class Cell(TableHead head, int index) : Control, IPointerClick
    {
        TableColumn Column => head._columns[index];

        /// <summary>Both clicks of a double-click count, because each one reverses the order.</summary>
        bool IPointerClick.HandlesSecondClick(PointerEvent e) => true;

        void IPointerClick.OnPointerClick(PointerEvent e)
        {
            if (!Column.IsSortable || !IsUsable || e.Button != MouseButton.Left) return;
            OnUse.Invoke(this);
            // The first click sorts numbers in descending order, but names alphabetically.
            head.SetOrder(index, head.SortedBy == index ? !head.IsDescending : Column.IsNumber);
            head.Sorted?.Invoke(index, head.IsDescending);
        }

        protected override Vector2 MeasureContent(Vector2 room) => new(0, 36);

        protected override void Draw(Painter painter)
        {
            var isSorted = head.SortedBy == index;
            var text = TextBlock.Of(Column.Name.ToString(), Look.Value, Box.Width - (isSorted ? 21 : 0), lines: 1);
            var x = Column.IsNumber ? Box.Right - text.Width : Box.Left;
            var hover = Column.IsSortable ? Hover : 0;
            painter.Text(text, x, Box.MidY - text.Height / 2, Color.Mix(Theme.Ash, Theme.Bone, isSorted ? 1 : hover));
            var sign = SKRect.Create(Column.IsNumber ? x - 21 : x + text.Width + 6, Box.MidY - 7.5f, 15, 15);
            if (isSorted) painter.DrawIcon(head.IsDescending ? Icon.Down : Icon.Up, sign, Theme.Amber);
        }
    }
}
