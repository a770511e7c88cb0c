using Talveria.Client.Events;
using Talveria.Client.Items;

namespace Talveria.Realm;

/// <summary>The event window, and the opening times, requirements and rewards of events. Battles open in turn, and two are always open.</summary>
sealed class EventWindowAnswers : Answers
{
    /// <summary>Seconds from the opening of one battle to that of the next.</summary>
    const int SLOT = 300;

    /// <summary>Slots until the same battle opens again.</summary>
    const int SLOTS = 4;

    /// <summary>Slots for which a battle stays open.</summary>
    const int OPEN_SLOTS = 2;

    const byte ENTERED = 0, CLOSED = 1, NO_TICKET = 2, TOO_LOW = 3, FULL = 5, TOO_OFTEN = 6, NOT_NOW = 7;

    /// <summary>A refusal for which the client shows no text, because the realm has already sent one.</summary>
    const byte EXPLAINED = 255;

    /// <summary>Prizes that players have won. Each is shown in town, because on the event's map its window would cover the score.</summary>
    readonly Dictionary<Session, Thing> _unshown = [];

    public EventWindowAnswers(PracticeRealm realm) : base(realm)
    {
        Every(MINUTE, TellHours);
        On(PacketCode.EVENT_OPEN, (player, _) => SendTabs(player));
        On(PacketCode.EVENT_DATA, (player, packet) => SendList(player, packet.GetUInt8()));
        On(PacketCode.EVENT_SELECT, (player, packet) => { if (Read(packet) is { } contest) SendEvent(player, contest); });
        On(PacketCode.EVENT_UPDATE_DATA, (player, packet) => { if (Read(packet) is { } contest) SendTier(player, contest, packet.GetUInt8()); });
        On(PacketCode.EVENT_ENTER, (player, packet) => Enter(player, Read(packet), packet.GetUInt8()));
        OnEntered(player =>
        {
            if (player.Character.World == World.TOWN && _unshown.Remove(player, out var prize)) player.ShowReward(prize);
            SendIconState(player);
        });
        OnLeft(player => _unshown.Remove(player));
        OnDeed((player, deed) => { if (deed is { Kind: Deed.GET, Id: EventListing.TICKET }) SendIconState(player); });
        OnHeroCommand(static player =>
        {
            var missing = 10 - player.Bags.Count(EventListing.TICKET);
            // A new ticket updates the icon for open events.
            player.Bags.Give(new Thing(EventListing.TICKET, Math.Max(1, missing)));
        }, HookOrder.Last);
        Command("event", T("name: takes you into an event at once; without a name it lists them"), Force, isForNewcomers: true);
        Command("verdict", T("won|lost: ends the event that you are in"), (player, words) =>
        {
            var isWon = words.Word(0) == "won";
            if (Realm.Get<RingFights>().EndFight(player, isWon)) return;
            var match = All.Select(static contest => contest.Match).FirstOrDefault(match => match?.Player == player);
            if (match is null) throw new CommandFault(T("You are in no event."));
            match.IsWon ??= isWon;
        });
    }

    List<EventAnswers> All => field ??= [.. Realm.All<EventAnswers>().OrderBy(static contest => (contest.Listing?.Tab, contest.Listing?.Id))];
    IEnumerable<EventAnswers> Listed => All.Where(static contest => contest.Listing is not null);

    /// <summary>Actions of the command #event for names that are not in <see cref="All"/>.</summary>
    public Dictionary<string, Action<Session>> Shortcuts { get; } = [];

    EventAnswers? Read(InPacket packet)
    {
        var tab = packet.GetUInt8();
        var id = packet.GetUInt8();
        return Listed.FirstOrDefault(contest => contest.Listing!.Tab == tab && contest.Listing.Id == id);
    }

    /// <summary>Whether an event is open, and the seconds until that changes.</summary>
    (bool IsOpen, long Seconds) Hours(EventListing listing)
    {
        if (listing.Slot is not { } slot) return (true, 0);
        // When the realm starts, the battle of slot 1 opens, and the battle of slot 0 has been open for one slot.
        var since = ((long)Realm.Now + (SLOTS + 1 - slot) * SLOT) % (SLOTS * SLOT);
        return since < OPEN_SLOTS * SLOT ? (true, OPEN_SLOTS * SLOT - since) : (false, SLOTS * SLOT - since);
    }

    bool IsPlaying(Session player) => All.Exists(contest => contest.Match?.Player == player);

    static EventRecord.Entry Record(Session player, EventAnswers contest) => player.Character.GetSaved<EventRecord>().Of(contest.Name);

    void SendTabs(Session player) => player.Send(PacketCode.EVENT_OPEN, packet =>
        packet.AddList(Listed.Select(static contest => contest.Listing!.Tab).Distinct(), tab => packet.AddUInt8(tab)));

