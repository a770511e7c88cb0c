/*
 * Drives the item upgrade window in a running game against a practice realm, and checks what it
 * shows, which requests it sends and how the item changes. Tests of the window usually start with
 * OpenBench, which refills the bag so that the item lies in slot 0, then press the button, answer
 * the questions and close the result. s_cases describes one working upgrade per tab and feeds the
 * two broad theories, while the other tests set up a single situation. Some tests put a packet
 * code on the ignored list and play the answer themselves, which gives them control over its
 * content and its timing. A few skip the window and call the rules in Upgrades directly.
 */
using System.Text.RegularExpressions;
using Talveria.Client.Events;
using Talveria.Client.Items;
using Talveria.Client.ItemWindows;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;
using static Talveria.Client.ItemWindows.UIItemUpgradeTab;

namespace Talveria.Tests.Client;

public sealed class UpgradeTests : CraftTests
{
    const ushort SWORD = 1, GREAT_SWORD = 2, WINGS = 6144, MOUNT = 6658, EARRING = 6716, RING = 6664, ERRTEL_OF_ANGER = 6365;
    const ushort SPHERE = 6244, WATER_SPHERE = 6245, BOOK = 2583, SHIELD = 3074;
    const ushort BRIGHT = 7181, BOLD = 7182, LUCK = 7221, ASSEMBLY = 7264, EMBER = 8717;

    /// <summary>
    /// OpenBench gives the tested item first into an emptied inventory, so it lands here. Held and
    /// IsBusy look at the same slot 0 through the client.
    /// </summary>
    static readonly Spot s_spot = Spot.InBag(0);

    /// <summary>Materials for all upgrades.</summary>
    static readonly Thing[] s_materials =
    [
        new(BRIGHT, 50), new(BOLD, 50), new(ItemId.LIVING_PEARL, 50), new(ItemId.MAKERS_PEARL, 50), new(ItemId.GUARDIAN_PEARL, 50),
        new(ItemId.CONCORD_PEARL, 50), new(ItemId.IRON_BAR, 50), new(EMBER, 50), new(LUCK, 50), new(ASSEMBLY, 50),
    ];

    /// <summary>An upgrade with the packets that it should use.</summary>
    /// <param name="TermsCode">The code of the request for the upgrade's terms.</param>
    /// <param name="Offer">
    /// The fields of the answer: a available, s stars, i item, k maximum sockets, p price, c chance, r reward, w warning, m materials. They are
    /// repeated here because client and practice realm use the same table, so a mistake in it would go unnoticed.
    /// </param>
    /// <param name="StepCode">The code of the request for the upgrade itself.</param>
    /// <param name="Request">The body of that request.</param>
    /// <param name="Head">The first fields of the result: r result byte, s storage and slot, S the same with a slot of four bytes.</param>
    /// <param name="Questions">The number of confirmations.</param>
    sealed record Case(Thing Thing, ushort TermsCode, string Offer, ushort StepCode, string Request, string Head, int Questions, Func<Item, bool> IsUpgraded);

    /// <summary>
    /// The bodies are bytes in hexadecimal, and most begin with 01-00, storage 1 and slot 0. The
    /// SEED body reads 01 to insert, 01 and 00-00-00-00 for the sword's storage and slot, 01 for
    /// the second socket, then 01 and 01-00-00-00 for the sphere, which OpenBench puts into slot 1.
    /// HARMONY and HARMONY_BONUS share the terms code 452. ERRTEL has no offer or head because
    /// TabsWithOffer leaves it out.
    /// </summary>
    static readonly Dictionary<UIItemUpgradeTab, Case> s_cases = new()
    {
        [LEVEL] = new(new(SWORD) { Level = 6 }, 170, "sipcrwm", 171, "01-00-00-00", "rs", 0, static item => item.Level == 7),
        [OPTION] = new(new(SWORD), 172, "sipcrm", 173, "01-00", "rs", 0, static item => item is { Option: 1, OptionMap.Count: 1 }),
        [HARMONY] = new(new(SWORD) { Harmony = (1, 5) }, 452, "iscrpm", 453, "01-00", "sr", 2,
            static item => item is { HarmonyId: 0, HarmonyEnhanced.Count: 1 }),
        [PVP] = new(new(GREAT_SWORD), 176, "ipcrm", 177, "01-00", "rs", 0, static item => item.OptionPvP == 1),
        [MYSTERIOUS_STONE] = new(new(SWORD) { Excellent = 1 }, 182, "icrm", 183, "01-00", "rs", 1, static item => byte.PopCount(item.Excellent) == 2),
        [SEED] = new(new(SWORD) { Sockets = [new(), new()] }, 180, "icrpm", 181, "01-01-00-00-00-00-01-01-01-00-00-00", "rS", 0,
            static item => item.SocketOptions is [{ Id: 255 }, { Id: 1, SeedItem.Id: SPHERE }]),
        [UPGRADE] = new(new(SWORD) { Level = 7 }, 178, "ipcrwm", 179, "01-00", "rs", 1, static item => item.Id == GREAT_SWORD),
        [ERRTEL] = new(new(ERRTEL_OF_ANGER) { ErrtelOptions = [new(1, 7)] }, 362, "", 364, "01-00-01", "", 1, static item => item.ErrtelOptions.Count == 2),
        [MASTERY] = new(new(GREAT_SWORD), 184, "icrm", 185, "01-00", "sr", 0, static item => item.MasteryBonus == 1),
        [WINGS_ELEMENTAL] = new(new(WINGS) { WingsElementalOptions = [1], WingsElementalLevel = 15 }, 186, "icrpm", 187, "01-00", "sr", 1,
            static item => item.WingsElementalOptions.Count == 2),
        [GUARDIAN_LEVEL] = new(new(MOUNT), 390, "icrpm", 391, "01-00", "sr", 0, static item => item.Level == 1),
        [GUARDIAN_ELITE] = new(new(MOUNT) { GuardianOptions = [1] }, 392, "icrpm", 393, "01-00", "sr", 0, static item => item.GuardianMountEliteOption < 2),
        [EARRING_LEVEL] = new(new(EARRING), 394, "icrpm", 395, "01-00", "sr", 0, static item => item.Level == 1),
        [HARMONY_BONUS] = new(new(SWORD) { HarmonyEnhanced = [new(1, 0)] }, 452, "iscrpm", 455, "01-00-01", "sr", 0, static item => item.HarmonyBonus == 1),
        [SOCKET_EXPANSION] = new(new(SWORD), 546, "ikpcrm", 547, "01-00", "sr", 0, static item => item.SocketOptions.Count == 1),
        [QUALITY_ATTRIBUTES] = new(new(RING), 705, "aicprm", 706, "01-00-00-00-00", "Sr", 1, static item => item.QualityAttributes.Count == 1),
    };

