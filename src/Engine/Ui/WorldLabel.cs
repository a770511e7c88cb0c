using System.Numerics;

namespace Talveria.Engine;

/// <summary>
/// Something flat that hangs over a place in the world, as name plates and damage numbers do. It keeps its size and stays sharp;
/// <see cref="LabelRoom"/> says where it finds room.
/// </summary>
public class WorldLabel : Canvas
{
    /// <param name="place">Where its lower middle hangs; null for nowhere just now.</param>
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

    /// <summary>Moves it on the screen, in units: y downwards.</summary>
    public Vector2 Shift { get; set; }

    /// <summary>The foot of what it names. Where the top has left the picture, the label comes down along the upper edge, as far as this.</summary>
    public Func<Vector3?>? Foot { get; set; }

    /// <summary>
    /// Such labels never cover each other: the farther one rises. Nor do they run behind what <see cref="Element.RepelsLabels"/>, or over
    /// the edge of the screen: there they go aside, as far as they still hang over their place. Without room they fade.
    /// </summary>
    public bool KeepsClear { get; init; }

    /// <summary>The others make room for it, and it never fades because of them.</summary>
    public bool ComesFirst { get; set; }

    /// <summary>What it names stays in sight, from <see cref="Foot"/> up.</summary>
    public bool ShowsFigure { get; set; }

    /// <summary>It makes room for all others, and for every figure that stays in sight.</summary>
    public bool SparesFigures { get; init; }

    /// <summary>What it names; a press on the label is one on the body of that.</summary>
    public Func<Node?>? Names { get; init; }

    /// <summary>Stands on top of it, and may go aside farther than others.</summary>
    protected internal WorldLabel? Rider
    {
        get;
        protected set
        {
            field = value;
            value?.Spot.IsRider = true;
        }
    }

    /// <summary>Units that it goes aside, to the right.</summary>
    protected float Aside => Spot.Aside;

    internal LabelSpot Spot { get; }

    /// <summary>The body that is named at a pixel of the screen.</summary>
    internal static Collider? FindNamed(Vector2 pixel)
    {
        foreach (var spot in LabelRoom.Spots)
            if (spot.Label is { Names: { } names, Alpha: > .5f } label && label.ScreenBox.Contains(pixel.X, pixel.Y)) return names()?.GetBelow<Collider>();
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
