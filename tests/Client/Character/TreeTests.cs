/*
 * Plays the master and majestic skill trees through a whole game: commands prepare a character,
 * clicks and typed numbers go through the real windows, and the checks read the client's managers,
 * the sent packets and the realm's own state. `OpenTree`, `Spend` and `Reset` are the usual path
 * through the windows, and `Dialog` is the one dialog that they share. Other tests skip the
 * windows, and feed packets or call the managers directly. xUnit creates the class anew for each
 * test, so each has its own game, which `Dispose` ends. The game must be stepped or restarted
 * before a check that depends on an answer or on elapsed time.
 */
using Talveria.Client.Character;
using Talveria.Client.Combat;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

public sealed class TreeTests : IDisposable
{
    readonly TestGame _game = TestGame.InTown();

    public void Dispose() => _game.Dispose();

    /// <summary>
    /// Looked up anew on each use, so that it also finds the dialog after a restart of the game has
    /// replaced the windows.
    /// </summary>
    Locator Dialog => _game.Locate<UISkillTreeAddPoints>();

    Locator OpenTree(SkillTab tab) => _game.Open(WindowId.Skill).Tab((int)tab);

    /// <summary>Clicks the slot of a skill id, and spends points on it.</summary>
    void Spend(Locator tree, string skill, int points)
    {
        // The click has to come first, because it points the shared dialog at this slot. The
        // button then spends whatever number the input holds.
        tree.Click(skill);
        Dialog.Find<NumberInput>("_pointsInput").Value = points;
        Dialog.Click("_button");
    }

    void Reset(Locator tree, string panel)
    {
        // Both trees have a button of this name, so the panel's name selects one. The click only
        // asks; `Accept` confirms the question.
        tree.Click($"{panel}/_resetButton");
        _game.Accept();
    }

    [Fact]
    public void Points_in_the_master_tree_are_saved_and_a_scroll_resets_them()
    {
        _game.Command("hero").Step(0.3);
        Assert.All([MenuEntry.MasterTree, MenuEntry.MajesticTree], static entry => Assert.True(MenuTile.Of(entry)!.HasNews));
        var tree = OpenTree(SkillTab.MasterTree);
        var life = UserManager.GetPowerMax(UnitPower.Life);
        // Slot 302 is still closed here, so the dialog opens without its buttons. The 10 points on
        // 301 below open the slot.
        tree.Click("302");
        Assert.False(Dialog.Find<Element>("_buttonLayout").Visible);
        UIWindow.GetWindow<UISkillTreeAddPoints>()!.Hide();
        Spend(tree, "301", 10);
        // Only the packet of this second call is checked below: section 0, position 7, then the 3
        // points as a four-byte number with the low byte first.
        Spend(tree, "302", 3);
        // The section, the position and the points.
        Assert.Equal([0, 7, 3, 0, 0, 0], _game.LastBody(PacketCode.SKILL_TREE_ADD));

        _game.Restart();
        // 100 points less the 10 and the 3 spent above. Reading them after the restart shows that
        // they were saved, and not just kept by the client.
        Assert.Equal(87, SkillTreeManager.Points);
        // `life` was read before any points were spent, so the difference is exactly what slot 302
        // gives.
        Assert.Equal(life + SkillTreeManager.GetValue(302), UserManager.GetPowerMax(UnitPower.Life));

        tree = OpenTree(SkillTab.MasterTree);
        Reset(tree, "UISkillTree");
        Assert.Equal(100, SkillTreeManager.Points);
        Assert.Equal(life, UserManager.GetPowerMax(UnitPower.Life));

        // The first reset used up the scroll. One point is spent again so that there is something
        // to reset, and the second attempt must then fail for want of the item.
        Spend(tree, "301", 1);
        tree.Click("UISkillTree/_resetButton");
        Assert.Equal("You do not have the item that this needs.", _game.AcceptDespiteWarning());
    }

