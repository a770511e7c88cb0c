using Talveria.Client.Ui;
using static Talveria.Client.Startup.LoginHandler;

namespace Talveria.Client.Startup;

/// <summary>The forms by which a player comes in. While an answer is awaited, the last one stays in sight with all that was typed.</summary>
public sealed partial class LoginScreen(LoginHandler login, UIWindow channels, UIWindow captcha) : Composite
{
    /// <summary>Whether the player waits for an answer, so that the forms take no clicks.</summary>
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
        if (login.CurrentState == State.PLAY_NOW) _channelStoredPlayButton.Enter();
        else Submit();
    }

    void GoBack()
    {
        if (IsWaiting) Channels.ClickCancelWait.Invoke();
        else if (login.CurrentState is not (State.LOGIN or State.SELECT_SERVER)) login.ShowLogin();
    }

    /// <summary>Sends the form in front, or shows what it still lacks.</summary>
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
        // A player who sees the cursor jump to the empty field needs no words.
        var hasJumped = field is not null && field != Focus.Field;
        if (!hasJumped) PopUp.ShowNotification(T("Please fill in the empty fields."));
    }

    void Show(State state)
    {
        // Captcha and channels belong to their steps and close with them, however the player has left.
        if (state != State.REGISTER) captcha.Hide();
        if (state is not (State.SELECT_SERVER or State.CONNECT_TO_SERVER)) channels.Hide();
        // While the player waits, the forms only let clicks pass. To turn grey would make them flicker, for most answers come at once.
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
        // With its text selected, a remembered password is replaced when the player types one.
        first?.SelectAll();
    }

    void ShowButtons()
    {
        _registerConfirmButton.Interactable = login.Registration.CanSubmit;
        _passwordRecoveryConfirmButton.Interactable = login.Recovery.CanSubmit;
        _legacyUpdateConfirmButton.Interactable = login.Legacy.CanSubmit;
    }
}

/// <summary>A field of the start screen that writes into a form, and follows it.</summary>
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
            // As many digits as the highest number of an account has
            LoginField.Referrer => 10,
            _ => GameDefines.PasswordLenghtMax,
        };
        Changed = text => form[field] = text;
    }

    protected override void OnCreate()
    {
        Listen(_form.OnChange, Follow);
        Follow();
    }

    void Follow()
    {
        if (Text != _form[_field]) SetTextSilently(_form[_field]);
    }
}
