/*
 * Checks the helpers that other client code builds on: reading tables, formatting amounts and
 * durations, timers, colours, text tags and step directions. Expected values are written out by
 * hand, so a changed format fails here first. Several helpers work on shared static state, such as
 * the loaded texts, the game clock, the current culture and one text builder. Tests therefore load
 * the texts they need themselves, and put back or empty what they change.
 */
using System.Globalization;
using Talveria.Client.Combat;
using Talveria.Client.Items;

namespace Talveria.Tests.Client;

public sealed class UtilityTests : CleanStart
{
    // Tables

    [Fact]
    public void A_table_is_split_into_lines_and_columns()
    {
        // Three lines remain. Comments and blank lines are dropped, even one that holds just a
        // line break, and the carriage return is cut off. The space before #1 keeps that line from
        // being a comment, and outer spaces of a column survive.
        var lines = new FileReader("# note\n// note\n\n\r\n1\t-2\t1.5\t0\r\n\t\t\n #1\ttext \r\n").Lines;
        Assert.Equal(3, lines.Count);
        Assert.Equal(1, lines[0].GetUInt8());
        Assert.Equal(-2, lines[0].GetInt32());
        Assert.Equal(1.5f, lines[0].GetFloat());
        Assert.False(lines[0].GetBool());
        // Reading past the last column does not throw, but returns a default that depends on the
        // type. For int and float that is the smallest value, so a missing column can be told from
        // a 0; for ushort it cannot.
        Assert.True(lines[0].IsEmpty());
        Assert.Equal(int.MinValue, lines[0].GetInt32());
        Assert.Equal(0, lines[0].GetUInt16());
        Assert.Equal(float.MinValue, lines[0].GetFloat());
        Assert.Equal("", lines[0].GetString());
        // Two tabs separate three empty columns, so a line of tabs is not a blank line.
        Assert.Equal(["", "", ""], lines[1].ReadToEnd(line => line.GetString()));
        Assert.Equal([" #1", "text "], lines[2].ReadToEnd(line => line.GetString()));
        Assert.Empty(new FileReader(null).Lines);
    }

    [Fact]
    public void Number_formats_do_not_depend_on_the_culture()
    {
        var culture = CultureInfo.CurrentCulture;
        // German swaps the roles of comma and point. Parsing with the current culture would
        // misread 1,234.5, which the tables write in the English way.
        CultureInfo.CurrentCulture = new("de-DE");
        try
        {
            Assert.Equal(1234.5f, new LineReader(["1,234.5"]).GetFloat());
            Assert.Equal("1.234.567", CurrencyConverter.ConvertToString(1234567));
        }
        finally
        {
            // Without this, tests that run later could inherit the German culture.
            CultureInfo.CurrentCulture = culture;
        }
    }

    /// <summary>
    /// An empty column is an error, unlike one missing at the end of the line. 256 and -1 lie just
    /// outside the range of a byte. The column is consumed before the error is thrown, so a caller
    /// can catch it and go on with the next.
    /// </summary>
    [Theory]
    [InlineData("")]
    [InlineData("x")]
    [InlineData("1.5")]
    [InlineData("256")]
    [InlineData("-1")]
    public void An_invalid_number_throws_and_the_next_column_can_still_be_read(string column)
    {
        var line = new LineReader([column, "7"]);
        Assert.ThrowsAny<Exception>(() => line.GetUInt8());
        Assert.Equal(7, line.GetUInt8());
    }

    /// <summary>
    /// The id is the first column times 512 plus the second, cut to 16 bits: 14 * 512 + 4 = 7172.
    /// 140 * 512 + 4 = 71684 overflows to 6148. A missing second column counts as 0.
    /// </summary>
    [Theory]
    [InlineData("14\t4", 7172)]
    [InlineData("140\t4", 6148)]
    [InlineData("127\t511", 65535)]
    [InlineData("0", 0)]
    public void An_item_id_is_read_from_two_columns(string columns, int id) => Assert.Equal(id, new LineReader(columns.Split('\t')).ReadItem());

    [Theory]
    [InlineData("talisma", true)]
    [InlineData("DO RENASC", true)]
    [InlineData("talismã", true)]
    [InlineData("talismo", false)]
    public void A_search_ignores_accents_and_case(string typed, bool isFound) =>
        Assert.Equal(isFound, MyUtil.ContainsIgnoringAccents("Talismã do Renascimento", typed));

