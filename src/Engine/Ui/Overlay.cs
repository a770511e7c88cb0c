using System.Numerics;

namespace Talveria.Engine;

/// <summary>Opens something beside an element, above everything else, until a press elsewhere, Escape, or the end of the scene.</summary>
public static class Overlay
{
    sealed class Blocker : Stack, IPointerPress
    {
        readonly Node? _scene = Game.Scene;

        public Blocker()
        {
            TakesPointer = true;
            OwnLayer = true;
            Order = 1000;
        }

        public Action? Gone { get; set; }

        public void OnPointerDown(PointerEvent e)
        {
            if (e.Over == Node) Overlay.Close();
        }

        public void OnPointerUp(PointerEvent e) { }

        protected internal override void OnUpdate()
        {
            if (Game.Input.WasPressed(Key.Escape) || Game.Scene != _scene) Overlay.Close();
        }
    }

    static Blocker? s_open;

    public static bool IsOpen => s_open is { IsDestroyed: false };

    /// <summary>Opens it below the element, or above it where there is no room.</summary>
    public static void Open(Element content, Element beside, Action? closed = null, float gap = 3, bool isAbove = false)
    {
        Close();
        var anchor = beside.ScreenBox;
        var (left, top, bottom) = (anchor.Left / Screen.Scale, anchor.Top / Screen.Scale, anchor.Bottom / Screen.Scale);
        content.OwnLayer = true;
        s_open = new Blocker { Gone = closed, Children = [content] };
        Game.Persistent.Add(s_open);
        s_open.MarkAwaited();
        var size = content.Measure(new(Screen.Size.X, Screen.Size.Y));
        var fitsBelow = !isAbove && bottom + gap + size.Y <= Screen.Size.Y - 6;
        var y = fitsBelow ? bottom + gap : Math.Max(6, top - gap - size.Y);
        content.Place = Place.At(Math.Clamp(left, 0, Math.Max(0, Screen.Size.X - size.X)), y);
        content.Open(0.1, 0, fitsBelow ? -6 : 6);
    }

    public static void Close()
    {
        var open = s_open;
        s_open = null;
        if (open.Live() is null) return;
        open!.Node.Destroy();
        open.Gone?.Invoke();
    }
}
