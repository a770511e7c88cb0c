namespace Talveria.Client.Ui;

/// <summary>
/// Enables a menu entry, its shortcut and its HUD buttons until the component is destroyed. On a window it opens that:
/// <c>With = [new MenuTile(MenuEntry.Quests)]</c>. On a page of a window it opens the window, and the action selects the page.
/// Anywhere else it only runs the action.
/// </summary>
public sealed class MenuTile(MenuEntry entry, Action? whenChosen = null) : UIKeyBind(entry.Shortcut.Key, entry.Shortcut.Modifier)
{
    static readonly Dictionary<MenuEntry, MenuTile> s_tiles = [];

    UIWindow? _window;

    /// <summary>Raised when a tile is added or removed, its news changes, or its window opens or closes.</summary>
    public static Signal<MenuEntry> OnChange { get; } = new();

    /// <summary>Raised before a tile opens something, by a click or a key.</summary>
    internal static Signal OnChoose { get; } = new();

    public static IEnumerable<MenuTile> All => s_tiles.Values;
    public static MenuTile? Of(MenuEntry entry) => s_tiles.GetValueOrDefault(entry);

    public MenuEntry Entry => entry;

    /// <summary>Whether the tile's window is open, at any page.</summary>
    public bool IsOpen { get; private set; }

    /// <summary>Shows the lozenge on the tile and its buttons. A tile on a window also shows that window's news.</summary>
    public bool HasNews
    {
        get => field || _window is { HasNews: true } && _window.Node == Node;
        set
        {
            field = value;
            NotifyChange();
        }
    }

    /// <summary>Opens the tile's window or page, like a click in the menu.</summary>
    public void Open()
    {
        OnChoose.Invoke();
        _window?.Show();
        whenChosen?.Invoke();
    }

    /// <summary>Opens or closes the tile's window or page, like the key and the HUD buttons.</summary>
    public void Toggle()
    {
        // The window may be open at another page, which hides the tile's node.
        if (IsOpen && Node.ActiveInTree) _window!.Hide();
        else Open();
    }

    internal override void Run() => Toggle();

    protected override void OnCreate()
    {
        if (!s_tiles.TryAdd(entry, this))
            throw new InvalidOperationException($"The menu entry {entry.Name} has two tiles, \"{s_tiles[entry].Node}\" and \"{Node}\".");
        base.OnCreate();
        _window = Node.GetAbove<UIWindow>();
        if (_window is not null)
        {
            Listen(_window.OnStateChangeEvent, Follow);
            Listen(_window.OnNewsChange, NotifyChange);
            Listen(LanguageManager.OnChangeLanguage, RefreshTexts);
        }
        Follow(_window is { IsOpen: true });
    }

    void Follow(bool isOpen)
    {
        IsOpen = isOpen;
        NotifyChange();
    }

    /// <summary>
    /// Refreshes an open window after a change of language, because much of its text is set when it opens. Its cards and pickers close. The
    /// focused window is skipped: it is the settings window, where the player chose the language.
    /// </summary>
    void RefreshTexts()
    {
        if (_window is not { IsOpen: true, IsFocused: false }) return;
        // A window with several tiles is refreshed once.
        if (All.First(tile => tile._window == _window) != this) return;
        _window.HideAll(other => other.Owner == _window);
        _window.ReloadContent();
    }

    void NotifyChange() => OnChange.Invoke(entry);

    protected override void OnDestroy()
    {
        base.OnDestroy();
        if (Of(entry) != this) return;
        s_tiles.Remove(entry);
        NotifyChange();
    }
}