    [Fact]
    public void Enter_spends_only_free_points_and_the_dialog_closes_with_its_tree()
    {
        // Each level above 300 gives a point.
        _game.Command("class 1 3").Command("level 301");
        var tree = OpenTree(SkillTab.MasterTree);
        // The first round spends the only point. In the second there is none left, so Enter must
        // change nothing and leave the dialog open.
        for (var i = 0; i < 2; i++)
        {
            tree.Click("301");
            _game.Step(0.5);
            _game.PressKey(Key.Enter);
            _game.Step(0.5);
        }
        Assert.Equal(1, SkillTreeManager.AddedPoints());
        Assert.True(UIWindow.GetWindow<UISkillTreeAddPoints>()!.IsOpen);
        Assert.False(Dialog.Find<Button>("_button").Interactable);
        // The new level brings a point while the dialog is open. Its button must react without
        // another click on the slot.
        _game.Command("level 302");
        Assert.True(Dialog.Find<Button>("_button").Interactable);
        // Switching to another tab hides the tree, and the dialog must not stay behind without it.
        UISkill.Open(SkillTab.Skills);
        _game.Step(0.1);
        Assert.False(UIWindow.GetWindow<UISkillTreeAddPoints>()!.IsOpen);
    }

    /// <summary>
    /// There are enough free points for both numbers, so 21 is refused because of the slot's limit
    /// and not for lack of points.
    /// </summary>
    [Theory]
    [InlineData("12", 12)]
    [InlineData("21", 0)]
    public void Enter_spends_the_number_that_is_being_typed_if_it_fits(string typed, int spent)
    {
        _game.Command("hero");
        OpenTree(SkillTab.MasterTree).Click("301");
        Dialog.Type("_pointsInput/_field", typed);
        _game.PressKey(Key.Enter);
        _game.Step(0.3);
        Assert.Equal(spent, SkillTreeManager.AddedPoints());
        // A refused number leaves the cursor in the field, so that the player can correct it. An
        // accepted one ends the typing.
        Assert.Equal(spent == 0, Focus.IsTyping);
    }

    /// <summary>
    /// `more` is the damage expected on top of each blow. The rows with 0 show that a bonus stays
    /// out of blows that it is not meant for, such as `RavenDamage` when the raven does not strike.
    /// </summary>
    [Theory]
    [InlineData(StatBonus.Damage, false, 40)]
    [InlineData(StatBonus.Magic, false, 40)]
    [InlineData(StatBonus.Arrows, false, 0)]
    [InlineData(StatBonus.PlayerDamage, false, 0)]
    [InlineData(StatBonus.RavenDamage, false, 0)]
    [InlineData(StatBonus.RavenDamage, true, 100)]
    [InlineData(StatBonus.RavenSceptre, true, 0)]
    public void A_skill_at_full_level_adds_the_damage_that_it_promises(StatBonus skill, bool isRaven, int more)
    {
        // The sums are whole numbers, so the mean is cut to a whole number too. For 40 the range
        // is 39 to 47, and for 0 it is -1 to 1, which leaves room for chance in both sums.
        var (plain, raised) = DealDamage(skill, isRaven);
        // Critical and excellent hits multiply what the skill adds, too.
        Assert.InRange((raised - plain) / HITS, more - 1, more * 1.15 + 1);
    }

    [Theory]
    [InlineData(StatBonus.Critical, false)]
    [InlineData(StatBonus.Excellent, false)]
    [InlineData(StatBonus.Double, false)]
    [InlineData(StatBonus.RavenCritical, true)]
    [InlineData(StatBonus.RavenDouble, true)]
    public void Skills_that_raise_a_chance_raise_the_total_damage(StatBonus skill, bool isRaven)
    {
        // How much a chance adds depends on the blows themselves, so only the direction of the
        // change is checked.
        var (plain, raised) = DealDamage(skill, isRaven);
        Assert.True(raised > plain, $"{raised} against {plain}");
    }

    /// <summary>Enough hits that chance hardly changes their sum.</summary>
    const int HITS = 1500;

    /// <summary>The total damage to a monster that does not die, without and with a skill of the master tree.</summary>
    (long Plain, long Raised) DealDamage(StatBonus skill, bool isRaven)
    {
        _game.Command("peace").Warp(TestGame.HUNTING_GROUND, 112, 124);
        var person = _game.Player.Person!;
        var blows = _game.Realm.Get<AttackResolver>();
        // `First` throws if no creature can be hit from this place, so the coordinates of the warp
        // matter.
        var monster = _game.Realm.World.On(person.Map).First(being => blows.CanHit(person, being) && being is Creature);
        // The same monster has to survive both rounds of 1500 blows. Half of the largest int is
        // about a billion, and leaves room before an overflow.
        monster.Life = monster.MaxLife = int.MaxValue / 2;
        // This has to be summed before the command below raises the skill, or both totals would
        // include the bonus.
        var plain = Sum();
        // The numeric value of a `StatBonus` is the skill's id, so the cast gives the argument of
        // the command.
        _game.Command($"master {(ushort)skill} 20");
        return (plain, Sum());

        long Sum() => Enumerable.Range(0, HITS).Sum(_ => blows.Attack(person, monster, isHeavy: true, isRaven: isRaven));
    }

