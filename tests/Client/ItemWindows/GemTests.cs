/*
 * Plays through the gem socket window as a player would and checks what the client shows against
 * what the server's bags hold. A test opens a section with some things in the inventory, clicks
 * slots and buttons, answers the pickers and confirmations, and then compares both sides or counts
 * the packets sent. Things given at the start fill the bag in order, so later checks name them by
 * slot number. Where the real server could not produce a case, the test silences its answer and
 * feeds the client a packet built by hand. Time is stepped after a click so that answers can
 * arrive before the next check.
 */
using Talveria.Client.Items;
using Talveria.Client.ItemWindows;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;

namespace Talveria.Tests.Client;

public sealed class GemTests : CraftTests
{
    const ushort CUTTER = 308, RED = 6160, HEART = 6162, BLUE = 6159, SALT = 6165, SHARDS = 6164, EMBER = 8717, TALISMAN = 7264;
    /// <summary>
    /// Zero is a real item id here, not a mark for "no item": the disassembly test builds a sword
    /// from it.
    /// </summary>
    const ushort RIGGERS_SWORD = 0, HARBOUR_SWORD = 1;

    /// <summary>The damage bonus of a red gem of the first grade.</summary>
    const int RED_DAMAGE = 8;

    /// <summary>Indexes of the sections in the list.</summary>
    const int CREATE_RED = 0, UPGRADE = 4, INSERT = 5, DISASSEMBLE = 6;

    /// <summary>The result of STORAGE_ITEM_MOVE when two items were swapped.</summary>
    const byte SWAPPED = 2;

    /// <summary>
    /// The static things are shared by the tests, so s_sword must keep its sockets empty. Other
    /// tests insert into its socket 0, and changed copies are made by "with". The second sword has
    /// a red gem in socket 0 and nothing in the other two.
    /// </summary>
    static readonly Thing s_sword = new(HARBOUR_SWORD) { GemSockets = [new(0), new(1), new(2)] };
    static readonly Thing s_swordWithGem = Gems.WithGem(s_sword, 0, new(RED));

    /// <summary>
    /// The order of the things matters. The first lands in bag slot 0, the next in slot 1 and so
    /// on, except for salt, which takes no slot.
    /// </summary>
    Locator OpenSection(int section, params Thing[] things)
    {
        var window = OpenWindow<UIGemSocket>(CUTTER, things);
        SelectSection(window, section);
        return window;
    }

    /// <summary>
    /// Looks up the picker again at each use, so a list read before a click must not be expected to
    /// match one read after it.
    /// </summary>
    List<OwnItemRow> Offered => GameInTown.Locate<UIOwnItemPicker>().Shown<OwnItemRow>();
    Thing? InBag(byte slot) => Bags[Spot.InBag(slot)];

    void Pick(int row = 0)
    {
        GameInTown.Click(Offered[row]);
        GameInTown.Step(0.3);
    }

    /// <summary>
    /// Confirms the open dialog, then lets time pass so that the server's answer has changed the
    /// bags before a test reads them.
    /// </summary>
    void TickAndAccept()
    {
        GameInTown.TickAndAccept();
        GameInTown.Step(0.3);
    }

    /// <summary>
    /// Takes the first row the picker offers as the gear, so the wanted piece must be the first one
    /// offered. Gems ahead of it do no harm: with a blue and a red gem in the bag, row 0 is still
    /// the worn sword. Returns the window itself, ready for its insert or destroy button.
    /// </summary>
    Locator SelectSocket(int socket, params Thing[] things)
    {
        var window = OpenSection(INSERT, things).Click("_chooseButton");
        Pick();
        return window.Click($"_insertGemPentagramSlot{socket}");
    }

    /// <summary>
    /// An empty socket gives (true, false) and a filled one (false, true), so a single comparison
    /// shows that the two buttons swap roles.
    /// </summary>
    static (bool Insert, bool Destroy) Buttons(Locator window) =>
        (window.Find<Button>("_insertButton").Interactable, window.Find<Button>("_destroyButton").Interactable);

    /// <summary>
    /// The materials cover three red gems at 12 salt and one ember each, but nothing is sent. The
    /// answer is built by hand with a success count of 2, and the total of 3 has to come from the
    /// amount chosen in the window.
    /// </summary>
    [Fact]
    public void The_result_shows_how_many_of_several_gems_succeeded()
    {
        var window = OpenSection(CREATE_RED, new(SALT, 36), new(EMBER, 3));
        FooterOf(window).Amount.Value = 3;
        GameInTown.Receive(PacketCode.GEM_SOCKET_MIX, static packet => packet.AddUInt8(MixResult.SUCCESS).AddUInt16(2).AddThing(new(RED)).AddThing(new(HEART)));
        Assert.Contains("2 of 3 succeeded", CloseResult());
    }

