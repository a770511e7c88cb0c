/*
 * Checks the window that makes seed spheres and raises one sphere by sacrificing another. Most
 * tests start from ChooseBothSpheres, which fills both slots, then press the button and look at
 * the bag, the coins and the slot locks. A lock lasts from the request until an answer, a timeout
 * or a disconnect, so several tests hold back the server's answer to reach each of these ends. The
 * window helpers come from CraftTests.
 */
using Talveria.Client.Items;
using Talveria.Client.ItemWindows;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

public sealed class SeedMasterTests : CraftTests
{
    const ushort MASTER = 341, FIRE = 6244, WATER = 6245, GREAT_FIRE = 6250, PEARL = 7181, EMBER = 8717, WISP = 8722;

    static ChoiceSlot Current(Locator window) => window.Find<ChoiceSlot>("_slotCurrent");
    static ChoiceSlot Sacrifice(Locator window) => window.Find<ChoiceSlot>("_slotSacrifice");
    /// <summary>
    /// The three indexes are the inventory slots that ChooseBothSpheres fills: the two spheres and
    /// the pearl.
    /// </summary>
    static bool IsAnyBusy => Enumerable.Range(0, 3).Any(InventoryManager.Instance.IsBusy);

    /// <summary>
    /// Leaves the window one press away from an upgrade, with the level 2 fire sphere as the
    /// current one and the water sphere as the sacrifice. The tests rely on this order, because the
    /// current sphere is the one that survives.
    /// </summary>
    Locator ChooseBothSpheres()
    {
        var window = OpenWindow<UISeedMaster>(MASTER, new(FIRE) { Level = 2 }, new(WATER) { Level = 1 }, new(PEARL));
        // This amount is only for making spheres. Raising one must ignore it.
        FooterOf(window).Amount.Value = 3;
        SelectSection(window, 1);
        foreach (var slot in (ChoiceSlot[])[Current(window), Sacrifice(window)])
        {
            // Runs before each pick, so it proves that neither zero nor one chosen sphere is
            // enough.
            Assert.False(CanPress(window));
            ClickSlot(slot);
            GameInTown.Locate<UIOwnItemPicker>().Click("UISeedSphereItem");
            GameInTown.Step(0.3);
        }
        return window;
    }

    [Fact]
    public void Every_new_sphere_has_an_option()
    {
        // Exactly enough for four spheres: each takes 1 wisp, 3 embers and 2500 coins. The bag
        // then holds four entries, which shows that the materials are gone and that the spheres do
        // not stack.
        var window = OpenWindow<UISeedMaster>(MASTER, new(WISP, 4), new(EMBER, 12));
        FooterOf(window).Amount.Value = 4;
        GameInTown.Command("luck good");
        Press(window);
        Assert.StartsWith("Success", CloseResult());
        Assert.Equal(4, Bags.In(StorageType.Inventory).Count);
        Assert.Equal(STARTING_COINS - 10_000, Coins);
        Assert.All(InventoryManager.Instance.GetItems().Values, static sphere => Assert.NotEmpty(ItemToolTipManager.BuildSeedSphere(sphere)));

        FooterOf(window).Amount.Value = 3;
        // The packet reports two spheres and does not mention three. The total in the text comes
        // from the amount that was set in the window.
        GameInTown.Receive(PacketCode.SEED_MASTER_CREATE, static packet => packet.AddUInt8(MixResult.SUCCESS).AddUInt16(2).AddThing(new(FIRE)).AddThing(new(WATER)).AddBool(false));
        Assert.Contains("2 of 3 succeeded", CloseResult());
    }

    /// <summary>
    /// Damage is useful to both classes and serves as the control. Only the two magic options
    /// depend on the class.
    /// </summary>
    [Theory]
    [InlineData(CharacterClass.Elf, false)]
    [InlineData(CharacterClass.DarkWizard, true)]
    public void Only_classes_that_use_magic_get_magic_options(byte classId, bool isGiven)
    {
        const uint DAMAGE = 0, MAGIC = 1, INTELLECT = 4;

        GameInTown.Command($"class {classId}").Command("hero");
        Assert.True(OptionTables.IsUseful(GameInTown.Player, "Socket", DAMAGE));
        Assert.Equal(isGiven, OptionTables.IsUseful(GameInTown.Player, "Socket", MAGIC));
        Assert.Equal(isGiven, OptionTables.IsUseful(GameInTown.Player, "Attribute", INTELLECT));
    }

