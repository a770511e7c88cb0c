namespace Talveria.Client.Foundation;

/// <summary>The general texts that the server gave, by id. Code that knows its text says it with <see cref="Words"/>.</summary>
public static class TextManager
{
    /// <summary>Never empty: a missing text shows its id.</summary>
    public static string GetText(int id)
    {
        if (GetText(id, "") is { Length: > 0 } text) return text;
        LanguageManager.Miss(LanguageFile.Text, id);
        return $"Error Text: {id}";
    }

    public static string GetText(int id, string defaultValue) =>
        LanguageManager.GetText(LanguageFile.Text, id, "") is { Length: > 0 } text ? text : defaultValue;
}
