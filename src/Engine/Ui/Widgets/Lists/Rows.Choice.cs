namespace Talveria.Engine;

// Finds models by key, and remembers the selected one.
partial class Rows<T>
{
    object? _chosenKey;

    /// <summary>Returns what identifies a model, such as its id. The default is the model itself.</summary>
    public Func<T, object>? Key { get; init; }

    /// <summary>
    /// Called when a model is selected. Rows can only be selected if this is set and they are toggles. Filling the list again
    /// keeps the selected key.
    /// </summary>
    public Action<T>? Chosen { get; init; }

    public bool HasSelected => IndexOf(_chosenKey) >= 0;

    /// <summary>The selected model, as long as it is in the list.</summary>
    public T? Selected => Find(_chosenKey);

    object? KeyOf(T model) => Comparable(Key is null ? model : Key(model));

    /// <summary>Converts all integers to one type, so that equal ids of type int and byte match.</summary>
    static object? Comparable(object? key) => key is byte or sbyte or short or ushort or int or uint or long or ulong ? Convert.ToDecimal(key) : key;

    public int IndexOf(object? key) => Comparable(key) is { } wanted ? _models.FindIndex(model => wanted.Equals(KeyOf(model))) : -1;

    public T? Find(object? key)
    {
        var index = IndexOf(key);
        return index >= 0 ? _models[index] : default;
    }

    /// <summary>The row of the model with this key, or null.</summary>
    public TRow? FindRow<TRow>(object? key) where TRow : Element
    {
        var index = IndexOf(key);
        return index >= 0 ? (TRow)RowAt(index) : null;
    }

    /// <summary>Scrolls to the row with this key.</summary>
    public void Reveal(object? key)
    {
        if (FindRow<Element>(key) is { } row) row.Node.GetAbove<ScrollView>()?.Reveal(row);
    }

    /// <summary>Updates the row with the model's key, or appends a new one.</summary>
    public void Put(T model)
    {
        var index = IndexOf(KeyOf(model));
        if (index >= 0) Show(index, model);
        else Append(model);
    }

    public bool RemoveKey(object key)
    {
        var index = IndexOf(key);
        if (index >= 0) RemoveAt(index);
        return index >= 0;
    }

    /// <summary>Selects the row with this key, as a click does. An unknown key clears the selection.</summary>
    public void Select(object? key)
    {
        var index = IndexOf(key);
        _chosenKey = index < 0 ? null : Comparable(key);
        for (var i = 0; i < Count; i++) ShowChoice(i);
        if (index >= 0) Chosen?.Invoke(_models[index]);
    }

    /// <summary>Selects the first row, if there is one.</summary>
    public void SelectFirst() => Select(Count == 0 ? null : KeyOf(_models[0]));

    /// <summary>Selects the current row again, or the first one if it is gone.</summary>
    public void SelectCurrentOrFirst() => Select(HasSelected || Count == 0 ? _chosenKey : KeyOf(_models[0]));

    void LetChoose(Toggle row)
    {
        (row as Pickable)?.IsChoosable = true;
        row.OnChange.AddListener(on =>
        {
            // A click on the selected row keeps it selected, and repeats a selection that the server never answered.
            if (on || row.IsUnanswered) Select(KeyOf(_models[_rows.IndexOf(row)]));
            else ShowChoice(_rows.IndexOf(row));
        });
    }

    void ShowChoice(int index)
    {
        if (Chosen is null || index >= Count) return;
        var isChosen = Equals(_chosenKey, KeyOf(_models[index]));
        (_rows[index] as Toggle)?.SetSilently(isChosen);
    }
}
