using Talveria.Client.Items;
using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>A row of the item list.</summary>
/// <param name="Slot">The slot in which it is worn; -1 for none.</param>
/// <param name="Kind">One of <see cref="ItemKind2"/>, or 0 if the code does not need the kind.</param>
/// <param name="Hands">The number of hands that a weapon takes.</param>
/// <param name="Tier">How good it is, from 1 to 3.</param>
/// <param name="Classes">The classes that can wear it; empty for all.</param>
public sealed record ItemInfo(ushort Id, string Name, int Slot, byte Kind, int Hands, int Tier, byte[] Classes)
{
    public bool Fits(byte classId) => Classes.Length == 0 || Classes.Contains(classId);
}

/// <summary>All items, from the table that is also used to generate their icons and models.</summary>
public static class ItemList
{
    public static IReadOnlyList<ItemInfo> All { get; } = Catalogue.Read<ItemInfo>("Items");

    static readonly Dictionary<ushort, ItemInfo> s_byId = All.ToDictionary(static item => item.Id);

    public static ItemInfo? Find(ushort id) => s_byId.GetValueOrDefault(id);

    /// <summary>A full set of armour and weapons for a class.</summary>
    /// <param name="tier">1 to 3.</param>
    public static List<Worn> Outfit(byte classId, int tier, byte level = 0)
    {
        var worn = new List<Worn>();
        for (var slot = EquipmentType.HELM; slot <= EquipmentType.BOOTS; slot++) Wear(slot, Choose(slot));
        var weapon = Choose(EquipmentType.WEAPON_01);
        Wear(EquipmentType.WEAPON_01, weapon);
        if (weapon is { Kind: ItemKind2.SHORT_SWORD }) Wear(EquipmentType.WEAPON_02, weapon);
        else if (weapon is { Hands: < 2 } or { Kind: ItemKind2.BOW }) Wear(EquipmentType.WEAPON_02, Choose(EquipmentType.WEAPON_02));
        return worn;

        // Prefers the tier first, then items for this class only. Excludes the raven (kind 0), which shares the slot of the second weapon.
        ItemInfo? Choose(int slot) => All
            .Where(item => item.Slot == slot && item.Classes.Contains(classId) && (slot != EquipmentType.WEAPON_02 || item.Kind != 0))
            .MinBy(item => (item.Tier != tier, item.Classes.Length > 1));

        void Wear(int slot, ItemInfo? item)
        {
            if (item is not null) worn.Add(new((byte)slot, item.Id, level));
        }
    }
}
