/*
 * Tests auto hunting, automatic potions and the hunt manager by running the client against a realm
 * that the test can also change directly. A test opens a TestGame, clicks windows or writes the
 * static AutoAttack state, lets game time pass with Step or WaitUntil, and then checks client
 * state, sent packets or the realm's view of the player. Settings normally leave a window when it
 * closes, so several tests close one first and then call Restart to prove that the values were
 * stored. Clearing Sent before an action limits later packet checks to what that action caused.
 */
using System.Numerics;
using Talveria.Client.Combat;
using Talveria.Client.Hud;
using Talveria.Client.Items;
using Talveria.Client.ItemWindows;
using Talveria.Client.Map;
using Talveria.Client.Quests;
using Talveria.Client.Startup;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

public sealed class AutoHuntTests
{
    const ushort WIND_ELIXIR = 7185, POTION = 7169, SHIELD_POTION = 7301;

    /// <summary>The settings packet up to the skills' delays. Ranges and times are indexes into <see cref="AutoAttackSettings"/>.</summary>
    const string HEAD = "03 01 01 3C 14 1E 28 32 04 24000000 0400 0500 0000 0000 0000 1E00 0000 0000 0000";

    static WorldPlayer Me => ViewportManager.Me!;

    /// <summary>
    /// Takes the expected bytes as hex text and compares the whole body, so one differing byte or a
    /// wrong length fails the test.
    /// </summary>
    static void AssertSent(TestGame game, ushort code, string hex) => Assert.Equal(Hex.Bytes(hex), game.LastBody(code));

    static TestGame AmongBurrs(byte classId = CharacterClass.DarkKnight)
    {
        var game = TestGame.InTown(classId);
        game.Warp(TestGame.HUNTING_GROUND, 70, 129);
        return game;
    }

    /// <summary>
    /// The same click starts and stops auto hunt, so a caller must know which state it is in.
    /// </summary>
    static void ToggleHunt(TestGame game) => game.Click("UIAutoAttackButton");

    [Fact]
    public void Received_settings_are_applied_and_sent_back_when_the_window_closes()
    {
        using var game = TestGame.InTown();
        // The first skill has both condition bits, of which only one counts. The second needs more than two attackers.
        game.Receive(PacketCode.AUTOATTACK_DATA, $"{HEAD} AF001200 1B00 0000 0000 0000 0000 00 00 00 00 00 40380000 01000000 0D1C 00000000 00 01 00 04000000");
        // An entry holds delay, condition and subcondition. The 30 is the 1E00 in HEAD, and the
        // subcondition 2 stands for "more than two attackers". The two skills without data stay at
        // their default.
        Assert.Equal([new(30, 1, 3), new(0, 2, 2), default, default], AutoAttack.SkillData);
        // HEAD carries indexes for ranges and times, so these getters return the looked-up values
        // and not the received bytes.
        Assert.Equal(4, AutoAttack.GetAttackRange());
        Assert.Equal(3, AutoAttack.GetTimeToGoBack());
        Assert.Equal(5, AutoAttack.GetLootRange());
        Assert.Equal(AutoTarget.LowestHP, AutoAttack.GetTargetType());
        Assert.False(AutoAttack.RegularAttack);
        Assert.True(AutoAttack.UseEliteHP);
        Assert.True(AutoAttack.ReturnToSpot);
        Assert.NotEmpty(AutoAttack.AvailableItemList);

        game.Open<UIAutoAttack>();
        // Nothing was edited; closing the window is enough to send the settings.
        game.PressKey(Key.Escape);
        // The sent body is no copy of the received one. The first flag byte goes from AF to AD
        // because only one of the two condition bits survives, and the five empty single bytes
        // come back as five FFFF words.
        AssertSent(game, PacketCode.AUTOATTACK_DATA,
            $"{HEAD} AD001200 1B00 0000 0000 0000 0000 FFFF FFFF FFFF FFFF FFFF 40380000 01000000 0D1C 01 00 04000000");
    }

