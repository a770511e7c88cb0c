namespace Talveria.Client.Foundation;

/// <summary>The configuration of one edition of the game.</summary>
public sealed record TenantDatabase
{
    public string Version { get; init; } = "0.1.0";

    /// <summary>The URL scheme of links that open the game.</summary>
    public string Scheme { get; init; } = "talveria";

    /// <summary>The application id. Servers use it to identify the app store.</summary>
    public string Package { get; init; } = "com.talveria.reach";
    public string PlatformVersion { get; init; } = "1.0.23";
    public int PlatformVersionCode { get; init; } = 1;

    public bool LogEnabled { get; init; } = true;

    /// <summary>The background of the start and login screens.</summary>
    public string LoginScene { get; init; } = "Backdrop_Start";

    /// <summary>The background of the character screens.</summary>
    public string CharacterSelectScene { get; init; } = "Backdrop_Characters";

    /// <summary>Whether the logo is shown at start-up.</summary>
    public bool InitSceneLogo { get; init; } = true;

    /// <summary>The built-in video of the logo; empty for a still image.</summary>
    public string LogoVideoClip { get; init; } = "LogoFilm";

    /// <summary>The music of the login and character screens.</summary>
    public string LoginAudioClip { get; init; } = "StartTheme";
    public string CharacterSelectAudioClip { get; init; } = "StartTheme";
    public string CharacterCreateAudioClip { get; init; } = "StartTheme";

    // The connect server to use if the launcher returns none, or always if ConnectServerForced is set.
    public string ConnectServerIp { get; init; } = "127.0.0.1";
    public ushort ConnectServerPort { get; init; } = 44407;
    public bool ConnectServerForced { get; init; }
}
