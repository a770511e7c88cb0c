/*
 * Routes packets about a single unit to that unit. Init calls RegisterUnitPackets, which registers
 * one handler with PacketReceiver for each entry of s_unitPackets. When a packet arrives, its
 * handler reads the index, finds the unit with FindUnit and passes both to the entry, which reads
 * the remaining fields itself or lets a method of the unit do so. Entries for players or creatures
 * go through ToPlayer or ToCreature and do nothing if that is null, in which case their arguments
 * are not read from the packet either.
 */
namespace Talveria.Client.World;

partial class ViewportManager
{
    /// <summary>The handlers of packets that begin with the index of a unit.</summary>
    static readonly Dictionary<ushort, Action<WorldUnit, InPacket>> s_unitPackets = new()
    {
        [PacketCode.OBJECT_QUEST_MARKER] = static (unit, packet) => unit.HandleQuestMarker(packet),

        // Walking
        [PacketCode.WALK] = static (unit, packet) => unit.HandleWalk(packet),
        [PacketCode.POSITION] = static (unit, packet) => unit.HandlePosition(packet),
        [PacketCode.VIEWPORT_MOVEMENT_SPEED] = static (unit, packet) => unit.MovementSpeed = packet.GetFloat(),

        // Actions
        [PacketCode.ACTION] = static (unit, packet) => unit.HandleAction(packet),
        [PacketCode.ANIMATION_VIEWPORT] = static (unit, packet) => unit.HandleAnimation(packet),
        [PacketCode.DIE] = static (unit, _) => unit.HandleDie(),
        [PacketCode.EFFECT] = static (unit, packet) => unit.PlayEffect(packet.GetUInt16()),
        [PacketCode.DARK_RAVEN_ATTACK] = static (unit, packet) => unit.HandleRavenAttack(packet),

        // State
        [PacketCode.EQUIPMENT_ITEMS] = static (unit, packet) => unit.HandleEquipment(packet),
        [PacketCode.EQUIPMENT_ITEM_UPDATE] = static (unit, packet) => unit.HandleEquipmentUpdate(packet),
        [PacketCode.EQUIPMENT_ITEM_REMOVE] = static (unit, packet) => unit.HandleEquipmentRemove(packet),
        [PacketCode.VIEWPORT_BUFF_LIST] = static (unit, packet) => unit.HandleBuffs(packet),
        [PacketCode.VIEWPORT_BUFF_UPDATE] = static (unit, packet) => unit.HandleBuffUpdate(packet),
        [PacketCode.MOUNT_VIEWPORT] = static (unit, packet) => unit.HandleMount(packet),
        [PacketCode.ELEMENTAL_ATTRIBUTE_VIEWPORT] = static (unit, packet) => unit.UpdateElementalAttribute(packet.GetUInt8()),
        [PacketCode.TITLE_VIEWPORT] = static (unit, packet) => unit.HandleTitle(packet),
        [PacketCode.VIEWPORT_STUN] = static (unit, packet) => unit.HandleStun(packet.GetBool()),
        [PacketCode.VIEWPORT_IMMOBILIZE] = static (unit, packet) => unit.HandleImmobilize(packet.GetBool()),

        // Players
        [PacketCode.PK_STATUS] = static (unit, packet) => unit.ToPlayer?.SetPKLevel(packet.GetUInt8()),
        [PacketCode.SKIN] = static (unit, packet) => unit.ToPlayer?.HandleSkin(packet),
        [PacketCode.PET_VIEWPORT] = static (unit, packet) => unit.ToPlayer?.HandlePet(packet),
        [PacketCode.CASTLE_SIEGE_SIDE] = static (unit, _) => unit.ToPlayer?.HandleSiegeSide(),
        [PacketCode.PVP] = static (unit, packet) => unit.ToPlayer?.HandlePvP(packet),
        [PacketCode.ATTACK_SPEED_VIEWPORT] = static (unit, packet) => unit.ToPlayer?.AttackSpeed = packet.GetInt32(),
        [PacketCode.RESET_REQUEST] = static (unit, _) => unit.ToPlayer?.Spawn(AssetBundleID.EFFECT, "Quest03", new AsyncData { Position = unit.Position }),
        [PacketCode.VISUAL_EFFECT_VIEWPORT] = static (unit, packet) => unit.ToPlayer?.HandleVisualEffects(packet),
        [PacketCode.TOURNAMENT_TEAM_VIEWPORT] = static (unit, packet) => unit.ToPlayer?.HandleTeam(packet),

        // Creatures
        [PacketCode.CASTLE_SIEGE_TOWER_ATTACK] = static (unit, packet) => unit.ToCreature?.HandleTowerAttack(packet),
        [PacketCode.NPC_DIALOG] = static (unit, packet) => unit.ToCreature?.SetDialogId(packet.GetInt32(), packet.GetInt32()),
    };

    /// <summary>
    /// A new packet of this kind needs only an entry in s_unitPackets, provided that it starts with
    /// the unit's index. A code listed twice there would raise no error: the later entry would
    /// replace the earlier one. Packets that must work without a known unit, such as those that add
    /// one, are registered in Init instead.
    /// </summary>
    static void RegisterUnitPackets()
    {
        // The loop variables are new in each pass, so each lambda keeps the handle of its own
        // code.
        foreach (var (code, handle) in s_unitPackets)
            PacketReceiver.RegisterHandler(code, packet =>
            {
                // The index has to be read before handle runs, because entries continue from the
                // field after it. For VIEWPORT_STUN, GetUInt32 takes the index and the entry's
                // GetBool then takes the flag. If no unit has the index, the packet is dropped and
                // nothing is kept for a unit that appears later.
                if (FindUnit(packet.GetUInt32()) is { } unit) handle(unit, packet);
            });
    }
}
