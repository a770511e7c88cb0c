using System.Numerics;
using System.Runtime.InteropServices;

namespace Talveria.Engine;

/// <summary>Positions every <see cref="WorldLabel"/> on the screen, in each frame.</summary>
static class LabelPlacement
{
    /// <summary>The offset of a label whose place is out of view: far outside the screen.</summary>
    public static readonly Vector2 OffScreen = new(-10000);

    /// <summary>The areas that labels have taken in this frame.</summary>
    public static readonly TakenPlaces Labels = new();

    /// <summary>The areas that no label may overlap: those outside the screen, and elements with <see cref="Element.RepelsLabels"/>.</summary>
    public static readonly TakenPlaces BlockedAreas = new();

    /// <summary>The characters and monsters that no label with <see cref="WorldLabel.AvoidsUnits"/> may cover.</summary>
    public static readonly TakenPlaces ProtectedUnits = new();

    /// <summary>Seconds that a label takes to move or fade.</summary>
    const float MoveSeconds = .15f;

    /// <summary>Units between a label and its neighbours. Without a gap, two names side by side would read as one.</summary>
    public const float SideMargin = 6;

    const float Endless = 1e5f;

    static LabelPlacement() => Game.OnRestart(Spots.Clear);

    /// <summary>The spots of all visible labels, nearest first.</summary>
    public static List<LabelSpot> Spots { get; } = [];

    /// <summary>Positions all labels. Runs in each frame, after all cameras have moved.</summary>
    public static void PlaceLabels()
    {
        if (Spots.Count == 0 || Camera.Main is not { } camera) return;
        Labels.Clear();
        ProtectedUnits.Clear();
        FindBlockedAreas();
        var toClip = camera.ViewProjection;
        foreach (var spot in Spots)
            if (!spot.IsStacked) spot.Follow(camera, toClip);
        SortNearestFirst();
        var pace = Math.Min(1, (float)Game.Clock.Delta / MoveSeconds);
        foreach (var spot in Spots)
            if (!spot.IsStacked) spot.MoveToFreeSpace(pace);
    }

    static void FindBlockedAreas()
    {
        BlockedAreas.Clear();
        var width = Screen.Size.X;
        var height = Screen.Size.Y;
        BlockedAreas.Add(TakenPlaces.Box(-Endless, -Endless, SideMargin, Endless));
        BlockedAreas.Add(TakenPlaces.Box(width - SideMargin, -Endless, Endless, Endless));
        BlockedAreas.Add(TakenPlaces.Box(-Endless, -Endless, Endless, 0));
        BlockedAreas.Add(TakenPlaces.Box(-Endless, height, Endless, Endless));
        foreach (var layer in LayerOrder.All)
        {
            if (!layer.RepelsLabels || layer.ScreenAlpha <= 0) continue;
            var box = layer.ScreenBox;
            var margin = SideMargin * Screen.Scale;
            if (box.Width > 0 && box.Height > 0)
                BlockedAreas.Add(TakenPlaces.Box(box.Left - margin, box.Top, box.Right + margin, box.Bottom) / Screen.Scale);
        }
    }

    /// <summary>
    /// An insertion sort, because the order hardly changes between frames. Labels swap only if one is clearly nearer, so that they
    /// do not flicker.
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

/// <summary>The position of one label, and how far it has moved to avoid others.</summary>
sealed class LabelSpot(WorldLabel label)
{
    /// <summary>Units that a label may rise to avoid others.</summary>
    const float MaxLift = 64;

    /// <summary>Units that a label may sink instead, if that is enough.</summary>
    const float MaxSinking = 14;

    /// <summary>Units that a stacked label may move sideways, beyond half its own width.</summary>
    const float MaxAside = 100;

    /// <summary>Half a figure's width, as a fraction of its height.</summary>
    const float HalfFigureWidth = .25f;

    const float TopMargin = 12;

    /// <summary>Pixels outside the screen within which a place still counts as in view.</summary>
    const float ViewMargin = 200;

    /// <summary>Exceeds any difference in nearness.</summary>
    const float Priority = 1e5f;

    /// <summary>The label's top left corner before it avoids others. Null while its place is out of view.</summary>
    Vector2? _corner;

    /// <summary>Units that the label is above its corner now.</summary>
    float _lift;

    /// <summary>Units that the label is to the right of its corner now.</summary>
    float _aside;

    bool _isPlaced;

    public WorldLabel Label => label;

    /// <summary>Whether the label is on top of another one, and follows it.</summary>
    public bool IsStacked { get; set; }

    /// <summary>The sort key for placement. A place lower on the screen looks nearer.</summary>
    public float Nearness { get; private set; }

    /// <summary>The final value of <see cref="_aside"/>, towards which the label moves.</summary>
    public float SidewaysShift { get; private set; }

    /// <summary>Skips the animation to the label's position when it is shown again.</summary>
    public void SkipNextMove() => _isPlaced = false;