    [Fact]
    public void Auto_hunt_is_disabled_on_maps_without_monsters()
    {
        using var game = TestGame.InTown();
        // The realm moves the player here, so the client has to catch up: first its world changes,
        // then AwaitWorld runs before the button is clicked.
        game.Realm.World.Warp(game.Player, EventMaps.CHAOS_HOLD);
        game.WaitUntil(static () => WorldManager.World == WorldLocation.ChaosCastle, 20);
        game.AwaitWorld();
        ToggleHunt(game);
        Assert.False(AutoAttack.IsAutoAttack);
        // The same click works on a hunting map, which shows that the map caused the refusal and
        // not the button.
        game.Warp(TestGame.HUNTING_GROUND, 70, 129);
        ToggleHunt(game);
        Assert.True(AutoAttack.IsAutoAttack);
    }

    [Fact]
    public void Starting_auto_hunt_stops_a_walking_character()
    {
        using var game = TestGame.InTown();
        game.Command("peace").Warp(TestGame.HUNTING_GROUND, 64, 121);
        // The target lies 12 cells away, far enough that the character is still walking after half
        // a second. Otherwise the final check would pass without auto hunt stopping anything.
        Channels.TerrainClick.Invoke(WorldManager.GetHeight(64, 133));
        game.Step(0.5);
        Assert.True(Me.IsMove);
        ToggleHunt(game);
        Assert.False(Me.IsMove);
    }

    /// <summary>Starts a game in which auto hunt fights a monster that survives the test.</summary>
    static TestGame InLongFight(out Creature monster)
    {
        var game = TestGame.InTown();
        game.Warp(TestGame.HUNTING_GROUND, 64, 121);
        var person = game.Player.Person!;
        // A lambda cannot capture an out parameter, so the monster lives in this local and is
        // assigned to the parameter at the end.
        var target = game.Realm.World.Spawn(0, person.Map, person.Place + new Vector2(2, 0));
        // With this much life the monster outlasts the test, so a change in its life can be
        // measured at the end.
        target.MaxLife = 1_000_000;
        ToggleHunt(game);
        // Waits until the client sees the monster target the player, so that callers begin in a
        // running fight. The lookup has no null check, so the client must know the monster when
        // the condition is evaluated.
        game.WaitUntil(() => ViewportManager.FindUnit(target.Index)!.LastTarget == Me.ID);
        monster = target;
        return game;
    }

    [Fact]
    public void Stopping_auto_hunt_during_a_fight_lets_the_character_finish_it()
    {
        using var game = InLongFight(out var monster);
        ToggleHunt(game);
        // Read after the stop, so the damage found below was dealt after auto hunt had ended.
        var life = monster.Life;
        game.Step(5);
        Assert.True(monster.Life < life);
    }

    [Fact]
    public void Stopping_auto_hunt_while_running_away_does_not_resume_the_fight()
    {
        using var game = InLongFight(out var monster);
        // A click on the ground sends the character away from the monster while auto hunt is still
        // on. The wait below makes sure it is running before the hunt is stopped.
        game.Click(WorldManager.GetHeight(60, 125));
        game.WaitUntil(static () => Me.IsMove, 3);
        ToggleHunt(game);
        var life = monster.Life;
        game.Step(1);
        Assert.Equal(life, monster.Life);
        // Stopping must not cancel the player's own movement, whereas starting does cancel it.
        Assert.True(Me.IsMove);
    }

    [Fact]
    public void Changing_the_skill_bar_during_auto_hunt_keeps_the_players_selected_skill()
    {
        using var game = AmongBurrs();
        // Key 2 selects the skill in bar slot 1, since the slots count from zero; the check of
        // GetSkillBind(1) below relies on this.
        game.PressKey(Key.D2);
        var own = SkillManager.SelectedSkill;
        // With no hunting skills set, auto hunt changes the selection to 0, and the wait below
        // uses that as the sign that the player's own selection has been replaced.
        Array.Clear(AutoAttack.Skill);
        ToggleHunt(game);
        game.WaitUntil(static () => SkillManager.SelectedSkill == 0);
        // Changes an unrelated slot while 0 is selected. The remembered PlayerSkill must not take
        // over that 0, or stopping would hand the player an empty selection.
        SkillManager.BindSkill(9, SkillManager.GetSkillBind(2));
        Assert.Equal(own, AutoAttack.PlayerSkill);
        ToggleHunt(game);
        Assert.Equal(own, SkillManager.GetSkillBind(1));
        Assert.Equal(own, SkillManager.SelectedSkill);
    }

