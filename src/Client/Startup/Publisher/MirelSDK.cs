using System.Globalization;

namespace Talveria.Client.Startup;

/// <summary>A publisher's program in which the game runs as a guest.</summary>
public interface IHostActivity
{
    /// <summary>Names the node whose <see cref="MirelSDK.OnSDKEvent"/> takes the answers.</summary>
    void Register(string nodeName);
    string Call(string method, params string[] arguments);
}

/// <summary>Logins and payments through the host. Names and order of the calls are the host's.</summary>
public sealed class MirelSDK : Component
{
    /// <summary>The host, once it knows where to send its answers.</summary>
    static IHostActivity? s_sdkPlugin;

    static MirelSDK() => Game.OnRestart(static () => Host = s_sdkPlugin = null);

    /// <summary>The program in which the game runs as a guest; null on a desktop, where it runs by itself.</summary>
    public static IHostActivity? Host { get; set; }

    static IHostActivity Plugin => s_sdkPlugin ?? throw new InvalidOperationException("The game runs in no publisher's program.");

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

    /// <summary>Takes an answer of the form "code|message|data"; any other text throws.</summary>
    public void OnSDKEvent(string eventData)
    {
        if (eventData.Split('|') is not [var number, var message, var data, ..]) throw new FormatException("An answer of the host has three fields.");
        Log.Write(int.Parse(number, CultureInfo.InvariantCulture) switch
        {
            // Whoever reads the data of a login can log in with it.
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
