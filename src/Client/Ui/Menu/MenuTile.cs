namespace Talveria.Client.Ui;

/// <summary>
/// Takes a place in the menu, with its key and its buttons on the HUD, for as long as it lives. Beside a window it opens that:
/// <c>With = [new MenuTile(MenuEntry.Quests)]</c>. Beside a page in a window it opens the window, and its action turns to the
/// page. Anywhere else there is only the action.
/// </summary>
public sealed class MenuTile(MenuEntry entry, Action? whenChosen = null) : UIKeyBind(entry.Shortcut.Key, entry.Shortcut.Modifier)
{
    static readonly Dictionary<MenuEntry, MenuTile> s_tiles = [];

    UIWindow? _window;

    /// <summary>A tile has come or gone, or it has other news, or what it opens was opened or closed.</summary>
    public static Signal<MenuEntry> OnChange { get; } = new();

    /// <summary>A tile is about to open something, by whatever click or key.</summary>
    internal static Signal OnChoose { get; } = new();

    public static IEnumerable<MenuTile> All => s_tiles.Values;
    public static MenuTile? Of(MenuEntry entry) => s_tiles.GetValueOrDefault(entry);

    public MenuEntry Entry => entry;

    /// <summary>Whether the tile's window is open, on whatever page.</summary>
    public bool IsOpen { get; private set; }

    /// <summary>The lozenge on the tile and on its buttons. A tile beside a window has the window's news too.</summary>
    public bool HasNews
    {
        get => field || _window is { HasNews: true } && _window.Node == Node;
        set
        {
            field = value;
            Tell();
        }
    }

    /// <summary>Opens what the tile stands for, as a click in the menu does.</summary>
    public void Choose()
    {
        OnChoose.Invoke();
        _window?.Show();
        whenChosen?.Invoke();
    }

    /// <summary>Opens what the tile stands for or closes it again, as the key and the buttons do.</summary>
    public void Toggle()
    {
        // The window may be open at another page than the tile's.
        if (IsOpen && Node.ActiveInTree) _window!.Hide();
        else Choose();
    }

    internal override void Strike() => Toggle();

    protected override void OnCreate()
    {
        if (!s_tiles.TryAdd(entry, this)) throw new InvalidOperationException($"\"{s_tiles[entry].Node}\" and \"{Node}\" both want the tile {entry.Name}.");
        base.OnCreate();
        _window = Node.GetAbove<UIWindow>();
        if (_window is not null)
        {
            Listen(_window.OnStateChangeEvent, Follow);
            Listen(_window.OnNewsChange, Tell);
            Listen(LanguageManager.OnChangeLanguage, FillAnew);
        }
        Follow(_window is { IsOpen: true });
    }

    void Follow(bool isOpen)
    {
        IsOpen = isOpen;
        Tell();
    }

    /// <summary>
    /// Fills an open window in the new language, because much of its text is written when it opens. Its cards and pickers close. The window in
    /// front is that of the settings, where the player has just chosen the language.
    /// </summary>
    void FillAnew()
    {
        if (_window is not { IsOpen: true, IsFocused: false }) return;
        _window.HideAll(other => other.Owner == _window);
        _window.FillAnew();
    }

    void Tell() => OnChange.Invoke(entry);

    protected override void OnDestroy()
    {
        base.OnDestroy();
        if (Of(entry) != this) return;
        s_tiles.Remove(entry);
        Tell();
    }
}
