namespace Talveria.Client.Foundation;

/// <summary>The server's general texts, by id. For a text that is known in code, use <see cref="Localization"/>.</summary>
public static class TextManager
{
    /// <summary>Never returns an empty string: a missing text shows its id.</summary>
    public static string GetText(int id)
    {
        if (GetText(id, "") is { Length: > 0 } text) return text;
        LanguageManager.ReportMissing(LanguageFile.Text, id);
        return $"Error Text: {id}";
    }

    public static string GetText(int id, string defaultValue) =>
        LanguageManager.GetText(LanguageFile.Text, id, "") is { Length: > 0 } text ? text : defaultValue;
}
