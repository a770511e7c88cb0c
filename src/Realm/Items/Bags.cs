using Talveria.Client.Items;

namespace Talveria.Realm;

/// <summary>A slot of a storage.</summary>
public readonly record struct Spot(StorageType Storage, byte Slot)
{
    public static Spot Read(InPacket packet) => new((StorageType)packet.GetUInt8(), packet.GetUInt8());

    /// <summary>Reads a spot whose slot has four bytes. A slot that is out of range becomes one that never holds anything.</summary>
    public static Spot ReadWide(InPacket packet) => new((StorageType)packet.GetUInt8(), byte.CreateSaturating((uint)packet.GetInt32()));

    public static Spot InBag(byte slot) => new(StorageType.Inventory, slot);
    public static Spot Worn(int slot) => new(StorageType.Wardrobe, (byte)slot);
}

/// <summary>
/// What a character owns, in all its storages. A method that returns false has changed nothing. The player is told of each change
/// at once, and so is everybody who sees what the character wears.
/// </summary>
public sealed class Bags(Character owner)
{
    public const int PAGE = 30, MOST_PAGES = 6;

    const int WARDROBE_SLOTS = 16, TRADE_SLOTS = 12;

    /// <summary>So many slots of the tovras' storage are for those that are called out.</summary>
    const int TOVRAS_OUT = 3;

    readonly List<Deed> _deeds = [];
    int _depth;

    internal Dictionary<Spot, Thing> Things { get; private set; } = [];

    public Thing? this[Spot spot] => Things.GetValueOrDefault(spot);

    /// <summary>What lies in a slot of the bag; null for a slot of another storage.</summary>
    public Thing? Carried(Spot spot) => spot.Storage == StorageType.Inventory ? this[spot] : null;

    /// <summary>What lies in a slot of the bag or is worn in one; null for a slot of another storage.</summary>
    public Thing? AtHand(Spot spot) => spot.Storage is StorageType.Inventory or StorageType.Wardrobe ? this[spot] : null;

    /// <summary>All things in the bag that fit.</summary>
    public List<(Spot Spot, Thing Thing)> Carried(Func<Thing, bool> fits) => In(StorageType.Inventory).FindAll(one => fits(one.Thing));

    /// <summary>All things that fit, first the worn ones and then those in the bag.</summary>
    public List<(Spot Spot, Thing Thing)> AtHand(Func<Thing, bool> fits) => [.. In(StorageType.Wardrobe).Where(one => fits(one.Thing)), .. Carried(fits)];

    /// <summary>What a storage holds, by slot.</summary>
    public List<(Spot Spot, Thing Thing)> In(StorageType storage) =>
        [.. Things.Where(one => one.Key.Storage == storage).OrderBy(static one => one.Key.Slot).Select(static one => (one.Key, one.Value))];

    /// <summary>How many of an item there are, as the game counts them: in their <see cref="Home"/>, or in the purse.</summary>
    public long Count(ushort id) =>
        Purse.IsCurrency(id) ? owner.Purse[id] : In(Home(new(id))).Where(one => one.Thing.Id == id).Sum(static one => one.Thing.Count);

    /// <summary>Whether there are as many as a price asks for.</summary>
    public bool Has(Thing price) => Count(price.Id) >= price.Count;

    /// <summary>Does several things or, when the deal says no, none of them: <c>Try(() => Take(price) &amp;&amp; Give(ware))</c>.</summary>
    public bool Try(Func<bool> deal)
    {
        var things = new Dictionary<Spot, Thing>(Things);
        var amounts = new Dictionary<ushort, long>(owner.Amounts);
        var deeds = _deeds.Count;
        var isDone = false;
        _depth++;
        try { isDone = deal(); }
        finally
        {
            _depth--;
            if (!isDone)
            {
                Things = things;
                owner.Amounts = amounts;
                _deeds.RemoveRange(deeds, _deeds.Count - deeds);
            }
        }
        if (isDone && _depth == 0) Tell(things, amounts);
        return isDone;
    }

    /// <summary>Whether a deal would succeed; nothing changes either way.</summary>
    public bool Could(Func<bool> deal)
    {
        var isPossible = false;
        Try(() =>
        {
            isPossible = deal();
            return false;
        });
        return isPossible;
    }

