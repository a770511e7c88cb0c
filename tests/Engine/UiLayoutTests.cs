/*
 * Checks the layout by building small element trees, running frames and comparing the resulting
 * boxes with numbers worked out by hand. Show adds a tree and runs the first frames; after a later
 * change to an element or the screen, a test must call Step before it reads the boxes again. Boxes
 * are relative to the parent, so the expected texts do not depend on where the parent stands.
 */
namespace Talveria.Tests.Engine;

public sealed class UiLayoutTests : UiFixture
{
    /// <summary>
    /// NaN leaves a size to the layout: in a column 100 wide, Box(height: 20) becomes 100 wide.
    /// </summary>
    static Plate Box(float width = float.NaN, float height = float.NaN, float grow = 0) => new() { Width = width, Height = height, Grow = grow };

    /// <summary>The left, top, width and height of each child.</summary>
    static string Boxes(Element element) =>
        string.Join(" ", element.Children.Select(c => $"{c.Box.Left:0.#},{c.Box.Top:0.#},{c.Box.Width:0.#}x{c.Box.Height:0.#}"));

    [Fact]
    public void Rows_and_columns_divide_their_space_among_their_children()
    {
        // Padding leaves 300 of the 320 units. Two gaps and the fixed 80 leave 200, which the
        // growing children share 1:2 as 66.7 and 133.3. Each child is centred across the row, so
        // one that is 70 high in a row of 60 starts at -5.
        var row = Show(new Row { Size = (320, 60), Padding = (10, 5), Gap = 10, Children = [Box(80, 20), Box(grow: 1), Box(grow: 2, height: 70)] });
        Assert.Equal("10,20,80x20 100,30,66.7x0 176.7,-5,133.3x70", Boxes(row));

        // The children are 70 high in total. Spread.Between puts the remaining 130 into the two
        // spaces between them, 65 each, so the second child starts at 20 + 65 = 85.
        var column = Show(new Column
        {
            Size = (100, 200), Spread = Spread.Between,
            Children = [Box(height: 20), Box(40, 20), new Plate { Height = 30, Align = Align.End, Width = 50 }],
        });
        Assert.Equal("0,0,100x20 0,85,40x20 50,170,50x30", Boxes(column));

        // A hidden child takes neither space nor a gap.
        row.Children[0].Visible = false;
        // Now one gap is left, and the children share 290 units as 96.7 and 193.3.
        Step();
        Assert.Equal("10,30,96.7x0 116.7,-5,193.3x70", Boxes(row));
    }

    [Fact]
    public void Grids_wrap_and_each_row_is_as_high_as_its_tallest_cell()
    {
        // Two columns share 200 - 10 units, 95 each. The first row takes its height of 50 from the
        // second cell, so the next row starts at 50 + 10 = 60.
        var grid = Show(new Grid { Width = 200, Height = 300, Columns = 2, Gap = 10, Children = [Box(height: 20), Box(height: 50), Box(height: 30)] });
        Assert.Equal("0,0,95x50 105,0,95x50 0,60,95x30", Boxes(grid));
        // Without a column count, the width decides: three cells and two gaps need 192 of 200
        // units, and a fourth cell would not fit, so it wraps.
        var slots = Show(new Grid { Width = 200, Cell = (60, 60), Gap = 6, Children = [Box(), Box(), Box(), Box()] });
        Assert.Equal("0,0,60x60 66,0,60x60 132,0,60x60 0,66,60x60", Boxes(slots));
    }

    [Fact]
    public void Elements_keep_their_distance_from_their_corner_in_windows_of_any_shape()
    {
        // OnScreen takes a position on a 1920 by 1080 screen, while On takes the distance from the
        // corner: 1920 - 100 - 24 = 1796. The last plate has no place and is centred.
        var parts = new Stack
        {
            Children =
            [
                new Plate { Size = (240, 276), Place = Place.OnScreen(Corner.TopRight, 1656, 24) },
                new Plate { Size = (60, 60), Place = Place.OnScreen(Corner.Bottom, 492, 984) },
                new Plate { Size = (100, 50), Place = Place.On(Corner.BottomRight, 24, 24) },
                new Plate { Height = 6, Place = Place.Along(Corner.Bottom) },
                new Plate { Size = (100, 50) },
            ],
        };
        Show(parts);
        Assert.Equal("1656,24,240x276 492,984,60x60 1796,1006,100x50 0,1074,1920x6 910,515,100x50", Boxes(parts));
        // In units, a screen is at least 1920 by 1080.
        Screen.Resize(1600, 1200);
        Step();
        Assert.Equal("1656,24,240x276 492,1344,60x60 1796,1366,100x50 0,1434,1920x6 910,695,100x50", Boxes(parts));
        // The width grows by 480 units: parts on the right move by 480, and those at the bottom
        // centre by 240.
        Screen.Resize(2400, 1080);
        Step();
        Assert.Equal("2136,24,240x276 732,984,60x60 2276,1006,100x50 0,1074,2400x6 1150,515,100x50", Boxes(parts));
    }

