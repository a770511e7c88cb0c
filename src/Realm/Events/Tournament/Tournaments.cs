using Talveria.Client.Events;
using Talveria.Client.Items;
using Talveria.Client.Social;

namespace Talveria.Realm;

/// <summary>
/// Runs the tournaments. Each character has a separate run of each cup, against simulated players, which pauses while the character is
/// offline. The matches that the player fights or watches take place in the <see cref="RingFights"/>. Chance decides the others.
/// </summary>
sealed class Tournaments : Answers
{
    /// <summary>Seconds from the player's registration to the draw.</summary>
    public const int REGISTRATION_TIME = 60;

    /// <summary>Seconds that the draw takes.</summary>
    public const int DRAW_TIME = 10;

    /// <summary>Seconds before the doors of a round open.</summary>
    public const int ROUND_PAUSE = 20;

    /// <summary>Seconds for which the doors of a round stay open.</summary>
    public const int DOORS_OPEN_TIME = 300;

    /// <summary>Seconds until a finished cup starts again.</summary>
    public const int RESTART_DELAY = 300;

    /// <summary>Seconds to watch the other matches of a round after the player's own match.</summary>
    public const int WATCH_TIME = 60;

    /// <summary>Text ids of the refusals.</summary>
    public const int CLOSED = 10301, TOO_LOW = 10302, TOO_POOR = 10303, NOT_TAKEN = 10304, STAKE_TOO_HIGH = 10305, NO_PLACE = 10306,
        DOORS_SHUT = 10307, NOT_NOW = 10308, ARENA_TAKEN = 10309, NOBODY = 10310, PURSE_FULL = 10311;

    /// <summary>Guilds of simulated players accept the player if they have fewer members than this.</summary>
    const int FULL_CREW = 8;

    sealed class Fight(Tournaments all, Session owner, Cup cup, Bracket bracket, int match, List<Fighter> fighters)
        : Bout(fighters, cup.Goal, seconds: 180)
    {
        public Bracket Bracket => bracket;

        string NameOf(int side) => bracket.EntrantAt(match, side)!.Name;

        public override void SendStart(Session player)
        {
            var advice = SideOf(player) is null ? T("Warp away when you have seen enough.") : T("All fight at your level: click an opponent to strike.");
            player.Tell(T("{0} against {1}: {2} falls decide the match. {3}", NameOf(0), NameOf(1), Goal, advice));
        }

        public override void SendScore(Session player) => player.Send(PacketCode.PVP_SCORE, packet => packet.AddInt32(Score[0]).AddInt32(Score[1])
            .AddString(NameOf(0)).AddString(NameOf(1)).AddUInt8(ItemColorType.OPTION).AddUInt8(ItemColorType.LOW_LEVEL));

        public override void SendEnd(Session player, int? winner)
        {
            player.Tell(winner is { } best ? T("The match is won by {0}.", NameOf(best)) : T("A draw: the match must be fought again."));
            if (SideOf(player) is { } side) player.ShowBanner(BannerFor(side, winner));
        }

        static int BannerFor(int side, int? winner)
        {
            if (winner is null) return PvPBanner.DUEL_DRAW;
            return winner == side ? PvPBanner.MATCH_VICTORY : PvPBanner.MATCH_DEFEAT;
        }

        public override void ApplyResult(int? winner)
        {
            if (winner is { } side) all.Decide(owner, cup, bracket, match, new(side, [.. Score]));
        }
    }

    public Tournaments(PracticeRealm realm) : base(realm)
    {
        Every(1, CountDown);
        // Other subjects may not exist yet while this constructor runs.
        OnFirstEntered(_ => Realm.Get<EventWindowAnswers>().Shortcuts["tournament"] = Force);
        OnEntered(player => { if (CallSeconds(player) > 0) SendCallSeconds(player); });
        Command("cup", T("number steps: opens a tournament after so many steps; the first registers you for nothing"), (player, words) =>
        {
            var cup = Cup.All[words.Number(0, 1, Cup.All.Count) - 1];
            if (RingFights.Bout is Fight) throw new CommandFault(T("Not during a match."));
            for (var steps = words.Number(1, 0, 20, defaultValue: 1); steps > 0; steps--) Skip(player, cup);
            Realm.Get<TournamentAnswers>().Show(player, cup, TournamentTab.InformationTab);
        });
    }

