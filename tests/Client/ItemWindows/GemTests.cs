using Talveria.Client.Items;
using Talveria.Client.ItemWindows;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

public sealed class GemTests : CraftTests
{
    const ushort CUTTER = 308, RED = 6160, HEART = 6162, BLUE = 6159, SALT = 6165, SHARDS = 6164, EMBER = 8717, TALISMAN = 7264;
    const ushort RIGGERS_SWORD = 0, HARBOUR_SWORD = 1;

    /// <summary>The damage that a red gem of the first grade gives.</summary>
    const int RED_DAMAGE = 8;

    /// <summary>The places of the sections in the list.</summary>
    const int REDS = 0, RAISE = 4, SET = 5, GRIND = 6;
    /// <summary>The result of a move that has exchanged two things.</summary>
    const byte SWAPPED = 2;

    static readonly Thing s_sword = new(HARBOUR_SWORD) { GemSockets = [new(0), new(1), new(2)] };
    static readonly Thing s_setSword = Gems.With(s_sword, 0, new(RED));

    Sight At(int section, params Thing[] things)
    {
        var cutter = Visit<UIGemSocket>(CUTTER, things);
        Section(cutter, section);
        return cutter;
    }

    List<OwnItemRow> Offered => Town.Look<UIOwnItemPicker>().Shown<OwnItemRow>();
    Thing? InBag(byte slot) => Bags[Spot.InBag(slot)];

    void Pick(int row = 0)
    {
        Town.Click(Offered[row]);
        Town.Step(0.3);
    }

    void TickAndAccept()
    {
        Town.TickAndAccept();
        Town.Step(0.3);
    }

    Sight AtSocket(int socket, params Thing[] things)
    {
        var cutter = At(SET, things).Click("_chooseButton");
        Pick();
        return cutter.Click($"_insertGemPentagramSlot{socket}");
    }

    static (bool Insert, bool Destroy) Buttons(Sight cutter) =>
        (cutter.Find<Button>("_insertButton").Interactable, cutter.Find<Button>("_destroyButton").Interactable);

    [Fact]
    public void The_result_says_how_many_of_several_gems_have_worked()
    {
        var cutter = At(REDS, new(SALT, 36), new(EMBER, 3));
        TermsOf(cutter).Amount.Value = 3;
        Town.Receive(PacketCode.GEM_SOCKET_MIX, static packet => packet.AddUInt8(MixResult.SUCCESS).AddUInt16(2).AddThing(new(RED)).AddThing(new(HEART)));
        Assert.Contains("2 of 3 succeeded", TakeResult());
    }

    [Fact]
    public void Ground_gear_becomes_dust_and_the_dust_a_gem()
    {
        var cutter = At(GRIND, s_setSword, new(RIGGERS_SWORD) { Level = 9 }, new(EMBER));
        foreach (var place in cutter.Shown<UIGemSocketItem>().Take(2))
        {
            ClickSlot(place);
            Pick();
        }
        var shown = cutter.Find<Rows<GemDust>>("_disassembleDust").Models.Select(static dust => dust.Amount).ToList();
        cutter.Click("_disassembleButton");
        TickAndAccept();
        Assert.StartsWith("Success", TakeResult());
        Assert.Equal([Bags.Count(SALT), Bags.Count(SHARDS)], shown);
        Assert.Null(InBag(0));
        Assert.Null(InBag(1));
        Assert.False(cutter.Find<Button>("_disassembleButton").Interactable);

        Town.Command("luck good");
        Section(cutter, REDS);
        Press(cutter);
        Assert.StartsWith("Success", TakeResult());
        // A red gem takes 12 of salt, an ember and 800 coins.
        Assert.Equal(shown[0] - 12, Bags.Count(SALT));
        Assert.Equal(RICH - 800, Coins);
        Assert.NotEmpty(Assert.Single(InventoryManager.Instance.GetItems().Values).GetGemAttributes());
    }

