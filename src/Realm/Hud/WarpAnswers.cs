using System.Numerics;

namespace Talveria.Realm;

/// <summary>Warps for coins: the general ones from anywhere, and a faction's cheaper ones after its list was opened.</summary>
sealed class WarpAnswers : Answers
{
    const ushort WATCH = 0, FREE_KEELS = 1;

    /// <summary>The level from which the guard offers the warps of the Watch. Below it, players come only for quests.</summary>
    const int WATCH_LEVEL = 10;

    /// <summary>The distance in cells between an arrival point and the edge of the mark's area, where monsters may roam.</summary>
    const float ARRIVAL_DISTANCE = 4;

    /// <summary>The first direction from a mark in which an arrival point is searched, in degrees.</summary>
    const float WEST = 270;

    /// <summary>A quest points to a warp if its goal is at least this many cells away.</summary>
    const float WARP_DISTANCE = 30;

    /// <summary>A line of Warps.txt, which explains its columns.</summary>
    sealed record Destination(ushort Id, Caption Name, ushort Map, string Mark, long Price, int Level, byte Quest, byte Tier,
        bool IsContested, ushort? Faction = null);

    static readonly List<Destination> s_destinations = Catalogue.Read<Destination>("Warps");

    readonly Dictionary<Session, ushort> _openFactions = [];

    public WarpAnswers(PracticeRealm realm) : base(realm)
    {
        On(PacketCode.WARP_LIST, (player, packet) => SendList(player, packet.IsEmpty() ? null : packet.GetUInt16()));
        On(PacketCode.WARP, (player, packet) => Travel(player, packet.GetUInt16(), null));
        On(PacketCode.FACTION_WARP, (player, packet) =>
        {
            if (_openFactions.Remove(player, out var faction)) Travel(player, packet.GetUInt16(), faction);
        });
        OnTalk("Ferryman", (player, _) => Open(player, FREE_KEELS));
        OnTalk("HarbourGuard", (player, guard) =>
        {
            if (player.Character.Level >= WATCH_LEVEL) Open(player, WATCH);
            else player.Send(PacketCode.NPC_TALK, packet => packet.AddUInt16(guard.Role!.Window));
        });
        OnWarped(player => _openFactions.Remove(player));
        OnLeft(player => _openFactions.Remove(player));
        Command("faction", T("0 or 1: shows the places of the Watch or of the Free Keels"), (player, words) =>
            Open(player, words.Number(0, WATCH, FREE_KEELS)));
    }

    /// <summary>Returns the warp to a mark, or at least to its map; null when the mark is near or no warp is available.</summary>
    public static ushort? FindWarpTo(Session player, ushort? map, string mark)
    {
        var character = player.Character;
        var isHere = map == character.World;
        if (isHere && (player.Person is not { } person || IsNear(person, mark))) return null;
        // On the player's current map, only a warp to the mark itself saves a walk.
        var candidates = s_destinations.Where(place => place.Map == map && place.Faction is null && (!isHere || place.Mark == mark));
        var open = candidates.Where(place => place.Tier <= character.ClassData.ChangeUp && place.Level <= character.Level);
        return (open.FirstOrDefault(place => place.Mark == mark) ?? open.FirstOrDefault())?.Id;
    }

    static bool IsNear(Person person, string mark) =>
        person.Map.Marks.Exists(place => place.Name == mark && Vector2.Distance(person.Place, place.Place) < WARP_DISTANCE);

    void Open(Session player, ushort faction)
    {
        _openFactions[player] = faction;
        player.Send(PacketCode.FACTION_OPEN, packet => packet.AddUInt16(faction));
    }

    void SendList(Session player, ushort? faction) => player.Send(PacketCode.WARP_LIST, packet =>
    {
        var places = s_destinations.FindAll(place => place.Faction == faction);
        packet.AddListWithInt32Count(places, place => packet.AddUInt16(place.Id).AddString(place.Name).AddInt64(place.Price)
            .AddInt32(place.Level).AddUInt8(place.Quest).AddUInt16(place.Map).AddBool(!place.IsContested));
        var wanted = Realm.Get<QuestMarks>().MarkedWarpOf(player);
        var chosen = places.Find(place => place.Id == wanted) ?? places.FirstOrDefault();
        packet.AddUInt16(chosen?.Id ?? 0).AddBool(places.Exists(static place => place.IsContested));
    });

    void Travel(Session player, ushort id, ushort? faction)
    {
        if (s_destinations.Find(place => place.Id == id && place.Faction == faction) is not { } place) return;
        Realm.Get<EventMaps>().ConfirmLeaving(player, () => PayAndWarp(player, place));
    }

    void PayAndWarp(Session player, Destination place)
    {
        var refusal = TakeFare(player, place);
        if (!refusal.IsEmpty)
        {
            player.ShowBox(refusal);
            return;
        }
        var map = World.Map(place.Map);
        World.Warp(player, map.Number, Arrival(map, map.Find(place.Mark) ?? map.Start));
    }

    /// <summary>Takes the price of a warp, or returns the reason why the player cannot use it.</summary>
    static Caption TakeFare(Session player, Destination place)
    {
        if (player.Person is not { IsDead: false }) return T("You cannot travel right now.");
        if (player.Character.Level < place.Level) return T("You need level {0} to travel there.", place.Level);
        if (player.Character.ClassData.ChangeUp < place.Tier) return T("A quest of your class must be done first.");
        if (place.Price > 0 && !player.Purse.TryPay(place.Price)) return T("You do not have enough coins.");
        return default;
    }

    /// <summary>Returns the arrival point for a mark: beside it, with a clear path to it, and not on another mark.</summary>
    public static Vector2 Arrival(Map map, Mark mark)
    {
        // The start of a map is already an arrival point.
        if (mark.Name == "Start") return mark.Place;
        // Players arrive in front of a gate, not behind it.
        var first = mark.Name.StartsWith("Gate", StringComparison.Ordinal) ? mark.Direction : WEST;
        return Enumerable.Range(0, 16)
            .Select(side => mark.Place + (mark.Radius + ARRIVAL_DISTANCE) * Map.DirectionOf(first - side * 360f / 16))
            .Where(place => map.IsOpen(place, 1) && map.IsClear(place, mark.Place))
            .FirstOrDefault(place => map.Marks.TrueForAll(other => Vector2.Distance(other.Place, place) > ARRIVAL_DISTANCE / 2), mark.Place);
    }
}
