namespace Talveria.Client.Ui;

/// <summary>
/// What an open window asks by itself, where the same answer also opens it. Whoever has closed it meanwhile doesn't want it
/// back, nor in front of what has opened over it.
/// </summary>
public sealed class SelfAsked
{
    /// <summary>Seconds after which a server that says nothing will not answer any more.</summary>
    const double PATIENCE = 3;

    int _count;
    double _until;

    public void Add() => (_count, _until) = (_count + 1, Game.Clock.RealNow + PATIENCE);
    public void Clear() => _count = 0;

    /// <summary>An answer has come: true when the window had asked for it.</summary>
    public bool Take()
    {
        if (Game.Clock.RealNow >= _until) Clear();
        if (_count == 0) return false;
        _count--;
        return true;
    }
}
