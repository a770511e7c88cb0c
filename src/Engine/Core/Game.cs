namespace Talveria.Engine;

/// <summary>The running game: its node tree, clock, input and frame loop. It works without a window, so that tests can step it.</summary>
public static class Game
{
    static readonly List<Action> s_resets = [];

    public static Node Root { get; private set; } = NewRoot();

    /// <summary>The parent of nodes that survive a scene change.</summary>
    public static Node Persistent { get; private set; } = Root.Add(new Node("Persistent"));

    /// <summary>The current scene, if any.</summary>
    public static Node? Scene { get; private set; }

    public static Clock Clock { get; private set; } = new();
    public static Input Input { get; private set; } = new();
    public static Random Random { get; set; } = new();

    /// <summary>Phases of a frame, for static classes that have work in each frame.</summary>
    public static Signal OnPackets { get; } = new();
    public static Signal OnInput { get; } = new();
    public static Signal OnLayout { get; } = new();

    /// <summary>Raised once, before <see cref="OnQuit"/> closes the connections, so that listeners can still send packets.</summary>
    public static Signal OnBeforeQuit { get; } = new();

    /// <summary>Raised once, before anything is destroyed.</summary>
    public static Signal OnQuit { get; } = new();
    public static bool IsQuitting { get; private set; }
    public static bool WantsToQuit { get; private set; }

    /// <summary>Receives the exceptions that callbacks did not catch.</summary>
    public static Action<Exception, string> ErrorSink { get; set; } = static (e, where) => Log.Error(e, where);

    /// <summary>Runs one frame: packets, input, updates, routines, late updates, layout, end of frame.</summary>
    public static void Step(double seconds)
    {
        Background.RunQueued();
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

    /// <summary>Destroys the current scene completely, then creates the new one.</summary>
    public static void ChangeScene(Func<Node> create)
    {
        Scene?.Destroy();
        Scene = null;
        var scene = create();
        Scene = scene;
        Root.Add(scene);
    }

    /// <summary>Calls an action after some game time, even if the scene changes before.</summary>
    public static Routine After(double seconds, Action action)
    {
        return Routines.Start(null, Steps(), evenHidden: true);

        IEnumerator<Wait> Steps()
        {
            yield return seconds > 0 ? Wait.Seconds(seconds) : Wait.Frame;
            action();
        }
    }

    /// <summary>Passes the result of a background task to an action on the main thread, even after a scene change. Failures are reported.</summary>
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

    /// <summary>Raises the quit events, then destroys all nodes.</summary>
    public static void ShutDown()
    {
        if (IsQuitting) return;
        IsQuitting = true;
        Phase(OnBeforeQuit);
        Phase(OnQuit);
        Root.Destroy();
    }

    /// <summary>
    /// Registers an action that resets static state. Static constructors call this on whichever thread first uses their class.
    /// </summary>
    public static void OnRestart(Action reset)
    {
        lock (s_resets) s_resets.Add(reset);
    }

    /// <summary>Destroys all nodes, resets time and input, and runs the actions of <see cref="OnRestart"/>. For tests and samples.</summary>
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

    /// <summary>Reports an exception that does not stop the game.</summary>
    public static void Report(Exception e, string where) => ErrorSink(e, where);

    static Node NewRoot()
    {
        var root = new Node("Root");
        Life.Enter(root);
        return root;
    }
}
