/*
 * Compares the tooltips of items with expected text, from single values up to the size of the card
 * on the screen. Most tests describe a realm Thing, which Describe sends through Read into a
 * client Item, has ItemToolTipManager turn into coloured lines, and flattens with ToPlainText.
 * Check runs many such cases at once. Others drive the running TestGame with commands, because
 * their result depends on the player's level, equipment or mouse.
 */
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;
using Talveria.Realm;
using static Talveria.Client.Items.ItemChainedFlag;
using Stat = Talveria.Client.World.CharacterStats;

namespace Talveria.Tests.Client;

/// <summary>
/// Tests tooltips as text: lines that begin with their colour, separated by bars. The player is a wizard of level 1 with strength 18 and intellect 30.
/// </summary>
public sealed class ToolTipTests : IDisposable
{
    /// <summary>An item without a row in any table.</summary>
    static readonly Thing s_thing = new(9999);

    /// <summary>The same item as equipment. Only equipment lists its required level, stats and class.</summary>
    static readonly Thing s_gear = s_thing with { Slot = 0 };

    /// <summary>
    /// xUnit creates the class anew for each test, so levels, skills and equipment set by commands
    /// stay within one test.
    /// </summary>
    readonly TestGame _game = TestGame.InTown();

    public void Dispose() => _game.Dispose();

    /// <summary>The client's item for a thing, without the values that the realm would add.</summary>
    static Item Read(Thing thing)
    {
        // The realm's writer and the client's reader must agree here: a value that one of them
        // leaves out is missing from the tooltip.
        var packet = new OutPacket(1);
        thing.Write(packet);
        return packet.AsReceived().GetItem();
    }

    /// <summary>The lines of a tooltip, each after the name of its colour.</summary>
    internal static string ToPlainText(ToolTipText text)
    {
        (int Id, string Name)[] colors =
        [
            (0, "common"), (1, "option"), (2, "low"), (3, "level"), (4, "exc"), (6, "arch"),
            (7, "legend"), (10, "off"), (11, "pvp"), (12, "socket"), (20, "ancient"),
        ];
        // The first entry with the same colour gives the name. A colour outside the list leaves
        // the text without a prefix, and an empty line without one appears as two bars in a row.
        return string.Join('|', text.Lines.Select(line =>
            colors.FirstOrDefault(one => DatabaseManager.GetColor(one.Id) == line.Color).Name is { } name ? $"{name} {line.Text}" : line.Text));
    }

    static string Describe(Thing thing, StorageType storage = StorageType.Inventory) => ToPlainText(ItemToolTipManager.Describe(new(Read(thing), storage)));

    /// <summary>
    /// Assert.All goes through all cases even after a failure, so one run reports each wrong
    /// tooltip.
    /// </summary>
    static void Check(params (Thing Thing, string Lines)[] cases) => Assert.All(cases, one => Assert.Equal(one.Lines, Describe(one.Thing)));

    [Fact]
    public void The_markup_has_colour_tags_and_is_empty_for_a_plain_item()
    {
        // The three results are joined, so text from any one of them fails the test.
        Assert.Equal("", ItemToolTipManager.Build(null) + ItemToolTipManager.Build(new()) + ItemToolTipManager.Build(new(Read(s_thing))));
        var item = Read(s_thing.WithFlags(BIND) with { Name = "Oar", ItemLevel = 5, RepairPrice = Thing.Coins(9) });
        Assert.Equal("<color=#FFFFFFFF>Oar</color>\n<color=#EFC878>Item level 5</color>\n\nBound to you\n",
            ItemToolTipManager.Build(new(item) { AddName = true, AddRepair = false }));
        // The same item with other options: AddFlags removes "Bound to you", the storage adds the
        // line about the prize exchange, and the repair price is listed because AddRepair is not
        // switched off here.
        Assert.Equal("level Item level 5||From the prize exchange||low Repair: 9 Coins",
            ToPlainText(ItemToolTipManager.Describe(new(item, StorageType.SpecialEvent) { AddFlags = false })));
    }

