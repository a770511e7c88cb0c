/*
 * Builds the elements of the login screen: five windows that lie in one stack and are shown or
 * hidden by Show as the state changes. Each text field is bound to a form of the LoginHandler. The
 * confirming buttons call the screen's Submit, which looks for empty fields first, while the
 * others call the handler directly. Layout must run before the screen's OnCreate, because Show
 * uses the fields that are assigned here.
 */
namespace Talveria.Client.Startup;

partial class LoginScreen
{
    /// <summary>
    /// Show blocks the pointer for the whole stack during a request, and FocusFirstEmpty searches
    /// it for the fields that are active.
    /// </summary>
    Stack _forms = null!;
    Column _loginWindow = null!;
    FormField _usernameInput = null!;
    FormField _passwordInput = null!;
    /// <summary>
    /// Show sets it silently, so that displaying the handler's value does not count as a change by
    /// the player.
    /// </summary>
    CheckBox _rememberMeToggle = null!;
    Button _passwordRecoveryButton = null!;
    Button _loginButton = null!;
    Button _guestLoginButton = null!;
    Button _registerButton = null!;
    Row _socialButtons = null!;

    Column _registerWindow = null!;
    /// <summary>
    /// ShowButtons enables this button and those of the recovery and legacy windows whenever a form
    /// changes.
    /// </summary>
    Button _registerConfirmButton = null!;
    Button _registerCancelButton = null!;

    Column _passwordRecoveryWindow = null!;
    Button _passwordRecoveryConfirmButton = null!;
    Button _passwordRecoveryBackButton = null!;

    Column _legacyUpdateWindow = null!;
    Button _legacyUpdateConfirmButton = null!;
    Button _legacyUpdateBackButton = null!;

    Column _channelStoredWindow = null!;
    /// <summary>
    /// Empty until Show fills it with the handler's text.
    /// </summary>
    Label _channelStoredText = null!;
    /// <summary>
    /// The Enter key clicks this button in PLAY_NOW, where no form is visible that could be
    /// submitted.
    /// </summary>
    Button _channelStoredPlayButton = null!;
    Button _channelStoredChangeButton = null!;
    Button _channelStoredBackButton = null!;

    protected override Element Layout() => new Canvas
    {
        Width = 396,
        Place = Place.OnScreen(Corner.Left, 150, 432),
        Children = [_forms = new Stack { Children = [LoginWindow(), RegisterWindow(), RecoveryWindow(), LegacyWindow(), StoredChannelWindow()] }],
    };

    /// <summary>
    /// Not built with Form, so it is visible from the start, which suits LOGIN as the first state.
    /// Its parts have uneven distances and therefore use spacers instead of one gap. The guest and
    /// provider buttons take their visibility from the settings at the time of building.
    /// </summary>
    Column LoginWindow() => _loginWindow = new Column
    {
        Children =
        [
            _usernameInput = Field(T("Account"), login.Login, LoginField.Account),
            new Spacer(18),
            _passwordInput = Field(T("Password"), login.Login, LoginField.Password),
            new Spacer(18),
            new Row
            {
                Height = 21,
                Spread = Spread.Between,
                Children =
                [
                    _rememberMeToggle = new CheckBox(T("Remember my login")) { Changed = value => login.RememberMe = value },
                    _passwordRecoveryButton = new Button(T("Forgot password?"))
                    {
                        // The offset is the button's margin, so that its text ends where the fields end.
                        Kind = ButtonKind.Flat, Look = Look.Quiet.OnScene, Offset = new(18, 0), Clicked = login.ShowPasswordRecovery,
                    },
                ],
            },
            new Spacer(24),
            _loginButton = new Button(T("Log in")) { Kind = ButtonKind.Primary, Large = true, Clicked = Submit },
            new Spacer(12),
            new Row
            {
                Gap = 12,
                Children =
                [
                    _guestLoginButton = new Button(T("Play as guest"))
                    {
                        Large = true, Look = Look.Value, Grow = 1, Visible = LoginData.EnableGuestLogin, Clicked = login.LogInAsGuest,
                    },
                    _registerButton = new Button(T("Create account")) { Large = true, Look = Look.Value, Grow = 1, Clicked = login.ShowRegistration },
                ],
            },
            new Spacer(12),
            _socialButtons = new Row
            {
                Gap = 6,
                Visible = !LoginData.DisableSocialLogin && FakeBrowser.HasPage,
                Children =
                [
                    Social("Google", LoginDataType.Google),
                    Social("Apple", LoginDataType.Apple),
                    Social("Facebook", LoginDataType.Facebook),
                    Social("Facebook PH", LoginDataType.FacebookPH),
                ],
            },
        ],
    };

