namespace Talveria.Client.Ui;

/// <summary>A key, alone or with another one held.</summary>
public readonly record struct Shortcut(Key Key, Key Modifier = Key.None)
{
    /// <summary>A key while either Shift is held.</summary>
    public static Shortcut Shift(Key key) => new(key, Key.LeftShift);

    public static implicit operator Shortcut(Key key) => new(key);

    /// <summary>A shortcut without a modifier is not struck while one is held: Ctrl+I is not I. Both keys called Enter mean the same.</summary>
    public bool IsStruck(Input input)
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

/// <summary>Holds a key for as long as it lives, also while hidden. Nothing is struck while the player types or a message box waits.</summary>
public class UIKeyBind(Key key, Key keyMod = Key.None) : Component
{
    /// <summary>What the key does. By default it shows and hides the window on the same node.</summary>
    public Action? Struck { get; init; }

    /// <summary>Takes the key from its holder, but only while shown: so an open bag takes 1 to 6 from the skills.</summary>
    public bool Borrows { get; init; }

    /// <summary>While this returns false, the key is not taken from its holder: a bag of one page has no pages to turn.</summary>
    public Func<bool>? IsOfUse { get; init; }

    internal Shortcut Shortcut => new(key, keyMod);

    internal virtual void Strike()
    {
        if (Struck is not null) Struck();
        else Node.Get<UIWindow>()?.Toggle();
    }

    protected override void OnCreate()
    {
        if (!Borrows) UIManager.RegisterKeyBind(key, keyMod, this);
    }

    protected override void OnEnable()
    {
        if (Borrows) UIManager.Borrowed.Add(this);
    }

    protected override void OnDisable() => UIManager.Borrowed.Remove(this);
    protected override void OnDestroy() => UIManager.UnregisterKeyBind(key, keyMod, this);
}
