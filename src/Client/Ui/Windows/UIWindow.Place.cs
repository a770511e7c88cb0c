using System.Numerics;
using SkiaSharp;

namespace Talveria.Client.Ui;

/// <summary>Standard window sizes: <c>Size = WindowSize.Wide</c>.</summary>
public static class WindowSize
{
    const float HEIGHT = 624;

    public static readonly (float Width, float Height)
        Narrow = (360, HEIGHT), NarrowAndHalf = (546, HEIGHT), Wide = (732, HEIGHT), WideAndHalf = (918, HEIGHT), Full = (1104, HEIGHT),
        Inventory = (360, 576), Shop = (1290, 768);
}

/// <summary>How a window is placed. All kinds but <see cref="Plain"/> are narrow by default.</summary>
public enum WindowKind
{
    Plain,

    /// <summary>Opens beside its owner, as a picker does. Only one of each is open at a time.</summary>
    ItemCard,
    Picker,

    /// <summary>Opens over the centre of its owner, or else of the screen. Its height depends on the content.</summary>
    Dialog,
}

// The position and the owner of a window.
partial class UIWindow : IPointerDrag
{
    /// <summary>Space that windows leave free for the HUD's buttons at the top, and for the icons and the minimap at the right.</summary>
    const float TOP_SPACE = 108, RIGHT_SPACE = 324;

    /// <summary>The width of a window's header that always stays on the screen.</summary>
    const float MIN_VISIBLE = 108;

    /// <summary>The right end of the row of windows, for a window that the others need not avoid.</summary>
    public static readonly Place AtEnd = Place.On(Corner.TopRight, RIGHT_SPACE, TOP_SPACE);

    /// <summary>Whether the window chooses its position each time it opens, because neither the code nor the player has set one.</summary>
    bool _choosesPlace;

    /// <summary>Whether the owner was set explicitly, so that <see cref="Show"/> does not choose one.</summary>
    bool _isOwnerSet;

    /// <summary>The position to which the player has moved the window.</summary>
    Place? _movedTo;

    /// <summary>The window over whose centre this one is open.</summary>
    UIWindow? _below;

    public WindowKind Kind { get; init; }

    /// <summary>The window shows the inventory itself, so the inventory window closes when it opens.</summary>
    public bool ShowsInventory { get; init; }

    /// <summary>The window that opened this one. When it closes, this one closes too.</summary>
    public UIWindow? Owner { get; private set; }

    /// <summary>Shows the window with the one around an element as owner. Without this call, the focused window owns a card or picker.</summary>
    public void ShowFor(Element? owner)
    {
        SetOwner(owner?.Node.GetAbove<UIWindow>());
        if (IsOpen)
        {
            UpdatePlace();
            PreventMisclick();
            // An open question is about the previous content.
            if (_panel is Component asker) PopUp.WithdrawQuestion(asker);
        }
        Show();
    }

    /// <summary>Whether only one window of this kind is open at a time.</summary>
    bool IsSingle => Kind is WindowKind.ItemCard or WindowKind.Picker;

    void SetOwner(UIWindow? owner)
    {
        // Neither this window nor the card or picker that it replaces can be the owner.
        for (var above = owner; above is not null; above = above.Owner)
            if (above == this || IsSingle && above.Kind == Kind) owner = above.Owner;
        Owner = owner is { IsOpen: true, Frame: not null } ? owner : null;
        _isOwnerSet = true;
    }

    /// <summary>Closes the windows that cannot be open at the same time.</summary>
    void CloseConflicting()
    {
        if (ShowsInventory && WindowId != WindowId.Inventory) GetWindow(WindowId.Inventory)?.Hide();
        if (IsSingle) HideAll(other => other.Kind == Kind);
    }

    internal void HideAll(Predicate<UIWindow> which)
    {
        foreach (var other in s_all.FindAll(other => other != this && other.IsOpen && which(other))) other.Hide();
    }

    /// <summary>Closes all windows that Escape would close, for example when a duel begins.</summary>
    public static void CloseAll()
    {
        foreach (var window in s_all.FindAll(static window => window is { IsOpen: true, IsCloseOnEscape: true, EscapePressed: null })) window.Hide();
    }

