using System.Numerics;
using Talveria.Art.Models;

namespace Talveria.Art.Places;

/// <summary>Builds models that are too large for recipes: ships that lie keel up, and the inside of a ship's hold.</summary>
static class Shipwright
{
    // Cross-sections of a ship of length, width and height 1: z at the ground and at the keel, width, height of the lower edge and of the keel.
    static readonly (float Ground, float Keel, float Wide, float Low, float High)[] s_stations =
    [
        (-.52f, -.47f, .36f, .02f, .86f), (-.42f, -.39f, .76f, 0, .93f), (-.20f, -.20f, .97f, 0, .98f),
        (.02f, .02f, 1, 0, 1), (.18f, .18f, .95f, .02f, 1.02f),
        (.31f, .31f, .78f, .09f, 1.06f), (.41f, .41f, .52f, .20f, 1.12f), (.48f, .48f, .24f, .32f, 1.21f), (.52f, .53f, 0, .42f, 1.32f),
    ];

    // The edges of the seven planks on each side, as parts of half the width and of the height from the lower edge to the keel.
    static readonly Vector2[] s_planks =
    [
        new(1, 0), new(.985f, .15f), new(.95f, .30f), new(.875f, .45f), new(.76f, .60f), new(.60f, .74f), new(.37f, .88f), new(0, 1),
    ];

    // How far each plank sticks out over the one above it.
    const float Lap = .013f;

    /// <summary>A ship's width at a point from -0.5 (stern) to 0.5 (bow), as a part of its full width.</summary>
    public static float Breadth(float along)
    {
        var next = Math.Clamp(s_stations.Count(station => station.Ground < along), 1, s_stations.Length - 1);
        var from = s_stations[next - 1];
        var to = s_stations[next];
        return Noise.Lerp(from.Wide, to.Wide, Math.Clamp((along - from.Ground) / (to.Ground - from.Ground), 0, 1));
    }

    /// <summary>Builds the hull of a ship, with lit windows and lamplight inside its bow.</summary>
    public static List<Face> Ship(Recipe recipe, Vector3 size)
    {
        var faces = new List<Face>();
        var timber = Palette.Find(recipe, "dark");
        var lit = Palette.Find(recipe, "glow");
        var bright = Palette.Find(recipe, "keel");
        // A ship that players see up close has a painted plank, a bright keel, and one row of windows up to its bow.
        Vector3? paint = recipe.Colors.ContainsKey("paint") ? Palette.Find(recipe, "paint") : null;
        var (keelColor, lastWindow) = paint is null ? (timber, 4) : (bright * .5f, 6);
        for (var side = -1; side <= 1; side += 2)
        {
            for (var plank = 0; plank + 1 < s_planks.Length; plank++)
            {
                for (var i = 0; i + 1 < s_stations.Length; i++)
                {
                    Vector3[] corners = [At(i, plank, Lap), At(i + 1, plank, Lap), At(i + 1, plank + 1, 0), At(i, plank + 1, 0)];
                    var shade = .9f + .2f * Noise.Hash(plank, i / 2, 40);
                    // The upper part of each plank is shaded by the next one.
                    Vector3[] seam = [Vector3.Lerp(corners[0], corners[3], .8f), Vector3.Lerp(corners[1], corners[2], .8f)];
                    faces.Add(Make([corners[0], corners[1], seam[1], seam[0]], (plank == 0 ? paint ?? timber : timber) * shade, 0));
                    faces.Add(Make([seam[0], seam[1], corners[2], corners[3]], timber * shade * .5f, 0));
                    faces.Add(Make([At(i, plank, 0), At(i + 1, plank, 0), corners[1], corners[0]], timber * .4f, 0));
                    // Near the bow, the inner sides of the planks are visible too, lit by lamps.
                    if (i >= 4)
                        faces.Add(Make(Flipped([.. corners.Select(corner => corner - Outwards(corners, .04f))]), bright * (plank % 2 == 0 ? .8f : .5f), .5f));
                    if (plank is < 1 or > 3 || i > lastWindow)
                        continue;
                    for (var window = 0; window < 2; window++)
                    {
                        if (paint is not null && plank == 2)
                            AddWindow(corners, .14f + .5f * window);
                        else if (paint is null && Noise.Hash(plank, i + side * 7 + window * 31, 41) < .42f)
                            AddWindow(corners, .12f + .45f * window + .3f * Noise.Hash(i, plank, 42 + side));
                    }
                }
            }

            // The keel runs along the top, so it is brighter than the planks.
            var beside = new Vector3(side * .5f, 0, 0);
            var above = new Vector3(0, .6f, 0);
            for (var i = 0; i + 1 < s_stations.Length; i++)
            {
                var from = At(i, s_planks.Length - 1, 0);
                var to = At(i + 1, s_planks.Length - 1, 0);
                faces.Add(Make([from + beside - above, to + beside - above, to + beside + above, from + beside + above], keelColor * 1.3f, 0));
                faces.Add(Make([from + beside + above, to + beside + above, to + above, from + above], keelColor * 2, 0));
            }
            var bow = At(s_stations.Length - 1, s_planks.Length - 1, 0);
            faces.Add(Make([bow + beside - above, bow - above, bow + above, bow + beside + above], keelColor * 1.3f, 0));

            Vector3 At(int station, int plank, float lap)
            {
                var (ground, keel, wide, low, high) = s_stations[station];
                var edge = s_planks[plank];
                return new Vector3(side * (edge.X + lap) * wide / 2, low + (high - low) * edge.Y, Noise.Lerp(ground, keel, edge.Y)) * size;
            }

            void AddWindow(Vector3[] plank, float along)
            {
                // Windows stick out a little, or the plank would hide them.
                var outwards = Outwards(plank, .05f);
                var step = .75f / Vector3.Distance(plank[0], plank[1]);
                Vector3 Point(float u, float v) => Vector3.Lerp(Vector3.Lerp(plank[0], plank[1], u), Vector3.Lerp(plank[3], plank[2], u), v) + outwards;
                faces.Add(Make([Point(along, .25f), Point(along + step, .25f), Point(along + step, .75f), Point(along, .75f)], lit, 1));
            }

            Vector3 Outwards(Vector3[] plank, float distance) =>
                Vector3.Normalize(Vector3.Cross(plank[1] - plank[0], plank[3] - plank[0])) * (side > 0 ? -distance : distance);

            Face Make(Vector3[] corners, Vector3 color, float glow)
            {
                var distinct = corners.Where((corner, i) => Vector3.DistanceSquared(corner, corners[(i + 1) % corners.Length]) > 1e-6f).ToArray();
                return MakeFace(side > 0 ? Flipped(distinct) : distinct, color, glow, size.Y);
            }
        }
        return [.. faces.Where(face => face.Corners.Length > 2)];
    }

