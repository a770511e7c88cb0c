namespace Talveria.Realm;

/// <summary>Duels in the <see cref="Ring"/>: a player's own, and those of the town's people, which the ringmaster lets one watch.</summary>
sealed class DuelAnswers : Answers
{
    /// <summary>The instance of what is fought in the ring already.</summary>
    const int RUNNING = 100;

    static readonly (string First, string Second)[] s_bill = [("Tolvar", "Odrec"), ("Maedra", "Harrow"), ("Corrin", "Isketh"), ("Brenna", "Pell")];

    sealed class Duel(Fighter first, Fighter second) : Bout([first, second], goal: 2, seconds: 180)
    {
        const byte WATCHED = 0, WON = 1, LOST = 2, DRAWN = 3;

        public override void Begin(Session player)
        {
            if (SideOf(player) is { } side)
            {
                player.Send(PacketCode.DUEL_START, packet => packet.AddUInt32(Fighters[1 - side].Index).AddString(Fighters[1 - side].Name));
                // Another player is as strong as ever.
                player.Tell(Fighters[1 - side].Player is null ? T("All fight at your level. Click your opponent; the first to fall twice loses.")
                    : T("Click your opponent; the first to fall twice loses."));
            }
            else
            {
                player.Send(PacketCode.DUEL_SPECTATOR, packet => packet.AddUInt8(0)
                    .AddUInt32(first.Index).AddUInt32(second.Index).AddString(first.Name).AddString(second.Name).AddInt32(Score[0]).AddInt32(Score[1]));
                player.Tell(T("Warp away when you have seen enough."));
            }
        }

        public override void SendScore(Session player) =>
            player.Send(PacketCode.DUEL_SCORE, packet => packet.AddUInt32(first.Index).AddUInt32(second.Index).AddInt32(Score[0]).AddInt32(Score[1]));

        public override void SendEnd(Session player, int? winner)
        {
            var result = winner is null ? DRAWN : SideOf(player) is not { } side ? WATCHED : side == winner ? WON : LOST;
            player.Send(PacketCode.DUEL_END, packet =>
            {
                packet.AddUInt8(result);
                if (result == WATCHED) packet.AddString(Fighters[winner!.Value].Name).AddString(Fighters[1 - winner.Value].Name);
            });
            if (winner is { } best) player.Tell(T("{0} wins the duel against {1}.", Fighters[best].Name, Fighters[1 - best].Name));
            if (result == WON) player.Did(Deed.DUEL);
        }
    }

    public DuelAnswers(PracticeRealm realm) : base(realm)
    {
        On(PacketCode.DUEL_REQUEST, Challenge);
        On(PacketCode.DUEL_LIST, (player, _) => player.Send(PacketCode.DUEL_LIST, List));
        On(PacketCode.DUEL_SPECTATOR, Watch);
        Talked(new Role("Ringmaster", 360, Dialog: 1651, Sentences: 2), (player, _) =>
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
        const byte ASKED = 0, NOBODY = 2, TOO_FAR = 3, ASKED_ALREADY = 7, NOT_HERE = 12, RING_TAKEN = 13;

        var other = World.Find(packet.GetUInt32()) as Person;
        var result = other is not { IsDead: false } ? NOBODY : !Ring.MayCome(player) ? NOT_HERE : !Requests.Reaches(player, other) ? TOO_FAR
            : Ring.Bout is not null ? RING_TAKEN : Requests.IsAsked(other) ? ASKED_ALREADY : ASKED;
        player.Send(PacketCode.DUEL_REQUEST, result);
        if (result == ASKED)
            Requests.Ask(player, other!, PacketCode.DUEL_ANSWER, dare => dare.AddUInt32(player.Index).AddString(player.Character.Name),
                () => Fight(player, other!), T("{0} does not want to fight.", other!.Name));
    }

    void Dare(Session player)
    {
        // Nobody wants to strike his own likeness.
        var other = World.Townsfolk.MinBy(person => (person.ClassData.Id == player.Character.ClassData.Id, person.Name != s_bill[0].First))!;
        Requests.Ask(player, PacketCode.DUEL_ANSWER, packet => packet.AddUInt32(other.Index).AddString(other.Name), () => Fight(player, other));
    }

    void Fight(Session player, Person other)
    {
        if (!Ring.Begin(new Duel(Fighter.Of(0, player), Fighter.Of(1, other)), player.Character.Level)) player.Tell(Ring.Excuse(player));
    }

    // Watching

    /// <summary>The game has no packet for this window, so it is shown by its name and let go again.</summary>
    static void OpenList(Session player)
    {
        const byte WINDOW = 2, SHOW = 2, LET_GO = 0;

        foreach (var action in (byte[])[SHOW, LET_GO])
            player.Send(PacketCode.UI_INTERACTIVE, packet => packet.AddUInt8(WINDOW).AddUInt32(0).AddString("DuelList").AddUInt8(action));
    }

    /// <summary>The pairs of the bill wait for somebody to watch them.</summary>
    void List(OutPacket packet)
    {
        if (Ring.Shown is { } bout) packet.AddInt32(RUNNING).AddString(bout.Fighters[0].Name).AddString(bout.Fighters[^1].Name);
        if (Ring.Bout is not null) return;
        foreach (var (instance, (one, other)) in s_bill.Index())
            if (Folk(one) is not null && Folk(other) is not null) packet.AddInt32(instance).AddString(one).AddString(other);
    }

    void Watch(Session player, InPacket packet)
    {
        const byte GONE = 1;

        var instance = packet.GetInt32();
        if (Ring.MayCome(player) && (instance == RUNNING ? Ring.Shown is not null : Stage(instance))) Ring.Watch(player);
        else
        {
            player.Send(PacketCode.DUEL_SPECTATOR, GONE);
            player.Tell(T("This duel cannot be watched any more."));
        }
    }

    bool Stage(int instance) => (uint)instance < s_bill.Length && Folk(s_bill[instance].First) is { } one && Folk(s_bill[instance].Second) is { } other
        && Ring.Begin(new Duel(Fighter.Of(0, one), Fighter.Of(1, other)), Ring.SHOW_LEVEL);

    Person? Folk(string name) => World.Beings.OfType<Person>().FirstOrDefault(person => person.Name == name && Companions.IsFree(person));
}
