namespace Talveria.Engine;

/// <summary>Shares the pieces of one job among all processor cores, without allocating.</summary>
static class Workers
{
    static readonly Lock s_lock = new();
    static readonly SemaphoreSlim s_call = new(0);
    static readonly ManualResetEventSlim s_done = new();
    static Action<int>? s_piece;
    static int s_next, s_count, s_open;
    static int s_threads = -1;

    /// <summary>Calls the piece for every number below the count, and returns when all are done. Only the game's own thread may ask.</summary>
    public static void Run(int count, Action<int> piece)
    {
        if (s_threads < 0) Start();
        if (count < 4 || s_threads == 0)
        {
            for (var i = 0; i < count; i++) piece(i);
            return;
        }
        lock (s_lock)
        {
            (s_piece, s_next, s_count, s_open) = (piece, 0, count, count);
            s_done.Reset();
        }
        s_call.Release(Math.Min(s_threads, count - 1));
        Work();
        s_done.Wait();
    }

    static void Start()
    {
        s_threads = Math.Clamp(Environment.ProcessorCount - 1, 0, 7);
        for (var i = 0; i < s_threads; i++)
            new Thread(static () =>
            {
                while (true)
                {
                    s_call.Wait();
                    Work();
                }
            })
            { IsBackground = true, Name = "drawing" }.Start();
    }

    static void Work()
    {
        while (true)
        {
            Action<int> piece;
            int number;
            lock (s_lock)
            {
                if (s_next >= s_count) return;
                (piece, number) = (s_piece!, s_next++);
            }
            try { piece(number); }
            catch (Exception e) { Log.Error(e, "drawing"); }
            finally
            {
                if (Interlocked.Decrement(ref s_open) == 0) s_done.Set();
            }
        }
    }
}
