namespace Talveria.Realm;

/// <summary>Duels in the <see cref="RingFights"/>. Players can fight there, or watch a duel of simulated players.</summary>
sealed class DuelAnswers : Answers
{
    /// <summary>The id of the running duel in the ringmaster's list. The ids of the others are indices of <see cref="s_shows"/>.</summary>
    const int RUNNING = 100;

    /// <summary>The result when the opponent has been asked.</summary>
    const byte ASKED = 0;

    /// <summary>The ringmaster's creature id, and the text id of his first sentence.</summary>
    const int RINGMASTER = 360, GREETING = 1651;

    /// <summary>Duels of simulated players, which begin when a player wants to watch them.</summary>
    static readonly (string First, string Second)[] s_shows = [("Tolvar", "Odrec"), ("Maedra", "Harrow"), ("Corrin", "Isketh"), ("Brenna", "Pell")];

    sealed class Duel(Fighter first, Fighter second) : Bout([first, second], goal: 2, seconds: 180)
    {
        /// <summary>The result when a player may watch.</summary>
        const byte ADMITTED = 0;

        /// <summary>How the duel has ended for a player.</summary>
        const byte WATCHED = 0, WON = 1, LOST = 2, DRAWN = 3;

        public override void SendStart(Session player)
        {
            if (SideOf(player) is { } side)
            {
                var opponent = Fighters[1 - side];
                player.Send(PacketCode.DUEL_START, packet => packet.AddUInt32(opponent.Index).AddString(opponent.Name));
                // Only simulated players fight at the player's level.
                player.Tell(opponent.Player is null ? T("All fight at your level. Click your opponent; the first to fall twice loses.")
                    : T("Click your opponent; the first to fall twice loses."));
            }
            else
            {
                player.Send(PacketCode.DUEL_SPECTATOR, packet => packet.AddUInt8(ADMITTED)
                    .AddUInt32(first.Index).AddUInt32(second.Index).AddString(first.Name).AddString(second.Name).AddInt32(Score[0]).AddInt32(Score[1]));
                player.Tell(T("Warp away when you have seen enough."));
            }
        }

        public override void SendScore(Session player) =>
            player.Send(PacketCode.DUEL_SCORE, packet => packet.AddUInt32(first.Index).AddUInt32(second.Index).AddInt32(Score[0]).AddInt32(Score[1]));

        public override void SendEnd(Session player, int? winner)
        {
            if (winner is not { } best)
            {
                player.Send(PacketCode.DUEL_END, DRAWN);
                return;
            }
            var winnerName = Fighters[best].Name;
            var loserName = Fighters[1 - best].Name;
            if (SideOf(player) is { } side) player.Send(PacketCode.DUEL_END, side == best ? WON : LOST);
            else player.Send(PacketCode.DUEL_END, packet => packet.AddUInt8(WATCHED).AddString(winnerName).AddString(loserName));
            player.Tell(T("{0} wins the duel against {1}.", winnerName, loserName));
            if (SideOf(player) == best) player.Report(Deed.DUEL);
        }
    }

    public DuelAnswers(PracticeRealm realm) : base(realm)
    {
        On(PacketCode.DUEL_REQUEST, Challenge);
        On(PacketCode.DUEL_LIST, (player, _) => player.Send(PacketCode.DUEL_LIST, List));
        On(PacketCode.DUEL_SPECTATOR, Watch);
        OnTalk(new Role("Ringmaster", RINGMASTER, GREETING, Sentences: 2), (player, _) =>
        {
            OpenList(player);
            if (RingFights.Bout is { IsPublic: false }) player.Tell(T("Two guilds hold the ring now, and let nobody look on."));
        });
        Command("duel", T("lets somebody of the town challenge you"), (player, _) => LetChallenge(player));
        Command("banner", T("number: shows the banner of a result, 1 to 10"), static (player, words) => player.ShowBanner(words.Number(0, 1, 10)));
    }

    RingFights RingFights => field ??= Realm.Get<RingFights>();
    Requests Requests => field ??= Realm.Get<Requests>();

    // Fighting