    [Fact]
    public void The_height_of_text_depends_on_its_width()
    {
        var text = new Label("One two three four five six seven eight nine ten eleven twelve") { Grow = 1 };
        // The label grows into the 250 - 100 = 150 units beside the box, and its height must
        // follow from that width, not from the unwrapped text.
        Show(new Row { Width = 250, Place = Place.At(0, 0), Children = [Box(100, 10), text] });
        Assert.Equal(150, text.Box.Width, 0.01);
        Assert.True(text.Box.Height >= 3 * Look.Text.Line, $"{text.Box.Height}");
        text.Lines = 1;
        Step();
        Assert.Equal(Look.Text.Line, text.Box.Height, 0.01);
        Assert.True(text.IsTruncated);
    }

    [Fact]
    public void A_label_of_fixed_width_changes_its_height_with_its_text_and_look()
    {
        var text = new Label("A text that is longer than its line") { Width = 120, Lines = 2 };
        Show(new Column { Place = Place.At(0, 0), Children = [text, Box(10, 10)] });
        Assert.Equal(2 * Look.Text.Line, text.Box.Height, 0.01);
        text.Lines = 1;
        Step();
        Assert.Equal(Look.Text.Line, text.Box.Height, 0.01);
        // Lines is still 1, but a label that shrinks may use a second line.
        text.ShrinksToFit = true;
        Step();
        // Two lines at the smallest font size.
        Assert.Equal(34, text.Box.Height, 0.01);
        text.Text = "Short";
        Step();
        Assert.Equal(Look.Text.Line, text.Box.Height, 0.01);
        text.Look = Look.Title;
        Step();
        Assert.Equal(Look.Title.Line, text.Box.Height, 0.01);
    }

    [Fact]
    public void A_list_gets_its_final_width_in_the_frame_in_which_its_scroll_bar_appears()
    {
        // Four cells of 50 fill the maximum width of 200 exactly, in one row that needs no scroll
        // bar. A fifth starts a second row, and 100 units exceed the maximum height of 60, so the
        // bar appears and takes width from the cells.
        var cells = new Grid { Cell = (50, 50), Children = [Box(), Box(), Box(), Box()] };
        var list = new ScrollView { MaxWidth = 200, MaxHeight = 60, Children = [cells] };
        Show(new Row { Place = Place.At(0, 0), Children = [list] });
        Assert.Equal(200, list.Box.Width);
        cells.Add(Box());
        Step();
        // Only three cells fit beside the bar.
        Assert.Equal(3 * 50 + list.ScrollBarSpace, list.Box.Width);
    }

    /// <summary>The window is not a part of the sheet, so it must keep its own name.</summary>
    sealed class Sheet(Element window) : Composite
    {
        /// <summary>
        /// Using the parameter here makes C# keep it in a field of the sheet, although the element
        /// belongs outside.
        /// </summary>
        public Element Window => window;

        Button _send = null!;
        readonly Label[] _lines = [new("a"), new("b")];

        protected override Element Layout() => new Column { Children = [new Row { Children = [_send = new Button("Send")] }, .. _lines] };

        public Button Send => _send;
    }

    [Fact]
    public void Controls_are_named_after_the_field_that_holds_them()
    {
        var window = new Canvas { Name = "Window" };
        Game.Root.Add(window);
        // No frame runs before the path is read, so Layout must have set _send by the time Add
        // returns. The row and column around the button do not show in its path.
        var sheet = window.Add(new Sheet(window));
        Assert.Equal("Window/Sheet/_send", sheet.Send.Node.Path);
        Assert.Same(sheet.Send, Screen.Find<Button>("Sheet/_send"));
        // An element of an array gets the name of the field and its index, so _lines1 is the
        // second label.
        Assert.Equal("b", Screen.Find<Label>("Sheet/_lines1")!.Text);
    }
}
