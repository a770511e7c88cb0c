/*
 * Drives the crafting window of an npc through clicks, typed amounts and packets, and compares
 * what the player sees with what the practice realm did to the bag and the coins. A test either
 * fills the bag, opens the window and lets the realm answer, or feeds in hand-written MIX_OPEN and
 * MIX packets where it needs exact terms or results. OpenWingsRecipe and ChoiceSlotOf prepare a
 * recipe that also needs an item picked by the player, while Offer sends recipe 7 with terms that
 * a test can vary. These packets spell out their fields in order, so a change of the format must
 * be repeated here.
 */
using Talveria.Client.Items;
using Talveria.Client.ItemWindows;
using Talveria.Client.Ui;
using Talveria.Realm;

namespace Talveria.Tests.Client;

public sealed class MixTests : CraftTests
{
    /// <summary>
    /// The tests count on a bar costing three ores and 10 coins: 9 ores make three bars, but 8 make
    /// only two.
    /// </summary>
    const ushort BOILER = 340, ORE = 8704, BAR = 8705, PLANKS = 8706, CLOTH = 8708, TALISMAN = 7221, SWORD = 21;
    /// <summary>Recipe ids.</summary>
    const ushort BAR_RECIPE = 1, WINGS_RECIPE = 4, NO_RECIPE = 99;
    /// <summary>Index of the first recipe for wings in the list.</summary>
    const int FIRST_WINGS = 3;

    /// <summary>
    /// Puts swords of level 7 and 9 into slots 0 and 1, cloth into 2 and planks into 3, with any
    /// further things behind them. Tests refer to these slots by number, so keep the order. The
    /// fixed materials are complete, so only the chosen item is missing before the button can be
    /// pressed.
    /// </summary>
    Locator OpenWingsRecipe(params Thing[] more)
    {
        var mix = OpenWindow<UIMix>(BOILER, [new(SWORD) { Level = 7 }, new(SWORD) { Level = 9 }, new(CLOTH, 6), new(PLANKS, 4), .. more]);
        SelectSection(mix, FIRST_WINGS);
        return mix;
    }

    /// <summary>
    /// Single throws unless exactly one visible material lets the player choose, so this suits the
    /// wings but not a recipe whose materials are fixed.
    /// </summary>
    static UIMixMaterialItem ChoiceSlotOf(Locator mix) => mix.Shown<UIMixMaterialItem>().Single(static row => row.Data.Selectable);

    [Fact]
    public void Several_items_can_be_made_at_once_if_there_are_enough_materials()
    {
        var mix = OpenWindow<UIMix>(BOILER, new Thing(ORE, 8));
        FooterOf(mix).Amount.Value = 3;
        // Three bars need nine ores, so eight are one short.
        Assert.False(CanPress(mix));
        Bags.Give(new Thing(ORE));
        // The window has to notice the new ore before the button can be pressed.
        GameInTown.Step();
        Press(mix);

        Assert.Contains("Iron Bar", CloseResult());
        Assert.Equal(0, Bags.Count(ORE));
        Assert.Equal(3, Bags.Count(BAR));
        Assert.Equal(STARTING_COINS - 30, Coins);
        Assert.False(CanPress(mix));
    }

    [Fact]
    public void The_result_shows_how_many_of_several_items_succeeded()
    {
        var mix = OpenWindow<UIMix>(BOILER, new Thing(ORE, 9));
        FooterOf(mix).Amount.Value = 3;
        // The answer holds the recipe id, the result, the number of things, the things and a flag
        // about reward points. At one bar per success, two bars mean two successes out of the
        // three requested.
        GameInTown.Receive(PacketCode.MIX, static packet => packet.AddUInt16(1).AddUInt8(MixResult.SUCCESS).AddUInt16(1).AddThing(new(BAR, 2)).AddBool(false));
        Assert.Contains("2 of 3 succeeded", CloseResult());

        // Some servers do not list the items.
        GameInTown.Receive(PacketCode.MIX, static packet => packet.AddUInt16(1).AddUInt8(MixResult.SUCCESS).AddUInt16(0).AddBool(false));
        Assert.DoesNotContain("succeeded", CloseResult());
    }

