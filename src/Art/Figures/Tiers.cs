using System.Numerics;
using Talveria.Art.Models;

namespace Talveria.Art.Figures;

/// <summary>How gear grows beside its shape: tier 1 is weathered and has plain fittings, tier 3 turns its trim into light.</summary>
public static class Tiers
{
    const string Teal = "#5ff0dc", Bronze = "#b07c48";

    static readonly string[] s_fittings = ["trim", "gold"];

    static readonly Vector3 s_driftwood = Palette.Linear("#6a5444");

    /// <summary>Whether a role colours the trim of a thing.</summary>
    public static bool IsFitting(string role) => role == "glow" || s_fittings.Contains(role);

    /// <summary>An outfit as it looks at a tier. One that names colours for the tier keeps its fittings.</summary>
    public static Recipe Apply(Recipe outfit, int tier) => Weather(Fit(outfit, tier), tier);

    /// <summary>Fades the plainest gear, or it would be taken for the next better one. What shines doesn't fade, nor does its wearer.</summary>
    public static Recipe Weather(Recipe recipe, int tier)
    {
        if (tier != 1) return recipe;
        var roles = recipe.Pieces.Select(piece => piece.Color).Where(role => role is not ("skin" or "hair" or "eye" or "glow")).Distinct();
        // "main1" is the main colour at tier 1 only.
        return recipe.Copy(colors: roles.ToDictionary(role => role + 1, Faded));

        string Faded(string role) => Palette.Hex(Vector3.Lerp(Palette.Find(recipe, role, 1), s_driftwood, .24f));
    }

    static Recipe Fit(Recipe outfit, int tier)
    {
        // Recipes have the colours of tier 2.
        if (tier == 2 || outfit.Colors.ContainsKey("main" + tier))
            return outfit;
        // Beasts are baked once for each name, so every tier needs its own.
        var name = $"{outfit.Name} {tier}";
        var fittings = s_fittings.Where(role => outfit.Pieces.Any(piece => piece.Color == role));
        if (tier == 1) return outfit.Copy(colors: fittings.ToDictionary(role => role, Dulled), rename: name);
        var shining = outfit.Pieces.Select(piece => s_fittings.Contains(piece.Color) ? piece with { Glow = .45f } : piece);
        return outfit.Copy(shining, fittings.Append("glow").ToDictionary(role => role, _ => Teal), name);

        string Dulled(string role) => Palette.Hex(Vector3.Lerp(Palette.Find(outfit, role), Palette.Linear(Bronze), .35f));
    }
}
