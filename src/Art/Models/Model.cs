using System.Numerics;

namespace Talveria.Art.Models;

/// <summary>Faces in A and B take the colours that a template gives its model. Body is skin, hair and eyes, which never shine like gear.</summary>
public enum ColorSlot { None, A, B, Body }

/// <summary>A finished flat face: corners in the space of its bone, with how open to the light each one lies.</summary>
public sealed class Face
{
    public required Vector3[] Corners { get; init; }
    public required int Bone { get; init; }
    public required Piece Piece { get; init; }

    /// <summary>The colour of its piece, and how the finish lightens or darkens it.</summary>
    public required Vector3 Color { get; init; }
    public float Shade { get; set; } = 1;

    public float[] Open { get; set; } = [];
    public Vector3 Shown => Color * Shade;
    public float Glow => Piece.Glow;

    public ColorSlot Slot { get; init; }
    public bool IsBody => Slot == ColorSlot.Body;

    /// <summary>The same finished face in another colour.</summary>
    public Face Paint(Vector3 color) =>
        new() { Corners = Corners, Bone = Bone, Piece = Piece, Color = color, Shade = Shade, Open = Open, Slot = Slot };

    public Vector3 Normal => FaceNormal(Corners);

    public static Vector3 FaceNormal(ReadOnlySpan<Vector3> corners) => Vector3.Normalize(FaceArea(corners));

    /// <summary>The normal, twice as long as the face is large. This sum also serves faces that aren't quite plane.</summary>
    public static Vector3 FaceArea(ReadOnlySpan<Vector3> corners)
    {
        var sum = Vector3.Zero;
        for (var i = 0; i < corners.Length; i++)
            sum += Vector3.Cross(corners[i] - corners[0], corners[(i + 1) % corners.Length] - corners[0]);
        return sum;
    }
}

/// <summary>A model before it becomes a file: a rig, finished faces and the clips that move them.</summary>
public sealed record Model
{
    public required Rig Rig { get; init; }
    public required List<Face> Faces { get; init; }
    public IReadOnlyList<Clip> Clips { get; init; } = [];

    /// <summary>"solid", "glass", "foliage" or "water", for each face.</summary>
    public Func<Face, string> Material { get; init; } = _ => "solid";

    /// <summary>Foliage takes its light from above, whatever way its leaves turn.</summary>
    public bool NormalsUp { get; init; }

    /// <summary>The points that stand on the ground in grounded clips.</summary>
    public IReadOnlyList<(int Bone, Vector3 At)> Soles { get; init; } = [];

    /// <summary>The size of the root bone, and so of everything on it.</summary>
    public float Scale { get; init; } = 1;

    public float Height { get; init; }
    public float Radius { get; init; }
    public int Triangles => Faces.Sum(face => face.Corners.Length - 2);
}
