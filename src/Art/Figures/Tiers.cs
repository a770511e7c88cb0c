using System.Numerics;
using Talveria.Art.Models;

namespace Talveria.Art.Figures;

/// <summary>How gear grows: tier 1 is worn and muted, tier 2 has the colours of its class, tier 3 turns its trim into light.</summary>
public static class Tiers
{
    const string Teal = "#5ff0dc";

    /// <summary>An outfit as it looks at a tier. One that names its own colours for tiers keeps them.</summary>
    public static Recipe Apply(Recipe outfit, int tier)
    {
        if (tier == 2 || outfit.Colors.ContainsKey("main" + tier))
            return outfit;
        return outfit.Copy(outfit.Pieces.Select(piece => tier == 1 ? piece with { Color = Muted(outfit, piece.Color) } : Shining(piece)), rename: $"{outfit.Name} {tier}");
    }

    static Piece Shining(Piece piece) => piece.Color switch
    {
        "trim" or "gold" => piece with { Color = Teal, Glow = .45f },
        "glow" => piece with { Color = Teal },
        _ => piece,
    };

    static string Muted(Recipe outfit, string role)
    {
        var (keep, toward) = role switch
        {
            "main" or "accent" => (.55f, "#7d6552"),
            "trim" or "gold" or "brass" => (.25f, "#7a5a44"),
            "metal" => (.3f, "#6d6a70"),
            "shell" or "fur" => (.7f, "#a08e76"),
            _ => (1f, "#000000"),
        };
        if (keep == 1)
            return role;
        var color = Vector3.Lerp(Palette.Linear(toward), Palette.Find(outfit, role), keep);
        return Palette.Hex(color);
    }
}
