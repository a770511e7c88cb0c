using Talveria.Client.Items;
using Talveria.Client.World;

namespace Talveria.Realm;

/// <summary>An equipped item, as other players see it.</summary>
/// <param name="Slot">One of <see cref="EquipmentType"/>.</param>
public readonly record struct Worn(byte Slot, ushort Item, byte Level = 0, bool IsExcellent = false, bool IsAncient = false);

/// <summary>Ids of texts in the database bundle that the realm sends.</summary>
static class ServerText
{
    public const int PasswordsDiffer = 1385;
    public const int BadEmail = 2439;
    public const int NameTaken = 84;
    public const int WrongLength = 10201;
    public const int NoSuchAccount = 10202;
    public const int PasswordChanged = 10203;
    public const int EmailChanged = 10204;
}

/// <summary>Writes records that the client can only read.</summary>
public static class Records
{
    public static OutPacket AddThing(this OutPacket packet, Thing thing)
    {
        thing.WithCalculatedValues().Write(packet);
        return packet;
    }

    public static OutPacket AddSpot(this OutPacket packet, Spot spot) => packet.AddUInt8((byte)spot.Storage).AddUInt8(spot.Slot);

    /// <summary>For packets with a 32-bit slot.</summary>
    public static OutPacket AddWideSpot(this OutPacket packet, Spot spot) => packet.AddUInt8((byte)spot.Storage).AddInt32(spot.Slot);

    /// <summary>A list of items to choose from, each after its slot.</summary>
    public static OutPacket AddChoices(this OutPacket packet, List<(Spot Spot, Thing Thing)> things) =>
        packet.AddListWithInt32Count(things, one => packet.AddSpot(one.Spot).AddThing(one.Thing));

    public static OutPacket AddWideChoices(this OutPacket packet, List<(Spot Spot, Thing Thing)> things) =>
        packet.AddListWithInt32Count(things, one => packet.AddWideSpot(one.Spot).AddThing(one.Thing));

    public static OutPacket AddClass(this OutPacket packet, CharacterClassData data) =>
        packet.AddUInt8(data.Id).AddUInt8(data.ChangeUp).AddUInt8(data.Gender).AddUInt8(data.Version).AddUInt8(data.ModelChangeUp);

    public static OutPacket AddEquipment(this OutPacket packet, Worn piece)
    {
        packet.AddUInt8(piece.Slot).AddUInt16(piece.Item);
        var item = ItemList.Find(piece.Item);
        // These two are always set, for the fields at the end.
        var flags = new ChainedFlags(EquipmentChainedFlag.LEVEL, EquipmentChainedFlag.KIND_2);
        if (item is { Hands: 2 }) flags.Add(EquipmentChainedFlag.TWO_HAND);
        if (piece.IsExcellent) flags.Add(EquipmentChainedFlag.EXCELLENT);
        if (piece.IsAncient) flags.Add(EquipmentChainedFlag.ANCIENT);
        if (piece.Item == Item.Raven) flags.Add(EquipmentChainedFlag.DARK_RAVEN);
        flags.Write(packet);
        return packet.AddUInt8(piece.Level).AddUInt8(item?.Kind ?? 0);
    }
}
