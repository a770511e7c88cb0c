using Talveria.Client.Items;

namespace Talveria.Client.World;

/// <summary>A marked place on the world map, such as a hunting ground.</summary>
public readonly record struct WorldSpot(float X, float Y, byte Type)
{
    public static WorldSpot Read(InPacket p) => new(p.GetFloat(), p.GetFloat(), p.GetUInt8());
}

/// <summary>The potion bar, and the marked places of a map.</summary>
partial class CharacterManager
{
    /// <summary>The value of <see cref="WorldSpot"/> until the server has sent the places of a map.</summary>
    const ushort NO_MAP = ushort.MaxValue;

    static readonly SortedList<int, Item> s_potionBinds = [];
    static bool s_arePotionBindsLoaded;

    /// <summary>The potions in the bar have changed.</summary>
    public static Signal OnInitPotionBind { get; } = new();

    /// <summary>The number of potions left may have changed.</summary>
    public static Signal UpdatePotionBindEvent { get; } = new();

    public static Item? GetItemBind(int slot) => s_potionBinds.GetValueOrDefault(slot);

    public static bool IsItemBind(ushort itemId)
    {
        for (var i = 0; i < s_potionBinds.Count; i++)
            if (s_potionBinds.GetValueAtIndex(i).Id == itemId) return true;
        return false;
    }

    public static void UpdatePotionBind() => UpdatePotionBindEvent.Invoke();

    public static void UseBindItem(int slot)
    {
        if (GetItemBind(slot) is { } item) UserManager.SearchItemAndUse(item.Id);
    }

    /// <summary>Puts an item into a slot of the potion bar, or clears the slot. Does nothing until the server has sent the bar.</summary>
    public static void SetBindPotion(int slot, Item? item)
    {
        if (!s_arePotionBindsLoaded || GetItemBind(slot)?.Id == item?.Id) return;
        if (item is null) s_potionBinds.Remove(slot);
        else s_potionBinds[slot] = item;

        var packet = OutPacket.Create(PacketCode.POTION_BIND).AddUInt8((byte)s_potionBinds.Count);
        foreach (var (place, bound) in s_potionBinds) packet.AddUInt8((byte)place).AddUInt16(bound.Id);
        packet.Send();
        OnInitPotionBind.Invoke();
    }

    static void HandlePotionBind(InPacket packet)
    {
        s_potionBinds.Clear();
        foreach (var (slot, item) in packet.List(packet.GetUInt8(), static p => (p.GetUInt8(), p.GetItem())))
            if (item.IsItem()) s_potionBinds.TryAdd(slot, item);
        s_arePotionBindsLoaded = true;
        OnInitPotionBind.Invoke();
    }

    static void ClearPotionBinds()
    {
        s_potionBinds.Clear();
        s_arePotionBindsLoaded = false;
    }

    // Marked places

    /// <summary>The marked places of the map in <see cref="WorldSpot"/>.</summary>
    public static IReadOnlyList<WorldSpot> WorldSpotList { get; private set; } = [];

    /// <summary>The map of <see cref="WorldSpotList"/>.</summary>
    public static ushort WorldSpot { get; private set; }

    public static Signal UpdateWorldSpotEvent { get; } = new();

    public static void SendWorldSpot(ushort map) => OutPacket.Create(PacketCode.WORLD_SPOT).AddUInt16(map).Send();

    static void HandleWorldSpot(InPacket packet)
    {
        WorldSpot = packet.GetUInt16();
        WorldSpotList = packet.ReadToEnd(World.WorldSpot.Read);
        UpdateWorldSpotEvent.Invoke();
    }

    static void ClearWorldSpots()
    {
        WorldSpot = NO_MAP;
        WorldSpotList = [];
    }
}
