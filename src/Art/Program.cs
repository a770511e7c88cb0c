using System.Diagnostics;
using Talveria.Art;
using Talveria.Art.Effects;
using Talveria.Art.Figures;
using Talveria.Art.Films;
using Talveria.Art.Icons;
using Talveria.Art.Places;
using Talveria.Art.Sounds;
using Talveria.Art.Texts;

// Art [output folder] [--only TEXT]: writes every bundle, or those whose id contains TEXT.
// Art --sheet DIR [--only TEXT]: draws contact sheets instead.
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

book.Keep(People.AddTo);
book.Keep(Gear.AddTo);
book.Keep(Creatures.AddTo);
book.Keep(Maps.AddTo);
book.Keep(Objects.AddTo);
book.Keep(Database.AddTo);
book.Keep(IconBundles.AddTo);
book.Keep(SmallIcons.AddTo);
book.Keep(Banners.AddTo);
book.Keep(Trophies.AddTo);
book.Keep(Notices.AddTo, "../Engine/Ui/Posters.cs");
book.Keep(Placards.AddTo, "../Engine/Ui/Posters.cs");
book.Keep(Ribbons.AddTo);
book.Keep(Cursors.AddTo, "../Engine/Ui/Icon.cs");
book.KeepBy(Reels.AddTo, "Films/", "Sounds/", "../Engine/Ui/Posters.cs", "../Engine/Ui/Posters.Mark.cs");

// Sounds take half of the total time. Of the figures they need only the voices, so their sources are listed by hand.
book.KeepBy(SoundBundles.AddTo, "Sounds/", "Texts/tables/NpcDialogLink.txt", "Recipes/Bestiary.txt", "Recipes/Monsters.txt", "Figures/Catalog.cs");

if (sheets is not null)
    return book.Draw(sheets, only) ? 0 : 1;

var done = book.Write(folder ?? Path.Combine("build", "art"), only);
Console.WriteLine($"art: {done.Bundles} bundles, {done.Bytes / 1048576.0:0.0} MB, {clock.Elapsed.TotalSeconds:0.0} s; "
    + $"made: {string.Join(' ', book.Fresh.DefaultIfEmpty("nothing"))}");
return done.Failed ? 1 : 0;