    RingFights RingFights => field ??= Realm.Get<RingFights>();
    Guilds Guilds => field ??= Realm.Get<Guilds>();
    Companions Companions => field ??= Realm.Get<Companions>();

    public Bracket BracketOf(Session player, Cup cup) => player.Character.GetSaved<Brackets>().ByCup.GetValueOrDefault(cup.Id) ?? StartRun(player, cup);

    /// <summary>Starts a new run of a cup. If players can only watch the cup, it starts in its first round.</summary>
    Bracket StartRun(Session player, Cup cup)
    {
        List<Entrant> town = cup.HasTeams ? [.. Guilds.SimulatedGuilds.Select(guild => Team(cup, guild, null))]
            : [.. World.SimulatedPlayers.OrderBy(_ => Realm.Random.Next()).Select(person => Single(cup, person))];
        // The player will be the eighth. In a cup for teams, the player's guild will replace another one instead.
        var count = cup.HasTeams ? Bracket.ENTRANTS : Bracket.ENTRANTS - 1;
        var bracket = new Bracket { Entrants = [.. town.Take(count).OrderByDescending(static entrant => entrant.Seed)] };
        player.Character.GetSaved<Brackets>().ByCup[cup.Id] = bracket;
        if (cup.Registration != RegisterStates.None) return bracket;
        bracket.SeedEntrants();
        bracket.State = TournamentState.InProgress;
        bracket.AreDoorsOpen = true;
        bracket.Left = DOORS_OPEN_TIME;
        return bracket;
    }

    /// <summary>A simulated player who fights alone. Its stake is below the limit, so that the player can stake more.</summary>
    Entrant Single(Cup cup, Person person) => new()
    {
        Name = person.Name, Hands = [HandOf(person)],
        Seed = cup.IsForStakes ? cup.Coins / 20 * Realm.Random.Next(1, 17) : Companions.LevelOf(person),
    };

    Entrant.Hand HandOf(Person person) => new(person.Name, person.ClassData, Companions.LevelOf(person));
    static Entrant.Hand HandOf(Character character) => new(character.Name, character.ClassData, character.Level);

    Entrant Team(Cup cup, Guild guild, Character? captain)
    {
        var crew = Guilds.FightersFor(guild).Select(member =>
            World.SimulatedPlayers.FirstOrDefault(member.Is) is { } person ? HandOf(person)
            : new(member.Name, member.ClassData, RingFights.SIMULATED_FIGHT_LEVEL));
        return new()
        {
            Name = guild.Name, GuildId = guild.Id, Emblem = guild.Emblem, Seed = guild.Score, IsOwn = captain is not null,
            Hands = [.. (captain is null ? crew : crew.Prepend(HandOf(captain))).Take(cup.TeamSize)],
        };
    }

    // Taking part. These methods return the text id of a refusal, or null.

    /// <summary>Whether a player can fight for a guild: the player's own or, without one, a small guild of simulated players.</summary>
    public bool GuildAccepts(Guild guild, Session player) =>
        Guilds.Of(player) is { } own ? own == guild : !guild.Master.IsCharacter && guild.Members.Count < FULL_CREW;

    /// <summary>Registers a player for a cup, or raises the stake, which is possible until the draw.</summary>
    public int? Register(Session player, Cup cup, long stake, uint guildId)
    {
        var bracket = BracketOf(player, cup);
        var guild = Guilds.Find(guildId);
        var price = cup.IsForStakes ? stake : cup.Coins;
        if (bracket.State != TournamentState.Register || bracket.PlayerEntrant() is not null && !cup.IsForStakes) return CLOSED;
        if (player.Character.Level < cup.Level) return TOO_LOW;
        if (cup.HasTeams && (guild is null || !GuildAccepts(guild, player))) return NOT_TAKEN;
        if (cup.IsForStakes && (stake <= 0 || stake > cup.Coins - bracket.Paid)) return STAKE_TOO_HIGH;
        if (price > 0 && !player.Purse.TryPay(price)) return TOO_POOR;
        bracket.Paid += price;
        Enrol(player, cup, bracket, guild);
        return null;
    }

