/*
 * Asks for a password and passes it to the callback that Show received, then closes. Each change
 * of the window's state empties the field and drops the callback, so Show has to be called after
 * the window has opened. The Join button stays disabled while the field is empty.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Social;

/// <summary>Asks for the password of a locked post.</summary>
public sealed class UIFinderPassword(UIWindow window) : Panel
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Locked party"), static window => new UIFinderPassword(window)) { Kind = WindowKind.Dialog };

    [Gallery] static Locator Sample(GameDriver driver) => driver.Open<UIFinderPassword>();

    TextField _inputField = null!;
    Button _button = null!;
    Action<string>? _confirmed;

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Children =
        [
            new Remark(Icon.Lock, T("This party asks for its password.")),
            _inputField = new TextField(T("Password"))
            {
                IsMasked = true, Changed = text => _button.Interactable = text != "", Submitted = () => _button.Click(),
            },
            Footer.ForDialog(window,
                _button = new Button(T(3096, "Join")) { Kind = ButtonKind.Primary, Interactable = false, Clicked = OnClickConfirm }),
        ],
    };

    protected override void OnCreate() => Listen(window.OnStateChangeEvent, _ => Begin(null));

    public void Show(Action<string> confirmed)
    {
        Begin(confirmed);
        _inputField.TakeFocus();
    }

    void Begin(Action<string>? confirmed)
    {
        _inputField.Text = "";
        _confirmed = confirmed;
    }

    void OnClickConfirm()
    {
        // The callback must run before the window hides, because hiding raises the state event,
        // and Begin then clears both the callback and the text.
        _confirmed?.Invoke(_inputField.Text);
        window.Hide();
    }
}
