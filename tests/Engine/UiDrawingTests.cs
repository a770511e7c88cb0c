/*
 * Checks that the screen shows the right picture after changes and redraws little more than it
 * must. A test builds a tree with Show, changes it, lets a frame pass with Step and then reads
 * pixels from Capture. Many compare that picture with a second one taken after Screen.Refresh,
 * which stands for a full redraw. A Capture whose picture is discarded brings the drawing up to
 * date before the next change. Drawn measures the pixels painted between two of its calls, so an
 * extra call resets the count.
 */
using SkiaSharp;

namespace Talveria.Tests.Engine;

public sealed class UiDrawingTests : UiFixture
{
    [Fact]
    public void Only_changed_areas_are_redrawn()
    {
        var label = new Label("one") { Place = Place.At(20, 20), Width = 100, Lines = 1 };
        var window = new Canvas { Place = Place.At(100, 100), Size = (600, 400), Children = [new Plate { Fill = new Color(255, 0, 0) }, label] };
        Show(new Stack { Children = [window] });
        Capture().Dispose();
        // The first drawing covers at least the window. This call also sets the count back for the
        // check after the move.
        Assert.True(Drawn() >= 600 * 400);

        Step();
        window.Offset = new(50, 0);
        window.Alpha = 0.5f;
        Step();
        using (var moved = Capture())
        {
            // Moving and fading a layer reuses its painted picture, so no pixel is painted again.
            Assert.Equal(0, Drawn());
            // The window now reaches from x = 150 to 750, so 700 lies inside only since the move.
            // Red at half opacity over black gives 255 / 2, about 128.
            Assert.Equal(128, moved.GetPixel(700, 300).Red, 1d);
            // x = 120 was inside the window before the move and must be cleared now.
            Assert.Equal(0, moved.GetPixel(120, 300).Red);
        }
        label.Text = "two";
        Step();
        Capture().Dispose();
        // The label is 100 wide and one line high, plus a margin for overhanging letters.
        Assert.InRange(Drawn(), 100, 110 * 40);
    }

    [Theory, InlineData(0f, false, true), InlineData(.5f, true, true), InlineData(1f, true, false)]
    public void A_list_fades_out_only_at_edges_beyond_which_it_continues(float position, bool fadesAbove, bool fadesBelow)
    {
        var list = new ScrollView { Place = Place.At(0, 0), Size = (200, 200), Children = [new Plate { Height = 600, Fill = new Color(255, 0, 0) }] };
        Show(new Canvas { Place = Place.At(100, 100), Size = (200, 200), Children = [new Plate { Fill = new Color(0, 0, 255) }, list] });
        // The content is 600 high in a view of 200, so 0.5 scrolls by 200 of 400 and leaves
        // content hidden on both sides.
        list.Position = position;
        Step();
        using var picture = Capture();
        Assert.Equal(SKColors.Red, picture.GetPixel(150, 200));
        // The list covers y = 100 to 300. Just inside a fading edge, the blue plate behind the
        // list shines through.
        Assert.Equal((fadesAbove, fadesBelow), (picture.GetPixel(150, 101).Blue > 200, picture.GetPixel(150, 298).Blue > 200));
    }

    /// <summary>Paints large layers in the background, as in a real window, but always in time for the next frame.</summary>
    void PaintInBackground()
    {
        Device.IsLive = true;
        Background.RunsOnMainThread = true;
    }

    [Fact]
    public void A_window_that_fades_in_is_painted_in_the_background_and_loses_no_change()
    {
        PaintInBackground();
        var mark = new Plate { Place = Place.At(20, 20), Size = (40, 40), Fill = new Color(0, 0, 255) };
        var window = Show(new Canvas
        {
            Place = Place.At(100, 100), Size = (600, 400), Alpha = 0.1f, Children = [new Plate { Fill = new Color(255, 0, 0) }, mark],
        });
        Capture().Dispose();
        // The first painting of the window was left to the background, so this frame has drawn
        // nothing itself.
        Assert.Equal(0, Drawn());

        window.Alpha = 1;
        // This change comes before the first painting has been shown. The pixel at 140, 140 lies
        // in the mark, which covers 120 to 160, and must already be green.
        mark.Fill = new Color(0, 255, 0);
        Step();
        using var picture = Capture();
        Assert.Equal((SKColors.Red, SKColors.Lime), (picture.GetPixel(600, 400), picture.GetPixel(140, 140)));

        // A large change appears one frame late, together with a small change made in that frame.
        mark.Size = (560, 360);
        Step();
        // The mark now covers 600, 400 too, but the old picture stays until the new one is
        // painted.
        using (var old = Capture()) Assert.Equal(SKColors.Red, old.GetPixel(600, 400));
        // Added while the large change is still pending. It covers 130 to 150 on the screen, so
        // 140, 140 must turn blue in the same frame in which 600, 400 turns green.
        window.Add(new Plate { Place = Place.At(30, 30), Size = (20, 20), Fill = new Color(0, 0, 255) });
        Step();
        using var changed = Capture();
        Assert.Equal((SKColors.Lime, SKColors.Blue), (changed.GetPixel(600, 400), changed.GetPixel(140, 140)));
    }

