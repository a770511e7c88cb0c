using System.Numerics;
using Talveria.Client.Items;

namespace Talveria.Realm;

/// <summary>What lies on the ground: who sees it, who may pick it up, and when it fades.</summary>
sealed class LootAnswers : Answers
{
    /// <summary>Seconds that a thing lies on the ground.</summary>
    const double LIFE = 120;

    /// <summary>Seconds after its fall in which only the owner may take a thing.</summary>
    const double OWNED = 15;

    /// <summary>
    /// How near a player must be to pick something up, in cells. It is generous, because the realm's picture of
    /// a walker is a step behind the game's.
    /// </summary>
    const float REACH = 4;

    /// <summary>
    /// How far from a hunter things may fall, in cells. An auto hunt fetches nothing from more than eight whole cells away, so the
    /// things of a monster that was shot from afar fall nearer.
    /// </summary>
    const float FETCHED = 6.5f;

    const byte TAKEN = 0, GONE = 1, NOT_YOURS = 2, TOO_FAR = 3, NO_ROOM = 4;

    sealed record Loot(uint Index, Map Map, Vector2 Place, Thing Thing, Character? Owner, double FellAt, bool IsRare)
    {
        /// <summary>
        /// Those whose game shows the thing. A player who warps comes back as another person, for the game has forgotten the ground.
        /// </summary>
        public HashSet<Person> Viewers { get; } = [];

        public float DistanceTo(Person person) => person.Map == Map ? Vector2.Distance(person.Place, Place) : float.MaxValue;
    }

    readonly List<Loot> _lying = [];

    public LootAnswers(PracticeRealm realm) : base(realm)
    {
        Every(0.5, LookAbout);
        On(PacketCode.ITEM_LOOT, PickUp);
        Dropped((player, thing) => Lay(thing, player.Person!, reach: 1.5f));
    }

    /// <summary>Lets a thing fall within so many cells of somebody.</summary>
    /// <param name="owner">The player who alone may take it at first.</param>
    public void Lay(Thing thing, Being from, float reach, Session? owner = null, bool isRare = false)
    {
        var loot = new Loot(World.NextIndex(), from.Map, FindRoom(from, reach, owner?.Person), thing, owner?.Character, Realm.Now, isRare);
        _lying.Add(loot);
        foreach (var person in World.Players) Look(loot, person, hasFallen: true);
    }

    /// <summary>Draws a few places, none of them behind a wall, and chooses the one farthest from other things and from feet.</summary>
    Vector2 FindRoom(Being from, float reach, Person? finder)
    {
        var taken = _lying.Where(loot => loot.Map == from.Map).Select(static loot => loot.Place)
            .Concat(World.Near<Being>(from, reach + 1).Select(static being => being.Place)).Append(from.Place).ToList();
        var drawn = Enumerable.Range(0, 6).Select(_ => Fetchable(from.Map.Draw(from.Place, reach, Realm.Random)));
        return drawn.Where(place => from.Map.IsClear(from.Place, place))
            .DefaultIfEmpty(from.Place).MaxBy(place => taken.Min(other => Vector2.Distance(other, place)));

        Vector2 Fetchable(Vector2 place)
        {
            // No shot goes that far, so the player is not hunting there.
            if (finder is null || finder.DistanceTo(from) >= Companions.SIGHT) return place;
            if (Vector2.Distance(finder.Place, place) <= FETCHED) return place;
            return finder.Place + Vector2.Normalize(place - finder.Place) * FETCHED;
        }
    }

    byte TryTake(Session player, Loot? loot)
    {
        if (loot is null || player.Person is not { IsDead: false } person) return GONE;
        if (loot.DistanceTo(person) > REACH) return TOO_FAR;
        if (loot.Owner is { } owner && owner != player.Character && Realm.Now < loot.FellAt + OWNED) return NOT_YOURS;
        return player.Bags.Give(loot.Thing) ? TAKEN : NO_ROOM;
    }

    void PickUp(Session player, InPacket packet)
    {
        var index = packet.GetUInt32();
        var loot = _lying.Find(loot => loot.Index == index);
        var result = TryTake(player, loot);
        player.Send(PacketCode.ITEM_LOOT, answer => answer.AddUInt8(result).AddUInt32(index));
        if (result != TAKEN) return;
        Remove(loot!);
        player.ShowFind(loot!.Thing);
        // A thing that a player has thrown down does not count as found.
        if (loot!.Owner is not null) player.Did(Deed.LOOT, loot.Thing.Id, loot.Thing.Count);
    }

    void LookAbout()
    {
        while (_lying is [var oldest, ..] && Realm.Now >= oldest.FellAt + LIFE) Remove(oldest);
        if (_lying.Count == 0) return;
        foreach (var person in World.Players)
            foreach (var loot in _lying) Look(loot, person, hasFallen: false);
    }

    static void Look(Loot loot, Person person, bool hasFallen)
    {
        var distance = loot.DistanceTo(person);
        if (distance > World.LOST) Hide(loot, person);
        else if (distance < World.VIEW && loot.Viewers.Add(person))
            person.Player!.Send(OutPacket.Create(PacketCode.VIEWPORT_ITEM).AddUInt32(loot.Index).AddFloat(loot.Place.X).AddFloat(loot.Place.Y)
                .AddBool(hasFallen).AddThing(loot.Thing).AddUInt8(loot.IsRare ? (byte)(LootData.HIGHLIGHT | LootData.PARTICLES) : LootData.HIGHLIGHT));
    }

    static void Hide(Loot loot, Person person)
    {
        if (loot.Viewers.Remove(person)) person.Player!.Send(OutPacket.Create(PacketCode.VIEWPORT_REMOVE).AddBool(true).AddUInt32(loot.Index));
    }

    void Remove(Loot loot)
    {
        _lying.Remove(loot);
        foreach (var person in World.Players) Hide(loot, person);
    }
}
