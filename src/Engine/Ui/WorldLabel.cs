using System.Numerics;

namespace Talveria.Engine;

/// <summary>
/// Something flat that hangs over a place in the world, as name plates and damage numbers do. It keeps its size and stays sharp.
/// <see cref="LabelRoom"/> finds room for it.
/// </summary>
public class WorldLabel : Canvas
{
    /// <param name="place">Where the lower middle of the label hangs; null while it has no place.</param>
    public WorldLabel(Func<Vector3?> place)
    {
        Follows = place;
        Spot = new(this);
        Place = Place.At(0, 0);
        BlocksPointer = false;
        Offset = LabelRoom.Away;
        // Under everything that belongs to the screen.
        Order = -100;
    }

    public Func<Vector3?> Follows { get; set; }

    /// <summary>Moves the label on the screen, in units: y downwards.</summary>
    public Vector2 Shift { get; set; }

    /// <summary>
    /// The foot of what the label names. Where the top has left the picture, the label comes down to the upper edge, but no lower
    /// than this.
    /// </summary>
    public Func<Vector3?>? Foot { get; set; }

    /// <summary>
    /// Whether the label makes way. Such labels never cover each other: the farther one rises. At the edges of the screen, and
    /// beside what <see cref="Element.RepelsLabels"/>, they go aside, as far as they still hang over their place. Without room they
    /// fade.
    /// </summary>
    public bool KeepsClear { get; init; }

    /// <summary>Whether the other labels make room for this one, which never fades because of them.</summary>
    public bool ComesFirst { get; set; }

    /// <summary>Whether the figure that the label names stays in sight, from <see cref="Foot"/> up.</summary>
    public bool ShowsFigure { get; set; }

    /// <summary>Whether the label makes room for all others, and for every figure that stays in sight.</summary>
    public bool SparesFigures { get; init; }

    /// <summary>The thing that the label names. A press on the label is one on its body.</summary>
    public Func<Node?>? Names { get; init; }

    /// <summary>A label that stands on top of this one, and may go aside farther than others.</summary>
    protected internal WorldLabel? Rider
    {
        get;
        protected set
        {
            field = value;
            value?.Spot.IsRider = true;
        }
    }

    /// <summary>Units that the label goes aside, to the right.</summary>
    protected float Aside => Spot.Aside;

    internal LabelSpot Spot { get; }

    /// <summary>The body that is named at a pixel of the screen.</summary>
    internal static Collider? FindNamed(Vector2 pixel)
    {
        foreach (var spot in LabelRoom.Spots)
        {
            var label = spot.Label;
            if (label.Names is not { } names || label.Alpha <= .5f) continue;
            if (label.ScreenBox.Contains(pixel.X, pixel.Y)) return names()?.GetBelow<Collider>();
        }
        return null;
    }

    internal override void Switched()
    {
        base.Switched();
        Spot.Leave();
        if (IsOn) LabelRoom.Spots.Add(Spot);
        else LabelRoom.Spots.Remove(Spot);
    }
}
