namespace Talveria.Engine;

/// <summary>Runs slow work, such as reading files and decoding, without blocking a frame.</summary>
public static class Background
{
    /// <summary>The tasks to run before the next frame, while <see cref="RunsOnMainThread"/> is true.</summary>
    static readonly Queue<Task> s_queued = [];
    static readonly AutoResetEvent s_wakeUp = new(false);

    static Background() => Game.OnRestart(static () =>
    {
        s_queued.Clear();
        RunsOnMainThread = false;
    });

    /// <summary>
    /// Runs all work on the main thread instead, between two frames and in the order of the calls, so that tests and
    /// samples give the same result on every machine. <see cref="Game.Restart"/> resets it.
    /// </summary>
    public static bool RunsOnMainThread { get; set; }

    public static Task<T> Run<T>(Func<T> work)
    {
        var task = new Task<T>(work);
        if (RunsOnMainThread) s_queued.Enqueue(task);
        else
        {
            task.ContinueWith(static _ => WakeMainThread(), TaskContinuationOptions.ExecuteSynchronously);
            task.Start(TaskScheduler.Default);
        }
        return task;
    }

    /// <summary>Ends <see cref="Sleep"/> early, because a result or packet has arrived. Any thread may call it.</summary>
    public static void WakeMainThread() => s_wakeUp.Set();

    /// <summary>Blocks the main thread for the given time, or until <see cref="WakeMainThread"/> is called.</summary>
    internal static void Sleep(double seconds) => s_wakeUp.WaitOne(TimeSpan.FromSeconds(seconds));

    /// <summary>Runs the queued tasks.</summary>
    internal static void RunQueued()
    {
        while (s_queued.TryDequeue(out var task)) task.RunSynchronously(TaskScheduler.Default);
    }
}
