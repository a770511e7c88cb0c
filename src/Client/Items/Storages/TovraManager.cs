namespace Talveria.Client.Items;

/// <summary>The storage of tovras, which are companions. Its first slots contain the active ones, one of each type.</summary>
public sealed partial class TovraManager() : StorageManager(maxItems: 30, initialExpansionSlot: TYPES, Channels.TovraExpansionBagSelect)
{
    /// <summary>The number of tovra types, and so of tovras that can be active at once.</summary>
    public const int TYPES = 3;

    /// <summary>The name of a tovra type; empty for the basic one.</summary>
    public static Caption NameOf(int type) => type switch
    {
        1 => T(1636, "Tovra for the road"),
        2 => T(1635, "Tovra for the fight"),
        _ => default,
    };

    static readonly SortedList<byte, Item> s_materials = [];

    [RunAtStart]
    static void Init()
    {
        Game.OnRestart(s_materials.Clear);
        PacketReceiver.RegisterHandler(PacketCode.TOVRA_MATERIALS, HandleMaterials);
    }

    public static TovraManager Instance { get; } = new();

    public static Signal<int, Item> OnItemUpdateEvent => Instance.OnItemUpdate;
    public static Signal<int> OnItemRemoveEvent => Instance.OnItemRemove;
    public static Signal<int, bool> OnItemBusyEvent => Instance.OnItemBusy;
    public static Signal OnExpansionUpdateEvent => Instance.OnExpansionUpdate;

    /// <summary>The materials for raising tovras, by their position in the window. They are kept across scenes.</summary>
    public static IReadOnlyDictionary<byte, Item> MaterialList => s_materials;
    public static Signal<byte, Item> MaterialEvent { get; } = new();

    /// <summary>The slot of an active tovra by its type, or -1. The slots are in the reverse order of the types.</summary>
    public static int GetEquipmentSlot(int type) => type is >= 0 and < TYPES ? TYPES - 1 - type : -1;

    /// <summary>The slot to which a tovra moves when it is activated or deactivated; -1 if there is none.</summary>
    public int GetOtherSlot(int slot)
    {
        if (GetItem(slot) is not { } item) return -1;
        return slot < TYPES ? GetFreeSlot() : GetEquipmentSlot(item.TovraType);
    }

    /// <summary>Requests the repair of active tovras that have at most this percentage of durability left.</summary>
    public void AutoRepair(int percent)
    {
        for (var slot = 0; slot < TYPES; slot++)
        {
            if (GetItem(slot) is not { } item || item.Durability >= item.MaxDurability) continue;
            if (IsBusy(slot) || item.DurabilityPercent > percent || AutoRepairs.Contains(slot)) continue;
            AutoRepairs.Add(slot);
            SetBusy(slot, true);
            // The flag after the slot marks the repair as automatic.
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
