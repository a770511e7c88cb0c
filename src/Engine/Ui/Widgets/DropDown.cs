/*
 * Draws the selected option as a closed field, and on a left click opens a list of the options in
 * the overlay. Choosing a row closes the overlay and then assigns Selected, which raises Changed
 * if the choice differs. Code that closes the list only calls Overlay.Close; the callback passed
 * to Overlay.Open then resets IsOpen and the opening animation. Whatever can alter the selection
 * also calls UpdatePicture, so that the icon matches the text.
 */
using System.Numerics;

namespace Talveria.Engine;

/// <summary>A field that selects one of several options from a list that opens below it.</summary>
public class DropDown : Control, IPointerClick
{
    const int MaxRows = 8;

    IReadOnlyList<Caption> _options = [];
    /// <summary>
    /// The stored choice, where -1 means none. Selected may report 0 instead, so the display code
    /// reads that property.
    /// </summary>
    int _selected = -1;
    AnimatedFloat _open;

    public IReadOnlyList<Caption> Options
    {
        get => _options;
        set
        {
            _options = value;
            // Keeps the index within a shorter list without raising Changed: 5 becomes 2 with
            // three options, and -1 with none.
            _selected = Math.Min(_selected, value.Count - 1);
            UpdatePicture();
            Redraw();
        }
    }

    /// <summary>The index of the selected option, or -1. Without a placeholder, the first one is selected by default.</summary>
    public int Selected
    {
        get
        {
            if (_selected >= 0 || !Placeholder.IsEmpty) return _selected;
            return _options.Count > 0 ? 0 : -1;
        }
        set
        {
            // Compares with the reported index, so choosing the first option while it is already
            // the default raises nothing.
            if (Selected == value || value < -1 || value >= _options.Count) return;
            SetSilently(value);
            if (value >= 0) Changed?.Invoke(value);
        }
    }

    /// <summary>Raised when an option is selected.</summary>
    public Action<int>? Changed { get; set; }

    /// <summary>Creates the icon in front of an option, if options have one.</summary>
    public Func<int, Picture>? PictureOf { get; init; }
    Picture? _picture;

    /// <summary>Shown while nothing is selected.</summary>
    public Caption Placeholder
    {
        get;
        init
        {
            field = value;
            UpdatePicture();
        }
    }

    public bool IsOpen { get; private set; }

    public void SetSilently(int value)
    {
        // Moves an index out of range to the nearest valid one, whereas Selected ignores it. An
        // empty list gives -1.
        _selected = Math.Clamp(value, -1, _options.Count - 1);
        UpdatePicture();
        Redraw();
    }

    void UpdatePicture()
    {
        // The old picture is a child of this element and would stay beside the new one.
        _picture?.Destroy();
        _picture = Selected >= 0 && PictureOf is not null ? Add(PictureOf(Selected)) : null;
        if (_picture is not null)
        {
            _picture.Size = (24, 24);
            _picture.Place = Place.On(Corner.Left, 9);
        }
    }

    internal override void HandleOnChange()
    {
        base.HandleOnChange();
        if (!IsOn && IsOpen) Overlay.Close();
    }

    void IPointerClick.OnPointerClick(PointerEvent e)
    {
        if (e.Button == MouseButton.Left && IsUsable) Open();
    }

    public void Open()
    {
        if (_options.Count == 0) return;
        // This callback is the only place that sets IsOpen back to false.
        Overlay.Open(List(), this, () => SetOpen(false));
        SetOpen(true);
    }

    void SetOpen(bool open)
    {
        IsOpen = open;
        _open.AnimateTo(this, open ? 1 : 0, Theme.HoverSeconds);
    }

    /// <summary>Creates the list; <paramref name="hovered"/> highlights a row in samples.</summary>
    public Element List(int hovered = -1)
    {
        var rows = new ScrollView { MaxHeight = MaxRows * 36, ScrollBarSpace = _options.Count > MaxRows ? 12 : 0 };
        for (var i = 0; i < _options.Count; i++)
        {
            // The lambda needs its own copy, because all passes of a for loop share i, which
            // equals the number of options by the time a row is clicked.
            var index = i;
            var row = rows.Add(new ListRow(PictureOf is null ? _options[i] : default)
            {
                Clicked = () => Choose(index), ShownAs = i == hovered ? ControlState.Hovered : ControlState.Normal,
            });
            row.SetSilently(i == Selected);
            if (PictureOf is null) continue;
            var picture = PictureOf(i);
            picture.Size = (24, 24);
            row.Add(new Row { Gap = 9, Children = [picture, new Label(_options[i])] });
        }
        return new Plate
        {
            Width = Box.Width > 0 ? Box.Width : float.NaN, Padding = 6, Fill = Theme.Ink,
            Border = Theme.LineHigh, Shadow = Shadow.Medium, Children = [rows],
        };
    }

    void Choose(int index)
    {
        // Closing first means that a Changed handler runs with the list already closed, and can
        // open an overlay of its own.
        Overlay.Close();
        Selected = index;
    }

    protected override Vector2 MeasureContent(Vector2 room)
    {
        var widest = 120f;
        // The 48 covers the margins in Draw around a text without a picture, 12 on the left and 36
        // on the right. A text 100 wide needs 148.
        foreach (var option in _options) widest = Math.Max(widest, TextBlock.Of(option.ToString(), Look.Text, lines: 1).Width + 48);
        return new(Math.Min(widest, room.X), 36);
    }

    protected override void Draw(Painter painter)
    {
        var open = _open.Value;
        // An open list keeps the field in its hovered colours even when the pointer has moved
        // away.
        var colors = ButtonColors.Of(ButtonKind.Normal, !IsUsable, Math.Max(Hover, open), 0);
        painter.Fill(Box, colors.Top, colors.Bottom, Theme.Corner);
        painter.Border(Box, Color.Mix(colors.Edge, Theme.Amber, open), Theme.Corner);
        var text = Selected >= 0 ? _options[Selected] : Placeholder;
        painter.Text(text.ToString(), Look.Text.In(Selected >= 0 ? colors.Text : Theme.Smoke),
            new(Box.Left + (_picture is null ? 12 : 42), Box.Top, Box.Right - 36, Box.Bottom), Align.Start);
        painter.DrawIcon(open > 0.5f ? Icon.Up : Icon.Down, new(Box.Right - 27, Box.MidY - 7.5f, Box.Right - 12, Box.MidY + 7.5f),
            Color.Mix(Theme.Ash, Theme.Amber, open));
    }
}
