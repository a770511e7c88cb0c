/*
 * Shows single controls on a test screen and works them as a player would, with the pointer and
 * keys of the fixture, then checks values, recorded callbacks, boxes or captured pixels. Time
 * passes only through Step, and much depends on it: layout, animations, the end of a double click
 * and the moment in which new lists and rows ignore presses. That is why many tests wait between
 * two clicks, and why leaving out such a wait changes what the second click means.
 */
namespace Talveria.Tests.Engine;

public sealed class ControlTests : UiFixture
{
    [Fact]
    public void Only_one_toggle_of_a_group_is_on()
    {
        var changes = new List<string>();
        var group = new ToggleGroup();
        Toggle Make(string name) => new CheckBox(name) { Changed = on => changes.Add($"{name} {on}") };
        Toggle a = Make("a"), b = Make("b"), c = Make("c");
        // The second toggle sits in a row of its own, so the group has to reach beyond the direct
        // children of its column.
        Show(new Column { Place = Place.At(0, 0), With = [group], Children = [a, new Row { Children = [b] }, c] });

        Click(a);
        Click(b);
        // Without the wait, the next click would count as the second half of a double click. As it
        // is, it hits a toggle that is already on, and the group keeps it on without a report.
        Step(Pointer.DoubleClickTime);
        Click(b);
        Assert.Equal(["a True", "a False", "b True"], changes);
        Assert.Same(b, group.Active);

        changes.Clear();
        // The toggle that was on goes off too, and that must stay just as silent.
        c.SetSilently(true);
        Assert.Empty(changes);
        Assert.Same(c, group.Active);
        // Now the same click on the active toggle may turn it off and leave the group empty.
        group.AllowsNone = true;
        Click(c);
        Assert.Null(group.Active);
    }

    /// <summary>
    /// Two quick clicks and a late one: the pair counts as one by default, which gives 2, while a
    /// button that allows rapid clicks gets all 3.
    /// </summary>
    [Theory]
    [InlineData(false, 2)]
    [InlineData(true, 3)]
    public void A_double_click_counts_once_unless_the_button_counts_each_click(bool countsEach, int expected)
    {
        var clicks = 0;
        var button = Show(new Button("Upgrade") { Place = Place.At(0, 0), AllowsRapidClicks = countsEach, Clicked = () => clicks++ });
        Click(button);
        Click(button);
        Step(Pointer.DoubleClickTime);
        Click(button);
        Assert.Equal(expected, clicks);
    }

    [Fact]
    public void A_double_click_does_not_close_the_menu_that_its_first_click_opened()
    {
        // Declared before it is assigned because the click handler refers to the button itself.
        Button button = null!;
        button = Show(new Button("Menu") { Place = Place.At(0, 0), Clicked = () => Overlay.Open(new Plate { Size = (60, 60) }, button) });
        Click(button);
        // A shift of two units, as a hand makes it, must still leave this press a part of the
        // double click.
        MoveTo(button.ScreenBox.MidX + 2, button.ScreenBox.MidY);
        Press();
        Release();
        Assert.True(Overlay.IsOpen);
        Step(Pointer.DoubleClickTime);
        Press();
        Release();
        Assert.False(Overlay.IsOpen);
    }

    [Fact]
    public void An_overlay_closes_when_the_scene_changes()
    {
        var button = new Button("Menu");
        Game.ChangeScene(() => new Node("First"));
        // The button is placed in the first scene, so the overlay belongs to something that goes
        // away with that scene.
        Overlay.Open(new Plate { Size = (60, 60) }, Game.Scene!.Add(button));
        Game.Step(0.1);
        Assert.True(Overlay.IsOpen);
        Game.ChangeScene(() => new Node("Second"));
        Game.Step(0.1);
        Assert.False(Overlay.IsOpen);
    }

    /// <summary>
    /// A row that counts how often its kind is constructed. Its label is null until Layout has run,
    /// so Show and Text may only be used after that.
    /// </summary>
    sealed class Line : Composite, IRow<string>
    {
        /// <summary>
        /// Static and thus shared between tests: whoever reads it has to set it to 0 first.
        /// </summary>
        public static int Created;
        Label _text = null!;

