using System.Net;
using System.Net.Sockets;
using System.Text;

namespace Talveria.Realm;

/// <summary>The realm's HTTP server: the launcher's response, bundles and images for the game, and checkout pages for a browser.</summary>
public sealed class Web(Bundles bundles, Checkout checkout) : IDisposable
{
    const string LAUNCHER = "/api/cs";
    const string BUNDLES = "/bundles/";
    const string PICTURES = "/pictures/";

    const int LONGEST_HEAD = 8192;
    const double PATIENCE = 30;

    readonly Lock _lock = new();
    readonly List<string> _requests = [];
    readonly Dictionary<string, Lazy<byte[]>> _published = [];
    Bundle? _pictures;
    TcpListener? _listener;

    public Bundles Bundles { get; } = bundles;
    public ushort Port { get; private set; } = 44480;
    string Root => $"http://{Server.HOST}:{Port}";
    public string LauncherUrl => $"{Root}{LAUNCHER}";
    public string BundleUrl => $"{Root}{BUNDLES}";

    /// <summary>The URL of an image in the bundle "pictures", or of a published one.</summary>
    public string PictureUrl(string name) => $"{Root}{PICTURES}{name}";

    /// <summary>Serves an image under a name, and returns its URL. It is drawn on the first request, which may be on another thread.</summary>
    public string Publish(string name, Func<byte[]> draw)
    {
        lock (_lock) _published[name] = new(draw);
        return PictureUrl(name);
    }

    /// <summary>The file of an image; null if there is none.</summary>
    public byte[]? Picture(string name)
    {
        using var scope = _lock.EnterScope();
        if (_published.TryGetValue(name, out var drawn)) return drawn.Value;
        _pictures ??= Bundles.Read("pictures") is { } archive ? new("pictures", archive) : null;
        return _pictures?.Find(name, AssetKind.Picture)?.Read();
    }

    /// <summary>The response to <see cref="LauncherUrl"/>.</summary>
    public string LauncherResponse { get; set; } = "";

    /// <summary>The requests through <see cref="CreateHandler"/>: paths with their queries.</summary>
    public string[] Requests
    {
        get { lock (_lock) return [.. _requests]; }
    }

    // Faults

    /// <summary>The number of requests that will fail.</summary>
    public int RequestsToFail { get; set; }

    /// <summary>The number of responses that will end half way.</summary>
    public int TruncatedResponses { get; set; }

    /// <summary>Replaces the network for a game in the same process.</summary>
    public HttpMessageHandler CreateHandler() => new Handler(this);

    internal void Listen()
    {
        _listener = Server.Open(Port);
        Port = (ushort)((IPEndPoint)_listener.LocalEndpoint).Port;
        _ = Server.AcceptAll(_listener, socket => _ = Task.Run(() => Serve(socket)));
    }

    public void Dispose() => _listener?.Dispose();

    (HttpStatusCode Status, byte[] Body, int Length) Answer(string path)
    {
        lock (_lock)
        {
            if (RequestsToFail > 0)
            {
                RequestsToFail--;
                return (HttpStatusCode.InternalServerError, [], 0);
            }
            if (Find(Uri.UnescapeDataString(path.Split('?')[0])) is not { } body) return (HttpStatusCode.NotFound, [], 0);
            if (TruncatedResponses == 0) return (HttpStatusCode.OK, body, body.Length);
            TruncatedResponses--;
            return (HttpStatusCode.OK, body[..(body.Length / 2)], body.Length);
        }
    }

    byte[]? Find(string path)
    {
        if (path == LAUNCHER) return Encoding.UTF8.GetBytes(LauncherResponse);
        if (path.StartsWith(BUNDLES, StringComparison.Ordinal)) return Bundles.Read(path[BUNDLES.Length..]);
        return path.StartsWith(PICTURES, StringComparison.Ordinal) ? Picture(path[PICTURES.Length..]) : null;
    }

    async Task Serve(Socket socket)
    {
        try
        {
            using var stream = new NetworkStream(socket, ownsSocket: true);
            using var patience = new CancellationTokenSource(TimeSpan.FromSeconds(PATIENCE));
            if ((await ReadRequest(stream, patience.Token))?.Split(' ') is not ["GET", var path, _]) return;

            var isPage = path.StartsWith(Checkout.PATH, StringComparison.Ordinal);
            var page = isPage ? Encoding.UTF8.GetBytes(await checkout.VisitAsync(path).WaitAsync(patience.Token)) : [];
            var (status, body, length) = isPage ? (HttpStatusCode.OK, page, page.Length) : Answer(path);
            var kind = isPage ? "Content-Type: text/html\r\nCache-Control: no-store\r\n" : "";
            var head = $"HTTP/1.1 {(int)status} {status}\r\n{kind}Content-Length: {length}\r\nConnection: close\r\n\r\n";
            await stream.WriteAsync(Encoding.ASCII.GetBytes(head), patience.Token);
            await stream.WriteAsync(body, patience.Token);
        }
        catch (Exception e) when (e is OperationCanceledException or IOException { InnerException: SocketException })
        {
            // The client has disconnected, or the request took too long.
        }
        catch (Exception e)
        {
            Log.Error(e, "realm's web server");
        }
    }

    /// <summary>The first line of a request; null if its headers are incomplete or too long.</summary>
    static async Task<string?> ReadRequest(Stream stream, CancellationToken cancel)
    {
        var head = new byte[LONGEST_HEAD];
        var size = 0;
        while (size < head.Length)
        {
            var read = await stream.ReadAsync(head.AsMemory(size), cancel);
            if (read == 0) return null;
            size += read;
            var isWhole = head.AsSpan(0, size).IndexOf("\r\n\r\n"u8) >= 0;
            if (isWhole) return Encoding.ASCII.GetString(head, 0, head.AsSpan().IndexOf("\r\n"u8));
        }
        return null;
    }

    sealed class Handler(Web web) : HttpMessageHandler
    {
        protected override Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancel)
        {
            var path = request.RequestUri!.PathAndQuery;
            // Locked until the response is ready, so that a test that has seen the request can no longer change it.
            using var scope = web._lock.EnterScope();
            web._requests.Add(path);
            var (status, body, length) = web.Answer(path);
            var content = new ByteArrayContent(body);
            content.Headers.ContentLength = length;
            return Task.FromResult(new HttpResponseMessage(status) { Content = content });
        }
    }
}
