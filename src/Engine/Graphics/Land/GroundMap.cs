using System.Buffers.Binary;
using System.Numerics;

namespace Talveria.Engine;

/// <summary>The heights and materials of a map's ground, read from its file.</summary>
public sealed class GroundMap
{
    /// <summary>Bytes before the first corner: signature, size, height of the water.</summary>
    const int Header = 12;

    /// <summary>Bytes of a corner: its height, then its <see cref="Finish"/>.</summary>
    const int Record = 16;

    /// <summary>The most cells along an edge.</summary>
    const int MaxCells = 1024;

    readonly float[] _heights;
    readonly byte[] _file;

    GroundMap(int size, float water, float[] heights, byte[] file) => (Size, Water, _heights, _file) = (size, water, heights, file);

    /// <summary>Cells along one edge.</summary>
    public int Size { get; }

    /// <summary>The height of the water; NaN if there is none.</summary>
    public float Water { get; }

    public static GroundMap Read(byte[] file)
    {
        var size = file.Length < Header ? 0 : BinaryPrimitives.ReadInt32LittleEndian(file.AsSpan(4));
        if (size is < 1 or > MaxCells || !file.AsSpan().StartsWith("GRND"u8)
            || file.Length < Header + (size + 1) * (size + 1) * Record)
            throw new InvalidDataException("The ground is damaged.");
        var heights = new float[(size + 1) * (size + 1)];
        for (var i = 0; i < heights.Length; i++)
        {
            heights[i] = BinaryPrimitives.ReadSingleLittleEndian(file.AsSpan(Header + i * Record));
            if (!float.IsFinite(heights[i])) throw new InvalidDataException("The ground has a corner without a height.");
        }
        return new GroundMap(size, BinaryPrimitives.ReadSingleLittleEndian(file.AsSpan(8)), heights, file);
    }

    int IndexOf(int x, int z) => Math.Clamp(z, 0, Size) * (Size + 1) + Math.Clamp(x, 0, Size);

    /// <summary>The look of a corner, in groups of four bytes: material weights, tint and occlusion, lamplight and water depth.</summary>
    internal ReadOnlySpan<byte> Finish(int x, int z) => _file.AsSpan(Header + IndexOf(x, z) * Record + 4, 12);

    /// <summary>The heights of all corners, row by row.</summary>
    internal ReadOnlySpan<float> Heights => _heights;

    public float CornerHeight(int x, int z) => _heights[IndexOf(x, z)];

    /// <summary>Whether the diagonal between a cell's two triangles begins at its corner x, z.</summary>
    internal static bool CutsFromCorner(int x, int z) => (x + z & 1) == 0;

    /// <summary>The height of the ground at a point. Points outside the map get the height at its edge.</summary>
    public float HeightAt(float x, float z)
    {
        x = x > 0 ? float.MinNative(x, Size) : 0;
        z = z > 0 ? float.MinNative(z, Size) : 0;
        var cellX = Math.Min(float.ConvertToIntegerNative<int>(x), Size - 1);
        var cellZ = Math.Min(float.ConvertToIntegerNative<int>(z), Size - 1);
        var u = x - cellX;
        var v = z - cellZ;
        var first = cellZ * (Size + 1) + cellX;
        var a = _heights[first];
        var b = _heights[first + 1];
        var c = _heights[first + Size + 1];
        var d = _heights[first + Size + 2];
        // The plane through a, b and c, plus the offset of d from it: in full at d, fading to nothing at the other corners.
        var twist = CutsFromCorner(cellX, cellZ) ? float.MinNative(u, v) : float.MaxNative(u + v - 1, 0);
        return a + (b - a) * u + (c - a) * v + (a - b + (d - c)) * twist;
    }

    /// <summary>The surface normal at a corner, computed from the neighbours' heights.</summary>
    internal Vector3 CornerNormal(int x, int z) => Vector3.Normalize(new(
        (CornerHeight(x - 1, z) - CornerHeight(x + 1, z)) / 2, 1, (CornerHeight(x, z - 1) - CornerHeight(x, z + 1)) / 2));

    /// <summary>Whether footsteps in a cell sound like grass: the first material has more than half of the weight.</summary>
    public bool IsGrass(int x, int z) => Finish(x, z)[0] > 127;

    /// <summary>The distance along a ray to the ground; null if the ray misses it.</summary>
    public float? Raycast(in Ray ray, float most = float.MaxValue)
    {
        var origin = ray.Origin;
        var direction = ray.Direction;
        var from = 0f;
        var to = most;
        if (!Clip(origin.X, direction.X, ref from, ref to) || !Clip(origin.Z, direction.Z, ref from, ref to)) return null;

        // Visits the cells below the ray, one after another.
        var start = ray.At(from + 1e-4f);
        var x = Math.Clamp((int)start.X, 0, Size - 1);
        var z = Math.Clamp((int)start.Z, 0, Size - 1);
        var stepX = direction.X < 0 ? -1 : 1;
        var stepZ = direction.Z < 0 ? -1 : 1;
        var nextX = direction.X == 0 ? float.MaxValue : (x + (stepX > 0 ? 1 : 0) - origin.X) / direction.X;
        var nextZ = direction.Z == 0 ? float.MaxValue : (z + (stepZ > 0 ? 1 : 0) - origin.Z) / direction.Z;
        while (x >= 0 && z >= 0 && x < Size && z < Size)
        {
            if (CastCell(ray, x, z) is { } hit && hit <= most) return hit;
            if (Math.Min(nextX, nextZ) > to) return null;
            if (nextX < nextZ)
            {
                x += stepX;
                nextX += stepX / direction.X;
            }
            else
            {
                z += stepZ;
                nextZ += stepZ / direction.Z;
            }
        }
        return null;
    }

    bool Clip(float origin, float direction, ref float from, ref float to)
    {
        if (direction == 0) return origin >= 0 && origin <= Size;
        var a = -origin / direction;
        var b = (Size - origin) / direction;
        from = Math.Max(from, Math.Min(a, b));
        to = Math.Min(to, Math.Max(a, b));
        return from <= to;
    }

    float? CastCell(in Ray ray, int x, int z)
    {
        Vector3 Corner(int dx, int dz) => new(x + dx, CornerHeight(x + dx, z + dz), z + dz);
        var a = Corner(0, 0);
        var b = Corner(1, 0);
        var c = Corner(0, 1);
        var d = Corner(1, 1);
        return CutsFromCorner(x, z)
            ? Picking.Nearer(Picking.Triangle(ray, a, b, d), Picking.Triangle(ray, a, d, c))
            : Picking.Nearer(Picking.Triangle(ray, a, b, c), Picking.Triangle(ray, b, d, c));
    }
}
