namespace Talveria.Tests;

/// <summary>Loads tables for a test. All other tables are read from the database bundle.</summary>
static class TestTables
{
    public static void Load(params (string Name, string Text)[] tables) => DatabaseManager.Load(
        name => tables.FirstOrDefault(table => table.Name == name).Text ?? AssetManager.LoadText(AssetBundleID.DB, name), static (e, _) => throw e);
}
