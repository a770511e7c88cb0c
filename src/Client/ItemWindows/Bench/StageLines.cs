using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>The name of an item and lines about it, beside it on a stage.</summary>
public sealed class StageLines : Column
{
    readonly Label _name = new() { Look = Look.Name, Lines = 1, Plain = true }, _hint = new() { Look = Look.Quiet };
    readonly ToolTipLines _lines = new();
    readonly ScrollView _scroll;

    /// <param name="hint">Stands in place of the lines while there is no item.</param>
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

    /// <param name="lines">What is said about the item; by default the lines of its tooltip.</param>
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

    /// <summary>
    /// Describes an item on a bench, either as it is now or as it will be after the step. Only a few lines are in sight, so those that the
    /// step changes come first.
    /// </summary>
    /// <param name="item">The one that is described: either <paramref name="before"/> or <paramref name="after"/>.</param>
    /// <param name="isByChance">The preview lists what the item may get, not what it will get.</param>
    public void Compare(Item? item, Item? before, Item? after, bool isByChance = false)
    {
        var lines = new ToolTipText();
        if (before is not null && after is not null)
        {
            // What the item may get counts as a change, even if it might have got the same before.
            var old = DescribeLasting(before, addChances: !isByChance);
            var next = DescribeLasting(after);
            var changes = next.Beyond(old);
            // Among the changes are higher demands, which are no gain.
            var gains = DescribeWorth(after).Beyond(old);
            if (after.Id != before.Id) changes.Insert(0, new(Item.GetItemNameWithColor(after), Theme.Good));
            if (changes.Count > 0) ListChanges(changes, line => isByChance || gains.Contains(line) ? Theme.Good : line.Color);
            foreach (var (place, loss) in Losses(before, after).Index())
            {
                if (place == 0) lines.Heading(T("It loses"));
                lines.Line(loss, Theme.Bad);
            }
            // A preview of what chance may bring leaves out what the item keeps, so the item is described as it is now.
            if (isByChance) item = before;
            if (lines.Lines.Count > 0) lines.Heading(item == before ? T("Now") : T("In total"));
        }
        Show(item, lines.Then(Describe(item)));

        // Headings among the changes stay: they tell what is certain from what is only possible.
        void ListChanges(List<ToolTipText.Entry> changes, Func<ToolTipText.Entry, Color> colorOf)
        {
            if (!changes[0].IsHeading) lines.Heading(isByChance ? T("It may get") : T("Afterwards"));
            foreach (var change in changes)
                if (change.IsHeading) lines.Heading(change.Text);
                else lines.Line(change.Text, colorOf(change));
        }
    }

    /// <summary>The lines in favour of an item that are new after a step.</summary>
    public static List<string> Gains(Item before, Item after)
    {
        // An item that was repaired or worn down meanwhile has gained nothing by that.
        var gains = DescribeWorth(after).Beyond(DescribeLasting(before.WithWearOf(after)));
        return [.. gains.Where(static line => !line.IsHeading).Select(static line => line.Text)];
    }

    /// <summary>The lines in favour of an item that are gone after a step. A line that only has another number now is not lost.</summary>
    public static List<string> Losses(Item before, Item after)
    {
        // A preview of this type lists what the item may get in place of what it has, so a missing line is no loss.
        if (after.UpgradeType == ItemDescription.CHOOSES_SPECIAL) return [];
        var old = DescribeWorth(before);
        var next = DescribeWorth(after);
        var gains = next.Beyond(old);
        // An item that got one of several possible options has not lost the others.
        if (gains.Exists(WasPossible)) return [];
        // Each gain makes up for one loss of its kind.
        var gainedKinds = gains.ConvertAll(static line => KindOf(line.Text));
        var losses = old.Beyond(next).Where(line => !line.IsHeading && !gainedKinds.Remove(KindOf(line.Text)));
        return [.. losses.Select(static line => line.Text)];

        // The line of such an option repeats that of the possibility, at most with a level in front.
        bool WasPossible(ToolTipText.Entry gain) =>
            !gain.IsHeading && old.Lines.Any(line => line.Text != "" && gain.Text.EndsWith(line.Text, StringComparison.Ordinal));

        // The words of a line up to its number.
        static string KindOf(string line) =>
            string.Concat(line.TakeWhile(static sign => sign is not ('+' or '−' or '-' or ':') && !char.IsDigit(sign)));
    }

    static ToolTipText Describe(Item? item) => ItemToolTipManager.Describe(new(item) { AddRepair = false });

    /// <summary>Describes an item without the time that it has left, which would differ between any two descriptions.</summary>
    static ToolTipText DescribeLasting(Item item, bool addChances = true) =>
        ItemToolTipManager.Describe(new(item) { AddRepair = false, AddFlags = false, AddChances = addChances });

    /// <summary>Describes only what speaks for an item, without its demands.</summary>
    static ToolTipText DescribeWorth(Item item) =>
        ItemToolTipManager.Describe(new(item) { AddRepair = false, AddFlags = false, AddChances = false, AddDemands = false });
}
