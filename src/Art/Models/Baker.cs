/*
 * Turns a recipe into flat faces that carry their own light and shade. Bake picks the pieces of a
 * tier, makes a face of each polygon, with a mirrored twin where the piece asks for one, and calls
 * Shade last, because occlusion needs the whole model. Shade measures on a posed copy and stores
 * only Shade and Openness, so the corners stay in the space of their bones.
 */
using System.Numerics;

namespace Talveria.Art.Models;

/// <summary>Makes models from recipes: builds the pieces, then gives each face its colour, shade and occlusion.</summary>
public static class Baker
{
    const int Rays = 40;

    // Degrees between consecutive rays. This angle spreads them evenly.
    const float GoldenAngle = 137.5f;

    /// <summary>
    /// Equal steps of height, from .0125 to .9875, cover equal areas of the upper half sphere, so
    /// the rays don't crowd at its top.
    /// </summary>
    static readonly Vector3[] s_directions = [.. Enumerable.Range(0, Rays).Select(i =>
    {
        var height = (i + .5f) / Rays;
        var (sin, cos) = MathF.SinCos(i * GoldenAngle * MathF.PI / 180);
        var flat = MathF.Sqrt(1 - height * height);
        return new Vector3(sin * flat, height, cos * flat);
    })];

    /// <summary>Builds the faces of a recipe at a gear tier.</summary>
    public static List<Face> Bake(Recipe recipe, Rig rig, Finish finish, int tier = 1)
    {
        var faces = new List<Face>();
        foreach (var piece in recipe.Pieces.Where(piece => tier >= piece.FromTier && tier <= piece.ToTier))
        {
            var color = Palette.Find(recipe, piece.Color, tier);
            var slot = piece.Color switch
            {
                "A" => ColorSlot.A,
                "B" => ColorSlot.B,
                "skin" or "hair" or "eye" => ColorSlot.Body,
                _ => ColorSlot.None,
            };
            foreach (var polygon in Shapes.Build(piece))
            {
                // Negating X for the twin reverses the winding of its corners, which would turn
                // its normal inward; Reverse undoes that.
                faces.Add(Make(polygon.Corners, rig[piece.Bone]));
                if (piece.Mirrored)
                    faces.Add(Make([.. polygon.Corners.Select(corner => corner with { X = -corner.X }).Reverse()], rig[Rig.Twin(piece.Bone)]));

                Face Make(Vector3[] corners, int bone) => new()
                {
                    Corners = Array.ConvertAll(corners, corner => corner * rig.Joints[bone].Size),
                    Bone = bone, Color = color, Shade = polygon.Shade, Piece = piece, Slot = slot,
                };
            }
        }
        Shade(faces, rig, finish, recipe.Name);
        return faces;
    }

    static void Shade(List<Face> faces, Rig rig, Finish finish, string name)
    {
        var places = rig.Pose(finish.Pose);
        var posed = faces.Select(face => face.Corners.Select(corner => Vector3.Transform(corner, places[face.Bone])).ToArray()).ToArray();
        // Needs at least one face, as Max throws on an empty array.
        var top = posed.Max(corners => corners.Max(corner => corner.Y));
        // The seed is computed from the name because string.GetHashCode differs between runs,
        // which would change the facets each time.
        var random = new Random(name.Aggregate(17, (sum, letter) => unchecked(sum * 31 + letter)));
        var scene = new RayScene(posed);

        for (var i = 0; i < faces.Count; i++)
        {
            var face = faces[i];
            var corners = posed[i];
            var centre = corners.Aggregate(Vector3.Zero, (sum, corner) => sum + corner) / corners.Length;
            var normal = Face.FaceNormal(corners);
            // Between .955 and 1.045, so that neighbouring faces differ a little. It is drawn for
            // glowing faces too, so a change of glow leaves the other faces' values alone.
            var facet = .955f + .09f * random.NextSingle();
            // Brightness rises in a line from Foot to Top: with .90 and 1.26, a face at half
            // height gets 1.08. Glowing faces keep their shade.
            if (face.Glow == 0)
                face.Shade *= facet * (finish.Foot + (finish.Top - finish.Foot) * Math.Clamp(centre.Y / top, 0, 1));
            // One value per corner, in the order of Corners, which ModelFile relies on. The step
            // along the normal lifts the rays off the face itself.
            face.Openness = [.. corners.Select(corner => scene.Openness(SampleOf(corner) + normal * .012f, normal, finish.Reach, s_directions))];

            // The point where a corner's openness is measured: a little inside the face, or closer to the corner if another face covers that.
            Vector3 SampleOf(Vector3 corner)
            {
                var sample = Vector3.Lerp(corner, centre, .18f);
                return scene.Blocked(sample + normal * .001f, normal, .05f) ? Vector3.Lerp(corner, centre, .03f) : sample;
            }
        }
    }
}