    /// <summary>
    /// The list comes from the enum, so a new tab without an entry in s_cases fails in the lookup
    /// instead of going untested.
    /// </summary>
    public static TheoryData<UIItemUpgradeTab> Tabs => [.. Enum.GetValues<UIItemUpgradeTab>()];
    public static TheoryData<UIItemUpgradeTab> TabsWithOffer => [.. Enum.GetValues<UIItemUpgradeTab>().Where(static tab => tab != ERRTEL)];

    /// <summary>
    /// This is the client's copy of the item, whereas Bags holds the realm's. After a direct change
    /// to Bags a test has to step the game before it reads the new state here.
    /// </summary>
    static Item Held => InventoryManager.Instance.GetItem(0)!;
    static bool IsBusy => InventoryManager.Instance.IsBusy(0);
    static UIWindow Window => UIWindow.GetWindow<UIItemUpgrade>()!;

    /// <summary>Opens the upgrade window for an item, with all materials in the inventory.</summary>
    Locator OpenBench(Thing thing, UIItemUpgradeTab? tab = null)
    {
        // The bag must be empty, or the item and the sphere would not end up in slots 0 and 1,
        // which the expected requests name.
        foreach (var (spot, _) in Bags.In(StorageType.Inventory)) Bags.Replace(spot, null);
        // The coins are topped up by the difference, so the purse holds exactly STARTING_COINS
        // each time, even when a test opens the bench twice and has paid in between.
        Assert.True(Bags.Give([thing, new(SPHERE) { Level = 2 }, .. s_materials, Thing.Coins(STARTING_COINS - Coins)]));
        // With good luck the upgrades succeed. A test that needs a failure has to give the command
        // "luck bad" after this method, not before it.
        GameInTown.Command("luck good").Open(WindowId.Inventory);
        GameInTown.Click(GameInTown.Slot(StorageType.Inventory, 0));
        GameInTown.Locate<UIItemInfo>().Click("_upgrade");
        GameInTown.Step(0.3);
        var bench = GameInTown.Locate<UIItemUpgrade>();
        // Without a tab the window stays on the one that it chose itself.
        if (tab is not null) bench.Click($"{tab}");
        // A seed upgrade has no terms until a socket and a sphere are chosen. The second socket is
        // used, so the first one may already be filled.
        if (tab == SEED)
        {
            bench.Click("socket1");
            GameInTown.Locate<UIOwnItemPicker>().Click("UISeedSphereItem");
        }
        return bench;
    }

    /// <summary>The first change in the preview, below its heading and without colour tags.</summary>
    static string FirstChange(Locator bench) => bench.Find<ToolTipLines>("_description/ToolTipLines").Text.Split('\n')[1].Split('<', '>')[2];

    /// <summary>
    /// Runs each upgrade from the first click to the closed result and compares the terms on show
    /// with what was really taken from the purse and the bag.
    /// </summary>
    [Theory, MemberData(nameof(Tabs))]
    public void Each_upgrade_costs_what_it_shows_and_changes_the_item(UIItemUpgradeTab tab)
    {
        var sample = s_cases[tab];
        var bench = OpenBench(sample.Thing, tab);
        // The tooltip is kept as text, so it still describes the old item when Held returns the
        // upgraded one.
        var before = ItemToolTipManager.Build(new(Held));
        Assert.NotEqual(0, GameInTown.CountSent(sample.TermsCode));

        // The errtel tab shows its terms only in the confirmation.
        var (price, materials) = tab == ERRTEL ? (10_000, [(ItemId.MAKERS_PEARL, 2)])
            : (FooterOf(bench).Price.Value, bench.Shown<UIMixMaterialItem>().ConvertAll(static row => (Id: row.Data.Item!.Id, row.Data.Amount)));
        // A click on an errtel rank opens the confirmation by itself, so there is no button to
        // press.
        if (tab == ERRTEL) bench.Click("rank1");
        else Press(bench);
        for (var i = 0; i < sample.Questions; i++) GameInTown.Agree();

        // The whole body is compared, so a field that is missing, added or moved fails here.
        Assert.Equal(sample.Request, GameInTown.LastSent(sample.StepCode).ToLog());
        Assert.Equal(sample.Questions, GameInTown.PopUps.Count);
        Assert.StartsWith("Success", CloseResult());
        Assert.True(sample.IsUpgraded(Held));
        Assert.NotEqual(before, ItemToolTipManager.Build(new(Held)));
        // This works because OpenBench left exactly STARTING_COINS in the purse.
        Assert.Equal(STARTING_COINS - price, Coins);
        // Without this check, an upgrade that shows no materials and takes none would pass the
        // loop below.
        Assert.NotEmpty(materials);

        // Find returns an amount of 0 for a material that the upgrade does not list, so 50 must be
        // left of it. For the errtel, 50 - 2 = 48 Maker's Pearls remain.
        foreach (var (id, _) in s_materials) Assert.Equal(50 - materials.Find(material => material.Id == id).Amount, Bags.Count(id));
        // OpenBench adds one sphere for every tab, but only the seed upgrade may use it up.
        Assert.Equal(tab == SEED ? 0 : 1, Bags.Count(SPHERE));
        Assert.False(IsBusy);
    }

