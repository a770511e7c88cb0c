using System.Runtime.InteropServices;
using SkiaSharp;

namespace Talveria.Engine;

/// <summary>Breaks a text into lines, in pixels. Each block is made by a breaker of its own.</summary>
ref struct TextBreaker(Look look, float width, int mostLines, Align align, bool plain)
{
    /// <summary>Digits of the serif face are old-style and read as letters. Bold ones stand in, at the same apparent height.</summary>
    const float DigitSize = 0.75f;

    /// <summary>Endless words are shaped in parts, so that none takes long.</summary>
    const int LongestPiece = 60;

    readonly record struct Piece(ShapedWord? Word, FontFace? Font, string Text, Sprite? Sprite, float Size,
        float Width, Color? Color, float Indent, bool IsSpace);

    [ThreadStatic] static List<Piece>? t_line;
    [ThreadStatic] static List<TextSpan>? t_spans;
    [ThreadStatic] static List<ushort>? t_glyphs;
    [ThreadStatic] static List<SKPoint>? t_places;
    [ThreadStatic] static List<TextBlock.Run>? t_runs;
    [ThreadStatic] static List<(int Runs, float Width)>? t_ends;
    [ThreadStatic] static SKTextBlobBuilder? t_builder;

    readonly float _scale = Screen.Scale;
    readonly List<Piece> _line = t_line ??= [];
    readonly List<TextBlock.Run> _runs = t_runs ??= [];

    /// <summary>For each line, how many runs there are up to its end, and how wide it is.</summary>
    readonly List<(int Runs, float Width)> _ends = t_ends ??= [];

    /// <summary>Where the next piece begins in its line.</summary>
    float _x;

    /// <summary>Where the next line begins in the text.</summary>
    float _top;

    float _widest;
    int _lines;

    /// <summary>Whether the room has ended before the text.</summary>
    bool _isCut;

    /// <summary>
    /// Whether lines end only where the text says so. Then they keep the spaces at their ends, as a text field needs for its caret.
    /// </summary>
    readonly bool IsEndless => float.IsInfinity(width);

    public TextBlock Break(string text)
    {
        _line.Clear();
        _runs.Clear();
        _ends.Clear();
        var spans = t_spans ??= [];
        spans.Clear();
        if (plain) spans.Add(TextSpan.Plain with { Text = text });
        else Markup.Read(text, spans);
        foreach (var span in spans)
        {
            if (_isCut) break;
            Take(span);
        }
        if (!_isCut) EndLine();
        if (align is Align.Centre or Align.End) AlignLines();
        return new(look, [.. _runs], _widest / _scale, _top / _scale, _lines, _isCut);
    }

    /// <summary>Moves each line to its place, now that the widest one is known.</summary>
    readonly void AlignLines()
    {
        var first = 0;
        foreach (var (end, lineWidth) in _ends)
        {
            var shift = align.Lead(_widest - lineWidth);
            for (; first < end; first++) _runs[first] = _runs[first] with { X = _runs[first].X + shift };
        }
    }

    void Take(TextSpan span)
    {
        var size = look.Size * span.Size * _scale;
        if (span.Sprite >= 0)
        {
            if (Sprite.ForText(span.Sprite) is { } sprite)
                Place(new(null, null, "", sprite, size, size * sprite.Width / sprite.Height, null, span.Indent, false));
            return;
        }
        var face = span.Bold && look.Face == Face.Regular ? Face.Bold : look.Face;
        var text = span.Text;
        for (var at = 0; at < text.Length && !_isCut;)
        {
            if (text[at] is '\n' or '\r')
            {
                EndLine();
                at += text[at] == '\r' && at + 1 < text.Length && text[at + 1] == '\n' ? 2 : 1;
                continue;
            }
            var end = WordEnd(text, at, face == Face.Serif, out var digits);
            var font = Fonts.Get(digits ? Face.Bold : face, span.Italic);
            Shape(text.AsSpan(at..end), font, digits ? size * DigitSize : size, span);
            at = end;
        }
    }

    /// <summary>
    /// Finds the end of a piece: a run of spaces, a word, one sign of a script without spaces, or the digits within a serif word.
    /// </summary>
    static int WordEnd(string text, int at, bool splitsDigits, out bool digits)
    {
        digits = splitsDigits && IsNumber(text, at);
        var first = text[at];
        if (first is ' ' or '\t')
        {
            while (at < text.Length && text[at] is ' ' or '\t') at++;
            return at;
        }
        if (IsWide(first)) return at + 1;
        var most = Math.Min(text.Length, at + LongestPiece);
        while (at < most && !EndsWord(text, at) && !IsWide(text[at]) && (!splitsDigits || IsNumber(text, at) == digits)) at++;
        return at < text.Length && char.IsLowSurrogate(text[at]) ? at + 1 : at;
    }

    /// <summary>Whether a sign is a digit, or belongs to the number that it touches.</summary>
    static bool IsNumber(string text, int at) => text[at] switch
    {
        >= '0' and <= '9' => true,
        '+' or '-' or '−' => at + 1 < text.Length && char.IsAsciiDigit(text[at + 1]),
        '.' or ',' or ':' => at > 0 && char.IsAsciiDigit(text[at - 1]) && at + 1 < text.Length && char.IsAsciiDigit(text[at + 1]),
        '%' => at > 0 && char.IsAsciiDigit(text[at - 1]),
        _ => false,
    };

    /// <summary>Whether a sign is a blank that ends a word. The one in "10 %" does not.</summary>
    static bool EndsWord(string text, int at)
    {
        if (text[at] is '\t' or '\n' or '\r') return true;
        var isBeforePercent = at + 1 < text.Length && text[at + 1] == '%';
        return text[at] == ' ' && !isBeforePercent;
    }

    /// <summary>Whether a sign belongs to a script without spaces, where a line may end behind any of them.</summary>
    static bool IsWide(char sign) => sign is >= '\u2E80' and <= '\u9FFF' or >= '\uF900' and <= '\uFAFF' or >= '\uFF00' and <= '\uFFEF';

    /// <summary>Shapes a word, with other fonts for the signs that the first one lacks.</summary>
    void Shape(scoped ReadOnlySpan<char> letters, FontFace font, float size, in TextSpan span)
    {
        var word = font.Shape(letters);
        var text = word.Text;
        if (word.IsWhole)
        {
            Place(new(word, font, text, null, size, word.Width * size, span.Color, span.Indent, text[0] is ' ' or '\t'));
            return;
        }
        var from = 0;
        var current = font;
        for (var at = 0; at < text.Length;)
        {
            var sign = char.IsSurrogatePair(text, at) ? char.ConvertToUtf32(text, at) : text[at];
            var next = font.At(size).ContainsGlyph(sign) ? font : Fonts.For(sign) ?? font;
            if (next != current && at > from)
            {
                PlacePart(text[from..at], current, size, span);
                from = at;
            }
            current = next;
            at += sign > 0xFFFF ? 2 : 1;
        }
        PlacePart(text[from..], current, size, span);
    }

    void PlacePart(string part, FontFace font, float size, in TextSpan span)
    {
        var word = font.Shape(part);
        Place(new(word, font, part, null, size, word.Width * size, span.Color, span.Indent, false));
    }

    /// <summary>Adds a piece to the line. Where it doesn't fit, the line ends before it, within it, or with dots.</summary>
    void Place(Piece piece)
    {
        if (_isCut) return;
        if (_line.Count == 0)
        {
            if (piece.IsSpace && _lines > 0 && !IsEndless) return;
            _x = IndentOf(piece);
        }
        // Half a pixel of grace: a label must fit into the width that it asked for.
        if (_x + piece.Width > width + 0.5f && !piece.IsSpace)
        {
            var isLast = mostLines > 0 && _lines == mostLines - 1;
            if (isLast)
            {
                Cut(piece);
                return;
            }
            var start = WordStart(piece);
            if (start > 0)
            {
                var carried = _line[start..];
                _line.RemoveRange(start, _line.Count - start);
                EndLine();
                foreach (var part in carried) Place(part);
                Place(piece);
                return;
            }
            if (_line.Count > 0 || piece.Text.Length > 1)
            {
                BreakWord(piece);
                return;
            }
        }
        _line.Add(piece);
        _x += piece.Width;
    }

    readonly float IndentOf(in Piece piece) => IsEndless ? 0 : piece.Indent * width;

    /// <summary>Where in the line the word begins that this piece continues, as in "Ebbwind11" with its two faces.</summary>
    readonly int WordStart(Piece piece)
    {
        var start = _line.Count;
        for (; start > 0; start--)
        {
            var before = _line[start - 1];
            if (before.IsSpace || before.Text == "" || piece.Text == "" || IsWide(before.Text[^1]) || IsWide(piece.Text[0])) return start;
            piece = before;
        }
        return 0;
    }

    /// <summary>Breaks a word that is wider than the whole line, after a hyphen if it has one.</summary>
    void BreakWord(Piece piece)
    {
        var fits = piece.Font is null ? 0 : Fitting(piece, width - _x);
        if (fits == 0 && _line.Count > 0)
        {
            EndLine();
            Place(piece);
            return;
        }
        if (fits == 0) fits = 1;
        if (fits < piece.Text.Length && piece.Text.LastIndexOf('-', fits - 1) is > 0 and var hyphen) fits = hyphen + 1;
        if (fits < piece.Text.Length && char.IsLowSurrogate(piece.Text[fits])) fits++;
        if (fits >= piece.Text.Length)
        {
            _line.Add(piece);
            _x += piece.Width;
            return;
        }
        _line.Add(Part(piece, piece.Text[..fits]));
        EndLine();
        Place(Part(piece, piece.Text[fits..]));
    }

    static Piece Part(Piece piece, string text)
    {
        var word = piece.Font!.Shape(text);
        return piece with { Text = text, Word = word, Width = word.Width * piece.Size };
    }

    /// <summary>How many letters of a piece fit into some room.</summary>
    static int Fitting(Piece piece, float room)
    {
        var low = 0;
        var high = piece.Text.Length;
        while (low < high)
        {
            var middle = (low + high + 1) / 2;
            if (piece.Font!.Shape(piece.Text.AsSpan(..middle)).Width * piece.Size <= room) low = middle;
            else high = middle - 1;
        }
        return low;
    }

    /// <summary>Ends the last line with three dots where the room ends.</summary>
    void Cut(Piece piece)
    {
        _line.Add(piece);
        // The font of another script may have no dots.
        var font = piece.Font is { } own && own.At(piece.Size).ContainsGlyph('…') ? own : Fonts.Get(look.Face);
        var dots = font.Shape("…");
        var room = width - dots.Width * piece.Size;
        _x = IndentOf(_line[0]);
        var keep = 0;
        while (keep < _line.Count && _x + _line[keep].Width <= room) _x += _line[keep++].Width;
        if (keep < _line.Count)
        {
            var last = _line[keep];
            _line.RemoveRange(keep, _line.Count - keep);
            var fits = last.Font is null ? 0 : Fitting(last, room - _x);
            if (fits > 0 && char.IsHighSurrogate(last.Text[fits - 1])) fits--;
            if (fits > 0) _line.Add(Part(last, last.Text[..fits].TrimEnd()));
        }
        _line.Add(piece with { Word = dots, Font = font, Text = "…", Sprite = null, Width = dots.Width * piece.Size });
        EndLine();
        _isCut = true;
    }

    void EndLine()
    {
        if (mostLines > 0 && _lines >= mostLines)
        {
            _isCut = true;
            return;
        }
        while (_line.Count > 0 && _line[^1].IsSpace && !IsEndless) _line.RemoveAt(_line.Count - 1);
        var indent = _line.Count > 0 ? IndentOf(_line[0]) : 0;
        var lineWidth = indent;
        var largest = look.Size * _scale;
        foreach (var piece in _line)
        {
            lineWidth += piece.Width;
            largest = Math.Max(largest, piece.Size);
        }
        var height = MathF.Round(look.Line * _scale * Math.Max(1, largest / (look.Size * _scale)));
        var font = Fonts.Get(look.Face).At(largest);
        var metrics = font.Metrics;
        var ascent = MathF.Round(-metrics.Ascent);
        var descent = MathF.Round(metrics.Descent);
        var baseline = _top + MathF.Floor((height - ascent - descent) / 2 + 0.5f) + ascent;
        TurnRightToLeft();
        Draw(indent, baseline);
        _ends.Add((_runs.Count, lineWidth));
        _widest = Math.Max(_widest, lineWidth);
        _top += height;
        _lines++;
        _line.Clear();
        _x = 0;
    }

    /// <summary>Turns words of scripts that run from right to left into that order, with the spaces between them.</summary>
    readonly void TurnRightToLeft()
    {
        for (var first = 0; first < _line.Count; first++)
        {
            if (!IsRightToLeft(_line[first])) continue;
            var last = first;
            for (var i = first + 1; i < _line.Count && (_line[i].IsSpace || IsRightToLeft(_line[i])); i++)
                if (!_line[i].IsSpace) last = i;
            _line.Reverse(first, last - first + 1);
            first = last;
        }
    }

    static bool IsRightToLeft(Piece piece) =>
        piece.Text != "" && piece.Text[0] is (>= '\u0590' and <= '\u08FF') or (>= '\uFB1D' and <= '\uFDFF') or (>= '\uFE70' and <= '\uFEFC');

    /// <summary>Adds the line to the runs. Pieces of one style become one run.</summary>
    readonly void Draw(float x, float baseline)
    {
        var glyphs = t_glyphs ??= [];
        var places = t_places ??= [];
        for (var i = 0; i < _line.Count;)
        {
            var first = _line[i];
            if (first.Sprite is { } sprite)
            {
                _runs.Add(new(null, sprite, x, baseline, first.Size, null));
                x += first.Width;
                i++;
                continue;
            }
            glyphs.Clear();
            places.Clear();
            var pen = 0f;
            for (; i < _line.Count && HaveOneStyle(_line[i], first); i++)
            {
                var piece = _line[i];
                var word = piece.Word!;
                glyphs.AddRange(word.Glyphs);
                foreach (var place in word.Places) places.Add(new(pen + place.X * piece.Size, place.Y * piece.Size));
                pen += piece.Width;
            }
            var font = first.Font!.At(first.Size);
            var run = new TextBlock.Run(null, null, x, baseline, first.Size, first.Color);
            if (look.IsStamped) _runs.Add(run with { Letters = new(font, [.. glyphs], [.. places]) });
            else if (Join(font, CollectionsMarshal.AsSpan(glyphs), CollectionsMarshal.AsSpan(places)) is { } blob) _runs.Add(run with { Blob = blob });
            x += pen;
        }
    }

    static bool HaveOneStyle(in Piece one, in Piece other) => one.Font == other.Font && one.Size == other.Size && one.Color == other.Color;

    public static SKTextBlob? Join(SKFont font, ReadOnlySpan<ushort> glyphs, ReadOnlySpan<SKPoint> places)
    {
        var builder = t_builder ??= new();
        builder.AddPositionedRun(glyphs, font, places);
        return builder.Build();
    }
}
