namespace Talveria.Client.Foundation;

/// <summary>Numbered texts that follow each other, for a value that counts from <paramref name="first"/>.</summary>
public sealed class TextRange(int first, params Caption[] english)
{
    /// <summary>Beyond the words given here only the server's language file can know the text.</summary>
    public Caption this[int place] => (uint)place < english.Length ? T(first + place, english[place]) : ServedText(first + place);
}
