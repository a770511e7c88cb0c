using Talveria.Client.Items;

namespace Talveria.Realm;

/// <summary>A slot of a storage.</summary>
public readonly record struct Spot(StorageType Storage, byte Slot)
{
    public static Spot Read(InPacket packet) => new((StorageType)packet.GetUInt8(), packet.GetUInt8());

    /// <summary>Reads a spot whose slot has four bytes. A slot that is out of range becomes 255, which no storage has.</summary>
    public static Spot ReadWide(InPacket packet) => new((StorageType)packet.GetUInt8(), byte.CreateSaturating((uint)packet.GetInt32()));

    public static Spot InBag(byte slot) => new(StorageType.Inventory, slot);
    public static Spot Worn(int slot) => new(StorageType.Wardrobe, (byte)slot);
}

/// <summary>
/// The items of a character, in all storages. A method that returns false has changed nothing. Changes are sent to the player,
/// and changes of worn gear also to everybody who sees the character.
/// </summary>
public sealed class Bags(Character owner)
{
    public const int SLOTS_PER_PAGE = 30, MAX_PAGES = 6;

    const int WARDROBE_SLOTS = 16, TRADE_SLOTS = 12, ACTIVE_TOVRAS = TovraManager.TYPES;

    readonly List<Deed> _deeds = [];
    int _depth;

    internal Dictionary<Spot, Thing> Things { get; private set; } = [];

    public Thing? this[Spot spot] => Things.GetValueOrDefault(spot);

    /// <summary>The item in an inventory slot; null for other storages.</summary>
    public Thing? Carried(Spot spot) => spot.Storage == StorageType.Inventory ? this[spot] : null;

    /// <summary>The item in an inventory or wardrobe slot; null for other storages.</summary>
    public Thing? CarriedOrWorn(Spot spot) => spot.Storage is StorageType.Inventory or StorageType.Wardrobe ? this[spot] : null;

    /// <summary>The matching items in the inventory.</summary>
    public List<(Spot Spot, Thing Thing)> Carried(Func<Thing, bool> fits) => In(StorageType.Inventory).FindAll(one => fits(one.Thing));

    /// <summary>The matching items, first those that are worn, then those in the inventory.</summary>
    public List<(Spot Spot, Thing Thing)> CarriedOrWorn(Func<Thing, bool> fits) => [.. In(StorageType.Wardrobe).Where(one => fits(one.Thing)), .. Carried(fits)];

    /// <summary>The items of a storage, ordered by slot.</summary>
    public List<(Spot Spot, Thing Thing)> In(StorageType storage) =>
        [.. Things.Where(one => one.Key.Storage == storage).OrderBy(static one => one.Key.Slot).Select(static one => (one.Key, one.Value))];

    /// <summary>How many pieces of an item are in its <see cref="StorageOf"/> storage, or the amount of a currency.</summary>
    public long Count(ushort id) =>
        Purse.IsCurrency(id) ? owner.Purse[id] : In(StorageOf(new(id))).Where(one => one.Thing.Id == id).Sum(static one => one.Thing.Count);

    /// <summary>Whether the character can pay a price.</summary>
    public bool Has(Thing price) => Count(price.Id) >= price.Count;

