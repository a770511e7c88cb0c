using Talveria.Client.Events;
using static Talveria.Client.Events.ArkButton;
using static Talveria.Client.Events.ArkStructures;

namespace Talveria.Realm;

// Gates, statues and towers: built, repaired and improved.
partial class ArkAnswers
{
    /// <summary>The life of a whole work, as the ark writes it. In a siege the true one follows the strength of the player.</summary>
    const long LIFE = 20_000;

    static readonly Dictionary<byte, (WorkKind Kind, ArkFamily Codes)> s_families = new()
    {
        [UiCastleSiegeArk.GATES] = (WorkKind.Gate, ArkFamily.Gate),
        [UiCastleSiegeArk.STATUES] = (WorkKind.Statue, ArkFamily.Statue),
        [UiCastleSiegeArk.TOWERS] = (WorkKind.Tower, ArkFamily.Tower),
    };

    void HearWorks()
    {
        foreach (var (kind, codes) in s_families.Values)
        {
            On(codes.Data, (player, packet) =>
            {
                if (ReadId(packet, kind) is { } id) Show(player, () => player.Send(codes.Data, answer => AddWork(answer, player, kind, id)));
            });
            On(codes.UpgradeData, (player, packet) =>
            {
                if (Read(packet, kind) is { } work && ReadImprovement(packet, kind) is { } improvement)
                    player.Send(codes.UpgradeData, answer => AddNextLevel(answer, player, work, improvement));
            });
            On(codes.Transaction, (player, packet) =>
            {
                var isDone = Read(packet, kind) is { } work && IsAtArk(player) && Deal(player, kind, work, packet);
                // The game reads the state of the work only after a deal, and then the work is whole.
                player.Send(codes.Transaction, answer => answer.AddUInt8(isDone ? DONE : REFUSED).AddUInt8(UiArkGateStatue.WHOLE));
                if (isDone) Renew(player);
            });
        }
    }

    int Count(WorkKind kind) => World.Map(Grounds.CROWN_ATOLL).Marks.Count(mark => mark.Name == kind.Mark);

    /// <summary>Reads which work is meant. The group before its id is only how the list is laid out.</summary>
    byte? ReadId(InPacket packet, WorkKind kind)
    {
        packet.Skip(sizeof(byte));
        var id = packet.GetUInt8();
        return id < Count(kind) ? id : null;
    }

    Castle.Work? Read(InPacket packet, WorkKind kind) => ReadId(packet, kind) is { } id ? Holders.Castle.WorkOf(kind, id) : null;

    static Improvement? ReadImprovement(InPacket packet, WorkKind kind)
    {
        var id = packet.GetUInt8();
        return Array.Find(kind.Improvements, improvement => improvement.Id == id);
    }

    static byte Need(Castle.Work work) => work.Health switch { 0 => BUY, < 100 => REPAIR, _ => UPGRADE };
    static byte Condition(Castle.Work work) =>
        work.Health switch { 0 => UiArkGateStatue.RUINED, < 100 => UiArkGateStatue.DAMAGED, _ => UiArkGateStatue.WHOLE };

    static Thing Price(WorkKind kind, Castle.Work work) => Thing.Coins(kind.Price * (100 - work.Health) / 100);
    static Thing[] Price(int level) => [Thing.Coins(5000 * level), new(ItemId.BRIGHT_PEARL, level)];

    /// <summary>Lists the works of a kind in groups of two, so that the gates of a ring stand together.</summary>
    void AddWorks(OutPacket packet, WorkKind kind) => packet.AddList(Enumerable.Range(0, Count(kind)).Chunk(2).Index(), group =>
        packet.AddUInt8((byte)group.Index).AddList(group.Item, id =>
            packet.AddUInt8((byte)id).AddUInt8(Condition(Holders.Castle.WorkOf(kind, id))).AddUInt16(kind.Creature)));

    void AddWork(OutPacket packet, Session player, WorkKind kind, byte id)
    {
        var work = Holders.Castle.WorkOf(kind, id);
        packet.AddUInt8(Need(work)).AddUInt16(kind.Creature).AddString(kind.Names.ElementAtOrDefault(id));
        if (Need(work) == REPAIR) packet.AddInt64(LIFE * work.Health / 100).AddInt64(LIFE).AddUInt8(work.Health);
        if (Need(work) != UPGRADE)
        {
            AddCosts(packet, player, Price(kind, work)).AddUInt8(State(CanPay(player, Price(kind, work))));
            return;
        }
        packet.AddUInt8((byte)kind.Improvements.Length);
        foreach (var improvement in kind.Improvements)
        {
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
        var isHighest = level >= Improvement.LEVELS;
        packet.AddString(improvement.Name).AddUInt8(level).AddString(improvement.Describe(level))
            .AddUInt8(next).AddString(improvement.Describe(next)).AddUInt8(Improvement.LEVELS)
            .AddUInt8(isHighest ? HIDDEN : State(CanPay(player, Price(next))));
        AddCosts(packet, player, isHighest ? [] : Price(next));
    }

    /// <summary>Builds, repairs or improves a work, if it still needs what the player's window offers.</summary>
    static bool Deal(Session player, WorkKind kind, Castle.Work work, InPacket packet)
    {
        if (packet.GetUInt8() != Need(work)) return Refuse(player);
        if (Need(work) != UPGRADE)
        {
            if (!player.Bags.Take(Price(kind, work))) return false;
            work.Health = 100;
            return true;
        }
        var improvement = ReadImprovement(packet, kind);
        var level = packet.GetUInt8();
        if (improvement is null || level > Improvement.LEVELS) return false;
        if (level != work.LevelOf(improvement) + 1) return Refuse(player);
        if (!player.Bags.Take(Price(level))) return false;
        work.Levels[improvement.Id] = level;
        return true;
    }
}
