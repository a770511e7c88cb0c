/*
 * Connects the requests of the tournament windows to the tournaments, and remembers which window
 * each player has open. The constructor registers a handler for each request: Page answers with
 * one of the writers, and Act calls a method of Tournaments and reports its refusal. Show and
 * SendList record the open page and list, and Refresh sends both again when a bracket has changed.
 * Tournaments calls Refresh after its countdown advances a bracket, and Act calls it after a
 * player registers or leaves. A request is read field by field, so the order of the reads matters.
 */
using Talveria.Client.Events;
using Talveria.Client.Items;
using static Talveria.Client.Events.TournamentTab;

namespace Talveria.Realm;

/// <summary>Serves the tournament windows, and updates open ones whenever their tournament advances.</summary>
sealed partial class TournamentAnswers : Answers
{
    /// <summary>
    /// NONE stands for a missing text, number, total or match. It must stay -1, because match + 1
    /// then gives 0 in the packets.
    /// </summary>
    const int REFUSAL_TITLE = 10300, NONE = -1;

    /// <summary>Keys in the text file Tournament. The text of a state has the state's number as its key.</summary>
    const int FIRST_ROUND = 10, YOU_ARE_IN = 20, YOUR_PLACE = 21, NEEDS_LEVEL = 100, NEEDS_FEE = 101, NEEDS_STAKE = 102, NEEDS_GUILD = 103,
        ONLY_TOWN = 104, FIRST_REGISTER_STATE = 200, DOORS_WARNING = 300, PRIZES_BY_MAIL = 301;

    /// <summary>The players who have the list of cups open.</summary>
    readonly HashSet<Session> _atList = [];

    /// <summary>The page of a cup that each player has open.</summary>
    readonly Dictionary<Session, (Cup Cup, TournamentTab Tab)> _atCup = [];

    /// <summary>
    /// Only registers handlers. Tournaments is first used inside them, when a request arrives.
    /// </summary>
    public TournamentAnswers(PracticeRealm realm) : base(realm)
    {
        On(PacketCode.TOURNAMENT_OPEN, (player, packet) =>
        {
            // False means that the list was closed. The page of a cup is closed by a request of
            // its own, so _atCup stays as it is.
            if (!packet.GetBool())
            {
                _atList.Remove(player);
                return;
            }
            SendList(player);
            // While a match is called, the player probably opens the list to enter it, so its page opens at once.
            if (Cup.All.Find(cup => Tournaments.BracketOf(player, cup).IsPlayerCalled()) is { } called) Show(player, called, EnterTab);
        });
        On(PacketCode.TOURNAMENT_INFO_REQUEST, (player, packet) =>
        {
            // The fields are a flag for opening, the cup's id and the tab. A called match
            // overrides the tab. A number that is no tab does no harm to the choice of page,
            // because StateOf hides it and Show falls back to InformationTab. Closing, or an
            // unknown cup, forgets the open page.
            if (packet.GetBool() && Read(packet) is { } cup)
                Show(player, cup, Tournaments.BracketOf(player, cup).IsPlayerCalled() ? EnterTab : (TournamentTab)packet.GetUInt8());
            else _atCup.Remove(player);
        });
        // Without this, both collections would keep the sessions of players who have left.
        OnLeft(player =>
        {
            _atList.Remove(player);
            _atCup.Remove(player);
        });

        // Has no tab, so asking for the details of a cup doesn't change which page counts as open.
        Page(PacketCode.TOURNAMENT_SELECT, null, static (packet, _, cup, bracket) => WriteDetail(packet, cup, bracket));
        // The tab given here and below is stored when its page is requested, and Refresh opens it
        // again.
        Page(PacketCode.TOURNAMENT_INFORMATION_TAB, InformationTab, WriteOverview);
        Page(PacketCode.TOURNAMENT_REGISTER_TAB, RegisterTab, WriteRegistration);
        Page(PacketCode.TOURNAMENT_PLAYERLIST_TAB, ViewTournamentPlayerListTab, static (packet, _, cup, bracket) => WritePlayers(packet, cup, bracket));
        Page(PacketCode.TOURNAMENT_TEAMLIST_TAB, ViewTournamentTeamListTab, static (packet, _, cup, bracket) => WriteTeams(packet, cup, bracket));
        // The client fills this page by itself, but needs a reply to show it.
        Page(PacketCode.TOURNAMENT_CONFIGTEAM_TAB, ConfigsTeamTab, static (_, _, _, _) => { });
        Page(PacketCode.TOURNAMENT_ENTER_TAB, EnterTab, static (packet, _, _, bracket) => WriteOwnMatch(packet, bracket));
        Page(PacketCode.TOURNAMENT_SPECTATE_TAB, SpectateMatchTab, static (packet, _, cup, bracket) => WriteMatches(packet, cup, bracket));
        Page(PacketCode.TOURNAMENT_SCHEDULE_TAB, MatchScheduleTab, static (packet, _, _, bracket) => WriteSchedule(packet, bracket));
        Page(PacketCode.TOURNAMENT_REWARDS_TAB, TournamentRewards, static (packet, player, cup, _) => WritePrizes(packet, player, cup));
        // Bypasses Page because an unknown cup or entrant gets a refusal here, not silence.
        On(PacketCode.TOURNAMENT_PARTICIPANT_INFO, SendParticipant);

        Act(PacketCode.TOURNAMENT_REGISTER, Register);
        Act(PacketCode.TOURNAMENT_UNREGISTER, (player, cup, _) => Tournaments.Leave(player, cup));
        // The client counts matches from 1 and the bracket from 0, as in WriteOwnMatch.
        Act(PacketCode.TOURNAMENT_ENTER_MATCH, (player, cup, packet) => Tournaments.Enter(player, cup, packet.GetInt32() - 1));
        Act(PacketCode.TOURNAMENT_SPECTATE_MATCH, (player, cup, packet) => Tournaments.Watch(player, cup, packet.GetInt32() - 1));
    }

