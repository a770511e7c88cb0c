using static Talveria.Client.Events.UILandOfTrialsGuard;

namespace Talveria.Realm;

/// <summary>The way to Proving Deep: free for those who hold the castle, and for others on the terms of their master. The fees go into the ark.</summary>
sealed class TrialsAnswers : Answers
{
    const string GUARD = "TrialsGuard";
    const byte ENTERED = 0;

    /// <summary>Of a guest: a few levels below the beasts down there.</summary>
    const int LEAST_LEVEL = 95;

    static readonly uint[] s_stays = [10 * MINUTE, 30 * MINUTE, HOUR];

    public sealed class Stay
    {
        /// <summary>What a guest has left of the time that was paid for. It only passes down there.</summary>
        public uint? Seconds { get; set; }
    }

    double _nextSecond;

    public TrialsAnswers(PracticeRealm realm) : base(realm)
    {
        Talked(new Role(GUARD, 53, Dialog: 1711, Sentences: 2), (player, _) => SendTerms(player));
        On(PacketCode.CASTLE_SIEGE_LOT_ENTER, (player, _) => Enter(player));
        On(PacketCode.CASTLE_SIEGE_LOT_SAVE, (player, packet) =>
            Save(player, new(packet.GetBool(), packet.GetUInt16(), packet.GetInt64(), packet.GetUInt32())));
        Entered(static player =>
        {
            var stay = player.Character.Kept<Stay>();
            if (player.Character.World != Grounds.PROVING_DEEP) stay.Seconds = null;
            else if (stay.Seconds is { } seconds) player.ShowClock(seconds);
        });
        // A death must not end a stay that was paid for.
        Died((victim, _) => { if (victim is Person person && person.Map.Number == Grounds.PROVING_DEEP) person.WakesAt = person.Map.Start.Place; });
    }

    CastleAnswers Holders => field ??= Realm.Get<CastleAnswers>();
    Castle.Terms Terms => Holders.Castle.Trials;

    OutPacket AddTerms(OutPacket packet) => packet.AddBool(Terms.IsOpen).AddUInt16(Terms.Currency).AddInt64(Terms.Price);

    void SendTerms(Session player) => player.Send(PacketCode.CASTLE_SIEGE_LOT_STATE, packet =>
    {
        var type = Holders.IsMaster(player) ? SET_UP : Holders.Holds(player) ? CONFIRM : RULES;
        packet.AddUInt8(type);
        if (type != CONFIRM) AddTerms(packet).AddUInt32(Terms.Seconds);
        if (type != SET_UP) return;
        packet.AddList(ArkAnswers.Valuables, id => packet.AddUInt16(id)).AddList(s_stays, seconds => packet.AddUInt32(seconds));
    });

    void Save(Session player, Castle.Terms terms)
    {
        var isSound = player.IsAt(GUARD) && Holders.IsMaster(player) && ArkAnswers.Valuables.Contains(terms.Currency) && s_stays.Contains(terms.Seconds)
            && terms.Price >= 0 && terms.Price <= ArkAnswers.Room(terms.Currency);
        if (isSound) Holders.Castle.Trials = terms;
        player.Send(PacketCode.CASTLE_SIEGE_LOT_SAVE, packet => AddTerms(packet).AddUInt32(Terms.Seconds));
        player.Tell(isSound ? T("The guard has noted your terms.") : T("The guard does not take these terms."));
    }

    void Enter(Session player)
    {
        var isGuest = !Holders.Holds(player);
        if (isGuest && player.Character.Level < LEAST_LEVEL)
        {
            player.ShowBox(T("You need level {0} for that.", LEAST_LEVEL));
            return;
        }
        var result = !player.IsAt(GUARD) || isGuest && !Terms.IsOpen ? CLOSED
            : isGuest && Terms.Price > 0 && !player.Purse.TryPay(Terms.Price, Terms.Currency) ? CANNOT_PAY : ENTERED;
        player.Send(PacketCode.CASTLE_SIEGE_LOT_ENTER, result);
        if (result != ENTERED) return;
        if (isGuest) Holders.Castle.StakeOf(Holders.Owner).Collect(Terms.Currency, Terms.Price);
        player.Character.Kept<Stay>().Seconds = isGuest ? Terms.Seconds : null;
        World.Warp(player, Grounds.PROVING_DEEP);
    }

    protected internal override void Step(double seconds)
    {
        if (Realm.Now < _nextSecond) return;
        _nextSecond = Math.Max(_nextSecond + 1, Realm.Now);
        var inside = World.Players.Where(static person => person.Map.Number == Grounds.PROVING_DEEP);
        foreach (var player in inside.Select(static person => person.Player!).ToArray())
        {
            var stay = player.Character.Kept<Stay>();
            if (stay.Seconds > 0) stay.Seconds--;
            if (stay.Seconds != 0 || player.Person!.IsDead) continue;
            World.Warp(player, World.TOWN);
            player.Tell(T("Your time in the land of trials is up."));
        }
    }
}
