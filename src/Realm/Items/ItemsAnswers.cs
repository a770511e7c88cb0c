using Talveria.Client.Items;
using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>What characters begin with, and how they move and use their things.</summary>
sealed class ItemsAnswers : Answers
{
    const byte REFUSED = 0, MOVED = 1, SWAPPED = 2, JOINED = 3;

    public ItemsAnswers(PracticeRealm realm) : base(realm)
    {
        Entered(Send, Turn.Storages);
        On(PacketCode.STORAGE_ITEM_MOVE, Move);
        On(PacketCode.ITEM_USE, Use);
        Hero(Equip, Turn.Storages);
        Command("item", "number [count] [level]: puts an item into your bag; 7169 is a potion", static (player, words) =>
        {
            if (!player.Bags.Give(new Thing(words.Item(0).Id, words.Number(1, 1, 9999, standard: 1)) { Level = words.ItemLevel(2) })) player.Tell("Your bag is full.");
        });
        Command("coins", "amount: puts coins into your purse", static (player, words) =>
        {
            if (!player.Purse.Give(words.Number(0, 1, 100_000_000_000))) player.Tell("Your purse is full.");
        }, isForNewcomers: true);
        Command("wear", "item [level]: puts something on, such as the wings 6144 to 6149", static (player, words) =>
        {
            if (words.Item(0) is not { Slot: >= 0 } item) throw new CommandFault("That can't be worn.");
            if (!Wear(player, (byte)item.Slot, new(item.Id) { Level = words.ItemLevel(1) })) player.Tell("Your bag is full.");
        });
    }

    static void Send(Session player)
    {
        if (!player.Character.HasBegun) Begin(player.Character);
        foreach (var storage in (ReadOnlySpan<StorageType>)[StorageType.Wardrobe, StorageType.Inventory, StorageType.Warehouse, StorageType.Tovra]) player.Bags.Send(storage);
        player.Purse.Send();
    }

    /// <summary>A beginner's bag: better gear to grow into, and what one needs on the road.</summary>
    static void Begin(Character character)
    {
        Thing[] rarities = [new(0) { Luck = 1 }, new(0) { Excellent = 0b100000 }, new(0) { Ancient = new(2) }, new(0) { Option = 2 }, new(0) { Sockets = [new()] }];
        var gear = ItemList.Outfit(character.ClassData.Id, tier: 2).Select((piece, place) =>
            rarities[place % rarities.Length] with { Id = piece.Item, Level = (byte)(place * 2) });
        character.HasBegun = true;
        foreach (var piece in character.Equipment) character.Bags.Things.TryAdd(new(StorageType.Wardrobe, piece.Slot), new(piece.Item) { Level = piece.Level });
        character.Bags.Put(StorageType.Inventory, [.. gear, new(7169, 84), new(7172, 61), new(7176, 12), new(7177, 3), new(7178, 5), new(7181, 7), new(7182, 4), Thing.Coins(5000)]);
    }

    static void Equip(Session player)
    {
        while (player.Bags.Pages(StorageType.Inventory) < 4) player.Bags.AddPage(StorageType.Inventory);
        player.Purse.Give(Math.Max(0, 50_000_000 - player.Purse.Coins));
        foreach (var piece in ItemList.Outfit(player.Character.ClassData.Id, tier: 3))
            if (player.Bags[new(StorageType.Wardrobe, piece.Slot)]?.Id != piece.Item) Wear(player, piece.Slot, new(piece.Item) { Level = 9, Luck = 1 });
    }

    /// <summary>What was worn there goes into the bag.</summary>
    static bool Wear(Session player, byte slot, Thing thing)
    {
        var (bags, spot) = (player.Bags, new Spot(StorageType.Wardrobe, slot));
        return bags.Try(() => (bags[spot] is not { } old || bags.Put(StorageType.Inventory, old)) && bags.Change(spot, thing));
    }

    void Use(Session player, InPacket packet)
    {
        const byte DONE = 0, NOT_USABLE = 2;

        var spot = Spot.Read(packet);
        var thing = player.Bags[spot];
        var use = thing is null ? null : Realm.Hooks.Uses.GetValueOrDefault(thing.Id);
        var isUsed = thing is not null && (use is not null || thing.Complete().Has(ItemChainedFlag.USABLE))
            && player.Bags.Try(() => player.Bags.Take(spot) && (use is null || use(player, thing)));
        player.Send(PacketCode.ITEM_USE, answer => answer.AddSpot(spot).AddUInt8(isUsed ? DONE : NOT_USABLE));
        if (isUsed) player.Did(Deed.USE, thing!.Id);
    }

    void Move(Session player, InPacket packet)
    {
        var (from, to) = (Spot.Read(packet), Spot.Read(packet));
        var (thing, other) = (player.Bags[from], player.Bags[to]);
        var result = from == to || thing is null || !Fits(player, thing, to) ? REFUSED
            : other is null ? MOVED
            : other.Count < other.Most && other.IsLike(thing) ? JOINED
            : Fits(player, other, from) ? SWAPPED : REFUSED;
        if (result == JOINED)
        {
            var added = Math.Min(thing!.Count, other!.Most - other.Count);
            player.Bags.Try(() => player.Bags.Change(to, other with { Count = other.Count + added }) && player.Bags.Take(from, added));
        }
        player.Send(PacketCode.STORAGE_ITEM_MOVE, answer => answer.AddUInt8(result).AddSpot(from).AddSpot(to));
        // Only now, so that whatever a subject changes upon it reaches a game that has made the move.
        if (result is MOVED or SWAPPED) player.Bags.Swap(from, to);
    }

    bool Fits(Session player, Thing thing, Spot spot) => player.Bags.Exists(spot) && spot.Storage switch
    {
        var storage when Realm.Hooks.Admissions.TryGetValue(storage, out var fits) => fits(player, thing, spot),
        StorageType.Inventory or StorageType.Warehouse => true,
        StorageType.Wardrobe => thing.Info.Fits(player.Character.ClassData.Id)
            && (thing.Info.Slot == spot.Slot || thing.Info is { Slot: EquipmentType.WEAPON_01, Hands: 1 } && spot.Slot == EquipmentType.WEAPON_02),
        _ => false,
    };
}