    /// <summary>The window only reports a result. A map change closes it, unless it opened just before.</summary>
    public virtual bool IsResult { get; init; }

    double _openedAt;

    /// <summary>Closes the results that the player has had time to read. An event's result opens just before the warp back to town.</summary>
    internal static void CloseReadResults()
    {
        const double TIME_TO_READ = 15;

        foreach (var window in s_all.FindAll(static window => window is { IsOpen: true, IsResult: true }))
            if (Game.Clock.Now - window._openedAt > TIME_TO_READ) window.Hide();
    }

    void SetDefaultSize()
    {
        if (Kind == WindowKind.Plain) return;
        if (float.IsNaN(Width)) Width = WindowSize.Narrow.Width;
        if (float.IsNaN(Height) && IsSingle) Height = WindowSize.Narrow.Height;
    }

    void UpdatePlace()
    {
        if (_choosesPlace && IsInMiddle) CentreOver(Owner);
        else if (_choosesPlace) Place = BesideOthers();
        else if (Place == _movedTo) MoveTo(Place.Position);
    }

    /// <summary>After a change of the screen size, moves windows back into view and dialogs back over their owners.</summary>
    static void HandleResize()
    {
        var open = s_all.Where(static window => window is { IsOpen: true, _isInHud: false });
        foreach (var window in open.OrderBy(static window => window._below is not null))
        {
            if (window._below is not null) window.CentreOver(window._below);
            else if (!SKRect.Create(Screen.Size.X, Screen.Size.Y).Contains(window.Area)) window.UpdatePlace();
        }
    }

    /// <summary>Centres this window over another one, which is darkened while this one is open.</summary>
    protected void CentreOver(UIWindow? parent)
    {
        var former = _below;
        Place = MiddleOf(parent);
        _below = parent;
        former?.UpdateVeil();
        _below?.UpdateVeil();
    }

    /// <summary>Darkens this window and its picker while a dialog is open over it, because the dialog may ask about a choice in the picker.</summary>
    void UpdateVeil()
    {
        foreach (var window in s_all)
            if (window == this || window is { Kind: WindowKind.Picker, IsOpen: true } && window.Owner == this)
                window.Frame?.IsVeiled = s_all.Exists(other => other.IsOpen && (other._below == window || other._below == this));
    }

    /// <summary>Whether other windows avoid this one when they choose their position.</summary>
    bool IsInRow => IsOpen && (_choosesPlace || Place == _movedTo) && !IsInMiddle;

    bool IsInMiddle => Kind == WindowKind.Dialog || Measure(Screen.Size).X > WindowSize.Full.Width;

    /// <summary>The window's area in units, calculated from its place, because a window that has just opened has no layout yet.</summary>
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

    /// <summary>The centre of an open window, moved if this one would not fit on the screen there, or else the centre of the screen.</summary>
    Place MiddleOf(UIWindow? parent)
    {
        if (parent is not { IsOpen: true, Frame: not null }) return Place.On(Corner.Centre, BesideBoxes());
        var area = parent.Area;
        var half = Vector2.Min(Measure(Screen.Size), Screen.Size) / 2;
        var middle = Vector2.Clamp(new(area.MidX, area.MidY), half, Screen.Size - half);
        return Place.On(Corner.TopLeft, Corner.Centre, middle.X, middle.Y);
    }

    /// <summary>The horizontal offset that places a dialog beside those already open. Without enough space it covers them.</summary>
    float BesideBoxes()
    {
        var boxes = s_all.FindAll(other => other != this && other is { IsOpen: true, Kind: WindowKind.Dialog, _below: null });
        if (boxes.Count == 0) return 0;
        var halfWidth = Measure(Screen.Size).X / 2;
        var halfScreen = Screen.Size.X / 2;
        var right = boxes.Max(static box => box.Area.Right) + Theme.WideGap + halfWidth - halfScreen;
        var left = boxes.Min(static box => box.Area.Left) - Theme.WideGap - halfWidth - halfScreen;
        if (right + halfWidth <= halfScreen - RIGHT_SPACE) return right;
        return left - halfWidth >= -halfScreen ? left : 0;
    }

