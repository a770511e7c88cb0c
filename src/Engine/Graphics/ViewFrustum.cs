using System.Numerics;

namespace Talveria.Engine;

/// <summary>The view frustum of a camera or the sun: its matrix to clip space, and the six planes around it.</summary>
readonly struct ViewFrustum
{
    /// <summary>Each column is a plane, so that a point is tested against four planes at once.</summary>
    readonly Matrix4x4 _sides, _ends;

    public ViewFrustum(in Matrix4x4 toClip)
    {
        ViewProjection = toClip;
        var m = Matrix4x4.Transpose(toClip);
        var near = Unit(m.W + m.Z);
        var far = Unit(m.W - m.Z);
        _sides = Matrix4x4.Transpose(Matrix4x4.Create(Unit(m.W + m.X), Unit(m.W - m.X), Unit(m.W + m.Y), Unit(m.W - m.Y)));
        _ends = Matrix4x4.Transpose(Matrix4x4.Create(near, far, near, far));
    }

    public Matrix4x4 ViewProjection { get; }

    static Vector4 Unit(Vector4 plane) => plane / new Vector3(plane.X, plane.Y, plane.Z).Length();

    public bool Touches(Vector3 center, float radius) =>
        Vector4.GreaterThanAll(Vector4.MinNative(Vector4.Transform(center, _sides), Vector4.Transform(center, _ends)), new(-radius));
}
