using static Talveria.Client.Events.UILandOfTrialsGuard;

namespace Talveria.Realm;

/// <summary>The entrance to the Land of Trials. It is free for the guild that holds the castle. Guests pay a fee to that guild.</summary>
sealed class TrialsAnswers : Answers
{
    const string GUARD = "TrialsGuard";
    const byte ENTERED = 0;

    /// <summary>The level that a guest needs, a little below that of the weakest monsters there.</summary>
    const int MIN_LEVEL = 95;

    static readonly uint[] s_stays = [10 * MINUTE, 30 * MINUTE, HOUR];

    public sealed class Stay
    {
        /// <summary>The rest of the time that a guest has paid for. It only passes while the guest is inside.</summary>
        public uint? Seconds { get; set; }
    }

    /// <summary>The terms that each guest has seen. No others are ever charged. Null for members of the holding guild.</summary>
    readonly Dictionary<Session, Castle.Terms?> _seenTerms = [];

    public TrialsAnswers(PracticeRealm realm) : base(realm)
    {
        Every(1, CountDown);
        OnTalk(new Role(GUARD, Creature: 53, Dialog: 1711, Sentences: 2), (player, _) => SendTerms(player));
        On(PacketCode.CASTLE_SIEGE_LOT_ENTER, (player, _) => Enter(player));
        On(PacketCode.CASTLE_SIEGE_LOT_SAVE, (player, packet) =>
            Save(player, new(IsOpen: packet.GetBool(), Currency: packet.GetUInt16(), Price: packet.GetInt64(), Seconds: packet.GetUInt32())));
        OnEntered(static player =>
        {
            if (player.Character.World == EventMaps.PROVING_DEEP && player.Character.GetSaved<Stay>().Seconds is { } seconds) player.ShowClock(seconds);
        });
        OnLeft(player => _seenTerms.Remove(player));
        // A death must not end a paid stay, so people revive inside.
        OnDied((victim, _) => { if (victim is Person person && person.Map.Number == EventMaps.PROVING_DEEP) person.RespawnPlace = person.Map.Start.Place; });
    }

    CastleAnswers Holders => field ??= Realm.Get<CastleAnswers>();
    Castle.Terms Terms => Holders.Castle.Trials;

    static OutPacket Write(OutPacket packet, Castle.Terms terms) =>
        packet.AddBool(terms.IsOpen).AddUInt16(terms.Currency).AddInt64(terms.Price).AddUInt32(terms.Seconds);

    /// <summary>The terms for a guest. Those with time left enter for free.</summary>
    Castle.Terms TermsFor(Session player) =>
        player.Character.GetSaved<Stay>().Seconds is > 0 and var left ? Terms with { IsOpen = true, Price = 0, Seconds = left } : Terms;

    void SendTerms(Session player)
    {
        var type = Holders.Holds(player) ? CONFIRM : RULES;
        if (Holders.IsMaster(player)) type = SET_UP;
        // The window cannot show the required level.
        if (type == RULES && RefuseLowLevel(player)) return;
        _seenTerms[player] = type == RULES ? TermsFor(player) : null;
        player.Send(PacketCode.CASTLE_SIEGE_LOT_STATE, packet =>
        {
            packet.AddUInt8(type);
            if (type != CONFIRM) Write(packet, type == RULES ? TermsFor(player) : Terms);
            if (type != SET_UP) return;
            packet.AddList(ArkAnswers.Valuables, id => packet.AddUInt16(id)).AddList(s_stays, seconds => packet.AddUInt32(seconds));
        });
    }

    static bool RefuseLowLevel(Session player)
    {
        if (player.Character.Level >= MIN_LEVEL) return false;
        player.ShowBox(T("You can go down to the Land of Trials from level {0} on.", MIN_LEVEL));
        return true;
    }

    bool MaySave(Session player, Castle.Terms terms)
    {
        if (!player.IsAt(GUARD) || !Holders.IsMaster(player)) return false;
        if (!ArkAnswers.Valuables.Contains(terms.Currency) || !s_stays.Contains(terms.Seconds)) return false;
        return terms.Price >= 0 && terms.Price <= ArkAnswers.Capacity(terms.Currency);
    }

    void Save(Session player, Castle.Terms terms)
    {
        var isSound = MaySave(player, terms);
        if (isSound) Holders.Castle.Trials = terms;
        player.Send(PacketCode.CASTLE_SIEGE_LOT_SAVE, packet => Write(packet, Terms));
        player.Tell(isSound ? T("The guard has noted your terms.") : T("The guard does not take these terms."));
    }

    /// <summary>Charges a guest, and returns the result of entering. Members of the holding guild have no terms.</summary>
    static byte TakeFee(Session player, Castle.Terms? terms)
    {
        if (!player.IsAt(GUARD)) return CLOSED;
        if (terms is null) return ENTERED;
        if (!terms.IsOpen) return CLOSED;
        return terms.Price == 0 || player.Purse.TryPay(terms.Price, terms.Currency) ? ENTERED : CANNOT_PAY;
    }

    void Enter(Session player)
    {
        var isGuest = !Holders.Holds(player);
        var terms = TermsFor(player);
        if (isGuest && RefuseLowLevel(player)) return;
        if (isGuest && terms.IsOpen && terms != _seenTerms.GetValueOrDefault(player))
        {
            player.Tell(T("The terms have changed. Look again."));
            SendTerms(player);
            return;
        }
        var result = TakeFee(player, isGuest ? terms : null);
        player.Send(PacketCode.CASTLE_SIEGE_LOT_ENTER, result);
        if (result != ENTERED) return;
        if (isGuest) Holders.Castle.StakeOf(Holders.Owner).Collect(terms.Currency, terms.Price);
        player.Character.GetSaved<Stay>().Seconds = isGuest ? terms.Seconds : null;
        World.Warp(player, EventMaps.PROVING_DEEP);
        if (isGuest) player.Tell(T("Your time only passes down here. If you leave, the guard lets you in again for the rest."));
    }

    void CountDown()
    {
        var inside = World.Players.Where(static person => person.Map.Number == EventMaps.PROVING_DEEP);
        foreach (var player in inside.Select(static person => person.Player!).ToArray())
        {
            var stay = player.Character.GetSaved<Stay>();
            if (stay.Seconds > 0) stay.Seconds--;
            if (stay.Seconds != 0 || player.Person!.IsDead) continue;
            stay.Seconds = null;
            World.Warp(player, World.TOWN);
            player.Tell(T("Your time in the Land of Trials is up."));
        }
    }
}
