/*
 * Runs the login as a state machine. An action of the player or an event of a publisher ends in a
 * request method, which calls Wait to enter a waiting state and note the awaited answer, and then
 * sends the packet. SetState ends the previous wait, prepares the form of the new state and raises
 * OnState last, so that the screen sees finished values. OnCreate must fill the login form and the
 * stored username before OnStart enters the first state, which compares the two.
 */
using System.Globalization;

namespace Talveria.Client.Startup;

/// <summary>
/// Logs the player in and connects to a game server. It holds the state and the forms, and handles the servers' answers;
/// <see cref="LoginScreen"/> only displays them.
/// </summary>
public sealed partial class LoginHandler : GameComponent
{
    /// <summary>
    /// Shared by the normal login, the browser login and the password recovery.
    /// </summary>
    static readonly Caption s_loggingIn = T(2910, "Logging in");

    public enum State
    {
        /// <summary>
        /// LOGIN comes first and is thus the default value, so a screen that reads CurrentState
        /// before OnStart already gets the login form.
        /// </summary>
        LOGIN, REGISTER, LEGACY_UPDATE, PASSWORD_RECOVERY, WAITING, LOAD_SERVERS, PLAY_NOW, SELECT_SERVER, CONNECT_TO_SERVER,
    }

    /// <summary>The request that awaits an answer. Every change of state resets it, so late answers are ignored.</summary>
    enum Awaited { None, Login, SocialLogin, Register, PasswordRecovery, UpdateLegacy, ChannelList }

    /// <summary>Seconds without a connection until the player is told that the server does not answer.</summary>
    const double NO_ANSWER_DELAY = 5;

    /// <summary>
    /// Fills the referrer's place in a registration packet when the form has no such field. It
    /// equals the result of a failed parse in Register.
    /// </summary>
    const uint NO_REFERRER = 0;

    /// <summary>
    /// Wait sets it after SetState has reset it. The silence check in OnCreate reads it to know
    /// whether a request is running.
    /// </summary>
    Awaited _awaited;

    /// <summary>
    /// Null until the first Wait. SetState stops it, so that the notice of an old request cannot
    /// replace the waiting text of a later one.
    /// </summary>
    Routine? _noAnswerNotice;

    bool _isGuest;
    /// <summary>
    /// The remembered account, or empty. A password from storage stays in the login form only while
    /// the form's account equals this text.
    /// </summary>
    string _storedUsername = "";

    // The provider's account that will be linked to an account of the game
    byte _lastSocialProvider = byte.MaxValue;
    /// <summary>
    /// Sent together with the provider's code when the legacy form ends in a new registration.
    /// </summary>
    string _lastSocialID = "";
    string _lastSocialEmail = "";

    /// <summary>Whether the server found an old account to link to the provider's. If not, a new one is registered.</summary>
    bool _legacyUpdateSocial;

    public State CurrentState { get; private set; }

    /// <summary>Raised when a state is entered, even if it is the current one.</summary>
    public Signal<State> OnState { get; } = new();

    /// <summary>
    /// The forms live as long as the handler, so their texts survive a change of state unless a
    /// method clears them.
    /// </summary>
    public LoginForm Login { get; } = new(LoginField.Account, LoginField.Password);
    public LoginForm Registration { get; } = new(LoginField.Account, LoginField.Email, LoginField.Password, LoginField.Repeated);
    public LoginForm Recovery { get; } = new(LoginField.Account, LoginField.Password, LoginField.Repeated);
    public LoginForm Legacy { get; } = new(LoginField.Account, LoginField.Email, LoginField.Password, LoginField.Repeated);

    /// <summary>The visible form, or null.</summary>
    public LoginForm? Form => CurrentState switch
    {
        State.LOGIN => Login,
        State.REGISTER => Registration,
        State.PASSWORD_RECOVERY => Recovery,
        State.LEGACY_UPDATE => Legacy,
        _ => null,
    };

    /// <summary>Whether to store the next login.</summary>
    public bool RememberMe { get; set; }