    [Fact]
    public void The_tooltip_of_a_price_explains_its_currency()
    {
        // Hovering alone shows nothing to compare yet; the step after it gives the tooltip time to
        // open.
        _game.Hover(_game.Show(new UICurrency().SetPrice(Read(new(Season.TICKET) { SeasonPassExperience = 100 }), 3)));
        _game.Step(1);
        Assert.Equal("Season Ticket: 3<br>Each brings 100 season experience<br><br>Exchange it in the window of the season pass.",
            _game.Find<Label>("UIToolTipManager/_text").Text);
    }

    /// <summary>
    /// The flags decide what the same Expire means: a trade lock with EXCHANGE_TIME, a lifetime
    /// with EXPIRE_STATIC. Times are shown in their largest unit, so 3630 seconds become 1 hour and
    /// the other 30 seconds are dropped. An appended item adds its lines below a divider but not
    /// its name, and one without any lines adds no divider either. For a tovra, Level 3 and
    /// TovraLevel 5 give "Growth 3 of 5".
    /// </summary>
    [Fact]
    public void Time_limits_appended_items_and_tovras_are_described() => Check(
        (s_thing.WithFlags(EXCHANGE_TIME, RETURN_NPC) with { Expire = 60 }, "Cannot be traded yet|Free to trade in 1 minute"),
        (s_thing with { ItemLevel = 2, SeasonPass = 60 }, "level Item level 2|legend Ends with the season in 1 minute"),
        (s_thing.WithFlags(EXPIRE_STATIC, EXCHANGE, WAREHOUSE) with { Expire = 5 }, "arch Lasts 5 seconds||Cannot be traded||Cannot go into the warehouse"),
        (s_thing with { Broken = 3630 }, "common Broken. Time left to restore it: 1 hour"),
        (s_thing with { AttackSpeed = 1, Appended = s_thing with { Name = "Unsaid", AttackSpeed = 2 } },
            "Attack speed: 1||------------------||Attack speed: 2"),
        (s_thing with
        {
            Kind2 = ItemKind2.TOVRA,
            TovraType = 2,
            TovraLevel = 5,
            Level = 3,
            TovraEvolve = new(ItemId.BRIGHT_PEARL),
            TovraAttribute = (2, 9),
            AttackSpeed = 1,
            Appended = s_thing,
        },
            "Tovra for the fight||option Highest level 5|exc Growth 3 of 5|common Life: 1||level Talent|option Defence +9"));

    [Fact]
    public void The_remaining_time_counts_down_in_the_inventory_but_not_at_the_merchant()
    {
        var item = Read(s_thing with { Expire = 3 });
        // After 1.5 of 3 seconds, 1.5 remain and are rounded up to 2. After 3.5 seconds the line
        // is gone from the inventory, while the same item at the vendor still shows its full time.
        _game.Step(1.5);
        Assert.Equal("Gone in 2 seconds\n", ItemToolTipManager.Build(new(item, StorageType.Inventory)));
        _game.Step(2);
        Assert.Equal(("", "Gone in 3 seconds\n"),
            (ItemToolTipManager.Build(new(item, StorageType.Inventory)), ItemToolTipManager.Build(new(item, StorageType.Vendor))));
    }

