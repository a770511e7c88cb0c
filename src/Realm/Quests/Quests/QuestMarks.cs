using System.Numerics;
using Talveria.Client.Quests;

namespace Talveria.Realm;

/// <summary>Marks the next step of quests and of the tutorial: on NPCs, on the world map, at merchants and in the list of warps.</summary>
sealed class QuestMarks : Answers
{
    /// <summary>The two marks of an NPC: beside the name, and above the head.</summary>
    const byte ON_PLATE = 0, OVER_HEAD = 1;

    /// <summary>The distance from the edge of a hunting ground, in cells, at which a player has arrived there.</summary>
    const float NEAR = 6;

    /// <summary>The marks that each client shows: on NPCs, by creature id, and in windows.</summary>
    readonly Dictionary<Session, (HashSet<int> Npcs, HashSet<QuestMarkData> Marks)> _shown = [];

    public QuestMarks(PracticeRealm realm) : base(realm)
    {
        Every(1, ShowAll);
        // Last, because other handlers of this hook begin quests and the first steps.
        OnEntered(Show, HookOrder.Last);
        OnLeft(player => _shown.Remove(player));
        OnSeen((player, being) =>
        {
            if (being is Creature npc && _shown.TryGetValue(player, out var shown) && shown.Npcs.Contains(npc.Id)) SendNpcMark(player, npc, true);
        });
        OnWorldMapOpened(SendPlaces);
        OnDeed((player, deed) =>
        {
            // Where a step is done depends on whether the player has its material.
            if (deed.Kind is Deed.GET or Deed.SPEND && NextSteps(player).Exists(step => step.Step.Material?.Id == deed.Id)) Show(player);
        });
    }

    /// <summary>Updates the marks of all players. Once a player has walked close to the goal, the warp there loses its mark.</summary>
    void ShowAll()
    {
        foreach (var player in _shown.Keys.Where(static player => player.Person is not null).ToList()) Show(player);
    }

    /// <summary>The next step of each quest and of the tutorial, with the quest's id and name.</summary>
    static List<(int Id, string Name, QuestStep Step)> NextSteps(Session player) =>
    [
        .. from errand in TutorialAnswers.ActiveSteps(player).Concat(QuestAnswers.ActiveQuests(player))
           let step = errand.CurrentStep()
           where step is not null
           select (errand.Quest, TutorialAnswers.TitleOf(errand.Quest) ?? Quest.Of(errand.Quest).Name, step),
    ];

    public void Show(Session player)
    {
        Realm.Get<QuestGuide>().Show(player);
        var steps = NextSteps(player).ConvertAll(static step => step.Step);
        var givers = QuestAnswers.GivenUp(player).Select(static quest => quest.Giver);
        HashSet<int> npcs = [.. steps.SelectMany(step => NpcsFor(player, step)), .. givers];
        // No more than one warp has a mark, so that the player knows which to take.
        var marks = steps.Select(step => WindowMarkOf(player, step)).OfType<QuestMarkData>().DistinctBy(static mark => mark.Type).ToHashSet();
        var before = _shown.GetValueOrDefault(player, ([], []));
        _shown[player] = (npcs, marks);
        foreach (var npc in player.Person?.InView.OfType<Creature>() ?? [])
            if (npcs.Contains(npc.Id) != before.Npcs.Contains(npc.Id)) SendNpcMark(player, npc, npcs.Contains(npc.Id));
        var changed = marks.Union(before.Marks).Except(marks.Intersect(before.Marks));
        foreach (var mark in changed)
            player.Send(PacketCode.QUEST_UI_MARK, packet => packet.AddUInt32((uint)mark.Type).AddUInt32(mark.Id).AddBool(marks.Contains(mark)));
    }

    /// <summary>The warp that is marked for a player; null if none is.</summary>
    public uint? MarkedWarpOf(Session player)
    {
        var warps = _shown.GetValueOrDefault(player).Marks?.Where(static mark => mark.Type == QuestMarkType.Teleport);
        return warps?.Select(static mark => (uint?)mark.Id).FirstOrDefault();
    }

    /// <summary>The ids of the NPCs to mark for a step: those to talk to, or the one at its place, such as a merchant.</summary>
    IEnumerable<int> NpcsFor(Session player, QuestStep step) => step.Deed == Deed.TALK ? step.Ids
        : World.Roles.Where(role => role.Name == step.NextPlaceFor(player).Mark).Select(static role => (int)role.Creature);

    static QuestMarkData? WindowMarkOf(Session player, QuestStep step)
    {
        if (step.Deed is Deed.BUY or Deed.SELL) return new(QuestMarkType.Vendor, 0);
        var (map, mark) = step.NextPlaceFor(player);
        return WarpAnswers.FindWarpTo(player, map, mark) is { } warp ? new(QuestMarkType.Teleport, warp) : null;
    }

    static void SendNpcMark(Session player, Creature npc, bool isOn)
    {
        const byte DEFAULT_ICON = 0;

        foreach (var kind in (ReadOnlySpan<byte>)[ON_PLATE, OVER_HEAD])
            player.Send(PacketCode.OBJECT_QUEST_MARKER, packet => packet.AddUInt32(npc.Index).AddBool(isOn).AddUInt8(kind).AddUInt8(DEFAULT_ICON));
    }

    void SendPlaces(Session player) => player.Send(PacketCode.QUEST_MINI_MAP, packet =>
    {
        var map = World.Map(player.Character.World);
        var steps = from step in NextSteps(player)
                    let mark = MarkOn(map, player, step.Step)
                    where mark is not null
                    // The world map already shows the name of a gate.
                    select (step.Id, Name: IsGate(mark.Value) ? "" : step.Name, Mark: mark.Value);
        var givers = from quest in QuestAnswers.GivenUp(player)
                     from npc in World.On(map).OfType<Creature>()
                     where npc.Id == quest.Giver
                     select (quest.Id, Name: (string)quest.Name, Mark: npc.Home);
        packet.AddList(steps.Concat(givers).DistinctBy(static step => step.Mark), step =>
        {
            var ground = step.Mark;
            var edge = WarpAnswers.Arrival(map, ground);
            var start = player.Person?.Place ?? default;
            var hasArrived = Vector2.Distance(start, ground.Place) < ground.Radius || Vector2.Distance(start, edge) < NEAR;
            // Players click the mark to walk there. Until they arrive, it is at the edge, away from the monsters.
            var place = ground.Radius == 0 || IsGate(ground) || hasArrived ? ground.Place : edge;
            packet.AddInt32(step.Id).AddString(step.Name).AddFloat(place.X).AddFloat(place.Y);
        });
    });

    static bool IsGate(Mark mark) => mark.Name.StartsWith("Gate", StringComparison.Ordinal);

    /// <summary>The nearest place on this map where a step can be done, or the gate towards it if it is done on another map.</summary>
    Mark? MarkOn(Map map, Session player, QuestStep step)
    {
        var (number, name) = step.NextPlaceFor(player);
        if (number != map.Number) name = number is { } other ? GateAnswers.FindGateTo(map.Number, other)?.Mark : null;
        var chests = Realm.Get<ChestAnswers>();
        var isChest = step.Deed == Deed.CHEST;
        var start = player.Person?.Place ?? default;
        // Marks whose chest the player has emptied come last.
        var nearest = map.Marks.Where(mark => mark.Name == name).Select(static mark => (Mark?)mark)
            .MinBy(mark => (isChest && chests.IsEmptied(player, mark!.Value), Vector2.Distance(mark!.Value.Place, start)));
        return isChest && nearest is { } ground ? chests.PlaceOfChest(ground) : nearest;
    }
}
