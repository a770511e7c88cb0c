using Raylib_cs;

namespace Talveria.Engine;

/// <summary>Passes what mouse and keyboard did on to the game's input.</summary>
static class Devices
{
    static readonly Key[] s_keys = Enum.GetValues<Key>()[1..];

    public static void Read(Input input)
    {
        input.MovePointer(Raylib.GetMousePosition());
        input.Scroll(Raylib.GetMouseWheelMove());
        for (var button = MouseButton.Left; button <= MouseButton.Middle; button++)
            input.Set(button, Raylib.IsMouseButtonDown((Raylib_cs.MouseButton)button));

        // The queue also knows keys that were let go before anyone could see them down.
        for (var key = Raylib.GetKeyPressed(); key != 0; key = Raylib.GetKeyPressed())
            if (Enum.IsDefined((Key)key)) input.Set((Key)key, true);
        foreach (var key in s_keys)
        {
            input.Set(key, Raylib.IsKeyDown((KeyboardKey)key));
            if (Raylib.IsKeyPressedRepeat((KeyboardKey)key)) input.Repeat(key);
        }
        for (var character = Raylib.GetCharPressed(); character != 0; character = Raylib.GetCharPressed())
            if (System.Text.Rune.IsValid(character)) input.Type(new System.Text.Rune(character).ToString());
    }
}
