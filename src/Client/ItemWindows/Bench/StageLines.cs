using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>The name of an item and lines about it, beside it on a stage.</summary>
public sealed class StageLines : Column
{
    readonly Label _name = new() { Look = Look.Name, Lines = 1, Plain = true }, _hint = new() { Look = Look.Quiet };
    readonly ToolTipLines _lines = new();
    readonly ScrollView _scroll;

    /// <param name="hint">Stands here while there is no item.</param>
    public StageLines(Caption hint)
    {
        Grow = 1;
        Gap = 3;
        Spread = Spread.Centre;
        _hint.Caption = hint;
        Add(_hint);
        Add(_name);
        _scroll = Add(new ScrollView { MaxHeight = 150, Children = [_lines] });
        Show(null);
    }

    /// <param name="lines">Unless told, those of its tooltip.</param>
    public void Show(Item? item, ToolTipText? lines = null)
    {
        _hint.Visible = item is null;
        _name.Visible = item is not null;
        _scroll.Visible = item is not null;
        if (item is null) return;
        _name.ShowName(item);
        _lines.Show(lines ?? ItemToolTipManager.Describe(new(item)));
        _scroll.ToTop();
    }

    /// <summary>Describes one side of a step. Few lines are in sight, so those that the step changes come first.</summary>
    public void Compare(Item? item, Item? before, Item? after, bool isByChance = false)
    {
        var lines = new ToolTipText();
        if (before is not null && after is not null)
        {
            var old = DescribeLasting(before, addChances: !isByChance);
            var next = DescribeLasting(after);
            // Asking for more is no gain.
            var gains = next.Beyond(old);
            var better = DescribeWorth(after).Beyond(old);
            if (after.Id != before.Id) gains.Insert(0, new(Item.GetItemNameWithColor(after), Theme.Good));
            if (gains.Count > 0) List(isByChance ? T("It may get") : T("Afterwards"), gains, line => isByChance || better.Contains(line) ? Theme.Good : line.Color);
            foreach (var (place, loss) in Losses(before, after).Index())
            {
                if (place == 0) lines.Heading(T("It loses"));
                lines.Line(loss, Theme.Bad);
            }
            // What chance has not chosen yet adds up to nothing, and a preview of it leaves out what the item keeps.
            if (isByChance) item = before;
            if (lines.Lines.Count > 0) lines.Heading(item == before ? T("Now") : T("In total"));
        }
        Show(item, lines.Then(Describe(item)));

        // Headings of their own stay: they tell what is certain from what is only possible.
        void List(Caption heading, List<ToolTipText.Entry> changes, Func<ToolTipText.Entry, Color> colorOf)
        {
            if (!changes[0].IsHeading) lines.Heading(heading);
            foreach (var change in changes)
                if (change.IsHeading) lines.Heading(change.Text);
                else lines.Line(change.Text, colorOf(change));
        }
    }

    /// <summary>What speaks for an item after a step, and was not before it.</summary>
    public static List<string> Gains(Item before, Item after) =>
        [.. DescribeWorth(after).Beyond(DescribeLasting(before.WornAs(after))).Where(static line => !line.IsHeading).Select(static line => line.Text)];

    /// <summary>What spoke for an item before a step, and is gone. What only has another number is not.</summary>
    public static List<string> Losses(Item before, Item after)
    {
        // Of one more option, a preview tells only what it may be.
        if (after.UpgradeType == ItemDescription.CHOOSES_SPECIAL) return [];
        var old = DescribeWorth(before);
        var next = DescribeWorth(after);
        var gains = next.Beyond(old);
        // What gets one of several possible things has lost none of the others.
        if (gains.Exists(gain => !gain.IsHeading && old.Lines.Any(line => line.Text != "" && gain.Text.EndsWith(line.Text, StringComparison.Ordinal)))) return [];
        var kinds = gains.ConvertAll(static line => KindOf(line.Text));
        return [.. old.Beyond(next).Where(line => !line.IsHeading && !kinds.Remove(KindOf(line.Text))).Select(static line => line.Text)];

        static string KindOf(string line) => string.Concat(line.TakeWhile(static sign => sign is not ('+' or '−' or '-' or ':') && !char.IsDigit(sign)));
    }

    static ToolTipText Describe(Item? item) => ItemToolTipManager.Describe(new(item) { AddRepair = false });

    /// <summary>Without the time that it has left, which differs between any two looks at it.</summary>
    static ToolTipText DescribeLasting(Item item, bool addChances = true) =>
        ItemToolTipManager.Describe(new(item) { AddRepair = false, AddFlags = false, AddChances = addChances });

    static ToolTipText DescribeWorth(Item item) =>
        ItemToolTipManager.Describe(new(item) { AddRepair = false, AddFlags = false, AddChances = false, AddDemands = false });
}
