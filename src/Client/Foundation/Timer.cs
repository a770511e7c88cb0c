namespace Talveria.Client.Foundation;

/// <summary>Measures an interval in game time. It raises no event, so its owner must check it.</summary>
public sealed class Timer
{
    double _tick;
    double _waitTime;

    public Timer() { }
    public Timer(double time) => Set(time);

    public double ElapsedTime => Game.Clock.Now - _tick;

    /// <summary>Negative once the interval is over.</summary>
    public double RemainingTime => _waitTime - ElapsedTime;

    public void Set(double time)
    {
        _tick = Game.Clock.Now;
        _waitTime = time;
    }

    /// <summary>Returns true once the interval is over, and restarts it.</summary>
    public bool Elapsed() => Elapsed(_waitTime);

    public bool Elapsed(double time)
    {
        if (ElapsedTime <= time) return false;
        _tick = Game.Clock.Now;
        return true;
    }

    /// <summary>The remaining or elapsed time, formatted like a clock.</summary>
    public string GetConverted(bool elapsed) => MyUtil.SecToStringNoText((long)(elapsed ? ElapsedTime : RemainingTime));
}

/// <summary>Keys to skip for some seconds, such as targets that could not be reached.</summary>
public sealed class TemporarySet<T>(double seconds) where T : notnull
{
    readonly Dictionary<T, double> _until = [];

    /// <param name="duration">Seconds for this key; null for the default.</param>
    public void Add(T key, double? duration = null)
    {
        foreach (var (other, until) in _until)
            if (until <= Game.Clock.Now) _until.Remove(other);
        _until[key] = Game.Clock.Now + (duration ?? seconds);
    }

    public bool Contains(T key) => _until.TryGetValue(key, out var until) && Game.Clock.Now < until;
    public void Clear() => _until.Clear();
}

/// <summary>Counts down a number of seconds from the server.</summary>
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

/// <summary>How long a player has been offline, counted up from the value that the server sent.</summary>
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
