namespace Talveria.Engine;

/// <summary>Says which of several buffers may be written without waiting: one that the device has long finished with, or else one more.</summary>
public sealed class BufferTurns
{
    /// <summary>No driver lags as many frames behind.</summary>
    public const int FramesInFlight = 5;

    readonly List<long> _writtenIn = [];

    /// <summary>The number of the buffer. A new number asks for a new buffer.</summary>
    public int Take(long frame)
    {
        var index = 0;
        while (index < _writtenIn.Count && frame - _writtenIn[index] < FramesInFlight) index++;
        if (index == _writtenIn.Count) _writtenIn.Add(frame);
        else _writtenIn[index] = frame;
        return index;
    }
}
