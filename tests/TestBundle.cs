namespace Talveria.Tests;

/// <summary>Bundles for a test, until the game starts anew.</summary>
static class TestBundle
{
    public static void Add(string id, params (string Name, string Text)[] files) => AssetManager.AddAssetBundle(id, new(id, MemoryWeb.Zip(files)));
}
