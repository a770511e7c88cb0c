/*
 * Checks how points are spent, refused and reset, and how the details page shows the numbers that
 * result from stats, gear and buffs. On the stats page, clicked or typed points are a draft until
 * the confirm button sends them in one ADD_POINTS packet. The client's values change when the
 * realm has answered, so a Step stands between an action and its check. The tests for the details
 * change gear and buffs on the realm's side, through the player's bags and the world, and then
 * read the texts of the open page.
 */
using Talveria.Client.Character;
using Talveria.Client.Events;
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

public sealed class StatTests : IDisposable
{
    readonly TestGame _game = TestGame.InTown(CharacterClass.DarkKnight);

    public void Dispose() => _game.Dispose();

    /// <summary>
    /// True while the menu marks its entry for the stats. Throws if the menu has no such entry.
    /// </summary>
    static bool HasNews => MenuTile.Of(MenuEntry.Stats)!.HasNews;

    /// <summary>Opens the stats with ten free points.</summary>
    Locator AtLevelThree()
    {
        _game.Command("level 3").PressKey(Key.V);
        return _game.Locate<UIMainStats>();
    }

    void TypePoints(Locator page, string stat, string text)
    {
        // The stat is the name of the row in the page, and the field lies inside it. Enter ends
        // the input, which applies the limit before the caller clicks on confirm.
        page.Type($"{stat}/_field", text);
        _game.PressKey(Key.Enter);
    }

    [Fact]
    public void Points_spent_on_strength_raise_the_damage_and_are_saved()
    {
        Assert.False(HasNews);
        var page = AtLevelThree();
        var attack = CombatFormulas.Attack(_game.Player.Person!);
        Assert.True(HasNews);
        Assert.False(page.Find<Button>("_confirmButton").Interactable);
        // A knight has no leadership, so that row is hidden.
        Assert.False(page.Find<NumberInput>("Leadership").IsOn);

        // Ten clicks use up the ten free points. With none left, the buttons of the other stats
        // must refuse further clicks, too.
        for (var i = 0; i < 10; i++) page.Click("Strength/_more");
        Assert.Equal("0", page.Text("_pointsText"));
        Assert.False(page.Find<Button>("Agility/_more").IsUsable);
        page.Click("_confirmButton");
        _game.Step(0.2);
        Assert.False(HasNews);

        _game.Restart();
        // 28 at the start and the ten that were spent.
        Assert.Equal(38, CharacterManager.GetStat(CharacterStats.Strength));
        Assert.Equal(0, CharacterManager.Points);
        // Damage grows by a fifth of the strength.
        Assert.Equal(attack + 2, CombatFormulas.Attack(_game.Player.Person!));
    }

    [Fact]
    public void A_number_that_is_too_large_is_lowered_and_needs_another_click()
    {
        var page = AtLevelThree().Click("Strength/_field");
        // Types "12" without Enter, so the field is still being edited when the button is clicked.
        foreach (var digit in new[] { "1", "2" })
        {
            Game.Input.Type(digit);
            _game.Step();
        }
        // The first click lowers the 12 to 10 and shows a message, but sends nothing. The page
        // counts 0 points left in its draft, while the character still has all ten.
        page.Click("_confirmButton");
        Assert.Equal("0", page.Text("_pointsText"));
        Assert.Equal(10, CharacterManager.Points);
        Assert.Equal(["You do not have that many points."], _game.Locate<UIEventMessage>().Texts);

        page.Click("_confirmButton");
        _game.Step(0.2);
        Assert.Equal(0, CharacterManager.Points);
    }

    /// <summary>
    /// Strength takes four of the ten points first, so at most six remain for agility. A number too
    /// long for an int is lowered to six like any other large one, and text that is no number
    /// counts as 0.
    /// </summary>
    [Theory]
    [InlineData("20", 6)]
    [InlineData("99999999999999", 6)]
    [InlineData("5", 5)]
    [InlineData("x", 0)]
    public void A_typed_number_is_limited_to_the_remaining_points(string typed, int kept)
    {
        var page = AtLevelThree();
        TypePoints(page, "Strength", "4");
        TypePoints(page, "Agility", typed);
        page.Click("_confirmButton");
        Assert.Equal([4, kept, 0, 0, 0], _game.LastSent(PacketCode.ADD_POINTS).ReadToEnd(static p => p.GetInt32()));
    }

