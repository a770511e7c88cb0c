using System.Xml.Linq;
using Talveria.Art.Figures;
using Talveria.Art.Sounds;

namespace Talveria.Art.Texts;

/// <summary>The bundle "database" with all tables and the English texts, and a bundle for each further language.</summary>
public static class Database
{
    public static void AddTo(ArtBook book)
    {
        book.Add("database", bundle =>
        {
            Copy("Texts/tables", "Database", bundle);
            bundle.Add("Database/MonsterSound.txt", MonsterSound);
        });

        foreach (var language in Source.In("Texts").Select(path => path.Split('/')[1]).Distinct().Where(folder => folder != "tables"))
        {
            var (id, folder) = language == "english" ? ("database", "Database") : ($"database_{language}", $"Database_{char.ToUpperInvariant(language[0])}{language[1..]}");
            book.Add(id, bundle => Copy($"Texts/{language}", folder, bundle));
        }
    }

    static void Copy(string from, string to, Bundle bundle)
    {
        foreach (var path in Files(from))
            bundle.Add(to + path[from.Length..], Read(path));
    }

    /// <summary>The tables or text files of a folder, as they are served.</summary>
    public static IEnumerable<string> Files(string folder) => Source.In(folder).Select(Whole).Distinct();

    /// <summary>A table or text file with what features add to it: "ItemName.Wings.xml" is a piece of "ItemName.xml".</summary>
    public static string Read(string path)
    {
        var pieces = Source.In(path[..path.LastIndexOf('/')]).Where(piece => Whole(piece) == path).OrderBy(piece => piece != path).Select(Source.Read).ToList();
        if (pieces.Count == 1)
            return pieces[0];
        if (!path.EndsWith(".xml"))
            return string.Concat(pieces.Select(piece => piece.TrimEnd('\r', '\n') + "\n"));

        var texts = pieces.SelectMany(piece => XDocument.Parse(piece).Root!.Elements()).GroupBy(text => text.FirstAttribute?.Value).ToList();
        if (texts.Find(same => same.Any(text => text.Value != same.First().Value)) is { } twice)
            throw new FormatException($"{path}: the text {twice.Key} has two wordings");
        return new XElement("texts", texts.Select(same => same.First())).ToString();
    }

    static string Whole(string piece) => piece[..piece.IndexOf('.')] + Path.GetExtension(piece);

    /// <summary>The table of that name: one line for each monster.</summary>
    public static string MonsterSound => string.Concat(Enumerable.Range(0, Creatures.Count).Select(Sounds));

    // Monsters of one family share their voice; people speak through their dialogs.
    static string Sounds(int id)
    {
        var creature = Creatures.Find(id);
        if (creature.Kind == "npc")
            return "";

        var voice = ShortSounds.VoiceOf(creature.Model);
        return $"{id}\tIdle\t{voice}Idle1\tIdle\t{voice}Idle2\tAttack\t{voice}Attack1\tAttack\t{voice}Attack2\tInterrupt\t{voice}Hurt\tDie\t{voice}Die\n";
    }
}
