/*
 * Plays the first steps of the game through a test client and checks what the tutorial windows
 * show and when each step finishes. Tests drive it with clicks, keys, text commands and packets,
 * and let time pass with Step or WaitUntil. Newcomer starts a game with an account that has not
 * been taught; the tests that need another starting state set it up themselves. AssertTask and
 * IsDone read the quest panel, and Claim takes the reward of a finished step, which brings up the
 * next one. The order of actions therefore matters, above all in the long walkthrough.
 */
using System.Numerics;
using Talveria.Client.Character;
using Talveria.Client.Hud;
using Talveria.Client.Items;
using Talveria.Client.ItemWindows;
using Talveria.Client.Map;
using Talveria.Client.Quests;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

public sealed class TutorialTests
{
    /// <summary>
    /// TalkTo and the "deed talk" commands take these ids.
    /// </summary>
    const ushort SMITH = 300, GUARD = 306;

    /// <summary>The ids of the first steps.</summary>
    const uint MEET_THE_SMITH = 901, GO_THROUGH_THE_GATE = 902, HUNT = 903;

    /// <summary>
    /// Returns a running game that the caller must dispose. The check before the flag is cleared
    /// proves that quests are the normal state, so steps seen later come from the flag.
    /// </summary>
    static TestGame Newcomer(byte characterClass = CharacterClass.DarkWizard)
    {
        var game = TestGame.InTown(characterClass);
        // A player who knows the game already starts with the quests.
        Assert.Contains("Burrs in the Hem", game.Locate<UITutorialQuest>().Texts);
        // The restart makes the client start again with this flag, and only then does it show the
        // first steps.
        game.Player.Account.IsTaught = false;
        game.Restart();
        return game;
    }

    /// <summary>
    /// Searches only the objectives, by part of the text. Titles are looked up in the whole panel
    /// instead.
    /// </summary>
    static void AssertTask(TestGame game, string text) => Assert.Contains(text, game.Locate<UITutorialQuest>().Text("_objectives"));
    /// <summary>
    /// Reads the panel and not the account, so it turns true only after the client has shown the
    /// result. Callers wait or step before they rely on it.
    /// </summary>
    static bool IsDone(TestGame game) => game.Find<Element>("UITutorialQuest/_rewardContent").Visible;

    /// <summary>
    /// Takes the reward of the current step and leaves the next step's tip on screen for the caller
    /// to check.
    /// </summary>
    static void Claim(TestGame game)
    {
        // The panel's button shows a hint while a step is unfinished and gives the reward
        // afterwards, so clicking too early would do the wrong thing.
        game.WaitUntil(() => IsDone(game), 5);
        while (UIWindow.EscapeWindow is not null) game.PressKey(Key.Escape);
        game.Click("UITutorialQuest/_selectButton");
        // The next tip does not time out while the reward window is open.
        game.Step(6);
        // The tip would close after five seconds, so the six above would have used it up if its
        // time ran behind this window.
        game.Locate<UiGenericWindowReward>().Click("_buttonClose");
        game.Step(0.3);
    }

    /// <summary>Clicks the step's marker on the world map, and walks until it is within this distance.</summary>
    static void WalkToMark(TestGame game, uint step, float distance)
    {
        // The marker's position is read while the map is open and kept in a variable, because the
        // walk is watched after M has closed the map again.
        game.PressKey(Key.M);
        game.Step(0.5);
        var map = game.Locate<UIMap>().Node.GetBelow<WorldMapPicture>()!;
        // Single fails if the step has no marker or more than one, so this also checks the map.
        var cell = UIWindow.Find<UIMap>()!.Markers.Single(marker => marker.Type == MarkerType.Quest && marker.Index == step).Position;
        var place = map.PlaceOf(cell);
        Assert.True(map.Box.Contains(place.X, place.Y));
        // Box and ScreenBox describe the same picture in two coordinate systems, and the
        // difference of their corners leads from one to the other. With Box.Left 10,
        // ScreenBox.Left 110 and place.X 30, the click lands at x = 130.
        game.Click(new Vector2(map.ScreenBox.Left - map.Box.Left, map.ScreenBox.Top - map.Box.Top) + place);
        game.PressKey(Key.M);
        game.WaitUntil(() => Vector2.Distance(game.Player.Person!.Place, cell) < distance, 40);
    }

