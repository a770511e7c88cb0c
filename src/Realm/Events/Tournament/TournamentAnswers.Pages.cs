/*
 * Fills the packets of the tournament window from a cup and the player's bracket. The constructor
 * hands most of these writers to Page, which reads the cup, finds the bracket and sends what they
 * add; SendParticipant reads its request and answers it without Page. The order of the Add calls
 * is the layout of the packet, and several flags and counts announce what follows them, so they
 * must agree with the code after them. The writers read the bracket but don't change it. Match
 * numbers written here come back in the requests to enter or watch, where one is subtracted again.
 */
using System.Globalization;
using Talveria.Client.Events;
using Talveria.Client.Items;

namespace Talveria.Realm;

// The pages of the tournament window. In packets, entrants and matches are numbered from 1.
partial class TournamentAnswers
{
    /// <summary>
    /// The invariant culture keeps the colon, which other cultures may replace. There is no date:
    /// 90 seconds after 23:59:00 gives 00:00.
    /// </summary>
    static string Clock(long seconds) => RealTime.Clock.AddSeconds(seconds).ToString("HH:mm", CultureInfo.InvariantCulture);

    /// <summary>
    /// The id is the place in Entrants plus one, so null and an entrant that isn't in the list both
    /// give 0. It holds only while the list keeps its order, and Enrol removes and adds entrants.
    /// </summary>
    static int IdOf(Bracket bracket, Entrant? entrant) => entrant is null ? 0 : bracket.Entrants.IndexOf(entrant) + 1;

    /// <summary>
    /// The same two colours as in the score that Fight.SendScore shows, so a side keeps its colour
    /// in the ring.
    /// </summary>
    static byte ColorOf(int side) => side == 0 ? ItemColorType.OPTION : ItemColorType.LOW_LEVEL;

    /// <summary>
    /// Seat 0 is the captain because Team puts the player's character before the guild's other
    /// fighters.
    /// </summary>
    static byte RoleOf(Cup cup, int seat)
    {
        const byte NO_ROLE = 0;

        if (!cup.HasTeams) return NO_ROLE;
        return seat == 0 ? TournamentParticipantModel.CAPTAIN : TournamentParticipantModel.MEMBER;
    }

    /// <summary>How the player can register now.</summary>
    static RegisterStates WayOf(Cup cup, Bracket bracket)
    {
        // Registration ends with the draw, whatever kind of cup it is.
        if (bracket.State != TournamentState.Register) return RegisterStates.None;
        // In a cup for stakes, a registered player still gets the cup's own way, because Register
        // lets them raise the stake until the draw.
        return bracket.PlayerEntrant() is not null && !cup.IsForStakes ? RegisterStates.RegisterDone : cup.Registration;
    }

    void WriteOverview(OutPacket packet, Session player, Cup cup, Bracket bracket)
    {
        // Before the draw there are no pairings to show. Later, the constructor copies the bracket
        // now, and Publish gets Png as a method to call. The name holds character and cup, because
        // each character has a separate run.
        var picture = bracket.State == TournamentState.Register ? ""
            : Realm.Web.Publish($"Bracket-{player.Character.Id}-{cup.Id}", new BracketPicture(bracket, Realm.Web).Png);
        // With Left at 0, CountDown passes over the bracket until Enrol starts the time to the
        // draw.
        var note = bracket is { State: TournamentState.Register, Left: 0 } ? T("It begins as soon as you have registered.") : default;
        // The picture, and the link that opens it in a browser.
        WriteWait(WriteStatus(packet.AddUInt8((byte)bracket.State), bracket), bracket).AddString(note).AddString(picture).AddString(picture);
    }

    void WriteRegistration(OutPacket packet, Session player, Cup cup, Bracket bracket)
    {
        var way = WayOf(cup, bracket);
        // The flag is false once the player is registered in a cup without stakes. The text key is
        // the number of the state plus 200, or -1 if there is nothing to say.
        packet.AddUInt8((byte)way).AddBool(way == cup.Registration).AddInt32(way == RegisterStates.None ? NONE : FIRST_REGISTER_STATE + (int)way);
        // Paid is the sum of all stakes so far, to which a new stake is added.
        if (way == RegisterStates.RegisterCurrency) packet.AddUInt16(Purse.COINS).AddInt64(bracket.Paid);
        if (way != RegisterStates.RegisterPremade) return;

        // True sorts after false, so descending order puts the guilds that accept the player
        // first.
        var guilds = Realm.Get<Guilds>().All.OrderByDescending(guild => Tournaments.GuildAccepts(guild, player)).ToList();
        // The last flag is the reverse of GuildAccepts: it is true for a guild that the player
        // can't choose.
        packet.AddListWithInt32Count(guilds, guild =>
            packet.AddUInt32(guild.Id).AddString(guild.Name).AddArray(guild.Emblem).AddBool(!Tournaments.GuildAccepts(guild, player)));
    }

