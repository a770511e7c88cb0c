using System.Numerics;
using System.Runtime.InteropServices;

namespace Talveria.Engine;

/// <summary>Something flat that hangs over a place in the world, as name plates and damage numbers do. It keeps its size and stays sharp.</summary>
public class WorldLabel : Canvas
{
    /// <summary>Where nobody sees it, as long as no camera shows its place.</summary>
    static readonly Vector2 s_away = new(-10000);

    static readonly List<WorldLabel> s_shown = [];

    /// <summary>What the labels have taken in this frame, what the screen covers, and the figures that <see cref="SparesFigures"/> means.</summary>
    static readonly TakenPlaces s_labels = new(), s_walls = new(), s_figures = new();

    /// <summary>Units that a label rises at most to get clear of others, and seconds that it takes to rise, go aside or fade.</summary>
    const float MostLift = 56, Settling = .15f;

    /// <summary>Units that what stands on a label may leave between itself and its place, and half a figure's width as a part of its height.</summary>
    const float MostAside = 100, FigureWidth = .25f;

    const float TopMargin = 12, SideMargin = 6, Endless = 1e5f;

    Vector2? _corner;
    float _lift, _aside, _nearness;
    bool _isPlaced, _isRider;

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

    /// <summary>The body that is named at a pixel of the screen.</summary>
    internal static Collider? FindNamed(Vector2 pixel)
    {
        foreach (var label in s_shown)
            if (label is { Names: { } names, Alpha: > .5f } && label.ScreenBox.Contains(pixel.X, pixel.Y)) return names()?.GetBelow<Collider>();
        return null;
    }

    /// <summary>Stands on top of it, and may go aside farther than others.</summary>
    protected WorldLabel? Rider
    {
        get;
        set
        {
            field = value;
            value?._isRider = true;
        }
    }

