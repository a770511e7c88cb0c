using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Events;

/// <param name="Value">The number by which the server knows the option.</param>
public readonly record struct SpecialEventOptionData(string Label, int Value);

/// <summary>One of the switches that build a prize. It passes over the options that the other switches of its group hold.</summary>
public sealed class UISpecialEventOption : Stack, IItemBuildOption
{
    /// <summary>The group of the switches that pass over nothing.</summary>
    public const int ALONE = -1;

    const float TEXT_ROOM = 240;

    readonly UISwitchSelect _switchSelect;
    readonly List<SpecialEventOptionData> _options;
    readonly IEnumerable<UISpecialEventOption> _all;
    int _selectedIndex = -1;

    /// <param name="all">The switches of the window. Those that are added later count as well.</param>
    public UISpecialEventOption(int groupId, uint flagId, List<SpecialEventOptionData> options, int selectedIndex, IEnumerable<UISpecialEventOption> all)
    {
        GroupId = groupId;
        FlagId = flagId;
        _options = options;
        _all = all;
        _switchSelect = Add(new UISwitchSelect
        {
            IsTall = options.Exists(static option => TextBlock.Of(option.Label, Look.Value, TEXT_ROOM, lines: 2).Height > Look.Value.Line),
            Options = [.. options.Select(static option => (Caption)option.Label)], Changed = HandleValueChanged,
        });
        HandleValueChanged(selectedIndex);
        // With more switches than options, nothing is left for this one.
        if (_selectedIndex < 0)
        {
            _switchSelect.Options = [];
            Interactable = false;
        }
    }

    public int GroupId { get; }
    public uint FlagId { get; }
    public Color Color { set => _switchSelect.Color = value; }

    public int GetValue() => _selectedIndex < 0 ? -1 : _options[_selectedIndex].Value;

    /// <summary>Turns the switch to the next option in its last direction.</summary>
    public void ChangeValue() => _switchSelect.Continue();

    /// <summary>Takes the option at the index, or else the next free one in the direction in which the player turns the switch.</summary>
    void HandleValueChanged(int index)
    {
        var count = _options.Count;
        var step = _switchSelect.IsNext ? 1 : -1;
        var inOrder = Enumerable.Range(0, count).Select(steps => (index + steps * step + count) % count);
        _selectedIndex = inOrder.FirstOrDefault(IsFree, -1);
        _switchSelect.SetSilently(_selectedIndex);
    }

    bool IsFree(int index)
    {
        if (GroupId == ALONE) return true;
        var value = _options[index].Value;
        return !_all.Any(other => other != this && other.GroupId == GroupId && other.GetValue() == value);
    }
}