    /// <summary>
    /// The missing amounts are the requirement minus the player's value: level 9 − 1 = 8, strength
    /// 20 − 18 = 2, intellect 35 − 30 = 5. With MASTERY_DK one of the two stats is enough, so
    /// intellect 30 satisfies the line despite the low strength. The plain item with a required
    /// level shows none, because it is not equipment. Classes are listed in an order of their own,
    /// not in that of the item, and a fitting class can still lack its class change.
    /// </summary>
    [Fact]
    public void Requirements_are_compared_with_the_players_character() => Check(
        (s_thing.WithFlags(VALID_EXCELLENT) with { Damage = (3, 4), Defense = 5 }, "option Damage: 3 to 4|option Defence: 5"),
        (s_thing.WithFlags(VALID_EXCELLENT) with { Defense = 5, DefenseSuccessRate = 6 }, "common Defence: 5|option Blocking: 6 (1 % per 8)"),
        (s_thing with { RequiredLevel = 9, Resistance = [(3, 2), (4, 0)] }, "common Resists burning: 2 %"),
        (s_gear with { RequiredLevel = 9, RequiredStat = [(Stat.Strength, 20), (Stat.Energy, 30)] },
            "low Needs level: 9|low Levels missing: 8|low Needs strength: 20|low Strength missing: 2|common Needs intellect: 30"),
        (s_gear.WithFlags(MASTERY_DK) with { RequiredStat = [(Stat.Strength, 20), (Stat.Energy, 30)] }, "common Needs strength 20 or intellect 30"),
        (s_gear.WithFlags(MASTERY_DK) with { RequiredStat = [(Stat.Strength, 20), (Stat.Energy, 35)] },
            "low Needs strength 20 or intellect 35|low 2 strength or 5 intellect missing"),
        (s_gear with { RequiredClass = [(CharacterClass.Elf, 0), (CharacterClass.DarkKnight, 0)] }, "Made for|low <i>Knight, Archer</i>"),
        (s_gear with { RequiredClass = [(CharacterClass.DarkWizard, 1)] }, "Made for|common <i>Wizard</i>||low Needs the class change of level 150"),
        (s_thing with { Kind2 = ItemKind2.GUARDIAN_MOUNT, GuardianOptionChanges = (1, 2) }, "level Options changed: 1 of 2"),
        (new(Item.Horse) { Pet = (0, 0, 10) }, "option Damage +25|option Absorbs 20 % of the damage"));

    [Fact]
    public void The_ravens_tooltip_includes_master_skills_and_matches_its_real_damage()
    {
        const int SCEPTRE = 1027;

        // The skills are learned before the first description, since the tooltip adds them to the
        // raven's own values. The D format writes the number of the bonus, which the command
        // expects.
        _game.Command($"master {StatBonus.RavenDamage:D} 2").Command($"master {StatBonus.RavenSceptre:D} 4").Command($"master {StatBonus.RavenCritical:D} 1");
        var raven = new Thing(Item.Raven) { Pet = (0, 0, 10) };
        Assert.StartsWith("option Pet's damage: 340 to 360|option Pet's accuracy: 1.010|option Pet's speed: 28|option Pet's critical hits: 5.5 %|",
            Describe(raven));

        // Below level 100 the raven does less damage than its tooltip shows.
        _game.Command("level 100").Step();
        // The formulas read the raven from the owner's equipment, so it has to be worn before they
        // are called.
        _game.Player.Bags.Replace(Spot.Worn(EquipmentType.WEAPON_02), raven);
        var owner = _game.Player.Person!;
        // Luck 0 and 1 are the two ends of the roll, so they must hit exactly the lowest and the
        // highest damage in the tooltip.
        Assert.Equal(340, CombatFormulas.RavenDamage(owner, luck: 0));
        Assert.Equal(360, CombatFormulas.RavenDamage(owner, luck: 1));
        Assert.Equal(5.5f, CombatFormulas.RavenChance(owner, StatBonus.RavenCritical));

        // Nothing but the weapon changes between the two descriptions, and it raises both ends of
        // the range by 20.
        _game.Command($"wear {SCEPTRE}");
        Assert.StartsWith("option Pet's damage: 360 to 380|", Describe(raven));
    }

    [Fact]
    public void A_row_of_the_tooltip_table_adds_lines()
    {
        // The id in the table row is made of group and number: 19 × 512 + 271 = 9999. Colour 9 is
        // not in the list of ToPlainText, which is why table lines such as the last one have no
        // prefix.
        _game.Command("level 12");
        // Item 271 of group 19 has the id 9999. Six texts follow, each with its colour. The item has no values for two of them.
        TestTables.Load(("ItemToolTip", "19\t271\t205\t9\t335\t9\t4\t9\t434\t9\t199\t9\t2020\t9"));
        LanguageManager.GetLanguageText(LanguageFile.ItemToolTipText, 2020)!.SetTranslation(@"One\nTw\u006F \\n {0}");
        Check((s_thing with { Level = 2, SeasonPassExperience = 7 }, "Each brings 7 season experience||option Defence +1, life +0|Resists ice +3|One\nTwo \\n {0}"));
    }

