using Talveria.Client.Items;
using Talveria.Client.ItemWindows;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

public sealed class SeedMasterTests : CraftTests
{
    const ushort MASTER = 341, FIRE = 6244, WATER = 6245, GREAT_FIRE = 6250, PEARL = 7181, EMBER = 8717, WISP = 8722;

    static ChoiceSlot Current(Sight master) => master.Find<ChoiceSlot>("_slotCurrent");
    static ChoiceSlot Sacrifice(Sight master) => master.Find<ChoiceSlot>("_slotSacrifice");
    static bool IsAnyBusy => Enumerable.Range(0, 3).Any(InventoryManager.Instance.IsBusy);

    Sight WithBothChosen()
    {
        var master = Visit<UISeedMaster>(MASTER, new(FIRE) { Level = 2 }, new(WATER) { Level = 1 }, new(PEARL));
        // The amount is that of the bench for new spheres, and does not count when one is raised.
        TermsOf(master).Amount.Value = 3;
        Section(master, 1);
        foreach (var place in (ChoiceSlot[])[Current(master), Sacrifice(master)])
        {
            Assert.False(CanPress(master));
            ClickSlot(place);
            Town.Look<UIOwnItemPicker>().Click("UISeedSphereItem");
            Town.Step(0.3);
        }
        return master;
    }

    [Fact]
    public void Spheres_are_made_each_with_an_option()
    {
        var master = Visit<UISeedMaster>(MASTER, new(WISP, 4), new(EMBER, 12));
        TermsOf(master).Amount.Value = 4;
        Town.Command("luck good");
        Press(master);
        Assert.StartsWith("Success", TakeResult());
        Assert.Equal(4, Bags.In(StorageType.Inventory).Count);
        Assert.Equal(RICH - 10_000, Coins);
        Assert.All(InventoryManager.Instance.GetItems().Values, static sphere => Assert.NotEmpty(ItemToolTipManager.BuildSeedSphere(sphere)));

        TermsOf(master).Amount.Value = 3;
        Town.Receive(PacketCode.SEED_MASTER_CREATE, static packet => packet.AddUInt8(MixResult.SUCCESS).AddUInt16(2).AddThing(new(FIRE)).AddThing(new(WATER)).AddBool(false));
        Assert.Contains("2 of 3 succeeded", TakeResult());
    }

    [Theory]
    [InlineData(CharacterClass.Elf, false)]
    [InlineData(CharacterClass.DarkWizard, true)]
    public void Only_a_class_that_fights_by_magic_is_given_options_for_magic(byte classId, bool isGiven)
    {
        const uint DAMAGE = 0, MAGIC = 1, INTELLECT = 4;

        Town.Command($"class {classId}").Command("hero");
        Assert.True(OptionTables.Serves(Town.Player, "Socket", DAMAGE));
        Assert.Equal(isGiven, OptionTables.Serves(Town.Player, "Socket", MAGIC));
        Assert.Equal(isGiven, OptionTables.Serves(Town.Player, "Attribute", INTELLECT));
    }

    [Theory]
    [InlineData("good", GREAT_FIRE)]
    [InlineData("bad", FIRE)]
    public void The_sacrifice_goes_and_the_bench_is_ready_for_the_next_try(string luck, ushort sphere)
    {
        var master = WithBothChosen();
        Town.Command($"luck {luck}");
        Press(master);
        TakeResult();
        var left = Assert.Single(Bags.In(StorageType.Inventory)).Thing;
        Assert.Equal(sphere, left.Id);
        Assert.Equal(2, left.Level);
        Assert.Equal(RICH - 8000, Coins);
        Assert.Equal(sphere, Current(master).Held!.Item!.Id);
        Assert.Null(Sacrifice(master).Held);
        // After a failure the player may pick another sphere to raise.
        Assert.Equal(luck == "bad", Town.Look<UIOwnItemPicker>().IsShown);
        Assert.False(IsAnyBusy);
    }

    [Fact]
    public void A_refusal_frees_both_spheres_even_after_the_window_has_closed()
    {
        var master = WithBothChosen();
        Town.Unanswered.Add(PacketCode.SEED_MASTER_UPGRADE);
        Press(master);
        Assert.True(IsAnyBusy);
        UIWindow.GetWindow<UISeedMaster>()!.Hide();
        const byte BAG = (byte)StorageType.Inventory, NO_COINS = 6;
        Town.Receive(PacketCode.SEED_MASTER_UPGRADE, static packet => packet.AddUInt8(BAG).AddInt32(0).AddUInt8(BAG).AddInt32(1).AddUInt8(NO_COINS));
        Assert.Equal("You do not have enough coins.", Town.PopUp.Text);
        Assert.False(IsAnyBusy);
    }

    [Fact]
    public void An_answer_that_stays_away_leaves_nothing_busy()
    {
        var master = WithBothChosen();
        Town.Unanswered.Add(PacketCode.SEED_MASTER_UPGRADE);
        Press(master);
        Town.Step(Request.TIMEOUT + 1);
        Assert.False(IsAnyBusy);
    }

    [Fact]
    public void A_cut_link_closes_the_bench_and_leaves_nothing_busy()
    {
        var master = WithBothChosen();
        Town.Unanswered.Add(PacketCode.SEED_MASTER_UPGRADE);
        Press(master);
        Town.CutLink();
        Town.ComeBack();
        Assert.False(IsAnyBusy);
        Assert.False(Town.Look<UISeedMaster>().IsShown);
        Assert.Equal(3, InventoryManager.Instance.GetItems().Count);
    }

    [Fact]
    public void Taking_the_sphere_off_clears_the_bench()
    {
        var master = WithBothChosen().RightClick("_slotCurrent/UIItemSlot");
        Assert.Null(Sacrifice(master).Held);
        Assert.False(Sacrifice(master).Interactable);
        Assert.False(master.Find<UIItemSlot>("_slotNext").IsAssigned);
    }
}