    [Fact]
    public void The_tree_of_another_character_takes_no_points()
    {
        // The list is marked as a preview, so slot 1200 shows its level of 7 but must not offer to
        // spend points.
        _game.Receive(PacketCode.MAJESTIC_SKILL_TREE_LIST, static packet => MajesticTreeAnswers.Write(packet, new() { [1200] = 7 }, isPreview: true));
        var view = Game.Root.Add(new MajesticTreeView { Place = Place.On(Corner.Centre), Order = 1 });
        view.Show(SkillTreeMajesticManager.Tree);
        _game.Step(0.1);
        _game.Click(Screen.Find<Element>("1200", view.Node)!);
        Assert.Contains("Damage +35", Dialog.Texts);
        Assert.False(Dialog.Find<Element>("_pointsLayout").Visible);
    }

    [Fact]
    public void A_locked_tree_lists_its_quests_until_the_tier_is_reached()
    {
        var tree = OpenTree(SkillTab.MasterTree);
        Assert.Contains("Finish the quest \"To the Dry Light\"", tree.Texts);
        tree.Click("UISkillTree/_questRequirementButton");
        Assert.EndsWith("is offered at level 150.", _game.PopUp.Text);
        _game.Accept();
        // The class changes while the tree is open, so the overlay has to go without the window
        // being opened again.
        _game.Command("class 1 3").Step(0.5);
        Assert.False(tree.Find<Element>("UISkillTree/_questOverlay").Visible);
    }

    [Fact]
    public void A_choice_opens_one_path_and_side_slots_give_stat_points()
    {
        // The positions of the first slot and of two paths of the choice.
        const int FIRST = 20, CHOSEN = 27, LEFT_OUT = 17;

        // Five skills at level 10 use 50 of the 100 points, and lead up to the choice.
        _game.Command("hero").Command("majestic 10 1200 1201 1208 1209 1211");
        var tree = OpenTree(SkillTab.MajesticTree).Click("Choice26");
        _game.Locate<TreeChoice>().Click("_debuff/1214").Click("_debuffButton");
        Assert.Equal(1, SkillTreeMajesticManager.GetLevel(0, CHOSEN));
        Assert.False(IsOpen(LEFT_OUT));
        Assert.True(IsOpen(CHOSEN));
        Assert.False(tree.Find<Element>("Choice26").Visible);

        Spend(tree.Click("UISkillTree4th/_page/_next"), "1138", 2);
        var stats = _game.Locate<TreeStats>();
        // The 2 points on 1138 give 10 stat points. With 4 of them placed the button stays off,
        // because all must be assigned at once. The 99 below is cut to the remaining 6, which
        // turns the button on.
        stats.Find<NumberInput>("_pointsInput0").Value = 4;
        Assert.False(stats.Find<Button>("_statAddButton").Interactable);
        stats.Find<NumberInput>("_pointsInput2").Value = 99;
        stats.Click("_statAddButton");

        _game.Restart();
        Assert.Equal(4, CharacterManager.GetAddStat(CharacterStats.Strength));
        Assert.Equal(6, CharacterManager.GetAddStat(CharacterStats.Vitality));
        // 100 less 50 from the command, 1 for the choice and 2 for the side slot.
        Assert.Equal(47, SkillTreeMajesticManager.Points);

        Reset(OpenTree(SkillTab.MajesticTree), "UISkillTree4th");
        Assert.Equal(0, CharacterManager.GetAddStat(CharacterStats.Strength));
        Assert.Equal(100, SkillTreeMajesticManager.Points);
        Assert.True(IsOpen(FIRST));
        // A server may send the new tree before the answer to the reset.
        _game.Receive(PacketCode.MAJESTIC_SKILL_TREE_RESET, static packet => packet.AddUInt8(0));
        Assert.True(IsOpen(FIRST));

        static bool IsOpen(int position) => SkillTreeMajesticManager.IsEnabled(0, position);
    }

