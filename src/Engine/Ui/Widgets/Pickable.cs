using System.Numerics;
using SkiaSharp;

namespace Talveria.Engine;

/// <summary>
/// A row or card with children over one another, as in a stack. A click does something, or chooses it, only if it was told so.
/// <see cref="Toggle.Value"/> says whether it looks chosen.
/// </summary>
public class Pickable : Toggle
{
    public Edges Padding { get; set => Set(ref field, value); }

    /// <summary>What a click does, instead of choosing the row.</summary>
    public Action? Clicked { get; set; }

    /// <summary>Whether a click chooses the row. It always does in a group, or when somebody hears of changes.</summary>
    public bool IsChoosable { get => field || Changed is not null || Group is not null; set; }

    /// <summary>How far the row shows that it would answer a click, from 0 to 1.</summary>
    protected float Lure => Hover > 0 && IsUsable && (Clicked is not null || IsChoosable) ? Hover : 0;

    public override void Click()
    {
        if (Clicked is null)
        {
            if (IsChoosable) base.Click();
            // A card that does nothing itself leaves the click to the row around it.
            else Node.Parent?.GetAbove<Pickable>()?.Click();
        }
        else if (IsOn && IsUsable)
        {
            OnUse.Invoke(this);
            Clicked();
        }
    }

    protected override Vector2 MeasureContent(Vector2 room) => Stack.Measure(Shown, room, Padding);

    protected override void ArrangeContent(SKRect box)
    {
        foreach (var child in Shown) child.ArrangeIn(Padding.Within(box));
    }

    protected override void Draw(Painter painter) => painter.RowGround(Box, Value, Lure);
}