    protected override void OnCreate()
    {
        OnCSS(PacketCodeCSS.NORMAL_LOGIN, HandleNormalLogin);
        OnCSS(PacketCodeCSS.SOCIAL_LOGIN, HandleSocialLogin);
        OnCSS(PacketCodeCSS.NORMAL_REGISTER, HandleRegister);
        OnCSS(PacketCodeCSS.PASSWORD_RECOVERY, HandlePasswordRecovery);
        OnCSS(PacketCodeCSS.UPDATE_LEGACY_ACCOUNT, HandleUpdateLegacy);
        Listen(FakeBrowser.OnCompleteLoginAction, HandleBrowserLogin);
        // The timeout counts only during a request, because a player who fills in a form may be
        // silent for any length of time.
        Own(NetworkManagerCSS.CloseIfSilentWhile(() => _awaited != Awaited.None, NetworkManagerCSS.LONG_TIMEOUT));
        Listen(NetworkManagerCSS.OnDisconnect, HandleDisconnectCSS);
        Listen(LoginData.OnPasswordChange, () =>
        {
            // Rereads the password only if the form still holds the remembered account. What was
            // typed for another account stays.
            if (Login[LoginField.Account] == _storedUsername) Login[LoginField.Password] = RememberedLogin.Read().Password;
        });
        ListenToPublisher(Channels.TreloSDK);
        ListenToPublisher(Channels.PalluSDK);
        SetUpChannelChoice();

        (Login[LoginField.Account], Login[LoginField.Password]) = RememberedLogin.Read();
        // Without this line, the first SetState would find the account different from the empty
        // text and clear the password that was just read.
        _storedUsername = Login[LoginField.Account];
        RememberMe = _storedUsername != "";
    }

    protected override void OnStart() => SetState(State.LOGIN);

    /// <summary>
    /// A publisher's login skips the form: its account and password go straight into a normal login
    /// request. Its other two events lead to the login form.
    /// </summary>
    void ListenToPublisher(SDKChannels publisher)
    {
        Listen(publisher.Init, _ => ShowLogin());
        Listen(publisher.Login, (account, password) =>
        {
            ExternalSDKWrapper.Username = account;
            ExternalSDKWrapper.Password = password;
            LogIn(account, password);
        });
        Listen(publisher.Logout, ShowLogin);
    }

    // Actions of the player

    public void ShowLogin() => SetState(State.LOGIN);
    public void ShowRegistration() => SetState(State.REGISTER);

    public void ShowPasswordRecovery()
    {
        // Clears before SetState, because that raises OnState and the screen then focuses the
        // first empty field.
        Recovery.Clear(LoginField.Account, LoginField.Password, LoginField.Repeated);
        SetState(State.PASSWORD_RECOVERY);
    }

    /// <summary>Sends the visible form.</summary>
    public void Submit()
    {
        // A state without a matching case does nothing. A second click after a login therefore
        // sends nothing, as the first has already changed the state to WAITING. The conditions of
        // REGISTER and LEGACY_UPDATE also show the error when they fail.
        switch (CurrentState)
        {
            case State.LOGIN when Login.CanSubmit:
                LogIn(Login[LoginField.Account], Login[LoginField.Password]);
                break;
            case State.REGISTER when CheckRegistration():
                SubmitRegistration();
                break;
            case State.PASSWORD_RECOVERY when Recovery.CanSubmit:
                // This form has no e-mail field, so only the passwords are compared instead of
                // calling Validate.
                if (Recovery.PasswordsMatch) RecoverPassword();
                else PopUp.ShowError(LoginForm.PasswordsDiffer);
                break;
            case State.LEGACY_UPDATE when Legacy.CanSubmit && Validate(Legacy):
                UpdateLegacy();
                break;
        }
    }

