using System.Text;

namespace Talveria.Engine;

/// <summary>Sends GET requests in the background. Their results are delivered at the start of a frame.</summary>
public static class Http
{
    const int MaxBytes = 16 << 20;

    static readonly List<HttpGet> s_running = [];
    static HttpMessageInvoker s_client = NewClient(null);

    static Http()
    {
        Game.OnPackets.AddListener(Deliver);
        Game.OnRestart(() =>
        {
            foreach (var get in s_running) get.Cancel();
            s_running.Clear();
        });
    }

    /// <summary>Replaces the network in tests and for the practice realm. Null restores it.</summary>
    public static void Use(HttpMessageHandler? handler) => s_client = NewClient(handler);

    /// <summary>Starts a request. It fails if the URL is not absolute http or https, or if the response is too long.</summary>
    public static HttpGet Get(string url, Action<HttpGet>? done = null, int maxBytes = MaxBytes)
    {
        var get = new HttpGet(url, maxBytes) { Done = done };
        s_running.Add(get);
        get.Start(s_client);
        return get;
    }

    public static bool IsWebAddress(string? url) =>
        Uri.TryCreate(url, UriKind.Absolute, out var address) && (address.Scheme == Uri.UriSchemeHttp || address.Scheme == Uri.UriSchemeHttps);

    static void Deliver()
    {
        for (var i = 0; i < s_running.Count; i++)
        {
            var get = s_running[i];
            if (!get.HasEnded) continue;
            s_running.RemoveAt(i--);
            get.Finish();
        }
    }

    static HttpMessageInvoker NewClient(HttpMessageHandler? handler) =>
        new(handler ?? new SocketsHttpHandler { ConnectTimeout = TimeSpan.FromSeconds(10), PooledConnectionLifetime = TimeSpan.FromMinutes(2) });
}

public sealed class HttpGet(string url, int maxBytes)
{
    /// <summary>The largest buffer to allocate in advance for a Content-Length, which may be false.</summary>
    const int MaxReserved = 16 << 20;

    static readonly TimeSpan s_timeout = TimeSpan.FromSeconds(30);

    readonly CancellationTokenSource _cancel = new();
    volatile bool _hasEnded;
    volatile float _progress;

    public string Url { get; } = url;

    /// <summary>From 0 to 1. Without a Content-Length, it stays 0 until the end.</summary>
    public float Progress => _progress;

    public bool IsDone { get; private set; }

    /// <summary>Why the request failed, or null. An HTTP error status counts as a failure.</summary>
    public string? Error { get; private set; }

    public byte[] Bytes { get; private set; } = [];

    /// <summary>The response as text, without a byte order mark.</summary>
    public string Text => Encoding.UTF8.GetString(Bytes).TrimStart('\uFEFF');

    internal Action<HttpGet>? Done { get; init; }
    internal bool HasEnded => _hasEnded;

    /// <summary>Ends the request with an error, without calling its callback.</summary>
    public void Cancel() => _cancel.Cancel();

    internal void Finish()
    {
        IsDone = true;
        if (_cancel.IsCancellationRequested) return;
        try { Done?.Invoke(this); }
        catch (Exception e) { Game.Report(e, "download"); }
    }

    internal void Start(HttpMessageInvoker client) => Background.Run(() => Run(client));

    async Task Run(HttpMessageInvoker client)
    {
        try
        {
            if (!Http.IsWebAddress(Url)) throw new HttpRequestException("not a web address");
            Bytes = await Fetch(client).ConfigureAwait(false);
            _progress = 1;
        }
        catch (OperationCanceledException)
        {
            Error = _cancel.IsCancellationRequested ? "cancelled" : "no answer";
        }
        catch (Exception e)
        {
            Error = e.Message;
        }
        _hasEnded = true;
        Background.WakeMainThread();
    }

    async Task<byte[]> Fetch(HttpMessageInvoker client)
    {
        // The timeout restarts whenever data arrives, so that a slow connection can finish.
        using var limit = CancellationTokenSource.CreateLinkedTokenSource(_cancel.Token);
        limit.CancelAfter(s_timeout);
        using var request = new HttpRequestMessage(HttpMethod.Get, Url);
        using var answer = await client.SendAsync(request, limit.Token).ConfigureAwait(false);
        if (!answer.IsSuccessStatusCode) throw new HttpRequestException($"status {(int)answer.StatusCode}");

        var expected = answer.Content.Headers.ContentLength ?? 0;
        if (expected > maxBytes) throw TooLong();
        using var content = new MemoryStream((int)Math.Min(expected, MaxReserved));
        using var body = await answer.Content.ReadAsStreamAsync(limit.Token).ConfigureAwait(false);
        var piece = new byte[1 << 16];
        while (await body.ReadAsync(piece, limit.Token).ConfigureAwait(false) is > 0 and var count)
        {
            if (content.Length + count > maxBytes) throw TooLong();
            content.Write(piece, 0, count);
            if (expected > 0) _progress = Math.Min(1, (float)content.Length / expected);
            limit.CancelAfter(s_timeout);
        }
        if (content.Length < expected) throw new HttpRequestException("the answer was cut short");
        return content.ToArray();

        static HttpRequestException TooLong() => new("the answer is too long");
    }
}
