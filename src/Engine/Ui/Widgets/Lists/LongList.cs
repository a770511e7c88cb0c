using System.Numerics;
using SkiaSharp;

namespace Talveria.Engine;

/// <summary>A scrolled list of any length: only the rows in view exist. Rows that implement <see cref="IRow{T}"/> are used again.</summary>
public class LongList<T>(Func<T, Element> make) : ScrollView
{
    readonly List<T> _models = [];

    /// <summary>The height of each line.</summary>
    readonly List<float> _heights = [];

    /// <summary>The rows in view, by the places of their models.</summary>
    readonly Dictionary<int, Element> _rows = [];
    readonly Stack<Element> _spare = [];
    readonly List<int> _leaving = [];

    /// <summary>The height of every row; 0 when each has its own.</summary>
    public float RowHeight { get; init; }

    /// <summary>The height that a row counts for until it has been seen.</summary>
    public float UsualHeight { get; init; } = 36;

    /// <summary>Gives what tells models apart, such as their id. Without it, that is the model itself.</summary>
    public Func<T, object>? Key { get; init; }

    /// <summary>How many rows stand side by side in a line, as the cells of a grid do.</summary>
    public int Columns { get; init; } = 1;

    public IReadOnlyList<T> Models => _models;
    public int Count => _models.Count;
    public Action<int>? CountChanged { get; set; }

    public void Fill(IEnumerable<T> models)
    {
        var next = models.ToArray();
        foreach (var place in _rows.Keys.ToArray())
        {
            if (place < next.Length) Show(place, next[place]);
            else if (_rows.Remove(place, out var row)) Retire(row);
        }
        _models.Clear();
        _models.AddRange(next);
        _heights.Clear();
        Counted();
    }

    public void Clear() => Fill([]);
    public void Append(T model) => Insert(_models.Count, model);

    public void Insert(int place, params ReadOnlySpan<T> models)
    {
        _models.InsertRange(place, models);
        // Where a line holds several rows, the lines stay and the rows move on from one to the next.
        if (Columns == 1) _heights.InsertRange(place, Enumerable.Repeat(ExpectedHeight, models.Length));
        Shift(place, models.Length);
        Counted();
    }

    public void RemoveAt(int place, int count = 1)
    {
        // Rows in view stay where they are when others above them go.
        if (Columns == 1 && !StaysAtEnd)
        {
            var height = TopOf(place + count) - TopOf(place);
            ShiftScroll(-Math.Clamp(Scroll - TopOf(place), 0, height));
        }
        for (var i = place; i < place + count; i++)
            if (_rows.Remove(i, out var row)) Retire(row);
        _models.RemoveRange(place, count);
        if (Columns == 1) _heights.RemoveRange(place, count);
        Shift(place, -count);
        Counted();
    }

    public bool Remove(T model)
    {
        var place = _models.IndexOf(model);
        if (place >= 0) RemoveAt(place);
        return place >= 0;
    }

    /// <summary>Shows a model anew after it changed.</summary>
    public void Show(int place, T model)
    {
        var isSame = Equals(KeyOf(_models[place]), KeyOf(model));
        _models[place] = model;
        if (!_rows.TryGetValue(place, out var row)) return;
        if (!isSame) row.MarkFresh();
        if (row is IRow<T> shows) shows.Show(model);
        else
        {
            _rows.Remove(place);
            row.Node.Destroy();
            Relayout();
        }
    }

    /// <summary>Shows the models in view anew.</summary>
    public void Refresh()
    {
        foreach (var place in _rows.Keys.ToArray()) Show(place, _models[place]);
    }

    /// <summary>The row of a model, if it is in view.</summary>
    public Element? RowAt(int place) => _rows.GetValueOrDefault(place);

    /// <summary>Scrolls until a row stands at the top.</summary>
    public void GoTo(int place, double seconds = 0)
    {
        Screen.Settle();
        var top = TopOf(place / Columns);
        if (seconds > 0) GlideTo(top, seconds);
        else Scroll = top;
    }

    protected override void OnScale()
    {
        base.OnScale();
        Refresh();
    }

    object? KeyOf(T model) => Key is null ? model : Key(model);

    bool StaysAtEnd => KeepsEnd && IsAtEnd;

    float ExpectedHeight => RowHeight > 0 ? RowHeight : UsualHeight;

