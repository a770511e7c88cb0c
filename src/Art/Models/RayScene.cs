/*
 * Finds the nearest triangle along a ray without testing them all. The constructor cuts the faces
 * into triangles, and Split sorts these in place so that each node covers one unbroken range of
 * _triangles. Openness and Blocked both ask Nearest, which walks the nodes from index 0 and tests
 * the triangles of the leaves it reaches with Hit. Queries only read the two collections, so Stage
 * can run them from parallel threads.
 */
using System.Numerics;
using System.Runtime.InteropServices;

namespace Talveria.Art.Models;

/// <summary>A tree of bounding boxes over triangles, for occlusion and shadow rays.</summary>
public sealed class RayScene
{
    const int LeafSize = 4;

    readonly record struct Triangle(Vector3 A, Vector3 AB, Vector3 AC);

    // A leaf holds Count triangles from First on. A branch has Count 0; its children are the next node and the node Second.
    struct Node
    {
        public Vector3 Low, High;
        public int First, Count, Second;
    }

    readonly Triangle[] _triangles;
    readonly List<Node> _nodes = [];

    public RayScene(IEnumerable<Vector3[]> faces)
    {
        // Fans out from corner 0, so faces must be convex and flat: a quad gives the triangles
        // 0-1-2 and 0-2-3.
        _triangles = [.. faces.SelectMany(corners => Enumerable.Range(1, corners.Length - 2)
            .Select(i => new Triangle(corners[0], corners[i] - corners[0], corners[i + 1] - corners[0])))];
        Split(0, _triangles.Length);
    }

    /// <summary>Ambient light at a point: 1 in the open, down to 0.12 in a corner. The ground at height 0 blocks light, too.</summary>
    public float Openness(Vector3 from, Vector3 normal, float reach, Vector3[] directions)
    {
        // The cross product of parallel vectors is zero and can't be normalized, so a nearly
        // vertical normal is crossed with x instead of y.
        var side = Vector3.Normalize(Vector3.Cross(normal, MathF.Abs(normal.Y) < .9f ? Vector3.UnitY : Vector3.UnitX));
        var ahead = Vector3.Cross(side, normal);
        var hidden = 0f;
        var weights = 0f;
        foreach (var direction in directions)
        {
            var ray = side * direction.X + normal * direction.Y + ahead * direction.Z;
            var weight = .5f + .5f * direction.Y;
            var hit = Nearest(from, ray, reach);
            // A hit at distance 0 blocks fully, one just short of reach still 0.4, and a miss
            // nothing.
            var blocked = hit < reach ? 1 - .6f * hit / reach : 0;
            // A falling ray meets the ground after from.Y / -ray.Y. That blocks 0.5 at distance 0
            // and fades to nothing at 1.5 times reach; beyond that the term is negative and Max
            // drops it.
            if (ray.Y < -1e-4f)
                blocked = MathF.Max(blocked, .5f * (1 - MathF.Max(0, from.Y / -ray.Y) / (1.5f * reach)));
            hidden += blocked * weight;
            weights += weight;
        }
        return Math.Clamp(1 - 1.35f * hidden / weights, .12f, 1);
    }

    /// <summary>
    /// Distances count in lengths of ray, so reach is a true length only if ray has length 1.
    /// </summary>
    public bool Blocked(Vector3 from, Vector3 ray, float reach) => Nearest(from, ray, reach) < reach;

