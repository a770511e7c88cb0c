/*
 * Builds a keypad around one text field, whose text holds the number: digit buttons append to it.
 * The check button and submitting the field both lead to Accept, which hands the parsed Value to
 * Accepted.
 */
using System.Globalization;

namespace Talveria.Client.Ui;

/// <summary>A number field with a button for each digit. Only the gallery uses it.</summary>
public sealed class UINumericPad : Panel
{
    /// <summary>
    /// Ten digits suffice for int.MaxValue, 2147483647. A larger entry such as 9999999999 still
    /// fits the long that Value parses, and is capped there.
    /// </summary>
    const int MAX_DIGITS = 10;

    readonly TextField _numberText = new() { Text = "0", TextAlign = Align.End, Accepts = char.IsAsciiDigit, Limit = MAX_DIGITS };

    public Action<int>? Accepted { get; init; }
    public Action? Cancelled { get; init; }

    /// <summary>-1 while the field is empty.</summary>
    public int Value => _numberText.Text == "" ? -1 : (int)Math.Min(int.MaxValue, long.Parse(_numberText.Text, CultureInfo.InvariantCulture));

    protected override Element Layout() => new Column
    {
        Gap = Theme.Gap,
        Width = 228,
        Children =
        [
            _numberText,
            new Grid
            {
                Columns = 3,
                Gap = Theme.Gap,
                Cell = (72, 48),
                Children =
                [
                    .. Digits("123456789"),
                    new Button(Icon.Close) { Kind = ButtonKind.Normal, Clicked = Clear },
                    .. Digits("0"),
                    new Button(Icon.Check) { Kind = ButtonKind.Primary, Clicked = Accept },
                ],
            },
        ],
    };

    IEnumerable<Element> Digits(string digits) => digits.Select(digit => new Button($"{digit}") { Large = true, AllowsRapidClicks = true, Clicked = () => Press(digit) });

    protected override void OnCreate() => _numberText.Submitted = Accept;

    /// <summary>Clears the number, or cancels if there is none.</summary>
    void Clear()
    {
        // Runs before the reset, so a handler that reads Value gets 0, or -1 for an empty field.
        if (_numberText.Text is "" or "0") Cancelled?.Invoke();
        _numberText.Text = "0";
    }

    /// <summary>
    /// Passes on -1 if the field is empty.
    /// </summary>
    void Accept() => Accepted?.Invoke(Value);

    void Press(char digit)
    {
        // The digit replaces a lone 0, so 0 then 5 gives 5, not 05.
        if (_numberText.Text == "0") _numberText.Text = "";
        if (_numberText.Text.Length < MAX_DIGITS) _numberText.Text += digit;
    }
}
