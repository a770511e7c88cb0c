using System.Numerics;
using Talveria.Art.Models;

namespace Talveria.Art.Figures;

/// <summary>How gear grows: every tier has the colours of its class; tier 1 has plain fittings, tier 3 turns its trim into light.</summary>
public static class Tiers
{
    const string Teal = "#5ff0dc", Bronze = "#b07c48";

    static readonly string[] s_fittings = ["trim", "gold"];

    /// <summary>An outfit as it looks at a tier. One that names its own colours for tiers keeps them.</summary>
    public static Recipe Apply(Recipe outfit, int tier)
    {
        if (tier == 2 || outfit.Colors.ContainsKey("main" + tier))
            return outfit;
        var name = $"{outfit.Name} {tier}";
        var fittings = s_fittings.Where(role => outfit.Pieces.Any(piece => piece.Color == role));
        return tier == 1
            ? outfit.Copy(colors: fittings.ToDictionary(role => role, Dulled), rename: name)
            : outfit.Copy(outfit.Pieces.Select(piece => s_fittings.Contains(piece.Color) ? piece with { Glow = .45f } : piece),
                fittings.Append("glow").ToDictionary(role => role, _ => Teal), name);

        string Dulled(string role) => Palette.Hex(Vector3.Lerp(Palette.Find(outfit, role), Palette.Linear(Bronze), .35f));
    }
}
