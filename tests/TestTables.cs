namespace Talveria.Tests;

/// <summary>Tables of a test's own, in place of those that are served; the others stay.</summary>
static class TestTables
{
    public static void Load(params (string Name, string Text)[] tables) => DatabaseManager.Load(
        name => tables.FirstOrDefault(table => table.Name == name).Text ?? AssetManager.LoadText(AssetBundleID.DB, name), static (e, _) => throw e);
}
