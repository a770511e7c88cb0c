/*
 * Draws figures into a byte array on the CPU alone. RenderOnCpu gathers and poses the models
 * through the same static lists as the OpenGL path, turns each vertex into a lit screen corner and
 * hands the triangles to a Sheet, which keeps the nearest one at each sample. Shrink then averages
 * the samples into pixels. The shared lists hold this camera's figures until the next Collect.
 */
using System.Numerics;

namespace Talveria.Engine;

// A small software renderer for images that are made without OpenGL, such as those of the gallery. It draws no shadows.
partial class Figures
{
    /// <summary>Samples per pixel along each axis, for smooth edges.</summary>
    const int SketchFineness = 2;

    /// <summary>Draws the opaque figures that a camera sees. Returns premultiplied RGBA with row 0 at the bottom.</summary>
    public static byte[] RenderOnCpu(Camera camera)
    {
        var width = (int)camera.PictureSize.X;
        var height = (int)camera.PictureSize.Y;
        var sheet = new Sheet(width * SketchFineness, height * SketchFineness);
        var toClip = camera.ViewProjection;
        var light = camera.Light.NullIfDestroyed() ?? Light.Current;
        // Without a shadow frustum no figure counts as casting a shadow, so opaque parts land in
        // Seen and Yielding alone.
        Collect(camera, new ViewFrustum(toClip), null);
        // Carriers are posed first, because UpdateJoints reads their bones and lamplight.
        foreach (var model in s_carriers) model.PreparePose();
        foreach (var model in s_drawn) model.UpdateJoints();
        foreach (var item in s_groups[(int)Group.Seen].Concat(s_groups[(int)Group.Yielding]))
        {
            var part = item.Model.Asset!.Parts[item.Part];
            var corners = new SheetCorner[part.Vertices.Length];
            var colors = item.Model.LookOf(item.Part).Colors;
            var at = 0;
            foreach (var (joint, count, _) in part.Runs)
                for (var end = at + count; at < end; at++)
                {
                    var vertex = part.Vertices[at];
                    var place = item.Model.JointMatrices[joint];
                    var clip = Vector4.Transform(vertex.Place, place * toClip);
                    // Glow is added whatever the light, so 255 keeps the full vertex colour even
                    // in the dark.
                    var illumination = Illuminate(light, Vector3.Normalize(Vector3.TransformNormal(vertex.Normal, place))) + new Vector3(vertex.Glow / 255f);
                    corners[at] = new(
                        (clip.AsVector2() / clip.W + Vector2.One) / 2 * sheet.Size, clip.W, Linear.ToColor(Packed.ToLinear(colors[at]) * illumination));
                }
            for (var i = 0; i < part.Indices.Length; i += 3)
                sheet.Fill(corners[part.Indices[i]], corners[part.Indices[i + 1]], corners[part.Indices[i + 2]]);
        }
        return sheet.Shrink();
    }

    /// <summary>The sun is dimmed, because bright colours would be clipped without tone mapping.</summary>
    static Vector3 Illuminate(Light light, Vector3 normal) =>
        light.SunColor.ToLinear() * light.SunStrength * Math.Max(0, Vector3.Dot(normal, Vector3.Normalize(light.Sun))) * 0.6f
        + Vector3.Lerp(light.GroundColor.ToLinear(), light.SkyColor.ToLinear(), normal.Y / 2 + 0.5f) * light.Ambient;

    readonly record struct SheetCorner(Vector2 Position, float Depth, Color Color);

    sealed class Sheet(int width, int height)
    {
        readonly Color[] _colors = new Color[width * height];
        /// <summary>
        /// Holds 1 / depth, so larger is nearer, and the initial 0 loses to any triangle in front
        /// of the camera.
        /// </summary>
        readonly float[] _nearness = new float[width * height];

        public Vector2 Size => new(width, height);

        public void Fill(SheetCorner a, SheetCorner b, SheetCorner c)
        {
            var area = Side(a.Position, b.Position, c.Position);
            // A triangle with a corner at or behind the camera's plane is dropped whole, not cut.
            if (area == 0 || a.Depth <= 0 || b.Depth <= 0 || c.Depth <= 0) return;
            var from = Vector2.Max(Vector2.Min(a.Position, Vector2.Min(b.Position, c.Position)), Vector2.Zero);
            var to = Vector2.Min(Vector2.Max(a.Position, Vector2.Max(b.Position, c.Position)), Size);
            for (var y = (int)from.Y; y < to.Y; y++)
                for (var x = (int)from.X; x < to.X; x++)
                {
                    var point = new Vector2(x + 0.5f, y + 0.5f);
                    // Dividing by the signed area cancels the winding, so both sides of a triangle
                    // are drawn. For corners (0,0), (4,0), (0,4) and the point (0.5,0.5), the area
                    // is 16 and the weights are 12/16, 2/16 and 2/16.
                    var u = Side(b.Position, c.Position, point) / area;
                    var v = Side(c.Position, a.Position, point) / area;
                    var w = Side(a.Position, b.Position, point) / area;
                    // Unlike depth itself, 1 / depth varies linearly across the screen, so these
                    // weights can blend it.
                    var nearness = u / a.Depth + v / b.Depth + w / c.Depth;
                    if (u < 0 || v < 0 || w < 0 || nearness <= _nearness[y * width + x]) continue;
                    _nearness[y * width + x] = nearness;
                    _colors[y * width + x] = a.Color;
                }
        }

        static float Side(Vector2 a, Vector2 b, Vector2 point) => Vector2.Cross(b - a, point - a);

        public byte[] Shrink()
        {
            const int Points = SketchFineness * SketchFineness;
            var sums = new int[_colors.Length / Points * 4];
            for (var i = 0; i < _colors.Length; i++)
            {
                var x = i % width / SketchFineness;
                var y = i / width / SketchFineness;
                // With a width of 8, sample 19 lies at column 3, row 2, so it adds to pixel (1,1),
                // whose bytes start at 20.
                var at = (y * (width / SketchFineness) + x) * 4;
                var color = _colors[i];
                ReadOnlySpan<byte> channels = [color.R, color.G, color.B, color.A];
                for (var channel = 0; channel < 4; channel++) sums[at + channel] += channels[channel];
            }
            // Four samples of 255 sum to 1020, which divides back to 255. Uncovered samples add 0
            // to alpha as well as colour, so edges come out premultiplied.
            return Array.ConvertAll(sums, static sum => (byte)(sum / Points));
        }
    }
}
