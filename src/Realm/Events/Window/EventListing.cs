namespace Talveria.Realm;

/// <summary>How the event window offers an event. Its words stand in the table EventInfo and its banner in Banners.txt, by tab and id.</summary>
sealed record EventListing(byte Tab, byte Id, Thing[] Rewards)
{
    public const byte BATTLES = 0, GUILD_WARS = 2;
    public const ushort TICKET = 7198;

    /// <summary>The least level of each tier. A tier opens when the one before it is won.</summary>
    public int[] Tiers { get; init; } = [1];
    public (int Least, int Most) Players { get; init; } = (1, 1);
    public bool NeedsTicket { get; init; }

    /// <summary>Entries a day; 0 for any number.</summary>
    public byte Limit { get; init; }

    /// <summary>When it opens within the round of all battles, counted in slots; none for what is always open.</summary>
    public int? Slot { get; init; }

    /// <summary>The time message that announces it; the next number says that it is open.</summary>
    public ushort? Message { get; init; }
}

/// <summary>What a character has done in the events, by their names.</summary>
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
        if (entry.Day != RealTime.Today)
        {
            entry.Day = RealTime.Today;
            entry.EntriesOfDay = 0;
        }
        return entry;
    }
}