    /// <summary>
    /// A sum of the two largest ints would wrap around to -2 and look like less than ten points, so
    /// that row must be refused as too many. Leadership is refused because a knight does not have
    /// it.
    /// </summary>
    [Theory]
    [InlineData(-1, 2, 0, "This attribute cannot take these points.")]
    [InlineData(0, 0, 1, "This attribute cannot take these points.")]
    [InlineData(int.MaxValue, int.MaxValue, 0, "You do not have that many points.")]
    [InlineData(0, 2, 0, "Agility cannot rise any further.")]
    public void Refused_points_stay_free(int strength, int agility, int leadership, string why)
    {
        AtLevelThree();
        // Puts agility so high that two more points are too many, which the last row needs.
        _game.Player.Character.Stats[CharacterStats.Agility] = 32_766;
        // Sent without the page, which limits what can be typed, so the realm's own checks are
        // tested.
        OutPacket.Create(PacketCode.ADD_POINTS).AddInt32(strength).AddInt32(agility).AddInt32(0).AddInt32(0).AddInt32(leadership).Send();
        _game.Step(0.2);
        Assert.Equal(why, _game.PopUp.Text);
        Assert.Equal(10, _game.Player.Character.Points);
    }

    [Fact]
    public void Free_points_mark_the_stats_tab_while_another_tab_is_open()
    {
        var tab = AtLevelThree().Node.All<Tab>().Single(static tab => tab.Name == "Stats");
        // V opens the stats, and C the equipment. The key of the open page closes the window.
        foreach (var key in (Key[])[Key.V, Key.C, Key.V])
        {
            _game.PressKey(key);
            // If the key belonged to the open page, it has closed the window. Pressing it again
            // opens that page once more.
            if (!TestGame.IsOpen<UICharacter>()) _game.PressKey(key);
            // The mark is there to lead the player to the tab, so it shows while another tab is
            // open and goes away on the tab itself.
            Assert.Equal(!tab.Value, tab.HasNews);
        }
    }

    [Fact]
    public void The_details_follow_points_and_buffs_and_explain_converted_critical_hits()
    {
        var details = _game.Command("level 200").Open(WindowId.Character).Click("Details");
        var before = Damage();
        OutPacket.Create(PacketCode.ADD_POINTS).AddInt32(0).AddInt32(900).AddInt32(0).AddInt32(0).AddInt32(0).Send();
        _game.Step(0.2);
        var after = Damage();
        Assert.NotEqual(before, after);
        // This buff soon runs out by itself. The first wait sees the damage change and the second
        // sees it return, so the page must follow both the start and the end.
        _game.Realm.World.Buff(_game.Player.Person!, Buffs.STRENGTH, 1);
        _game.WaitUntil(() => Damage() != after);
        _game.WaitUntil(() => Damage() == after);
        // One buff replaces another in the same step.
        _game.Realm.World.Buff(_game.Player.Person!, Buffs.LIGHT_FEET, 100);
        _game.Step(0.3);
        // One buff goes and another comes, so their number stays the same. A page that only
        // compared the number of buffs would miss this change.
        _game.Realm.World.Dispel(_game.Player.Person!, Buffs.LIGHT_FEET);
        _game.Realm.World.Buff(_game.Player.Person!, Buffs.STRENGTH, 1);
        _game.WaitUntil(() => Damage() != after);
        _game.Realm.World.Buff(_game.Player.Person!, Buffs.MIRROR, 1);
        // A value is the text that follows its label.
        _game.WaitUntil(() => details.Texts.SkipWhile(static text => text != "Damage reflected").ElementAt(1) == "25 %");

        // Single also checks that exactly one warning is visible on the page.
        _game.Hover(details.Node.All<Glyph>().Single(static icon => icon is { IsOn: true, Icon: Icon.Warn }));
        _game.Step(0.5);
        // At 0.5 for each point, the 4 % stand for about eight points of critical hits beyond the
        // limit of 25 %.
        Assert.Equal("Critical hits: at most 25 % come from your stats. What they bring beyond that turns into Excellent hits, 0.5 for each point: 4 % now.",
            _game.Text("_toolTipObject/_text"));

        string Damage() => details.Text("UIDetailedStats/UIStatDetail");
    }

