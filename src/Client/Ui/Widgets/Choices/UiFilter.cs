using Talveria.Client.Items;

namespace Talveria.Client.Ui;

/// <summary>An option of a <see cref="UiFilter"/>: a name for the player and an ID for the window.</summary>
public readonly record struct FilterData(uint ID, Caption NameValue);

/// <summary>A drop-down that filters a list.</summary>
public sealed class UiFilter : DropDown
{
    IReadOnlyList<FilterData> _data = [];

    public Action<uint>? Chosen { get; init; }

    public void SetFilterData(params IReadOnlyList<FilterData> data)
    {
        _data = data;
        Options = [.. data.Select(static option => option.NameValue)];
        Changed = index => Chosen?.Invoke(_data[index].ID);
    }
}

/// <summary>A drop-down that selects one of several items.</summary>
public sealed class UISelectFieldItem : DropDown
{
    IReadOnlyList<Item> _items = [];

    public UISelectFieldItem() => PictureOf = index =>
    {
        var picture = new Picture();
        picture.SetItemIcon(_items[index]);
        return picture;
    };

    public Item? Item => Selected >= 0 ? _items[Selected] : null;

    public void SetData(params IReadOnlyList<Item> items)
    {
        _items = items;
        Options = [.. items.Select(static item => (Caption)Item.GetNameSimple(item))];
    }
}
