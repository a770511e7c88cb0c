using System.Text.RegularExpressions;
using Talveria.Client.Events;
using Talveria.Client.Items;
using Talveria.Client.ItemWindows;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;
using static Talveria.Client.ItemWindows.UIItemUpgradeTab;

namespace Talveria.Tests.Client;

/// <summary>A player improves things at the bench.</summary>
public sealed class UpgradeTests : CraftTests
{
    const ushort SWORD = 1, GREAT_SWORD = 2, WINGS = 6144, MOUNT = 6658, EARRING = 6716, RING = 6664, ERRTEL_OF_ANGER = 6365;
    const ushort SPHERE = 6244, WATER_SPHERE = 6245, BOOK = 2583, SHIELD = 3074;
    const ushort BRIGHT = 7181, BOLD = 7182, LUCK = 7221, ASSEMBLY = 7264, EMBER = 8717;

    static readonly Spot s_spot = Spot.InBag(0);

    /// <summary>All that upgrades take.</summary>
    static readonly Thing[] s_stock =
    [
        new(BRIGHT, 50), new(BOLD, 50), new(ItemId.LIVING_PEARL, 50), new(ItemId.MAKERS_PEARL, 50), new(ItemId.GUARDIAN_PEARL, 50),
        new(ItemId.CONCORD_PEARL, 50), new(ItemId.IRON_BAR, 50), new(EMBER, 50), new(LUCK, 50), new(ASSEMBLY, 50),
    ];

    /// <summary>A kind of upgrade as the wire has it.</summary>
    /// <param name="TermsCode">The code by which the game asks what the step takes.</param>
    /// <param name="Offer">
    /// The fields of the answer: a available, s stars, i item, k most sockets, p price, c chance, r reward, w warning, m materials. They are
    /// written out here, because game and realm both go by the same table, and would share its mistakes.
    /// </param>
    /// <param name="StepCode">The code by which the game has the step done.</param>
    /// <param name="Request">The body of that request.</param>
    /// <param name="Head">The beginning of the result: r the result, s storage and slot, S with the slot in four bytes.</param>
    /// <param name="Questions">How many questions the player is asked first.</param>
    sealed record Case(Thing Thing, ushort TermsCode, string Offer, ushort StepCode, string Request, string Head, int Questions, Func<Item, bool> HasTaken);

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

    public static TheoryData<UIItemUpgradeTab> Tabs => [.. Enum.GetValues<UIItemUpgradeTab>()];
    public static TheoryData<UIItemUpgradeTab> TabsWithOffer => [.. Enum.GetValues<UIItemUpgradeTab>().Where(static tab => tab != ERRTEL)];

    static Item Held => InventoryManager.Instance.GetItem(0)!;
    static bool IsBusy => InventoryManager.Instance.IsBusy(0);
    static UIWindow Window => UIWindow.GetWindow<UIItemUpgrade>()!;

    /// <summary>Lays a thing on the bench, with all that upgrades take in the bag.</summary>
    Sight Lay(Thing thing, UIItemUpgradeTab? tab = null)
    {
        foreach (var (spot, _) in Bags.In(StorageType.Inventory)) Bags.Change(spot, null);
        Assert.True(Bags.Give([thing, new(SPHERE) { Level = 2 }, .. s_stock, Thing.Coins(RICH - Coins)]));
        Town.Command("luck good").Open(WindowId.Inventory);
        Town.Click(Town.Slot(StorageType.Inventory, 0));
        Town.Look<UIItemInfo>().Click("_upgrade");
        Town.Step(0.3);
        var bench = Town.Look<UIItemUpgrade>();
        if (tab is not null) bench.Click($"{tab}");
        if (tab == SEED)
        {
            bench.Click("socket1");
            Town.Look<UIOwnItemPicker>().Click("UISeedSphereItem");
        }
        return bench;
    }

    /// <summary>The first change that the preview tells under its heading, without the tags for its colour.</summary>
    static string FirstGain(Sight bench) => bench.Find<ToolTipLines>("_description/ToolTipLines").Text.Split('\n')[1].Split('<', '>')[2];

