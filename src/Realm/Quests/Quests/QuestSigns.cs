using System.Numerics;
using Talveria.Client.Quests;

namespace Talveria.Realm;

/// <summary>
/// Shows where quests and first steps lead next: over the heads of those who wait, on the world map, at the merchant and among
/// the warps.
/// </summary>
sealed class QuestSigns : Answers
{
    /// <summary>The two signs of somebody who waits: beside the name, and in the air above.</summary>
    const byte ON_PLATE = 0, OVER_HEAD = 1;

    /// <summary>A player who is no more cells than this from the edge of a ground has arrived there.</summary>
    const float NEAR = 6;

    /// <summary>The signs that each player's game shows: over people, who are known by their creature's id, and in windows.</summary>
    readonly Dictionary<Session, (HashSet<int> People, HashSet<QuestMarkData> Marks)> _shown = [];

    public QuestSigns(PracticeRealm realm) : base(realm)
    {
        Every(1, ShowAll);
        Entered(Show, Turn.Last);
        Left(player => _shown.Remove(player));
        Seen((player, being) =>
        {
            if (being is Creature npc && _shown.TryGetValue(player, out var shown) && shown.People.Contains(npc.Id)) Mark(player, npc, true);
        });
        MapShown(SendPlaces);
        Done((player, deed) =>
        {
            // A chore leads elsewhere once its material is at hand.
            if (deed.Kind is Deed.GET or Deed.SPEND && Leads(player).Exists(lead => lead.Chore.Material?.Id == deed.Id)) Show(player);
        });
    }

    /// <summary>Brings the signs up to date for players who have walked: at the goal nobody needs a sign at a warp any more.</summary>
    void ShowAll()
    {
        foreach (var player in _shown.Keys.Where(static player => player.Person is not null).ToList()) Show(player);
    }

    static List<(int Id, string Name, Chore Chore)> Leads(Session player) =>
    [
        .. from errand in TutorialAnswers.UnderWay(player).Concat(QuestAnswers.UnderWay(player))
           let chore = errand.Next()
           where chore is not null
           select (errand.Quest, TutorialAnswers.TitleOf(errand.Quest) ?? Quest.Of(errand.Quest).Name, chore),
    ];

    public void Show(Session player)
    {
        Realm.Get<QuestGuide>().Show(player);
        var chores = Leads(player).ConvertAll(static lead => lead.Chore);
        var givers = QuestAnswers.GivenUp(player).Select(static quest => quest.Giver);
        HashSet<int> people = [.. chores.SelectMany(chore => WhoWaits(player, chore)), .. givers];
        // No more than one warp has a mark, so that the player knows which to take.
        var marks = chores.Select(chore => MarkOf(player, chore)).OfType<QuestMarkData>().DistinctBy(static mark => mark.Type).ToHashSet();
        var before = _shown.GetValueOrDefault(player, ([], []));
        _shown[player] = (people, marks);
        foreach (var npc in player.Person?.InView.OfType<Creature>() ?? [])
            if (people.Contains(npc.Id) != before.People.Contains(npc.Id)) Mark(player, npc, people.Contains(npc.Id));
        var changed = marks.Union(before.Marks).Except(marks.Intersect(before.Marks));
        foreach (var mark in changed)
            player.Send(PacketCode.QUEST_UI_MARK, packet => packet.AddUInt32((uint)mark.Type).AddUInt32(mark.Id).AddBool(marks.Contains(mark)));
    }

    /// <summary>The warp that leads to what is done next, if that is far away.</summary>
    public uint? WarpOf(Session player)
    {
        var warps = _shown.GetValueOrDefault(player).Marks?.Where(static mark => mark.Type == QuestMarkType.Teleport);
        return warps?.Select(static mark => (uint?)mark.Id).FirstOrDefault();
    }

    /// <summary>The creatures that have a sign for a chore: those whom it asks for, or whoever mixes or trades where it is done.</summary>
    IEnumerable<int> WhoWaits(Session player, Chore chore) => chore.Deed == Deed.TALK ? chore.Ids
        : World.Roles.Where(role => role.Name == chore.PlaceFor(player).Mark).Select(static role => (int)role.Creature);

    static QuestMarkData? MarkOf(Session player, Chore chore)
    {
        if (chore.Deed is Deed.BUY or Deed.SELL) return new(QuestMarkType.Vendor, 0);
        var (map, mark) = chore.PlaceFor(player);
        return WarpAnswers.Towards(player, map, mark) is { } warp ? new(QuestMarkType.Teleport, warp) : null;
    }

    static void Mark(Session player, Creature npc, bool isOn)
    {
        const byte USUAL_PICTURE = 0;

        foreach (var kind in (ReadOnlySpan<byte>)[ON_PLATE, OVER_HEAD])
            player.Send(PacketCode.OBJECT_QUEST_MARKER, packet => packet.AddUInt32(npc.Index).AddBool(isOn).AddUInt8(kind).AddUInt8(USUAL_PICTURE));
    }

    void SendPlaces(Session player) => player.Send(PacketCode.QUEST_MINI_MAP, packet =>
    {
        var map = World.Map(player.Character.World);
        var leads = from lead in Leads(player)
                    let mark = MarkOn(map, player, lead.Chore)
                    where mark is not null
                    // The world map writes a gate's own name beside it.
                    select (lead.Id, Name: IsGate(mark.Value) ? "" : lead.Name, Mark: mark.Value);
        var givers = from quest in QuestAnswers.GivenUp(player)
                     from npc in World.On(map).OfType<Creature>()
                     where npc.Id == quest.Giver
                     select (quest.Id, Name: (string)quest.Name, Mark: npc.Home);
        packet.AddList(leads.Concat(givers).DistinctBy(static lead => lead.Mark), lead =>
        {
            var ground = lead.Mark;
            var edge = WarpAnswers.Arrival(map, lead.Mark);
            var isThere = Vector2.Distance(player.Person?.Place ?? default, edge) < NEAR;
            // A walk to where monsters roam ends before them. A player who is there already is shown the middle.
            var place = ground.Reach == 0 || IsGate(ground) || isThere ? ground.Place : edge;
            packet.AddInt32(lead.Id).AddString(lead.Name).AddFloat(place.X).AddFloat(place.Y);
        });
    });

    static bool IsGate(Mark mark) => mark.Name.StartsWith("Gate", StringComparison.Ordinal);

    /// <summary>The nearest place of a map at which something is done, or else the gate that leads there.</summary>
    Mark? MarkOn(Map map, Session player, Chore chore)
    {
        var (number, name) = chore.PlaceFor(player);
        if (number != map.Number) name = number is { } other ? GateAnswers.Towards(map.Number, other)?.Mark : null;
        var chests = Realm.Get<ChestAnswers>();
        var isChest = chore.Deed == Deed.CHEST;
        var start = player.Person?.Place ?? default;
        // Marks whose chest the player has emptied come last.
        var nearest = map.Marks.Where(mark => mark.Name == name).Select(static mark => (Mark?)mark)
            .MinBy(mark => (isChest && chests.IsEmptied(player, mark!.Value), Vector2.Distance(mark!.Value.Place, start)));
        return isChest && nearest is { } ground ? chests.Beside(ground) : nearest;
    }
}
