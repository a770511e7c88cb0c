/*
 * Answers the client's requests to move and use items, and fills bags on first entry and by
 * command. On entry, a new character gets its items before the storages are sent. A use takes one
 * piece and runs the handler registered for its id, both in one transaction, and repeats this up
 * to the requested amount. A move is first judged by CheckMove, which asks about reach, storage
 * and wearability, and its result decides whether stacks are merged before the reply or spots are
 * swapped after it.
 */
using Talveria.Client.Items;
using Talveria.Client.World;
using static Talveria.Realm.ItemId;

namespace Talveria.Realm;

/// <summary>Gives new characters their first items, and handles moving and using items.</summary>
sealed class ItemsAnswers : Answers
{
    const byte REFUSED = 0, MOVED = 1, SWAPPED = 2, MERGED = 3;

    /// <summary>The potions, scrolls and pearls that #hero gives.</summary>
    public static readonly IReadOnlyList<Thing> Provisions =
    [
        new(SMALL_HEALING_POTION, 84), new(SMALL_MANA_POTION, 61), new(ANTIDOTE, 12), new(ALE, 3), new(RETURN_SCROLL, 5),
        new(BRIGHT_PEARL, 7), new(BOLD_PEARL, 4),
    ];

    public ItemsAnswers(PracticeRealm realm) : base(realm)
    {
        OnEntered(Send, HookOrder.Storages);
        On(PacketCode.STORAGE_ITEM_MOVE, Move);
        On(PacketCode.ITEM_USE, (player, packet) => Use(player, PacketCode.ITEM_USE, Spot.Read(packet), 1));
        // Arguments are evaluated from left to right, which matches the packet: the spot comes
        // before the amount.
        On(PacketCode.ITEM_MULTIUSE, (player, packet) => Use(player, PacketCode.ITEM_MULTIUSE, Spot.Read(packet), packet.GetUInt16()));
        OnHeroCommand(Equip, HookOrder.Storages);
        Command("item", T("number [count] [level]: puts an item into your bag; 7169 is a potion"), static (player, words) =>
            player.GiveOrExplain([new(words.Item(0).Id, words.Number(1, 1, 9999, defaultValue: 1)) { Level = words.ItemLevel(2) }]));
        Command("coins", T("amount: puts coins into your purse"), static (player, words) =>
        {
            if (!player.Purse.Give(words.Number(0, 1, 100_000_000_000))) player.Tell(T("Your purse is full."));
        }, isForNewcomers: true);
        Command("wear", T("item [level]: puts something on, such as the wings 6144 to 6149"), static (player, words) =>
        {
            // Items that are not worn have slot -1, which the cast to byte below would turn into
            // 255.
            if (words.Item(0) is not { Slot: >= 0 } item) throw new CommandFault(T("That can't be worn."));
            if (!Wear(player, (byte)item.Slot, new(item.Id) { Level = words.ItemLevel(1) })) player.Tell(T("Your bag is full."));
        });
    }

    static void Send(Session player)
    {
        // Must come before the sending, so that the client's first view of the bags includes the
        // new items.
        if (!player.Character.HasBegun) GiveStartingItems(player.Character);
        foreach (var storage in (ReadOnlySpan<StorageType>)[StorageType.Wardrobe, StorageType.Inventory, StorageType.Warehouse, StorageType.Tovra])
            player.Bags.Send(storage);
        player.Purse.Send();
    }

    /// <summary>Gives a new character the gear of its class, some potions and coins.</summary>
    static void GiveStartingItems(Character character) => GiveStartingItems(character, new(SMALL_HEALING_POTION, 10), new(SMALL_MANA_POTION, 5), Thing.Coins(100));

    public static void GiveStartingItems(Character character, params IEnumerable<Thing> things)
    {
        // Marks the character as supplied, so that Send does not add the default items on entry,
        // even if another caller has given different ones.
        character.HasBegun = true;
        // TryAdd leaves a slot alone that already holds something, where Add would throw.
        foreach (var piece in character.Equipment) character.Bags.Things.TryAdd(Spot.Worn(piece.Slot), new(piece.Item) { Level = piece.Level });
        character.Bags.Put(StorageType.Inventory, things);
    }

