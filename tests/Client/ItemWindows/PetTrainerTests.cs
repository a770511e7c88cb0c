using Talveria.Client.Items;
using Talveria.Client.ItemWindows;
using Talveria.Client.Ui;
using Talveria.Realm;

namespace Talveria.Tests.Client;

public sealed class PetTrainerTests : CraftTests
{
    const ushort KEEPER = 309, MOTH = 6656, STRIDER = 6658, MANTA = 6659, PEARL = 7199, CLOTH = 8708, EMBER = 8717, WISP = 8722;
    /// <summary>The places of the services in the list.</summary>
    const int TO_MANTA = 4, CHANGE = 5, REMOVE = 6;

    static readonly Recipe s_lucky = new(Id: 1, "Moth", Price: 1, Rate: 50, Points: 0, Most: 1, TakesTalisman: true, Materials: [], Results: [new(MOTH)]);

    static ChoiceSlot Place(Sight trainer) => trainer.Shown<ChoiceSlot>().Single(static slot => slot is not UIMixMaterialItem);

    Sight WithStriderChosen()
    {
        var chosen = new Thing(STRIDER) { Level = 2, GuardianOptions = [3], GuardianEliteOption = 1 };
        var trainer = Visit<UIPetTrainer>(KEEPER, chosen, new(STRIDER) { Level = 4 }, new(WISP, 6), new(ItemId.BRIGHT_PEARL), new(CLOTH, 6));
        Section(trainer, TO_MANTA);
        Assert.False(CanPress(trainer));
        ChooseFor(Place(trainer));
        return trainer;
    }

    [Fact]
    public void Pets_are_made_and_a_failure_lays_the_recipe_out_anew()
    {
        var trainer = Visit<UIPetTrainer>(KEEPER, new(CLOTH, 8), new(EMBER, 8));
        TermsOf(trainer).Amount.Value = 2;
        Town.Command("luck good");
        Press(trainer);
        Assert.StartsWith("Success", TakeResult());
        Town.Command("luck bad");
        Press(trainer);
        Assert.StartsWith("Failure", TakeResult());
        Assert.Equal(2, Bags.Count(MOTH));
        Assert.Equal(0, Bags.Count(EMBER));
        Assert.Equal(RICH - 2400, Coins);
        Assert.Equal(1, TermsOf(trainer).Amount.Value);
    }

    [Fact]
    public void The_chosen_pet_is_trained_after_a_question_and_keeps_what_it_had()
    {
        var trainer = WithStriderChosen();
        var offered = Assert.Single(trainer.Shown<UIMixResultItem>()).GetItem()!;
        Town.Command("luck good");
        Press(trainer);
        Town.Accept();
        Assert.Contains("Manta", TakeResult());
        Assert.Equal([(MANTA, 2), (STRIDER, 4)], Bags.In(StorageType.Inventory).Select(static one => (one.Thing.Id, (int)one.Thing.Level)));
        Assert.Equal(3, Assert.Single(Bags[Spot.InBag(0)]!.GuardianOptions));
        // Mantas have no elite option but this.
        Assert.Equal(0, Bags[Spot.InBag(0)]!.GuardianEliteOption!.Value);
        Assert.Equal(ItemToolTipManager.Build(new(InventoryManager.Instance.GetItem(0))), ItemToolTipManager.Build(new(offered)));
        Assert.Equal(RICH - 20_000, Coins);
        Assert.Null(Place(trainer).Held);
    }

    [Fact]
    public void A_pet_that_takes_the_slot_during_the_question_is_not_trained()
    {
        Press(WithStriderChosen());
        Bags.Sort(StorageType.Inventory);
        Town.Accept();
        Assert.Equal(0, Town.CountSent(PacketCode.PET_TRAINER_UPGRADE));
    }

    [Fact]
    public void No_talisman_is_offered_where_the_request_cannot_name_it()
    {
        Town.Receive(PacketCode.PET_TRAINER_OPEN, packet => s_lucky.Write(packet.AddUInt8(1), Town.Player));
        Assert.Empty(Town.Look<UIPetTrainer>().Shown<TalismanToggle>());
        Town.Receive(PacketCode.SEED_MASTER_OPEN, packet => s_lucky.Write(packet, Town.Player));
        Assert.Empty(Town.Look<UISeedMaster>().Shown<TalismanToggle>());
    }

    [Fact]
    public void A_pet_that_is_worn_must_be_taken_off_first()
    {
        var trainer = Visit<UIPetTrainer>(KEEPER, new Thing(STRIDER));
        Section(trainer, TO_MANTA);
        ClickSlot(Place(trainer));
        Town.Unanswered.Add(PacketCode.ITEM_REQUIREMENT_SELECT);
        Town.Look<UIItemRequirement>().Click("UIItemRequirementElement").Click("_buttonSelect");
        var request = Town.LastSent(PacketCode.ITEM_REQUIREMENT_SELECT);
        // What the item is for, and its slot.
        request.Skip(3);
        var id = request.GetUInt32();
        var worn = Spot.Worn(Talveria.Client.World.EquipmentType.PET);
        Town.Receive(PacketCode.ITEM_REQUIREMENT_SELECT, packet => packet.AddUInt8(MixResult.SUCCESS)
            .AddUInt8(ItemRequirementRequest.PET_TRAINER_UPGRADE).AddSpot(worn).AddThing(new(STRIDER)).AddUInt8(0).AddUInt32(id));
        Assert.Equal("Take it off first.", Town.PopUp.Text);
    }

    [Fact]
    public void The_options_of_a_guardian_are_changed_until_no_change_is_left_and_one_comes_back()
    {
        var trainer = Visit<UIPetTrainer>(KEEPER, new(STRIDER) { GuardianOptions = [1], GuardianOptionChanges = (2, 3) }, new(WISP, 9), new(PEARL));
        Town.Command("luck good");
        Section(trainer, CHANGE);
        // News of a mount in the bag does not lay it on the bench.
        Bags.Change(Spot.InBag(0), Bags[Spot.InBag(0)]! with { Level = 1 });
        Town.Step();
        Assert.Null(Place(trainer).Held);

        Lay();
        Town.Command("luck bad");
        Press(trainer);
        Assert.Contains("It has failed", Reads(trainer));
        Town.Command("luck good");
        Press(trainer);
        Assert.DoesNotContain("It has failed", Reads(trainer));
        Assert.NotEqual(1, Assert.Single(Bags[Spot.InBag(0)]!.GuardianOptions));
        Assert.Contains("One more change", trainer.Find<ToolTipLines>("_guardianMountOptionsText/ToolTipLines").Text);
        Assert.False(CanPress(trainer));

        Section(trainer, REMOVE);
        Lay();
        Press(trainer);
        Assert.Contains("2 of 3", trainer.Find<ToolTipLines>("_guardianMountOptionsText/ToolTipLines").Text);
        Assert.Equal(7, Bags.Count(WISP));
        Assert.Equal(0, Bags.Count(PEARL));
        Assert.Equal(RICH - 9000, Coins);

        void Lay()
        {
            ClickSlot(Place(trainer));
            Town.Look<UIOwnItemPicker>().Click("UIGuardianMountItem");
            Town.Step(0.3);
        }
    }
}
