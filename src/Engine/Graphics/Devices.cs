using System.Text;
using Raylib_cs;

namespace Talveria.Engine;

/// <summary>Passes mouse and keyboard events from Raylib to the game's input.</summary>
static class Devices
{
    /// <summary>All keys by their position on a US keyboard: see <see cref="Keyboard"/>.</summary>
    static readonly Key[] s_places = Enum.GetValues<Key>()[1..];
    static readonly Keyboard s_keyboard = new();

    // Keys and characters since the last call of Read.
    static readonly List<Key> s_pressed = [];
    static readonly List<Rune> s_typed = [];

    /// <summary>Text typed after Tab or Enter in the same frame. The next frame gets it, when the focus has moved.</summary>
    static string s_typedAhead = "";

    /// <summary>True if Tab or Enter was pressed in this frame.</summary>
    static bool s_isFocusMoving;
    static long s_frame;

    /// <summary>Adds the events since the last call. It is called several times per frame.</summary>
    public static void Read(Input input)
    {
        if (s_frame != Game.Clock.Frame)
        {
            if (s_typedAhead != "") input.Type(s_typedAhead);
            s_frame = Game.Clock.Frame;
            s_typedAhead = "";
            s_isFocusMoving = false;
        }
        input.MovePointer(Raylib.GetMousePosition());
        input.Scroll(Raylib.GetMouseWheelMove());
        for (var button = MouseButton.Left; button <= MouseButton.Middle; button++)
            input.Set(button, Raylib.IsMouseButtonDown((Raylib_cs.MouseButton)button));

        ReadTyping();
        // Only characters typed before Tab or Enter belong to this frame.
        var typedKeys = 0;
        var charactersNow = s_isFocusMoving ? 0 : int.MaxValue;
        foreach (var place in s_pressed)
        {
            // A key counts as pressed even if it was released since.
            input.Set(s_keyboard[place], true);
            if (place is Key.Tab or Key.Enter or Key.PadEnter) charactersNow = Math.Min(charactersNow, typedKeys);
            else if (Writes(place)) typedKeys++;
        }
        foreach (var place in s_places)
        {
            input.Set(s_keyboard[place], Raylib.IsKeyDown((KeyboardKey)place));
            if (Raylib.IsKeyPressedRepeat((KeyboardKey)place)) input.Repeat(s_keyboard[place]);
        }
        s_isFocusMoving = charactersNow < int.MaxValue;
        foreach (var character in s_typed)
        {
            if (charactersNow-- > 0) input.Type(character.ToString());
            else s_typedAhead += character;
        }
    }

    /// <summary>Whether a key types a character: those before Escape in <see cref="Key"/>, and those of the number pad.</summary>
    static bool Writes(Key place) => place is < Key.Escape or >= Key.Pad0 and <= Key.PadEqual;

    /// <summary>Empties Raylib's queues, which also hold keys that were released before <see cref="Read"/> could see them down.</summary>
    static void ReadTyping()
    {
        s_pressed.Clear();
        s_typed.Clear();
        for (var code = Raylib.GetKeyPressed(); code != 0; code = Raylib.GetKeyPressed())
            if (Enum.IsDefined((Key)code)) s_pressed.Add((Key)code);
        for (var character = Raylib.GetCharPressed(); character != 0; character = Raylib.GetCharPressed())
            if (Rune.IsValid(character)) s_typed.Add(new(character));
        // If one character came and one typing key was pressed, that key has typed it.
        if (s_typed is [var letter] && s_pressed.FindAll(Writes) is [var place]) s_keyboard.Learn(place, letter);
    }
}

/// <summary>
/// Maps keys from their position on a US keyboard, which Raylib reports, to the letters of the player's layout. It learns them from
/// what is typed.
/// </summary>
public sealed class Keyboard
{
    readonly Key[] _keys = [.. Enumerable.Range(0, (int)Key.RightSuper + 1).Select(static place => (Key)place)];

    public Key this[Key place] => _keys[(int)place];

    public void Learn(Key place, Rune typed)
    {
        if (!typed.IsAscii || !Rune.IsLetter(typed)) return;
        var key = (Key)Rune.ToUpperInvariant(typed).Value;
        var before = this[place];
        // The two keys are swapped, so that each stays mapped once.
        _keys[Array.IndexOf(_keys, key)] = before;
        _keys[(int)place] = key;
    }
}
