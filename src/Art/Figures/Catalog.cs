using Talveria.Art.Models;

namespace Talveria.Art.Figures;

/// <summary>A row of Items.txt.</summary>
public sealed record ItemEntry(int Id, string Name, int Slot, int Kind, int Hands, int Tier, int[] Classes, string Model)
{
    /// <summary>Equipment slots.</summary>
    public const int RightHand = 0, LeftHand = 1, Helm = 2, Boots = 6, Wings = 7;

    const int ClassCount = 14;

    public static readonly ItemEntry[] All = [.. Source.Rows("Recipes/Items.txt").Select(row => new ItemEntry(
        int.Parse(row[0]), row[1], int.Parse(row[2]), int.Parse(row[3]), int.Parse(row[4]), int.Parse(row[5]),
        row[6] == "*" ? [.. Enumerable.Range(0, ClassCount)] : [.. row[6].Split(',').Select(int.Parse)], row[7]))];

    public bool IsArmour => Slot is >= Helm and <= Boots;

    /// <summary>False for items that have only an icon.</summary>
    public bool HasModel => Model is not ("-" or "potion");
}

/// <summary>A row of Bestiary.txt.</summary>
public sealed record Creature(int Id, string Name, string Kind, string Model, float Size, IReadOnlyDictionary<string, string> Colors)
{
    public static readonly Creature[] All = [.. Source.Rows("Recipes/Bestiary.txt").Select(row => new Creature(
        int.Parse(row[0]), row[1], row[2], row[3], RecipeReader.Number(row[4]), Palette.Pairs(row.ElementAtOrDefault(5) ?? "")))];

    public bool IsNpc => Kind == "npc";
}

/// <summary>The bundle names of creatures, classes and items. The game derives them in the same way.</summary>
public static class Catalog
{
    /// <summary>The version of all models.</summary>
    public const int Version = 1;

    public static string CreatureBundle(int id) => $"m_{Version}_{id / 10}";

    public static string ClassBundle(int characterClass, int rank) => $"c{Version}{characterClass}{rank}";

    /// <summary>The bundle of an item model: the first three letters of its name, its number divided by ten, and its length.</summary>
    public static string ItemBundle(string model)
    {
        var part = model[..Math.Min(3, model.Length)];
        var digits = string.Concat(model.SkipWhile(letter => !char.IsAsciiDigit(letter)).TakeWhile(char.IsAsciiDigit));
        if (int.TryParse(digits, out var number))
            part += $"_{number / 10}";
        return $"i_{Version}_{part.ToLowerInvariant()}_{model.Length}";
    }
}
