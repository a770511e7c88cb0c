using System.Numerics;
using SkiaSharp;

namespace Talveria.Engine;

/// <summary>
/// A button's style. Use only one primary button per screen, and never a danger button next to it. Flat buttons have no box
/// until they are hovered.
/// </summary>
public enum ButtonKind : byte { Normal, Primary, Danger, Flat }

/// <summary>A button with a text, an icon, or both.</summary>
public class Button : Control, IPointerClick
{
    Caption _caption;
    Icon _icon;
    string? _text;
    TextBlock? _block;
    bool _isLarge;
    Look? _look;

    /// <summary>Repeats the click while the button is held down.</summary>
    Routine? _repeating;

    /// <summary>Whether the button has clicked while held down. Then its release is not another click.</summary>
    bool _hasRepeated;

    public Button(Caption text)
    {
        _caption = text;
    }

    public Button(Icon icon)
    {
        _icon = icon;
        Kind = ButtonKind.Flat;
    }

    public Button(Icon icon, Caption text) => (_icon, _caption) = (icon, text);

    public ButtonKind Kind { get; set => Change(ref field, value); }

    /// <summary>Whether the button is 48 high instead of 36.</summary>
    public bool Large { get => _isLarge; set => Reshape(ref _isLarge, value); }

    /// <summary>Whether the button is highlighted, for example for an open window or the current page.</summary>
    public bool IsActive { get; set => Change(ref field, value); }

    public Caption Caption { get => _caption; set => Reshape(ref _caption, value); }
    public string Text { get => _text ??= _caption.ToString(); set => Caption = value; }
    public Icon Icon { get => _icon; set => Reshape(ref _icon, value); }

    /// <summary>The icon's size on a button without text.</summary>
    public float IconSize { get; set => Change(ref field, value); } = 18;

    /// <summary>The text's style; by default it depends on <see cref="Large"/>.</summary>
    public Look Look { get => _look ?? (_isLarge ? Look.Strong : Look.Value); set => Reshape(ref _look, value); }

    /// <summary>A number shown on the button, such as unread messages; hidden if 0.</summary>
    public int Count { get; set => Set(ref field, value); }

    /// <summary>The side that touches another control. Its corners are square.</summary>
    public Corner? AttachedSide { get; init; }

    /// <summary>What a click does.</summary>
    public Action? Clicked { get; set; }

    /// <summary>Raised after <see cref="Clicked"/>, for other listeners.</summary>
    public Signal OnClick => field ??= new();

    /// <summary>Whether the button clicks again and again while it is held down.</summary>
    public bool Repeats { get; init; }

    /// <summary>
    /// Whether each of several quick clicks counts, as on the arrows of a pager and the keys of a pad. By default a double click
    /// counts once.
    /// </summary>
    public bool AllowsRapidClicks { get; init; }

    protected override void OnPress(PointerEvent e)
    {
        _hasRepeated = false;
        // The routine of the last press may still be waiting, and would continue during this one.
        _repeating?.Stop();
        if (Repeats) _repeating = Run(Repeat());
    }

    IEnumerator<Wait> Repeat()
    {
        yield return Wait.RealSeconds(0.4);
        while (IsPressed && IsUsable)
        {
            _hasRepeated = true;
            Click();
            yield return Wait.RealSeconds(0.06);
        }
    }

    /// <summary>Does what a click does, unless the button is hidden or disabled.</summary>
    public void Click()
    {
        if (!IsOn || !IsUsable) return;
        OnUse.Invoke(this);
        Clicked?.Invoke();
        OnClick.Invoke();
    }

    /// <summary>Clicks because Enter was pressed, unless the button is too new for the player to have meant it.</summary>
    public void ClickByEnterKey()
    {
        if (TakesEnter) Click();
    }

    bool IPointerClick.HandlesSecondClick(PointerEvent e) => AllowsRapidClicks || Repeats;

    void IPointerClick.OnPointerClick(PointerEvent e)
    {
        if (e.Button == MouseButton.Left && !_hasRepeated) Click();
        _hasRepeated = false;
    }