    /// <summary>Updates the label's position before it avoids others.</summary>
    public void Follow(Camera camera, in Matrix4x4 toClip)
    {
        var size = label.Extent;
        var behindCamera = new Vector3(0, 0, -1);
        var point = label.Follows() is { } place ? camera.WorldToPixels(place, toClip) : behindCamera;
        // If the place is above the screen, the label moves down to the upper edge, but no lower than the foot.
        var highest = (size.Y - label.Shift.Y + TopMargin) * Screen.Scale;
        var ground = point.Y;
        var needsFoot = point.Z > 0 && (label.ProtectsUnit || point.Y < highest);
        if (needsFoot && label.Foot?.Invoke() is { } foot) ground = camera.WorldToPixels(foot, toClip).Y;
        point.Y = Math.Max(point.Y, Math.Min(highest, ground));
        var isInView = point.Z > 0 && point.X > -ViewMargin && point.Y > -ViewMargin
            && point.X < Window.Width + ViewMargin && point.Y < Window.Height + ViewMargin;
        _corner = isInView ? new Vector2(point.X, point.Y) / Screen.Scale + label.Shift - new Vector2(size.X / 2, size.Y) : null;
        Nearness = float.MinValue;
        if (_corner is not { } corner) return;
        Nearness = corner.Y + size.Y + Precedence;
        if (!label.ProtectsUnit) return;
        var middle = point.X / Screen.Scale;
        var low = ground / Screen.Scale;
        var half = (low - corner.Y) * HalfFigureWidth;
        LabelPlacement.ProtectedUnits.Add(TakenPlaces.Box(middle - half, corner.Y, middle + half, low));
    }

    /// <summary>Sorts some labels before or after all others, however near those are.</summary>
    float Precedence
    {
        get
        {
            if (label.HasPriority) return Priority;
            return label.AvoidsUnits ? -Priority : 0;
        }
    }

    /// <summary>Moves the label towards free space. A label stacked on it follows it upwards, but avoids obstacles by itself.</summary>
    /// <param name="pace">The fraction of the longest move that this frame allows.</param>
    public void MoveToFreeSpace(float pace)
    {
        if (label.AvoidsOverlap) AvoidOthers(pace);
        label.Offset = _corner + new Vector2(_aside, -_lift) ?? LabelPlacement.OffScreen;
        if (label.StackedLabel is not { IsOn: true, Spot: var stacked }) return;
        stacked._corner = _corner - new Vector2((stacked.Label.Extent.X - label.Extent.X) / 2, _lift + stacked.Label.Extent.Y);
        stacked.MoveToFreeSpace(pace);
    }

    void AvoidOthers(float pace)
    {
        var size = label.Extent;
        if (!_isPlaced) pace = 1;
        _isPlaced = _corner is not null && size.X > 0;
        if (!_isPlaced || _corner is not { } corner) return;
        var place = TakenPlaces.Box(corner.X, corner.Y, corner.X + size.X, corner.Y + size.Y);
        var aside = FindShiftAside(place);
        place = Moved(place, aside ?? 0, 0);
        var maxLift = label.HasPriority ? 2 * MaxLift : MaxLift;
        // A stacked label stays on the lower one, and labels that are placed later avoid it.
        var lift = IsStacked ? 0 : FindLift(place, maxLift);
        // A label with HasPriority covers others instead of fading.
        if (label.HasPriority) lift = Math.Min(lift, maxLift);
        place = Moved(place, 0, lift);
        var hasRoom = aside is not null && lift <= maxLift && (lift == 0 || FindObstacle(place) is null);
        if (hasRoom)
        {
            var left = place.X - LabelPlacement.SideMargin;
            var right = TakenPlaces.RightOf(place) + LabelPlacement.SideMargin;
            LabelPlacement.Labels.Add(TakenPlaces.Box(left, place.Y, right, TakenPlaces.BottomOf(place)));
            _lift = Approach(_lift, lift, pace * MaxLift);
            SidewaysShift = aside!.Value;
            _aside = Approach(_aside, SidewaysShift, pace * MaxAside);
        }
        label.Alpha = Approach(label.Alpha, hasRoom ? 1 : 0, pace);
    }

    /// <summary>
    /// How far a label must rise to avoid other labels. Negative if sinking is enough; more than <paramref name="max"/> if there is
    /// no free space.
    /// </summary>
    static float FindLift(Vector4 place, float max)
    {
        var lift = 0f;
        while (lift <= max && LabelPlacement.Labels.Find(Moved(place, 0, lift)) is { } other)
        {
            var sinking = place.Y - TakenPlaces.BottomOf(other);
            if (lift == 0 && sinking >= -MaxSinking && LabelPlacement.Labels.Find(Moved(place, 0, sinking)) is null) return sinking;
            lift = TakenPlaces.BottomOf(place) - other.Y;
        }
        return lift;
    }

    /// <summary>Moves a <see cref="TakenPlaces.Box"/>, whose right and bottom are negated.</summary>
    static Vector4 Moved(Vector4 place, float right, float up) => place + new Vector4(right, -up, -right, up);

    Vector4? FindObstacle(Vector4 place) => LabelPlacement.BlockedAreas.Find(place) ?? (label.AvoidsUnits ? LabelPlacement.ProtectedUnits.Find(place) : null);

    /// <summary>
    /// How far the label must move to the right to avoid all obstacles, or to the left if negative. Null if both are too far.
    /// </summary>
    float? FindShiftAside(Vector4 place)
    {
        if (FindObstacle(place) is null) return 0;
        var max = label.Extent.X / 2 + (IsStacked ? MaxAside : 0);
        var left = -FindShiftAside(place, -1, max);
        var right = FindShiftAside(place, 1, max);
        if (Math.Min(left, right) > max) return null;
        // A label that has moved to one side stays there while there is space.
        var prefersLeft = SidewaysShift != 0 ? SidewaysShift < 0 : left < right;
        var isLeft = right > max || left <= max && prefersLeft;
        return isLeft ? -left : right;
    }

    float FindShiftAside(Vector4 place, int side, float max)
    {
        var shift = 0f;
        while (Math.Abs(shift) <= max && FindObstacle(Moved(place, shift, 0)) is { } obstacle)
            shift = side < 0 ? obstacle.X - TakenPlaces.RightOf(place) : TakenPlaces.RightOf(obstacle) - place.X;
        return shift;
    }

    static float Approach(float value, float goal, float step) => Math.Clamp(goal, value - step, value + step);
}
