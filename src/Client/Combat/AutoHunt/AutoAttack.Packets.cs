/*
 * Keeps the settings of the hunt in static properties and moves them between client and server.
 * HandleData fills them from a packet and then raises OnData, SaveData writes the player's choices
 * in a matching order, and ResetSettings restores defaults without raising OnData. The four table
 * indexes turn into usable ranges, times and target types through the Get methods. IsLootable
 * weighs the loot flags, the quality flags and the item list for a single item.
 */
using System.Numerics;
using Talveria.Client.Items;
using Talveria.Client.Map;
using Talveria.Client.World;
using static Talveria.Client.Combat.AutoAttackFlag;

namespace Talveria.Client.Combat;

// The settings of auto hunt, and the packets that carry them
partial class AutoAttack
{
    /// <summary>How many skills, buffs and items the player can choose. All skills but the main one have conditions.</summary>
    public const int MaxSkill = 5, MaxBuff = 5, MaxBuffItem = 5, MaxSkillData = 4;

    // These four are indexes into the tables of AutoAttackSettings.
    public static byte AttackRange { get; set; }
    public static byte ReturnToOriginalPositionTime { get; set; }
    public static byte TargetType { get; set; }
    public static byte LootRange { get; set; }

    public static bool RegularAttack { get; set; }
    public static bool AutoPetChange { get; set; }

    /// <summary>Only the server reads this setting.</summary>
    public static bool ReturnToSpot { get; set; }

    // Whether the hunt may use elite potions.
    public static bool UseEliteHP { get; set; }
    public static bool UseEliteMP { get; set; }

    // Below these percentages the hunt uses potions, repairs or heals; 0 means never.
    public static byte UsePotionPercent { get; set; }
    public static byte AutoRepairPercent { get; set; }
    public static byte AutoRepairPetPercent { get; set; }
    public static byte AutoHealingPercent { get; set; }
    public static byte AutoPartyHealingPercent { get; set; }

    /// <summary>The main skill, then those with conditions; 0 means none.</summary>
    public static ushort[] Skill { get; } = new ushort[MaxSkill];
    /// <summary>
    /// Entry k belongs to Skill[k + 1], because the main skill has no conditions: SkillData[0] goes
    /// with Skill[1], SkillData[3] with Skill[4].
    /// </summary>
    public static AutoAttackSkill[] SkillData { get; } = new AutoAttackSkill[MaxSkillData];
    public static ushort[] Buff { get; } = new ushort[MaxBuff];
    /// <summary>
    /// Null marks an empty place, which SaveData sends as Item.Empty.
    /// </summary>
    public static Item?[] BuffItem { get; } = new Item?[MaxBuffItem];

    /// <summary>How many seconds the server's hunt manager hunts for a player who has logged out.</summary>
    public static uint ManagerUsageTime { get; set; }

    public static uint LootFlag { get; set; }
    public static List<int> ItemList { get; set; } = [];
    public static List<int> AvailableItemList { get; private set; } = [];
    public static ChainedFlags LootQualityFlags { get; set; } = new();

    /// <summary>Which settings of <see cref="AutoAttackChainedId"/> the server offers.</summary>
    public static ChainedFlags ChainedFlags { get; private set; } = new();

    public static byte GetAttackRange() => At(AutoAttackSettings.AttackRange, AttackRange, (byte)1);
    public static byte GetLootRange() => At(AutoAttackSettings.LootRange, LootRange, (byte)1);
    public static byte GetTimeToGoBack() => At(AutoAttackSettings.ReturnToOriginalPositionTime, ReturnToOriginalPositionTime, (byte)0);
    public static AutoTarget GetTargetType() => At(AutoAttackSettings.TargetSearchType, TargetType, AutoTarget.Nearest);

    /// <summary>
    /// The index comes unchecked from the server's packet, so one past the end must not throw. For
    /// a table of 8 entries, 7 gives the last one and 8 already gives the fallback.
    /// </summary>
    static TValue At<TValue>(TValue[] table, byte index, TValue fallback) => index < table.Length ? table[index] : fallback;