    /// <summary>
    /// Plays the answers by hand with a different value for nearly every field, so that two fields
    /// read in the wrong order show up as wrong values in the window.
    /// </summary>
    [Theory, MemberData(nameof(TabsWithOffer))]
    public void Each_upgrade_reads_the_fields_of_its_answers_in_the_right_order(UIItemUpgradeTab tab)
    {
        var sample = s_cases[tab];
        // The practice realm must not answer this request, or its terms would mix with the ones
        // played below.
        GameInTown.IgnoredCodes.Add(sample.TermsCode);
        var bench = OpenBench(sample.Thing, tab);
        Assert.False(CanPress(bench));

        // Each letter of Offer appends its field, so the order of the letters is the order of the
        // bytes. The last case is m: a count of 2, then a potion with amount 0 and an ember with
        // amount 50.
        GameInTown.Receive(sample.TermsCode, packet => Array.ForEach([.. sample.Offer], field => _ = field switch
        {
            'a' => packet.AddBool(true),
            's' => packet.AddUInt8(9).AddUInt8(4),
            'i' => packet.AddThing(new(RING)),
            'k' => packet.AddInt32(4),
            'p' => packet.AddInt64(STARTING_COINS),
            'c' => packet.AddUInt8(37),
            'r' => packet.AddInt32(12).AddBool(false),
            'w' => packet.AddBool(false),
            _ => packet.AddUInt8(2).AddThing(new(ItemId.HEALING_POTION)).AddInt32(0).AddThing(new(EMBER)).AddInt32(50),
        }));
        Assert.Equal(RING, bench.Find<UIItemSlot>("_slotNext").GetItem()!.Id);
        // Offers without p carry no price, and the footer then has to show 0.
        Assert.Equal(sample.Offer.Contains('p') ? STARTING_COINS : 0, FooterOf(bench).Price.Value);
        // The potion is hidden because its amount is 0.
        var material = Assert.Single(bench.Shown<UIMixMaterialItem>()).Data;
        Assert.Equal(EMBER, material.Item!.Id);
        Assert.Equal(50, material.Amount);
        Assert.Contains("37 %|Reward points|+12", TextOf(bench));

        if (sample.Offer.Contains('s')) Assert.EndsWith("<b>4</b> of 9", bench.Text("_starsText"));
        // The terms can only just be met: the price equals the coins in the purse, and the 50
        // embers equal the 50 in the bag.
        Assert.True(CanPress(bench));

        const byte REFUSED = 2, FAILURE = 1;
        // Head gives the order of the first fields. If "rs" were read as "sr", the failure 1, 1, 0
        // would mean storage 1, slot 1 and result 0, and slot 0 would stay locked.
        foreach (var result in (byte[])[REFUSED, FAILURE])
        {
            // No request was sent, so the lock is set by hand. The result has to find the slot
            // from its own fields to release it.
            InventoryManager.Instance.SetBusy(0, true);
            GameInTown.Receive(sample.StepCode, packet => Array.ForEach([.. sample.Head], field => _ = field switch
            {
                'r' => packet.AddUInt8(result),
                's' => packet.AddUInt8(1).AddUInt8(0),
                _ => packet.AddUInt8(1).AddInt32(0),
            }));
            Assert.False(IsBusy);
            // A refusal is reported in a message that has to be accepted, whereas a failure opens
            // the result window, which is read after the loop.
            if (result == REFUSED) GameInTown.Accept();
        }
        Assert.Contains("Failure|It has failed|The item stays as it was.", CloseResult());
    }

    [Fact]
    public void An_upgrade_without_a_preview_shows_no_losses()
    {
        GameInTown.IgnoredCodes.Add(PacketCode.ITEM_MASTERY_UPGRADE_REQUIREMENTS);
        var bench = OpenBench(new(GREAT_SWORD), MASTERY);
        // The fields follow the order "icrm". The last two zero bytes are the flag behind the
        // reward points and a material count of 0.
        GameInTown.Receive(PacketCode.ITEM_MASTERY_UPGRADE_REQUIREMENTS, static packet => packet.AddThing(new(Item.Empty)).AddUInt8(100).AddInt32(0).AddUInt16(0));
        Assert.DoesNotContain("It loses", TextOf(bench));
        Press(bench);
        // The missing preview must not block the upgrade either: the request is sent, and no
        // question comes first.
        Assert.Equal(1, GameInTown.CountSent(PacketCode.ITEM_MASTERY_UPGRADE));
    }

    [Fact]
    public void The_talisman_is_deselected_for_the_next_item()
    {
        // The first assertion shows that the click really selects the talisman. Without it, the
        // second would also pass if the toggle never worked.
        Assert.True(OpenBench(new(SWORD) { Level = 7 }).Click("_luckToggle/_talismanToggle").Find<TalismanToggle>("_luckToggle").Value);
        Assert.False(OpenBench(new(SWORD) { Level = 6 }).Find<TalismanToggle>("_luckToggle").Value);
    }

