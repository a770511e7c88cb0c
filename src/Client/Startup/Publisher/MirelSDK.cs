using System.Globalization;

namespace Talveria.Client.Startup;

/// <summary>A publisher's app that hosts the game.</summary>
public interface IHostActivity
{
    /// <summary>Sets the node whose <see cref="MirelSDK.OnSDKEvent"/> receives the answers.</summary>
    void Register(string nodeName);
    string Call(string method, params string[] arguments);
}

/// <summary>Logins and payments through the host app, which defines the method names and the order of arguments.</summary>
public sealed class MirelSDK : Component
{
    /// <summary>The host app, once the game has registered with it.</summary>
    static IHostActivity? s_sdkPlugin;

    static MirelSDK() => Game.OnRestart(static () => Host = s_sdkPlugin = null);

    /// <summary>The app that hosts the game; null on desktops.</summary>
    public static IHostActivity? Host { get; set; }

    static IHostActivity Plugin => s_sdkPlugin ?? throw new InvalidOperationException("The game is not hosted by a publisher's app.");

    protected override void OnStart()
    {
        s_sdkPlugin = Host;
        Host?.Register(Node.Name);
    }

    public static void Login() => Plugin.Call("login");
    public static string GetLoginData() => Plugin.Call("getLoginData");

    public static void Pay(string roleId, string serverId, string order, string amount, string productId, string roleName, string serverName,
        string productName, string extend, string level, string notifyUrl) =>
        Plugin.Call("pay", roleId, serverId, order, amount, productId, roleName, serverName, productName, extend, level, notifyUrl);

    /// <summary>Handles an answer of the form "code|message|data".</summary>
    public void OnSDKEvent(string eventData)
    {
        if (eventData.Split('|') is not [var number, var message, var data, ..]) throw new FormatException("A host's answer must have three fields.");
        Log.Write(int.Parse(number, CultureInfo.InvariantCulture) switch
        {
            // The data is enough to log in, so it must not be logged.
            0 => "Login Successful: ***",
            1 => $"Login Failed: {message}",
            2 => $"Login Canceled: {message}",
            3 => $"Payment Successful: {data}",
            4 => $"Payment Failed: {message}",
            5 => $"Payment Canceled: {message}",
            6 => $"Payment Error: {message}",
            11 => $"Payment Unknown: {message}",
            var code => $"Unhandled SDK event: {code} {message}",
        });
    }
}