    [Fact]
    public void Auto_hunt_of_a_new_wizard_uses_a_spell()
    {
        using var game = TestGame.InTown(CharacterClass.DarkWizard);
        // The test sets nothing itself, so these are the values that a new character starts with.
        Assert.Equal([SkillDef.ENERGY_BALL, 0, 0, 0, 0], AutoAttack.Skill);
    }

    [Fact]
    public void Picked_skills_and_their_conditions_are_saved()
    {
        using var game = TestGame.InTown(CharacterClass.DarkWizard);
        Array.Clear(AutoAttack.Skill);
        game.PressKey(Key.Z);
        var slots = game.Locate<UIAutoAttack>().Find<Element>("Skills").Node.All<UISpellSlot>().ToArray();
        // Both slots get the same entry of the list. A skill occupies one slot at a time, so the
        // second pick empties the first slot.
        foreach (var slot in slots[..2])
        {
            game.Click(slot);
            game.Locate<UIAutoAttackPicker>().Click("UIAutoAttackSkillList");
        }
        // The conditions window is open after a skill was picked and belongs to the slot handled
        // last, here slots[1].
        var conditions = game.Locate<UIAutoAttackConditions>();
        conditions.Find<UISlider>("_delay").Value = 12;
        conditions.Click("_apply");
        var skill = slots[1].GetSkill()!.Id;

        // Closing the message box, or the whole window, must not clear the slot.
        game.Click(slots[1]);
        game.Step(0.3);
        game.PressKey(Key.Escape);
        Assert.True(slots[1].IsAssigned);

        // Opens the slot's message box again, this time to close the whole window beneath it
        // instead of pressing Escape.
        game.Click(slots[1]);
        UIWindow.GetWindow<UIAutoAttack>()!.Hide();
        game.Step(0.5);
        game.Restart();
        // Picking the same skill again moved it to the second slot.
        Assert.Equal([0, skill, 0, 0, 0], AutoAttack.Skill);
        // Condition data is shifted by one against the skills: SkillData[0] belongs to Skill[1],
        // the slot whose delay was set to 12.
        Assert.Equal(12, AutoAttack.SkillData[0].Delay);
    }

