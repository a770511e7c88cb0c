using System.IO.Compression;
using System.Net;
using System.Text;

namespace Talveria.Tests;

/// <summary>An in-memory HTTP server for tests. It serves what is added under a URL and records the requests.</summary>
sealed class InMemoryHttpServer : HttpMessageHandler
{
    readonly Dictionary<string, byte[]> _pages = [];

    public List<string> Requests { get; } = [];

    /// <summary>The number of upcoming requests that get status 500.</summary>
    public int RequestsToFail { get; set; }

    public byte[] this[string url] { set => _pages[url] = value; }

    protected override Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancel)
    {
        lock (Requests)
        {
            var url = request.RequestUri!.ToString();
            Requests.Add(url);
            if (RequestsToFail > 0)
            {
                RequestsToFail--;
                return Task.FromResult(new HttpResponseMessage(HttpStatusCode.InternalServerError));
            }
            return Task.FromResult(_pages.TryGetValue(url, out var page)
                ? new HttpResponseMessage { Content = new ByteArrayContent(page) }
                : new HttpResponseMessage(HttpStatusCode.NotFound));
        }
    }

    public static byte[] Zip(params (string Name, string Text)[] files) =>
        Zip([.. files.Select(file => (file.Name, Encoding.UTF8.GetBytes(file.Text)))]);

    public static byte[] Zip(params (string Name, byte[] Content)[] files)
    {
        using var memory = new MemoryStream();
        using (var archive = new ZipArchive(memory, ZipArchiveMode.Create))
            foreach (var (name, content) in files)
            {
                // With a fixed timestamp, the same files always give the same bytes.
                var entry = archive.CreateEntry(name);
                entry.LastWriteTime = new DateTime(2000, 1, 1);
                using var stream = entry.Open();
                stream.Write(content);
            }
        return memory.ToArray();
    }

    /// <summary>Runs frames until background work is done. The long time limit allows for a busy machine.</summary>
    public static void StepUntil(Func<bool> done, double seconds = 0.001)
    {
        for (var start = Environment.TickCount64; !done();)
        {
            Assert.True(Environment.TickCount64 - start < 30_000, "The background work took more than 30 seconds.");
            Game.Step(seconds);
            Thread.Sleep(1);
        }
    }
}

/// <summary>A temporary data folder and an HTTP server for one test.</summary>
sealed class TestDisk : IDisposable
{
    public InMemoryHttpServer Web { get; } = new();
    public string Path { get; } = Directory.CreateTempSubdirectory("talveria-").FullName;

    public TestDisk()
    {
        Game.Restart();
        Http.Use(Web);
        DataFolder.Open(Path);
    }

    public void Dispose()
    {
        Game.Restart();
        Http.Use(null);
        DataFolder.Open(null);
        Directory.Delete(Path, recursive: true);
    }
}
