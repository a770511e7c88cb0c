using Talveria.Client.Items;
using Talveria.Client.Ui;

namespace Talveria.Client.ItemWindows;

/// <summary>The name and description of an item in a crafting window.</summary>
public sealed class ItemDetails : Column
{
    readonly Label _name = new() { Look = Look.Name, Lines = 1, IsPlainText = true }, _hint = new() { Look = Look.Quiet };
    readonly ToolTipLines _lines = new();
    readonly ScrollView _scroll;

    /// <param name="hint">Shown while there is no item.</param>
    public ItemDetails(Caption hint)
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

    /// <param name="lines">The description; by default the tooltip.</param>
    public void Show(Item? item, ToolTipText? lines = null)
    {
        _hint.Visible = item is null;
        _name.Visible = item is not null;
        _scroll.Visible = item is not null;
        if (item is null) return;
        _name.ShowName(item);
        _lines.Show(lines ?? ItemToolTipManager.Describe(new(item)));
        _scroll.ScrollToTop();
    }

    /// <summary>
    /// Describes an item before or after an upgrade. The changes come first, because only a few lines are visible without scrolling.
    /// </summary>
    /// <param name="item">The item to describe: either <paramref name="before"/> or <paramref name="after"/>.</param>
    /// <param name="isByChance">Whether <paramref name="after"/> lists possible bonuses instead of certain ones.</param>
    public void Compare(Item? item, Item? before, Item? after, bool isByChance = false)
    {
        var lines = new ToolTipText();
        if (before is not null && after is not null)
        {
            // Possible bonuses count as changes, even if they were possible before.
            var old = DescribeWithoutTime(before, addChances: !isByChance);
            var next = DescribeWithoutTime(after);
            var changes = next.Except(old);
            // Higher requirements are changes, too, but no gains.
            var gains = DescribeBonuses(after).Except(old);
            if (after.Id != before.Id) changes.Insert(0, new(Item.GetItemNameWithColor(after), Theme.Good));
            if (changes.Count > 0) ListChanges(changes, line => isByChance || gains.Contains(line) ? Theme.Good : line.Color);
            foreach (var (index, loss) in Losses(before, after).Index())
            {
                if (index == 0) lines.Heading(T("It loses"));
                lines.Line(loss, Theme.Bad);
            }
            // A preview of possible bonuses omits those that the item keeps, so the current item is described.
            if (isByChance) item = before;
            if (lines.Lines.Count > 0) lines.Heading(item == before ? T("Now") : T("In total"));
        }
        Show(item, lines.Then(Describe(item)));

        // Includes the headings, because they separate certain changes from possible ones.
        void ListChanges(List<ToolTipText.Entry> changes, Func<ToolTipText.Entry, Color> colorOf)
        {
            if (!changes[0].IsHeading) lines.Heading(isByChance ? T("It may get") : T("Afterwards"));
            foreach (var change in changes)
                if (change.IsHeading) lines.Heading(change.Text);
                else lines.Line(change.Text, colorOf(change));
        }
    }

    /// <summary>The bonuses that an item has gained by an upgrade.</summary>
    public static List<string> Gains(Item before, Item after)
    {
        // Ignores durability, because repair and wear are not part of the upgrade.
        var gains = DescribeBonuses(after).Except(DescribeBonuses(before.WithDurabilityOf(after)));
        return [.. gains.Where(static line => !line.IsHeading).Select(static line => line.Text)];
    }

    /// <summary>The bonuses that an item has lost by an upgrade. A bonus with a new value is not lost.</summary>
    public static List<string> Losses(Item before, Item after)
    {
        // This type of preview lists possible options instead of the current ones, so missing lines are no losses.
        if (after.UpgradeType == ItemDescription.GAINS_LISTED_OPTION) return [];
        var old = DescribeBonuses(before);
        var next = DescribeBonuses(after);
        var gains = next.Except(old);
        // If the item got one of several possible options, the others are no losses.
        if (gains.Exists(WasPossible)) return [];
        // Each gain cancels out one loss of the same kind.
        var gainedKinds = gains.ConvertAll(static line => KindOf(line.Text));
        var losses = old.Except(next).Where(line => !line.IsHeading && !gainedKinds.Remove(KindOf(line.Text)));
        return [.. losses.Select(static line => line.Text)];

        // The line of the new option ends with the line of the possible one. A level may precede it.
        bool WasPossible(ToolTipText.Entry gain) =>
            !gain.IsHeading && old.Lines.Any(line => line.Text != "" && gain.Text.EndsWith(line.Text, StringComparison.Ordinal));

        // Returns the text before the number.
        static string KindOf(string line) =>
            string.Concat(line.TakeWhile(static letter => letter is not ('+' or '−' or '-' or ':') && !char.IsDigit(letter)));
    }

    static ToolTipText Describe(Item? item) => ItemToolTipManager.Describe(new(item) { AddRepair = false });

    /// <summary>Describes an item without its remaining time, which would differ between any two descriptions.</summary>
    static ToolTipText DescribeWithoutTime(Item item, bool addChances = true) =>
        ItemToolTipManager.Describe(new(item) { AddRepair = false, AddFlags = false, AddPossibleOptions = addChances });

    /// <summary>Describes an item without its requirements and possible bonuses.</summary>
    static ToolTipText DescribeBonuses(Item item) =>
        ItemToolTipManager.Describe(new(item) { AddRepair = false, AddFlags = false, AddPossibleOptions = false, AddRequirements = false });
}
