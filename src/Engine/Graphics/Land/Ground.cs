using System.Numerics;
using System.Runtime.InteropServices;

namespace Talveria.Engine;

/// <summary>Draws the terrain of a map, whose first corner is at 0, 0.</summary>
public sealed class Ground : Component
{
    static readonly VertexLayout s_layout =
        new(28, (3, Gl.Float, 0), (4, Gl.Byte, 12), (4, Gl.UnsignedByte, 16), (4, Gl.UnsignedByte, 20), (4, Gl.UnsignedByte, 24));

    [StructLayout(LayoutKind.Sequential, Pack = 4)]
    struct Vertex
    {
        public Vector3 Place;
        public uint Normal, Weights, Tint, Lamp;
    }

    static readonly LitShader s_shader = new("ground.vert", "ground.frag");

    const float HoleDepth = 7;

    readonly HashSet<(int X, int Z)> _holes = [], _chasms = [];
    StaticMesh<Vertex>? _mesh;

    /// <summary>The <see cref="HoleVersion"/> for which the mesh was built.</summary>
    int _drawnHoles;
    Chunk[] _chunks = [];

    /// <summary>An even grey, used where there are no patterns.</summary>
    Texture? _plain;

    /// <summary>The OpenGL id of the height texture; 0 until decals need it.</summary>
    uint _heights;

    static Ground() => Game.OnRestart(static () => Current = null);

    /// <summary>The ground of the current scene.</summary>
    public static Ground? Current { get; private set; }

    [DefaultAsset("Ground")]
    public GroundMap? Asset { get; set; }

    /// <summary>One grey pattern per material, in the four channels of a texture. They decide which material covers the other where two meet.</summary>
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

    protected internal override unsafe void OnDestroy()
    {
        _mesh?.Dispose();
        var heights = _heights;
        if (heights != 0) Gl.DeleteTextures(1, &heights);
    }

    /// <summary>The height of the ground at a place; 0 if the scene has no ground.</summary>
    public static float HeightAt(float x, float z) => Current?.Asset?.HeightAt(x, z) ?? 0;

    internal int HoleVersion { get; private set; }

    public bool IsHole(int x, int z) => _holes.Count > 0 && _holes.Contains((x, z));

    /// <summary>Stops drawing a cell's ground, or draws it again. Its height stays.</summary>
    public void SetHole(int x, int z, bool isHole)
    {
        if (isHole ? _holes.Add((x, z)) : _holes.Remove((x, z))) HoleVersion++;
    }

    /// <summary>Adds a hole that belongs to the map from the start. Props above it, such as a bridge, stay, but grass is removed.</summary>
    public void AddChasm(int x, int z)
    {
        _chasms.Add((x, z));
        SetHole(x, z, true);
    }

    internal bool HasBrokenAway(int x, int z) => IsHole(x, z) && !_chasms.Contains((x, z));

    /// <summary>Binds the heights of the corners as a texture, so that decals can follow the ground.</summary>
    /// <returns>The number of cells along an edge; 0 without a ground.</returns>
    internal unsafe int BindHeights(uint unit)
    {
        if (Asset is not { } map) return 0;
        var isNew = _heights == 0;
        if (isNew)
            fixed (uint* heights = &_heights) Gl.GenTextures(1, heights);
        Gl.ActiveTexture(Gl.Texture0 + unit);
        Gl.BindTexture(Gl.Texture2D, _heights);
        if (!isNew) return map.Size;
        fixed (float* first = map.Heights) Gl.TexImage2D(Gl.Texture2D, 0, (int)Gl.Red32F, map.Size + 1, map.Size + 1, 0, Gl.Red, Gl.Float, first);
        Gl.TexParameteri(Gl.Texture2D, Gl.MinFilter, (int)Gl.Nearest);
        Gl.TexParameteri(Gl.Texture2D, Gl.MagFilter, (int)Gl.Nearest);
        return map.Size;
    }

    internal unsafe void Draw(in ViewFrustum view)
    {
        if (Asset is not { } map) return;
        if (_mesh is null || _drawnHoles != HoleVersion)
        {
            _mesh?.Dispose();
            _mesh = Build(map);
            _drawnHoles = HoleVersion;
        }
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

    StaticMesh<Vertex> Build(GroundMap map)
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
        (_chunks, var indices) = Chunk.Cut(map, (x, z) => !IsHole(x, z));
        if (_holes.Count == 0) return new(s_layout, vertices, indices);

        var walls = Walls(map, vertices);
        var wallIndices = Enumerable.Range(vertices.Length, walls.Count).Select(static i => (uint)i);
        // The walls are one chunk around the whole map, so they are always drawn.
        _chunks = [.. _chunks, new(new(map.Size / 2f, 0, map.Size / 2f), 2 * map.Size + HoleDepth, indices.Length, walls.Count)];
        return new(s_layout, [.. vertices, .. walls], [.. indices, .. wallIndices]);
    }

