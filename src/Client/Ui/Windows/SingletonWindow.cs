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