    [Fact]
    public void The_card_of_a_material_shows_what_is_left_and_closes_with_another_recipe()
    {
        var mix = OpenWindow<UIMix>(BOILER, new Thing(ORE, 20));
        ClickSlot(mix.Shown<UIMixMaterialItem>().Single());
        GameInTown.Step(0.5);
        var card = GameInTown.Locate<UIItemInfo>();
        Assert.Contains("20", TextOf(card));
        // The card stays open and must follow the bag: one bar takes 3 of the 20 ores, so 17
        // remain.
        Press(mix);
        CloseResult();
        Assert.Contains("17", TextOf(card));

        // The card can be opened from a material or from a result. Section 0 is selected again for
        // each round, because the round ends on section 1.
        foreach (var open in new Action[] { () => ClickSlot(mix.Shown<UIMixMaterialItem>()[0]), () => GameInTown.Click(mix.Shown<UIMixResultItem>()[0]) })
        {
            SelectSection(mix, 0);
            GameInTown.Step(0.5);
            open();
            Assert.True(card.IsShown);
            SelectSection(mix, 1);
            GameInTown.Step(0.5);
            Assert.False(card.IsShown);
        }
    }

    [Fact]
    public void Successes_are_not_counted_if_the_possible_results_have_different_stack_sizes()
    {
        // One success gives either one bar or three ores. With such different stacks, a number of
        // things does not translate into a number of successes, so the window must not show one.
        Offer(rate: 50, maxAmount: 9, new(BAR), new(ORE, 3));
        FooterOf(GameInTown.Locate<UIMix>()).Amount.Value = 4;
        GameInTown.Receive(PacketCode.MIX, static packet => packet.AddUInt16(7).AddUInt8(MixResult.SUCCESS).AddUInt16(1).AddThing(new(ORE, 3)).AddBool(false));
        Assert.DoesNotContain("succeeded", CloseResult());
    }

    [Fact]
    public void An_unanswered_request_does_not_block_the_reopened_window()
    {
        // The realm leaves the first request open, so the window is closed while it still waits.
        // The first press after reopening must work, which shows that the waiting state ends with
        // the window.
        GameInTown.IgnoredCodes.Add(PacketCode.MIX);
        var mix = OpenWindow<UIMix>(BOILER, new Thing(ORE, 9));
        Press(mix);
        GameInTown.PressKey(Key.Escape);
        GameInTown.Step(0.5).TalkTo(BOILER);
        Press(mix);
        // The button is disabled while this second request is unanswered.
        Assert.Throws<GameDriverException>(() => Press(mix));
    }

    [Fact]
    public void An_excessive_amount_is_lowered_when_its_field_loses_focus()
    {
        var mix = OpenWindow<UIMix>(BOILER, new Thing(ORE, 8));
        mix.Type("_bench/_terms/Amount", "50");
        // The click on the disabled button only ends the input.
        GameInTown.Click(FooterOf(mix).Button.ScreenMiddle);
        GameInTown.Step(1);
        // Eight ores at three per bar allow two bars, so 50 becomes 2. The ores are still there
        // because the click did not start the work.
        Assert.Equal(2, FooterOf(mix).Amount.Value);
        Assert.Equal(8, Bags.Count(ORE));
        Assert.True(CanPress(mix));
    }

    /// <summary>
    /// Luck decides only whether wings are added. In both cases the sword of level 7, the talisman,
    /// the cloth and the planks are gone, so the bag ends with the sword of level 9 plus one or
    /// zero wings.
    /// </summary>
    [Theory]
    [InlineData("good", "Success", 1)]
    [InlineData("bad", "Failure", 0)]
    public void The_chosen_item_and_the_talisman_raise_the_chance_and_are_used_up(string luck, string title, int wings)
    {
        var mix = OpenWingsRecipe(new Thing(TALISMAN));
        Assert.False(CanPress(mix));
        ChooseFirstItem(ChoiceSlotOf(mix));
        // 60 from the recipe, 10 from the talisman, and 6 because the sword is three levels above the minimum.
        Assert.Contains("76 %", TextOf(mix.Click("_talismanToggle")));
        GameInTown.Command($"luck {luck}");
        Press(mix);
        // The price is not taken until the confirmation is accepted.
        Assert.Equal(STARTING_COINS, Coins);
        GameInTown.Accept();

        Assert.StartsWith(title, CloseResult());
        Assert.Equal(9, Bags.In(StorageType.Inventory).Single(static one => one.Thing.Id == SWORD).Thing.Level);
        Assert.Equal(1 + wings, Bags.In(StorageType.Inventory).Count);
        Assert.Equal(STARTING_COINS - 3000, Coins);
        Assert.Null(ChoiceSlotOf(mix).Held);
    }

