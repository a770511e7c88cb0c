using System.Text.Json;

namespace Talveria.Client.Startup;

/// <summary>What the launcher and the login page are told of this machine, its fields named as they travel.</summary>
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

/// <summary>What the login page tells of the player.</summary>
public sealed record SocialData(string Id, string Email);

/// <summary>Logins on a web page: the system's own browser opens it, and a link leads back into the game.</summary>
public static class FakeBrowser
{
    /// <summary>Seconds that the player has on the page.</summary>
    const double PATIENCE = 3600;

    static readonly List<(LoginDataType Provider, bool AccountManager, double End)> s_pending = [];

    static FakeBrowser() => Game.OnRestart(static () =>
    {
        s_pending.Clear();
        SocialEndpoint = "";
    });

    /// <summary>The page, ending with a slash; empty when there is none.</summary>
    public static string SocialEndpoint { get; set; } = "";

    public static bool HasPage => SocialEndpoint != "";

    /// <summary>A login on the page succeeded: the provider, what it told, and whether the account manager had asked.</summary>
    public static Signal<LoginDataType, SocialData, bool> OnCompleteLoginAction { get; } = new();

    /// <summary>Opens the page of a provider.</summary>
    public static void InitSocial(LoginDataType provider, bool accountManager)
    {
        var data = Uri.EscapeDataString(new Metadata().ToBase64());
        // The testers of a store choose the provider on the page.
        var isOpen = AppHelper.OpenURL(LoginData.IsAppleTest
            ? $"{SocialEndpoint}?m={data}&a={accountManager}"
            : $"{SocialEndpoint}?s={TextOf(provider)}&m={data}&a={accountManager}");
        if (isOpen) s_pending.Add((provider, accountManager, Game.Clock.RealNow + PATIENCE));
    }

    internal static void ForgetPending() => s_pending.Clear();

    /// <summary>Takes what a link brings back. Anybody can open such a link, so it counts only once, for a login that began here.</summary>
    /// <returns>Whether it counted.</returns>
    public static bool Complete(LoginDataType provider, SocialData data, bool accountManager)
    {
        var begun = s_pending.FindAll(login =>
            login.AccountManager == accountManager && (login.Provider == provider || LoginData.IsAppleTest));
        s_pending.RemoveAll(begun.Contains);
        var isPending = begun.Exists(static login => Game.Clock.RealNow <= login.End);
        if (isPending) OnCompleteLoginAction.Invoke(provider, data, accountManager);
        else if (begun is not []) PopUp.ShowError(T("That login took too long. Please try again."));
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

    /// <summary>The number by which the connect server knows a provider.</summary>
    public static byte CodeOf(LoginDataType provider) => provider switch
    {
        LoginDataType.Google => 1,
        LoginDataType.Apple => 2,
        LoginDataType.Facebook => 3,
        LoginDataType.FacebookPH => 4,
        _ => 0,
    };
}