    /// <summary>
    /// The referrer's field is added only if the setting is on when the window is built. The
    /// confirming button is stored in a field while the row is created, because ShowButtons needs
    /// it later.
    /// </summary>
    Column RegisterWindow() => _registerWindow = Form(
    [
        Field(WithRule(T("Account"), GameDefines.AccountLenghtMin, GameDefines.AccountLenghtMax), login.Registration, LoginField.Account),
        Field(T("E-mail"), login.Registration, LoginField.Email),
        Field(NewPassword(T("Password")), login.Registration, LoginField.Password),
        Field(T("Repeat the password"), login.Registration, LoginField.Repeated),
        .. LoginData.UseReferrerId ? [Field(T("Who invited you? (number, optional)"), login.Registration, LoginField.Referrer)] : Array.Empty<Element>(),
        Buttons(_registerConfirmButton = Confirm(T("Create account")), _registerCancelButton = Back()),
    ]);

    /// <summary>
    /// The new password is labelled with its allowed length, as in the registration. The account is
    /// not, since it must exist already.
    /// </summary>
    Column RecoveryWindow() => _passwordRecoveryWindow = Form(
    [
        Field(T("Account"), login.Recovery, LoginField.Account),
        Field(NewPassword(T("New password")), login.Recovery, LoginField.Password),
        Field(T("Repeat the password"), login.Recovery, LoginField.Repeated),
        Buttons(_passwordRecoveryConfirmButton = Confirm(T("Change password")), _passwordRecoveryBackButton = Back()),
    ]);

    /// <summary>
    /// Serves both cases of UpdateLegacy, the linking of an old account and the registration of a
    /// new one. The labels show no lengths, but FormField still limits the input.
    /// </summary>
    Column LegacyWindow() => _legacyUpdateWindow = Form(
    [
        Field(T("Account"), login.Legacy, LoginField.Account),
        Field(T("E-mail"), login.Legacy, LoginField.Email),
        Field(T("Password"), login.Legacy, LoginField.Password),
        Field(T("Repeat the password"), login.Legacy, LoginField.Repeated),
        Buttons(_legacyUpdateConfirmButton = Confirm(T("Update account")), _legacyUpdateBackButton = Back()),
    ]);

    /// <summary>
    /// Has no text fields, so FocusFirstEmpty finds nothing to focus here.
    /// </summary>
    Column StoredChannelWindow() => _channelStoredWindow = Form(
    [
        new Label(T("Last channel")) { Look = Look.Quiet.OnScene },
        _channelStoredText = new Label { Look = Look.Name.OnScene },
        new Spacer(6),
        _channelStoredPlayButton = new Button(T("Play")) { Kind = ButtonKind.Primary, Large = true, Clicked = login.PlayStoredChannel },
        new Row
        {
            Gap = 12,
            Children =
            [
                _channelStoredBackButton = Back(),
                _channelStoredChangeButton = new Button(T("Other channels")) { Large = true, Look = Look.Value, Grow = 1, Clicked = login.ChangeChannel },
            ],
        },
    ]);

    /// <summary>
    /// Starts hidden, because the windows share one stack and would otherwise cover each other
    /// until Show runs.
    /// </summary>
    static Column Form(Element[] parts) => new() { Gap = 12, Visible = false, Children = parts };

    /// <summary>
    /// Takes the confirming button first but places the back button before it.
    /// </summary>
    static Row Buttons(Button confirm, Button back) => new() { Gap = 12, Children = [back, confirm] };

    /// <summary>
    /// Meant for forms in which a password is chosen. With limits of 6 and 20, "Password" becomes
    /// "Password, 6 to 20 characters"; with an upper limit of 0 it stays "Password".
    /// </summary>
    static Caption NewPassword(Caption name) => WithRule(name, GameDefines.PasswordLenghtMin, GameDefines.PasswordLenghtMax);

    /// <summary>Adds the allowed length to a label, if the server has sent one.</summary>
    static Caption WithRule(Caption name, int least, int most) => most > 0 ? T("{0}, {1} to {2} characters", name, least, most) : name;

    /// <summary>
    /// Submitting from a field takes the same way as the confirming button, including the search
    /// for empty fields.
    /// </summary>
    FormField Field(Caption label, LoginForm form, LoginField field) => new(label, form, field) { Submitted = Submit };

    /// <summary>
    /// Calls the screen's Submit and not the handler's, which would do nothing visible for an
    /// incomplete form.
    /// </summary>
    Button Confirm(Caption text) => new(text) { Kind = ButtonKind.Primary, Large = true, Grow = 1, Clicked = Submit };

    /// <summary>
    /// Returns to the login form from any window. Entering LOGIN also clears the login data and a
    /// password that was typed for an account other than the remembered one.
    /// </summary>
    Button Back() => new(Phrase.Back) { Large = true, Look = Look.Value, Clicked = login.ShowLogin };

    Button Social(string name, LoginDataType provider) => new(name) { Grow = 1, Clicked = () => login.LogInWith(provider) };
}