    [Fact]
    public void Disassembled_gear_gives_dust_for_new_gems()
    {
        var window = OpenSection(DISASSEMBLE, s_swordWithGem, new(RIGGERS_SWORD) { Level = 9 }, new(EMBER));
        // Picks row 0 both times. That both bag slots are empty at the end shows that the picker
        // stopped offering the piece already placed.
        foreach (var slot in window.Shown<UIGemSocketItem>().Take(2))
        {
            ClickSlot(slot);
            Pick();
        }
        // Copied before the button is clicked, because this promise of salt and shards, in that
        // order, is compared with what the server really hands out.
        var shown = window.Find<Rows<GemDust>>("_disassembleDust").Models.Select(static dust => dust.Amount).ToList();
        window.Click("_disassembleButton");
        TickAndAccept();
        Assert.StartsWith("Success", CloseResult());
        Assert.Equal([Bags.Count(SALT), Bags.Count(SHARDS)], shown);
        Assert.Null(InBag(0));
        Assert.Null(InBag(1));
        Assert.False(window.Find<Button>("_disassembleButton").Interactable);

        // Must come before the press, as the checks below hold just for a creation that succeeds.
        GameInTown.Command("luck good");
        SelectSection(window, CREATE_RED);
        Press(window);
        Assert.StartsWith("Success", CloseResult());
        // A red gem costs 12 salt, an ember and 800 coins. Salt takes no slot.
        Assert.Equal(shown[0] - 12, Bags.Count(SALT));
        Assert.Equal(STARTING_COINS - 800, Coins);
        // A single remaining item also proves that the ember was used up and that nothing of the
        // two swords is left.
        Assert.NotEmpty(Assert.Single(InventoryManager.Instance.GetItems().Values).GetGemAttributes());
    }

    /// <summary>
    /// Eight shards pay three for the second grade and leave five, one short of the third, so the
    /// button goes dead. Eight more make thirteen, and the button must revive without the gem being
    /// picked again.
    /// </summary>
    [Fact]
    public void A_gem_can_be_upgraded_while_there_are_enough_shards()
    {
        var window = OpenSection(UPGRADE, new(RED), new(SHARDS, 8)).Click("_gemSlot/UIItemSlot");
        Pick();
        window.Click("_upgradeButton");
        CloseResult();
        // The second grade cost three shards. The third costs six.
        Assert.Equal(5, Bags.Count(SHARDS));
        // Damage grows by 8 with the grade: the gem now gives 16, and the window already previews
        // 24 for the third grade.
        Assert.Equal(2 * RED_DAMAGE, InBag(0)!.GemAttributes[0].Value);
        Assert.Contains($"Damage +{3 * RED_DAMAGE}", TextOf(window));
        Assert.False(window.Find<Button>("_upgradeButton").Interactable);

        Bags.Give(new Thing(SHARDS, 8));
        GameInTown.Step(0.5);
        Assert.True(window.Find<Button>("_upgradeButton").Interactable);
    }

    [Fact]
    public void An_item_card_closes_with_the_section_that_opened_it()
    {
        var window = OpenSection(UPGRADE, new(RED), new(SHARDS, 8), s_sword).Click("_gemSlot/UIItemSlot");
        Pick();
        CheckCard(window.Find<UIItemSlot>("_nextSlot"), INSERT);
        window.Click("_chooseButton");
        Pick();
        CheckCard(window.Find<UIItemSlot>("_insertSlot"), DISASSEMBLE);
        CheckCard(window.Shown<UIGemSocketDust>()[0].Node.GetBelow<UIItemSlot>()!, UPGRADE);

        // Leaves the window in the other section, and the calls above build on that: the first
        // ends in INSERT, where the sword is then chosen, and the second in DISASSEMBLE, whose
        // dust is clicked next. The card must be seen open first, or the final check would pass
        // without testing anything.
        void CheckCard(UIItemSlot slot, int otherSection)
        {
            GameInTown.Click(slot);
            var card = GameInTown.Locate<UIItemInfo>();
            Assert.True(card.IsShown);
            SelectSection(window, otherSection);
            GameInTown.Step(0.5);
            Assert.False(card.IsShown);
        }
    }