    [Fact]
    public void A_large_change_right_after_a_window_opens_is_painted_in_the_background_too()
    {
        PaintInBackground();
        var page = new Plate { Fill = new Color(255, 0, 0) };
        var window = Show(new Canvas { Place = Place.At(100, 100), Size = (600, 400), Alpha = 0.1f, Children = [page] });
        Capture().Dispose();

        window.Alpha = 1;
        page.Fill = new Color(0, 255, 0);
        // The first frame still shows the page as it was when the window opened, and the second
        // shows its new colour.
        foreach (var color in (SKColor[])[SKColors.Red, SKColors.Lime])
        {
            Step();
            using var picture = Capture();
            Assert.Equal(color, picture.GetPixel(600, 400));
        }
    }

    [Fact]
    public void A_partial_redraw_looks_like_a_full_one()
    {
        var row = new Row { Gap = 7, Padding = 5, Children = [new Button("One"), new Button("Two") { Kind = ButtonKind.Primary }, new Label("three")] };
        // Gradient, border, rounded corners and shadow all lie around or behind the button, so a
        // partial redraw has to restore them without a visible seam.
        Show(new Plate
        {
            Place = Place.At(31, 17), Fill = Theme.InkHigh, FillBottom = Theme.Ink,
            Border = Theme.Line, Corner = 6, Shadow = Shadow.Large, Children = [row],
        });
        Capture().Dispose();
        var button = (Button)row.Children[0];
        // Draws the button under the pointer first, so that the next redraw has to remove that
        // state and show the new text together.
        MoveTo(button);
        Step(1);
        Capture().Dispose();
        MoveTo(900, 900);
        button.Text = "Three";
        Step(1);
        using var partial = Capture();
        Screen.Refresh();
        Step();
        using var full = Capture();

        var before = partial.Bytes;
        var after = full.Bytes;
        var different = 0;
        // Each byte is one colour channel. A difference of up to 2 is accepted as rounding.
        for (var i = 0; i < before.Length; i++)
            if (Math.Abs(before[i] - after[i]) > 2) different++;
        Assert.Equal(0, different);
    }

    [Theory, InlineData(false), InlineData(true)]
    public void An_animated_bar_is_redrawn_in_slices_and_looks_like_a_full_redraw(bool isHorizontal)
    {
        var fill = BarFill.Health with { IsHorizontal = isHorizontal };
        var bar = Show(new Bar(fill, 24) { Place = Place.At(20, 20), Width = 400, Text = "51 / 134", Value = 1 });
        // Starting from a full bar, the values fall and rise in turn and include both ends, full
        // and empty.
        foreach (var value in (float[])[0.2f, 1, 0.6f, 0, 0.3f])
        {
            bar.Value = value;
            // 18 frames of 0.045 seconds give each value about 0.8 seconds to animate.
            for (var frame = 0; frame < 18; frame++)
            {
                Step(0.045);
                // Discards what was counted so far, including the forced redraw below, so that the
                // next call counts this capture alone.
                Drawn();
                using var partial = Capture();
                // Only slices are redrawn while the lost part shrinks between the rounded ends.
                var isSliced = value == 0.6f && frame is > 7 and < 14;
                // Half of the bar's 400 × 24 pixels is 4800, so a redraw of the whole bar would
                // fail here.
                if (isSliced) Assert.InRange(Drawn(), 0, 400 * 24 / 2);
                // A full redraw in each frame would hide errors that build up over several partial
                // ones, so only every fourth frame is compared.
                if (frame % 4 != 1) continue;
                bar.Redraw();
                using var full = Capture();
                AssertAlike(partial, full, 3);
            }
        }
    }

