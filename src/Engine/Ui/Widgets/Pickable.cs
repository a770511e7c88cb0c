using System.Numerics;
using SkiaSharp;

namespace Talveria.Engine;

/// <summary>
/// A row or card that lays out its children like a <see cref="Stack"/>. A click calls <see cref="Clicked"/>, or selects the row if
/// <see cref="IsChoosable"/>. <see cref="Toggle.Value"/> is whether it looks selected.
/// </summary>
public class Pickable : Toggle
{
    public Edges Padding { get; set => Set(ref field, value); }

    /// <summary>Called on a click, which then does not select the row.</summary>
    public Action? Clicked { get; set; }

    /// <summary>Whether a click selects the row. Always true in a group, or if <see cref="Toggle.Changed"/> is set.</summary>
    public bool IsChoosable { get => field || Changed is not null || Group is not null; set; }

    /// <summary>The strength of the hover highlight, from 0 to 1; always 0 if a click does nothing.</summary>
    protected float HoverStrength => Hover > 0 && IsUsable && (Clicked is not null || IsChoosable) ? Hover : 0;

    public override void Click()
    {
        if (Clicked is null)
        {
            if (IsChoosable) base.Click();
            // A card without an action of its own passes the click to the row around it.
            else Node.Parent?.GetAbove<Pickable>()?.Click();
        }
        else if (IsOn && IsUsable)
        {
            OnUse.Invoke(this);
            Clicked();
        }
    }

    protected override Vector2 MeasureContent(Vector2 room) => Stack.Measure(VisibleChildren, room, Padding);

    protected override void ArrangeContent(SKRect box)
    {
        foreach (var child in VisibleChildren) child.ArrangeIn(Padding.Within(box));
    }

    protected override void Draw(Painter painter) => painter.RowBackground(Box, Value, HoverStrength);
}
