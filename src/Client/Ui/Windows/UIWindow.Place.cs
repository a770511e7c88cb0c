using System.Numerics;
using SkiaSharp;

namespace Talveria.Client.Ui;

/// <summary>The sizes of frames: <c>Size = WindowSize.Wide</c>.</summary>
public static class WindowSize
{
    const float HEIGHT = 624;

    public static readonly (float Width, float Height)
        Narrow = (360, HEIGHT), NarrowAndHalf = (546, HEIGHT), Wide = (732, HEIGHT), WideAndHalf = (918, HEIGHT), Full = (1104, HEIGHT),
        Inventory = (360, 576), Shop = (1290, 768);
}

/// <summary>How a window stands to the others. By default all but the plain ones are narrow.</summary>
public enum WindowKind
{
    Plain,

    /// <summary>Beside the window that it belongs to. There is one card at a time, and one picker.</summary>
    ItemCard,
    Picker,

    /// <summary>Dialogs and reveals: as high as they need, in the middle of the window that they belong to, or else of the screen.</summary>
    Dialog,
}

// Where a window stands, and with whom it comes and goes.
partial class UIWindow : IPointerDrag
{
    /// <summary>Windows begin below the upper buttons and end before the signs and the map.</summary>
    const float TOP = 108, RIGHT = 324;

    /// <summary>How much of a window's header stays on the screen at least, wherever the player moves it.</summary>
    const float REACHABLE = 108;

    /// <summary>The place where the row of windows ends, for a window that takes no room in the row.</summary>
    public static readonly Place AtEnd = Place.On(Corner.TopRight, RIGHT, TOP);

    /// <summary>The window chooses its own place each time it opens. Neither its maker nor the player has given it one.</summary>
    bool _findsItsPlace;

    /// <summary>The owner was settled before the window opens, so that opening it does not look for one.</summary>
    bool _knowsOwner;

    /// <summary>The place to which the player has moved the window.</summary>
    Place? _movedTo;

    /// <summary>The window on whose middle this one stands.</summary>
    UIWindow? _below;

    public WindowKind Kind { get; init; }

    /// <summary>The window shows the player's bag, so the inventory closes when it opens.</summary>
    public bool HoldsBag { get; init; }

    /// <summary>The window that this one was opened for, and closes with.</summary>
    public UIWindow? Owner { get; private set; }

    /// <summary>Shows the window for the one around an element. Cards and pickers that are merely shown belong to the window in front.</summary>
    public void ShowFor(Element? owner)
    {
        BelongTo(owner?.Node.GetAbove<UIWindow>());
        if (IsOpen)
        {
            TakePlace();
            MarkFresh();
            // A question that is still open is about what the panel showed before.
            if (_panel is Component asker) PopUp.WithdrawQuestion(asker);
        }
        Show();
    }

    /// <summary>Whether only one window of this kind is open at a time.</summary>
    bool IsSingle => Kind is WindowKind.ItemCard or WindowKind.Picker;

    void BelongTo(UIWindow? owner)
    {
        // Nothing belongs to itself, nor to the card or picker that it replaces.
        for (var above = owner; above is not null; above = above.Owner)
            if (above == this || IsSingle && above.Kind == Kind) owner = above.Owner;
        Owner = owner is { IsOpen: true, Frame: not null } ? owner : null;
        _knowsOwner = true;
    }

    /// <summary>Closes what cannot be open beside this window.</summary>
    void MakeWay()
    {
        if (HoldsBag && WindowId != WindowId.Inventory) GetWindow(WindowId.Inventory)?.Hide();
        if (IsSingle) HideAll(other => other.Kind == Kind);
    }

    internal void HideAll(Predicate<UIWindow> which)
    {
        foreach (var other in s_all.FindAll(other => other != this && other.IsOpen && which(other))) other.Hide();
    }

    /// <summary>Closes all windows that Escape would close, for a player who has to fight now.</summary>
    public static void ClearScreen()
    {
        foreach (var window in s_all.FindAll(static window => window is { IsOpen: true, IsCloseOnEscape: true, Escaped: null })) window.Hide();
    }

    /// <summary>The window only tells what has happened. It may still be read after the way home, and closes when the player travels on.</summary>
    public virtual bool IsResult { get; init; }

    double _openedAt;