        public Line() => Created++;
        protected override Element Layout() => _text = new Label { Height = 30 };
        public void Show(string model) => _text.Text = model;
        public string Text => _text.Text;
    }

    [Fact]
    public void Rows_are_reused()
    {
        Line.Created = 0;
        // The first Fill needs three rows and the later calls get by with them: e f, then f, then
        // f g, then h f g.
        var rows = Show(new Rows<string>(_ => new Line()));
        rows.Fill(["a", "b", "c"]);
        rows.Fill(["d"]);
        rows.Fill(["e", "f"]);
        rows.RemoveAt(0);
        rows.Append("g");
        rows.Insert(0, "h");
        Assert.Equal(3, Line.Created);
        Assert.Equal("h f g", string.Join(" ", rows.Children.Select(row => ((Line)row).Text)));
    }

    /// <summary>
    /// The key decides, not the text. With id 1 the row is still the same thing and the click
    /// counts, while id 2 puts something else under the pointer. Both are tried with the change
    /// before the press and between press and release.
    /// </summary>
    [Theory]
    [InlineData(1, false, "1 b")]
    [InlineData(1, true, "1 b")]
    [InlineData(2, false, "")]
    [InlineData(2, true, "")]
    public void A_click_on_a_row_whose_key_has_just_changed_is_ignored(int id, bool isPressedBefore, string expected)
    {
        var clicked = "";
        var rows = Show(new Rows<(int Id, string Name)>(Make) { Place = Place.At(100, 100), Key = static model => model.Id });
        rows.Fill([(1, "a")]);
        // Fresh rows ignore presses for a while, which would hide the effect that is tested here.
        AwaitClickable();
        MoveTo(rows.RowAt(0));
        if (isPressedBefore) Press();
        rows.Fill([(id, "b")]);
        if (!isPressedBefore)
        {
            Step();
            Press();
        }
        Release();
        Assert.Equal(expected, clicked);

        // The handler keeps the model that its button was made from, so "1 b" proves that the
        // button was made again for the new model.
        Button Make((int Id, string Name) model) => new(model.Name) { Clicked = () => clicked = $"{model.Id} {model.Name}" };
    }

    [Fact]
    public void A_long_list_creates_only_the_visible_rows()
    {
        Line.Created = 0;
        // Ten rows of 30 units fill the height of 300. The upper bounds leave room for a few spare
        // ones.
        var list = Show(new VirtualList<string>(_ => new Line()) { Size = (200, 300), Place = Place.At(0, 0), SticksToEnd = true });
        list.Fill(Enumerable.Range(0, 5000).Select(i => $"{i}"));
        Step();
        Assert.InRange(Line.Created, 10, 20);

        // The jump puts the row at the top edge and must reuse the rows at hand, so at most 25
        // have been created by then.
        list.GoTo(2500);
        Step();
        Assert.Equal("2500", ((Line)list.RowAt(2500)!).Text);
        Assert.Equal(list.Box.Top, list.RowAt(2500)!.Box.Top, 0.01);
        Assert.InRange(Line.Created, 10, 25);
        // Removing 100 rows above the view moves the row "2500" to index 2400, but it must not
        // move on the screen.
        list.RemoveAt(0, 100);
        Step();
        Assert.Equal("2500", ((Line)list.RowAt(2400)!).Text);
        Assert.Equal(list.Box.Top, list.RowAt(2400)!.Box.Top, 0.01);

        list.ScrollToEnd();
        Step();
        // Of 4900 rows 4800 remain, so the appended one has index 4800. As the list was at its
        // end, it has to follow to the new one.
        list.RemoveAt(0, 100);
        list.Append("last");
        Step();
        Assert.Equal(list.Box.Bottom, list.RowAt(4800)!.Box.Bottom, 0.01);
        // Takes out the row just before the last, which thereby moves from 4800 to 4799.
        list.RemoveAt(4799);
        Step();
        Assert.Equal("last", ((Line)list.RowAt(4799)!).Text);
    }

