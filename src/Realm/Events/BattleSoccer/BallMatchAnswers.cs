using System.Numerics;
using Talveria.Client.World;
using static Talveria.Client.Events.BattleSoccer;
using static Talveria.Realm.FightDisplay;

namespace Talveria.Realm;

/// <summary>A ball match in the Dry Dock: the player's party in blue against as many simulated players in red. Any attack on the ball kicks it.</summary>
sealed class BallMatchAnswers : EventAnswers
{
    const ushort BALL = 65;

    /// <summary>The goals needed to win, and the longest duration in seconds.</summary>
    const int GOALS = 3, SECONDS = 180;

    /// <summary>The team size if the player has no party.</summary>
    const int DEFAULT_TEAM = 3;

    /// <summary>The text ids of the messages to the player.</summary>
    const int KICK_OFF = 10710, RULES = 10711, OUR_GOAL = 10712;

    /// <summary>The ids of the referee's sounds.</summary>
    const byte WHISTLE = 1, CHEER = 2, FINAL_WHISTLE = 3;

    /// <summary>How far a kick moves the ball, in cells.</summary>
    const float KICK_DISTANCE = 5.5f;

    /// <summary>Half the width of the pitch, and of a goal, in cells.</summary>
    const float HALF_WIDTH = 9, HALF_GOAL = 2.7f;
    const float BALL_SPEED = 12;

    /// <summary>Seconds between two decisions of a team.</summary>
    const double DECISION_INTERVAL = 0.2;

    /// <summary>Roughly the seconds until a team reacts to a kick by the other.</summary>
    const double REACTION_TIME = 0.6;

    /// <summary>Seconds after the kick-off in which the red team stays away from the ball, because the player may still be reading the rules.</summary>
    const double RED_DELAY = 8;

    readonly List<Person>[] _teams = [[], []];
    readonly int[] _score = new int[2];

    /// <summary>The blue and the red team of the next match.</summary>
    List<Person>[] _nextTeams = [];
    List<Mark> _goals = [];
    Vector2 _middle;

    /// <summary>The ball in play. Null between a goal and the next kick-off.</summary>
    Creature? _ball;

    double _redWaitsUntil;

    public BallMatchAnswers(PracticeRealm realm) : base(realm, "soccer", EventMaps.DRY_DOCK)
    {
        On(PacketCode.BATTLE_SOCCER_REQUEST, Challenge);
        OnAttack((kicker, victim) =>
        {
            if (victim != _ball) return;
            // A player who has kicked the ball needs no reminder of the rules.
            if (kicker == Match!.Player.Person) Match.SetObjective(null);
            Kick(kicker, _ball);
        });
        OnSeen((player, being) =>
        {
            if (player == Match?.Player && Array.FindIndex(_teams, team => team.Contains(being)) is >= 0 and var side)
                player.ShowSide(being.Index, side, isFoe: false);
        });
        Command("soccer", T("lets somebody of the town challenge you to a ball match"), (player, _) =>
        {
            var captain = World.SimulatedPlayersInTown.First(person => !Mates(player).Contains(person));
            Realm.Get<Requests>().Ask(player, PacketCode.BATTLE_SOCCER_ANSWER, WriteChallenger(captain), () => Arrange(player, captain));
        });
    }

    // Arranging

    List<Person> Mates(Session player) => [.. Realm.Get<PartyAnswers>().Of(player)?.SimulatedMembers ?? []];

    static Action<OutPacket> WriteChallenger(Person by) => packet => packet.AddUInt32(by.Index).AddString(by.Name);

    void Challenge(Session player, InPacket packet)
    {
        var other = World.Find(packet.GetUInt32()) as Person;
        var result = CheckChallenge(player, other);
        player.Send(packet.Code, answer =>
        {
            answer.AddUInt8(result);
            // The smallest and the largest party for a match.
            if (result == OWN_PARTY_SIZE) answer.AddInt32(2).AddInt32(Party.MAX_MEMBERS);
        });
        if (result == ASKED)
            Realm.Get<Requests>().Ask(player, other!, PacketCode.BATTLE_SOCCER_ANSWER, WriteChallenger(player.Person!), () => Arrange(player, other));
    }

    byte CheckChallenge(Session player, Person? other)
    {
        if (other is not { Player: null, IsDead: false } || !Requests.IsInReach(player, other)) return NOBODY;
        if (!Realm.Get<RingFights>().CanEnter(player)) return NOT_HERE;
        if (Realm.Get<PartyAnswers>().Of(player) is not { } party) return OWN_PARTY_SIZE;
        if (!party.IsLedByPlayer) return NOT_LEADER;
        if (Mates(player).Contains(other)) return NO_RIVAL;
        if (!Companions.IsFree(other)) return BUSY;
        return Realm.Get<RingFights>().IsTaken ? PITCH_TAKEN : ASKED;
    }

