/*
 * Runs the account window as requests to the server and handlers for the answers, which OnCreate
 * registers. Opening the window resets the inputs, fills in the account's data and asks for the
 * linked social networks; the answer decides whether the social tab is shown. Password and e-mail
 * changes share Change for sending and HandleChange for the answer. The texts for the deletion
 * come from the server and are kept in two fields, so the delete button can only be seen while
 * there is a question to ask.
 */
using Talveria.Client.Ui;

namespace Talveria.Client.Startup;

/// <summary>The account window: changes the password and e-mail address, links social logins, and deletes the account.</summary>
public sealed partial class UIAccountMgr(UIWindow window) : Panel
{
    static readonly Caption
        s_changeEmail = T(1455, "Change e-mail address"),
        s_deleteAccount = T(1457, "Delete account"),
        s_fillBoth = T(1384, "Please fill in both fields.");

    [InGameplayScene(Dock.Windows)]
    internal static UIWindow Window() => new(T(1535, "Account"), static window => new UIAccountMgr(window))
    {
        Name = "UIAccountMgr", Place = Place.On(Corner.Centre), ToggleEvent = Channels.AccountManagerDisplay, With = [new MenuTile(MenuEntry.Account)],
    };

    [Gallery] static Locator Sample(GameDriver driver) => driver.Open<UIAccountMgr>();

    [Gallery]
    static Locator Guest(GameDriver driver)
    {
        // Must be set before the window opens, because Open reads it to choose the name and the
        // guest text.
        LoginData.IsGuest = true;
        LoginData.Account = "";
        return driver.Open<UIAccountMgr>();
    }

    // Results of linking a social login
    const byte LINKED = 0, NOT_LINKED = 1, NOT_LOGGED_IN = 2;

    /// <summary>
    /// SetLinked uses an index of this array for _socialButtons too, so both must keep the same
    /// order.
    /// </summary>
    static readonly LoginDataType[] s_providers = [LoginDataType.Google, LoginDataType.Apple, LoginDataType.Facebook, LoginDataType.FacebookPH];

    /// <summary>The server's question before the account is deleted; empty if the account cannot be deleted.</summary>
    string _deleteText = "";

    /// <summary>The server's second question, which is shown with a checkbox.</summary>
    string _confirmText = "";

    /// <summary>Whether the account has a password and an e-mail address.</summary>
    bool _displayState = true;

    /// <summary>
    /// The new password that was sent last, stored once the server accepts it. It is empty if the scene changed before the answer, because
    /// the new scene has a new window.
    /// </summary>
    string _sentPassword = "";

    protected override void OnCreate()
    {
        OnCSS(PacketCodeCSS.PASSWORD_CHANGE, packet =>
        {
            // HandleChange stands first, so that the packet is read and the answer shown in either
            // case. LoginData takes the new password only after a success.
            if (HandleChange(packet, LoginForm.ChangePassword) && _sentPassword != "") LoginData.ChangePassword(_sentPassword);
        });
        OnCSS(PacketCodeCSS.EMAIL_CHANGE, packet => HandleChange(packet, s_changeEmail));
        OnCSS(PacketCodeCSS.GET_SOCIAL_NETWORKS, HandleNetworks);
        OnCSS(PacketCodeCSS.ASSOCIATE_SOCIAL_NETWORK, HandleAssociation);
        OnCSS(PacketCodeCSS.ACCOUNT_DELETE_STATE, HandleDeleteState);
        OnCSS(PacketCodeCSS.ACCOUNT_DELETE, HandleDelete);
        On(PacketCode.ACCOUNT_MANAGER_STATE, static packet =>
        {
            // The flag is inverted on its way to the listener below: true for a guest becomes
            // false in _displayState, since a guest has no password or e-mail address to change.
            var isGuest = packet.GetBool();
            Channels.AccountManagerDisplayTabs.Invoke(!isGuest);
        });
        Listen(FakeBrowser.OnCompleteLoginAction, HandleBrowserLogin);
        Listen(Channels.AccountManagerDisplayTabs, isAllowed =>
        {
            _displayState = isAllowed;
            ShowOwnLogin();
        });
        WhenOpened(window, Open);
        // The event is not tied to one window, so the focus decides whether Enter is meant for
        // this one.
        Listen(UIManager.OnPressEnter, () => { if (UIWindow.FocusedWindow == window) Submit(); });
    }

