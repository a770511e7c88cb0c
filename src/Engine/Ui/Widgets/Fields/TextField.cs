using System.Numerics;
using SkiaSharp;

namespace Talveria.Engine;

/// <summary>A text box of one or several lines, with a label above and an error below.</summary>
public partial class TextField : Element, IPointerPress, IPointerDrag, IPointerOver
{
    /// <summary>How long the blinking caret is visible, and then hidden, in seconds.</summary>
    const double Blink = 0.53;

    /// <summary>The height of the label above the field, and of the error below.</summary>
    const float NoteHeight = 21;

    /// <summary>The gap between the field and its label or error.</summary>
    const float NoteGap = 6;

    string _text = "";

    /// <summary>Indexes in the text. The selection lies between caret and anchor.</summary>
    int _caret, _anchor;

    /// <summary>When the caret last moved, which restarts its blinking.</summary>
    double _caretSince;

    AnimatedFloat _focus;

    public TextField(Caption label = default)
    {
        TakesPointer = true;
        Label = label;
    }

    /// <summary>The text above the field.</summary>
    public Caption Label { get; set => Set(ref field, value); }

    /// <summary>Shown while the field is empty.</summary>
    public Caption Placeholder { get; set => Set(ref field, value); }

    /// <summary>Why the text is invalid. Shown below the field, whose border turns red.</summary>
    public Caption Error { get; set => Set(ref field, value); }

    /// <summary>Whether the field is 48 high and has larger text, as on the login screen.</summary>
    public bool Large { get; set => Set(ref field, value); }

    /// <summary>Whether the text is hidden, like a password. An eye icon in the field reveals it.</summary>
    public bool IsMasked { get; set => Set(ref field, value); }

    /// <summary>Whether the player has chosen to see a masked text.</summary>
    public bool IsRevealed { get; set => Set(ref field, value); }

    /// <summary>The number of visible lines. With more than one, the text wraps, and Enter starts a new line.</summary>
    public int Lines { get; init; } = 1;

    /// <summary>The maximum number of characters; 0 for no limit.</summary>
    public int Limit { get; set; }

    /// <summary>Returns whether a character may be typed.</summary>
    public Func<char, bool>? Accepts { get; set; }

    /// <summary>Formats an amount as the game does.</summary>
    public static Func<long, string> Amount { get; set; } = static amount => $"{amount}";

    /// <summary>Whether the text is a number, formatted by <see cref="Amount"/> while the field has no focus.</summary>
    public bool IsAmount { get; init; }

    public float Corner { get; init; } = Theme.Corner;

    public Align TextAlign { get; set => Set(ref field, value); }

    /// <summary>Raised at each change by the player or through <see cref="Text"/>.</summary>
    public Action<string>? Changed { get; set; }

    /// <summary>Raised when Enter is pressed.</summary>
    public Action? Submitted { get; set; }

    /// <summary>Raised when the field loses focus or Enter is pressed.</summary>
    public Action<string>? EditEnded { get; set; }
    public Action<bool>? FocusChanged { get; set; }

    /// <summary>A default text, such as 0. A click selects it, so that typing replaces it.</summary>
    public string? DefaultText { get; set; }

    public bool HasFocus => Focus.Field == this;

    public string Text
    {
        get => _text;
        set
        {
            if (_text == value) return;
            SetTextSilently(value);
            Changed?.Invoke(_text);
        }
    }

    public void SetTextSilently(string text)
    {
        _text = text;
        // Without focus, the caret moves to the end, where the player will continue.
        _caret = HasFocus ? Math.Min(_caret, text.Length) : text.Length;
        _anchor = HasFocus ? Math.Min(_anchor, text.Length) : text.Length;
        Redraw();
    }

    // Focus

    public void TakeFocus() => Focus.Set(this);

