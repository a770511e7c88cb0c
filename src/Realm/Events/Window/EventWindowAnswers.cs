using Talveria.Client.Events;
using Talveria.Client.Items;

namespace Talveria.Realm;

/// <summary>Which events are open, what they ask and what they pay. The battles open in turn, so that two are always open.</summary>
sealed class EventWindowAnswers : Answers
{
    /// <summary>Seconds from one opening to the next; slots in a round, and slots for which a battle stays open.</summary>
    const int SLOT = 300, SLOTS = 4, OPEN_SLOTS = 2;

    const byte ENTERED = 0, CLOSED = 1, NO_TICKET = 2, TOO_LOW = 3, FULL = 5, TOO_OFTEN = 6, NOT_NOW = 7;

    /// <summary>A refusal to which the game says nothing: the realm has said why.</summary>
    const byte EXPLAINED = 255;

    const byte ON_ENTRY = 0;

    /// <summary>A prize is shown in town, so that its window does not cover the score.</summary>
    readonly Dictionary<Session, Thing> _unshown = [];

    public EventWindowAnswers(PracticeRealm realm) : base(realm)
    {
        Every(MINUTE, TellHours);
        On(PacketCode.EVENT_OPEN, (player, _) => SendTabs(player));
        On(PacketCode.EVENT_DATA, (player, packet) => SendList(player, packet.GetUInt8()));
        On(PacketCode.EVENT_SELECT, (player, packet) => { if (Read(packet) is { } one) SendEvent(player, one); });
        On(PacketCode.EVENT_UPDATE_DATA, (player, packet) => { if (Read(packet) is { } one) SendTier(player, one, packet.GetUInt8()); });
        On(PacketCode.EVENT_ENTER, (player, packet) => Enter(player, Read(packet), packet.GetUInt8()));
        Entered(player =>
        {
            if (player.Character.World == World.TOWN && _unshown.Remove(player, out var prize)) player.ShowReward(prize);
            SendSign(player);
        });
        Left(player => _unshown.Remove(player));
        Done((player, deed) => { if (deed is { Kind: Deed.GET, Id: EventListing.TICKET }) SendSign(player); });
        Hero(static player => player.Bags.Give(new Thing(EventListing.TICKET, Math.Max(1, 10 - player.Bags.Count(EventListing.TICKET)))), Turn.Last);
        Command("event", T("name: takes you into an event at once; without a name it lists them"), Force, isForNewcomers: true);
        Command("verdict", T("won|lost: ends the event that you are in"), (player, words) =>
        {
            var isWon = words.Word(0) == "won";
            if (Realm.Get<Ring>().Decide(player, isWon)) return;
            (All.Select(static one => one.Match).FirstOrDefault(match => match?.Player == player) ?? throw new CommandFault(T("You are in no event.")))
                .Verdict ??= isWon;
        });
    }

    List<EventAnswers> All => field ??= [.. Realm.All<EventAnswers>().OrderBy(static one => (one.Listing?.Tab, one.Listing?.Id))];
    IEnumerable<EventAnswers> Listed => All.Where(static one => one.Listing is not null);

    /// <summary>What #event does for a name that is no match on a ground.</summary>
    public Dictionary<string, Action<Session>> Shortcuts { get; } = [];

    EventAnswers? Read(InPacket packet) =>
        (packet.GetUInt8(), packet.GetUInt8()) is var key ? Listed.FirstOrDefault(one => (one.Listing!.Tab, one.Listing.Id) == key) : null;

    /// <summary>Whether it is open, and the seconds until that changes.</summary>
    (bool IsOpen, long Seconds) Hours(EventListing listing)
    {
        if (listing.Slot is not { } slot) return (true, 0);
        var since = ((long)Realm.Now + (SLOTS + 1 - slot) * SLOT) % (SLOTS * SLOT);
        return since < OPEN_SLOTS * SLOT ? (true, OPEN_SLOTS * SLOT - since) : (false, SLOTS * SLOT - since);
    }

    bool IsPlaying(Session player) => All.Exists(one => one.Match?.Player == player);

    static EventRecord.Entry Record(Session player, EventAnswers one) => player.Character.Kept<EventRecord>().Of(one.Name);

    void SendTabs(Session player) => player.Send(PacketCode.EVENT_OPEN, packet =>
        packet.AddList(Listed.Select(static one => one.Listing!.Tab).Distinct(), tab => packet.AddUInt8(tab)));

