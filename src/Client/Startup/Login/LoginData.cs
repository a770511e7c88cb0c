namespace Talveria.Client.Startup;

/// <summary>A way to log in through somebody else's account.</summary>
public enum LoginDataType { Empty, Facebook, Google, Apple, FacebookPH }

/// <summary>Who is logged in, under which rules, and on which channel. There is one session at a time.</summary>
public static class LoginData
{
    static LoginData()
    {
        Log.HideSecrets = HideSecrets;
        Game.OnRestart(Reset);
        Reset();
    }

    // The account, as the login's answer gave it. Account and password are empty after a social login.
    public static string Account { get; set; } = "";
    public static string Password { get; set; } = "";

    /// <summary>0 while nobody is logged in.</summary>
    public static uint AccountID
    {
        get;
        set
        {
            // A login that was begun in the browser belongs to the account that began it.
            if (field != value) FakeBrowser.ForgetPending();
            field = value;
        }
    }

    // Both prove the login. The game server wants both, the connect server only the second.
    public static string AccountData { get; set; } = "";
    public static string JWT { get; set; } = "";

    public static string SocialID { get; set; } = "";
    public static byte SocialProvider { get; set; }
    public static string SocialMetadata { get; set; } = "";
    public static bool IsSocial { get; set; }
    public static bool IsGuest { get; set; }
    public static SubscriptionLoginData Subscription { get; } = new();

    // The rules of the edition.
    public static bool UseReferrerId { get; set; }
    public static bool UseAccountRegisterCaptcha { get; set; }
    public static bool DisableSocialLogin { get; set; }
    public static bool EnableGuestLogin { get; set; }
    public static string GuestLoginText { get; set; } = "";

    /// <summary>A store's testers are playing.</summary>
    public static bool IsAppleTest { get; set; }
    public static string LicenseText { get; set; } = "";

    // The server and the channel.
    public static bool ServerSelectEnabled { get; set; }
    public static string ServerSelectTenant { get => NetworkManagerCSS.SelectedTenant; set => NetworkManagerCSS.SelectedTenant = value; }
    public static uint SelectedZoneId { get; set; }

    /// <summary>The channel that is marked in the list.</summary>
    public static uint SelectedChannelId { get; set; }

    /// <summary>The channel that the player has entered, or is about to; 0 for none.</summary>
    public static uint ChannelId { get; set; }
    public static uint ChannelMirrorId { get; set; }
    public static StoredChannelData StoredChannelData { get; private set; } = new();

    public static Signal OnPasswordChange { get; } = new();

    public static uint GetChannelId() => ChannelId != 0 ? ChannelId : SelectedChannelId;

    /// <summary>Forgets who is logged in; rules and channel stay.</summary>
    public static void ClearData()
    {
        Account = Password = SocialID = JWT = "";
        AccountID = 0;
        SocialProvider = 0;
        IsGuest = false;
        Subscription.Init();
    }

    /// <summary>The server has confirmed a new password; a reconnect and the next start need it.</summary>
    public static void ChangePassword(string password)
    {
        if (Account == "") return;
        Password = password;
        if (RememberedLogin.Read().Account == Account) RememberedLogin.Write(Account, password);
        OnPasswordChange.Invoke();
    }

    /// <summary>Logs in on the game server, or says there that we were sent over from another one.</summary>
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

    /// <summary>Blots out whatever would let a reader log in as this player.</summary>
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
