/*
 * Teaches a knight skills at the trainer, raises their ranks and moves them on and off the bar,
 * through the windows a player would use. Learning and upgrading are decided by the realm, so
 * these tests step the game before they look at the result, while a change to the bar is visible
 * at once. Some tests go round the windows: they send a request directly to see the realm refuse
 * it, or hand the client a packet that the realm would not send in that situation.
 */
using Talveria.Client.Character;
using Talveria.Client.Combat;
using Talveria.Client.Social;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

public sealed class SkillWindowTests : IDisposable
{
    /// <summary>
    /// The trainer's id for TalkTo, and the item of which one upgrade uses up one.
    /// </summary>
    const ushort TRAINER = 304, SALT_RUNE = 8930;

    /// <summary>A knight's skills of the levels 1, 8 and 12.</summary>
    const ushort FIRST = 19, EARLY = 22, LATE = 23;

    /// <summary>The trainer's price for the skill of level 8.</summary>
    const int EARLY_PRICE = 960;

    readonly TestGame _game = TestGame.InTown(CharacterClass.DarkKnight);

    public void Dispose() => _game.Dispose();

    /// <summary>
    /// These are properties, so each use finds the window that exists at that moment.
    /// </summary>
    Locator Trainer => _game.Locate<UIClassTrainer>();
    Locator Skills => _game.Locate<UISkill>();
    Locator Upgrade => _game.Locate<UISkillUpgrade>();

    /// <summary>
    /// Slots that are off are passed over. First throws if no slot shows the skill, so a test stops
    /// here and not at a later click.
    /// </summary>
    static UISpellSlot SlotOf(Locator window, ushort skill) => window.Node.All<UISpellSlot>().First(slot => slot.IsOn && slot.GetSkill()?.Id == skill);

    /// <summary>Counts from 0, the windows from 1.</summary>
    static int RankOf(ushort skill) => SkillManager.GetSkill(skill)!.GetChainedValue(SkillChainedId.LEVEL);

    /// <summary>
    /// The window lists its bar slots in order, so the index is also the place that GetSkillBind
    /// takes.
    /// </summary>
    SkillBindSlot Place(int place) => Skills.Node.All<SkillBindSlot>()[place];

    [Fact]
    public void The_chat_announces_new_skills_and_ranks_at_a_new_level()
    {
        // Enough experience for several levels at once.
        CharacterSheet.GainExperience(_game.Player, 100_000);
        _game.Step();
        var lines = _game.Locate<UIChat>().Tab((int)ChatType.System).Texts;
        Assert.All(["runes", "Trainer"], word => Assert.Contains(lines, line => line.Contains(word)));
    }

    [Fact]
    public void A_skill_is_learned_upgraded_put_on_the_bar_and_saved()
    {
        _game.Command("level 10").Command($"item {SALT_RUNE}").TalkTo(TRAINER);
        _game.Step(0.3);
        var coins = _game.Player.Purse.Coins;
        Assert.False(SkillManager.GetSkill(EARLY)!.IsLearned);
        Trainer.Click("_skillLearnButton");
        _game.Step(0.3);
        Assert.Equal(coins - EARLY_PRICE, _game.Player.Purse.Coins);
        // The trainer moves on to the next skill at once. That one needs level 12, and the
        // character has level 10, so the button is disabled.
        Assert.Equal(SkillManager.GetSkill(LATE)!.Name, Trainer.Text("_nameText"));
        Assert.False(Trainer.Find<Button>("_skillLearnButton").Interactable);

        _game.PressKey(Key.Escape);
        _game.PressKey(Key.K);
        _game.Drag(SlotOf(Skills, EARLY), Place(8));
        // This time the target is the bar on the screen, not the one inside the window. Both must
        // accept a skill.
        _game.Drag(SlotOf(Skills, EARLY), _game.Locate("UIActionBar").Node.All<SkillBindSlot>()[9]);
        // A skill has one place on the bar, so the second drop has moved it from 8 to 9 and left 8
        // without it.
        Assert.Equal([9], Enumerable.Range(0, 10).Where(static place => SkillManager.GetSkillBind(place) == EARLY));

        // Kept for the last check, which shows that the new rank still raises the damage after the
        // restart.
        var damage = SkillManager.GetSkill(EARLY)!.GetChainedValue(SkillChainedId.DAMAGE);
        _game.Click(SlotOf(Skills, EARLY));
        Skills.Click("_upgradeButton");
        _game.Step(0.3);
        Upgrade.Click("_button");
        _game.Accept();
        _game.Step(0.3);
        // One upgrade is rank 1 counted from 0. The upgrade window shows it as "(1/5)", the skill
        // window as "Rank 2", and RankOf returns 1.
        Assert.EndsWith("(1/5)", Upgrade.Text("_head"));
        Assert.False(Upgrade.Find<Button>("_button").Interactable);
        Assert.Equal("Rank 2", Skills.Text("_levelText"));
        // The upgrade window is still open and must follow the selection in the skill window.
        _game.Click(SlotOf(Skills, FIRST));
        _game.Step(0.3);
        Assert.Equal($"{SkillManager.GetSkill(FIRST)!.Name} (0/5)", Upgrade.Text("_head"));

        _game.Restart();
        Assert.Equal(FIRST, SkillManager.SelectedSkill);
        Assert.True(_game.Locate().Find<Element>("UISelectedSkill").IsOn);
        Assert.Equal(1, RankOf(EARLY));
        Assert.Equal(EARLY, SkillManager.GetSkillBind(9));
        Assert.Equal(0, _game.Player.Bags.Count(SALT_RUNE));
        Assert.True(SkillManager.GetSkill(EARLY)!.GetChainedValue(SkillChainedId.DAMAGE) > damage);
    }

