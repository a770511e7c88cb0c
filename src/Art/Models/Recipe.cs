using System.Numerics;

namespace Talveria.Art.Models;

/// <summary>The bodies of which models are put together.</summary>
public enum Shape { Box, Prism, Gem, Bulb, Dome, Horn, Panel, Plate, Hull, Keel }

/// <summary>One line of a recipe: a shape, grown along y from its near end, which is measured from the joint of its bone.</summary>
public sealed record Piece(string Bone, Shape Shape, int Sides, Vector3 Size, Vector3 At, string Color)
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

/// <summary>A bone, where it stands from its parent, and how it is turned.</summary>
public sealed record Joint(string Name, string Parent, Vector3 Offset, Vector3 Turn);

/// <summary>A named text of a recipe file: pieces, joints, colours and whatever words its reader asks for.</summary>
public sealed class Recipe(string name)
{
    public string Name => name;
    public List<Joint> Joints { get; } = [];
    public List<Piece> Pieces { get; } = [];
    public Dictionary<string, string> Colors { get; } = [];

    /// <summary>Lines that begin with another word, such as "keep head hair", by that word.</summary>
    public Dictionary<string, string[]> Words { get; } = [];

    public float Number(string word, float standard) =>
        Words.TryGetValue(word, out var values) ? RecipeReader.Number(values[0]) : standard;

    /// <summary>A copy under the same or another name, with other pieces and with colours laid over its own.</summary>
    public Recipe Copy(IEnumerable<Piece>? pieces = null, IReadOnlyDictionary<string, string>? colors = null, string? rename = null)
    {
        var copy = new Recipe(rename ?? Name);
        copy.Joints.AddRange(Joints);
        copy.Pieces.AddRange(pieces ?? Pieces);
        foreach (var (word, values) in Words)
            copy.Words[word] = values;
        foreach (var (role, color) in Colors)
            copy.Colors[role] = color;
        foreach (var (role, color) in colors ?? new Dictionary<string, string>())
            copy.Colors[role] = color;
        return copy;
    }
}
