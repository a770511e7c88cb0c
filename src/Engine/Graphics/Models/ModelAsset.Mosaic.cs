using System.Numerics;

namespace Talveria.Engine;

partial class ModelAsset
{
    /// <summary>Builds an upright square of side 1 that shows a small image on both sides. Models have no textures, so it consists of coloured rectangles.</summary>
    /// <param name="pixels">Rows of <paramref name="side"/> colours, the lowest first.</param>
    /// <param name="thickness">The distance between the two sides, so that a flag fits between them.</param>
    public static ModelAsset FromPixels(ReadOnlySpan<Color> pixels, int side, float thickness)
    {
        var vertices = new List<MeshVertex>();
        var indices = new List<ushort>();
        var first = 0;
        for (var next = 1; first < pixels.Length; next++)
        {
            // Neighbouring pixels of the same colour share a rectangle.
            if (next % side != 0 && pixels[next] == pixels[first]) continue;
            AddStrip(first, next - first, pixels[first], 1);
            AddStrip(first, next - first, pixels[first], -1);
            first = next;
        }
        var half = new Vector3(0.5f, 0.5f, thickness / 2);
        return new()
        {
            Height = 1, Radius = 0.5f, Min = -half, Max = half,
            Bones = [new("root", -1, new(Quaternion.Identity, Vector3.Zero, Vector3.One))],
            Joints = [(0, Matrix4x4.Identity)],
            Parts = [new() { Surface = Surface.Solid, Vertices = [.. vertices], Indices = [.. indices], Runs = [(0, vertices.Count, false)] }],
        };

        void AddStrip(int pixel, int length, Color color, int face)
        {
            foreach (var corner in (ReadOnlySpan<int>)[0, 2, 1, 0, 3, 2]) indices.Add((ushort)(vertices.Count + corner));
            foreach (var (x, y) in (ReadOnlySpan<(float, float)>)[(0, 0), (length, 0), (length, 1), (0, 1)])
                vertices.Add(new()
                {
                    Place = new(face * (0.5f - (pixel % side + x) / side), (pixel / side + y) / side - 0.5f, face * thickness / 2),
                    Normal = face * Vector3.UnitZ,
                    Color = Packed.Color(color.ToLinear(), 1),
                });
        }
    }
}
