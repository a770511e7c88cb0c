namespace Talveria.Client.Ui;

// What presses and keys do that no control takes.
partial class UIManager
{
    static readonly Dictionary<(Key Key, Key Modifier), UIWindow> s_keyBindings = [];

    static UIManager() => Game.OnRestart(static () =>
    {
        s_keyBindings.Clear();
        s_wasTyping = false;
    });

    static bool s_wasTyping;

    /// <summary>Whether this frame's keys belong to a text, also when one of them ended it.</summary>
    internal static bool KeysAreText => Focus.IsTyping || s_wasTyping;

    protected override void OnLateUpdate() => s_wasTyping = Focus.IsTyping;

    /// <summary>The first window keeps a key.</summary>
    public static void RegisterKeyBind(Key key, Key keyMod, UIWindow? window)
    {
        if (key != Key.None && window is not null) s_keyBindings.TryAdd((key, keyMod), window);
    }

    public static void UnregisterKeyBind(Key key, Key keyMod) => s_keyBindings.Remove((key, keyMod));

    protected override void OnUpdate()
    {
        var input = Game.Input;
        if (_isCinematic || !input.AnyKeyPressed) return;
        if (input.WasPressed(Key.Escape)) HandleEscape();
        else if (KeysAreText || UIPopUpManager.IsActiveInstance()) return;
        else if (input.Submit) OnPressEnter.Invoke();
        else ToggleBoundWindows(input);
    }

    /// <summary>Escape was struck and there was nothing left to close.</summary>
    public static Signal OnPressEscape { get; } = new();

    /// <summary>In the world Escape leaves the text first; then it closes the window in front.</summary>
    static void HandleEscape()
    {
        if (Overlay.IsOpen) return;
        if (KeysAreText && SceneLoader.IsGameplay) Focus.Set(null);
        else if (UIWindow.EscapeWindow is { IsCloseOnEscape: true } window) window.Hide();
        else if (UIWindow.EscapeWindow is null) OnPressEscape.Invoke();
    }

    static void ToggleBoundWindows(Input input)
    {
        foreach (var ((key, modifier), window) in s_keyBindings)
            if (input.WasPressed(key) && IsHeld(input, modifier))
            {
                window.Toggle();
                return;
            }
    }

    /// <summary>Without a modifier none may be held, so that Ctrl+I is not I.</summary>
    static bool IsHeld(Input input, Key modifier) =>
        modifier == Key.None ? !input.Control && !input.Alt && !input.Shift : input.IsHeld(modifier);
}

/// <summary>Beside a window: a key that shows and hides it.</summary>
public sealed class UIKeyBind(Key key, Key keyMod = Key.None) : Component
{
    /// <summary>Unless told, the window on the same node.</summary>
    public UIWindow? Window { get; init; }

    protected override void OnCreate() => UIManager.RegisterKeyBind(key, keyMod, Window ?? Node.Get<UIWindow>());
    protected override void OnDestroy() => UIManager.UnregisterKeyBind(key, keyMod);
}