    /// <summary>Closes the results that the player has had time to read.</summary>
    internal static void LeaveResults()
    {
        const double TIME_TO_READ = 15;

        foreach (var window in s_all.FindAll(static window => window is { IsOpen: true, IsResult: true }))
            if (Game.Clock.Now - window._openedAt > TIME_TO_READ) window.Hide();
    }

    void TakeSize()
    {
        if (Kind == WindowKind.Plain) return;
        if (float.IsNaN(Width)) Width = WindowSize.Narrow.Width;
        if (float.IsNaN(Height) && IsSingle) Height = WindowSize.Narrow.Height;
    }

    void TakePlace()
    {
        if (_findsItsPlace && IsInMiddle) StandOver(Owner);
        else if (_findsItsPlace) Place = BesideOthers();
        else if (Place == _movedTo) MoveTo(Place.Position);
    }

    /// <summary>Brings windows back into view that a smaller screen has left outside, and boxes back over the windows that they stand on.</summary>
    static void FollowScreen()
    {
        var open = s_all.Where(static window => window is { IsOpen: true, _isInHud: false });
        foreach (var window in open.OrderBy(static window => window._below is not null))
        {
            if (window._below is not null) window.StandOver(window._below);
            else if (!SKRect.Create(Screen.Size.X, Screen.Size.Y).Contains(window.Area)) window.TakePlace();
        }
    }

    /// <summary>Takes the middle of another window, which is darker for as long as this one is open.</summary>
    protected void StandOver(UIWindow? parent)
    {
        var former = _below;
        Place = MiddleOf(parent);
        _below = parent;
        former?.Veil();
        _below?.Veil();
    }

    /// <summary>Darkens this window while a box stands on it, and its picker too, because the box may ask about what was chosen there.</summary>
    void Veil()
    {
        foreach (var window in s_all)
            if (window == this || window is { Kind: WindowKind.Picker, IsOpen: true } && window.Owner == this)
                window.Frame?.IsVeiled = s_all.Exists(other => other.IsOpen && (other._below == window || other._below == this));
    }

    /// <summary>Whether other windows stand beside this one: it has found its place, or the player has moved it.</summary>
    bool IsInRow => IsOpen && (_findsItsPlace || Place == _movedTo) && !IsInMiddle;

    bool IsInMiddle => Kind == WindowKind.Dialog || Measure(Screen.Size).X > WindowSize.Full.Width;

    /// <summary>The window's area in units, worked out from its place: the last layout does not know a window that has just opened.</summary>
    SKRect Area
    {
        get
        {
            if (_isInHud)
                return new(ScreenBox.Left / Screen.Scale, ScreenBox.Top / Screen.Scale, ScreenBox.Right / Screen.Scale, ScreenBox.Bottom / Screen.Scale);
            var size = Measure(Screen.Size);
            var corner = Place.Min * Screen.Size + Place.Position - Place.Pivot * size;
            return SKRect.Create(corner.X, corner.Y, size.X, size.Y);
        }
    }

    /// <summary>The middle of an open window, as far as this one stays on the screen there; or else the middle of the screen.</summary>
    Place MiddleOf(UIWindow? parent)
    {
        if (parent is not { IsOpen: true, Frame: not null }) return Place.On(Corner.Centre, BesideBoxes());
        var area = parent.Area;
        var half = Vector2.Min(Measure(Screen.Size), Screen.Size) / 2;
        var middle = Vector2.Clamp(new(area.MidX, area.MidY), half, Screen.Size - half);
        return Place.On(Corner.TopLeft, Corner.Centre, middle.X, middle.Y);
    }

    /// <summary>How far right of the middle a box has to stand beside the boxes that are already open. Without room it lies over them.</summary>
    float BesideBoxes()
    {
        var boxes = s_all.FindAll(other => other != this && other is { IsOpen: true, Kind: WindowKind.Dialog, _below: null });
        if (boxes.Count == 0) return 0;
        var halfWidth = Measure(Screen.Size).X / 2;
        var halfScreen = Screen.Size.X / 2;
        var right = boxes.Max(static box => box.Area.Right) + Theme.Wide + halfWidth - halfScreen;
        var left = boxes.Min(static box => box.Area.Left) - Theme.Wide - halfWidth - halfScreen;
        if (right + halfWidth <= halfScreen - RIGHT) return right;
        return left - halfWidth >= -halfScreen ? left : 0;
    }

