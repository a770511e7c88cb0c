namespace Talveria.Client.Foundation;

/// <summary>The general texts by id.</summary>
public static class TextManager
{
    /// <summary>Never empty: a missing text shows its id.</summary>
    public static string GetText(int id) => GetText(id, "") is { Length: > 0 } text ? text : $"Error Text: {id}";

    public static string GetText(int id, string defaultValue) =>
        LanguageManager.GetText(LanguageFile.Text, id) is { Length: > 0 } text ? text : defaultValue;
}
