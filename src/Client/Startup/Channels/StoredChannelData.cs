namespace Talveria.Client.Startup;

/// <summary>The channel of the last visit, as it is remembered. The names are those of the stored text.</summary>
public sealed record StoredChannelId
{
    public uint zone_id { get; init; }
    public uint id { get; init; }
    public uint mirror_id { get; init; }
}

/// <summary>The remembered channel, and what the newest list says of it.</summary>
public sealed class StoredChannelData
{
    public StoredChannelId? Data { get; set; }
    public string Ip { get; set; } = "";
    public ushort Port { get; set; }
    public bool Subscription { get; set; }
    public bool IsFull { get; set; }

    public void Read() => Data = DataStorage.Read<StoredChannelId>(DataStorageKey.StoredServer);
}
