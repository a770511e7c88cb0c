namespace Talveria.Client.Network;

/// <summary>
/// Counts pending answers that do not identify their request, for example to distinguish an answer from a packet
/// that opens a window.
/// </summary>
/// <param name="patience">Seconds after the latest request until pending answers are given up.</param>
public sealed class AwaitedAnswers(double patience = 3)
{
    int _count;
    double _end;

    public int Count => Game.Clock.RealNow < _end ? _count : 0;

    public void Add()
    {
        _count = Count + 1;
        _end = Game.Clock.RealNow + patience;
    }

    /// <summary>Call this for each answer. Returns false if none was pending.</summary>
    public bool Take()
    {
        var isPending = Count > 0;
        if (isPending) _count--;
        return isPending;
    }

    public void Clear() => _count = 0;
}
