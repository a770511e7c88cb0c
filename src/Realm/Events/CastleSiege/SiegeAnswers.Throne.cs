using System.Numerics;
using static Talveria.Client.Events.UICastleSiege;

namespace Talveria.Realm;

// The two switches and the crown, which are the same for whoever attacks.
partial class SiegeAnswers
{
    /// <summary>Seconds of the count between two groups of defenders who come running.</summary>
    const int RALLY = 30;

    /// <summary>Seconds before the end of the raiders' count at which the player is called once more.</summary>
    const int LAST_CALL = 15;
    const float HOLD_REACH = 5;

    /// <summary>Whoever has been sent to each switch.</summary>
    readonly Person?[] _switchers = new Person?[2];

    /// <summary>Whether each switch is held.</summary>
    readonly bool[] _isSwitched = new bool[2];

    /// <summary>Whoever takes the crown.</summary>
    Person? _claimant;

    /// <summary>Nobody can take the crown until both switches are held.</summary>
    bool _isShielded = true;

    /// <summary>The crown is being taken just now.</summary>
    bool _isCounting;

    /// <summary>Seconds for which the crown has been held, with all interruptions.</summary>
    int _crownSeconds;

    void HearThrone()
    {
        Talked(new Role("Switch", Creature: 47) { IsAbroad = true }, (player, capstan) =>
        {
            if (Attacking(player) is not { } match) return;
            if (Standing(WorkKind.Statue).Count is > 0 and var left)
                player.Tell(T("The switch is locked while a statue stands in the middle ring. Statues left: {0}.", left));
            else Man(match, match.Marks("Switch").IndexOf(capstan.Home));
        });
        Talked(new Role("Crown", Client.Events.CastleSiege.CROWN) { IsAbroad = true }, (player, _) => { if (Attacking(player) is { } match) Claim(match); });
        Command("breach", T("in a siege: breaks gates and statues, mans the switches and gives you the crown to hold"), (player, _) =>
        {
            var match = Attacking(player) ?? throw new CommandFault(T("You attack no castle."));
            foreach (var bulwark in _bulwarks.Where(static bulwark => bulwark.Bars && bulwark.Kind != WorkKind.Tower)) World.Kill(bulwark.Body!);
            World.Put(match.Person, match.Mark("Crown").Place + new Vector2(1.5f, -2));
            Man(match, 0);
            Man(match, 1);
            Claim(match);
        });
    }

    Match? Attacking(Session player)
    {
        if (MatchOf(player) is { } match && !_isDefence) return match;
        player.Tell(T("{0} hold the castle. This only serves those who besiege it.", Holders.Owner.Name));
        return null;
    }

    /// <summary>Posts one of the player's people at a switch, if possible one that lives.</summary>
    void Man(Match match, int index)
    {
        var ally = _switchers[index] ??= _allies.Except(_switchers).MinBy(static ally => ally!.IsDead)!;
        var place = match.Marks("Switch")[index].Place;
        Companions.Post(ally, match.Map, place, 3, being => _foes.Contains(being));
        World.Put(ally, World.Settle(ally, place, 2.5f).Place);
        WatchThrone(match, 0);
    }

    void Claim(Match match)
    {
        _claimant = match.Person;
        WatchThrone(match, 0);
    }

    bool IsAt(Person? person, Mark mark) =>
        person is { IsDead: false } && Vector2.Distance(person.Place, mark.Place) <= HOLD_REACH && _held.GetValueOrDefault(person) is null;

    /// <summary>Looks who holds the switches and the crown, and tells the player what has changed.</summary>
    /// <param name="seconds">How many have passed since the last look.</param>
    void WatchThrone(Match match, int seconds = 1)
    {
        var player = match.Player;
        var guild = _isDefence ? _other : _own;
        foreach (var (index, mark) in match.Marks("Switch").Index())
        {
            var isHeld = IsAt(_switchers[index], mark);
            if (_isSwitched[index] == isHeld) continue;
            _isSwitched[index] = isHeld;
            player.Send(PacketCode.CASTLE_SIEGE_SWITCH, packet =>
                packet.AddUInt8((byte)index).AddBool(isHeld).AddString(_switchers[index]?.Name ?? "").AddString(guild.Name));
        }
        var isShielded = _isSwitched.Contains(false);
        if (_isShielded != isShielded)
        {
            _isShielded = isShielded;
            SendShield(player);
            player.Send(PacketCode.CASTLE_SIEGE_CROWN, isShielded ? SHIELD_UP : SHIELD_DOWN);
        }
        var isTaken = !isShielded && IsAt(_claimant, match.Mark("Crown"));
        if (_isCounting != isTaken)
        {
            _isCounting = isTaken;
            TellOfCount(player);
        }
        else if (_isCounting)
        {
            _crownSeconds += seconds;
            if (_crownSeconds >= CROWN_SECONDS) match.Verdict ??= !_isDefence;
            else if (_isDefence && _crownSeconds == CROWN_SECONDS - LAST_CALL) player.Warn(T("The crown is lost in {0} seconds!", LAST_CALL));
        }
    }

    void TellOfCount(Session player)
    {
        SendProgress(player, _isCounting ? TAKING : LET_GO, _claimant?.Name ?? "");
        player.Send(PacketCode.CASTLE_SIEGE_CROWN_TIME, packet => packet.AddUInt8(_isCounting ? COUNTING : STOPPED).AddInt32(_crownSeconds));
        if (!_isCounting) player.Tell(T("The count has stopped at {0} of {1} seconds. Whoever takes the crown next goes on from there.", _crownSeconds, CROWN_SECONDS));
        else if (_isDefence) player.Warn(T("{0} is taking the crown! A blow stops the count.", _claimant!.Name));
        else player.Tell(T("Hold the crown. Seconds to go: {0}", CROWN_SECONDS - _crownSeconds));
    }

    /// <summary>Gives the castle to the guild that has taken the crown.</summary>
    void Crown(Match match, Guild guild)
    {
        var guilds = Realm.Get<Guilds>();
        foreach (var member in guilds.Online(Holders.Owner).Union(guilds.Online(guild)).Where(member => member != match.Player))
            Guilds.Inform(member, T("The castle belongs to {0} now.", guild.Name));
        Holders.HandTo(guild);
        // The game tells this as good news, which a lost castle is not.
        if (guild == _own) SendProgress(match.Player, TAKEN, guild.Name);
    }

    void SendShield(Session player) => player.Send(PacketCode.CASTLE_SIEGE_CROWN_SHIELD, packet => packet.AddBool(!_isShielded));

    static void SendProgress(Session player, byte kind, string name) =>
        player.Send(PacketCode.CASTLE_SIEGE_PROGRESS, packet => packet.AddUInt8(kind).AddString(name));

    void ClearThrone()
    {
        Array.Clear(_switchers);
        Array.Clear(_isSwitched);
        _claimant = null;
        _isShielded = true;
        _isCounting = false;
        _crownSeconds = 0;
    }
}
