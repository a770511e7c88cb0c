/*
 * Shows the castle's structures at the ark and carries out work on them. Each kind has three
 * packets, for details, for a preview of the next level and for the transaction, and
 * AddStructureHandlers registers them for every family. Health alone decides which work is
 * possible: rebuilding at 0, repair below 100, upgrades at 100. The display and Transact both ask
 * ActionFor, so a window that shows an outdated action is noticed. Requests are read in sequence
 * from one packet, so the order of the reading calls is part of the protocol.
 */
using Talveria.Client.Events;
using static Talveria.Client.Events.ArkButton;
using static Talveria.Client.Events.ArkStructures;

namespace Talveria.Realm;

// Building, repairing and upgrading gates, statues and towers
partial class ArkAnswers
{
    /// <summary>The full health that the ark displays. In a siege, the health depends on the player's strength instead.</summary>
    const long LIFE = 20_000;

    /// <summary>
    /// The key is the tab in the ark's window, by which SendTab finds the kind to list.
    /// </summary>
    static readonly Dictionary<byte, (StructureKind Kind, ArkStructureCodes Codes)> s_families = new()
    {
        [UiCastleSiegeArk.GATES] = (StructureKind.Gate, ArkStructureCodes.Gate),
        [UiCastleSiegeArk.STATUES] = (StructureKind.Statue, ArkStructureCodes.Statue),
        [UiCastleSiegeArk.TOWERS] = (StructureKind.Tower, ArkStructureCodes.Tower),
    };

    void AddStructureHandlers()
    {
        foreach (var (kind, codes) in s_families.Values)
        {
            On(codes.Data, (player, packet) =>
            {
                // Show keeps this action for later resends. It captures only the id, and AddWork
                // looks the structure up anew each time, so a resend has the current state.
                if (ReadId(packet, kind) is { } id) Show(player, () => player.Send(codes.Data, answer => AddWork(answer, player, kind, id)));
            });
            On(codes.UpgradeData, (player, packet) =>
            {
                if (Read(packet, kind) is { } work && ReadImprovement(packet, kind) is { } improvement)
                    player.Send(codes.UpgradeData, answer => AddNextLevel(answer, player, work, improvement));
            });
            On(codes.Transaction, (player, packet) =>
            {
                // Read takes the group and the id, and Transact goes on from there with the action
                // and, for an upgrade, the improvement and level. A failure at any step still gets
                // the answer REFUSED.
                var isDone = Read(packet, kind) is { } work && IsAtArk(player) && Transact(player, kind, work, packet);
                // The client reads this state only after a success, which always leaves the structure whole.
                player.Send(codes.Transaction, answer => answer.AddUInt8(isDone ? DONE : REFUSED).AddUInt8(UiArkGateStatue.WHOLE));
                if (isDone) UpdateOthers(player);
            });
        }
    }

    int Count(StructureKind kind) => World.Map(EventMaps.CROWN_ATOLL).Marks.Count(mark => mark.Name == kind.Mark);

    /// <summary>Reads a structure's id. The group before it is skipped, because ids are unique within a kind.</summary>
    byte? ReadId(InPacket packet, StructureKind kind)
    {
        packet.Skip(sizeof(byte));
        var id = packet.GetUInt8();
        // StructureOf creates an entry for an unknown name, so an id beyond the marks must stop
        // here or it would add a structure to the saved castle.
        return id < Count(kind) ? id : null;
    }

    Castle.Work? Read(InPacket packet, StructureKind kind) => ReadId(packet, kind) is { } id ? Holders.Castle.StructureOf(kind, id) : null;

    static Improvement? ReadImprovement(InPacket packet, StructureKind kind)
    {
        var id = packet.GetUInt8();
        // Searches only the improvements of this kind: a gate has the ids 0 and 3, so a request
        // for Force, id 1, gives null.
        return Array.Find(kind.Improvements, improvement => improvement.Id == id);
    }

    static byte ActionFor(Castle.Work work) => work.Health switch { 0 => BUY, < 100 => REPAIR, _ => UPGRADE };
    static byte Condition(Castle.Work work) =>
        work.Health switch { 0 => UiArkGateStatue.RUINED, < 100 => UiArkGateStatue.DAMAGED, _ => UiArkGateStatue.WHOLE };

