namespace Talveria.Client.Foundation;

/// <summary>Texts with consecutive ids, selected by an index. Index 0 has the id <paramref name="first"/>.</summary>
public sealed class IndexedTexts(int first, params Caption[] english)
{
    /// <summary>An index without English words here can only be found in the server's language file.</summary>
    public Caption this[int index] => (uint)index < english.Length ? T(first + index, english[index]) : TextById(first + index);
}
