using System.Numerics;
using SkiaSharp;

namespace Talveria.Engine;

/// <summary>A column that scrolls and clips its content.</summary>
public class ScrollView : Listing, IPointerWheel, IPointerDrag, IPointerPress, IPointerOver
{
    /// <summary>The width of the scroll bar.</summary>
    const float Bar = 6;

    /// <summary>The width at the right edge in which a press grabs the bar.</summary>
    const float BarHit = 18;

    /// <summary>How far one step of the mouse wheel scrolls.</summary>
    const float WheelStep = 72;

    /// <summary>The height over which the content fades out at an edge.</summary>
    const float SoftEdge = 24;

    float _scroll, _contentHeight;

    /// <summary>The pointer's distance from the top of the dragged thumb; NaN if none is dragged.</summary>
    float _grabbedAt = float.NaN;

    AnimatedFloat _hover;
    Routine? _gliding;

    public ScrollView() => TakesPointer = true;

    /// <summary>Whether the view stays at the end when something is added there, as in a chat.</summary>
    public bool SticksToEnd { get; set; }

    /// <summary>The width reserved for the scroll bar while it is visible.</summary>
    public float ScrollBarSpace { get; set; } = 12;

    /// <summary>How far the content is scrolled, in units.</summary>
    public float Scroll
    {
        get => _scroll;
        set
        {
            value = Math.Clamp(value, 0, MaxScroll);
            if (_scroll == value) return;
            _scroll = value;
            Relayout();
            Redraw();
            Scrolled?.Invoke();
        }
    }

    public Action? Scrolled { get; set; }

    public float MaxScroll => Math.Max(0, _contentHeight - Box.Height);

    /// <summary>From 0 at the top to 1 at the end.</summary>
    public float Position
    {
        get => MaxScroll > 0 ? _scroll / MaxScroll : 0;
        set => Scroll = value * MaxScroll;
    }

    public bool IsAtEnd => _scroll >= MaxScroll - 1;

    public void ScrollToTop() => Scroll = 0;

    public void ScrollToEnd()
    {
        Screen.UpdateLayout();
        Scroll = MaxScroll;
    }

    /// <summary>Scrolls until an element of the content is visible.</summary>
    public void Reveal(Element element)
    {
        Screen.UpdateLayout();
        // Keeps the element out of the faded edges, if it fits between them.
        var clear = Math.Clamp((Box.Height - element.Box.Height) / 2, 0, SoftEdge);
        if (element.Box.Top < Box.Top) Scroll += element.Box.Top - Box.Top - clear;
        else if (element.Box.Bottom > Box.Bottom) Scroll += element.Box.Bottom - Box.Bottom + clear;
    }

    /// <summary>Scrolls smoothly to a new value of <see cref="Scroll"/>.</summary>
    public Routine GlideTo(float scroll, double seconds = 0.15)
    {
        _gliding?.Stop();
        var from = _scroll;
        return _gliding = Tween(seconds, t => Scroll = from + (scroll - from) * Ease.Out.Apply(t), realTime: true);
    }

    // Layout

    protected override bool Clips => true;

    /// <summary>The content fades at an edge where more follows. Off with <see cref="SticksToEnd"/>, because a chat is redrawn too often.</summary>
    private protected override (float Top, float Bottom) SoftEdges =>
        _hasBar && !SticksToEnd ? (Math.Min(SoftEdge, _scroll), Math.Min(SoftEdge, MaxScroll - _scroll)) : default;

    protected override Vector2 MeasureContent(Vector2 room)
    {
        var size = base.MeasureContent(new(room.X - TakenByBar, float.PositiveInfinity));
        return size.Y <= room.Y ? size : new(Math.Min(room.X, size.X + ScrollBarSpace), room.Y);
    }

