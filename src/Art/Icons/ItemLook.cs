using Talveria.Art.Figures;
using Talveria.Art.Models;

namespace Talveria.Art.Icons;

/// <summary>An icon's drawing and tint. The tint is a row of Tints.txt, two colours as "#body/#fittings", or "-" for the drawing's own.</summary>
public readonly record struct Look(string Drawing, string Tint, int Tier = 2);

/// <summary>Finds the icon of any item id, by the rules of Icons/Items.txt.</summary>
public static class ItemLook
{
    static readonly Dictionary<string, string[]> s_rules = Source.Rows("Icons/Items.txt").ToDictionary(row => row[0], row => row[1..]);
    static readonly Dictionary<int, ItemEntry> s_known = ItemEntry.All.ToDictionary(item => item.Id);

    /// <summary>The number of item groups that have icons.</summary>
    public const int Groups = 20;
    public const int GroupSize = 512;

    public static Look Of(int id)
    {
        var item = s_known.GetValueOrDefault(id);
        var rule = s_rules.GetValueOrDefault($"{id}") ?? RuleOf(item) ?? s_rules[$"group {id / GroupSize}"];
        // An id without a row in Recipes/Items.txt gets a tier from its number.
        var tier = item?.Tier ?? id % 3 + 1;
        var tint = rule.Length > 1 ? rule[Math.Min(tier, rule.Length - 1)] : null;
        if (tint?.Contains('/') == false) return new(rule[0], tint, tier);
        // Without a tint, or with one such as "metal/trim", the colours come from the item's model. Only rules for known items do that.
        return new(rule[0], string.Join('/', Gear.ColorsOf(item!, tint).Select(Palette.Hex)), tier);
    }

    static string[]? RuleOf(ItemEntry? item)
    {
        if (item is null) return null;
        return s_rules.GetValueOrDefault($"{item.Model} {item.Slot}") ?? s_rules.GetValueOrDefault(item.Model);
    }
}
