/*
 * Renders a still image of the surroundings of one position on a map. Draw fills a stage with the
 * ground from Ground and with the nearby things, which Paint colours and Onto moves into place,
 * then looks at it from a fixed angle. Map z is negated wherever positions enter the stage, and a
 * new kind of object must do the same.
 */
using System.Numerics;
using SkiaSharp;
using Talveria.Art.Models;

namespace Talveria.Art.Places;

/// <summary>A place of a map as a player would see it there, drawn without the game.</summary>
static class Preview
{
    const float View = 24;

    public static SKBitmap Draw(Place place, Vector2 at)
    {
        var stage = new Stage();
        stage.Add(new Model { Rig = new Rig([]), Faces = Ground(place, at) });
        foreach (var spot in place.Spots.Where(spot => Vector2.Distance(spot.At, at) < View))
            stage.Add(Paint(Thing.All[spot.Thing].Model, spot), Onto(place, spot));

        // The stage is right-handed like the recipes: z runs the other way.
        var target = new Vector3(at.X, place.Land.HeightAt(at) + .6f, -at.Y);
        // 12.73 is the length of the diagonal of 9 by 9, so the camera looks down at 45 degrees
        // from 18 units away.
        var view = Matrix4x4.CreateLookAt(target + new Vector3(9, 12.73f, 9), target, Vector3.UnitY);
        return stage.Draw(1280, 720, view, Matrix4x4.CreatePerspectiveFieldOfView(42 * MathF.PI / 180, 16 / 9f, .5f, 120), new SKColor(0xb9, 0xcd, 0xd8));
    }

    public static Model Paint(Model model, Spot spot)
    {
        // A alone decides whether anything is painted. The colours multiply those of the faces, so
        // differences between faces remain, and faces with slot 0 keep their own.
        if (spot.A == "-")
            return model;
        return new Model { Rig = model.Rig, Faces = [.. model.Faces.Select(face => face.Slot == 0 ? face : face.Paint(face.Color * Palette.Linear(face.Slot == 1 ? spot.A : spot.B)))] };
    }

    /// <summary>
    /// The scale and rotation must come before the translation, or they would also move the thing
    /// around the map's origin. Because z is negated, yaw runs the other way and starts half a turn
    /// off: at 0, a model's z side faces along map z.
    /// </summary>
    public static Matrix4x4 Onto(Place place, Spot spot) =>
        Matrix4x4.CreateScale(spot.Scale) * Matrix4x4.CreateRotationY((180 - spot.Yaw) * MathF.PI / 180) * Matrix4x4.CreateTranslation(spot.At.X, place.HeightOf(spot), -spot.At.Y);

    static List<Face> Ground(Place place, Vector2 at)
    {
        var faces = new List<Face>();
        var water = Palette.Linear("#4fa0a5");
        for (var z = (int)(at.Y - View); z < at.Y + View; z++)
        {
            for (var x = (int)(at.X - View); x < at.X + View; x++)
            {
                var color = place.Surface.Color(x, z);
                Vector3[] corners = [Corner(x, z), Corner(x + 1, z), Corner(x + 1, z + 1), Corner(x, z + 1)];
                // The order must match that of the corners: 1 and 2 lie at x + 1, 2 and 3 at z +
                // 1.
                var open = Enumerable.Range(0, 4).Select(i => place.Surface.Open(x + (i is 1 or 2 ? 1 : 0), z + (i >= 2 ? 1 : 0))).ToArray();
                faces.Add(Face(corners, color, open));
                if (corners.Any(corner => corner.Y < Land.Water))
                    faces.Add(Face([.. corners.Select(corner => corner with { Y = Land.Water })], water, [1, 1, 1, 1]));
            }
        }
        return faces;

        Vector3 Corner(int x, int z) => new(x, place.Land.Height[z * Land.Side + x], -z);

        static Face Face(Vector3[] corners, Vector3 color, float[] open) =>
            new() { Corners = corners, Bone = 0, Color = color, Open = open, Piece = new Piece("root", Shape.Panel, 4, default, default, "") };
    }
}