    void Challenge(Session player, InPacket packet)
    {
        var other = World.Find(packet.GetUInt32()) as Person;
        var result = CheckChallenge(player, other);
        player.Send(PacketCode.DUEL_REQUEST, result);
        if (result != ASKED) return;
        Requests.Ask(player, other!, PacketCode.DUEL_ANSWER, question => question.AddUInt32(player.Index).AddString(player.Character.Name),
            () => Fight(player, other!), T("{0} does not want to fight.", other!.Name));
    }

    byte CheckChallenge(Session player, Person? other)
    {
        const byte NOBODY = 2, TOO_FAR = 3, ASKED_ALREADY = 7, NOT_HERE = 12, RING_TAKEN = 13;

        if (other is not { IsDead: false }) return NOBODY;
        if (!RingFights.CanEnter(player)) return NOT_HERE;
        if (!Requests.IsInReach(player, other)) return TOO_FAR;
        if (RingFights.IsTaken) return RING_TAKEN;
        return Requests.HasOpenQuestion(other) ? ASKED_ALREADY : ASKED;
    }

    /// <summary>
    /// Makes a simulated player challenge the player: of another class if possible, so that the two look different, and the same one each
    /// time, so that the command is predictable.
    /// </summary>
    void LetChallenge(Session player)
    {
        var other = World.SimulatedPlayersInTown.MinBy(person => (person.ClassData.Id == player.Character.ClassData.Id, person.Name != s_shows[0].First))!;
        Requests.Ask(player, PacketCode.DUEL_ANSWER, packet => packet.AddUInt32(other.Index).AddString(other.Name), () => Fight(player, other));
    }

    void Fight(Session player, Person other)
    {
        var hasBegun = RingFights.Begin(new Duel(Fighter.Of(0, player), Fighter.Of(1, other)), player.Character.Level);
        if (!hasBegun) player.Tell(RingFights.RefusalReason(player));
    }

    // Watching

    /// <summary>
    /// Opens the list of duels. No packet exists for that, so UI_INTERACTIVE shows the window by its name. FORGET then stops the
    /// client's reports about the window.
    /// </summary>
    static void OpenList(Session player)
    {
        const byte WINDOW = 2, SHOW = 2, FORGET = 0;
        const uint NO_ID = 0;

        foreach (var action in (byte[])[SHOW, FORGET])
            player.Send(PacketCode.UI_INTERACTIVE, packet => packet.AddUInt8(WINDOW).AddUInt32(NO_ID).AddString("DuelList").AddUInt8(action));
    }

    /// <summary>Writes the duels that can be watched: the one in the ring or, if the ring is free, those of simulated players.</summary>
    void List(OutPacket packet)
    {
        if (RingFights.PublicBout is { } bout) packet.AddInt32(RUNNING).AddString(bout.Fighters[0].Name).AddString(bout.Fighters[^1].Name);
        if (RingFights.IsTaken) return;
        foreach (var (instance, (one, other)) in s_shows.Index())
            if (FindFree(one) is not null && FindFree(other) is not null) packet.AddInt32(instance).AddString(one).AddString(other);
    }

    void Watch(Session player, InPacket packet)
    {
        const byte GONE = 1;

        var instance = packet.GetInt32();
        if (RingFights.CanEnter(player) && (instance == RUNNING ? RingFights.PublicBout is not null : BeginShow(instance)))
        {
            RingFights.AddSpectator(player);
            return;
        }
        player.Send(PacketCode.DUEL_SPECTATOR, GONE);
        player.Tell(T("This duel cannot be watched any more."));
    }

    bool BeginShow(int instance)
    {
        if (instance < 0 || instance >= s_shows.Length) return false;
        if (FindFree(s_shows[instance].First) is not { } one || FindFree(s_shows[instance].Second) is not { } other) return false;
        return RingFights.Begin(new Duel(Fighter.Of(0, one), Fighter.Of(1, other)), RingFights.SIMULATED_FIGHT_LEVEL);
    }

    Person? FindFree(string name) => World.Beings.OfType<Person>().FirstOrDefault(person => person.Name == name && Companions.IsFree(person));
}