    /// <summary>
    /// The position of a window in the row: the first gap that is wide enough, right of its owner or else from the left. Without a gap, a
    /// card opens beside its owner and any other window at the right end, low enough to leave the headers of others visible.
    /// </summary>
    Place BesideOthers()
    {
        var width = Measure(Screen.Size).X;
        var y = Owner?.Area.Top ?? TOP_SPACE;
        var others = from other in s_all
                     where other != this && other.IsInRow
                     orderby other.Area.Left
                     select other.Area;
        var last = Screen.Size.X - RIGHT_SPACE - width;
        var x = GapFrom(Owner is null ? Theme.Margin : Owner.Area.Right + Theme.WideGap);
        if (x > last && Owner is not null) x = GapFrom(Theme.Margin);
        // Cards and pickers are open only briefly. They should cover the minimap rather than the items that the player compares.
        var farthest = IsSingle ? Screen.Size.X - Theme.Margin - width : last;
        if (x > farthest)
        {
            x = Kind == WindowKind.ItemCard && Owner is not null ? Math.Min(last, Owner.Area.Right + Theme.WideGap) : last;
            foreach (var other in others.OrderBy(static other => other.Top))
                if (other.Right > x && Math.Abs(other.Top - y) < WindowFrame.HeaderHeight) y = other.Top + WindowFrame.HeaderHeight;
        }
        return Place.At(x, Math.Max(0, Math.Min(y, Screen.Size.Y - Measure(Screen.Size).Y)));

        float GapFrom(float left)
        {
            foreach (var other in others)
                if (other.Left < left + width + Theme.WideGap && other.Right + Theme.WideGap > left) left = other.Right + Theme.WideGap;
            return left;
        }
    }

    /// <summary>Whether a window overlaps an area of the screen, in pixels.</summary>
    public static bool IsAreaCovered(SKRect area)
    {
        foreach (var window in s_activeWindows)
            if (window is { Frame: not null, _isInHud: false } && window.ScreenBox.IntersectsWith(area)) return true;
        return false;
    }

    /// <summary>Moves a box right until it overlaps no window, and returns its left edge. Without enough space it does not move.</summary>
    public static float LeftBesideWindows(SKRect box)
    {
        var left = box.Left;
        var framed = s_activeWindows.Where(static window => window is { Frame: not null, _isInHud: false });
        foreach (var window in framed.OrderBy(static window => window.Area.Left))
            if (window.Area.IntersectsWith(box)) box.Offset(window.Area.Right + Theme.WideGap - box.Left, 0);
        return box.Right > Screen.Size.X - RIGHT_SPACE ? left : box.Left;
    }

    /// <summary>Moves a box up until it overlaps no window, and returns its top edge. Without enough space it only avoids the headers.</summary>
    public static float TopAboveWindows(SKRect box)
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
            var title = area with { Bottom = area.Top + WindowFrame.HeaderHeight };
            if (title.IntersectsWith(box)) box.Offset(0, title.Bottom + Theme.Gap - box.Top);
        }
        return box.Top;
    }

    /// <summary>The player can drag a window by its header. A plain one then keeps its position.</summary>
    bool IPointerDrag.OnBeginDrag(PointerEvent e)
    {
        if (Frame is null || _isInHud || Frame.FromScreen(e.PressPosition).Y > WindowFrame.HeaderHeight) return false;
        if (Kind == WindowKind.Plain) _choosesPlace = false;
        return true;
    }

    void IPointerDrag.OnDrag(PointerEvent e) => MoveTo(Screen.ToUnits(new Vector2(ScreenBox.Left, ScreenBox.Top) + e.Move));

    /// <summary>Moves the window, but leaves its header on the screen.</summary>
    void MoveTo(Vector2 place)
    {
        var x = Math.Clamp(place.X, MIN_VISIBLE - Extent.X, Screen.Size.X - MIN_VISIBLE);
        var y = Math.Clamp(place.Y, 0, Screen.Size.Y - WindowFrame.HeaderHeight);
        Place = Place.At(x, y);
        _movedTo = Place;
    }

    void IPointerDrag.OnEndDrag(PointerEvent e) { }
}
