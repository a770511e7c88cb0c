using Talveria.Art.Figures;
using Talveria.Art.Models;

namespace Talveria.Art.Icons;

/// <summary>A drawing and the tints that are put into it: a set of Tints.txt, or two colours as "#body/#fittings".</summary>
public readonly record struct Look(string Drawing, string Tint, int Tier = 2);

/// <summary>Leads from every item id to a drawing, by the rules of Items.txt.</summary>
public static class ItemLook
{
    static readonly Dictionary<string, string[]> s_rules = Source.Rows("Icons/Items.txt").ToDictionary(row => row[0], row => row[1..]);
    static readonly Dictionary<int, ItemEntry> s_known = ItemEntry.All.ToDictionary(item => item.Id);

    /// <summary>How many groups have icons, and how many ids each holds.</summary>
    public const int Groups = 20, GroupSize = 512;

    public static Look Of(int id)
    {
        var item = s_known.GetValueOrDefault(id);
        var rule = s_rules.GetValueOrDefault($"{id}")
            ?? (item is null ? null : s_rules.GetValueOrDefault($"{item.Model} {item.Slot}") ?? s_rules.GetValueOrDefault(item.Model))
            ?? s_rules[$"group {id / GroupSize}"];

        // What nobody has written down yet takes its tier from its number.
        var tier = item?.Tier ?? id % 3 + 1;
        var tint = rule.Length > 1 ? rule[Math.Min(tier, rule.Length - 1)] : null;
        return new(rule[0], tint?.Contains('/') == false ? tint : string.Join('/', Gear.ColorsOf(item!, tint).Select(Palette.Hex)), tier);
    }
}