    void SendList(Session player, byte tab) => player.Send(PacketCode.EVENT_DATA, packet =>
    {
        var events = Listed.Where(contest => contest.Listing!.Tab == tab).ToList();
        var shown = events.Find(contest => Refusal(player, contest, 0) == ENTERED && contest.EntryObstacle(player).IsEmpty)
            ?? events.Find(contest => Hours(contest.Listing!).IsOpen);
        packet.AddUInt8(tab).AddUInt8(shown?.Listing!.Id ?? 0)
            .AddList(events.Select(static contest => contest.Listing!),
                listing => packet.AddUInt8(listing.Id).AddInt64(Hours(listing).Seconds).AddBool(Hours(listing).IsOpen));
    });

    void SendEvent(Session player, EventAnswers contest) => player.Send(PacketCode.EVENT_SELECT, packet =>
    {
        const bool WITH_PARTY = false, MAY_STILL_ENTER = false;

        var listing = contest.Listing!;
        var record = Record(player, contest);
        var unlocked = (byte)Math.Min(record.WonTiers, listing.TierLevels.Length - 1);
        var suited = Math.Clamp(Array.FindLastIndex(listing.TierLevels, least => least <= player.Character.Level), 0, unlocked);
        packet.AddUInt8(listing.Tab).AddUInt8(listing.Id).AddBool(Hours(listing).IsOpen).AddBool(WITH_PARTY)
            .AddInt32(listing.Players.Least).AddInt32(listing.Players.Most)
            .AddThing(new(EventListing.TICKET)).AddInt32(listing.NeedsTicket ? 1 : 0).AddInt32((int)player.Bags.Count(EventListing.TICKET))
            .AddUInt8(listing.TierLevels.Length > 1 ? UIEventV2.CHOOSES_TIER : (byte)0)
            .AddUInt8(unlocked).AddUInt8((byte)listing.TierLevels.Length).AddUInt8((byte)suited)
            .AddUInt8(UIEventV2.USED_ON_ENTRY).AddBool(listing.Limit > 0);
        if (listing.Limit == 0) return;
        packet.AddUInt8(record.EntriesOfDay).AddUInt8(listing.Limit);
        if (record.EntriesOfDay >= listing.Limit) packet.AddBool(MAY_STILL_ENTER);
    });

    static void SendTier(Session player, EventAnswers contest, byte tier) => player.Send(PacketCode.EVENT_UPDATE_DATA, packet =>
    {
        const byte BY_LEVEL = 0;
        const bool SHOWS_REWARDS = true, NEEDS_CLASS_CHANGE = false;

        var listing = contest.Listing!;
        var least = listing.TierLevels[Math.Min(tier, listing.TierLevels.Length - 1)];
        var isAllowed = player.Character.Level >= least;
        packet.AddUInt8(BY_LEVEL).AddInt32(least > 1 ? least : UIEventV2.ANY_LEVEL).AddInt32(CharacterSheet.HIGHEST_LEVEL).AddBool(isAllowed);
        packet.AddBool(SHOWS_REWARDS).AddList(listing.Rewards, thing => packet.AddThing(Prize(thing, tier)));
        packet.AddUInt8(isAllowed ? ItemColorType.LEVEL : ItemColorType.LOW_LEVEL).AddBool(NEEDS_CLASS_CHANGE);
    });

    static Thing Prize(Thing thing, byte tier) => thing.MaxStackSize > 1 ? thing with { Count = thing.Count * (tier + 1) } : thing;

    byte Refusal(Session player, EventAnswers? contest, byte tier)
    {
        if (contest?.Listing is not { } listing || !Hours(listing).IsOpen) return CLOSED;
        if (player.Person is not { IsDead: false } || IsPlaying(player)) return NOT_NOW;
        var record = Record(player, contest);
        if (tier >= listing.TierLevels.Length || tier > record.WonTiers || player.Character.Level < listing.TierLevels[tier]) return TOO_LOW;
        if (listing.Limit > 0 && record.EntriesOfDay >= listing.Limit) return TOO_OFTEN;
        if (listing.NeedsTicket && player.Bags.Count(EventListing.TICKET) == 0) return NO_TICKET;
        return contest.Match is null ? ENTERED : FULL;
    }

    void Enter(Session player, EventAnswers? contest, byte tier)
    {
        var result = Refusal(player, contest, tier);
        Caption objection = default;
        if (result == FULL) objection = OccupiedText(contest!);
        if (result == ENTERED) objection = contest!.EntryObstacle(player);
        if (!objection.IsEmpty)
        {
            player.ShowBox(objection);
            result = EXPLAINED;
        }
        if (result == ENTERED && !contest!.Begin(player, tier)) result = NOT_NOW;
        if (result == ENTERED)
        {
            if (contest!.Listing!.NeedsTicket) player.Bags.Take(new Thing(EventListing.TICKET));
            Record(player, contest).EntriesOfDay++;
        }
        player.Send(PacketCode.EVENT_ENTER, result);
    }