    /// <summary>Called when the field has gained or lost focus.</summary>
    internal void OnFocus(bool has)
    {
        _focus.AnimateTo(this, has ? 1 : 0, Theme.HoverSeconds);
        if (has)
        {
            ShowCaret();
            Every(Blink, () =>
            {
                Redraw();
                return Focus.Holds(this);
            });
        }
        else
        {
            _anchor = _caret;
            EditEnded?.Invoke(_text);
        }
        FocusChanged?.Invoke(has);
        Redraw();
    }

    void ShowCaret()
    {
        _caretSince = Game.Clock.Now;
        Redraw();
    }

    // Look

    /// <summary>Font and colour of the text; the default depends on <see cref="Large"/>.</summary>
    public Look? Look { get; set => Change(ref field, value); }

    Look TextLook => Look ?? (Large ? Look.Field : Look.Text);
    float SidePadding => Large ? 15 : 12;

    float BoxHeight
    {
        get
        {
            if (Lines > 1) return Lines * TextLook.Line + 2 * RowsMargin;
            return Large ? 48 : 36;
        }
    }

    SKRect Field
    {
        get
        {
            var top = Box.Top + (Label.IsEmpty ? 0 : NoteHeight + NoteGap);
            var bottom = Lines > 1 ? Box.Bottom - (Error.IsEmpty ? 0 : NoteGap + NoteHeight) : top + BoxHeight;
            return new(Box.Left, top, Box.Right, bottom);
        }
    }

    SKRect Eye => new(Field.Right - SidePadding - 24, Field.MidY - 12, Field.Right - SidePadding, Field.MidY + 12);

    SKRect Inner => new(Field.Left + SidePadding, Field.Top, IsMasked ? Eye.Left - 6 : Field.Right - SidePadding, Field.Bottom);

    protected override float DrawOverflow => 4;

    protected override Vector2 MeasureContent(Vector2 room)
    {
        var height = BoxHeight + (Label.IsEmpty ? 0 : NoteHeight + NoteGap) + (Error.IsEmpty ? 0 : NoteGap + NoteHeight);
        return new(float.IsInfinity(room.X) ? 180 : Math.Min(room.X, 396), height);
    }

    protected override void Draw(Painter painter)
    {
        var usable = IsUsable;
        if (!Label.IsEmpty) painter.Text(Label.ToString(), usable ? Look.Quiet : Look.Hint, new(Box.Left, Box.Top, Box.Right, Box.Top + NoteHeight), Align.Start);
        var border = !Error.IsEmpty ? Theme.Bad : Theme.Line;
        painter.Well(Field, Large ? Theme.Hex(0x0D151B, .82f) : Theme.Well, border, Corner);
        if (_focus.Value > 0 && Error.IsEmpty) painter.FocusRing(Field, _focus.Value);
        DrawText(painter, usable);
        if (IsMasked) painter.DrawIcon(IsRevealed ? Icon.ClosedEye : Icon.Eye, SKRect.Inflate(Eye, -3, -3), _isHovered ? Theme.Bone : Theme.Ash);
        if (Error.IsEmpty) return;
        var y = Field.Bottom + NoteGap;
        painter.DrawIcon(Icon.Warn, SKRect.Create(Box.Left, y + 3, 15, 15), Theme.Bad);
        painter.Text(Error.ToString(), Look.Text.In(Theme.Bad), new(Box.Left + 15 + 6, y, Box.Right, y + NoteHeight), Align.Start);
    }

    void DrawText(Painter painter, bool usable)
    {
        BreakRows();
        KeepCaretInView();
        var inner = Inner;
        var canvas = painter.Canvas;
        var saved = canvas.Save();
        canvas.ClipRect(painter.Pixels(new(inner.Left - 3, inner.Top + 1, inner.Right + 3, inner.Bottom - 1)));
        if (_text == "" && !Placeholder.IsEmpty) DrawInstead(painter, Placeholder.ToString(), Theme.Smoke);
        var showsAmount = long.TryParse(_text, out var amount) && IsAmount && !HasFocus;
        if (showsAmount) DrawInstead(painter, Amount(amount), usable ? TextLook.Color : Theme.Disabled);
        else DrawRows(painter, usable ? TextLook.Color : Theme.Disabled);
        // A redraw may be due exactly when the caret appears or vanishes. The added time makes up for rounding errors.
        var isCaretOn = (Game.Clock.Now - _caretSince + 0.001) % (2 * Blink) < Blink;
        var (caretRow, caret) = PlaceOf(_caret);
        var middle = RowTop(caretRow) + TextLook.Line / 2;
        // A red caret shows that the limit is reached.
        var isFull = Limit > 0 && _text.Length >= Limit;
        if (HasFocus && isCaretOn) painter.LineDown(caret + 1, middle - 10, middle + 10, isFull ? Theme.Bad : Theme.Amber, CaretWidth);
        canvas.RestoreToCount(saved);
    }

