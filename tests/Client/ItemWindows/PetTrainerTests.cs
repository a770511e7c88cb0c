/*
 * Checks the window of an npc who makes pets, trains them into better ones and changes the options
 * of mounts. ChooseStrider prepares the training with a pet already chosen, and PetSlotOf finds
 * the slot that holds the choice. The luck command fixes the outcome, so that a test can compare
 * the bag, the coins and the window after a success or a failure. Other tests replace the answer
 * of the realm with their own packet, or change the bag between the choice and the confirmation.
 */
using Talveria.Client.Items;
using Talveria.Client.ItemWindows;
using Talveria.Client.Ui;
using Talveria.Realm;

namespace Talveria.Tests.Client;

public sealed class PetTrainerTests : CraftTests
{
    const ushort KEEPER = 309, MOTH = 6656, STRIDER = 6658, MANTA = 6659, PEARL = 7199, CLOTH = 8708, EMBER = 8717, WISP = 8722;
    /// <summary>Indexes of the services in the list.</summary>
    const int TO_MANTA = 4, CHANGE = 5, ONE_MORE_CHANGE = 6;

    /// <summary>
    /// Accepts a talisman, so a window that shows no toggle for this recipe leaves it out for a
    /// reason of its own.
    /// </summary>
    static readonly Recipe s_talismanRecipe =
        new(Id: 1, "Moth", Price: 1, SuccessRate: 50, Points: 0, MaxAmount: 1, TakesTalisman: true, Materials: [], Results: [new(MOTH)]);

    /// <summary>
    /// Material rows count as choice slots too and must be left out, or Single would find more than
    /// one.
    /// </summary>
    static ChoiceSlot PetSlotOf(Locator window) => window.Shown<ChoiceSlot>().Single(static slot => slot is not UIMixMaterialItem);

    /// <summary>
    /// Two striders are in the bag, and the one of level 2 in slot 0 gets chosen. The materials are
    /// complete, so the button is disabled only because no pet is chosen yet.
    /// </summary>
    Locator ChooseStrider()
    {
        // These values differ from those of the second strider, so a mix-up of the two would show
        // in the result.
        var chosen = new Thing(STRIDER) { Level = 2, GuardianOptions = [3], GuardianEliteOption = 1 };
        var window = OpenWindow<UIPetTrainer>(KEEPER, chosen, new(STRIDER) { Level = 4 }, new(WISP, 6), new(ItemId.BRIGHT_PEARL), new(CLOTH, 6));
        SelectSection(window, TO_MANTA);
        Assert.False(CanPress(window));
        ChooseFirstItem(PetSlotOf(window));
        return window;
    }

    [Fact]
    public void Several_pets_can_be_made_at_once_and_a_failure_resets_the_amount()
    {
        var window = OpenWindow<UIPetTrainer>(KEEPER, new(CLOTH, 8), new(EMBER, 8));
        // Each of the two presses tries two pets. The four attempts together use 8 embers and 2400
        // coins, that is 2 embers and 600 coins each, and the failed ones cost as much as the
        // others. Only the first press yields moths.
        FooterOf(window).Amount.Value = 2;
        GameInTown.Command("luck good");
        Press(window);
        Assert.StartsWith("Success", CloseResult());
        GameInTown.Command("luck bad");
        Press(window);
        Assert.StartsWith("Failure", CloseResult());
        Assert.Equal(2, Bags.Count(MOTH));
        Assert.Equal(0, Bags.Count(EMBER));
        Assert.Equal(STARTING_COINS - 2400, Coins);
        Assert.Equal(1, FooterOf(window).Amount.Value);
    }

    [Fact]
    public void A_trained_pet_keeps_its_level_and_options()
    {
        var window = ChooseStrider();
        // Taken before the training, to compare the promised pet with the real one below.
        var offered = Assert.Single(window.Shown<UIMixResultItem>()).GetItem()!;
        GameInTown.Command("luck good");
        Press(window);
        GameInTown.Accept();
        Assert.Contains("Manta", CloseResult());
        // The manta has taken over level 2 and slot 0, the strider of level 4 is untouched, and
        // the materials are gone.
        Assert.Equal([(MANTA, 2), (STRIDER, 4)], Bags.In(StorageType.Inventory).Select(static one => (one.Thing.Id, (int)one.Thing.Level)));
        Assert.Equal(3, Assert.Single(Bags[Spot.InBag(0)]!.GuardianOptions));
        // This is the only elite option of mantas.
        Assert.Equal(0, Bags[Spot.InBag(0)]!.GuardianEliteOption!.Value);
        Assert.Equal(ItemToolTipManager.Build(new(InventoryManager.Instance.GetItem(0))), ItemToolTipManager.Build(new(offered)));
        Assert.Equal(STARTING_COINS - 20_000, Coins);
        Assert.Null(PetSlotOf(window).Held);
    }

