using System.Numerics;
using System.Runtime.InteropServices;

namespace Talveria.Engine;

/// <summary>Finds a place on the screen for every <see cref="WorldLabel"/>, anew in each frame.</summary>
static class LabelRoom
{
    /// <summary>The offset of a label whose place no camera shows: far outside of the screen.</summary>
    public static readonly Vector2 Away = new(-10000);

    /// <summary>Places that labels have taken in this frame.</summary>
    public static readonly TakenPlaces Labels = new();

    /// <summary>Places that no label may cross: the edges of the screen, and whatever <see cref="Element.RepelsLabels"/>.</summary>
    public static readonly TakenPlaces Walls = new();

    /// <summary>Places of figures that no label with <see cref="WorldLabel.SparesFigures"/> may cover.</summary>
    public static readonly TakenPlaces Figures = new();

    /// <summary>Seconds that a label takes to rise, go aside or fade.</summary>
    const float Settling = .15f;

    /// <summary>
    /// Units that a label keeps from its neighbours. Right beside a line of text or another name, a name would read as the next
    /// word.
    /// </summary>
    public const float SideMargin = 6;

    const float Endless = 1e5f;

    static LabelRoom() => Game.OnRestart(Spots.Clear);

    /// <summary>The spots of all labels that show, the nearest first.</summary>
    public static List<LabelSpot> Spots { get; } = [];

    /// <summary>Places all labels. Runs in each frame, after all cameras have moved.</summary>
    public static void Share()
    {
        if (Spots.Count == 0 || Camera.Main is not { } camera) return;
        Labels.Clear();
        Figures.Clear();
        FindWalls();
        var toClip = camera.ToClip;
        foreach (var spot in Spots)
            if (!spot.IsRider) spot.Follow(camera, toClip);
        SortNearestFirst();
        var pace = Math.Min(1, (float)Game.Clock.Delta / Settling);
        foreach (var spot in Spots)
            if (!spot.IsRider) spot.Settle(pace);
    }

    static void FindWalls()
    {
        Walls.Clear();
        var width = Screen.Size.X;
        var height = Screen.Size.Y;
        Walls.Add(TakenPlaces.Box(-Endless, -Endless, SideMargin, Endless));
        Walls.Add(TakenPlaces.Box(width - SideMargin, -Endless, Endless, Endless));
        Walls.Add(TakenPlaces.Box(-Endless, -Endless, Endless, 0));
        Walls.Add(TakenPlaces.Box(-Endless, height, Endless, Endless));
        foreach (var layer in LayerOrder.All)
        {
            if (!layer.RepelsLabels || layer.ScreenAlpha <= 0) continue;
            var box = layer.ScreenBox;
            var margin = SideMargin * Screen.Scale;
            if (box.Width > 0 && box.Height > 0)
                Walls.Add(TakenPlaces.Box(box.Left - margin, box.Top, box.Right + margin, box.Bottom) / Screen.Scale);
        }
    }

    /// <summary>
    /// Sorts by insertion, as the order hardly changes from frame to frame. A label stays ahead of another until that one is
    /// clearly nearer.
    /// </summary>
    static void SortNearestFirst()
    {
        const float Clearly = 4;
        var spots = CollectionsMarshal.AsSpan(Spots);
        for (var i = 1; i < spots.Length; i++)
            for (var at = i; at > 0 && spots[at].Nearness > spots[at - 1].Nearness + Clearly; at--)
                (spots[at], spots[at - 1]) = (spots[at - 1], spots[at]);
    }
}

/// <summary>Where one label wants to hang, and how far it has made way.</summary>
sealed class LabelSpot(WorldLabel label)
{
    /// <summary>Units that a label rises at most to get clear of others.</summary>
    const float MostLift = 64;

    /// <summary>Units that a label sinks at most, where that is enough.</summary>
    const float MostSinking = 14;

    /// <summary>Units that a rider may leave between itself and its place.</summary>
    const float MostAside = 100;

    /// <summary>Half a figure's width, as a part of its height.</summary>
    const float HalfFigureWidth = .25f;

    const float TopMargin = 12;

    /// <summary>Pixels beyond the edges of the screen at which a place still counts as in view.</summary>
    const float ViewMargin = 200;

    /// <summary>A lead that no nearness makes up for.</summary>
    const float OutOfTurn = 1e5f;

    /// <summary>The top left corner where the label would hang if it were alone; null while no camera shows its place.</summary>
    Vector2? _corner;

    /// <summary>Units that the label has risen so far.</summary>
    float _lift;

    /// <summary>Units that the label has gone aside so far.</summary>
    float _aside;

    bool _isPlaced;

    public WorldLabel Label => label;

    /// <summary>Whether the label stands on another one, and follows that.</summary>
    public bool IsRider { get; set; }

    /// <summary>How early the label is placed: the lower it would hang on the screen, the nearer its place looks.</summary>
    public float Nearness { get; private set; }

    /// <summary>Units that the label goes aside in the end, to the right.</summary>
    public float Aside { get; private set; }

    /// <summary>Forgets the way to the label's place, so that it is there at once when it shows again.</summary>
    public void Leave() => _isPlaced = false;