    void Open()
    {
        if (LoginData.AccountID == 0)
        {
            // Nobody is logged in.
            window.Hide();
            return;
        }
        // The inputs are emptied at each opening, so that no password typed earlier is still
        // there.
        foreach (var field in (ReadOnlySpan<TextField>)[_passwordInput, _passwordAgainInput, _emailInput, _emailAgainInput]) field.SetTextSilently("");
        _referenceText.Text = $"{T(1535, "Account")}: {LoginData.AccountID}";
        _nameText.Caption = LoginData.IsGuest ? T("Guest") : LoginData.Account;
        _nameText.Visible = _nameText.Text != "";
        _guestText.Visible = LoginData.IsGuest;
        // HandleDeleteState may have stored the text before this opening, so the button is set
        // from the field here as well.
        _deleteButton.Visible = _deleteText != "";
        ShowOwnLogin();
        // HandleNetworks receives the answer and then shows or hides the social tab.
        SendRequestCSS(PacketCodeCSS.GET_SOCIAL_NETWORKS, static packet => packet.AddString(LoginData.JWT));
    }

    // Password and e-mail address

    void Submit()
    {
        // If neither of these pages is on, Enter does nothing.
        if (_passwordPage.IsOn) ChangePassword();
        else if (_emailPage.IsOn) ChangeEmail();
    }

    void ChangePassword()
    {
        // _sentPassword must not change until the server has answered.
        if (Request.IsWaiting(this)) return;
        var password = _passwordInput.Text;
        var again = _passwordAgainInput.Text;
        var fault = FindPasswordFault(password, again);
        // Only a password that passes the check is remembered, because Change sends nothing when
        // there is a fault. The field then matches what the server is asked to accept.
        if (fault.IsEmpty) _sentPassword = password;
        Change(PacketCodeCSS.PASSWORD_CHANGE, LoginForm.ChangePassword, fault, password, again);
    }

    /// <summary>
    /// An empty caption means that there is no fault. "abc" with "" gives the text about both
    /// fields, "abc" with "abd" gives PasswordsDiffer, and "abc" twice gives the default.
    /// </summary>
    static Caption FindPasswordFault(string password, string again)
    {
        if (password == "" || again == "") return s_fillBoth;
        return password != again ? LoginForm.PasswordsDiffer : default;
    }

    void ChangeEmail()
    {
        var email = _emailInput.Text;
        var again = _emailAgainInput.Text;
        Change(PacketCodeCSS.EMAIL_CHANGE, s_changeEmail, FindEmailFault(email, again), email, again);
    }

    /// <summary>
    /// Checks from the simplest fault to the most specific and reports only the first. The form of
    /// the address is checked last, when both inputs are known to be equal.
    /// </summary>
    static Caption FindEmailFault(string email, string again)
    {
        if (email == "" || again == "") return s_fillBoth;
        if (email != again) return T(1456, "The two addresses are not the same.");
        return LoginForm.IsEmail(email) ? default : LoginForm.BadEmail;
    }

    /// <summary>
    /// Shows the fault if there is one; otherwise sends both inputs with the account's id and
    /// token. Without a login it does neither.
    /// </summary>
    void Change(ushort code, Caption title, Caption fault, string value, string again)
    {
        if (LoginData.AccountID == 0) return;
        if (!fault.IsEmpty) PopUp.Show(title, fault);
        else SendRequestCSS(code, packet => packet.AddString(value).AddString(again).AddUInt32(LoginData.AccountID).AddString(LoginData.JWT));
    }

    /// <summary>
    /// Reads the success flag and then the id of the text, in the order of the packet. After a
    /// refusal the window stays open with its inputs, so the player can correct them.
    /// </summary>
    bool HandleChange(InPacket packet, Caption title)
    {
        var isDone = packet.GetBool();
        if (isDone) window.Hide();
        PopUp.Show(title, TextById(packet.GetInt32()));
        return isDone;
    }