    /// <summary>The number beside an entrant: its stake, or how many matches it has won.</summary>
    static long ValueOf(Cup cup, Bracket bracket, Entrant entrant) => cup.IsForStakes ? entrant.Seed : bracket.WinsOf(entrant);

    /// <summary>
    /// The sort is stable, so entrants with equal values keep the order of the bracket, as all do
    /// before the first result in a cup without stakes.
    /// </summary>
    static IEnumerable<Entrant> Ranked(Cup cup, Bracket bracket) => bracket.Entrants.OrderByDescending(entrant => ValueOf(cup, bracket, entrant));

    static void WritePlayers(OutPacket packet, Cup cup, Bracket bracket)
    {
        // The currency and the player's stake, in a cup for stakes. With an empty text, the client uses its own label for the number of players.
        packet.AddUInt16(cup.IsForStakes ? Purse.COINS : Item.Empty).AddInt64(cup.IsForStakes ? bracket.Paid : NONE).AddString("")
            .AddInt32(bracket.Entrants.Sum(static one => one.Hands.Count));
        // One row per fighter, as many as the total above. Fighters of a team share its value, but
        // only seat 0 of the own entrant is marked as the player.
        foreach (var entrant in Ranked(cup, bracket))
            foreach (var (seat, hand) in entrant.Hands.Index())
                packet.AddString(hand.Name).AddUInt8(hand.ClassData.Id).AddInt32(hand.Level).AddInt64(ValueOf(cup, bracket, entrant))
                    .AddUInt8(RoleOf(cup, seat)).AddBool(entrant.IsOwn && seat == 0);
    }

    static void WriteTeams(OutPacket packet, Cup cup, Bracket bracket)
    {
        // No total, because all teams are listed.
        packet.AddInt32(NONE).AddInt32(cup.HasTeams ? bracket.Entrants.Count : 0);
        // The count of 0 is already written, so the packet is complete here.
        if (!cup.HasTeams) return;
        // The id comes from the place in Entrants, not from the rank, because SendParticipant
        // looks the team up by it.
        foreach (var team in Ranked(cup, bracket))
            packet.AddInt32(IdOf(bracket, team)).AddArray(team.Emblem).AddString(team.Name).AddInt32(bracket.WinsOf(team)).AddBool(team.IsOwn);
    }

    void SendParticipant(Session player, InPacket request) => player.Send(PacketCode.TOURNAMENT_PARTICIPANT_INFO, packet =>
    {
        // The cup's id must be read before the entrant's. ElementAtOrDefault gives null for an id
        // of 0 or one beyond the list, which leads to the refusal.
        if (Read(request) is not { } cup || Tournaments.BracketOf(player, cup).Entrants.ElementAtOrDefault(request.GetInt32() - 1) is not { } entrant)
        {
            packet.AddBool(true).AddInt32(Tournaments.NOBODY);
            return;
        }
        packet.AddBool(false).AddInt32(entrant.Hands.Count);
        foreach (var (seat, hand) in entrant.Hands.Index())
            packet.AddString(hand.Name).AddUInt8(hand.ClassData.Id).AddInt32(hand.Level).AddUInt8(RoleOf(cup, seat)).AddBool(entrant.IsOwn && seat == 0);
    });

    /// <summary>Writes the player's match of this round, or else the player's last match.</summary>
    static void WriteOwnMatch(OutPacket packet, Bracket bracket)
    {
        // Includes the current round but no later one, so a winner sees the finished match until
        // the next round begins.
        var begun = bracket.State < TournamentState.InProgress ? [] : Enumerable.Range(0, bracket.Round + 1).SelectMany(Bracket.MatchesOf);
        // A player who lost in round 0 has no side in later matches, so that first match is still
        // found in round 2.
        var match = begun.LastOrDefault(match => bracket.PlayerSide(match) is not null, NONE);
        var result = match == NONE ? null : bracket.Results[match];
        // A match without a result shows 0 to 0, and no match at all shows -1 for both sides.
        var noScore = match == NONE ? NONE : 0;
        // NONE is -1, so a missing match is written as 0.
        packet.AddInt32(match + 1).AddUInt8(StateOf(bracket, match));
        for (var side = 0; side < 2; side++)
        {
            var entrant = match == NONE ? null : bracket.EntrantAt(match, side);
            packet.AddInt32(IdOf(bracket, entrant)).AddString(entrant?.Name).AddUInt8(ColorOf(side)).AddInt32(result?.Score[side] ?? noScore)
                .AddUInt8(OutcomeFor(side, result));
        }
        // When the doors open and close. The client shows this only until they open, and until then Left counts down to that moment.
        packet.AddString(Clock(bracket.Left)).AddString(Clock(bracket.Left + Tournaments.DOORS_OPEN_TIME)).AddInt64(bracket.Left)
            .AddInt32(result is null ? DOORS_WARNING : NONE);
    }

