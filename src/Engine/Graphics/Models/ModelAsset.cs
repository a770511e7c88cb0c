using System.Numerics;
using System.Runtime.Intrinsics;

namespace Talveria.Engine;

/// <summary>What a part of a model is made of.</summary>
enum Surface : byte { Solid, Foliage, Glass, Water }

/// <summary>A bone of a skeleton, with its parent's index (-1 for none) and its rest pose relative to the parent.</summary>
sealed record Bone(string Name, int Parent, BonePose Rest);

record struct BonePose(Quaternion Rotation, Vector3 Position, Vector3 Scale)
{
    public readonly Matrix4x4 ToMatrix()
    {
        var place = Matrix4x4.CreateFromQuaternion(Rotation);
        if (Scale != Vector3.One)
        {
            place.X = place.X * Scale.X;
            place.Y = place.Y * Scale.Y;
            place.Z = place.Z * Scale.Z;
        }
        place.Translation = Position;
        return place;
    }

    public static BonePose Mix(in BonePose a, in BonePose b, float part)
    {
        var from = a.Rotation.AsVector4();
        var to = b.Rotation.AsVector4();
        if (Vector4.Dot(from, to) < 0) to = -to;
        // Linear interpolation is precise enough for neighbouring keys and short fades.
        return new(Vector4.Normalize(from + (to - from) * part).AsQuaternion(), a.Position + (b.Position - a.Position) * part,
            a.Scale + (b.Scale - a.Scale) * part);
    }
}

/// <summary>A vertex of a model, before animation. Colour and glow are packed for the GPU.</summary>
struct MeshVertex
{
    public Vector3 Place;
    public uint Color;
    public Vector3 Normal;
    public byte Glow, Slot;

    /// <summary>The number of recolour slots, including slot 0, which keeps its colours.</summary>
    public const int Slots = 8;

    /// <summary>The recolour slot of skin, hair and eyes.</summary>
    const byte BodySlot = 3;

    /// <summary>Whether the vertex belongs to skin, hair or eyes. These do not shine with upgraded gear.</summary>
    public readonly bool IsBody => Slot == BodySlot;
}

/// <summary>All triangles of a model that share a surface. The vertices are sorted into runs: each joint has one, and another for its body vertices.</summary>
sealed class MeshPart
{
    public required Surface Surface { get; init; }
    public required MeshVertex[] Vertices { get; init; }
    public required ushort[] Indices { get; init; }
    public required (int Joint, int Count, bool IsBody)[] Runs { get; init; }

    public float Opacity => Surface switch { Surface.Glass => 0.6f, Surface.Water => 0.85f, _ => 1 };

    public uint[] WideIndices => field ??= Array.ConvertAll(Indices, static index => (uint)index);

    /// <summary>The colours from the file.</summary>
    public uint[] Colors => field ??= Array.ConvertAll(Vertices, static vertex => vertex.Color);

    /// <summary>Returns the colours with some slots recoloured. Each vertex keeps its shade.</summary>
    public uint[] Paint(ReadOnlySpan<Color?> slots)
    {
        // The old colour may be dark, so the slot's brightest vertex gets the new colour at full brightness.
        Span<float> brightest = stackalloc float[MeshVertex.Slots];
        foreach (ref readonly var vertex in Vertices.AsSpan())
            brightest[vertex.Slot] = Math.Max(brightest[vertex.Slot], Brightness(vertex.Color));
        var colors = new uint[Vertices.Length];
        for (var i = 0; i < colors.Length; i++)
        {
            ref readonly var vertex = ref Vertices[i];
            colors[i] = vertex.Color;
            if (vertex.Slot == 0 || vertex.Slot > slots.Length || slots[vertex.Slot - 1] is not { } color) continue;
            var shade = brightest[vertex.Slot] > 0 ? Brightness(vertex.Color) / brightest[vertex.Slot] : 1;
            colors[i] = Packed.Color(color.ToLinear() * shade) & 0xFFFFFF | vertex.Color & 0xFF000000;
        }
        return colors;
    }

    static float Brightness(uint color)
    {
        var linear = Packed.ToLinear(color);
        return Vector3.Dot(linear, new(.3f, .6f, .1f));
    }
}

/// <summary>A model as read from its file: bones, vertices, clips and states. All figures with this model share it.</summary>
public sealed partial class ModelAsset
{
    /// <summary>From the feet to the top.</summary>
    public float Height { get; private init; }

    /// <summary>Half the width that the pointer can hit.</summary>
    public float Radius { get; private init; }

    /// <summary>The box around the model at rest.</summary>
    public Vector3 Min { get; private init; }
    public Vector3 Max { get; private init; }

    internal Bone[] Bones { get; private init; } = [];

