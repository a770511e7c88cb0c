namespace Talveria.Client.Startup;

/// <summary>A provider of social logins.</summary>
public enum LoginDataType { Empty, Facebook, Google, Apple, FacebookPH }

/// <summary>The current session: the account, the login rules, the server and the channel.</summary>
public static class LoginData
{
    static LoginData()
    {
        Log.HideSecrets = HideSecrets;
        Game.OnRestart(Reset);
        Reset();
    }

    // The account from the server's answer to the login. Account and password are empty after a social login.
    public static string Account { get; set; } = "";
    public static string Password { get; set; } = "";

    /// <summary>0 while nobody is logged in, except during the update of an old account.</summary>
    public static uint AccountID
    {
        get;
        set
        {
            // Pending browser logins belong to the previous account.
            if (field != value) FakeBrowser.ForgetPending();
            field = value;
        }
    }

    // Tokens that prove the login. The game server needs both, the connect server only the JWT.
    public static string AccountData { get; set; } = "";
    public static string JWT { get; set; } = "";

    public static string SocialID { get; set; } = "";
    public static byte SocialProvider { get; set; }
    public static string SocialMetadata { get; set; } = "";
    public static bool IsSocial { get; set; }
    public static bool IsGuest { get; set; }
    public static SubscriptionLoginData Subscription { get; } = new();

    // The edition's login rules
    public static bool UseReferrerId { get; set; }
    public static bool UseAccountRegisterCaptcha { get; set; }
    public static bool DisableSocialLogin { get; set; }
    public static bool EnableGuestLogin { get; set; }
    public static string GuestLoginText { get; set; } = "";

    /// <summary>Whether the game runs in a store review.</summary>
    public static bool IsAppleTest { get; set; }
    public static string LicenseText { get; set; } = "";

    // Server and channel
    public static bool ServerSelectEnabled { get; set; }
    public static string ServerSelectTenant { get => NetworkManagerCSS.SelectedTenant; set => NetworkManagerCSS.SelectedTenant = value; }
    public static uint SelectedZoneId { get; set; }

    /// <summary>The channel that is selected in the channel window.</summary>
    public static uint SelectedChannelId { get; set; }

    /// <summary>The channel that the player has entered or is entering; 0 for none.</summary>
    public static uint ChannelId { get; set; }
    public static uint ChannelMirrorId { get; set; }
    public static StoredChannelData StoredChannelData { get; private set; } = new();

    public static Signal OnPasswordChange { get; } = new();

    public static uint GetChannelId() => ChannelId != 0 ? ChannelId : SelectedChannelId;

    /// <summary>Clears the account. AccountData, IsSocial, login rules and channel stay.</summary>
    public static void ClearData()
    {
        Account = Password = SocialID = JWT = "";
        AccountID = 0;
        SocialProvider = 0;
        IsGuest = false;
        Subscription.Init();
    }

    /// <summary>Stores a new password that the server has confirmed, for reconnects and the next start.</summary>
    public static void ChangePassword(string password)
    {
        if (Account == "") return;
        Password = password;
        if (RememberedLogin.Read().Account == Account) RememberedLogin.Write(Account, password);
        OnPasswordChange.Invoke();
    }

    /// <summary>Logs in to the game server, or authorises the move from another one.</summary>
    public static void SendLogin()
    {
        if (NetworkManager.CurrentConnectionType == ConnectionType.ChangeChannel)
            OutPacket.Create(PacketCode.SERVER_MOVE_AUTH).AddUInt32(AccountID).AddString(NetworkManager.ChannelChangeToken).Send();
        else
            OutPacket.Create(PacketCode.LOGIN).AddString(AccountData).AddString(JWT).Send();
    }

    public static void ReadTenantData(InPacket packet)
    {
        GameDefines.AccountLenghtMin = packet.GetInt32();
        GameDefines.AccountLenghtMax = packet.GetInt32();
        GameDefines.PasswordLenghtMin = packet.GetInt32();
        GameDefines.PasswordLenghtMax = packet.GetInt32();
        GameDefines.EmailLenghtMin = packet.GetInt32();
        GameDefines.EmailLenghtMax = packet.GetInt32();
        GameDefines.IsClassicMaps = packet.GetBool();
        UseReferrerId = packet.GetBool();
        UseAccountRegisterCaptcha = packet.GetBool();
        DisableSocialLogin = packet.GetBool();
        EnableGuestLogin = packet.GetBool();
        GuestLoginText = EnableGuestLogin ? packet.GetString() : "";
    }

    /// <summary>Replaces the player's passwords and tokens in a text, so that it can be logged.</summary>
    public static string HideSecrets(string? text)
    {
        text ??= "";
        foreach (var secret in (ReadOnlySpan<string>)[JWT, AccountData, Password, SocialID, NetworkManager.ChannelChangeToken])
            if (secret.Length > 0) text = text.Replace(secret, "***");
        return text;
    }

    static void Reset()
    {
        ClearData();
        AccountData = SocialMetadata = GuestLoginText = LicenseText = ServerSelectTenant = "";
        IsSocial = UseAccountRegisterCaptcha = DisableSocialLogin = IsAppleTest = ServerSelectEnabled = false;
        UseReferrerId = EnableGuestLogin = true;
        SelectedZoneId = SelectedChannelId = ChannelId = ChannelMirrorId = 0;
        StoredChannelData = new();
    }
}
