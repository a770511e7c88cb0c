using System.Numerics;

namespace Talveria.Art.Models;

/// <summary>A flat face of a shape; Shade makes it darker or lighter than its piece.</summary>
public readonly record struct Polygon(Vector3[] Corners, float Shade = 1);

/// <summary>Builds the faces of a piece, in the space of its bone.</summary>
public static class Shapes
{
    // The points of each outline: a centre, where the plate is thickest, then the edge; x from -0.5 to 0.5, y from 0 to 1.
    public static readonly IReadOnlyDictionary<string, Vector2[]> Outlines =
        Source.Words("Recipes/Outlines.txt").ToDictionary(words => words[0], words => words.Skip(1).Select(RecipeReader.Pair).ToArray());

    // Cross-sections of an upturned boat, from stern to bow: position along its length, width, and height of the top and of the lower edge.
    static readonly (float Z, float Wide, float Ridge, float Lift)[] s_stations =
        [(-.5f, .66f, .88f, .05f), (-.24f, .95f, .96f, 0), (.1f, 1, 1, 0), (.34f, .72f, 1.04f, .05f), (.5f, 0, 1.2f, .26f)];

    // The planks on each side of the boat, from the eave at 0 past the bilge at 1 to the ridge at 2. Dark strips between them are their shadows.
    static readonly (float Low, float High, float Shade)[] s_planks =
    [
        (0, .4f, .84f), (.4f, .5f, .5f), (.5f, .9f, .78f), (.9f, 1, .5f),
        (1, 1.27f, 1.1f), (1.27f, 1.33f, .66f), (1.33f, 1.6f, 1.02f), (1.6f, 1.67f, .66f), (1.67f, 2, 1.1f),
    ];

    // The sides of a boat without planks, for monsters, which are drawn with few triangles.
    static readonly (float Low, float High, float Shade)[] s_plainSides = [(0, 1, .84f), (1, 2, 1.1f)];

    public static List<Polygon> Build(Piece piece)
    {
        var faces = piece.Shape switch
        {
            Shape.Horn => Horn(piece),
            Shape.Panel => Panel(piece),
            Shape.Plate => Plate(piece),
            Shape.Hull => Hull(piece),
            Shape.Keel => Keel(piece),
            _ => Lathe(piece),
        };
        var turn = Turn(piece.Turn);
        foreach (var face in faces)
        {
            for (var i = 0; i < face.Corners.Length; i++)
                face.Corners[i] = Vector3.Transform(face.Corners[i], turn) + piece.Position;
            // A negative height reverses the order of the corners.
            if (piece.Size.Y < 0)
                Array.Reverse(face.Corners);
        }
        return faces;
    }

    /// <summary>A rotation by degrees about z, then y, then x.</summary>
    public static Matrix4x4 Turn(Vector3 degrees)
    {
        var angles = degrees * (MathF.PI / 180);
        return Matrix4x4.CreateRotationZ(angles.Z) * Matrix4x4.CreateRotationY(angles.Y) * Matrix4x4.CreateRotationX(angles.X);
    }

    static List<Polygon> Lathe(Piece piece)
    {
        (float Height, float Radius)[] profile = piece.Shape switch
        {
            Shape.Gem => [(0, .6f), (.5f, 1), (1, .6f)],
            Shape.Bulb => [(0, .55f), (.28f, .98f), (.68f, 1), (1, .5f)],
            Shape.Dome => [(0, 1), (.45f, .86f), (.8f, .52f), (1, 0)],
            _ => [(0, 1), (1, 1)],
        };
        var size = piece.Size;
        // The width of a box is measured between its sides, that of other shapes between their corners.
        var reach = piece.Shape == Shape.Box ? MathF.Sqrt(2) / 2 : .5f;
        var rings = profile.Select(level =>
        {
            var grow = Vector2.Lerp(Vector2.One, piece.Taper, level.Height) * level.Radius;
            return Ring(piece.Sides, (sin, cos) => new Vector3(
                sin * reach * size.X * grow.X + piece.Shift.X * level.Height,
                size.Y * level.Height,
                cos * reach * size.Z * grow.Y + piece.Shift.Y * level.Height));
        }).ToList();
        return Loft(rings, piece);
    }

    static List<Polygon> Horn(Piece piece)
    {
        var size = piece.Size;
        var k = piece.Segments;
        var bend = piece.Bend * MathF.PI / 180;
        var rings = new List<Vector3[]>();
        var centre = Vector3.Zero;
        for (var i = 0; i <= k; i++)
        {
            var angle = bend * i / k;
            var thick = Vector2.Lerp(Vector2.One, piece.Taper, (float)i / k);
            var at = centre;
            rings.Add(Ring(piece.Sides, (sin, cos) =>
            {
                var u = sin * size.X / 2 * thick.X;
                var v = cos * size.Z / 2 * thick.Y;
                return at + new Vector3(u, -v * MathF.Sin(angle), v * MathF.Cos(angle));
            }));
            var middle = bend * (i + .5f) / k;
            centre += new Vector3(0, MathF.Cos(middle), MathF.Sin(middle)) * (size.Y / k);
        }
        return Loft(rings, piece);
    }