    [Fact]
    public void A_gem_is_raised_while_the_shards_last()
    {
        var cutter = At(RAISE, new(RED), new(SHARDS, 8)).Click("_gemSlot/UIItemSlot");
        Pick();
        cutter.Click("_upgradeButton");
        TakeResult();
        // The second grade has cost three shards. The third, which is offered now, takes six.
        Assert.Equal(5, Bags.Count(SHARDS));
        Assert.Equal(2 * RED_DAMAGE, InBag(0)!.GemAttributes[0].Value);
        Assert.Contains($"Damage +{3 * RED_DAMAGE}", Reads(cutter));
        Assert.False(cutter.Find<Button>("_upgradeButton").Interactable);

        Bags.Give(new Thing(SHARDS, 8));
        Town.Step(0.5);
        Assert.True(cutter.Find<Button>("_upgradeButton").Interactable);
    }

    [Fact]
    public void Whether_the_shards_suffice_is_the_servers_word()
    {
        var cutter = At(RAISE, new(RED), new(SHARDS, 8)).Click("_gemSlot/UIItemSlot");
        Pick();
        Town.Unanswered.Add(PacketCode.GEM_SOCKET_UPGRADE_GEM_SELECT);
        // The last field says that the shards do not suffice.
        Town.Receive(PacketCode.GEM_SOCKET_UPGRADE_GEM_SELECT, static packet =>
            packet.AddUInt8(0).AddThing(new(RED)).AddBool(true).AddThing(new(RED)).AddThing(new(SHARDS)).AddInt32(3).AddBool(false));
        Town.Sent.Clear();
        Bags.Give(new Thing(EMBER));
        Town.Step(0.3);
        Assert.Equal(0, Town.CountSent(PacketCode.GEM_SOCKET_UPGRADE_GEM_SELECT));
        Assert.False(cutter.Find<Button>("_upgradeButton").Interactable);

        Bags.Give(new Thing(SHARDS));
        Town.Step(0.3);
        Assert.Equal(1, Town.CountSent(PacketCode.GEM_SOCKET_UPGRADE_GEM_SELECT));
        Assert.False(cutter.Find<Button>("_upgradeButton").Interactable);
    }

    [Fact]
    public void A_gem_that_is_set_shows_in_the_tooltip_counts_in_the_fight_and_is_kept()
    {
        var worn = new Spot(StorageType.Wardrobe, EquipmentType.WEAPON_01);
        Bags.Change(worn, s_sword);
        var attack = Might.Attack(Town.Player.Person!);
        var cutter = AtSocket(0, new(BLUE), new(RED));
        Assert.Equal((true, false), Buttons(cutter));
        cutter.Click("_insertButton");
        Assert.Single(Offered);
        Pick();
        TickAndAccept();
        Assert.Equal((false, true), Buttons(cutter));
        Assert.Null(InBag(1));
        Assert.Equal(attack + RED_DAMAGE, Might.Attack(Town.Player.Person!));

        Town.Restart();
        Assert.Contains($"Damage +{RED_DAMAGE}", ItemToolTipManager.Describe(new(StorageManager.GetItem(worn.Storage, worn.Slot)!)).ToString());
    }

    [Fact]
    public void The_list_of_gems_follows_the_socket_and_a_filled_one_warns()
    {
        var cutter = AtSocket(1, s_setSword, new(BLUE), new(HEART)).Click("_insertButton");
        cutter.Click("_insertGemPentagramSlot0");
        Pick();
        Town.Look<UIGemSocketWarning>().Click("_confirmButton");
        Assert.Equal(HEART, InBag(0)!.GemSockets[0].Gem!.Id);
        Assert.Null(InBag(2));
    }

