namespace Talveria.Engine;

/// <summary>The running game: its tree, its clock, and the order of a frame. It needs no window; a test steps it by hand.</summary>
public static class Game
{
    static readonly List<Action> s_resets = [];

    public static Node Root { get; private set; } = NewRoot();

    /// <summary>Nodes that outlive scenes.</summary>
    public static Node Persistent { get; private set; } = Root.Add(new Node("Persistent"));

    /// <summary>The scene on show, if any.</summary>
    public static Node? Scene { get; private set; }

    public static Clock Clock { get; private set; } = new();
    public static Input Input { get; private set; } = new();
    public static Random Random { get; set; } = new();

    /// <summary>The phases of a frame, in which static classes do their regular work.</summary>
    public static Signal OnPackets { get; } = new();
    public static Signal OnInput { get; } = new();
    public static Signal OnLayout { get; } = new();

    /// <summary>Raised once, before <see cref="OnQuit"/>: the last words to a server, while the links still stand.</summary>
    public static Signal OnFarewell { get; } = new();

    /// <summary>Raised once, before anything is destroyed.</summary>
    public static Signal OnQuit { get; } = new();
    public static bool IsQuitting { get; private set; }
    public static bool WantsToQuit { get; private set; }

    /// <summary>Takes every exception that a step of the game did not catch itself.</summary>
    public static Action<Exception, string> ErrorSink { get; set; } = static (e, where) => Log.Error(e, where);

    /// <summary>Runs one frame: packets, input, updates, routines, late updates, layout, end of frame.</summary>
    public static void Step(double seconds)
    {
        Background.CatchUp();
        Clock.Advance(seconds);
        Phase(OnPackets);
        Input.Advance();
        Phase(OnInput);
        Life.Start();
        Life.Update();
        Routines.Run(endOfFrame: false);
        Life.LateUpdate();
        Phase(OnLayout);
        Routines.Run(endOfFrame: true);
    }

    static void Phase(Signal phase)
    {
        try { phase.Invoke(); }
        catch (Exception e) { Report(e, "frame"); }
    }

    /// <summary>Destroys the scene on show completely, then creates the new one.</summary>
    public static void ChangeScene(Func<Node> create)
    {
        Scene?.Destroy();
        Scene = null;
        var scene = create();
        Scene = scene;
        Root.Add(scene);
    }

    /// <summary>Calls an action after some game time, whatever happens to the scene.</summary>
    public static Routine After(double seconds, Action action)
    {
        return Routines.Start(null, Steps(), evenHidden: true);

        IEnumerator<Wait> Steps()
        {
            yield return seconds > 0 ? Wait.Seconds(seconds) : Wait.Frame;
            action();
        }
    }

    /// <summary>Hands what was made in the background to the main thread, whatever happens to the scene.</summary>
    public static Routine When<T>(Task<T> work, Action<T> done)
    {
        return Routines.Start(null, Steps(), evenHidden: true);

        IEnumerator<Wait> Steps()
        {
            yield return Wait.Until(() => work.IsCompleted);
            done(work.Result);
        }
    }

    /// <summary>Asks the program to end after this frame.</summary>
    public static void Quit() => WantsToQuit = true;

    /// <summary>Announces the end, then destroys everything.</summary>
    public static void ShutDown()
    {
        if (IsQuitting) return;
        IsQuitting = true;
        Phase(OnFarewell);
        Phase(OnQuit);
        Root.Destroy();
    }

    /// <summary>
    /// Registers how static state returns to its beginning. Any thread may do so, as a class registers where it is first used.
    /// </summary>
    public static void OnRestart(Action reset)
    {
        lock (s_resets) s_resets.Add(reset);
    }

    /// <summary>Returns to the state before the first frame, for tests and for a clean start.</summary>
    public static void Restart()
    {
        ShutDown();
        Routines.Reset();
        Life.Reset();
        Clock = new();
        Input = new();
        Scene = null;
        Root = NewRoot();
        Persistent = Root.Add(new Node("Persistent"));
        IsQuitting = false;
        WantsToQuit = false;
        Action[] resets;
        lock (s_resets) resets = [.. s_resets];
        foreach (var reset in resets) reset();
    }

    /// <summary>Tells of a fault after which the game goes on.</summary>
    public static void Report(Exception e, string where) => ErrorSink(e, where);

    static Node NewRoot()
    {
        var root = new Node("Root");
        Life.Enter(root);
        return root;
    }
}
