/*
 * Plays keyboard and pointer input into text fields and checks the text, selection, focus and
 * clipboard that result. The constructor shows two fields in a column for each test, because xUnit
 * creates a new instance per test; tests of wrapping show a wider-ranging area of their own beside
 * them. A field has to get the focus, by a click or TakeFocus, before typed text reaches it.
 */
namespace Talveria.Tests.Engine;

public sealed class TextFieldTests : UiFixture
{
    readonly TextField _field, _second;

    public TextFieldTests()
    {
        _field = new() { Width = 300 };
        _second = new() { Width = 300, Limit = 4, Accepts = char.IsAsciiDigit };
        Show(new Column { Place = Place.At(0, 0), Gap = 6, Children = [_field, _second] });
    }

    [Theory, InlineData(20, 36, 1), InlineData(200, 20, 3)]
    public void A_field_too_small_for_a_single_letter_can_still_be_drawn(float width, float height, int lines)
    {
        Show(new TextField { Size = (width, height), Lines = lines, Text = "One\ntwo" });
        // Nothing is asserted: the test passes if layout and drawing throw no exception.
        Capture().Dispose();
    }

    [Fact]
    public void Keys_edit_a_text_as_a_player_expects()
    {
        Type("typed before the field has the focus");
        Click(_field);
        Assert.True(Focus.IsTyping);
        Type("left right");
        // Ctrl+Left jumps to the start of "right", so the next text lands between the two words.
        PressKey(Key.Left, Key.LeftControl);
        Type("and ");
        Assert.Equal("left and right", _field.Text);

        // The caret stands after "and ", so the selection reaches from there back to the start.
        // Cutting it leaves "right", and pasting at the end gives "rightleft and ".
        PressKey(Key.Home, Key.LeftShift);
        Assert.Equal("left and ", _field.Selection);
        PressKey(Key.X, Key.LeftControl);
        PressKey(Key.End);
        PressKey(Key.V, Key.LeftControl);
        Assert.Equal("rightleft and ", _field.Text);

        // Ctrl+Backspace removes "and " and leaves "rightleft ", so a plain Backspace is needed
        // for the remaining space.
        PressKey(Key.Backspace, Key.LeftControl);
        PressKey(Key.Backspace);
        Assert.Equal("rightleft", _field.Text);
        PressKey(Key.A, Key.LeftControl);
        // The typed text replaces the selection. The emoji takes two UTF-16 units, and one
        // Backspace must remove both.
        Type("🙂é");
        PressKey(Key.Left);
        PressKey(Key.Backspace);
        Assert.Equal("é", _field.Text);
    }

    [Fact]
    public void A_field_enforces_its_length_limit_and_allowed_characters()
    {
        var ended = "";
        _second.EditEnded = text => ended = text;
        Click(_field);
        // The letter and Tab are typed in the same frame.
        Game.Input.Type("o");
        PressKey(Key.Tab);
        // The letter belongs to the field that had the focus before Tab, although both arrive in
        // one frame.
        Assert.EndsWith("o", _field.Text);
        Assert.True(_second.HasFocus);

        // The letter and the line break are not digits and are dropped, then "1234" reaches the
        // limit of 4 and "56" is refused.
        Type("12a34\n56");
        Assert.Equal("1234", _second.Text);

        MoveTo(1000, 1000);
        Press();
        Release();
        Assert.False(Focus.IsTyping);
        Assert.Equal("1234", ended);
    }

    [Fact]
    public void Masked_text_is_never_copied()
    {
        _field.IsMasked = true;
        _field.Text = "secret";
        // A known clipboard text reveals a copy or cut that should not happen, since either would
        // overwrite it.
        TextField.WriteClipboard("before");
        Click(_field);
        PressKey(Key.A, Key.LeftControl);
        PressKey(Key.C, Key.LeftControl);
        PressKey(Key.X, Key.LeftControl);
        Assert.Equal("before", TextField.ReadClipboard());
        Assert.Equal("secret", _field.Text);
    }

    [Fact]
    public void Double_clicks_triple_clicks_and_drags_select_text()
    {
        _field.Text = "Ysmera Vale";
        MoveTo(30, 18);
        Press();
        Release();
        Press();
        Release();
        Assert.NotEqual("", _field.Selection);
        Press();
        Release();
        Assert.Equal("Ysmera Vale", _field.Selection);

        // Lets time pass, so that the next press does not count as a further click of the series.
        Step(1);
        MoveTo(290, 18);
        Press();
        // The drag starts right of the last letter and ends left of the first, so it also covers
        // selecting backwards.
        MoveTo(2, 18);
        Release();
        Assert.Equal("Ysmera Vale", _field.Selection);
    }

    [Fact]
    public void Long_text_wraps_and_the_caret_moves_between_its_lines()
    {
        var area = Show(new TextField { Lines = 5, Width = 200, Place = Place.At(500, 0) });
        MoveTo(600, 20);
        Press();
        Release();
        Type("Dear Corrin, the left hound is mine.");
        PressKey(Key.Enter);
        Type("Yours");
        Assert.EndsWith("mine.\nYours", area.Text);

        // The first paragraph wraps before "hound".
        PressKey(Key.Up);
        // Home goes to the start of the wrapped line, not of the paragraph, so the bar appears
        // before "hound".
        PressKey(Key.Home);
        Type("|");
        Assert.Contains("left |hound", area.Text);

        // From the start of the text, two steps down reach "Yours" on the third line.
        PressKey(Key.Home, Key.LeftControl);
        PressKey(Key.Down);
        PressKey(Key.Down);
        // There is no fourth line.
        PressKey(Key.Down);
        PressKey(Key.End);
        Type("!");
        Assert.EndsWith("Yours!", area.Text);
    }

    [Fact]
    public void The_caret_moves_up_from_a_long_line_to_the_end_of_a_shorter_one()
    {
        var area = Show(new TextField { Lines = 5, Width = 200, Place = Place.At(500, 0) });
        area.TakeFocus();
        Type("Dear Corrin, hounds-and-harriers!");
        // The caret was further right than the first line reaches, so it stops at that line's end,
        // before the space at which the text wraps.
        PressKey(Key.Up);
        Type("|");
        Assert.Equal("Dear Corrin,| hounds-and-harriers!", area.Text);
    }

    [Fact]
    public void Lines_never_break_inside_a_surrogate_pair()
    {
        var area = Show(new TextField { Lines = 5, Width = 200, Place = Place.At(500, 0) });
        area.TakeFocus();
        // The leading "a" moves each emoji to an odd index, so a break at an even index would cut
        // a pair in two.
        Type("a" + string.Concat(Enumerable.Repeat("🙂", 30)));
        for (var line = 0; line < 3; line++)
        {
            PressKey(Key.Home);
            Type("|");
            PressKey(Key.End);
            Type("|");
            PressKey(Key.Up);
        }
        // EnumerateRunes returns ReplacementChar for half a pair, so a bar typed inside an emoji
        // would show up here.
        Assert.DoesNotContain(area.Text.EnumerateRunes(), static rune => rune == System.Text.Rune.ReplacementChar);
    }
}