    /// <summary>
    /// Charges for the missing health only. A gate at 40 percent costs 8000 * 60 / 100 = 4800
    /// coins, and a ruined one the full 8000.
    /// </summary>
    static Thing Price(StructureKind kind, Castle.Work work) => Thing.Coins(kind.Price * (100 - work.Health) / 100);
    /// <summary>
    /// The cost of reaching this level, the same for each improvement: level 2 takes 10,000 coins
    /// and 2 pearls.
    /// </summary>
    static Thing[] Price(int level) => [Thing.Coins(5000 * level), new(ItemId.BRIGHT_PEARL, level)];

    /// <summary>Lists the structures of a kind in groups of two, so that the gates of a ring are together.</summary>
    void AddWorks(OutPacket packet, StructureKind kind) => packet.AddList(Enumerable.Range(0, Count(kind)).Chunk(2).Index(), group =>
        packet.AddUInt8((byte)group.Index).AddList(group.Item, id =>
            packet.AddUInt8((byte)id).AddUInt8(Condition(Holders.Castle.StructureOf(kind, id))).AddUInt16(kind.Creature)));

    void AddWork(OutPacket packet, Session player, StructureKind kind, byte id)
    {
        var work = Holders.Castle.StructureOf(kind, id);
        // Towers have no Names, so this gives null where an index would throw.
        packet.AddUInt8(ActionFor(work)).AddUInt16(kind.Creature).AddString(kind.Names.ElementAtOrDefault(id));
        // The action sent above tells the client which fields follow, so these are written for a
        // repair only. At 45 percent, the health shown is 20,000 * 45 / 100 = 9000.
        if (ActionFor(work) == REPAIR) packet.AddInt64(LIFE * work.Health / 100).AddInt64(LIFE).AddUInt8(work.Health);
        if (ActionFor(work) != UPGRADE)
        {
            AddCosts(packet, player, Price(kind, work)).AddUInt8(State(CanPay(player, Price(kind, work))));
            return;
        }
        packet.AddUInt8((byte)kind.Improvements.Length);
        foreach (var improvement in kind.Improvements)
        {
            // At level 0 the effect would read as zero, so the text announces level 1 instead. The
            // progress is rounded down: level 2 of 3 gives 66.
            var level = work.LevelOf(improvement);
            packet.AddUInt8(improvement.Id).AddString(improvement.Name)
                .AddString(level > 0 ? improvement.Describe(level) : T("Next: {0}", improvement.Describe(1)))
                .AddUInt8(level).AddUInt8(Improvement.LEVELS).AddUInt8((byte)(100 * level / Improvement.LEVELS)).AddUInt8(State(level < Improvement.LEVELS));
        }
    }

    static void AddNextLevel(OutPacket packet, Session player, Castle.Work work, Improvement improvement)
    {
        var level = work.LevelOf(improvement);
        var next = (byte)(level + 1);
        // At the highest level the packet keeps its layout, but the button is hidden and the list
        // of costs is empty.
        var isHighest = level >= Improvement.LEVELS;
        packet.AddString(improvement.Name).AddUInt8(level).AddString(improvement.Describe(level))
            .AddUInt8(next).AddString(improvement.Describe(next)).AddUInt8(Improvement.LEVELS)
            .AddUInt8(isHighest ? HIDDEN : State(CanPay(player, Price(next))));
        AddCosts(packet, player, isHighest ? [] : Price(next));
    }

    /// <summary>Builds, repairs or upgrades a structure, unless the player's window was outdated.</summary>
    static bool Transact(Session player, StructureKind kind, Castle.Work work, InPacket packet)
    {
        if (packet.GetUInt8() != ActionFor(work)) return Refuse(player);
        // A player who cannot pay needs no message, because the client disables the button.
        if (ActionFor(work) != UPGRADE)
        {
            if (!player.Bags.Take(Price(kind, work))) return false;
            work.Health = 100;
            return true;
        }
        var improvement = ReadImprovement(packet, kind);
        var level = packet.GetUInt8();
        if (improvement is null || level > Improvement.LEVELS) return false;
        // If two members both buy level 2, the second request finds the structure at 2 and would
        // need 3. It is refused before anything is paid.
        if (level != work.LevelOf(improvement) + 1) return Refuse(player);
        if (!player.Bags.Take(Price(level))) return false;
        work.Levels[improvement.Id] = level;
        return true;
    }
}
