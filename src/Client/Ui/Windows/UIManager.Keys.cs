namespace Talveria.Client.Ui;

// Handles the keys that no control has used.
partial class UIManager
{
    static readonly Dictionary<Shortcut, UIKeyBind> s_keyBindings = [];

    /// <summary>The visible binds that override others. If several have the same key, the last one gets it.</summary>
    internal static List<UIKeyBind> OverridingBinds { get; } = [];

    static UIManager() => Game.OnRestart(static () =>
    {
        s_keyBindings.Clear();
        OverridingBinds.Clear();
        s_wasTyping = false;
        s_lastTyped = double.NegativeInfinity;
    });

    /// <summary>Seconds within which the next letter belongs to the same text.</summary>
    const double TYPING_PAUSE = 1;

    /// <summary>
    /// When the player last typed for the chat although its text field was closed, because Enter does not open it while a window is open.
    /// Such letters must not trigger shortcuts.
    /// </summary>
    static double s_lastTyped = double.NegativeInfinity;

    static bool s_wasTyping;
    bool _wasSaving;

    /// <summary>Whether this frame's keys belong to a text field, even if a key has just ended the input.</summary>
    internal static bool KeysAreText => Focus.IsTyping || s_wasTyping;

    /// <summary>Whether this frame's keys belong to the battery saver, which hides the windows, even if a key has just ended it.</summary>
    internal static bool BatterySaverTakesKeys => Instance is { _wasSaving: true };

    protected override void OnLateUpdate() => s_wasTyping = Focus.IsTyping;

    /// <summary>Assigns a key to a bind. If it is already in use, the first bind keeps it and an error is reported.</summary>
    internal static void RegisterKeyBind(Key key, Key keyMod, UIKeyBind bind)
    {
        var shortcut = new Shortcut(key, keyMod);
        if (key == Key.None || !IsReserved(shortcut) && s_keyBindings.TryAdd(shortcut, bind)) return;
        var holder = s_keyBindings.TryGetValue(shortcut, out var first) ? $"\"{first.Node}\"" : "the game itself";
        Game.Report(new InvalidOperationException($"\"{bind.Node}\" cannot use the key {shortcut}, because {holder} already does."), "keys");
    }

    internal static void UnregisterKeyBind(Key key, Key keyMod, UIKeyBind bind)
    {
        if (s_keyBindings.GetValueOrDefault(new(key, keyMod)) == bind) s_keyBindings.Remove(new(key, keyMod));
    }

    /// <summary>Whether a key cannot be bound, because movement, the chat, the menu or screenshots check it themselves.</summary>
    static bool IsReserved(Shortcut shortcut) =>
        shortcut is { Modifier: Key.None, Key: Key.W or Key.A or Key.S or Key.D or Key.Enter or Key.Escape or Key.F12 };

    protected override void OnUpdate()
    {
        var input = Game.Input;
        _wasSaving = BatterySaver;
        if (_isCinematic || BatterySaver || !input.AnyKeyPressed) return;
        if (input.WasPressed(Key.Escape)) HandleEscape();
        // A message box with a question blocks all keys, any other one only Enter.
        else if (KeysAreText || UIPopUpManager.IsAsking || input.Submit && UIPopUpManager.IsActiveInstance()) return;
        // While the player changes servers, a window would send its requests too early and get no answer.
        else if (!InputDisabled && !_isChangingServer) HandleShortcut(input);
    }

    /// <summary>Escape was pressed and there was nothing left to close.</summary>
    public static Signal OnPressEscape { get; } = new();

    /// <summary>In the game world, Escape first leaves the text field, unless it is empty and in the window that Escape closes.</summary>
    static void HandleEscape()
    {
        if (Overlay.IsOpen) return;
        var isBlank = Focus.Field is { Text: "" } field && field.Node.GetAbove<UIWindow>() is { } above && above == UIWindow.EscapeWindow;
        if (KeysAreText && SceneLoader.IsGameplay && !isBlank) Focus.Set(null);
        else if (UIWindow.EscapeWindow is { IsCloseOnEscape: true } window) (window.EscapePressed ?? window.Hide)();
        else if (UIWindow.EscapeWindow is null && Instance is not { InputDisabled: true }) OnPressEscape.Invoke();
    }

    static void HandleShortcut(Input input)
    {
        var overriding = OverridingBinds.FindLast(bind => bind.Shortcut.WasPressed(input) && !IsClosing(bind) && bind.CanOverride?.Invoke() != false);
        if (overriding is not null)
        {
            // A letter within half a second after this Enter is part of a text: nobody uses a shortcut so soon.
            if (input.Submit) s_lastTyped = Game.Clock.RealNow - TYPING_PAUSE / 2;
            var isMeant = !input.Submit || overriding.Node.Get<Element>() is not { TakesEnter: false };
            if (isMeant) overriding.Run();
        }
        else if (input.Submit)
        {
            OnPressEnter.Invoke();
            if (!Focus.IsTyping) s_lastTyped = Game.Clock.RealNow;
        }
        else if (s_keyBindings.Values.FirstOrDefault(bind => bind.Shortcut.WasPressed(input)) is { } bound)
        {
            var isText = bound.Shortcut.Key is >= Key.A and <= Key.Z && Game.Clock.RealNow - s_lastTyped < TYPING_PAUSE;
            if (isText) s_lastTyped = Game.Clock.RealNow;
            else bound.Run();
        }

        // A closing window loses its keys before it has faded out.
        static bool IsClosing(UIKeyBind bind) => bind.Node.GetAbove<UIWindow>() is { IsOpen: false };
    }
}
