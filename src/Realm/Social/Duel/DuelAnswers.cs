namespace Talveria.Realm;

/// <summary>Duels in the <see cref="Ring"/>. Players fight there themselves, or have the ringmaster show them a duel of the town's people.</summary>
sealed class DuelAnswers : Answers
{
    /// <summary>The ringmaster's list numbers the duels on show. This number stands for the one that has already begun.</summary>
    const int RUNNING = 100;

    /// <summary>The result of a challenge that the other one has been told.</summary>
    const byte ASKED = 0;

    /// <summary>The creature that the ringmaster is, and the first of his two sentences.</summary>
    const int RINGMASTER = 360, GREETING = 1651;

    /// <summary>Pairs of the town that fight as soon as somebody wants to watch them.</summary>
    static readonly (string First, string Second)[] s_shows = [("Tolvar", "Odrec"), ("Maedra", "Harrow"), ("Corrin", "Isketh"), ("Brenna", "Pell")];

    sealed class Duel(Fighter first, Fighter second) : Bout([first, second], goal: 2, seconds: 180)
    {
        /// <summary>The answer to a player who wants to watch.</summary>
        const byte ADMITTED = 0;

        /// <summary>How the duel has ended for a player.</summary>
        const byte WATCHED = 0, WON = 1, LOST = 2, DRAWN = 3;

        public override void SendStart(Session player)
        {
            if (SideOf(player) is { } side)
            {
                var opponent = Fighters[1 - side];
                player.Send(PacketCode.DUEL_START, packet => packet.AddUInt32(opponent.Index).AddString(opponent.Name));
                // Only the town's people take on the player's level.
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
            if (SideOf(player) == best) player.Did(Deed.DUEL);
        }
    }

    public DuelAnswers(PracticeRealm realm) : base(realm)
    {
        On(PacketCode.DUEL_REQUEST, Challenge);
        On(PacketCode.DUEL_LIST, (player, _) => player.Send(PacketCode.DUEL_LIST, List));
        On(PacketCode.DUEL_SPECTATOR, Watch);
        Talked(new Role("Ringmaster", RINGMASTER, GREETING, Sentences: 2), (player, _) =>
        {
            OpenList(player);
            if (Ring.Bout is { IsPublic: false }) player.Tell(T("Two guilds hold the ring now, and let nobody look on."));
        });
        Command("duel", T("lets somebody of the town challenge you"), (player, _) => Dare(player));
        Command("banner", T("number: shows the banner of a result, 1 to 10"), static (player, words) => player.ShowBanner(words.Number(0, 1, 10)));
    }

    Ring Ring => field ??= Realm.Get<Ring>();
    Requests Requests => field ??= Realm.Get<Requests>();

    // Fighting

    void Challenge(Session player, InPacket packet)
    {
        var other = World.Find(packet.GetUInt32()) as Person;
        var result = CheckChallenge(player, other);
        player.Send(PacketCode.DUEL_REQUEST, result);
        if (result != ASKED) return;
        Requests.Ask(player, other!, PacketCode.DUEL_ANSWER, dare => dare.AddUInt32(player.Index).AddString(player.Character.Name),
            () => Fight(player, other!), T("{0} does not want to fight.", other!.Name));
    }

    byte CheckChallenge(Session player, Person? other)
    {
        const byte NOBODY = 2, TOO_FAR = 3, ASKED_ALREADY = 7, NOT_HERE = 12, RING_TAKEN = 13;

        if (other is not { IsDead: false }) return NOBODY;
        if (!Ring.MayCome(player)) return NOT_HERE;
        if (!Requests.Reaches(player, other)) return TOO_FAR;
        if (Ring.Bout is not null) return RING_TAKEN;
        return Requests.IsAsked(other) ? ASKED_ALREADY : ASKED;
    }

    /// <summary>
    /// Somebody of the town challenges the player: of another class if possible, so that the two don't look alike, and rather the
    /// first fighter of the shows than anybody else.
    /// </summary>
    void Dare(Session player)
    {
        var other = World.Townsfolk.MinBy(person => (person.ClassData.Id == player.Character.ClassData.Id, person.Name != s_shows[0].First))!;
        Requests.Ask(player, PacketCode.DUEL_ANSWER, packet => packet.AddUInt32(other.Index).AddString(other.Name), () => Fight(player, other));
    }

    void Fight(Session player, Person other)
    {
        var hasBegun = Ring.Begin(new Duel(Fighter.Of(0, player), Fighter.Of(1, other)), player.Character.Level);
        if (!hasBegun) player.Tell(Ring.Excuse(player));
    }

    // Watching

    /// <summary>
    /// Opens the list of duels. The game has no packet of its own for that, so the window is shown by its name. That also has it
    /// watched, which LET_GO ends.
    /// </summary>
    static void OpenList(Session player)
    {
        const byte WINDOW = 2, SHOW = 2, LET_GO = 0;
        const uint NO_ID = 0;

        foreach (var action in (byte[])[SHOW, LET_GO])
            player.Send(PacketCode.UI_INTERACTIVE, packet => packet.AddUInt8(WINDOW).AddUInt32(NO_ID).AddString("DuelList").AddUInt8(action));
    }

    /// <summary>The duels that can be watched: the one in the ring, or else those that the town's people would fight.</summary>
    void List(OutPacket packet)
    {
        if (Ring.Shown is { } bout) packet.AddInt32(RUNNING).AddString(bout.Fighters[0].Name).AddString(bout.Fighters[^1].Name);
        if (Ring.Bout is not null) return;
        foreach (var (instance, (one, other)) in s_shows.Index())
            if (Folk(one) is not null && Folk(other) is not null) packet.AddInt32(instance).AddString(one).AddString(other);
    }

    void Watch(Session player, InPacket packet)
    {
        const byte GONE = 1;

        var instance = packet.GetInt32();
        if (Ring.MayCome(player) && (instance == RUNNING ? Ring.Shown is not null : BeginShow(instance)))
        {
            Ring.Watch(player);
            return;
        }
        player.Send(PacketCode.DUEL_SPECTATOR, GONE);
        player.Tell(T("This duel cannot be watched any more."));
    }

    bool BeginShow(int instance)
    {
        if (instance < 0 || instance >= s_shows.Length) return false;
        if (Folk(s_shows[instance].First) is not { } one || Folk(s_shows[instance].Second) is not { } other) return false;
        return Ring.Begin(new Duel(Fighter.Of(0, one), Fighter.Of(1, other)), Ring.SHOW_LEVEL);
    }

    /// <summary>Somebody of the town, if free to fight.</summary>
    Person? Folk(string name) => World.Beings.OfType<Person>().FirstOrDefault(person => person.Name == name && Companions.IsFree(person));
}
