using Talveria.Client.World;
using static Talveria.Client.Items.ItemChainedFlag;
using static Talveria.Client.World.EquipmentType;

namespace Talveria.Client.Items;

/// <summary>The equipment of the player's character, and the bonuses that depend on several items.</summary>
public sealed partial class WardrobeManager() : StorageManager(maxItems: 16)
{
    public static WardrobeManager Instance { get; } = new();

    public static Signal<int, Item> OnItemUpdateEvent => Instance.OnItemUpdate;
    public static Signal<int> OnItemRemoveEvent => Instance.OnItemRemove;
    public static Signal<int, bool> OnItemBusyEvent => Instance.OnItemBusy;

    /// <summary>An item was equipped, changed or removed.</summary>
    public static Signal OnItemChangeEvent => Instance.OnItemChange;

    /// <summary>The slot for equipping an item, even if it is occupied; -1 if the item can't be equipped right now.</summary>
    public int GetEquipSlot(Item? item)
    {
        if (item is not { IsWearable: true } || !item.IsAvailable()) return -1;
        var slot = item.SlotId switch
        {
            WEAPON_01 when IsOnlyFirstTaken(WEAPON_01, WEAPON_02) && FitsSecondHand(item) => WEAPON_02,
            RING_01 when IsOnlyFirstTaken(RING_01, RING_02) => RING_02,
            var own => own,
        };
        // An empty slot can be busy because another item moves there. The server then swaps the two.
        return GetItem(slot) is not null && IsBusy(slot) ? -1 : slot;
    }

    bool IsOnlyFirstTaken(int first, int second) => IsTaken(first) && !IsTaken(second);

    /// <summary>Whether a weapon can be used in the second hand.</summary>
    static bool FitsSecondHand(Item weapon)
    {
        // A pickaxe only works in the first hand.
        if (weapon.Id == Item.PandoraPickaxe) return false;
        if (CharacterManager.ClassData.Id == CharacterClass.IllusionKnight || weapon.HasChainedId(TWO_HAND)) return false;
        return weapon.Kind2 switch
        {
            ItemKind2.SCEPTER or ItemKind2.SPEAR or ItemKind2.BOW or ItemKind2.CROSSBOW or ItemKind2.STICK or ItemKind2.ORB => false,
            ItemKind2.STAFF => CharacterManager.ClassData.Id == CharacterClass.MagicGladiator,
            _ => true,
        };
    }

    // Sets and pairs

    /// <summary>The number of different equipped pieces of a set.</summary>
    public int GeSetCount(int setId) => PiecesOf(setId).DistinctBy(static item => item.Id).Count();
    public bool IsSetItem(ushort itemId, int setId) => PiecesOf(setId).Any(item => item.Id == itemId);
    public int GetSetOptionValue(int setId, int optionId) => PiecesOf(setId).Sum(item => item.GetSetOptionValue(optionId));

    IEnumerable<Item> PiecesOf(int setId) => GetItems().Values.Where(item => item.SetOptionId == setId);

    /// <summary>Whether two earrings of the same group are equipped and neither is worn out.</summary>
    public bool IsEarringBonus() => EarringGroup(EARRING_R) is { } group && group == EarringGroup(EARRING_L);

    byte? EarringGroup(int slot) => GetItem(slot) is { Durability: > 0 } item ? DatabaseManager.GetItemEarring(item.Id)?.Group : null;

    /// <summary>The character's element, which is that of its pentagram; 0 for none.</summary>
    public byte GetElementalAttribute()
    {
        var element = GetItem(PENTAGRAM)?.ElementalAttribute ?? ElementAttributeType.NONE;
        return ElementAttributeType.Is(element) ? element : ElementAttributeType.NONE;
    }

    /// <summary>Requests the repair of items that coins can pay for and that have at most this percentage of durability left.</summary>
    public void AutoRepair(int percent)
    {
        for (var slot = 0; slot < MaxItems; slot++)
        {
            if (GetItem(slot) is not { RepairItem.Id: Item.Zen } item) continue;
            if (item.DurabilityPercent > percent || AutoRepairs.Contains(slot)) continue;
            AutoRepairs.Add(slot);
            Sender.SendItemRepair(StorageType.Wardrobe, slot, amount: 0, isManual: false);
        }
    }
}
