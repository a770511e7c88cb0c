using Talveria.Client.Items;
using static Talveria.Client.Items.ItemChainedFlag;

namespace Talveria.Realm;

/// <summary>Keeping order in the bag: splitting, sorting, dropping and destroying, and one more page.</summary>
sealed class BagAnswers : Answers
{
    const byte DONE = 0;

    /// <summary>The game's question names it.</summary>
    const long PAGE_PRICE = 20_000;

    public BagAnswers(PracticeRealm realm) : base(realm)
    {
        On(PacketCode.ITEM_SPLIT, Split);
        On(PacketCode.ITEM_DROP, Drop);
        On(PacketCode.ITEM_DESTROY, Destroy);
        On(PacketCode.SORT_STORAGE, Sort);
        On(PacketCode.PURCHASE_EXPANSION, BuyPage);
    }

    static void Split(Session player, InPacket packet)
    {
        const byte NO_STACK = 1, TOO_MANY = 2, NO_ITEM = 5, NO_ROOM = 7;

        var spot = Spot.Read(packet);
        var amount = packet.GetUInt16();
        var bags = player.Bags;
        var result = bags.Carried(spot) is not { } thing ? NO_ITEM
            : !thing.IsStack ? NO_STACK
            : amount == 0 || amount >= thing.Count ? TOO_MANY
            : bags.Free(spot.Storage).Take(1).Any(free =>
                bags.Try(() => bags.Take(spot, amount) && bags.Change(free, thing with { Count = amount }))) ? DONE
            : NO_ROOM;
        player.Send(PacketCode.ITEM_SPLIT, answer => answer.AddUInt8(result).AddSpot(spot));
    }

    void Drop(Session player, InPacket packet)
    {
        const byte FORBIDDEN = 1, NO_ITEM = 6, NOT_HERE = 7, BOUND = 9;

        var spot = Spot.Read(packet);
        var thing = player.Bags.Carried(spot);
        var result = thing is null ? NO_ITEM
            : player.Person is not { IsDead: false } ? NOT_HERE
            : thing.Complete().Has(DROP) ? DONE
            : thing.Has(BIND) ? BOUND : FORBIDDEN;
        if (result == DONE && player.Bags.Change(spot, null)) Realm.Hooks.Dropped.Raise((player, thing!));
        var place = player.Person?.Place ?? default;
        player.Send(PacketCode.ITEM_DROP, answer => answer.AddSpot(spot).AddFloat(place.X).AddFloat(place.Y).AddUInt8(result));
    }

    static void Destroy(Session player, InPacket packet)
    {
        const byte REFUSED = 1;

        var spot = Spot.Read(packet);
        var isGone = player.Bags.Carried(spot)?.Complete().Has(DESTROY) == true && player.Bags.Change(spot, null);
        player.Send(PacketCode.ITEM_DESTROY, answer => answer.AddSpot(spot).AddUInt8(isGone ? DONE : REFUSED));
    }

    static void Sort(Session player, InPacket packet)
    {
        player.Bags.Sort((StorageType)packet.GetUInt8());
        player.Send(PacketCode.SORT_STORAGE, static answer => answer.AddUInt8(0).AddUInt8(DONE));
    }

    static void BuyPage(Session player, InPacket packet)
    {
        const byte TOO_DEAR = 2, NO_MORE = 3;

        var storage = (StorageType)packet.GetUInt8();
        var result = !player.Bags.CanGrow(storage) ? NO_MORE : player.Purse.TryPay(PAGE_PRICE) && player.Bags.AddPage(storage) ? DONE : TOO_DEAR;
        player.Send(PacketCode.PURCHASE_EXPANSION, answer => answer.AddUInt8((byte)storage).AddUInt8(result));
    }
}