    /// <summary>
    /// Each part checks the task text, does what it says and claims the reward. The claim makes the
    /// next step current, so the parts cannot be reordered.
    /// </summary>
    [Theory]
    [InlineData(CharacterClass.DarkWizard)]
    [InlineData(CharacterClass.DarkKnight)]
    public void Following_the_instructions_completes_the_tutorial(byte characterClass)
    {
        const int POTION_SLOT = 0;

        using var game = Newcomer(characterClass);
        game.Click("UITutorialMessage/_nextButton");
        Assert.Equal("OK", game.Text("UITutorialMessage/_closeButton"));
        game.Click("UITutorialMessage/_closeButton");
        Assert.Contains("The smith waits", game.Locate<UITutorialTip>().Text("_contentText"));

        AssertTask(game, "Click Brannoc the Smith. He has a mark");
        // Single also proves that just one unit carries the mark. After the claim none may carry
        // it.
        game.Click(ViewportManager.UnitList.Single(static unit => unit.NamePlate is { IsQuestMarkerShown: true }).Node);
        game.WaitUntil(() => IsDone(game), 15);
        Claim(game);
        Assert.DoesNotContain(ViewportManager.UnitList, static unit => unit.NamePlate is { IsQuestMarkerShown: true });

        AssertTask(game, "to the gate");
        Assert.Contains("M opens the large map", game.Locate<UITutorialTip>().Text("_contentText"));
        WalkToMark(game, step: GO_THROUGH_THE_GATE, distance: 4);
        game.Click(Game.Root.All<GateObject>().Single().Node);
        game.Accept();
        // The step can count as done while the next map is still loading, so both conditions are
        // needed before anything is clicked.
        game.WaitUntil(() => IsDone(game) && !WorldManager.IsLoading, 15);
        game.Step(1);
        // Arriving opens a lesson. It is closed before the claim because the next tip does not
        // show while a lesson is open.
        game.Click("UITutorialMessage/_closeButton");
        Claim(game);

        AssertTask(game, "Click a Wrack Burr");

        // Players respawn in town, where the map marks the way back.
        game.Warp(TestGame.TOWN, 128, 128);
        game.Click("UITutorialQuest/_selectButton");
        Assert.Contains("M opens the large map", game.Locate<UITutorialTip>().Text("_contentText"));
        // The marker of this step depends on the map: in town it is at the gate, and on the
        // hunting ground it is where the monsters are. That is why the same step is walked to
        // twice.
        WalkToMark(game, step: HUNT, distance: 4);
        game.Click(Game.Root.All<GateObject>().Single().Node);
        game.Accept();
        // Arriving does not finish this step, so the wait checks the world itself instead of
        // IsDone.
        game.WaitUntil(() => WorldManager.World == World.HUNTING_GROUND && !WorldManager.IsLoading, 15);
        game.Step(1);

        WalkToMark(game, step: HUNT, distance: 7);
        // These monsters do not attack a new player first.
        game.Step(20);
        Assert.Equal(100, game.Player.Person!.LifePercent);
        // Each round fights one monster and picks up what it drops, until the step is done. Rounds
        // 0 to 20 are allowed, so the test fails after 21 instead of running forever.
        for (var rounds = 0; !IsDone(game); rounds++)
        {
            Assert.InRange(rounds, 0, 20);
            if (game.Player.Person!.LifePercent < 50) CharacterManager.UseBindItem(POTION_SLOT);
            var burr = game.Attack();
            // The round also ends if the player dies; otherwise the wait would run into its limit.
            game.WaitUntil(() => !burr.IsLive || ViewportManager.Me is { IsLive: false }, 30);
            game.Step(1);
            // Matches only if the list has a last entry whose object exists. With an empty list
            // the next round begins at once.
            if (LootManager.ItemList is not [.., { LootObject: { } loot }]) continue;
            game.Click(loot.Node);
            game.Step(1);
        }
        Claim(game);

        // Equipping other gear does not complete the step.
        game.Command("deed wear 21 1");
        AssertTask(game, "Press I, and right-click your new ring");
        game.PressKey(Key.I);
        // Empty slots give no item and are passed over. The inventory stays open here, and Claim
        // closes it.
        game.RightClick(game.Locate<UIInventory>().Node.All<UIItemSlot>().First(static slot => slot.GetItem()?.Id == ItemId.RIME_RING));
        Claim(game);

        AssertTask(game, "Press V, raise a stat with +, and click \"Add points\"");
        game.PressKey(Key.V);
        Assert.Equal("Add points", game.Locate<UIMainStats>().Click("Strength/_more").Click("_confirmButton").Text("_confirmButton"));
        Claim(game);

        Assert.Contains("among your quests", game.Locate<UITutorialTip>().Text("_contentText"));
        AssertTask(game, "Clear the road");
        game.Restart();
        Assert.False(TestGame.IsOpen<UITutorialMessage>());

        // Quests replace the first steps.
        AssertTask(game, "Clear the road");
        // From here commands report the deeds instead of playing them.
        game.Command("deed kill 0 12");
        for (var i = 0; i < 5; i++) game.Command($"deed loot {ItemId.SMALL_HEALING_POTION} 1");
        // Only the talk with the guard is left to do, so the hint is about getting to him.
        game.Click("UITutorialQuest/_selectButton");
        game.Step(0.3);
        Assert.Contains("another land", game.Locate<UITutorialTip>().Text("_contentText"));
        game.Command($"deed talk {GUARD} 1");
        Claim(game);
        Assert.Contains("An Honest Trade", game.Locate<UITutorialQuest>().Texts);
        // The class quest offered at this level does not replace the followed quest.
        Assert.Contains("An Honest Trade", game.Command("level 150").Locate<UITutorialQuest>().Texts);
        Assert.True(game.Command("hero").Step(0.5).Locate<UITutorialQuest>().IsShown);
    }

