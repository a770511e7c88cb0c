namespace Talveria.Tests.Engine;

public sealed class PointerTests : UiFixture
{
    readonly List<string> _heard = [];

    sealed class Over(string name, List<string> heard) : Component, IPointerOver
    {
        public void OnPointerEnter(PointerEvent e) => heard.Add($"{name} enter");
        public void OnPointerExit(PointerEvent e) => heard.Add($"{name} exit");
    }

    sealed class Presses(string name, List<string> heard) : Component, IPointerPress, IPointerClick
    {
        public void OnPointerDown(PointerEvent e) => heard.Add($"{name} down");
        public void OnPointerUp(PointerEvent e) => heard.Add($"{name} up");
        public void OnPointerClick(PointerEvent e) => heard.Add($"{name} click {e.Clicks}");
        public bool TakesSecond(PointerEvent e) => true;
    }

    sealed class Drags(string name, List<string> heard, bool takes = true) : Component, IPointerDrag
    {
        public bool OnBeginDrag(PointerEvent e)
        {
            heard.Add($"{name} begin");
            return takes;
        }

        public void OnDrag(PointerEvent e) { }
        public void OnEndDrag(PointerEvent e) => heard.Add($"{name} end");
    }

    sealed class Drops(string name, List<string> heard) : Component, IPointerDrop
    {
        public void OnDrop(PointerEvent e) => heard.Add($"{name} drop");
    }

    string Heard()
    {
        var heard = string.Join(", ", _heard);
        _heard.Clear();
        return heard;
    }

    Plate Box(float x, params Component[] with) => new() { Size = (100, 100), Place = Place.At(x, 0), With = with };

    [Fact]
    public void Release_comes_as_up_click_drop_end()
    {
        var a = Box(0, new Presses("a", _heard), new Drags("a", _heard));
        var b = Box(200, new Presses("b", _heard), new Drops("b", _heard));
        Show(new Stack { Children = [a, b] });
        MoveTo(50, 50);
        Press();
        Release();
        Press();
        Release();
        Assert.Equal("a down, a up, a click 1, a down, a up, a click 2", Heard());

        Press();
        MoveTo(250, 50);
        Release();
        Assert.Equal("a down, a begin, a up, b drop, a end", Heard());

        // A short way is no drag, and a release elsewhere no click.
        Step(1);
        MoveTo(99, 50);
        Press();
        MoveTo(102, 50);
        Release();
        Assert.Equal("a down, a up", Heard());
    }

    [Fact]
    public void Clicks_within_one_frame_all_count_where_the_pointer_was()
    {
        Show(new Stack { Children = [Box(0, new Presses("a", _heard)), Box(200, new Presses("b", _heard))] });
        MoveTo(50, 50);
        Tap();
        Game.Input.MovePointer(new(250, 50));
        Tap();
        Game.Input.MovePointer(new(500, 50));
        for (var i = 0; i < 5; i++) Step();
        Assert.Equal("a down, a up, a click 1, b down, b up, b click 1", Heard());
        Assert.Equal(500, Game.Input.Pointer.X);

        static void Tap()
        {
            Game.Input.Set(MouseButton.Left, true);
            Game.Input.Set(MouseButton.Left, false);
        }
    }

    [Fact]
    public void Events_go_to_the_first_that_hears_them_and_a_refused_drag_goes_on_upwards()
    {
        var inner = Box(0, new Over("inner", _heard), new Drags("inner", _heard, takes: false));
        var outer = new Plate
        {
            Size = (300, 300), Place = Place.At(0, 0),
            With = [new Presses("outer", _heard), new Over("outer", _heard), new Drags("outer", _heard)], Children = [inner],
        };
        Show(new Stack { Children = [outer] });

        MoveTo(50, 50);
        Press();
        MoveTo(90, 90);
        Release();
        Assert.Equal("inner enter, outer enter, outer down, inner begin, outer begin, outer up, outer end", Heard());

        MoveTo(200, 200);
        Assert.Equal("inner exit", Heard());
        outer.Visible = false;
        Step();
        Assert.Equal("outer exit", Heard());
        Assert.False(Screen.IsPointerOver);
    }

