/*
 * Checks which elements receive pointer events, in which order, and when a press is ignored or
 * kept from the world behind the interface. The small components at the top write each event to a
 * shared list, which TakeEvents joins and empties. A test shows a few elements, moves and presses
 * the pointer, lets time pass with Step, and compares the events or the state of Screen. Time
 * matters throughout: an element that has just appeared ignores presses, and a quick second press
 * counts as a double click.
 */
namespace Talveria.Tests.Engine;

public sealed class PointerTests : UiFixture
{
    readonly List<string> _events = [];

    sealed class Over(string name, List<string> events) : Component, IPointerOver
    {
        public void OnPointerEnter(PointerEvent e) => events.Add($"{name} enter");
        public void OnPointerExit(PointerEvent e) => events.Add($"{name} exit");
    }

    /// <summary>
    /// Accepts the second click of a double click as its own, so quick clicks arrive with the
    /// counts 1 and 2.
    /// </summary>
    sealed class Presses(string name, List<string> events) : Component, IPointerPress, IPointerClick
    {
        public void OnPointerDown(PointerEvent e) => events.Add($"{name} down");
        public void OnPointerUp(PointerEvent e) => events.Add($"{name} up");
        public void OnPointerClick(PointerEvent e) => events.Add($"{name} click {e.Clicks}");
        public bool HandlesSecondClick(PointerEvent e) => true;
    }

    /// <summary>
    /// The result of OnBeginDrag decides who gets the drag: with false it is offered to the next
    /// listener further out, and this one gets no end event. Movements are not recorded, so the
    /// expected texts don't depend on their number.
    /// </summary>
    sealed class Drags(string name, List<string> events, bool takes = true) : Component, IPointerDrag
    {
        public bool OnBeginDrag(PointerEvent e)
        {
            events.Add($"{name} begin");
            return takes;
        }

        public void OnDrag(PointerEvent e) { }
        public void OnEndDrag(PointerEvent e) => events.Add($"{name} end");
    }

    sealed class Drops(string name, List<string> events) : Component, IPointerDrop
    {
        public void OnDrop(PointerEvent e) => events.Add($"{name} drop");
    }

    string TakeEvents()
    {
        var events = string.Join(", ", _events);
        _events.Clear();
        return events;
    }

    /// <summary>
    /// A square of 100 by 100 at the top edge. Boxes at 0 and 200 leave a gap between them that
    /// belongs to neither.
    /// </summary>
    Plate Box(float x, params Component[] with) => new() { Size = (100, 100), Place = Place.At(x, 0), With = with };

    [Fact]
    public void A_release_sends_up_click_drop_and_end_in_this_order()
    {
        var a = Box(0, new Presses("a", _events), new Drags("a", _events));
        var b = Box(200, new Presses("b", _events), new Drops("b", _events));
        Show(new Stack { Children = [a, b] });
        MoveTo(50, 50);
        Press();
        Release();
        Press();
        Release();
        Assert.Equal("a down, a up, a click 1, a down, a up, a click 2", TakeEvents());

        Press();
        MoveTo(250, 50);
        Release();
        // A drag ends without a click. The target gets the drop before the source hears of the
        // end, so the source can tell by then whether it was accepted.
        Assert.Equal("a down, a begin, a up, b drop, a end", TakeEvents());

        // A short movement is no drag, and a release outside the element is no click.
        Step(1);
        MoveTo(99, 50);
        Press();
        // The pointer moves by 3, which is too little for a drag, but leaves the box, whose edge
        // is at 100.
        MoveTo(102, 50);
        Release();
        Assert.Equal("a down, a up", TakeEvents());
    }

    [Fact]
    public void Clicks_within_one_frame_all_count_at_their_own_positions()
    {
        Show(new Stack { Children = [Box(0, new Presses("a", _events)), Box(200, new Presses("b", _events))] });
        MoveTo(50, 50);
        Tap();
        // Sets the input directly, without a frame in between, so both taps and three positions
        // wait for the same frame.
        Game.Input.MovePointer(new(250, 50));
        Tap();
        Game.Input.MovePointer(new(500, 50));
        // Several frames give the queue time to empty.
        for (var i = 0; i < 5; i++) Step();
        Assert.Equal("a down, a up, a click 1, b down, b up, b click 1", TakeEvents());
        // Working through the earlier positions must not leave the pointer at one of them.
        Assert.Equal(500, Game.Input.Pointer.X);

        static void Tap()
        {
            Game.Input.Set(MouseButton.Left, true);
            Game.Input.Set(MouseButton.Left, false);
        }
    }

