using System.Numerics;
using System.Runtime.InteropServices;
using SkiaSharp;

namespace Talveria.Engine;

/// <summary>Something flat that hangs over a place in the world, as name plates and damage numbers do. It keeps its size and stays sharp.</summary>
public class WorldLabel : Canvas
{
    /// <summary>Where nobody sees it, as long as no camera shows its place.</summary>
    static readonly Vector2 s_away = new(-10000);

    static readonly List<WorldLabel> s_shown = [];
    static readonly List<Element> s_texts = [];

    /// <summary>The places that are taken, by the upright strips of the screen that they touch, so that a label meets only its neighbours.</summary>
    /// <remarks>Left and top, then right and bottom below zero: so one comparison says whether two places meet.</remarks>
    static readonly List<Vector4>[] s_strips = [.. Enumerable.Range(0, 32).Select(static _ => new List<Vector4>())];

    /// <summary>Units that a label rises at most to get clear of others, and seconds that it takes to rise or fade.</summary>
    const float MostLift = 56, Settling = .15f;

    const float StripWidth = 128, TopMargin = 12, SideMargin = 6;

    Vector2? _corner;
    float _lift, _nearness;
    bool _isPlaced;

    static WorldLabel() => Game.OnRestart(static () =>
    {
        s_shown.Clear();
        s_texts.Clear();
    });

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

    /// <summary>The foot of something so tall that its top leaves the picture: the label then comes down along the upper edge, as far as this.</summary>
    public Func<Vector3?>? Foot { get; set; }

    /// <summary>Such labels never cover each other: the farther one rises, and fades where even that finds no room.</summary>
    public bool KeepsClear { get; init; }

    /// <summary>The others make room for it, and it fades for none of them.</summary>
    public bool ComesFirst { get; set; }

    internal override void Switched()
    {
        base.Switched();
        _isPlaced = false;
        if (IsOn) s_shown.Add(this);
        else s_shown.Remove(this);
    }

    /// <summary>Runs when all cameras stand where they stay for this frame.</summary>
    internal static void FollowAll()
    {
        if (s_shown.Count == 0 || Camera.Main is not { } camera) return;
        var toClip = camera.ToClip;
        foreach (var label in s_shown) label.Follow(camera, toClip);
        SortNearestFirst();
        foreach (var strip in s_strips) strip.Clear();
        var pace = Math.Min(1, (float)Game.Clock.Delta / Settling);
        foreach (var label in s_shown)
        {
            if (label.KeepsClear) label.FindRoom(pace);
            label.Offset = label._corner - new Vector2(0, label._lift) ?? s_away;
        }
    }

    void Follow(Camera camera, in Matrix4x4 toClip)
    {
        var point = Follows() is { } place ? camera.ToPicture(place, toClip) : new(0, 0, -1);
        var highest = (Extent.Y - Shift.Y + TopMargin) * Screen.Scale;
        if (point.Y < highest && Foot?.Invoke() is { } foot) point.Y = Math.Max(point.Y, Math.Min(highest, camera.ToPicture(foot, toClip).Y));
        var isInView = point.Z > 0 && point.X > -200 && point.Y > -200 && point.X < Window.Width + 200 && point.Y < Window.Height + 200;
        _corner = isInView ? new Vector2(point.X, point.Y) / Screen.Scale + Shift - new Vector2(Extent.X / 2, Extent.Y) : null;
        if (KeepsClear && _corner is { } corner) _corner = corner with { X = KeepWhole(corner.X, corner.X + Extent.X / 2) };
        _nearness = ComesFirst ? float.MaxValue : _corner?.Y + Extent.Y ?? float.MinValue;
    }

    /// <summary>At the edge of the picture it stays readable for as long as its place is inside, and leaves with that.</summary>
    float KeepWhole(float left, float middle) =>
        Math.Min(Math.Max(left, Math.Min(SideMargin, middle)), Math.Max(Screen.Size.X - SideMargin, middle) - Extent.X);

    /// <summary>By insertion, as the order hardly changes from frame to frame. Who is ahead stays so until clearly passed.</summary>
    static void SortNearestFirst()
    {
        const float Clearly = 4;
        var labels = CollectionsMarshal.AsSpan(s_shown);
        for (var i = 1; i < labels.Length; i++)
            for (var at = i; at > 0 && labels[at]._nearness > labels[at - 1]._nearness + Clearly; at--)
                (labels[at], labels[at - 1]) = (labels[at - 1], labels[at]);
    }

    void FindRoom(float pace)
    {
        if (!_isPlaced) pace = 1;
        _isPlaced = _corner is not null && Extent.X > 0;
        if (!_isPlaced || _corner is not { } corner) return;
        var (right, bottom, lift) = (corner.X + Extent.X, corner.Y + Extent.Y, 0f);
        var strips = s_strips.AsSpan(StripOf(corner.X)..(StripOf(right) + 1));
        while (lift <= MostLift && TopOfObstacle(strips, new(right, bottom - lift - .5f, -corner.X, lift - corner.Y)) is { } top) lift = bottom - top;
        if (ComesFirst) lift = Math.Min(lift, MostLift);
        var hasRoom = lift <= MostLift && !IsUnderText(new(corner.X, corner.Y - lift, right, bottom - lift));
        if (hasRoom)
        {
            foreach (var strip in strips) strip.Add(new(corner.X, corner.Y - lift, -right, lift - bottom));
            _lift = Approach(_lift, lift, pace * MostLift);
        }
        Alpha = Approach(Alpha, hasRoom ? 1 : 0, pace);
    }

    static bool IsUnderText(SKRect box)
    {
        foreach (var text in s_texts)
        {
            var (area, scale) = (text.ScreenBox, Screen.Scale);
            if (area.Width > 0 && area.Height > 0
                && box.Left * scale < area.Right && box.Right * scale > area.Left && box.Top * scale < area.Bottom && box.Bottom * scale > area.Top)
                return true;
        }
        return false;
    }

    static int StripOf(float x) => Math.Clamp((int)(x / StripWidth), 0, s_strips.Length - 1);

    static float? TopOfObstacle(Span<List<Vector4>> strips, Vector4 farEdges)
    {
        foreach (var strip in strips)
        {
            // The latest are the nearest.
            var taken = CollectionsMarshal.AsSpan(strip);
            for (var i = taken.Length - 1; i >= 0; i--)
                if (Vector4.LessThanAll(taken[i], farEdges)) return taken[i].Y;
        }
        return null;
    }

    static float Approach(float value, float goal, float step) => Math.Clamp(goal, value - step, value + step);

    /// <summary>Beside a text of the screen that has no ground: labels of the world fade where they would run through it.</summary>
    public sealed class Fading : Component
    {
        protected internal override void OnEnable() => s_texts.Add(Node.Get<Element>()!);
        protected internal override void OnDisable() => s_texts.Remove(Node.Get<Element>()!);
    }
}