    static void Equip(Session player)
    {
        while (player.Bags.Pages(StorageType.Inventory) < 4) player.Bags.AddPage(StorageType.Inventory);
        // Tops up instead of adding: with 30 of 84 potions in the bag, 54 are given. With 100, the
        // difference is negative and becomes 0.
        player.Bags.Give(Provisions.Select(one => one with { Count = Math.Max(0, one.Count - player.Bags.Count(one.Id)) }));
        player.Purse.Give(Math.Max(0, 50_000_000 - player.Purse.Coins));
        // A slot that already holds the right item is skipped, whatever its level, so repeating
        // the command does not fill the inventory with duplicates.
        foreach (var piece in ItemList.Outfit(player.Character.ClassData.Id, tier: 3))
            if (player.Bags[Spot.Worn(piece.Slot)]?.Id != piece.Item) Wear(player, piece.Slot, new(piece.Item) { Level = 9, Luck = 1 });
    }

    /// <summary>Equips an item. The one that was in its slot goes into the inventory.</summary>
    static bool Wear(Session player, byte slot, Thing thing)
    {
        // The old item must find room in the inventory before the new one takes its slot. If it
        // does not, the transaction fails and the result is false. Class, level and stats are not
        // checked here.
        var bags = player.Bags;
        var spot = Spot.Worn(slot);
        return bags.TryTransaction(() => (bags[spot] is not { } old || bags.Put(StorageType.Inventory, old)) && bags.Replace(spot, thing));
    }

    /// <summary>Uses pieces of a stack one by one, until one has no effect.</summary>
    void Use(Session player, ushort code, Spot spot, int amount)
    {
        const byte DONE = 0, NOT_NOW = 1, NOT_USABLE = 2;

        var thing = player.Bags.Carried(spot);
        // An open handler takes precedence over a use handler for the same id. Nothing is taken
        // from the stack, and no reply is sent from here.
        if (thing is not null && Realm.Hooks.OpenHandlers.TryGetValue(thing.Id, out var show))
        {
            show(player, spot);
            return;
        }
        // One success is enough for DONE: a request for 10 from a stack of 3 stops at the fourth
        // attempt with 3 used. An amount of 0 is answered with the refusal.
        var used = 0;
        // The client shows no message for NOT_NOW, because the reason is visible, such as a full bar.
        var refusal = thing is not null && Realm.Hooks.UseHandlers.ContainsKey(thing.Id) ? NOT_NOW : NOT_USABLE;
        while (used < amount && UseOne(player, spot)) used++;
        player.Send(code, answer => answer.AddSpot(spot).AddUInt8(used > 0 ? DONE : refusal));
    }

    bool UseOne(Session player, Spot spot)
    {
        // Read anew for each piece, because the previous one may have been the last of the stack.
        if (player.Bags.Carried(spot) is not { } thing) return false;
        if (!Realm.Hooks.UseHandlers.TryGetValue(thing.Id, out var use)) return false;
        // The handler gets the thing as it was before the piece was taken, so it can still read it
        // when the stack is gone. If the handler returns false, the piece counts as unused and is
        // not reported.
        if (!player.Bags.TryTransaction(() => player.Bags.Take(spot) && use(player, thing))) return false;
        player.Report(Deed.USE, thing.Id);
        return true;
    }

    void Move(Session player, InPacket packet)
    {
        var from = Spot.Read(packet);
        var to = Spot.Read(packet);
        var thing = player.Bags[from];
        var other = player.Bags[to];
        var result = CheckMove();
        if (result == MERGED)
        {
            // MERGED implies that both spots are filled. If 8 are dropped on 15 of at most 20, 5
            // move and 3 stay behind.
            var added = Math.Min(thing!.Count, other!.MaxStackSize - other.Count);
            player.Bags.TryTransaction(() => player.Bags.Replace(to, other with { Count = other.Count + added }) && player.Bags.Take(from, added));
        }
        player.Send(PacketCode.STORAGE_ITEM_MOVE, answer => answer.AddUInt8(result).AddSpot(from).AddSpot(to));
        // MOVED and SWAPPED make the client move the items, so all packets about the move must follow the reply.
        if (result is MOVED or SWAPPED) player.Bags.Swap(from, to);

        byte CheckMove()
        {
            // Without the first test, a partly filled stack dropped on its own spot would equal
            // itself and be merged with itself.
            if (from == to || thing is null) return REFUSED;
            if (!CanReach(player, from, to)) return REFUSED;
            if (!Fits(player, thing, to)) return REFUSED;
            if (other is null) return MOVED;
            // A full stack of the same item fails this test and is swapped instead.
            if (other.Count < other.MaxStackSize && other.EqualsExceptCount(thing)) return MERGED;
            // In a swap, the other item must also be allowed where the first came from. Dragging a
            // worn helmet onto a sword in the bag is refused, because the sword cannot go into the
            // helmet's slot.
            return Fits(player, other, from) ? SWAPPED : REFUSED;
        }
    }

