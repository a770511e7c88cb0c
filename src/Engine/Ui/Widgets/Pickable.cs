using System.Numerics;
using SkiaSharp;

namespace Talveria.Engine;

/// <summary>
/// A row or card with children over one another, as in a stack. It only shows, until it gets something to do: then a click
/// acts, or chooses it. <see cref="Toggle.Value"/> is its chosen look.
/// </summary>
public class Pickable : Toggle
{
    public Edges Padding { get; set => Set(ref field, value); }

    /// <summary>Instead of being chosen.</summary>
    public Action? Clicked { get; set; }

    /// <summary>A click chooses it; so it does in a group, or when somebody hears of changes.</summary>
    public bool IsChoosable { get => field || Changed is not null || Group is not null; set; }

    /// <summary>How far it shows that it would answer a click.</summary>
    protected float Lure => Hover > 0 && IsUsable && (Clicked is not null || IsChoosable) ? Hover : 0;

    public override void Click()
    {
        if (Clicked is null)
        {
            if (IsChoosable) base.Click();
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
