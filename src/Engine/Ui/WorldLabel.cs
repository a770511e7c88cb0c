using System.Numerics;

namespace Talveria.Engine;

/// <summary>Something flat that hangs over a place in the world, as name plates and damage numbers do. It keeps its size and stays sharp.</summary>
public class WorldLabel : Canvas
{
    /// <summary>Where nobody sees it, as long as no camera shows its place.</summary>
    static readonly Vector2 s_away = new(-10000);

    static readonly List<WorldLabel> s_shown = [];

    static WorldLabel() => Game.OnRestart(s_shown.Clear);

    /// <param name="place">Where its lower middle hangs; null for nowhere just now.</param>
    public WorldLabel(Func<Vector3?> place)
    {
        Follows = place;
        Place = Place.At(0, 0);
        BlocksPointer = false;
        Offset = s_away;
        // Under everything that belongs to the screen.
        Order = -100;
    }

    public Func<Vector3?> Follows { get; set; }

    /// <summary>Moves it on the screen, in units: y downwards.</summary>
    public Vector2 Shift { get; set; }

    internal override void Switched()
    {
        base.Switched();
        if (IsOn) s_shown.Add(this);
        else s_shown.Remove(this);
    }

    /// <summary>Runs when all cameras stand where they stay for this frame.</summary>
    internal static void FollowAll()
    {
        if (s_shown.Count == 0 || Camera.Main is not { } camera) return;
        foreach (var label in s_shown) label.Follow(camera);
    }

    void Follow(Camera camera)
    {
        var point = Follows() is { } place ? camera.ToPicture(place) : new(0, 0, -1);
        var isInView = point.Z > 0 && point.X > -200 && point.Y > -200 && point.X < Window.Width + 200 && point.Y < Window.Height + 200;
        Offset = isInView ? new Vector2(point.X, point.Y) / Screen.Scale + Shift - new Vector2(Extent.X / 2, Extent.Y) : s_away;
    }
}
