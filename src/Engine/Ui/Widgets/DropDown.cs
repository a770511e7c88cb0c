using System.Numerics;
using SkiaSharp;

namespace Talveria.Engine;

/// <summary>Opens something beside an element, above everything else, until the player presses elsewhere or strikes Escape.</summary>
public static class Overlay
{
    sealed class Blocker : Stack, IPointerPress
    {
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
            if (Game.Input.WasPressed(Key.Escape)) Overlay.Close();
        }
    }

    static Blocker? s_open;

    public static bool IsOpen => s_open is { IsDestroyed: false };

    /// <summary>Opens it below the element, or above it where there is no room.</summary>
    public static void Open(Element content, Element beside, Action? closed = null, float gap = 3)
    {
        Close();
        var anchor = beside.ScreenBox;
        var (left, top, bottom) = (anchor.Left / Screen.Scale, anchor.Top / Screen.Scale, anchor.Bottom / Screen.Scale);
        content.OwnLayer = true;
        s_open = new Blocker { Gone = closed, Children = [content] };
        Game.Persistent.Add(s_open);
        var size = content.Measure(new(Screen.Size.X, Screen.Size.Y));
        var fitsBelow = bottom + gap + size.Y <= Screen.Size.Y - 6;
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

/// <summary>Chooses one of several texts from a list that opens below.</summary>
public class DropDown : Control, IPointerClick
{
    const int MostRows = 8;

    IReadOnlyList<Caption> _options = [];
    int _selected = -1;
    Glide _open;

    public IReadOnlyList<Caption> Options
    {
        get => _options;
        set
        {
            _options = value;
            if (_selected >= value.Count) _selected = value.Count - 1;
            else if (_selected < 0 && value.Count > 0) _selected = 0;
            Redraw();
        }
    }

    public int Selected
    {
        get => _selected;
        set
        {
            if (_selected == value) return;
            SetSilently(value);
            Changed?.Invoke(value);
        }
    }

    public Action<int>? Changed { get; set; }

    /// <summary>Shown while nothing is chosen.</summary>
    public Caption Placeholder { get; set; }

    public bool IsOpen { get; private set; }

    public void SetSilently(int value)
    {
        _selected = Math.Clamp(value, -1, _options.Count - 1);
        Redraw();
    }

    void IPointerClick.OnPointerClick(PointerEvent e)
    {
        if (e.Button == MouseButton.Left && IsUsable) Open();
    }

    public void Open()
    {
        if (_options.Count == 0) return;
        Overlay.Open(List(), this, () => Show(false));
        Show(true);
    }

    void Show(bool open)
    {
        IsOpen = open;
        _open.To(this, open ? 1 : 0, Theme.Hover);
    }

    /// <summary>The list as it opens; <paramref name="hovered"/> is for samples.</summary>
    public Element List(int hovered = -1)
    {
        var rows = new ScrollView { MaxHeight = MostRows * 36, BarRoom = _options.Count > MostRows ? 12 : 0 };
        for (var i = 0; i < _options.Count; i++)
        {
            var place = i;
            var row = rows.Add(new ListRow(_options[i]) { Clicked = () => Choose(place), ShownAs = i == hovered ? ControlState.Hovered : ControlState.Normal });
            row.SetSilently(i == _selected);
        }
        return new Plate { Width = Box.Width > 0 ? Box.Width : float.NaN, Padding = 6, Fill = Theme.Ink, Border = Theme.LineHigh, Shadow = Shadow.Medium, Children = [rows] };
    }

    void Choose(int place)
    {
        Overlay.Close();
        Selected = place;
    }

    protected override Vector2 MeasureContent(Vector2 room)
    {
        var widest = 120f;
        foreach (var option in _options) widest = Math.Max(widest, TextBlock.Of(option.ToString(), Look.Text, lines: 1).Width + 48);
        return new(Math.Min(widest, room.X), 36);
    }

    protected override void Draw(Painter painter)
    {
        var open = _open.Value;
        var colors = ButtonColors.Of(ButtonKind.Normal, !IsUsable, Math.Max(Hover, open), 0);
        painter.Fill(Box, colors.Top, colors.Bottom, Theme.Corner);
        painter.Border(Box, Color.Mix(colors.Edge, Theme.Amber, open), Theme.Corner);
        var text = _selected >= 0 ? _options[_selected] : Placeholder;
        painter.Text(text.ToString(), Look.Text.In(_selected >= 0 ? colors.Text : Theme.Smoke), new(Box.Left + 12, Box.Top, Box.Right - 36, Box.Bottom), Align.Start);
        painter.Sign(open > 0.5f ? Icon.Up : Icon.Down, new(Box.Right - 27, Box.MidY - 7.5f, Box.Right - 12, Box.MidY + 7.5f), Color.Mix(Theme.Ash, Theme.Amber, open));
    }
}

/// <summary>A row of a list that can be chosen: a text, or children of its own over the same ground.</summary>
public class ListRow : Toggle
{
    TextBlock? _block;
    readonly Caption _text;

    public ListRow(Caption text = default)
    {
        _text = text;
        Height = 36;
    }

    /// <summary>Instead of turning on.</summary>
    public Action? Clicked { get; set; }

    protected override void OnRelease(PointerEvent e)
    {
        if (IsHovered) Clicked?.Invoke();
    }

    protected override void OnScale() => _block = null;

    TextBlock Block => _block ??= TextBlock.Of(_text.ToString(), Look.Text, lines: 1);

    protected override Vector2 MeasureContent(Vector2 room)
    {
        var size = _text.IsEmpty ? Vector2.Zero : new(24 + Block.Width + 12, 36);
        foreach (var child in Shown) size = Vector2.Max(size, child.Measure(room - new Vector2(36, 0)) + new Vector2(36, 0));
        return size;
    }

    protected override void ArrangeContent(SKRect box)
    {
        foreach (var child in Shown) child.ArrangeIn(new(box.Left + 24, box.Top, box.Right - 12, box.Bottom));
    }

    protected override void Draw(Painter painter)
    {
        if (Value)
        {
            painter.Fill(Box, Theme.AmberLow.Fade(.24f), Theme.AmberLow.Fade(.04f), Theme.Corner, across: true);
            painter.Lozenge(new(Box.Left + 12.5f, Box.MidY), 10, Theme.Amber);
        }
        else if (Hover > 0) painter.Fill(Box, Theme.Bone.Fade(.07f * Hover), Theme.Corner);
        if (!_text.IsEmpty) painter.Text(Block, Box.Left + 24, Box.MidY - Block.Height / 2, Value ? Theme.Bright : Theme.Bone);
    }
}
