using System.Numerics;
using System.Reflection;
using SkiaSharp;
using Talveria.Client.World;

namespace Talveria.Client.Ui;

/// <summary>One thing for a dock, and how to make it.</summary>
public sealed record Standing(Dock Dock, int Order, string Name, Func<Component> Make)
{
    /// <summary>All parts of the game that announce where they stand.</summary>
    public static IReadOnlyList<Standing> All => field ??=
    [
        .. from found in Announcements.Of<StandsAttribute>()
           let method = found.Method
           select new Standing(found.Says.Dock, found.Says.Order, $"{method.DeclaringType!.Name}.{method.Name}", Maker(method)),
    ];

    static Func<Component> Maker(MethodInfo method) =>
        Delegate.CreateDelegate(typeof(Func<Component>), method, throwOnBindFailure: false) as Func<Component>
        ?? (static () => throw new InvalidOperationException("What stands is made by a method that takes nothing and gives a component."));
}

/// <summary>Lays out the HUD and brings the windows. The places are those of a screen of 1920 × 1080.</summary>
/// <param name="parts">What stands in the docks: by default all parts that have announced themselves.</param>
public sealed class Docks(IEnumerable<Standing>? parts = null) : Component
{
    /// <summary>How far the loot moves left to make way for the round skill buttons.</summary>
    const float BESIDE_STICK = -330;

    /// <summary>How far the loot moves up where it would otherwise lie on the buffs.</summary>
    const float ABOVE_BUFFS = -48;

    /// <summary>Where the docks of these names begin, from the upper edge of the screen.</summary>
    internal const float TOP_LANE = 168;
    const float BOSS = 18, TARGET = 96, HEADLINE = 222;

    static readonly Dock[] s_ofStick = [Dock.Stick, Dock.StickSkills, Dock.StickPotions, Dock.StickPotionsLeft];

    readonly Dictionary<Dock, Element> _docks = [];

    /// <summary>The <see cref="HudOrder"/> of each part that stands in a dock.</summary>
    readonly Dictionary<Node, int> _orders = [];
    readonly Node _scene = new(), _hud = new("Hud"), _windows = new("Windows");

    Element[] Layout() =>
    [
        Across(Dock.Status, Hung(Corner.TopLeft, 24, 18)),
        Down(Dock.Party, Hung(Corner.TopLeft, 24, 48), width: 264),
        Down(Dock.Requests, Place.OnScreen(Corner.Left, 24, 396), width: 360),
        new Column
        {
            Place = Hung(Corner.BottomLeft, 24, 1044),
            Gap = Theme.Wide,
            ClosesGaps = true,
            Children = [Up(Dock.OverChat, default, width: 432), Up(Dock.Chat, default, width: 444)],
        },

        Down(Dock.UpperTimer, Place.OnScreen(Corner.Top, 336, 18), width: 240),
        Down(Dock.Boss, Hung(Corner.Top, 960, BOSS), width: 720),
        Down(Dock.Target, Place.OnScreen(Corner.Top, 792, TARGET), Align.Start),
        Down(Dock.TopLane, Hung(Corner.Top, 960, TOP_LANE), Align.Centre, gap: 9),
        Name(Dock.Headline, new Stack { Place = Hung(Corner.Top, 960, HEADLINE) }),
        Name(Dock.Banner, new Stack { Place = Hung(Corner.Top, 960, 300) }),

        new UIUpperButtons(Across(Dock.UpperButtons, default)) { Place = Hung(Corner.TopRight, 1644, 24), RepelsLabels = true },
        Down(Dock.Signs, Hung(Corner.TopRight, 1644, 72), Align.End, gap: 9),
        Down(Dock.Map, Hung(Corner.TopRight, 1896, 24), width: 240),
        Up(Dock.LootList, Hung(Corner.BottomRight, 1896, 930), width: 240),
        Up(Dock.LootNotices, Hung(Corner.BottomRight, 1644, 930 + ABOVE_BUFFS), Align.End),
        Across(Dock.HuntButtons, Hung(Corner.BottomRight, 1896, 981)),
        Across(Dock.Bar, Hung(Corner.BottomRight, 1896, 1044)),

        Up(Dock.BottomLane, Hung(Corner.Bottom, 960, 876), Align.Centre),
        Across(Dock.PlayerFrame, Place.OnScreen(Corner.Bottom, 492, 894)),
        Across(Dock.SelectedSkill, Place.OnScreen(Corner.Bottom, 990, 894)),
        // The buffs end above the last potion, and grow to the left.
        Up(Dock.Buffs, Hung(Corner.Bottom, 1428, 930) with { Pivot = Vector2.One }, Align.End),
        Across(Dock.Skills, Place.OnScreen(Corner.Bottom, 492, 984)),
        Across(Dock.Potions, Place.OnScreen(Corner.Bottom, 1170, 984)),

        Across(Dock.Stick, Place.OnScreen(Corner.BottomLeft, 60, 510)),
        Name(Dock.StickSkills, new Stack { Place = Hung(Corner.BottomRight, 1896, 930), Size = (246, 300) }),
        Up(Dock.StickPotions, Hung(Corner.BottomRight, 1644, 930), Align.End),
        Down(Dock.StickPotionsLeft, Place.OnScreen(Corner.BottomLeft, 240, 510), Align.Start),
    ];

