using Talveria.Client.Items;

namespace Talveria.Client.Startup;

/// <summary>A zone of the channel list. Groups without channels are left out.</summary>
public sealed class ChannelZoneData
{
    public ChannelZoneData(InPacket packet)
    {
        Id = packet.GetUInt32();
        Name = packet.GetString();
        foreach (var group in packet.List(packet.GetUInt8(), static p => new ChannelGroupData(p)))
            if (group.Channels.Count > 0) Groups.TryAdd(group.Id, group);
    }

    public uint Id { get; }
    public string Name { get; }

    /// <summary>The groups by id, in the server's order.</summary>
    public OrderedDictionary<uint, ChannelGroupData> Groups { get; } = [];

    /// <summary>Reads a channel list. Zones without groups are left out; the others keep the server's order.</summary>
    public static OrderedDictionary<uint, ChannelZoneData> ReadAll(InPacket packet)
    {
        var zones = new OrderedDictionary<uint, ChannelZoneData>();
        foreach (var zone in packet.List(packet.GetUInt8(), static p => new ChannelZoneData(p)))
            if (zone.Groups.Count > 0) zones.TryAdd(zone.Id, zone);
        return zones;
    }
}

/// <summary>A group of channels. Some groups are for subscribers only.</summary>
public sealed class ChannelGroupData
{
    public ChannelGroupData(InPacket packet)
    {
        Id = packet.GetUInt32();
        Name = packet.GetString();
        Subscription = packet.GetBool();
        foreach (var channel in packet.List(packet.GetUInt8(), static p => new ChannelData(p))) Channels.TryAdd(channel.Id, channel);
    }

    public uint Id { get; }
    public string Name { get; }
    public bool Subscription { get; }
    public SortedList<uint, ChannelData> Channels { get; } = [];
}

/// <summary>A channel: one of several copies of the game world.</summary>
public sealed class ChannelData
{
    public const byte ORDINARY = 1;

    public ChannelData(InPacket packet)
    {
        Id = packet.GetUInt32();
        Name = packet.GetString();
        Population = packet.GetFloat();
        PopulationColor = packet.GetColor();
        IsFull = packet.GetBool();
        Type = packet.GetUInt8();
        foreach (var mirror in packet.List(packet.GetUInt8(), static p => new ChannelMirrorData(p))) ConnectionData.TryAdd(mirror.Id, mirror);
    }

    public uint Id { get; }
    public string Name { get; }

    /// <summary>How full the channel is, from 0 to 1.</summary>
    public float Population { get; set; }
    public Color PopulationColor { get; set; }
    public bool IsFull { get; set; }

    /// <summary>Lists mark every type but <see cref="ORDINARY"/> with a star.</summary>
    public byte Type { get; }

    /// <summary>The mirrors by id. Each is another address of the same channel.</summary>
    public SortedList<uint, ChannelMirrorData> ConnectionData { get; } = [];

    /// <summary>Formats a name of this channel for a list: "full" is added if it is full.</summary>
    public string WithFullMark(string name) => IsFull ? $"{name} ({T(3151, "full")})".SetColorID(ItemColorType.LOW_LEVEL) : name;
}

/// <summary>A mirror: one address of a channel.</summary>
public sealed class ChannelMirrorData(InPacket packet)
{
    public uint Id { get; } = packet.GetUInt32();
    public string Name { get; } = packet.GetString();
    public string Ip { get; } = packet.GetString();
    public ushort Port { get; } = packet.GetUInt16();

    /// <summary>Whether the channel window measures and shows the ping.</summary>
    public bool IsPing { get; } = packet.GetBool();
}
