/*
 * Lets two guilds fight each other as a bout in the ring. A master's request or the chat command
 * "war" becomes a question, with Fight as its callback. Fight picks the fighters, builds a War and
 * hands it to RingFights, and the War then writes start, score and end from each player's point of
 * view and rewards the winner. IsAtWar looks at the bout in the ring and at events for guilds;
 * GuildAnswers uses it as well.
 */
namespace Talveria.Realm;

/// <summary>Wars between two guilds. Their masters and some members fight in the <see cref="RingFights"/>.</summary>
sealed class GuildWarAnswers : Answers
{
    /// <summary>An open war, a skirmish, a war of masters and a timed war, with the maximum of fighters per side.</summary>
    static readonly (int Fighters, int? Goal, int Seconds)[] s_kinds = [(3, 7, 300), (2, 3, 180), (1, 2, 180), (3, null, 120)];

    /// <summary>
    /// A side is an index, 0 or 1, into guilds and Score, and the winner is given the same way. So
    /// 1 - side is always the opponent, and guilds must be in the order of the fighters' sides.
    /// </summary>
    sealed class War(Guild[] guilds, List<Fighter> fighters, int? goal, int seconds) : Bout(fighters, goal, seconds)
    {
        /// <summary>
        /// All are sent as GUILD_WAR_STATE, but only BEGUN is followed by the id and name of the
        /// enemy.
        /// </summary>
        const byte BEGUN = 0, WON = 1, LOST = 2, DRAWN = 5;
        const int SCORE_OF_A_VICTORY = 250;

        public Guild[] Guilds => guilds;

        /// <summary>Sends news of the war to the members who don't fight.</summary>
        public required Action<War, Caption> Report { get; init; }
        public override bool IsPublic => false;

        /// <summary>Wars have no spectators, so every player in the ring has a side.</summary>
        int OwnSide(Session player) => SideOf(player)!.Value;

        public override void SendStart(Session player)
        {
            player.Send(PacketCode.GUILD_WAR_STATE, packet =>
                packet.AddUInt8(BEGUN).AddUInt32(guilds[1 - OwnSide(player)].Id).AddString(guilds[1 - OwnSide(player)].Name));
            player.Tell(T("Click an enemy to strike. Each who falls is a point for your guild."));
        }

        /// <summary>
        /// The own score comes first. At 2 to 1 for side 0, a player of side 1 gets 1, then 2.
        /// </summary>
        public override void SendScore(Session player) =>
            player.Send(PacketCode.GUILD_WAR_SCORE, packet => packet.AddInt32(Score[OwnSide(player)]).AddInt32(Score[1 - OwnSide(player)]));

        /// <summary>
        /// Tells the fighters the outcome; all other members hear it through Report.
        /// </summary>
        public override void SendEnd(Session player, int? winner)
        {
            player.Send(PacketCode.GUILD_WAR_STATE, ResultFor(player, winner));
            if (winner is { } side) player.Tell(Outcome(side));
        }

        byte ResultFor(Session player, int? winner)
        {
            // Has to come first: null equals neither side, so a draw would count as LOST for both.
            if (winner is null) return DRAWN;
            return winner == OwnSide(player) ? WON : LOST;
        }

        Caption Outcome(int winner) => T("The war is won by {0}, whose score grows by {1}.", guilds[winner].Name, SCORE_OF_A_VICTORY);

        /// <summary>
        /// Changes the score of the guild, so it must run once per war, whereas SendEnd is meant
        /// for each player. A draw changes no score.
        /// </summary>
        public override void ApplyResult(int? winner)
        {
            if (winner is not { } side)
            {
                Report(this, T("The war of {0} and {1} ends in a draw.", guilds[0].Name, guilds[1].Name));
                return;
            }
            guilds[side].Score += SCORE_OF_A_VICTORY;
            Report(this, Outcome(side));
        }
    }

    public GuildWarAnswers(PracticeRealm realm) : base(realm)
    {
        On(PacketCode.GUILD_WAR_REQUEST, Declare);
        Command("war", T("[kind]: lets a guild declare war on yours, of kind 0 to 3"), (player, words) =>
        {
            // The limit follows the length of s_kinds, but the help text above names the range
            // itself and has to be kept in step.
            var kind = words.Number<byte>(0, 0, (byte)(s_kinds.Length - 1), defaultValue: 0);
            var own = Guilds.RequireLedBy(player);
            // Prefers a hostile guild, then a neutral one, and an ally only if nothing else is
            // left. Among equals, MaxBy takes the first.
            var enemy = Guilds.SimulatedGuilds.MaxBy(other => Guilds.Relation(own, other) switch { Guilds.HOSTILE => 2, Guilds.NEUTRAL => 1, _ => 0 })!;
            // The enemy appears as the one who declares the war, but the player's guild still
            // fights as side 0.
            Requests.Ask(player, PacketCode.GUILD_WAR_ANSWER, Declaration(enemy, kind), () => Fight(player, own, enemy, kind));
        });
    }