    /// <summary>A dock's own corner lies at the point, and keeps its distance to the same corner of the screen.</summary>
    static Place Hung(Corner corner, float x, float y) => Place.OnScreen(corner, x, y) with { Pivot = Place.PointOf(corner) };

    Element Across(Dock dock, Place place) => Name(dock, new Row { Place = place, Gap = Theme.Gap, ClosesGaps = true });

    Element Down(Dock dock, Place place, Align align = Align.Stretch, float width = float.NaN, float gap = Theme.Wide) =>
        Name(dock, new Column { Place = place, Width = width, Gap = gap, AlignChildren = align, ClosesGaps = true });

    Element Up(Dock dock, Place place, Align align = Align.Stretch, float width = float.NaN) =>
        Name(dock, new Rising { Place = place, Width = width, Gap = Theme.Wide, AlignChildren = align, ClosesGaps = true });

    Element Name(Dock dock, Element element)
    {
        element.Node.Name = $"{dock}Dock";
        return _docks[dock] = element;
    }

    /// <summary>A column whose first part stands lowest.</summary>
    sealed class Rising : Column;

    protected override void OnBuild()
    {
        _hud.Add(new Ground());
        foreach (var dock in Layout()) _hud.Add(dock).Order = Layers.Hud;
        _docks[Dock.Requests].Order = Layers.Requests;
        foreach (var part in (parts ?? Standing.All).OrderBy(static part => part.Order))
        {
            // A part that cannot be built must not take the others with it.
            try { Put(part); }
            catch (Exception e) { Game.Report(e, part.Name); }
        }
        // The three are added as one tree, so that all parts are built before the first is created.
        var all = new Node();
        foreach (var node in (Node[])[_scene, _hud, _windows]) all.Add(node);
        Node.Add(all);
    }

    void Put(Standing standing)
    {
        var dock = standing.Dock;
        var part = standing.Make();
        if (part is not Element element) _scene.Add(new Node(part.GetType().Name, part));
        else if (dock == Dock.Windows) _windows.Add(element);
        else if (dock == Dock.Hud) _hud.Add(element).Order += Layers.Hud;
        else Put(element, _docks[dock], standing.Order);
    }

    void Put(Element part, Element dock, int order)
    {
        part.OwnLayer = part.RepelsLabels = true;
        if (dock == _docks[Dock.Headline] || dock == _docks[Dock.Banner]) part.Place = Place.On(Corner.Top);
        var partsBefore = dock.Node.Children.Count(other => dock is Rising ? _orders[other] > order : _orders[other] <= order);
        _orders[dock.Add(part).Node] = order;
        part.Node.SiblingIndex = partsBefore;
    }

    protected override void OnCreate()
    {
        Listen(GameplaySettings.OnMovementType, _ => FollowStick());
        FollowStick();
    }

    protected override void OnLateUpdate()
    {
        MoveTopLane();
        MoveRequests();
    }

    /// <summary>
    /// The top lane makes way for windows, or at least leaves their titles in sight. Once it reaches down to the headlines, it pushes them
    /// and the banners down.
    /// </summary>
    void MoveTopLane()
    {
        var lane = _docks[Dock.TopLane];
        var size = lane.Extent;
        var middle = Screen.Size.X / 2;
        var top = TOP_LANE;
        // Only messages of events and short notices lie over the windows. Anything else in the lane is covered by them.
        var liesOverWindows = lane.Order > Layers.Hud || UIPopUpManager.Notices is { Extent.Y: > 0 };
        if (size.Y > 0 && liesOverWindows)
            top = UIWindow.ClearOfWindows(new(middle - size.X / 2, TOP_LANE, middle + size.X / 2, TOP_LANE + size.Y));
        // A lane that has moved up must cover neither the target's life nor a boss's.
        if (top < TOP_LANE && _docks[Dock.Target].Extent.Y > 0) top = Math.Clamp(TARGET - Theme.Gap - size.Y, 0, top);
        if (_docks[Dock.Boss].Extent.Y is > 0 and var boss) top = Math.Max(top, BOSS + boss);
        lane.Offset = new(0, top - TOP_LANE);
        _docks[Dock.Headline].Offset = _docks[Dock.Banner].Offset = new(0, MathF.Max(0, top + size.Y - HEADLINE));
    }

    /// <summary>Moves requests beside the windows. They stay there until none is left, also when the windows close.</summary>
    void MoveRequests()
    {
        var requests = _docks[Dock.Requests];
        var size = requests.Extent;
        if (size.Y == 0)
        {
            requests.Offset = default;
            return;
        }
        var corner = Screen.ToUnits(new(requests.ScreenBox.Left, requests.ScreenBox.Top));
        var left = UIWindow.BesideWindows(SKRect.Create(corner.X, corner.Y, size.X, size.Y));
        requests.Offset += new Vector2(left - corner.X, 0);
    }

    void FollowStick()
    {
        var hasStick = CharacterManager.MovementType == Movement.STICK;
        foreach (var dock in s_ofStick) _docks[dock].Visible = hasStick;
        _docks[Dock.LootList].Offset = hasStick ? new(BESIDE_STICK, ABOVE_BUFFS) : default;
        _docks[Dock.LootNotices].Offset = hasStick ? new(BESIDE_STICK, 0) : default;
    }

    internal static bool IsInHud(Element element) => element.Node.GetAbove<Ground>() is not null;

    /// <summary>Marks the node that the HUD stands on.</summary>
    sealed class Ground : Component;
}