    /// <summary>
    /// The third number of an attribute selects its format: 0 gives +5, 1 gives +5%, 2 gives * 5, 3
    /// gives x5, and 4 shows the name alone. The fourth is the colour, for example 1 for option and
    /// 2 for low, though a quality paints all its lines as legend. Negative values are printed with
    /// a true minus sign, not a hyphen. Five gem sockets give three lines: an empty one and the two
    /// whose gems have attributes.
    /// </summary>
    [Fact]
    public void Attributes_are_formatted_by_their_type()
    {
        var gem = new Thing(10770) { GemAttributes = [new(1, 2, 0, 1), new(2, 3, 1, 4)] };
        Check(
            (s_thing with
            {
                StatAttributes = [new(1, -5, 1, 1), new(1, 5, 1, 1), new(1, 5, 2, 1), new(1, 5, 3, 1), new(1, 5, 4, 1)],
                RandomAttributes = [new(2, -1, 0, 2)],
            },
                "option Strength −5%|option Strength +5%|option Strength * 5|option Strength x5|option Strength||low Agility −1"),
            (s_thing with { QualityUpgrade = new([new(1, 3, 7, 1, 1), new(2, 3, 7, 4, 1)], 2, 2, 3) },
                "level 2 of these qualities||option Strength +3 to 7 %|option Agility"),
            (gem with { Quality = (0, 7, true, 0) }, "legend Strength +2|legend Agility +3%"),
            (s_thing with { RandomGemAttributes = [[new(1, 1, 0, 1)], [new(2, 1, 0, 1)]] },
                "One of these groups of options||Group 1||option Strength +1||Group 2||option Agility +1"),
            (s_thing with { Attributes = [new(4, false, 3, [new(1, 1, 0)])] }, "level At night|off Strength +1"),
            (s_thing with { GemSockets = [new(2), new(4), new(0, s_thing), new(1, gem), new(3, gem with { GemAttributes = [new(1, -2, 0, 1)] })] },
                "off Green gem socket: empty|<sprite=6> <color=#83B5EE>Strength +2</color><color=#ECE6DA> / </color><color=#A6DB6E>Agility +3%</color>"
                + "|<sprite=12> <color=#83B5EE>Strength −2</color>"));

        var item = Read(s_thing);
        // The block is parsed in the order in which it is written here. The bytes 1 and 2 become
        // "1 to 2 of these qualities", and the two signed numbers become the range 4 to 8.
        item.ParseUpgradeAttribute(2, new(1,
            new OutPacket(1).AddUInt8(3).AddUInt8(1).AddUInt8(2).AddUInt8(1).AddUInt32(1).AddInt32(4).AddInt32(8).AddUInt8(0).GetBuffer().ToArray()));
        Assert.Equal("level Added by the smith|level 1 to 2 of these qualities||level Strength +4 to 8", ToPlainText(ItemToolTipManager.Describe(new(item))));
    }

