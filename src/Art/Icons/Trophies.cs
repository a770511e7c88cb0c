/*
 * Registers a bundle of sixteen icons, TR1 to TR16, named by rank and written as one atlas after
 * the last has been added. Ranks 2 and 3 reuse the drawing of rank 1 through Cast, and ranks 4 to
 * 16 share one steel medallion.
 */
using SkiaSharp;

namespace Talveria.Art.Icons;

/// <summary>The icons beside a tournament's prizes: gold, silver and bronze trophies, then medallions.</summary>
public static class Trophies
{
    const int Size = 120, Places = 16;

    public static void AddTo(ArtBook book) => book.Add("tournament_rewards", bundle =>
    {
        var atlas = new Atlas(Size);
        atlas.Add("TR1", "gold", static (canvas, place) => Drawing.Item(canvas, place, "trophy", ""));
        atlas.Add("TR2", "silver", static (canvas, place) => Cast(canvas, place, 1.08f, 1.13f, 1.16f));
        atlas.Add("TR3", "bronze", static (canvas, place) => Cast(canvas, place, 1.12f, .74f, .52f));
        for (var rank = 4; rank <= Places; rank++)
            atlas.Add($"TR{rank}", "medallion", static (canvas, place) => Drawing.Item(canvas, place, "medallion", "steel"));
        atlas.WriteTo(bundle, "Icons/TournamentRewardsAtlas");
    });

    /// <summary>Draws the golden trophy in another colour, with the same light and shade.</summary>
    static void Cast(SKCanvas canvas, SKRect place, float red, float green, float blue)
    {
        // Each colour row takes the pixel's grey value times a share: a grey of .8 becomes .896,
        // .592, .416 in bronze. The last row keeps alpha.
        using var metal = SKColorFilter.CreateColorMatrix([.. Row(red), .. Row(green), .. Row(blue), 0, 0, 0, 1, 0]);
        using var paint = new SKPaint { ColorFilter = metal };
        // The filter acts on the finished layer, at Restore.
        canvas.SaveLayer(place, paint);
        Drawing.Item(canvas, place, "trophy", "");
        canvas.Restore();

        static float[] Row(float share) => [.3f * share, .6f * share, .1f * share, 0, 0];
    }
}