    [Theory, InlineData(1f, 300), InlineData(.5f, 300), InlineData(1f, 41)]
    public void Stamped_text_looks_like_normal_text(float alpha, float width)
    {
        // The label starts 5 pixels left of its clipping parent, and a parent 41 wide also cuts it
        // on the right, so clipped letters are compared as well.
        var label = new Label("8,107 Miss") { Look = Look.Critical, Alpha = alpha, Width = 300, Place = Place.At(-5, 3) };
        Show(new Stack { Place = Place.At(20, 20), Size = (width, 30), ClipsChildren = true, Children = [new Plate { Fill = Theme.Amber }, label] });
        using var normal = Capture();
        // Only the flag differs from the first look, so a larger difference between the pictures
        // comes from stamping.
        label.Look = Look.Critical with { IsStamped = true };
        Step();
        using var stamped = Capture();
        AssertAlike(normal, stamped, 8);
    }

    /// <summary>Compares two images in the area where the callers draw.</summary>
    /// <param name="tolerance">The largest allowed difference of a colour channel.</param>
    static void AssertAlike(SKBitmap one, SKBitmap other, int tolerance)
    {
        for (var y = 0; y < 60; y++)
            for (var x = 0; x < 440; x++)
            {
                var a = one.GetPixel(x, y);
                var b = other.GetPixel(x, y);
                // The channel that differs most decides, and opacity is not compared.
                var difference = Math.Max(Math.Abs(a.Red - b.Red), Math.Max(Math.Abs(a.Green - b.Green), Math.Abs(a.Blue - b.Blue)));
                if (difference > tolerance) Assert.Fail($"{a} is not {b} at {x}, {y}.");
            }
    }

    [Theory, InlineData(3), InlineData(41)]
    public void Layers_are_stacked_by_order_and_then_by_position_in_the_tree(int seed)
    {
        var random = new Random(seed);
        List<Node> nodes = [.. Enumerable.Range(0, 5).Select(static _ => Game.Root.Add(new Node()))];
        // Kept apart because the list grows in the next loop. Only the five plain nodes serve as
        // first parents, so the twelve layers are spread evenly over them.
        var parentCount = nodes.Count;
        for (var i = 0; i < 12; i++) nodes.Add(nodes[i % parentCount].Add(new Stack { OwnLayer = true, TakesPointer = true }).Node);
        for (var round = 0; round < 300; round++)
        {
            // Makes one to four changes before a frame, so that several can affect the same layer.
            for (var i = random.Next(4); i >= 0; i--)
            {
                var node = nodes[random.Next(nodes.Count)];
                var other = nodes[random.Next(nodes.Count)];
                switch (random.Next(6))
                {
                    case 0: node.Active = random.Next(4) > 0; break;
                    case 1: node.SiblingIndex = random.Next(3); break;
                    // Plain nodes have no element, and for them the assignment is skipped.
                    case 2: node.Get<Element>()?.Order = random.Next(2); break;
                    case 3: node.SetParent(Game.Root); break;
                    case > 3 when MayHold(other, node): node.SetParent(other); break;
                }
            }
            Step();
            // The expected layer is worked out from the tree alone, starting with the elements
            // that have no parent element. If no layer is on, both sides must be null.
            Assert.Same(Topmost(Game.Root.All<Element>().Where(static layer => layer.Parent is null)), Screen.Hit(new(50, 50)));
        }

        // An element may have a plain node as its parent, but not the other way round.
        static bool MayHold(Node parent, Node child) =>
            !parent.IsSameOrBelow(child) && (child.Get<Element>() is not null || parent.Get<Element>() is null);

        static Element? Topmost(IEnumerable<Element> layers)
        {
            // OrderBy is stable, so layers of equal order stay in tree order and the last one is
            // on top. With the orders 1, 0, 1 the third layer wins.
            var top = layers.Where(static layer => layer.IsOn).OrderBy(static layer => layer.Order).LastOrDefault();
            // A child lies above its parent, but its order counts only among its siblings and
            // cannot lift it over a layer that covers the parent.
            return top is null ? null : Topmost(top.Children) ?? top;
        }
    }

    [Fact]
    public void A_slot_shown_again_right_after_its_cooldown_stops_glowing()
    {
        var slot = Show(new Slot { Place = Place.At(20, 20) });
        using var before = Capture();
        slot.CoolDown(1);
        slot.Visible = false;
        // The cooldown of one second ends while the slot is hidden, so its end is first drawn when
        // the slot is shown again.
        Step(1.1);
        slot.Visible = true;
        Step();
        Capture().Dispose();
        // Leaves time for a glow to fade. The picture must then equal the first one byte for byte.
        Step(1);
        using var after = Capture();
        Assert.Equal(before.Bytes, after.Bytes);
    }