    /// <summary>
    /// The place of a window in the row: the first gap that is wide enough, behind its owner or else from the left. Without a gap the window
    /// lies over the others, a card at its owner's side and any other against the right end, and so much lower that their headers stay in sight.
    /// </summary>
    Place BesideOthers()
    {
        var width = Measure(Screen.Size).X;
        var y = Owner?.Area.Top ?? TOP;
        var others = from other in s_all
                     where other != this && other.IsInRow
                     orderby other.Area.Left
                     select other.Area;
        var last = Screen.Size.X - RIGHT - width;
        var x = GapFrom(Owner is null ? Theme.Margin : Owner.Area.Right + Theme.Wide);
        if (x > last && Owner is not null) x = GapFrom(Theme.Margin);
        // A card or a picker is soon gone. It may rather hide the map than the things that the player compares.
        var farthest = IsSingle ? Screen.Size.X - Theme.Margin - width : last;
        if (x > farthest)
        {
            x = Kind == WindowKind.ItemCard && Owner is not null ? Math.Min(last, Owner.Area.Right + Theme.Wide) : last;
            foreach (var other in others.OrderBy(static other => other.Top))
                if (other.Right > x && Math.Abs(other.Top - y) < WindowFrame.Header) y = other.Top + WindowFrame.Header;
        }
        return Place.At(x, Math.Max(0, Math.Min(y, Screen.Size.Y - Measure(Screen.Size).Y)));

        float GapFrom(float left)
        {
            foreach (var other in others)
                if (other.Left < left + width + Theme.Wide && other.Right + Theme.Wide > left) left = other.Right + Theme.Wide;
            return left;
        }
    }

    /// <summary>Whether a window lies over a part of the screen, in pixels.</summary>
    public static bool IsOver(SKRect area)
    {
        foreach (var window in s_activeWindows)
            if (window is { Frame: not null, _isInHud: false } && window.ScreenBox.IntersectsWith(area)) return true;
        return false;
    }

    /// <summary>The left end at which a box, in units, lies over no window: its own, or one farther right. Without such room it stays where it is.</summary>
    public static float BesideWindows(SKRect box)
    {
        var left = box.Left;
        var framed = s_activeWindows.Where(static window => window is { Frame: not null, _isInHud: false });
        foreach (var window in framed.OrderBy(static window => window.Area.Left))
            if (window.Area.IntersectsWith(box)) box.Offset(window.Area.Right + Theme.Wide - box.Left, 0);
        return box.Right > Screen.Size.X - RIGHT ? left : box.Left;
    }

    /// <summary>The top at which a box, in units, lies over no window: its own, or a higher one. Without such room it covers at least no title.</summary>
    public static float ClearOfWindows(SKRect box)
    {
        var top = box.Top;
        foreach (var window in s_activeWindows)
            if (window is { Frame: not null, _isInHud: false } && window.Area.IntersectsWith(box))
                top = Math.Min(top, window.Area.Top - Theme.Gap - box.Height);
        if (top >= 0) return top;
        foreach (var window in s_activeWindows)
        {
            if (window.Frame is null || window._isInHud) continue;
            var area = window.Area;
            var title = area with { Bottom = area.Top + WindowFrame.Header };
            if (title.IntersectsWith(box)) box.Offset(0, title.Bottom + Theme.Gap - box.Top);
        }
        return box.Top;
    }

    /// <summary>The player moves a window by its header. From then on a plain one keeps its place.</summary>
    bool IPointerDrag.OnBeginDrag(PointerEvent e)
    {
        if (Frame is null || _isInHud || Frame.FromScreen(e.PressPosition).Y > WindowFrame.Header) return false;
        if (Kind == WindowKind.Plain) _findsItsPlace = false;
        return true;
    }

    void IPointerDrag.OnDrag(PointerEvent e) => MoveTo(Screen.ToUnits(new Vector2(ScreenBox.Left, ScreenBox.Top) + e.Move));

    /// <summary>The header stays within reach, also when the screen has become smaller meanwhile.</summary>
    void MoveTo(Vector2 place)
    {
        var x = Math.Clamp(place.X, REACHABLE - Extent.X, Screen.Size.X - REACHABLE);
        var y = Math.Clamp(place.Y, 0, Screen.Size.Y - WindowFrame.Header);
        Place = Place.At(x, y);
        _movedTo = Place;
    }

    void IPointerDrag.OnEndDrag(PointerEvent e) { }
}