    [Fact]
    public void A_risky_level_upgrade_needs_a_confirmation_or_the_talisman_that_protects_the_item()
    {
        var bench = OpenBench(new(SWORD) { Level = 9 });
        // This has to follow OpenBench, which sets good luck.
        GameInTown.Command("luck bad");
        // 55, and 10 from the talisman of luck.
        Assert.Contains("65 %", TextOf(bench.Click("_luckToggle/_talismanToggle").Click("_assemblyToggle/_talismanToggle")));
        // Both talismans are selected, so the upgrade starts without a question.
        Press(bench);
        Assert.StartsWith("Failure", CloseResult());
        // The failure leaves the level at 9, but one of each talisman is used up: 50 - 1 = 49.
        Assert.Equal(9, (int)Held.Level);
        Assert.Equal(49L, Bags.Count(LUCK));
        Assert.Equal(49L, Bags.Count(ASSEMBLY));

        // This click deselects the assembly talisman, so the item is at risk again and a question
        // appears. The slot is not locked while that question is open.
        Press(bench.Click("_assemblyToggle/_talismanToggle"));
        Assert.False(IsBusy);
        GameInTown.Agree();
        // Without protection the failure costs three levels, from 9 to 6, and the window has to
        // follow the changed item.
        Assert.Contains("+9 → +6", CloseResult());
        Assert.Equal(6, Held.Level);
        Assert.Equal("Level <b>6</b> of 15", bench.Text("_starsText"));

        // Both stacks are taken whole. The toggle goes off because no talisman of luck is left,
        // and the button is blocked because a material is missing.
        Bags.Take(new Thing(LUCK, Bags.Count(LUCK)), new(BOLD, Bags.Count(BOLD)));
        GameInTown.Step(0.1);
        Assert.False(bench.Find<TalismanToggle>("_luckToggle").Value);
        Assert.False(CanPress(bench));
    }

    [Fact]
    public void The_result_is_not_animated_again_when_the_item_loses_durability()
    {
        var bench = OpenBench(new(SWORD) { Level = 6 });
        GameInTown.Command("luck bad");
        Press(bench);
        // One second lets the animation of the result finish before the item changes.
        GameInTown.Step(1);
        // A change in durability sends the item to the client again, which must not count as a new
        // result.
        Bags.Replace(s_spot, Bags[s_spot]! with { Durability = (9, (ushort)Held.MaxDurability) });
        // This step is short on purpose: an animation that had started again would still be under
        // way, with a scale other than 1.
        GameInTown.Step();
        Assert.Equal(9, Held.Durability);
        Assert.Equal(1, GameInTown.Find<Element>("UIMixResultWindow/_title").Scale);
    }

    [Fact]
    public void Ten_reward_points_give_a_token_up_to_a_daily_limit()
    {
        const ushort TOKENS = 7207;

        List<long> tokens = [];
        // Points that do not fill a token are carried over: 9 gives none, 1 more completes the
        // first, and 25 gives two with 5 left. 2000 would give 200, but only 97 are added because
        // 1 + 2 + 97 reaches the limit of 100. After that, 10 points give nothing.
        foreach (var points in new[] { 9, 1, 25, 2000, 10 })
        {
            var before = GameInTown.Player.Purse[TOKENS];
            Bench.GiveRewardPoints(GameInTown.Player, points);
            tokens.Add(GameInTown.Player.Purse[TOKENS] - before);
        }
        Assert.Equal([0, 1, 2, 97, 0], tokens);
    }

    [Fact]
    public void After_the_last_upgrade_its_tab_is_disabled_but_not_removed()
    {
        // Option 6 is one below the maximum of 7, so a single upgrade finishes it.
        var bench = OpenBench(new(SWORD) { Option = 6 }, OPTION);
        Press(bench);
        CloseResult();
        // Finding the row at all shows that the tab is still in the list.
        Assert.False(bench.Find<ListRow>("OPTION").Interactable);
        Assert.False(CanPress(bench));
        Assert.Equal("<b>7</b> of 7", bench.Text("_starsText"));
        Assert.Equal([(7, 7)], bench.Shown<Pips>().Select(static stars => (stars.Value, stars.Max)));
    }

    [Fact]
    public void A_tab_that_becomes_available_is_added_last()
    {
        var bench = OpenBench(new(SWORD), HARMONY);
        // The names are copied before the upgrade, so the comparison below covers the order of the
        // old tabs as well as the place of the new one.
        var before = bench.Shown<ListRow>().ConvertAll(static row => row.Name);
        Press(bench);
        GameInTown.Agree();
        CloseResult();
        Assert.Equal([.. before, nameof(HARMONY_BONUS)], bench.Shown<ListRow>().ConvertAll(static row => row.Name));
    }

    [Fact]
    public void Replacing_a_mastery_bonus_needs_a_confirmation()
    {
        var bench = OpenBench(new(GREAT_SWORD) { MasteryBonus = 1 }, MASTERY);
        Press(bench);
        Assert.Contains("Damage +30", GameInTown.PopUp.Text);
        // The question comes before the request: until it is agreed to, nothing is sent and the
        // bonus stays.
        Assert.Equal(0, GameInTown.CountSent(PacketCode.ITEM_MASTERY_UPGRADE));
        Assert.Equal(1, Held.MasteryBonus);

        GameInTown.Agree();
        Assert.Contains("Gone: Damage +30", CloseResult());
    }

    [Fact]
    public void A_random_harmony_option_is_never_replaced_by_itself()
    {
        // Both places for options are taken, so each further option has to replace one of them.
        OpenBench(new(SWORD) { HarmonyEnhanced = [new(1, 0), new(2, 0)] });
        for (var i = 0; i < 30; i++)
        {
            var before = Bags[s_spot]!;
            // The request goes out without the window, because the rule under test belongs to the
            // realm.
            OutPacket.Create(PacketCode.HARMONY_ENHANCED_ADD).AddSpot(s_spot).Send();
            GameInTown.Step();
            // Each round compares with the one before. If the same option were drawn again, or the
            // request refused, the item would be unchanged and this would fail. Thirty rounds make
            // a chance repeat likely to show.
            Assert.False(Bags[s_spot]!.EqualsExceptCount(before));
        }
    }

