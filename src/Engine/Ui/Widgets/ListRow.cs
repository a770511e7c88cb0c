/*
 * Draws a row with a caption, children or both, and routes its click either to the base toggle or
 * to a handler. Measuring and arranging share the same side margins, 24 on the left and 12 on the
 * right, so they must change together.
 */
using System.Numerics;
using SkiaSharp;

namespace Talveria.Engine;

/// <summary>A row of a list that can be chosen: a text, or children of its own over the same ground.</summary>
public class ListRow : TextToggle
{
    public ListRow(Caption text = default) : base(text, Look.Text) => Height = 36;

    /// <summary>Instead of turning on.</summary>
    public Action? Clicked { get; set; }

    public override void Click()
    {
        // With a handler set, the base click is skipped, so the row checks for itself that it is
        // on and usable.
        if (Clicked is null) base.Click();
        else if (IsOn && IsUsable)
        {
            OnUse.Invoke(this);
            Clicked();
        }
    }

    protected override Vector2 MeasureContent(Vector2 room)
    {
        // A caption 100 wide asks for 24 + 100 + 12 = 136; a larger child raises either dimension.
        var size = Caption.IsEmpty ? Vector2.Zero : new(24 + Block.Width + 12, 36);
        foreach (var child in Shown) size = Vector2.Max(size, child.Measure(room - new Vector2(36, 0)) + new Vector2(36, 0));
        return size;
    }

    protected override void ArrangeContent(SKRect box)
    {
        foreach (var child in Shown) child.ArrangeIn(new(box.Left + 24, box.Top, box.Right - 12, box.Bottom));
    }

    protected override void Draw(Painter painter)
    {
        if (Value)
        {
            painter.Fill(Box, Theme.AmberLow.Fade(.24f), Theme.AmberLow.Fade(.04f), Theme.Corner, across: true);
            painter.Lozenge(new(Box.Left + 12.5f, Box.MidY), 10, Theme.Amber);
        }
        else if (Hover > 0) painter.Fill(Box, Theme.Bone.Fade(.07f * Hover), Theme.Corner);
        if (!Caption.IsEmpty) painter.Text(Block, Box.Left + 24, Box.MidY - Block.Height / 2, Value ? Theme.Bright : Theme.Bone);
    }
}