    /// <summary>
    /// `type` 0 is a slot of the tree and 1 a side slot. The pairs of rows sit on both sides of a
    /// limit: level 9 of 1200 leaves position 21 closed, and level 10 opens it. The two rows with
    /// 1212 show that taking one path opens 17 and closes 37.
    /// </summary>
    [Theory]
    [InlineData("class 1 3", 0, 0, 20, false)]
    [InlineData("", 0, 0, 20, true)]
    [InlineData("majestic 9 1200", 0, 0, 21, false)]
    [InlineData("majestic 10 1200", 0, 0, 21, true)]
    [InlineData("master 302 9", 0, 1, 20, false)]
    [InlineData("master 302 10", 0, 1, 20, true)]
    [InlineData("majestic 10 1211;majestic 1 1212", 0, 0, 17, true)]
    [InlineData("majestic 10 1211;majestic 1 1212", 0, 0, 37, false)]
    [InlineData("majestic 9 1200", 1, 0, 0, false)]
    [InlineData("majestic 5 1200 1201", 1, 0, 0, true)]
    [InlineData("majestic 20 1203", 1, 0, 0, false)]
    [InlineData("majestic 20 1200", 1, 1, 0, false)]
    [InlineData("majestic 10 1206", 1, 1, 0, true)]
    public void Client_and_server_agree_on_open_slots(string commands, byte type, byte section, byte position, bool isOpen)
    {
        // A row without commands gives "hero;", whose empty second part must not run as a command.
        foreach (var command in $"hero;{commands}".Split(';', StringSplitOptions.RemoveEmptyEntries)) _game.Command(command);
        var slot = type == 0 ? SkillTreeMajesticManager.GetData(section, position)! : (ITreeSlot)SkillTreeMajesticManager.GetSideData(section, position)!;
        var level = slot.Level;
        // This is the client's view, and has to be read before the answer changes the slot. The
        // packet below is then written by hand, so that it reaches the server even for a slot that
        // the client holds closed.
        var wasOpen = slot.IsEnabled();
        // One point. If it gives five stat points, all of them go to strength.
        OutPacket.Create(PacketCode.MAJESTIC_SKILL_TREE_ADD).AddUInt8(type).AddUInt8(section).AddUInt8(position)
            .AddInt32(1).AddInt32(5).AddInt32(0).AddInt32(0).AddInt32(0).AddInt32(0).Send();
        _game.Step(0.2);
        Assert.Equal(isOpen, wasOpen);
        // The level rises only if the server took the point, so this is the server's view of the
        // same slot.
        Assert.Equal(isOpen, slot.Level > level);
    }

    [Fact]
    public void Characters_for_sale_lack_the_majestic_skill_whose_master_skill_they_have_not_completed()
    {
        const ushort MAJESTIC_SKILL = 1207, MASTER_SKILL = 313;

        var veteran = Veteran.All.MaxBy(static one => one.Level)!;
        var character = veteran.SetUp(new(0, veteran.Name, veteran.ClassData));
        // This is the precondition: if the master skill were present, the check below would prove
        // nothing.
        Assert.DoesNotContain(MASTER_SKILL, character.GetSaved<MasterTree>().Levels.Keys);
        Assert.DoesNotContain(MAJESTIC_SKILL, character.GetSaved<MajesticLevels>().Levels.Keys);
    }

    [Fact]
    public void The_description_of_an_unused_slot_skips_level_0()
    {
        var slot = SkillTreeManager.Data[0];
        // The formula divides by the level, so that level 0 has no value. Level 2 gives 10 / 2,
        // the 5 that the text must contain.
        TestTables.Load(("FormulaData", $"3\t{slot.FormulaId}\t10 / {{0}}"));
        Assert.Contains("5", SkillTreeManager.BuildToolTip(slot, 2));
    }