    /// <summary>Runs when the number of models may have changed.</summary>
    void Counted()
    {
        var lines = (_models.Count + Columns - 1) / Columns;
        while (_heights.Count < lines) _heights.Add(ExpectedHeight);
        if (_heights.Count > lines) _heights.RemoveRange(lines, _heights.Count - lines);
        Relayout();
        CountChanged?.Invoke(_models.Count);
    }

    /// <summary>Moves the rows behind a place, whose models stand at other places now.</summary>
    void Shift(int from, int by)
    {
        var wasAppended = by > 0 && from + by == _models.Count;
        if (wasAppended) return;
        var moved = _rows.Where(row => row.Key >= from).ToArray();
        foreach (var (place, _) in moved) _rows.Remove(place);
        foreach (var (place, row) in moved) _rows[place + by] = row;
    }

    /// <summary>Keeps a row that has gone out of view for another model, if it can show one.</summary>
    void Retire(Element row)
    {
        if (row is IRow<T>)
        {
            row.Visible = false;
            _spare.Push(row);
        }
        else row.Node.Destroy();
    }

    Element RowFor(int place)
    {
        if (_rows.TryGetValue(place, out var row)) return row;
        if (_spare.TryPop(out row))
        {
            row.Visible = true;
            row.MarkFresh();
        }
        else row = Add(make(_models[place]));
        (row as IRow<T>)?.Show(_models[place]);
        return _rows[place] = row;
    }

    protected override void Draw(Painter painter)
    {
        if (!IsStriped) return;
        foreach (var (place, row) in _rows) DrawStripe(painter, row, place / Columns);
    }

    // Layout

    float TopOf(int line)
    {
        if (RowHeight > 0) return Padding.Top + Math.Clamp(line, 0, _heights.Count) * (RowHeight + Gap);
        var top = Padding.Top;
        for (var i = 0; i < line && i < _heights.Count; i++) top += _heights[i] + Gap;
        return top;
    }

    private protected override float ContentHeight(float width) => TopOf(_heights.Count) - (_heights.Count > 0 ? Gap : 0) + Padding.Bottom;

    protected override Vector2 MeasureContent(Vector2 room) => new(float.IsInfinity(room.X) ? 240 : room.X, Math.Min(room.Y, ContentHeight(room.X)));

    private protected override void ArrangeInside(SKRect content)
    {
        var width = (content.Width - Padding.Width - (Columns - 1) * Gap) / Columns;
        // Rows of one height need not be counted through.
        var line = RowHeight > 0 ? Math.Clamp((int)((Box.Top - content.Top - Padding.Top) / (RowHeight + Gap)), 0, _heights.Count) : 0;
        var top = content.Top + TopOf(line);
        for (; line < _heights.Count && top + _heights[line] <= Box.Top; line++) top += _heights[line] + Gap;
        var first = line * Columns;
        for (; line < _heights.Count && top < Box.Bottom; line++)
        {
            var height = MeasureLine(line, width);
            if (Math.Abs(height - _heights[line]) > 0.01f)
            {
                // Rows below one that is half out of view stay where they are.
                if (top < Box.Top && !StaysAtEnd) ShiftScroll(height - _heights[line]);
                _heights[line] = height;
                Relayout();
            }
            for (var column = 0; column < Columns && line * Columns + column < _models.Count; column++)
                _rows[line * Columns + column].Arrange(SKRect.Create(content.Left + Padding.Left + column * (width + Gap), top, width, height));
            top += height + Gap;
        }
        RetireOutside(first, line * Columns);
    }

    float MeasureLine(int line, float width)
    {
        var height = RowHeight;
        for (var column = 0; column < Columns && line * Columns + column < _models.Count; column++)
        {
            var row = RowFor(line * Columns + column);
            var wanted = row.Measure(new(width, RowHeight > 0 ? RowHeight : float.PositiveInfinity)).Y;
            if (RowHeight <= 0) height = Math.Max(height, wanted);
        }
        return height;
    }

    void RetireOutside(int first, int end)
    {
        _leaving.Clear();
        foreach (var place in _rows.Keys)
            if (place < first || place >= end) _leaving.Add(place);
        foreach (var place in _leaving)
            if (_rows.Remove(place, out var row)) Retire(row);
    }
}
