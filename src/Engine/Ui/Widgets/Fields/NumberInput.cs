using System.Globalization;

namespace Talveria.Engine;

/// <summary>A whole number between two buttons; a button that is held down goes on.</summary>
public class NumberInput : Composite
{
    /// <summary>In place of a bound, where there is none.</summary>
    public const long Unbound = -1;

    /// <summary>Those of the largest number that there is.</summary>
    public const int MostDigits = 19;

    static readonly Look s_invalid = Look.Value.In(Theme.Bad);

    readonly Button _less = new(Icon.Minus) { Kind = ButtonKind.Normal, Joins = Corner.Right, Repeats = true, IconSize = 15, Size = (36, 36) };
    readonly Button _more = new(Icon.Plus) { Kind = ButtonKind.Normal, Joins = Corner.Left, Repeats = true, IconSize = 15, Size = (36, 36) };
    readonly TextField _field = new()
    {
        Width = 84, Corner = 0, Accepts = char.IsAsciiDigit, IsAmount = true, Limit = MostDigits, TextAlign = Align.Centre, Look = Look.Value,
        Text = "0", Filler = "0",
    };
    long _value, _min, _max = Unbound;

    public long Min { get => _min; set => SetRange(value, _max); }
    public long Max { get => _max; set => SetRange(_min, value); }

    /// <summary>The step of the buttons.</summary>
    public long Interval { get; set; } = 1;

    /// <summary>Room for the digits.</summary>
    public float FieldWidth { init => _field.Width = value; }

    public long Value
    {
        get => _value;
        set
        {
            var before = _value;
            SetSilently(value);
            if (_value != before) Changed?.Invoke(_value);
        }
    }

    /// <summary>False while what is being typed is no number within the bounds; the value is then the last one that was.</summary>
    public bool IsValid { get; private set; } = true;

    /// <summary>Each real change of the value, also while it is typed.</summary>
    public Action<long>? Changed { get; set; }

    /// <summary>The player is done with it: after a button, after Enter, or when the field is left.</summary>
    public Action<long>? Ended { get; set; }

    /// <summary>The player was done with a number above the largest, which now stands in its place.</summary>
    public Action? Lowered { get; init; }

    /// <summary>Enter in the field, before a wrong number is set right.</summary>
    public Action? Submitted { init => _field.Submitted = value; }

    /// <summary><see cref="IsValid"/> changed.</summary>
    public Action<bool>? Validated { get; set; }

    /// <summary>The value stays as it is until it is set again.</summary>
    public void SetRange(long min, long max)
    {
        if (min != _min) _field.Filler = Math.Max(0, min).ToString(CultureInfo.InvariantCulture);
        _min = min;
        _max = max;
        Keep(_value);
    }

    /// <summary>There are only so many: the value is kept unless it is more.</summary>
    public void Bound(long most)
    {
        SetRange(0, most);
        if (_value > most) SetSilently(most);
    }

    public void SetSilently(long value)
    {
        Keep(Fit(value));
        _field.SetTextSilently(_value.ToString(CultureInfo.InvariantCulture));
        Validate(true);
    }

    /// <summary>What is typed from now on replaces the number.</summary>
    public void TakeFocus()
    {
        _field.TakeFocus();
        _field.SelectAll();
    }

    /// <summary>Marks the number, for reasons that only the window knows.</summary>
    public void Validate(bool isValid)
    {
        if (IsValid == isValid) return;
        IsValid = isValid;
        _field.Look = isValid ? Look.Value : s_invalid;
        Validated?.Invoke(isValid);
    }

    long Fit(long value) => Math.Max(_min == Unbound ? long.MinValue : _min, Math.Min(_max == Unbound ? long.MaxValue : _max, value));

    void Keep(long value)
    {
        _value = value;
        _less.Interactable = _min == Unbound || value > _min;
        _more.Interactable = _max == Unbound || value < _max;
    }

    protected override Element Layout()
    {
        _less.Clicked = () => End(_value - Interval);
        _more.Clicked = () => End(long.CreateSaturating((Int128)_value + Interval));
        _field.Changed = Take;
        _field.Ended = text => EndTyping(Read(text) ?? 0);
        return new Row { Children = [_less, _field, _more] };
    }

    protected internal override void OnCreate() => SetSilently(_value);

    static long? Read(string text) => long.TryParse(text, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out var number) ? number : null;

    /// <summary>While it is written a number may still be out of bounds; it is set right at the end.</summary>
    void Take(string text)
    {
        var number = Read(text);
        Validate(number is { } typed && Fit(typed) == typed);
        if (!IsValid || number == _value) return;
        Keep(number!.Value);
        Changed?.Invoke(_value);
    }

    void EndTyping(long value)
    {
        End(value);
        if (value > _value) Lowered?.Invoke();
    }

    void End(long value)
    {
        Value = value;
        Ended?.Invoke(_value);
    }
}
