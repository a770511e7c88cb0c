namespace Talveria.Client.Startup;

partial class LoginScreen
{
    Stack _forms = null!;
    Column _loginWindow = null!;
    FormField _usernameInput = null!;
    FormField _passwordInput = null!;
    CheckBox _rememberMeToggle = null!;
    Button _passwordRecoveryButton = null!;
    Button _loginButton = null!;
    Button _guestLoginButton = null!;
    Button _registerButton = null!;
    Row _socialButtons = null!;

    Column _registerWindow = null!;
    Button _registerConfirmButton = null!;
    Button _registerCancelButton = null!;

    Column _passwordRecoveryWindow = null!;
    Button _passwordRecoveryConfirmButton = null!;
    Button _passwordRecoveryBackButton = null!;

    Column _legacyUpdateWindow = null!;
    Button _legacyUpdateConfirmButton = null!;
    Button _legacyUpdateBackButton = null!;

    Column _channelStoredWindow = null!;
    Label _channelStoredText = null!;
    Button _channelStoredPlayButton = null!;
    Button _channelStoredChangeButton = null!;
    Button _channelStoredBackButton = null!;

    protected override Element Layout() => new Canvas
    {
        Width = 396,
        Place = Place.OnScreen(Corner.Left, 150, 432),
        Children = [_forms = new Stack { Children = [LoginWindow(), RegisterWindow(), RecoveryWindow(), LegacyWindow(), StoredChannelWindow()] }],
    };

    Column LoginWindow() => _loginWindow = new Column
    {
        Children =
        [
            _usernameInput = Field(20001, login.Login, LoginField.Account),
            new Spacer(18),
            _passwordInput = Field(20002, login.Login, LoginField.Password),
            new Spacer(18),
            new Row
            {
                Height = 21,
                Spread = Spread.Between,
                Children =
                [
                    _rememberMeToggle = new CheckBox(20003) { Changed = value => login.RememberMe = value },
                    _passwordRecoveryButton = new Button(20007) { Kind = ButtonKind.Flat, Look = Look.Quiet, Offset = new(18, 0), Clicked = login.ShowPasswordRecovery },
                ],
            },
            new Spacer(24),
            _loginButton = new Button(20004) { Kind = ButtonKind.Primary, Large = true, Clicked = LogIn },
            new Spacer(12),
            new Row
            {
                Gap = 12,
                Children =
                [
                    _guestLoginButton = new Button(20005) { Large = true, Look = Look.Value, Grow = 1, Visible = LoginData.EnableGuestLogin, Clicked = login.LogInAsGuest },
                    _registerButton = new Button(20006) { Large = true, Look = Look.Value, Grow = 1, Clicked = login.ShowRegistration },
                ],
            },
            new Spacer(12),
            _socialButtons = new Row
            {
                Gap = 6,
                Visible = !LoginData.DisableSocialLogin && FakeBrowser.SocialEndpoint != "",
                Children = [Social("Google", LoginDataType.Google), Social("Apple", LoginDataType.Apple), Social("Facebook", LoginDataType.Facebook), Social("Facebook PH", LoginDataType.FacebookPH)],
            },
        ],
    };

    Column RegisterWindow() => _registerWindow = Form(
    [
        Field(20001, login.Registration, LoginField.Account),
        Field(20038, login.Registration, LoginField.Email),
        Field(20002, login.Registration, LoginField.Password),
        Field(20039, login.Registration, LoginField.Repeated),
        .. LoginData.UseReferrerId ? [Field(20041, login.Registration, LoginField.Referrer)] : Array.Empty<Element>(),
        Buttons(_registerConfirmButton = Confirm(20012), _registerCancelButton = Back()),
    ]);

    Column RecoveryWindow() => _passwordRecoveryWindow = Form(
    [
        Field(20001, login.Recovery, LoginField.Account),
        Field(20008, login.Recovery, LoginField.Password),
        Field(20039, login.Recovery, LoginField.Repeated),
        Buttons(_passwordRecoveryConfirmButton = Confirm(20040), _passwordRecoveryBackButton = Back()),
    ]);

    Column LegacyWindow() => _legacyUpdateWindow = Form(
    [
        Field(20001, login.Legacy, LoginField.Account),
        Field(20038, login.Legacy, LoginField.Email),
        Field(20002, login.Legacy, LoginField.Password),
        Field(20039, login.Legacy, LoginField.Repeated),
        Buttons(_legacyUpdateConfirmButton = Confirm(20016), _legacyUpdateBackButton = Back()),
    ]);

    Column StoredChannelWindow() => _channelStoredWindow = Form(
    [
        new Label(20135) { Look = Look.Quiet.OnScene },
        _channelStoredText = new Label { Look = Look.Name.OnScene },
        new Spacer(6),
        _channelStoredPlayButton = new Button(20104) { Kind = ButtonKind.Primary, Large = true, Clicked = login.PlayStoredChannel },
        new Row
        {
            Gap = 12,
            Children =
            [
                _channelStoredBackButton = Back(),
                _channelStoredChangeButton = new Button(20136) { Large = true, Look = Look.Value, Grow = 1, Clicked = login.ChangeChannel },
            ],
        },
    ]);

    static Column Form(Element[] parts) => new() { Gap = 12, Visible = false, Children = parts };

    static Row Buttons(Button confirm, Button back) => new() { Gap = 12, Children = [back, confirm] };

    FormField Field(Caption label, LoginForm form, LoginField field) => new(label, form, field) { Submitted = login.Submit };

    Button Confirm(Caption text) => new(text) { Kind = ButtonKind.Primary, Large = true, Grow = 1, Clicked = login.Submit };

    Button Back() => new(20013) { Large = true, Look = Look.Value, Clicked = login.ShowLogin };

    Button Social(string name, LoginDataType provider) => new(name) { Grow = 1, Clicked = () => login.LogInWith(provider) };
}
