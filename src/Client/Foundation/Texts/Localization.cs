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
    [ThreadStatic] static string? s_listenerLanguage;

    /// <summary>The language into which this thread translates texts.</summary>
    public static string TextLanguage => s_listenerLanguage ?? LanguageManager.EffectiveLanguage;

    /// <summary>Changes <see cref="TextLanguage"/> until the result is disposed.</summary>
    public static LanguageScope UseLanguage(string language) => new(language);

    /// <summary>Restores the previous language when it is disposed.</summary>
    public readonly ref struct LanguageScope
    {
        readonly string? _previous = s_listenerLanguage;

        internal LanguageScope(string language) => s_listenerLanguage = language;

        public void Dispose() => s_listenerLanguage = _previous;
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
        return Translations.Of(text.SourceText, TextLanguage);
    }
}