    /// <summary>Builds the walls of the holes: bare earth that darkens downwards.</summary>
    List<Vertex> Walls(GroundMap map, Vertex[] corners)
    {
        // In the format of GroundMap.Finish: full weight for earth, the second material, and tints for the top and the foot of a wall.
        const uint Earth = 0x0000FF00, Dim = 0xA0404040, Dark = 0;
        var walls = new List<Vertex>();
        foreach (var (x, z) in _holes)
        {
            if ((uint)x >= map.Size || (uint)z >= map.Size) continue;
            if (IsLand(x, z + 1)) Add(x, z + 1, x + 1, z + 1);
            if (IsLand(x + 1, z)) Add(x + 1, z + 1, x + 1, z);
            if (IsLand(x, z - 1)) Add(x + 1, z, x, z);
            if (IsLand(x - 1, z)) Add(x, z, x, z + 1);
        }
        return walls;

        bool IsLand(int x, int z) => x >= 0 && z >= 0 && x < map.Size && z < map.Size && !IsHole(x, z);

        // Left and right are as seen from inside the hole.
        void Add(int leftX, int leftZ, int rightX, int rightZ)
        {
            var inwards = new Vector3(rightZ - leftZ, 0, leftX - rightX);
            // The fourth value of the normal is the depth in the hole, where fog thins out.
            Vertex Top(int x, int z) => corners[z * (map.Size + 1) + x] with { Normal = Packed.Direction(inwards, 0.2f), Weights = Earth, Tint = Dim };
            Vertex Foot(Vertex top) => top with { Place = top.Place - new Vector3(0, HoleDepth, 0), Normal = Packed.Direction(inwards, 1), Tint = Dark };
            var left = Top(leftX, leftZ);
            var right = Top(rightX, rightZ);
            walls.AddRange(left, right, Foot(right), left, Foot(right), Foot(left));
        }
    }
}

/// <summary>A square part of the terrain, drawn only while it is in view.</summary>
readonly record struct Chunk(Vector3 Center, float Radius, int First, int Count)
{
    public const int Size = 8;

    /// <summary>Builds the triangles of all wanted cells, sorted by chunk.</summary>
    public static (Chunk[] Chunks, uint[] Indices) Cut(GroundMap map, Func<int, int, bool> wants)
    {
        var chunks = new List<Chunk>();
        var indices = new List<uint>(map.Size * map.Size * 6);
        for (var chunkZ = 0; chunkZ < map.Size; chunkZ += Size)
            for (var chunkX = 0; chunkX < map.Size; chunkX += Size)
            {
                var first = indices.Count;
                var low = float.MaxValue;
                var high = float.MinValue;
                var endX = Math.Min(map.Size, chunkX + Size);
                var endZ = Math.Min(map.Size, chunkZ + Size);
                for (var z = chunkZ; z < endZ; z++)
                    for (var x = chunkX; x < endX; x++)
                    {
                        if (!wants(x, z)) continue;
                        Add(indices, map, x, z);
                        for (var corner = 0; corner < 4; corner++)
                        {
                            var height = map.CornerHeight(x + (corner & 1), z + (corner >> 1));
                            low = Math.Min(low, height);
                            high = Math.Max(high, height);
                        }
                    }
                if (indices.Count == first) continue;
                var half = new Vector3(endX - chunkX, high - low, endZ - chunkZ) / 2;
                chunks.Add(new(new Vector3(chunkX, low, chunkZ) + half, half.Length(), first, indices.Count - first));
            }
        return ([.. chunks], indices.ToArray());
    }

    static void Add(List<uint> indices, GroundMap map, int x, int z)
    {
        var a = (uint)(z * (map.Size + 1) + x);
        var b = a + 1;
        var c = a + (uint)map.Size + 1;
        var d = a + (uint)map.Size + 2;
        if (GroundMap.CutsFromCorner(x, z)) indices.AddRange(a, c, d, a, d, b);
        else indices.AddRange(a, c, b, b, c, d);
    }
}