    /// <summary>
    /// A value of 255 means that the option is not decided yet, so the tooltip lists what is
    /// possible instead of one result. Excellent is a set of bits: 0b11000 selects two options and
    /// gives two lines. Entries that lead to no text are left out without a gap, such as the pair
    /// (0, 0) in OptionMap or harmony level 200. Harmony options that are not valid stay listed but
    /// turn grey.
    /// </summary>
    [Fact]
    public void Options_take_their_values_from_the_tables()
    {
        Check(
            (new(6204) { Level = 255 }, "option One of these options||option Damage +25|option Magic damage +37|option Attack speed +7"),
            (s_thing with { Ancient = new(1, 5, 3), UpgradeType = 4 }, "option One of these set options||option All stats +7|option All stats +15"),
            (new(5) { OptionPvP = 1, Luck = 255 }, "pvp Chance to hit players +10 %|pvp Damage to players +60||option May come with luck"),
            (s_thing with { HarmonyType = 1, Harmony = (1, 200) }, ""),
            (s_thing with { HarmonyType = 1, HarmonyEnhanced = [new(3, 2), new(9, 0)], HarmonyBonus = 2, HarmonyValid = false },
                "level Harmony options||off Critical hits +3%||level Harmony bonus||off All harmony options +20 %"),
            (s_thing with { Option = 1, OptionMap = [(2, 8), (0, 0)] }, "option Defence +8"),
            (s_thing with { ExcellentType = 1, Kind2 = ItemKind2.BOOK, Excellent = 0b11000 }, "exc Curse damage +2 %|exc Curse damage +20"),
            (s_thing with { ExcellentType = 3, Level = 4, Excellent = 0b100001 }, "exc Life +70"),
            (s_thing with { WingsGradedOptions = [new(3, 1), new(1, 9)], MasteryBonus = 4 }, "exc Life +80||socket Mastery bonus|option Life +100"),
            (s_thing with { BaseLevel = 1, Level = 1, GuardianOptions = [2, 9], GuardianEliteOption = 1 },
                "exc Damage taken −1.3 %||level Elite option||socket Life +75|socket Defence +6"),
            (s_thing with { BaseLevel = 1, GuardianEliteOption = 1 }, ""));

        // The switch is static and changes how harmony is described, so it is set only after the
        // cases above have run.
        ItemDefine.ClassicHarmony = true;
        Check((s_thing with { HarmonyType = 1, Harmony = (255, 0), Level = 3 },
            "level Possible harmony options||level Damage +2|level Damage +6"));
    }

    /// <summary>
    /// The table row supplies the value 2, which some options show unchanged while others work with
    /// the base level of 70. The option of family 10 uses the loaded formula: 70 − 37 = 33. The
    /// text varies as well, because an option may fill one, two or three placeholders.
    /// </summary>
    [Theory]
    [InlineData(7, 3, "{0}: {1}", "Attack damage: 20")]
    [InlineData(7, 4, "{0}: {1} {2}", "Attack damage: 2 0.7")]
    [InlineData(8, 0, "{0} {1}", "2 0.7")]
    [InlineData(10, 0, "{0}", "33")]
    [InlineData(8, 3, "{0}", "21")]
    [InlineData(6, 5, "{0}", "77")]
    [InlineData(6, 0, "{0}", "20")]
    [InlineData(7, 5, "{0}", "2")]
    public void Excellent_options_of_the_higher_types_grow_with_the_base_level(byte family, int bit, string text, string line)
    {
        // Options count from 1 in the table but from 0 in the bits of Excellent, hence bit + 1
        // here and 1 << bit below. The formula is not an interpolated string, so its {0} reaches
        // the table as a placeholder.
        TestTables.Load(("ItemExcellent", $"1\t{family}\t{bit + 1}\t0\t2\t0"), ("FormulaData", "1\t9\t{0} - 37"));
        LanguageManager.GetLanguageText(LanguageFile.ItemExcellentToolTip, 1)!.SetTranslation(text);
        Check((s_thing with { ExcellentType = family, Excellent = (byte)(1 << bit), BaseLevel = 70 }, $"exc {line}"));
    }

