using System.Numerics;

namespace Talveria.Art.Models;

/// <summary>Templates can recolour the faces in A and B. Body is skin, hair and eyes, which never shine like gear.</summary>
public enum ColorSlot { None, A, B, Body }

/// <summary>A flat face of a model, with its corners in the space of its bone.</summary>
public sealed class Face
{
    public required Vector3[] Corners { get; init; }
    public required int Bone { get; init; }
    public required Piece Piece { get; init; }

    /// <summary>The colour before shading.</summary>
    public required Vector3 Color { get; init; }
    public float Shade { get; set; } = 1;

    /// <summary>Baked occlusion of each corner; 1 is fully lit.</summary>
    public float[] Openness { get; set; } = [];
    public Vector3 ShadedColor => Color * Shade;
    public float Glow => Piece.Glow;

    public ColorSlot Slot { get; init; }
    public bool IsBody => Slot == ColorSlot.Body;

    /// <summary>A copy in another colour.</summary>
    public Face Paint(Vector3 color) =>
        new() { Corners = Corners, Bone = Bone, Piece = Piece, Color = color, Shade = Shade, Openness = Openness, Slot = Slot };

    public Vector3 Normal => FaceNormal(Corners);

    public static Vector3 FaceNormal(ReadOnlySpan<Vector3> corners) => Vector3.Normalize(FaceArea(corners));

    /// <summary>The normal, with twice the face's area as its length. Also works for faces that aren't quite flat.</summary>
    public static Vector3 FaceArea(ReadOnlySpan<Vector3> corners)
    {
        var sum = Vector3.Zero;
        for (var i = 0; i < corners.Length; i++)
            sum += Vector3.Cross(corners[i] - corners[0], corners[(i + 1) % corners.Length] - corners[0]);
        return sum;
    }
}

/// <summary>A model before it is written to a file.</summary>
public sealed record Model
{
    public required Rig Rig { get; init; }
    public required List<Face> Faces { get; init; }
    public IReadOnlyList<Clip> Clips { get; init; } = [];

    /// <summary>The material of a face: "solid", "glass", "foliage" or "water".</summary>
    public Func<Face, string> Material { get; init; } = _ => "solid";

    /// <summary>Makes all normals point up, so that foliage is lit evenly.</summary>
    public bool NormalsUp { get; init; }

    /// <summary>The points that stand on the ground in grounded clips.</summary>
    public IReadOnlyList<(int Bone, Vector3 At)> Soles { get; init; } = [];

    /// <summary>The scale of the root bone, and so of the whole model.</summary>
    public float Scale { get; init; } = 1;

    public float Height { get; init; }
    public float Radius { get; init; }
    public int Triangles => Faces.Sum(face => face.Corners.Length - 2);
}
