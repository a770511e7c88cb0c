using System.Numerics;

namespace Talveria.Engine;

/// <summary>A part of the world that a camera or the sun looks at: the way into its picture, and the six planes around it.</summary>
readonly struct View
{
    readonly Vector4 _left, _right, _bottom, _top, _near, _far;

    public View(in Matrix4x4 toClip)
    {
        ToClip = toClip;
        var m = Matrix4x4.Transpose(toClip);
        var (x, y, z, w) = (Row(m.M11, m.M12, m.M13, m.M14), Row(m.M21, m.M22, m.M23, m.M24), Row(m.M31, m.M32, m.M33, m.M34), Row(m.M41, m.M42, m.M43, m.M44));
        (_left, _right, _bottom, _top, _near, _far) = (Unit(w + x), Unit(w - x), Unit(w + y), Unit(w - y), Unit(w + z), Unit(w - z));
    }

    public Matrix4x4 ToClip { get; }

    static Vector4 Row(float x, float y, float z, float w) => new(x, y, z, w);
    static Vector4 Unit(Vector4 plane) => plane / new Vector3(plane.X, plane.Y, plane.Z).Length();

    public bool Touches(Vector3 center, float radius)
    {
        var at = new Vector4(center, 1);
        return Vector4.Dot(_left, at) > -radius && Vector4.Dot(_right, at) > -radius && Vector4.Dot(_bottom, at) > -radius
            && Vector4.Dot(_top, at) > -radius && Vector4.Dot(_near, at) > -radius && Vector4.Dot(_far, at) > -radius;
    }
}
