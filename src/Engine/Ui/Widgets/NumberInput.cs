/*
 * Lets the user choose a number by typing, stepping or picking a page. In NumberInput, button
 * steps and finished text go through Value, which clamps, rewrites the field and reports a change,
 * while Keep stores the number and sets which buttons work. Pager holds a zero-based page and
 * replaces its whole row of buttons instead of updating them. In both, SetSilently refreshes the
 * display without calling Changed.
 */
using System.Globalization;

namespace Talveria.Engine;

/// <summary>A whole number between two buttons; a button that is held down goes on.</summary>
public class NumberInput : Composite
{
    readonly Button _less = new(Icon.Minus) { Kind = ButtonKind.Normal, Joins = Corner.Right, Repeats = true, IconSize = 15, Size = (36, 36) };
    readonly Button _more = new(Icon.Plus) { Kind = ButtonKind.Normal, Joins = Corner.Left, Repeats = true, IconSize = 15, Size = (36, 36) };
    readonly TextField _field = new() { Width = 84, Corner = 0, Accepts = char.IsAsciiDigit, Limit = 18, TextAlign = Align.Centre, Text = "0" };
    long _value;

    public long Min { get; set; }
    public long Max { get; set; } = long.MaxValue;
    public long Interval { get; set; } = 1;

    /// <summary>Room for the digits.</summary>
    public float FieldWidth { init => _field.Width = value; }

    public long Value
    {
        get => _value;
        set
        {
            // Math.Clamp throws if its lower bound exceeds the upper one, so Min wins when Max is
            // smaller.
            value = Math.Clamp(value, Min, Math.Max(Min, Max));
            // Compared before SetSilently overwrites _value. The text is rewritten even for an
            // equal number, so a typed 007 becomes 7 again.
            var changed = _value != value;
            SetSilently(value);
            if (changed) Changed?.Invoke(value);
        }
    }

    public Action<long>? Changed { get; set; }

    public void SetSilently(long value)
    {
        Keep(Math.Clamp(value, Min, Math.Max(Min, Max)));
        _field.SetTextSilently(_value.ToString(CultureInfo.InvariantCulture));
    }

    void Keep(long value)
    {
        _value = value;
        _less.Interactable = value > Min;
        _more.Interactable = value < Max;
    }

    protected override Element Layout()
    {
        _less.Clicked = () => Value -= Interval;
        _more.Clicked = () => Value += Interval;
        // While it is written a number may still be too small; it is set right at the end.
        _field.Changed = text => Take(text, isDone: false);
        _field.Ended = text => Take(text, isDone: true);
        return new Row { Children = [_less, _field, _more] };
    }

    void Take(string text, bool isDone)
    {
        // Text that does not parse, such as an empty field, counts as Min.
        var number = long.TryParse(text, NumberStyles.None, CultureInfo.InvariantCulture, out var typed) ? typed : Min;
        // With Min 10, Max 50 and value 20, typing 70 gives 50 at once; typing 3 leaves 20 in
        // place until the end, then gives 10. Typing 30 is kept and reported without rewriting the
        // field.
        if (isDone || number > Max || number == _value) Value = number;
        else if (number >= Min)
        {
            Keep(number);
            Changed?.Invoke(number);
        }
    }
}

/// <summary>Numbers of pages between two arrows; as many as have room stand around the current one.</summary>
public class Pager : Row
{
    const int MostCells = 7;

    int _pages = 1, _page;

    public Pager()
    {
        Gap = 6;
        Spread = Spread.Centre;
    }

    public int Pages
    {
        get => _pages;
        set
        {
            _pages = Math.Max(1, value);
            // With fewer pages the current one may move back to the new last page; Changed is not
            // called for this.
            _page = Math.Min(_page, _pages - 1);
            Build();
        }
    }

    /// <summary>The current page, 0 for the first.</summary>
    public int Page
    {
        get => _page;
        set
        {
            value = Math.Clamp(value, 0, _pages - 1);
            if (_page == value) return;
            SetSilently(value);
            Changed?.Invoke(value);
        }
    }

    public Action<int>? Changed { get; set; }

    public void SetSilently(int page)
    {
        _page = Math.Clamp(page, 0, _pages - 1);
        Build();
    }

    void Build()
    {
        foreach (var child in Children.ToArray()) child.Node.Destroy();
        Add(new Button(Icon.Left) { Clicked = () => Page--, Interactable = _page > 0, IconSize = 15 });
        // Puts the current page in the middle, except near the ends. Of 20 pages, page 10 gives
        // first 7 and cells 7 to 13; page 19 gives first 13, so the row stays full.
        var first = Math.Clamp(_page - MostCells / 2, 0, Math.Max(0, _pages - MostCells));
        for (var i = first; i < Math.Min(_pages, first + MostCells); i++)
        {
            // Each click handler needs its own copy; captured directly, i would have its final
            // value in all of them.
            var page = i;
            Add(new Button((page + 1).ToString(CultureInfo.InvariantCulture)) { Kind = ButtonKind.Flat, Size = (36, 36), IsActive = page == _page, Clicked = () => Page = page });
        }
        Add(new Button(Icon.Right) { Clicked = () => Page++, Interactable = _page < _pages - 1, IconSize = 15 });
    }
}
