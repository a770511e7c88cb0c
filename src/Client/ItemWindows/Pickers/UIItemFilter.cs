using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>A request to open the item filter with a list of item ids, which the player can change.</summary>
/// <param name="FinishEvent">Raised with the chosen ids when the player saves the list, and whenever the window closes.</param>
/// <param name="Count">The maximum number of chosen items.</param>
public sealed record ItemFilterData(IReadOnlyList<int> AvailableItems, IReadOnlyList<int> Items, Signal<List<int>> FinishEvent, int Count);

/// <summary>Two lists of item types: the available ones and the chosen ones. <see cref="Channels.ItemFilterDisplay"/> opens it.</summary>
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
        // The current choice must not be lost. If the same caller opens the window again, nothing changes. For another caller, the window
        // closes first, which returns the list.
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
        ItemFilterModel.NameOf(id) is { Length: > 0 } name && MyUtil.ContainsIgnoringAccents(name, _inputField.Text)) ?? []);

    void ShowAvailable(IEnumerable<int> ids)
    {
        _selected = null;
        _scrollRect.Fill(ids.Select(static id => new ItemFilterModel(id)));
        _scrollRect.ScrollToTop();
        _nothingFound.Visible = _scrollRect.Count == 0;
        UpdateCount();
    }

    /// <summary>
    /// Handles a click on an available item. The first click selects it and adds it to the chosen items, a second one only deselects it.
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
        if (IsNewSelected && IsFull) Channels.ShowError(T("The list is full. Take something out first."));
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
