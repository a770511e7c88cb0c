using System.Numerics;

namespace Talveria.Engine;

/// <summary>
/// A 2D element at a position in the world, such as a name plate or a damage number. Its size does not depend on the distance.
/// <see cref="LabelPlacement"/> positions it.
/// </summary>
public class WorldLabel : Canvas
{
    /// <param name="position">Returns the world position of the label's bottom centre; null hides the label.</param>
    public WorldLabel(Func<Vector3?> position)
    {
        Follows = position;
        Spot = new(this);
        Place = Place.At(0, 0);
        BlocksPointer = false;
        Offset = LabelPlacement.OffScreen;
        // Below all windows and other controls.
        Order = -100;
    }

    public Func<Vector3?> Follows { get; set; }

    /// <summary>Moves the label on the screen, in units; positive y is down.</summary>
    public Vector2 Shift { get; set; }

    /// <summary>
    /// The position of the labelled unit's feet. If its head is above the screen, the label moves down to the upper edge, but not
    /// below the feet.
    /// </summary>
    public Func<Vector3?>? Foot { get; set; }

    /// <summary>
    /// Whether the label avoids others: of two that would overlap, the farther one moves up. At the screen's edges and elements with
    /// <see cref="Element.RepelsLabels"/>, it moves sideways by at most half its width. Without enough space it fades out.
    /// </summary>
    public bool AvoidsOverlap { get; init; }

    /// <summary>Whether other labels avoid this one, which never fades because of them.</summary>
    public bool HasPriority { get; set; }

    /// <summary>Whether the labelled unit must not be covered by labels with <see cref="AvoidsUnits"/>.</summary>
    public bool ProtectsUnit { get; set; }

    /// <summary>Whether the label avoids all others, and every unit with <see cref="ProtectsUnit"/>.</summary>
    public bool AvoidsUnits { get; init; }

    /// <summary>Returns the node of the labelled object. A click on the label counts as a click on the object.</summary>
    public Func<Node?>? LabelledNode { get; init; }

    /// <summary>A label on top of this one, such as a speech bubble. It may move sideways farther than others.</summary>
    protected internal WorldLabel? StackedLabel
    {
        get;
        protected set
        {
            field = value;
            value?.Spot.IsStacked = true;
        }
    }

    /// <summary>How far the label moves to the right to avoid obstacles; negative for the left.</summary>
    protected float SidewaysShift => Spot.SidewaysShift;

    internal LabelSpot Spot { get; }

    /// <summary>Finds the collider of the object whose label is at a screen position, in pixels.</summary>
    internal static Collider? FindLabelledCollider(Vector2 pixel)
    {
        foreach (var spot in LabelPlacement.Spots)
        {
            var label = spot.Label;
            if (label.LabelledNode is not { } findNode || label.Alpha <= .5f) continue;
            if (label.ScreenBox.Contains(pixel.X, pixel.Y)) return findNode()?.GetBelow<Collider>();
        }
        return null;
    }

    internal override void HandleOnChange()
    {
        base.HandleOnChange();
        Spot.SkipNextMove();
        if (IsOn) LabelPlacement.Spots.Add(Spot);
        else LabelPlacement.Spots.Remove(Spot);
    }
}