    /// <summary>Fills stacks first, then free slots. Currencies go to the purse, and companions to their own storage.</summary>
    public bool Give(params IEnumerable<Thing> things) => Try(() => things.All(thing => Add(Home(thing), thing) && Note(Deed.GET, thing)));

    /// <summary>Puts things into the storage that is named. That counts as no deed, for such things only change their place.</summary>
    public bool Put(StorageType storage, params IEnumerable<Thing> things) => Try(() => things.All(thing => Add(storage, thing)));

    /// <summary>Whether <see cref="Give"/> would succeed.</summary>
    public bool HasRoom(params IEnumerable<Thing> things) => Could(() => Give(things));

    /// <summary>Takes so many of each item, whatever their options: prices and materials.</summary>
    public bool Take(params IEnumerable<Thing> things) => Try(() => things.All(thing => Remove(thing.Id, thing.Count) && Note(Deed.SPEND, thing)));

    /// <summary>Takes so many out of one slot.</summary>
    public bool Take(Spot spot, long count = 1) =>
        count > 0 && this[spot] is { } thing && thing.Count >= count && Change(spot, thing with { Count = thing.Count - count });

    /// <summary>Lets a slot hold another thing, or none.</summary>
    public bool Change(Spot spot, Thing? thing) => Exists(spot) && (thing is null || thing.Count <= thing.Most) && Try(() =>
    {
        Set(spot, thing);
        return true;
    });

    /// <summary>Exchanges what two slots hold. The player is not told, as the game makes a move itself once it is confirmed.</summary>
    public void Swap(Spot first, Spot second)
    {
        var one = this[first];
        var other = this[second];
        Set(first, other);
        Set(second, one);
        Dress(first);
        Dress(second);
    }

    /// <summary>Puts a storage in order: gear first, then the rest by kind, with stacks joined.</summary>
    public void Sort(StorageType storage)
    {
        if (!HasPages(storage)) return;
        var paged = In(storage).FindAll(one => one.Spot.Slot >= Slots(storage).First);
        foreach (var (spot, _) in paged) Things.Remove(spot);
        var sorted = paged.OrderBy(static one => (one.Thing.Info.Slot < 0, one.Thing.Info.Slot, one.Thing.Id, -one.Thing.Level));
        foreach (var (_, thing) in sorted) Add(storage, thing);
        Send(storage);
    }

    // Pages

    public int Pages(StorageType storage) => 1 + owner.Expansions.GetValueOrDefault(storage);

    public bool CanGrow(StorageType storage) => HasPages(storage) && Pages(storage) < MOST_PAGES;

    public bool AddPage(StorageType storage)
    {
        if (!CanGrow(storage)) return false;
        owner.Expansions[storage] = Pages(storage);
        SendPages(storage);
        return true;
    }

    public bool Exists(Spot spot) => spot.Slot < Slots(spot.Storage).End;

    public IEnumerable<Spot> Free(StorageType storage)
    {
        var (first, end) = Slots(storage);
        return Enumerable.Range(first, end - first).Select(slot => new Spot(storage, (byte)slot)).Where(spot => this[spot] is null);
    }

    /// <summary>Sends a whole storage; the game closes every window that shows one of its things.</summary>
    public void Send(StorageType storage)
    {
        if (HasPages(storage)) SendPages(storage);
        owner.Player?.Send(PacketCode.STORAGE_ITEMS, packet =>
        {
            packet.AddUInt8((byte)storage);
            foreach (var (spot, thing) in In(storage)) packet.AddUInt8(spot.Slot).AddThing(thing);
        });
    }

    void SendPages(StorageType storage) =>
        owner.Player?.Send(PacketCode.STORAGE_EXPANSIONS, packet => packet.AddUInt8((byte)storage).AddUInt8((byte)(Pages(storage) - 1)));

    static bool HasPages(StorageType storage) => storage is StorageType.Inventory or StorageType.Warehouse or StorageType.Tovra;

