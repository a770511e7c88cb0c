namespace Talveria.Engine;

/// <summary>Chooses a buffer that can be written without waiting for the GPU: one that it has finished reading, or a new one.</summary>
public sealed class BufferPool
{
    /// <summary>No driver queues this many frames.</summary>
    public const int FramesInFlight = 5;

    readonly List<long> _writtenIn = [];

    /// <summary>Returns the buffer's index. The caller creates the buffer when an index is new.</summary>
    public int Take(long frame)
    {
        var index = 0;
        while (index < _writtenIn.Count && frame - _writtenIn[index] < FramesInFlight) index++;
        if (index == _writtenIn.Count) _writtenIn.Add(frame);
        else _writtenIn[index] = frame;
        return index;
    }
}