    /// <summary>
    /// Looked up on first use and then kept, because other subjects may not exist yet while the
    /// constructor runs.
    /// </summary>
    Tournaments Tournaments => field ??= Realm.Get<Tournaments>();

    /// <summary>
    /// Takes the id out of the packet, so it is called once per request and before any field that
    /// follows the id. An unknown id gives null.
    /// </summary>
    static Cup? Read(InPacket packet)
    {
        var id = packet.GetUInt32();
        return Cup.All.Find(cup => cup.Id == id);
    }

    /// <summary>
    /// Reads what the player entered. Tournaments.Register checks the level, guild, stake and
    /// purse.
    /// </summary>
    int? Register(Session player, Cup cup, InPacket packet)
    {
        // The client names the way it registers. If that isn't the way of this cup, the fields
        // after it can't be read as expected, so the request is refused.
        if ((RegisterStates)packet.GetUInt8() != cup.Registration) return Tournaments.CLOSED;
        // The stake and the guild are read only for cups that use them, and in this order. Reading
        // one that doesn't apply would shift the next.
        var stake = cup.IsForStakes ? packet.GetInt64() : 0;
        var guild = cup.HasTeams ? packet.GetUInt32() : 0;
        return Tournaments.Register(player, cup, stake, guild);
    }

    /// <summary>Answers the request for a page of a cup.</summary>
    void Page(ushort code, TournamentTab? tab, Action<OutPacket, Session, Cup, Bracket> write) => On(code, (player, request) =>
    {
        // An unknown cup gets no answer here, while Act refuses it.
        if (Read(request) is not { } cup) return;
        // Only changes an existing entry. A request that comes after the window was closed would
        // otherwise count it as open again, and Refresh would send it to the player.
        if (tab is { } shown && _atCup.ContainsKey(player)) _atCup[player] = (cup, shown);
        // BracketOf starts a run if the character has none for this cup, so the writers get a
        // bracket even on the first visit.
        player.Send(code, packet => write(packet, player, cup, Tournaments.BracketOf(player, cup)));
    });