    /// <summary>Units that it goes aside, to the right.</summary>
    protected float Aside { get; private set; }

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
        s_labels.Clear();
        s_figures.Clear();
        FindWalls();
        var toClip = camera.ToClip;
        foreach (var label in s_shown)
            if (!label._isRider) label.Follow(camera, toClip);
        SortNearestFirst();
        var pace = Math.Min(1, (float)Game.Clock.Delta / Settling);
        foreach (var label in s_shown)
        {
            if (label._isRider) continue;
            label.Settle(pace);
            if (label.Rider is not { IsOn: true } rider) continue;
            rider._corner = label._corner - new Vector2((rider.Extent.X - label.Extent.X) / 2, label._lift + rider.Extent.Y);
            rider.Settle(pace);
        }
    }

    static void FindWalls()
    {
        s_walls.Clear();
        var (width, height) = (Screen.Size.X, Screen.Size.Y);
        s_walls.Add(TakenPlaces.Box(-Endless, -Endless, SideMargin, Endless));
        s_walls.Add(TakenPlaces.Box(width - SideMargin, -Endless, Endless, Endless));
        s_walls.Add(TakenPlaces.Box(-Endless, -Endless, Endless, 0));
        s_walls.Add(TakenPlaces.Box(-Endless, height, Endless, Endless));
        foreach (var layer in LayerOrder.All)
        {
            if (!layer.RepelsLabels || layer.ScreenAlpha <= 0) continue;
            var box = layer.ScreenBox;
            if (box.Width > 0 && box.Height > 0)
                s_walls.Add(TakenPlaces.Box(box.Left, box.Top, box.Right, box.Bottom) / Screen.Scale);
        }
    }

    void Follow(Camera camera, in Matrix4x4 toClip)
    {
        var point = Follows() is { } place ? camera.ToPicture(place, toClip) : new(0, 0, -1);
        var (highest, ground) = ((Extent.Y - Shift.Y + TopMargin) * Screen.Scale, point.Y);
        if (point.Z > 0 && (ShowsFigure || point.Y < highest) && Foot?.Invoke() is { } foot) ground = camera.ToPicture(foot, toClip).Y;
        point.Y = Math.Max(point.Y, Math.Min(highest, ground));
        var isInView = point.Z > 0 && point.X > -200 && point.Y > -200 && point.X < Window.Width + 200 && point.Y < Window.Height + 200;
        _corner = isInView ? new Vector2(point.X, point.Y) / Screen.Scale + Shift - new Vector2(Extent.X / 2, Extent.Y) : null;
        _nearness = ComesFirst ? float.MaxValue : _corner?.Y + Extent.Y - (SparesFigures ? Endless : 0) ?? float.MinValue;
        if (!ShowsFigure || _corner is not { } corner) return;
        var (middle, low) = (point.X / Screen.Scale, ground / Screen.Scale);
        var half = (low - corner.Y) * FigureWidth;
        s_figures.Add(TakenPlaces.Box(middle - half, corner.Y, middle + half, low));
    }

    /// <summary>By insertion, as the order hardly changes from frame to frame. Who is ahead stays so until clearly passed.</summary>
    static void SortNearestFirst()
    {
        const float Clearly = 4;
        var labels = CollectionsMarshal.AsSpan(s_shown);
        for (var i = 1; i < labels.Length; i++)
            for (var at = i; at > 0 && labels[at]._nearness > labels[at - 1]._nearness + Clearly; at--)
                (labels[at], labels[at - 1]) = (labels[at - 1], labels[at]);
    }

    void Settle(float pace)
    {
        if (KeepsClear) FindRoom(pace);
        Offset = _corner + new Vector2(_aside, -_lift) ?? s_away;
    }

    void FindRoom(float pace)
    {
        if (!_isPlaced) pace = 1;
        _isPlaced = _corner is not null && Extent.X > 0;
        if (!_isPlaced || _corner is not { } corner) return;
        var place = TakenPlaces.Box(corner.X, corner.Y, corner.X + Extent.X, corner.Y + Extent.Y);
        var aside = FindWayAside(place);
        place = Moved(place, aside ?? 0, 0);
        var lift = 0f;
        // What stands on a label stays on it, and whoever comes later makes room.
        while (!_isRider && lift <= MostLift && s_labels.Find(Moved(place, 0, lift)) is { } other) lift = corner.Y + Extent.Y - other.Y;
        if (ComesFirst) lift = Math.Min(lift, MostLift);
        place = Moved(place, 0, lift);
        var hasRoom = aside is not null && lift <= MostLift && (lift == 0 || FindObstacle(place) is null);
        if (hasRoom)
        {
            s_labels.Add(place);
            _lift = Approach(_lift, lift, pace * MostLift);
            Aside = aside!.Value;
            _aside = Approach(_aside, Aside, pace * MostAside);
        }
        Alpha = Approach(Alpha, hasRoom ? 1 : 0, pace);
    }

    static Vector4 Moved(Vector4 place, float right, float up) => place + new Vector4(right, -up, -right, up);

    Vector4? FindObstacle(Vector4 place) => s_walls.Find(place) ?? (SparesFigures ? s_figures.Find(place) : null);

    /// <summary>How far it is, to the right, out of all that the label must not cross; null when that is too far on both sides.</summary>
    float? FindWayAside(Vector4 place)
    {
        if (FindObstacle(place) is null) return 0;
        var most = Extent.X / 2 + (_isRider ? MostAside : 0);
        var (left, right) = (-FindWayAside(place, -1, most), FindWayAside(place, 1, most));
        if (Math.Min(left, right) > most) return null;
        // It stays on its side for as long as there is room.
        var isLeft = right > most || left <= most && (Aside != 0 ? Aside < 0 : left < right);
        return isLeft ? -left : right;
    }

    float FindWayAside(Vector4 place, int side, float most)
    {
        var way = 0f;
        while (Math.Abs(way) <= most && FindObstacle(Moved(place, way, 0)) is { } obstacle)
            way = side < 0 ? obstacle.X + place.Z : -obstacle.Z - place.X;
        return way;
    }

    static float Approach(float value, float goal, float step) => Math.Clamp(goal, value - step, value + step);
}