    /// <summary>Finds where the label would hang if it were alone.</summary>
    public void Follow(Camera camera, in Matrix4x4 toClip)
    {
        var size = label.Extent;
        var behindCamera = new Vector3(0, 0, -1);
        var point = label.Follows() is { } place ? camera.ToPicture(place, toClip) : behindCamera;
        // A label whose place has left the screen upwards comes down to the upper edge, but no lower than the foot.
        var highest = (size.Y - label.Shift.Y + TopMargin) * Screen.Scale;
        var ground = point.Y;
        var needsFoot = point.Z > 0 && (label.ShowsFigure || point.Y < highest);
        if (needsFoot && label.Foot?.Invoke() is { } foot) ground = camera.ToPicture(foot, toClip).Y;
        point.Y = Math.Max(point.Y, Math.Min(highest, ground));
        var isInView = point.Z > 0 && point.X > -ViewMargin && point.Y > -ViewMargin
            && point.X < Window.Width + ViewMargin && point.Y < Window.Height + ViewMargin;
        _corner = isInView ? new Vector2(point.X, point.Y) / Screen.Scale + label.Shift - new Vector2(size.X / 2, size.Y) : null;
        Nearness = float.MinValue;
        if (_corner is not { } corner) return;
        Nearness = corner.Y + size.Y + Precedence;
        if (!label.ShowsFigure) return;
        var middle = point.X / Screen.Scale;
        var low = ground / Screen.Scale;
        var half = (low - corner.Y) * HalfFigureWidth;
        LabelRoom.Figures.Add(TakenPlaces.Box(middle - half, corner.Y, middle + half, low));
    }

    /// <summary>Puts some labels before or behind all others, however near those are.</summary>
    float Precedence
    {
        get
        {
            if (label.ComesFirst) return OutOfTurn;
            return label.SparesFigures ? -OutOfTurn : 0;
        }
    }

    /// <summary>Moves the label, and its rider with it, towards the room that there is.</summary>
    /// <param name="pace">The part of the whole way that this frame allows.</param>
    public void Settle(float pace)
    {
        if (label.KeepsClear) FindRoom(pace);
        label.Offset = _corner + new Vector2(_aside, -_lift) ?? LabelRoom.Away;
        if (label.Rider is not { IsOn: true, Spot: var rider }) return;
        rider._corner = _corner - new Vector2((rider.Label.Extent.X - label.Extent.X) / 2, _lift + rider.Label.Extent.Y);
        rider.Settle(pace);
    }

    void FindRoom(float pace)
    {
        var size = label.Extent;
        if (!_isPlaced) pace = 1;
        _isPlaced = _corner is not null && size.X > 0;
        if (!_isPlaced || _corner is not { } corner) return;
        var place = TakenPlaces.Box(corner.X, corner.Y, corner.X + size.X, corner.Y + size.Y);
        var aside = FindWayAside(place);
        place = Moved(place, aside ?? 0, 0);
        var most = label.ComesFirst ? 2 * MostLift : MostLift;
        // A rider stays on its label, and the labels that are placed later make room for it.
        var lift = IsRider ? 0 : FindLift(place, most);
        // A label that comes first would rather cover another one than fade.
        if (label.ComesFirst) lift = Math.Min(lift, most);
        place = Moved(place, 0, lift);
        var hasRoom = aside is not null && lift <= most && (lift == 0 || FindObstacle(place) is null);
        if (hasRoom)
        {
            var withMargins = place - new Vector4(LabelRoom.SideMargin, 0, LabelRoom.SideMargin, 0);
            LabelRoom.Labels.Add(withMargins);
            _lift = Approach(_lift, lift, pace * MostLift);
            Aside = aside!.Value;
            _aside = Approach(_aside, Aside, pace * MostAside);
        }
        label.Alpha = Approach(label.Alpha, hasRoom ? 1 : 0, pace);
    }

    /// <summary>
    /// How far a label rises to get clear of those that it meets. Below zero it sinks, where that is enough; beyond the most there
    /// is no room.
    /// </summary>
    static float FindLift(Vector4 place, float most)
    {
        var lift = 0f;
        while (lift <= most && LabelRoom.Labels.Find(Moved(place, 0, lift)) is { } other)
        {
            var sinking = place.Y - TakenPlaces.BottomOf(other);
            if (lift == 0 && sinking >= -MostSinking && LabelRoom.Labels.Find(Moved(place, 0, sinking)) is null) return sinking;
            lift = TakenPlaces.BottomOf(place) - other.Y;
        }
        return lift;
    }

    /// <summary>Moves a place, whose right and bottom are negated.</summary>
    static Vector4 Moved(Vector4 place, float right, float up) => place + new Vector4(right, -up, -right, up);

    Vector4? FindObstacle(Vector4 place) => LabelRoom.Walls.Find(place) ?? (label.SparesFigures ? LabelRoom.Figures.Find(place) : null);

    /// <summary>
    /// How far right the label must go to get clear of all that it may not cross; below zero it goes left. Null when both ways are
    /// too far.
    /// </summary>
    float? FindWayAside(Vector4 place)
    {
        if (FindObstacle(place) is null) return 0;
        var most = label.Extent.X / 2 + (IsRider ? MostAside : 0);
        var left = -FindWayAside(place, -1, most);
        var right = FindWayAside(place, 1, most);
        if (Math.Min(left, right) > most) return null;
        // A label that went aside stays on that side for as long as there is room.
        var prefersLeft = Aside != 0 ? Aside < 0 : left < right;
        var isLeft = right > most || left <= most && prefersLeft;
        return isLeft ? -left : right;
    }

    float FindWayAside(Vector4 place, int side, float most)
    {
        var way = 0f;
        while (Math.Abs(way) <= most && FindObstacle(Moved(place, way, 0)) is { } obstacle)
            way = side < 0 ? obstacle.X - TakenPlaces.RightOf(place) : TakenPlaces.RightOf(obstacle) - place.X;
        return way;
    }

    static float Approach(float value, float goal, float step) => Math.Clamp(goal, value - step, value + step);
}
