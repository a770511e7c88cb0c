namespace Talveria.Client.Foundation;

/// <summary>What makes one edition of the game differ from another.</summary>
public sealed record TenantDatabase
{
    public string Version { get; init; } = "0.1.0";

    /// <summary>The scheme of links into the game, if it takes any.</summary>
    public string Scheme { get; init; } = "talveria";

    /// <summary>The application id; servers tell the stores apart by it.</summary>
    public string Package { get; init; } = "com.talveria.reach";
    public string PlatformVersion { get; init; } = "1.0.23";
    public int PlatformVersionCode { get; init; } = 1;

    /// <summary>Whether the program writes its log.</summary>
    public bool LogEnabled { get; init; } = true;

    /// <summary>The place behind the screens before the game.</summary>
    public string LoginScene { get; init; } = "Backdrop_Start";

    /// <summary>The place behind the screens of the characters.</summary>
    public string CharacterSelectScene { get; init; } = "Backdrop_Characters";

    /// <summary>Whether the logo shows while the program wakes.</summary>
    public bool InitSceneLogo { get; init; } = true;

    /// <summary>The built-in film of the logo; empty keeps it still.</summary>
    public string LogoVideoClip { get; init; } = "LogoFilm";

    /// <summary>The music of the screens before the game.</summary>
    public string LoginAudioClip { get; init; } = "StartTheme";
    public string CharacterSelectAudioClip { get; init; } = "StartTheme";
    public string CharacterCreateAudioClip { get; init; } = "StartTheme";

    // The connect server to use when the launcher names none, or always.
    public string ConnectServerIp { get; init; } = "127.0.0.1";
    public ushort ConnectServerPort { get; init; } = 44407;
    public bool ConnectServerForced { get; init; }
}