    protected override void ArrangeContent(SKRect box)
    {
        var wasAtEnd = SticksToEnd && _scroll >= _contentHeight - _heightBefore - 1;
        _contentHeight = ContentHeight(box.Width - TakenByBar);
        var needsBar = _contentHeight > box.Height + 0.5f;
        if (_hasBar != needsBar)
        {
            _hasBar = needsBar;
            Relayout();
            _contentHeight = ContentHeight(box.Width - TakenByBar);
        }
        _heightBefore = box.Height;
        _scroll = wasAtEnd ? MaxScroll : Math.Clamp(_scroll, 0, MaxScroll);
        ArrangeInside(SKRect.Create(box.Left, box.Top - _scroll, box.Width - TakenByBar, Math.Max(_contentHeight, box.Height)));
        Redraw();
    }

    bool _hasBar;

    /// <summary>The height of the view at the last layout.</summary>
    float _heightBefore;

    float TakenByBar => _hasBar ? ScrollBarSpace : 0;

    private protected virtual float ContentHeight(float width) => base.MeasureContent(new(width, float.PositiveInfinity)).Y;

    private protected virtual void ArrangeInside(SKRect content)
    {
        // The message of an empty list gets the whole view, and is centred there.
        if (VisibleChildren is [EmptyState or Listing { ShowsEmptyMessage: true }]) VisibleChildren[0].Arrange(Padding.Within(content));
        else base.ArrangeContent(content);
    }

    private protected void ShiftScroll(float by) => _scroll = Math.Max(0, _scroll + by);

    // Bar

    SKRect Thumb
    {
        get
        {
            var length = Math.Min(Box.Height, Math.Max(36, Box.Height * Box.Height / Math.Max(1, _contentHeight)));
            var top = Box.Top + (Box.Height - length) * Position;
            return new(Box.Right - Bar, top, Box.Right, top + length);
        }
    }

    protected override void DrawOver(Painter painter)
    {
        if (!_hasBar) return;
        painter.Fill(new(Box.Right - Bar, Box.Top, Box.Right, Box.Bottom), Theme.Well, 3);
        painter.Fill(Thumb, Color.Mix(Theme.LineHigh, Theme.Ash, _hover.Value), 3);
    }

    // Pointer

    void IPointerWheel.OnWheel(PointerEvent e)
    {
        _gliding?.Stop();
        Scroll -= e.Wheel * WheelStep;
    }

    void IPointerOver.OnPointerEnter(PointerEvent e) => _hover.AnimateTo(this, 1, Theme.HoverSeconds);
    void IPointerOver.OnPointerExit(PointerEvent e) => _hover.AnimateTo(this, 0, Theme.HoverSeconds);

    void IPointerPress.OnPointerDown(PointerEvent e)
    {
        if (e.Button != MouseButton.Left) return;
        _grabbedAt = float.NaN;
        var at = FromScreen(e.Position) + new Vector2(Box.Left, Box.Top);
        if (MaxScroll <= 0 || at.X < Box.Right - BarHit) return;
        var thumb = Thumb;
        // A press above or below the thumb scrolls by a page.
        if (at.Y < thumb.Top || at.Y > thumb.Bottom) Scroll += Math.Sign(at.Y - thumb.Top) * Box.Height * 0.9f;
        _grabbedAt = at.Y - Thumb.Top;
    }

    void IPointerPress.OnPointerUp(PointerEvent e)
    {
        if (e.Button == MouseButton.Left) _grabbedAt = float.NaN;
    }

    bool IPointerDrag.OnBeginDrag(PointerEvent e) => MaxScroll > 0 && e.Button == MouseButton.Left;

    void IPointerDrag.OnDrag(PointerEvent e)
    {
        if (float.IsNaN(_grabbedAt))
        {
            Scroll -= e.Move.Y / Screen.Scale;
            return;
        }
        var y = FromScreen(e.Position).Y - _grabbedAt;
        Position = y / Math.Max(1, Box.Height - Thumb.Height);
    }

    void IPointerDrag.OnEndDrag(PointerEvent e) { }
}