    // Social logins

    void HandleNetworks(InPacket packet)
    {
        // GetSuccess stands first so that the result is read from the packet even if there is no
        // browser page.
        var canLink = packet.GetSuccess() && FakeBrowser.HasPage;
        _socialTab.Visible = canLink;
        ShowTabs();
        if (!canLink) return;
        // The list is a count byte followed by one code byte for each linked provider. Buttons
        // whose code is missing are set back to unlinked, so the answer replaces the former state
        // completely.
        var linked = packet.List(packet.GetUInt8(), static p => p.GetUInt8());
        for (var i = 0; i < s_providers.Length; i++) SetLinked(i, linked.Contains(FakeBrowser.CodeOf(s_providers[i])));
    }

    void HandleBrowserLogin(LoginDataType provider, SocialData data, bool accountManager)
    {
        // The same event reports other browser logins too; only those flagged for the account
        // window are linked to the account.
        if (accountManager)
            SendRequestCSS(PacketCodeCSS.ASSOCIATE_SOCIAL_NETWORK,
                packet => packet.AddString(LoginData.JWT).AddUInt8(FakeBrowser.CodeOf(provider)).AddString(data.Id));
    }

    void HandleAssociation(InPacket packet)
    {
        var result = packet.GetUInt8();
        if (result == NOT_LOGGED_IN) window.Hide();
        // NOT_LOGGED_IN and unknown results end here without a message, and nothing more is read
        // from the packet.
        if (result is not (LINKED or NOT_LINKED)) return;
        if (result == LINKED)
        {
            // Only a LINKED answer carries this byte, and it comes before the message, so it must
            // be read first. A code that is not in s_providers gives -1; the message is shown all
            // the same.
            var code = packet.GetUInt8();
            var index = Array.FindIndex(s_providers, provider => FakeBrowser.CodeOf(provider) == code);
            if (index >= 0) SetLinked(index, true);
        }
        PopUp.Show(T(2229, "Linked accounts"), packet.GetString());
    }

    /// <summary>
    /// A linked provider shows a check mark and can't be clicked again.
    /// </summary>
    void SetLinked(int index, bool isLinked)
    {
        _socialButtons[index].Interactable = !isLinked;
        _socialButtons[index].Icon = isLinked ? Icon.Check : Icon.Link;
    }

    // Account deletion

    void HandleDeleteState(InPacket packet)
    {
        var isOffered = packet.GetBool();
        // The two texts are in the packet only if deletion is offered, first the question and then
        // the one for the checkbox. Otherwise both fields are emptied, which also hides the
        // button.
        _deleteText = isOffered ? packet.GetString() : "";
        _confirmText = isOffered ? packet.GetString() : "";
        _deleteButton.Visible = _deleteText != "";
    }

    void Delete()
    {
        // The server may change the texts while the first question is open.
        var confirmText = _confirmText;
        // The request needs two acceptances: this question leads to AskAgain, and only its
        // checkbox dialog leads to SendDelete.
        Confirm(s_deleteAccount, _deleteText, AskAgain, isDanger: true, acceptText: T("Delete"));

        void AskAgain() => ConfirmWithCheckBox(s_deleteAccount, confirmText, SendDelete, isDanger: true, acceptText: T("Delete"));
    }

    /// <summary>
    /// The callback receives the waiting state, so the same call shows the notice and takes it away
    /// again.
    /// </summary>
    void SendDelete() => Request.SendCSS(this, isWaiting => ShowWaiting(isWaiting, T(3156, "Deleting your account")),
        OutPacket.Create(PacketCodeCSS.ACCOUNT_DELETE)
            .AddUInt32(LoginData.AccountID).AddString(new Metadata().ToBase64()).AddString(LoginData.SocialMetadata));

    /// <summary>
    /// Only reports the outcome; the window and the login data are left as they are.
    /// </summary>
    static void HandleDelete(InPacket packet)
    {
        if (packet.GetSuccess()) PopUp.Show(s_deleteAccount, T(3158, "Your account has been deleted."));
        else PopUp.ShowError(T(3159, "Your account could not be deleted. Please try again."));
    }
}