    [Theory, MemberData(nameof(Tabs))]
    public void Each_kind_takes_what_it_shows_and_changes_the_item(UIItemUpgradeTab tab)
    {
        var sample = s_cases[tab];
        var bench = Lay(sample.Thing, tab);
        var before = ItemToolTipManager.Build(new(Held));
        Assert.NotEqual(0, Town.CountSent(sample.TermsCode));

        var (price, materials) = tab == ERRTEL ? (10_000, [(ItemId.MAKERS_PEARL, 2)])
            : (TermsOf(bench).Price.Value, bench.Shown<UIMixMaterialItem>().ConvertAll(static row => (Id: row.Data.Item!.Id, row.Data.Amount)));
        if (tab == ERRTEL) bench.Click("rank1");
        else Press(bench);
        for (var i = 0; i < sample.Questions; i++) Town.Agree();

        Assert.Equal(sample.Request, Town.LastSent(sample.StepCode).ToLog());
        Assert.Equal(sample.Questions, Town.PopUps.Count);
        Assert.StartsWith("Success", TakeResult());
        Assert.True(sample.HasTaken(Held));
        Assert.NotEqual(before, ItemToolTipManager.Build(new(Held)));
        Assert.Equal(RICH - price, Coins);
        Assert.NotEmpty(materials);

        foreach (var (id, _) in s_stock) Assert.Equal(50 - materials.Find(material => material.Id == id).Amount, Bags.Count(id));
        Assert.Equal(tab == SEED ? 0 : 1, Bags.Count(SPHERE));
        Assert.False(IsBusy);
    }

    [Theory, MemberData(nameof(TabsWithOffer))]
    public void Each_kind_reads_its_answers_in_its_own_order(UIItemUpgradeTab tab)
    {
        var sample = s_cases[tab];
        Town.Unanswered.Add(sample.TermsCode);
        var bench = Lay(sample.Thing, tab);
        Assert.False(CanPress(bench));

        Town.Receive(sample.TermsCode, packet => Array.ForEach([.. sample.Offer], field => _ = field switch
        {
            'a' => packet.AddBool(true),
            's' => packet.AddUInt8(9).AddUInt8(4),
            'i' => packet.AddThing(new(RING)),
            'k' => packet.AddInt32(4),
            'p' => packet.AddInt64(RICH),
            'c' => packet.AddUInt8(37),
            'r' => packet.AddInt32(12).AddBool(false),
            'w' => packet.AddBool(false),
            _ => packet.AddUInt8(2).AddThing(new(ItemId.HEALING_POTION)).AddInt32(0).AddThing(new(EMBER)).AddInt32(50),
        }));
        Assert.Equal(RING, bench.Find<UIItemSlot>("_slotNext").GetItem()!.Id);
        Assert.Equal(sample.Offer.Contains('p') ? RICH : 0, TermsOf(bench).Price.Value);
        // The potion, of which the offer takes none, is not shown.
        var material = Assert.Single(bench.Shown<UIMixMaterialItem>()).Data;
        Assert.Equal(EMBER, material.Item!.Id);
        Assert.Equal(50, material.Amount);
        Assert.Contains("37 %|Reward points|+12", Reads(bench));

        if (sample.Offer.Contains('s')) Assert.EndsWith("<b>4</b> of 9", bench.Text("_starsText"));
        Assert.True(CanPress(bench));

        const byte REFUSED = 2, FAILURE = 1;
        foreach (var result in (byte[])[REFUSED, FAILURE])
        {
            InventoryManager.Instance.SetBusy(0, true);
            Town.Receive(sample.StepCode, packet => Array.ForEach([.. sample.Head], field => _ = field switch
            {
                'r' => packet.AddUInt8(result),
                's' => packet.AddUInt8(1).AddUInt8(0),
                _ => packet.AddUInt8(1).AddInt32(0),
            }));
            Assert.False(IsBusy);
            if (result == REFUSED) Town.Accept();
        }
        Assert.Contains("Failure|It has failed|The item stays as it was.", TakeResult());
    }

