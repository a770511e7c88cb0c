using System.Numerics;
using static Talveria.Client.Events.UICastleSiege;

namespace Talveria.Realm;

// The two switches and the crown, for players and for raiders
partial class SiegeAnswers
{
    /// <summary>While the crown is being taken, more defenders come at this interval, in seconds.</summary>
    const int RALLY_INTERVAL = 30;

    /// <summary>The player is warned once more when the raiders need only this many seconds.</summary>
    const int LAST_WARNING = 15;
    const float HOLD_REACH = 5;

    /// <summary>The person who was sent to each switch.</summary>
    readonly Person?[] _switchers = new Person?[2];

    /// <summary>Whether each switch is held.</summary>
    readonly bool[] _isSwitched = new bool[2];

    /// <summary>The person who takes the crown.</summary>
    Person? _claimant;

    /// <summary>The crown cannot be taken until both switches are held.</summary>
    bool _isShielded = true;

    /// <summary>Somebody is taking the crown.</summary>
    bool _isCounting;

    /// <summary>Seconds for which the crown has been held. An interruption does not reset them.</summary>
    int _crownSeconds;

    void AddThroneHandlers()
    {
        OnTalk(new Role("Switch", Creature: 47) { NeedsMark = true }, (player, npc) =>
        {
            if (Attacking(player) is not { } match) return;
            if (Standing(StructureKind.Statue).Count is > 0 and var left)
                player.Tell(T("The switch is locked while a statue stands in the middle ring. Statues left: {0}.", left));
            else ManSwitch(match, match.Marks("Switch").IndexOf(npc.Home));
        });
        OnTalk(new Role("Crown", Client.Events.CastleSiege.CROWN) { NeedsMark = true }, (player, _) =>
        {
            if (Attacking(player) is { } match) ClaimCrown(match);
        });
        Command("breach", T("in a siege: breaks gates and statues, mans the switches and gives you the crown to hold"), (player, _) =>
        {
            var match = Attacking(player) ?? throw new CommandFault(T("You attack no castle."));
            foreach (var bulwark in _bulwarks.Where(static bulwark => bulwark.IsBlocking && bulwark.Kind != StructureKind.Tower)) World.Kill(bulwark.Body!);
            World.Teleport(match.Person, match.Mark("Crown").Place + new Vector2(1.5f, -2));
            ManSwitch(match, 0);
            ManSwitch(match, 1);
            ClaimCrown(match);
        });
    }

    /// <summary>The match of a player who attacks the castle. Other players are told that they cannot use this.</summary>
    Match? Attacking(Session player)
    {
        if (MatchOf(player) is { } match && !_isDefence) return match;
        player.Tell(T("{0} hold the castle. This only serves those who besiege it.", Holders.Owner.Name));
        return null;
    }

    /// <summary>Teleports an ally to a switch. Each switch keeps its ally, who revives after a death.</summary>
    void ManSwitch(Match match, int index)
    {
        var ally = _switchers[index] ??= _allies.Except(_switchers).MinBy(static ally => ally!.IsDead)!;
        var place = match.Marks("Switch")[index].Place;
        Companions.AssignPost(ally, match.Map, place, 3, being => _foes.Contains(being));
        World.Teleport(ally, World.PlaceRandomly(ally, place, 2.5f).Place);
        UpdateThrone(match, 0);
    }

    void ClaimCrown(Match match)
    {
        _claimant = match.Person;
        UpdateThrone(match, 0);
    }

    /// <summary>Whether somebody holds a mark. Raiders do not while they are fighting.</summary>
    bool IsAt(Person? person, Mark mark) =>
        person is { IsDead: false } && Vector2.Distance(person.Place, mark.Place) <= HOLD_REACH && _opponents.GetValueOrDefault(person) is null;

    /// <summary>Checks who holds the switches and the crown, and sends the changes to the player.</summary>
    /// <param name="seconds">The seconds since the last check.</param>
    void UpdateThrone(Match match, int seconds = 1)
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
            SendCount(player);
        }
        else if (_isCounting)
        {
            _crownSeconds += seconds;
            if (_crownSeconds >= CROWN_SECONDS) match.IsWon ??= !_isDefence;
            else if (_isDefence && _crownSeconds == CROWN_SECONDS - LAST_WARNING) player.Warn(T("The crown is lost in {0} seconds!", LAST_WARNING));
        }
    }

    void SendCount(Session player)
    {
        SendProgress(player, _isCounting ? TAKING : LET_GO, _claimant?.Name ?? "");
        player.Send(PacketCode.CASTLE_SIEGE_CROWN_TIME, packet => packet.AddUInt8(_isCounting ? COUNTING : STOPPED).AddInt32(_crownSeconds));
        if (!_isCounting) player.Tell(T("The count has stopped at {0} of {1} seconds. Whoever takes the crown next goes on from there.", _crownSeconds, CROWN_SECONDS));
        else if (_isDefence) player.Warn(T("{0} is taking the crown! A blow stops the count.", _claimant!.Name));
        else player.Tell(T("Hold the crown. Seconds to go: {0}", CROWN_SECONDS - _crownSeconds));
    }

    /// <summary>Gives the castle to the guild that has taken the crown.</summary>
    void ChangeOwner(Match match, Guild guild)
    {
        var guilds = Realm.Get<Guilds>();
        foreach (var member in guilds.Online(Holders.Owner).Union(guilds.Online(guild)).Where(member => member != match.Player))
            Guilds.SendNews(member, T("The castle belongs to {0} now.", guild.Name));
        Holders.HandTo(guild);
        // The client shows this as good news, so it is not sent for a lost castle.
        if (guild == _own) SendProgress(match.Player, TAKEN, guild.Name);
    }

    void SendShield(Session player)
    {
        var isCrownFree = !_isShielded;
        player.Send(PacketCode.CASTLE_SIEGE_CROWN_SHIELD, packet => packet.AddBool(isCrownFree));
    }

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