    [Fact]
    public void The_list_rests_while_the_question_about_a_gem_stands()
    {
        AtSocket(0, s_sword, new(RED), new(HEART)).Click("_insertButton");
        var other = Offered[1].ScreenMiddle;
        Pick();
        Town.Click(other);
        TickAndAccept();
        Assert.Equal(RED, InBag(0)!.GemSockets[0].Gem!.Id);
        Assert.Equal(HEART, InBag(2)!.Id);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Only_the_talisman_saves_a_gem_that_is_taken_out(bool usesTalisman)
    {
        AtSocket(0, s_setSword, new(TALISMAN)).Click("_destroyButton");
        var warning = Town.Look<UIGemSocketWarning>();
        if (usesTalisman) warning.Click("_talismanToggle");
        warning.Click("_confirmButton");
        Assert.Null(InBag(0)!.GemSockets[0].Gem);
        Assert.Equal(usesTalisman ? RED : TALISMAN, InBag(1)!.Id);
    }

    [Theory]
    [InlineData(0, 2)]
    [InlineData(1, 3)]
    public void Nothing_is_set_when_piece_or_gem_have_moved_meanwhile(byte from, byte to)
    {
        AtSocket(0, s_sword, new(RED), s_sword with { Level = 3 }, Gems.Raised(new(RED))!).Click("_insertButton");
        Pick();
        Swap(from, to);
        TickAndAccept();
        Assert.Contains("has been moved", Town.Hindrance);
        Assert.Equal(0, Town.CountSent(PacketCode.GEM_SOCKET_INSERT_GEM_SELECT));
    }

    [Fact]
    public void Nothing_is_ground_when_a_piece_has_moved_meanwhile()
    {
        var cutter = At(GRIND, s_sword, s_sword with { Level = 9 });
        ClickSlot(cutter.Shown<UIGemSocketItem>()[0]);
        Pick();
        cutter.Click("_disassembleButton");
        Swap(0, 1);
        TickAndAccept();
        Assert.Equal(0, Town.CountSent(PacketCode.GEM_SOCKET_DISASSEMBLE));
        Assert.Null(cutter.Shown<UIGemSocketItem>()[0].Held);
    }

    void Swap(byte from, byte to)
    {
        Town.Player.Send(PacketCode.STORAGE_ITEM_MOVE, packet => packet.AddUInt8(SWAPPED).AddSpot(Spot.InBag(from)).AddSpot(Spot.InBag(to)));
        Bags.Swap(Spot.InBag(from), Spot.InBag(to));
        Town.Step(0.1);
    }

    [Fact]
    public void A_cut_link_closes_the_window_with_its_question()
    {
        var cutter = AtSocket(0, s_setSword).Click("_destroyButton");
        var warning = Town.Look<UIGemSocketWarning>();
        Assert.False(warning.Find<Row>("_talisman").Interactable);
        Town.CutLink();
        Town.Step(0.5);
        Assert.False(cutter.IsShown);
        Assert.False(warning.IsShown);
        Assert.False(InventoryManager.Instance.IsBusy(0));
    }

    [Fact]
    public void A_server_may_offer_nothing_or_more_places_than_can_be_named()
    {
        ReceiveOffer(canDisassemble: false);
        Assert.DoesNotContain(Town.Look<UIGemSocket>().Shown<Button>(), static button => button.Kind == ButtonKind.Primary);

        Town.Unanswered.Add(PacketCode.GEM_SOCKET_DISASSEMBLE_INFORMATION);
        ReceiveOffer(canDisassemble: true);
        Town.Receive(PacketCode.GEM_SOCKET_DISASSEMBLE_INFORMATION, static packet =>
            packet.AddUInt8(0).AddInt32(int.MaxValue).AddInt32(2).AddThing(new(SALT)).AddUInt8(0).AddThing(new(SALT)).AddUInt8(1));
        Assert.Equal(255, Town.Look<UIGemSocket>().Shown<UIGemSocketItem>().Count);
        Assert.Single(Town.Look<UIGemSocket>().Shown<UIGemSocketDust>());

        void ReceiveOffer(bool canDisassemble) => Town.Receive(PacketCode.GEM_SOCKET_OPEN, packet =>
            packet.AddUInt8(0).AddInt32(0).AddBool(false).AddBool(false).AddBool(canDisassemble).AddBool(false));
    }
}