    static byte StateOf(Bracket bracket, int match)
    {
        // Must come first, because -1 is no index into the results.
        if (match == NONE) return TournamentOwnMatch.NO_MATCH;
        // Checked before the doors, which can be open for other matches when the player's own is
        // over.
        if (bracket.Results[match] is not null) return TournamentOwnMatch.OVER;
        return bracket.AreDoorsOpen ? TournamentOwnMatch.DOORS_OPEN : TournamentOwnMatch.NOT_YET;
    }

    static byte OutcomeFor(int side, Bracket.Result? result)
    {
        if (result is null) return UiTournamentScoreContainer.OPEN;
        if (result.Winner == side) return UiTournamentScoreContainer.WON;
        // A forfeit is stored as 0 to 0, so only this flag tells an absent loser from a beaten
        // one.
        return result.IsForfeit ? UiTournamentScoreContainer.ABSENT : UiTournamentScoreContainer.LOST;
    }

    static void WriteMatches(OutPacket packet, Cup cup, Bracket bracket)
    {
        // Leaves out the player's own match, which Watch refuses by the same test.
        var matches = bracket.OpenMatches().Where(match => bracket.PlayerSide(match) is null).ToList();
        packet.AddInt32(matches.Count);
        foreach (var match in matches)
        {
            // Relies on both seats of an open match being filled, as StartMatch and EndRound do.
            var first = bracket.EntrantAt(match, 0)!;
            var second = bracket.EntrantAt(match, 1)!;
            packet.AddInt32(match + 1).AddBool(cup.HasTeams).AddString(first.Name).AddUInt8(ColorOf(0)).AddString(second.Name).AddUInt8(ColorOf(1))
                .AddArray(first.Emblem).AddArray(second.Emblem);
        }
    }

    /// <summary>Writes the latest time of each round. A round ends early when the player's match is over.</summary>
    static void WriteSchedule(OutPacket packet, Bracket bracket)
    {
        // The longest time from one opening of the doors to the next: 20 + 300 = 320 seconds.
        const int ROUND = Tournaments.ROUND_PAUSE + Tournaments.DOORS_OPEN_TIME;

        // Seconds until the doors of the current round open, at the latest. Just after
        // registration this is 60 + 10 + 20 = 90. With open doors it is zero or negative: 200
        // seconds left means they opened 100 seconds ago, so the next round is due in -100 + 320 =
        // 220 seconds, which is the rest plus the pause.
        var untilDoors = bracket.State switch
        {
            TournamentState.Register => bracket.Left + Tournaments.DRAW_TIME + Tournaments.ROUND_PAUSE,
            TournamentState.Selection => bracket.Left + Tournaments.ROUND_PAUSE,
            _ => bracket.AreDoorsOpen ? bracket.Left - Tournaments.DOORS_OPEN_TIME : bracket.Left,
        };
        packet.AddBool(bracket.State != TournamentState.Finish).AddList(Enumerable.Range(0, Bracket.ROUNDS), round =>
        {
            // For past rounds and finished cups the computed seconds have no meaning, and TimeOf
            // ignores them.
            var (date, left, color) = TimeOf(bracket, round, untilDoors + (round - bracket.Round) * ROUND);
            packet.AddInt32(FIRST_ROUND + round).AddUInt8(TournamentText.PLAIN).AddInt32(0).AddString(date).AddInt64(left)
                .AddUInt8((byte)Bracket.MatchesOf(round).Count()).AddUInt8(color);
        });
    }

    /// <summary>The text for the time of a round, the seconds to count down, and the text's colour.</summary>
    /// <param name="seconds">Until its doors open, at the latest.</param>
    static (Caption Date, int Left, byte Color) TimeOf(Bracket bracket, int round, int seconds)
    {
        if (bracket.State == TournamentState.Finish || round < bracket.Round) return (T("over"), 0, ItemColorType.DISABLED);
        // CountDown advances a bracket when Left reaches 0, so one that rests at 0 is waiting for
        // the player to register.
        if (bracket.Left == 0) return (T("after you have registered"), 0, ItemColorType.COMMON);
        // Comes before the test of the doors, which belong to the current round only.
        if (round > bracket.Round) return (T("{0} at the latest", Clock(seconds)), seconds, ItemColorType.LEVEL);
        if (bracket.AreDoorsOpen) return (T("now"), 0, ItemColorType.EXCELLENT);
        return (Clock(seconds), seconds, ItemColorType.LEVEL);
    }

    static void WritePrizes(OutPacket packet, Session player, Cup cup)
    {
        var level = player.Character.Level;
        // The flag tells whether the coins for a win follow.
        packet.AddBool(cup.CoinsPerWin > 0);
        if (cup.CoinsPerWin > 0) packet.AddThing(Thing.Coins(cup.CoinsPerWinAt(level)));
        // Ranks are numbered from 1 in the order of cup.Prizes, from which Finish takes the prize
        // at place - 1.
        packet.AddInt32(PRIZES_BY_MAIL)
            .AddList(cup.Prizes(level).Index(), rank => packet.AddUInt8((byte)(rank.Index + 1)).AddList(rank.Item, prize => packet.AddThing(prize)));
    }
}
