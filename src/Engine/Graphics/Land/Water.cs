/*
 * Builds one mesh of the water surface at the first draw, then draws those of its chunks that are
 * in view. Build fills _chunks as well as returning the mesh, so the two belong together, and
 * later changes to the ground do not reach them. Colours and the other settings go to the shader
 * at each draw and can change at any time.
 */
using System.Numerics;
using System.Runtime.InteropServices;

namespace Talveria.Engine;

/// <summary>Draws the water of a map. Its height is in the ground file.</summary>
public sealed class Water : Component
{
    /// <summary>
    /// Has to match Vertex: four floats, then four single bytes at offset 16, 20 bytes in all.
    /// </summary>
    static readonly VertexLayout s_layout = new(20, (4, Gl.Float, 0), (4, Gl.UnsignedByte, 16));

    [StructLayout(LayoutKind.Sequential, Pack = 4)]
    struct Vertex
    {
        public Vector4 PlaceAndDepth;
        public uint Lamp;
    }

    static readonly LitShader s_shader = new("water.vert", "water.frag");

    StaticMesh<Vertex>? _mesh;
    Chunk[] _chunks = [];

    static Water() => Game.OnRestart(static () => Current = null);

    internal static Water? Current { get; private set; }

    public Color Shallow { get; set; } = new(0x7f, 0xc0, 0xb0);
    public Color Deep { get; set; } = new(0x2c, 0x6f, 0x80);
    public Color Foam { get; set; } = new(0xee, 0xf0, 0xdc);
    public float Glints { get; set; } = 0.2f;

    /// <summary>Lines of foam along the shore, 1 or 2.</summary>
    public int Lines { get; set; } = 2;

    protected internal override void OnEnable() => Current = this;
    protected internal override void OnDisable()
    {
        if (Current == this) Current = null;
    }

    protected internal override void OnDestroy() => _mesh?.Dispose();

    internal void Draw(in ViewFrustum view)
    {
        // A height of NaN means that the map has no water.
        if (Ground.Current?.Asset is not { } map || float.IsNaN(map.Water)) return;
        _mesh ??= Build(map);
        var shader = s_shader.Use();
        shader.Set("shallow", new Vector4(Shallow.ToLinear(), Glints));
        shader.Set("deep", new Vector4(Deep.ToLinear(), Lines));
        shader.Set("foam", new Vector4(Foam.ToLinear(), 0));
        foreach (var chunk in _chunks)
            if (view.Touches(chunk.Center with { Y = map.Water }, chunk.Radius)) _mesh.Draw(chunk.First, chunk.Count);
    }

    StaticMesh<Vertex> Build(GroundMap map)
    {
        // Vertices lie on the corners of cells: 64 cells have 65 corners per side.
        var side = map.Size + 1;
        // In the finish of a corner, bytes 8 to 10 are the lamplight, and byte 11 is above 0 under water.
        var vertices = new Vertex[side * side];
        // The depth is negative where the ground rises above the water: height 2 over ground at 3
        // gives -1. Lamp takes bytes 8 to 11 at once, so the mark of wet corners comes along with
        // the light.
        for (var z = 0; z < side; z++)
            for (var x = 0; x < side; x++)
                vertices[z * side + x] = new Vertex
                {
                    PlaceAndDepth = new(x, map.Water, z, map.Water - map.CornerHeight(x, z)),
                    Lamp = MemoryMarshal.Read<uint>(map.Finish(x, z)[8..]),
                };
        // One wet corner is enough for a cell to get water, so the surface runs on into the shore.
        bool IsWet(int x, int z) => map.Finish(x, z)[11] > 0;
        (_chunks, var indices) = Chunk.Cut(map, (x, z) => IsWet(x, z) || IsWet(x + 1, z) || IsWet(x, z + 1) || IsWet(x + 1, z + 1));
        return new(s_layout, vertices, indices);
    }
}
