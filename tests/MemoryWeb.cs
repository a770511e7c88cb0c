using System.IO.Compression;
using System.Net;
using System.Text;

namespace Talveria.Tests;

/// <summary>A web in memory: what is put under an address is served, and every request is counted.</summary>
sealed class MemoryWeb : HttpMessageHandler
{
    readonly Dictionary<string, byte[]> _pages = [];

    public List<string> Requests { get; } = [];

    /// <summary>How many of the next requests are answered with an error.</summary>
    public int Failures { get; set; }

    public byte[] this[string url] { set => _pages[url] = value; }

    protected override Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancel)
    {
        lock (Requests)
        {
            var url = request.RequestUri!.ToString();
            Requests.Add(url);
            if (Failures > 0)
            {
                Failures--;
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
                // The same files give the same bytes, whatever the clock says.
                var entry = archive.CreateEntry(name);
                entry.LastWriteTime = new DateTime(2000, 1, 1);
                using var stream = entry.Open();
                stream.Write(content);
            }
        return memory.ToArray();
    }

    /// <summary>Steps frames until the background work is done, however busy the machine is.</summary>
    public static void StepUntil(Func<bool> done, double seconds = 0.001)
    {
        for (var start = Environment.TickCount64; !done();)
        {
            Assert.True(Environment.TickCount64 - start < 30_000, "It never came.");
            Game.Step(seconds);
            Thread.Sleep(1);
        }
    }
}

/// <summary>A data folder and a web for the time of one test.</summary>
sealed class TestDisk : IDisposable
{
    public MemoryWeb Web { get; } = new();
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
