namespace Talveria.Client.Foundation;

/// <summary>Creates the texts of the game from English words. These methods are imported in every file.</summary>
public static class Localization
{
    static Localization()
    {
        Caption.Resolve = Resolve;
        TextField.Amount = CurrencyConverter.ConvertToString;
    }

    /// <summary>The language of the player for whom the practice realm writes on this thread. Null for the language of this game.</summary>
    [field: ThreadStatic] public static string? ListenerLanguage { get; private set; }

    /// <summary>Runs an action of the practice realm that creates texts for a player with this language.</summary>
    public static void InLanguage(string language, Action act)
    {
        var previous = ListenerLanguage;
        ListenerLanguage = language;
        try { act(); }
        finally { ListenerLanguage = previous; }
    }

    /// <summary>A text that ships with the program and is translated by <see cref="Translations"/>.</summary>
    public static Caption T(string english, params object?[] values) => new(english, 0, values);

    /// <summary>A text with an id in the server's language file. The English words are the fallback.</summary>
    public static Caption T(int id, string english, params object?[] values) => new(english, id, values);

    /// <summary>A text with an id, whose fallback is a <see cref="Phrase"/>.</summary>
    public static Caption T(int id, Caption phrase, params object?[] values) => new(phrase.SourceText, id, values);

    /// <summary>A text whose id comes from a server or its tables. 0 means no text.</summary>
    public static Caption TextById(int id, params object?[] values) => new(null, id, values);

    /// <summary>The text, or an empty one if its id is unknown, so that the caller can show a default.</summary>
    public static Caption OrEmpty(this Caption text)
    {
        if (text.SourceText is not null || TextManager.GetText(text.Id, "") != "") return text;
        if (text.Id > 0) LanguageManager.ReportMissing(LanguageFile.Text, text.Id);
        return default;
    }

    static string Resolve(Caption text)
    {
        var format = FindFormat(text);
        return text.Values is { Length: > 0 } values ? CurrencyConverter.Fill(format, values) : format;
    }

    static string FindFormat(Caption text)
    {
        if (text.SourceText is null) return TextManager.GetText(text.Id);
        if (text.Id != 0 && TextManager.GetText(text.Id, "") is { Length: > 0 } served) return served;
        return Translations.Of(text.SourceText, ListenerLanguage ?? LanguageManager.EffectiveLanguage);
    }
}
