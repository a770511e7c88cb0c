using System.Numerics;
using System.Runtime.CompilerServices;

namespace Talveria.Engine;

public enum MouseButton : byte { Left, Right, Middle }

/// <summary>
/// Keyboard keys, with Raylib's key codes. Letters are named after what they type, other keys after their position on a US keyboard.
/// </summary>
public enum Key : ushort
{
    None = 0, Space = 32, Apostrophe = 39, Comma = 44, Minus = 45, Period = 46, Slash = 47,
    D0 = 48, D1, D2, D3, D4, D5, D6, D7, D8, D9, Semicolon = 59, Equal = 61,
    A = 65, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z,
    LeftBracket = 91, Backslash = 92, RightBracket = 93, Grave = 96,
    Escape = 256, Enter, Tab, Backspace, Insert, Delete, Right, Left, Down, Up, PageUp, PageDown, Home, End,
    CapsLock = 280, ScrollLock, NumLock, PrintScreen, Pause,
    F1 = 290, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11, F12,
    Pad0 = 320, Pad1, Pad2, Pad3, Pad4, Pad5, Pad6, Pad7, Pad8, Pad9,
    PadDecimal = 330, PadDivide, PadMultiply, PadSubtract, PadAdd, PadEnter, PadEqual,
    LeftShift = 340, LeftControl, LeftAlt, LeftSuper, RightShift, RightControl, RightAlt, RightSuper,
}

/// <summary>One bit per key.</summary>
[InlineArray(Words)]
struct KeyBits
{
    /// <summary>The number of 64-bit words that the highest <see cref="Key"/> needs.</summary>
    public const int Words = 6;

    ulong _bits;

    public readonly bool Has(Key key) => (this[(int)key >> 6] >> ((int)key & 63) & 1) != 0;

    public void Set(Key key, bool on)
    {
        var bit = 1ul << ((int)key & 63);
        if (on) this[(int)key >> 6] |= bit;
        else this[(int)key >> 6] &= ~bit;
    }
}

/// <summary>
/// The mouse and keyboard state of the current frame. Events from the window or a test take effect in the next frame.
/// </summary>
public sealed class Input
{
    KeyBits _keys, _lastKeys, _nextKeys, _repeats, _nextRepeats;

    /// <summary>The keys that were reported as down since the last frame, even if they are up again.</summary>
    KeyBits _keysDownBetween;
    int _buttons, _lastButtons, _nextButtons;
    Vector2 _nextPointer;

    /// <summary>Queued presses and releases. Only one takes effect per frame, so that quick clicks count, each where the pointer was.</summary>
    readonly List<(Vector2 Pointer, int Buttons)> _clicks = [];
    float _nextWheel;
    string _nextTyped = "";

    /// <summary>Pixels from the window's top left corner.</summary>
    public Vector2 Pointer { get; private set; }
    public Vector2 PointerMove { get; private set; }
    public float Wheel { get; private set; }

    /// <summary>The characters typed since the last frame.</summary>
    public string Typed { get; private set; } = "";

    public bool IsDown(MouseButton button) => (_buttons >> (int)button & 1) != 0;
    public bool WasPressed(MouseButton button) => IsDown(button) && (_lastButtons >> (int)button & 1) == 0;

    public bool IsDown(Key key) => _keys.Has(key);
    public bool WasPressed(Key key) => _keys.Has(key) && !_lastKeys.Has(key);

    /// <summary>Pressed in this frame, or held long enough to repeat.</summary>
    public bool WasPressedOrRepeated(Key key) => WasPressed(key) || _repeats.Has(key);

    public bool Shift => IsDown(Key.LeftShift) || IsDown(Key.RightShift);
    public bool Control => IsDown(Key.LeftControl) || IsDown(Key.RightControl);
    public bool Alt => IsDown(Key.LeftAlt) || IsDown(Key.RightAlt);

    /// <summary>Whether a key is held. The left and right keys of Control, Alt and Shift count as the same key.</summary>
    public bool IsHeld(Key modifier) => modifier switch
    {
        Key.LeftControl or Key.RightControl => Control,
        Key.LeftAlt or Key.RightAlt => Alt,
        Key.LeftShift or Key.RightShift => Shift,
        _ => IsDown(modifier),
    };

    /// <summary>Enter, on the main block or the number pad.</summary>
    public bool Submit => WasPressed(Key.Enter) || WasPressed(Key.PadEnter);

    public bool AnyKeyPressed
    {
        get
        {
            for (var i = 0; i < KeyBits.Words; i++)
                if ((_keys[i] & ~_lastKeys[i]) != 0) return true;
            return false;
        }
    }

    // Events for the next frame

    public void MovePointer(Vector2 position) => _nextPointer = position;
    public void Scroll(float steps) => _nextWheel += steps;
    public void Type(string text) => _nextTyped += text;
    public void Repeat(Key key) => _nextRepeats.Set(key, true);

    public void Set(MouseButton button, bool down)
    {
        // Two presses and two releases
        const int DoubleClick = 4;

        var bit = 1 << (int)button;
        var before = _nextButtons;
        _nextButtons = down ? before | bit : before & ~bit;
        // Further clicks are dropped: in slow frames, they would take effect much too late.
        if (_nextButtons != before && _clicks.Count < DoubleClick) _clicks.Add((_nextPointer, _nextButtons));
    }

    public void Set(Key key, bool down)
    {
        if (down) _keysDownBetween.Set(key, true);
        _nextKeys.Set(key, down);
    }

    internal void Advance()
    {
        var (pointer, buttons) = _clicks.Count > 0 ? _clicks[0] : (_nextPointer, _nextButtons);
        if (_clicks.Count > 0) _clicks.RemoveAt(0);
        PointerMove = pointer - Pointer;
        Pointer = pointer;
        _lastButtons = _buttons;
        _buttons = buttons;
        Wheel = _nextWheel;
        _nextWheel = 0;
        Typed = _nextTyped;
        _nextTyped = "";
        _lastKeys = _keys;
        _keys = _nextKeys;
        for (var i = 0; i < KeyBits.Words; i++) _keys[i] |= _keysDownBetween[i] & ~_lastKeys[i];
        _keysDownBetween = default;
        KeepModifiers();
        _repeats = _nextRepeats;
        _nextRepeats = default;
    }

    /// <summary>
    /// Treats modifiers of the last frame as still held if a key was pressed in this one: in a slow frame, both may have been released
    /// already. A typed character rules that out, except for Shift with an upper-case letter.
    /// </summary>
    void KeepModifiers()
    {
        if (!AnyKeyPressed) return;
        for (var key = Key.LeftShift; key <= Key.RightSuper; key++)
        {
            var isShift = key is Key.LeftShift or Key.RightShift;
            var fitsLetter = Typed == "" || isShift && char.IsUpper(Typed[0]);
            if (_lastKeys.Has(key) && fitsLetter) _keys.Set(key, true);
        }
    }
}