    // Amounts and durations

    [Theory]
    [InlineData(0, "0", "0")]
    [InlineData(-999, "-999", "-999")]
    [InlineData(1000, "1.000", "1K")]
    [InlineData(-1234567, "-1.234.567", "-1234567")]
    [InlineData(999_999, "999.999", "999K")]
    [InlineData(1_000_000, "1.000.000", "1M")]
    [InlineData(999_999_999_999, "999.999.999.999", "999.999M")]
    [InlineData(1234_000_000_000_567, "1.234.000.000.000.567", "1.234MM")]
    public void Amounts_have_a_full_and_a_short_format(long amount, string full, string brief) =>
        Assert.Equal((full, brief), (CurrencyConverter.ConvertToString(amount), CurrencyConverter.ConvertToFormat(amount)));

    [Fact]
    public void Whole_numbers_in_texts_have_separators_unless_a_format_is_given()
    {
        using var game = new TestGame();
        // 12500 and 3000f are whole numbers without a format, so they get separators. 1500 has the
        // format 0 and keeps its plain digits.
        Assert.Equal("12.500 of 3.000, 1500,0 at 07:05", T("{0} of {1}, {2:0},{3} at {4:00}:{5:00}", 12_500, 3000f, 1500, "0", 7, (byte)5));
        // 1234.5 is not whole and gets no separator, and the float noise of 68.600006 is rounded
        // away. The year is passed as a string, which is the way to keep a whole number
        // unseparated.
        Assert.Equal("1234.5 or 68.6 in 2026", T("{0} or {1} in {2}", 1234.5f, 68.600006f, $"{2026}"));
    }

    /// <summary>
    /// Units start at the largest one that is not 0: 90061 = 86400 + 3600 + 60 + 1 has four parts.
    /// 0 is special and is written with two.
    /// </summary>
    [Theory]
    [InlineData(0, "00:00")]
    [InlineData(59, "59")]
    [InlineData(61, "01:01")]
    [InlineData(3600, "01:00:00")]
    [InlineData(90061, "01:01:01:01")]
    public void Durations_are_formatted_like_a_clock(long seconds, string text) => Assert.Equal(text, MyUtil.SecToStringNoText(seconds));

    /// <summary>
    /// The simple form keeps the largest unit and cuts off the rest, so 7199 seconds are 1 hour.
    /// The last form counts days as hours, 90061 / 3600 = 25, ends with a space, and is empty below
    /// one hour.
    /// </summary>
    [Theory]
    [InlineData(59, "soon", "59 secs", "soon", "")]
    [InlineData(60, "1 min", "1 min", "1 min", "")]
    [InlineData(7199, "1 hour 59 mins", "1 hour 59 mins 59 secs", "1 hour", "1 hour ")]
    [InlineData(7200, "2 hours", "2 hours", "2 hours", "2 hours ")]
    [InlineData(90061, "1 day 1 hour 1 min", "1 day 1 hour 1 min 1 sec", "1 day", "25 hours ")]
    [InlineData(172800, "2 days", "2 days", "2 days", "48 hours ")]
    public void Durations_are_formatted_in_words(long time, string withoutSeconds, string withSeconds, string simple, string hours)
    {
        (int, string)[] texts =
        [
            (801, "soon"), (802, "{0} day"), (803, "{0} hour"), (804, "{0} min"), (805, "{0} sec"),
            (1281, "{0} days"), (1282, "{0} hours"), (1283, "{0} mins"), (1284, "{0} secs"),
        ];
        // Singular and plural are separate texts: 802 to 805 serve a count of 1, and 1281 to 1284
        // the others. 801 replaces a duration below one minute when seconds are left out.
        TestTexts.Load([.. texts.Select(text => (LanguageFile.Text, text.Item1, text.Item2))]);
        Assert.Equal(withoutSeconds, MyUtil.SecToString(time, seconds: false));
        Assert.Equal(withSeconds, MyUtil.SecToString(time, seconds: true));
        Assert.Equal(simple, MyUtil.SecToStringSimple(time));
        Assert.Equal(hours, MyUtil.SecToHour(time));
    }

    // Timers

