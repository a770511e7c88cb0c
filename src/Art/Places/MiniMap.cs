using System.Numerics;
using SkiaSharp;
using Talveria.Art.Models;

namespace Talveria.Art.Places;

/// <summary>Draws a map from above, with x to the right and z up. Its colours are greyer and darker than the terrain's, so that markers stand out.</summary>
static class MiniMap
{
    /// <summary>Pixels along a side of a cell.</summary>
    const int CellSide = 4;

    /// <summary>Pixels along a side of the image.</summary>
    const int Edge = Land.Size * CellSide;

    const float Grey = .18f, Brightness = .86f;

    /// <summary>The direction to the sun in the coordinates of recipes, whose z points down on the image.</summary>
    static readonly Vector3 s_sun = Vector3.Normalize(new(-.5f, .7f, .5f));

    public static SKBitmap Draw(Place place, bool showCells = false)
    {
        var image = new SKBitmap(Edge, Edge, SKColorType.Rgba8888, SKAlphaType.Premul) { Pixels = Ground(place) };
        using var canvas = new SKCanvas(image);
        // Roofs are separate things, drawn at the position and height of their houses.
        var roofs = from spot in place.Spots
                    let cover = Thing.All[spot.Thing].Recipe.Settings.GetValueOrDefault("cover")
                    where cover is not null
                    select spot with { Thing = cover[0], Height = place.HeightOf(spot) };
        var standing = place.Spots.Where(spot => !Thing.All[spot.Thing].IsGrass);
        foreach (var spot in standing.Concat(roofs).OrderBy(spot => Thing.All[spot.Thing].Model.Height))
            Draw(canvas, place, spot);
        if (showCells)
            DrawCells(canvas, place);
        return image;
    }

    static SKColor[] Ground(Place place)
    {
        var pixels = new SKColor[Edge * Edge];
        // The ground's colour at each corner of the grid, with its height as W.
        var corners = new Vector4[Land.Side * Land.Side];
        var water = place.Weather.Water * place.Weather.MinimapLight;
        var hasAbyss = place.Plan.Surroundings == Surroundings.Abyss;
        var abyss = hasAbyss ? Palette.Linear(place.Weather.Background) * .4f : default;
        Parallel.For(0, Land.Side, z =>
        {
            for (var x = 0; x < Land.Side; x++)
                corners[z * Land.Side + x] = new Vector4(place.Surface.Color(x, z) * LightAt(x, z), place.Land.Height[z * Land.Side + x]);
        });
        Parallel.For(0, Edge, row =>
        {
            for (var column = 0; column < Edge; column++)
            {
                var x = (column + .5f) / CellSide;
                var z = Land.Size - (row + .5f) / CellSide;
                var i = (int)z * Land.Side + (int)x;
                var at = Vector4.Lerp(Vector4.Lerp(corners[i], corners[i + 1], x % 1),
                    Vector4.Lerp(corners[i + Land.Side], corners[i + Land.Side + 1], x % 1), z % 1);
                var height = at.W;
                var color = height < Land.Water ? water * (1 + .5f * (height - Land.Water)) : new Vector3(at.X, at.Y, at.Z);
                var isAbyss = hasAbyss && place.Land.DistanceToSlab(new(x, z)) > 0;
                pixels[row * Edge + column] = Shown(isAbyss ? abyss : color);
            }
        });
        return pixels;

        // The terrain's z points up on the image, that of s_sun down.
        Vector3 LightAt(int x, int z) => place.Weather.MinimapLight * Light(place.Land.Normal(x, z) * new Vector3(1, 1, -1)) + place.Surface.Lamplight(x, z);
    }

    static void Draw(SKCanvas canvas, Place place, Spot spot)
    {
        var transform = TransformOf(place, spot);
        using var paint = new SKPaint { IsAntialias = true };
        var seen = Thing.All[spot.Thing].Model.Faces
            .Select(face => (Face: Tint(face, spot), Corners: face.Corners.Select(corner => Vector3.Transform(corner, transform)).ToArray()))
            .Select(face => (face.Face, face.Corners, Normal: Face.FaceNormal(face.Corners)))
            .Where(face => face.Normal.Y > .05f)
            .OrderBy(face => face.Corners.Average(corner => corner.Y));
        foreach (var (face, corners, normal) in seen)
        {
            using var path = new SKPathBuilder();
            path.AddPoly([.. corners.Select(corner => new SKPoint(corner.X * CellSide, Edge + corner.Z * CellSide))], true);
            paint.Color = Shown(face.Glow > 0 ? face.ShadedColor : face.ShadedColor * Light(normal) * place.Weather.MinimapLight);
            using var shape = path.Detach();
            canvas.DrawPath(shape, paint);
        }
    }

    static Face Tint(Face face, Spot spot)
    {
        var color = face.Slot switch { ColorSlot.A => spot.A, ColorSlot.B => spot.B, _ => "-" };
        return color == "-" ? face : face.Paint(face.Color * Palette.Linear(color));
    }

    // Recipes are right-handed: seen from above, their z points down on the image.
    static Matrix4x4 TransformOf(Place place, Spot spot) =>
        Matrix4x4.CreateScale(spot.Scale) * Matrix4x4.CreateRotationY((180 - spot.Yaw) * MathF.PI / 180)
            * Matrix4x4.CreateTranslation(spot.Position.X, place.HeightOf(spot), -spot.Position.Y);

    static void DrawCells(SKCanvas canvas, Place place)
    {
        using var paint = new SKPaint();
        for (var i = 0; i < Land.Size * Land.Size; i++)
        {
            paint.Color = ColorOf(place.Cells[Cells.Header + i]);
            if (paint.Color.Alpha > 0)
                canvas.DrawRect(i % Land.Size * CellSide, Edge - (i / Land.Size + 1) * CellSide, CellSide, CellSide, paint);
        }

        static SKColor ColorOf(byte cell)
        {
            if ((cell & Cells.Wall) != 0) return new(255, 40, 20, 110);
            if ((cell & Cells.Low) != 0) return new(255, 170, 0, 110);
            if ((cell & Cells.Safe) != 0) return new(255, 255, 255, 30);
            return default;
        }
    }

    static float Light(Vector3 normal) => .5f + .75f * MathF.Max(0, Vector3.Dot(normal, s_sun));

    static SKColor Shown(Vector3 color) => Palette.ToPixel(Vector3.Lerp(color, new Vector3(Vector3.Dot(color, new(.2126f, .7152f, .0722f))), Grey) * Brightness);
}
