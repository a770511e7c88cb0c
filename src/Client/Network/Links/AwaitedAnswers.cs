namespace Talveria.Client.Network;

/// <summary>
/// Counts the answers that are still to come, where an answer doesn't say what it answers. A manager can wait for them before it asks again.
/// A window can tell them from packets that are to open it.
/// </summary>
/// <param name="patience">Seconds after which a server that says nothing will not answer any more.</param>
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

    /// <summary>An answer has come: true when it was awaited.</summary>
    public bool Take()
    {
        var isAwaited = Count > 0;
        if (isAwaited) _count--;
        return isAwaited;
    }

    public void Clear() => _count = 0;
}
