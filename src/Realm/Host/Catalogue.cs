using System.Globalization;

namespace Talveria.Realm;

/// <summary>Reads the tab-separated .txt files of the realm and the item tables of the game. Lines that begin with // or # are comments.</summary>
public static class Catalogue
{
    /// <summary>
    /// Creates a record from each row. The columns are the constructor parameters, in order; trailing ones with a default are
    /// optional. Lists are comma-separated, - or * means none, and a Thing is written as 7181, 7181x5 (five pieces) or 12+9 (level 9).
    /// </summary>
    /// <param name="name">The file name without folder and extension. Additional files such as "Items.Wings.txt" are read after "Items.txt".</param>
    public static List<T> Read<T>(string name)
    {
        var realm = typeof(Catalogue).Assembly;
        var files = realm.GetManifestResourceNames().Where(file => file.StartsWith($"{name}.", StringComparison.Ordinal))
            .OrderBy(file => file != $"{name}.txt").ThenBy(static file => file, StringComparer.Ordinal).ToList();
        if (files.Count == 0) throw new FileNotFoundException($"There is no catalogue {name}.");
        return [.. files.SelectMany(Rows)];

        List<T> Rows(string file)
        {
            using var reader = new StreamReader(realm.GetManifestResourceStream(file)!);
            return Parse<T>(reader.ReadToEnd());
        }
    }

    /// <summary>Reads a table of the client.</summary>
    /// <param name="row">The method with which the client reads a row.</param>
    public static List<T> Read<T>(string name, Func<LineReader, T> row)
    {
        using var table = new StreamReader(typeof(Catalogue).Assembly.GetManifestResourceStream($"{name}.txt")!);
        return new FileReader(table.ReadToEnd()).Lines.ConvertAll(line => row(line));
    }

    public static List<T> Parse<T>(string text)
    {
        var make = typeof(T).GetConstructors().Single();
        var columns = make.GetParameters();
        return [.. text.ReplaceLineEndings("\n").Split('\n').Where(IsRow).Select(Row)];

        static bool IsRow(string line) => line.Trim() is not ("" or ['/', '/', ..] or ['#', ..]);

        T Row(string line)
        {
            var cells = line.Split('\t', StringSplitOptions.TrimEntries);
            try
            {
                return (T)make.Invoke([.. columns.Select((column, i) =>
                    i >= cells.Length && column.HasDefaultValue ? Type.Missing : Cell(cells[i], column.ParameterType))]);
            }
            catch (Exception e) when (e is FormatException or OverflowException or IndexOutOfRangeException or ArgumentException)
            {
                throw new FormatException($"\"{line}\" is not a valid {typeof(T).Name}.", e);
            }
        }
    }

    static object? Cell(string text, Type type)
    {
        var isNone = text is "-" or "*" or "";
        if (type.GetElementType() is { } element)
        {
            var cells = isNone ? [] : text.Split(',', StringSplitOptions.TrimEntries);
            var list = Array.CreateInstance(element, cells.Length);
            for (var i = 0; i < cells.Length; i++) list.SetValue(Cell(cells[i], element), i);
            return list;
        }
        if (type == typeof(Caption)) return isNone ? default(Caption) : T(text);
        // Reflection turns null into 0 for numbers.
        if (isNone) return type == typeof(string) ? "" : null;
        type = Nullable.GetUnderlyingType(type) ?? type;
        if (type == typeof(Thing)) return ReadThing(text);
        return type.IsEnum ? Enum.Parse(type, text) : Convert.ChangeType(text, type, CultureInfo.InvariantCulture);
    }

    static Thing ReadThing(string text) => text.Split('x') switch
    {
        [var thing, var count] => ReadThing(thing) with { Count = long.Parse(count, CultureInfo.InvariantCulture) },
        _ when text.Split('+') is [var thing, var level] => ReadThing(thing) with { Level = byte.Parse(level, CultureInfo.InvariantCulture) },
        _ => new(ItemList.Find(ushort.Parse(text, CultureInfo.InvariantCulture))?.Id ?? throw new FormatException()),
    };
}
