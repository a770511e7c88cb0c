using System.Text;
using System.Text.Json;

namespace Talveria.Client.Startup;

/// <summary>The connect server's answer to a deep link: whether it is valid, whether it opens the shop, and its coupon.</summary>
public sealed record MetricsMKTResult(bool Status, bool OpenShop, string Coupon);

/// <summary>Handles deep links. Those of the login page complete a login; all others are sent to the connect server.</summary>
public sealed class DeepLinks : GameComponent
{
    static DeepLinks() => Game.OnRestart(static () => MetricResult = null);

    /// <summary>A deep link was opened.</summary>
    public static Signal<string> LinkActivated { get; } = new();

    /// <summary>The answer to the last link. The shop sets it to null when it has used it.</summary>
    public static MetricsMKTResult? MetricResult { get; set; }

    protected override void OnCreate()
    {
        Listen(LinkActivated, Handle);
        OnCSS(PacketCodeCSS.DEEPLINK_METRICS_LOGIN, ReadResult);
        OnCSS(PacketCodeCSS.DEEPLINK_METRICS_REFERRER, ReadResult);
    }

    static void ReadResult(InPacket packet) => MetricResult = new(Status: packet.GetBool(), OpenShop: packet.GetBool(), Coupon: packet.GetString());

    static void Handle(string link)
    {
        if (!link.Contains("login", StringComparison.Ordinal))
        {
            OutPacket.Create(PacketCodeCSS.DEEPLINK_METRICS_LOGIN).AddString(link).SendCSS();
            return;
        }
        try { FinishLogin(ReadQuery(link)); }
        catch (Exception e) when (e is FormatException or JsonException or KeyNotFoundException or InvalidOperationException)
        {
            // The link itself contains login data, so it is left out of the report.
            Logger.LogException(new FormatException($"A login link is damaged ({e.GetType().Name})."), true);
        }
    }

    static void FinishLogin(Dictionary<string, string> query)
    {
        var callback = query["callback"];
        var status = query["status"];
        var provider = query["provider"];
        var isForAccountManager = query["accMgr"] != "False";
        // The login page always sends this field, so a link without it is damaged.
        if (!query.ContainsKey("error")) throw new KeyNotFoundException();
        if (status != "1") return;
        using var json = JsonDocument.Parse(DecodeBase(callback));
        var data = new SocialData(Text("id"), Text("email"));
        var isAccepted = FakeBrowser.Complete(FakeBrowser.ProviderOf(provider), data, isForAccountManager);
        if (isAccepted) LoginData.SocialMetadata = Text("meta");

        string Text(string name) => json.RootElement.TryGetProperty(name, out var value) ? value.GetString() ?? "" : "";
    }

    static Dictionary<string, string> ReadQuery(string link)
    {
        var query = new Dictionary<string, string>();
        // Some providers append this to their links. It is not part of the last value.
        link = link.EndsWith("#_=_", StringComparison.Ordinal) ? link[..^4] : link.TrimEnd('#');
        foreach (var part in link[(link.IndexOf('?') + 1)..].Split('&'))
            if (part.Split('=', 2) is [var name, var value]) query[name] = Uri.UnescapeDataString(value);
        return query;
    }

    /// <summary>Decodes Base64 that a browser has changed: it may add "#" and "_", remove the padding, and replace "+" with a blank.</summary>
    public static string DecodeBase(string text)
    {
        text = text.Replace("#", "").Replace("_", "").Replace(' ', '+').TrimEnd('=');
        return Encoding.UTF8.GetString(Convert.FromBase64String(text.PadRight((text.Length + 3) / 4 * 4, '=')));
    }
}
