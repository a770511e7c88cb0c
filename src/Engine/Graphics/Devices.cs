using System.Text;
using Raylib_cs;

namespace Talveria.Engine;

/// <summary>Passes what mouse and keyboard did on to the game's input.</summary>
static class Devices
{
    static readonly Key[] s_keys = Enum.GetValues<Key>()[1..];

    /// <summary>What was typed after Tab or Enter within one frame; it is meant for whoever has the focus in the next.</summary>
    static string s_typedAhead = "";
    static bool s_isLeaving;
    static long s_frame;

    /// <summary>Runs several times a frame, and one that follows another adds to it.</summary>
    public static void Read(Input input)
    {
        if (s_frame != Game.Clock.Frame)
        {
            if (s_typedAhead != "") input.Type(s_typedAhead);
            (s_frame, s_typedAhead, s_isLeaving) = (Game.Clock.Frame, "", false);
        }
        input.MovePointer(Raylib.GetMousePosition());
        input.Scroll(Raylib.GetMouseWheelMove());
        for (var button = MouseButton.Left; button <= MouseButton.Middle; button++)
            input.Set(button, Raylib.IsMouseButtonDown((Raylib_cs.MouseButton)button));

        var (letters, lettersHere) = (0, s_isLeaving ? 0 : int.MaxValue);
        // The queue also knows keys that were let go before anyone could see them down.
        for (var code = Raylib.GetKeyPressed(); code != 0; code = Raylib.GetKeyPressed())
        {
            var key = (Key)code;
            if (!Enum.IsDefined(key)) continue;
            input.Set(key, true);
            if (key is Key.Tab or Key.Enter or Key.PadEnter) lettersHere = Math.Min(lettersHere, letters);
            else if (key is < Key.Escape or >= Key.Pad0 and <= Key.PadEqual) letters++;
        }
        foreach (var key in s_keys)
        {
            input.Set(key, Raylib.IsKeyDown((KeyboardKey)key));
            if (Raylib.IsKeyPressedRepeat((KeyboardKey)key)) input.Repeat(key);
        }
        s_isLeaving = lettersHere < int.MaxValue;
        for (var character = Raylib.GetCharPressed(); character != 0; character = Raylib.GetCharPressed())
        {
            if (!Rune.IsValid(character)) continue;
            if (lettersHere-- > 0) input.Type(new Rune(character).ToString());
            else s_typedAhead += new Rune(character);
        }
    }
}
