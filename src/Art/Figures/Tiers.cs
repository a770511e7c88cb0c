using System.Numerics;
using Talveria.Art.Models;

namespace Talveria.Art.Figures;

/// <summary>Changes the colours of gear by tier: tier 1 is faded and has dull fittings, tier 3 has glowing trim.</summary>
public static class Tiers
{
    const string Teal = "#5ff0dc", Bronze = "#b07c48";

    static readonly string[] s_fittings = ["trim", "gold"];

    static readonly Vector3 s_driftwood = Palette.Linear("#6a5444");

    /// <summary>Whether a role is the colour of fittings.</summary>
    public static bool IsFitting(string role) => role == "glow" || s_fittings.Contains(role);

    /// <summary>An outfit with the colours of a tier. If its recipe has colours for the tier, its fittings don't change.</summary>
    public static Recipe Apply(Recipe outfit, int tier) => FadeFirstTier(Fit(outfit, tier), tier);

    /// <summary>Fades gear of tier 1, or it would look like tier 2. Glowing parts, skin, hair and eyes don't fade.</summary>
    public static Recipe FadeFirstTier(Recipe recipe, int tier)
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
        // Beasts caches models by name, so every tier needs its own name.
        var name = $"{outfit.Name} {tier}";
        var fittings = s_fittings.Where(role => outfit.Pieces.Any(piece => piece.Color == role));
        if (tier == 1) return outfit.Copy(colors: fittings.ToDictionary(role => role, Dulled), rename: name);
        var shining = outfit.Pieces.Select(piece => s_fittings.Contains(piece.Color) ? piece with { Glow = .45f } : piece);
        return outfit.Copy(shining, fittings.Append("glow").ToDictionary(role => role, _ => Teal), name);

        string Dulled(string role) => Palette.Hex(Vector3.Lerp(Palette.Find(outfit, role), Palette.Linear(Bronze), .35f));
    }
}