    [Fact]
    public void Reforging_an_item_of_a_set_does_not_list_the_other_pieces_as_lost()
    {
        var robe = ItemList.Outfit(CharacterClass.DarkWizard, tier: 2).Find(static piece => piece.Slot == EquipmentType.ARMOR).Item;
        // The item belongs to an ancient set, whose tooltip also describes its other pieces.
        // Reforging changes those lines, and they must not be reported as lost.
        var bench = OpenBench(new(robe) { Level = 9, Ancient = new(2) }, UPGRADE);
        Press(bench);
        GameInTown.Agree();
        Assert.DoesNotContain("Gone", CloseResult());
    }

    [Fact]
    public void An_equipped_item_stays_selected_when_it_loses_durability_and_shows_its_new_level()
    {
        var (spot, weapon) = Bags.In(StorageType.Wardrobe)[0];
        // The event opens the window for a worn item, so no click in the inventory is needed.
        Channels.ItemUpgrade.Invoke(new(StorageType.Wardrobe, spot.Slot));
        GameInTown.Step(0.3);
        var before = WardrobeManager.Instance.GetItem(spot.Slot)!;
        // Only the durability changes, but the client receives the item anew. The window has to
        // keep it selected, or the press below would have nothing to upgrade.
        Bags.Replace(spot, weapon with { Durability = (9, (ushort)before.MaxDurability) });
        GameInTown.Step(0.1);
        // Less durability must not be listed as a gain.
        Assert.Empty(ItemDetails.Gains(WardrobeManager.Instance.GetItem(spot.Slot)!, before));
        Press(GameInTown.Locate<UIItemUpgrade>());
        CloseResult();
        // The new level has to reach both the character's equipment and the figure in the world,
        // which are read from separate places.
        Assert.Equal(weapon.Level + 1, GameInTown.Player.Character.Equipment.Single(piece => piece.Slot == spot.Slot).Level);
        Assert.Equal(weapon.Level + 1, ViewportManager.Me!.GetEquipmentLevel(spot.Slot));
    }

    [Fact]
    public void An_equipped_item_is_not_reforged_into_one_that_the_character_cannot_wear()
    {
        var weapon = Spot.Worn(EquipmentType.WEAPON_01);
        var staff = new Thing(ItemList.Outfit(CharacterClass.DarkWizard, tier: 2).Find(static piece => piece.Slot == EquipmentType.WEAPON_01).Item) { Level = 9 };
        // The staff is put straight into the weapon slot, so the character wears it without having
        // to equip it.
        Bags.Replace(weapon, staff);
        Bags.Give([.. s_materials, Thing.Coins(STARTING_COINS)]);
        Channels.ItemUpgrade.Invoke(new(StorageType.Wardrobe, EquipmentType.WEAPON_01));
        GameInTown.Step(0.3);
        var bench = GameInTown.Locate<UIItemUpgrade>().Click("UPGRADE");
        GameInTown.Step(0.3);
        Assert.False(CanPress(bench));
        Assert.Contains("You need level 100 for that. Take it off before it is reforged.", GameInTown.Locate<UIEventMessage>().Texts);

        // The button is disabled, so the request is sent by hand to check that the realm refuses
        // it too and leaves the staff as it was.
        OutPacket.Create(PacketCode.ITEM_UPGRADE).AddSpot(weapon).Send();
        GameInTown.Step();
        Assert.Equal(staff, Bags[weapon]);
    }

    [Theory]
    [InlineData("cancel")]
    [InlineData("close")]
    [InlineData("disconnect")]
    [InlineData("timeout")]
    [InlineData("disconnect while confirming")]
    [InlineData("another item")]
    public void The_slot_is_unlocked_however_the_upgrade_ends(string ending)
    {
        // The result never arrives, so only the ending under test can release the slot.
        GameInTown.IgnoredCodes.Add(PacketCode.ITEM_MYS_UPGRADE);
        Press(OpenBench(s_cases[MYSTERIOUS_STONE].Thing, MYSTERIOUS_STONE));
        // These two endings happen after the request was sent. The other four happen while the
        // question is still open.
        if (ending is "disconnect" or "timeout") GameInTown.Agree();
        // This confirmation already locks the slot.
        Assert.True(IsBusy);

        if (ending == "cancel") GameInTown.Cancel();
        if (ending == "close") Window.Hide();
        if (ending == "another item") Channels.ItemUpgrade.Invoke(new(StorageType.Wardrobe, EquipmentType.WEAPON_01));
        // This covers both endings with a lost connection, before and after the confirmation.
        if (ending.StartsWith("disconnect", StringComparison.Ordinal)) GameInTown.CutConnection();
        // The timeout needs one second more than the limit of a request. Half a second is enough
        // for the other endings.
        GameInTown.Step(ending == "timeout" ? Request.TIMEOUT + 1 : 0.5);
        Assert.False(IsBusy);
        Assert.False(UIPopUpManager.IsActiveInstance());
        // An upgrade that ended at the question must not have sent anything.
        Assert.Equal(ending is "disconnect" or "timeout", GameInTown.CountSent(PacketCode.ITEM_MYS_UPGRADE) > 0);
    }

    [Fact]
    public void The_preview_shows_exactly_what_the_item_would_lose()
    {
        // An empty loss means that the preview may not mention losses at all. The third sword
        // already has two harmony options, so a new one may replace one of them, while the second
        // still has room.
        foreach (var (thing, tab, loss, mayReplace) in new[]
        {
            (new Thing(SWORD) { Excellent = 0b110 }, MYSTERIOUS_STONE, "", false),
            (new(SWORD) { HarmonyEnhanced = [new(1, 0)] }, HARMONY, "", false),
            (new(SWORD) { HarmonyEnhanced = [new(1, 0), new(2, 0)] }, HARMONY, "Skill damage +20", true),
            (Ratings.WithQuality(new(SWORD) { Level = 9 }, 3), UPGRADE, "Rare", false),
        })
        {
            var bench = OpenBench(thing, tab);
            // The line breaks are replaced because a dot in the pattern stops at them, and the
            // check for "It loses" would then see only the first line. The loss is escaped for its
            // plus sign, and a colour tag may stand before it.
            Assert.Matches(loss == "" ? "^(?!.*It loses)" : $@"It loses\W+(<[^>]*>)?{Regex.Escape(loss)}", TextOf(bench).Replace('\n', '|'));
            // If the result is random, a click on the preview still describes the current item.
            if (tab != UPGRADE) Assert.Equal(TextOf(bench), TextOf(bench.Click("_slotNext")));
            Press(bench);
            // The interpolation turns a missing text into an empty one, so the check also works
            // without a question.
            Assert.Equal(mayReplace, $"{GameInTown.PopUp.Text}".Contains("it may replace", StringComparison.Ordinal));
            GameInTown.Cancel();
        }
    }

