namespace Talveria.Client.Ui;

// Which windows there are, and which one is in front.
partial class UIWindow
{
    static readonly Dictionary<WindowId, UIWindow> s_windows = [];
    static readonly List<UIWindow> s_all = [];

    /// <summary>The open windows, in the order in which they came to the front. The last one is focused.</summary>
    static readonly List<UIWindow> s_activeWindows = [];

    static UIWindow()
    {
        Window.OnResize.AddListener(FollowScreen);
        Game.OnRestart(static () =>
        {
            s_windows.Clear();
            s_all.Clear();
            s_activeWindows.Clear();
        });
    }

    public static UIWindow? FocusedWindow => s_activeWindows.LastOrDefault();

    /// <summary>The foremost window that Escape does not pass by. Message boxes come first. While a link is being mended, only they count.</summary>
    public static UIWindow? EscapeWindow
    {
        get
        {
            var top = s_activeWindows.FindLast(static window => !window.LetsEscapePass && window.LiesOverCovers);
            if (UIManager.Instance is not { InputDisabled: true }) top ??= s_activeWindows.FindLast(static window => !window.LetsEscapePass);
            // A press on a darkened window gives it the focus, but what darkens it still lies over it.
            while (top is not null && s_activeWindows.Find(other => other._below == top && !other.LetsEscapePass) is { } over) top = over;
            return top;
        }
    }

    public static UIWindow? GetWindow(WindowId id) => s_windows.GetValueOrDefault(id);

    /// <summary>Whether any window with an id is open.</summary>
    public static bool IsWindowOpen()
    {
        foreach (var window in s_windows.Values)
            if (window.IsOpen) return true;
        return false;
    }

    /// <summary>Whether a dialog or a reveal is in front, and has the player's eyes.</summary>
    public static bool IsDialogInFront => FocusedWindow is { Kind: WindowKind.Dialog };

    public static bool IsWindowOpen(WindowId id) => GetWindow(id) is { IsOpen: true };

    public static void Open(WindowId id)
    {
        if (GetWindow(id) is { IsOpen: false } window) window.Show();
    }

    /// <summary>The window that is of a type, or whose panel is. There is none where the server has switched it off.</summary>
    public static UIWindow? GetWindow<T>() where T : class
    {
        foreach (var window in s_all)
            if (!window.IsDestroyed && (window is T || window._panel is T)) return window;
        return null;
    }

    /// <summary>The panel of a type, or the window of that type, open or not.</summary>
    public static T? Find<T>() where T : class
    {
        var window = GetWindow<T>();
        return window as T ?? window?._panel as T;
    }

    /// <summary>
    /// Shows the window that is of a type, or whose panel is, and gives that panel: <c>UIWindow.Open&lt;UIItemInfo&gt;(this)?.Show(item)</c>.
    /// </summary>
    /// <param name="owner">The shown window belongs to the one around this element.</param>
    public static T? Open<T>(Element? owner = null) where T : class
    {
        if (owner is null) GetWindow<T>()?.Show();
        else GetWindow<T>()?.ShowFor(owner);
        return Find<T>();
    }

    /// <summary>The first window keeps an id; a second one works without.</summary>
    static void RegisterWindow(UIWindow window)
    {
        s_all.Add(window);
        if (window.WindowId != WindowId.None && !s_windows.TryAdd(window.WindowId, window))
            Logger.LogException(new InvalidOperationException(
                $"Two windows want to be {window.WindowId}: \"{s_windows[window.WindowId].Node}\" and \"{window.Node}\"."), false, "window");
    }

    static void UnregisterWindow(UIWindow window)
    {
        s_all.Remove(window);
        if (GetWindow(window.WindowId) == window) s_windows.Remove(window.WindowId);
    }

    // Focus

    internal static Signal<UIWindow> OnFront { get; } = new();

    public bool IsFocused { get; private set; }

    /// <summary>Whether the window lies as high as message boxes do, over whatever covers the world.</summary>
    bool LiesOverCovers
    {
        get
        {
            Element top = this;
            while (top.Parent is { } around) top = around;
            return top.Order >= Layers.PopUps;
        }
    }

    /// <summary>Escape means what lies behind this window, which came by itself only just now, so that nobody can have seen it.</summary>
    protected virtual bool LetsEscapePass => IsResult && IsFresh && _below is null;

    public void Focus()
    {
        // A part of the HUD would stand between Escape and the menu.
        if (IsFocused || _isInHud && !IsCloseOnEscape) return;
        s_activeWindows.Remove(this);
        if (FocusedWindow is { } before) before.SetFocused(false);
        s_activeWindows.Add(this);
        SetFocused(true);
        BringToFront();
    }

    public void BringToFront()
    {
        if (!_isInHud) Node.MoveToEnd();
        OnFront.Invoke(this);
        Overlay.Close();
        // A dialog must not get lost behind the window that it stands on.
        foreach (var other in s_all)
            if (other.Owner == this && other.Kind == WindowKind.Dialog) other.BringToFront();
    }

    void SetFocused(bool value)
    {
        IsFocused = value;
        if (Frame is not null) Frame.IsInFront = value;
    }

    /// <summary>Hands the focus back to the window that had it before.</summary>
    void LeaveStack()
    {
        s_activeWindows.Remove(this);
        if (!IsFocused) return;
        SetFocused(false);
        FocusedWindow?.Focus();
    }
}