    static bool CanReach(Session player, Spot from, Spot to) =>
        from.Storage != StorageType.Warehouse && to.Storage != StorageType.Warehouse || WarehouseAnswers.IsAtKeeper(player);

    /// <summary>Tovras belong in the tovra storage, and all other items outside of it.</summary>
    static bool IsRightStorage(Thing thing, Spot spot)
    {
        // Comparing the two answers refuses both mistakes at once: a tovra elsewhere, and another
        // item among the tovras.
        var isTovra = Bags.StorageOf(thing) == StorageType.Tovra;
        return isTovra == (spot.Storage == StorageType.Tovra);
    }

    /// <summary>
    /// A registered storage rule comes before the cases below and replaces them. A storage with
    /// neither is refused. MayWear writes to the chat, so it only runs once the spot is known to
    /// exist and to suit the item.
    /// </summary>
    bool Fits(Session player, Thing thing, Spot spot) => player.Bags.Exists(spot) && IsRightStorage(thing, spot) && spot.Storage switch
    {
        var storage when Realm.Hooks.StorageRules.TryGetValue(storage, out var fits) => fits(player, thing, spot),
        StorageType.Inventory => true,
        StorageType.Wardrobe => MayWear(player, thing.WithCalculatedValues(), spot.Slot),
        _ => false,
    };

    /// <summary>Shows the reason for a refusal in the chat, because the reply to a move cannot.</summary>
    static bool MayWear(Session player, Thing thing, byte slot)
    {
        var reason = WhyNotWorn(player, thing, slot);
        if (!reason.IsEmpty) player.Tell(reason);
        return reason.IsEmpty;
    }

    /// <summary>The reason why a player cannot wear an item in a slot; empty if it is allowed.</summary>
    /// <param name="thing">The result of <see cref="Thing.WithCalculatedValues"/>.</param>
    public static Caption WhyNotWorn(Session player, Thing thing, byte slot)
    {
        var character = player.Character;
        var info = thing.Info;
        // The list names only the first slot for rings and weapons. Any such ring also fits the
        // second slot, but a weapon only if it takes one hand.
        var isSecondRing = (info.Slot, slot) is (EquipmentType.RING_01, EquipmentType.RING_02);
        var isSecondWeapon = info.Hands == 1 && (info.Slot, slot) is (EquipmentType.WEAPON_01, EquipmentType.WEAPON_02);
        if (info.Slot != slot && !isSecondRing && !isSecondWeapon) return T("That is not worn there.");
        // No item of this realm requires an advanced class.
        if (!info.Fits(character.ClassData.Id)) return T("Your class cannot wear that.");
        if (thing.Broken > 0) return T("It is broken and must be restored first.");
        if (thing.RequiredLevel > character.Level) return T("You need level {0} for that.", thing.RequiredLevel);
        // A required stat that the character does not have counts as the default value, so a
        // positive requirement fails instead of throwing.
        if (thing.RequiredStat.Any(need => need.Value > character.Stats.ElementAtOrDefault(need.Stat))) return T("Your stats are too low for that.");

        if (slot > EquipmentType.WEAPON_02) return default;
        var right = InHand(EquipmentType.WEAPON_01);
        var left = InHand(EquipmentType.WEAPON_02);
        // Ammunition does not count as filling the left hand, so a two-handed bow can be worn with
        // its arrows. An empty hand is null and does not match either.
        var isLeftFull = left is { Kind: not (ItemKind2.ARROW or ItemKind2.BOLT or ItemKind2.QUIVER) };
        return right is { Hands: 2 } && isLeftFull ? T("A two-handed weapon leaves no hand free.") : default;

        // Sees the hands as they would be after the change: the new item in its slot, and what is
        // worn now in the other. The check therefore works in both directions, for a shield added
        // to a two-handed weapon and for the reverse.
        ItemInfo? InHand(byte hand) => hand == slot ? info : player.Bags[Spot.Worn(hand)]?.Info;
    }
}
