/*
 * Answers the client's three leaderboard requests: one lists the boards, one describes a chosen
 * board with its columns, filters and the player's own line, and one sends a page of lines. The
 * last two build their lines anew through Lines. It takes everybody from Contenders, lets the
 * board's Rate drop or score them, and sorts by the last number. The guild board has no Rate and
 * takes a separate path in each step. A board is known to the client by its index in s_boards.
 */
namespace Talveria.Realm;

/// <summary>Ranks characters and simulated players. Every request gets the current ranking.</summary>
sealed class LeaderboardAnswers : Answers
{
    const int PAGE = 8;
    /// <summary>
    /// These values are indexes into s_scopes, because SendBoard sends each scope's index as its
    /// id. Change both together.
    /// </summary>
    const uint EVERYBODY = 0, PLAYERS = 1, OWN_GUILD = 2;

    /// <summary>A character or a simulated player.</summary>
    sealed record Contender(string Name, byte ClassId, int Level, Guild? Guild, Tally Tally, Character? Character = null);

    /// <param name="Cells">The texts after the place.</param>
    sealed record Line(bool IsOwn, params string[] Cells);

    /// <param name="Rate">
    /// Returns the numbers for a contender's last columns, of which the last decides the place, or null to leave the contender out.
    /// Rate itself is null for the board that ranks guilds.
    /// </param>
    sealed record Board(Caption Name, Caption[] Columns, Caption Note, Func<Contender, long[]?>? Rate);

    static readonly Caption[] s_scopes = [T("Everybody"), T("Players"), T("My guild")];

    /// <summary>
    /// The number of values that Rate returns must equal the number of Columns, or cells and
    /// headings no longer line up. The last value must be the one to rank by.
    /// </summary>
    static readonly Board[] s_boards =
    [
        new(T("Level"), [T("Level")], T("Of two on one level, the more experienced is ahead."), static one => one.Level > 0 ? [one.Level] : null),
        new(T("Guilds"), [T("Master"), T("Members"), T("Score")], T("A war that is won adds to the score."), null),
        new(T("Dry Dock"), [T("Bouts"), T("Wins")], T("Duels, wars declared between guilds and the matches of tournaments."),
            static one => one.Tally.Bouts > 0 ? [one.Tally.Bouts, one.Tally.Wins] : null),
        new(T("Tournaments"), [T("Cups")], T("Only the champions count."), static one => one.Tally.Cups > 0 ? [one.Tally.Cups] : null),
        Battle(T("Blood Keep"), "keep"), Battle(T("Devil's Deck"), "deck"), Battle(T("Chaos Hold"), "hold"), Battle(T("Ghost Tide"), "tide"),
    ];

    public LeaderboardAnswers(PracticeRealm realm) : base(realm)
    {
        On(PacketCode.LEADERBOARD_OPEN, static (player, _) => player.Send(PacketCode.LEADERBOARD_OPEN, static packet =>
        {
            foreach (var (id, board) in s_boards.Index()) packet.AddInt32(id).AddString(board.Name);
        }));
        // An id outside the list, even a negative one, gives null here, and SendBoard then answers
        // with an empty column list and nothing more.
        On(PacketCode.LEADERBOARD_SELECT, (player, packet) => SendBoard(player, s_boards.ElementAtOrDefault(packet.GetInt32())));
        On(PacketCode.LEADERBOARD_TABLE_DATA, SendPage);
    }

    Guilds Guilds => field ??= Realm.Get<Guilds>();
    Companions Companions => field ??= Realm.Get<Companions>();

    /// <summary>
    /// The name must be the key under which the event's record is saved. Simulated players have no
    /// Character, so the pattern fails for them and they are left out. Tokens come last and so
    /// decide the place, not wins.
    /// </summary>
    static Board Battle(Caption title, string name) => new(title, [T("Wins"), T("Shore Tokens")], T("All that the event has paid them. Higher tiers pay more."),
        one => one.Character?.GetSaved<EventRecord>().Events.GetValueOrDefault(name) is { Points: > 0 } entry ? [entry.Wins, entry.Points] : null);

    static string Number(long value) => CurrencyConverter.ConvertToString(value);