    [Fact]
    public void The_server_decides_whether_there_are_enough_shards()
    {
        var window = OpenSection(UPGRADE, new(RED), new(SHARDS, 8)).Click("_gemSlot/UIItemSlot");
        Pick();
        // From here requests with this code are still counted but stay unanswered, so the packet
        // below has the last word. It says no although eight shards are in the bag, and the button
        // must follow it.
        GameInTown.IgnoredCodes.Add(PacketCode.GEM_SOCKET_UPGRADE_GEM_SELECT);
        // The last field says that there are not enough shards.
        GameInTown.Receive(PacketCode.GEM_SOCKET_UPGRADE_GEM_SELECT, static packet =>
            packet.AddUInt8(0).AddThing(new(RED)).AddBool(true).AddThing(new(RED)).AddThing(new(SHARDS)).AddInt32(3).AddBool(false));
        GameInTown.Sent.Clear();
        // An ember has no bearing on the upgrade and must not cause a new question to the server.
        // The shard given afterwards must cause exactly one, and until that is answered the button
        // stays off.
        Bags.Give(new Thing(EMBER));
        GameInTown.Step(0.3);
        Assert.Equal(0, GameInTown.CountSent(PacketCode.GEM_SOCKET_UPGRADE_GEM_SELECT));
        Assert.False(window.Find<Button>("_upgradeButton").Interactable);

        Bags.Give(new Thing(SHARDS));
        GameInTown.Step(0.3);
        Assert.Equal(1, GameInTown.CountSent(PacketCode.GEM_SOCKET_UPGRADE_GEM_SELECT));
        Assert.False(window.Find<Button>("_upgradeButton").Interactable);
    }

    [Fact]
    public void An_inserted_gem_adds_damage_shows_in_the_tooltip_and_is_saved()
    {
        var worn = new Spot(StorageType.Wardrobe, EquipmentType.WEAPON_01);
        Bags.Replace(worn, s_sword);
        // Read after the sword is worn and before the gem goes in, so that the difference at the
        // end is the gem's damage alone.
        var attack = CombatFormulas.Attack(GameInTown.Player.Person!);
        var window = SelectSocket(0, new(BLUE), new(RED));
        Assert.Equal((true, false), Buttons(window));
        window.Click("_insertButton");
        // The bag holds a blue and a red gem, but just the red one is offered for socket 0.
        Assert.Single(Offered);
        Pick();
        TickAndAccept();
        Assert.Equal((false, true), Buttons(window));
        Assert.Null(InBag(1));
        Assert.Equal(attack + RED_DAMAGE, CombatFormulas.Attack(GameInTown.Player.Person!));

        GameInTown.Restart();
        Assert.Contains($"Damage +{RED_DAMAGE}", ItemToolTipManager.Describe(new(StorageManager.GetItem(worn.Storage, worn.Slot)!)).ToString());
    }

    [Fact]
    public void The_gem_list_follows_the_selected_socket_and_replacing_a_gem_shows_a_warning()
    {
        // The list is first opened for socket 1 and stays open while socket 0 is clicked. The blue
        // gem lies before the heart gem in the bag, so row 0 can be the heart gem only if the list
        // was filtered again. Socket 0 already holds a red gem, hence the warning.
        var window = SelectSocket(1, s_swordWithGem, new(BLUE), new(HEART)).Click("_insertButton");
        window.Click("_insertGemPentagramSlot0");
        Pick();
        GameInTown.Locate<UIGemSocketWarning>().Click("_confirmButton");
        Assert.Equal(HEART, InBag(0)!.GemSockets[0].Gem!.Id);
        Assert.Null(InBag(2));
    }

    [Fact]
    public void No_other_gem_can_be_picked_while_the_confirmation_is_open()
    {
        SelectSocket(0, s_sword, new(RED), new(HEART)).Click("_insertButton");
        // The position is stored while the list is visible. The later click goes to that point on
        // the screen, whatever lies over it by then.
        var other = Offered[1].ScreenMiddle;
        Pick();
        GameInTown.Click(other);
        TickAndAccept();
        Assert.Equal(RED, InBag(0)!.GemSockets[0].Gem!.Id);
        Assert.Equal(HEART, InBag(2)!.Id);
    }

    /// <summary>
    /// Bag slot 1 tells the cases apart. A used talisman frees it and the red gem moves in;
    /// otherwise the talisman is still there.
    /// </summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_removed_gem_is_kept_only_if_the_talisman_is_used(bool usesTalisman)
    {
        SelectSocket(0, s_swordWithGem, new(TALISMAN)).Click("_destroyButton");
        var warning = GameInTown.Locate<UIGemSocketWarning>();
        if (usesTalisman) warning.Click("_talismanToggle");
        warning.Click("_confirmButton");
        Assert.Null(InBag(0)!.GemSockets[0].Gem);
        Assert.Equal(usesTalisman ? RED : TALISMAN, InBag(1)!.Id);
    }

