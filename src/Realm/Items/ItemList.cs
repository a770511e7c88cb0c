using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>An item that exists.</summary>
/// <param name="Slot">Where it is worn, -1 for nowhere.</param>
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
        for (var slot = EquipmentType.HELM; slot <= EquipmentType.BOOTS; slot++) Wear(slot, classId);
        var weapon = Wear(EquipmentType.WEAPON_01, classId);
        if (weapon is { Hands: < 2 } || classId == CharacterClass.Elf) Wear(EquipmentType.WEAPON_02, classId);
        return worn;

        ItemInfo? Wear(int slot, byte classId)
        {
            var item = All.FirstOrDefault(item => item.Slot == slot && item.Tier == tier && item.Classes.Contains(classId))
                ?? All.FirstOrDefault(item => item.Slot == slot && item.Classes.Contains(classId));
            if (item is not null) worn.Add(new((byte)slot, item.Id, level));
            return item;
        }
    }
}
