/*
 * Draws models into a bitmap with a depth buffer, a sun with shadows and light from sky and
 * ground. Add and AddFloor store faces in world space in _faces, so they must come before Bounds
 * and Draw. Draw first lets Fill find the front face of each sample, one face after another, and
 * then shades the rows of pixels in parallel: Light colours a sample, a RayScene of the same faces
 * tells whether it is in shadow, and Mix joins the samples of a pixel. Colours stay linear until
 * Mix encodes them.
 */
using System.Numerics;
using SkiaSharp;

namespace Talveria.Art.Models;

/// <summary>Renders models on the CPU for portraits and contact sheets, lit like "day" in Weather.txt.</summary>
public sealed class Stage
{
    // Samples per pixel in each direction, for smooth edges.
    const int Samples = 3;

    /// <summary>
    /// Points from the scene towards the sun, so it serves as the shadow ray as it is; its length
    /// of 1 makes the reach of that ray a true distance.
    /// </summary>
    static readonly Vector3 s_sun = Vector3.Normalize(new(-.36f, .80f, .66f));
    static readonly Vector3 s_sunColor = Palette.Linear("#ffe3b4") * 1.62f;
    static readonly Vector3 s_sky = Palette.Linear("#a3bdea") * .6f;
    static readonly Vector3 s_ground = Palette.Linear("#86706c") * .6f;

    /// <summary>
    /// Open holds one value per corner, in the order of Corners, because Fill blends both with the
    /// same weights.
    /// </summary>
    sealed record Shown(Vector3[] Corners, Vector3 Normal, Vector3 Color, float[] Open, float Glow);

    readonly List<Shown> _faces = [];

    /// <summary>Adds a model in a pose of its rig.</summary>
    public Stage Add(Model model, Matrix4x4? place = null, IReadOnlyDictionary<string, Bend>? pose = null)
    {
        var places = model.Rig.Pose(pose);
        foreach (var face in model.Faces)
        {
            // Vectors are rows here, so the leftmost matrix applies first: bone, then the model's
            // scale, then its place in the scene.
            var whole = places[face.Bone] * Matrix4x4.CreateScale(model.Scale) * (place ?? Matrix4x4.Identity);
            var corners = face.Corners.Select(corner => Vector3.Transform(corner, whole)).ToArray();
            _faces.Add(new Shown(corners, Face.FaceNormal(corners), face.ShadedColor, face.Openness, face.Glow));
        }
        return this;
    }

    /// <summary>Adds a floor at height 0, on which shadows fall.</summary>
    public Stage AddFloor(float size, string color)
    {
        // The floor reaches size in each direction from the origin, so its sides are twice as
        // long. Its openness is 1 throughout: it shows sun shadows but no darkening in corners.
        var corners = new Vector3[] { new(-size, 0, -size), new(-size, 0, size), new(size, 0, size), new(size, 0, -size) };
        _faces.Add(new Shown(corners, Vector3.UnitY, Palette.Linear(color), [1, 1, 1, 1], 0));
        return this;
    }

    /// <summary>
    /// Covers the floor too, if added. Aggregate has no seed, so this throws without faces.
    /// </summary>
    public (Vector3 Low, Vector3 High) Bounds()
    {
        var corners = _faces.SelectMany(face => face.Corners);
        return (corners.Aggregate(Vector3.Min), corners.Aggregate(Vector3.Max));
    }

    /// <summary>Renders the models. Without a background colour, the image is transparent around them.</summary>
    public SKBitmap Draw(int width, int height, Matrix4x4 view, Matrix4x4 projection, SKColor background = default)
    {
        var w = width * Samples;
        var h = height * Samples;
        var depth = new float[w * h];
        // What each sample sees, at the same index as its depth. A null face means background.
        var hits = new (Shown? Face, float Open, Vector3 At)[w * h];
        Array.Fill(depth, float.MaxValue);
        var camera = view * projection;
        foreach (var face in _faces)
            Fill(face, camera, w, h, depth, hits);

        // Takes the faces in world space, so those outside the picture cast shadows as well.
        var shadows = new RayScene(_faces.Select(face => face.Corners));
        var picture = new SKBitmap(width, height, SKColorType.Rgba8888, SKAlphaType.Unpremul);
        var pixels = new SKColor[width * height];
        Parallel.For(0, height, y =>
        {
            for (var x = 0; x < width; x++)
            {
                var sum = Vector3.Zero;
                var covered = 0;
                // Consecutive samples of a face share one shadow ray.
                (Shown? Face, bool Shadowed) last = default;
                // Samples run row by row: i = 5 is row 1, column 2 of the pixel's 3 by 3.
                for (var i = 0; i < Samples * Samples; i++)
                {
                    var hit = hits[(y * Samples + i / Samples) * w + x * Samples + i % Samples];
                    if (hit.Face is not { } face)
                        continue;
                    // Glowing faces and those turned further than -.12 from the sun get no
                    // sunlight in Light, so they need no ray. The start is lifted off the face, or
                    // the face could shadow itself.
                    if (!ReferenceEquals(face, last.Face))
                        last = (face, face.Glow == 0 && Vector3.Dot(face.Normal, s_sun) > -.12f
                            && shadows.Blocked(hit.At + face.Normal * .035f, s_sun, 100));
                    sum += Light(face, hit.Open, last.Shadowed);
                    covered++;
                }
                // Each row writes only its own pixels, so the threads need no lock.
                pixels[y * width + x] = Mix(sum, covered, background);
            }
        });
        picture.Pixels = pixels;
        return picture;
    }