    [Fact]
    public void Every_bonus_from_gear_shows_in_the_details()
    {
        // Ids count from 0, so the sockets are 0 to 17 and the socket bonuses 0 to 4. The two
        // MAGIC ids are left out below.
        const int SOCKETS = 18, BONUSES = 5, MAGIC = 1, MAGIC_BONUS = 2;

        _game.Command("hero").Step();
        var sword = new Thing(2);
        // The sword is worn without any bonus first, so that its own damage is part of the rows to
        // compare with.
        _game.Player.Bags.Replace(Spot.Worn(EquipmentType.WEAPON_01), sword);
        _game.Step();
        var plain = Rows();
        // Magic bonuses do nothing for a knight.
        Thing[] better =
        [
            .. Enumerable.Range(0, SOCKETS).Where(static id => id != MAGIC).Select(id => sword with { Sockets = [new((byte)id, 0)] }),
            .. Enumerable.Range(0, BONUSES).Where(static id => id != MAGIC_BONUS).Select(id => sword with { SocketBonus = (byte)id }),
            sword with { Attributes = [new(Id: 1, IsActive: true, ColorId: 0, [new(Id: 15, Value: 1, Type: 0)])] },
            sword with { HarmonyEnhanced = [new(3, 0)], HarmonyBonus = 1 },
        ];
        Assert.All(better, thing =>
        {
            // Each sword takes the place of the one before, so their bonuses do not add up and
            // each has to change a row by itself.
            _game.Player.Bags.Replace(Spot.Worn(EquipmentType.WEAPON_01), thing);
            _game.Step();
            Assert.NotEqual(plain, Rows());
        });

        // Makes a new array each time, so the rows kept in "plain" do not change with the gear.
        // NotEqual compares the arrays number by number.
        static float[] Rows() => [.. CharacterManager.StatDataList.SelectMany(static row => new[] { row.Value1, row.Value2 })];
    }

    [Fact]
    public void The_class_decides_between_magic_and_physical_damage_if_the_stats_are_equal()
    {
        var details = _game.Command("hero").Open(WindowId.Character).Click("Details");
        Assert.DoesNotContain("Magic damage", details.Texts);
        // The details stay open while the class changes, so the page has to replace its rows
        // without being opened again.
        _game.Command("class 0").Command("level 401").Step(0.3);
        Assert.Contains("Magic damage", details.Texts);
        // Gear with strength does not change a wizard's kind of damage.
        _game.Player.Bags.Replace(Spot.Worn(EquipmentType.RING_01), new(ItemId.RIME_RING) { StatAttributes = [new(1, 12, 0, 0)] });
        _game.Step(0.3);
        Assert.Contains("Magic damage", details.Texts);
    }

    [Fact]
    public void Worn_out_gear_gives_no_bonuses()
    {
        _game.Command("level 100").Command($"wear {ItemId.RIME_RING}").Step(0.3);
        // Both values are read while the gear is intact, so the differences below are exactly what
        // the sword and the ring gave.
        var speed = CharacterManager.AttackSpeed;
        var life = UserManager.GetPowerMax(UnitPower.Life);

        _game.Command("fray 0").Step(0.3);
        // The sword added 5 to the attack speed, and the ring 20 to the life.
        Assert.Equal(speed - 5, CharacterManager.AttackSpeed);
        Assert.Equal(life - 20, UserManager.GetPowerMax(UnitPower.Life));
    }

    [Fact]
    public void The_details_show_the_ravens_damage_with_and_without_a_sceptre()
    {
        const ushort RAVEN = 6661, SCEPTRE = 1027;

        var details = _game.Command("class 4").Command("level 100").Open(WindowId.Character).Click("Details");
        Assert.DoesNotContain("Raven's damage", details.Texts);
        var raven = new Thing(RAVEN) { Pet = (0, 0, 10) };
        _game.Player.Bags.Replace(Spot.Worn(EquipmentType.WEAPON_02), raven);
        Assert.Equal("330 to 350", Damage());
        // The sceptre adds a fifth to the raven's damage.
        _game.Player.Bags.Replace(Spot.Worn(EquipmentType.WEAPON_01), new(SCEPTRE));
        // A fifth more than before: 330 becomes 396, and 350 becomes 420.
        Assert.Equal("396 to 420", Damage());
        // A worn-out raven does no damage, so its row disappears and does not show 0.
        _game.Player.Bags.Replace(Spot.Worn(EquipmentType.WEAPON_02), raven with { Durability = (0, 40) });
        _game.Step(0.3);
        Assert.DoesNotContain("Raven's damage", details.Texts);

        // Steps first, so callers can change gear and ask at once. Without the row the result is
        // an empty text, which makes the comparison fail with a readable message.
        string Damage()
        {
            _game.Step(0.3);
            return details.Texts.SkipWhile(static text => text != "Raven's damage").ElementAtOrDefault(1) ?? "";
        }
    }

