using System.Numerics;

namespace Talveria.Engine;

/// <summary>Text with markup tags, wrapped at the label's width.</summary>
public class Label : Element
{
    Caption _caption;
    string? _text;
    Look _look = Look.Text;
    Color? _color;
    Color _bottom;
    Align _textAlign;
    int _lines;
    bool _plain, _shrinksToFit, _isShrunk;
    TextBlock? _block;
    float _blockWidth;

    public Label(Caption text = default) => _caption = text;

    /// <summary>The text in the player's language, including tags.</summary>
    public string Text
    {
        get => _text ??= _caption.ToString();
        set => Caption = value;
    }

    public Caption Caption
    {
        get => _caption;
        set
        {
            if (_caption == value) return;
            _caption = value;
            _text = null;
            _block = null;
            // New text in a single line of fixed width cannot change the layout, unless it may take a second line.
            if (_lines != 1 || _shrinksToFit || float.IsNaN(Width)) Relayout();
            Redraw();
        }
    }

    public Look Look { get => _look; set => Reshape(ref _look, value); }

    /// <summary>The horizontal alignment of the lines.</summary>
    public Align TextAlign { get => _textAlign; set => Reshape(ref _textAlign, value); }

    /// <summary>The maximum number of lines; 0 for no limit. Further text is cut off.</summary>
    public int Lines { get => _lines; set => Reshape(ref _lines, value); }

    /// <summary>
    /// Whether text that would be cut off is drawn smaller instead, but still readable. It may then take one more line.
    /// </summary>
    public bool ShrinksToFit { get => _shrinksToFit; set => Reshape(ref _shrinksToFit, value); }

    /// <summary>Whether tags are shown as plain text, for texts typed by players.</summary>
    public bool IsPlainText { get => _plain; set => Reshape(ref _plain, value); }

    /// <summary>The colour of the text; by default that of <see cref="Look"/>.</summary>
    public Color Color { get => _color ?? _look.Color; set => Change<Color?>(ref _color, value); }

    /// <summary>The lower colour of a gradient that begins with <see cref="Color"/>; transparent for no gradient.</summary>
    public Color BottomColor { get => _bottom; set => Change(ref _bottom, value); }

    /// <summary>Whether the text was cut off.</summary>
    public bool IsTruncated => _block?.IsTruncated ?? false;

    /// <summary>Finds the label at a screen position, in pixels, whose text was cut off.</summary>
    public static Label? FindTruncated(Element within, Vector2 pixels)
    {
        if (within is Label label) return label.IsTruncated ? label : null;
        foreach (var child in within.VisibleChildren)
            if (child.Contains(pixels) && FindTruncated(child, pixels) is { } found) return found;
        return null;
    }

    void Reshape<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value)) return;
        _block = null;
        Set(ref field, value);
    }

    protected override void OnScale()
    {
        _block = null;
        _text = null;
    }

    TextBlock Shape(float width)
    {
        if (_block is { } known && (width == _blockWidth || BreaksAlike(known, width))) return known;
        _blockWidth = width;
        _block = TextBlock.Of(Text, _look, width, _lines, _textAlign, _plain);
        _isShrunk = _shrinksToFit && _block.IsTruncated;
        if (!_isShrunk) return _block;
        var size = MathF.Max(Look.Smallest, _look.Size * .75f);
        return _block = TextBlock.Of(Text, _look with { Size = size, Line = size + 2 }, width, _lines + 1, _textAlign, _plain);
    }

    /// <summary>
    /// Whether the text wraps the same way at another width: the lines still fit, and several lines do not get more space.
    /// </summary>
    bool BreaksAlike(TextBlock block, float width)
    {
        if (block.IsTruncated || _isShrunk || block.Width > width + 0.01f) return false;
        return block.Lines <= 1 || width < _blockWidth;
    }

    protected override Vector2 MeasureContent(Vector2 room)
    {
        var block = Shape(room.X);
        return new(block.Width, block.Height);
    }

    /// <summary>Glyphs and their halo extend beyond the box.</summary>
    protected override float DrawOverflow => (_look.Halo > 0 ? 8 : 3) + _look.Size / 12;

    protected override void Draw(Painter painter)
    {
        var block = Shape(Box.Width);
        var x = Box.Left + _textAlign.LeadingSpace(Box.Width - block.Width);
        var y = block.Lines > 1 ? Box.Top : Box.Top + (Box.Height - block.Height) / 2;
        painter.Text(block, x, y, Color, _bottom);
    }
}
