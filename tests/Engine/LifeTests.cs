/*
 * Checks when components are created, enabled, started, updated, disabled and destroyed, and how
 * signals, routines, scenes and key presses behave over frames. Probe components write their
 * callbacks to the list of steps that the test hands them, and TakeSteps returns what has gathered
 * and empties the list. Changes to the tree take effect at once, whereas starts, updates, timers
 * and input wait for Game.Step.
 */
namespace Talveria.Tests.Engine;

public sealed class LifeTests : CleanStart
{
    readonly List<string> _steps = [];

    /// <summary>
    /// Writes each callback to the list before it runs the action of the test, so anything the
    /// action causes appears after it. Enabling and disabling also record whether the node counts
    /// as active at that moment.
    /// </summary>
    sealed class Probe(string name, List<string> steps) : Component
    {
        public Action? Created { get; init; }
        public Action? Updated { get; set; }
        public Action? Disabled { get; init; }

        protected override void OnCreate() { steps.Add($"{name} create"); Created?.Invoke(); }
        protected override void OnEnable() => steps.Add($"{name} enable {Node.ActiveInTree}");
        protected override void OnStart() => steps.Add($"{name} start");
        protected override void OnUpdate() { steps.Add($"{name} update"); Updated?.Invoke(); }
        protected override void OnDisable() { steps.Add($"{name} disable {Node.ActiveInTree}"); Disabled?.Invoke(); }
        protected override void OnDestroy() => steps.Add($"{name} destroy");
    }

    /// <summary>
    /// Since the list is emptied, each check covers the steps since the previous call. Some tests
    /// call it just to drop the steps of their setup.
    /// </summary>
    string TakeSteps()
    {
        var taken = string.Join(", ", _steps);
        _steps.Clear();
        return taken;
    }

    [Fact]
    public void Lifecycle_methods_are_called_in_order()
    {
        var hidden = new Node("hidden", new Probe("b", _steps)) { Active = false };
        var top = new Node("top", new Probe("a", _steps));
        top.Add(hidden);
        // Nodes outside the game's tree get no callbacks, even if they are put together there.
        Assert.Empty(_steps);

        Game.Root.Add(top);
        // Creation reaches inactive nodes too, and the whole tree is created before the first
        // component is enabled.
        Assert.Equal("a create, b create, a enable True", TakeSteps());
        Game.Step(0.1);
        Assert.Equal("a start, a update", TakeSteps());

        hidden.Active = true;
        Assert.Equal("b enable True", TakeSteps());
        Game.Step(0.1);
        Assert.Equal("b start, a update, b update", TakeSteps());

        top.Active = false;
        // The nodes are already inactive when OnDisable runs, in contrast to a node that is
        // destroyed while it is active.
        Assert.Equal("a disable False, b disable False", TakeSteps());
        Game.Step(0.1);
        Assert.Empty(_steps);

        top.Destroy();
        // Both were disabled before, so they are destroyed without a second OnDisable.
        Assert.Equal("a destroy, b destroy", TakeSteps());
        Assert.Null(hidden.NullIfDestroyed());
        Assert.Null(top.Get<Probe>().NullIfDestroyed());
    }

    [Fact]
    public void A_node_may_destroy_itself_while_it_is_created()
    {
        // Assigned in two steps because the callback refers to the node that is being built.
        Node node = null!;
        node = new Node("twin", new Probe("a", _steps) { Created = () => node.Destroy() }, new Probe("b", _steps));
        Game.Root.Add(node);
        Game.Step(0.1);
        // The second component was not created yet, so it gets neither OnCreate nor OnDestroy, and
        // nothing is enabled or started.
        Assert.Equal("a create, a destroy", TakeSteps());
    }

    [Fact]
    public void A_node_that_destroys_itself_in_OnDisable_is_destroyed_once()
    {
        Node node = null!;
        node = Game.Root.Add(new Node("n", new Probe("a", _steps) { Disabled = () => node.Destroy() }));
        TakeSteps();
        node.Destroy();
        // The inner call to Destroy comes in the middle of the outer one and must not repeat any
        // step. The node is still active in OnDisable here.
        Assert.Equal("a disable True, a destroy", TakeSteps());
    }

    sealed class Faulty : Component
    {
        protected override void OnBuild() => throw new NotSupportedException();
    }

    [Fact]
    public void An_exception_in_OnBuild_is_reported_and_not_thrown()
    {
        var reported = new List<Exception>();
        Game.ErrorSink = (e, _) => reported.Add(e);
        Game.Root.Add(new Node("n")).Add(new Faulty());
        // Add returns normally, and the exception reaches the sink once.
        Assert.IsType<NotSupportedException>(Assert.Single(reported));
    }

    [Fact]
    public void A_node_that_moved_into_a_new_tree_is_enabled_with_it()
    {
        var old = Game.Root.Add(new Node("old", new Probe("a", _steps)));
        var tree = new Node("tree");
        // The new parent is outside the game, so the node leaves the game without being destroyed.
        old.SetParent(tree);
        TakeSteps();
        Game.Root.Add(tree);
        // The component was created before, so entering the game again enables it without a second
        // OnCreate.
        Assert.Equal("a enable True", TakeSteps());
    }

