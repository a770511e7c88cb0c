/*
 * Feeds small hand-written tables to the static DatabaseManager and checks what its getters,
 * MonsterManager and FormulaManager make of them. Each test loads its tables first and then reads
 * them back. The cases fix the rules for imperfect data: what a missing table or row gives, where
 * reading stops in a damaged table, which of several rows with one key counts, and how a row that
 * ends early is filled up.
 */
using Talveria.Client.World;

namespace Talveria.Tests.Client;

public sealed class DatabaseTests : CleanStart
{
    /// <summary>The item that the tables write as "14 4".</summary>
    static readonly ushort s_item = GameDefines.ItemId(14, 4);

    /// <summary>Loads tables, written with spaces instead of tabs, and returns the names of the damaged ones.</summary>
    static string[] Load(params (string Name, string Text)[] tables)
    {
        var damaged = new List<string>();
        // The first callback supplies a table's text by its name. For a name that was not given,
        // FirstOrDefault yields an empty tuple, so the text is null and the table counts as
        // missing, not as damaged. The second callback collects the names of the damaged tables.
        DatabaseManager.Load(
            name => tables.FirstOrDefault(table => table.Name == name).Text?.Replace(' ', '\t'),
            (_, table) => damaged.Add(table));
        return [.. damaged];
    }

    [Fact]
    public void Missing_tables_give_default_values()
    {
        Assert.Empty(Load());
        Assert.Equal(Color.White, DatabaseManager.GetColor(3));
        Assert.Equal(-1, DatabaseManager.GetTovraScale(3));
        Assert.Equal("ArrowFire", DatabaseManager.GetItemArrow(3));
        Assert.Equal(-1, DatabaseManager.GetItemEarringOptionValue(1, 1));
        Assert.Equal(0, DatabaseManager.GetQuestIcon(1));
        Assert.False(DatabaseManager.GetTutorialState(1));
        Assert.Equal("", DatabaseManager.GetNpcDialogAsset(1));
        Assert.Null(DatabaseManager.GetItemSockets(1));
    }

    [Fact]
    public void A_damaged_table_keeps_the_rows_before_the_damage()
    {
        // In ColorPallete, a repeated key counts as damage.
        Assert.Equal(["ColorPallete", "ItemErrtel"], Load(
            ("ColorPallete", "7 255 0 0\n8 1\n7 0 0 0\n9 1 1 1"),
            ("ItemErrtel", "x"),
            ("QuestIcon", "4 40")));
        // Reading stops at the second row with key 7. The first 7 keeps its colour, "8 1" gets 0
        // for its two missing numbers, and key 9 comes after the damage, so it has the default
        // white.
        Assert.Equal(new(255, 0, 0), DatabaseManager.GetColor(7));
        Assert.Equal(new(1, 0, 0), DatabaseManager.GetColor(8));
        Assert.Equal(Color.White, DatabaseManager.GetColor(9));
        // Damage in one table does not keep the others from loading.
        Assert.Equal(40, DatabaseManager.GetQuestIcon(4));
    }

    [Fact]
    public void Tables_give_monsters_their_models_effects_and_sounds()
    {
        Assert.Empty(Load(
            ("MonsterModel", "20 10"),
            ("MonsterScale", "20 1.5\n20 3"),
            ("MonsterEffect", "20 1 Head 0 0 0\n10 2 Tail 0 1 1\n10 3 Foot 0 0 0"),
            ("MonsterSound", "7 Idle a Foo b Die c AttackSpecial x 3")));
        Assert.Equal(10, MonsterManager.GetModel(20));
        // Monster 21 has no row, so its model is its own id and its scale is 1. The second scale
        // of monster 20 is ignored without being reported as damage.
        Assert.Equal(21, MonsterManager.GetModel(21));
        Assert.Equal(1.5f, MonsterManager.GetScale(20));
        Assert.Equal(1f, MonsterManager.GetScale(21));
        // The rows of monster 20 and of its model 10 are combined. The monster's own row counts
        // with zeros at its end, but of the model's rows only the one that ends in "1 1" does, so
        // effect 3 is left out.
        Assert.Equal(["Effect_1", "Effect_2"], MonsterManager.GetEffects(20, 10).Select(effect => effect.Effect));

        var played = new List<string>();
        using var listening = AudioManager.OnPlayClip.Listen(sound => played.Add(sound.Asset));
        // "Foo" is no known kind of sound and is skipped together with its value. There is no
        // sound for moving, and "x" belongs to special attack 3, so the move and attack 4 stay
        // silent.
        MonsterManager.PlayIdleSound(7, 2);
        MonsterManager.PlayDieSound(7);
        MonsterManager.PlayMoveSound(7);
        MonsterManager.PlaySpecialAttackSound(7, 3);
        MonsterManager.PlaySpecialAttackSound(7, 4);
        Assert.Equal(["a", "c", "x"], played);
    }