    /// <summary>
    /// One shared bit is enough, so a mask of several flags asks for any of them, not for all.
    /// </summary>
    public static bool IsLootFlag(uint flags) => (LootFlag & flags) != 0;
    public static void ModifyLootFlag(uint flags, bool add) => LootFlag = add ? LootFlag | flags : LootFlag & ~flags;

    /// <summary>Whether the hunt picks up an item that lies at this position.</summary>
    public static bool IsLootable(Item? item, float x, float y)
    {
        if (item is null || ViewportManager.Me is not { } me) return false;
        // The range comes before all flags, so even the flag for everything picks up nothing
        // farther away. The distance is rounded down and may equal the range. The map's y is the Z
        // of the world, and height is given as 0.
        if (WorldData.DistanceFloor(me.Position, new Vector3(x, 0, y)) > GetLootRange()) return false;
        // One match suffices. Quality 0 is never looked up in the quality flags, and the item list
        // counts only while its own flag is set.
        return IsLootFlag(AUTO_ATTACK_LOOT_FLAG_ALL)
            || item.Kind2 == ItemKind2.JEWEL && IsLootFlag(AUTO_ATTACK_LOOT_FLAG_JEWELS)
            || item.Id == Item.Zen && IsLootFlag(AUTO_ATTACK_LOOT_FLAG_ZEN)
            || item.Quality != 0 && LootQualityFlags.HasId(item.Quality)
            || item.IsExcellent && IsLootFlag(AUTO_ATTACK_LOOT_FLAG_EXCELLENT)
            || item.HasChainedId(ItemChainedFlag.ANCIENT) && IsLootFlag(AUTO_ATTACK_LOOT_FLAG_ANCIENT)
            || item.IsTovra && IsLootFlag(AUTO_ATTACK_LOOT_FLAG_TOVRA)
            || IsLootFlag(AUTO_ATTACK_LOOT_FLAG_SELECTED) && ItemList.Contains(item.Id);
    }

    static void ResetSettings()
    {
        // This and the next three are indexes, not cells or seconds: 7 means the eighth entry of
        // the table, or the fallback if the table is shorter.
        AttackRange = 7;
        LootRange = 7;
        ReturnToOriginalPositionTime = 2;
        TargetType = 0;
        UsePotionPercent = 50;
        AutoRepairPercent = 50;
        AutoRepairPetPercent = 50;
        AutoHealingPercent = 50;
        AutoPartyHealingPercent = 50;
        LootFlag = AUTO_ATTACK_LOOT_FLAG_ALL;
        ManagerUsageTime = 0;
        ItemList = [];
        AvailableItemList = [];
        LootQualityFlags = new();
        ChainedFlags = new();
        Array.Clear(Skill);
        Array.Clear(SkillData);
        Array.Clear(Buff);
        Array.Clear(BuffItem);
        // The setter spreads this number over all five switches and the skills' condition bits, so
        // none of them keeps its earlier value.
        Conditions = AUTO_ATTACK_REGULAR_ATTACK;
    }

    /// <summary>The conditions of the skills and the five switches, packed into one number.</summary>
    static uint Conditions
    {
        get
        {
            var bits = Bit(RegularAttack, AUTO_ATTACK_REGULAR_ATTACK) | Bit(UseEliteHP, AUTO_ATTACK_ELITE_HP) | Bit(UseEliteMP, AUTO_ATTACK_ELITE_MP)
                | Bit(AutoPetChange, AUTO_ATTACK_PET_CHANGE) | Bit(ReturnToSpot, AUTO_ATTACK_RETURN_TO_SPOT);
            // Each skill gets its own group of BITS bits, the first one lowest: entry 0 is not
            // shifted, entry 3 moves up by 3 * BITS. The setter must shift by the same amounts.
            for (var k = 0; k < MaxSkillData; k++) bits |= SkillData[k].Bits << k * AutoAttackSkill.BITS;
            return bits;

            static uint Bit(bool isOn, uint bit) => isOn ? bit : 0;
        }
        set
        {
            RegularAttack = Has(AUTO_ATTACK_REGULAR_ATTACK);
            UseEliteHP = Has(AUTO_ATTACK_ELITE_HP);
            UseEliteMP = Has(AUTO_ATTACK_ELITE_MP);
            AutoPetChange = Has(AUTO_ATTACK_PET_CHANGE);
            ReturnToSpot = Has(AUTO_ATTACK_RETURN_TO_SPOT);
            // The shifted number still carries the groups of later skills above the lowest BITS
            // bits. WithBits returns a new value, so it has to be stored back into the array.
            for (var k = 0; k < MaxSkillData; k++) SkillData[k] = SkillData[k].WithBits(value >> k * AutoAttackSkill.BITS);

            bool Has(uint bit) => (value & bit) != 0;
        }
    }

