using Talveria.Art.Figures;
using Talveria.Art.Models;

namespace Talveria.Art.Icons;

/// <summary>A drawing and the tints that are put into it: a set of Tints.txt, or two colours as "#body/#fittings".</summary>
public readonly record struct Look(string Drawing, string Tint, int Tier = 2);

/// <summary>Leads from every item id to a drawing, by the rules of Icons/Items.txt.</summary>
public static class ItemLook
{
    static readonly Dictionary<string, string[]> s_rules = Source.Rows("Icons/Items.txt").ToDictionary(row => row[0], row => row[1..]);
    static readonly Dictionary<int, ItemEntry> s_known = ItemEntry.All.ToDictionary(item => item.Id);

    /// <summary>How many groups of items have icons.</summary>
    public const int Groups = 20;
    public const int GroupSize = 512;

    public static Look Of(int id)
    {
        var item = s_known.GetValueOrDefault(id);
        var rule = s_rules.GetValueOrDefault($"{id}") ?? RuleOf(item) ?? s_rules[$"group {id / GroupSize}"];
        // An id without a row in Recipes/Items.txt takes its tier from its number.
        var tier = item?.Tier ?? id % 3 + 1;
        var tint = rule.Length > 1 ? rule[Math.Min(tier, rule.Length - 1)] : null;
        if (tint?.Contains('/') == false) return new(rule[0], tint, tier);
        // Only rules for known items take the colours from a model.
        return new(rule[0], string.Join('/', Gear.ColorsOf(item!, tint).Select(Palette.Hex)), tier);
    }

    static string[]? RuleOf(ItemEntry? item)
    {
        if (item is null) return null;
        return s_rules.GetValueOrDefault($"{item.Model} {item.Slot}") ?? s_rules.GetValueOrDefault(item.Model);
    }
}