    /// <summary>
    /// The chosen sword lies in slot 0. Both the sort and the move from slot 1 put the other sword
    /// there, which has the same id but another level. A selection that compared only slot and id
    /// would go on to use up the wrong sword.
    /// </summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_moved_item_is_deselected_even_if_another_of_its_type_takes_its_slot(bool isSorted)
    {
        var mix = OpenWingsRecipe();
        ChooseFirstItem(ChoiceSlotOf(mix));
        Assert.True(CanPress(mix));
        if (isSorted) Bags.Sort(StorageType.Inventory);
        else Talveria.Client.World.UserManager.StorageItemMove(StorageType.Inventory, 1, StorageType.Inventory, 0);
        GameInTown.Step(0.1);
        Assert.Null(ChoiceSlotOf(mix).Held);
        Assert.False(CanPress(mix));
    }

    [Fact]
    public void After_the_inventory_is_sorted_the_item_list_still_selects_the_item_in_the_clicked_row()
    {
        var mix = OpenWingsRecipe();
        ClickSlot(ChoiceSlotOf(mix));
        var picker = GameInTown.Locate<UIItemRequirement>();
        picker.Click("UIItemRequirementElement");
        Bags.Sort(StorageType.Inventory);
        GameInTown.Step(0.5);
        // The sort has cleared the row selected before it, so the button has nothing to confirm
        // until a row is clicked again.
        Assert.False(picker.Find<Button>("_buttonSelect").IsUsable);

        const int LEVEL = 7;
        var list = picker.Find<VirtualList<StorageItem>>("_itemsScrollRect");
        // The row is looked up by level because the sort may have changed the order of the list.
        // The level also serves for the final check, as both swords share one id.
        GameInTown.Click(list.RowAt(list.Models.ToList().FindIndex(static held => held.Item!.Level == LEVEL))!);
        picker.Click("_buttonSelect");
        GameInTown.Step(0.5);
        Assert.Equal(LEVEL, StorageManager.GetItem(ChoiceSlotOf(mix).Held!)!.Level);
    }

    [Fact]
    public void If_a_recipe_is_withdrawn_its_item_list_says_so_only_once()
    {
        const byte UNKNOWN = 1;

        ClickSlot(ChoiceSlotOf(OpenWingsRecipe()));
        GameInTown.Step(0.5);
        GameInTown.Receive(PacketCode.ITEM_REQUIREMENT_LIST, static packet => packet.AddUInt8(UNKNOWN));
        Assert.Equal("No item is asked for here.", GameInTown.PopUp.Text);
        // Counted after the refusal, so that only new requests matter. If the change of coins or
        // the wait made the list ask again, the realm would refuse again and the message would
        // return.
        var sent = GameInTown.CountSent(PacketCode.ITEM_REQUIREMENT_LIST);
        GameInTown.Command("coins 5").Step(1.5);
        Assert.Equal(sent, GameInTown.CountSent(PacketCode.ITEM_REQUIREMENT_LIST));
    }

    [Fact]
    public void A_late_refusal_does_not_disable_the_item_list_of_another_recipe()
    {
        const byte UNKNOWN = 1;

        var slot = ChoiceSlotOf(OpenWingsRecipe());
        // Keeps the realm silent so that the test decides the order of the answers: first a
        // refusal meant for an earlier recipe, then the proper list.
        GameInTown.IgnoredCodes.Add(PacketCode.ITEM_REQUIREMENT_LIST);
        ClickSlot(slot);
        GameInTown.Receive(PacketCode.ITEM_REQUIREMENT_LIST, static packet => packet.AddUInt8(UNKNOWN));
        GameInTown.PopUp.Hide();
        // The answer about this recipe
        GameInTown.IgnoredCodes.Clear();
        // Repeats the body of the unanswered request now that the realm answers again. The list
        // therefore arrives after the refusal, and an item must still be selectable from it.
        OutPacket.Create(PacketCode.ITEM_REQUIREMENT_LIST).AddArray(GameInTown.LastBody(PacketCode.ITEM_REQUIREMENT_LIST)).Send();
        GameInTown.Step(0.5);
        GameInTown.Locate<UIItemRequirement>().Click("UIItemRequirementElement").Click("_buttonSelect");
        GameInTown.Step(0.3);
        Assert.NotNull(slot.Held);
    }