    [Fact]
    public void An_answer_for_the_previous_tab_is_ignored()
    {
        GameInTown.IgnoredCodes.Add(PacketCode.ITEM_OPTION_UPGRADE_REQUIREMENTS);
        var bench = OpenBench(new(SWORD), OPTION);
        // These terms are free and have a chance of 100, so they would enable the button if the
        // window took them for the selected tab.
        GameInTown.Receive(PacketCode.ITEM_LEVEL_UPGRADE_REQUIREMENTS, static packet => packet.AddUInt16(0).AddThing(new(SWORD)).AddInt64(0).AddUInt8(100));
        Assert.False(CanPress(bench));
    }

    [Theory, InlineData(SEED), InlineData(WINGS_ELEMENTAL)]
    public void Terms_that_arrive_after_the_window_was_closed_are_not_used_for_the_next_item(UIItemUpgradeTab tab)
    {
        var sample = s_cases[tab];
        GameInTown.IgnoredCodes.Add(sample.TermsCode);
        // The terms are requested here but stay unanswered, so they are still pending when the
        // window closes.
        OpenBench(sample.Thing, tab);
        Window.Hide();
        // The ring differs from the tested item, so it would be seen in the preview if these terms
        // were kept.
        GameInTown.Receive(sample.TermsCode, static packet => packet.AddThing(new(RING)).AddUInt8(100));
        var bench = OpenBench(sample.Thing, tab);
        // The request of the second window is unanswered too, so the slot must still be empty.
        Assert.False(bench.Find<UIItemSlot>("_slotNext").IsAssigned);
        Assert.False(CanPress(bench));
    }

    [Fact]
    public void The_window_closes_if_the_item_breaks_or_disappears()
    {
        OpenBench(new(SWORD));
        Bags.Replace(s_spot, new(SWORD) { Broken = 60 });
        GameInTown.Step(0.3);
        Assert.False(Window.IsOpen);
        Assert.Equal("This item is broken. Have it restored first.", GameInTown.PopUp.Text);

        // The message has to be closed before the window can be opened for the second case.
        GameInTown.Accept();

        OpenBench(new(SWORD));
        Bags.Replace(s_spot, null);
        GameInTown.Step(0.3);
        Assert.False(Window.IsOpen);
    }

    [Fact]
    public void Harmony_can_be_removed_and_its_bonus_refined_in_two_ways()
    {
        // The high refinement is selected from the start, as the first request with action 02
        // shows.
        var bench = OpenBench(new(SWORD) { HarmonyEnhanced = [new(1, 0)] }, HARMONY_BONUS);
        // Storage, slot and action: 00 removes harmony, 01 and 02 are the low and the high refinement, FF adds an option.
        string LastTermsRequest() => GameInTown.LastSent(PacketCode.HARMONY_ENHANCED_REQUIREMENTS).ToLog();
        Assert.Equal("01-00-02", LastTermsRequest());
        // Changing the toggle asks for new terms, and only then is the upgrade sent.
        Press(bench.Click("_harmonyBonusLowToggle"));
        Assert.Equal("01-00-01", LastTermsRequest());
        // This request uses 00 for the low refinement.
        Assert.Equal("01-00-00", GameInTown.LastSent(PacketCode.HARMONY_ENHANCED_BONUS).ToLog());

        CloseResult();

        // The other harmony tab uses the same request code, so the last byte alone tells the
        // actions apart.
        bench.Click("HARMONY");
        Assert.Equal("01-00-FF", LastTermsRequest());
        Press(bench.Click("_harmonyRemoveToggle"));
        Assert.Equal("01-00-00", LastTermsRequest());
        GameInTown.Agree();
        CloseResult();
        Assert.Empty(Held.HarmonyEnhanced);
        // With no option left there is nothing to remove, so the toggle disappears and the window
        // asks for the terms of adding one again.
        Assert.False(bench.Find<CheckBox>("_harmonyRemoveToggle").Visible);
        Assert.Equal("01-00-FF", LastTermsRequest());
    }

    [Fact]
    public void The_changes_are_listed_first_in_the_preview_and_again_in_the_result()
    {
        var bench = OpenBench(s_cases[PVP].Thing, PVP);
        Assert.StartsWith("Afterwards\n", bench.Find<ToolTipLines>("_description/ToolTipLines").Text);
        var gain = FirstChange(bench);
        // If the item already had this line, finding it in the result would prove nothing.
        Assert.DoesNotContain(gain, ItemToolTipManager.Build(new(Held)));
        Press(bench);
        Assert.Contains(gain, CloseResult());
    }

