using SkiaSharp;
using Talveria.Engine;

namespace Talveria.Tests.Engine;

public sealed class UiDrawingTests : UiFixture
{
    [Fact]
    public void Only_what_changed_is_drawn_again()
    {
        var label = new Label("one") { Place = Place.At(20, 20), Width = 100, Lines = 1 };
        var window = new Canvas { Place = Place.At(100, 100), Size = (600, 400), Children = [new Plate { Fill = new Color(255, 0, 0) }, label] };
        Show(new Stack { Children = [window] });
        Picture().Dispose();
        Assert.True(Drawn() >= 600 * 400);

        Step();
        window.Offset = new(50, 0);
        window.Alpha = 0.5f;
        Step();
        using (var moved = Picture())
        {
            Assert.Equal(0, Drawn());
            Assert.Equal(128, moved.GetPixel(700, 300).Red, 1d);
            Assert.Equal(0, moved.GetPixel(120, 300).Red);
        }
        label.Text = "two";
        Step();
        Picture().Dispose();
        Assert.InRange(Drawn(), 100, 110 * 40);
    }

    [Fact]
    public void A_part_drawn_again_looks_like_the_whole()
    {
        var row = new Row { Gap = 7, Padding = 5, Children = [new Button("One"), new Button("Two") { Kind = ButtonKind.Primary }, new Label("three")] };
        Show(new Plate { Place = Place.At(31, 17), Fill = Theme.InkHigh, FillBottom = Theme.Ink, Border = Theme.Line, Corner = 6, Shadow = Shadow.Large, Children = [row] });
        Picture().Dispose();
        var button = (Button)row.Children[0];
        MoveTo(button);
        Step(1);
        Picture().Dispose();
        MoveTo(900, 900);
        button.Text = "Three";
        Step(1);
        using var parts = Picture();
        Screen.Refresh();
        Step();
        using var whole = Picture();
        var (before, after) = (parts.Bytes, whole.Bytes);
        var different = 0;
        for (var i = 0; i < before.Length; i++)
            if (Math.Abs(before[i] - after[i]) > 2) different++;
        Assert.Equal(0, different);
    }

    [Fact]
    public void What_is_switched_off_keeps_its_place_but_is_not_seen()
    {
        var inner = new Plate { Fill = new(0, 255, 0), Size = (50, 50), Place = Place.At(0, 0), Corner = 0 };
        var outer = new Plate { Fill = new(255, 0, 0), Size = (100, 100), Place = Place.At(0, 0), Corner = 0, Children = [inner] };
        var canvas = new Canvas { Place = Place.At(0, 0), Children = [outer] };
        Show(new Stack { Children = [canvas] });
        Assert.Equal("lime red", Seen());
        outer.Enabled = false;
        Step();
        Assert.Equal("lime black", Seen());
        Assert.Null(Screen.Hit(new(75, 75)));
        canvas.Enabled = false;
        Step();
        Assert.Equal("black black", Seen());
        Assert.Null(Screen.Hit(new(25, 25)));
        canvas.Enabled = outer.Enabled = true;
        Step();
        Assert.Equal("lime red", Seen());
        canvas.Destroy();
        Step();
        Assert.Equal("black black", Seen());

        string Seen()
        {
            using var picture = Picture();
            return $"{Name(picture.GetPixel(25, 25))} {Name(picture.GetPixel(75, 75))}";
        }

        static string Name(SKColor color) => color == SKColors.Red ? "red" : color == SKColors.Lime ? "lime" : color == SKColors.Black ? "black" : color.ToString();
    }

    static long s_before;

    static long Drawn()
    {
        var drawn = Screen.PixelsDrawn - s_before;
        s_before = Screen.PixelsDrawn;
        return drawn;
    }
}
