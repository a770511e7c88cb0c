using System.Numerics;
using System.Reflection;
using SkiaSharp;
using Talveria.Client.World;

namespace Talveria.Client.Ui;

/// <summary>A part of the gameplay scene, and the method that creates it.</summary>
public sealed record ScenePart(Dock Dock, int Order, string Name, Func<Component> Make)
{
    /// <summary>All parts of the game, from the methods with <see cref="InGameplaySceneAttribute"/>.</summary>
    public static IReadOnlyList<ScenePart> All => field ??=
    [
        .. from found in RegisteredMethods.With<InGameplaySceneAttribute>()
           let method = found.Method
           select new ScenePart(found.Attribute.Dock, found.Attribute.Order, $"{method.DeclaringType!.Name}.{method.Name}", Maker(method)),
    ];

    static Func<Component> Maker(MethodInfo method) =>
        Delegate.CreateDelegate(typeof(Func<Component>), method, throwOnBindFailure: false) as Func<Component>
        ?? (static () => throw new InvalidOperationException("A method with [InGameplayScene] must have no parameters and return a component."));
}

/// <summary>Creates the HUD and the windows. Positions are for a screen of 1920 × 1080.</summary>
/// <param name="parts">The parts to create; all parts of the game by default.</param>
public sealed class Docks(IEnumerable<ScenePart>? parts = null) : Component
{
    /// <summary>The offset that moves the loot to the left of the round skill buttons.</summary>
    const float BESIDE_STICK = -330;

    /// <summary>The offset that keeps the loot from overlapping the buffs.</summary>
    const float ABOVE_BUFFS = -48;

    // Distances from the top of the screen
    internal const float TOP_LANE = 168;
    const float BOSS = 18, TARGET = 96, HEADLINE = 222;

    static readonly Dock[] s_stickDocks = [Dock.Stick, Dock.StickSkills, Dock.StickPotions, Dock.StickPotionsLeft];

    readonly Dictionary<Dock, Element> _docks = [];
    readonly Node _scene = new(), _hud = new("Hud"), _windows = new("Windows");

    Element[] Layout() =>
    [
        Across(Dock.Status, Anchored(Corner.TopLeft, 24, 18)),
        Down(Dock.Party, Anchored(Corner.TopLeft, 24, 48), width: 264),
        Down(Dock.Requests, Place.OnScreen(Corner.Left, 24, 396), width: 360),
        new Column
        {
            Place = Anchored(Corner.BottomLeft, 24, 1044),
            Gap = Theme.WideGap,
            ClosesGaps = true,
            Children = [Up(Dock.OverChat, default, width: 432), Up(Dock.Chat, default, width: 444)],
        },

        Down(Dock.UpperTimer, Place.OnScreen(Corner.Top, 336, 18), width: 240),
        Down(Dock.Boss, Anchored(Corner.Top, 960, BOSS), width: 720),
        Down(Dock.Target, Place.OnScreen(Corner.Top, 792, TARGET), Align.Start),
        Down(Dock.TopLane, Anchored(Corner.Top, 960, TOP_LANE), Align.Centre, gap: 9),
        Name(Dock.Headline, new Stack { Place = Anchored(Corner.Top, 960, HEADLINE) }),
        Name(Dock.Banner, new Stack { Place = Anchored(Corner.Top, 960, 300) }),

        new UIUpperButtons(Across(Dock.UpperButtons, default)) { Place = Anchored(Corner.TopRight, 1644, 24), RepelsLabels = true },
        Down(Dock.Signs, Anchored(Corner.TopRight, 1644, 72), Align.End, gap: 9),
        Down(Dock.Map, Anchored(Corner.TopRight, 1896, 24), width: 240),
        Up(Dock.LootList, Anchored(Corner.BottomRight, 1896, 930), width: 240),
        Up(Dock.LootNotices, Anchored(Corner.BottomRight, 1644, 930 + ABOVE_BUFFS), Align.End),
        Across(Dock.HuntButtons, Anchored(Corner.BottomRight, 1896, 981)),
        Across(Dock.Bar, Anchored(Corner.BottomRight, 1896, 1044)),

        Up(Dock.BottomLane, Anchored(Corner.Bottom, 960, 876), Align.Centre),
        Across(Dock.PlayerFrame, Place.OnScreen(Corner.Bottom, 492, 894)),
        Across(Dock.SelectedSkill, Place.OnScreen(Corner.Bottom, 990, 894)),
        // The buffs end above the last potion and grow to the left.
        Up(Dock.Buffs, Anchored(Corner.Bottom, 1428, 930) with { Pivot = Vector2.One }, Align.End),
        Across(Dock.Skills, Place.OnScreen(Corner.Bottom, 492, 984)),
        Across(Dock.Potions, Place.OnScreen(Corner.Bottom, 1170, 984)),

        Across(Dock.Stick, Place.OnScreen(Corner.BottomLeft, 60, 510)),
        Name(Dock.StickSkills, new Stack { Place = Anchored(Corner.BottomRight, 1896, 930), Size = (246, 300) }),
        Up(Dock.StickPotions, Anchored(Corner.BottomRight, 1644, 930), Align.End),
        Down(Dock.StickPotionsLeft, Place.OnScreen(Corner.BottomLeft, 240, 510), Align.Start),
    ];

