using Talveria.Client.Ui;
using static Talveria.Client.Startup.LoginHandler;

namespace Talveria.Client.Startup;

/// <summary>The login and registration forms. During a request, the last form stays visible with its contents.</summary>
public sealed partial class LoginScreen(LoginHandler login, UIWindow channels, UIWindow captcha) : Composite
{
    /// <summary>Whether a request is running. The forms ignore clicks then.</summary>
    bool IsWaiting => login.CurrentState is State.WAITING or State.LOAD_SERVERS or State.CONNECT_TO_SERVER;

    protected override void OnCreate()
    {
        Listen(login.OnState, Show);
        Listen(UIManager.OnPressEnter, PressEnter);
        Listen(UIManager.OnPressEscape, GoBack);
        Show(login.CurrentState);
        foreach (var form in (ReadOnlySpan<LoginForm>)[login.Login, login.Registration, login.Recovery, login.Legacy]) Listen(form.OnChange, ShowButtons);
    }

    void PressEnter()
    {
        if (UIWindow.FocusedWindow is not null) return;
        if (login.CurrentState == State.PLAY_NOW) _channelStoredPlayButton.ClickByEnterKey();
        else Submit();
    }

    void GoBack()
    {
        if (IsWaiting) Channels.ClickCancelWait.Invoke();
        else if (login.CurrentState is not (State.LOGIN or State.SELECT_SERVER)) login.ShowLogin();
    }

    /// <summary>Sends the visible form, or focuses its first empty field.</summary>
    void Submit()
    {
        var lacksText = login.Form is { IsFilled: false };
        if (!lacksText)
        {
            login.Submit();
            return;
        }
        var field = Focus.Field;
        FocusFirstEmpty();
        // If the player sees the cursor jump to the empty field, no message is needed.
        var hasJumped = field is not null && field != Focus.Field;
        if (!hasJumped) PopUp.ShowNotification(T("Please fill in the empty fields."));
    }

    void Show(State state)
    {
        // These windows belong to their states and close with them.
        if (state != State.REGISTER) captcha.Hide();
        if (state is not (State.SELECT_SERVER or State.CONNECT_TO_SERVER)) channels.Hide();
        // The forms ignore clicks without turning grey, because most answers come at once and they would flicker.
        _forms.BlocksPointer = !IsWaiting;
        if (IsWaiting)
        {
            Focus.Set(null);
            return;
        }
        _loginWindow.Visible = state == State.LOGIN;
        _registerWindow.Visible = state == State.REGISTER;
        _passwordRecoveryWindow.Visible = state == State.PASSWORD_RECOVERY;
        _legacyUpdateWindow.Visible = state == State.LEGACY_UPDATE;
        _channelStoredWindow.Visible = login.IsStoredChannelShown;
        _channelStoredText.Text = login.StoredChannelText;
        _rememberMeToggle.SetSilently(login.RememberMe);
        ShowButtons();
        FocusFirstEmpty();
    }

    void FocusFirstEmpty()
    {
        var fields = _forms.Node.All<FormField>().FindAll(static field => field.Node.ActiveInTree);
        var first = fields.Find(static field => string.IsNullOrWhiteSpace(field.Text)) ?? fields.LastOrDefault();
        first?.TakeFocus();
        // Typing then replaces a remembered password.
        first?.SelectAll();
    }

    /// <summary>The login button stays enabled. It leads to the first empty field.</summary>
    void ShowButtons()
    {
        _registerConfirmButton.Interactable = login.Registration.CanSubmit;
        _passwordRecoveryConfirmButton.Interactable = login.Recovery.CanSubmit;
        _legacyUpdateConfirmButton.Interactable = login.Legacy.CanSubmit;
    }
}

/// <summary>A text field that is bound to a field of a <see cref="LoginForm"/>.</summary>
public sealed class FormField : TextField
{
    readonly LoginForm _form;
    readonly LoginField _field;

    public FormField(Caption label, LoginForm form, LoginField field) : base(label)
    {
        _form = form;
        _field = field;
        Large = true;
        IsMasked = field is LoginField.Password or LoginField.Repeated;
        Limit = field switch
        {
            LoginField.Account => GameDefines.AccountLenghtMax,
            LoginField.Email => GameDefines.EmailLenghtMax,
            // A referrer is an account number, which has at most 10 digits.
            LoginField.Referrer => 10,
            _ => GameDefines.PasswordLenghtMax,
        };
        Changed = text => form[field] = text;
    }

    protected override void OnCreate()
    {
        Listen(_form.OnChange, UpdateText);
        UpdateText();
    }

    void UpdateText()
    {
        if (Text != _form[_field]) SetTextSilently(_form[_field]);
    }
}