    /// <summary>The server has sent the settings.</summary>
    public static Signal OnData { get; } = new();

    /// <summary>
    /// The fields have no names in the packet, so each read must keep its place and width; one that
    /// is missing or too wide shifts everything after it. SaveData has to be changed along with it
    /// where both carry the same field.
    /// </summary>
    static void HandleData(InPacket packet)
    {
        AttackRange = packet.GetUInt8();
        ReturnToOriginalPositionTime = packet.GetUInt8();
        TargetType = packet.GetUInt8();
        UsePotionPercent = packet.GetUInt8();
        AutoRepairPercent = packet.GetUInt8();
        AutoRepairPetPercent = packet.GetUInt8();
        AutoHealingPercent = packet.GetUInt8();
        AutoPartyHealingPercent = packet.GetUInt8();
        LootRange = packet.GetUInt8();
        LootFlag = packet.GetUInt32();
        for (var i = 0; i < MaxSkill; i++) Skill[i] = packet.GetUInt16();
        // Only the delay arrives here. The conditions follow in the next number, whose setter
        // changes these entries, so it must run after this loop, or the new entries would replace
        // what it set.
        for (var i = 0; i < MaxSkillData; i++) SkillData[i] = new(packet.GetUInt16());
        Conditions = packet.GetUInt32();
        for (var i = 0; i < MaxBuff; i++) Buff[i] = packet.GetUInt16();
        // A flag precedes each item, and no item data follows when it is false.
        for (var i = 0; i < MaxBuffItem; i++) BuffItem[i] = packet.GetBool() ? packet.GetItem() : null;
        ManagerUsageTime = packet.GetUInt32();
        ItemList = ReadIds(packet);
        // An empty list means that the available items have not changed.
        if (ReadIds(packet) is { Count: > 0 } available) AvailableItemList = available;
        ChainedFlags = new(packet);
        LootQualityFlags = new(packet);
        // Raised last, so that listeners find all the settings already updated.
        OnData.Invoke();

        // The count takes 32 bits, but each id only 16.
        static List<int> ReadIds(InPacket packet) => [.. packet.List(packet.GetInt32(), static p => (int)p.GetUInt16())];
    }

    /// <summary>
    /// Sends the current values as they are. Unlike the packet that HandleData reads, this one
    /// carries just the id of a buff item, and neither the available items nor ChainedFlags, which
    /// the client only receives.
    /// </summary>
    public static void SaveData()
    {
        var packet = OutPacket.Create(PacketCode.AUTOATTACK_DATA)
            .AddUInt8(AttackRange).AddUInt8(ReturnToOriginalPositionTime).AddUInt8(TargetType)
            .AddUInt8(UsePotionPercent).AddUInt8(AutoRepairPercent).AddUInt8(AutoRepairPetPercent)
            .AddUInt8(AutoHealingPercent).AddUInt8(AutoPartyHealingPercent).AddUInt8(LootRange).AddUInt32(LootFlag);
        foreach (var id in Skill) packet.AddUInt16(id);
        foreach (var data in SkillData) packet.AddUInt16(data.Delay);
        packet.AddUInt32(Conditions);
        foreach (var id in Buff) packet.AddUInt16(id);
        foreach (var item in BuffItem) packet.AddUInt16(item?.Id ?? Item.Empty);
        // The callback writes to this same packet, right after the count. Ids are cut to 16 bits,
        // which loses nothing for those that came from the server.
        packet.AddUInt32(ManagerUsageTime).AddListWithInt32Count(ItemList, id => packet.AddUInt16((ushort)id));
        LootQualityFlags.Write(packet);
        packet.Send();
    }
}
