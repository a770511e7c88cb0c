using Talveria.Client.Startup;

namespace Talveria.Tests.Client;

/// <summary>Starts the game several times with the same data folder.</summary>
public sealed class StartTests : IDisposable
{
    readonly TestDisk _disk = new();
    List<string> _errors = [];
    (string, string)[] _database =
    [
        ("Database/Text.xml", """<t><t id="1">Yes</t></t>"""), ("Database/ColorPallete.txt", "2\t255\t0\t0\n3\t0\t255\t0"),
    ];

    public void Dispose() => _disk.Dispose();

    /// <summary>Starts the game up to the login screen, and returns the number of requests for bundles.</summary>
    int Start(Action<TestGame>? during = null)
    {
        using var game = new TestGame();
        Background.RunsOnMainThread = true;
        game.Realm.Web.Bundles.Put("database", InMemoryHttpServer.Zip(_database));
        game.Realm.Web.Bundles.Put("database_portuguese", InMemoryHttpServer.Zip(("Text.xml", """<t><t id="1">Sim</t></t>""")));
        game.Realm.Web.Bundles.Put("effect", InMemoryHttpServer.Zip(("Fire.json", "{}")));
        ConnectServerService.LauncherUrl = game.Realm.Web.LauncherUrl;
        var update = new UICheckUpdate();
        Game.Persistent.Add(new Node("update", new ConnectServerService(), new GoogleInAppUpdate(), update));
        game.Step(0.1);
        // In the game, InitScene raises this signal.
        Channels.UpdateInit.Invoke();
        during?.Invoke(game);
        game.WaitUntil(() => game.SceneRequests.Count > 0);
        Assert.Equal([SceneID.Login], game.SceneRequests);
        Assert.Equal(1, update.Progress);
        Assert.Equal("Yes", TextManager.GetText(1));
        Assert.Equal(["English", "Portuguese"], LanguageManager.Languages.Select(one => one.Key));
        _errors = game.TakeErrors();
        return game.Realm.Web.Requests.Count(static path => path.StartsWith("/bundles/", StringComparison.Ordinal));
    }

    [Fact]
    public void Each_start_downloads_only_new_and_damaged_bundles()
    {
        // The database and its translation. Effects are downloaded when they are needed.
        Assert.Equal(2, Start());
        Assert.Equal(0, Start());

        _database = [.. _database, ("Tips.xml", "<t/>")];
        Assert.Equal(1, Start());

        foreach (var copy in Directory.GetFiles(_disk.Path, "*.zip", SearchOption.AllDirectories)) File.WriteAllText(copy, "rust");
        Assert.Equal(2, Start());

        // A damaged table is reported, and the next start downloads its bundle again. All other tables still work.
        _database[1] = ("Database/ColorPallete.txt", "2\t255\t0\t0\nx\t0\t255\t0");
        Assert.Equal(1, Start());
        Assert.Contains("ColorPallete", Assert.Single(_errors));
        Assert.Equal(1, Start());
        _database[1] = ("Database/ColorPallete.txt", "2\t255\t0\t0");
        Assert.Equal(1, Start());
        Assert.Empty(_errors);
    }

    [Fact]
    public void Failed_downloads_are_retried()
    {
        // Three requests fail and are repeated.
        Assert.Equal(2 + 3, Start(game =>
        {
            game.WaitUntil(() => game.Realm.Web.Requests.Length > 0);
            game.Realm.Web.RequestsToFail = 2;
            game.Realm.Web.TruncatedResponses = 1;
        }));
        // In an empty folder, everything is downloaded again.
        DataFolder.Open(Path.Combine(_disk.Path, "other"));
        Assert.Equal(2 + 1, Start(game =>
        {
            // The connection breaks before the retry of the first download, so the server sends the bundle list again.
            game.WaitUntil(() => game.Realm.Web.Requests.Length > 0);
            game.Realm.Web.RequestsToFail = 1;
            game.WaitUntil(() => game.Realm.Web.Requests.Length > 1);
            game.Realm.ConnectServer.DisconnectAll();
        }));
    }

    [Fact]
    public void Several_bundles_missing_from_the_list_can_be_requested_at_once()
    {
        using var game = new TestGame();
        game.Realm.Web.Bundles.Put("effect", InMemoryHttpServer.Zip(("Fire.json", "{}")));
        game.Realm.Web.Bundles.Put("loot", InMemoryHttpServer.Zip(("Fire.json", "{}")));
        NetworkManagerCSS.IsReadyForConnection = true;
        var arrived = new List<string>();
        foreach (var bundle in new[] { "effect", "loot", "unknown" })
            RCManagerAsync.LoadSceneObjectAsset(bundle, "Fire", arrived: node => arrived.Add($"{bundle}: {node?.Name}"));
        game.WaitUntil(() => arrived.Count == 3);
        Assert.Equal(["effect: Fire", "loot: Fire", "unknown: "], arrived.Order(StringComparer.Ordinal));
    }
}