    [Fact]
    public void The_first_of_several_rows_with_the_same_key_counts()
    {
        Assert.Empty(Load(
            ("ItemExcellent", "1 2 3 4 5 6\n9 2 3 x"),
            ("ItemSocket", "3 1 2 0 10 20.5 0 40\n3 2 2 0 1\n1 1 1 0 5")));
        // The second and third columns are the key. The row "9 2 3 x" repeats it and is dropped,
        // and its unreadable value does not make the table damaged.
        Assert.Equal(new ItemExcellent(UniqueId: 1, Type: 4, Value1: 5, Value2: 6), DatabaseManager.GetItemExcellent(2, 3));
        // Sockets come in the order of the table, not of their ids. Group 2 stays null because its
        // one row repeats id 3.
        Assert.Equal([3, 1], DatabaseManager.GetItemSockets(1)!.Select(socket => (int)socket.Id));
        Assert.Null(DatabaseManager.GetItemSockets(2));
        var socket = DatabaseManager.GetItemSocket(3)!;
        Assert.Equal([10, 20.5f, 0], [socket.GetValue(0), socket.GetValue(1), socket.GetValue(2)]);
        // Looking up id 3 and looking up the columns 1 and 2 must lead to the same object, not to
        // two copies.
        Assert.Same(socket, DatabaseManager.GetItemSocket(1, 2));
    }

    [Fact]
    public void Rows_with_the_same_item_add_several_effects()
    {
        Load(("ItemEffect", "14 4 Fire Hand 0\n14 5 Ice Hand 1\n14 4 Smoke Tip 1"));
        // Here a repeated item adds to the list, in the order of the table, where other tables
        // would ignore the second row.
        Assert.Equal(["Fire", "Smoke"], DatabaseManager.GetItemEffect(s_item)!.Select(node => node.Effect));
    }

    [Fact]
    public void Rows_can_leave_out_their_last_values()
    {
        Load(
            ("ItemEarring", "14 4 1 2 10 5 11 -1 12 3\n14 5 1 2 10"),
            ("ItemEarringBonus", "5 1 3\n2 3 4"),
            ("ItemToolTip", "14 4 1 2 3"),
            ("ItemWingsGradedOption", "7 10 20 0 30"),
            ("ItemErrtel", "1 12 221 1 2 3 90 " + string.Join(' ', Enumerable.Range(1, 11))),
            ("ItemPentagramOption", "4 1 2 3 5"));
        // After the item and two more numbers come pairs. The pair "11 -1" ends the list, so "12
        // 3" is not read. The second item's 10 has no partner and gives no option.
        Assert.Equal([new(10, 5)], DatabaseManager.GetItemEarring(s_item)!.Options);
        Assert.Empty(DatabaseManager.GetItemEarring(GameDefines.ItemId(14, 5))!.Options);
        // The second column is the key: 3 finds row 2, not row 5, which has its 3 in the third
        // column.
        Assert.Equal(2, DatabaseManager.GetItemEarringBonus(3)!.Id);
        // A missing number is read as int.MinValue.
        Assert.Equal([new(1, 2), new(3, int.MinValue)], DatabaseManager.GetItemToolTip(s_item)!.TextList);
        var wings = DatabaseManager.GetItemWingsGradedOption(7)!;
        // The 0 ends the options, so 10 and 20 count and the 30 behind it does not.
        Assert.Equal(2, wings.OptionCount);
        Assert.Equal(20, wings.GetValue(1));
        Assert.Equal(0, wings.GetValue(2));
        var errtel = DatabaseManager.GetItemErrtel(GameDefines.ItemId(12, 221), 2, 3)!;
        // The eleven values fill the indexes 0 to 10. Whatever lies beyond the end of the row
        // reads as 0, such as the value at 11 and the success rates.
        Assert.Equal(11, errtel.GetValue(10));
        Assert.Equal(0, errtel.GetValue(11));
        Assert.Equal(0, errtel.LevelData[10].SuccessRate);
        // Conditions are groups of three. A group that is cut short is kept and filled with zeros,
        // unlike an earring's incomplete pair.
        Assert.Equal([new(1, 2, 3), new(5, 0, 0)], DatabaseManager.GetItemPentagramOption(4)!.Conditions);
    }

