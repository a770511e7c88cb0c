/*
 * Checks what the program keeps on disk or fetches from the web: preferences, the device id, the
 * data folder, the log, requests and downloaded bundles. Each test works on its own TestDisk,
 * whose folder receives the files and whose Web property holds the answers of an in-memory server.
 * Game.Restart stands for closing and reopening the program, so state that must survive has to
 * come back from files. Requests make progress while InMemoryHttpServer.StepUntil runs.
 */
using Talveria.Client.Startup;

namespace Talveria.Tests.Engine;

public sealed class StorageTests : IDisposable
{
    /// <summary>
    /// xUnit creates a new instance of the class for each test case and disposes it afterwards, so
    /// no files carry over.
    /// </summary>
    readonly TestDisk _disk = new();

    public void Dispose() => _disk.Dispose();

    [Fact]
    public void Preferences_are_written_at_the_end_of_the_frame_and_survive_a_restart()
    {
        Prefs.Set("name", "Ada");
        Prefs.Set("level", 7);
        Prefs.Save();
        // Save has already been called, yet this value must reach the file too, because writing
        // waits for the end of the frame.
        Prefs.Set("zoom", 1.5f);
        Assert.Null(DataFolder.Find("prefs.json"));
        Game.Step(0.1);
        Assert.NotNull(DataFolder.Find("prefs.json"));

        // No Save follows, but the deletion must still hold after the restart.
        Prefs.Delete("level");
        Game.Restart();
        Assert.Equal("Ada", Prefs.GetText("name"));
        Assert.Equal(1.5f, Prefs.GetFloat("zoom"));
        Assert.False(Prefs.Has("level"));
        Assert.Equal(-1, Prefs.GetInt("level", -1));

        // A null value gives the default, and the other values are still read.
        File.WriteAllText(DataFolder.Find("prefs.json")!, """{ "name": "Ada", "level": 7, "zoom": null }""");
        // The restart must not write the values in memory over the edited file, or the level would
        // be missing again.
        Game.Restart();
        Assert.Equal("Ada", Prefs.GetText("name"));
        Assert.Equal(7, Prefs.GetInt("level"));
        Assert.Equal(1, Prefs.GetFloat("zoom", 1));

        // A truncated file counts as empty.
        File.WriteAllText(DataFolder.Find("prefs.json")!, "{ \"name\": ");
        Game.Restart();
        Assert.Equal("", Prefs.GetText("name"));
        // Saving must leave no temporary or backup file behind.
        Assert.Equal(["prefs.json"], Directory.GetFiles(_disk.Path).Select(Path.GetFileName));
    }

    [Theory]
    [InlineData("prefs.json")]
    [InlineData("device.txt")]
    public void The_device_id_survives_a_damaged_file(string file)
    {
        // The id is kept in both files. Whichever of them is damaged, the other one has to supply
        // it.
        const string ID = "0123456789abcdef0123456789abcdef";
        Prefs.Set("DeviceId", ID);
        Assert.Equal(ID, Device.UniqueId);
        // Both files must exist before one is damaged, since Find would otherwise return null.
        Game.Restart();

        File.WriteAllText(DataFolder.Find(file)!, "{ \"Dev");
        Game.Restart();
        Assert.Equal(ID, Device.UniqueId);

        // Another running game doesn't replace the id.
        Assert.False(DataFolder.TryAdd("device.txt", "another id"u8));
        // This also holds for the case that damaged device.txt, so the id must have been written
        // back to it.
        Assert.Equal(ID, File.ReadAllText(DataFolder.Find("device.txt")!));
    }

    [Fact]
    public void A_data_folder_that_cannot_be_written_is_refused_with_a_clear_message()
    {
        // A plain file takes the place of the parent folder, so creating the data folder below it
        // has to fail.
        DataFolder.Write("file", []);
        var folder = Path.Combine(_disk.Path, "file", "data");
        Assert.StartsWith($"Nothing can be saved in the folder {folder};", Assert.Throws<MissingException>(() => DataFolder.Open(folder)).Message);
    }

    [Fact]
    public void Other_users_cannot_access_a_new_data_folder()
    {
        // Windows has no Unix file modes, and GetUnixFileMode throws there.
        if (OperatingSystem.IsWindows()) return;
        var folder = Path.Combine(_disk.Path, "new");
        DataFolder.Open(folder);
        Assert.Equal(UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute, File.GetUnixFileMode(folder));
    }

    /// <summary>
    /// Fails on each line, like an output whose reader has gone.
    /// </summary>
    sealed class ClosedTerminal : StringWriter
    {
        public override void WriteLine(string? line) => throw new IOException();
    }