    [Fact]
    public void A_step_without_a_preview_takes_nothing_from_the_item()
    {
        Town.Unanswered.Add(PacketCode.ITEM_MASTERY_UPGRADE_REQUIREMENTS);
        var bench = Lay(new(GREAT_SWORD), MASTERY);
        Town.Receive(PacketCode.ITEM_MASTERY_UPGRADE_REQUIREMENTS, static packet => packet.AddThing(new(Item.Empty)).AddUInt8(100).AddInt32(0).AddUInt16(0));
        Assert.DoesNotContain("It loses", Reads(bench));
        Press(bench);
        Assert.Equal(1, Town.CountSent(PacketCode.ITEM_MASTERY_UPGRADE));
    }

    [Fact]
    public void A_talisman_is_chosen_for_one_item_only()
    {
        Assert.True(Lay(new(SWORD) { Level = 7 }).Click("_luckToggle/_talismanToggle").Find<TalismanToggle>("_luckToggle").Value);
        Assert.False(Lay(new(SWORD) { Level = 6 }).Find<TalismanToggle>("_luckToggle").Value);
    }

    [Fact]
    public void A_risky_level_needs_an_agreement_or_the_talisman_that_keeps_the_item()
    {
        var bench = Lay(new(SWORD) { Level = 9 });
        Town.Command("luck bad");
        // 55, and 10 by the talisman of luck.
        Assert.Contains("65 %", Reads(bench.Click("_luckToggle/_talismanToggle").Click("_assemblyToggle/_talismanToggle")));
        Press(bench);
        Assert.StartsWith("Failure", TakeResult());
        Assert.Equal(9, (int)Held.Level);
        Assert.Equal(49L, Bags.Count(LUCK));
        Assert.Equal(49L, Bags.Count(ASSEMBLY));

        Press(bench.Click("_assemblyToggle/_talismanToggle"));
        Assert.False(IsBusy);
        Town.Agree();
        Assert.Contains("+9 → +6", TakeResult());
        Assert.Equal(6, Held.Level);
        Assert.Equal("Level <b>6</b> of 15", bench.Text("_starsText"));

        Bags.Take(new Thing(LUCK, Bags.Count(LUCK)), new(BOLD, Bags.Count(BOLD)));
        Town.Step(0.1);
        Assert.False(bench.Find<TalismanToggle>("_luckToggle").Value);
        Assert.False(CanPress(bench));
    }

    [Fact]
    public void A_result_stands_still_while_the_item_wears()
    {
        var bench = Lay(new(SWORD) { Level = 6 });
        Town.Command("luck bad");
        Press(bench);
        Town.Step(1);
        Bags.Change(s_spot, Bags[s_spot]! with { Durability = (9, (ushort)Held.MaxDurability) });
        Town.Step();
        Assert.Equal(9, Held.Durability);
        Assert.Equal(1, Town.Find<Element>("UIMixResultWindow/_title").Scale);
    }

    [Fact]
    public void Ten_reward_points_bring_a_token_until_the_day_has_brought_enough()
    {
        const ushort TOKENS = 7207;

        List<long> tokens = [];
        foreach (var points in new[] { 9, 1, 25, 2000, 10 })
        {
            var before = Town.Player.Purse[TOKENS];
            Bench.Reward(Town.Player, points);
            tokens.Add(Town.Player.Purse[TOKENS] - before);
        }
        Assert.Equal([0, 1, 2, 97, 0], tokens);
    }

    [Fact]
    public void The_last_step_leaves_its_tab_in_place_with_nothing_to_press()
    {
        var bench = Lay(new(SWORD) { Option = 6 }, OPTION);
        Press(bench);
        TakeResult();
        Assert.False(bench.Find<ListRow>("OPTION").Interactable);
        Assert.False(CanPress(bench));
        Assert.Equal("<b>7</b> of 7", bench.Text("_starsText"));
        Assert.Equal([(7, 7)], bench.Shown<Pips>().Select(static stars => (stars.Value, stars.Max)));
    }