    /// <summary>Sets a property that affects the button's text or size.</summary>
    void Reshape<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value)) return;
        ForgetText();
        Set(ref field, value);
    }

    protected override void OnScale() => ForgetText();

    void ForgetText()
    {
        _block = null;
        _text = null;
    }

    TextBlock Block => _block ??= TextBlock.Of(Text, Look, lines: 1);

    float CountWidth => Painter.WidthOfCount(Count);

    bool HasText => !_caption.IsEmpty;

    /// <summary>The width of an icon before the text, with its gap.</summary>
    float IconWidth => _icon == Icon.None ? 0 : 15 + 9;

    protected override Vector2 MeasureContent(Vector2 room)
    {
        var height = _isLarge ? 48f : 36f;
        if (!HasText) return new(height + CountWidth, height);
        var margin = _isLarge ? 30 : 18;
        return new(Block.Width + CountWidth + 2 * margin + IconWidth, height);
    }

    protected override float DrawOverflow => 2;

    protected override void Draw(Painter painter)
    {
        var colors = ButtonColors.Of(Kind, State == ControlState.Disabled, Hover, Press);
        // The grey text of flat buttons is unreadable on the 3D scene, where texts have a halo.
        if ((IsActive || Look.Halo > 0) && Kind == ButtonKind.Flat) colors = colors with { Text = Theme.Bone };
        if (IsActive && Kind == ButtonKind.Normal) colors = colors with { Edge = Theme.Amber, Text = HasText ? colors.Text : Theme.Amber };
        if (colors.Top.A > 0) DrawBox(painter, colors);
        if (IsActive && Kind == ButtonKind.Flat) painter.Lozenge(new(Box.MidX, Box.Bottom - 3), 8.5f, Theme.Amber);
        var down = Press >= 0.5f ? 1 : 0;
        if (!HasText)
        {
            var iconBox = SKRect.Create(Box.MidX - (IconSize + CountWidth) / 2, Box.MidY - IconSize / 2 + down, IconSize, IconSize);
            painter.DrawIcon(_icon, iconBox, colors.Text);
            painter.Count(Count, iconBox.Right + Painter.CountGap, iconBox.MidY);
            return;
        }
        var width = IconWidth + Block.Width + CountWidth;
        var x = Box.MidX - Math.Min(width, Box.Width) / 2;
        painter.DrawIcon(_icon, SKRect.Create(x, Box.MidY - 7.5f + down, 15, 15), colors.Text);
        x += IconWidth;
        painter.Text(Block, x, Box.MidY - Block.Height / 2 + down, colors.Text);
        painter.Count(Count, x + Block.Width + Painter.CountGap, Box.MidY + down);
    }

    void DrawBox(Painter painter, ButtonColors colors)
    {
        var saved = painter.Canvas.Save();
        var box = Box;
        if (AttachedSide is { } side)
        {
            // The rounded corners on that side are drawn beyond the edge and clipped.
            painter.Canvas.ClipRect(painter.Pixels(new(Box.Left, Box.Top, Box.Right, Box.Bottom + 1)));
            if (side == Corner.Right) box.Right += 6;
            else box.Left -= 6;
        }
        var isRaised = Press < 0.5f && State != ControlState.Disabled && Kind != ButtonKind.Flat;
        if (isRaised) painter.Fill(SKRect.Create(box.Left, box.Top + 1, box.Width, box.Height), Theme.Void.Fade(.60f), Theme.Corner);
        painter.Fill(box, colors.Top, colors.Bottom, Theme.Corner);
        painter.Border(box, colors.Edge, Theme.Corner);
        painter.Canvas.RestoreToCount(saved);
    }
}

/// <summary>A button's colours in one state.</summary>
readonly record struct ButtonColors(Color Top, Color Bottom, Color Edge, Color Text)
{
    ButtonColors(uint top, uint bottom, uint edge, uint text) : this(Theme.Hex(top), Theme.Hex(bottom), Theme.Hex(edge), Theme.Hex(text)) { }

    // For each kind: normal, hovered, pressed, disabled
    static readonly ButtonColors[][] s_kinds =
    [
        [new(0x2C3F4D, 0x243440, 0x425869, 0xECE6DA), new(0x384E5F, 0x2D4150, 0x8499A9, 0xFFFAF0),
            new(0x1B2933, 0x21303C, 0xFFB347, 0xECE6DA), new(0x1C2730, 0x1C2730, 0x2A3944, 0x63737F)],
        [new(0xFFC25E, 0xE88E2C, 0xFFDD9E, 0x1F1206), new(0xFFCE7C, 0xF1A940, 0xFFE8BE, 0x1F1206),
            new(0xC68229, 0xD48E2F, 0xFFB347, 0x1F1206), new(0x4A3B28, 0x4A3B28, 0x5C4A32, 0x9E8C70)],
        [new(0x4B2624, 0x381D1C, 0x9A4A43, 0xFBC9C0), new(0xB04238, 0x8E332C, 0xE98A7E, 0xFFF3EF),
            new(0x31191A, 0x3A1E1D, 0xF0796B, 0xFBC9C0), new(0x231A1A, 0x231A1A, 0x3F2A29, 0x86615D)],
        [
            new(Theme.Bone.Transparent(), Theme.Bone.Transparent(), default, Theme.Ash), new(Theme.Bone.Fade(.08f), Theme.Bone.Fade(.08f), default, Theme.Bone),
            new(Theme.Bone.Fade(.05f), Theme.Bone.Fade(.05f), default, Theme.Bone), new(default, default, default, Theme.Unusable),
        ],
    ];

    public static ButtonColors Of(ButtonKind kind, bool disabled, float hover, float press)
    {
        var states = s_kinds[(int)kind];
        return disabled ? states[3] : Mix(Mix(states[0], states[1], hover), states[2], press);
    }

    static ButtonColors Mix(ButtonColors a, ButtonColors b, float part) => part <= 0 ? a : new(
        Color.Mix(a.Top, b.Top, part), Color.Mix(a.Bottom, b.Bottom, part), Color.Mix(a.Edge, b.Edge, part), Color.Mix(a.Text, b.Text, part));
}
