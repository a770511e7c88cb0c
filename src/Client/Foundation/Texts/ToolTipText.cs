using System.Text;

namespace Talveria.Client.Foundation;

/// <summary>The lines that describe an item, a skill or a buff, each in its colour. Every description makes its own.</summary>
public sealed class ToolTipText
{
    /// <summary>A line; one without a text is blank.</summary>
    public readonly record struct Entry(string Text, Color Color, bool IsHeading = false);

    /// <summary>Lines that belong together: a blank one goes before the first, whichever that turns out to be.</summary>
    public sealed class Group(ToolTipText lines)
    {
        /// <summary>Until this is set, the next line gets a blank one before it.</summary>
        public bool HasBegun { get; set; }

        /// <summary>An empty text adds nothing.</summary>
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

    /// <param name="color">A colour, or an id of the palette; white unless told.</param>
    public ToolTipText Line(string text, ColorOrId? color = null) => Add(new(text, color?.Color ?? Color.White));

    public ToolTipText Blank() => Line("");

    /// <summary>A blank line, unless it would be the first.</summary>
    public ToolTipText Separate() => _lines.Count > 0 ? Blank() : this;

    /// <summary>Begins a section with the line that names it.</summary>
    public ToolTipText Heading(string text, ColorOrId? color = null) => Separate().Add(new(text, color?.Color ?? Color.White, IsHeading: true));

    public Group BeginGroup() => new(this);

    /// <summary>Removes the name and the blank lines below it, for a card that shows the name by itself.</summary>
    public ToolTipText WithoutHead()
    {
        if (_lines.Count > 0) _lines.RemoveAt(0);
        while (_lines is [{ Text: "" }, ..]) _lines.RemoveAt(0);
        return this;
    }

    /// <summary>The lines that another description lacks. A section under a new heading is new as a whole.</summary>
    public List<Entry> Beyond(ToolTipText other)
    {
        var known = other._lines.ConvertAll(static line => line.Text);
        var beyond = new List<Entry>();
        var isInNewSection = false;
        foreach (var line in _lines)
        {
            // A blank line ends a section, unless it only stands between the heading and the first of its lines.
            if (line.Text == "") isInNewSection &= beyond is [.., { IsHeading: true }];
            else if (isInNewSection || !known.Remove(line.Text))
            {
                beyond.Add(line);
                isInNewSection |= line.IsHeading;
            }
        }
        return beyond;
    }

    /// <summary>Goes on with another description, after a blank line.</summary>
    public ToolTipText Then(ToolTipText more)
    {
        Separate()._lines.AddRange(more._lines);
        return this;
    }

    /// <summary>All of it as one text with tags; each line ends in a break.</summary>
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