    /// <summary>Answers a request that changes something, such as a registration.</summary>
    /// <param name="act">Returns the text id of a refusal, or null.</param>
    void Act(ushort code, Func<Session, Cup, InPacket, int?> act) => On(code, (player, request) =>
    {
        var cup = Read(request);
        // Acts before the answer is written, because the answer begins with whether it was
        // refused.
        var refusal = cup is null ? Tournaments.CLOSED : act(player, cup, request);
        player.Send(code, packet =>
        {
            packet.AddBool(refusal is not null);
            // On success the flag is the whole answer.
            if (refusal is not { } text) return;
            // Only the refusal of a registration has a title before its text.
            if (code == PacketCode.TOURNAMENT_REGISTER) packet.AddInt32(REFUSAL_TITLE);
            packet.AddInt32(text);
        });
        // The other two actions warp the player to a match, which closes the windows.
        if (refusal is null && code is PacketCode.TOURNAMENT_REGISTER or PacketCode.TOURNAMENT_UNREGISTER) Refresh(player, cup!);
        // Raising a stake is also a registration, so it repeats this message.
        if (refusal is null && code == PacketCode.TOURNAMENT_REGISTER && Realm.Playing.Any(other => other != player))
            player.Tell(T("In a practice realm each player has a tournament of their own, against people of the town."));
    });

    /// <summary>
    /// Sends nothing to a player who has neither window open. A page of another cup is left alone.
    /// </summary>
    public void Refresh(Session player, Cup cup)
    {
        if (_atList.Contains(player)) SendList(player);
        // Goes through Show because the tab may have become locked, as RegisterTab does at the
        // draw.
        if (_atCup.TryGetValue(player, out var open) && open.Cup == cup) Show(player, cup, open.Tab);
    }

    /// <summary>
    /// Opens a page of a cup, or InformationTab if the wanted one can't be selected. It sends the
    /// tabs and their states; the content of a page is sent by Page, on request.
    /// </summary>
    public void Show(Session player, Cup cup, TournamentTab wanted)
    {
        var bracket = Tournaments.BracketOf(player, cup);
        // InformationTab falls under the last case of StateOf and is selectable in any state, so
        // the fallback needs no check.
        var tab = StateOf(wanted, cup, bracket) == UiTournamentInfo.SELECTABLE ? wanted : InformationTab;
        // Stores the tab that is shown, not the wanted one, so a later Refresh doesn't return to a
        // locked page.
        _atCup[player] = (cup, tab);
        player.Send(PacketCode.TOURNAMENT_INFO_REQUEST, packet => packet.AddUInt32(cup.Id).AddUInt8((byte)tab).AddString(cup.Name)
            .AddList(Enum.GetValues<TournamentTab>(), other => packet.AddUInt8((byte)other).AddUInt8(StateOf(other, cup, bracket))));
    }

    /// <summary>
    /// Decides whether a tab is hidden, locked or selectable. Show uses it both to choose the page
    /// and to list the tabs, so the two agree.
    /// </summary>
    static byte StateOf(TournamentTab tab, Cup cup, Bracket bracket)
    {
        // Without a way to register, a cup can only be watched, and the tabs for taking part are
        // hidden.
        var isOpenToPlayers = cup.Registration != RegisterStates.None;
        // The first value is whether the tab is shown, the second whether it can be selected.
        // After the draw, RegisterTab gives true and false, so it is locked; in a cup that can
        // only be watched it is hidden. Numbers that are no tab are hidden too.
        var (isShown, isSelectable) = tab switch
        {
            RegisterTab => (isOpenToPlayers, bracket.State == TournamentState.Register),
            ViewTournamentTeamListTab => (cup.HasTeams, true),
            ConfigsTeamTab => (cup.HasTeams && isOpenToPlayers, bracket.IsPlayerIn()),
            EnterTab => (isOpenToPlayers, bracket.PlayerEntrant() is not null && bracket.State >= TournamentState.InProgress),
            SpectateMatchTab => (true, bracket.State == TournamentState.InProgress),
            LeaveTournamentTab => (isOpenToPlayers, bracket.IsPlayerIn()),
            _ => (Enum.IsDefined(tab), true),
        };
        if (!isShown) return UiTournamentInfo.HIDDEN;
        return isSelectable ? UiTournamentInfo.SELECTABLE : UiTournamentInfo.LOCKED;
    }