    [Theory]
    [InlineData("good", GREAT_FIRE)]
    [InlineData("bad", FIRE)]
    public void The_sacrifice_is_used_up_and_the_other_sphere_stays_selected(string luck, ushort sphere)
    {
        var window = ChooseBothSpheres();
        GameInTown.Command($"luck {luck}");
        Press(window);
        CloseResult();
        // A single remaining item proves that the pearl was used up along with the sacrifice. This
        // and the price of 8000 coins hold for success and failure alike; only the id of the
        // surviving sphere differs.
        var left = Assert.Single(Bags.In(StorageType.Inventory)).Thing;
        Assert.Equal(sphere, left.Id);
        Assert.Equal(2, left.Level);
        Assert.Equal(STARTING_COINS - 8000, Coins);
        Assert.Equal(sphere, Current(window).Held!.Item!.Id);
        Assert.Null(Sacrifice(window).Held);
        // After a failure, the list of spheres opens again.
        Assert.Equal(luck == "bad", GameInTown.Locate<UIOwnItemPicker>().IsShown);
        Assert.False(IsAnyBusy);
    }

    [Fact]
    public void A_refusal_unlocks_both_spheres_even_if_the_window_was_closed()
    {
        var window = ChooseBothSpheres();
        // Without an answer from the server the slots stay locked, so the test can choose when the
        // refusal arrives.
        GameInTown.IgnoredCodes.Add(PacketCode.SEED_MASTER_UPGRADE);
        Press(window);
        Assert.True(IsAnyBusy);
        // Hiding comes before the answer, so the unlocking must not depend on an open window.
        UIWindow.GetWindow<UISeedMaster>()!.Hide();
        const byte BAG = (byte)StorageType.Inventory, NO_COINS = 6;
        // The answer names both spheres as pairs of storage and slot, here bag slots 0 and 1,
        // followed by the reason.
        GameInTown.Receive(PacketCode.SEED_MASTER_UPGRADE, static packet => packet.AddUInt8(BAG).AddInt32(0).AddUInt8(BAG).AddInt32(1).AddUInt8(NO_COINS));
        Assert.Equal("You do not have enough coins.", GameInTown.PopUp.Text);
        Assert.False(IsAnyBusy);
    }

    [Fact]
    public void A_timeout_unlocks_both_spheres()
    {
        var window = ChooseBothSpheres();
        GameInTown.IgnoredCodes.Add(PacketCode.SEED_MASTER_UPGRADE);
        Press(window);
        GameInTown.Step(Request.TIMEOUT + 1);
        Assert.False(IsAnyBusy);
    }

    [Fact]
    public void A_disconnect_closes_the_window_and_unlocks_both_spheres()
    {
        var window = ChooseBothSpheres();
        GameInTown.IgnoredCodes.Add(PacketCode.SEED_MASTER_UPGRADE);
        Press(window);
        GameInTown.CutConnection();
        GameInTown.AwaitReconnect();
        Assert.False(IsAnyBusy);
        Assert.False(GameInTown.Locate<UISeedMaster>().IsShown);
        // The ignored request used up nothing: both spheres and the pearl are still there.
        Assert.Equal(3, InventoryManager.Instance.GetItems().Count);
    }

    [Fact]
    public void Removing_the_sphere_also_removes_the_sacrifice_and_the_preview()
    {
        // The sacrifice depends on the current sphere, so emptying the first slot must also empty
        // and disable the second.
        var window = ChooseBothSpheres().RightClick("_slotCurrent/UIItemSlot");
        Assert.Null(Sacrifice(window).Held);
        Assert.False(Sacrifice(window).Interactable);
        Assert.False(window.Find<UIItemSlot>("_slotNext").IsAssigned);
    }
}
