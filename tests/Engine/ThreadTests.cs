using SkiaSharp;

namespace Talveria.Tests.Engine;

/// <summary>Several threads load and paint at the same time.</summary>
public sealed class ThreadTests : CleanStart
{
    const int THREADS = 8;

    /// <summary>Lets several threads begin in the same moment, and gives up on them when they hold each other.</summary>
    static void AtOnce(Action<int> work)
    {
        using var start = new Barrier(THREADS);
        Task[] tasks = [.. Enumerable.Range(0, THREADS).Select(thread => Task.Factory.StartNew(() =>
        {
            start.SignalAndWait();
            work(thread);
        }, TaskCreationOptions.LongRunning))];
        Assert.True(Task.WaitAll(tasks, TimeSpan.FromMinutes(5)), "They wait for each other.");
    }

    [Fact]
    public void Templates_that_name_each_other_are_refused_and_hold_nobody_up()
    {
        Template.Register<Talveria.Client.Map.MapEnvironmentManager>();
        for (var round = 0; round < 100; round++)
        {
            var bundle = new Bundle("things", MemoryWeb.Zip(("A.json", Naming("B")), ("B.json", Naming("A"))));
            AtOnce(thread => Assert.Throws<InvalidDataException>(() => Assets.Get<Func<Node>>(bundle, thread % 2 == 0 ? "A" : "B")));
        }

        static string Naming(string other) => $$"""{ "components": [ { "type": "MapEnvironmentManager", "prefabs": [ "{{other}}" ] } ] }""";
    }

    [Long, Fact]
    public void All_templates_of_the_realm_are_read_at_once()
    {
        using var game = TestGame.Online(ArtFolder.Path);
        var archives = game.Realm.Web.Bundles;
        Bundle[] bundles = [.. archives.All.Select(info => new Bundle(info.Id, archives.Read(info.Id)!))];
        var usual = Assets.FindBundle;
        Assets.FindBundle = id => Array.Find(bundles, bundle => bundle.Name == id);
        try
        {
            var templates =
                from bundle in bundles
                from file in bundle.Files
                where file.Kind == AssetKind.Template
                select (bundle, file.Name);
            AtOnce(_ => Assert.All(templates, static template => Assert.NotNull(Assets.Get<Func<Node>>(template.bundle, template.Name))));
        }
        finally { Assets.FindBundle = usual; }
    }

    [Fact]
    public void Pictures_are_painted_on_any_thread() => AtOnce(static thread =>
    {
        using var surface = SKSurface.Create(new SKImageInfo(8, 8));
        var painter = new Painter();
        painter.Begin(surface.Canvas, 1);
        for (var i = 0; i < 20_000; i++) painter.Fill(SKRect.Create(8, 8), new(0, (byte)(i / 256), (byte)i), Theme.Bone);
    });
}