    [Fact]
    public void The_log_skips_repeated_errors_hides_secrets_is_limited_in_size_and_ignores_failed_writes()
    {
        using var printed = new TestLog();
        Log.File = Path.Combine(_disk.Path, "log.txt");
        try
        {
            LoginData.Password = "low tide";
            // Three equal errors must give one line. The message equals the password, so the log
            // shows asterisks instead.
            for (var frame = 0; frame < 3; frame++) Log.Error(new InvalidOperationException("low tide"), "frame");
            var line = Assert.Single(File.ReadAllLines(Log.File));
            // The sample time just supplies the length of the prefix to cut off, 20 characters.
            Assert.Equal("frame: System.InvalidOperationException: ***", line["2026-12-31 23:59:59 ".Length..]);
            Assert.Equal(File.ReadAllText(Log.File), $"{printed}");

            // Equal lines passed to Write are kept, unlike repeated errors. If they were skipped,
            // the total would stay near 100 KB and miss the lower bound.
            for (var i = 0; i < 50; i++) Log.Write(new('x', 100_000));
            // Of these 5 MB, the log keeps the current file and one older file, each of about 1 MB at most.
            Assert.InRange(Directory.GetFiles(_disk.Path).Sum(static file => new FileInfo(file).Length), 1_000_000, 2_500_000);

            // A folder cannot be opened as a file, so now both the file and the writer fail, and
            // Write must not throw.
            Log.File = _disk.Path;
            Log.Writer = new ClosedTerminal();
            Log.Write("This cannot be written.");
        }
        finally { Log.File = null; }
    }

    [Theory]
    [InlineData("http://realm/a.txt", null, "hello")]
    [InlineData("http://realm/missing", "status 404", "")]
    [InlineData("file:///etc/hostname", "not a web address", "")]
    [InlineData("", "not a web address", "")]
    public void A_request_completes_in_a_later_frame(string url, string? error, string text)
    {
        _disk.Web["http://realm/a.txt"] = "hello"u8.ToArray();
        HttpGet? received = null;
        var get = Http.Get(url, done => received = done);
        var cancelled = Http.Get(url, _ => Assert.Fail("A cancelled request must not call back."));
        // A cancelled request still becomes done, but without a call back.
        cancelled.Cancel();
        // Even an address that is refused at once must not complete inside Get, so a caller can
        // rely on having the returned object before its callback runs.
        Assert.False(get.IsDone);
        InMemoryHttpServer.StepUntil(() => get.IsDone && cancelled.IsDone);
        Assert.Same(get, received);
        Assert.Equal((error, text), (get.Error, get.Text));
    }

    [Fact]
    public void A_bundle_is_downloaded_once_and_again_if_its_copy_is_damaged()
    {
        // The address loses its ".." before the request, which is why the server's entry has none.
        // The same characters in the bundle's name must not lead the cache out of its folder.
        const string URL = "http://realm/../odd name";
        _disk.Web["http://realm/odd name"] = InMemoryHttpServer.Zip(("Some/Folder/Sword.json", "{}"), ("Sword.states.tsv", "1"), ("Sword.PNG", "p"), ("notes.doc", ""));
        Bundle? Load()
        {
            var download = BundleCache.Load(URL, "../odd name", 5);
            InMemoryHttpServer.StepUntil(() => download.IsDone);
            return download.Bundle;
        }

        var bundle = Load()!;
        Assert.Equal("{}", bundle.Find("Sword", AssetKind.Template)!.ReadText());
        // Three of the four entries count, as notes.doc has no known kind. Folders are dropped
        // from the names, and the extension may be in capitals.
        Assert.Equal((3, true), (bundle.Files.Count(), bundle.Find("Sword", AssetKind.Picture) is not null));
        Assert.NotNull(Load());
        // The second load was served from the disk.
        Assert.Single(_disk.Web.Requests);

        var copy = Assert.Single(Directory.GetFiles(_disk.Path, "*", SearchOption.AllDirectories));
        // The first 40 bytes alone are no longer a readable archive, so the next load must notice
        // and download again.
        File.WriteAllBytes(copy, File.ReadAllBytes(copy)[..40]);
        // A game that was killed while saving has left a temporary file.
        var unfinished = $"{copy}.{Guid.NewGuid():N}.tmp";
        File.WriteAllBytes(unfinished, [1]);
        File.SetLastWriteTimeUtc(unfinished, DateTime.UtcNow.AddHours(-1));
        Assert.NotNull(Load());
        // The new download replaces the damaged copy under the same path, and the hour-old
        // temporary file is gone.
        Assert.Equal([copy], Directory.GetFiles(_disk.Path, "*", SearchOption.AllDirectories));
        Assert.Equal(2, _disk.Web.Requests.Count);

        Assert.Equal([(UInt128)5], BundleCache.Versions("../odd name"));
        BundleCache.Delete("../odd name");
        Assert.Empty(BundleCache.Versions("../odd name"));
        _disk.Web["http://realm/odd name"] = "no archive"u8.ToArray();
        // An answer that isn't an archive gives no bundle and must not be kept as a version.
        Assert.Null(Load());
        Assert.Empty(BundleCache.Versions("../odd name"));
    }
}
