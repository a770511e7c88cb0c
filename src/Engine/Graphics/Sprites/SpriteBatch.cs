using System.Numerics;
using System.Runtime.InteropServices;

namespace Talveria.Engine;

/// <summary>A textured rectangle in the world, in the layout that sprite.vert reads. The shader computes its vertices.</summary>
/// <param name="Across">The vector from the middle to the right edge.</param>
/// <param name="Along">The vector from the middle to the upper edge.</param>
/// <param name="Squares">Grid squares along each edge, for a rectangle that follows the ground; 0 for a flat one.</param>
/// <param name="Sprite">Left, top, right and bottom in the atlas.</param>
[StructLayout(LayoutKind.Sequential, Pack = 4)]
readonly record struct Patch(Vector3 Middle, uint Color, Vector3 Across, uint Look, Vector3 Along, int Squares, Vector4 Sprite)
{
    /// <summary>Packs the blend mode, brightness (0 to 4), bloom (0 to 1), and whether the scene's light affects the rectangle.</summary>
    public static uint LookOf(Blend blend, float brightness, float bloom, bool isLit) =>
        (blend == Blend.Add ? 255u : 0) | Packed.ToByte(brightness / 4) << 8 | Packed.ToByte(bloom) << 16 | (isLit ? 255u << 24 : 0);

    /// <summary>A cell of a sprite sheet with columns and rows. After the last cell, the first follows.</summary>
    public static Vector4 CellOf(Vector4 sprite, Vector2 sheet, int cell)
    {
        var columns = (uint)Math.Max(1, sheet.X);
        var rows = (uint)Math.Max(1, sheet.Y);
        var width = (sprite.Z - sprite.X) / columns;
        var height = (sprite.W - sprite.Y) / rows;
        var x = sprite.X + (uint)cell % columns * width;
        var y = sprite.Y + (uint)cell / columns % rows * height;
        return new(x, y, x + width, y + height);
    }
}

/// <summary>Collects rectangles of one texture and draws them in a single call.</summary>
sealed unsafe class SpriteBatch
{
    public const int MaxSquares = 24;

    /// <summary>A vertex index consists of patch, row and column. These are the steps to the next patch and row.</summary>
    const uint NextPatch = 1024, NextRow = 32;

    /// <summary>The texture unit from which the shader reads the patches.</summary>
    public const int Unit = 2;

    /// <summary>The triangle indices of the first patch, by its number of squares.</summary>
    static readonly uint[][] s_grids = [.. Enumerable.Range(0, MaxSquares + 1).Select(static squares => Grid(Math.Max(1, squares), NextRow))];
    static readonly uint[] s_band = Grid(1, NextPatch);

    readonly StreamMesh<Patch> _mesh = new(layout: null);
    Patch[] _patches = new Patch[256];
    uint[] _indices = new uint[2048];
    int _patchCount, _indexCount;

    static uint[] Grid(int squares, uint row)
    {
        var corners = new uint[squares * squares * 6];
        for (var square = 0; square < squares * squares; square++)
            Indices.Copy([0, 1, row, row, 1, row + 1], (uint)(square / squares * row + square % squares), corners.AsSpan(square * 6));
        return corners;
    }

    public void Add(in Patch patch) => AddTriangles(s_grids[patch.Squares], Store(patch));

    /// <summary>Stores a patch without drawing it, and returns its index.</summary>
    public int Store(in Patch patch)
    {
        if (_patchCount == _patches.Length) Array.Resize(ref _patches, _patches.Length * 2);
        _patches[_patchCount] = patch;
        return _patchCount++;
    }

    /// <summary>Draws a stored, flat patch.</summary>
    public void Show(int patch) => AddTriangles(s_grids[0], patch);

    /// <summary>Connects the upper edges of a patch and the next one.</summary>
    public void ConnectToNext(int patch) => AddTriangles(s_band, patch);

    void AddTriangles(uint[] corners, int patch)
    {
        while (_indexCount + corners.Length > _indices.Length) Array.Resize(ref _indices, _indices.Length * 2);
        Indices.Copy(corners, (uint)patch * NextPatch, _indices.AsSpan(_indexCount));
        _indexCount += corners.Length;
    }

    /// <summary>Draws everything collected and clears the batch.</summary>
    public void Draw()
    {
        if (_indexCount > 0)
        {
            _mesh.Map(_patchCount, _indexCount, out var patches, out var indices);
            _patches.AsSpan(0, _patchCount).CopyTo(new(patches, _patchCount));
            _indices.AsSpan(0, _indexCount).CopyTo(new(indices, _indexCount));
            _mesh.Unmap();
            _mesh.BindAsBufferTexture(Unit);
            _mesh.Draw(0, _indexCount);
        }
        _patchCount = 0;
        _indexCount = 0;
    }
}
