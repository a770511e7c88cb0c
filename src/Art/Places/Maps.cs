/*
 * Registers the generated art of the world with an ArtBook: ground textures, models, backdrops,
 * mini maps and the maps themselves. AddTo hands the book callbacks that fill a named bundle or
 * draw a sheet. Those for a map all fetch its Place through Get, so the mini map, the sheet and
 * the map's own bundle come from one shared object.
 */
using Talveria.Art.Figures;
using Talveria.Art.Models;

namespace Talveria.Art.Places;

/// <summary>The playable maps, each made from a plan in Recipes.</summary>
public static class Maps
{
    static readonly (string File, string Bundle)[] s_files =
    [
        ("Town.txt", "world1"), ("Ribwater.txt", "world2"), ("Whitewake.txt", "world3"),
        ("BloodKeep.txt", "world12"), ("ChaosHold.txt", "world19"), ("CrownAtoll.txt", "world31"), ("ProvingDeep.txt", "world32"),
        ("DevilsDeck.txt", "world41"), ("FiveBeacons.txt", "world42"), ("GhostTide.txt", "world43"), ("DryDock.txt", "world44"),
    ];

    /// <summary>
    /// A plan is loaded and its terrain generated at the first Get for that bundle, and the result
    /// is kept. Bundle names must be unique, or ToDictionary throws.
    /// </summary>
    static readonly Dictionary<string, Lazy<Place>> s_places = s_files.ToDictionary(map => map.Bundle, map => new Lazy<Place>(() => new Place(map.File)));

    public static IEnumerable<string> Bundles => s_places.Keys;

    /// <summary>
    /// Throws KeyNotFoundException for a bundle that isn't in s_files.
    /// </summary>
    public static Place Get(string bundle) => s_places[bundle].Value;

    public static void AddTo(ArtBook book)
    {
        book.Add("built_in", bundle =>
        {
            bundle.Add("GroundTown.png", Patterns.Town());
            bundle.Add("GroundField.png", Patterns.Field());
            bundle.Add("GroundSnow.png", Patterns.Snow());
            bundle.Add("GroundSalt.png", Patterns.Salt());
            bundle.Add("GroundSeabed.png", Patterns.Seabed());
            bundle.Add("GroundDeck.png", Patterns.Deck());
        });

        // All things are in the built-in bundle, because the start and character screens show them too.
        foreach (var (name, thing) in Thing.All.Where(thing => thing.Key != "SeaGrate"))
            book.Add("built_in", bundle => bundle.Add(name + ".glb", ModelFile.Write(thing.Model)));
        // SeaGrate is left out of the loop above because AddGrate adds it under that name.
        book.Add("built_in", bundle => Buildings.AddGrate(bundle, "SeaGrate"));

        book.AddSheet("things", () => Sheet.Draw(Thing.All.Select(thing => (thing.Key, thing.Value.Model)), 240, 10));

        // The prefix keeps the files of the two backdrops apart, as they share a bundle.
        book.Add("built_in", bundle => new Place("Start.txt").Write(bundle, "Backdrop_Start", "Start"));
        book.Add("built_in", bundle => new Place("Stage.txt").Write(bundle, "Backdrop_Characters", "Stage"));

        foreach (var id in Bundles)
        {
            book.Add("world", bundle =>
            {
                using var picture = MiniMap.Draw(Get(id));
                // The name takes what follows "world", so "world12" gives MiniMap_12.png. Bundle
                // names in s_files must therefore begin with "world".
                bundle.Add($"MiniMap_{id["world".Length..]}.png", picture);
            });
            book.AddSheet($"map_{id}", () => MiniMap.Draw(Get(id), showCells: true));
            book.Add(id, bundle => Get(id).WriteMap(bundle));
        }
    }
}