    [Fact]
    public void A_pet_that_was_moved_into_the_slot_during_the_confirmation_is_not_trained()
    {
        Press(ChooseStrider());
        // The sort puts the other strider into the slot that the confirmation was about. Slot and
        // type still match, so the window has to recognize the pet itself before it sends the
        // request.
        Bags.Sort(StorageType.Inventory);
        GameInTown.Accept();
        Assert.Equal(0, GameInTown.CountSent(PacketCode.PET_TRAINER_UPGRADE));
    }

    [Fact]
    public void No_talisman_is_offered_if_the_request_has_no_field_for_it()
    {
        GameInTown.Receive(PacketCode.PET_TRAINER_OPEN, packet => s_talismanRecipe.Write(packet.AddUInt8(1), GameInTown.Player));
        Assert.Empty(GameInTown.Locate<UIPetTrainer>().Shown<TalismanToggle>());
        GameInTown.Receive(PacketCode.SEED_MASTER_OPEN, packet => s_talismanRecipe.Write(packet, GameInTown.Player));
        Assert.Empty(GameInTown.Locate<UISeedMaster>().Shown<TalismanToggle>());
    }

    [Fact]
    public void An_equipped_pet_must_be_taken_off_before_it_is_trained()
    {
        var window = OpenWindow<UIPetTrainer>(KEEPER, new Thing(STRIDER));
        SelectSection(window, TO_MANTA);
        ClickSlot(PetSlotOf(window));
        // The realm must not answer, because the test writes its own answer, in which the chosen
        // pet is worn.
        GameInTown.IgnoredCodes.Add(PacketCode.ITEM_REQUIREMENT_SELECT);
        GameInTown.Locate<UIItemRequirement>().Click("UIItemRequirementElement").Click("_buttonSelect");
        var request = GameInTown.LastSent(PacketCode.ITEM_REQUIREMENT_SELECT);
        // Skips the type of the request and the slot of the item.
        request.Skip(3);
        // The answer has to return this number, which ties it to the request.
        var id = request.GetUInt32();
        var worn = Spot.Worn(Talveria.Client.World.EquipmentType.PET);
        GameInTown.Receive(PacketCode.ITEM_REQUIREMENT_SELECT, packet => packet.AddUInt8(MixResult.SUCCESS)
            .AddUInt8(ItemRequirementRequest.PET_TRAINER_UPGRADE).AddSpot(worn).AddThing(new(STRIDER)).AddUInt8(0).AddUInt32(id));
        Assert.Equal("Take it off first.", GameInTown.PopUp.Text);
    }

    [Fact]
    public void The_options_of_a_mount_can_be_changed_a_limited_number_of_times_and_once_more_for_a_pearl()
    {
        // Two of three changes are used, so one success reaches the limit.
        var window = OpenWindow<UIPetTrainer>(KEEPER, new(STRIDER) { GuardianOptions = [1], GuardianOptionChanges = (2, 3) }, new(WISP, 9), new(PEARL));
        GameInTown.Command("luck good");
        SelectSection(window, CHANGE);
        // An update of a mount in the inventory does not select it.
        Bags.Replace(Spot.InBag(0), Bags[Spot.InBag(0)]! with { Level = 1 });
        GameInTown.Step();
        Assert.Null(PetSlotOf(window).Held);

        ChooseMount();
        GameInTown.Command("luck bad");
        Press(window);
        Assert.Contains("It has failed", TextOf(window));
        GameInTown.Command("luck good");
        // Works without choosing the mount again, so a failure keeps the selection. It also does
        // not count as a change, or the limit would already be reached here.
        Press(window);
        Assert.DoesNotContain("It has failed", TextOf(window));
        Assert.NotEqual(1, Assert.Single(Bags[Spot.InBag(0)]!.GuardianOptions));
        Assert.Contains("One more change", window.Find<ToolTipLines>("_guardianMountOptionsText/ToolTipLines").Text);
        // Three of three changes are used now.
        Assert.False(CanPress(window));

        SelectSection(window, ONE_MORE_CHANGE);
        ChooseMount();
        Press(window);
        // The pearl takes one change off the count, from 3 back to 2, so that another one is
        // possible.
        Assert.Contains("2 of 3", window.Find<ToolTipLines>("_guardianMountOptionsText/ToolTipLines").Text);
        // The failed and the successful change took one wisp each, 9 - 2 = 7. The last service
        // took the pearl instead.
        Assert.Equal(7, Bags.Count(WISP));
        Assert.Equal(0, Bags.Count(PEARL));
        Assert.Equal(STARTING_COINS - 9000, Coins);

        void ChooseMount()
        {
            ClickSlot(PetSlotOf(window));
            GameInTown.Locate<UIOwnItemPicker>().Click("UIGuardianMountItem");
            GameInTown.Step(0.3);
        }
    }
}