    void Enrol(Session player, Cup cup, Bracket bracket, Guild? guild)
    {
        if (bracket.PlayerEntrant() is null)
        {
            var character = player.Character;
            bracket.Entrants.RemoveAll(entrant => cup.HasTeams && entrant.GuildId == guild!.Id);
            // The weakest is last, and makes room.
            if (bracket.Entrants.Count == Bracket.ENTRANTS) bracket.Entrants.RemoveAt(Bracket.ENTRANTS - 1);
            bracket.Entrants.Add(cup.HasTeams ? Team(cup, guild!, character)
                : new() { Name = character.Name, Hands = [HandOf(character)], IsOwn = true, Seed = character.Level });
            bracket.Left = REGISTRATION_TIME;
        }
        if (cup.IsForStakes) bracket.PlayerEntrant()!.Seed = bracket.Paid;
    }

    public int? Leave(Session player, Cup cup)
    {
        var bracket = BracketOf(player, cup);
        if (!bracket.IsPlayerIn() || bracket.Results[Bracket.FINAL] is not null) return NO_PLACE;
        if (IsFought(bracket)) return ARENA_TAKEN;
        if (bracket.State == TournamentState.Register)
        {
            if (bracket.Paid > 0 && !player.Purse.Give(bracket.Paid)) return PURSE_FULL;
            StartRun(player, cup);
            return null;
        }
        bracket.HasGivenUp = true;
        Forfeit(player, cup, bracket);
        return null;
    }

    public int? Enter(Session player, Cup cup, int match)
    {
        var bracket = BracketOf(player, cup);
        var refusal = bracket.IsPlayerCalled() && bracket.PlayerMatch() == match ? StartMatch(player, cup, bracket, match) : DOORS_SHUT;
        // The doors stay open longer if the ring is occupied, so that the player doesn't lose the match because of it.
        if (refusal == ARENA_TAKEN)
        {
            bracket.Left = DOORS_OPEN_TIME;
            Realm.Get<TournamentAnswers>().Refresh(player, cup);
        }
        if (refusal is null or ARENA_TAKEN) SendCallSeconds(player);
        return refusal;
    }

    public int? Watch(Session player, Cup cup, int match)
    {
        var bracket = BracketOf(player, cup);
        // The doors only matter for the player's own match. Others can be watched before they open.
        var refusal = bracket.OpenMatches().Contains(match) && bracket.PlayerSide(match) is null ? StartMatch(player, cup, bracket, match) : DOORS_SHUT;
        if (refusal is null) RingFights.AddSpectator(player);
        return refusal;
    }

    /// <summary>Starts a match in the ring. Both sides have as many fighters as the smaller team.</summary>
    int? StartMatch(Session player, Cup cup, Bracket bracket, int match)
    {
        if (!RingFights.CanEnter(player)) return NOT_NOW;
        Entrant[] sides = [bracket.EntrantAt(match, 0)!, bracket.EntrantAt(match, 1)!];
        var count = sides.Min(static side => side.Hands.Count);
        // The first fighter of the player's team is the player.
        List<Fighter> fighters =
        [
            .. from side in sides.Index()
               from hand in side.Item.Hands.Take(count).Index()
               select side.Item.IsOwn && hand.Index == 0 ? Fighter.Of(side.Index, player) : new(side.Index, hand.Item.Name, hand.Item.ClassData),
        ];
        var level = bracket.PlayerSide(match) is null ? RingFights.SIMULATED_FIGHT_LEVEL : player.Character.Level;
        return RingFights.Begin(new Fight(this, player, cup, bracket, match, fighters), level) ? null : ARENA_TAKEN;
    }