    /// <summary>
    /// Averages the covered samples only and puts the coverage into alpha. With 3 of 9 samples on a
    /// transparent background, the colour stays undimmed and alpha is 85; blending with the
    /// background's black would leave dark rims.
    /// </summary>
    static SKColor Mix(Vector3 sum, int covered, SKColor background)
    {
        if (covered == 0)
            return background;
        var share = (float)covered / (Samples * Samples);
        var color = sum / covered;
        return new SKColor(Channel(color.X, background.Red), Channel(color.Y, background.Green), Channel(color.Z, background.Blue),
            (byte)MathF.Round(255 * share + background.Alpha * (1 - share)));

        // Tones up to .72 stay as they are and brighter ones approach 1 without reaching a hard
        // edge: 1 becomes about .90.
        byte Channel(float value, byte behind)
        {
            // Compresses bright tones, as in the game's last.frag.
            value = value > .72f ? .72f + .28f * (1 - MathF.Exp(-(value - .72f) / .28f)) : value;
            var own = 255 * Palette.Srgb(value);
            return (byte)MathF.Round(background.Alpha == 0 ? own : own * share + behind * (1 - share));
        }
    }

    static Vector3 Light(Shown face, float open, bool shadowed)
    {
        if (face.Glow > 0)
            return face.Color * (.55f + .75f * face.Glow);
        // Sunlight reaches a little past the edge: a face at right angles to the sun still gets
        // .12 / 1.12, about .11. The limit must match the -.12 in Draw, which skips the shadow ray
        // beyond it.
        var toSun = shadowed ? 0 : MathF.Max(0, (Vector3.Dot(face.Normal, s_sun) + .12f) / 1.12f);
        // An upward normal takes the sky's light, a downward one the ground's, a level one half of
        // each. Openness scales this light fully but the sun by at most 30%.
        return face.Color * (s_sunColor * toSun * (.7f + .3f * open) + Vector3.Lerp(s_ground, s_sky, face.Normal.Y / 2 + .5f) * open);
    }

    static void Fill(Shown face, Matrix4x4 camera, int w, int h, float[] depth, (Shown?, float, Vector3)[] hits)
    {
        var seen = face.Corners.Select(corner => Vector4.Transform(new Vector4(corner, 1), camera)).ToArray();
        // A face with a corner at or behind the camera is left out whole, as dividing by W would
        // turn that corner over.
        if (seen.Any(corner => corner.W <= .01f))
            return;
        // Maps -1 to 1 onto the picture; y is flipped because rows count downwards.
        var flat = seen.Select(corner => new Vector3((corner.X / corner.W + 1) / 2 * w, (1 - corner.Y / corner.W) / 2 * h, corner.Z / corner.W)).ToArray();
        for (var i = 1; i + 1 < flat.Length; i++)
        {
            var a = flat[0];
            var b = flat[i];
            var c = flat[i + 1];
            // Twice the area, with a sign for the winding. u and v are divided by it, so faces
            // show from both sides.
            var area = (b.X - a.X) * (c.Y - a.Y) - (b.Y - a.Y) * (c.X - a.X);
            if (MathF.Abs(area) < 1e-6f)
                continue;
            var left = (int)MathF.Max(0, MathF.Min(a.X, MathF.Min(b.X, c.X)));
            var right = (int)MathF.Min(w - 1, MathF.Max(a.X, MathF.Max(b.X, c.X)));
            var top = (int)MathF.Max(0, MathF.Min(a.Y, MathF.Min(b.Y, c.Y)));
            var bottom = (int)MathF.Min(h - 1, MathF.Max(a.Y, MathF.Max(b.Y, c.Y)));
            for (var y = top; y <= bottom; y++)
            {
                for (var x = left; x <= right; x++)
                {
                    var px = x + .5f;
                    var py = y + .5f;
                    // v is the weight of b and u that of c. With a = (0,0), b = (4,0) and c =
                    // (0,4), the sample at (1.5, .5) has v = .375 and u = .125, which leaves .5
                    // for a.
                    var v = ((px - a.X) * (c.Y - a.Y) - (py - a.Y) * (c.X - a.X)) / area;
                    var u = ((b.X - a.X) * (py - a.Y) - (b.Y - a.Y) * (px - a.X)) / area;
                    if (u < 0 || v < 0 || u + v > 1)
                        continue;
                    var z = a.Z + (b.Z - a.Z) * v + (c.Z - a.Z) * u;
                    // At equal depth, the face added first stays.
                    if (z >= depth[y * w + x])
                        continue;
                    depth[y * w + x] = z;
                    // u and v are weights on the screen. Dividing by depth gives the weights on the face.
                    var wa = (1 - u - v) / seen[0].W;
                    var wb = v / seen[i].W;
                    var wc = u / seen[i + 1].W;
                    // Makes the weights add up to 1 again. Halfway on the screen between corners
                    // with W 1 and 3, they are .5 and .167, so .75 and .25 after the division.
                    var whole = wa + wb + wc;
                    hits[y * w + x] = (face, (face.Open[0] * wa + face.Open[i] * wb + face.Open[i + 1] * wc) / whole,
                        (face.Corners[0] * wa + face.Corners[i] * wb + face.Corners[i + 1] * wc) / whole);
                }
            }
        }
    }
}