    [Fact]
    public void Timers_use_the_game_clock()
    {
        var timer = new Timer(2);
        var left = new SimpleTimer();
        left.SetTime(10);
        var away = new OfflineTimer(100);

        // After 1.5 of 2 seconds, the elapsed part reads 01 and the remaining half second 00:00,
        // as fractions are cut. The countdown instead reports its 8.5 seconds as 9.
        Game.Step(1.5);
        Assert.False(timer.Elapsed());
        Assert.Equal("01", timer.GetConverted(elapsed: true));
        Assert.Equal("00:00", timer.GetConverted(elapsed: false));
        Assert.Equal((9, 101), (left.GetRemainingTime(), away.Get()));
        // At exactly 2 seconds the timer has not elapsed yet; the time must be exceeded.
        Game.Step(0.5);
        Assert.False(timer.Elapsed());
        Game.Step(0.25);
        Assert.True(timer.Elapsed());
        // The call that returned true also began the next interval, so Elapsed is not a plain
        // query: asking twice gives different answers.
        Assert.Equal(2, timer.RemainingTime);
        Game.Step(20);
        Assert.Equal(0, left.GetRemainingTime());
    }

    // Texts

    [Fact]
    public void Bright_colours_are_replaced_with_theme_colours()
    {
        Assert.Equal([Theme.Good, Theme.Option, Theme.Ancient, Theme.Socket, Theme.Amber], Enumerable.Range(1, 5).Select(static rank => Theme.NearestColor(SkillRank.GetColor(rank))));
        Assert.Equal([Theme.Bad, Theme.Option, Theme.Legendary, Theme.Good, Theme.Upgraded],
            Enumerable.Range(1, 5).Select(static element => Theme.NearestColor(ItemSocketType.GetColor(element))));
        // White and the colour of rank 0 have no counterpart in the theme and come back unchanged.
        Color[] pale = [Color.White, SkillRank.GetColor(0)];
        Assert.Equal(pale, pale.Select(Theme.NearestColor));
    }

    [Fact]
    public void Colours_and_sizes_are_written_as_tags()
    {
        TestTexts.Load((LanguageFile.Text, 5, "{0} left"), (LanguageFile.Text, 6, "{1} broken"));
        // Alpha 128 is 80 in hexadecimal, the last two digits of the tag.
        var glass = Color.White with { A = 128 };
        Assert.Equal("<color=#FFFFFF80>a</color>", "a".SetColor(glass));
        Assert.Equal($"<color=#{Theme.Bad.RgbHex}>a</color>", "a".SetColorID(ItemColorType.LOW_LEVEL));

        // Unlike SetColor, this drops the alpha: the same colour is written as #FFFFFF.
        StringBuilderManager.AppendColor("a", glass);
        StringBuilderManager.AppendLine();
        StringBuilderManager.AppendFormatColorSize(TextById(5), new Color(1, 2, 3), 80, 7);
        // The text asks for argument 1, but only argument 0 is given. The text is then appended as
        // it is, and nothing is thrown.
        StringBuilderManager.AppendFormat(TextById(6), 7);
        // A string built in between must not disturb what is pending in the shared builder.
        Assert.Equal("x", MyUtil.BuildString("x"));
        Assert.Equal("<color=#FFFFFF>a</color>\n<color=#010203><size=80%>7 left</size></color>{1} broken", StringBuilderManager.ToString(autoClean: true));
        Assert.True(StringBuilderManager.IsEmpty());
    }

    /// <summary>
    /// Codes run round the compass from (-1, -1) = 0 over (1, -1) = 2 and (1, 1) = 4 to (-1, 0) =
    /// 7. Fractions are accepted: (-0.5, 0.2) counts as a step along x. (0.5, 0.5) gives 0 as well.
    /// </summary>
    [Theory]
    [InlineData(-0.5f, 0.2f, 7)]
    [InlineData(0.5f, 0.5f, 0)]
    [InlineData(-1, -1, 0)]
    [InlineData(0, -1, 1)]
    [InlineData(1, -1, 2)]
    [InlineData(1, 0, 3)]
    [InlineData(1, 1, 4)]
    [InlineData(0, 1, 5)]
    [InlineData(-1, 1, 6)]
    public void A_step_is_encoded_as_one_of_eight_directions(float x, float y, byte code) => Assert.Equal(code, ObjectUtil.GetPathPacketDirPos(x, y));
}