    /// <summary>Places a corner of the dock at a point that keeps its distance to the same corner of the screen.</summary>
    static Place Anchored(Corner corner, float x, float y) => Place.OnScreen(corner, x, y) with { Pivot = Place.PointOf(corner) };

    // Across, Down and Up name the direction in which a dock adds its parts.

    Element Across(Dock dock, Place place) => Name(dock, new Row { Place = place, Gap = Theme.Gap, ClosesGaps = true });

    Element Down(Dock dock, Place place, Align align = Align.Stretch, float width = float.NaN, float gap = Theme.WideGap) =>
        Name(dock, new Column { Place = place, Width = width, Gap = gap, AlignChildren = align, ClosesGaps = true });

    Element Up(Dock dock, Place place, Align align = Align.Stretch, float width = float.NaN) =>
        Name(dock, new BottomUpColumn { Place = place, Width = width, Gap = Theme.WideGap, AlignChildren = align, ClosesGaps = true });

    Element Name(Dock dock, Element element)
    {
        element.Node.Name = $"{dock}Dock";
        return _docks[dock] = element;
    }

    /// <summary>A column whose first part is at the bottom.</summary>
    sealed class BottomUpColumn : Column;

    protected override void OnBuild()
    {
        _hud.Add(new HudRoot());
        foreach (var dock in Layout()) _hud.Add(dock).Order = Layers.Hud;
        _docks[Dock.Requests].Order = Layers.Requests;
        foreach (var part in (parts ?? ScenePart.All).OrderBy(static part => part.Order))
        {
            // An exception in one part must not prevent the others.
            try { Put(part); }
            catch (Exception e) { Game.Report(e, part.Name); }
        }
        // Added as one tree, so that every part has its layout before the first OnCreate.
        var all = new Node();
        foreach (var node in (Node[])[_scene, _hud, _windows]) all.Add(node);
        Node.Add(all);
    }

    void Put(ScenePart part)
    {
        var component = part.Make();
        if (component is not Element element) _scene.Add(new Node(component.GetType().Name, component));
        else if (part.Dock == Dock.Windows) _windows.Add(element);
        else if (part.Dock == Dock.Hud) _hud.Add(element).Order += Layers.Hud;
        else Put(element, _docks[part.Dock]);
    }

    void Put(Element part, Element dock)
    {
        part.OwnLayer = part.RepelsLabels = true;
        if (dock == _docks[Dock.Headline] || dock == _docks[Dock.Banner]) part.Place = Place.On(Corner.Top);
        dock.Add(part);
        if (dock is BottomUpColumn) part.Node.SiblingIndex = 0;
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
    /// Moves the top lane above the open windows, or at least off their titles. If the lane overlaps the headlines, they and the banners move
    /// down.
    /// </summary>
    void MoveTopLane()
    {
        var lane = _docks[Dock.TopLane];
        var size = lane.Extent;
        var middle = Screen.Size.X / 2;
        var top = TOP_LANE;
        // Only event messages and short notices are drawn over the windows. The rest of the lane is behind them.
        var isOverWindows = lane.Order > Layers.Hud || UIPopUpManager.Notices is { Extent.Y: > 0 };
        if (size.Y > 0 && isOverWindows)
            top = UIWindow.TopAboveWindows(new(middle - size.X / 2, TOP_LANE, middle + size.X / 2, TOP_LANE + size.Y));
        // A lane that has moved up must not cover the health of the target or a boss.
        if (top < TOP_LANE && _docks[Dock.Target].Extent.Y > 0) top = Math.Clamp(TARGET - Theme.Gap - size.Y, 0, top);
        if (_docks[Dock.Boss].Extent.Y is > 0 and var boss) top = Math.Max(top, BOSS + boss);
        lane.Offset = new(0, top - TOP_LANE);
        _docks[Dock.Headline].Offset = _docks[Dock.Banner].Offset = new(0, MathF.Max(0, top + size.Y - HEADLINE));
    }

    /// <summary>Moves requests beside the windows. They stay there until the last one is gone, even if the windows close.</summary>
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
        var left = UIWindow.LeftBesideWindows(SKRect.Create(corner.X, corner.Y, size.X, size.Y));
        requests.Offset += new Vector2(left - corner.X, 0);
    }

    void FollowStick()
    {
        var hasStick = CharacterManager.MovementType == Movement.STICK;
        foreach (var dock in s_stickDocks) _docks[dock].Visible = hasStick;
        _docks[Dock.LootList].Offset = hasStick ? new(BESIDE_STICK, ABOVE_BUFFS) : default;
        _docks[Dock.LootNotices].Offset = hasStick ? new(BESIDE_STICK, 0) : default;
    }

    internal static bool IsInHud(Element element) => element.Node.GetAbove<HudRoot>() is not null;

    /// <summary>Marks the root node of the HUD.</summary>
    sealed class HudRoot : Component;
}
