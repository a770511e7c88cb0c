namespace Talveria.Client.Ui;

/// <summary>
/// Lets the game server reach into the interface: it names a control by its path and presses it, switches it, marks it,
/// or watches what the player does with it.
/// </summary>
public sealed class UIInteraction : GameComponent
{
    protected override void OnCreate() => On(PacketCode.UI_INTERACTIVE, HandleData);

    static void HandleData(InPacket packet)
    {
        var (kind, id, path, action) = (packet.GetUInt8(), packet.GetUInt32(), packet.GetString(), packet.GetUInt8());
        switch (kind)
        {
            case 0: Dispatch<Button, UIInteractiveButton>(kind, id, path, action); break;
            case 1: Dispatch<Toggle, UIInteractiveToggle>(kind, id, path, action); break;
            case 2: Dispatch<UIWindow, UIInteractiveWindow>(kind, id, path, action); break;
            case 3: Dispatch<Element, UIInteractiveEffect>(kind, id, path, action); break;
        }
    }

    static void Dispatch<TControl, TWatcher>(byte kind, uint id, string path, byte action)
        where TControl : Element
        where TWatcher : UIInteractiveBase<TControl>, new()
    {
        if (Screen.Find<TControl>(path) is not { } control) return;
        var watcher = control.Node.Get<TWatcher>();
        if (action == 0) watcher?.Destroy();
        else (watcher ?? control.Node.Add(new TWatcher())).SetData(kind, id, action);
    }
}

/// <summary>Beside a control that the server watches: does what the server wants, and tells what the player does.</summary>
public abstract class UIInteractiveBase<T> : Component where T : Element
{
    byte _type;
    uint _id;

    protected T Control => (T)Node.Components[0];

    public void SetData(byte kind, uint id, byte action)
    {
        (_type, _id) = (kind, id);
        Load(action);
    }

    protected abstract void Load(byte action);

    protected OutPacket Create() => OutPacket.Create(PacketCode.UI_INTERACTIVE).AddUInt8(_type).AddUInt32(_id);
}

/// <summary>Answers the next click only.</summary>
public sealed class UIInteractiveButton : UIInteractiveBase<Button>
{
    protected override void OnCreate() => Listen(Control.OnClick, () =>
    {
        Create().Send();
        Destroy();
    });

    protected override void Load(byte action)
    {
        if (action == 2) Control.Click();
    }
}

public sealed class UIInteractiveToggle : UIInteractiveBase<Toggle>
{
    protected override void OnCreate() => Listen(Control.OnChange, value => Create().AddBool(value).Send());

    protected override void Load(byte action)
    {
        if (action is 2 or 3) Control.Value = action == 2;
    }
}

public sealed class UIInteractiveWindow : UIInteractiveBase<UIWindow>
{
    protected override void OnCreate() => Listen(Control.OnStateChangeEvent, isShown => Create().AddBool(isShown).Send());

    protected override void Load(byte action)
    {
        if (action is 2 or 3) Control.Toggle(action == 2);
    }
}

public sealed class UIInteractiveEffect : UIInteractiveBase<Element>
{
    UIEffect? _effect;

    protected override void Load(byte action)
    {
        _effect.Live()?.Node.Destroy();
        _effect = UIEffect.Show(Control, action);
    }

    protected override void OnDestroy() => _effect.Live()?.Node.Destroy();
}
