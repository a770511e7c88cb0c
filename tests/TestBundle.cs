namespace Talveria.Tests;

/// <summary>Adds bundles for a test. They are removed when the game restarts.</summary>
static class TestBundle
{
    public static void Add(string id, params (string Name, string Text)[] files) => AssetManager.AddAssetBundle(id, new(id, InMemoryHttpServer.Zip(files)));
}