    [Fact]
    public void A_list_stays_scrolled_to_its_end_with_rows_of_any_height()
    {
        var list = Show(new VirtualList<int>(static height => new Plate { Height = height })
        {
            Size = (200, 50), Place = Place.At(0, 0), SticksToEnd = true, EstimatedRowHeight = 15,
        });
        for (var count = 5; count < 30; count++)
        {
            // The heights repeat as 10, 28, 46, 19 and 37, none of which equals the estimate of
            // 15. The list must find its true end within a single step all the same.
            list.Fill(Enumerable.Range(0, count).Select(static i => 10 + i * 7 % 5 * 9));
            Step();
            Assert.True(list.IsAtEnd, $"{count}");
        }
    }

    [Fact]
    public void A_list_scrolls_by_wheel_drag_and_scroll_bar()
    {
        const int RowHeight = 36, WheelStep = 2 * RowHeight;

        var buttons = Enumerable.Range(0, 30).Select(i => new Button($"{i}")).ToArray();
        var view = Show(new ScrollView { Size = (200, 360), Place = Place.At(0, 0), Children = buttons });
        // 30 rows of 36 units are 1080 high, which leaves 720 to scroll in a view of 360.
        Assert.Equal(30 * RowHeight - 360, view.MaxScroll);
        // Rows below the view cannot be hit.
        Assert.Null(Screen.Hit(new(100, 365)));
        MoveTo(100, 100);
        Game.Input.Scroll(-1);
        Step();
        Assert.Equal(WheelStep, view.Scroll);
        Assert.Equal(-WheelStep, buttons[0].Box.Top);

        // Dragging from 100 to 72 and on to 52 adds 28 and 20 to the 72 units of the wheel. The
        // first movement must count in full, although it is the one that turns the press into a
        // drag.
        Press();
        MoveTo(100, 72);
        MoveTo(100, 52);
        Release();
        Assert.Equal(WheelStep + 28 + 20, view.Scroll);
        view.ScrollToTop();
        Step();

        // The scroll bar is at the right edge.
        MoveTo(197, 10);
        Press();
        // A click with the right button must not end the drag.
        MoveTo(197, 60);
        Press(MouseButton.Right);
        Release(MouseButton.Right);
        // The pointer leaves the view at 360, yet the drag goes on and stops at the end of the
        // list.
        MoveTo(197, 400);
        Release();
        Assert.True(view.IsAtEnd);
    }

    [Fact]
    public void A_drop_down_closes_after_a_choice_or_a_press_elsewhere()
    {
        var chosen = new List<int>();
        var box = Show(new DropDown { Options = ["one", "two", "three"], Width = 200, Place = Place.At(50, 50), Changed = chosen.Add });
        Click(box);
        // A new list ignores presses for a moment, which is shorter than usual because the player opened it.
        Step(0.2);
        // The middle of the second row, below the box, a gap, the margin of the list, and the first row.
        MoveTo(100, 50 + 36 + 3 + 6 + 36 + 18);
        Press();
        Release();
        Assert.Equal([1], chosen);
        Assert.False(box.IsOpen || Overlay.IsOpen);

        // Keeps the click that reopens the box from being the second half of a double click.
        Step(Pointer.DoubleClickTime);
        Click(box);
        Assert.True(box.IsOpen);
        AwaitClickable();
        // A press far away from the list closes it and leaves the choice as it was.
        MoveTo(900, 900);
        Press();
        Release();
        Assert.False(box.IsOpen);
        Assert.Equal([1], chosen);
    }

    [Fact]
    public void Scrolling_a_drop_down_or_setting_an_invalid_index_chooses_nothing()
    {
        var chosen = new List<int>();
        var box = Show(new DropDown
        {
            Options = [.. Enumerable.Range(1, 20).Select(static i => (Caption)$"{i}")],
            Placeholder = "Any", Width = 200, Place = Place.At(50, 50), Changed = chosen.Add,
        });
        Assert.Equal(-1, box.Selected);
        Click(box);
        Step(0.2);
        MoveTo(100, 300);
        // Moving 100 units between press and release makes this a scroll, so the option under the
        // pointer is not chosen and the list stays open.
        Press();
        MoveTo(100, 200);
        Release();
        Assert.True(box.IsOpen);
        // There are 20 options, so 99 is ignored. A valid index set by code is reported like a
        // choice, whereas going back to -1 is not.
        box.Selected = 99;
        Assert.Empty(chosen);
        box.Selected = 3;
        box.Selected = -1;
        Assert.Equal([3], chosen);
    }

