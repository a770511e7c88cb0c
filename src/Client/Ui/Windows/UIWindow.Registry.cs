namespace Talveria.Client.Ui;

// The list of windows, and their focus.
partial class UIWindow
{
    static readonly Dictionary<WindowId, UIWindow> s_windows = [];
    static readonly List<UIWindow> s_all = [];

    /// <summary>The open windows that have been focused, the current one last.</summary>
    static readonly List<UIWindow> s_activeWindows = [];

    static UIWindow()
    {
        Window.OnResize.AddListener(HandleResize);
        Game.OnRestart(static () =>
        {
            s_windows.Clear();
            s_all.Clear();
            s_activeWindows.Clear();
        });
    }

    public static UIWindow? FocusedWindow => s_activeWindows.LastOrDefault();

    /// <summary>The window that Escape closes. Message boxes come first; during a reconnect only they count.</summary>
    public static UIWindow? EscapeWindow
    {
        get
        {
            var top = s_activeWindows.FindLast(static window => !window.IsSkippedByEscape && window.IsInPopUpLayer);
            if (UIManager.Instance is not { InputDisabled: true }) top ??= s_activeWindows.FindLast(static window => !window.IsSkippedByEscape);
            // A click focuses a darkened window, but the dialog over it must close first.
            while (top is not null && s_activeWindows.Find(other => other._below == top && !other.IsSkippedByEscape) is { } over) top = over;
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

    public static bool IsDialogInFront => FocusedWindow is { Kind: WindowKind.Dialog };

    public static bool IsWindowOpen(WindowId id) => GetWindow(id) is { IsOpen: true };

    public static void Open(WindowId id)
    {
        if (GetWindow(id) is { IsOpen: false } window) window.Show();
    }

    /// <summary>The window of a type, or with a panel of that type. Null if the scene has none, or the server has disabled it.</summary>
    public static UIWindow? GetWindow<T>() where T : class
    {
        foreach (var window in s_all)
            if (!window.IsDestroyed && (window is T || window._panel is T)) return window;
        return null;
    }

    /// <summary>The panel or window of a type, open or not.</summary>
    public static T? Find<T>() where T : class
    {
        var window = GetWindow<T>();
        return window as T ?? window?._panel as T;
    }

    /// <summary>
    /// Shows the panel or window of a type, and returns it: <c>UIWindow.Open&lt;UIItemInfo&gt;(this)?.Show(item)</c>.
    /// </summary>
    /// <param name="owner">The window around this element becomes the owner.</param>
    public static T? Open<T>(Element? owner = null) where T : class
    {
        if (owner is null) GetWindow<T>()?.Show();
        else GetWindow<T>()?.ShowFor(owner);
        return Find<T>();
    }

    /// <summary>If two windows have the same id, only the first is found by it.</summary>
    static void RegisterWindow(UIWindow window)
    {
        s_all.Add(window);
        if (window.WindowId != WindowId.None && !s_windows.TryAdd(window.WindowId, window))
            Logger.LogException(new InvalidOperationException(
                $"Two windows have the id {window.WindowId}: \"{s_windows[window.WindowId].Node}\" and \"{window.Node}\"."), false, "window");
    }

    static void UnregisterWindow(UIWindow window)
    {
        s_all.Remove(window);
        if (GetWindow(window.WindowId) == window) s_windows.Remove(window.WindowId);
    }

    // Focus

    internal static Signal<UIWindow> OnFront { get; } = new();

    public bool IsFocused { get; private set; }

    /// <summary>Whether the window is in the layer of the message boxes or above it.</summary>
    bool IsInPopUpLayer
    {
        get
        {
            Element top = this;
            while (top.Parent is { } parent) top = parent;
            return top.Order >= Layers.PopUps;
        }
    }

    /// <summary>Whether Escape skips this window, because it has only just opened by itself and the player cannot have read it.</summary>
    protected virtual bool IsSkippedByEscape => IsResult && IsTooNewToClick && _below is null;

    public void Focus()
    {
        // A focused part of the HUD would keep Escape from opening the menu.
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
        // Dialogs stay in front of their owner.
        foreach (var other in s_all)
            if (other.Owner == this && other.Kind == WindowKind.Dialog) other.BringToFront();
    }

    void SetFocused(bool value)
    {
        IsFocused = value;
        if (Frame is not null) Frame.IsInFront = value;
    }

    /// <summary>Returns the focus to the previous window.</summary>
    void Unfocus()
    {
        s_activeWindows.Remove(this);
        if (!IsFocused) return;
        SetFocused(false);
        FocusedWindow?.Focus();
    }
}