    [Fact]
    public void The_result_lists_the_harmony_option_that_was_replaced()
    {
        const byte DAMAGE = 1, SKILL_DAMAGE = 2, CRITICAL = 3;

        var bench = OpenBench(new(SWORD) { HarmonyEnhanced = [new(DAMAGE, 0), new(SKILL_DAMAGE, 0)] }, HARMONY);
        // The realm would choose the new option at random, so the test plays both the changed item
        // and the result.
        GameInTown.IgnoredCodes.Add(PacketCode.HARMONY_ENHANCED_ADD);
        Press(bench);
        GameInTown.Agree();
        Bags.Replace(s_spot, new(SWORD) { HarmonyEnhanced = [new(DAMAGE, 0), new(CRITICAL, 0)] });
        GameInTown.Receive(PacketCode.HARMONY_ENHANCED_ADD, static packet => packet.AddSpot(s_spot).AddUInt8(UpgradeKind.SUCCESS).AddBool(false));
        // A dot does not match a line break here, so the explicit one demands that the loss stands
        // on the line after the gain.
        Assert.Matches(@"Critical hits.*\n.*Gone: Skill damage \+20", CloseResult());
    }

    [Fact]
    public void The_result_shows_the_change_even_if_it_arrives_before_the_changed_item()
    {
        GameInTown.IgnoredCodes.Add(PacketCode.ITEM_PVP_UPGRADE);
        var bench = OpenBench(s_cases[PVP].Thing, PVP);
        var gain = FirstChange(bench);
        Press(bench);
        // The result comes first and the item only afterwards, so at this moment the window still
        // knows the old item and cannot compare the two yet.
        GameInTown.Receive(PacketCode.ITEM_PVP_UPGRADE, static packet => packet.AddUInt8(UpgradeKind.SUCCESS).AddSpot(s_spot).AddBool(false));
        Bags.Replace(s_spot, s_cases[PVP].Thing with { OptionPvP = 1 });
        Assert.Contains(gain, CloseResult());
    }

    [Fact]
    public void The_result_lists_a_randomly_chosen_option_as_a_gain_and_no_loss_of_remaining_time()
    {
        const byte ANY_BONUS = 254;

        // The mount has one day left. The two seconds that pass next make its remaining time
        // shorter than at the start, and this must not be listed as a loss.
        var bench = OpenBench(new(MOUNT) { GuardianOptions = [2], GuardianEliteOption = ANY_BONUS, Expire = 86_400 }, GUARDIAN_ELITE);
        GameInTown.Step(2);
        Press(bench);
        var result = CloseResult();
        Assert.Contains(" +", result);
        Assert.DoesNotContain("Gone", result);
    }

    [Theory, InlineData(true), InlineData(false)]
    public void The_terms_of_the_previous_harmony_tab_are_used_only_if_no_others_arrive(bool othersArrive)
    {
        // Both harmony tabs get their terms under this code, so an answer does not reveal which
        // tab it was meant for.
        GameInTown.IgnoredCodes.Add(PacketCode.HARMONY_ENHANCED_REQUIREMENTS);
        var bench = OpenBench(new(SWORD) { HarmonyEnhanced = [new(1, 0)] }, HARMONY).Click("HARMONY_BONUS");
        // Item, stars, chance, reward points, price, no materials.
        void Offer(long price) => GameInTown.Receive(PacketCode.HARMONY_ENHANCED_REQUIREMENTS, packet =>
            packet.AddThing(new(SWORD)).AddUInt8(5).AddUInt8(0).AddUInt8(50).AddInt32(0).AddBool(false).AddInt64(price).AddUInt8(0));
        // The first answer may belong to the tab that was just left, so it does not enable the
        // button at once.
        Offer(11);
        Assert.False(CanPress(bench));
        if (othersArrive) Offer(22);
        // After this wait the window settles for what it has: the price of 11 if nothing else
        // came, or the 22 of the second answer.
        GameInTown.Step(3);
        Assert.True(CanPress(bench));
        Assert.Equal(othersArrive ? 22 : 11, FooterOf(bench).Price.Value);
    }

    [Fact]
    public void A_replaced_sphere_is_not_inserted_and_a_removed_one_returns_to_the_inventory()
    {
        var bench = OpenBench(new(SWORD) { Sockets = [new(4, 1, new(WATER_SPHERE) { Level = 2 }), new()], SocketBonus = 1 }, SEED);
        // OpenBench has chosen the sphere of level 2 in this slot. One of level 3 takes its place,
        // so the slot is still filled but no longer with the chosen sphere.
        Bags.Replace(Spot.InBag(1), new(SPHERE) { Level = 3 });
        GameInTown.Step(0.1);
        Press(bench);
        Assert.Contains("has been moved", GameInTown.PopUp.Text);
        GameInTown.Accept();
        Assert.Equal(0, GameInTown.CountSent(PacketCode.ITEM_SEED_SPHERE_UPGRADE));
        Assert.False(IsBusy);
        // The sword has two sockets, so socket0 and socket1 exist and the third must stay
        // disabled.
        Assert.False(bench.Find<Element>("socket2").Interactable);

        // Selecting a filled socket turns the button into a removal.
        Press(bench.Click("socket0"));
        CloseResult();
        // 02 to remove a sphere, the storage of the item, its slot in four bytes, and the socket.
        Assert.Equal("02-01-00-00-00-00-00", GameInTown.LastSent(PacketCode.ITEM_SEED_SPHERE_UPGRADE).ToLog());
        Assert.Equal(1, Bags.Count(WATER_SPHERE));
        Assert.Contains("Socket 1 is empty", TextOf(bench));
        // The sword started with a socket bonus, which has to go with the sphere. A new sword
        // serves as the measure of having none.
        Assert.Equal(new Item(SWORD).SocketBonus, Held.SocketBonus);
    }