    void SendList(Session player, byte tab) => player.Send(PacketCode.EVENT_DATA, packet =>
    {
        var events = Listed.Where(one => one.Listing!.Tab == tab).ToList();
        var shown = events.Find(one => Refusal(player, one, 0) == ENTERED && one.Objection(player).IsEmpty)
            ?? events.Find(one => Hours(one.Listing!).IsOpen);
        packet.AddUInt8(tab).AddUInt8(shown?.Listing!.Id ?? 0)
            .AddList(events.Select(static one => one.Listing!),
                listing => packet.AddUInt8(listing.Id).AddInt64(Hours(listing).Seconds).AddBool(Hours(listing).IsOpen));
    });

    void SendEvent(Session player, EventAnswers one) => player.Send(PacketCode.EVENT_SELECT, packet =>
    {
        var listing = one.Listing!;
        var record = Record(player, one);
        var unlocked = (byte)Math.Min(record.WonTiers, listing.Tiers.Length - 1);
        var suited = Math.Clamp(Array.FindLastIndex(listing.Tiers, least => least <= player.Character.Level), 0, unlocked);
        packet.AddUInt8(listing.Tab).AddUInt8(listing.Id).AddBool(Hours(listing).IsOpen).AddBool(false)
            .AddInt32(listing.Players.Least).AddInt32(listing.Players.Most)
            .AddThing(new(EventListing.TICKET)).AddInt32(listing.NeedsTicket ? 1 : 0).AddInt32((int)player.Bags.Count(EventListing.TICKET))
            .AddUInt8(listing.Tiers.Length > 1 ? UIEventV2.CHOOSES_TIER : (byte)0)
            .AddUInt8(unlocked).AddUInt8((byte)listing.Tiers.Length).AddUInt8((byte)suited)
            .AddUInt8(ON_ENTRY).AddBool(listing.Limit > 0);
        if (listing.Limit == 0) return;
        packet.AddUInt8(record.EntriesOfDay).AddUInt8(listing.Limit);
        if (record.EntriesOfDay >= listing.Limit) packet.AddBool(false);
    });

    static void SendTier(Session player, EventAnswers one, byte tier) => player.Send(PacketCode.EVENT_UPDATE_DATA, packet =>
    {
        var listing = one.Listing!;
        var least = listing.Tiers[Math.Min(tier, listing.Tiers.Length - 1)];
        var isAllowed = player.Character.Level >= least;
        packet.AddUInt8(0).AddInt32(least > 1 ? least : -1).AddInt32(Sheet.HIGHEST_LEVEL).AddBool(isAllowed).AddBool(true);
        packet.AddList(listing.Rewards, thing => packet.AddThing(Prize(thing, tier)));
        packet.AddUInt8(isAllowed ? ItemColorType.LEVEL : ItemColorType.LOW_LEVEL).AddBool(false);
    });

    static Thing Prize(Thing thing, byte tier) => thing.Most > 1 ? thing with { Count = thing.Count * (tier + 1) } : thing;

    byte Refusal(Session player, EventAnswers? one, byte tier)
    {
        if (one?.Listing is not { } listing || !Hours(listing).IsOpen) return CLOSED;
        if (player.Person is not { IsDead: false } || IsPlaying(player)) return NOT_NOW;
        var record = Record(player, one);
        if (tier >= listing.Tiers.Length || tier > record.WonTiers || player.Character.Level < listing.Tiers[tier]) return TOO_LOW;
        if (listing.Limit > 0 && record.EntriesOfDay >= listing.Limit) return TOO_OFTEN;
        if (listing.NeedsTicket && player.Bags.Count(EventListing.TICKET) == 0) return NO_TICKET;
        return one.Match is null ? ENTERED : FULL;
    }

    void Enter(Session player, EventAnswers? one, byte tier)
    {
        var result = Refusal(player, one, tier);
        Caption objection = default;
        if (result == FULL) objection = Taken(one!);
        if (result == ENTERED) objection = one!.Objection(player);
        if (!objection.IsEmpty)
        {
            player.ShowBox(objection);
            result = EXPLAINED;
        }
        if (result == ENTERED && !one!.Begin(player, tier)) result = NOT_NOW;
        if (result == ENTERED)
        {
            if (one!.Listing!.NeedsTicket) player.Bags.Take(new Thing(EventListing.TICKET));
            Record(player, one).EntriesOfDay++;
        }
        player.Send(PacketCode.EVENT_ENTER, result);
    }