    public override void Force(Session player) => Arrange(player, null);

    /// <summary>Chooses the teams and begins the match. A player without a party gets teammates.</summary>
    void Arrange(Session player, Person? captain)
    {
        var arena = Realm.Get<RingFights>();
        if (arena.IsTaken || !arena.CanEnter(player))
        {
            player.Tell(arena.RefusalReason(player));
            return;
        }
        var mates = Mates(player);
        var guilds = Realm.Get<Guilds>();
        var own = guilds.Of(player);
        // The captain comes first, the player's guild last: the red team is taken from the front, and teammates from the end.
        var others = World.SimulatedPlayers.Except(mates).OrderBy(person => (person != captain, own is not null && guilds.Of(person) == own)).ToList();
        if (mates.Count == 0) mates = [.. others.TakeLast(DEFAULT_TEAM - 1)];
        _nextTeams = [mates, [.. others.Take(mates.Count + 1)]];
        Begin(player, place: KickOffPlace);
    }

    /// <summary>The player's place at the kick-off, close enough to see the ball.</summary>
    Vector2 KickOffPlace => World.Map(MapNumber).Find("Ball")!.Value.Place - 3 * Vector2.UnitX;

    // The match

    protected override IEnumerable<Func<bool>> Play(Match match)
    {
        _goals = match.Marks("Goal");
        _middle = match.Mark("Ball").Place;
        var sides = match.Marks("Side");
        for (var side = BLUE; side <= RED; side++)
        {
            _score[side] = 0;
            _teams[side] = _nextTeams[side].ConvertAll(person => match.SpawnGuest(person, sides[side].Place));
        }
        yield return match.CountDown(KICK_OFF, 5);

        match.StartClock(SECONDS);
        match.SetObjective(RULES);
        SendScore(match);
        while (_score.Max() < GOALS && match.SecondsLeft > 0)
        {
            var ball = _ball = match.Add(new Creature(World.NextIndex(), match.Map, match.Mark("Ball"), BALL, WorldObjectType.Creature)
            {
                IsInvulnerable = true, Speed = BALL_SPEED, IsControlled = true,
            });
            PlayCall(match, WHISTLE);
            _redWaitsUntil = Realm.Now + RED_DELAY;
            while (!IsInGoal(ball.Place) && match.SecondsLeft > 0)
            {
                for (var side = BLUE; side <= RED; side++) MoveTeam(match, side, ball);
                yield return Wait(match, DECISION_INTERVAL);
            }
            _ball = null;
            if (!IsInGoal(ball.Place)) break;

            var scorer = ball.Place.X > _middle.X ? BLUE : RED;
            _score[scorer]++;
            SendScore(match);
            PlayCall(match, CHEER);
            if (scorer == BLUE) match.Announce(OUR_GOAL);
            else match.Player.Warn(T("The red team has scored."));
            for (var side = BLUE; side <= RED; side++)
                foreach (var person in _teams[side]) World.Go(person, match.Map.RandomOpenPlace(sides[side].Place, sides[side].Radius, Realm.Random));
            yield return Wait(match, _score[scorer] < GOALS ? 5 : 1.5);
            match.Remove(ball);
            if (_score[scorer] == GOALS) break;
            World.Teleport(match.Person, KickOffPlace);
            // Some may still be on the way back from the other half.
            for (var side = BLUE; side <= RED; side++)
                foreach (var person in _teams[side])
                    if (Vector2.Distance(person.Place, sides[side].Place) > sides[side].Radius + 1)
                        World.Teleport(person, match.Map.RandomOpenPlace(sides[side].Place, sides[side].Radius, Realm.Random));
            match.SetObjective(RULES);
        }
        match.IsWon = _score[BLUE] > _score[RED];
    }

    /// <summary>Waits for some seconds, or until the time is up. A script that waits longer than that loses the match.</summary>
    static Func<bool> Wait(Match match, double seconds)
    {
        var hasPassed = match.After(seconds);
        return () => hasPassed() || match.SecondsLeft == 0;
    }

    bool IsInGoal(Vector2 place) => place.X < _goals[BLUE].Place.X || place.X > _goals[RED].Place.X;