    int Split(int first, int count)
    {
        var node = new Node { Low = new Vector3(float.MaxValue), High = new Vector3(float.MinValue), First = first, Count = count };
        for (var i = first; i < first + count; i++)
        {
            var a = _triangles[i].A;
            var b = _triangles[i].A + _triangles[i].AB;
            var c = _triangles[i].A + _triangles[i].AC;
            node.Low = Vector3.Min(node.Low, Vector3.Min(a, Vector3.Min(b, c)));
            node.High = Vector3.Max(node.High, Vector3.Max(a, Vector3.Max(b, c)));
        }
        // The node takes its place before its children, so the first child always lands at index +
        // 1 and needs no field. Node is a struct and the list holds a copy, hence the write back
        // at the end.
        var index = _nodes.Count;
        _nodes.Add(node);
        if (count <= LeafSize)
            return index;

        var keys = _triangles.AsSpan(first, count).ToArray().Select(CentreAlong(node.High - node.Low)).ToArray();
        // Sorts the triangles along with their keys. The recursive calls reorder only within their
        // own halves, so this node's range stays valid.
        keys.AsSpan().Sort(_triangles.AsSpan(first, count));
        Split(first, count / 2);
        node.Second = Split(first + count / 2, count - count / 2);
        node.Count = 0;
        _nodes[index] = node;
        return index;
    }

    /// <summary>Returns a sort key: the centre of a triangle along the longest side of a box.</summary>
    static Func<Triangle, float> CentreAlong(Vector3 size)
    {
        // A + (A + AB) + (A + AC) is three times the centre, which sorts just like the centre.
        if (size.X >= size.Y && size.X >= size.Z) return triangle => 3 * triangle.A.X + triangle.AB.X + triangle.AC.X;
        if (size.Y >= size.Z) return triangle => 3 * triangle.A.Y + triangle.AB.Y + triangle.AC.Y;
        return triangle => 3 * triangle.A.Z + triangle.AB.Z + triangle.AC.Z;
    }

    float Nearest(Vector3 from, Vector3 ray, float reach)
    {
        // Each branch takes one entry and adds two, so the stack grows by one per level, and
        // halving the count keeps the levels few.
        Span<int> stack = stackalloc int[64];
        var depth = 1;
        var nearest = reach;
        // A zero component gives infinity: a start between the box's sides then leaves that axis
        // free, and one beyond them rules the box out.
        var inverse = Vector3.One / ray;
        stack[0] = 0;
        var nodes = CollectionsMarshal.AsSpan(_nodes);
        while (depth > 0)
        {
            var index = stack[--depth];
            ref var node = ref nodes[index];
            var a = (node.Low - from) * inverse;
            var b = (node.High - from) * inverse;
            var near = Vector3.Min(a, b);
            var far = Vector3.Max(a, b);
            // Skips boxes that the ray misses, that begin beyond the best hit so far, or that lie
            // behind the start.
            if (MathF.Max(near.X, MathF.Max(near.Y, near.Z)) > MathF.Min(MathF.Min(far.X, nearest), MathF.Min(far.Y, far.Z))
                || far.X < 0 || far.Y < 0 || far.Z < 0)
                continue;
            if (node.Count == 0)
            {
                stack[depth++] = node.Second;
                stack[depth++] = index + 1;
                continue;
            }
            foreach (ref var triangle in _triangles.AsSpan(node.First, node.Count))
                nearest = MathF.Min(nearest, Hit(in triangle, from, ray));
        }
        return nearest;
    }

    /// <summary>
    /// Solves for the weights u and v of AB and AC and for the distance. With AB = (1,0,0), AC =
    /// (0,1,0), A at the origin and a ray (0,0,1) from (.25,.25,-2), area is -1, u and v are .25
    /// and the distance is 2. Area may have either sign, so both sides of a triangle block.
    /// </summary>
    static float Hit(in Triangle triangle, Vector3 from, Vector3 ray)
    {
        var p = Vector3.Cross(ray, triangle.AC);
        var area = Vector3.Dot(triangle.AB, p);
        if (MathF.Abs(area) < 1e-12f)
            return float.MaxValue;
        var t = from - triangle.A;
        var u = Vector3.Dot(t, p) / area;
        if (u is < 0 or > 1)
            return float.MaxValue;
        var q = Vector3.Cross(t, triangle.AB);
        var v = Vector3.Dot(ray, q) / area;
        if (v < 0 || u + v > 1)
            return float.MaxValue;
        var distance = Vector3.Dot(triangle.AC, q) / area;
        // The small minimum keeps a ray from hitting the surface it starts on.
        return distance > 1e-5f ? distance : float.MaxValue;
    }
}
