namespace Talveria.Engine;

/// <summary>Splits a job among up to eight threads, without allocating.</summary>
static class Workers
{
    static readonly SemaphoreSlim s_call = new(0);
    static int s_threads = -1;

    static Action<int>? s_piece;

    /// <summary>The number of pieces of the job.</summary>
    static volatile int s_count;

    /// <summary>Increases with each job.</summary>
    static volatile int s_job;

    /// <summary>The number of pieces that are not done yet.</summary>
    static int s_left;

    /// <summary><see cref="s_job"/> in the upper 32 bits, the index of the next piece in the lower ones.</summary>
    static long s_ticket;

    /// <summary>Does all the work on the main thread, so that benchmarks can measure it.</summary>
    public static bool RunOnOneThread { get; set; }

    /// <summary>Calls <paramref name="piece"/> for every index below the count, and returns when all calls are done. Only the main thread may use it.</summary>
    public static void Run(int count, Action<int> piece)
    {
        if (s_threads < 0) Start();
        if (count < 2 || RunOnOneThread || s_threads == 0)
        {
            for (var i = 0; i < count; i++) piece(i);
            return;
        }
        // s_job changes before s_count, and workers read them in the opposite order. So a late worker that sees the new count also
        // sees that its own job is over.
        s_job++;
        s_piece = piece;
        s_left = count;
        s_count = count;
        Volatile.Write(ref s_ticket, (long)s_job << 32);
        s_call.Release(Math.Min(s_threads, count - 1));
        Work();
        var wait = new SpinWait();
        while (Volatile.Read(ref s_left) > 0) wait.SpinOnce(sleep1Threshold: -1);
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
            var ticket = Interlocked.Increment(ref s_ticket) - 1;
            if ((int)ticket >= s_count || (int)(ticket >> 32) != s_job) return;
            try { s_piece!((int)ticket); }
            catch (Exception e) { Log.Error(e, "drawing"); }
            finally { Interlocked.Decrement(ref s_left); }
        }
    }
}