    [Theory]
    [InlineData("a shadow is removed")]
    [InlineData("an element moves to another layer")]
    [InlineData("the lower of two elements moves to the top")]
    [InlineData("an element moves with the children that it clips")]
    [InlineData("a group is disabled")]
    [InlineData("a group gets a layer of its own")]
    [InlineData("an element changes under the outer border of another one")]
    public void Everything_affected_is_redrawn_when(string change)
    {
        // Keeps the pointer off the elements, so that hovering cannot change their look.
        Game.Input.MovePointer(new(-100, -100));
        var plate = new Plate { Place = Place.At(40, 40), Size = (80, 60), Fill = Theme.Good, Shadow = Shadow.Large };
        var lower = new Plate { Fill = Theme.Bad };
        var upper = new Plate { Fill = Theme.Teal };
        var both = new Stack { Place = Place.At(300, 40), Size = (80, 60), Children = [lower, upper] };
        var frame = new Stack { Place = Place.At(40, 200), Size = (80, 60), ClipsChildren = true, Children = [new Plate { Size = (200, 200), Fill = Theme.Amber }] };
        var button = new Button("Go") { Place = Place.At(500, 40), OwnLayer = true };
        // Covers x from 384, while the border of the next element reaches 8 pixels beyond its box
        // to 388. Redrawing this plate alone would erase the border in the 4 pixels they share.
        var beside = new Plate { Place = Place.At(384, 200), Size = (40, 60), Fill = Theme.Good };
        var bordered = new OuterBorder { Place = Place.At(300, 200), Size = (80, 60) };
        var group = new Stack { Size = (600, 300), Place = Place.At(0, 0), Children = [plate, both, frame, button, beside, bordered] };
        var other = new Canvas { Size = (600, 300), Place = Place.At(0, 400) };
        Show(new Stack { Children = [group, other] });
        Capture().Dispose();

        // The texts must match the InlineData exactly. Only the case of the group's own layer
        // reaches the last branch, and so would a misspelled or new text.
        if (change == "a shadow is removed") plate.Shadow = null;
        else if (change == "an element moves to another layer") other.Add(plate);
        else if (change == "the lower of two elements moves to the top") lower.Node.MoveToEnd();
        else if (change == "an element moves with the children that it clips") frame.Place = Place.At(160, 200);
        else if (change == "a group is disabled") group.Interactable = false;
        else if (change == "an element changes under the outer border of another one") beside.Fill = Theme.Bad;
        else group.OwnLayer = true;
        // Lets animations finish, so that both pictures show the same state of rest.
        Step(1);

        using var partial = Capture();
        Screen.Refresh();
        Step(1);
        using var full = Capture();
        Assert.Equal(full.Bytes, partial.Bytes);
    }

    /// <summary>
    /// Clips its children to its box but paints a border outside it. DrawOverflow and the grown
    /// border use the same 8 pixels and must change together, because the overflow tells how far
    /// the drawing goes beyond the box.
    /// </summary>
    sealed class OuterBorder : Stack
    {
        public OuterBorder() => ClipsChildren = true;

        protected override float DrawOverflow => 8;
        protected override void DrawOver(Painter painter) => painter.Border(Painter.Grow(Box, 8), Theme.Amber, width: 8);
    }

    /// <summary>Applies random changes to a tree of elements. Partial redraws must look like a full one.</summary>
    [Theory]
    [InlineData(1)]
    [InlineData(20)]
    [InlineData(55)]
    [InlineData(77)]
    public void Partial_redraws_show_every_change(int seed)
    {
        Game.Input.MovePointer(new(-100, -100));
        var random = new Random(seed);
        // The first element is the root of the whole tree. ChangeSomething never destroys it, so
        // there is always an element left to choose.
        var elements = new List<Element> { Show(new Stack()) };
        for (var round = 0; round < 12; round++)
        {
            // Twelve changes share one redraw, so they can overlap, undo each other or hit
            // elements that were only just added.
            for (var i = 0; i < 12; i++) ChangeSomething(random, elements);
            Step(1);
            using var partial = Capture();
            Screen.Refresh();
            Step(1);
            using var full = Capture();
            // A failure turns the byte index into a position, with four bytes per pixel and 1920
            // pixels per row: byte 7688 is pixel 1922, which is 2, 1.
            var before = partial.Bytes;
            var after = full.Bytes;
            // The edges of rotated elements are smoothed slightly differently in a partial redraw.
            for (var i = 0; i < before.Length; i++)
                if (Math.Abs(before[i] - after[i]) > 40) Assert.Fail($"Seed {seed}, round {round}: different at {i / 4 % 1920}, {i / 4 / 1920}.");
        }
    }

