using System.Text;

namespace Talveria.Engine;

partial class TextField
{
    static string s_clipboard = "";

    /// <summary>Reads the clipboard. The game's window replaces this in-process default by the system's clipboard.</summary>
    public static Func<string> ReadClipboard { get; set; } = static () => s_clipboard;
    public static Action<string> WriteClipboard { get; set; } = static text => s_clipboard = text;

    public string Selection => _text[Math.Min(_anchor, _caret)..Math.Max(_anchor, _caret)];

    bool HasSelection => _anchor != _caret;

    public void SelectAll()
    {
        _anchor = 0;
        _caret = _text.Length;
        ShowCaret();
    }

    void SelectWord(int at)
    {
        var from = at;
        var to = at;
        while (from > 0 && char.IsLetterOrDigit(_text[from - 1])) from--;
        while (to < _text.Length && char.IsLetterOrDigit(_text[to])) to++;
        _anchor = from;
        _caret = to;
        ShowCaret();
    }

    void MoveCaret(int to, bool select)
    {
        _caret = Math.Clamp(to, 0, _text.Length);
        if (!select) _anchor = _caret;
        ShowCaret();
    }

    internal void TakeKeys(Input input)
    {
        if (!IsUsable) return;
        BreakRows();
        var shift = input.Shift;
        var control = IsCommand(input);
        if (control) TakeCommand(input);
        if (input.WasPressedOrRepeated(Key.Left)) MoveCaret(HasSelection && !shift ? Math.Min(_anchor, _caret) : Step(-1, control), shift);
        if (input.WasPressedOrRepeated(Key.Right)) MoveCaret(HasSelection && !shift ? Math.Max(_anchor, _caret) : Step(1, control), shift);
        if (input.WasPressedOrRepeated(Key.Home)) MoveCaret(control ? 0 : _rows[PlaceOf(_caret).Row].Start, shift);
        if (input.WasPressedOrRepeated(Key.End)) MoveCaret(control ? _text.Length : RowEnd(PlaceOf(_caret).Row), shift);
        if (Lines > 1 && input.WasPressedOrRepeated(Key.Up)) MoveCaret(RowStep(-1), shift);
        if (Lines > 1 && input.WasPressedOrRepeated(Key.Down)) MoveCaret(RowStep(1), shift);
        if (input.WasPressedOrRepeated(Key.Backspace)) Erase(-1, control);
        if (input.WasPressedOrRepeated(Key.Delete)) Erase(1, control);
        if (input.Typed != "") Write(input.Typed);
        if (Lines > 1 && (input.WasPressedOrRepeated(Key.Enter) || input.WasPressedOrRepeated(Key.PadEnter))) Write("\n");
        if (Lines > 1 || !input.Submit) return;
        // In a field that has just appeared, Enter only counts after typing.
        if (!Focus.HasTyped && !TakesEnter) return;
        Submitted?.Invoke();
        EditEnded?.Invoke(_text);
    }

    /// <summary>
    /// Whether Control is held, or Command on a Mac. Many keyboards type letters with the right Alt key, which some systems
    /// report together with Control.
    /// </summary>
    static bool IsCommand(Input input)
    {
        if (input.Control && !input.IsDown(Key.RightAlt)) return true;
        return OperatingSystem.IsMacOS() && (input.IsDown(Key.LeftSuper) || input.IsDown(Key.RightSuper));
    }

    void TakeCommand(Input input)
    {
        if (input.WasPressed(Key.A)) SelectAll();
        if (input.WasPressedOrRepeated(Key.V)) Write(ReadClipboard());
        var copies = input.WasPressed(Key.C);
        var cuts = input.WasPressed(Key.X);
        // Passwords must not reach the clipboard.
        if (!copies && !cuts || !HasSelection || IsMasked) return;
        WriteClipboard(Selection);
        if (cuts) Write("", mayErase: true);
    }

    /// <summary>The caret's next position, one character or one word away.</summary>
    int Step(int direction, bool word)
    {
        var at = _caret;
        do at += direction;
        while (at > 0 && at < _text.Length && (char.IsLowSurrogate(_text[at]) || word && !IsWordStart(at)));
        return Math.Clamp(at, 0, _text.Length);
    }

    bool IsWordStart(int at) => char.IsWhiteSpace(_text[at - 1]) && !char.IsWhiteSpace(_text[at]);

    void Erase(int direction, bool word)
    {
        // Without a selection, selects the character or word to delete.
        if (!HasSelection) _caret = Step(direction, word);
        Write("", mayErase: true);
    }

    /// <summary>Replaces the selection, leaving out characters that are not accepted or exceed the <see cref="Limit"/>.</summary>
    /// <param name="mayErase">Whether the selection is deleted even if nothing replaces it.</param>
    public void Write(string typed, bool mayErase = false)
    {
        var from = Math.Min(_anchor, _caret);
        var to = Math.Max(_anchor, _caret);
        var capacity = Limit > 0 ? Limit - (_text.Length - (to - from)) : int.MaxValue;
        var accepted = new StringBuilder();
        foreach (var rune in typed.EnumerateRunes())
        {
            var character = rune.ToString();
            var isNewLine = Lines > 1 && rune.Value == '\n';
            if (Rune.IsControl(rune) && !isNewLine) continue;
            if (Accepts is not null && !character.All(Accepts)) continue;
            if (accepted.Length + character.Length > capacity) break;
            accepted.Append(character);
        }
        var taken = accepted.ToString();
        if (taken == "" && (!mayErase || from == to)) return;
        _text = _text[..from] + taken + _text[to..];
        _caret = from + taken.Length;
        _anchor = _caret;
        ShowCaret();
        Changed?.Invoke(_text);
    }
}
