using System.Numerics;
using System.Runtime.InteropServices;

namespace Talveria.Engine;

/// <summary>A corner of a flat picture in the world.</summary>
[StructLayout(LayoutKind.Sequential, Pack = 4)]
struct SpriteVertex
{
    public static readonly VertexLayout Layout = new(28, (3, Gl.Float, 0), (2, Gl.Float, 12), (4, Gl.UnsignedByte, 20), (4, Gl.UnsignedByte, 24));

    public Vector3 Place;
    public Vector2 At;
    public uint Color, Look;

    public void Set(Vector3 place, Vector2 at, uint color, uint look) => (Place, At, Color, Look) = (place, at, color, look);

    /// <summary>How it joins what lies behind: mixed or added, how bright, how much it blooms, and whether the scene's light falls on it.</summary>
    public static uint Kind(Blend blend, float brightness, float bloom, bool isLit) =>
        (blend == Blend.Add ? 255u : 0) | Packed.Part(brightness / 4) << 8 | Packed.Part(bloom) << 16 | (isLit ? 255u << 24 : 0);
}

/// <summary>Collects flat pictures of one atlas, so that all of them are drawn at once.</summary>
sealed class SpriteBatch
{
    SpriteVertex[] _vertices = new SpriteVertex[1024];
    uint[] _indices = new uint[2048];
    int _vertexCount, _indexCount;
    StreamMesh<SpriteVertex>? _mesh;

    /// <summary>One cell of a sprite that is a sheet of columns and rows; past the last they begin again.</summary>
    public static Vector4 CellOf(Vector4 sprite, Vector2 sheet, int cell)
    {
        var (columns, rows) = ((uint)Math.Max(1, sheet.X), (uint)Math.Max(1, sheet.Y));
        var (width, height) = ((sprite.Z - sprite.X) / columns, (sprite.W - sprite.Y) / rows);
        var (x, y) = (sprite.X + (uint)cell % columns * width, sprite.Y + (uint)cell / columns % rows * height);
        return new(x, y, x + width, y + height);
    }

    /// <summary>Makes room for a square of squares, row by row; the caller fills in the corners.</summary>
    public Span<SpriteVertex> AddGrid(int squares)
    {
        Add(squares, squares, out var vertices, out var first);
        return vertices.AsSpan(first, _vertexCount - first);
    }

    /// <summary>Makes room for squares one after another, two corners at a time.</summary>
    public void AddStrip(int squares, out SpriteVertex[] vertices, out int first) => Add(1, squares, out vertices, out first);

    void Add(int columns, int rows, out SpriteVertex[] vertices, out int first)
    {
        var side = columns + 1;
        Grow(side * (rows + 1), columns * rows * 6);
        first = _vertexCount;
        var indices = _indices.AsSpan(_indexCount, columns * rows * 6);
        _indexCount += indices.Length;
        for (var row = 0; row < rows; row++)
            for (var column = 0; column < columns; column++)
            {
                var a = (uint)(first + row * side + column);
                var (b, c, d) = (a + 1, a + (uint)side, a + (uint)side + 1);
                (indices[0], indices[1], indices[2], indices[3], indices[4], indices[5]) = (a, b, c, c, b, d);
                indices = indices[6..];
            }
        _vertexCount += side * (rows + 1);
        vertices = _vertices;
    }

    void Grow(int vertices, int indices)
    {
        while (_vertexCount + vertices > _vertices.Length) Array.Resize(ref _vertices, _vertices.Length * 2);
        while (_indexCount + indices > _indices.Length) Array.Resize(ref _indices, _indices.Length * 2);
    }

    /// <summary>Draws what was collected and begins anew.</summary>
    public unsafe void Draw()
    {
        if (_indexCount == 0) return;
        _mesh ??= new(SpriteVertex.Layout);
        _mesh.Map(_vertexCount, _indexCount, out var vertices, out var indices);
        _vertices.AsSpan(0, _vertexCount).CopyTo(new(vertices, _vertexCount));
        _indices.AsSpan(0, _indexCount).CopyTo(new(indices, _indexCount));
        _mesh.Unmap();
        _mesh.Draw(0, _indexCount);
        (_vertexCount, _indexCount) = (0, 0);
    }
}