    /// <summary>Why other players cannot enter an event while somebody plays it.</summary>
    public static Caption OccupiedText(EventAnswers contest) =>
        T("{0} plays there now, and a practice realm has room for one player in each event.", contest.Match!.Player.Character.Name);

    void Force(Session player, string[] words)
    {
        var names = T("The events are {0}.", string.Join(", ", All.Select(static contest => contest.Name).Concat(Shortcuts.Keys)));
        if (words is not [var name, ..])
        {
            player.Tell(names);
            return;
        }
        if (player.Person is not { IsDead: false } || IsPlaying(player))
            throw new CommandFault(T("Not while you are in an event, or dead."));
        if (Shortcuts.TryGetValue(name, out var shortcut)) shortcut(player);
        else if (All.Find(contest => contest.Name == name) is { } contest)
        {
            if (contest.Match is not null) throw new CommandFault(OccupiedText(contest));
            contest.Force(player);
        }
        else throw new CommandFault(names);
    }

    /// <summary>Shows or hides the icon for open events. As in the window, an event also counts as open while another player is in it.</summary>
    void SendIconState(Session player) => player.Send(PacketCode.NEW_EVENT_ICON_STATE, packet =>
        packet.AddBool(Listed.Any(contest => contest.Listing!.Slot is not null && Refusal(player, contest, 0) is ENTERED or FULL)));

    /// <summary>Updates the icon for open events, and announces events that open soon or have just opened.</summary>
    void TellHours()
    {
        foreach (var person in World.Players) SendIconState(person.Player!);
        foreach (var listing in Listed.Select(static contest => contest.Listing!).Where(static listing => listing.Slot is not null))
        {
            var (isOpen, left) = Hours(listing);
            var minutes = (uint)(left + MINUTE - 1) / MINUTE;
            // An event has just opened if all of its minutes are left. A closed event is announced a minute before it opens.
            var toldAt = isOpen ? OPEN_SLOTS * SLOT / MINUTE : 1;
            if (listing.Message is not { } message || minutes != toldAt) continue;
            foreach (var player in World.Players.Select(static person => person.Player!).Where(player => !IsPlaying(player)))
                player.Send(PacketCode.EVENT_TIME_MESSAGE, packet => packet.AddUInt16((ushort)(message + (isOpen ? 1 : 0))).AddUInt32(minutes));
        }
    }

    /// <summary>Pays a player for a match, by its level. A victory also earns one of the event's rewards.</summary>
    public (long Experience, long Coins, int Points) Pay(EventAnswers contest, Match match, bool isWon, int percent = 100)
    {
        const int SCORE_OF_A_WAR = 500;

        var player = match.Player;
        var record = Record(match.Player, contest);
        var (experience, coins, points) = RewardFor(match, isWon ? percent : percent / 5);
        CharacterSheet.GainExperience(player, experience);
        player.Purse.Give(coins);
        player.Purse.Give(points, PrizeAnswers.TOKENS);
        record.Points += points;
        player.Tell(T("You have earned {0} coins and {1} Shore Tokens, which you spend under Prizes.", CurrencyConverter.ConvertToString(coins), points));
        if (!isWon) return (experience, coins, points);
        if (contest.Listing is { Tab: EventListing.GUILD_WARS }) Realm.Get<Guilds>().Of(player)?.Score += SCORE_OF_A_WAR;
        record.Wins++;
        record.WonTiers = Math.Max(record.WonTiers, (byte)(match.Tier + 1));
        if (record.Wins == 1) Realm.Get<PrizeAnswers>().TellOfGift(player, contest);
        // The calendar refers to a battle by its id, and to any other event by its map.
        player.Report(Deed.EVENT, contest.Listing is { Tab: EventListing.BATTLES } battle ? battle.Id : contest.MapNumber);
        if (contest.Listing is { } listing) Award(player, Prize(Realm.Pick(listing.Rewards), match.Tier));
        return (experience, coins, points);
    }

    public static (long Experience, long Coins, int Points) RewardFor(Match match, int percent) =>
        ((200 + 150L * match.Level * match.Level) * percent / 100, (2000 + 500L * match.Level) * percent / 100, (match.Tier + 1) * percent);

    void Award(Session player, Thing prize)
    {
        if (GremoryAnswers.GiveOrHold(player, T("Event"), GremoryAnswers.VIOLET, prize)) _unshown[player] = prize;
        else player.Tell(T("Your bag is full. {0}", GremoryAnswers.Held));
    }
}