    [Fact]
    public void A_hint_for_a_step_on_another_map_explains_the_world_map()
    {
        using var game = Newcomer();
        // The hunting step becomes current while the player is still in town, so its target is on
        // another map.
        game.Command("steps 3").Click("UITutorialQuest/_selectButton");
        game.Step(0.3);
        Assert.Contains("M opens the large map", game.Locate<UITutorialTip>().Text("_contentText"));
    }

    [Fact]
    public void The_next_tip_appears_after_the_lesson_is_closed()
    {
        using var game = Newcomer();
        // Reports the visit without a warp. This finishes the gate step and opens its lesson in
        // one go.
        game.Command("steps 2").Command("deed visit 1 1").Step(0.5);
        game.Click("UITutorialQuest/_selectButton");
        game.Locate<UiGenericWindowReward>().Click("_buttonClose");
        Assert.True(game.Locate<UITutorialMessage>().IsShown);
        Assert.False(game.Locate<UITutorialTip>().IsShown);

        game.Click("UITutorialMessage/_closeButton");
        Assert.True(game.Step(0.3).Locate<UITutorialTip>().IsShown);
    }

    /// <summary>
    /// Once the ring is sold it cannot be worn, so the step must finish another way. The potion is
    /// sold first to show that not just any sale counts.
    /// </summary>
    [Fact]
    public void Selling_the_reward_ring_completes_the_step_to_wear_it()
    {
        using var game = Newcomer();
        game.Command("steps 4").Command($"deed sell {ItemId.SMALL_HEALING_POTION} 1").Step(0.1);
        Assert.False(IsDone(game));
        game.Command($"deed sell {ItemId.RIME_RING} 1").Step(0.1);
        Assert.True(IsDone(game));
    }

    [Fact]
    public void Quests_replace_the_first_steps_at_a_higher_level()
    {
        using var game = Newcomer();
        // Proves that the steps were showing, so that the quest below can only come from the new
        // level.
        AssertTask(game, "Click Brannoc the Smith");
        Assert.Contains("Burrs in the Hem", game.Command("level 100").Locate<UITutorialQuest>().Texts);
        // The tip for the last step would seem to be about the quest, so another one replaces it.
        Assert.Contains("among your quests", game.Locate<UITutorialTip>().Text("_contentText"));
    }

    /// <summary>
    /// Newcomer does not fit here: the level must be raised before the restart, so that the client
    /// starts with an untaught account that already has a higher level.
    /// </summary>
    [Theory, InlineData(60), InlineData(240)]
    public void A_bought_character_with_a_higher_level_skips_the_first_steps(int level)
    {
        using var game = TestGame.InTown();
        game.Player.Account.IsTaught = false;
        game.Command($"level {level}");
        game.Restart();
        Assert.Contains("Burrs in the Hem", game.Locate<UITutorialQuest>().Texts);
    }

    [Fact]
    public void Hints_do_not_cover_the_loot_list_or_other_windows()
    {
        using var game = Newcomer();
        game.Click("UITutorialQuest/_selectButton");
        Assert.True(game.Step(0.5).Locate<UITutorialTip>().IsShown);
        Assert.True(TestGame.IsOpen<UITutorialMessage>());

        // The shop opens at the left edge, beside the lesson.
        game.TalkTo(SMITH);
        Assert.Equal(Theme.Margin, UIWindow.GetWindow(WindowId.Vendor)!.ScreenBox.Left);
        Assert.True(game.Locate<UITutorialMessage>().IsShown);

        while (UIWindow.EscapeWindow is not null) game.PressKey(Key.Escape);
        game.Command("steps 4").Click("UITutorialQuest/_selectButton");
        game.Command("loot 6").Step(0.3);
        game.Click("LootButton");
        var tip = game.Locate<UITutorialTip>();
        var finds = game.Locate<UILoot>();
        // Both must be visible, or the comparison of their boxes would prove nothing.
        Assert.True(tip.IsShown);
        Assert.True(finds.IsShown);
        Assert.False(tip.Node.Get<Element>()!.ScreenBox.IntersectsWith(finds.Node.Get<Element>()!.ScreenBox));
    }