    [Fact]
    public void Two_spheres_of_the_same_element_give_a_bonus()
    {
        Thing fire = new(SPHERE);
        Thing water = new(WATER_SPHERE);
        Thing sword = new(SWORD) { Sockets = [new(), new(), new()] };
        foreach (var (first, second, matches) in new[] { (fire, fire, true), (fire, water, false) })
        {
            var single = Upgrades.Socket(sword, 0, first)!.Preview;
            Assert.Null(single.SocketBonus);
            // The second sphere goes into the third socket, so the bonus must not depend on the
            // two being neighbours.
            var both = Upgrades.Socket(single, 2, second)!.Preview;
            Assert.Equal(matches, both.SocketBonus is not null);
            Assert.Null(Upgrades.Socket(both, 0, null)!.Preview.SocketBonus);
            // Water in the middle gives fire, water, fire in the first case, which keeps its pair,
            // and fire, water, water in the second, which gains one.
            Assert.NotNull(Upgrades.Socket(both, 1, water)!.Preview.SocketBonus);
        }
    }

    /// <param name="socketBonus">A row of ItemSocketBonus: 0 adds damage, 3 defence.</param>
    /// <param name="masteryBonus">A row of ItemMasteryBonus: 1 adds damage, 3 defence.</param>
    [Theory, InlineData(GREAT_SWORD, 0, 1), InlineData(BOOK, 0, 1), InlineData(SHIELD, 3, 3)]
    public void Books_get_the_bonuses_of_weapons_and_shields_those_of_armour(ushort id, int socketBonus, int masteryBonus)
    {
        // The bonus needs two spheres, so the first one is inserted here only to prepare the check
        // of the next line.
        var single = Upgrades.Socket(new(id) { Sockets = [new(), new()] }, 0, new(SPHERE))!.Preview;
        Assert.Equal(socketBonus, Upgrades.Socket(single, 1, new(SPHERE))!.Preview.SocketBonus!.Value);
        Assert.Equal(masteryBonus, Upgrades.Next(MASTERY, new(id), 0)!.Preview.MasteryBonus);
    }

    [Fact]
    public void A_sphere_that_is_still_being_moved_is_not_inserted()
    {
        var bench = OpenBench(s_cases[SEED].Thing, SEED);
        // Slot 1 holds the sphere that OpenBench selected. Its lock counts as much as that of the
        // item itself.
        InventoryManager.Instance.SetBusy(1, true);
        Press(bench);
        Assert.Equal(0, GameInTown.CountSent(PacketCode.ITEM_SEED_SPHERE_UPGRADE));
    }

    [Fact]
    public void An_errtel_rank_unlocks_the_next_at_level_seven_and_ends_at_level_ten()
    {
        // No tab is passed because the window picks the one for errtels itself. Rank 0 starts at
        // level 6, one short of unlocking rank 1.
        var bench = OpenBench(new(ERRTEL_OF_ANGER) { ErrtelOptions = [new(1, 6)] });
        bool IsOpen(int rank) => bench.Find<Element>($"rank{rank}").Interactable;
        Assert.False(IsOpen(1));
        // Four upgrades lead from level 6 to 10. Rank 1 opens after the first of them and has to
        // stay open.
        for (var level = 7; level <= 10; level++)
        {
            bench.Click("rank0");
            Assert.Contains($"Then level {level}", GameInTown.PopUp.Text);
            Assert.False(IsBusy);
            GameInTown.Agree();
            CloseResult();
            Assert.True(IsOpen(1));
        }
        Assert.False(IsOpen(0));
        // Rank 2 stays closed because rank 1 has not been raised yet.
        Assert.False(IsOpen(2));

        Bags.Take(Thing.Coins(Coins));
        bench.Click("rank1");
        Assert.True(GameInTown.IsTooExpensive);
    }

    [Fact]
    public void A_reforged_item_is_stronger_and_in_no_respect_weaker()
    {
        foreach (var item in ItemList.All)
            for (var grade = 1; grade <= (item.Tier == 2 ? Ratings.BestQuality : 1); grade++)
                for (byte level = 6; level <= 15; level++)
                {
                    var thing = Ratings.WithQuality(new(item.Id) { Level = level }, grade);
                    if (!Upgrades.Fits(UPGRADE, thing)) continue;
                    var before = Ratings.CombatValues(thing);
                    var after = Ratings.CombatValues(Upgrades.Next(UPGRADE, thing, 0)!.Preview);
                    // Zip pairs the values by position, so CombatValues has to return them in the
                    // same order for both items. No value may fall, and the sum must rise, so an
                    // upgrade that changes nothing fails as well.
                    Assert.True(after.Zip(before).All(static pair => pair.First >= pair.Second) && after.Sum() > before.Sum(),
                        $"{item.Name} +{level}, grade {grade}: {string.Join(' ', before)} became {string.Join(' ', after)}");
                }
    }

    [Fact]
    public void A_reforged_item_keeps_its_gem_and_gets_the_sockets_of_its_tier()
    {
        const ushort RED_GEM = 6160;

        Press(OpenBench(Gems.WithGem(new(SWORD) { Excellent = 1, Level = 9 }, 0, new(RED_GEM)), UPGRADE));
        GameInTown.Agree();
        CloseResult();
        Assert.Equal(GREAT_SWORD, Held.Id);
        // The gem was in the first place and has to stay there, while the reforged sword has three
        // places in all.
        Assert.Equal(3, Held.GemSockets.Count);
        Assert.Equal(RED_GEM, Held.GemSockets[0].GemItem?.Id);
    }

    [Fact]
    public void The_hero_command_gives_an_item_and_materials_for_every_upgrade()
    {
        GameInTown.Command("hero");
        var things = Bags.In(StorageType.Inventory).Concat(Bags.In(StorageType.Wardrobe)).Select(static one => one.Thing).ToList();
        // One item that fits is enough for each upgrade. For SEED and ERRTEL the condition ends
        // there, and Upgrades.Next is not called for them.
        Assert.All(UpgradeKind.All, kind => Assert.Contains(things, thing => Upgrades.Fits(kind.Tab, thing) && (kind.Tab is SEED or ERRTEL
            || Upgrades.Next(kind.Tab, thing, UpgradeKind.HARMONY_HIGH)!.Materials.All(material => Bags.Count(material.Id) >= material.Count))));
    }
}