    [Theory]
    [InlineData(2, 5, 0, 10, "1 3")]
    [InlineData(2, 5, 10, 0, "1 2")]
    [InlineData(2, 7, 10, 10, "1 2 3 4")]
    [InlineData(1, 5, 0, 0, "1 2")]
    [InlineData(3, 5, 0, 0, "1 2 3")]
    public void Harmony_options_match_the_level_and_requirements_of_the_item(int type, int level, int strength, int agility, string ids)
    {
        // The second column is the type, the third the id and the fourth the lowest level. For
        // type 2, option 2 also needs an item that requires strength, option 3 one that requires
        // agility, and option 4 level 7. For type 1, options 3 and 4 drop out when the item
        // requires neither.
        Load(("ItemHarmony", "1 2 1 0\n1 2 2 0\n1 2 3 0\n1 2 4 7\n1 1 1 0\n1 1 2 0\n1 1 3 0\n1 1 4 0\n1 3 1 0\n1 3 2 0\n1 3 3 0"));
        Assert.Equal(ids, string.Join(' ', DatabaseManager.GetItemHarmony(type, level, strength, agility).Select(row => row.Id)));
    }

    [Theory]
    [InlineData(0, 150)]
    [InlineData(1, 220)]
    [InlineData(2, 0)]
    [InlineData(14, 0)]
    [InlineData(-1, 0)]
    public void Each_class_has_its_own_job_quest_level(int classId, int level)
    {
        // The sixth column marks a row for class 0 and the seventh for class 1. Classes without a
        // column get 0. Counting back to class -1 would hit the fifth column, which is 1 in both
        // rows, so a negative class must be caught.
        Load(("JobQuest", "2 1 1 220 1 0 1\n1 1 1 150 1 1 0"));
        Assert.Equal(level, DatabaseManager.GetJobQuestLevel(classId, 1));
    }

    /// <summary>
    /// Halves go to the even digit: 2.25 becomes 2.2 and 2.75 becomes 2.8. A power binds tighter
    /// than the minus sign and is read from the right, so 2^3^2 is 2^9 = 512. The large products go
    /// beyond int and long and must not wrap around.
    /// </summary>
    [Theory]
    [InlineData("{0}*2+1", 5, 11, 11, 11, 11)]
    [InlineData("{0}/4", 9, 2.25f, 2, 3, 2.2f)]
    [InlineData("{0}/4", 11, 2.75f, 2, 3, 2.8f)]
    [InlineData("-{0}^2", 3, -9, -9, -9, -9)]
    [InlineData("2^3^{0}", 2, 512, 512, 512, 512)]
    [InlineData("1000000*{0}*10", 3000, 3e10f, 3e10f, 3e10f, 3e10f)]
    [InlineData("10000000000*{0}*10000000000", 2, 2e20f, 2e20f, 2e20f, 2e20f)]
    [InlineData("{0} + rnd(0)", 2, 2, 2, 2, 2)]
    [InlineData("Max(sqrt({0}), min(PI, e))", 4, 2.7182817f, 2, 3, 2.7f)]
    [InlineData("round({0}/3) + round(1.27, 1)", 5, 3.3f, 3, 4, 3.3f)]
    public void Formulas_give_a_value_for_a_level(string formula, int level, float none, float floor, float ceil, float round)
    {
        // The tabs are written out because Load would also turn the spaces inside a formula into
        // tabs.
        TestTables.Load(("FormulaData", $"8\t1\t{formula}"));
        // The expected values stand in the order of the enum. The last argument is the number of
        // decimals for rounding; floor and ceil still give whole numbers.
        Assert.Equal([none, floor, ceil, round], Enum.GetValues<FormulaRoundType>().Select(type => FormulaManager.GetValue(8, 1, level, type, 1)));
        Assert.Equal(0, FormulaManager.GetValue(8, 2, level, FormulaRoundType.None, 0));
    }

    [Theory]
    [InlineData("{0}+")]
    [InlineData("{1}")]
    [InlineData("{0}/0")]
    public void An_invalid_formula_is_logged_and_gives_0(string formula)
    {
        var reports = new List<string>();
        // The sink is static, so the finally block has to remove it, or later tests would go on
        // reporting into this list.
        Logger.Sink = (_, where, _) => reports.Add(where);
        try
        {
            TestTables.Load(("FormulaData", $"8\t1\t{formula}"));
            Assert.Equal(0, FormulaManager.GetValueInt(8, 1, 5));
            // One request gives one report, which names the formula's key and the level. A
            // division by zero counts as invalid, too, and does not give infinity.
            Assert.Equal(["type: 8 - id: 1 - level: 5"], reports);
        }
        finally
        {
            Logger.Sink = null;
        }
    }
}
