using System.Text;
using Raylib_cs;

namespace Talveria.Engine;

/// <summary>Passes what mouse and keyboard did on to the game's input.</summary>
static class Devices
{
    /// <summary>All keys, each named by its place: see <see cref="Keyboard"/>.</summary>
    static readonly Key[] s_places = Enum.GetValues<Key>()[1..];
    static readonly Keyboard s_keyboard = new();

    // What has come since the last look.
    static readonly List<Key> s_struck = [];
    static readonly List<Rune> s_typed = [];

    /// <summary>What was typed after Tab or Enter within one frame; it is meant for whoever has the focus in the next.</summary>
    static string s_typedAhead = "";

    /// <summary>Tab or Enter was struck in this frame, so the letters after it wait for the next one.</summary>
    static bool s_isLeaving;
    static long s_frame;

    /// <summary>Passes on what has happened since the last look. There are several looks in a frame, and each adds to those before it.</summary>
    public static void Read(Input input)
    {
        if (s_frame != Game.Clock.Frame)
        {
            if (s_typedAhead != "") input.Type(s_typedAhead);
            s_frame = Game.Clock.Frame;
            s_typedAhead = "";
            s_isLeaving = false;
        }
        input.MovePointer(Raylib.GetMousePosition());
        input.Scroll(Raylib.GetMouseWheelMove());
        for (var button = MouseButton.Left; button <= MouseButton.Middle; button++)
            input.Set(button, Raylib.IsMouseButtonDown((Raylib_cs.MouseButton)button));

        ReadTyping();
        // Only the letters that were typed before Tab or Enter belong to this frame.
        var letters = 0;
        var lettersHere = s_isLeaving ? 0 : int.MaxValue;
        foreach (var place in s_struck)
        {
            // Even a key that is up again by now counts as struck once.
            input.Set(s_keyboard[place], true);
            if (place is Key.Tab or Key.Enter or Key.PadEnter) lettersHere = Math.Min(lettersHere, letters);
            else if (Writes(place)) letters++;
        }
        foreach (var place in s_places)
        {
            input.Set(s_keyboard[place], Raylib.IsKeyDown((KeyboardKey)place));
            if (Raylib.IsKeyPressedRepeat((KeyboardKey)place)) input.Repeat(s_keyboard[place]);
        }
        s_isLeaving = lettersHere < int.MaxValue;
        foreach (var character in s_typed)
        {
            if (lettersHere-- > 0) input.Type(character.ToString());
            else s_typedAhead += character;
        }
    }

    /// <summary>Whether a key writes something. The numbers of such keys lie before that of Escape, or on the pad.</summary>
    static bool Writes(Key place) => place is < Key.Escape or >= Key.Pad0 and <= Key.PadEqual;

    /// <summary>Empties the library's queues. That of keys also knows those that were let go before anyone could see them down.</summary>
    static void ReadTyping()
    {
        s_struck.Clear();
        s_typed.Clear();
        for (var code = Raylib.GetKeyPressed(); code != 0; code = Raylib.GetKeyPressed())
            if (Enum.IsDefined((Key)code)) s_struck.Add((Key)code);
        for (var character = Raylib.GetCharPressed(); character != 0; character = Raylib.GetCharPressed())
            if (Rune.IsValid(character)) s_typed.Add(new(character));
        // Where one letter came and one key that writes was struck, the two belong together.
        if (s_typed is [var letter] && s_struck.FindAll(Writes) is [var place]) s_keyboard.Learn(place, letter);
    }
}

/// <summary>
/// Which key lies where. The library names keys by their places on a US keyboard; elsewhere other letters stand there, as it turns
/// out when they are typed.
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
        // The two change places, so that none is lost.
        _keys[Array.IndexOf(_keys, key)] = before;
        _keys[(int)place] = key;
    }
}
