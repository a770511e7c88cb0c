namespace Talveria.Client.Items;

/// <summary>An option and its grade.</summary>
public readonly record struct GradedOptionData(byte Id, byte Grade)
{
    public static GradedOptionData Read(InPacket packet) => new(packet.GetUInt8(), packet.GetUInt8());
}

/// <summary>An option of a set.</summary>
public readonly record struct SetOptionData(byte Id, int Value, bool IsMastery)
{
    public static SetOptionData Read(InPacket packet) => new(packet.GetUInt8(), packet.GetInt32(), packet.GetBool());
}

/// <summary>An attribute with its value. The type selects the format of the value.</summary>
public readonly record struct ItemAttributeData(uint Id, int Value, byte Type)
{
    public static ItemAttributeData Read(InPacket packet) => new(packet.GetUInt32(), packet.GetInt32(), packet.GetUInt8());
}

/// <summary>Attributes under one heading, which are all active or all inactive.</summary>
public sealed record ItemAttributeGroup(uint Id, bool IsActive, byte ColorId, IReadOnlyList<ItemAttributeData> Attributes)
{
    public static ItemAttributeGroup Read(InPacket packet) =>
        new(packet.GetUInt32(), packet.GetBool(), packet.GetUInt8(), packet.List(packet.GetUInt8(), ItemAttributeData.Read));
}

/// <summary>An attribute with its own colour.</summary>
public readonly record struct ItemStatAttributeData(uint Id, int Value, byte Type, byte ColorId)
{
    public static ItemStatAttributeData Read(InPacket packet) =>
        new(packet.GetUInt32(), packet.GetInt32(), packet.GetUInt8(), packet.GetUInt8());
}

/// <summary>An attribute that an upgrade can add, with the range of its value.</summary>
public readonly record struct ItemUpgradeAttributeData(uint Id, int MinValue, int MaxValue, byte Type, byte ColorId = 0)
{
    public static ItemUpgradeAttributeData Read(InPacket packet) =>
        new(packet.GetUInt32(), packet.GetInt32(), packet.GetInt32(), packet.GetUInt8());

    public static ItemUpgradeAttributeData ReadColored(InPacket packet) => Read(packet) with { ColorId = packet.GetUInt8() };
}

/// <summary>A gem socket. It is empty if it has no item.</summary>
/// <param name="Available">Whether the gem is active.</param>
public sealed record GemSocketData(byte ColorId, Item? GemItem, bool Available)
{
    public static GemSocketData Read(InPacket packet)
    {
        var color = packet.GetUInt8();
        return packet.GetBool() ? new(color, packet.GetItem(), packet.GetBool()) : new(color, null, false);
    }
}

/// <summary>A socket for a seed sphere. The id is <see cref="Item.NO_OPTION"/> if it is empty.</summary>
public sealed record SocketOptionData(byte Id, byte Level, Item? SeedItem)
{
    public static SocketOptionData Read(InPacket packet)
    {
        var id = packet.GetUInt8();
        var level = packet.GetUInt8();
        return new(id, level, id == Item.NO_OPTION ? null : packet.GetItem());
    }
}

/// <summary>An option of an errtel and its level.</summary>
public readonly record struct ErrtelData(byte Option, byte Level)
{
    public static ErrtelData Read(InPacket packet) => new(packet.GetUInt8(), packet.GetUInt8());
}

/// <summary>The content of an errtel socket: the options by rank, and the errtel unless the socket is empty.</summary>
public sealed record PentagramErrtel(SortedList<byte, ErrtelData> Data, Item? Item)
{
    public static PentagramErrtel Read(InPacket packet)
    {
        var count = packet.GetUInt8();
        var data = packet.Map(count, p => p.GetUInt8(), ErrtelData.Read);
        return new(data, count > 0 ? packet.GetItem() : null);
    }
}
