/*
 * Plays the mining of pearl beds through the client's window and compares the client's state in
 * PandoraManager with the bags and the durability that the realm keeps. OnTheBank prepares the
 * event, Open clicks the bed and waits for its window, and the tests then step the time past the
 * seven seconds of an attempt. Commands such as "bed 4" and "luck bad" set the stage and the
 * outcome, so that no test depends on chance.
 */
using Talveria.Client.Events;
using Talveria.Client.Items;
using Talveria.Client.Map;
using Talveria.Client.Startup;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

public class PearlBedTests
{
    const ushort PEARL = ItemId.BRIGHT_PEARL, BED = 1;

    /// <summary>Seconds that an attempt takes.</summary>
    const double ATTEMPT = 7;

    /// <summary>
    /// The slot for the pickaxe is also the one for the player's weapon, which the event therefore
    /// has to put aside.
    /// </summary>
    static readonly Spot s_hand = new(StorageType.Wardrobe, EquipmentType.WEAPON_01);

    /// <summary>Always returns 0, so that the digits of the captcha are known.</summary>
    sealed class Zeros : Random
    {
        /// <summary>
        /// Just this overload is fixed. The other methods of Random still give varying numbers.
        /// </summary>
        public override int Next(int maxValue) => 0;
    }

    /// <summary>
    /// Looks the bed up at each use, so that a test sees the current object after a respawn or a
    /// reconnection. It fails with an exception while the client has no area for the bed, which is
    /// why the tests wait for it first.
    /// </summary>
    static PandoraMiningArea Bed => PandoraManager.GetData(BED)!.MiningArea!;

    /// <summary>
    /// Starts a game beside the beds with good luck and no pearls. The caller has to dispose of the
    /// game.
    /// </summary>
    static TestGame OnTheBank()
    {
        var game = TestGame.InTown();
        game.Command("luck good").Command("event pearls").WaitUntil(() => PandoraManager.GetData(BED)?.MiningArea is not null);
        // The tests compare absolute numbers of pearls, so any that the player already has would
        // distort them.
        game.Player.Bags.Take(new Thing(PEARL, game.Player.Bags.Count(PEARL)));
        game.Step(1);
        return game;
    }

    /// <summary>
    /// Allows ten seconds because the player may first have to walk to the bed. The extra half
    /// second lets the window settle before its buttons are read.
    /// </summary>
    static Locator Open(TestGame game)
    {
        game.Click(Bed.Node);
        game.WaitUntil(() => game.Locate<UIPandora>().IsShown, 10);
        return game.Step(0.5).Locate<UIPandora>();
    }

    static int Durability(TestGame game) => game.Player.Bags[s_hand]!.WithCalculatedValues().Durability!.Value.Item1;

    [Fact]
    public void A_bed_can_be_mined_and_emptied_and_then_respawns()
    {
        using var game = OnTheBank();
        var whole = Durability(game);
        var window = Open(game);
        Assert.False(window.Find<Button>("_takeButton").Interactable);

        window.Click("_continueButton");
        // After 6.5 seconds the attempt is still running and the stage is still 0. The next step
        // brings the total to 7.5 seconds, just past the end.
        game.Step(ATTEMPT - 0.5);
        Assert.True(Bed.CurrentStatus!.Active);
        Assert.Equal(0, PandoraManager.GetData(BED)!.Stage);
        game.Step(1);
        Assert.False(Bed.CurrentStatus.Active);
        // One pearl is visible from the start, and one more with each stage.
        Assert.Equal(2, Bed.StageEffect!.Children.Count(static pearl => pearl.Active));
        // The first stage costs two points of durability.
        Assert.Equal(whole - 2, Durability(game));

        Assert.Contains("Found: 1 × Bright Pearl", Open(game).Text("_text"));
        window.Click("_takeButton");
        game.Step(0.5);
        Assert.Equal((1, false), (game.Player.Bags.Count(PEARL), PandoraManager.IsMiningArea(BED)));
        // The emptied bed is gone at first. Data with stage 0 shows that it is back.
        game.WaitUntil(() => PandoraManager.GetData(BED) is { Stage: 0 });
    }

    [Fact]
    public void A_bed_can_be_tried_again_if_the_server_does_not_answer()
    {
        using var game = OnTheBank();
        game.IgnoredCodes.Add(PacketCode.MINING_STATUS);
        Open(game).Click("_continueButton");
        // Waits for the attempt, then for the timeout of the request, and one second more. Opening
        // the window would fail if the bed still counted as busy.
        game.Step(ATTEMPT + Request.TIMEOUT + 1);
        Open(game);
    }

    [Fact]
    public void A_bed_can_still_be_emptied_after_another_player_has_advanced_it()
    {
        using var game = OnTheBank();
        game.Command("bed 1").Step(0.5);
        var window = Open(game);
        // The window is already open at stage 1, so it has to follow the change to show two pearls
        // instead of one.
        game.Command("bed 2").Step(0.5);
        Assert.Contains("Found: 2 × Bright Pearl", window.Text("_text"));
        window.Click("_takeButton");
        game.Step(0.5);
        Assert.Equal(2, game.Player.Bags.Count(PEARL));
    }