    [Fact]
    public void Talking_to_another_npc_closes_the_window_without_ending_the_new_conversation()
    {
        var mix = OpenWindow<UIMix>(BOILER);
        const ushort SEED_MASTER = 341;

        GameInTown.TalkTo(SEED_MASTER);
        Assert.False(mix.IsShown);
        // If the closing window had ended the conversation, the player would no longer be with the
        // new npc.
        Assert.True(GameInTown.Player.IsAt("SeedMaster"));
    }

    [Fact]
    public void With_a_full_inventory_the_recipe_is_refused_and_nothing_is_taken()
    {
        // A bar takes only three of the 50 ores, so paying for it would not free the room that it
        // needs.
        var mix = OpenWindow<UIMix>(BOILER, new(ORE, 50), new(SWORD, 29));
        Press(mix);
        Assert.Equal("Your bag has no room for the result.", GameInTown.PopUp.Text);
        Assert.Equal(50, Bags.Count(ORE));
        Assert.Equal(STARTING_COINS, Coins);
    }

    /// <summary>
    /// The requests are written by hand because the window would not send them. The bag has no ore
    /// and no talisman, and slot 2 holds cloth instead of a sword. The talisman case names the
    /// valid sword in slot 0, so that only the talisman is at fault. A slot of -1 sends no choice.
    /// </summary>
    [Theory]
    [InlineData(NO_RECIPE, 1, false, -1, Verdict.NoRecipe)]
    [InlineData(BAR_RECIPE, 0, false, -1, Verdict.BadAmount)]
    [InlineData(BAR_RECIPE, 1, false, -1, Verdict.NoMaterials)]
    [InlineData(WINGS_RECIPE, 1, true, 0, Verdict.NoTalisman)]
    [InlineData(WINGS_RECIPE, 1, false, -1, Verdict.BadChoice)]
    [InlineData(WINGS_RECIPE, 1, false, 2, Verdict.BadChoice)]
    public void The_practice_realm_validates_requests(ushort recipe, ushort amount, bool talisman, int chosenSlot, Verdict verdict)
    {
        OpenWingsRecipe();
        // No case expects Success, so a request that gets no answer fails the test as well.
        var result = Verdict.Success;
        // The using declaration stops the listening when the test ends.
        using var hearing = PacketReceiver.Listen(PacketCode.MIX, packet =>
        {
            // Skips the recipe id.
            packet.Skip(sizeof(ushort));
            result = (Verdict)packet.GetUInt8();
        });
        var request = OutPacket.Create(PacketCode.MIX).AddUInt16(recipe).AddUInt16(amount).AddBool(talisman);
        // Material 2 is the chosen item. The two before it are fixed.
        if (chosenSlot < 0) request.AddUInt8(0).Send();
        else request.AddUInt8(1).AddUInt8(2).AddSpot(Spot.InBag((byte)chosenSlot)).Send();
        GameInTown.Step();
        Assert.Equal(verdict, result);
        Assert.Equal(4, Bags.In(StorageType.Inventory).Count);
        Assert.Equal(STARTING_COINS, Coins);
    }

    [Fact]
    public void A_recipe_that_is_offered_from_midnight_appears_without_resetting_the_selected_one()
    {
        // The crate is offered for the first 20 hours of each day.
        RealTime.ReplaceClock(static () => new(2026, 12, 23, 23, 59, 0));
        // Nine ores allow an amount of 3. As the window starts with 1, a reset caused by the new
        // list would be visible.
        var mix = OpenWindow<UIMix>(BOILER, new Thing(ORE, 9));
        FooterOf(mix).Amount.Value = 3;
        Assert.DoesNotContain("Flotsam Crate", mix.Texts);
        RealTime.ReplaceClock(static () => new(2026, 12, 24, 0, 0, 30));
        GameInTown.Step();
        Assert.Contains("Flotsam Crate", mix.Texts);
        Assert.Equal(3, FooterOf(mix).Amount.Value);

        // A closed window stays closed at midnight.
        GameInTown.PressKey(Key.Escape);
        GameInTown.Step(0.5);
        RealTime.ReplaceClock(static () => new(2026, 12, 25, 0, 0, 30));
        GameInTown.Step();
        Assert.False(mix.IsShown);
    }

