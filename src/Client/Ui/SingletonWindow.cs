using Talveria.Engine;

namespace Talveria.Client.Ui;

/// <summary>A window of which a scene has one. The first living copy is the one, and a second takes itself away again.</summary>
public abstract class SingletonWindow<T> : UIWindow where T : SingletonWindow<T>
{
    protected SingletonWindow() { }
    protected SingletonWindow(Caption title) : base(title) { }

    public static T? Instance { get; private set; }

    protected virtual void InitInstance() { }
    protected virtual void DestroyInstance() { }

    protected override void OnCreate()
    {
        base.OnCreate();
        if (Instance is not null)
        {
            Node.Destroy();
            return;
        }
        Instance = (T)this;
        InitInstance();
    }

    protected override void OnDestroy()
    {
        base.OnDestroy();
        if (Instance != this) return;
        DestroyInstance();
        Instance = null;
    }
}

/// <summary>Lets channels show and hide a window from a node of its own.</summary>
public sealed class WindowEvent : Component
{
    /// <summary>Unless told, the window on the same node.</summary>
    public UIWindow? Window { get; set; }
    public Signal<bool>? WindowToggleEvent { get; init; }
    public Signal? WindowDisplayEvent { get; init; }

    protected override void OnCreate()
    {
        Window ??= Node.Get<UIWindow>();
        if (WindowToggleEvent is not null) Listen(WindowToggleEvent, HandleToggle);
        if (WindowDisplayEvent is not null) Listen(WindowDisplayEvent, HandleDisplay);
    }

    public void HandleToggle(bool value)
    {
        if (Window is { } window && window.IsOpen != value) window.Toggle(value);
    }

    public void HandleDisplay() => Window?.Show();
}