    public void LogInAsGuest()
    {
        if (!LoginData.EnableGuestLogin) return;
        if (LoginData.GuestLoginText == "") LogIn("", "", isGuest: true);
        else PopUp.Ask(this, new()
        {
            Title = T(3155, "Playing as a guest"), Content = LoginData.GuestLoginText,
            Accept = T("Play"), OnAccept = () => LogIn("", "", isGuest: true),
        });
    }

    /// <summary>Opens the login page of a provider in the browser.</summary>
    public void LogInWith(LoginDataType provider) => FakeBrowser.InitSocial(provider, accountManager: false);

    // Requests

    void LogIn(string account, string password, bool isGuest = false)
    {
        // UpdateLegacy sends this number, so one from an earlier attempt must not remain.
        LoginData.AccountID = 0;
        _isGuest = isGuest;
        // Waits before sending, so that the answer finds its request noted.
        Wait(Awaited.Login, s_loggingIn);
        OutPacket.Create(PacketCodeCSS.NORMAL_LOGIN).AddString(account).AddString(password).AddBool(isGuest).SendCSS();
    }

    /// <summary>
    /// Runs on submitting and again after the captcha. The state comes first: if the player has
    /// left the registration meanwhile, the check fails without an error message.
    /// </summary>
    bool CheckRegistration() => CurrentState == State.REGISTER && Registration.CanSubmit && Validate(Registration);

    void SubmitRegistration()
    {
        if (!LoginData.UseAccountRegisterCaptcha)
        {
            Register();
            return;
        }
        // Locked until one of the two callbacks runs. Entering REGISTER again also unlocks the
        // form.
        Registration.IsEnabled = false;
        Channels.RegisterCaptcha.Invoke(
            () =>
            {
                // The player may have changed the form since.
                Registration.IsEnabled = true;
                if (CheckRegistration()) Register();
            },
            () => Registration.IsEnabled = true);
    }

    void Register()
    {
        Wait(Awaited.Register, T(2908, "Creating your account"));
        // A failed parse leaves 0. "17" gives 17, but an empty text, "-5", " 17" or "9999999999",
        // which exceeds the range of uint, gives 0.
        _ = uint.TryParse(Registration[LoginField.Referrer], NumberStyles.None, CultureInfo.InvariantCulture, out var referrer);
        CreateRegistration(Registration, hasProvider: false).AddUInt32(referrer).SendCSS();
    }

    void RecoverPassword()
    {
        // The servers have no waiting text for this request.
        Wait(Awaited.PasswordRecovery, s_loggingIn);
        OutPacket.Create(PacketCodeCSS.PASSWORD_RECOVERY)
            .AddString(Recovery[LoginField.Account]).AddString(Recovery[LoginField.Password]).AddString(Recovery[LoginField.Repeated]).SendCSS();
    }

    void UpdateLegacy()
    {
        Wait(Awaited.UpdateLegacy, T(2909, "Updating your account"));
        // With an old account, the packet names it by its number. Otherwise the same form becomes
        // a registration that carries the provider's code and ID.
        if (_legacyUpdateSocial)
            OutPacket.Create(PacketCodeCSS.UPDATE_LEGACY_ACCOUNT)
                .AddString(Legacy[LoginField.Account]).AddString(Legacy[LoginField.Password]).AddString(Legacy[LoginField.Email])
                .AddUInt32(LoginData.AccountID).SendCSS();
        else
            CreateRegistration(Legacy, hasProvider: true)
                .AddUInt32(NO_REFERRER).AddUInt8(_lastSocialProvider).AddString(_lastSocialID).SendCSS();
    }

    void HandleBrowserLogin(LoginDataType provider, SocialData data, bool accountManager)
    {
        // LogInWith opens its page with false here, so a result with true belongs to another use
        // of the browser and must not start a login.
        if (accountManager) return;
        Wait(Awaited.SocialLogin, s_loggingIn);
        OutPacket.Create(PacketCodeCSS.SOCIAL_LOGIN).AddUInt8(FakeBrowser.CodeOf(provider)).AddString(data.Id).AddString(data.Email).SendCSS();
    }

