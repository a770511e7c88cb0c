using System.Text.RegularExpressions;

namespace Talveria.Client.Startup;

/// <summary>Filters names and other texts by the server's rules. Until these arrive, everything is allowed.</summary>
public static class NameGenerator
{
    /// <summary>The time limit of the server's pattern, which runs at each key press and must not freeze the game.</summary>
    static readonly TimeSpan s_patternTimeout = TimeSpan.FromMilliseconds(50);

    static Regex? s_validPattern;

    /// <summary>The forbidden characters.</summary>
    static string s_invalidPattern = "";
    static bool s_verifyTextLength;

    /// <summary>The characters beyond ASCII that do not count twice towards the length.</summary>
    static string s_validSingleCharacter = "";

    static NameGenerator() => Game.OnRestart(static () =>
    {
        s_validPattern = null;
        s_invalidPattern = "";
        s_verifyTextLength = false;
        s_validSingleCharacter = "";
    });

    [RunAtStart]
    static void Init() => PacketReceiver.RegisterHandler(PacketCode.CHARACTER_FILTER, HandleCharacterFilter);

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
        try { return new Regex(pattern, RegexOptions.CultureInvariant, s_patternTimeout); }
        catch (ArgumentException e)
        {
            Log.Write($"The server's pattern for names is invalid and is ignored: {e.Message}");
            return null;
        }
    }

    /// <summary>Removes forbidden characters, and shortens the text if it is too long.</summary>
    public static string ValidateName(string input, int maxLength) => ValidateTextLength(CheckInvalid(CheckValid(input)), maxLength);

    /// <summary>Whether names may contain blanks.</summary>
    public static bool AllowsBlanks => CheckInvalid(CheckValid(" ")) != "";

    public static string CheckValid(string input)
    {
        if (s_validPattern is not { } pattern) return input;
        try { return string.Concat(input.Where(character => pattern.IsMatch(character.ToString()))); }
        catch (RegexMatchTimeoutException)
        {
            Log.Write("The server's pattern for names takes too long and is ignored from now on.");
            s_validPattern = null;
            return input;
        }
    }

    public static string CheckInvalid(string input) =>
        s_invalidPattern == "" ? input : string.Concat(input.Where(static character => !Match(character, s_invalidPattern)));

    public static bool Match(char character, string list) => list.Contains(character);

    /// <summary>If the server requires it, shortens a text to a maximum length in which characters beyond ASCII count twice.</summary>
    public static string ValidateTextLength(string text, int maxLength)
    {
        if (!s_verifyTextLength) return text;
        var length = 0;
        var weight = 0;
        foreach (var character in text)
        {
            var countsOnce = char.IsAscii(character) || Match(character, s_validSingleCharacter);
            weight += countsOnce ? 1 : 2;
            if (weight > maxLength) break;
            length++;
        }
        // An emoji is a pair of characters, which must not be split.
        if (length > 0 && char.IsHighSurrogate(text[length - 1])) length--;
        return text[..length];
    }
}
