/*
 * Tests how the art book decides which generators to run and what it leaves in its folder. The
 * longest test runs two small generators, Unchanged and this class itself, several times over one
 * folder and compares its index with that of a single full run. The other tests check the
 * dependencies found for real generators, the texts, and the contact sheet of effects.
 */
using Talveria.Art;
using Talveria.Art.Effects;

namespace Talveria.Tests.Art;

public class ArtBookTests
{
    /// <summary>
    /// The rows with false matter as much as the others: they fail if a generator is said to depend
    /// on everything.
    /// </summary>
    [Theory]
    [InlineData("Maps", "Recipes/Town.txt", true)]
    [InlineData("Maps", "Models/Shapes.cs", true)]
    [InlineData("Maps", "Recipes/Colors.txt", true)]
    [InlineData("Creatures", "Icons/skill/skull.svg", true)]
    [InlineData("Objects", "Icons/Skills.txt", true)]
    [InlineData("Database", "Texts/english/Text.xml", true)]
    [InlineData("Database", "Recipes/Bestiary.txt", true)]
    [InlineData("Maps", "Texts/english/Text.xml", false)]
    [InlineData("People", "Recipes/Town.txt", false)]
    [InlineData("IconBundles", "Places/Land.cs", false)]
    public void A_generator_depends_on_the_files_that_its_code_uses(string generator, string file, bool depends) =>
        Assert.Equal(depends, Dependencies.Find()!.Of(generator).Contains(file));

    [Fact]
    public void The_general_texts_include_those_of_all_features()
    {
        Assert.Equal(["Texts/english/Text.xml"], Source.In("Texts/english").Where(path => path.Contains("/Text.")));
        Assert.All(["Quit the game", "Blood Keep"], words => Assert.Contains(words, Source.Read("Texts/english/Text.xml")));
    }

    [Theory, InlineData(false), InlineData(true)]
    public void An_incremental_run_writes_the_same_as_a_full_run(bool followsPartialRun)
    {
        var folder = Directory.CreateTempSubdirectory().FullName;
        try
        {
            // Both generators fill shared here. Later this class fills only new, so its part of
            // shared and all of old must disappear from the index, though Unchanged does not run.
            Write("incremental", "Recipes/Items.txt", "shared", "old");
            // A run limited to one bundle must not pass for a full one: the next run still has to
            // run this class.
            if (followsPartialRun) WriteOnly("new", "incremental", "Recipes/Loot.txt", "new");
            // A different source file stands for one that has changed.
            Assert.Equal([nameof(ArtBookTests)], Write("incremental", "Recipes/Loot.txt", "new"));
            Assert.Empty(Write("incremental", "Recipes/Loot.txt", "new"));
            Write("full", "Recipes/Loot.txt", "new");
            Assert.Equal(Index("full"), Index("incremental"));

            // A generator runs again if its bundle is missing.
            File.Delete(Path.Combine(folder, "incremental", "shared.zip"));
            // By now only Unchanged fills shared, so it alone has to run.
            Assert.Equal([nameof(Unchanged)], Write("incremental", "Recipes/Loot.txt", "new"));
            Assert.Equal(Index("full"), Index("incremental"));
        }
        finally { Directory.Delete(folder, recursive: true); }

        string Index(string run) => File.ReadAllText(Path.Combine(folder, run, "index.tsv"));

        // Runs the generator Unchanged, and this class to fill the given bundles. Returns which of them had to run.
        IEnumerable<string> Write(string run, string source, params string[] bundles) => WriteOnly(null, run, source, bundles);

        // Each run gets a new book, so what it knows of earlier runs can come only from the
        // folder.
        IEnumerable<string> WriteOnly(string? only, string run, string source, params string[] bundles)
        {
            var book = new ArtBook();
            book.AddGeneratorWithSources(Unchanged.AddTo, "Recipes/Colors.txt");
            // AddTo reads this field when the book calls it, so it must be set before Write.
            s_bundles = bundles;
            book.AddGeneratorWithSources(AddTo, source);
            Assert.False(book.Write(Path.Combine(folder, run), only).Failed);
            return book.GeneratorsRun;
        }
    }

    [Fact]
    public void All_effects_can_be_drawn_on_their_contact_sheet()
    {
        var folder = Directory.CreateTempSubdirectory().FullName;
        try
        {
            var book = new ArtBook();
            book.AddGenerator(Objects.AddTo);
            Assert.True(book.Draw(folder, only: "effects"));
        }
        finally { Directory.Delete(folder, recursive: true); }
    }

    /// <summary>
    /// Hands the bundle names to AddTo, whose signature has no room for them. xUnit runs the tests
    /// of one class one after another, so they do not disturb each other here.
    /// </summary>
    static string[] s_bundles = [];

    static void AddTo(ArtBook book) => Array.ForEach(s_bundles, id => book.Add(id, bundle => bundle.Add("Changing.txt", id)));

    static class Unchanged
    {
        public static void AddTo(ArtBook book) => book.Add("shared", bundle => bundle.Add("Unchanged.txt", "salt"));
    }
}