    [Fact]
    public void The_server_gives_the_bonuses_in_the_descriptions()
    {
        // Gear raises the same values as the trees, so the character wears none.
        _game.Player.Character.Equipment.Clear();
        // A choice is only a fork between other slots, so it is left out.
        var majestic = SkillTreeMajesticManager.Tree.Slots.Where(static slot => !slot.IsChoice).Select(static slot => (slot.SkillId, (int)slot.FormulaId));
        foreach (var (skill, formula) in majestic.Concat(SkillTreeManager.Data.Select(static slot => (slot.SkillId, slot.FormulaId))))
        {
            // A bonus depends only on the skill's id, not on the tree.
            _game.Player.Character.GetSaved<MajesticLevels>().Levels = new() { [skill] = 7 };
            // The dictionary is replaced in each round, so only one skill counts. Summing over all
            // bonuses also catches a skill that feeds none, or two at once.
            Assert.Equal(TreeSlots.ValueOf(formula, 7), Enum.GetValues<StatBonus>().Sum(gift => Bonuses.Of(_game.Player.Person, gift)));
        }
    }

    [Fact]
    public void A_side_slot_opens_in_steps_and_shows_what_the_next_one_needs()
    {
        _game.Command("hero").Command("majestic 12 1200");
        var side = SkillTreeMajesticManager.GetSideData(0, 0)!;
        // Each row has a level, the limit of the step it is in, and whether a point can be added.
        // The 12 points on 1200 are enough for the first step, up to 5, but not for the next, up
        // to 10. At 20 there is no further step.
        foreach (var (level, most, isOpen) in ((byte, int, bool)[])[(4, 5, true), (5, 10, false), (20, 20, false)])
        {
            side.Level = level;
            Assert.Equal(most, side.GetLimits().MaxLevel);
            Assert.Equal(isOpen, side.IsEnabled());
        }
        side.Level = 5;
        Assert.Contains("18 on skills of ranks 1 and 2.", SkillTreeMajesticManager.BuildSideToolTip(side, 0));
    }

    /// <summary>
    /// The slot takes points in fives and holds 20. At level 3 there is room for 17, so 20 is cut
    /// to 15. At level 17 only 3 fit, less than one portion, so the input is off, which the rows
    /// write as null. A preview never offers points.
    /// </summary>
    [Theory]
    [InlineData(0, false, 7, 5)]
    [InlineData(0, false, 10, 10)]
    [InlineData(3, false, 20, 15)]
    [InlineData(17, false, 5, null)]
    [InlineData(0, true, 5, null)]
    public void The_dialog_accepts_only_multiples_of_the_required_points(byte level, bool isPreview, int typed, int? offered)
    {
        Channels.SelectSkill.Invoke(new(_game.Find<Element>("UIMiniMap"), new SkillTreeData(1, 0, 5, 20, 0, 0, 0, 301, 0, 0, 2, isPreview) { Level = level }));
        var input = Dialog.Find<NumberInput>("_pointsInput");
        input.Value = typed;
        Assert.Equal(offered, input.IsOn ? (int)input.Value : null);
    }

    /// <summary>
    /// Each field is compared on its own, because one read with the wrong width shifts everything
    /// behind it. Numbers have their low byte first, so B004 is the skill id 1200.
    /// </summary>
    [Fact]
    public void A_majestic_record_is_read_field_by_field()
    {
        _game.Receive(PacketCode.MAJESTIC_SKILL_TREE_LIST,
            "01000000 011702B004030500 011800000001 020000001400000009000000 012D010A000000 01B10404000000 2900 040106"
            + "01000000 01027204 010A0000000100000005000000 0100000000140000000B00 1300 0003 02");
        Assert.Equal(2, SkillTreeMajesticManager.MaxSections);

        var slot = SkillTreeMajesticManager.GetData(1, 23)!;
        Assert.Equal(2, slot.UIGroup);
        Assert.Equal(1200, slot.SkillId);
        Assert.Equal(3, slot.Rank);
        Assert.Equal(5, slot.FormulaId);
        Assert.Equal(2, slot.RequiredPoints);
        Assert.Equal(20, slot.MaxPoints);
        Assert.Equal(41, slot.BaseSkillId);
        Assert.Equal(4, slot.SkillRank);
        Assert.True(slot.IsPreview);
        Assert.Equal(6, slot.Level);
        Assert.Equal(new(24, true), slot.LinkData[0]);
        Assert.Equal(new(301, 10), slot.SkillTreeRequired[0]);
        Assert.Equal(new(1201, 4), slot.MajesticRequired[0]);

        var side = SkillTreeMajesticManager.GetSideData(1, 2)!;
        Assert.Equal(new(10, 1, 5), side.Steps[0]);
        Assert.Equal(11, side.GetFormula(20));
        Assert.Equal(19, side.BaseSkillId);
        Assert.Equal(3, side.Level);
    }
}