    [Fact]
    public void Events_go_to_the_innermost_listener_and_a_refused_drag_to_the_next()
    {
        var inner = Box(0, new Over("inner", _events), new Drags("inner", _events, takes: false));
        var outer = new Plate
        {
            Size = (300, 300), Place = Place.At(0, 0),
            With = [new Presses("outer", _events), new Over("outer", _events), new Drags("outer", _events)], Children = [inner],
        };
        Show(new Stack { Children = [outer] });

        MoveTo(50, 50);
        Press();
        MoveTo(90, 90);
        Release();
        // Both elements are entered, as the pointer is inside each. The press goes to the outer
        // one because the inner one doesn't listen for it, and the refused drag follows the same
        // way.
        Assert.Equal("inner enter, outer enter, outer down, inner begin, outer begin, outer up, outer end", TakeEvents());

        MoveTo(200, 200);
        Assert.Equal("inner exit", TakeEvents());
        outer.Visible = false;
        // The pointer rests, so the exit has to come from the frame and not from a movement.
        Step();
        Assert.Equal("outer exit", TakeEvents());
        Assert.False(Screen.IsPointerOver);
    }

    [Fact]
    public void A_press_on_an_element_that_the_player_cannot_have_seen_is_ignored()
    {
        var first = new Button("First") { Clicked = () => _events.Add("first") };
        var second = new Button("Second") { Clicked = () => _events.Add("second") };
        var list = new Column { Place = Place.At(0, 0), Children = [first, second] };
        // The pointer is in place before the list exists, so the first row appears right under it.
        MoveTo(20, 20);
        Game.Root.Add(list);
        Step();
        Tap();
        Assert.Equal("", TakeEvents());
        // After this wait the row has been visible for long enough to be clicked on purpose.
        AwaitClickable();
        Tap();
        Assert.Equal("first", TakeEvents());

        // The second row moves under the resting pointer, too late for a double click.
        Step(Pointer.DoubleClickTime);
        first.Visible = false;
        Step(0.1);
        // The row has been under the pointer for 0.2 seconds, which is still too short; 0.3 more
        // are enough.
        Step(0.1);
        Tap();
        Assert.Equal("", TakeEvents());
        Step(0.3);
        Tap();
        Assert.Equal("second", TakeEvents());

        // The list asks something else while the mouse button is down.
        Step(Pointer.DoubleClickTime);
        Press();
        // The press was valid when it began, but its release no longer makes a click.
        list.PreventMisclick();
        Release();
        Assert.Equal("", TakeEvents());

        static void Tap()
        {
            Press();
            Release();
        }
    }

    [Fact]
    public void An_arrow_counts_quick_clicks_although_each_covers_it_for_a_moment()
    {
        var page = 0;
        var cover = new Plate { TakesPointer = true, Visible = false, Size = (100, 100), Place = Place.At(0, 0) };
        var arrow = new Button("Next")
        {
            AllowsRapidClicks = true, Place = Place.At(0, 0),
            Clicked = () =>
            {
                page++;
                cover.Visible = true;
            },
        };
        Show(new Stack { Children = [arrow, cover] });
        MoveTo(arrow);
        for (var click = 0; click < 3; click++)
        {
            Press();
            Release();
            Step(0.1);
            cover.Visible = false;
            Step(0.1);
        }
        // The clicks follow each other every 0.2 seconds, and none may be lost or taken for the
        // second half of a double click.
        Assert.Equal(3, page);
    }

    [Fact]
    public void A_button_that_was_covered_for_a_moment_takes_the_next_click()
    {
        var cover = new Plate { TakesPointer = true, Visible = false, Size = (100, 100), Place = Place.At(0, 0) };
        var button = new Button("Claim") { Place = Place.At(0, 0), Clicked = () => _events.Add("click") };
        Show(new Stack { Children = [button, cover] });
        MoveTo(button);
        // A button that was covered for longer ignores presses at first, like a new one.
        foreach (var (time, events) in new[] { (0.1, "click"), (0.2, "") })
        {
            // Keeps the press of this round from forming a double click with that of the round
            // before.
            Step(Pointer.DoubleClickTime);
            cover.Visible = true;
            Step(0.01);
            Step(time);
            cover.Visible = false;
            Step(0.01);
            // The button has been uncovered for 0.01 seconds, so it depends on the length of the
            // cover, about 0.1 or 0.2 seconds, whether the press counts.
            Press();
            Release();
            Assert.Equal(events, TakeEvents());
        }
    }

