/*
 * Runs the same work on eight threads through AtOnce, to bring out deadlocks and clashes in asset
 * loading and gradient painting. A barrier releases the threads together, and a time limit turns a
 * deadlock into a failed test. Exceptions and failed assertions inside the work reach the test
 * through Task.WaitAll.
 */
using SkiaSharp;

namespace Talveria.Tests.Engine;

/// <summary>Tests loading and painting on several threads at the same time.</summary>
public sealed class ThreadTests : CleanStart
{
    const int THREADS = 8;

    /// <summary>Runs the work on several threads that start together. Fails if they deadlock.</summary>
    static void AtOnce(Action<int> work)
    {
        // The barrier opens only when all THREADS tasks have arrived, so their number must match.
        // LongRunning asks for a thread per task, because tasks blocked here would otherwise hold
        // up the thread pool.
        using var start = new Barrier(THREADS);
        Task[] tasks = [.. Enumerable.Range(0, THREADS).Select(thread => Task.Factory.StartNew(() =>
        {
            start.SignalAndWait();
            work(thread);
        }, TaskCreationOptions.LongRunning))];
        Assert.True(Task.WaitAll(tasks, TimeSpan.FromMinutes(5)), "The threads have not finished within five minutes.");
    }

    [Fact]
    public void Templates_that_refer_to_each_other_are_refused_without_a_deadlock()
    {
        Template.Register<Talveria.Client.Map.MapEnvironmentManager>();
        for (var round = 0; round < 100; round++)
        {
            var bundle = new Bundle("things", InMemoryHttpServer.Zip(("A.json", Using("B")), ("B.json", Using("A"))));
            // Even threads enter the cycle at A and odd ones at B, so two threads can each hold
            // what the other one needs.
            AtOnce(thread => Assert.Throws<InvalidDataException>(() => Assets.Get<Func<Node>>(bundle, thread % 2 == 0 ? "A" : "B")));
        }

        static string Using(string other) => $$"""{ "components": [ { "type": "MapEnvironmentManager", "prefabs": [ "{{other}}" ] } ] }""";
    }

    [Long, Fact]
    public void All_templates_can_be_loaded_by_several_threads_at_once()
    {
        using var game = TestGame.Online(ArtFolder.Path);
        var archives = game.Realm.Web.Bundles;
        Bundle[] bundles = [.. archives.All.Select(info => new Bundle(info.Id, archives.Read(info.Id)!))];
        var original = Assets.FindBundle;
        // References between bundles are looked up through this static delegate, so it must find
        // the bundles loaded above and be restored even after a failure.
        Assets.FindBundle = id => Array.Find(bundles, bundle => bundle.Name == id);
        try
        {
            var templates =
                from bundle in bundles
                from file in bundle.Files
                where file.Kind == AssetKind.Template
                select (bundle, file.Name);
            // The query is evaluated anew by each thread. All of them thus ask for the same
            // templates in the same order, which makes them collide.
            AtOnce(_ => Assert.All(templates, static template => Assert.NotNull(Assets.Get<Func<Node>>(template.bundle, template.Name))));
        }
        finally { Assets.FindBundle = original; }
    }

    [Fact]
    public void Several_threads_can_paint_gradients_at_once() => AtOnce(static thread =>
    {
        // Surface and painter belong to one thread. The loop spreads i over two colour channels,
        // for example 300 into 1 and 44, so its 20,000 gradients all differ.
        using var surface = SKSurface.Create(new SKImageInfo(8, 8));
        var painter = new Painter();
        painter.Begin(surface.Canvas, 1);
        // More gradients than the cache holds.
        for (var i = 0; i < 20_000; i++) painter.Fill(SKRect.Create(8, 8), new(0, (byte)(i / 256), (byte)i), Theme.Bone);
    });
}
