using System.Numerics;
using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>
/// The job of an NPC. One is spawned at every mark with the name of the role. If the town has no such mark, it is spawned there at the next
/// free mark "Rug", or else near the start.
/// </summary>
/// <param name="Dialog">The id of its first sentence.</param>
/// <param name="Window">The window that opens if no subject handles the talk.</param>
public sealed record Role(string Name, ushort Creature, int Dialog = 0, int Sentences = 0, ushort Window = 0)
{
    /// <summary>The distance in cells from which players can talk to it.</summary>
    public const float REACH = 8;

    /// <summary>Spawned only at marks with its name, even in town.</summary>
    public bool NeedsMark { get; init; }
}

/// <summary>Spawns the NPCs, and handles talks with them.</summary>
sealed class NpcAnswers : Answers
{
    /// <summary>Free cells around an NPC without a mark or rug.</summary>
    const float SPACE = 3.5f;

    /// <summary>Seconds for which a sentence is shown above an NPC.</summary>
    const int SENTENCE_TIME = 6;

    public NpcAnswers(PracticeRealm realm) : base(realm)
    {
        World.Roles.AddRange(Catalogue.Read<Role>("Roles"));
        OnMapLoaded(Fill, HookOrder.World);
        On(PacketCode.NPC_TALK, Talk);
        On(PacketCode.CLOSE_INTERFACE, (player, _) => Close(player));
    }

    void Fill(Map map)
    {
        foreach (var role in World.Roles)
            foreach (var mark in map.Marks.Where(mark => mark.Name == role.Name)) Add(map, mark, role);
        if (map.Number != World.TOWN || map.Find("Start") is not { } square) return;
        var rugs = new Queue<Mark>(map.Marks.Where(static mark => mark.Name == "Rug"));
        foreach (var role in World.Roles.Where(role => !role.NeedsMark && map.Find(role.Name) is null))
        {
            var free = rugs.TryDequeue(out var rug) ? rug : square with { Place = FindSpace(map, square.Place) };
            // With a mark, quests can lead to the NPC.
            var mark = free with { Name = role.Name };
            map.Marks.Add(mark);
            Add(map, mark, role);
        }
    }

    void Add(Map map, Mark mark, Role role) =>
        World.Spawn(new Creature(World.NextIndex(), map, mark, role.Creature, WorldObjectType.NPC) { Role = role, Level = 50 });

    // Searches along a spiral instead of at random, so that the NPC is always in the same place.
    Vector2 FindSpace(Map map, Vector2 square)
    {
        return Enumerable.Range(0, 2000).Select(step => square + (7 + step * 0.02f) * Map.Spiral(step)).FirstOrDefault(IsFree, square);

        bool IsFree(Vector2 place) => map.IsSafe(place) && map.IsClear(square, place)
            && map.IsClear(place - Vector2.One, place + Vector2.One) && World.Near<Creature>(map, place, SPACE) is [];
    }

    void Talk(Session player, InPacket packet)
    {
        if (World.Find(packet.GetUInt32()) is not Creature { Role: { } role } npc) return;
        if (player.Person is not { IsDead: false } person || person.DistanceTo(npc) > Role.REACH) return;
        if (player.CurrentNpc != npc) Close(player);
        player.CurrentNpc = npc;
        if (person.State == PlayerState.Normal)
        {
            // The player's client has turned the character already.
            person.Face(npc.Place);
            World.SendToOtherViewers(person, PacketCode.ACTION, turn => turn.AddUInt16(person.State).AddFloat(person.Direction).AddUInt32(npc.Index));
        }
        if (role.Sentences > 0)
        {
            var sentence = QuestAnswers.ThanksOf(player, npc) ?? role.Dialog + Realm.Random.Next(role.Sentences);
            // Sent only to this player, because others nearby could think that they are being thanked.
            player.Send(PacketCode.NPC_DIALOG, answer => answer.AddUInt32(npc.Index).AddInt32(sentence).AddInt32(SENTENCE_TIME));
        }
        if (Realm.Hooks.TalkHandlers.TryGetValue(role.Name, out var answer)) answer(player, npc);
        else player.Send(PacketCode.NPC_TALK, window => window.AddUInt16(role.Window));
        player.Report(Deed.TALK, npc.Id);
    }

    void Close(Session player)
    {
        if (player.CurrentNpc is not null) Realm.Hooks.NpcWindowClosed.Raise(player);
        player.CurrentNpc = null;
    }
}
