/*
 * Turns the connect server's answers into session data and the next screen. Each handler first
 * compares _awaited with the requests its packet can answer, then reads a result. A successful
 * login fills LoginData and goes through Enter to the channel list, after a confirmation if the
 * device is new to the account. A refusal leads back to a form with an error. Registrations and
 * updates of old accounts succeed through a login answer, so several handlers accept the same
 * awaited request.
 */
namespace Talveria.Client.Startup;

/// <summary>Handles the connect server's answers to logins and registrations. Answers to cancelled requests are ignored.</summary>
partial class LoginHandler
{
    public static readonly Caption ConnectionLost = T("The connection to the server was lost. Please try again.");

    /// <summary>
    /// REFUSED is followed by the number of a text, REFUSED_WITH_TEXT by the text itself. The
    /// meaning of 2 depends on the packet: a text here, OLD_ACCOUNT in a social login,
    /// UPDATE_REFUSED in HandleRegister.
    /// </summary>
    const byte DONE = 0, REFUSED = 1, REFUSED_WITH_TEXT = 2;

    // Results of a social login only: it matches an old account, which needs a password, or no account at all.
    const byte OLD_ACCOUNT = 2, NO_ACCOUNT = 3, SOCIAL_REFUSED_WITH_TEXT = 4;

    const byte UPDATE_REFUSED = 2;

    void HandleNormalLogin(InPacket packet)
    {
        // The server answers a successful registration or update with a login.
        if (_awaited is not (Awaited.Login or Awaited.Register or Awaited.UpdateLegacy)) return;
        switch (packet.GetUInt8())
        {
            case DONE:
                // The reads must keep the packet's order: the fields of ReadAccount, then account,
                // password and subscription.
                var isAuthorised = ReadAccount(packet);
                LoginData.Account = packet.GetString();
                LoginData.Password = packet.GetString();
                LoginData.Subscription.Read(packet);
                // Clears what an earlier social login may have left, so that the session describes
                // one kind of login.
                LoginData.IsSocial = false;
                LoginData.SocialID = "";
                LoginData.SocialProvider = 0;
                // A registration or update never yields a guest, even if _isGuest is set. This
                // must come before Enter, which replaces _awaited.
                LoginData.IsGuest = _isGuest && _awaited == Awaited.Login;
                if (_awaited == Awaited.Register)
                {
                    // A later return to the login form then finds the new account filled in.
                    Login[LoginField.Account] = LoginData.Account;
                    Login[LoginField.Password] = LoginData.Password;
                }
                // A guest login leaves the remembered login as it is.
                if (!LoginData.IsGuest) Remember();
                Enter(isAuthorised, showTabs: true);
                break;
            case REFUSED:
                FailToLogin(TextById(packet.GetInt32()));
                break;
            case REFUSED_WITH_TEXT:
                FailToLogin(packet.GetString());
                break;
            // An unknown result returns to the login form without a message.
            default:
                SetState(State.LOGIN);
                break;
        }
    }

    void HandleSocialLogin(InPacket packet)
    {
        if (_awaited is not (Awaited.SocialLogin or Awaited.UpdateLegacy)) return;
        switch (packet.GetUInt8())
        {
            case DONE:
                var isAuthorised = ReadAccount(packet);
                LoginData.SocialID = packet.GetString();
                LoginData.SocialProvider = packet.GetUInt8();
                var showTabs = packet.GetBool();
                LoginData.Subscription.Read(packet);
                LoginData.IsSocial = true;
                LoginData.IsGuest = false;
                // With an empty account, LoginData.ChangePassword does nothing, so a social login
                // never stores a password.
                LoginData.Account = "";
                LoginData.Password = "";
                Enter(isAuthorised, showTabs);
                break;
            case REFUSED:
                FailToLogin(TextById(packet.GetInt32()));
                break;
            case OLD_ACCOUNT:
                _lastSocialEmail = packet.GetString();
                // Set although nobody is logged in yet, because the update concerns this account.
                // A changed ID also drops the pending browser logins.
                LoginData.AccountID = packet.GetUInt32();
                ShowLegacyUpdate(social: true);
                break;
            case NO_ACCOUNT:
                // The social identity is kept in these fields, not in LoginData, since no session
                // exists yet. AccountID stays unchanged.
                _lastSocialProvider = packet.GetUInt8();
                _lastSocialID = packet.GetString();
                _lastSocialEmail = packet.GetString();
                ShowLegacyUpdate(social: false);
                break;
            case SOCIAL_REFUSED_WITH_TEXT:
                FailToLogin(packet.GetString());
                break;
        }
    }

