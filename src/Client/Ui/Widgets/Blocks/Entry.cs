using System.Numerics;
using SkiaSharp;

namespace Talveria.Client.Ui;

/// <summary>A row 54 high: a picture, a bold name over a quiet line, and on the right a price, a state or buttons.</summary>
public class Entry : Pickable
{
    readonly Row _row;
    readonly Remark _line = new(Icon.None) { Visible = false, Sign = { Visible = false }, Text = { Lines = 1 } };

    /// <param name="lead">A slot, a portrait, an emblem, a glyph, or nothing.</param>
    public Entry(Element? lead, Caption title = default, Caption line = default)
    {
        Height = 54;
        Padding = (lead is UIItemSlot or UISpellSlot ? 3 : Theme.Wide, 0, Theme.Wide, 0);
        Title = new Label(title) { Look = Look.Value, Lines = 1, Squeezes = true, Plain = true };
        _row = Add(new Row { Gap = Theme.Wide });
        if (lead is not null) _row.Add(lead);
        _row.Add(new Column { Grow = 1, Children = [Title, _line] });
        Line = line;
    }

    /// <summary>The label of the first line. It shows tags as plain text, because the line may be a name that a player chose.</summary>
    public Label Title { get; }

    /// <summary>The label of the second line, to let it count down.</summary>
    public Label LineText => _line.Text;

    /// <summary>The second line; without one the name stands in the middle.</summary>
    public Caption Line
    {
        set
        {
            _line.Text.Caption = value;
            _line.Visible = !value.IsEmpty;
        }
    }

    /// <summary>Stands before the second line: a rank, an hourglass, or the lozenge of a friend who is online.</summary>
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
        init => _row.Add(new Row { Gap = value.All(static element => element is Button) ? 0 : Theme.Wide, Children = value });
    }

    /// <summary>Ends in a box that is ticked while the row is chosen, as in a picker.</summary>
    public bool HasTick
    {
        init
        {
            if (!value) return;
            IsChoosable = true;
            // Its own group keeps the tick out of the one that the rows form.
            _tick = _row.Add(new CheckBox { BlocksPointer = false, Group = new() });
        }
    }

    CheckBox? _tick;

    /// <summary>The row is pale: somebody is offline, or something is not yet learnt or out of reach.</summary>
    public bool IsDim { get => _row.Alpha < 1; set => _row.Alpha = value ? .5f : 1; }

    protected override void OnTurn(bool isTold) => _tick?.SetSilently(Value);
}

/// <summary>A column of a table. Without a width it shares what the others leave.</summary>
public readonly record struct TableColumn(Caption Name, float Width = 0, bool IsNumber = false, bool Sorts = false);

/// <summary>The names of a table's columns. It makes the rows that fit under it.</summary>
public sealed class TableHead : Row
{
    readonly TableColumn[] _columns;

    public TableHead(params TableColumn[] columns)
    {
        _columns = columns;
        Height = 36;
        Gap = Theme.Wide;
        // The rows below scroll, and leave room for the bar.
        Padding = (Theme.Wide, 0, 2 * Theme.Wide, 0);
        foreach (var (place, column) in columns.Index()) Add(Fit(new Cell(this, place) { Name = $"{place}" }, column));
    }

    /// <summary>The place of the column by which the rows are ordered; -1 for none.</summary>
    public int SortedBy { get; private set; } = -1;
    public bool IsDescending { get; private set; }

    /// <summary>The player wants another order: by which column, and whether the largest come first.</summary>
    public Action<int, bool>? Sorted { get; set; }

    /// <summary>Shows an order, and tells nobody.</summary>
    public void SetOrder(int column, bool isDescending)
    {
        SortedBy = column;
        IsDescending = isDescending;
        RedrawAll();
    }

    /// <summary>A row with a cell for each column: an element, or a text as it stands.</summary>
    public Pickable Row(params object[] cells) => new()
    {
        Height = 30,
        Padding = (Theme.Wide, 0),
        Children = [new Row { Gap = Gap, Children = [.. cells.Zip(_columns, static (cell, column) => Fit(CellOf(cell, column), column))] }],
    };

    /// <summary>The higher row of a ranking. The column that shares the width holds a name, which is bold.</summary>
    public Pickable NamedRow(params object[] cells)
    {
        var row = Row([.. cells.Zip(_columns, static (cell, column) => column.Width > 0 ? cell : Bold($"{cell}"))]);
        row.Height = 42;
        return row;

        static Label Bold(string name) => new(name) { Look = Look.Value, Lines = 1, Plain = true };
    }

    static Element CellOf(object cell, TableColumn column) => cell is Element element
        ? new Row { Spread = column.IsNumber ? Spread.End : Spread.Start, Children = [element] }
        : new Label(cell as Caption? ?? $"{cell}") { Lines = 1, Plain = true, TextAlign = column.IsNumber ? Align.End : Align.Start };

    static Element Fit(Element cell, TableColumn column)
    {
        if (column.Width > 0) cell.Width = column.Width;
        else cell.Grow = 1;
        return cell;
    }

    protected override void Draw(Painter painter) => painter.LineAcross(Box.Left, Box.Right, Box.Bottom - 1, Theme.Line);

    sealed class Cell(TableHead head, int place) : Control, IPointerClick
    {
        TableColumn Column => head._columns[place];

        /// <summary>Each of two quick clicks counts, for the second one turns the order round.</summary>
        bool IPointerClick.TakesSecond(PointerEvent e) => true;

        void IPointerClick.OnPointerClick(PointerEvent e)
        {
            if (!Column.Sorts || !IsUsable || e.Button != MouseButton.Left) return;
            OnUse.Invoke(this);
            // The first click brings the largest numbers to the top, but names into the order of the alphabet.
            head.SetOrder(place, head.SortedBy == place ? !head.IsDescending : Column.IsNumber);
            head.Sorted?.Invoke(place, head.IsDescending);
        }

        protected override Vector2 MeasureContent(Vector2 room) => new(0, 36);

        protected override void Draw(Painter painter)
        {
            var isSorted = head.SortedBy == place;
            var text = TextBlock.Of(Column.Name.ToString(), Look.Value, Box.Width - (isSorted ? 21 : 0), lines: 1);
            var x = Column.IsNumber ? Box.Right - text.Width : Box.Left;
            var lure = Column.Sorts ? Hover : 0;
            painter.Text(text, x, Box.MidY - text.Height / 2, Color.Mix(Theme.Ash, Theme.Bone, isSorted ? 1 : lure));
            var sign = SKRect.Create(Column.IsNumber ? x - 21 : x + text.Width + 6, Box.MidY - 7.5f, 15, 15);
            if (isSorted) painter.Sign(head.IsDescending ? Icon.Down : Icon.Up, sign, Theme.Amber);
        }
    }
}
