using System.Text;
using System.Text.RegularExpressions;

namespace Talveria.Client.Startup;

/// <summary>The server's rules for names and free texts. Until they arrive, everything may be written.</summary>
public static class NameGenerator
{
    /// <summary>The server's pattern runs at each stroke of a key, so a slow one must not stop the game.</summary>
    static readonly TimeSpan s_patience = TimeSpan.FromMilliseconds(50);

    static Regex? s_validPattern;
    static string s_invalidPattern = "";
    static bool s_verifyTextLength;

    /// <summary>Characters beyond ASCII that count only once.</summary>
    static string s_validSingleCharacter = "";

    static NameGenerator() => Game.OnRestart(static () =>
    {
        s_validPattern = null;
        s_invalidPattern = "";
        s_verifyTextLength = false;
        s_validSingleCharacter = "";
    });

    [Wakes]
    static void Init() => PacketReceiver.Claim(PacketCode.CHARACTER_FILTER, HandleCharacterFilter);

    public static void HandleCharacterFilter(InPacket packet)
    {
        s_validPattern = Compile(packet.GetString());
        s_invalidPattern = packet.GetString();
        s_verifyTextLength = packet.GetBool();
        s_validSingleCharacter = packet.GetString();
    }

    static Regex? Compile(string pattern)
    {
        if (pattern == "") return null;
        try { return new Regex(pattern, RegexOptions.CultureInvariant, s_patience); }
        catch (ArgumentException e)
        {
            Log.Write($"The server's rule for names is damaged and does not count: {e.Message}");
            return null;
        }
    }

    /// <summary>What remains of a text when everything that may not be written is left out.</summary>
    public static string ValidateName(string input, int maxLength) => ValidateTextLength(CheckInvalid(CheckValid(input)), maxLength);

    /// <summary>Whether a name may be made of several words.</summary>
    public static bool AllowsBlanks => CheckInvalid(CheckValid(" ")) != "";

    public static string CheckValid(string input)
    {
        if (s_validPattern is not { } pattern) return input;
        try { return string.Concat(input.Where(character => pattern.IsMatch(character.ToString()))); }
        catch (RegexMatchTimeoutException)
        {
            Log.Write("The server's rule for names takes too long and no longer counts.");
            s_validPattern = null;
            return input;
        }
    }

    public static string CheckInvalid(string input) =>
        s_invalidPattern == "" ? input : string.Concat(input.Where(static character => !Match(character, s_invalidPattern)));

    public static bool Match(char character, string list) => list.Contains(character);

    /// <summary>Cuts a text to a length in which letters of wide scripts count twice, if the server wants that.</summary>
    public static string ValidateTextLength(string text, int maxLength)
    {
        if (!s_verifyTextLength) return text;
        var kept = new StringBuilder();
        var weight = 0;
        foreach (var character in text)
        {
            var countsOnce = char.IsAscii(character) || Match(character, s_validSingleCharacter);
            weight += countsOnce ? 1 : 2;
            if (weight > maxLength) break;
            kept.Append(character);
        }
        return kept.ToString();
    }
}