    /// <summary>
    /// The bag holds a sword, a red gem, a second sword and a gem of the next grade. Either swap
    /// puts a similar item in the expected slot, so checking that the slot is filled would not be
    /// enough. The client must notice by itself, before any request is sent.
    /// </summary>
    [Theory]
    [InlineData(0, 2)]
    [InlineData(1, 3)]
    public void No_gem_is_inserted_if_it_or_its_item_was_moved_during_the_confirmation(byte from, byte to)
    {
        SelectSocket(0, s_sword, new(RED), s_sword with { Level = 3 }, Gems.NextGradeOf(new(RED))!).Click("_insertButton");
        Pick();
        Swap(from, to);
        TickAndAccept();
        Assert.Contains("has been moved", GameInTown.ConfirmationError);
        Assert.Equal(0, GameInTown.CountSent(PacketCode.GEM_SOCKET_INSERT_GEM_SELECT));
    }

    [Fact]
    public void Nothing_is_disassembled_if_an_item_was_moved_during_the_confirmation()
    {
        var window = OpenSection(DISASSEMBLE, s_sword, s_sword with { Level = 9 });
        ClickSlot(window.Shown<UIGemSocketItem>()[0]);
        Pick();
        window.Click("_disassembleButton");
        Swap(0, 1);
        TickAndAccept();
        Assert.Equal(0, GameInTown.CountSent(PacketCode.GEM_SOCKET_DISASSEMBLE));
        Assert.Null(window.Shown<UIGemSocketItem>()[0].Held);
    }

    /// <summary>Swaps two inventory slots, as the server does when the player moves an item.</summary>
    void Swap(byte from, byte to)
    {
        // The packet informs the client and Bags.Swap changes the server's own bags. With just one
        // of them the two sides would disagree about the slots.
        GameInTown.Player.Send(PacketCode.STORAGE_ITEM_MOVE, packet => packet.AddUInt8(SWAPPED).AddSpot(Spot.InBag(from)).AddSpot(Spot.InBag(to)));
        Bags.Swap(Spot.InBag(from), Spot.InBag(to));
        GameInTown.Step(0.1);
    }

    [Fact]
    public void A_disconnect_closes_the_window_and_its_warning()
    {
        var window = SelectSocket(0, s_swordWithGem).Click("_destroyButton");
        var warning = GameInTown.Locate<UIGemSocketWarning>();
        // The player has no talisman.
        Assert.False(warning.Find<Row>("_talisman").Interactable);
        GameInTown.CutConnection();
        GameInTown.Step(0.5);
        Assert.False(window.IsShown);
        Assert.False(warning.IsShown);
        // Slot 0 holds the sword chosen in the window. If it stayed reserved after the disconnect,
        // the player could no longer use it.
        Assert.False(InventoryManager.Instance.IsBusy(0));
    }

    [Fact]
    public void Servers_may_offer_no_services_or_more_slots_than_a_byte_can_index()
    {
        ReceiveOffer(canDisassemble: false);
        Assert.DoesNotContain(GameInTown.Locate<UIGemSocket>().Shown<Button>(), static button => button.Kind == ButtonKind.Primary);

        // Silences the real answer before the second offer, so that it cannot replace the packet
        // below. That packet claims int.MaxValue slots, of which the window must show 255, and
        // lists salt twice, which must give one entry.
        GameInTown.IgnoredCodes.Add(PacketCode.GEM_SOCKET_DISASSEMBLE_INFORMATION);
        ReceiveOffer(canDisassemble: true);
        GameInTown.Receive(PacketCode.GEM_SOCKET_DISASSEMBLE_INFORMATION, static packet =>
            packet.AddUInt8(0).AddInt32(int.MaxValue).AddInt32(2).AddThing(new(SALT)).AddUInt8(0).AddThing(new(SALT)).AddUInt8(1));
        Assert.Equal(255, GameInTown.Locate<UIGemSocket>().Shown<UIGemSocketItem>().Count);
        // The same dust is listed twice.
        Assert.Single(GameInTown.Locate<UIGemSocket>().Shown<UIGemSocketDust>());

        // The third of the four flags offers disassembly. The others stay false, so with false
        // here no service is left and no primary button may appear.
        void ReceiveOffer(bool canDisassemble) => GameInTown.Receive(PacketCode.GEM_SOCKET_OPEN, packet =>
            packet.AddUInt8(0).AddInt32(0).AddBool(false).AddBool(false).AddBool(canDisassemble).AddBool(false));
    }
}