    Guilds Guilds => field ??= Realm.Get<Guilds>();
    RingFights RingFights => field ??= Realm.Get<RingFights>();
    Requests Requests => field ??= Realm.Get<Requests>();

    /// <summary>Whether a guild is fighting in the ring or in an event for guilds.</summary>
    public bool IsAtWar(Guild guild)
    {
        if (RingFights.Bout is War war && war.Guilds.Contains(guild)) return true;
        // An event without a match does not fit the pattern and is passed over.
        return Realm.All<EventAnswers>().Any(contest =>
            contest is { Listing.Tab: EventListing.GUILD_WARS, Match.Player: var fighter } && Guilds.Of(fighter) == guild);
    }

    static Action<OutPacket> Declaration(Guild by, byte kind) => packet => packet.AddString(by.Master.Name).AddString(by.Name).AddUInt8(kind);

    void Declare(Session player, InPacket packet)
    {
        const byte ASKED = 0, NO_SUCH_WAR = 1, NOT_NOW = 2, TOO_FAR = 3, NOT_MASTER = 4, NO_MASTER = 5, ASKED_ALREADY = 8, AT_WAR = 11;

        // Becomes null if the id belongs to nobody, or to a being that is no person. The enemy is
        // then null too, and the check answers NO_MASTER.
        var master = World.Find(packet.GetUInt32()) as Person;
        var kind = packet.GetUInt8();
        var own = Guilds.LedBy(player);
        var enemy = master is null ? null : Guilds.LedBy(master);
        var result = CheckDeclare();
        // Answers the one who asks in every case; ASKED means that the other master now gets the
        // question.
        player.Send(PacketCode.GUILD_WAR_REQUEST, result);
        if (result == ASKED) Requests.Ask(player, master!, PacketCode.GUILD_WAR_ANSWER, Declaration(own!, kind), () => Fight(player, own!, enemy!, kind));

        // The order matters: the first two checks rule out null for all that follow, and the first
        // reason that applies is the one sent.
        byte CheckDeclare()
        {
            if (own is null) return NOT_MASTER;
            if (enemy is null || enemy == own) return NO_MASTER;
            if (IsAtWar(own) || IsAtWar(enemy)) return AT_WAR;
            // Also keeps the index in Fight within the table: with four kinds, a kind of 4 is
            // refused here.
            if (kind >= s_kinds.Length || own.IsAlliedWith(enemy)) return NO_SUCH_WAR;
            if (!Requests.IsInReach(player, master!)) return TOO_FAR;
            // The ring can still be taken before the question is answered, so Fight has to heed
            // the result of Begin as well.
            if (RingFights.IsTaken || !RingFights.CanEnter(player)) return NOT_NOW;
            return Requests.HasOpenQuestion(master!) ? ASKED_ALREADY : ASKED;
        }
    }

    /// <summary>Begins a war in the ring, with the same number of fighters on both sides.</summary>
    void Fight(Session player, Guild own, Guild enemy, byte kind)
    {
        var (most, goal, seconds) = s_kinds[kind];
        var ours = FightersOf(own, 0);
        var theirs = FightersOf(enemy, 1);
        // The smallest of three numbers: if a kind allows 3 and the guilds have 5 and 2 fighters,
        // each side sends 2.
        var count = Math.Min(most, Math.Min(ours.Count, theirs.Count));
        // The master is the first member of a guild, so Take keeps the master if present. The
        // guilds stand in the order of the sides given above.
        var war = new War([own, enemy], [.. ours.Take(count), .. theirs.Take(count)], goal, seconds) { Report = Report };
        // Either guild may have been disbanded since the question.
        var isGone = Guilds.LedBy(player) != own || Guilds.Find(enemy.Id) is null;
        // Begin comes last, so that nothing starts if a guild is gone or the player is not among
        // the fighters, for example because one side has none.
        if (isGone || war.SideOf(player) is null || !RingFights.Begin(war, player.Character.Level))
        {
            player.Tell(RingFights.RefusalReason(player));
            return;
        }
        Report(war, T("The masters of {0} and {1} fight a war in the Dry Dock.", own.Name, enemy.Name));
    }

    void Report(War war, Caption news)
    {
        // Fighters are left out, because the War tells them itself.
        foreach (var member in war.Guilds.SelectMany(Guilds.Online).Where(member => war.SideOf(member) is null)) Guilds.SendNews(member, news);
    }

    /// <summary>The master and the simulated players of a guild. Other players are left out, because they have not been asked.</summary>
    List<Fighter> FightersOf(Guild guild, int side)
    {
        var present = Guilds.MembersInWorld(guild);
        // Simulated members always count; one who is on no map fights with the saved name and
        // class. A real player counts only as the master, and only while in the world.
        return
        [
            .. from member in guild.Members
               let person = present.Find(member.Is)
               where !member.IsCharacter || member == guild.Master && person is not null
               select person is null ? new Fighter(side, member.Name, member.ClassData) : Fighter.Of(side, person),
        ];
    }
}