    [Fact]
    public void No_press_means_what_the_player_cannot_have_seen()
    {
        var first = new Button("First") { Clicked = () => _heard.Add("first") };
        var second = new Button("Second") { Clicked = () => _heard.Add("second") };
        var list = new Column { Place = Place.At(0, 0), Children = [first, second] };
        MoveTo(20, 20);
        Game.Root.Add(list);
        Step();
        Tap();
        Assert.Equal("", Heard());
        See();
        Tap();
        Assert.Equal("first", Heard());

        // The row below comes to lie under the resting pointer, late enough for a double click not to matter.
        Step(Pointer.ClickPause);
        first.Visible = false;
        Step(0.1);
        Step(0.1);
        Tap();
        Assert.Equal("", Heard());
        Step(0.3);
        Tap();
        Assert.Equal("second", Heard());

        // The list turns into another question while the mouse button is down.
        Step(Pointer.ClickPause);
        Press();
        list.MarkFresh();
        Release();
        Assert.Equal("", Heard());

        static void Tap()
        {
            Press();
            Release();
        }
    }

    [Fact]
    public void An_arrow_hears_each_quick_click_though_its_list_is_veiled_after_each()
    {
        var page = 0;
        var veil = new Plate { TakesPointer = true, Visible = false, Size = (100, 100), Place = Place.At(0, 0) };
        var arrow = new Button("Next")
        {
            CountsEach = true, Place = Place.At(0, 0),
            Clicked = () =>
            {
                page++;
                veil.Visible = true;
            },
        };
        Show(new Stack { Children = [arrow, veil] });
        MoveTo(arrow);
        for (var click = 0; click < 3; click++)
        {
            Press();
            Release();
            Step(0.1);
            veil.Visible = false;
            Step(0.1);
        }
        Assert.Equal(3, page);
    }

    [Fact]
    public void What_is_covered_for_a_moment_takes_the_next_click()
    {
        var veil = new Plate { TakesPointer = true, Visible = false, Size = (100, 100), Place = Place.At(0, 0) };
        var button = new Button("Claim") { Place = Place.At(0, 0), Clicked = () => _heard.Add("click") };
        Show(new Stack { Children = [button, veil] });
        MoveTo(button);
        // What is covered for longer has to be seen anew before it takes a click.
        foreach (var (time, heard) in new[] { (0.1, "click"), (0.2, "") })
        {
            Step(Pointer.ClickPause);
            veil.Visible = true;
            Step(0.01);
            Step(time);
            veil.Visible = false;
            Step(0.01);
            Press();
            Release();
            Assert.Equal(heard, Heard());
        }
    }

    [Fact]
    public void Only_what_blocks_the_pointer_is_found()
    {
        var clicks = 0;
        var button = new Button("Below") { Place = Place.At(0, 0), Size = (200, 100), Clicked = () => clicks++ };
        var cover = new Canvas { Place = Place.At(0, 0), Size = (200, 100), Children = [new Plate()] };
        Show(new Stack { Children = [button, cover] });

        Click(button);
        Assert.Equal(0, clicks);
        cover.BlocksPointer = false;
        // From this frame on the player can see the button. It takes a press only after a while.
        Step();
        Step(Pointer.ClickPause);
        Click(button);
        Assert.Equal(1, clicks);
        button.Parent!.Interactable = false;
        Click(button);
        Assert.Equal(1, clicks);
        Assert.True(Screen.IsPointerOver);
    }

    [Fact]
    public void The_world_is_not_meant_by_a_press_that_an_element_took_or_closed()
    {
        var box = Box(0, new Presses("box", _heard));
        Show(new Stack { Children = [box] });
        MoveTo(50, 50);
        Press();
        MoveTo(300, 300);
        Assert.True(Screen.IsPointerOver);
        Release();
        Assert.False(Screen.IsPointerOver);

        Step(1);
        MoveTo(50, 50);
        Press();
        Release();
        box.Visible = false;
        // The second of two quick presses still means the box that the first one closed.
        Press();
        Assert.True(Screen.IsPointerOver);
        Release();
        Step(Pointer.ClickPause);
        Press();
        Assert.False(Screen.IsPointerOver);
    }

    [Fact]
    public void Hits_follow_movement_scale_and_turn()
    {
        var turned = new Plate { Size = (100, 100), Place = Place.At(100, 100), Turn = 45 };
        var moved = new Canvas { Size = (400, 400), Place = Place.At(0, 0), Children = [turned] };
        Show(new Stack { Children = [moved] });

        Assert.Null(Screen.Hit(new(104, 104)));
        Assert.Same(turned, Screen.Hit(new(150, 85)));
        moved.Offset = new(500, 0);
        moved.Scale = 2;
        Step();
        // The element is scaled around its middle at 200, 200.
        Assert.Same(turned, Screen.Hit(new(600, 100)));
        Assert.Null(Screen.Hit(new(150, 150)));
        Assert.Equal(50, turned.FromScreen(new(600, 100)).X, 0.01);
    }
}
