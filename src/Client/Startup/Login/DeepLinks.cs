using System.Text;
using System.Text.Json;

namespace Talveria.Client.Startup;

/// <summary>What a link that led into the game is good for: it may open the shop, and bring a coupon.</summary>
public sealed record MetricsMKTResult(bool Status, bool OpenShop, string Coupon);

/// <summary>Takes links that lead into the game. Links of the login page finish a login; the connect server hears of all others.</summary>
public sealed class DeepLinks : GameComponent
{
    static DeepLinks() => Game.OnRestart(static () => MetricResult = null);

    /// <summary>Somebody opened a link to the game.</summary>
    public static Signal<string> LinkActivated { get; } = new();

    /// <summary>What the last link is good for, until somebody has used it.</summary>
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
            // The link itself holds a login and stays out of the report.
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
        var counts = FakeBrowser.Complete(FakeBrowser.ProviderOf(provider), data, isForAccountManager);
        if (counts) LoginData.SocialMetadata = Text("meta");

        string Text(string name) => json.RootElement.TryGetProperty(name, out var value) ? value.GetString() ?? "" : "";
    }

    static Dictionary<string, string> ReadQuery(string link)
    {
        var query = new Dictionary<string, string>();
        // Some providers end their links with a mark, which is no part of the last value.
        link = link.EndsWith("#_=_", StringComparison.Ordinal) ? link[..^4] : link.TrimEnd('#');
        foreach (var part in link[(link.IndexOf('?') + 1)..].Split('&'))
            if (part.Split('=', 2) is [var name, var value]) query[name] = Uri.UnescapeDataString(value);
        return query;
    }

    /// <summary>Reads what browsers leave of a text in Base64: marks may have come in, the end may be lost, and a plus may have become a blank.</summary>
    public static string DecodeBase(string text)
    {
        text = text.Replace("#", "").Replace("_", "").Replace(' ', '+').TrimEnd('=');
        return Encoding.UTF8.GetString(Convert.FromBase64String(text.PadRight((text.Length + 3) / 4 * 4, '=')));
    }
}