    /// <summary>Sends the person nearest to the ball after it. The others stay between the ball and a goal, alternately their own and the other.</summary>
    void MoveTeam(Match match, int side, Creature ball)
    {
        var ballPlace = ball.Target ?? ball.Place;
        var forward = side == BLUE ? Vector2.UnitX : -Vector2.UnitX;
        var isLeftToPlayer = side == BLUE ? Vector2.Distance(match.Person.Place, ballPlace) < KICK_DISTANCE : Realm.Now < _redWaitsUntil;
        var striker = isLeftToPlayer ? null : _teams[side].MinBy(person => Vector2.Distance(person.Place, ballPlace));
        foreach (var (number, person) in _teams[side].Index())
        {
            if (person.NextActionTime > Realm.Now) continue;
            if (person == striker)
            {
                if (ball.Target is null && World.IsInReach(person, ball)) Shoot(person, ball);
                else GoTo(person, ballPlace - forward, tolerance: 0.3f);
                continue;
            }
            var goal = _goals[number % 2 == 0 ? side : 1 - side].Place;
            var lane = Vector2.UnitY * (side == BLUE ? -1 : 1) * (1.5f + number);
            GoTo(person, Vector2.Lerp(ballPlace, goal, 0.45f) + lane, tolerance: 2);
        }
    }

    void GoTo(Person person, Vector2 place, float tolerance)
    {
        var wanted = OnPitch(place);
        if (Vector2.Distance(person.Target ?? person.Place, wanted) > tolerance) World.Go(person, wanted);
    }

    void Shoot(Person person, Creature ball)
    {
        const double WIND_UP = 0.4;

        person.NextActionTime = Realm.Now + 2 * WIND_UP;
        Realm.Get<AttackResolver>().ShowNormalAttack(person, ball);
        Realm.Later(WIND_UP, () =>
        {
            var isStillThere = ball == _ball && ball.Target is null && World.IsInReach(person, ball);
            if (isStillThere) Kick(person, ball);
        });
    }

    /// <summary>Moves the ball towards the other team's goal. The direction varies at random, and with the kicker's position.</summary>
    void Kick(Being kicker, Creature ball)
    {
        if (IsInGoal(ball.Target ?? ball.Place)) return;
        _redWaitsUntil = 0;
        var other = _teams[RED].Contains(kicker) ? BLUE : RED;
        var goal = _goals[other].Place;
        var away = ball.Place == kicker.Place ? default : Vector2.Normalize(ball.Place - kicker.Place);
        var direction = Vector2.Transform(Vector2.Normalize(Vector2.Normalize(goal - ball.Place) + 0.4f * away),
            Matrix3x2.CreateRotation(0.7f * (Realm.Random.NextSingle() - 0.5f)));
        var toLine = (goal.X - ball.Place.X) / direction.X;
        var crossing = ball.Place + direction * toLine;
        var isGoal = toLine is > 0 and < KICK_DISTANCE && MathF.Abs(crossing.Y - goal.Y) < HALF_GOAL;
        World.Go(ball, isGoal ? crossing + Vector2.Normalize(goal - _middle) : OnPitch(ball.Place + direction * KICK_DISTANCE));
        DelayTeam(other, REACTION_TIME * (0.3 + 1.7 * Realm.Random.NextDouble()));
    }

    void DelayTeam(int side, double seconds) => _teams[side].ForEach(person => person.NextActionTime = Math.Max(person.NextActionTime, Realm.Now + seconds));

    Vector2 OnPitch(Vector2 place) =>
        Vector2.Clamp(place, _goals[BLUE].Place + new Vector2(1, -HALF_WIDTH), _goals[RED].Place + new Vector2(-1, HALF_WIDTH));

    protected override void ShowResult(Match match, bool isWon)
    {
        const byte WON = 0, LOST = 1, DRAWN = 3;

        _ball = null;
        match.Player.Tell(T("The match has ended. Your goals: {0}. Theirs: {1}.", _score[BLUE], _score[RED]));
        Realm.Get<EventWindowAnswers>().Pay(this, match, isWon);
        PlayCall(match, FINAL_WHISTLE);
        var result = isWon ? WON : LOST;
        // A death or #verdict can end a match early. A level score is no draw then.
        if (!isWon && _score[BLUE] == _score[RED] && match.SecondsLeft == 0) result = DRAWN;
        match.Player.Send(PacketCode.BATTLE_SOCCER_END, result);
    }

    protected override void OnEnded(Match match)
    {
        _ball = null;
        _teams[BLUE] = [];
        _teams[RED] = [];
    }

    void SendScore(Match match)
    {
        const byte OWN_IS_BLUE = 2;

        match.Player.Send(PacketCode.BATTLE_SOCCER_SCORE, packet => packet.AddInt32(_score[RED]).AddInt32(_score[BLUE]).AddUInt8(OWN_IS_BLUE));
    }

    static void PlayCall(Match match, byte sound) => match.Player.Send(PacketCode.BATTLE_SOCCER_START, sound);
}
