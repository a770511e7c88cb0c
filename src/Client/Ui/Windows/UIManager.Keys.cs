namespace Talveria.Client.Ui;

// What a key does when no control takes it.
partial class UIManager
{
    static readonly Dictionary<Shortcut, UIKeyBind> s_keyBindings = [];

    /// <summary>The binds that have a key only while they show. Of several with the same key, the last one has it.</summary>
    internal static List<UIKeyBind> Borrowed { get; } = [];

    static UIManager() => Game.OnRestart(static () =>
    {
        s_keyBindings.Clear();
        Borrowed.Clear();
        s_wasTyping = false;
        s_lastOfWords = double.NegativeInfinity;
    });

    /// <summary>Seconds after a key within which the next one belongs to the same words.</summary>
    const double WORDS_GO_ON = 1;

    /// <summary>
    /// When the player last struck a key that was meant for the chat, while its line stayed closed, as it does when a window is open.
    /// The letters of such words must not strike keys.
    /// </summary>
    static double s_lastOfWords = double.NegativeInfinity;

    static bool s_wasTyping;
    bool _wasSaving;

    /// <summary>Whether this frame's keys belong to a text, also when one of them ended it.</summary>
    internal static bool KeysAreText => Focus.IsTyping || s_wasTyping;

    /// <summary>Whether this frame's keys belong to the battery saver, also when one of them ended it. Nobody sees the windows behind it.</summary>
    internal static bool BatterySaverTakesKeys => Instance is { _wasSaving: true };

    protected override void OnLateUpdate() => s_wasTyping = Focus.IsTyping;

    /// <summary>Gives a key to a bind. The first bind keeps it; that a second one wants the same key is a fault.</summary>
    internal static void RegisterKeyBind(Key key, Key keyMod, UIKeyBind bind)
    {
        var shortcut = new Shortcut(key, keyMod);
        if (key == Key.None || !IsReserved(shortcut) && s_keyBindings.TryAdd(shortcut, bind)) return;
        var holder = s_keyBindings.TryGetValue(shortcut, out var first) ? $"\"{first.Node}\"" : "the game itself";
        Game.Report(new InvalidOperationException($"\"{bind.Node}\" wants the key {shortcut}, which {holder} has."), "keys");
    }

    internal static void UnregisterKeyBind(Key key, Key keyMod, UIKeyBind bind)
    {
        if (s_keyBindings.GetValueOrDefault(new(key, keyMod)) == bind) s_keyBindings.Remove(new(key, keyMod));
    }

    /// <summary>Whether a key has no bind, because the stick, the chat line, the menu or the screenshots ask for it themselves.</summary>
    static bool IsReserved(Shortcut shortcut) =>
        shortcut is { Modifier: Key.None, Key: Key.W or Key.A or Key.S or Key.D or Key.Enter or Key.Escape or Key.F12 };

    protected override void OnUpdate()
    {
        var input = Game.Input;
        _wasSaving = BatterySaver;
        if (_isCinematic || BatterySaver || !input.AnyKeyPressed) return;
        if (input.WasPressed(Key.Escape)) HandleEscape();
        // A message box that asks has all keys, any other one only Enter.
        else if (KeysAreText || UIPopUpManager.IsAsking || input.Submit && UIPopUpManager.IsActiveInstance()) return;
        // A window that opened on the way to a server would ask it too early, and wait in vain.
        else if (!InputDisabled && !_isChangingServer) StrikeKey(input);
    }

    /// <summary>Escape was struck and there was nothing left to close.</summary>
    public static Signal OnPressEscape { get; } = new();

    /// <summary>In the world Escape leaves the text first, if there is any; then it closes the window in front.</summary>
    static void HandleEscape()
    {
        if (Overlay.IsOpen) return;
        var isBlank = Focus.Field is { Text: "" } field && field.Node.GetAbove<UIWindow>() is { } above && above == UIWindow.EscapeWindow;
        if (KeysAreText && SceneLoader.IsGameplay && !isBlank) Focus.Set(null);
        else if (UIWindow.EscapeWindow is { IsCloseOnEscape: true } window) (window.Escaped ?? window.Hide)();
        else if (UIWindow.EscapeWindow is null && Instance is not { InputDisabled: true }) OnPressEscape.Invoke();
    }

    static void StrikeKey(Input input)
    {
        var borrower = Borrowed.FindLast(bind => bind.Shortcut.IsStruck(input) && !IsClosing(bind) && bind.IsOfUse?.Invoke() != false);
        if (borrower is not null)
        {
            // A letter that follows this Enter within half a second is part of a text: nobody strikes a shortcut so soon after Enter.
            if (input.Submit) s_lastOfWords = Game.Clock.RealNow - WORDS_GO_ON / 2;
            var isMeant = !input.Submit || borrower.Node.Get<Element>() is not { TakesEnter: false };
            if (isMeant) borrower.Strike();
        }
        else if (input.Submit)
        {
            OnPressEnter.Invoke();
            if (!Focus.IsTyping) s_lastOfWords = Game.Clock.RealNow;
        }
        else if (s_keyBindings.Values.FirstOrDefault(bind => bind.Shortcut.IsStruck(input)) is { } bound)
        {
            var isText = bound.Shortcut.Key is >= Key.A and <= Key.Z && Game.Clock.RealNow - s_lastOfWords < WORDS_GO_ON;
            if (isText) s_lastOfWords = Game.Clock.RealNow;
            else bound.Strike();
        }

        // A window gives its keys back before it has faded.
        static bool IsClosing(UIKeyBind bind) => bind.Node.GetAbove<UIWindow>() is { IsOpen: false };
    }
}
