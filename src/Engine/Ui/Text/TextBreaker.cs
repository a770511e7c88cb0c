using System.Runtime.InteropServices;
using SkiaSharp;

namespace Talveria.Engine;

/// <summary>Breaks a text into lines, and measures in pixels. Each text needs a new breaker.</summary>
ref struct TextBreaker(Look look, float width, int maxLines, Align align, bool plain)
{
    /// <summary>Makes bold digits as high as serif text. They replace the serif digits, which look like letters.</summary>
    const float DigitSize = 0.75f;

    /// <summary>Longer words are shaped in parts, so that none takes long.</summary>
    const int LongestPiece = 60;

    readonly record struct Piece(ShapedWord? Word, FontFace? Font, string Text, Sprite? Sprite, float Size,
        float Width, Color? Color, float Indent, bool IsSpace);

    // Reused for each text, so that shaping allocates little
    static readonly List<TextSpan> s_spans = [];
    static readonly List<Piece> s_line = [];
    static readonly List<TextBlock.Run> s_runs = [];
    static readonly List<ushort> s_glyphs = [];
    static readonly List<SKPoint> s_places = [];
    static readonly SKTextBlobBuilder s_builder = new();

    /// <summary>For each line, the number of runs up to its end, and its width.</summary>
    static readonly List<(int Runs, float Width)> s_ends = [];

    readonly float _scale = Screen.Scale;

    /// <summary>The left edge of the next piece in its line.</summary>
    float _x;

    /// <summary>The top of the next line in the text.</summary>
    float _top;

    float _widest;
    int _lines;

    /// <summary>Whether the text did not fit.</summary>
    bool _isCut;

    /// <summary>
    /// Whether only line breaks in the text end a line. Then lines keep the spaces at their ends, which a text field needs for its caret.
    /// </summary>
    readonly bool IsEndless => float.IsInfinity(width);

    public TextBlock Break(string text)
    {
        s_line.Clear();
        s_runs.Clear();
        s_ends.Clear();
        s_spans.Clear();
        if (plain) s_spans.Add(TextSpan.Plain with { Text = text });
        else Markup.Read(text, s_spans);
        foreach (var span in s_spans)
        {
            if (_isCut) break;
            Take(span);
        }
        if (!_isCut) EndLine();
        if (align is Align.Centre or Align.End) AlignLines();
        return new(look, [.. s_runs], _widest / _scale, _top / _scale, _lines, _isCut);
    }

    /// <summary>Aligns the lines, now that the widest one is known.</summary>
    readonly void AlignLines()
    {
        var first = 0;
        foreach (var (end, lineWidth) in s_ends)
        {
            var shift = align.LeadingSpace(_widest - lineWidth);
            for (; first < end; first++) s_runs[first] = s_runs[first] with { X = s_runs[first].X + shift };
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
    /// Finds the end of a piece: spaces, a word, one character of a script without spaces, or the digits in a serif word.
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

    /// <summary>Whether a character is a digit or part of a number, like the comma in "1,000".</summary>
    static bool IsNumber(string text, int at) => text[at] switch
    {
        >= '0' and <= '9' => true,
        '+' or '-' or '−' => at + 1 < text.Length && char.IsAsciiDigit(text[at + 1]),
        '.' or ',' or ':' => at > 0 && char.IsAsciiDigit(text[at - 1]) && at + 1 < text.Length && char.IsAsciiDigit(text[at + 1]),
        '%' => at > 0 && char.IsAsciiDigit(text[at - 1]),
        _ => false,
    };

    /// <summary>Whether a character is white space that ends a word. The space in "10 %" does not.</summary>
    static bool EndsWord(string text, int at)
    {
        if (text[at] is '\t' or '\n' or '\r') return true;
        var isBeforePercent = at + 1 < text.Length && text[at + 1] == '%';
        return text[at] == ' ' && !isBeforePercent;
    }

    /// <summary>Whether a character belongs to a script without spaces, where a line may end after any character.</summary>
    static bool IsWide(char character) => character is >= '\u2E80' and <= '\u9FFF' or >= '\uF900' and <= '\uFAFF' or >= '\uFF00' and <= '\uFFEF';

    /// <summary>Shapes a word, with fallback fonts for characters that the font lacks.</summary>
    void Shape(scoped ReadOnlySpan<char> letters, FontFace font, float size, in TextSpan span)
    {
        var word = font.Shape(letters);
        var text = word.Text;
        if (word.HasAllGlyphs)
        {
            Place(new(word, font, text, null, size, word.Width * size, span.Color, span.Indent, text[0] is ' ' or '\t'));
            return;
        }
        var from = 0;
        var current = font;
        for (var at = 0; at < text.Length;)
        {
            var character = char.IsSurrogatePair(text, at) ? char.ConvertToUtf32(text, at) : text[at];
            var next = font.At(size).ContainsGlyph(character) ? font : Fonts.FallbackFor(character) ?? font;
            if (next != current && at > from)
            {
                PlacePart(text[from..at], current, size, span);
                from = at;
            }
            current = next;
            at += character > 0xFFFF ? 2 : 1;
        }
        PlacePart(text[from..], current, size, span);
    }

    void PlacePart(string part, FontFace font, float size, in TextSpan span)
    {
        var word = font.Shape(part);
        Place(new(word, font, part, null, size, word.Width * size, span.Color, span.Indent, false));
    }

    /// <summary>Adds a piece to the line. If it doesn't fit, the line ends before it, within it, or with an ellipsis.</summary>
    void Place(Piece piece)
    {
        if (_isCut) return;
        if (s_line.Count == 0)
        {
            if (piece.IsSpace && _lines > 0 && !IsEndless) return;
            _x = IndentOf(piece);
        }
        // Half a pixel of tolerance, because a label must fit into the width that it measured.
        if (_x + piece.Width > width + 0.5f && !piece.IsSpace)
        {
            var isLast = maxLines > 0 && _lines == maxLines - 1;
            if (isLast)
            {
                Cut(piece);
                return;
            }
            var start = WordStart(piece);
            if (start > 0)
            {
                var carried = s_line[start..];
                s_line.RemoveRange(start, s_line.Count - start);
                EndLine();
                foreach (var part in carried) Place(part);
                Place(piece);
                return;
            }
            if (s_line.Count > 0 || piece.Text.Length > 1)
            {
                BreakWord(piece);
                return;
            }
        }
        s_line.Add(piece);
        _x += piece.Width;
    }

    readonly float IndentOf(in Piece piece) => IsEndless ? 0 : piece.Indent * width;

    /// <summary>The index in the line at which the word of this piece begins. "Ebbwind11" is one word of two pieces with different fonts.</summary>
    readonly int WordStart(Piece piece)
    {
        var start = s_line.Count;
        for (; start > 0; start--)
        {
            var before = s_line[start - 1];
            if (before.IsSpace || before.Text == "" || piece.Text == "" || IsWide(before.Text[^1]) || IsWide(piece.Text[0])) return start;
            piece = before;
        }
        return 0;
    }

    /// <summary>Breaks a word that is wider than the whole line, after a hyphen if it has one.</summary>
    void BreakWord(Piece piece)
    {
        var fits = piece.Font is null ? 0 : Fitting(piece, width - _x);
        if (fits == 0 && s_line.Count > 0)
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
            s_line.Add(piece);
            _x += piece.Width;
            return;
        }
        s_line.Add(Part(piece, piece.Text[..fits]));
        EndLine();
        Place(Part(piece, piece.Text[fits..]));
    }

    static Piece Part(Piece piece, string text)
    {
        var word = piece.Font!.Shape(text);
        return piece with { Text = text, Word = word, Width = word.Width * piece.Size };
    }

    /// <summary>The number of characters of a piece that fit into a width.</summary>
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

    /// <summary>Ends the last line with an ellipsis where the text no longer fits.</summary>
    void Cut(Piece piece)
    {
        s_line.Add(piece);
        // The font of another script may have no ellipsis.
        var font = piece.Font is { } own && own.At(piece.Size).ContainsGlyph('…') ? own : Fonts.Get(look.Face);
        var dots = font.Shape("…");
        var room = width - dots.Width * piece.Size;
        _x = IndentOf(s_line[0]);
        var keep = 0;
        while (keep < s_line.Count && _x + s_line[keep].Width <= room) _x += s_line[keep++].Width;
        if (keep < s_line.Count)
        {
            var last = s_line[keep];
            s_line.RemoveRange(keep, s_line.Count - keep);
            var fits = last.Font is null ? 0 : Fitting(last, room - _x);
            if (fits > 0 && char.IsHighSurrogate(last.Text[fits - 1])) fits--;
            if (fits > 0) s_line.Add(Part(last, last.Text[..fits].TrimEnd()));
        }
        s_line.Add(piece with { Word = dots, Font = font, Text = "…", Sprite = null, Width = dots.Width * piece.Size });
        EndLine();
        _isCut = true;
    }

    void EndLine()
    {
        // Text after a line break that ends the last line is dropped, without an ellipsis.
        if (maxLines > 0 && _lines >= maxLines)
        {
            _isCut = true;
            return;
        }
        while (s_line.Count > 0 && s_line[^1].IsSpace && !IsEndless) s_line.RemoveAt(s_line.Count - 1);
        var indent = s_line.Count > 0 ? IndentOf(s_line[0]) : 0;
        var lineWidth = indent;
        var largest = look.Size * _scale;
        foreach (var piece in s_line)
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
        AddRuns(indent, baseline);
        s_ends.Add((s_runs.Count, lineWidth));
        _widest = Math.Max(_widest, lineWidth);
        _top += height;
        _lines++;
        s_line.Clear();
        _x = 0;
    }

    /// <summary>Reverses the order of adjacent words in right-to-left scripts.</summary>
    readonly void TurnRightToLeft()
    {
        for (var first = 0; first < s_line.Count; first++)
        {
            if (!IsRightToLeft(s_line[first])) continue;
            var last = first;
            for (var i = first + 1; i < s_line.Count && (s_line[i].IsSpace || IsRightToLeft(s_line[i])); i++)
                if (!s_line[i].IsSpace) last = i;
            s_line.Reverse(first, last - first + 1);
            first = last;
        }
    }

    static bool IsRightToLeft(Piece piece) =>
        piece.Text != "" && piece.Text[0] is (>= '\u0590' and <= '\u08FF') or (>= '\uFB1D' and <= '\uFDFF') or (>= '\uFE70' and <= '\uFEFC');

    /// <summary>Adds the line to the runs. Adjacent pieces with the same style become one run.</summary>
    readonly void AddRuns(float x, float baseline)
    {
        for (var i = 0; i < s_line.Count;)
        {
            var first = s_line[i];
            if (first.Sprite is { } sprite)
            {
                s_runs.Add(new(null, sprite, x, baseline, first.Size, null));
                x += first.Width;
                i++;
                continue;
            }
            s_glyphs.Clear();
            s_places.Clear();
            var pen = 0f;
            for (; i < s_line.Count && HaveOneStyle(s_line[i], first); i++)
            {
                var piece = s_line[i];
                var word = piece.Word!;
                s_glyphs.AddRange(word.Glyphs);
                foreach (var place in word.Places) s_places.Add(new(pen + place.X * piece.Size, place.Y * piece.Size));
                pen += piece.Width;
            }
            var font = first.Font!.At(first.Size);
            var run = new TextBlock.Run(null, null, x, baseline, first.Size, first.Color);
            if (look.IsStamped) s_runs.Add(run with { Letters = new(font, [.. s_glyphs], [.. s_places]) });
            else if (MakeBlob(font, CollectionsMarshal.AsSpan(s_glyphs), CollectionsMarshal.AsSpan(s_places)) is { } blob) s_runs.Add(run with { Blob = blob });
            x += pen;
        }
    }

    static bool HaveOneStyle(in Piece one, in Piece other) => one.Font == other.Font && one.Size == other.Size && one.Color == other.Color;

    public static SKTextBlob? MakeBlob(SKFont font, ReadOnlySpan<ushort> glyphs, ReadOnlySpan<SKPoint> places)
    {
        s_builder.AddPositionedRun(glyphs, font, places);
        return s_builder.Build();
    }
}
