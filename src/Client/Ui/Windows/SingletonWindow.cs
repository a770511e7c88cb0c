/*
 * Registers one window per type T: creation claims the static Instance, and only its holder's
 * destruction releases it for a successor.
 */
namespace Talveria.Client.Ui;

/// <summary>A window that exists only once in a scene. A second instance destroys itself.</summary>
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
        // A rejected duplicate also gets here. It never ran InitInstance, so it must not clean up
        // or clear the first window's registration.
        if (Instance != this) return;
        DestroyInstance();
        Instance = null;
    }
}
