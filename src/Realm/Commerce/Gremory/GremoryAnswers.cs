using static Talveria.Realm.ItemId;

namespace Talveria.Realm;

/// <summary>Holds items for a character until they are collected or expire.</summary>
sealed class GremoryAnswers : Answers
{
    /// <summary>Indices in the client's palette.</summary>
    public const byte BLUE = 1, GOLD = 3, GREEN = 4, VIOLET = 20;

    /// <summary>Where to find items that are held.</summary>
    public static readonly Caption Held = T("Something is held for you: click the chest beside the map.");

    const int ITEMS_PER_PAGE = 6, DAYS_HELD = 90;
    const byte TAKEN = 0, GONE = 1, NO_ROOM = 2;

    /// <param name="Source">In English. It is translated when the player sees it.</param>
    public sealed record Parcel(uint Id, Thing Thing, string Source, byte Color, long Until);

    public sealed class Shelf
    {
        public uint LastId { get; set; }
        public List<Parcel> Parcels { get; init; } = [];
    }

    public GremoryAnswers(PracticeRealm realm) : base(realm)
    {
        // No packet has only the number of held items. Removing the unused id 0 sends it too.
        OnFirstEntered(static player =>
        {
            if (ParcelsOf(player.Character).Count is > 0 and var count)
                player.Send(PacketCode.GREMORY_ITEM_REMOVE, packet => packet.AddUInt32(0).AddInt32(count));
        });
        On(PacketCode.GREMORY_OPEN, static (player, packet) => SendPage(player, packet.GetInt32()));
        On(PacketCode.GREMORY_ITEM_USE, static (player, packet) => Take(player, packet.GetUInt32()));
        Command("held", T("[count]: lets things be held for you"), static (player, words) =>
        {
            (Caption Source, byte Color, Thing Thing)[] gifts =
            [
                (T("Reward"), GOLD, new(CRATE)), (T("Auction"), BLUE, new(BRIGHT_PEARL, 42)),
                (T("Event"), VIOLET, new(EMBER_RING)), (T("Gift"), GREEN, new(GALE_ELIXIR, 5)),
            ];
            foreach (var (source, color, thing) in Enumerable.Range(0, words.Number(0, 1, 99, defaultValue: 4)).Select(index => gifts[index % gifts.Length]))
                Hold(player.Character, source, color, thing);
        });
    }

    /// <summary>Holds items for a character, which may be offline.</summary>
    /// <param name="source">Where the items came from, in a word or two.</param>
    public static void Hold(Character character, Caption source, byte color, params IEnumerable<Thing> things)
    {
        var shelf = character.GetSaved<Shelf>();
        foreach (var thing in things)
        {
            var parcel = new Parcel(++shelf.LastId, thing, source.SourceText!, color, RealTime.Now + DAYS_HELD * DAY);
            shelf.Parcels.Add(parcel);
            character.Player?.Send(PacketCode.GREMORY_ITEM_ADD, packet => Write(packet, parcel).AddInt32(ParcelsOf(character).Count));
        }
    }

    /// <summary>Gives an item, or holds it and returns false if the inventory is full.</summary>
    public static bool GiveOrHold(Session player, Caption source, byte color, Thing thing)
    {
        if (player.Bags.Give(thing)) return true;
        Hold(player.Character, source, color, thing);
        return false;
    }

    static List<Parcel> ParcelsOf(Character character)
    {
        var parcels = character.GetSaved<Shelf>().Parcels;
        parcels.RemoveAll(static parcel => parcel.Until <= RealTime.Now);
        return parcels;
    }

    static OutPacket Write(OutPacket packet, Parcel parcel) =>
        packet.AddUInt32(parcel.Id).AddThing(parcel.Thing).AddInt64(parcel.Until - RealTime.Now).AddString(T(parcel.Source)).AddUInt8(parcel.Color);

    static void SendPage(Session player, int wanted) => player.Send(PacketCode.GREMORY_OPEN, packet =>
    {
        var parcels = ParcelsOf(player.Character);
        var (page, pages, shown) = Page.Of(parcels, wanted, ITEMS_PER_PAGE);
        packet.AddInt32(page).AddInt32(pages).AddListWithInt32Count(shown, parcel => Write(packet, parcel));
        packet.AddInt32(parcels.Count);
    });

    static void Take(Session player, uint id)
    {
        var parcels = ParcelsOf(player.Character);
        var parcel = parcels.Find(one => one.Id == id);
        var result = GONE;
        if (parcel is not null) result = player.Bags.Give(parcel.Thing) ? TAKEN : NO_ROOM;
        if (result == TAKEN) parcels.Remove(parcel!);
        player.Send(PacketCode.GREMORY_ITEM_USE, packet =>
        {
            packet.AddUInt32(id).AddUInt8(result);
            if (result != NO_ROOM) packet.AddInt32(parcels.Count);
        });
        if (result == TAKEN) player.ShowNotification(parcel!.Thing);
    }
}
