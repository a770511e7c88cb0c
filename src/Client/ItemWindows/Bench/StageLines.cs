using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>The name of an item and lines about it, beside it on a stage.</summary>
public sealed class StageLines : Column
{
    readonly Label _name = new() { Look = Look.Name, Lines = 2, Plain = true }, _hint = new() { Look = Look.Quiet };
    readonly ToolTipLines _lines = new();
    readonly ScrollView _scroll;

    /// <param name="hint">Stands here while there is no item.</param>
    public StageLines(Caption hint)
    {
        (Grow, Gap, Spread, _hint.Caption) = (1, 3, Spread.Centre, hint);
        Add(_hint);
        Add(_name);
        _scroll = Add(new ScrollView { MaxHeight = 132, Children = [_lines] });
        Show(null);
    }

    /// <param name="lines">Unless told, those of its tooltip.</param>
    public void Show(Item? item, ToolTipText? lines = null)
    {
        (_hint.Visible, _name.Visible, _scroll.Visible) = (item is null, item is not null, item is not null);
        if (item is null) return;
        _name.ShowName(item);
        _lines.Show(lines ?? ItemToolTipManager.Describe(new(item)));
        _scroll.ToTop();
    }
}
