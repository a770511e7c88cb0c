namespace Talveria.Engine;

/// <summary>Shares the pieces of one job among all processor cores, without allocating.</summary>
static class Workers
{
    static readonly SemaphoreSlim s_call = new(0);
    static int s_threads = -1;

    /// <summary>Does the piece of a number.</summary>
    static Action<int>? s_piece;

    /// <summary>How many pieces the job has.</summary>
    static volatile int s_count;

    /// <summary>The number of the job.</summary>
    static volatile int s_job;

    /// <summary>Pieces of the job that are not done yet.</summary>
    static int s_open;

    /// <summary>The number of the job in the upper half, of the next piece in the lower one.</summary>
    static long s_ticket;

    /// <summary>Leaves all the work to the game's own thread, so that it can be timed.</summary>
    public static bool AreResting { get; set; }

    /// <summary>Calls the piece for every number below the count, and returns when all are done. Only the game's own thread may ask.</summary>
    public static void Run(int count, Action<int> piece)
    {
        if (s_threads < 0) Start();
        if (count < 2 || AreResting || s_threads == 0)
        {
            for (var i = 0; i < count; i++) piece(i);
            return;
        }
        // The order matters: a worker that is late for the job before reads these fields the other way round.
        s_job++;
        s_piece = piece;
        s_open = count;
        s_count = count;
        Volatile.Write(ref s_ticket, (long)s_job << 32);
        s_call.Release(Math.Min(s_threads, count - 1));
        Work();
        var wait = new SpinWait();
        while (Volatile.Read(ref s_open) > 0) wait.SpinOnce(sleep1Threshold: -1);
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
            finally { Interlocked.Decrement(ref s_open); }
        }
    }
}