    /// <summary>
    /// Builds the common start of the registration packet. The caller appends the referrer, then
    /// the provider's code and ID if hasProvider is true, and sends it.
    /// </summary>
    static OutPacket CreateRegistration(LoginForm form, bool hasProvider) => OutPacket.Create(PacketCodeCSS.NORMAL_REGISTER).AddBool(hasProvider)
        .AddString(form[LoginField.Account]).AddString(form[LoginField.Password]).AddString(form[LoginField.Repeated]).AddString(form[LoginField.Email]);

    /// <summary>Checks the passwords and the e-mail address of a form. Shows an error if they are invalid.</summary>
    static bool Validate(LoginForm form)
    {
        var error = FindError(form);
        if (!error.IsEmpty) PopUp.ShowError(error);
        return error.IsEmpty;
    }

    /// <summary>
    /// Returns the first error only, passwords before e-mail. The default caption is empty and
    /// means that there is none.
    /// </summary>
    static Caption FindError(LoginForm form)
    {
        if (!form.PasswordsMatch) return LoginForm.PasswordsDiffer;
        return form.IsEmailValid ? default : LoginForm.BadEmail;
    }

    // States

    void SetState(State state)
    {
        CurrentState = state;
        _awaited = Awaited.None;
        _noAnswerNotice?.Stop();
        _isConnecting = state == State.CONNECT_TO_SERVER;
        // The last visited channel stays visible while the client connects to it.
        IsStoredChannelShown = state == State.PLAY_NOW || _isConnecting && IsStoredChannelShown;
        // Closes the previous state's wait window. This must precede the switch, which opens it
        // again for CONNECT_TO_SERVER.
        Channels.DisplayWaitWindow.Invoke(null);
        switch (state)
        {
            case State.LOGIN:
                // A remembered password belongs to the remembered account only.
                if (Login[LoginField.Account] != _storedUsername) Login.Clear(LoginField.Password);
                LoginData.ClearData();
                break;
            case State.REGISTER:
                // Account and e-mail are kept, so a player who comes back retypes only the
                // passwords.
                Registration.Clear(LoginField.Password, LoginField.Repeated);
                Registration.IsEnabled = true;
                break;
            case State.CONNECT_TO_SERVER:
                Channels.DisplayWaitWindow.Invoke(T(26, "Connecting to the game server"));
                break;
        }
        Channels.AccountManagerButtonDisplay.Invoke(state is State.LOAD_SERVERS or State.PLAY_NOW or State.SELECT_SERVER);
        // Comes last, because the screen reads the state, the stored channel and the forms in its
        // listener.
        OnState.Invoke(state);
    }

    void ShowLegacyUpdate(bool social)
    {
        // Decides which packet UpdateLegacy sends later.
        _legacyUpdateSocial = social;
        if (_lastSocialEmail != "") Legacy[LoginField.Email] = _lastSocialEmail;
        Legacy.Clear(LoginField.Password, LoginField.Repeated);
        SetState(State.LEGACY_UPDATE);
    }

    void Wait(Awaited answer, Caption text, State state = State.WAITING)
    {
        // Must come first: it resets the awaited answer, stops the old notice and closes the wait
        // window, all of which are set anew below.
        SetState(state);
        _awaited = answer;
        Channels.DisplayWaitWindow.Invoke(text);
        // After 5 seconds the text changes only if there is no connection. A slow answer over an
        // open one keeps the first text.
        _noAnswerNotice = Later(NO_ANSWER_DELAY, static () =>
        {
            if (!NetworkManagerCSS.IsConnected) Channels.DisplayWaitWindow.Invoke(T("The server does not answer. The game keeps trying."));
        });
    }

    void GoBackWithError(Caption text)
    {
        GoBack();
        PopUp.ShowError(text);
    }

    void FailToLogin(Caption text)
    {
        // Goes to the login form from any state, unlike GoBackWithError, which leaves the choice
        // to GoBack.
        SetState(State.LOGIN);
        PopUp.ShowError(text);
    }
}
