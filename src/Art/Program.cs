using System.Diagnostics;
using Talveria.Art;
using Talveria.Art.Effects;
using Talveria.Art.Figures;
using Talveria.Art.Icons;
using Talveria.Art.Places;
using Talveria.Art.Sounds;
using Talveria.Art.Texts;

// Art [output folder] [--only TEXT] [--sheet DIR]: writes every bundle, or those whose id contains TEXT, and contact sheets to look at.
string? folder = null, only = null, sheets = null;
for (var i = 0; i < args.Length; i++)
{
    switch (args[i])
    {
        case "--only": only = args[++i]; break;
        case "--sheet": sheets = args[++i]; break;
        default: folder = args[i]; break;
    }
}

var clock = Stopwatch.StartNew();
var book = new ArtBook();

People.AddTo(book);
Gear.AddTo(book);
Creatures.AddTo(book);
Maps.AddTo(book);
Objects.AddTo(book);
Database.AddTo(book);
IconBundles.AddTo(book);
Signs.AddTo(book);
Notices.AddTo(book);
Cursors.AddTo(book);

// Half of all the work, and seldom changed.
book.Keep(SoundBundles.AddTo, "Sounds", "Texts/tables", "Recipes/Bestiary.txt", "Recipes/Monsters.txt", "Figures/Catalog.cs");

if (sheets is not null)
    return book.Draw(sheets, only) ? 0 : 1;

var done = book.Write(folder ?? Path.Combine("build", "art"), only);
Console.WriteLine($"art: {done.Bundles} bundles, {done.Bytes / 1048576.0:0.0} MB, {clock.Elapsed.TotalSeconds:0.0} s");
return done.Failed ? 1 : 0;