    [Fact]
    public void Without_hints_the_steps_remain_after_a_restart_and_pay_once()
    {
        using var game = Newcomer();
        game.Click("UITutorialMessage/_disableButton");
        // Finishes the first two steps without claiming either.
        game.Command($"deed talk {SMITH} 1").Command("deed visit 1 1").Step(0.3);
        Assert.False(TestGame.IsOpen<UITutorialTip>());

        game.Restart();
        Assert.False(TestGame.IsOpen<UITutorialMessage>());
        // The panel returns to the first unclaimed step, although the second is finished too.
        Assert.Contains("Meet the Smith", game.Locate<UITutorialQuest>().Texts);
        var potions = game.Player.Bags.Count(ItemId.SMALL_HEALING_POTION);
        Claim(game);
        // After the claim the panel's button belongs to the next step, so a second claim of this
        // one has to be sent by hand. The potions must rise by 10 in all, not 20.
        OutPacket.Create(PacketCode.TUTORIAL_QUEST_CLICK).AddUInt32(MEET_THE_SMITH).Send();
        game.Step(0.1);
        Assert.Equal(potions + 10, game.Player.Bags.Count(ItemId.SMALL_HEALING_POTION));
        Assert.Equal("This step is not finished yet.", game.PopUp.Text);
        // This is now the second step, finished before the restart.
        Assert.True(IsDone(game));
        Assert.Contains("Burrs in the Hem", game.Command("hero").Locate<UITutorialQuest>().Texts);
    }

    /// <summary>
    /// Gives each tip its own id and ends each in another way: 3 runs out of time, 4 is hidden, 5
    /// gives way to the menu, 6 loses the window it points to, and 7 ends with the warp. The
    /// reports are compared at the end, in order.
    /// </summary>
    [Fact]
    public void A_tip_closes_after_five_seconds_or_with_its_control_or_map_and_reports_it()
    {
        using var game = TestGame.InTown();
        Tip("Nowhere", 1);
        Assert.False(TestGame.IsOpen<UITutorialTip>());
        Tip("", 2);
        game.Step(4);
        Tip("BarDock/Inventory", 3);
        // Tip 3 has been open for four seconds, and eight have passed since tip 2, so a new tip
        // gets its own five seconds. The 1.1 seconds below bring it to 5.1, and it closes.
        game.Step(4);
        var tip = UIWindow.GetWindow<UITutorialTip>()!;
        var overBar = game.Find<Element>("HuntButtonsDock");
        Assert.True(tip.IsOpen);
        Assert.InRange(overBar.ScreenBox.Top - tip.ScreenBox.Bottom, 0, 24);
        game.Step(1.1);

        // The server can also send an offset from the centre of the screen.
        Tip("BarDock/Inventory", 4, above: 200);
        game.Step(0.3);
        // Y grows downwards: on a screen 1080 units high the middle of the tip is expected at 540
        // - 200 = 340.
        Assert.Equal(Screen.Size.Y / 2 - 200, Screen.ToUnits(new(0, tip.ScreenBox.MidY)).Y, 1f);
        tip.Hide();

        // The menu opens over the tip.
        Tip("", 5);
        game.Step(0.3);
        game.PressKey(Key.Escape);
        game.Step(0.3);
        Assert.False(tip.IsOpen);
        // Closes the menu, which would otherwise stay open over the next windows.
        game.PressKey(Key.Escape);

        game.Open(WindowId.Inventory);
        Tip("UIInventory", 6);
        UIWindow.GetWindow(WindowId.Inventory)!.Hide();
        game.Step(0.5);

        Tip("", 7);
        game.Warp(TestGame.HUNTING_GROUND, 68, 130);
        Assert.False(tip.IsOpen);
        // The first tip had no control to show beside, and the third replaced the second.
        var reports = game.AllSent(PacketCode.TUTORIAL_TIP).Select(static packet => packet.GetUInt32());
        Assert.Equal([3u, 4u, 5u, 6u, 7u], reports);

        // The fields must be added in the order in which the client reads them.
        void Tip(string control, uint id, float above = 0) => game.Receive(PacketCode.TUTORIAL_TIP, packet =>
            packet.AddString(control).AddFloat(0).AddFloat(above).AddUInt32(id).AddInt32(9999).AddString("Look"));
    }
}
