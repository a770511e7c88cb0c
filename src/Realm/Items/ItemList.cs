using Talveria.Client.Items;
using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>An item that exists.</summary>
/// <param name="Slot">Where it is worn, -1 for nowhere.</param>
/// <param name="Kind">One of <see cref="ItemKind2"/>, or 0 for what the code need not tell apart.</param>
/// <param name="Hands">How many a weapon takes.</param>
/// <param name="Tier">How good it is, from 1 to 3.</param>
/// <param name="Classes">The classes that may wear it; empty for all.</param>
public sealed record ItemInfo(ushort Id, string Name, int Slot, byte Kind, int Hands, int Tier, byte[] Classes)
{
    public bool Fits(byte classId) => Classes.Length == 0 || Classes.Contains(classId);
}

/// <summary>All items, from the same table that their pictures and models are made from.</summary>
public static class ItemList
{
    public static IReadOnlyList<ItemInfo> All { get; } = Catalogue.Read<ItemInfo>("Items");

    static readonly Dictionary<ushort, ItemInfo> s_byId = All.ToDictionary(static item => item.Id);

    public static ItemInfo? Find(ushort id) => s_byId.GetValueOrDefault(id);

    /// <summary>What a character of a class wears from head to foot, with its weapons in hand.</summary>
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

        // The tier counts first, then whether it is made for this class alone. The raven takes a hand's slot, but is not held.
        ItemInfo? Choose(int slot) => All
            .Where(item => item.Slot == slot && item.Classes.Contains(classId) && (slot != EquipmentType.WEAPON_02 || item.Kind != 0))
            .MinBy(item => (item.Tier != tier, item.Classes.Length > 1));

        void Wear(int slot, ItemInfo? item)
        {
            if (item is not null) worn.Add(new((byte)slot, item.Id, level));
        }
    }
}
