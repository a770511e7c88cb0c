using System.Numerics;
using SkiaSharp;

namespace Talveria.Engine;

/// <summary>A row that can show another model, so that lists can reuse it.</summary>
public interface IRow<in T>
{
    void Show(T model);
}

/// <summary>A column that can be striped.</summary>
public class Listing : Column
{
    /// <summary>Whether every other row is slightly lighter, which makes wide rows easier to read.</summary>
    public bool IsStriped { get; init; }

    /// <summary>Whether the list shows only its message for having no rows.</summary>
    internal virtual bool ShowsEmptyMessage => false;

    protected override void ArrangeContent(SKRect box)
    {
        base.ArrangeContent(box);
        if (IsStriped) Redraw();
    }

    protected override void Draw(Painter painter)
    {
        if (!IsStriped) return;
        for (var i = 0; i < VisibleChildren.Length; i++) DrawStripe(painter, VisibleChildren[i], i);
    }

    private protected static void DrawStripe(Painter painter, Element row, int line)
    {
        if (line % 2 == 1) painter.Fill(row.Box, Theme.Bone.Fade(.04f), Theme.Corner);
    }
}

/// <summary>A column with a row for each model. Rows that implement <see cref="IRow{T}"/> are reused, others are replaced.</summary>
public partial class Rows<T>(Func<T, Element> make) : Listing
{
    readonly List<Element> _rows = [];
    readonly List<T> _models = [];

    /// <summary>Shown while the list is empty, but not before it is first filled.</summary>
    public Element? Empty
    {
        get;
        init
        {
            field = value;
            if (value is null) return;
            value.Visible = false;
            value.Grow = 1;
            Add(value);
        }
    }

    internal override bool ShowsEmptyMessage => Empty is { Visible: true };

    void ShowEmpty() => Empty?.Visible = _models.Count == 0;

    public IReadOnlyList<T> Models => _models;
    public int Count => _models.Count;

    public void Fill(IEnumerable<T> models)
    {
        var count = 0;
        foreach (var model in models.ToArray())
        {
            if (count < _models.Count) Show(count, model);
            else Append(model);
            count++;
        }
        while (_models.Count > count) RemoveAt(_models.Count - 1);
        ShowEmpty();
    }

    public void Clear() => Fill([]);

    public Element Append(T model) => Insert(_models.Count, model);

    public Element Insert(int index, T model)
    {
        // Hidden rows that can be reused are at the end.
        var row = _rows.Count > _models.Count ? _rows[^1] : null;
        if (row is IRow<T> reused)
        {
            _rows.RemoveAt(_rows.Count - 1);
            reused.Show(model);
            row.Visible = true;
            row.PreventMisclick();
        }
        else row = Make(model);
        _models.Insert(index, model);
        _rows.Insert(index, row);
        row.Node.SiblingIndex = index;
        ShowChoice(index);
        ShowEmpty();
        return row;
    }

    Element Make(T model)
    {
        var row = make(model);
        // The list may be filled before it is added to the scene.
        (row as Composite)?.Build();
        Add(row);
        if (row is IRow<T> shows) shows.Show(model);
        if (Chosen is not null && row is Toggle toggle) LetChoose(toggle);
        return row;
    }

    /// <summary>Replaces a model and updates its row.</summary>
    public void Show(int index, T model)
    {
        var before = _rows[index];
        var isSame = Equals(KeyOf(_models[index]), KeyOf(model));
        _models[index] = model;
        if (before is IRow<T> row)
        {
            row.Show(model);
            if (!isSame) before.PreventMisclick();
        }
        else
        {
            _rows[index] = Make(model);
            if (isSame) _rows[index].TakeOver(before);
            before.Node.Destroy();
            _rows[index].Node.SiblingIndex = index;
        }
        ShowChoice(index);
    }

    public void RemoveAt(int index)
    {
        var row = _rows[index];
        _rows.RemoveAt(index);
        _models.RemoveAt(index);
        ShowEmpty();
        if (row is not IRow<T>)
        {
            row.Node.Destroy();
            return;
        }
        row.Visible = false;
        row.Node.MoveToEnd();
        _rows.Add(row);
    }

    public bool Remove(T model)
    {
        var index = _models.IndexOf(model);
        if (index < 0) return false;
        RemoveAt(index);
        return true;
    }

    public Element RowAt(int index) => _rows[index];

    /// <summary>All rows in order, without those hidden for reuse.</summary>
    public IEnumerable<TRow> Each<TRow>() where TRow : Element => _rows.Take(Count).Cast<TRow>();

    /// <summary>Updates all rows.</summary>
    public void Refresh()
    {
        for (var index = 0; index < Count; index++) Show(index, _models[index]);
    }

    // Several columns

    /// <summary>The number of rows side by side. With more than one, they are equal cells of a grid.</summary>
    public int Columns { get; set => Set(ref field, value); } = 1;

    bool IsGrid => Columns > 1 && Count > 0;

    float ArrangeCells(float width, SKRect? into)
    {
        var cellWidth = (width - (Columns - 1) * Gap) / Columns;
        return Grid.ArrangeCells(VisibleChildren, Columns, (cellWidth, 0), (Gap, Gap), into);
    }

    protected override Vector2 MeasureContent(Vector2 room)
    {
        if (!IsGrid) return base.MeasureContent(room);
        var width = float.IsInfinity(room.X) ? (VisibleChildren[0].Measure(room).X + Gap) * Columns - Gap : room.X - Padding.Width;
        return new(width + Padding.Width, ArrangeCells(width, null) + Padding.Height);
    }

    protected override void ArrangeContent(SKRect box)
    {
        if (IsGrid) ArrangeCells(box.Width - Padding.Width, Padding.Within(box));
        else base.ArrangeContent(box);
    }
}