    bool IsFought(Bracket bracket) => RingFights.Bout is Fight fight && fight.Bracket == bracket;

    // Progress

    void CountDown()
    {
        foreach (var player in Realm.Playing.Where(static player => player.Person is not null))
            foreach (var cup in Cup.All)
            {
                if (player.Character.GetSaved<Brackets>().ByCup.GetValueOrDefault(cup.Id) is not { Left: > 0 } bracket || IsFought(bracket)) continue;
                if (--bracket.Left > 0)
                {
                    if (bracket.Left % MINUTE == 0 && bracket.IsPlayerCalled()) TellOfCall(player, cup, bracket);
                    continue;
                }
                Advance(player, cup, bracket);
                Realm.Get<TournamentAnswers>().Refresh(player, cup);
            }
    }

    void Advance(Session player, Cup cup, Bracket bracket)
    {
        switch (bracket.State)
        {
            case TournamentState.Register:
                bracket.SeedEntrants();
                bracket.State = TournamentState.Selection;
                bracket.Left = DRAW_TIME;
                break;
            case TournamentState.Selection:
                BeginRound(player, cup, bracket, 0);
                break;
            case TournamentState.InProgress when !bracket.AreDoorsOpen:
                bracket.AreDoorsOpen = true;
                bracket.Left = bracket.PlayerMatch() is null && bracket.PlayerEntrant() is not null ? WATCH_TIME : DOORS_OPEN_TIME;
                if (bracket.PlayerMatch() is null) break;
                TellOfCall(player, cup, bracket);
                SendCallSeconds(player);
                break;
            case TournamentState.InProgress:
                EndRound(player, cup, bracket);
                break;
            default:
                StartRun(player, cup);
                break;
        }
    }

    /// <summary>Repeated each minute, because a chat line is easily missed in a fight.</summary>
    static void TellOfCall(Session player, Cup cup, Bracket bracket) => player.Tell(bracket.Left > MINUTE
        ? T("{0}: your match is called. Enter it within {1} minutes.", cup.Name, bracket.Left / MINUTE)
        : T("{0}: the doors to your match close in a minute.", cup.Name));

    void BeginRound(Session player, Cup cup, Bracket bracket, int round)
    {
        bracket.State = TournamentState.InProgress;
        bracket.Round = round;
        bracket.AreDoorsOpen = false;
        bracket.Left = ROUND_PAUSE;
        if (bracket.HasGivenUp) Forfeit(player, cup, bracket);
    }

    void EndRound(Session player, Cup cup, Bracket bracket)
    {
        Forfeit(player, cup, bracket);
        foreach (var match in bracket.OpenMatches().ToList())
        {
            var winner = Realm.Random.Next(2);
            var falls = Realm.Random.Next(cup.Goal);
            bracket.Results[match] = new(winner, winner == 0 ? [cup.Goal, falls] : [falls, cup.Goal]);
            for (var side = 0; side < 2; side++)
                foreach (var hand in bracket.EntrantAt(match, side)!.Hands) Tally.Of(Realm, null, hand.Name).Count(isWon: side == winner);
        }
        if (bracket.Round + 1 < Bracket.ROUNDS) BeginRound(player, cup, bracket, bracket.Round + 1);
        else Finish(player, cup, bracket);
    }

    void Forfeit(Session player, Cup cup, Bracket bracket)
    {
        if (bracket.PlayerMatch() is not { } match) return;
        Decide(player, cup, bracket, match, new(1 - bracket.PlayerSide(match)!.Value, [0, 0], IsForfeit: true));
        if (!bracket.HasGivenUp) player.Tell(T("{0}: the doors have closed without you.", cup.Name));
    }