    static void ChangeSomething(Random random, List<Element> elements)
    {
        // Destroying an element can take others with it, so the list is cleaned before one is
        // picked.
        elements.RemoveAll(static element => element.IsDestroyed);
        var element = elements[random.Next(elements.Count)];
        // Six of the sixteen numbers add an element and only one destroys one, so the tree tends
        // to grow.
        switch (random.Next(16))
        {
            case < 6:
                var added = element.Add(random.Next(9) switch
                {
                    0 => new Row { Gap = 5, Padding = 4 },
                    1 => new Column { Gap = 3 },
                    2 => new Canvas { Size = (random.Next(100, 500), random.Next(100, 400)), Place = Place.At(random.Next(900), random.Next(600)) },
                    3 => new ScrollView { Size = (200, 150) },
                    4 => new Stack { ClipsChildren = true, Size = (150, 150), Place = Place.At(random.Next(500), random.Next(500)) },
                    5 => new Button("Press me") { Kind = (ButtonKind)random.Next(3) },
                    6 => new Label("Some text") { Look = Look.Name.OnScene },
                    7 => new Slot { CornerText = "+7", Rarity = Theme.Option },
                    _ => (Element)new Plate
                    {
                        Fill = new((byte)random.Next(256), 90, 60), Size = (random.Next(20, 200), random.Next(20, 200)),
                        Shadow = Shadow.Medium, Place = Place.At(random.Next(400), random.Next(400)),
                    },
                });
                // New elements can be chosen as parents later, which makes the tree deeper and
                // mixes kinds of containers.
                elements.Add(added);
                break;
            case 6: element.Visible = !element.Visible; break;
            // The upper bound of Next is exclusive, so the opacity is a quarter, a half, three
            // quarters or one and never zero.
            case 7: element.Alpha = random.Next(1, 5) / 4f; break;
            case 8: element.Offset = new(random.Next(-50, 50), random.Next(-50, 50)); break;
            case 9: element.Scale = random.Next(2, 5) / 3f; break;
            case 10: element.Rotation = random.Next(4) * 15; break;
            case 11: element.Enabled = !element.Enabled; break;
            case 12: element.Node.SiblingIndex = random.Next(3); break;
            case 13: element.Width = random.Next(50, 300); break;
            // Number 14 affects scroll views and labels only. For other elements the call changes
            // nothing.
            case 14 when element is ScrollView view: view.Scroll += 20; break;
            case 14 when element is Label label: label.Text += " more"; break;
            case 15 when element != elements[0]: element.Destroy(); break;
        }
    }

    [Fact]
    public void A_disabled_element_is_hidden_without_its_children_but_a_disabled_layer_with_them()
    {
        var inner = new Plate { Fill = new(0, 255, 0), Size = (50, 50), Place = Place.At(0, 0), Corner = 0 };
        var outer = new Plate { Fill = new(255, 0, 0), Size = (100, 100), Place = Place.At(0, 0), Corner = 0, Children = [inner] };
        var canvas = new Canvas { Place = Place.At(0, 0), Children = [outer] };
        Show(new Stack { Children = [canvas] });
        // Seen reads one point inside the inner plate and one that only the outer plate covers, so
        // "lime red" means that both are visible.
        Assert.Equal("lime red", Seen());

        outer.Enabled = false;
        Step();
        Assert.Equal("lime black", Seen());
        // The hidden outer plate must not catch the pointer either, although its child is still
        // shown.
        Assert.Null(Screen.Hit(new(75, 75)));

        canvas.Enabled = false;
        Step();
        Assert.Equal("black black", Seen());
        Assert.Null(Screen.Hit(new(25, 25)));

        // Both are switched on in one step, so the layer must return with the current state of its
        // content.
        outer.Enabled = true;
        canvas.Enabled = true;
        Step();
        Assert.Equal("lime red", Seen());

        canvas.Destroy();
        Step();
        Assert.Equal("black black", Seen());

        string Seen()
        {
            using var picture = Capture();
            return $"{Name(picture.GetPixel(25, 25))} {Name(picture.GetPixel(75, 75))}";
        }

        static string Name(SKColor color)
        {
            if (color == SKColors.Red) return "red";
            if (color == SKColors.Lime) return "lime";
            return color == SKColors.Black ? "black" : color.ToString();
        }
    }

    /// <summary>
    /// The counter is static and keeps running across tests, so counting starts from its value when
    /// this instance is created.
    /// </summary>
    long _lastPixelsDrawn = Screen.PixelsDrawn;

    /// <summary>Returns the number of pixels drawn since the last call.</summary>
    long Drawn()
    {
        var drawn = Screen.PixelsDrawn - _lastPixelsDrawn;
        _lastPixelsDrawn = Screen.PixelsDrawn;
        return drawn;
    }
}