    [Fact]
    public void A_tab_that_a_step_has_opened_comes_last_and_moves_no_other()
    {
        var bench = Lay(new(SWORD), HARMONY);
        var before = bench.Shown<ListRow>().ConvertAll(static row => row.Name);
        Press(bench);
        Town.Agree();
        TakeResult();
        Assert.Equal([.. before, nameof(HARMONY_BONUS)], bench.Shown<ListRow>().ConvertAll(static row => row.Name));
    }

    [Fact]
    public void A_mastery_bonus_gives_way_to_another_only_after_a_question()
    {
        var bench = Lay(new(GREAT_SWORD) { MasteryBonus = 1 }, MASTERY);
        Press(bench);
        Assert.Contains("Damage +30", Town.PopUp.Text);
        Assert.Equal(0, Town.CountSent(PacketCode.ITEM_MASTERY_UPGRADE));
        Assert.Equal(1, Held.MasteryBonus);

        Town.Agree();
        Assert.Contains("Gone: Damage +30", TakeResult());
    }

    [Fact]
    public void Harmony_that_changes_by_chance_is_never_the_same_as_before()
    {
        Lay(new(SWORD) { HarmonyEnhanced = [new(1, 0), new(2, 0)] });
        for (var i = 0; i < 30; i++)
        {
            var before = Bags[s_spot]!;
            OutPacket.Create(PacketCode.HARMONY_ENHANCED_ADD).AddSpot(s_spot).Send();
            Town.Step();
            Assert.False(Bags[s_spot]!.IsLike(before));
        }
    }

    [Fact]
    public void Reforging_a_piece_of_a_set_does_not_say_that_the_others_are_gone()
    {
        var robe = ItemList.Outfit(CharacterClass.DarkWizard, tier: 2).Find(static piece => piece.Slot == EquipmentType.ARMOR).Item;
        var bench = Lay(new(robe) { Level = 9, Ancient = new(2) }, UPGRADE);
        Press(bench);
        Town.Agree();
        Assert.DoesNotContain("Gone", TakeResult());
    }

    [Fact]
    public void A_worn_piece_shows_its_new_level_and_stays_on_the_bench_while_it_wears_out()
    {
        var (spot, weapon) = Bags.In(StorageType.Wardrobe)[0];
        Channels.ItemUpgrade.Invoke(new(StorageType.Wardrobe, spot.Slot));
        Town.Step(0.3);
        var before = WardrobeManager.Instance.GetItem(spot.Slot)!;
        Bags.Change(spot, weapon with { Durability = (9, (ushort)before.MaxDurability) });
        Town.Step(0.1);
        Assert.Empty(StageLines.Gains(WardrobeManager.Instance.GetItem(spot.Slot)!, before));
        Press(Town.Look<UIItemUpgrade>());
        TakeResult();
        Assert.Equal(weapon.Level + 1, Town.Player.Character.Equipment.Single(piece => piece.Slot == spot.Slot).Level);
        Assert.Equal(weapon.Level + 1, ViewportManager.Me!.GetEquipmentLevel(spot.Slot));
    }

    [Fact]
    public void A_worn_piece_is_not_reforged_to_one_that_the_character_cannot_wear()
    {
        var weapon = Spot.Worn(EquipmentType.WEAPON_01);
        var staff = new Thing(ItemList.Outfit(CharacterClass.DarkWizard, tier: 2).Find(static piece => piece.Slot == EquipmentType.WEAPON_01).Item) { Level = 9 };
        Bags.Change(weapon, staff);
        Bags.Give([.. s_stock, Thing.Coins(RICH)]);
        Channels.ItemUpgrade.Invoke(new(StorageType.Wardrobe, EquipmentType.WEAPON_01));
        Town.Step(0.3);
        var bench = Town.Look<UIItemUpgrade>().Click("UPGRADE");
        Town.Step(0.3);
        Assert.False(CanPress(bench));
        Assert.Contains("You need level 100 for that. Take it off before it is reforged.", Town.Look<UIEventMessage>().Texts);

        OutPacket.Create(PacketCode.ITEM_UPGRADE).AddSpot(weapon).Send();
        Town.Step();
        Assert.Equal(staff, Bags[weapon]);
    }