    void Decide(Session player, Cup cup, Bracket bracket, int match, Bracket.Result result)
    {
        bracket.Results[match] = result;
        // After its last match, a round ends within a second, as if its doors closed.
        if (!bracket.OpenMatches().Any())
        {
            bracket.AreDoorsOpen = true;
            bracket.Left = 1;
        }
        if (bracket.PlayerSide(match) is not { } side) return;
        bracket.Left = Math.Min(bracket.Left, WATCH_TIME);
        SendCallSeconds(player);
        if (side != result.Winner)
        {
            if (match != Bracket.FINAL && !result.IsForfeit) player.Tell(T("{0}: you are out, at place {1}.", cup.Name, bracket.PlaceOf(bracket.PlayerEntrant()!)));
            return;
        }
        var coins = cup.CoinsPerWinAt(player.Character.Level);
        player.Purse.Give(coins);
        CharacterSheet.GainExperience(player, CharacterSheet.ExperienceNeeded(player.Character.Level) / 10);
        player.Tell(match == Bracket.FINAL ? T("{0}: you have won {1} coins.", cup.Name, coins)
            : T("{0}: you have won {1} coins and go on to the next round. You will be called to it.", cup.Name, coins));
        player.Report(Deed.MATCH, (int)cup.Id);
    }

    void Finish(Session player, Cup cup, Bracket bracket)
    {
        bracket.State = TournamentState.Finish;
        bracket.Left = RESTART_DELAY;
        var champion = bracket.WinnerOf(Bracket.FINAL)!;
        foreach (var (seat, hand) in champion.Hands.Index())
        {
            var isPlayer = champion.IsOwn && seat == 0;
            Tally.Of(Realm, isPlayer ? player.Character : null, hand.Name).Cups++;
        }
        if (bracket.PlayerEntrant() is not { } own || bracket.HasGivenUp) return;

        var place = bracket.PlaceOf(own);
        player.Tell(T("{0}: the cup goes to {1}. Your place: {2}.", cup.Name, champion.Name, place));
        if (place == 1)
        {
            player.ShowBox(T("{0}: the cup is yours! The prize has come by mail.", cup.Name));
            player.Report(Deed.EVENT, EventMaps.DRY_DOCK);
        }
        if (cup.Prizes(player.Character.Level).ElementAtOrDefault(place - 1) is not { } prizes) return;
        var timesStake = place switch { 1 => 3, 2 => 1, _ => 0 };
        var stake = cup.IsForStakes ? bracket.Paid * timesStake : 0;
        Realm.Get<MailAnswers>().Post(player.Character,
            () => new(T("Bosun Hale"), cup.Name, T("Your place: {0}. Here is your prize.", place)), stake > 0 ? [.. prizes, Thing.Coins(stake)] : prizes);
    }

    /// <summary>Seconds for which the player can still enter a called match, or 0 if there is none.</summary>
    int CallSeconds(Session player) => player.Character.GetSaved<Brackets>().ByCup.Values
        .Where(bracket => bracket.IsPlayerCalled() && !IsFought(bracket)).Select(static bracket => bracket.Left).DefaultIfEmpty().Max();

    void SendCallSeconds(Session player) => player.Send(PacketCode.TOURNAMENT_NOTIFICATION_SHOW, packet => packet.AddInt64(CallSeconds(player)));

    // Commands that skip the waiting

    void Skip(Session player, Cup cup)
    {
        var bracket = BracketOf(player, cup);
        if (bracket.Left > 0) Advance(player, cup, bracket);
        else Enrol(player, cup, bracket, cup.HasTeams ? Guilds.GetOrCreate(player) : null);
    }

    /// <summary>Takes the player into the next match of a cup that they are in, or else of the cup of duels.</summary>
    void Force(Session player)
    {
        if (RingFights.IsTaken || !RingFights.CanEnter(player)) throw new CommandFault(RingFights.RefusalReason(player));
        var cup = Cup.All.Find(cup => BracketOf(player, cup).IsPlayerIn()) ?? Cup.All.First(static cup => cup.Registration == RegisterStates.RegisterSingle);
        while (!BracketOf(player, cup).IsPlayerCalled()) Skip(player, cup);
        Enter(player, cup, BracketOf(player, cup).PlayerMatch()!.Value);
    }
}
