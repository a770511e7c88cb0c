using System.Numerics;
using Talveria.Client.Items;

namespace Talveria.Realm;

/// <summary>Items on the ground: shows them to players nearby, lets players pick them up, and removes old ones.</summary>
sealed class LootAnswers : Answers
{
    /// <summary>Seconds until an item on the ground disappears.</summary>
    const double LIFE = 120;

    /// <summary>Seconds in which only the owner may pick up an item.</summary>
    const double OWNER_ONLY = 15;

    /// <summary>
    /// The maximum distance for picking up, in cells. It is generous, because the server's position of a walking player lags behind
    /// the client's.
    /// </summary>
    const float REACH = 4;

    /// <summary>
    /// The maximum distance between loot and its hunter, in cells. Keeps the loot of distant monsters well within the eight cells that
    /// auto hunt searches.
    /// </summary>
    const float MAX_HUNT_DISTANCE = 6.5f;

    const byte TAKEN = 0, GONE = 1, NOT_YOURS = 2, TOO_FAR = 3, NO_ROOM = 4;

    sealed record Loot(uint Index, Map Map, Vector2 Place, Thing Thing, Character? Owner, double FellAt, bool IsRare)
    {
        /// <summary>The players whose clients show the item. A warp clears the client's list, and gives the player a new Person.</summary>
        public HashSet<Person> Viewers { get; } = [];

        public float DistanceTo(Person person) => person.Map == Map ? Vector2.Distance(person.Place, Place) : float.MaxValue;
    }

    readonly List<Loot> _onGround = [];

    public LootAnswers(PracticeRealm realm) : base(realm)
    {
        Every(0.5, Update);
        On(PacketCode.ITEM_LOOT, PickUp);
        OnItemDropped((player, thing) => DropItem(thing, player.Person!, reach: 1.5f));
    }

    /// <summary>Drops an item within <paramref name="reach"/> cells of a being.</summary>
    /// <param name="owner">The only player who may pick it up at first.</param>
    public void DropItem(Thing thing, Being from, float reach, Session? owner = null, bool isRare = false)
    {
        var loot = new Loot(World.NextIndex(), from.Map, ChoosePlace(from, reach, owner?.Person), thing, owner?.Character, Realm.Now, isRare);
        _onGround.Add(loot);
        foreach (var person in World.Players) UpdateViewer(loot, person, hasFallen: true);
    }

    /// <summary>Draws a few places that are not behind a wall, and returns the one farthest from other items and beings.</summary>
    Vector2 ChoosePlace(Being from, float reach, Person? finder)
    {
        var taken = _onGround.Where(loot => loot.Map == from.Map).Select(static loot => loot.Place)
            .Concat(World.Near<Being>(from, reach + 1).Select(static being => being.Place)).Append(from.Place).ToList();
        var drawn = Enumerable.Range(0, 6).Select(_ => MoveCloser(from.Map.RandomOpenPlace(from.Place, reach, Realm.Random)));
        return drawn.Where(place => from.Map.IsClear(from.Place, place))
            .DefaultIfEmpty(from.Place).MaxBy(place => taken.Min(other => Vector2.Distance(other, place)));

        Vector2 MoveCloser(Vector2 place)
        {
            // No attack reaches that far, so the player is not hunting there.
            if (finder is null || finder.DistanceTo(from) >= Companions.SIGHT) return place;
            if (Vector2.Distance(finder.Place, place) <= MAX_HUNT_DISTANCE) return place;
            return finder.Place + Vector2.Normalize(place - finder.Place) * MAX_HUNT_DISTANCE;
        }
    }

    byte TryTake(Session player, Loot? loot)
    {
        if (loot is null || player.Person is not { IsDead: false } person) return GONE;
        if (loot.DistanceTo(person) > REACH) return TOO_FAR;
        if (loot.Owner is { } owner && owner != player.Character && Realm.Now < loot.FellAt + OWNER_ONLY) return NOT_YOURS;
        return player.Bags.Give(loot.Thing) ? TAKEN : NO_ROOM;
    }

    void PickUp(Session player, InPacket packet)
    {
        var index = packet.GetUInt32();
        var loot = _onGround.Find(loot => loot.Index == index);
        var result = TryTake(player, loot);
        player.Send(PacketCode.ITEM_LOOT, answer => answer.AddUInt8(result).AddUInt32(index));
        if (result != TAKEN) return;
        Remove(loot!);
        player.ShowNotification(loot!.Thing);
        // Items that a player has dropped do not count as loot.
        if (loot!.Owner is not null) player.Report(Deed.LOOT, loot.Thing.Id, loot.Thing.Count);
    }

    void Update()
    {
        while (_onGround is [var oldest, ..] && Realm.Now >= oldest.FellAt + LIFE) Remove(oldest);
        if (_onGround.Count == 0) return;
        foreach (var person in World.Players)
            foreach (var loot in _onGround) UpdateViewer(loot, person, hasFallen: false);
    }

    static void UpdateViewer(Loot loot, Person person, bool hasFallen)
    {
        var distance = loot.DistanceTo(person);
        if (distance > World.HIDE_DISTANCE) Hide(loot, person);
        else if (distance < World.SHOW_DISTANCE && loot.Viewers.Add(person))
            person.Player!.Send(OutPacket.Create(PacketCode.VIEWPORT_ITEM).AddUInt32(loot.Index).AddFloat(loot.Place.X).AddFloat(loot.Place.Y)
                .AddBool(hasFallen).AddThing(loot.Thing).AddUInt8(loot.IsRare ? (byte)(LootData.HIGHLIGHT | LootData.PARTICLES) : LootData.HIGHLIGHT));
    }

    static void Hide(Loot loot, Person person)
    {
        if (loot.Viewers.Remove(person)) person.Player!.Send(OutPacket.Create(PacketCode.VIEWPORT_REMOVE).AddBool(true).AddUInt32(loot.Index));
    }

    void Remove(Loot loot)
    {
        _onGround.Remove(loot);
        foreach (var person in World.Players) Hide(loot, person);
    }
}
