using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>A list of item ids for the player to change.</summary>
/// <param name="FinishEvent">Gets the chosen ids in their order, however the window closes. It may be told twice.</param>
/// <param name="Count">How many may be chosen.</param>
public sealed record ItemFilterData(IReadOnlyList<int> AvailableItems, IReadOnlyList<int> Items, Signal<List<int>> FinishEvent, int Count);

/// <summary>
/// Two lists of kinds of items: those to choose from, and the chosen ones. <see cref="Channels.ItemFilterDisplay"/> opens it.
/// </summary>
public sealed partial class UIItemFilter(UIWindow window) : Panel
{
    ItemFilterData? _data;
    ItemFilterModel? _selected;

    protected override void OnCreate()
    {
        Listen(Channels.ItemFilterDisplay, HandleDisplay);
        WhenClosed(window, ReturnList);
    }

    void HandleDisplay(ItemFilterData data)
    {
        // What was chosen so far must not be lost. If the same caller asks again, the window stays as it is. For another one it closes
        // first, which returns the list.
        if (window.IsOpen && data.FinishEvent == _data?.FinishEvent)
        {
            window.Focus();
            return;
        }
        window.Hide();
        _data = data;
        _inputField.Text = "";
        _currentScrollRect.Fill(data.Items.Select(static id => new ItemFilterModel(id)));
        ShowAvailable(data.AvailableItems);
        window.Show();
    }

    void ReturnList() => _data?.FinishEvent.Invoke([.. _currentScrollRect.Models.Select(static model => model.Id)]);

    void HandleClickSave()
    {
        ReturnList();
        window.Hide();
    }

    void HandleClickFilter() => ShowAvailable(_data?.AvailableItems.Where(id =>
        ItemFilterModel.NameOf(id) is { Length: > 0 } name && MyUtil.IsFound(name, _inputField.Text)) ?? []);

    void ShowAvailable(IEnumerable<int> ids)
    {
        _selected = null;
        _scrollRect.Fill(ids.Select(static id => new ItemFilterModel(id)));
        _scrollRect.ToTop();
        _nothingFound.Visible = _scrollRect.Count == 0;
        UpdateCount();
    }

    /// <summary>
    /// A row was clicked. The first click marks it and adds its item to the chosen ones, a second one only clears the mark.
    /// </summary>
    void HandleSelectItemFilter(ItemFilterModel model)
    {
        _selected?.IsOn = false;
        _selected = model == _selected ? null : model;
        _selected?.IsOn = true;
        _scrollRect.Refresh();
        HandleClickSelect();
    }

    void HandleClickSelect()
    {
        if (IsNewSelected && IsFull) Channels.Complain(T("The list is full. Take something out first."));
        else if (IsNewSelected) _currentScrollRect.Append(new(_selected!.Id));
        UpdateCount();
    }

    void HandleRemoveItemFilter(ItemFilterModel model)
    {
        _currentScrollRect.RemoveKey(model.Id);
        UpdateCount();
    }

    bool IsFull => _currentScrollRect.Count >= (_data?.Count ?? 0);
    bool IsNewSelected => _selected is not null && _currentScrollRect.IndexOf(_selected.Id) < 0;

    void UpdateCount()
    {
        _currentCountText.Text = $"{_currentScrollRect.Count} / {_data?.Count}";
        _currentCountText.Color = IsFull ? Theme.Bad : Theme.Bone;
        _buttonSelect.Interactable = IsNewSelected && !IsFull;
    }
}
