/*
 * Lets players open chests near certain map marks and win five pieces of a random find. Open
 * checks the request and empties the chest through Fill, which shows the change to everybody on
 * that map. Refill, which Step runs, fills it again when its time has come. Enter and Send call
 * ShowChests as a player arrives on a map or leaves it.
 */
using System.Numerics;

namespace Talveria.Realm;

/// <summary>Chests stand about on the maps. Who opens one finds something, and it fills again.</summary>
partial class WorldAnswers
{
    const double REFILL_TIME = 60;

    sealed record Chest(uint Index, Map Map, Vector2 Place, float Direction)
    {
        /// <summary>When it can be opened again.</summary>
        public double Full { get; set; }
        public bool IsEmpty { get; set; }

        public void Show(Session to, bool isThere) => to.Send(PacketCode.OBJECT_VIEWPORT, packet =>
        {
            packet.AddUInt32(Index).AddBool(isThere);
            if (isThere) packet.AddUInt16(0).AddBool(!IsEmpty).AddFloat(Place.X).AddFloat(Place.Y).AddFloat(Direction);
        });
    }

    /// <summary>The marks beside which there is one.</summary>
    static readonly HashSet<string> s_chestMarks = ["Tinker", "Crabs", "Wreckers", "Hounds", "Fire"];

    /// <summary>Healing, mana and antidotes.</summary>
    static readonly ushort[] s_finds = [7169, 7172, 7176];

    /// <summary>
    /// Made on first use and then kept, so a chest keeps its index and the place drawn for it.
    /// </summary>
    List<Chest> Chests => field ??= [.. Maps.SelectMany(static map => map.Marks.Where(static mark => s_chestMarks.Contains(mark.Name)), (map, mark) =>
        new Chest(NextIndex(), map, map.Draw(mark.Place, 4, Realm.Random), mark.Direction))];

    void ShowChests(Session player, Map map, bool areThere)
    {
        foreach (var chest in Chests)
            if (chest.Map == map) chest.Show(player, areThere);
    }

    void Open(Session player, InPacket packet)
    {
        var (index, isSure) = (packet.GetUInt32(), packet.GetBool());
        var chest = Chests.Find(chest => chest.Index == index);
        // It takes a filled chest, a living player, the same map and a distance under 5: 4.9 will
        // do, 5 will not.
        var isReached = chest is { IsEmpty: false } && Find(player) is { IsDead: false } person && person.Map == chest.Map && Vector2.Distance(person.Place, chest.Place) < 5;
        player.Send(PacketCode.OBJECT_INTERACT, answer => answer.AddUInt8(isReached ? (byte)0 : (byte)1).AddUInt32(index).AddBool(isSure).AddInt32(ServerText.OpenChest));
        // Give comes last, so a request that is unsure or out of reach gives nothing, and the
        // chest is emptied only if Give returns true.
        if (!isReached || !isSure || !Realm.Get<ItemsAnswers>().Give(player, new(ItemList.Find(s_finds[Realm.Random.Next(s_finds.Length)])!, Count: 5))) return;
        // A chest opened at 100 fills at the first Refill from 160 on.
        chest!.Full = Realm.Now + REFILL_TIME;
        Fill(chest, isEmpty: true);
    }

    void Fill(Chest chest, bool isEmpty)
    {
        chest.IsEmpty = isEmpty;
        foreach (var (player, person) in _players)
            if (person.Map == chest.Map) chest.Show(player, isThere: true);
    }

    void Refill()
    {
        foreach (var chest in Chests)
            if (chest.IsEmpty && chest.Full <= Realm.Now) Fill(chest, isEmpty: false);
    }
}
