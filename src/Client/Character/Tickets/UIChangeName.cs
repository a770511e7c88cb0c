/*
 * Takes a new name from two fields, checks it, asks for confirmation and sends it to the server.
 * Each opening empties the fields and sets their limits; submitting the first field leads to the
 * second, and submitting that one clicks the button. FaultOf decides whether the click ends in a
 * message box or in the question. The window hides when UserManager.OnChangeName reports a granted
 * name, so after a refusal the entries are still there to be changed.
 */
using Talveria.Client.Items;
using Talveria.Client.Startup;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Client.Character;

/// <summary>Lets the player enter a new name twice, and requests it. The window stays open until the server accepts the name.</summary>
public sealed class UIChangeName(UIWindow window) : Panel
{
    [InGameplayScene(Dock.Windows)]
    static UIWindow Window() => new(T("Change name"), static window => new UIChangeName(window))
    {
        Kind = WindowKind.Dialog, DisplayEvent = Channels.CharacterChangeNameDisplay, DisconnectEvent = NetworkManager.OnDisconnect,
    };

    [Gallery]
    static Locator Sample(GameDriver driver) =>
        driver.UseTicket<UIChangeName>(Item.ChangeNameTicket()).Type("_nameInput", "Ysmerin").Type("_confirmInput", "Ysme");

    Label _informationText = null!;
    TextField _nameInput = null!, _confirmInput = null!;
    Button _changeButton = null!;

    protected override Element Layout() => new Column
    {
        Gap = Theme.WideGap,
        Children =
        [
            _informationText = new Label(),
            _nameInput = new TextField(T("New name")) { Changed = _ => _nameInput.Clean(NameGenerator.ValidateName) },
            _confirmInput = new TextField(T("Repeat the name")) { Changed = _ => _confirmInput.Clean(NameGenerator.ValidateName) },
            Footer.ForDialog(window, _changeButton = new Button(T("Change")) { Kind = ButtonKind.Primary, Clicked = OnClickChange }),
        ],
    };

    protected override void OnCreate()
    {
        // These delegates bind their target at once, so both fields and the button must exist
        // already. Inside the initializers of Layout, _confirmInput would still be null when
        // _nameInput is created.
        _nameInput.Submitted = _confirmInput.TakeFocus;
        _confirmInput.Submitted = _changeButton.Click;
        WhenOpened(window, HandleOpened);
        Listen(UserManager.OnChangeName, isGranted => { if (isGranted) window.Hide(); });
    }

    void HandleOpened()
    {
        _informationText.Caption = T(1240, "A name has {0} to {1} characters. The ticket is used up when the name is yours.",
            GameDefines.NameLenghtMin, GameDefines.NameLenghtMax);
        _nameInput.Limit = _confirmInput.Limit = GameDefines.NameLenghtMax;
        _nameInput.Text = _confirmInput.Text = "";
        _nameInput.TakeFocus();
    }

    void OnClickChange()
    {
        // The request sends this copy, which is the name that was checked, even if the field
        // changes while the question is open. The question shows the result of ToSafeName instead.
        var name = _nameInput.Text;
        var fault = FaultOf(name, _confirmInput.Text);
        if (!fault.IsEmpty) PopUp.Show(T(91, "Please check your character"), fault);
        else Confirm(QuestionAbout(T(1433, "Do you really want to take this name?"), name.ToSafeName()), () =>
        {
            // The window can close while the question is open, and then the request is dropped.
            if (window.IsOpen) SendRequest(PacketCode.CHANGE_NAME, packet => packet.AddString(name));
        }, acceptText: T("Change"));
    }

    /// <summary>
    /// Returns the first fault found, or the empty default for a name that may be sent. Both length
    /// bounds are themselves allowed. The second entry needs no length check, because it must equal
    /// the first to pass.
    /// </summary>
    static Caption FaultOf(string name, string again)
    {
        if (name == "" || again == "") return Phrase.BadName;
        if (name.Length < GameDefines.NameLenghtMin || name.Length > GameDefines.NameLenghtMax) return Phrase.BadName;
        return name == again ? default : T(1244, "The two names are not the same.");
    }
}
