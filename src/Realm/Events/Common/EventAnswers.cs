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
    protected EventAnswers(PracticeRealm realm, string name, ushort ground) : base(realm)
    {
        Name = name;
        Ground = ground;
        EachStep(Run);
        Entered(Arrive, Turn.Last);
        Left(player => { if (player == Match?.Player) End(); });
        MapShown(player => MatchOf(player)?.Remind(isAsked: true));
        Warped(player =>
        {
            if (player != Match?.Player || player.Character.World == Ground) return;
            if (Match.Verdict is null) player.Tell(T("The match has ended because you left it."), ChatType.System);
            End();
        });
        Died((victim, by) =>
        {
            if (Match is not { Verdict: null } match || victim.Map != match.Map) return;
            if (victim == match.Player.Person)
            {
                match.Person.WakesAt = match.WakesAt;
                if (match.WakesAt is null) match.Verdict = false;
            }
            Fell(match, victim, by);
        });
    }

    public string Name { get; }
    public ushort Ground { get; }

    /// <summary>The entry in the event window. Null for an event that is entered in another way.</summary>
    public virtual EventListing? Listing => null;

    /// <summary>The current match. An event has only one at a time.</summary>
    public Match? Match { get; private set; }

    /// <summary>The script of a match, which starts when the player arrives. It yields conditions to wait for, and finally sets the verdict.</summary>
    protected abstract IEnumerable<Func<bool>> Play(Match match);

    /// <summary>Shows the player the result, and pays.</summary>
    protected abstract void Judge(Match match, bool isWon);

    /// <summary>Called once per second until the verdict.</summary>
    protected virtual void Tick(Match match) { }

    /// <summary>Called when somebody has died on the event's map, until the verdict.</summary>
    protected virtual void Fell(Match match, Being victim, Being? by) { }

    /// <summary>Called when the player has entered the map again, for example after a death, to send what the client has reset.</summary>
    protected virtual void Resume(Match match) { }

    /// <summary>Called when the match has ended for any reason. The player may have disconnected.</summary>
    protected virtual void Ended(Match match) { }

    /// <summary>Runs the command #event, which ignores or provides missing requirements.</summary>
    public virtual void Force(Session player) => Begin(player);

    /// <summary>Why the player cannot enter yet, if the client has no text for the reason.</summary>
    public virtual Caption Objection(Session player) => default;

    /// <summary>Starts a match and warps the player to it. False if another match is running.</summary>
    public virtual bool Begin(Session player, byte tier = 0, Vector2? place = null)
    {
        if (Match is not null) return false;
        Match = new(Realm, player, World.Map(Ground), tier);
        World.Warp(player, Ground, place, Match.Map.Start.Direction);
        return true;
    }

    /// <summary>The running match, if it is this player's and has no verdict yet.</summary>
    protected Match? MatchOf(Session player) => Match is { Verdict: null } match && match.Player == player && _script is not null ? match : null;

    void Arrive(Session player)
    {
        if (player != Match?.Player) return;
        if (Listing?.Tiers.Length > 1) player.Send(PacketCode.MAP_TIER, (byte)(Match.Tier + 1));
        if (_script is not null) Resume(Match);
        else if (Match.Verdict is null)
        {
            _script = Play(Match).GetEnumerator();
            CountSeconds(Match);
        }
    }

    void Run()
    {
        if (Match is not { Player.Person: not null } match) return;
        if (_script is not null) Run(match, _script);
        else if (match.Verdict is not null && Realm.Now >= _homeAt && !match.Person.IsDead) World.Warp(match.Player, World.TOWN);
    }

    void Run(Match match, IEnumerator<Func<bool>> script)
    {
        while (match.Verdict is null && MayGoOn())
            if (!script.MoveNext()) match.Verdict ??= false;
        if (Realm.Now >= match.EndsAt) match.Verdict ??= false;
        if (match.Verdict is not { } isWon) return;
        _script = null;
        _homeAt = Realm.Now + AFTERMATH;
        Judge(match, isWon);
        match.Player.ShowClock(null);
        match.Dismiss();
        if (!match.Person.IsDead) match.CountDown(EventTexts.GOING_HOME, (uint)AFTERMATH);

        // Current is null until the script has started.
        bool MayGoOn() => script.Current is not { } isOver || isOver();
    }

    /// <summary>Calls <see cref="Tick"/> every second, counted from the start of the match, like the times in its script.</summary>
    void CountSeconds(Match match) => Realm.Later(1, () =>
    {
        if (match != Match || match.Verdict is not null) return;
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
        Ended(match);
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
