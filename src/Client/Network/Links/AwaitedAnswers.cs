namespace Talveria.Client.Network;

/// <summary>
/// Counts the answers that are still to come, where none says which question it answers. So a window that asks again by itself knows the
/// answers that must not open it: whoever has closed it meanwhile doesn't want it back.
/// </summary>
public sealed class AwaitedAnswers
{
    /// <summary>Seconds after which a server that says nothing will not answer any more.</summary>
    const double PATIENCE = 3;

    int _count;
    double _end;

    public int Count => Game.Clock.RealNow < _end ? _count : 0;

    public void Add()
    {
        _count = Count + 1;
        _end = Game.Clock.RealNow + PATIENCE;
    }

    /// <summary>An answer has come: true when it was awaited.</summary>
    public bool Take()
    {
        var isAwaited = Count > 0;
        if (isAwaited) _count--;
        return isAwaited;
    }
}