    [Theory, InlineData("cancel"), InlineData("close"), InlineData("cut"), InlineData("silence"), InlineData("cut while asking"), InlineData("another item")]
    public void No_slot_stays_busy(string end)
    {
        Town.Unanswered.Add(PacketCode.ITEM_MYS_UPGRADE);
        Press(Lay(s_cases[MYSTERIOUS_STONE].Thing, MYSTERIOUS_STONE));
        if (end is "cut" or "silence") Town.Agree();
        Assert.True(IsBusy);

        if (end == "cancel") Town.Cancel();
        if (end == "close") Window.Hide();
        if (end == "another item") Channels.ItemUpgrade.Invoke(new(StorageType.Wardrobe, EquipmentType.WEAPON_01));
        if (end.StartsWith("cut", StringComparison.Ordinal)) Town.CutLink();
        Town.Step(end == "silence" ? 16 : 0.5);
        Assert.False(IsBusy);
        Assert.False(UIPopUpManager.IsActiveInstance());
        Assert.Equal(end is "cut" or "silence", Town.CountSent(PacketCode.ITEM_MYS_UPGRADE) > 0);
    }

    [Fact]
    public void A_step_says_beforehand_what_it_costs_the_item_and_nothing_else()
    {
        foreach (var (thing, tab, loss, mayReplace) in new[]
        {
            (new Thing(SWORD) { Excellent = 0b110 }, MYSTERIOUS_STONE, "", false),
            (new(SWORD) { HarmonyEnhanced = [new(1, 0)] }, HARMONY, "", false),
            (new(SWORD) { HarmonyEnhanced = [new(1, 0), new(2, 0)] }, HARMONY, "Skill damage +20", true),
            (Ratings.Refined(new(SWORD) { Level = 9 }, 3), UPGRADE, "Rare", false),
        })
        {
            var bench = Lay(thing, tab);
            Assert.Matches(loss == "" ? "^(?!.*It loses)" : $@"It loses\W+(<[^>]*>)?{Regex.Escape(loss)}", Reads(bench).Replace('\n', '|'));
            // Where chance decides, a click on the preview describes the item as it is now.
            if (tab != UPGRADE) Assert.Equal(Reads(bench), Reads(bench.Click("_slotNext")));
            Press(bench);
            Assert.Equal(mayReplace, $"{Town.PopUp.Text}".Contains("it may replace", StringComparison.Ordinal));
            Town.Cancel();
        }
    }

    [Fact]
    public void An_answer_for_the_tab_that_was_left_does_not_count()
    {
        Town.Unanswered.Add(PacketCode.ITEM_OPTION_UPGRADE_REQUIREMENTS);
        var bench = Lay(new(SWORD), OPTION);
        Town.Receive(PacketCode.ITEM_LEVEL_UPGRADE_REQUIREMENTS, static packet => packet.AddUInt16(0).AddThing(new(SWORD)).AddInt64(0).AddUInt8(100));
        Assert.False(CanPress(bench));
    }

    [Theory, InlineData(SEED), InlineData(WINGS_ELEMENTAL)]
    public void An_offer_that_comes_to_the_empty_bench_is_not_kept_for_the_next_item(UIItemUpgradeTab tab)
    {
        var sample = s_cases[tab];
        Town.Unanswered.Add(sample.TermsCode);
        Lay(sample.Thing, tab);
        Window.Hide();
        Town.Receive(sample.TermsCode, static packet => packet.AddThing(new(RING)).AddUInt8(100));
        var bench = Lay(sample.Thing, tab);
        Assert.False(bench.Find<UIItemSlot>("_slotNext").IsAssigned);
        Assert.False(CanPress(bench));
    }