    /// <summary>
    /// The position in ErrtelOptions is the rank, and each entry holds an option and its level;
    /// level 0 is shown in grey. A seed without a table row is named as unknown instead of failing.
    /// Ranges with equal ends shrink to one number: (1, 1) becomes x1, while (1, 5) becomes x(1 ~
    /// 5).
    /// </summary>
    [Fact]
    public void Sockets_errtels_and_contents_are_listed()
    {
        var errtel = new Thing(6365) { ErrtelOptions = [new(1, 6), new(3, 0)] };
        Check(
            (errtel, "Click a pentagram of its element, and then \"Sockets\". A new one gets its first rank there.|Old Wenna sells it.||Rank 1, level 6|option Elemental damage +16||Rank 2, level 0|off Skill damage +6"),
            (s_thing with { Sockets = [new(), new(0, 1, s_thing), new(99, 0, s_thing)] },
                "socket Seed sockets||off Socket 1: empty|Socket 2: Fire, level 1|option Damage +25|option Socket 3: unknown seed"),
            (s_thing with
            {
                Box =
                [
                    new(ItemId.APPLE) { Count = (1, 5) },
                    new(ItemId.APPLE) { IsExcellent = true, Count = (1, 1), Level = (2, 2), Luck = 1, Sockets = (1, 3), Expire = 60 },
                ],
            },
                "option One of these is inside||Apple x(1 ~ 5)|Excellent Apple x1 +2 +Luck Sockets: (1 ~ 3) \nTime: 1 minute"));

        // The list names the open sockets: the first holds an errtel, the second is empty, and the
        // third is closed because it is not listed. The first bonus is active since the errtel has
        // level 6 in rank 1 and level 3 is enough.
        var pentagram = Describe(new(6344) { Kind2 = ItemKind2.PENTAGRAM, Element = 1, Errtels = [(0, errtel), (1, null)] });
        Assert.Contains("option Elemental damage +10|option Needs Anger of rank 1 at level 3||off Elemental defence +10|", pentagram);
        Assert.Contains("|Socket 1: Anger|option Level 6: Elemental damage +16|off Level 0: Skill damage +6|option This socket is open|", pentagram);
        Assert.Contains("|Socket 2: Blessing|option This socket is open||Socket 3: Integrity|option Closed|", pentagram);
    }

    [Fact]
    public void Bonuses_of_sets_and_earrings_depend_on_the_equipped_pieces()
    {
        // Two of the three pieces will be worn, which reaches the bonus for 2 pieces but not the
        // one for 3.
        var set = new AncientSet(2) { Pieces = [new(3584), new(4096), new(4608)], Options = [(2, [new(99, 4, true)]), (3, [new(7, 5, false)])] };
        Thing[] worn = [new(3584) { Ancient = set }, new(4096) { Ancient = set }, new(6716), new(6717)];
        foreach (var thing in worn) _game.Player.Bags.Replace(new(StorageType.Wardrobe, (byte)thing.Info.Slot), thing);
        // Gives the client a step to take in the new equipment, on which the following tooltips
        // depend.
        _game.Step();

        var lines = Describe(worn[0]).Split('|');
        // The first words stand for the title, two worn pieces, the missing piece, a blank line,
        // the active bonus and the inactive one.
        Assert.Equal(["level", "ancient", "ancient", "off", "", "common", "off"], lines.Select(static line => line.Split(' ')[0]));
        Assert.Equal(("level Gull Watch (2 of 3)", "common <color=#EFC878>2 pieces</color>  4"), (lines[0], lines[5]));
        // Described as worn, the same piece shows 8 where it showed 4 in the bag. An earring's
        // bonus likewise becomes active only in the wardrobe.
        Assert.Contains("2 pieces</color>  8|", Describe(worn[0], StorageType.Wardrobe));
        Assert.EndsWith("||off Critical hits +3 %", Describe(worn[2]));
        Assert.EndsWith("||exc Critical hits +3 %", Describe(worn[2], StorageType.Wardrobe));
    }

    [Fact]
    public void Every_item_has_all_its_texts_and_is_never_sold_for_more_than_it_costs() =>
        Assert.All(ItemList.All.Select(static info => new Thing(info.Id)).Concat(SampleItems.ForClass(CharacterClass.Elf)).Concat(SampleItems.Previews(CharacterClass.Elf))
            .Where(static thing => !thing.IsCurrency), static thing =>
        {
            // Adds the values that the realm would calculate, which Read alone leaves out.
            var item = Read(thing.WithCalculatedValues());
            // A brace followed by a digit would be a placeholder that no value has filled.
            Assert.DoesNotMatch(@"\{\d", ItemToolTipManager.Build(new(item, StorageType.Inventory)));
            Assert.NotEqual("", item.KindName);
            // Both limits are allowed, so an item may be worth nothing or sell for exactly its
            // price.
            Assert.InRange(item.SellPrice, 0, Worth.Price(thing) * thing.Count);
        });

