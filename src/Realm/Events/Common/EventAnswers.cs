using System.Numerics;
using Talveria.Client.Social;

namespace Talveria.Realm;

/// <summary>
/// An event that is played on a map of its own. Subclasses define what happens and what it pays. This class handles entering, leaving
/// and the clock, and cleans up after a death, a warp or a lost connection.
/// </summary>
abstract class EventAnswers : Answers
{
    /// <summary>Seconds from the verdict until the player is warped to town.</summary>
    const double AFTERMATH = 10;

    IEnumerator<Func<bool>>? _script;
    double _homeAt;

    /// <param name="name">The name in the command #event, in Prizes.txt and in saved records.</param>
    protected EventAnswers(PracticeRealm realm, string name, ushort mapNumber) : base(realm)
    {
        Name = name;
        MapNumber = mapNumber;
        EachStep(Run);
        OnEntered(Arrive, HookOrder.Last);
        OnLeft(player => { if (player == Match?.Player) End(); });
        OnWorldMapOpened(player => MatchOf(player)?.Remind(isAsked: true));
        OnWarped(player =>
        {
            if (player != Match?.Player || player.Character.World == MapNumber) return;
            if (Match.IsWon is null) player.Tell(T("The match has ended because you left it."), ChatType.System);
            End();
        });
        OnDied((victim, by) =>
        {
            if (Match is not { IsWon: null } match || victim.Map != match.Map) return;
            if (victim == match.Player.Person)
            {
                match.Person.RespawnPlace = match.RespawnPlace;
                if (match.RespawnPlace is null) match.IsWon = false;
            }
            OnDeath(match, victim, by);
        });
    }

    public string Name { get; }
    public ushort MapNumber { get; }

    /// <summary>The entry in the event window. Null for an event that is entered in another way.</summary>
    public virtual EventListing? Listing => null;

    /// <summary>The current match. An event has only one at a time.</summary>
    public Match? Match { get; private set; }

    /// <summary>The script of a match, which starts when the player arrives. It yields conditions to wait for, and finally sets the verdict.</summary>
    protected abstract IEnumerable<Func<bool>> Play(Match match);

    /// <summary>Shows the player the result, and pays.</summary>
    protected abstract void ShowResult(Match match, bool isWon);

    /// <summary>Called once per second until the verdict.</summary>
    protected virtual void Tick(Match match) { }

    /// <summary>Called when somebody has died on the event's map, until the verdict.</summary>
    protected virtual void OnDeath(Match match, Being victim, Being? by) { }

    /// <summary>Called when the player has entered the map again, for example after a death, to send what the client has reset.</summary>
    protected virtual void Resume(Match match) { }

    /// <summary>Called when the match has ended for any reason. The player may have disconnected.</summary>
    protected virtual void OnEnded(Match match) { }

    /// <summary>Runs the command #event, which ignores or provides missing requirements.</summary>
    public virtual void Force(Session player) => Begin(player);

    /// <summary>Why the player cannot enter yet, if the client has no text for the reason.</summary>
    public virtual Caption EntryObstacle(Session player) => default;

    /// <summary>Starts a match and warps the player to it. False if another match is running.</summary>
    public virtual bool Begin(Session player, byte tier = 0, Vector2? place = null)
    {
        if (Match is not null) return false;
        Match = new(Realm, player, World.Map(MapNumber), tier);
        World.Warp(player, MapNumber, place, Match.Map.Start.Direction);
        return true;
    }

    /// <summary>The running match, if it is this player's and has no verdict yet.</summary>
    protected Match? MatchOf(Session player) => Match is { IsWon: null } match && match.Player == player && _script is not null ? match : null;

    void Arrive(Session player)
    {
        if (player != Match?.Player) return;
        if (Listing?.TierLevels.Length > 1) player.Send(PacketCode.MAP_TIER, (byte)(Match.Tier + 1));
        if (_script is not null) Resume(Match);
        else if (Match.IsWon is null)
        {
            _script = Play(Match).GetEnumerator();
            CountSeconds(Match);
        }
    }

    void Run()
    {
        if (Match is not { Player.Person: not null } match) return;
        if (_script is not null) Run(match, _script);
        else if (match.IsWon is not null && Realm.Now >= _homeAt && !match.Person.IsDead) World.Warp(match.Player, World.TOWN);
    }

    void Run(Match match, IEnumerator<Func<bool>> script)
    {
        while (match.IsWon is null && MayGoOn())
            if (!script.MoveNext()) match.IsWon ??= false;
        if (Realm.Now >= match.EndsAt) match.IsWon ??= false;
        if (match.IsWon is not { } isWon) return;
        _script = null;
        _homeAt = Realm.Now + AFTERMATH;
        ShowResult(match, isWon);
        match.Player.ShowClock(null);
        match.RemoveFighters();
        if (!match.Person.IsDead) match.CountDown(EventTexts.GOING_HOME, (uint)AFTERMATH);

        // Current is null until the script has started.
        bool MayGoOn() => script.Current is not { } isOver || isOver();
    }

    /// <summary>Calls <see cref="Tick"/> every second, counted from the start of the match, like the times in its script.</summary>
    void CountSeconds(Match match) => Realm.Later(1, () =>
    {
        if (match != Match || match.IsWon is not null) return;
        CountSeconds(match);
        if (match.Player.Person is null) return;
        match.Remind();
        Tick(match);
    });

    void End()
    {
        var match = Match!;
        Match = null;
        _script = null;
        match.Clear();
        OnEnded(match);
    }
}

/// <summary>The ids of texts that all events use.</summary>
static class EventTexts
{
    public const int BEGINS = 10140, GOING_HOME = 10141;
}

static class EventPackets
{
    /// <summary>Shows a countdown at the bottom of the screen.</summary>
    public static void CountDown(this Session player, int text, uint seconds) =>
        player.Send(PacketCode.EVENT_TIMER, packet => packet.AddInt32(text).AddUInt32(seconds));

    public static void SendEventState(this Session player, byte id, byte state, byte subState = 0) =>
        player.Send(PacketCode.EVENT_STATE, packet => packet.AddUInt8(id).AddUInt8(state).AddUInt8(subState));
}
