using System.Globalization;

namespace Talveria.Client.Foundation;

/// <summary>The keys of languages in settings, bundle names and packets: their English names.</summary>
public static class SystemLanguage
{
    public const string English = "English";
    public const string Chinese = "Chinese";

    static readonly HashSet<string> s_keys =
    [
        "Afrikaans", "Arabic", "Basque", "Belarusian", "Bulgarian", "Catalan", Chinese, "Czech", "Danish", "Dutch", English,
        "Estonian", "Faroese", "Finnish", "French", "German", "Greek", "Hebrew", "Hungarian", "Icelandic", "Indonesian",
        "Italian", "Japanese", "Korean", "Latvian", "Lithuanian", "Norwegian", "Polish", "Portuguese", "Romanian", "Russian",
        "SerboCroatian", "Slovak", "Slovenian", "Spanish", "Swedish", "Thai", "Turkish", "Ukrainian", "Vietnamese", "Unknown",
    ];

    public static bool IsKey(string key) => s_keys.Contains(key);

    /// <summary>The language of this device, from the installed culture, because the game sets the current one to invariant.</summary>
    public static string Device => Of(CultureInfo.InstalledUICulture);

    public static string Of(CultureInfo culture) => culture.TwoLetterISOLanguageName switch
    {
        "zh" => Chinese,
        "nb" or "nn" or "no" => "Norwegian",
        "sr" or "hr" or "bs" => "SerboCroatian",
        // The invariant culture
        "iv" => English,
        _ => KeyOf((culture.IsNeutralCulture ? culture : culture.Parent).EnglishName),
    };

    static string KeyOf(string englishName) => IsKey(englishName) ? englishName : "Unknown";
}