    [Fact]
    public void A_click_on_a_distant_bed_walks_to_it()
    {
        using var game = OnTheBank();
        game.Warp(TestGame.HUNTING_GROUND, 82, 100);
        game.WaitUntil(() => PandoraManager.GetData(BED)?.MiningArea is not null);
        Open(game);
    }

    [Fact]
    public void The_weapon_that_the_pickaxe_replaced_is_equipped_again_after_leaving()
    {
        using var game = TestGame.InTown(CharacterClass.DarkKnight);
        var weapon = game.Player.Bags[s_hand];
        game.Command("event pearls").WaitUntil(() => PandoraManager.GetData(BED)?.MiningArea is not null);
        Assert.Equal(Item.PandoraPickaxe, game.Player.Bags[s_hand]!.Id);
        game.Warp(TestGame.TOWN, 134, 130);
        // The old weapon is back in the hand, and the pickaxe is kept elsewhere in the bags rather
        // than lost.
        Assert.Equal((weapon, 1), (game.Player.Bags[s_hand], game.Player.Bags.Count(Item.PandoraPickaxe)));
    }

    [Fact]
    public void The_pickaxe_names_its_map_in_the_language_of_the_player()
    {
        using var game = TestGame.InTown();
        Sender.SendLanguage("Portuguese");
        game.Step(0.1).Command($"item {Item.PandoraPickaxe}").Step(0.1);
        var pickaxe = StorageManager.HeldIn(StorageType.Inventory).Select(static one => one.Item!).Single(static item => item.Id == Item.PandoraPickaxe);
        Assert.Equal(["Ribágua"], pickaxe.PandoraPickaxeMaps);
    }

    [Theory]
    [InlineData("good", 8)]
    [InlineData("bad", 0)]
    public void The_last_stage_gives_all_or_nothing(string luck, int pearls)
    {
        using var game = OnTheBank();
        // Replaces the good luck that OnTheBank has set.
        game.Command("bed 4").Command($"luck {luck}").Step(0.5);
        Open(game).Click("_continueButton");
        game.Step(8);
        Assert.Equal((pearls, false), (game.Player.Bags.Count(PEARL), PandoraManager.IsMiningArea(BED)));
    }

    [Theory]
    [InlineData("walk")]
    [InlineData("warp")]
    [InlineData("link")]
    [InlineData("death")]
    public void A_cancelled_attempt_costs_nothing_and_hides_the_progress_bar(string way)
    {
        using var game = OnTheBank();
        var whole = Durability(game);
        Open(game).Click("_continueButton");
        game.Step(3);
        // Leave treats each word other than "warp" and "death" as a lost connection, so walking
        // needs its own branch.
        if (way == "walk") game.Click(WorldManager.GetHeight(75, 103));
        else game.Leave(way);
        // With the three seconds before, this goes well past the regular end, so an attempt that
        // still completed would show in the durability.
        game.Step(8);

        Assert.Equal((whole, PandoraManager.NONE), (Durability(game), PandoraManager.CurrentMiningArea));
        var beds = Game.Root.All<PandoraMiningArea>().Where(static bed => bed.Node.ActiveInTree).ToList();
        // The bank has three beds.
        Assert.Equal(way is "warp" or "death" ? 0 : 3, beds.Count);
        Assert.DoesNotContain(beds, static bed => bed.CurrentStatus!.Active);
    }

    [Fact]
    public void A_worn_pickaxe_cannot_mine_and_beds_are_hidden_without_a_pickaxe()
    {
        using var game = OnTheBank();
        game.Command("fray 0");
        Assert.False(Open(game).Find<Button>("_continueButton").Interactable);
        Assert.Contains("too worn", game.PopUp.Text);

        game.Player.Bags.Replace(s_hand, null);
        game.Step(0.5);
        // The collider has to go too, or an invisible bed could still be clicked.
        Assert.Equal((false, false), (Bed.Visible!.Active, Bed.Node.Get<Collider>()!.Enabled));
    }

    [Fact]
    public void The_realm_rejects_attempts_that_are_too_fast_or_skip_the_captcha()
    {
        using var game = OnTheBank();
        Open(game);
        // Requests the outcome before the attempt could be complete.
        OutPacket.Create(PacketCode.MINING_STATUS).AddUInt16(BED).Send();
        game.Step(0.5).PressKey(Key.Escape);
        // After many attempts, a captcha is due. This attempt skips it.
        game.Player.Character.GetSaved<PearlBedAnswers.Miner>().Attempts = 99;
        Open(game);
        // Starts the attempt directly, past the button that would open the captcha.
        PandoraManager.Continue();
        game.Step(8).PressKey(Key.Escape);
        // Covers both attempts above, since either of them would have raised the stage if it had
        // been accepted.
        Assert.True(PandoraManager.GetData(BED) is { Stage: 0, IsBusy: false });

        var window = Open(game);
        // Must come before the click, which draws the digits of the captcha.
        game.Realm.Random = new Zeros();
        window.Click("_continueButton");
        Assert.True(window.IsShown && game.Step(0.5).Locate<UICaptcha>().IsShown);
        foreach (var digit in "0000") game.Click($"UICaptcha/key{digit}");
        game.Click("UICaptcha/_acceptButton");
        game.Step(8);
        Assert.Equal((1, false), (PandoraManager.GetData(BED)!.Stage, window.IsShown));
    }
}
