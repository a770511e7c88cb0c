using System.Globalization;

namespace Talveria.Engine;

/// <summary>A field for a whole number, between a minus and a plus button that repeat while held down.</summary>
public class NumberInput : Composite
{
    /// <summary>The value of <see cref="Min"/> or <see cref="Max"/> for no limit.</summary>
    public const long NoLimit = -1;

    /// <summary>The number of digits of <see cref="long.MaxValue"/>.</summary>
    public const int MaxDigits = 19;

    static readonly Look s_invalid = Look.Value.In(Theme.Bad);

    readonly Button _less = new(Icon.Minus) { Kind = ButtonKind.Normal, AttachedSide = Corner.Right, Repeats = true, IconSize = 15, Size = (36, 36) };
    readonly Button _more = new(Icon.Plus) { Kind = ButtonKind.Normal, AttachedSide = Corner.Left, Repeats = true, IconSize = 15, Size = (36, 36) };
    readonly TextField _field = new()
    {
        Width = 84, Corner = 0, Accepts = char.IsAsciiDigit, IsAmount = true, Limit = MaxDigits, TextAlign = Align.Centre, Look = Look.Value,
        Text = "0", DefaultText = "0",
    };
    long _value, _min, _max = NoLimit;

    public long Min { get => _min; set => SetRange(value, _max); }
    public long Max { get => _max; set => SetRange(_min, value); }

    /// <summary>The amount that the buttons add or subtract.</summary>
    public long Interval { get; set; } = 1;

    /// <summary>The width of the field for the digits.</summary>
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

    /// <summary>
    /// Whether the field holds a number within the limits. While it doesn't, <see cref="Value"/> is the last valid one.
    /// </summary>
    public bool IsValid { get; private set; } = true;

    /// <summary>Raised whenever the value changes, also during typing.</summary>
    public Action<long>? Changed { get; set; }

    /// <summary>Raised when the player has finished a change: after a button, after Enter, or when the field loses the focus.</summary>
    public Action<long>? EditEnded { get; set; }

    /// <summary>Raised when a typed number was above <see cref="Max"/> and has been lowered to it.</summary>
    public Action? LoweredToMax { get; init; }

    /// <summary>Raised on Enter in the field, before an invalid number is corrected.</summary>
    public Action? Submitted { init => _field.Submitted = value; }

    /// <summary>Raised when <see cref="IsValid"/> has changed.</summary>
    public Action<bool>? ValidityChanged { get; set; }

    /// <summary>Sets both limits. They apply to the value only when it is next set.</summary>
    public void SetRange(long min, long max)
    {
        _field.DefaultText = Math.Max(0, min).ToString(CultureInfo.InvariantCulture);
        _min = min;
        _max = max;
        UpdateButtons();
    }

    /// <summary>Allows 0 up to a maximum, and lowers the value to that if needed.</summary>
    public void SetMaximum(long most)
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

    /// <summary>Focuses the field and selects the number, so that typing replaces it.</summary>
    public void TakeFocus()
    {
        _field.TakeFocus();
        _field.SelectAll();
    }

    void Validate(bool isValid)
    {
        if (IsValid == isValid) return;
        IsValid = isValid;
        _field.Look = isValid ? Look.Value : s_invalid;
        ValidityChanged?.Invoke(isValid);
    }

    long Fit(long value)
    {
        var least = _min == NoLimit ? long.MinValue : _min;
        var most = _max == NoLimit ? long.MaxValue : _max;
        return Math.Max(least, Math.Min(most, value));
    }

    void Keep(long value)
    {
        _value = value;
        UpdateButtons();
    }

    void UpdateButtons()
    {
        _less.Interactable = _min == NoLimit || _value > _min;
        _more.Interactable = _max == NoLimit || _value < _max;
    }

    protected override Element Layout()
    {
        _less.Clicked = () => Step(-Interval);
        _more.Clicked = () => Step(Interval);
        _field.Changed = Take;
        _field.EditEnded = text => EndTyping(Read(text) ?? 0);
        return new Row { Children = [_less, _field, _more] };
    }

    /// <summary>Applies limits that were set after the value.</summary>
    protected internal override void OnCreate() => SetSilently(_value);

    // A plain sum could overflow.
    void Step(long by) => End(long.CreateSaturating((Int128)_value + by));

    /// <summary>Parses the text. A number too large for a long becomes the largest one.</summary>
    static long? Read(string text) =>
        Int128.TryParse(text, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out var number) ? long.CreateSaturating(number) : null;

    /// <summary>Handles typing. A number out of range is only marked; <see cref="End"/> corrects it.</summary>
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
        if (value > _value) LoweredToMax?.Invoke();
    }

    void End(long value)
    {
        Value = value;
        EditEnded?.Invoke(_value);
    }
}