    [Fact]
    public void A_double_click_buys_one_skill()
    {
        // Level 30 is enough for the next skill, too. The trainer shows it after the first
        // purchase, so the second click could buy it if nothing held it back.
        _game.Command("level 30").TalkTo(TRAINER);
        _game.Step(0.3);
        var coins = _game.Player.Purse.Coins;
        Trainer.DoubleClick("_skillLearnButton");
        _game.Step(0.3);
        Assert.Equal(coins - EARLY_PRICE, _game.Player.Purse.Coins);
        Assert.True(SkillManager.GetSkill(EARLY)!.IsLearned);
        Assert.False(SkillManager.GetSkill(LATE)!.IsLearned);
    }

    [Theory]
    [InlineData(FIRST, "You already know this skill.")]
    [InlineData(LATE, "Your level is too low for this skill.")]
    [InlineData(EARLY, "You do not have enough coins.")]
    [InlineData(17, "Your class cannot learn this skill.")]
    public void A_refused_skill_shows_the_reason_and_costs_nothing(ushort skill, string why)
    {
        _game.Command("level 10").TalkTo(TRAINER);
        // Leaves one coin less than the price, 959 of 960, so the skill of level 8 fails because
        // of the coins and nothing else.
        _game.Player.Purse.TryPay(_game.Player.Purse.Coins - (EARLY_PRICE - 1));
        _game.Step(0.3);
        // The server checks the coins, so the button stays enabled.
        Assert.True(Trainer.Find<Button>("_skillLearnButton").Interactable);
        // Sent without the window, so that the realm's own checks answer, even for skills that the
        // trainer does not offer.
        OutPacket.Create(PacketCode.SKILL_LEARN).AddUInt16(skill).Send();
        _game.Step(0.3);
        Assert.Equal(why, _game.PopUp.Text);
        Assert.Equal(EARLY_PRICE - 1, _game.Player.Purse.Coins);
    }

    [Fact]
    public void A_refused_upgrade_ends_the_request_and_costs_nothing()
    {
        _game.Command("level 10").Command($"item {SALT_RUNE}").PressKey(Key.K);
        _game.Click(SlotOf(Skills, FIRST));
        Skills.Click("_upgradeButton");
        _game.Step(0.3);
        // The window got its information at level 10 and still lets the player click. The level
        // falls afterwards, so it is the realm that has to refuse.
        _game.Command("level 2");
        Upgrade.Click("_button");
        _game.Accept();
        _game.Step(0.3);
        // A refusal is an answer as well, so the window must stop waiting. The rank and the rune
        // stay as they were.
        Assert.False(Request.IsWaiting(UIWindow.Find<UISkillUpgrade>()!));
        Assert.Equal(0, RankOf(FIRST));
        Assert.Equal(1, _game.Player.Bags.Count(SALT_RUNE));
        Assert.Contains("level", _game.PopUp.Text);
    }

    [Fact]
    public void Selecting_another_skill_closes_the_upgrade_confirmation()
    {
        _game.Command("level 10").Command($"item {SALT_RUNE}").PressKey(Key.K);
        _game.Click(SlotOf(Skills, FIRST));
        Skills.Click("_upgradeButton");
        _game.Step(0.3);
        Upgrade.Click("_button");
        Assert.Single(TestGame.OpenPopUps);
        _game.Step(0.3);
        // The open confirmation is about the first skill. If it stayed, the player could accept an
        // upgrade for a skill that the window no longer shows.
        _game.Click(SlotOf(Skills, SkillDef.TWISTING_SLASH));
        _game.Step(0.3);
        Assert.Empty(TestGame.OpenPopUps);
    }

