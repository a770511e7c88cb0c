using System.Text.RegularExpressions;

namespace Talveria.Client.Ui;

/// <summary>Shows the lines of a tooltip, with dividers between sections. In lines such as "Damage: 12" the number is right-aligned.</summary>
public sealed partial class ToolTipLines : Row
{
    const float COLUMN_WIDTH = 300, SMALL_GAP = 6;
    const int MAX_COLUMNS = 3;

    /// <summary>The most lines that one entry of the text may fill.</summary>
    const int MAX_LINES_OF_ENTRY = 12;

    public ToolTipLines() => (Gap, AlignChildren) = (24, Align.Start);

    /// <summary>The whole text, with its tags.</summary>
    public string Text { get; private set; } = "";

    /// <param name="height">The available height, if nothing can scroll. Longer texts use up to three columns, and are then cut off.</param>
    public void Show(ToolTipText text, float height = float.PositiveInfinity)
    {
        Text = text.ToString();
        DestroyChildren();
        var sections = Sections(text);
        var whole = float.IsFinite(height) ? sections.Sum(static section => section.Sum(HeightOf)) : 0;
        if (whole > height) Flow(sections, height, whole / MathF.Ceiling(whole / height));
        else Add(new Column { Grow = 1, Children = [.. sections.SelectMany(static section => section)] });
    }

    /// <summary>Distributes the sections over columns of similar height. Sections are split only if necessary.</summary>
    /// <param name="even">The height of the columns if all were equally high.</param>
    void Flow(List<List<Element>> sections, float height, float even)
    {
        var column = Add(new Column { Width = COLUMN_WIDTH });
        var used = 0f;
        // Leaves space for a "…" at the end of the last column.
        height -= Look.Text.Line;
        foreach (var section in sections)
            foreach (var row in section)
            {
                var isFull = used + HeightOf(row) > height;
                var isGoodPlace = row == section[0] && Children.Count < MAX_COLUMNS && BelongsInNextColumn(section);
                if (isFull && Children.Count == MAX_COLUMNS)
                {
                    column.Add(new Label("…") { Look = Look.Quiet });
                    return;
                }
                if (used > 0 && (isFull || isGoodPlace))
                {
                    column = Add(new Column { Width = COLUMN_WIDTH });
                    used = 0;
                }
                if (used == 0 && row is Divider or Spacer) continue;
                used += HeightOf(column.Add(row));
            }

        // Whether the section fits into one column, but most of it would exceed the even height here.
        bool BelongsInNextColumn(List<Element> section)
        {
            var whole = section.Sum(HeightOf);
            return whole <= height && used + whole / 2 > even;
        }
    }

    static float HeightOf(Element row) => row.Measure(new(COLUMN_WIDTH, float.PositiveInfinity)).Y;

    /// <summary>Splits the text at blank lines. Each section starts with the gap or divider above it. A line of dashes becomes a divider.</summary>
    static List<List<Element>> Sections(ToolTipText text)
    {
        List<List<Element>> sections = [[]];
        var last = default(ToolTipText.Entry?);
        var isAfterBlankLine = false;
        foreach (var line in text.Lines)
        {
            if (line.Text == "")
            {
                isAfterBlankLine = true;
                continue;
            }
            if (line.Text.Length > 2 && line.Text.All(static letter => letter == '-'))
            {
                sections.Add([new Divider { HasLozenge = true }]);
                last = null;
                continue;
            }
            var row = RowOf(line);
            // There is no gap below a heading, and only a small one between two headings or two texts of the same colour.
            if (isAfterBlankLine && last is { } before && (line.IsHeading || !before.IsHeading))
            {
                var isClose = before.IsHeading || before.Color == line.Color && !line.IsHeading && row is Label;
                sections.Add([isClose ? new Spacer(SMALL_GAP) : new Divider()]);
            }
            sections[^1].Add(row);
            last = line;
            isAfterBlankLine = false;
        }
        return sections;
    }

    static Element RowOf(ToolTipText.Entry line)
    {
        var color = line.Color == Color.White ? Theme.Bone : line.Color;
        if (line.IsHeading || NameAndValue().Match(line.Text) is not { Success: true } pair)
            return new Label(line.Text) { Look = line.IsHeading ? Look.Value : Look.Text, Color = color, Lines = MAX_LINES_OF_ENTRY };

        var row = new StatRow(pair.Groups[1].Value, pair.Groups[2].Value) { Color = color, MinHeight = Look.Text.Line };
        if (color == Theme.Bad) row.Title.Color = color;
        return row;
    }

    [GeneratedRegex(@"^([^:<\n]{1,28}): (\d[^<\n]{0,17})\z")]
    private static partial Regex NameAndValue();
}