    /// <summary>Builds the arches of a hold, and the planks between them.</summary>
    public static List<Face> Hold(Recipe recipe, Vector2 size, int frames, float apart)
    {
        const float Thick = .2f, Deep = .5f;
        var faces = new List<Face>();
        var archColor = Palette.Find(recipe, "timber");
        var plankColor = Palette.Find(recipe, "frame");
        var outline = s_planks.Concat(s_planks.Reverse().Skip(1).Select(point => point with { X = -point.X }))
            .Select(point => point * new Vector2(size.X / 2, size.Y)).ToArray();
        for (var frame = 0; frame < frames; frame++)
        {
            var z = -frame * apart;
            for (var i = 0; i + 1 < outline.Length; i++)
            {
                var a = outline[i];
                var b = outline[i + 1];
                var na = Normal(i);
                var nb = Normal(i + 1);
                Vector2[] ring = [a - na * Thick, b - nb * Thick, b + nb * Thick, a + na * Thick];
                var tone = archColor * (.94f + .1f * Noise.Hash(i, frame, 43));
                // The inner edge of each arch's front is worn and paler.
                Vector2[] worn = [ring[0], ring[1], b - nb * Thick * .45f, a - na * Thick * .45f];
                Add([.. worn.Select(point => new Vector3(point, z + Deep / 2))], tone * 1.5f);
                Add([.. new[] { worn[3], worn[2], ring[2], ring[3] }.Select(point => new Vector3(point, z + Deep / 2))], tone);
                Add([new(ring[1], z + Deep / 2), new(ring[0], z + Deep / 2), new(ring[0], z - Deep / 2), new(ring[1], z - Deep / 2)], tone * .62f);
                Add([new(ring[3], z + Deep / 2), new(ring[2], z + Deep / 2), new(ring[2], z - Deep / 2), new(ring[3], z - Deep / 2)], tone * .8f);
                // Most of the lower planks are there, and a third of the others. Light falls in through the gaps.
                var hasPlank = i is 0 or 1 or 3 or 10 or 12 or 13 || i % 3 == frame % 3;
                if (frame + 1 < frames && hasPlank)
                {
                    var from = z - Deep / 2;
                    var to = z - apart + Deep / 2;
                    Add([new(a + na * Thick, from), new(a + na * Thick, to), new(b + nb * Thick, to), new(b + nb * Thick, from)],
                        plankColor * (.5f + .12f * Noise.Hash(i, frame, 44)));
                }
            }
        }
        return faces;

        Vector2 Normal(int i)
        {
            var along = Vector2.Normalize(outline[Math.Min(i + 1, outline.Length - 1)] - outline[Math.Max(i - 1, 0)]);
            return new Vector2(along.Y, -along.X);
        }

        void Add(Vector3[] corners, Vector3 color)
        {
            // Faces are visible from one side only, so each is added twice.
            faces.Add(MakeFace(corners, color, 0, size.Y));
            faces.Add(MakeFace([.. corners.Reverse()], color, 0, size.Y));
        }
    }

    // Flips a face. Its first corner is part of all its triangles and must stay first, or the bent faces at the bow would fold.
    static Vector3[] Flipped(Vector3[] corners) => [corners[0], .. corners.Skip(1).Reverse()];

    // Ambient occlusion is a simple gradient: faces are darker near the ground.
    static Face MakeFace(Vector3[] corners, Vector3 color, float glow, float height) => new()
    {
        Corners = corners,
        Bone = 0,
        Color = color,
        Piece = new Piece("root", Shape.Panel, 4, default, default, "") { Glow = glow },
        Openness = [.. corners.Select(corner => .6f + .4f * Math.Clamp(corner.Y / height, 0, 1))],
    };
}
