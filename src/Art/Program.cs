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

book.AddGenerator(People.AddTo);
book.AddGenerator(Gear.AddTo);
book.AddGenerator(Creatures.AddTo);
book.AddGenerator(Maps.AddTo);
book.AddGenerator(Objects.AddTo);
book.AddGenerator(Database.AddTo);
book.AddGenerator(IconBundles.AddTo);
book.AddGenerator(SmallIcons.AddTo);
book.AddGenerator(ResultBanners.AddTo);
book.AddGenerator(Trophies.AddTo);
book.AddGenerator(Notices.AddTo, "../Engine/Ui/Posters.cs", "../Engine/Ui/Text/Fonts.cs");
book.AddGenerator(Placards.AddTo, "../Engine/Ui/Posters.cs", "../Engine/Ui/Text/Fonts.cs");
book.AddGenerator(Ribbons.AddTo, "../Engine/Ui/Text/Fonts.cs");
book.AddGenerator(Cursors.AddTo, "../Engine/Ui/Icon.cs");
book.AddGeneratorWithSources(Reels.AddTo, "Films/", "Sounds/", "../Engine/Ui/Posters.cs", "../Engine/Ui/Posters.Logo.cs");

// Sounds take long to generate. Of the figures they need only Monsters.txt, so their sources are listed by hand.
book.AddGeneratorWithSources(SoundBundles.AddTo, "Sounds/", "Texts/tables/NpcDialogLink.txt", "Recipes/Monsters.txt");

if (sheets is not null)
    return book.Draw(sheets, only) ? 0 : 1;

var done = book.Write(folder ?? Path.Combine("build", "art"), only);
Console.WriteLine($"art: {done.Bundles} bundles, {done.Bytes / 1048576.0:0.0} MB, {clock.Elapsed.TotalSeconds:0.0} s; "
    + $"made: {string.Join(' ', book.GeneratorsRun.DefaultIfEmpty("nothing"))}");
return done.Failed ? 1 : 0;