    /// <summary>Draws a line instead of the text.</summary>
    void DrawInstead(Painter painter, string line, Color color)
    {
        var place = new SKRect(Inner.Left, RowTop(0), Inner.Right, RowTop(1));
        painter.Text(line, TextLook.In(color), place, TextAlign == Align.Default ? Align.Start : TextAlign);
    }

    void DrawRows(Painter painter, Color color)
    {
        for (var row = 0; row < _rows.Count; row++)
        {
            if (RowTop(row + 1) < Inner.Top || RowTop(row) > Inner.Bottom) continue;
            DrawSelection(painter, row);
            DrawRow(painter, row, color);
        }
    }

    void DrawSelection(Painter painter, int row)
    {
        if (!HasFocus || !HasSelection) return;
        var from = Math.Max(Math.Min(_anchor, _caret), _rows[row].Start);
        var to = Math.Min(Math.Max(_anchor, _caret), _rows[row].End);
        if (from >= to) return;
        var left = RowLeft(row);
        var middle = RowTop(row) + TextLook.Line / 2;
        painter.Fill(new(left + WidthOf(row, from), middle - 11, left + WidthOf(row, to), middle + 11), Theme.AmberLow.Fade(.34f));
    }

    void DrawRow(Painter painter, int row, Color color)
    {
        var (start, end) = _rows[row];
        if (start == end) return;
        if (HidesText)
        {
            for (var i = 0; i < end - start; i++) painter.Lozenge(new(RowLeft(row) + i * MaskStep + 4.5f, RowTop(row) + TextLook.Line / 2), 9, color);
            return;
        }
        painter.Text(TextBlock.Of(_text[start..end], TextLook, lines: 1, plain: true), RowLeft(row), RowTop(row), color);
    }

    // Pointer

    bool _isHovered;

    int IndexUnder(PointerEvent e) => IndexAt(FromScreen(e.Position) + new Vector2(Box.Left, Box.Top));

    void IPointerPress.OnPointerDown(PointerEvent e)
    {
        if (e.Button != MouseButton.Left || !IsUsable) return;
        var at = FromScreen(e.Position) + new Vector2(Box.Left, Box.Top);
        if (IsMasked && Eye.Contains(at.X, at.Y))
        {
            IsRevealed = !IsRevealed;
            return;
        }
        // The first click on an amount selects all of it, so that typing replaces it.
        var isNewAmount = IsAmount && !HasFocus;
        TakeFocus();
        if (e.Clicks == 2) SelectWord(IndexUnder(e));
        else if (e.Clicks > 2 || _text == DefaultText || isNewAmount) SelectAll();
        else MoveCaret(IndexUnder(e), Game.Input.Shift);
    }

    void IPointerPress.OnPointerUp(PointerEvent e) { }

    bool IPointerDrag.OnBeginDrag(PointerEvent e) => HasFocus && e.Button == MouseButton.Left;
    void IPointerDrag.OnDrag(PointerEvent e) => MoveCaret(IndexUnder(e), true);
    void IPointerDrag.OnEndDrag(PointerEvent e) { }

    void IPointerOver.OnPointerEnter(PointerEvent e) => Hover(true);
    void IPointerOver.OnPointerExit(PointerEvent e) => Hover(false);

    void Hover(bool over)
    {
        _isHovered = over;
        if (IsMasked) Redraw();
    }
}
