namespace Talveria.Client.Items;

/// <summary>The companions' storage; its first slots hold those that are out, one of each type.</summary>
public sealed partial class TovraManager() : StorageManager(maxItems: 30, initialExpansionSlot: TYPES, Channels.TovraExpansionBagSelect)
{
    /// <summary>How many types of tovras there are, and so how many can be out at once.</summary>
    public const int TYPES = 3;

    /// <summary>What a type of tovra is for; the plain one has no name.</summary>
    public static Caption NameOf(int type) => type switch
    {
        1 => T(1636, "Tovra for the road"),
        2 => T(1635, "Tovra for the fight"),
        _ => default,
    };

    static readonly SortedList<byte, Item> s_materials = [];

    [Wakes]
    static void Init()
    {
        Game.OnRestart(s_materials.Clear);
        PacketReceiver.Claim(PacketCode.TOVRA_MATERIALS, HandleMaterials);
    }

    public static TovraManager Instance { get; } = new();

    public static Signal<int, Item> OnItemUpdateEvent => Instance.OnItemUpdate;
    public static Signal<int> OnItemRemoveEvent => Instance.OnItemRemove;
    public static Signal<int, bool> OnItemBusyEvent => Instance.OnItemBusy;
    public static Signal OnExpansionUpdateEvent => Instance.OnExpansionUpdate;

    /// <summary>What companions are raised with, by the server's key. It outlives scenes.</summary>
    public static IReadOnlyDictionary<byte, Item> MaterialList => s_materials;
    public static Signal<byte, Item> MaterialEvent { get; } = new();

    /// <summary>Where a companion of a type lies while it is out, or -1. The slots are in the reverse order of the types.</summary>
    public static int GetEquipmentSlot(int type) => type is >= 0 and < TYPES ? TYPES - 1 - type : -1;

    /// <summary>Where a companion goes when it is called out, or sent back; -1 when there is no such place.</summary>
    public int GetOtherSlot(int slot)
    {
        if (GetItem(slot) is not { } item) return -1;
        return slot < TYPES ? GetFreeSlot() : GetEquipmentSlot(item.TovraType);
    }

    /// <summary>Has the companions repaired that are out and have no more than so many percent left.</summary>
    public void AutoRepair(int percent)
    {
        for (var slot = 0; slot < TYPES; slot++)
        {
            if (GetItem(slot) is not { } item || item.Durability >= item.MaxDurability) continue;
            if (IsBusy(slot) || item.DurabilityPercent > percent || AutoRepairs.Contains(slot)) continue;
            AutoRepairs.Add(slot);
            SetBusy(slot, true);
            // The mark behind the slot says that the player has not asked for this repair.
            OutPacket.Create(PacketCode.PET_REPAIR).AddUInt8((byte)slot).AddBool(true).Send();
        }
    }

    static void HandleMaterials(InPacket packet)
    {
        s_materials.Clear();
        foreach (var (key, item) in packet.List(packet.GetUInt8(), static p => (p.GetUInt8(), p.GetItem())))
        {
            s_materials[key] = item;
            MaterialEvent.Invoke(key, item);
        }
    }
}
