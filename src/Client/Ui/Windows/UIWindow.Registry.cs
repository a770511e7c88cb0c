namespace Talveria.Client.Ui;

// Which windows there are, and which one is in front.
partial class UIWindow
{
    static readonly Dictionary<WindowId, UIWindow> s_windows = [];

    /// <summary>In the order in which they came to the front; the last one is focused.</summary>
    static readonly List<UIWindow> s_activeWindows = [];

    static UIWindow() => Game.OnRestart(static () =>
    {
        s_windows.Clear();
        s_activeWindows.Clear();
    });

    public static UIWindow? FocusedWindow => s_activeWindows.LastOrDefault();

    /// <summary>The foremost window that Escape does not pass by.</summary>
    public static UIWindow? EscapeWindow => s_activeWindows.FindLast(static window => !window.LetsEscapePass);

    public static UIWindow? GetWindow(WindowId id) => s_windows.GetValueOrDefault(id);

    /// <summary>Whether any window with an id is open.</summary>
    public static bool IsWindowOpen()
    {
        foreach (var window in s_windows.Values)
            if (window.IsOpen) return true;
        return false;
    }

    public static bool IsWindowOpen(WindowId id) => GetWindow(id) is { IsOpen: true };

    public static void Open(WindowId id)
    {
        if (GetWindow(id) is { IsOpen: false } window) window.Show();
    }

    /// <summary>The first window keeps an id; a second one works without.</summary>
    static void RegisterWindow(UIWindow window)
    {
        if (!s_windows.TryAdd(window.WindowId, window))
            Logger.LogException(new InvalidOperationException($"Two windows want to be {window.WindowId}: \"{s_windows[window.WindowId].Node}\" and \"{window.Node}\"."), false, "window");
    }

    static void UnregisterWindow(UIWindow window)
    {
        if (GetWindow(window.WindowId) == window) s_windows.Remove(window.WindowId);
    }

    // Focus

    public bool IsFocused { get; private set; }

    /// <summary>It only tells something, and Escape means what lies behind it.</summary>
    protected bool LetsEscapePass { get; set; }

    public void Focus()
    {
        if (IsFocused) return;
        s_activeWindows.Remove(this);
        if (FocusedWindow is { } before) before.SetFocused(false);
        s_activeWindows.Add(this);
        SetFocused(true);
        BringToFront();
    }

    public void BringToFront()
    {
        Node.MoveToEnd();
        Overlay.Close();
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
