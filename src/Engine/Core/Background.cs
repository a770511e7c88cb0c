namespace Talveria.Engine;

/// <summary>Work that a frame does not wait for: reading, unpacking, fetching.</summary>
public static class Background
{
    static readonly Queue<Task> s_waiting = [];

    static Background() => Game.OnRestart(static () =>
    {
        s_waiting.Clear();
        IsInStep = false;
    });

    /// <summary>
    /// The work is done between two frames, on the game's own thread and in the order in which it was asked for, so that a
    /// run goes the same way on every machine. It holds until the game starts anew.
    /// </summary>
    public static bool IsInStep { get; set; }

    public static Task<T> Run<T>(Func<T> work)
    {
        if (!IsInStep) return Task.Run(work);
        var task = new Task<T>(work);
        s_waiting.Enqueue(task);
        return task;
    }

    internal static void CatchUp()
    {
        while (s_waiting.TryDequeue(out var task)) task.RunSynchronously(TaskScheduler.Default);
    }
}
