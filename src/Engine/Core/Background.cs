namespace Talveria.Engine;

/// <summary>Does work that no frame waits for: reading, unpacking, fetching.</summary>
public static class Background
{
    /// <summary>Work that is to be done between two frames.</summary>
    static readonly Queue<Task> s_waiting = [];
    static readonly AutoResetEvent s_news = new(false);

    static Background() => Game.OnRestart(static () =>
    {
        s_waiting.Clear();
        IsInStep = false;
    });

    /// <summary>
    /// Whether the work is done between two frames, on the game's own thread and in the order in which it was asked for, so
    /// that a run goes the same way on every machine. This holds until the game starts anew.
    /// </summary>
    public static bool IsInStep { get; set; }

    public static Task<T> Run<T>(Func<T> work)
    {
        var task = new Task<T>(work);
        if (IsInStep) s_waiting.Enqueue(task);
        else
        {
            task.ContinueWith(static _ => Announce(), TaskContinuationOptions.ExecuteSynchronously);
            task.Start(TaskScheduler.Default);
        }
        return task;
    }

    /// <summary>Says, on any thread, that something has come with which a frame can go on.</summary>
    public static void Announce() => s_news.Set();

    /// <summary>Sleeps for some time, or until something has come.</summary>
    internal static void Sleep(double seconds) => s_news.WaitOne(TimeSpan.FromSeconds(seconds));

    /// <summary>Does the work that waits for the moment between two frames.</summary>
    internal static void CatchUp()
    {
        while (s_waiting.TryDequeue(out var task)) task.RunSynchronously(TaskScheduler.Default);
    }
}
