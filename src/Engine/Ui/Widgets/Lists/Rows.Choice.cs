namespace Talveria.Engine;

// Finds models by their key, and keeps the one that is chosen.
partial class Rows<T>
{
    object? _chosenKey;

    /// <summary>Gives what tells models apart, such as their id. Without it, that is the model itself.</summary>
    public Func<T, object>? Key { get; init; }

    /// <summary>
    /// Hears which model was chosen. Only with it can a row be chosen, and only if it is a toggle. The choice follows its key
    /// through every filling.
    /// </summary>
    public Action<T>? Chosen { get; init; }

    public bool HasSelected => IndexOf(_chosenKey) >= 0;

    /// <summary>The chosen model, as long as it is in the list.</summary>
    public T? Selected => Find(_chosenKey);

    object? KeyOf(T model) => Comparable(Key is null ? model : Key(model));

    /// <summary>Makes equal ids compare as equal, in whichever width they came over the wire.</summary>
    static object? Comparable(object? key) => key is byte or sbyte or short or ushort or int or uint or long or ulong ? Convert.ToDecimal(key) : key;

    public int IndexOf(object? key) => Comparable(key) is { } wanted ? _models.FindIndex(model => wanted.Equals(KeyOf(model))) : -1;

    public T? Find(object? key)
    {
        var place = IndexOf(key);
        return place >= 0 ? _models[place] : default;
    }

    /// <summary>The row that shows the model of a key.</summary>
    public TRow? FindRow<TRow>(object? key) where TRow : Element
    {
        var place = IndexOf(key);
        return place >= 0 ? (TRow)RowAt(place) : null;
    }

    /// <summary>Scrolls until the row of a key is in view.</summary>
    public void Reveal(object? key)
    {
        if (FindRow<Element>(key) is { } row) row.Node.GetAbove<ScrollView>()?.Reveal(row);
    }

    /// <summary>Shows a model in the row of its key, or in a new one at the end.</summary>
    public void Put(T model)
    {
        var place = IndexOf(KeyOf(model));
        if (place >= 0) Show(place, model);
        else Append(model);
    }

    public bool RemoveKey(object key)
    {
        var place = IndexOf(key);
        if (place >= 0) RemoveAt(place);
        return place >= 0;
    }

    /// <summary>Chooses the row of a key as a click would; with a key that is not there, none.</summary>
    public void Select(object? key)
    {
        var place = IndexOf(key);
        _chosenKey = place < 0 ? null : Comparable(key);
        for (var i = 0; i < Count; i++) ShowChoice(i);
        if (place >= 0) Chosen?.Invoke(_models[place]);
    }

    /// <summary>Chooses the first row; in an empty list, none.</summary>
    public void SelectFirst() => Select(Count == 0 ? null : KeyOf(_models[0]));

    /// <summary>Tells the choice again if it is still there, and else chooses the first row.</summary>
    public void SelectAny() => Select(HasSelected || Count == 0 ? _chosenKey : KeyOf(_models[0]));

    void LetChoose(Toggle row)
    {
        (row as Pickable)?.IsChoosable = true;
        row.OnChange.AddListener(on =>
        {
            // A click turns the chosen row off, but it stays chosen. An unanswered choice is told again.
            if (on || row.IsUnanswered) Select(KeyOf(_models[_rows.IndexOf(row)]));
            else ShowChoice(_rows.IndexOf(row));
        });
    }

    void ShowChoice(int place)
    {
        if (Chosen is null || place >= Count) return;
        var isChosen = Equals(_chosenKey, KeyOf(_models[place]));
        (_rows[place] as Toggle)?.SetSilently(isChosen);
    }
}
