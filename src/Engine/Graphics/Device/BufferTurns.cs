namespace Talveria.Engine;

/// <summary>Says which of several buffers may be written without waiting: one that the device has long finished with, or else one more.</summary>
public sealed class BufferTurns
{
    /// <summary>No driver lags as many frames behind.</summary>
    public const int FramesInFlight = 5;

    readonly List<long> _writtenIn = [];

    /// <summary>The place of the buffer; a place that was never given before wants a new one.</summary>
    public int Take(long frame)
    {
        var place = 0;
        while (place < _writtenIn.Count && frame - _writtenIn[place] < FramesInFlight) place++;
        if (place == _writtenIn.Count) _writtenIn.Add(frame);
        else _writtenIn[place] = frame;
        return place;
    }
}
