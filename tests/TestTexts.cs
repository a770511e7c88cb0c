namespace Talveria.Tests;

/// <summary>Loads texts for a test, from a database bundle that contains nothing else.</summary>
static class TestTexts
{
    public static void Load(params (LanguageFile File, int Id, string Text)[] texts)
    {
        var files = texts.GroupBy(text => text.File, text => $"""<t id="{text.Id}">{text.Text}</t>""")
            .Select(file => ($"Database/{file.Key}.xml", $"<texts>{string.Concat(file)}</texts>"));
        TestBundle.Add(AssetBundleID.DB, [.. files]);
        LanguageManager.LoadDatabase(init: true);
    }
}
