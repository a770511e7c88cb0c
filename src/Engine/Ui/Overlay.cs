using System.Numerics;

namespace Talveria.Engine;

/// <summary>Opens a popup beside an element, above everything else. A press elsewhere, Escape or a change of scene closes it.</summary>
public static class Overlay
{
    /// <summary>The layer that holds the popup. Only the popup takes the pointer.</summary>
    class Sheet : Stack
    {
        readonly Node? _scene = Game.Scene;

        public Sheet() => (OwnLayer, Order) = (true, 1000);

        public Action? AfterClose { get; set; }

        /// <summary>The element beside which the popup opened. It handles presses on itself, so these don't close the popup.</summary>
        public Element? Anchor { get; init; }

        protected internal override void OnUpdate()
        {
            if (Game.Input.WasPressed(Key.Escape) || Game.Scene != _scene || Anchor is not null && IsPressedElsewhere()) Close();
        }

        bool IsPressedElsewhere()
        {
            var input = Game.Input;
            var place = input.Pointer;
            return (input.WasPressed(MouseButton.Left) || input.WasPressed(MouseButton.Right))
                && !Anchor!.ScreenBox.Contains(place.X, place.Y) && !Children[0].ScreenBox.Contains(place.X, place.Y);
        }
    }

    /// <summary>A sheet that also takes the press that closes the popup, so that nothing behind it is pressed.</summary>
    sealed class Blocker : Sheet, IPointerPress
    {
        public Blocker() => TakesPointer = true;

        public void OnPointerDown(PointerEvent e)
        {
            if (e.Over == Node) Close();
        }

        public void OnPointerUp(PointerEvent e) { }
    }

    static Sheet? s_open;

    public static bool IsOpen => s_open is { IsDestroyed: false };

    /// <summary>Opens the content below an element, or above it if it does not fit below.</summary>
    /// <param name="letsPass">The press that closes the popup also reaches the element under the pointer.</param>
    public static void Open(Element content, Element beside, Action? closed = null, float gap = 3, bool isAbove = false, bool letsPass = false)
    {
        Close();
        var anchor = beside.ScreenBox;
        var left = anchor.Left / Screen.Scale;
        var top = anchor.Top / Screen.Scale;
        var bottom = anchor.Bottom / Screen.Scale;
        content.OwnLayer = true;
        s_open = letsPass ? new Sheet { Anchor = beside } : new Blocker();
        s_open.AfterClose = closed;
        s_open.Add(content);
        Game.Persistent.Add(s_open);
        s_open.AllowClickSooner();
        var size = content.Measure(Screen.Size);
        var fitsBelow = !isAbove && bottom + gap + size.Y <= Screen.Size.Y - 6;
        var y = fitsBelow ? bottom + gap : Math.Max(6, top - gap - size.Y);
        content.Place = Place.At(Math.Clamp(left, 0, Math.Max(0, Screen.Size.X - size.X)), y);
        content.Open(0.1, 0, fitsBelow ? -6 : 6);
    }

    public static void Close()
    {
        var open = s_open;
        s_open = null;
        if (open.NullIfDestroyed() is null) return;
        open!.Node.Destroy();
        open.AfterClose?.Invoke();
    }
}