    [Fact]
    public void A_broken_or_vanished_item_closes_the_bench()
    {
        Lay(new(SWORD));
        Bags.Change(s_spot, new(SWORD) { Broken = 60 });
        Town.Step(0.3);
        Assert.False(Window.IsOpen);
        Assert.Equal("This item is broken. Have it restored first.", Town.PopUp.Text);

        Town.Accept();

        Lay(new(SWORD));
        Bags.Change(s_spot, null);
        Town.Step(0.3);
        Assert.False(Window.IsOpen);
    }

    [Fact]
    public void Harmony_is_taken_off_and_its_bonus_has_two_lines()
    {
        var bench = Lay(new(SWORD) { HarmonyEnhanced = [new(1, 0)] }, HARMONY_BONUS);
        // Storage and slot, and what is asked about: 00 to take harmony off, 01 and 02 for the low and the high bonus, FF to add an option.
        string Asked() => Town.LastSent(PacketCode.HARMONY_ENHANCED_REQUIREMENTS).ToLog();
        Assert.Equal("01-00-02", Asked());
        Press(bench.Click("_harmonyBonusLowToggle"));
        Assert.Equal("01-00-01", Asked());
        // This request has 00 for the low bonus.
        Assert.Equal("01-00-00", Town.LastSent(PacketCode.HARMONY_ENHANCED_BONUS).ToLog());

        TakeResult();

        bench.Click("HARMONY");
        Assert.Equal("01-00-FF", Asked());
        Press(bench.Click("_harmonyRemoveToggle"));
        Assert.Equal("01-00-00", Asked());
        Town.Agree();
        TakeResult();
        Assert.Empty(Held.HarmonyEnhanced);
        Assert.False(bench.Find<CheckBox>("_harmonyRemoveToggle").Visible);
        Assert.Equal("01-00-FF", Asked());
    }

    [Fact]
    public void The_changes_of_a_step_stand_first_and_are_told_with_its_result()
    {
        var bench = Lay(s_cases[PVP].Thing, PVP);
        Assert.StartsWith("Afterwards\n", bench.Find<ToolTipLines>("_description/ToolTipLines").Text);
        var gain = FirstGain(bench);
        Assert.DoesNotContain(gain, ItemToolTipManager.Build(new(Held)));
        Press(bench);
        Assert.Contains(gain, TakeResult());
    }

    [Fact]
    public void A_harmony_option_that_gives_way_is_told_with_the_result()
    {
        const byte DAMAGE = 1, SKILL_DAMAGE = 2, CRITICAL = 3;

        var bench = Lay(new(SWORD) { HarmonyEnhanced = [new(DAMAGE, 0), new(SKILL_DAMAGE, 0)] }, HARMONY);
        Town.Unanswered.Add(PacketCode.HARMONY_ENHANCED_ADD);
        Press(bench);
        Town.Agree();
        Bags.Change(s_spot, new(SWORD) { HarmonyEnhanced = [new(DAMAGE, 0), new(CRITICAL, 0)] });
        Town.Receive(PacketCode.HARMONY_ENHANCED_ADD, static packet => packet.AddSpot(s_spot).AddUInt8(UpgradeKind.SUCCESS).AddBool(false));
        Assert.Matches(@"Critical hits.*\n.*Gone: Skill damage \+20", TakeResult());
    }

    [Fact]
    public void A_result_that_overtakes_its_item_follows_it()
    {
        Town.Unanswered.Add(PacketCode.ITEM_PVP_UPGRADE);
        var bench = Lay(s_cases[PVP].Thing, PVP);
        var gain = FirstGain(bench);
        Press(bench);
        Town.Receive(PacketCode.ITEM_PVP_UPGRADE, static packet => packet.AddUInt8(UpgradeKind.SUCCESS).AddSpot(s_spot).AddBool(false));
        Bags.Change(s_spot, s_cases[PVP].Thing with { OptionPvP = 1 });
        Assert.Contains(gain, TakeResult());
    }

