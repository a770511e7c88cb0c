namespace Talveria.Client.Ui;

/// <summary>A key, with or without a modifier.</summary>
public readonly record struct Shortcut(Key Key, Key Modifier = Key.None)
{
    /// <summary>A key while either Shift is held.</summary>
    public static Shortcut Shift(Key key) => new(key, Key.LeftShift);

    public static implicit operator Shortcut(Key key) => new(key);

    /// <summary>Whether the shortcut was pressed in this frame. Ctrl+I does not count as I. The number pad's Enter counts as Enter.</summary>
    public bool WasPressed(Input input)
    {
        var isPressed = Key == Key.Enter ? input.Submit : input.WasPressed(Key);
        if (!isPressed) return false;
        return Modifier == Key.None ? !input.Control && !input.Alt && !input.Shift : input.IsHeld(Modifier);
    }

    public override string ToString() => Modifier == Key.None ? NameOf(Key) : $"{NameOf(Modifier)} {NameOf(Key)}";

    static string NameOf(Key key) => key switch
    {
        >= Key.D0 and <= Key.D9 => $"{key - Key.D0}",
        Key.LeftShift or Key.RightShift => "Shift",
        Key.LeftControl or Key.RightControl => "Ctrl",
        Key.LeftAlt or Key.RightAlt => "Alt",
        _ => $"{key}",
    };
}

/// <summary>Binds a key, even while hidden. It does nothing while the player types or a message box asks a question.</summary>
public class UIKeyBind(Key key, Key keyMod = Key.None) : Component
{
    /// <summary>The key's action. By default it shows or hides the window on the same node.</summary>
    public Action? Pressed { get; init; }

    /// <summary>Overrides the usual binding, but only while visible: an open inventory takes 1 to 6 from the skills.</summary>
    public bool OverridesOthers { get; init; }

    /// <summary>While this returns false, the usual binding is not overridden: an inventory with one page needs no keys for pages.</summary>
    public Func<bool>? CanOverride { get; init; }

    internal Shortcut Shortcut => new(key, keyMod);

    internal virtual void Run()
    {
        if (Pressed is not null) Pressed();
        else Node.Get<UIWindow>()?.Toggle();
    }

    protected override void OnCreate()
    {
        if (!OverridesOthers) UIManager.RegisterKeyBind(key, keyMod, this);
    }

    protected override void OnEnable()
    {
        if (OverridesOthers) UIManager.OverridingBinds.Add(this);
    }

    protected override void OnDisable() => UIManager.OverridingBinds.Remove(this);
    protected override void OnDestroy() => UIManager.UnregisterKeyBind(key, keyMod, this);
}
