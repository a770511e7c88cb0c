namespace Talveria.Client.Foundation;

/// <summary>An interval on the clock of the game. Its owner asks; it never runs by itself.</summary>
public sealed class Timer
{
    double _tick;
    double _waitTime;

    public Timer() { }
    public Timer(double time) => Set(time);

    public double ElapsedTime => Game.Clock.Now - _tick;

    /// <summary>Negative once the time is over.</summary>
    public double RemainingTime => _waitTime - ElapsedTime;

    public void Set(double time)
    {
        _tick = Game.Clock.Now;
        _waitTime = time;
    }

    /// <summary>True once the interval is over, which then begins anew.</summary>
    public bool Elapsed() => Elapsed(_waitTime);

    public bool Elapsed(double time)
    {
        if (ElapsedTime <= time) return false;
        _tick = Game.Clock.Now;
        return true;
    }

    /// <summary>The time left as a clock shows it, or the time gone by.</summary>
    public string GetConverted(bool elapsed) => MyUtil.SecToStringNoText((long)(elapsed ? ElapsedTime : RemainingTime));
}

/// <summary>Things that are left out for some seconds each, because they were refused or in vain.</summary>
public sealed class LeftOut<T>(double seconds) where T : notnull
{
    readonly Dictionary<T, double> _until = [];

    /// <param name="rest">Seconds for this thing, if not as long as usual.</param>
    public void Add(T one, double? rest = null)
    {
        foreach (var (other, until) in _until)
            if (until <= Game.Clock.Now) _until.Remove(other);
        _until[one] = Game.Clock.Now + (rest ?? seconds);
    }

    public bool Contains(T one) => _until.TryGetValue(one, out var until) && Game.Clock.Now < until;
    public void Clear() => _until.Clear();
}

/// <summary>Counts down the seconds that the server named.</summary>
public sealed class SimpleTimer
{
    long _time;
    double _tick;

    public void SetTime(long time)
    {
        _time = time;
        _tick = Game.Clock.Now;
    }

    public long GetRemainingTime() => Math.Max(0, _time - (long)(Game.Clock.Now - _tick));
}

/// <summary>How long a player has been away, counted on from what the server said.</summary>
public sealed class OfflineTimer(int offlineTime)
{
    int _offlineTime = offlineTime;
    double _lastConnectionTick = Game.Clock.Now;

    public void Update(int offlineTime)
    {
        _offlineTime = offlineTime;
        _lastConnectionTick = Game.Clock.Now;
    }

    public int Get() => _offlineTime + (int)(Game.Clock.Now - _lastConnectionTick);
}
