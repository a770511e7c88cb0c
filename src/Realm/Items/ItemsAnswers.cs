using Talveria.Client.Items;
using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>What characters own and wear, and where they keep it.</summary>
sealed class ItemsAnswers : Answers
{
    const byte REFUSED = 0, MOVED = 1, SWAPPED = 2, JOINED = 3;
    const int BAG = 30;

    public ItemsAnswers(PracticeRealm realm) : base(realm)
    {
        On(PacketCode.STORAGE_ITEM_MOVE, Move);
        On(PacketCode.ITEM_USE, Use);
        Command("item", "number [count] [level]: puts an item into your bag; 7169 is a potion", (player, words) =>
        {
            var info = ItemList.Find(ushort.Parse(words[0])) ?? throw new FormatException();
            Give(player, new(info, Count: words.Length > 1 ? Math.Clamp(int.Parse(words[1]), 1, Thing.STACK_SIZE) : 1, Level: words.Length > 2 ? byte.Parse(words[2]) : (byte)0));
        });
    }

    /// <summary>Tells a character that comes into the world what it has.</summary>
    public void Send(Session player, Character character)
    {
        var things = ThingsOf(character);
        foreach (var storage in (ReadOnlySpan<StorageType>)[StorageType.Wardrobe, StorageType.Inventory, StorageType.Warehouse])
            player.Send(PacketCode.STORAGE_ITEMS, packet =>
            {
                packet.AddUInt8((byte)storage);
                foreach (var ((_, slot), thing) in things.Where(entry => entry.Key.Storage == storage)) thing.Write(packet.AddUInt8(slot));
            });
    }

    static Dictionary<(StorageType Storage, byte Slot), Thing> ThingsOf(Character character)
    {
        if (character.Things is { } known) return known;
        var things = character.Things = [];
        foreach (var piece in character.Equipment)
            if (ItemList.Find(piece.Item) is { } info) things[(StorageType.Wardrobe, piece.Slot)] = new(info, piece.Level);
        byte slot = 0;
        foreach (var thing in FirstThings(character)) things[(StorageType.Inventory, slot++)] = thing;
        return things;
    }

    /// <summary>A beginner's bag: better gear to grow into, and what one needs on the road.</summary>
    static IEnumerable<Thing> FirstThings(Character character)
    {
        Color[] rarities = [Theme.Option, Theme.Excellent, Theme.Ancient, Theme.Legendary, Theme.Socket];
        var place = 0;
        foreach (var piece in ItemList.Outfit(character.ClassData.Id, tier: 2))
            yield return new(ItemList.Find(piece.Item)!, (byte)(place * 2), Rarity: rarities[place++ % rarities.Length]);
        foreach (var (id, count) in ((ushort, int)[])[(7169, 84), (7172, 61), (7176, 12), (7177, 3), (7178, 5), (7181, 7), (7182, 4)])
            if (ItemList.Find(id) is { } info) yield return new(info, Count: count);
    }

    public bool Give(Session player, Thing thing)
    {
        if (player.Character is not { } character) return false;
        var things = ThingsOf(character);
        for (byte slot = 0; slot < BAG; slot++)
            if (things.TryAdd((StorageType.Inventory, slot), thing))
            {
                Show(player, (StorageType.Inventory, slot), thing);
                return true;
            }
        SocialAnswers.Tell(player, "Your bag is full.");
        return false;
    }

    /// <summary>One of a stack is used up.</summary>
    void Use(Session player, InPacket packet)
    {
        const byte DONE = 0, NOT_USABLE = 2;

        if (player.Character is not { } character) return;
        var place = ((StorageType)packet.GetUInt8(), packet.GetUInt8());
        var things = ThingsOf(character);
        var isUsed = things.TryGetValue(place, out var thing) && thing.IsUsable;
        if (isUsed) Change(player, things, place, thing!.Count - 1);
        player.Send(PacketCode.ITEM_USE, answer => answer.AddUInt8((byte)place.Item1).AddUInt8(place.Item2).AddUInt8(isUsed ? DONE : NOT_USABLE));
    }

    /// <summary>Tells how many there are now; a stack of none is gone.</summary>
    static void Change(Session player, Dictionary<(StorageType Storage, byte Slot), Thing> things, (StorageType Storage, byte Slot) place, int count)
    {
        if (count > 0)
        {
            Show(player, place, things[place] = things[place] with { Count = count });
            return;
        }
        things.Remove(place);
        player.Send(PacketCode.STORAGE_ITEM_REMOVE, packet => packet.AddUInt8((byte)place.Storage).AddUInt8(place.Slot));
    }

    static void Show(Session player, (StorageType Storage, byte Slot) place, Thing thing) =>
        player.Send(PacketCode.STORAGE_ITEM_UPDATE, packet => thing.Write(packet.AddUInt8((byte)place.Storage).AddUInt8(place.Slot)));

    void Move(Session player, InPacket packet)
    {
        if (player.Character is not { } character) return;
        var (from, to) = (ReadPlace(), ReadPlace());
        var result = Move(player, character, from, to);
        player.Send(PacketCode.STORAGE_ITEM_MOVE, answer =>
            answer.AddUInt8(result).AddUInt8((byte)from.Storage).AddUInt8(from.Slot).AddUInt8((byte)to.Storage).AddUInt8(to.Slot));

        (StorageType Storage, byte Slot) ReadPlace() => ((StorageType)packet.GetUInt8(), packet.GetUInt8());
    }

    byte Move(Session player, Character character, (StorageType Storage, byte Slot) from, (StorageType Storage, byte Slot) to)
    {
        var things = ThingsOf(character);
        if (from == to || !things.TryGetValue(from, out var thing) || !Fits(character, thing, to)) return REFUSED;
        var other = things.GetValueOrDefault(to);
        if (other is not null && other.IsStack && other.Info == thing.Info && other.Count < Thing.STACK_SIZE)
        {
            Join(player, things, from, to);
            return JOINED;
        }
        if (other is not null && !Fits(character, other, from)) return REFUSED;
        things[to] = thing;
        if (other is null) things.Remove(from);
        else things[from] = other;
        foreach (var (place, piece) in ((ReadOnlySpan<((StorageType Storage, byte Slot), Thing?)>)[(from, other), (to, thing)]))
            if (place.Storage == StorageType.Wardrobe) Realm.Get<WorldAnswers>().Dress(player, place.Slot, piece);
        return other is null ? MOVED : SWAPPED;
    }

    /// <summary>Fills one stack from the other.</summary>
    static void Join(Session player, Dictionary<(StorageType Storage, byte Slot), Thing> things, (StorageType Storage, byte Slot) from, (StorageType Storage, byte Slot) to)
    {
        var all = things[from].Count + things[to].Count;
        Change(player, things, to, Math.Min(all, Thing.STACK_SIZE));
        Change(player, things, from, all - things[to].Count);
    }

    static bool Fits(Character character, Thing thing, (StorageType Storage, byte Slot) place) => place.Storage switch
    {
        StorageType.Inventory or StorageType.Warehouse => place.Slot < BAG,
        StorageType.Wardrobe => thing.Info.Fits(character.ClassData.Id)
            && (thing.Info.Slot == place.Slot || thing.Info is { Slot: EquipmentType.WEAPON_01, Hands: 1 } && place.Slot == EquipmentType.WEAPON_02),
        _ => false,
    };
}
