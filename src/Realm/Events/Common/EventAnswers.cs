using System.Numerics;
using Talveria.Client.Social;

namespace Talveria.Realm;

/// <summary>
/// An event that is played on a ground of its own. It brings a script and a judge; the way there and back, the clock, and the tidying
/// up after a death, a warp or a lost link are the same for all.
/// </summary>
abstract class EventAnswers : Answers
{
    /// <summary>Seconds from the verdict until the player is brought home.</summary>
    const double AFTERMATH = 10;

    IEnumerator<Func<bool>>? _script;
    double _homeAt;

    /// <param name="name">What #event calls it.</param>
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
            if (Match.Verdict is null) player.Tell(T("You have left the match, and so you have lost it."), ChatType.System);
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

    /// <summary>How the event window offers it; none for what is entered in another way.</summary>
    public virtual EventListing? Listing => null;

    /// <summary>The match that is played. A ground has room for one.</summary>
    public Match? Match { get; private set; }

    /// <summary>What happens from the player's arrival on. It yields what it waits for, and ends by setting the verdict.</summary>
    protected abstract IEnumerable<Func<bool>> Play(Match match);

    /// <summary>Tells the player the result, and pays.</summary>
    protected abstract void Judge(Match match, bool isWon);

    /// <summary>Runs once a second while the script does.</summary>
    protected virtual void Tick(Match match) { }

    /// <summary>Somebody has died on the ground while the script runs.</summary>
    protected virtual void Fell(Match match, Being victim, Being? by) { }

    /// <summary>The player stands on the ground again, as after a death, and its game has forgotten some of what it was told.</summary>
    protected virtual void Resume(Match match) { }

    /// <summary>The match is over, however that came; the player may be gone.</summary>
    protected virtual void Ended(Match match) { }

    /// <summary>#event: whatever the player lacks to take part is given or overlooked.</summary>
    public virtual void Force(Session player) => Begin(player);

    /// <summary>What the player has yet to do before it may enter, where the game has no words for that.</summary>
    public virtual Caption Objection(Session player) => default;

    /// <summary>Brings a player to the ground; false while somebody plays there.</summary>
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

        // A script that has not begun waits for nothing.
        bool MayGoOn() => script.Current is not { } isOver || isOver();
    }

    /// <summary>Runs what a match does each second. Its seconds begin with it, as do the times of its script.</summary>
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

/// <summary>The served texts that all events use.</summary>
static class EventTexts
{
    public const int BEGINS = 10140, GOING_HOME = 10141;
}

static class EventPackets
{
    /// <summary>Counts down at the bottom of the screen, in the words of a served text.</summary>
    public static void CountDown(this Session player, int text, uint seconds) =>
        player.Send(PacketCode.EVENT_TIMER, packet => packet.AddInt32(text).AddUInt32(seconds));

    public static void SendEventState(this Session player, byte id, byte state, byte subState = 0) =>
        player.Send(PacketCode.EVENT_STATE, packet => packet.AddUInt8(id).AddUInt8(state).AddUInt8(subState));
}
