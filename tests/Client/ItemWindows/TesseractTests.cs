using Talveria.Client.Items;
using Talveria.Client.ItemWindows;
using Talveria.Client.Ui;
using Talveria.Realm;

namespace Talveria.Tests.Client;

public sealed class TesseractTests : CraftTests
{
    const ushort FOLDER = 342, SWORD = 21, PEARL = 7182, TALISMAN = 7221, EMBER = 8717, WISP = 8722, TESSERACT = 8760;

    int Applications => Town.CountSent(PacketCode.TESSERACT_APPLY);

    Sight WithSwordLaid()
    {
        var folder = Visit<UITesseract>(FOLDER, new(SWORD), new(SWORD) { Level = 9 }, new(TESSERACT, 3), new(Item.PandoraPickaxe)).Tab(1);
        Assert.False(CanPress(folder));
        folder.Click("_slotCurrent/UIItemSlot");
        // Worn gear comes first, then the two swords. The pickaxe has no row, for a tool takes no tesseract.
        Town.Click(Town.Look<UIOwnItemPicker>().Shown<OwnItemRow>()[^2]);
        Town.Accept();
        Town.Step(0.5);
        Town.Command("luck good");
        return folder;
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Terms_explain_themselves_only_while_they_show(bool areKnown)
    {
        var terms = TermsOf(Visit<UITesseract>(FOLDER));
        terms.AreKnown = areKnown;
        Assert.Equal(areKnown, Screen.Hit(terms.Chance.Children[0].ScreenMiddle)?.Node.Get<UIToolTip>() is not null);
    }

    [Fact]
    public void Tesseracts_are_made_on_the_terms_that_show()
    {
        var folder = Visit<UITesseract>(FOLDER, new(EMBER, 10), new(WISP, 2), new(PEARL, 2), new(TALISMAN, 2));
        TermsOf(folder).Amount.Value = 2;
        folder.Click("_create/_talismanToggle");
        Assert.All(["90 %", "+12"], text => Assert.Contains(text, folder.Texts));
        Town.Command("luck good");
        Press(folder);
        Town.Accept();
        Assert.Contains("Ember Tesseract", TakeResult());
        Assert.Equal(2, Bags.In(StorageType.Inventory).Single(static one => one.Thing.Id != TALISMAN).Thing.Count);
        Assert.Equal(1, Bags.Count(TALISMAN));
        Assert.Equal(RICH - 8000, Coins);
        Assert.True(folder.Find<TalismanToggle>("_create/_talisman").Value);

        Section(folder, 2);
        Assert.False(folder.Find<TalismanToggle>("_create/_talisman").Value);

        UIWindow.GetWindow<UITesseract>()!.Hide();
        Town.Step();
        Assert.Null(Town.Player.TalksTo);
    }

    [Fact]
    public void The_talisman_counts_only_while_it_is_there()
    {
        var folder = Visit<UITesseract>(FOLDER, new Thing(TALISMAN));
        folder.Click("_create/_talismanToggle");
        foreach (var isThere in (bool[])[false, true])
        {
            Assert.True(isThere ? Bags.Give(new Thing(TALISMAN)) : Bags.Take(new Thing(TALISMAN)));
            // The window asks for new terms once a second at most.
            Town.Step(1.1);
            Assert.False(folder.Find<TalismanToggle>("_create/_talisman").Value);
            Assert.Equal(isThere, folder.Find<CheckBox>("_create/_talismanToggle").Interactable);
        }
    }

    [Fact]
    public void The_result_says_how_many_have_worked_and_what_a_failure_costs()
    {
        var folder = Visit<UITesseract>(FOLDER, new(EMBER, 15), new(WISP, 3), new(PEARL, 3));
        TermsOf(folder).Amount.Value = 3;
        Town.Receive(PacketCode.TESSERACT_CREATE, static packet => packet.AddUInt8(MixResult.SUCCESS).AddUInt16(1).AddThing(new(TESSERACT, 2)));
        Assert.Contains("2 of 3 succeeded", TakeResult());
        Town.Receive(PacketCode.TESSERACT_CREATE, static packet => packet.AddUInt8(MixResult.FAILURE));
        Assert.Contains("The materials are used up.", TakeResult());
    }

    [Fact]
    public void An_item_gains_its_attributes_and_replacing_them_takes_a_second_question()
    {
        var folder = WithSwordLaid();
        Assert.Contains("Folded ember", folder.Click("_slotNext").Find<ToolTipLines>("_description/ToolTipLines").Text);
        Press(folder);
        Town.Accept();
        Assert.Matches(@"(?i)(damage|speed|beasts) \+\d", TakeResult());
        Assert.NotEmpty(Assert.Single(Bags[Spot.InBag(0)]!.Attributes).Attributes);

        Press(folder);
        Town.Accept();
        Town.Step(0.5);
        Assert.Equal(1, Applications);
        Town.TickAndAccept();
        TakeResult();
        Assert.Single(Bags[Spot.InBag(0)]!.Attributes);
        Assert.Equal(1, Bags.Count(TESSERACT));
        Assert.Equal(RICH - 12_000, Coins);
    }

    [Fact]
    public void An_item_that_takes_the_slot_during_the_question_is_left_alone()
    {
        var folder = WithSwordLaid();
        Press(folder);
        Bags.Sort(StorageType.Inventory);
        Town.Accept();
        Assert.Equal(0, Applications);
        Assert.False(CanPress(folder));
    }

    [Fact]
    public void Without_a_fitting_item_the_player_is_told_so()
    {
        var folder = Visit<UITesseract>(FOLDER).Tab(1);
        Section(folder, 2);
        folder.Click("_slotCurrent/UIItemSlot");
        Assert.Equal("You have no item that this tesseract fits.", Town.PopUp.Text);
    }

    [Fact]
    public void A_server_can_switch_the_window_off()
    {
        Visit<UITesseract>(FOLDER);
        Town.Receive(PacketCode.FEATURE_MANAGER, static packet => packet.AddInt32((int)FeatureId.Tesseract));
        Town.Receive(PacketCode.TESSERACT_OPEN);
        Assert.False(UIWindow.IsWindowOpen(WindowId.Tesseract));
    }
}
