namespace Talveria.Realm;

/// <summary>One page of a list.</summary>
/// <param name="Number">Counted from 1.</param>
/// <param name="Pages">How many the list has; an empty list has one.</param>
sealed record Page<T>(int Number, int Pages, List<T> Entries);

static class Page
{
    /// <summary>Takes one page out of a list; the nearest one where the wanted page is not there, or not any more.</summary>
    public static Page<T> Of<T>(IEnumerable<T> all, int wanted, int perPage)
    {
        var pages = all.Chunk(perPage).DefaultIfEmpty([]).ToList();
        var number = Math.Clamp(wanted, 1, pages.Count);
        return new(number, pages.Count, [.. pages[number - 1]]);
    }
}
