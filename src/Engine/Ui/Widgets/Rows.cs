namespace Talveria.Engine;

/// <summary>A row that can show another model, so that lists keep it when they are filled again.</summary>
public interface IRow<in T>
{
    void Show(T model);
}

/// <summary>A column with a row for each model. Rows that are an <see cref="IRow{T}"/> are used again, others are made anew.</summary>
public class Rows<T>(Func<T, Element> make) : Column
{
    readonly List<Element> _rows = [];
    readonly List<T> _models = [];

    /// <summary>Stands here as soon as it is known that there is no row.</summary>
    public Element? Empty
    {
        get;
        init
        {
            field = value;
            if (value is null) return;
            value.Visible = false;
            Add(value);
        }
    }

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

    public Element Insert(int place, T model)
    {
        // A spare row waits behind the shown ones.
        var row = _rows.Count > _models.Count ? _rows[^1] : null;
        if (row is IRow<T> reused)
        {
            _rows.RemoveAt(_rows.Count - 1);
            reused.Show(model);
            row.Visible = true;
        }
        else row = Make(model);
        _models.Insert(place, model);
        _rows.Insert(place, row);
        row.Node.SiblingIndex = place;
        ShowEmpty();
        return row;
    }

    Element Make(T model)
    {
        var row = make(model);
        Add(row);
        if (row is IRow<T> shows) shows.Show(model);
        return row;
    }

    /// <summary>Shows another model in a row, or the same one after it changed.</summary>
    public void Show(int place, T model)
    {
        _models[place] = model;
        if (_rows[place] is IRow<T> row)
        {
            row.Show(model);
            return;
        }
        _rows[place].Node.Destroy();
        _rows[place] = Make(model);
        _rows[place].Node.SiblingIndex = place;
    }

    public void RemoveAt(int place)
    {
        var row = _rows[place];
        _rows.RemoveAt(place);
        _models.RemoveAt(place);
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
        var place = _models.IndexOf(model);
        if (place < 0) return false;
        RemoveAt(place);
        return true;
    }

    public Element RowAt(int place) => _rows[place];
}