    /// <summary>
    /// Handles refusals only. Result 0 changes nothing, so _awaited stays set and the login answer
    /// that follows is still accepted.
    /// </summary>
    void HandleRegister(InPacket packet)
    {
        if (_awaited is not (Awaited.Register or Awaited.UpdateLegacy)) return;
        switch (packet.GetUInt8())
        {
            // The guard separates two meanings of 1: after a registration it leads back to that
            // form, after an update to the update form. Result 2 leads to the update form either
            // way.
            case REFUSED when _awaited == Awaited.Register:
                SetState(State.REGISTER);
                PopUp.ShowError(TextById(packet.GetInt32()));
                break;
            case REFUSED or UPDATE_REFUSED:
                ShowLegacyUpdate(social: false);
                PopUp.ShowError(TextById(packet.GetInt32()));
                break;
        }
    }

    void HandlePasswordRecovery(InPacket packet)
    {
        if (_awaited != Awaited.PasswordRecovery) return;
        var hasWorked = packet.GetSuccess();
        // The text number follows both outcomes, so it is read before they part.
        var text = TextById(packet.GetInt32());
        if (hasWorked)
        {
            // Carries the name over to the login form and removes the old password, so the player
            // has to enter one again.
            Login[LoginField.Account] = Recovery[LoginField.Account];
            Login[LoginField.Password] = "";
        }
        SetState(hasWorked ? State.LOGIN : State.PASSWORD_RECOVERY);
        if (hasWorked) PopUp.Show(LoginForm.ChangePassword, text);
        else PopUp.ShowError(text);
    }

    void HandleUpdateLegacy(InPacket packet)
    {
        // Success is left to the login answer that follows, so _awaited must stay UpdateLegacy.
        // The result is only read if an update is awaited.
        if (_awaited != Awaited.UpdateLegacy || packet.GetSuccess()) return;
        ShowLegacyUpdate(social: true);
        PopUp.ShowError(TextById(packet.GetInt32()));
    }

    /// <summary>Returns to the form that sent the request, because the answer is lost.</summary>
    void HandleDisconnectCSS()
    {
        if (_awaited == Awaited.None) return;
        NetworkManagerCSS.CleanQueue();
        // A registration may have reached the server before the connection broke, so its text
        // warns that the account may already exist.
        var text = _awaited != Awaited.Register ? ConnectionLost
            : T("The connection to the server was lost. Please try again. If the name is taken by then, your account may exist already: log in with it.");
        // Logins, social logins and the channel list have no arm of their own and end at the login
        // form.
        SetState(_awaited switch
        {
            Awaited.Register => State.REGISTER,
            Awaited.PasswordRecovery => State.PASSWORD_RECOVERY,
            Awaited.UpdateLegacy => State.LEGACY_UPDATE,
            _ => State.LOGIN,
        });
        PopUp.ShowError(text);
    }

    /// <summary>Reads the account from the answer to a login.</summary>
    /// <returns>Whether the account was used on this device before. If not, the player must confirm the login.</returns>
    internal static bool ReadAccount(InPacket packet)
    {
        // The setter drops pending browser logins if the ID differs from the current one.
        // AccountData and JWT are what SendLogin later sends to the game server.
        LoginData.AccountID = packet.GetUInt32();
        LoginData.AccountData = packet.GetString();
        var isAuthorised = packet.GetBool();
        LoginData.JWT = packet.GetString();
        return isAuthorised;
    }

    void Remember()
    {
        // With RememberMe off, empty texts are written, which replaces a login remembered earlier.
        _storedUsername = RememberMe ? LoginData.Account : "";
        RememberedLogin.Write(_storedUsername, RememberMe ? LoginData.Password : "");
    }

    void Enter(bool isAuthorised, bool showTabs)
    {
        if (isAuthorised) GetChannelList();
        else
        {
            // Nothing is requested while the player decides, so a lost connection does not make
            // HandleDisconnectCSS replace the question with an error.
            _awaited = Awaited.None;
            Channels.DisplayWaitWindow.Invoke(null);
            PopUp.Show(new PopUpData
            {
                TypePopUp = PopUpType.FULL,
                Title = Phrase.PleaseNote,
                Content = T(1474, "This device is new to your account. Do you want to log in here?"),
                Accept = T("Log in"),
                OnAccept = GetChannelList,
                OnCancel = ShowLogin,
                Source = Node,
            });
        }
        // Runs on both paths, without waiting for the player's decision. A normal login passes
        // true; for a social login the server decides.
        Channels.AccountManagerDisplayTabs.Invoke(showTabs);
    }
}
