namespace Talveria.Client.Foundation;

/// <summary>The texts of the game, written in English where they are shown. These calls are known everywhere.</summary>
public static class Words
{
    static Words()
    {
        Caption.Resolve = Resolve;
        TextField.Amount = CurrencyConverter.ConvertToString;
    }

    /// <summary>The language of somebody else to whom this thread speaks just now; none for the player of this game.</summary>
    [field: ThreadStatic] public static string? Listener { get; set; }

    /// <summary>A label of our own. It ships with the program and is translated by its English words.</summary>
    public static Caption T(string english, params object?[] values) => new(english, 0, values);

    /// <summary>A numbered text: the server's language file wins, and these words stand in where it has none.</summary>
    public static Caption T(int id, string english, params object?[] values) => new(english, id, values);

    /// <summary>A numbered text that says what a <see cref="Phrase"/> says.</summary>
    public static Caption T(int id, Caption phrase, params object?[] values) => new(phrase.Words, id, values);

    /// <summary>A text whose number came from a server or from its tables. 0 is no text.</summary>
    public static Caption ServedText(int id, params object?[] values) => new(null, id, values);

    /// <summary>The text, or nothing if it is a served one that nobody has, so that something usual can stand in.</summary>
    public static Caption OrNone(this Caption text)
    {
        if (text.Words is not null || TextManager.GetText(text.Id, "") != "") return text;
        if (text.Id > 0) LanguageManager.Miss(LanguageFile.Text, text.Id);
        return default;
    }

    static string Resolve(Caption text)
    {
        var format = FindFormat(text);
        return text.Values is { Length: > 0 } values ? CurrencyConverter.Fill(format, values) : format;
    }

    static string FindFormat(Caption text)
    {
        if (text.Words is null) return TextManager.GetText(text.Id);
        if (text.Id != 0 && TextManager.GetText(text.Id, "") is { Length: > 0 } served) return served;
        return Translations.Of(text.Words, Listener ?? LanguageManager.Offered);
    }
}