    // The list

    void SendList(Session player)
    {
        // Refresh also calls this for players who are already in the set, which then stays the
        // same.
        _atList.Add(player);
        // The client selects the first cup, so a cup with a match for the player comes first.
        var cups = Cup.All.OrderByDescending(cup => (Tournaments.BracketOf(player, cup).PlayerMatch() is not null, Tournaments.BracketOf(player, cup).IsPlayerIn()));
        player.Send(PacketCode.TOURNAMENT_OPEN, packet => packet.AddList(cups, cup =>
        {
            var bracket = Tournaments.BracketOf(player, cup);
            WriteStatus(packet.AddUInt32(cup.Id).AddString(cup.Name), bracket).AddBool(bracket.IsPlayerCalled());
        }));
    }

    /// <summary>
    /// Writes the state with its colour and an extra text. It returns the packet, so that the
    /// callers can add their next fields in order.
    /// </summary>
    static OutPacket WriteStatus(OutPacket packet, Bracket bracket)
    {
        // The extra is a key in the text file, and the value is the number for that text. Round 1
        // in progress gives key 10 + 1 = 11. The case for a player with a place must come before
        // the plain Finish, which would otherwise catch it.
        var (color, extra, value) = bracket.State switch
        {
            TournamentState.InProgress => (ItemColorType.EXCELLENT, FIRST_ROUND + bracket.Round, 0),
            TournamentState.Finish when bracket.PlayerEntrant() is { } own => (ItemColorType.OPTION, YOUR_PLACE, bracket.PlaceOf(own)),
            TournamentState.Finish => (ItemColorType.DISABLED, NONE, 0),
            _ => (ItemColorType.LEVEL, bracket.IsPlayerIn() ? YOU_ARE_IN : NONE, 0),
        };
        return packet.AddInt32((int)bracket.State).AddUInt8(color).AddInt32(extra).AddUInt8(TournamentText.WITH_VALUE).AddInt32(value);
    }

    /// <summary>
    /// Writes a label and the seconds left. The case for 0 comes first, so a bracket that waits for
    /// a registration has no label in front of a countdown.
    /// </summary>
    static OutPacket WriteWait(OutPacket packet, Bracket bracket) => packet.AddString(bracket.State switch
    {
        _ when bracket.Left == 0 => "",
        TournamentState.Register => T("Until the draw:"),
        TournamentState.Finish => T("Until the next:"),
        _ => bracket.AreDoorsOpen ? T("Left:") : T("Until the round:"),
    }).AddInt64(bracket.Left);

    static void WriteDetail(OutPacket packet, Cup cup, Bracket bracket)
    {
        const bool HAS_BUTTON = true;
        const byte IS_NUMBER = 0;

        // Starts with the one condition that follows from the way to register. Coins is the fee in
        // one kind of cup, but the most that can be staked in the other. NONE is the value where
        // the condition has no number.
        List<(int Key, int Value)> conditions =
        [
            cup.Registration switch
            {
                RegisterStates.RegisterSingle => (NEEDS_FEE, cup.Coins),
                RegisterStates.RegisterCurrency => (NEEDS_STAKE, cup.Coins),
                RegisterStates.None => (ONLY_TOWN, NONE),
                _ => (NEEDS_GUILD, NONE),
            },
        ];
        // A level of 1 or below excludes nobody, so it isn't listed.
        if (cup.Level > 1) conditions.Add((NEEDS_LEVEL, cup.Level));
        packet.AddUInt32(cup.Id).AddString(cup.Name).AddString(cup.Description).AddUInt8((byte)bracket.State);
        WriteWait(WriteStatus(packet, bracket), bracket).AddBool(HAS_BUTTON)
            .AddList(conditions, condition => packet.AddInt32(condition.Key).AddInt32(condition.Value).AddUInt8(IS_NUMBER));
    }
}