    [Fact]
    public void Armour_does_not_lower_its_wearers_chance_to_hit()
    {
        var before = ChanceToHit();
        // Every piece gets level 15, so if armour had an influence on the chance, it would be
        // large enough to notice.
        foreach (var piece in ItemList.Outfit(CharacterClass.DarkKnight, tier: 1))
            _game.Player.Bags.Replace(Spot.Worn(piece.Slot), new(piece.Item) { Level = 15 });
        _game.Command("level 2").Step(1);
        // Comparing with the number itself, and not just the two readings with each other, shows
        // that the row was really filled both times.
        Assert.Equal(96, before);
        Assert.Equal(96, ChanceToHit());

        static float ChanceToHit() => CharacterManager.GetStatData(0, 2)!.Value1;
    }

    /// <summary>
    /// Type 0 and type 1 cut the decimals off towards zero, so 12.7 becomes 12 and -3.9 becomes -3,
    /// shown with a true minus sign. Type 2 keeps them. A range of two zeros is shown as a dash,
    /// and a format that cannot be used is shown as it stands.
    /// </summary>
    [Theory]
    [InlineData(0, "{0}", 12.7f, 0, "12")]
    [InlineData(1, "{0}~{1}", 12.7f, -3.9f, "12~−3")]
    [InlineData(2, "{0}", 12.5f, 0, "12.5")]
    [InlineData(1, "{0}~{1}", 0, 0, "-")]
    [InlineData(0, "{broken", 1, 0, "{broken")]
    public void A_row_shows_its_values_in_the_format_from_the_server(byte type, string format, float first, float second, string shown)
    {
        var page = _game.Open(WindowId.Character).Click("Details");
        _game.Receive(PacketCode.CHARACTER_STATS_LIST, packet =>
        {
            packet.AddUInt8(2);
            // Of two rows with the same id, only the first is shown.
            for (var name = 1; name <= 2; name++) packet.AddInt32(name).AddUInt8(0).AddUInt8(5).AddUInt8(0).AddUInt8(type).AddUInt8(0).AddString(format);
        });
        // The 5 is the id from the rows above and ties the two values to them.
        _game.Receive(PacketCode.CHARACTER_STATS, packet => packet.AddUInt8(5).AddFloat(first).AddFloat(second));
        Assert.Equal($"Damage {shown}", page.Text("UIDetailedStats/_lists0"));
    }

    [Fact]
    public void A_reset_is_refused_while_worn_gear_needs_the_points()
    {
        _game.Command("hero");
        // A weapon whose requirements depend on the spent points, so the reset has to wait until
        // it is taken off.
        _game.Player.Bags.Replace(Spot.Worn(EquipmentType.WEAPON_01), new(2));
        _game.PressKey(Key.V);
        _game.Locate<UIMainStats>().Click("_resetButton");
        _game.Step(0.3);
        Assert.Contains("take off", _game.PopUp.Text);
        // The refusal comes before the price is offered, so no confirmation may have been sent.
        Assert.Equal(0, _game.CountSent(PacketCode.RESET_STATS_CONFIRM));

        // Empties every worn spot, after which nothing needs the points any more.
        foreach (var (spot, _) in _game.Player.Bags.In(StorageType.Wardrobe)) _game.Player.Bags.Replace(spot, null);
        // Closes the pop-up with the refusal, so that the next Accept answers the question about
        // the reset.
        _game.Accept();
        _game.Locate<UIMainStats>().Click("_resetButton");
        _game.Step(0.3);
        _game.Accept();
        _game.Step(0.3);
        Assert.Equal("Your points are free again.", _game.PopUp.Text);
    }

    [Fact]
    public void A_reset_shows_its_price_and_frees_the_points_after_payment()
    {
        var page = AtLevelThree();
        TypePoints(page, "Vitality", "7");
        page.Click("_confirmButton");
        _game.Step(0.2);

        Reset();
        Assert.Contains("1.500 Coins", _game.PopUp.Text);
        _game.Cancel();
        // Leaves 1,499 coins, one less than the price.
        _game.Player.Purse.TryPay(_game.Player.Purse.Coins - 1499);
        Reset();
        Assert.True(_game.IsTooExpensive);

        // The missing coin arrives while the question is open. The pop-up must notice it and allow
        // the payment without being opened again.
        _game.Command("coins 1");
        Assert.False(_game.IsTooExpensive);
        _game.Accept();
        // The seven points from vitality are back with the three that were not spent. Vitality
        // returns to its starting value of 25, and the price has taken all 1,500 coins.
        Assert.Equal(10, CharacterManager.Points);
        Assert.Equal(25, CharacterManager.GetStat(CharacterStats.Vitality));
        Assert.Equal(0, _game.Player.Purse.Coins);

        void Reset()
        {
            page.Click("_resetButton");
            _game.Step(0.3);
        }
    }
}
