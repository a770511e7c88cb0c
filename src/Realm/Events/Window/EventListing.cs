namespace Talveria.Realm;

/// <summary>An event in the event window. The table EventInfo has its texts and Banners.txt its banner, by tab and id.</summary>
sealed record EventListing(byte Tab, byte Id, Thing[] Rewards)
{
    public const byte BATTLES = 0, GUILD_WARS = 2;
    public const ushort TICKET = 7198;

    /// <summary>The minimum level of each tier. Winning a tier unlocks the next one.</summary>
    public int[] TierLevels { get; init; } = [1];
    public (int Least, int Most) Players { get; init; } = (1, 1);
    public bool NeedsTicket { get; init; }

    /// <summary>Entries per day, or 0 for no limit.</summary>
    public byte Limit { get; init; }

    /// <summary>The slot of the cycle in which the event opens. Null if it is always open.</summary>
    public int? Slot { get; init; }

    /// <summary>The time message that announces the event. The next id says that it is open.</summary>
    public ushort? Message { get; init; }
}

/// <summary>A character's results, by the names of the events.</summary>
sealed class EventRecord
{
    public sealed class Entry
    {
        public long Day { get; set; }
        public byte EntriesOfDay { get; set; }
        public byte WonTiers { get; set; }
        public int Wins { get; set; }
        public int Points { get; set; }
    }

    public Dictionary<string, Entry> Events { get; set; } = [];

    public Entry Of(string name)
    {
        if (!Events.TryGetValue(name, out var entry))
        {
            entry = new();
            Events[name] = entry;
        }
        if (entry.Day != RealTime.DayNumber)
        {
            entry.Day = RealTime.DayNumber;
            entry.EntriesOfDay = 0;
        }
        return entry;
    }
}
