using System.Numerics;

namespace Talveria.Art.Models;

/// <summary>The basic shapes of models.</summary>
public enum Shape { Box, Prism, Gem, Bulb, Dome, Horn, Panel, Plate, Hull, Keel }

/// <summary>One line of a recipe: a shape that extends along y from Position, in the space of its bone.</summary>
public sealed record Piece(string Bone, Shape Shape, int Sides, Vector3 Size, Vector3 Position, string Color)
{
    public Vector2 Taper { get; init; } = Vector2.One;
    public Vector2 Shift { get; init; }
    public Vector3 Turn { get; init; }
    public bool NearCap { get; init; } = true;
    public bool FarCap { get; init; } = true;
    public float Glow { get; init; }
    public string Outline { get; init; } = "";
    public float Bend { get; init; }
    public int Segments { get; init; } = 3;
    public bool Mirrored { get; init; }

    /// <summary>The gear tiers that show the piece.</summary>
    public int FromTier { get; init; } = 1;
    public int ToTier { get; init; } = 3;
}

/// <summary>A bone, with its offset from its parent and its rotation in degrees. Size enlarges the pieces on it.</summary>
public sealed record Joint(string Name, string Parent, Vector3 Offset, Vector3 Turn, float Size = 1);

/// <summary>A section of a recipe file: pieces, joints, colours and other settings.</summary>
public sealed class Recipe(string name)
{
    public string Name => name;
    public List<Joint> Joints { get; } = [];
    public List<Piece> Pieces { get; } = [];
    public Dictionary<string, string> Colors { get; } = [];

    /// <summary>The other settings, such as "keep head hair", by their first word.</summary>
    public Dictionary<string, string[]> Settings { get; } = [];

    public float Number(string word, float standard) =>
        Settings.TryGetValue(word, out var values) ? RecipeReader.Number(values[0]) : standard;

    /// <summary>A copy. The given pieces replace its own, and the given colours are added or override its own.</summary>
    public Recipe Copy(IEnumerable<Piece>? pieces = null, IReadOnlyDictionary<string, string>? colors = null, string? rename = null)
    {
        var copy = new Recipe(rename ?? Name);
        copy.Joints.AddRange(Joints);
        copy.Pieces.AddRange(pieces ?? Pieces);
        foreach (var (word, values) in Settings)
            copy.Settings[word] = values;
        foreach (var (role, color) in Colors)
            copy.Colors[role] = color;
        foreach (var (role, color) in colors ?? new Dictionary<string, string>())
            copy.Colors[role] = color;
        return copy;
    }
}