    [Fact]
    public void The_hero_command_gives_rare_items_and_materials_whose_tooltips_fit_the_screen()
    {
        // Comes first, because the cards are measured against the current size of the screen.
        Screen.Resize(1280, 720);
        _game.Command("hero");
        var items = InventoryManager.Instance.GetItems().Concat(TovraManager.Instance.GetItems()).Select(static one => one.Value).ToList();
        // Except leaves the expected ids that were not received. Further items in the bags do not
        // matter.
        Assert.Empty(SampleItems.ForClass(CharacterClass.DarkWizard).Select(static thing => thing.Id).Append<ushort>(ItemId.BOG_ORE).Except(items.Select(static item => item.Id)));
        Assert.All(items, static item =>
        {
            var card = Game.Root.Add(new ToolTipCard()
                .Show(Item.GetName(item, additional: false, loot: false), item.KindName, ItemToolTipManager.Describe(new(item, StorageType.Inventory))));
            Assert.InRange(card.Measure(Screen.Size).Y, 1, Screen.Size.Y - 12);
            // A label with just an ellipsis marks text that was cut to fit.
            Assert.DoesNotContain(card.Node.All<Label>(), static label => label.Text.ToString() == "…");
            // Only items that are for sale list possible options.
            Assert.DoesNotMatch("May come|Possible|One of these (?!is inside)", string.Join('\n', card.Node.All<Label>().Select(static label => label.Text)));
        });
    }

    [Fact]
    public void A_tooltip_of_any_length_stays_on_the_screen()
    {
        Screen.Resize(1280, 720);
        // Far too wide and too long at once: a name of 300 letters and 500 entries. The slot lies
        // near the lower right, so the card cannot simply open beside it.
        var box = s_thing with { Name = new('W', 300), Box = [.. Enumerable.Repeat(new BoxEntry(ItemId.APPLE) { Expire = 60 }, 500)] };
        var slot = Game.Root.Add(new UIItemSlot(Read(box)) { Place = Place.At(930, 500) });
        _game.Step();
        _game.Hover(slot);
        _game.Step(0.5);

        // The two roots may yield the same card, hence Distinct. Single also fails if two tooltips
        // are open together.
        var card = Game.Root.All<ToolTipCard>().Concat(Game.Persistent.All<ToolTipCard>()).Distinct().Single(static one => one.IsOn);
        Assert.True(SkiaSharp.SKRect.Create(1280, 720).Contains(card.ScreenBox), $"{card.ScreenBox}");
        Assert.All(card.Node.All<Label>().Where(static label => label.IsOn), label => Assert.True(card.ScreenBox.Contains(label.ScreenBox)));
        // The card stays on the screen by dropping lines, and the ellipsis at the end tells the
        // player so.
        Assert.Equal("…", _game.Locate(card).Texts.Last());
    }

    [Fact]
    public void A_crate_gives_one_of_the_items_that_it_lists()
    {
        var bags = _game.Player.Bags;
        var spot = bags.FreeSlots(StorageType.Inventory).First();
        var listed = new Thing(ItemId.CRATE).WithCalculatedValues().Box;
        // A stack of two shows that one use takes exactly one crate.
        bags.Replace(spot, new(ItemId.CRATE, 2));
        // The player may own some of these items already, so growth is what counts. ToList is
        // essential: a lazy query would count only after the crate was opened.
        var before = listed.Select(entry => bags.Count(entry.Id)).ToList();
        OutPacket.Create(PacketCode.ITEM_USE).AddSpot(spot).Send();
        _game.Step();
        Assert.Equal(1, bags.Count(ItemId.CRATE));
        // Exactly one entry may have grown; none or several fail.
        Assert.Single(listed.Where((entry, index) => bags.Count(entry.Id) > before[index]));
    }
}
