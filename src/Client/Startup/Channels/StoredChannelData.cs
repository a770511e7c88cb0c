namespace Talveria.Client.Startup;

/// <summary>The last channel that the player entered, as it is saved. The properties are named like the keys of the saved JSON.</summary>
public sealed record StoredChannelId
{
    public uint zone_id { get; init; }
    public uint id { get; init; }
    public uint mirror_id { get; init; }
}

/// <summary>The saved channel, with its data from the latest channel list.</summary>
public sealed class StoredChannelData
{
    public StoredChannelId? Data { get; set; }
    public string Ip { get; set; } = "";
    public ushort Port { get; set; }
    public bool Subscription { get; set; }
    public bool IsFull { get; set; }

    public void Read() => Data = DataStorage.Read<StoredChannelId>(DataStorageKey.StoredServer);
}
