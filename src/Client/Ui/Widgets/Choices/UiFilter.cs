using Talveria.Client.Items;

namespace Talveria.Client.Ui;

/// <summary>What a filter offers: a name for the player and an id for the window.</summary>
public readonly record struct FilterData(uint ID, Caption NameValue);

/// <summary>Narrows a list down to what the player chose.</summary>
public sealed class UiFilter : DropDown
{
    IReadOnlyList<FilterData> _data = [];

    public Action<uint>? Chosen { get; init; }

    public void SetFilterData(params IReadOnlyList<FilterData> data)
    {
        _data = data;
        Options = [.. data.Select(static one => one.NameValue)];
        Changed = place => Chosen?.Invoke(_data[place].ID);
    }
}

/// <summary>Chooses one of several items.</summary>
public sealed class UISelectFieldItem : DropDown
{
    IReadOnlyList<Item> _items = [];

    public UISelectFieldItem() => PictureOf = place =>
    {
        var picture = new Picture();
        picture.SetItemIcon(_items[place]);
        return picture;
    };

    public Item? Item => Selected >= 0 ? _items[Selected] : null;

    public void SetData(params IReadOnlyList<Item> items)
    {
        _items = items;
        Options = [.. items.Select(static item => (Caption)Item.GetNameSimple(item))];
    }
}