    /// <summary>Makes several changes, or none if the deal returns false: <c>TryTransaction(() => Take(price) &amp;&amp; Give(ware))</c>.</summary>
    public bool TryTransaction(Func<bool> deal)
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
        if (isDone && _depth == 0) SendChanges(things, amounts);
        return isDone;
    }

    /// <summary>Whether a deal would succeed. Changes nothing.</summary>
    public bool WouldSucceed(Func<bool> deal)
    {
        var isPossible = false;
        TryTransaction(() =>
        {
            isPossible = deal();
            return false;
        });
        return isPossible;
    }

    /// <summary>Adds items to stacks first, then to free slots. Currencies go to the purse, and tovras to their own storage.</summary>
    public bool Give(params IEnumerable<Thing> things) => TryTransaction(() => things.All(thing => Add(StorageOf(thing), thing) && Report(Deed.GET, thing)));

    /// <summary>Adds items to a given storage without reporting a deed, for items that only change places.</summary>
    public bool Put(StorageType storage, params IEnumerable<Thing> things) => TryTransaction(() => things.All(thing => Add(storage, thing)));

    /// <summary>Whether <see cref="Give"/> would succeed.</summary>
    public bool HasRoom(params IEnumerable<Thing> things) => WouldSucceed(() => Give(things));

    /// <summary>Removes as many pieces of each item as its count, regardless of their options.</summary>
    public bool Take(params IEnumerable<Thing> things) => TryTransaction(() => things.All(thing => Remove(thing.Id, thing.Count) && Report(Deed.SPEND, thing)));

    /// <summary>Removes pieces from one slot, without reporting a deed.</summary>
    public bool Take(Spot spot, long count = 1) =>
        count > 0 && this[spot] is { } thing && thing.Count >= count && Replace(spot, thing with { Count = thing.Count - count });

    /// <summary>Replaces the item in a slot. Null empties it.</summary>
    public bool Replace(Spot spot, Thing? thing) => Exists(spot) && (thing is null || thing.Count <= thing.MaxStackSize) && TryTransaction(() =>
    {
        Set(spot, thing);
        return true;
    });

    /// <summary>Sends no items, because the client swaps them itself after a confirmed move.</summary>
    public void Swap(Spot first, Spot second)
    {
        var one = this[first];
        var other = this[second];
        Set(first, other);
        Set(second, one);
        UpdateGear(first);
        UpdateGear(second);
    }

    /// <summary>Sorts a storage, gear first, and merges stacks.</summary>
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

    public int Pages(StorageType storage) => 1 + Expansions(storage);

    int Expansions(StorageType storage) => owner.Expansions.GetValueOrDefault(storage);

    public bool CanGrow(StorageType storage) => HasPages(storage) && Pages(storage) < MAX_PAGES;

    public bool AddPage(StorageType storage)
    {
        if (!CanGrow(storage)) return false;
        owner.Expansions[storage] = Expansions(storage) + 1;
        SendPages(storage);
        return true;
    }

    public bool Exists(Spot spot) => spot.Slot < Slots(spot.Storage).End;

    public IEnumerable<Spot> FreeSlots(StorageType storage)
    {
        var (first, end) = Slots(storage);
        return Enumerable.Range(first, end - first).Select(slot => new Spot(storage, (byte)slot)).Where(spot => this[spot] is null);
    }

    /// <summary>Sends a whole storage. The client then closes every window that shows one of its items.</summary>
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
        owner.Player?.Send(PacketCode.STORAGE_EXPANSIONS, packet => packet.AddUInt8((byte)storage).AddUInt8((byte)Expansions(storage)));

    static bool HasPages(StorageType storage) => storage is StorageType.Inventory or StorageType.Warehouse or StorageType.Tovra;

    /// <summary>New items go into the slots from First on. Only the player can fill those before it.</summary>
    (int First, int End) Slots(StorageType storage) => storage switch
    {
        StorageType.Inventory or StorageType.Warehouse => (0, SLOTS_PER_PAGE * Pages(storage)),
        StorageType.Tovra => (ACTIVE_TOVRAS, ACTIVE_TOVRAS + SLOTS_PER_PAGE * Pages(storage)),
        StorageType.Wardrobe => (WARDROBE_SLOTS, WARDROBE_SLOTS),
        StorageType.Trade01 => (0, TRADE_SLOTS),
        _ => (0, 0),
    };

    /// <summary>The storage in which an item belongs.</summary>
    public static StorageType StorageOf(Thing thing) =>
        (thing.Kind2 ?? thing.Info.Kind) is ItemKind2.TOVRA or ItemKind2.TOVRA_MOUNT ? StorageType.Tovra : StorageType.Inventory;

    bool Add(StorageType storage, Thing thing)
    {
        if (thing.Count < 0) return false;
        if (thing.IsCurrency) return owner.Purse.Add(thing.Id, thing.Count);
        var left = thing.Count;
        var stacks = In(storage).Where(one => thing.IsStack && one.Thing.EqualsExceptCount(thing)).Select(static one => one.Spot);
        foreach (var spot in stacks.Concat(FreeSlots(storage)).TakeWhile(_ => left > 0))
        {
            var held = this[spot]?.Count ?? 0;
            var added = Math.Min(left, thing.MaxStackSize - held);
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
        // Removes low levels first, then small stacks.
        var held = In(StorageOf(new(id))).Where(one => one.Thing.Id == id).OrderBy(static one => (one.Thing.Level, one.Thing.Count));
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

    bool Report(string kind, Thing thing)
    {
        if (thing.Count > 0) _deeds.Add(new(kind, thing.Id, thing.Count));
        return true;
    }

    void SendChanges(Dictionary<Spot, Thing> things, Dictionary<ushort, long> amounts)
    {
        var changed = things.Keys.Union(Things.Keys).Where(spot => !ReferenceEquals(this[spot], things.GetValueOrDefault(spot))).ToList();
        foreach (var spot in changed)
        {
            if (this[spot] is { } thing) owner.Player?.Send(PacketCode.STORAGE_ITEM_UPDATE, packet => packet.AddSpot(spot).AddThing(thing));
            else owner.Player?.Send(PacketCode.STORAGE_ITEM_REMOVE, packet => packet.AddSpot(spot));
            var before = things.GetValueOrDefault(spot);
            var isSamePiece = before is not null && this[spot] is { } now && now == before with { Durability = now.Durability };
            UpdateGear(spot, isSamePiece);
        }
        foreach (var (id, amount) in owner.Amounts)
            if (amount != amounts.GetValueOrDefault(id)) owner.Purse.Send(id);
        Deed[] deeds = [.. _deeds];
        _deeds.Clear();
        foreach (var deed in deeds) owner.Player?.Report(deed.Kind, deed.Id, deed.Count);
    }

    /// <summary>Shows a change of worn gear to everybody who sees the player, and reports it as a deed.</summary>
    /// <param name="isSamePiece">Whether only the durability has changed.</param>
    void UpdateGear(Spot spot, bool isSamePiece = false)
    {
        // Tovras are not gear, but the active ones change the player's stats, too.
        var isTovra = spot is { Storage: StorageType.Tovra, Slot: < ACTIVE_TOVRAS };
        if (spot.Storage != StorageType.Wardrobe && !isTovra) return;
        if (!isTovra) owner.SetVisibleItem(spot.Slot, this[spot]?.WornAt(spot.Slot));
        var changesGear = !isSamePiece && !isTovra;
        owner.Player?.Report(Deed.WEAR, this[spot]?.Id ?? -1, changesGear ? 1 : 0);
    }
}
