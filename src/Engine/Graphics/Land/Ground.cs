using System.Numerics;
using System.Runtime.InteropServices;

namespace Talveria.Engine;

/// <summary>The ground of a map, from its own corner at 0, 0 onwards.</summary>
public sealed class Ground : Component
{
    static readonly VertexLayout s_layout = new(28, (3, Gl.Float, 0), (4, Gl.Byte, 12), (4, Gl.UnsignedByte, 16), (4, Gl.UnsignedByte, 20), (4, Gl.UnsignedByte, 24));

    [StructLayout(LayoutKind.Sequential, Pack = 4)]
    struct Vertex
    {
        public Vector3 Place;
        public uint Normal, Weights, Tint, Lamp;
    }

    static readonly LitShader s_shader = new("ground.vert", "ground.frag");

    StillMesh<Vertex>? _mesh;
    Chunk[] _chunks = [];
    Texture? _plain;

    static Ground() => Game.OnRestart(static () => Current = null);

    /// <summary>The ground of the scene on show.</summary>
    public static Ground? Current { get; private set; }

    [StandardAsset("Ground")]
    public GroundMap? Asset { get; set; }

    /// <summary>Four grey patterns in the channels of one picture; they decide which material wins where two meet.</summary>
    public Texture? Patterns { get; set; }
    public Color[] Colors { get; set; } = [new(0x6f, 0x8f, 0x57), new(0x95, 0x7a, 0x5e), new(0xa9, 0x9c, 0x88), new(0xc9, 0xb7, 0x8f)];
    public float[] Contrasts { get; set; } = [0.50f, 0.45f, 0.42f, 0.30f];

    /// <summary>Draws the bare colours of the materials, without their patterns.</summary>
    public bool IsPlain { get; set; }

    protected internal override void OnEnable() => Current = this;
    protected internal override void OnDisable()
    {
        if (Current == this) Current = null;
    }

    protected internal override void OnDestroy() => _mesh?.Dispose();

    /// <summary>The height of the ground at a place; 0 where there is no ground.</summary>
    public static float HeightAt(float x, float z) => Current?.Asset?.HeightAt(x, z) ?? 0;

    internal unsafe void Draw(in View view)
    {
        if (Asset is not { } map) return;
        _mesh ??= Build(map);
        var shader = s_shader.Use();
        var materials = stackalloc Vector4[4];
        for (var i = 0; i < 4; i++)
            materials[i] = new(Colors.ElementAtOrDefault(i).ToLinear(), Contrasts.ElementAtOrDefault(i));
        shader.Set("materials", new ReadOnlySpan<Vector4>(materials, 4));
        shader.Set("patterns", 1);
        var patterns = IsPlain || Patterns is null ? _plain ??= new Texture(1, 1, [128, 128, 128, 128]) : Patterns;
        patterns.Tiles = true;
        patterns.Bind(1);
        foreach (var chunk in _chunks)
            if (view.Touches(chunk.Center, chunk.Radius)) _mesh.Draw(chunk.First, chunk.Count);
    }

    StillMesh<Vertex> Build(GroundMap map)
    {
        var side = map.Size + 1;
        var vertices = new Vertex[side * side];
        Workers.Run(side, z =>
        {
            for (var x = 0; x < side; x++)
            {
                var finish = MemoryMarshal.Cast<byte, uint>(map.Finish(x, z));
                vertices[z * side + x] = new Vertex
                {
                    Place = new(x, map.CornerHeight(x, z), z),
                    Normal = Packed.Direction(map.CornerNormal(x, z)),
                    Weights = finish[0],
                    Tint = finish[1],
                    Lamp = finish[2],
                };
            }
        });
        (_chunks, var indices) = Chunk.Cut(map, static (_, _) => true);
        return new(s_layout, vertices, indices);
    }
}

/// <summary>A square piece of the land, drawn only while it is in view.</summary>
readonly record struct Chunk(Vector3 Center, float Radius, int First, int Count)
{
    public const int Size = 8;

    /// <summary>The triangles of all wanted cells, piece by piece.</summary>
    public static (Chunk[] Chunks, uint[] Indices) Cut(GroundMap map, Func<int, int, bool> wants)
    {
        var (chunks, indices) = (new List<Chunk>(), new List<uint>());
        for (var chunkZ = 0; chunkZ < map.Size; chunkZ += Size)
            for (var chunkX = 0; chunkX < map.Size; chunkX += Size)
            {
                var first = indices.Count;
                var (low, high) = (float.MaxValue, float.MinValue);
                var (endX, endZ) = (Math.Min(map.Size, chunkX + Size), Math.Min(map.Size, chunkZ + Size));
                for (var z = chunkZ; z < endZ; z++)
                    for (var x = chunkX; x < endX; x++)
                    {
                        if (!wants(x, z)) continue;
                        Add(indices, map, x, z);
                        for (var corner = 0; corner < 4; corner++)
                        {
                            var height = map.CornerHeight(x + (corner & 1), z + (corner >> 1));
                            (low, high) = (Math.Min(low, height), Math.Max(high, height));
                        }
                    }
                if (indices.Count == first) continue;
                var half = new Vector3(endX - chunkX, high - low, endZ - chunkZ) / 2;
                chunks.Add(new(new Vector3(chunkX, low, chunkZ) + half, half.Length() + 1, first, indices.Count - first));
            }
        return ([.. chunks], indices.ToArray());
    }

    static void Add(List<uint> indices, GroundMap map, int x, int z)
    {
        var a = (uint)(z * (map.Size + 1) + x);
        var (b, c, d) = (a + 1, a + (uint)map.Size + 1, a + (uint)map.Size + 2);
        var cuts = GroundMap.CutsFromCorner(x, z);
        Add(indices, a, c, cuts ? d : b);
        Add(indices, cuts ? a : b, cuts ? d : c, cuts ? b : d);
    }

    static void Add(List<uint> indices, uint a, uint b, uint c)
    {
        indices.Add(a);
        indices.Add(b);
        indices.Add(c);
    }
}