    [Fact]
    public void A_tab_shows_its_page_even_when_it_is_selected_silently()
    {
        var changes = new List<int>();
        Label first = new("First"), second = new("Second");
        Tab other;
        // The pages are siblings of the tabs, not their children, so a tab has to show and hide
        // its page through the Page reference.
        Show(new Column
        {
            Place = Place.At(0, 0),
            Children =
            [
                new Tabs { Changed = changes.Add, Children = [new Tab("a") { Value = true, Page = first }, other = new Tab("b") { Page = second }] },
                first, second,
            ],
        });
        Assert.Equal((true, false), (first.Visible, second.Visible));
        // Silence concerns the callback alone; the pages must still change places.
        other.SetSilently(true);
        Assert.Equal((false, true), (first.Visible, second.Visible));
        Assert.Empty(changes);
    }

    [Fact]
    public void A_number_input_stays_within_its_limits()
    {
        var input = Show(new NumberInput { Min = 5, Max = 120, Place = Place.At(0, 0), Value = 7 });
        var less = Screen.Find<Button>("NumberInput/_less")!;
        var more = Screen.Find<Button>("NumberInput/_more")!;
        var field = Screen.Find<TextField>("NumberInput/_field")!;
        // Starting at 7, the clicks lead to 6 and 5, and the third one has no effect.
        for (var i = 0; i < 3; i++) Click(less);
        Assert.Equal(5, input.Value);

        Click(field);
        Type("12");
        Assert.Equal(12, input.Value);
        // The field now reads 129, which is above the maximum. The last valid number stays in
        // force until Enter brings the input to the nearest limit, 120.
        Type("9");
        Assert.Equal((12, false), (input.Value, input.IsValid));
        PressKey(Key.Enter);
        Assert.Equal((120, true), (input.Value, input.IsValid));
        // Selects the whole text, so that the 1 replaces it and falls below the minimum of 5.
        PressKey(Key.A, Key.LeftControl);
        Type("1");
        PressKey(Key.Enter);
        Assert.Equal(5, input.Value);
        // Players who want the maximum hold down 9.
        PressKey(Key.A, Key.LeftControl);
        // The longest text that the field takes must still be read as a number and end at the
        // maximum.
        Type(new('9', NumberInput.MaxDigits));
        PressKey(Key.Enter);
        Assert.Equal(120, input.Value);
        input.Value = 5;

        // A held button repeats, and no faster if a click came before.
        MoveTo(more);
        Hold();
        Assert.InRange(input.Value, 10, 16);
        // The number of repeats in one hold, measured rather than fixed. With 8, the second round
        // would have to end at 5 + 8 + 1 + 8 = 22.
        var steps = input.Value - 5;
        Click(more);
        Hold();
        Assert.Equal(5 + steps + 1 + steps, input.Value);

        // A click on the field must also make typing replace the number that the buttons have left
        // there.
        Click(field);
        Type("50");
        Assert.Equal(50, input.Value);

        static void Hold()
        {
            Press();
            for (var i = 0; i < 50; i++) Step();
            Release();
        }
    }

    [Fact]
    public void A_click_on_a_disabled_button_corrects_an_invalid_number_but_does_not_count()
    {
        var clicks = 0;
        var add = new Button("Add") { Clicked = () => clicks++ };
        Show(new Row { Place = Place.At(0, 0), Children = [new NumberInput { Max = 20, ValidityChanged = isValid => add.Interactable = isValid }, add] });
        Click(Screen.Find<TextField>("NumberInput/_field")!);
        Type("99");
        // Pressing the button takes the field's input as finished, which corrects 99 and enables
        // the button. The click that caused this was made on a disabled button and must not count.
        Click(add);
        Assert.Equal((0, true), (clicks, add.IsUsable));
        Step(1);
        Click(add);
        Assert.Equal(1, clicks);
    }

