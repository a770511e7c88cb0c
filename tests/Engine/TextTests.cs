/*
 * Follows text from markup to drawn lines. Markup.Read splits a string into spans with a colour
 * and weight, TextBlock.Of breaks a string into lines for a look and a width, and Painter.Text
 * draws the block. Layout tests first measure a text without a limit and derive the limit or the
 * expected width from it, so they hold no fixed pixel widths for words.
 */
using SkiaSharp;

namespace Talveria.Tests.Engine;

public sealed class TextTests : UiFixture
{
    /// <summary>
    /// A tag disappears only if its name, value and nesting are valid. In
    /// "&lt;b&gt;x&lt;/i&gt;&lt;/b&gt;" the "&lt;/i&gt;" closes nothing and stays, while the pair
    /// around it goes.
    /// </summary>
    [Theory]
    [InlineData("a <b", "a <b")]
    [InlineData("a < b > c", "a < b > c")]
    [InlineData("<color=red>x</color>", "<color=red>x</color>")]
    [InlineData("<unknown>x", "<unknown>x")]
    [InlineData("x</b>", "x</b>")]
    [InlineData("<<i>x</i>", "<x")]
    [InlineData("<color=#FF0000>x<size=150%>y</size></color>z", "xyz")]
    [InlineData("<b>x</i></b>", "x</i>")]
    [InlineData("<size=99999%>x", "<size=99999%>x")]
    [InlineData("a<br>b", "a\nb")]
    [InlineData("<sprite=x>", "<sprite=x>")]
    [InlineData("<", "<")]
    [InlineData("<>", "<>")]
    public void Valid_tags_are_removed_and_everything_else_stays_text(string text, string shown)
    {
        var spans = new List<TextSpan>();
        Markup.Read(text, spans);
        Assert.Equal(shown, string.Concat(spans.Select(span => span.Text)));
    }

    [Fact]
    public void Tags_nest()
    {
        var spans = new List<TextSpan>();
        Markup.Read("<color=#FF000080>a<b>b<color=#00FF00>c</color>d</b></color>e", spans);
        // A closing tag restores the enclosing colour, so "d" is red again after the green "c". A
        // colour of six digits gets the opacity FF, and "e" has no colour, which leaves two spaces
        // in a row.
        Assert.Equal(["a #FF000080 False", "b #FF000080 True", "c #00FF00FF True", "d #FF000080 True", "e  False"],
            spans.Select(span => $"{span.Text} {span.Color} {span.Bold}"));
    }

    [Theory]
    [InlineData("one two three", 2, 1)]
    [InlineData("one\ntwo\r\nthree", 2, 3)]
    [InlineData("Wiiiiiiiiiiiiiiiiiiiiiiiiiiiiiiiiiiiiiiiiiiiiiiiiiiide", 0.3f, 4)]
    [InlineData("海が去った国へようこそ海が去った国へようこそ", 0.3f, 4)]
    public void Text_wraps_at_spaces_and_line_breaks_or_inside_overlong_words(string text, float fraction, int lines)
    {
        // The width is relative to that of the whole text, because fonts differ between machines.
        var width = fraction * TextBlock.Of(text, Look.Text).Width;
        var block = TextBlock.Of(text, Look.Text, width);
        // At 0.3 of its width a text needs at least 1 / 0.3 = 3.33, thus four lines. One more is
        // allowed because lines are rarely filled completely.
        Assert.InRange(block.Lines, lines, lines + 1);
        Assert.True(block.Width <= width + 0.5f);
    }

    /// <summary>In names, letters are serif but digits are not.</summary>
    [Fact]
    public void A_word_in_two_fonts_is_not_split()
    {
        var whole = TextBlock.Of("The Ebbwind+11", Look.Name);
        var broken = TextBlock.Of("The Ebbwind+11", Look.Name, whole.Width - 5);
        var word = TextBlock.Of("Ebbwind+11", Look.Name);
        // A break where the font changes would leave "The Ebbwind" as the widest line. The width
        // of the whole word shows that only "The" stays on the first line.
        Assert.Equal(2, broken.Lines);
        Assert.Equal(word.Width, broken.Width, 1.5);
    }

    [Theory]
    [InlineData("lanternlight-moth", "lanternlight-")]
    [InlineData("i 1000 %", "1000 %")]
    public void A_line_may_end_after_a_hyphen_but_not_before_a_percent_sign(string text, string widest)
    {
        // Five pixels less than the full width force a break. The widest line then shows where it
        // fell: "i 1000 %" must become "i" and "1000 %", not "i 1000" and "%".
        var whole = TextBlock.Of(text, Look.Text);
        Assert.Equal(TextBlock.Of(widest, Look.Text).Width, TextBlock.Of(text, Look.Text, whole.Width - 5).Width, 1.5);
    }

    [Fact]
    public void Any_text_from_players_can_be_drawn()
    {
        // The fixed seed repeats the same texts in each run, so a failure can be reproduced.
        var random = new Random(7);
        // Joined at random, these pieces form complete and broken tags, whole and halved surrogate
        // pairs, and mixtures of writing directions, marks and control characters.
        string[] parts =
        [
            "<color=#", "<", ">", "</color>", "<size=9", "%>", "<b>", "\uD83D", "\uDE42", "\uD83D\uDE42", "\0", "\u202E",
            "\u0301", "مر", "語", "a", "i", " ", "\n", "\r", "\t", "0", "+", "<br>", "<indent=50%>", "<sprite=3>", "\uFFFF",
        ];
        var painter = new Painter();
        using var surface = SKSurface.Create(new SKImageInfo(300, 100));
        painter.Begin(surface.Canvas, 1);
        for (var i = 0; i < 3000; i++)
        {
            var text = string.Concat(Enumerable.Range(0, random.Next(40)).Select(_ => parts[random.Next(parts.Length)]));
            var width = random.Next(4) switch { 0 => 0, 1 => 1, 2 => 80, _ => float.PositiveInfinity };
            var block = TextBlock.Of(text, random.Next(2) == 0 ? Look.Text : Look.Name, width, random.Next(3));
            painter.Text(block, 0, 0, Color.White);
            // An infinite width limit must not end up in the size of the block. The text is the
            // message of a failure.
            Assert.True(float.IsFinite(block.Width) && float.IsFinite(block.Height), text);
        }
        // One word of 50,000 letters has no space to wrap at, so it must be broken inside.
        Assert.True(TextBlock.Of(new string('x', 50000), Look.Text, 200).Lines > 100);
    }
}
