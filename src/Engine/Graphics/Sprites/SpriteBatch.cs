using System.Numerics;
using System.Runtime.InteropServices;

namespace Talveria.Engine;

/// <summary>A flat picture in the world, as sprite.vert reads it; the device works out the corners.</summary>
/// <param name="Across">From the middle to the right edge.</param>
/// <param name="Along">From the middle to the upper edge.</param>
/// <param name="Squares">Along each edge. With more than none it lies on the ground and follows its hills.</param>
/// <param name="Sprite">Left, top, right and bottom in the atlas.</param>
[StructLayout(LayoutKind.Sequential, Pack = 4)]
readonly record struct Patch(Vector3 Middle, uint Color, Vector3 Across, uint Look, Vector3 Along, int Squares, Vector4 Sprite)
{
    /// <summary>How it joins what lies behind: mixed or added, how bright, how much it blooms, and whether the scene's light falls on it.</summary>
    public static uint LookOf(Blend blend, float brightness, float bloom, bool isLit) =>
        (blend == Blend.Add ? 255u : 0) | Packed.Part(brightness / 4) << 8 | Packed.Part(bloom) << 16 | (isLit ? 255u << 24 : 0);

    /// <summary>One cell of a sprite that is a sheet of columns and rows; past the last they begin again.</summary>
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

/// <summary>Collects flat pictures of one atlas, so that all of them are drawn at once.</summary>
sealed unsafe class SpriteBatch
{
    public const int MostSquares = 24;

    /// <summary>The number of a corner tells its patch, its row and its column.</summary>
    const uint NextPatch = 1024, NextRow = 32;

    /// <summary>The texture unit in which the program finds the patches.</summary>
    public const int Unit = 2;

    /// <summary>The triangles of the first patch, by its squares.</summary>
    static readonly uint[][] s_grids = [.. Enumerable.Range(0, MostSquares + 1).Select(static squares => Grid(Math.Max(1, squares), NextRow))];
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

    public void Add(in Patch patch) => Join(s_grids[patch.Squares], Keep(patch));

    /// <summary>Takes a patch that is not drawn until it is asked for, and gives its number.</summary>
    public int Keep(in Patch patch)
    {
        if (_patchCount == _patches.Length) Array.Resize(ref _patches, _patches.Length * 2);
        _patches[_patchCount] = patch;
        return _patchCount++;
    }

    public void Show(int patch) => Join(s_grids[0], patch);

    /// <summary>Draws a band from the upper edge of a patch to that of the next.</summary>
    public void ShowBand(int patch) => Join(s_band, patch);

    void Join(uint[] corners, int patch)
    {
        while (_indexCount + corners.Length > _indices.Length) Array.Resize(ref _indices, _indices.Length * 2);
        Indices.Copy(corners, (uint)patch * NextPatch, _indices.AsSpan(_indexCount));
        _indexCount += corners.Length;
    }

    /// <summary>Draws what was collected and begins anew.</summary>
    public void Draw()
    {
        if (_indexCount > 0)
        {
            _mesh.Map(_patchCount, _indexCount, out var patches, out var indices);
            _patches.AsSpan(0, _patchCount).CopyTo(new(patches, _patchCount));
            _indices.AsSpan(0, _indexCount).CopyTo(new(indices, _indexCount));
            _mesh.Unmap();
            _mesh.BindAsTable(Unit);
            _mesh.Draw(0, _indexCount);
        }
        _patchCount = 0;
        _indexCount = 0;
    }
}