    [Fact]
    public void A_text_field_can_be_clicked_right_after_a_message_has_closed()
    {
        var field = new TextField { Width = 200, Place = Place.At(0, 0) };
        var message = new Button("OK") { Place = Place.At(400, 0) };
        message.Clicked = () => message.Visible = false;
        Show(new Stack { Children = [field, message] });
        MoveTo(message);
        // Lets the button pass the time in which new elements ignore presses.
        Step(Pointer.ReactionTime);
        Press();
        Release();
        Step(0.1);
        MoveTo(field);
        Press();
        // The field was visible and uncovered the whole time, so neither the closing of the
        // message nor the quick second press elsewhere may delay it.
        Assert.True(field.HasFocus);
    }

    [Fact]
    public void An_element_that_does_not_block_the_pointer_can_be_clicked_through()
    {
        var clicks = 0;
        var button = new Button("Below") { Place = Place.At(0, 0), Size = (200, 100), Clicked = () => clicks++ };
        var cover = new Canvas { Place = Place.At(0, 0), Size = (200, 100), Children = [new Plate()] };
        Show(new Stack { Children = [button, cover] });

        Click(button);
        // The plate in the canvas lies over the button and catches the click.
        Assert.Equal(0, clicks);
        cover.BlocksPointer = false;
        // The button is now under the pointer, but ignores presses for a short time.
        Step();
        Step(Pointer.DoubleClickTime);
        Click(button);
        Assert.Equal(1, clicks);
        // Switching off the parent switches off the button inside it as well.
        button.Parent!.Interactable = false;
        Click(button);
        Assert.Equal(1, clicks);
        // The button no longer reacts, but still covers the world, so the click must not go
        // through to it.
        Assert.True(Screen.IsPointerOver);
    }

    [Fact]
    public void A_press_or_double_click_that_began_on_an_element_does_not_reach_the_world()
    {
        var box = Box(0, new Presses("box", _events));
        Show(new Stack { Children = [box] });
        MoveTo(50, 50);
        Press();
        MoveTo(300, 300);
        // The pointer is beside the box, but the press belongs to it until the release.
        Assert.True(Screen.IsPointerOver);
        Release();
        Assert.False(Screen.IsPointerOver);

        Step(1);
        MoveTo(50, 50);
        Press();
        Release();
        box.Visible = false;
        // The second press of a double click still belongs to the box that the first one closed.
        Press();
        Assert.True(Screen.IsPointerOver);
        Release();
        // Once the time for a double click is over, a press at the same place belongs to the
        // world.
        Step(Pointer.DoubleClickTime);
        Press();
        Assert.False(Screen.IsPointerOver);
    }

    [Fact]
    public void Hit_tests_follow_offset_scale_and_rotation()
    {
        var turned = new Plate { Size = (100, 100), Place = Place.At(100, 100), Rotation = 45 };
        var moved = new Canvas { Size = (400, 400), Place = Place.At(0, 0), Children = [turned] };
        Show(new Stack { Children = [moved] });

        // The rotation by 45 degrees around the centre at 150, 150 makes a diamond that reaches
        // about 70.7 from it. This point is inside the unrotated square, but outside the diamond.
        Assert.Null(Screen.Hit(new(104, 104)));
        // Here it is the reverse: the point is above the square, but just 65 from the centre.
        Assert.Same(turned, Screen.Hit(new(150, 85)));
        moved.Offset = new(500, 0);
        moved.Scale = 2;
        Step();
        // The canvas is scaled around its centre at 200, 200.
        Assert.Same(turned, Screen.Hit(new(600, 100)));
        Assert.Null(Screen.Hit(new(150, 150)));
        // The way back gives the plate's own coordinates, in which its centre is at 50 regardless
        // of offset, scale and rotation.
        Assert.Equal(50, turned.FromScreen(new(600, 100)).X, 0.01);
    }
}
