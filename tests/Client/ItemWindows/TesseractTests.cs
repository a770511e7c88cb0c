/*
 * Checks the window that makes tesseracts from materials and, on its second tab, applies one to an
 * item. The creation tests set an amount, press and compare what is left in the bag and the purse,
 * or feed in a server answer directly. The application tests start from ChooseSword and count the
 * sent requests to see which confirmation really triggers one. The window helpers and the starting
 * coins come from CraftTests.
 */
using Talveria.Client.Items;
using Talveria.Client.ItemWindows;
using Talveria.Client.Ui;
using Talveria.Realm;

namespace Talveria.Tests.Client;

public sealed class TesseractTests : CraftTests
{
    const ushort GLASS_FOLDER = 342, SWORD = 21, PEARL = 7182, TALISMAN = 7221, EMBER = 8717, WISP = 8722, TESSERACT = 8760;

    int Applications => GameInTown.CountSent(PacketCode.TESSERACT_APPLY);

    /// <summary>
    /// Returns the window with the plain sword of bag slot 0 chosen and good luck switched on,
    /// ready for a press. The level 9 sword stays in the bag as a second candidate.
    /// </summary>
    Locator ChooseSword()
    {
        var window = OpenWindow<UITesseract>(GLASS_FOLDER, new(SWORD), new(SWORD) { Level = 9 }, new(TESSERACT, 3), new(Item.PandoraPickaxe)).Tab(1);
        Assert.False(CanPress(window));
        window.Click("_slotCurrent/UIItemSlot");
        // The list shows worn gear first, then the two swords. Tools such as the pickaxe take no tesseract.
        GameInTown.Click(GameInTown.Locate<UIOwnItemPicker>().Shown<OwnItemRow>()[^2]);
        GameInTown.Accept();
        GameInTown.Step(0.5);
        GameInTown.Command("luck good");
        return window;
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void The_chance_has_a_tooltip_only_while_it_is_visible(bool areKnown)
    {
        var terms = FooterOf(OpenWindow<UITesseract>(GLASS_FOLDER));
        // Hit testing at the middle of the chance finds whatever the mouse would reach there, so a
        // tooltip that outlives its hidden text would be noticed.
        terms.AreKnown = areKnown;
        Assert.Equal(areKnown, Screen.Hit(terms.Chance.Children[0].ScreenMiddle)?.Node.Get<UIToolTip>() is not null);
    }

    [Fact]
    public void Tesseracts_are_made_on_the_displayed_terms()
    {
        // Exactly enough materials for two: each tesseract takes 5 embers, 1 wisp, 1 pearl and
        // 4000 coins. One talisman covers the whole batch, so one of the two is left.
        var window = OpenWindow<UITesseract>(GLASS_FOLDER, new(EMBER, 10), new(WISP, 2), new(PEARL, 2), new(TALISMAN, 2));
        FooterOf(window).Amount.Value = 2;
        window.Click("_create/_talismanToggle");
        Assert.All(["90 %", "+12"], text => Assert.Contains(text, window.Texts));
        GameInTown.Command("luck good");
        Press(window);
        GameInTown.Accept();
        Assert.Contains("Ember Tesseract", CloseResult());
        Assert.Equal(2, Bags.In(StorageType.Inventory).Single(static one => one.Thing.Id != TALISMAN).Thing.Count);
        Assert.Equal(1, Bags.Count(TALISMAN));
        Assert.Equal(STARTING_COINS - 8000, Coins);
        Assert.True(window.Find<TalismanToggle>("_create/_talisman").Value);

        // The talisman choice survives a creation but not a change of section.
        SelectSection(window, 2);
        Assert.False(window.Find<TalismanToggle>("_create/_talisman").Value);

        UIWindow.GetWindow<UITesseract>()!.Hide();
        // The step lets the server handle the closing, which ends the conversation with the NPC.
        GameInTown.Step();
        Assert.Null(GameInTown.Player.CurrentNpc);
    }

    [Fact]
    public void The_talisman_can_be_used_only_while_the_player_has_it()
    {
        var window = OpenWindow<UITesseract>(GLASS_FOLDER, new Thing(TALISMAN));
        window.Click("_create/_talismanToggle");
        // The first pass takes the talisman away, which clears the choice and disables the box.
        // The second gives it back, which enables the box but does not restore the choice.
        foreach (var hasTalisman in (bool[])[false, true])
        {
            Assert.True(hasTalisman ? Bags.Give(new Thing(TALISMAN)) : Bags.Take(new Thing(TALISMAN)));
            // The window requests new terms at most once per second.
            GameInTown.Step(1.1);
            Assert.False(window.Find<TalismanToggle>("_create/_talisman").Value);
            Assert.Equal(hasTalisman, window.Find<CheckBox>("_create/_talismanToggle").Interactable);
        }
    }

    [Fact]
    public void The_result_shows_how_many_tesseracts_succeeded_or_what_a_failure_cost()
    {
        var window = OpenWindow<UITesseract>(GLASS_FOLDER, new(EMBER, 15), new(WISP, 3), new(PEARL, 3));
        FooterOf(window).Amount.Value = 3;
        // The answer holds one stack of two tesseracts. The text must count the pieces in the
        // stack, not the stacks, to reach 2 of 3.
        GameInTown.Receive(PacketCode.TESSERACT_CREATE, static packet => packet.AddUInt8(MixResult.SUCCESS).AddUInt16(1).AddThing(new(TESSERACT, 2)));
        Assert.Contains("2 of 3 succeeded", CloseResult());
        GameInTown.Receive(PacketCode.TESSERACT_CREATE, static packet => packet.AddUInt8(MixResult.FAILURE));
        Assert.Contains("The materials are used up.", CloseResult());
    }

    [Fact]
    public void A_tesseract_adds_attributes_and_replacing_them_needs_a_second_confirmation()
    {
        var window = ChooseSword();
        Assert.Contains("Folded ember", window.Click("_slotNext").Find<ToolTipLines>("_description/ToolTipLines").Text);
        Press(window);
        GameInTown.Accept();
        // The attribute is random, so the pattern accepts any of three kinds with any digit after
        // the plus sign.
        Assert.Matches(@"(?i)(damage|speed|beasts) \+\d", CloseResult());
        Assert.NotEmpty(Assert.Single(Bags[Spot.InBag(0)]!.Attributes).Attributes);

        Press(window);
        GameInTown.Accept();
        GameInTown.Step(0.5);
        // The sword has attributes now, so the first confirmation only leads to a second one. The
        // count is still 1 from the first application.
        Assert.Equal(1, Applications);
        GameInTown.TickAndAccept();
        CloseResult();
        // One entry means that the new attributes replaced the old ones. Two applications cost 2
        // of the 3 tesseracts and 6000 coins each.
        Assert.Single(Bags[Spot.InBag(0)]!.Attributes);
        Assert.Equal(1, Bags.Count(TESSERACT));
        Assert.Equal(STARTING_COINS - 12_000, Coins);
    }

    [Fact]
    public void An_item_that_was_moved_into_the_slot_during_the_confirmation_is_not_changed()
    {
        var window = ChooseSword();
        Press(window);
        // Sorting while the confirmation is open can put another item into the chosen bag slot.
        // Accepting must then send nothing and leave the button disabled.
        Bags.Sort(StorageType.Inventory);
        GameInTown.Accept();
        Assert.Equal(0, Applications);
        Assert.False(CanPress(window));
    }

    [Fact]
    public void A_message_appears_if_no_item_fits_the_tesseract()
    {
        // Nothing is put into the bag, so only worn gear could fit, and none of it suits the
        // tesseract of section 2.
        var window = OpenWindow<UITesseract>(GLASS_FOLDER).Tab(1);
        SelectSection(window, 2);
        window.Click("_slotCurrent/UIItemSlot");
        Assert.Equal("You have no item that this tesseract fits.", GameInTown.PopUp.Text);
    }

    [Fact]
    public void Servers_can_disable_the_window()
    {
        OpenWindow<UITesseract>(GLASS_FOLDER);
        GameInTown.Receive(PacketCode.FEATURE_MANAGER, static packet => packet.AddInt32((int)FeatureId.Tesseract));
        // Asking for the window again after the feature packet covers both effects: the open
        // window must close and a new one must not appear.
        GameInTown.Receive(PacketCode.TESSERACT_OPEN);
        Assert.False(UIWindow.IsWindowOpen(WindowId.Tesseract));
    }
}