    [Fact]
    public void New_terms_update_the_selected_recipe_and_keep_its_amount_if_possible()
    {
        // The offers share one recipe id, so the later ones update the recipe that is already
        // selected. An amount of 3 fits a maximum of 4 and stays, but a maximum of 2 lowers it to
        // 2.
        Offer(rate: 40, maxAmount: 5, new Thing(BAR));
        var mix = GameInTown.Locate<UIMix>();
        FooterOf(mix).Amount.Value = 3;
        Offer(rate: 60, maxAmount: 4, new Thing(BAR));
        Assert.Contains("60 %", mix.Texts);
        Assert.Equal(3, FooterOf(mix).Amount.Value);

        Offer(rate: 60, maxAmount: 2, new Thing(BAR));
        Assert.Equal(2, FooterOf(mix).Amount.Value);
    }

    // Id, flags, name, both rates, reward points, whether they are capped, price, maximum amount, time, no materials, results.
    void Offer(byte rate, byte maxAmount, params Thing[] results) => GameInTown.Receive(PacketCode.MIX_OPEN, packet => packet
        .AddUInt16(7).AddUInt8(MixInformation.DISCLAIMER).AddString("Lamp Gift").AddUInt8(rate).AddUInt8(0).AddInt32(0).AddBool(false).AddInt64(0).AddUInt8(maxAmount).AddInt32(0)
        .AddUInt8(0).AddList(results, result => packet.AddThing(result)));

    /// <summary>
    /// Follows a recipe from its offer to its end. The base rate is capped before the second rate
    /// of 5 is added, so the window shows 100 + 5 = 105 and neither 100 nor 125.
    /// </summary>
    [Fact]
    public void A_recipe_shows_its_terms_and_expires()
    {
        // The fields are those of Offer.
        GameInTown.Receive(PacketCode.MIX_OPEN, static packet => packet
            .AddUInt16(7).AddUInt8(MixInformation.TALISMAN | MixInformation.DISCLAIMER).AddString("Lamp Gift").AddUInt8(120).AddUInt8(5).AddInt32(9).AddBool(false).AddInt64(0).AddUInt8(0).AddInt32(3)
            .AddUInt8(0).AddUInt8(1).AddThing(new(BAR)));
        var mix = GameInTown.Locate<UIMix>();
        Assert.Equal(1, GameInTown.CountSent(PacketCode.MIX_REQUIREMENTS));
        // A base rate of 120 counts as 100.
        Assert.All(["3 seconds", "105 %", "+9", "You get one of these."], text => Assert.Contains(text, TextOf(mix)));
        // The maximum amount of 0 in the offer does not block the button.
        Assert.True(CanPress(mix));

        // The flag at the end is true this time: the limit of reward points is reached, and the
        // window must say so.
        GameInTown.Receive(PacketCode.MIX, static packet => packet.AddUInt16(7).AddUInt8(MixResult.SUCCESS).AddUInt16(1).AddThing(new(BAR)).AddBool(true));
        CloseResult();
        Assert.Contains("No more reward points", mix.Texts);
        // Uses up the three seconds for which the recipe was offered.
        GameInTown.Step(3);
        Assert.False(CanPress(mix));

        mix.Click("_talismanButton");
        Assert.Equal("You do not have this talisman.", GameInTown.PopUp.Text);
        GameInTown.Accept();
        GameInTown.Step(0.5);
        // The second refusal does not replace the first message box.
        const byte NO_MATERIALS = 9, NO_COINS = 7;
        foreach (var result in (byte[])[NO_MATERIALS, NO_COINS]) GameInTown.Receive(PacketCode.MIX, packet => packet.AddUInt16(7).AddUInt8(result));
        Assert.Equal("You do not have all the materials.", GameInTown.PopUp.Text);
    }
}