    [Fact]
    public void Subscriptions_and_routines_end_with_their_component()
    {
        var signal = new Signal<int>();
        var heard = new List<int>();
        var ticks = 0;
        var probe = new Probe("a", _steps);
        var node = Game.Root.Add(new Node("n", probe));
        probe.Listen(signal, heard.Add);
        probe.Every(1, () => { ticks++; return true; });
        probe.Later(2.5, () => heard.Add(100), evenHidden: true);

        Game.Step(1.1);
        signal.Invoke(1);
        // The routine runs once immediately and again after one second, which makes two ticks in
        // 1.1 seconds.
        Assert.Equal(2, ticks);
        node.Active = false;
        // A hidden component still hears signals. Its repeating routine pauses, while the delayed
        // call goes on because it was started with evenHidden.
        signal.Invoke(2);
        Game.Step(1.5);
        // 2.7 seconds have passed, so the delayed call of 2.5 seconds has added its 100.
        Game.Step(0.1);
        Assert.Equal(2, ticks);
        // A routine that is started on a hidden component does not run at all.
        Assert.False(probe.Run(Endless()).IsRunning);
        Assert.Equal([1, 2, 100], heard);

        node.Destroy();
        signal.Invoke(3);
        Assert.Equal([1, 2, 100], heard);

        static IEnumerator<Wait> Endless() { while (true) yield return Wait.Frame; }
    }

    [Fact]
    public void A_routine_ends_when_its_first_step_destroys_its_component()
    {
        var probe = Game.Root.Add(new Node("n")).Add(new Probe("a", _steps));
        var routine = probe.Every(1, () =>
        {
            probe.Node.Destroy();
            return true;
        });
        // The first step runs inside Every, so the component is gone before the routine is
        // returned. The result of true, which asks for more steps, must not keep it alive.
        Assert.False(routine.IsRunning);
    }

    [Fact]
    public void A_scene_is_destroyed_before_the_next_one_is_created()
    {
        Game.ChangeScene(() => new Node("one", new Probe("one", _steps)));
        Game.Persistent.Add(new Node("kept", new Probe("kept", _steps)));
        TakeSteps();
        Game.ChangeScene(() => { _steps.Add("making"); return new Node("two", new Probe("two", _steps)); });
        // The old scene is gone before the function that makes the new one is called. The
        // persistent node does not appear, since a change of scene leaves it alone.
        Assert.Equal("one disable True, one destroy, making, two create, two enable True", TakeSteps());
    }

    [Fact]
    public void A_listener_that_is_removed_during_a_signal_is_still_called()
    {
        var signal = new Signal();
        var calls = "";
        signal.AddPermanentListener(() => calls += "b");
        signal.AddListener(() => { calls += "1"; signal.RemoveAllListeners(); });
        signal.AddListener(() => calls += "2");
        signal.Invoke();
        signal.Invoke();
        // The first signal calls all three listeners, even the one that is removed on the way. The
        // second finds just the permanent one, which RemoveAllListeners keeps.
        Assert.Equal("b12b", calls);
    }

    [Fact]
    public void Listeners_can_be_added_from_several_threads_at_once()
    {
        var signal = new Signal();
        Parallel.For(0, 2000, _ => signal.AddListener(static () => { }));
        // An addition that was lost between two threads would make the count smaller.
        Assert.Equal(2000, signal.Count);
    }

    [Fact]
    public void A_key_that_was_pressed_between_two_frames_is_down_for_one_frame()
    {
        Game.Input.Set(Key.A, true);
        Game.Input.Set(Key.A, false);
        Game.Step(0.1);
        // Both changes came before the frame, so looking at the final state of the key alone would
        // miss the press.
        Assert.True(Game.Input.WasPressed(Key.A));
        Game.Step(0.1);
        Assert.False(Game.Input.IsDown(Key.A));
    }

    /// <summary>A typed "v" shows that the modifier was released before the key was pressed.</summary>
    [Theory]
    [InlineData(Key.LeftControl, "", true)]
    [InlineData(Key.LeftControl, "v", false)]
    [InlineData(Key.LeftShift, "V", true)]
    [InlineData(Key.LeftShift, "v", false)]
    public void A_modifier_that_is_released_in_the_same_frame_as_its_key_still_counts(Key modifier, string typed, bool isShortcut)
    {
        Game.Input.Set(modifier, true);
        Game.Step(0.1);
        Game.Input.Set(Key.V, true);
        Game.Input.Set(Key.V, false);
        Game.Input.Set(modifier, false);
        // The typed text is the evidence: Control with V types nothing and Shift with V types a
        // capital, so a small "v" means that neither was held.
        Game.Input.Type(typed);
        Game.Step(0.1);
        Assert.Equal((true, isShortcut), (Game.Input.WasPressed(Key.V), Game.Input.IsHeld(modifier)));
        Game.Step(0.1);
        // The modifier counts for the frame of the key alone and is up in the next one.
        Assert.False(Game.Input.IsHeld(modifier));
    }
}