    [Fact]
    public void Loot_and_manager_settings_are_saved_even_if_a_list_is_still_open()
    {
        using var game = TestGame.InTown();
        var window = game.Open<UIAutoAttack>().Tab(1);
        // The last button is the longest choice used here, 8 hours, and is checked as 28,800
        // seconds after the restart.
        game.Click(window.Find<Element>("_managerTimeContent").Node.All<Button>().Last());
        window.Click("_qualityFilterButton");
        game.Click(game.Locate<UIAutoAttackQualities>().Node.All<CheckBox>().First());
        window.Click("_itemFilterButton");
        game.Locate<UIItemFilter>().Click("_scrollRect/UIItemFilterComponent");
        // The item filter has not been closed, so hiding the parent window has to collect its
        // choice as well.
        UIWindow.GetWindow<UIAutoAttack>()!.Hide();
        game.Step(0.5);

        game.Restart();
        Assert.Equal(8 * 3600u, AutoAttack.ManagerUsageTime);
        Assert.Single(AutoAttack.ItemList);
        Assert.Single(UIAutoAttackQualities.Chosen);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Settings_in_open_windows_apply_when_auto_hunt_starts_and_are_sent_before_logout(bool closesProgram)
    {
        using var game = AmongBurrs();
        // Changes the setting but leaves the window open, so the new value has not been applied by
        // closing it.
        game.Open<UIAutoAttack>().Click("_regularAttackToggle");
        AutoAttack.StartStopAutoAttack();
        // Starting auto hunt took over the value from the open window.
        Assert.False(AutoAttack.RegularAttack);
        game.Open<UIAutoPotion>().Click("_health/_enabled");

        // Without a connection, closing these windows would lose their settings, so Escape is ignored.
        game.CutConnection();
        game.Step(1);
        game.PressKey(Key.Escape);
        Assert.True(TestGame.IsOpen<UIAutoAttack>());
        Assert.True(TestGame.IsOpen<UIAutoPotion>());
        Assert.False(TestGame.IsOpen<UIMenu>());

        game.AwaitReconnect();
        // Still one entry, so the reconnect resumed the player's session and did not enter the
        // world a second time.
        Assert.Equal(1, game.Player.Entries);
        // Drops earlier packets, so the settings found below must have been sent by the logout or
        // shutdown.
        game.Sent.Clear();

        if (closesProgram) Game.ShutDown();
        else Channels.RequestLogout.Invoke(LogoutKind.CharacterSelect);
        var codes = game.Sent.ConvertAll(static packet => packet.Code);
        // The logout has to come last, because settings sent after it would arrive when the
        // character has already left.
        if (!closesProgram) Assert.Equal(PacketCode.LOGOUT, codes[^1]);
        Assert.True(codes.Contains(PacketCode.AUTO_POTION) && codes.Contains(PacketCode.AUTOATTACK_DATA));
    }

    [Fact]
    public void Safe_zones_warps_death_and_the_server_stop_auto_hunt()
    {
        using var game = TestGame.InTown();
        // The order matters: StandInTown needs the player in town, where only the first round
        // starts. The later rounds begin on the hunting ground.
        Action[] ends = [StandInTown, WarpAway, ForbidHunting, Die];
        foreach (var end in ends)
        {
            // Allows hunting again, since ForbidHunting switches it off and the next start would
            // be refused.
            game.Command("hunting 1");
            AutoAttack.StartStopAutoAttack(true);
            end();
            game.Step(0.1);
            Assert.False(AutoAttack.IsAutoAttack);
            AssertSent(game, PacketCode.AUTOATTACK_STATE, "00");
            // Brings the player back after the rounds that end elsewhere, so the next ending is
            // tested where hunting is possible.
            if (WorldManager.World != TestGame.HUNTING_GROUND) game.Warp(TestGame.HUNTING_GROUND, 64, 121);
        }
        // Here the ban comes before the start, so auto hunt must not begin at all, rather than
        // being stopped.
        game.Command("hunting 0");
        AutoAttack.StartStopAutoAttack(true);
        Assert.False(AutoAttack.IsAutoAttack);

        void StandInTown() => game.Step(0.5);
        // The player is already on this map, so the warp itself stops auto hunt and no change of
        // map is needed.
        void WarpAway() => game.Warp(TestGame.HUNTING_GROUND, 64, 121);
        void Die() => game.Command("hurt 100");

        void ForbidHunting()
        {
            // By now no answer is pending, so the game treats this as an order and confirms it.
            game.Step(4);
            game.Command("hunting 0");
        }
    }

    [Fact]
    public void A_late_answer_from_the_server_is_applied_but_not_sent_back()
    {
        using var game = AmongBurrs();
        // Starting and stopping at once leaves answers pending, so the states received below count
        // as late answers and not as orders from the server.
        AutoAttack.StartStopAutoAttack(true);
        AutoAttack.StartStopAutoAttack(false);
        game.Sent.Clear();
        game.Receive(PacketCode.AUTOATTACK_STATE, "01 01 00");
        Assert.True(AutoAttack.IsAutoAttack);
        game.Receive(PacketCode.AUTOATTACK_STATE, "00 01 00");
        Assert.False(AutoAttack.IsAutoAttack);
        // Replying to a late answer could make client and server keep correcting each other; an
        // order that comes without a pending answer is confirmed instead.
        Assert.Equal(0, game.CountSent(PacketCode.AUTOATTACK_STATE));
    }

    [Fact]
    public void Auto_hunt_uses_a_skill_only_when_its_condition_and_delay_are_met()
    {
        using var game = TestGame.InTown(CharacterClass.DarkWizard);
        game.Command("peace");
        game.Warp(TestGame.HUNTING_GROUND, 64, 121);
        var person = game.Player.Person!;
        Array.Clear(AutoAttack.Skill);
        AutoAttack.Skill[1] = SkillDef.ENERGY_BALL;
        // SkillData[0] belongs to Skill[1]: more than one monster in range, and 30 seconds since the last use.
        AutoAttack.SkillData[0] = new(Delay: 30, AutoAttackSkill.WITHIN_RANGE, SubCondition: 1);
        // Regular attacks send the same packet as skills, so they must be off for the counts below
        // to measure the skill alone.
        AutoAttack.RegularAttack = false;
        AutoAttack.AttackRange = 3;
        // One monster in range is not more than one, so the skill has to stay unused.
        game.Realm.World.Spawn(0, person.Map, person.Place + new Vector2(2, 0), 50).IsControlled = true;
        ToggleHunt(game);
        game.Step(3);
        Assert.Equal(0, game.CountSent(PacketCode.ATTACK));

        // The second monster raises the count to two, which meets the condition.
        game.Realm.World.Spawn(0, person.Map, person.Place + new Vector2(-2, 0), 50).IsControlled = true;
        game.Step(25);
        Assert.Equal(1, game.CountSent(PacketCode.ATTACK));
        // If the first cast came 1 second after the second monster, the next is due at 31: the
        // check at 25 seconds still sees one attack, and the check at 33 sees two.
        game.Step(8);
        Assert.Equal(2, game.CountSent(PacketCode.ATTACK));
    }

    /// <summary>
    /// The cases cover the edge of the default loot range, where 8 cells are in and 9 are out, and
    /// each flag with an item it takes and one it leaves.
    /// </summary>
    [Theory]
    [InlineData(AutoAttackFlag.AUTO_ATTACK_LOOT_FLAG_ALL, POTION, 8, true)]
    [InlineData(AutoAttackFlag.AUTO_ATTACK_LOOT_FLAG_ALL, POTION, 9, false)]
    [InlineData(AutoAttackFlag.AUTO_ATTACK_LOOT_FLAG_ZEN, Item.Zen, 1, true)]
    [InlineData(AutoAttackFlag.AUTO_ATTACK_LOOT_FLAG_ZEN, POTION, 1, false)]
    [InlineData(AutoAttackFlag.AUTO_ATTACK_LOOT_FLAG_SELECTED, POTION, 1, true)]
    [InlineData(AutoAttackFlag.AUTO_ATTACK_LOOT_FLAG_SELECTED, Item.Zen, 1, false)]
    public void Auto_hunt_picks_up_only_selected_items_in_range(uint flags, ushort item, int cells, bool isWanted)
    {
        using var game = TestGame.InTown();
        AutoAttack.LootFlag = flags;
        // The list is filled in every case, so the potion refused under the ZEN flag shows that
        // the list counts only when the SELECTED flag is set.
        AutoAttack.ItemList = [POTION];
        Assert.Equal(isWanted, AutoAttack.IsLootable(new Item(item), Me.Position.X + cells, Me.Position.Z));
    }

    [Fact]
    public void The_hunt_manager_is_refused_in_town_and_closes_the_connection_elsewhere()
    {
        using var game = TestGame.InTown();
        game.Open<UIAutoAttack>().Tab(1).Click("_managerStartButton");
        // Confirms the start; the refusal then appears as a second pop-up, which needs an Accept
        // of its own.
        game.Accept();
        Assert.Contains("safe place", game.Step(0.3).PopUp.Text);
        game.Accept();

        game.Warp(TestGame.HUNTING_GROUND, 64, 121);
        game.Open<UIAutoAttack>().Tab(1).Click("_managerStartButton");
        game.Accept();
        // Leaves time for the request to be sent and the connection to be closed, both of which
        // are checked below.
        game.Step(8);
        AssertSent(game, PacketCode.AUTO_ATTACK_MANAGER, "100E0000");
        Assert.False(NetworkManager.IsConnected);

        // Dismissing the notice leads back to the login scene.
        game.Accept();
        game.WaitUntil(() => SceneLoader.IsLogin);
    }

    [Fact]
    public void The_hunt_manager_is_refused_in_a_match_that_needs_the_connection()
    {
        using var game = TestGame.InTown();
        game.Command("event deck").Step(3);
        game.AwaitWorld();
        game.Open<UIAutoAttack>().Tab(1).Click("_managerStartButton");
        game.Accept();
        game.Step(0.3);
        Assert.Contains("not open on this map", game.PopUp.Text);
    }

    /// <summary>
    /// The last number is the highest level allowed after one hour: a level 8 character may reach
    /// 25 at most, while one at 400 must stay at 400.
    /// </summary>
    [Theory]
    [InlineData(8, World.HUNTING_GROUND, "Golems", 25)]
    [InlineData(400, World.SNOW, "Warden", 400)]
    public void The_hunt_manager_gains_little_from_monsters_that_are_too_strong(int level, ushort map, string mark, int highestLevel)
    {
        using var game = TestGame.InTown();
        var place = game.Realm.World.Map(map).Marks.First(one => one.Name == mark).Place;
        game.Command($"level {level}").Warp(map, (int)place.X, (int)place.Y);
        game.Open<UIAutoAttack>().Tab(1).Click("_managerStartButton");
        game.Accept();
        game.Step(0.3);
        // Read before the clock is replaced, so the new clock returns one fixed moment an hour
        // ahead.
        var later = RealTime.Clock.AddHours(1);
        RealTime.ReplaceClock(() => later);
        // The reward is worked out when the player comes back, so the clock has to be moved before
        // this.
        game.Restart();
        Assert.InRange(game.Player.Character.Level, level, highestLevel);
        Assert.DoesNotContain(": 0 experience", game.PopUp.Text);
    }

    /// <summary>
    /// An absence of 30 minutes counts in full, while one of 600 minutes is cut to the 60 that were
    /// booked.
    /// </summary>
    [Theory]
    [InlineData(30, 30, true)]
    [InlineData(600, 60, false)]
    public void The_hunt_manager_rewards_its_booked_time_once(int minutesAway, int minutesHunted, bool takesCoins)
    {
        using var game = TestGame.InTown();
        game.Command("level 50").Warp(TestGame.HUNTING_GROUND, 64, 121);
        var coins = game.Player.Purse.Coins;
        // The extra half minute covers the time spent before the manager starts, so that the full
        // number of minutes has passed on return.
        var later = RealTime.Clock.AddMinutes(minutesAway + 0.5);
        AutoAttack.LootFlag = takesCoins ? AutoAttackFlag.AUTO_ATTACK_LOOT_FLAG_ZEN : AutoAttackFlag.AUTO_ATTACK_LOOT_FLAG_JEWELS;
        // The flag was set directly and not in a window, so no closing window would save it before
        // the manager starts.
        AutoAttack.SaveData();
        game.Open<UIAutoAttack>().Tab(1).Click("_managerStartButton");
        game.Accept();
        game.Step(0.3);
        RealTime.ReplaceClock(() => later);
        game.Restart();
        Assert.StartsWith($"Your manager hunted for {minutesHunted} min: ", game.PopUp.Text);
        // Checks both directions: coins must grow with the ZEN flag and must not grow with the
        // JEWELS flag.
        Assert.Equal(takesCoins, game.Player.Purse.Coins > coins);

        var log = Assert.Single(game.Player.Character.GetSaved<HuntingLogAnswers.Book>().Days);
        Assert.Equal(60 * minutesHunted, log.Seconds);
        var kills = log.Totals[(int)UIHuntingLog.GraphTypeData.MONSTERS_KILLS];
        var experience = log.Totals[(int)UIHuntingLog.GraphTypeData.EXP_GAINED];
        Assert.True(kills > 0);
        Assert.True(experience > kills);
        // A second login must not pay again, so no report may appear.
        game.Restart();
        Assert.Empty(TestGame.OpenPopUps);
    }

    [Fact]
    public void Auto_potion_sends_only_changed_settings_and_works_only_outside_of_town()
    {
        using var game = TestGame.InTown();
        game.Command("peace");
        // The first entry has the unknown type 5, which the game must skip.
        game.Receive(PacketCode.AUTO_POTION, "05 01010101 00 00000041 01 00010028");
        game.Open<UIAutoPotion>().Click("_health/_enabled");
        game.PressKey(Key.Escape);
        // Several settings were received but only one was changed, so a single packet goes out.
        Assert.Equal(1, game.CountSent(PacketCode.AUTO_POTION));
        AssertSent(game, PacketCode.AUTO_POTION, "00 01 00 00 41");

        game.Restart();
        // After the restart the button shows the setting as on, which proves that it was stored.
        Assert.True(game.Locate().Find<UIAutoPotionButton>("AutoPotion").IsActive);
        game.Command("hurt 50");
        game.Step(0.3);
        // Life is low but the player is in town, so no potion may be used.
        Assert.Equal(0, game.CountSent(PacketCode.ITEM_USE));

        game.Warp(TestGame.HUNTING_GROUND, 64, 121);
        game.Command("hurt 50");
        game.Step(1);
        // A second potion is allowed, because one may not lift life above the limit.
        Assert.InRange(game.CountSent(PacketCode.ITEM_USE), 1, 2);
        Assert.True(UserManager.GetPowerPercent(UnitPower.Life) > 65);
    }

    [Fact]
    public void Auto_potion_set_to_always_stops_at_full_health()
    {
        using var game = TestGame.InTown();
        game.Command("peace").Warp(TestGame.HUNTING_GROUND, 64, 121);
        // Percent is 10, but the damage below leaves more life than that. Potions are therefore
        // used because of Always and not because of the limit.
        Channels.AutoPotionUpdate.Invoke(new(AutoPotionData.HP, Enabled: true, Damage: false, Always: true, Percent: 10));
        game.Step(1);
        // Even with Always set, nothing is used while life is full.
        Assert.Equal(0, game.CountSent(PacketCode.ITEM_USE));
        game.Command("hurt 50");
        game.Step(2);
        Assert.Equal(100, UserManager.GetPowerPercent(UnitPower.Life));
        Assert.InRange(game.CountSent(PacketCode.ITEM_USE), 1, 4);
    }

    [Fact]
    public void Dying_with_auto_potion_on_shows_no_error()
    {
        using var game = TestGame.InTown();
        game.Command("peace").Warp(TestGame.HUNTING_GROUND, 64, 121);
        game.Open<UIAutoPotion>().Click("_health/_enabled");
        game.PressKey(Key.Escape);
        game.Command("die");
        // Waits for the whole return after death: the character must be back in world 0, loaded
        // and alive. The extra second then gives a late error time to show.
        game.WaitUntil(static () => WorldManager.World == 0 && !WorldManager.IsLoading && Me.IsLive, 20);
        game.Step(1);
        Assert.Empty(TestGame.OpenPopUps);
    }

    [Fact]
    public void Auto_potion_uses_a_shield_potion_when_the_shield_is_low()
    {
        using var game = TestGame.InTown();
        game.Command("peace").Command($"item {SHIELD_POTION} 5").Warp(TestGame.HUNTING_GROUND, 64, 121);
        CharacterManager.SetBindPotion(0, new Item(SHIELD_POTION));
        game.Open<UIAutoPotion>().Click("_shield/_enabled");
        game.PressKey(Key.Escape);
        // The shield is still full, so switching the setting on must not use a potion.
        Assert.Equal(0, game.CountSent(PacketCode.ITEM_USE));

        // Drains the shield on the realm's side; the client learns of it during the next step.
        CharacterSheet.Fill(game.Player.Person!, CharacterSheet.SHIELD, -1000);
        game.Step(0.5);
        Assert.Equal(1, game.CountSent(PacketCode.ITEM_USE));
        Assert.True(UserManager.GetPowerPercent(UnitPower.Shield) > 40);
        // One of the five potions is gone, which matches the single use that was sent.
        Assert.Equal(4, InventoryManager.Instance.GetItemAmount(new Item(SHIELD_POTION)));
    }

    [Theory, Long, InlineData(CharacterClass.Elf), InlineData(CharacterClass.DarkKnight)]
    public void Auto_hunt_runs_unattended_for_an_hour(byte classId)
    {
        using var game = AmongBurrs(classId);
        game.Command("level 20");
        game.Player.Bags.Give(new Thing(WIND_ELIXIR, 5));
        game.Player.Purse.Give(100_000);
        game.Command("fray 40");
        // The client must have received the items and skills before they are looked up below.
        game.Step(1);
        var known = SkillManager.GetSkills().Values.Where(static skill => skill.HasChainedId(SkillChainedId.LEARNED)).ToArray();
        var buff = known.First(static skill => skill.IsBuff && skill.GetChainedValue(SkillChainedId.BUFF_ID) != 0);
        AutoAttack.Skill[0] = SkillManager.GetSkillBind(0);
        AutoAttack.Buff[0] = buff.Id;
        AutoAttack.BuffItem[0] = InventoryManager.Instance.GetBuffItemList()[WIND_ELIXIR].Item;
        // Healers get no potion limit, so their life has to come from the healing skill. The check
        // for HEAL at the end depends on this split.
        AutoAttack.UsePotionPercent = (byte)(AutoAttackProc.IsHealer ? 0 : 70);
        AutoAttack.AutoHealingPercent = 70;
        var spot = Me.Position;
        var memory = new List<long>();
        var codes = new HashSet<ushort>();
        var skills = new HashSet<ushort>();
        ToggleHunt(game);

        for (var minute = 0; minute < 60; minute++)
        {
            // Hurts the character in minutes 1, 21 and 41, so that healing or potions are needed
            // during the run.
            if (minute % 20 == 1) game.Command("hurt 35");
            var idle = 0;
            var wasHome = false;
            for (var second = 0; second < 60; second++)
            {
                // Cleared each second, so the limit below applies to the packets of one second.
                game.Sent.Clear();
                game.Step(1);
                Assert.InRange(game.Sent.Count, 0, 25);
                codes.UnionWith(game.Sent.Select(static packet => packet.Code));
                foreach (var attack in game.AllSent(PacketCode.ATTACK))
                {
                    // Skips the attacker, the target and whether a skill is used.
                    attack.Skip(2 * sizeof(uint) + sizeof(bool));
                    skills.Add(attack.GetUInt16());
                }
                var isBusy = Me.IsMove || game.Sent.Any(static packet => packet.Code is PacketCode.ATTACK or PacketCode.ITEM_LOOT);
                // Counts seconds in a row without moving, attacking or looting while a monster is
                // near. Being busy or having no target resets it, and the fifth such second fails
                // the test.
                idle = isBusy || ViewportManager.GetNearestTarget(0) is null ? 0 : idle + 1;
                Assert.True(idle < 5, $"The character idles beside a monster in minute {minute}.");
                // Being within 2 cells of the start once a minute is enough, since the character
                // may leave its spot to fight and loot.
                wasHome |= WorldData.DistanceFloor(Me.Position, spot) <= 2;
            }
            Assert.True(AutoAttack.IsAutoAttack && wasHome, $"Auto hunt has stopped or left its spot in minute {minute}.");
            // The first sample waits 15 minutes, so memory filled while the game warms up does not
            // count as growth.
            if (minute is 14 or 59) memory.Add(GC.GetTotalMemory(forceFullCollection: true));
        }
        // The first set is the required one: all its codes must occur, and others may occur too.
        Assert.Superset(new HashSet<ushort> { PacketCode.ITEM_LOOT, PacketCode.ITEM_REPAIR, PacketCode.ITEM_USE }, codes);
        Assert.Superset(new HashSet<ushort> { AutoAttack.Skill[0], buff.Id }, skills);
        Assert.Equal(AutoAttackProc.IsHealer, skills.Contains(SkillDef.HEAL));
        // Memory may shrink by any amount but may grow by no more than 4 MB in the 45 minutes
        // between the samples.
        Assert.InRange(memory[1] - memory[0], long.MinValue, 4_000_000);
    }
}