    [Fact]
    public void Hiding_a_bar_ends_its_loss_animation()
    {
        // A pixel in the half that the bar loses.
        const int X = 300, Y = 32;

        var bar = Show(new Bar(BarFill.Health, 24) { Place = Place.At(20, 20), Width = 400, Value = 1 });
        bar.Value = 0.5f;
        // Hidden while the lost half is still fading. If the animation were only paused, it would
        // go on as soon as the bar is shown.
        bar.Visible = false;
        Step(1);
        bar.Visible = true;
        Step(1);
        using var shown = Capture();

        // Gives the same value without an animation, as the picture to compare with. The bar spans
        // 20 to 420, so X = 300 lies in the lost half.
        bar.SetAtOnce(0.5f);
        Step();
        using var plain = Capture();
        Assert.Equal(plain.GetPixel(X, Y), shown.GetPixel(X, Y));
    }

    [Fact]
    public void A_growing_bar_shows_no_loss()
    {
        var bar = Show(new Bar(BarFill.Health, 24) { Place = Place.At(20, 20), Width = 400, Value = 0.2f });
        using var before = Capture();
        bar.Value = 1;
        // Just after the start, the fill has not reached x = 400, which is at 95% of the bar. Any
        // change of that pixel would be a loss shown by mistake.
        Step(0.02);
        using var growing = Capture();
        Assert.Equal(before.GetPixel(400, 32), growing.GetPixel(400, 32));
    }

    /// <summary>
    /// After a crossing, the lower number must again be in Low. In the last two cases both thumbs
    /// lie on one spot, and the direction of the drag decides which of them moves.
    /// </summary>
    [Theory]
    [InlineData(2, 5, 2, 8, 5, 8)]
    [InlineData(2, 5, 5, 1, 1, 2)]
    [InlineData(10, 10, 10, 4, 4, 10)]
    [InlineData(6, 6, 6, 9, 6, 9)]
    public void The_thumbs_of_a_range_slider_can_be_dragged_past_each_other(float low, float high, float from, float to, float newLow, float newHigh)
    {
        var slider = Show(new RangeSlider { Max = 10, Interval = 1, Width = 214, Place = Place.At(0, 0) });
        slider.SetSilently(low, high);
        // PlaceOf turns a value into a position on the screen, so the test does not depend on the
        // margins of the slider.
        MoveTo(slider.PlaceOf(from), slider.ScreenBox.MidY);
        Press();
        MoveTo(slider.PlaceOf(to), slider.ScreenBox.MidY);
        Release();
        Assert.Equal((newLow, newHigh), (slider.Low, slider.Value));
    }

    [Fact]
    public void A_slider_follows_the_pointer()
    {
        // Ten steps of 20 units, between margins of 7.
        var slider = Show(new Slider { Max = 10, Interval = 1, Width = 214, Place = Place.At(0, 0) });
        // 52 / 20 = 2.6 is rounded to 3, and 161 / 20 = 8.05 below to 8. The second position is
        // far under the slider, which must not matter while the button is held.
        MoveTo(7 + 52, 12);
        Press();
        Assert.Equal(3, slider.Value);
        MoveTo(7 + 161, 400);
        Assert.Equal(8, slider.Value);
        Release();
        MoveTo(0, 400);
        Assert.Equal(8, slider.Value);
    }

    [Fact]
    public void A_panel_that_is_closed_right_after_opening_does_not_flash()
    {
        var panel = Show(new Canvas { Children = [new Plate()] });
        // Both calls come before any step, so no frame in between may show the panel.
        panel.Open();
        panel.Close();
        Step(0.02);
        Assert.Equal(0, panel.Alpha);
    }

    [Fact]
    public void A_panel_that_is_reopened_while_it_closes_stays_open()
    {
        var panel = Show(new Canvas { Children = [new Plate()] });
        panel.Close();
        Step(0.05);
        panel.Open();
        // Half a second is enough for either animation. The one that was interrupted must not hide
        // the panel when its time is up.
        for (var i = 0; i < 10; i++) Step(0.05);
        Assert.True(panel.Visible);
        Assert.Equal((1, 0), (panel.Alpha, panel.Offset.Y));
        panel.Close();
        for (var i = 0; i < 10; i++) Step(0.05);
        Assert.False(panel.Visible);
        // The hidden panel has its full alpha back, so it does not stay transparent from the
        // fading.
        Assert.Equal(1, panel.Alpha);
    }
}
