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
            var (id, folder) = language == "english"
                ? ("database", "Database")
                : ($"database_{language}", $"Database_{char.ToUpperInvariant(language[0])}{language[1..]}");
            book.Add(id, bundle => Copy($"Texts/{language}", folder, bundle));
        }
    }

    static void Copy(string from, string to, Bundle bundle)
    {
        foreach (var path in Source.In(from))
            bundle.Add(to + path[from.Length..], Source.Read(path));
    }

    /// <summary>The table MonsterSound.txt, with a line for each monster.</summary>
    public static string MonsterSound => string.Concat(Enumerable.Range(0, Creatures.Count).Select(Sounds));

    // Monsters of a family share sounds. NPCs have none; their dialogs are spoken.
    static string Sounds(int id)
    {
        var creature = Creatures.Find(id);
        if (creature.IsNpc)
            return "";

        var voice = ShortSounds.VoiceOf(creature.Model);
        return $"{id}\tIdle\t{voice}Idle1\tIdle\t{voice}Idle2\tAttack\t{voice}Attack1\tAttack\t{voice}Attack2\tInterrupt\t{voice}Hurt\tDie\t{voice}Die\n";
    }
}