    /// <summary>
    /// The order matters: the sort in Lines is stable, so contenders with equal numbers stay in
    /// this order. Characters are therefore sorted by experience first, and come before simulated
    /// players on a tie. The last group skips characters and people in the world, who would
    /// otherwise be listed twice. Its level 0 keeps it off the level board.
    /// </summary>
    IEnumerable<Contender> Contenders() =>
    [
        .. from character in Realm.Accounts.Characters
           where character.GoneAt == 0
           let guild = Guilds.All.FirstOrDefault(guild => guild.Members.Exists(member => member.Id == character.Id))
           orderby character.Experience descending
           select new Contender(character.Name, character.ClassData.Id, character.Level, guild, character.GetSaved<Tally>(), character),
        .. from person in World.SimulatedPlayers
           select new Contender(person.Name, person.ClassData.Id, Companions.LevelOf(person), Guilds.Of(person), Tally.Of(Realm, null, person.Name)),
        // Simulated guild members who are in the world only while they fight for their guilds.
        .. from guild in Guilds.All
           from member in guild.Members
           let tally = Realm.GetSaved<Tally.OfTown>().ByName.GetValueOrDefault(member.Name)
           where tally is not null && !member.IsCharacter && !World.SimulatedPlayers.Any(member.Is)
           select new Contender(member.Name, member.ClassData.Id, 0, guild, tally),
    ];

    /// <param name="classFilter">The class id plus 1, or 0 for all classes.</param>
    List<Line> Lines(Session player, Board board, uint classFilter = 0, uint scope = EVERYBODY)
    {
        var own = Guilds.Of(player);
        // Both filters are ignored for guilds. Without a guild of the player's own, no line is
        // marked.
        if (board.Rate is null)
            return [.. Guilds.All.OrderByDescending(static guild => guild.Score)
                .Select(guild => new Line(guild == own, guild.Name, guild.Master.Name, $"{guild.Members.Count}", Number(guild.Score)))];
        // Filters apply before the places are counted, so the best of a class is first in that
        // class's list. Class id 2 arrives as filter 3.
        return
        [
            .. from contender in Contenders()
               where classFilter == 0 || contender.ClassId == classFilter - 1
               where scope switch
               {
                   PLAYERS => contender.Character is not null,
                   OWN_GUILD => own is not null && contender.Guild == own,
                   _ => true,
               }
               let numbers = board.Rate(contender)
               where numbers is not null
               orderby numbers[^1] descending
               let isOwn = contender.Character == player.Character
               select new Line(isOwn, [contender.Name, Character.ClassNames[contender.ClassId], contender.Guild?.Name ?? "-", .. numbers.Select(Number)]),
        ];
    }

    /// <summary>
    /// Place has a heading but no cell in Line, because Write sends it as a number.
    /// </summary>
    static string[] ColumnsOf(Board? board)
    {
        if (board is null) return [];
        if (board.Rate is null) return [T("Place"), T("Guild"), .. board.Columns];
        return [T("Place"), T("Name"), T("Class"), T("Guild"), .. board.Columns];
    }

    void SendBoard(Session player, Board? board) => player.Send(PacketCode.LEADERBOARD_SELECT, packet =>
    {
        packet.AddList(ColumnsOf(board), column => packet.AddString(column));
        if (board is null) return;
        foreach (var filter in (Caption[][])[[T("All classes"), .. Character.ClassNames], s_scopes])
        {
            // Sent once per filter, so the guild board sends two false flags and no options.
            packet.AddBool(board.Rate is not null);
            if (board.Rate is null) continue;
            packet.AddInt32(filter.Length);
            foreach (var (id, name) in filter.Index()) packet.AddInt32(id).AddString(name);
        }
        var lines = Lines(player, board);
        // The list is unfiltered here, so this is the player's overall place, or -1 if Rate left
        // the player out.
        var own = lines.FindIndex(static line => line.IsOwn);
        packet.AddBool(own >= 0);
        if (own >= 0) Write(packet, own, lines[own]);
        packet.AddString(board.Note);
    });

    void SendPage(Session player, InPacket request)
    {
        var board = s_boards.ElementAtOrDefault(request.GetInt32());
        // The arguments are read from the packet in order: class, scope, then the page below.
        var lines = board is null ? [] : Lines(player, board, request.GetUInt32(), request.GetUInt32());
        // Lines are indexed before paging, so places run on: with 8 to a page, the ninth line has
        // index 8 and is sent as place 9.
        var (page, pages, shown) = Page.Of(lines.Index(), request.GetInt32(), PAGE);
        player.Send(PacketCode.LEADERBOARD_TABLE_DATA,
            packet => packet.AddInt32(page).AddInt32(pages).AddList(shown, one => Write(packet, one.Index, one.Item)));
    }

    static void Write(OutPacket packet, int index, Line line) =>
        packet.AddInt32(index + 1).AddBool(line.IsOwn).AddList(line.Cells, cell => packet.AddString(cell));
}
