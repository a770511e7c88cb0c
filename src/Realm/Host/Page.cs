namespace Talveria.Realm;

/// <summary>One page of a list.</summary>
/// <param name="Number">Counted from 1.</param>
/// <param name="Pages">The number of pages; 1 for an empty list.</param>
sealed record Page<T>(int Number, int Pages, List<T> Entries);

static class Page
{
    /// <summary>Returns a page of a list, or the nearest one if it does not exist.</summary>
    public static Page<T> Of<T>(IEnumerable<T> all, int wanted, int perPage)
    {
        var pages = all.Chunk(perPage).DefaultIfEmpty([]).ToList();
        var number = Math.Clamp(wanted, 1, pages.Count);
        return new(number, pages.Count, [.. pages[number - 1]]);
    }
}