    [Fact]
    public void A_possible_option_that_is_chosen_is_told_as_a_gain_and_less_time_is_not_told_as_a_loss()
    {
        const byte ANY_BONUS = 254;

        var bench = Lay(new(MOUNT) { GuardianOptions = [2], GuardianEliteOption = ANY_BONUS, Expire = 86_400 }, GUARDIAN_ELITE);
        Town.Step(2);
        Press(bench);
        var told = TakeResult();
        Assert.Contains(" +", told);
        Assert.DoesNotContain("Gone", told);
    }

    [Theory, InlineData(true), InlineData(false)]
    public void The_offer_for_the_harmony_tab_that_was_left_is_not_shown_while_the_next_may_come(bool comes)
    {
        Town.Unanswered.Add(PacketCode.HARMONY_ENHANCED_REQUIREMENTS);
        var bench = Lay(new(SWORD) { HarmonyEnhanced = [new(1, 0)] }, HARMONY).Click("HARMONY_BONUS");
        // An item, its stars, the chance, reward points, the price and no materials.
        void Offer(long price) => Town.Receive(PacketCode.HARMONY_ENHANCED_REQUIREMENTS, packet =>
            packet.AddThing(new(SWORD)).AddUInt8(5).AddUInt8(0).AddUInt8(50).AddInt32(0).AddBool(false).AddInt64(price).AddUInt8(0));
        Offer(11);
        Assert.False(CanPress(bench));
        if (comes) Offer(22);
        Town.Step(3);
        Assert.True(CanPress(bench));
        Assert.Equal(comes ? 22 : 11, TermsOf(bench).Price.Value);
    }

    [Fact]
    public void A_sphere_that_was_moved_is_not_set_and_one_that_is_taken_out_comes_back()
    {
        var bench = Lay(new(SWORD) { Sockets = [new(4, 1, new(WATER_SPHERE) { Level = 2 }), new()], SocketBonus = 1 }, SEED);
        Bags.Change(Spot.InBag(1), new(SPHERE) { Level = 3 });
        Town.Step(0.1);
        Press(bench);
        Town.Accept();
        Assert.Equal(0, Town.CountSent(PacketCode.ITEM_SEED_SPHERE_UPGRADE));
        Assert.False(IsBusy);
        Assert.False(bench.Find<Element>("socket2").Interactable);

        Press(bench.Click("socket0"));
        TakeResult();
        // A sphere comes out; the storage of the item, its slot in four bytes, and the socket.
        Assert.Equal("02-01-00-00-00-00-00", Town.LastSent(PacketCode.ITEM_SEED_SPHERE_UPGRADE).ToLog());
        Assert.Equal(1, Bags.Count(WATER_SPHERE));
        Assert.Contains("Socket 1 is empty", Reads(bench));
        Assert.Equal(new Item(SWORD).SocketBonus, Held.SocketBonus);
    }

    [Fact]
    public void Two_seeds_of_one_element_match()
    {
        Thing fire = new(SPHERE);
        Thing water = new(WATER_SPHERE);
        Thing sword = new(SWORD) { Sockets = [new(), new(), new()] };
        foreach (var (first, second, matches) in new[] { (fire, fire, true), (fire, water, false) })
        {
            var single = Upgrades.Socket(sword, 0, first)!.Preview;
            Assert.Null(single.SocketBonus);
            var both = Upgrades.Socket(single, 2, second)!.Preview;
            Assert.Equal(matches, both.SocketBonus is not null);
            Assert.Null(Upgrades.Socket(both, 0, null)!.Preview.SocketBonus);
            Assert.NotNull(Upgrades.Socket(both, 1, water)!.Preview.SocketBonus);
        }
    }