    static Vector3[] Ring(int sides, Func<float, float, Vector3> corner)
    {
        var ring = new Vector3[sides];
        for (var k = 0; k < sides; k++)
        {
            var (sin, cos) = MathF.SinCos((k + .5f) * 2 * MathF.PI / sides);
            ring[k] = corner(sin, cos);
        }
        return ring;
    }

    static List<Polygon> Loft(List<Vector3[]> rings, Piece piece)
    {
        var faces = new List<Polygon>();
        var sides = rings[0].Length;
        for (var i = 0; i + 1 < rings.Count; i++)
        {
            for (var k = 0; k < sides; k++)
            {
                var next = (k + 1) % sides;
                Add(faces, rings[i][k], rings[i][next], rings[i + 1][next], rings[i + 1][k]);
            }
        }
        if (piece.NearCap)
            Add(faces, [.. rings[0].AsEnumerable().Reverse()]);
        if (piece.FarCap)
            Add(faces, rings[^1]);
        return faces;
    }

    static List<Polygon> Panel(Piece piece)
    {
        var wide = piece.Size.X / 2;
        var high = piece.Size.Y;
        var far = wide * piece.Taper.X;
        var faces = new List<Polygon>();
        Add(faces, new Vector3(-wide, 0, 0), new(wide, 0, 0),
            new(far + piece.Shift.X, high, piece.Shift.Y), new(-far + piece.Shift.X, high, piece.Shift.Y));
        return faces;
    }

    static List<Polygon> Plate(Piece piece)
    {
        var size = piece.Size;
        var outline = Outlines[piece.Outline].Select(point => new Vector3(point.X * size.X, point.Y * size.Y, 0)).ToArray();
        var faces = new List<Polygon>();
        for (var i = 1; i < outline.Length; i++)
        {
            var a = outline[i];
            var b = outline[i % (outline.Length - 1) + 1];
            Add(faces, outline[0] with { Z = size.Z / 2 }, a, b);
            Add(faces, outline[0] with { Z = -size.Z / 2 }, b, a);
        }
        return faces;
    }

    static List<Polygon> Hull(Piece piece)
    {
        var w = piece.Size.X / 2;
        var h = piece.Size.Y;
        var d = piece.Size.Z;
        var rings = s_stations.Select(s =>
        {
            var bilge = (s.Lift + .52f * (s.Ridge - s.Lift)) * h;
            return new Vector3[]
            {
                new(s.Wide * w, s.Lift * h, s.Z * d), new(.8f * s.Wide * w, bilge, s.Z * d), new(0, s.Ridge * h, s.Z * d),
                new(-.8f * s.Wide * w, bilge, s.Z * d), new(-s.Wide * w, s.Lift * h, s.Z * d),
            };
        }).ToArray();

        var faces = new List<Polygon>();
        for (var i = 0; i + 1 < rings.Length; i++)
        {
            foreach (var (low, high, shade) in piece.Segments == 1 ? s_plainSides : s_planks)
            {
                Vector3[] right = [At(rings[i], low), At(rings[i], high), At(rings[i + 1], high), At(rings[i + 1], low)];
                Add(faces, shade, right);
                // Both sides start at the same corner, so that they split into mirrored triangles.
                Add(faces, shade, [.. new[] { right[0], right[3], right[2], right[1] }.Select(corner => corner with { X = -corner.X })]);
            }
        }
        var stern = rings[0];
        Add(faces, .84f, stern[4], stern[3], stern[1], stern[0]);
        Add(faces, 1.1f, stern[3], stern[2], stern[1]);
        return faces;

        // A point of a cross-section: 0 is the eave, 1 the bilge, 2 the ridge.
        static Vector3 At(Vector3[] ring, float height) => Vector3.Lerp(ring[(int)height], ring[(int)height + 1], height % 1);
    }

    static List<Polygon> Keel(Piece piece)
    {
        var w = piece.Size.X;
        var h = piece.Size.Y;
        var d = piece.Size.Z;
        var faces = new List<Polygon>();
        for (var i = 0; i + 1 < s_stations.Length; i++)
        {
            var a = Line(s_stations[i]);
            var b = Line(s_stations[i + 1]);
            Add(faces, a[0], a[1], b[1], b[0]);
            Add(faces, a[1], a[2], b[2], b[1]);
        }
        return faces;

        Vector3[] Line((float Z, float Wide, float Ridge, float Lift) s) =>
        [
            new(.035f * w, s.Ridge * h - .0315f * w, s.Z * d), new(0, s.Ridge * h + .0315f * w, s.Z * d),
            new(-.035f * w, s.Ridge * h - .0315f * w, s.Z * d),
        ];
    }

    static void Add(List<Polygon> faces, params Vector3[] corners) => Add(faces, 1, corners);

    // Drops duplicate corners, as at the tip of a horn, and faces with fewer than three corners left.
    static void Add(List<Polygon> faces, float shade, params Vector3[] corners)
    {
        var kept = corners.Where((corner, i) => Vector3.DistanceSquared(corner, corners[(i + 1) % corners.Length]) > 1e-9f).ToArray();
        if (kept.Length >= 3)
            faces.Add(new Polygon(kept, shade));
    }
}
