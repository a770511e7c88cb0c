/*
 * Compares a table of materials with what a player holds and gives only the difference, so running
 * a command twice does not double the supply. Both commands share TopUp and differ only in the
 * part of the table that they pass.
 */
using Talveria.Client.Items;

namespace Talveria.Realm;

/// <summary>Gives players the materials for all recipes, through #materials and #hero.</summary>
sealed class MaterialAnswers : Answers
{
    /// <param name="IsOrdinary">Whether #hero gives the material too.</param>
    sealed record Material(Thing Thing, bool IsOrdinary);

    static readonly List<Material> s_materials = Catalogue.Read<Material>("Materials");

    public MaterialAnswers(PracticeRealm realm) : base(realm)
    {
        OnHeroCommand(static player => TopUp(player, s_materials.Where(static material => material.IsOrdinary)), HookOrder.Last);
        Command("materials", T("fills your bag with what the craftspeople ask for"), static (player, _) => TopUp(player, s_materials));
    }

    static void TopUp(Session player, IEnumerable<Material> materials)
    {
        var carried = player.Bags.In(StorageType.Inventory).ConvertAll(static one => one.Thing);
        // Asks only for the shortfall: of 30 wanted with 12 held, 18 are given, and with 30 or
        // more held the entry drops out.
        var lacking = materials.Select(static material => material.Thing)
            .Select(thing => thing with { Count = thing.Count - Held(thing) })
            .Where(static thing => thing.Count > 0).ToList();
        player.GiveOrExplain(lacking, addsPages: true);

        // Pieces above the wanted level count too, lower ones do not.
        long Held(Thing thing) => thing.IsCurrency ? player.Purse[thing.Id]
            : carried.Where(one => one.Id == thing.Id && one.Level >= thing.Level).Sum(static one => one.Count);
    }
}
