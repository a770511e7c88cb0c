using static Talveria.Client.Ui.UIInteraction;

namespace Talveria.Client.Ui;

/// <summary>Lets the game server press, switch, highlight or watch a control, which it names by its path.</summary>
public sealed class UIInteraction : GameComponent
{
    const byte BUTTON = 0, TOGGLE = 1, WINDOW = 2, EFFECT = 3;

    /// <summary>Actions of the server. Any other number only watches the control, or is the number of an effect.</summary>
    internal const byte FORGET = 0, CLICK = 2, TURN_ON = 2, TURN_OFF = 3;

    protected override void OnCreate() => On(PacketCode.UI_INTERACTIVE, HandleData);

    static void HandleData(InPacket packet)
    {
        var kind = packet.GetUInt8();
        var id = packet.GetUInt32();
        var path = packet.GetString();
        var action = packet.GetUInt8();
        switch (kind)
        {
            case BUTTON: Dispatch<Button, UIInteractiveButton>(kind, id, path, action); break;
            case TOGGLE: Dispatch<Toggle, UIInteractiveToggle>(kind, id, path, action); break;
            case WINDOW: Dispatch<UIWindow, UIInteractiveWindow>(kind, id, path, action); break;
            case EFFECT: Dispatch<Element, UIInteractiveEffect>(kind, id, path, action); break;
        }
    }

    static void Dispatch<TControl, TWatcher>(byte kind, uint id, string path, byte action)
        where TControl : Element
        where TWatcher : UIInteractiveBase<TControl>, new()
    {
        if (Screen.Find<TControl>(path) is not { } control)
        {
            Log.Write($"The server has requested an unknown control: {TextBlock.Truncate(path, 200).ReplaceLineEndings(" ")}");
            return;
        }
        var watcher = control.Node.Get<TWatcher>();
        if (action == FORGET) watcher?.Destroy();
        else (watcher ?? control.Node.Add(new TWatcher())).SetData(kind, id, action);
    }
}

/// <summary>Carries out the server's actions on the control of its node, and reports its use.</summary>
public abstract class UIInteractiveBase<T> : ElementComponent<T> where T : Element
{
    byte _type;
    uint _id;

    public void SetData(byte kind, uint id, byte action)
    {
        _type = kind;
        _id = id;
        Load(action);
    }

    protected abstract void Load(byte action);

    protected OutPacket Create() => OutPacket.Create(PacketCode.UI_INTERACTIVE).AddUInt8(_type).AddUInt32(_id);
}

/// <summary>Reports only the next click.</summary>
public sealed class UIInteractiveButton : UIInteractiveBase<Button>
{
    protected override void OnCreate() => Listen(Element.OnClick, () =>
    {
        Create().Send();
        Destroy();
    });

    protected override void Load(byte action)
    {
        if (action == CLICK) Element.Click();
    }
}

/// <summary>Reports every change of a toggle.</summary>
public sealed class UIInteractiveToggle : UIInteractiveBase<Toggle>
{
    protected override void OnCreate() => Listen(Element.OnChange, value => Create().AddBool(value).Send());

    protected override void Load(byte action)
    {
        if (action is TURN_ON or TURN_OFF) Element.Value = action == TURN_ON;
    }
}

/// <summary>Reports whenever a window opens or closes.</summary>
public sealed class UIInteractiveWindow : UIInteractiveBase<UIWindow>
{
    protected override void OnCreate() => Listen(Element.OnStateChangeEvent, isShown => Create().AddBool(isShown).Send());

    protected override void Load(byte action)
    {
        if (action is TURN_ON or TURN_OFF) Element.Toggle(action == TURN_ON);
    }
}

/// <summary>Highlights an element until the server ends it.</summary>
public sealed class UIInteractiveEffect : UIInteractiveBase<Element>
{
    UIEffect? _effect;

    protected override void Load(byte action)
    {
        _effect.NullIfDestroyed()?.Node.Destroy();
        _effect = UIEffect.Show(Element, action, isRequested: true);
    }

    protected override void OnDestroy() => _effect.NullIfDestroyed()?.Node.Destroy();
}
