/*
 * Builds the account window's content and decides which login tabs the player sees. Layout creates
 * the password, e-mail and social pages first, then places them under their tabs, between the
 * account card and the delete button. ShowOwnLogin sets the visibility of the password and e-mail
 * tabs from _displayState and the guest flag, then calls ShowTabs, which moves the selection off a
 * hidden tab or hides the whole login area. Both methods need the controls that Layout assigns.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Startup;

partial class UIAccountMgr
{
    /// <summary>
    /// This control and those below are assigned in Layout and are null until it has run; the null!
    /// only silences the warning.
    /// </summary>
    Label _nameText = null!;
    Label _referenceText = null!;
    Label _guestText = null!;
    Column _logins = null!;
    Tab _passwordTab = null!;
    Tab _emailTab = null!;
    Tab _socialTab = null!;
    Column _passwordPage = null!;
    TextField _passwordInput = null!;
    TextField _passwordAgainInput = null!;
    Button _passwordButton = null!;
    Column _emailPage = null!;
    TextField _emailInput = null!;
    TextField _emailAgainInput = null!;
    Button _emailButton = null!;
    Column _socialPage = null!;
    Button[] _socialButtons = null!;
    Button _deleteButton = null!;

    protected override Element Layout()
    {
        // Each button captures its own provider. The array is filled before the social page is
        // made, because that page takes it as its children.
        _socialButtons = [.. s_providers.Select(provider =>
            new Button(Icon.Link, $"{provider}") { Clicked = () => FakeBrowser.InitSocial(provider, accountManager: true) })];
        // The pages are kept in fields because each is used twice below: as the Page of its tab
        // and as a child of the column. Submitting either field runs the same method as the
        // button.
        _passwordPage = Page(
            _passwordInput = new TextField(T("New password")) { IsMasked = true, Limit = GameDefines.PasswordLenghtMax, Submitted = ChangePassword },
            _passwordAgainInput = new TextField(T("Repeat the password"))
            {
                IsMasked = true, Limit = GameDefines.PasswordLenghtMax, Submitted = ChangePassword,
            },
            _passwordButton = new Button(LoginForm.ChangePassword) { Kind = ButtonKind.Primary, Clicked = ChangePassword });
        _emailPage = Page(
            _emailInput = new TextField(T("New e-mail address")) { Limit = GameDefines.EmailLenghtMax, Submitted = ChangeEmail },
            _emailAgainInput = new TextField(T("Repeat the address")) { Limit = GameDefines.EmailLenghtMax, Submitted = ChangeEmail },
            _emailButton = new Button(s_changeEmail) { Kind = ButtonKind.Primary, Clicked = ChangeEmail });
        // A Button[] converts to Element[], so the array itself becomes parts, with one child for
        // each provider. Storing an element that is not a Button in it would throw.
        _socialPage = Page(_socialButtons);
        return new Column
        {
            Width = 396,
            Gap = 18,
            Children =
            [
                new Card(new Row
                {
                    Gap = Theme.WideGap,
                    Children =
                    [
                        new Picture(ItemArt.Keys.Sprite) { Size = (48, 48) },
                        new Column
                        {
                            Grow = 1,
                            Children = [_nameText = new Label { Look = Look.Name, IsPlainText = true }, _referenceText = new Label { Look = Look.Quiet }],
                        },
                    ],
                }),
                _guestText = new Label(T("A guest has no password and no e-mail address. The characters stay on this computer; an account that you register begins without them.")),
                _logins = new Column
                {
                    Gap = 18,
                    Children =
                    [
                        new Tabs
                        {
                            HasEqualWidths = true,
                            Children =
                            [
                                _passwordTab = new Tab(T("Password")) { Value = true, Page = _passwordPage },
                                _emailTab = new Tab(T("E-mail")) { Page = _emailPage },
                                _socialTab = new Tab(T("Linked logins")) { Page = _socialPage, Visible = FakeBrowser.HasPage },
                            ],
                        },
                        _passwordPage,
                        _emailPage,
                        _socialPage,
                    ],
                },
                _deleteButton = new Button(s_deleteAccount) { Kind = ButtonKind.Danger, Align = Align.Start, Visible = false, Clicked = Delete },
            ],
        };

        static Column Page(params Element[] parts) => new() { Gap = 12, Children = parts };
    }

    /// <summary>Shows the password and e-mail tabs, but not to guests or after a social login.</summary>
    void ShowOwnLogin()
    {
        // Both tabs get the same value, and ShowTabs relies on this when it tests only the
        // password tab. For a guest both are hidden, whatever _displayState is.
        _passwordTab.Visible = _emailTab.Visible = _displayState && !LoginData.IsGuest;
        ShowTabs();
    }

    /// <summary>Selects another tab if the selected one is hidden now. Hides the whole area if no tab is left.</summary>
    void ShowTabs()
    {
        _logins.Visible = _passwordTab.Visible || _socialTab.Visible;
        // For a guest this selects the social tab, even if that is hidden too, since the whole
        // area is hidden then. If the password tab returns while the social tab stays hidden, the
        // second branch selects the password tab. A selected e-mail tab is left alone while the
        // password tab is visible.
        if (!_passwordTab.Visible) _socialTab.Value = true;
        else if (_socialTab is { Value: true, Visible: false }) _passwordTab.Value = true;
    }
}