    [Fact]
    public void Coin_changes_request_the_ranks_at_most_once_a_second()
    {
        UIWindow.Open<UISkillUpgrade>()!.Show(FIRST);
        // Opening the window sends a request of its own. This second keeps it from delaying the
        // first one that is counted, and Clear removes it from the count.
        _game.Step(1);
        _game.Sent.Clear();
        for (var i = 0; i < 30; i++) _game.Player.Purse.Give(1);
        _game.Step(0.5);
        for (var i = 0; i < 30; i++) _game.Player.Purse.Give(1);
        _game.Step(0.3);
        // The first change sends a request at once. After 0.8 seconds the other 59 changes are
        // still held back.
        Assert.Equal(1, _game.CountSent(PacketCode.SKILL_UPGRADE_INFORMATION));
        _game.Step(1);
        // The changes held back lead to one more request, so the window does not miss the last of
        // them.
        Assert.Equal(2, _game.CountSent(PacketCode.SKILL_UPGRADE_INFORMATION));
    }

    [Fact]
    public void Only_five_ranks_are_shown_but_all_are_read()
    {
        // Keeps the realm's answer away, so the window has the two packets below as its only
        // source.
        _game.IgnoredCodes.Add(PacketCode.SKILL_UPGRADE_INFORMATION);
        UIWindow.Open<UISkillUpgrade>()!.Show(FIRST);
        // The second answer is about a skill that the window does not show. Each answer has its skill's id as the level.
        foreach (var skill in (ushort[])[FIRST, LATE])
            _game.Receive(PacketCode.SKILL_UPGRADE_INFORMATION, packet =>
            {
                packet.AddBool(true).AddUInt16(skill).AddUInt8(0).AddUInt8(7);
                // Seven ranks follow the count of 7. The client must read all of them, including
                // the two it does not show, or it would take the closing bool from the middle of
                // the sixth.
                for (var i = 0; i < 7; i++)
                    packet.AddUInt8(0).AddInt32(skill).AddBool(false).AddThing(new(SALT_RUNE)).AddInt32(1).AddBool(false).AddInt32(1).AddInt32(5);
                packet.AddBool(true);
            });
        // Five texts with level 19 show two things: the ranks beyond the fifth are not displayed,
        // and the later answer about the other skill, with level 23, was ignored.
        Assert.Equal(5, Upgrade.Texts.Count(static text => text == $"From level {FIRST}"));
        // The next rank is not among the five that are shown, but can be bought all the same.
        Upgrade.Click("_button");
        _game.Accept();
        Assert.Equal(FIRST, _game.LastSent(PacketCode.SKILL_UPGRADE).GetUInt16());
    }

    [Fact]
    public void Only_learned_skills_can_be_put_on_the_bar_and_removed_there()
    {
        _game.PressKey(Key.K);
        // The skill is not learned yet, so neither the right click nor the drag may send anything
        // to the realm.
        _game.RightClick(SlotOf(Skills, EARLY));
        _game.Drag(SlotOf(Skills, EARLY), Place(9));
        Assert.Equal(0, _game.CountSent(PacketCode.SKILL_BIND));

        _game.Click(Place(0));
        Skills.Click("_unbindButton");
        Assert.Equal(SkillManager.NO_SKILL, SkillManager.GetSkillBind(0));
        // A right click in the list puts the skill in the place that was just emptied. A right
        // click on the bar, further below, takes it off again.
        _game.RightClick(SlotOf(Skills, FIRST));
        _game.Step(1);
        // The skill is on the bar already, so it stays where it is.
        _game.RightClick(SlotOf(Skills, FIRST));
        Assert.Equal(FIRST, SkillManager.GetSkillBind(0));
        _game.RightClick(Place(0));
        Assert.Equal(SkillManager.NO_SKILL, SkillManager.GetSkillBind(0));
    }

    [Fact]
    public void The_selected_skill_stays_shown_when_a_level_or_a_weapon_changes_its_damage()
    {
        const int DAGGER = 12;

        _game.PressKey(Key.K);
        // This skill is not learned yet, but it can be selected to read about it.
        _game.Click(SlotOf(Skills, EARLY));
        _game.Command("level 40").Command($"wear {DAGGER} 3");
        _game.Step(0.3);
        Assert.Equal(SkillManager.GetSkill(EARLY)!.Name, Skills.Text("_nameText"));
    }

    [Fact]
    public void A_removed_skill_disappears_from_the_window()
    {
        _game.PressKey(Key.K);
        _game.Click(SlotOf(Skills, FIRST));
        var name = SkillManager.GetSkill(FIRST)!.Name;
        // A server may send the removal twice.
        for (var times = 0; times < 2; times++) _game.Receive(PacketCode.SKILL_UPDATE, static packet => packet.AddUInt16(FIRST).AddBool(true));
        Assert.DoesNotContain(name, Skills.Texts);
        // Nothing is selected any more, so the button for putting a skill on the bar is hidden.
        Assert.False(Skills.Find<Button>("_bindButton").IsOn);
    }
}
