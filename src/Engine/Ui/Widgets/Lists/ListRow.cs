/*
 * Lays out a list row with an optional icon, and turns a click into either the base toggle's
 * action or a call to a handler. The caption's measured width and its drawn position both depend
 * on the icon, while children keep fixed margins.
 */
using System.Numerics;
using SkiaSharp;

namespace Talveria.Engine;

/// <summary>A selectable row of a list, which shows a text or its children.</summary>
public class ListRow : TextToggle
{
    public ListRow(Caption text = default) : base(text, Look.Text) => Height = 36;

    /// <summary>The icon before the text.</summary>
    public Icon Icon { get; set => Set(ref field, value); }

    /// <summary>
    /// With an icon, the caption starts at 51: the margin of 24, the icon's 18 and a gap of 9.
    /// </summary>
    float Indent => Icon == Icon.None ? 24 : 24 + 18 + 9;

    /// <summary>Called on a click, which then does not select the row.</summary>
    public Action? Clicked { get; set; }

    public override void Click()
    {
        if (Clicked is null) base.Click();
        else if (IsOn && IsUsable)
        {
            OnUse.Invoke(this);
            Clicked();
        }
    }

    protected override Vector2 MeasureContent(Vector2 room)
    {
        var size = Caption.IsEmpty ? Vector2.Zero : new(Indent + Block.Width + 12, 36);
        // The 36 taken from the room and added back is the margins of 24 and 12 in ArrangeContent.
        foreach (var child in VisibleChildren) size = Vector2.Max(size, child.Measure(room - new Vector2(36, 0)) + new Vector2(36, 0));
        return size;
    }

    protected override void ArrangeContent(SKRect box)
    {
        foreach (var child in VisibleChildren) child.ArrangeIn(new(box.Left + 24, box.Top, box.Right - 12, box.Bottom));
    }

    protected override void Draw(Painter painter)
    {
        painter.RowBackground(Box, Value, Hover);
        if (Value) painter.Lozenge(new(Box.Left + 12.5f, Box.MidY), 10, Theme.Amber);
        painter.DrawIcon(Icon, SKRect.Create(Box.Left + 24, Box.MidY - 9, 18, 18), Value ? Theme.Amber : Theme.Ash);
        var usual = Value ? Theme.Bright : Theme.Bone;
        // Being unusable overrides the selected colour.
        var color = IsUsable ? usual : Theme.Disabled;
        if (!Caption.IsEmpty) painter.Text(Block, Box.Left + Indent, Box.MidY - Block.Height / 2, color);
    }
}