    /// <param name="socketBonus">A row of ItemSocketBonus: 0 adds damage, 3 defence.</param>
    /// <param name="masteryBonus">A row of ItemMasteryBonus: 1 adds damage, 3 defence.</param>
    [Theory, InlineData(GREAT_SWORD, 0, 1), InlineData(BOOK, 0, 1), InlineData(SHIELD, 3, 3)]
    public void Books_get_the_bonuses_of_weapons_and_shields_those_of_armour(ushort id, int socketBonus, int masteryBonus)
    {
        var single = Upgrades.Socket(new(id) { Sockets = [new(), new()] }, 0, new(SPHERE))!.Preview;
        Assert.Equal(socketBonus, Upgrades.Socket(single, 1, new(SPHERE))!.Preview.SocketBonus!.Value);
        Assert.Equal(masteryBonus, Upgrades.Next(MASTERY, new(id), 0)!.Preview.MasteryBonus);
    }

    [Fact]
    public void A_sphere_whose_move_is_not_answered_yet_is_not_set()
    {
        var bench = Lay(s_cases[SEED].Thing, SEED);
        InventoryManager.Instance.SetBusy(1, true);
        Press(bench);
        Assert.Equal(0, Town.CountSent(PacketCode.ITEM_SEED_SPHERE_UPGRADE));
    }

    [Fact]
    public void An_errtel_opens_its_next_rank_at_level_seven_and_ends_at_ten()
    {
        var bench = Lay(new(ERRTEL_OF_ANGER) { ErrtelOptions = [new(1, 6)] });
        bool IsOpen(int rank) => bench.Find<Element>($"rank{rank}").Interactable;
        Assert.False(IsOpen(1));
        for (var level = 7; level <= 10; level++)
        {
            bench.Click("rank0");
            Assert.Contains($"Then level {level}", Town.PopUp.Text);
            Assert.False(IsBusy);
            Town.Agree();
            TakeResult();
            Assert.True(IsOpen(1));
        }
        Assert.False(IsOpen(0));
        Assert.False(IsOpen(2));

        Bags.Take(Thing.Coins(Coins));
        bench.Click("rank1");
        Assert.True(Town.IsTooDear);
    }

    [Fact]
    public void A_reforged_piece_is_weaker_in_nothing()
    {
        foreach (var item in ItemList.All)
            for (var grade = 1; grade <= (item.Tier == 2 ? Ratings.BestQuality : 1); grade++)
                for (byte level = 6; level <= 15; level++)
                {
                    var thing = Ratings.Refined(new(item.Id) { Level = level }, grade);
                    if (!Upgrades.Fits(UPGRADE, thing)) continue;
                    var before = Ratings.Powers(thing);
                    var after = Ratings.Powers(Upgrades.Next(UPGRADE, thing, 0)!.Preview);
                    Assert.True(after.Zip(before).All(static pair => pair.First >= pair.Second) && after.Sum() > before.Sum(),
                        $"{item.Name} +{level}, grade {grade}: {string.Join(' ', before)} became {string.Join(' ', after)}");
                }
    }

    [Fact]
    public void A_reforged_piece_keeps_its_gem_and_gets_the_sockets_of_its_tier()
    {
        const ushort RED_GEM = 6160;

        Press(Lay(Gems.With(new(SWORD) { Excellent = 1, Level = 9 }, 0, new(RED_GEM)), UPGRADE));
        Town.Agree();
        TakeResult();
        Assert.Equal(GREAT_SWORD, Held.Id);
        Assert.Equal(3, Held.GemSockets.Count);
        Assert.Equal(RED_GEM, Held.GemSockets[0].GemItem?.Id);
    }

    [Fact]
    public void A_hero_has_something_for_every_kind_and_can_pay_for_it()
    {
        Town.Command("hero");
        var things = Bags.In(StorageType.Inventory).Concat(Bags.In(StorageType.Wardrobe)).Select(static one => one.Thing).ToList();
        Assert.All(UpgradeKind.All, kind => Assert.Contains(things, thing => Upgrades.Fits(kind.Tab, thing) && (kind.Tab is SEED or ERRTEL
            || Upgrades.Next(kind.Tab, thing, UpgradeKind.HARMONY_HIGH)!.Materials.All(material => Bags.Count(material.Id) >= material.Count))));
    }
}
