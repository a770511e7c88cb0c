using System.Numerics;
using SkiaSharp;

namespace Talveria.Engine;

/// <summary>A virtualised list: only visible rows exist. Rows that implement <see cref="IRow{T}"/> are reused.</summary>
public class VirtualList<T>(Func<T, Element> make) : ScrollView
{
    readonly List<T> _models = [];

    /// <summary>The height of each line.</summary>
    readonly List<float> _heights = [];

    /// <summary>The visible rows, by model index.</summary>
    readonly Dictionary<int, Element> _rows = [];
    readonly Stack<Element> _spare = [];
    readonly List<int> _leaving = [];

    /// <summary>The height of every row; 0 if heights differ.</summary>
    public float RowHeight { get; init; }

    /// <summary>The assumed height of rows that have not been visible yet.</summary>
    public float EstimatedRowHeight { get; init; } = 36;

    /// <summary>Returns what identifies a model, such as its id. The default is the model itself.</summary>
    public Func<T, object>? Key { get; init; }

    /// <summary>The number of rows side by side in a line, as in a grid.</summary>
    public int Columns { get; init; } = 1;

    public IReadOnlyList<T> Models => _models;
    public int Count => _models.Count;
    public Action<int>? CountChanged { get; set; }

    public void Fill(IEnumerable<T> models)
    {
        var next = models.ToArray();
        foreach (var index in _rows.Keys.ToArray())
        {
            if (index < next.Length) Show(index, next[index]);
            else if (_rows.Remove(index, out var row)) Retire(row);
        }
        _models.Clear();
        _models.AddRange(next);
        _heights.Clear();
        UpdateCount();
    }

    public void Clear() => Fill([]);

    public void Append(params ReadOnlySpan<T> models)
    {
        _models.AddRange(models);
        UpdateCount();
    }

    public void RemoveAt(int index, int count = 1)
    {
        // Removing rows above the view must not move the visible ones.
        if (Columns == 1 && !StaysAtEnd)
        {
            var height = TopOf(index + count) - TopOf(index);
            ShiftScroll(-Math.Clamp(Scroll - TopOf(index), 0, height));
        }
        for (var i = index; i < index + count; i++)
            if (_rows.Remove(i, out var row)) Retire(row);
        _models.RemoveRange(index, count);
        // With several columns, UpdateCount removes the last lines instead.
        if (Columns == 1) _heights.RemoveRange(index, count);
        MoveRowsUp(index, count);
        UpdateCount();
    }

    public bool Remove(T model)
    {
        var index = _models.IndexOf(model);
        if (index >= 0) RemoveAt(index);
        return index >= 0;
    }

    /// <summary>Replaces a model and updates its row.</summary>
    public void Show(int index, T model)
    {
        var isSame = Equals(KeyOf(_models[index]), KeyOf(model));
        _models[index] = model;
        if (!_rows.TryGetValue(index, out var row)) return;
        if (!isSame) row.PreventMisclick();
        if (row is IRow<T> shows) shows.Show(model);
        else
        {
            _rows.Remove(index);
            row.Node.Destroy();
            Relayout();
        }
    }

    /// <summary>Updates all visible rows.</summary>
    public void Refresh()
    {
        foreach (var index in _rows.Keys.ToArray()) Show(index, _models[index]);
    }

    /// <summary>The row at an index, or null if it is not visible.</summary>
    public Element? RowAt(int index) => _rows.GetValueOrDefault(index);

    /// <summary>Scrolls a row to the top.</summary>
    public void GoTo(int index, double seconds = 0)
    {
        Screen.UpdateLayout();
        var top = TopOf(index / Columns);
        if (seconds > 0) GlideTo(top, seconds);
        else Scroll = top;
    }

    protected override void OnScale()
    {
        base.OnScale();
        Refresh();
    }

    object? KeyOf(T model) => Key is null ? model : Key(model);

    bool StaysAtEnd => SticksToEnd && IsAtEnd;

    float ExpectedHeight => RowHeight > 0 ? RowHeight : EstimatedRowHeight;

    void UpdateCount()
    {
        var lines = (_models.Count + Columns - 1) / Columns;
        while (_heights.Count < lines) _heights.Add(ExpectedHeight);
        if (_heights.Count > lines) _heights.RemoveRange(lines, _heights.Count - lines);
        Relayout();
        CountChanged?.Invoke(_models.Count);
    }

    /// <summary>Updates the indexes of the rows below removed ones.</summary>
    void MoveRowsUp(int from, int by)
    {
        var moved = _rows.Where(row => row.Key >= from).ToArray();
        foreach (var (index, _) in moved) _rows.Remove(index);
        foreach (var (index, row) in moved) _rows[index - by] = row;
    }

    /// <summary>Hides a row for reuse, or destroys it if it cannot show another model.</summary>
    void Retire(Element row)
    {
        if (row is IRow<T>)
        {
            row.Visible = false;
            _spare.Push(row);
        }
        else row.Node.Destroy();
    }

    Element RowFor(int index)
    {
        if (_rows.TryGetValue(index, out var row)) return row;
        if (_spare.TryPop(out row))
        {
            row.Visible = true;
            row.PreventMisclick();
        }
        else row = Add(make(_models[index]));
        (row as IRow<T>)?.Show(_models[index]);
        return _rows[index] = row;
    }

    protected override void Draw(Painter painter)
    {
        if (!IsStriped) return;
        foreach (var (index, row) in _rows) DrawStripe(painter, row, index / Columns);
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
        // With a fixed height, the first visible line can be computed.
        var line = RowHeight > 0 ? Math.Clamp((int)((Box.Top - content.Top - Padding.Top) / (RowHeight + Gap)), 0, _heights.Count) : 0;
        var top = content.Top + TopOf(line);
        for (; line < _heights.Count && top + _heights[line] <= Box.Top; line++) top += _heights[line] + Gap;
        var first = line * Columns;
        for (; line < _heights.Count && top < Box.Bottom; line++)
        {
            var height = MeasureLine(line, width);
            if (Math.Abs(height - _heights[line]) > 0.01f)
            {
                // A new height of a partly hidden top line must not move the lines below.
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
            if (RowHeight <= 0) height = Math.Max(height, row.Measure(new(width, float.PositiveInfinity)).Y);
        }
        return height;
    }

    void RetireOutside(int first, int end)
    {
        _leaving.Clear();
        foreach (var index in _rows.Keys)
            if (index < first || index >= end) _leaving.Add(index);
        foreach (var index in _leaving)
            if (_rows.Remove(index, out var row)) Retire(row);
    }
}