    /// <summary>
    /// The slots into which things can be given are those from First on. Whatever lies before it was put there by the player.
    /// </summary>
    (int First, int End) Slots(StorageType storage) => storage switch
    {
        StorageType.Inventory or StorageType.Warehouse => (0, PAGE * Pages(storage)),
        StorageType.Tovra => (TOVRAS_OUT, TOVRAS_OUT + PAGE * Pages(storage)),
        StorageType.Wardrobe => (WARDROBE_SLOTS, WARDROBE_SLOTS),
        StorageType.Trade01 => (0, TRADE_SLOTS),
        _ => (0, 0),
    };

    /// <summary>The storage into which a thing goes when it is given to somebody.</summary>
    public static StorageType Home(Thing thing) =>
        (thing.Kind2 ?? thing.Info.Kind) is ItemKind2.TOVRA or ItemKind2.TOVRA_MOUNT ? StorageType.Tovra : StorageType.Inventory;

    bool Add(StorageType storage, Thing thing)
    {
        if (thing.Count < 0) return false;
        if (thing.IsCurrency) return owner.Purse.Add(thing.Id, thing.Count);
        var left = thing.Count;
        var stacks = In(storage).Where(one => thing.IsStack && one.Thing.IsLike(thing)).Select(static one => one.Spot);
        foreach (var spot in stacks.Concat(Free(storage)).TakeWhile(_ => left > 0))
        {
            var held = this[spot]?.Count ?? 0;
            var added = Math.Min(left, thing.Most - held);
            if (added <= 0) continue;
            Set(spot, thing with { Count = held + added });
            left -= added;
        }
        return left == 0;
    }

    bool Remove(ushort id, long count)
    {
        if (count < 0) return false;
        if (Purse.IsCurrency(id)) return owner.Purse.Add(id, -count);
        // What was improved goes last, and small stacks go first.
        var held = In(Home(new(id))).Where(one => one.Thing.Id == id).OrderBy(static one => (one.Thing.Level, one.Thing.Count));
        foreach (var (spot, thing) in held.TakeWhile(_ => count > 0))
        {
            var taken = Math.Min(count, thing.Count);
            Set(spot, thing with { Count = thing.Count - taken });
            count -= taken;
        }
        return count == 0;
    }

    void Set(Spot spot, Thing? thing)
    {
        if (thing is { Count: > 0 }) Things[spot] = thing;
        else Things.Remove(spot);
    }

    bool Note(string kind, Thing thing)
    {
        if (thing.Count > 0) _deeds.Add(new(kind, thing.Id, thing.Count));
        return true;
    }

    void Tell(Dictionary<Spot, Thing> things, Dictionary<ushort, long> amounts)
    {
        var changed = things.Keys.Union(Things.Keys).Where(spot => !ReferenceEquals(this[spot], things.GetValueOrDefault(spot))).ToList();
        foreach (var spot in changed)
        {
            if (this[spot] is { } thing) owner.Player?.Send(PacketCode.STORAGE_ITEM_UPDATE, packet => packet.AddSpot(spot).AddThing(thing));
            else owner.Player?.Send(PacketCode.STORAGE_ITEM_REMOVE, packet => packet.AddSpot(spot));
            var before = things.GetValueOrDefault(spot);
            var isSamePiece = before is not null && this[spot] is { } now && now == before with { Durability = now.Durability };
            Dress(spot, isSamePiece);
        }
        foreach (var (id, amount) in owner.Amounts)
            if (amount != amounts.GetValueOrDefault(id)) owner.Purse.Send(id);
        Deed[] deeds = [.. _deeds];
        _deeds.Clear();
        foreach (var deed in deeds) owner.Player?.Did(deed.Kind, deed.Id, deed.Count);
    }

    /// <summary>Tells everybody who sees the player what is worn in a slot now, and counts that as a deed.</summary>
    /// <param name="isSamePiece">The piece was there before, and has only worn down or was mended.</param>
    void Dress(Spot spot, bool isSamePiece = false)
    {
        // A tovra is no gear, but whoever calls it out is the stronger for it.
        var isTovra = spot is { Storage: StorageType.Tovra, Slot: < TOVRAS_OUT };
        if (spot.Storage != StorageType.Wardrobe && !isTovra) return;
        if (!isTovra) owner.Dress(spot.Slot, this[spot]?.WornAt(spot.Slot));
        var changesGear = !isSamePiece && !isTovra;
        owner.Player?.Did(Deed.WEAR, this[spot]?.Id ?? -1, changesGear ? 1 : 0);
    }
}