    /// <summary>Why nobody else can go to an event that is played.</summary>
    public static Caption Taken(EventAnswers one) =>
        T("{0} plays there now, and a practice realm has room for one player in each event.", one.Match!.Player.Character.Name);

    void Force(Session player, string[] words)
    {
        var names = T("The events are {0}.", string.Join(", ", All.Select(static one => one.Name).Concat(Shortcuts.Keys)));
        if (words is not [var name, ..])
        {
            player.Tell(names);
            return;
        }
        if (player.Person is not { IsDead: false } || IsPlaying(player))
            throw new CommandFault(T("Not while you are in an event, or dead."));
        if (Shortcuts.TryGetValue(name, out var shortcut)) shortcut(player);
        else if (All.Find(one => one.Name == name) is { } one)
        {
            if (one.Match is not null) throw new CommandFault(Taken(one));
            one.Force(player);
        }
        else throw new CommandFault(names);
    }

    /// <summary>A friend who plays there leaves an event open, as the window says.</summary>
    void SendSign(Session player) => player.Send(PacketCode.NEW_EVENT_ICON_STATE, packet =>
        packet.AddBool(Listed.Any(one => one.Listing!.Slot is not null && Refusal(player, one, 0) is ENTERED or FULL)));

    /// <summary>Keeps the sign for open events true, and tells what opens soon or has just opened.</summary>
    void TellHours()
    {
        foreach (var person in World.Players) SendSign(person.Player!);
        foreach (var listing in Listed.Select(static one => one.Listing!).Where(static listing => listing.Slot is not null))
        {
            var (isOpen, left) = Hours(listing);
            var minutes = (uint)(left + MINUTE - 1) / MINUTE;
            if (listing.Message is not { } message || minutes != (isOpen ? OPEN_SLOTS * SLOT / MINUTE : 1)) continue;
            foreach (var player in World.Players.Select(static person => person.Player!).Where(player => !IsPlaying(player)))
                player.Send(PacketCode.EVENT_TIME_MESSAGE, packet => packet.AddUInt16((ushort)(message + (isOpen ? 1 : 0))).AddUInt32(minutes));
        }
    }

    /// <summary>Pays for a match by its level and by a share in percent, and for a victory one of the event's rewards; says what that came to.</summary>
    public (long Experience, long Coins, int Points) Pay(EventAnswers one, Match match, bool isWon, int share = 100)
    {
        const int SCORE_OF_A_WAR = 500;

        var player = match.Player;
        var record = Record(match.Player, one);
        var (experience, coins, points) = Worth(match, isWon ? share : share / 5);
        Sheet.Gain(player, experience);
        player.Purse.Give(coins);
        player.Purse.Give(points, PrizeAnswers.TOKENS);
        record.Points += points;
        player.Tell(T("You have earned {0} coins and {1} Shore Tokens, which you spend under Prizes.", CurrencyConverter.ConvertToString(coins), points));
        if (!isWon) return (experience, coins, points);
        if (one.Listing is { Tab: EventListing.GUILD_WARS }) Realm.Get<Guilds>().Of(player)?.Score += SCORE_OF_A_WAR;
        record.Wins = record.Wins + 1;
        record.WonTiers = Math.Max(record.WonTiers, (byte)(match.Tier + 1));
        if (record.Wins == 1) Realm.Get<PrizeAnswers>().TellOfGift(player, one);
        player.Did(Deed.EVENT, one.Listing is { Tab: EventListing.BATTLES } battle ? battle.Id : one.Ground);
        if (one.Listing is { } listing) Award(player, Prize(Realm.Pick(listing.Rewards), match.Tier));
        return (experience, coins, points);
    }

    public static (long Experience, long Coins, int Points) Worth(Match match, int share) =>
        ((200 + 150L * match.Level * match.Level) * share / 100, (2000 + 500L * match.Level) * share / 100, (match.Tier + 1) * share);

    void Award(Session player, Thing prize)
    {
        if (GremoryAnswers.GiveOrHold(player, T("Event"), GremoryAnswers.VIOLET, prize)) _unshown[player] = prize;
        else player.Tell(T("Your bag is full. {0}", GremoryAnswers.Held));
    }
}
