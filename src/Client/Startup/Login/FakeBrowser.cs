using System.Text.Json;

namespace Talveria.Client.Startup;

/// <summary>Information about this device for the launcher and the login page. The properties are named like the JSON keys.</summary>
public sealed record Metadata
{
    public string Ver { get; } = SceneLoader.BuildVersion.ToString();
    public string BuildType { get; } = "prod";
    public string Platform { get; } = Device.Platform;
    public string UUID { get; } = Device.UniqueId;
    public string DeviceName { get; } = Device.Name.SanitizeIsLetterOrDigit();
    public string DeviceModel { get; } = Device.Model.SanitizeIsLetterOrDigit();
    public string DeviceType { get; } = Device.Kind;
    public string Language { get; } = LanguageManager.CurrentSystemLanguage;
    public string Scheme { get; } = SceneLoader.Scheme;
    public string PackageName { get; } = SceneLoader.TenantDatabase.Package;
    public string Tenant { get; } = SceneLoader.Tenant;

    public string ToBase64() => Convert.ToBase64String(JsonSerializer.SerializeToUtf8Bytes(this));
}

/// <summary>The player's data from the login page.</summary>
public sealed record SocialData(string Id, string Email);

/// <summary>Social logins on a web page. The system's browser opens it, and a deep link returns the result.</summary>
public static class FakeBrowser
{
    /// <summary>Seconds until a login on the page expires.</summary>
    const double TIMEOUT = 3600;

    static readonly List<(LoginDataType Provider, bool AccountManager, double End)> s_pending = [];

    static FakeBrowser() => Game.OnRestart(static () =>
    {
        s_pending.Clear();
        SocialEndpoint = "";
    });

    /// <summary>The URL of the login page, with a slash at the end; empty if there is none.</summary>
    public static string SocialEndpoint { get; set; } = "";

    public static bool HasPage => SocialEndpoint != "";

    /// <summary>A login on the page succeeded: the provider, the player's data, and whether the account manager started it.</summary>
    public static Signal<LoginDataType, SocialData, bool> OnCompleteLoginAction { get; } = new();

    /// <summary>Opens the page of a provider.</summary>
    public static void InitSocial(LoginDataType provider, bool accountManager)
    {
        var data = Uri.EscapeDataString(new Metadata().ToBase64());
        // During a store review, the provider is chosen on the page.
        var isOpen = AppHelper.OpenURL(LoginData.IsAppleTest
            ? $"{SocialEndpoint}?m={data}&a={accountManager}"
            : $"{SocialEndpoint}?s={TextOf(provider)}&m={data}&a={accountManager}");
        if (isOpen) s_pending.Add((provider, accountManager, Game.Clock.RealNow + TIMEOUT));
    }

    internal static void ForgetPending() => s_pending.Clear();

    /// <summary>
    /// Completes a login with the data of a deep link. Any program can open such a link, so it is only accepted once, for a login that
    /// began here.
    /// </summary>
    /// <returns>Whether the login was accepted.</returns>
    public static bool Complete(LoginDataType provider, SocialData data, bool accountManager)
    {
        var matches = s_pending.FindAll(login =>
            login.AccountManager == accountManager && (login.Provider == provider || LoginData.IsAppleTest));
        s_pending.RemoveAll(matches.Contains);
        var isPending = matches.Exists(static login => Game.Clock.RealNow <= login.End);
        if (isPending) OnCompleteLoginAction.Invoke(provider, data, accountManager);
        else if (matches is not []) PopUp.ShowError(T("That login took too long. Please try again."));
        return isPending;
    }

    public static LoginDataType ProviderOf(string text) => Array.Find(Enum.GetValues<LoginDataType>(), provider => TextOf(provider) == text);

    public static string TextOf(LoginDataType provider) => provider switch
    {
        LoginDataType.Facebook => "facebook",
        LoginDataType.Google => "google",
        LoginDataType.Apple => "apple",
        LoginDataType.FacebookPH => "facebook_ph",
        _ => "",
    };

    /// <summary>The connect server's code of a provider.</summary>
    public static byte CodeOf(LoginDataType provider) => provider switch
    {
        LoginDataType.Google => 1,
        LoginDataType.Apple => 2,
        LoginDataType.Facebook => 3,
        LoginDataType.FacebookPH => 4,
        _ => 0,
    };
}
