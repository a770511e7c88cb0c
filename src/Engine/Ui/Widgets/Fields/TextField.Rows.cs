using System.Numerics;

namespace Talveria.Engine;

// Line wrapping, scrolling and the positions of characters.
partial class TextField
{
    /// <summary>The width of each character in a masked text.</summary>
    const float MaskStep = 12;

    const float CaretWidth = 2;

    /// <summary>The padding above and below the text in a field of several lines.</summary>
    const float RowsMargin = 7.5f;

    readonly List<(int Start, int End)> _rows = [(0, 0)];

    /// <summary>The text, width and scale for which <see cref="_rows"/> is valid.</summary>
    (string Text, float Width, float Scale) _brokenFor;

    /// <summary>How far the text is scrolled: up, or to the left in a field of one line.</summary>
    float _scroll;

    bool HidesText => IsMasked && !IsRevealed;

    void BreakRows()
    {
        var width = Inner.Width;
        if (_brokenFor == (_text, width, Screen.Scale)) return;
        _brokenFor = (_text, width, Screen.Scale);
        _rows.Clear();
        if (Lines <= 1)
        {
            _rows.Add((0, _text.Length));
            return;
        }
        var start = 0;
        while (start <= _text.Length)
        {
            var newLine = _text.IndexOf('\n', start);
            var end = newLine < 0 ? _text.Length : newLine;
            while (start < end)
            {
                var next = BreakAt(start, end, width);
                if (next >= end) break;
                _rows.Add((start, next));
                start = next;
            }
            _rows.Add((start, end));
            start = end + 1;
        }
    }

    /// <summary>Where the next row begins: after the last space that fits, else after the last character that fits.</summary>
    int BreakAt(int start, int end, float width)
    {
        if (end - start == 1 || Measure(start, end) <= width) return end;
        var low = start + 1;
        var high = end;
        while (low < high)
        {
            var middle = (low + high + 1) / 2;
            if (Measure(start, middle) <= width) low = middle;
            else high = middle - 1;
        }
        var blank = _text.LastIndexOf(' ', low, low - start);
        if (blank > start) return blank + 1;
        if (!char.IsLowSurrogate(_text[low])) return low;
        // Keeps surrogate pairs together. Each row needs at least one character.
        return low - 1 > start ? low - 1 : low + 1;
    }

    float Measure(int start, int end)
    {
        if (start >= end) return 0;
        if (HidesText) return (end - start) * MaskStep;
        return TextBlock.Of(_text[start..end], TextLook, lines: 1, plain: true).Width;
    }

    float WidthOf(int row, int index) => Measure(_rows[row].Start, index);

    /// <summary>The row and the x coordinate of a caret position.</summary>
    (int Row, float X) PlaceOf(int index)
    {
        var row = Math.Max(0, _rows.FindLastIndex(row => row.Start <= index));
        return (row, RowLeft(row) + WidthOf(row, Math.Min(index, _rows[row].End)));
    }

    float RowTop(int row) => Lines > 1 ? Inner.Top + RowsMargin + row * TextLook.Line - _scroll : Inner.MidY - TextLook.Line / 2 + row * TextLook.Line;

    float RowLeft(int row)
    {
        if (Lines > 1) return Inner.Left;
        var spare = Inner.Width - WidthOf(row, _rows[row].End);
        return Inner.Left + (spare <= 0 ? -_scroll : TextAlign.LeadingSpace(spare));
    }

    int IndexAt(Vector2 point)
    {
        BreakRows();
        var row = Math.Clamp((int)MathF.Floor((point.Y - RowTop(0)) / TextLook.Line), 0, _rows.Count - 1);
        return IndexAt(row, point.X - RowLeft(row));
    }

    int IndexAt(int row, float x)
    {
        var start = _rows[row].Start;
        var end = RowEnd(row);
        var best = start;
        var distance = float.PositiveInfinity;
        for (var i = start; i <= end; i++)
        {
            if (i > start && i < end && char.IsLowSurrogate(_text[i])) continue;
            var away = Math.Abs(Measure(start, i) - x);
            if (away > distance) break;
            best = i;
            distance = away;
        }
        return best;
    }

    void KeepCaretInView()
    {
        if (Lines > 1)
        {
            var rowTop = PlaceOf(_caret).Row * TextLook.Line;
            ScrollTo(rowTop, rowTop + TextLook.Line, _rows.Count * TextLook.Line, Inner.Height - 2 * RowsMargin);
            return;
        }
        var caret = Measure(0, _caret);
        var width = Measure(0, _text.Length);
        if (width <= Inner.Width) _scroll = 0;
        else ScrollTo(caret, caret + CaretWidth, width + CaretWidth, Inner.Width);
    }

    /// <summary>Scrolls just far enough to show a part.</summary>
    void ScrollTo(float start, float end, float textLength, float visibleLength)
    {
        _scroll = Math.Max(_scroll, end - visibleLength);
        _scroll = Math.Min(_scroll, start);
        _scroll = Math.Clamp(_scroll, 0, Math.Max(0, textLength - visibleLength));
    }

    /// <summary>
    /// The last caret position in a row. Where a row wraps, the position after its last character belongs to the next row.
    /// </summary>
    int RowEnd(int row)
    {
        var end = _rows[row].End;
        var wraps = row + 1 < _rows.Count && _rows[row + 1].Start == end;
        if (!wraps) return end;
        return char.IsLowSurrogate(_text[end - 1]) ? end - 2 : end - 1;
    }

    /// <summary>The caret position one row above or below.</summary>
    int RowStep(int step)
    {
        BreakRows();
        var (row, x) = PlaceOf(_caret);
        if (row + step < 0) return 0;
        return row + step >= _rows.Count ? _text.Length : IndexAt(row + step, x - RowLeft(row));
    }
}
