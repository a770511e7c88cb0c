using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.Events;

/// <param name="Value">The id that is sent to the server.</param>
public readonly record struct SpecialEventOptionData(string Label, int Value);

/// <summary>A switch for one option of a prize. It skips options that another switch of its group has selected.</summary>
public sealed class UISpecialEventOption : Stack, IItemBuildOption
{
    /// <summary>The group id of switches that skip no options.</summary>
    public const int NO_GROUP = -1;

    const float TEXT_WIDTH = 240;

    readonly UISwitchSelect _switchSelect;
    readonly List<SpecialEventOptionData> _options;
    readonly IEnumerable<UISpecialEventOption> _all;
    int _selectedIndex = -1;

    /// <param name="all">All switches of the window. Switches may be added later.</param>
    public UISpecialEventOption(int groupId, uint flagId, List<SpecialEventOptionData> options, int selectedIndex, IEnumerable<UISpecialEventOption> all)
    {
        GroupId = groupId;
        FlagId = flagId;
        _options = options;
        _all = all;
        _switchSelect = Add(new UISwitchSelect
        {
            IsTall = options.Exists(static option => TextBlock.Of(option.Label, Look.Value, TEXT_WIDTH, lines: 2).Height > Look.Value.Line),
            Options = [.. options.Select(static option => (Caption)option.Label)], Changed = HandleValueChanged,
        });
        HandleValueChanged(selectedIndex);
        // A group may have more switches than options.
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

    /// <summary>Steps the switch once more in its last direction. Nothing calls this yet.</summary>
    public void ChangeValue() => _switchSelect.Continue();

    /// <summary>Selects the option at the index or, if that is taken, the next free one in the direction of the last step.</summary>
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
        if (GroupId == NO_GROUP) return true;
        var value = _options[index].Value;
        return !_all.Any(other => other != this && other.GroupId == GroupId && other.GetValue() == value);
    }
}
