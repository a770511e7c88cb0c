using System.Text;

namespace Talveria.Client.Foundation;

/// <summary>The coloured lines of a tooltip for an item, a skill or a buff.</summary>
public sealed class ToolTipText
{
    /// <summary>A line; blank if the text is empty.</summary>
    public readonly record struct Entry(string Text, Color Color, bool IsHeading = false);

    /// <summary>A group of lines. A blank line is added before the first one that has a text.</summary>
    public sealed class Group(ToolTipText lines)
    {
        /// <summary>Whether the blank line before the group is already there.</summary>
        public bool HasBegun { get; set; }

        public void Line(string text, ColorOrId? color = null)
        {
            if (text == "") return;
            if (!HasBegun) lines.Separate();
            lines.Line(text, color);
            HasBegun = true;
        }
    }

    readonly List<Entry> _lines = [];

    public IReadOnlyList<Entry> Lines => _lines;

    public ToolTipText Line(string text, ColorOrId? color = null) => Add(new(text, color?.Color ?? Color.White));

    public ToolTipText Blank() => Line("");

    /// <summary>Adds a blank line, unless it would be the first.</summary>
    public ToolTipText Separate() => _lines.Count > 0 ? Blank() : this;

    /// <summary>Starts a section with its heading.</summary>
    public ToolTipText Heading(string text, ColorOrId? color = null) => Separate().Add(new(text, color?.Color ?? Color.White, IsHeading: true));

    public Group BeginGroup() => new(this);

    /// <summary>Removes the name and the blank lines below it, for tooltips that show the name separately.</summary>
    public ToolTipText WithoutHead()
    {
        if (_lines.Count > 0) _lines.RemoveAt(0);
        while (_lines is [{ Text: "" }, ..]) _lines.RemoveAt(0);
        return this;
    }

    /// <summary>The lines that are not in another description. Under a new heading, all lines count as new.</summary>
    public List<Entry> Except(ToolTipText other)
    {
        var known = other._lines.ConvertAll(static line => line.Text);
        var added = new List<Entry>();
        var isInNewSection = false;
        foreach (var line in _lines)
        {
            // A blank line ends a section, unless it directly follows the heading.
            if (line.Text == "") isInNewSection &= added is [.., { IsHeading: true }];
            else if (isInNewSection || !known.Remove(line.Text))
            {
                added.Add(line);
                isInNewSection |= line.IsHeading;
            }
        }
        return added;
    }

    /// <summary>Appends another description, after a blank line.</summary>
    public ToolTipText Then(ToolTipText more)
    {
        Separate()._lines.AddRange(more._lines);
        return this;
    }

    /// <summary>All lines as rich text, each with a line break at the end.</summary>
    public override string ToString()
    {
        var all = new StringBuilder();
        foreach (var (text, color, _) in _lines)
            if (text == "" || color == Color.White) all.Append(text).Append('\n');
            else all.AppendLineColor(text, color);
        return all.ToString();
    }

    ToolTipText Add(Entry line)
    {
        _lines.Add(line);
        return this;
    }
}