    /// <summary>For each joint that moves vertices: its bone, and the matrix from the model's rest pose to that bone.</summary>
    internal (int Bone, Matrix4x4 FromRest)[] Joints { get; private init; } = [];
    internal MeshPart[] Parts { get; private init; } = [];

    /// <summary>In the order of the file. An animator starts with the first.</summary>
    public IReadOnlyList<AnimationState> States { get; private init; } = [];

    readonly Dictionary<int, AnimationState> _statesByHash = [];

    public bool IsAnimated => States.Count > 0;

    public AnimationState? Find(int hash) => _statesByHash.GetValueOrDefault(hash);

    internal int FindBone(string name)
    {
        for (var i = 0; i < Bones.Length; i++)
            if (Bones[i].Name == name) return i;
        return -1;
    }

    /// <summary>For each joint, the matrix that puts its vertices into the rest pose.</summary>
    internal Matrix4x4[] RestingJoints => field ??= Rest();

    Matrix4x4[] Rest()
    {
        var places = new Matrix4x4[Bones.Length];
        for (var i = 0; i < places.Length; i++)
            places[i] = Bones[i].Parent < 0 ? Bones[i].Rest.ToMatrix() : Bones[i].Rest.ToMatrix() * places[Bones[i].Parent];
        return Array.ConvertAll(Joints, joint => joint.FromRest * places[joint.Bone]);
    }

    /// <summary>The vertices of all triangles in the rest pose, three for each triangle.</summary>
    Vector3[] RestingTriangles => field ??= [.. Parts.SelectMany(TrianglesOf)];

    IEnumerable<Vector3> TrianglesOf(MeshPart part)
    {
        var places = new Vector3[part.Vertices.Length];
        var vertex = 0;
        foreach (var (joint, count, _) in part.Runs)
            for (var end = vertex + count; vertex < end; vertex++)
                places[vertex] = Vector3.Transform(part.Vertices[vertex].Place, RestingJoints[joint]);
        return part.Indices.Select(index => places[index]);
    }

    /// <summary>Whether a ray hits the model in its rest pose.</summary>
    internal bool IsHitBy(in Ray ray, in Matrix4x4 world)
    {
        if (!Matrix4x4.Invert(world, out var inverse)) return false;
        var origin = Vector3.Transform(ray.Origin, inverse);
        var half = (Max - Min) / 2;
        var own = new Ray(origin, Vector3.TransformNormal(ray.Direction, inverse));
        if (Picking.Box(own with { Origin = origin - Min - half }, half) is null) return false;
        var corners = RestingTriangles;
        for (var i = 0; i + 2 < corners.Length; i += 3)
            if (Picking.Triangle(own, corners[i], corners[i + 1], corners[i + 2]) is not null) return true;
        return false;
    }

    /// <summary>Whether another skeleton can move this model: it must have most of this model's bones, by name.</summary>
    public bool Fits(ModelAsset skeleton) => Bones.Count(bone => skeleton.FindBone(bone.Name) >= 0) * 2 > Bones.Length;

    /// <summary>For each of this model's bones, the index of the one with the same name in another skeleton, or -1.</summary>
    internal int[] BindTo(ModelAsset skeleton) => Array.ConvertAll(Bones, bone => skeleton.FindBone(bone.Name));
}

/// <summary>Packs colours and directions into four bytes for the GPU. The square root of a colour is stored, which is more precise for dark ones.</summary>
static class Packed
{
    public static uint Color(Vector3 linear, float fourth = 0)
    {
        var parts = Vector4.MinNative(Vector4.MaxNative(new Vector4(linear, fourth), Vector4.Zero), Vector4.One);
        var whole = Vector128.ConvertToInt32Native(((Vector4.SquareRoot(parts) with { W = parts.W }) * 255 + new Vector4(.5f)).AsVector128());
        // Keeps the lowest byte of each of the four numbers.
        return Vector128.ShuffleNative(whole.AsByte(), Vector128.Create(0x0C080400).AsByte()).AsUInt32().ToScalar();
    }

    /// <summary>Lamplight may be brighter than 1, so half of it is stored.</summary>
    public static uint Lamplight(Vector3 light) => Color(light / 2);

    public static uint ToByte(float value) => (uint)(Math.Clamp(value, 0, 1) * 255 + .5f);

    public static Vector3 ToLinear(uint color)
    {
        var c = new Vector3(color & 255, color >> 8 & 255, color >> 16 & 255) / 255;
        return c * c;
    }

    public static uint Direction(Vector3 unit, float fourth = 0)
    {
        static uint Signed(float value) => (byte)(sbyte)MathF.Round(Math.Clamp(value, -1, 1) * 127);
        return Signed(unit.X) | Signed(unit.Y) << 8 | Signed(unit.Z) << 16 | Signed(fourth) << 24;
    }
}
