/*
 * Serves as a shared dialog for entering a player's name. The caller passes title, button text and
 * a callback through AskFor; the dialog cleans the input, hands over the name and closes. It knows
 * nothing of what the name is used for.
 */
using Talveria.Client.Startup;
using Talveria.Client.Ui;

namespace Talveria.Client.Social;

/// <summary>Asks for the name of a player to befriend or to block.</summary>
public sealed class UISocialAdd(UIWindow window) : Panel
{
    [InGameplayScene(Dock.Windows)] static UIWindow Window() => new(T("Add friend"), static window => new UISocialAdd(window)) { Kind = WindowKind.Dialog };

    [Gallery]
    static Locator Sample(GameDriver driver)
    {
        driver.Open<UISocial>().Click("AddFriend");
        return driver.Locate<UISocialAdd>().Type("_addInput", "Corrin");
    }

    TextField _addInput = null!;
    Button _addButton = null!;
    Action<string>? _send;

    /// <summary>The longest name that the social windows accept. By design, it is three times the limit for a character's name.</summary>
    internal static int NameLimit => GameDefines.NameLenghtMax * 3;

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Children =
        [
            _addInput = new TextField(T("Name of the character")) { Changed = _ => HandleInputValueChanged(), Submitted = HandleContinue },
            Footer.ForDialog(window, _addButton = new Button(T("Add")) { Kind = ButtonKind.Primary, Clicked = HandleContinue }),
        ],
    };

    /// <summary>
    /// Resets all that an earlier use may have left behind. The button starts locked, as the field
    /// is empty.
    /// </summary>
    public void AskFor(Caption title, Caption action, Action<string> send)
    {
        window.Title = title;
        _send = send;
        _addInput.Limit = NameLimit;
        _addInput.Text = "";
        _addButton.Interactable = false;
        _addButton.Caption = action;
        _addInput.TakeFocus();
    }

    void HandleInputValueChanged()
    {
        // Cleans before the check, so input of which nothing remains keeps the button locked.
        _addInput.Clean(NameGenerator.ValidateName);
        _addButton.Interactable = _addInput.Text != "";
    }

    void HandleContinue()
    {
        // Submitting from the text field does not go through the button, so the empty name is
        // checked again. The window check keeps a second submission from sending the name twice.
        if (_addInput.Text == "" || !window.IsOpen) return;
        _send?.Invoke(_addInput.Text);
        window.Hide();
    }
}
