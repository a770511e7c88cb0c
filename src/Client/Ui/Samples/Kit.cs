/*
 * Provides invented items and small layout helpers, and uses them to build sample screens for
 * characters, crafting and quests. Sample.All finds the methods marked with Gallery by reflection
 * and names them after class and method, such as Kit-Crafts, so renaming a method renames its
 * sample. A sample creates its widgets, fills them, selects in them, and wraps them from the
 * inside out: Blocks and Panes within a Frame, and the frames within a Desk. Handlers are empty,
 * because the widgets are here to be looked at.
 */
using Talveria.Client.Items;

namespace Talveria.Client.Ui;

/// <summary>Samples of the widgets that windows are made of, combined as in real windows. Texts and numbers are invented.</summary>
static partial class Kit
{
    /// <summary>
    /// This and the items below are computed properties, so each use creates a new item and no
    /// sample shares one with another.
    /// </summary>
    static Item Sword => new(21, "", Theme.Excellent, 11);
    static Item Wings => new(6144, "Gull Wings", Theme.Legendary);
    static Item Jewel => new(6159, "Tide Jewel");
    static Item Pearl => new(7181, "Bright Pearl", Theme.Option);
    static Item Chest => new(7203, "Captain's Chest", Theme.Upgraded);
    static Item Potions => new(7170, "Healing Potion", count: 20);

    /// <summary>
    /// Aligning at the start lets windows of different heights keep their own size, whereas Panes
    /// stretches its children to a common height.
    /// </summary>
    static Row Desk(params Element[] windows) => new() { Place = Place.At(24, 24), Gap = Theme.WideGap, AlignChildren = Align.Start, Children = windows };

    /// <summary>
    /// The fixed height makes the windows of a desk line up. All blocks go into one growing column,
    /// so a block with Grow or a Spacer can take up the height that is left.
    /// </summary>
    static WindowFrame Frame(string title, float width, params Element[] blocks) =>
        new(title) { Size = (width, 624), Closed = static () => { }, Children = [Blocks(blocks)] };

    static Column Blocks(params Element[] blocks) => new() { Gap = Theme.WideGap, Grow = 1, Children = blocks };
    static Row Panes(params Element[] panes) => new() { Gap = Theme.Margin, Grow = 1, AlignChildren = Align.Stretch, Children = panes };
    static Button Primary(string text) => new(text) { Kind = ButtonKind.Primary };
    /// <summary>
    /// Without an amount held, the default is the largest long, which no price can exceed. Pass a
    /// smaller one to show a price that the player cannot pay, such as 5,000,000 with 12 held.
    /// </summary>
    static UICurrency Price(long price, long held = long.MaxValue) => new UICurrency().SetPrice(Item.Coins, price, held);

    /// <summary>
    /// Fills the rows and returns them with their own type, so that a call can stand within a
    /// layout. The first number after the rows is the index to choose, and the models follow it;
    /// take care when the models are numbers too.
    /// </summary>
    static TRows Filled<TRows, TModel>(TRows rows, int chosen, params TModel[] models) where TRows : Rows<TModel>
    {
        rows.Fill(models);
        // A negative index chooses nothing. Any other must be below the number of models, or the
        // array access throws, as it does for 0 without models. Selecting comes after Fill, which
        // brings in the model to select.
        if (chosen >= 0) rows.Select(models[chosen]);
        return rows;
    }

    /// <summary>
    /// Derives the whole look from the level. Level 0 is grey without a number, 7 shows a plain
    /// "7", and from 10 on the number and the edge turn amber.
    /// </summary>
    static Slot Skill(int id, int level = 0)
    {
        var isMastered = level >= 10;
        var slot = new Slot(48) { IsSkill = true, Count = level == 0 ? "" : $"{level}", IsGrey = level == 0, Edge = isMastered ? Theme.AmberLow : default };
        slot.CountColor = isMastered ? Theme.Amber : Theme.Bone;
        slot.Art.SetSkillIcon(id);
        return slot;
    }

    /// <summary>
    /// Combines the equipment, an item's details and a rebirth form. It also serves Figure, which
    /// puts the same row into the 3D world, so a change here shows in both samples.
    /// </summary>
    [Gallery]
    static Row Character()
    {
        var figure = new CharacterPreview { Grow = 1, Title = { Text = "Ysmera" } };
        figure.ShowOwn();
        var bag = new StorageView { BuyClicked = static _ => { }, CoinsClicked = static () => { }, SortClicked = static () => { } };
        bag.Coins.SetValue(1_284_060);
        var filter = new UIAuctionHouseSearchEquipment { Value = true };
        filter.SetData(Sword.Id, Sword.Id, LanguageFile.ItemName);
        var levels = new UISliderRange("Level");
        // The selection of 4 to 11 lies inside the range of 0 to 15, so both of its ends stand
        // clear of the limits.
        levels.SetValueRange(0, 15);
        levels.SetValues(4, 11);
        // Both sides have six signs, so the two columns beside the figure are equally high.
        // Earrings and rings appear twice because each has two slots.
        Icon[] left = [Icon.Helm, Icon.Armour, Icon.Gloves, Icon.Pants, Icon.Boot, Icon.Wings];
        Icon[] right = [Icon.Amulet, Icon.Earrings, Icon.Earrings, Icon.Ring, Icon.Ring, Icon.StarDisc];
        // The figure grows into the width that the two columns of slots leave.
        var doll = new Row { Grow = 1, Height = 390, Gap = Theme.WideGap, AlignChildren = Align.Stretch, Children = [Slots(left), figure, Slots(right)] };
        return Desk(
            Frame("Character", 732, new Tabs("Equipment", "Tovras", "Stats") { Selected = 0 }, Panes(doll, bag)),
            Frame("Item", 360,
                new ItemBanner().Show(Sword, "Two-handed sword"),
                new Column
                {
                    Grow = 1,
                    Children =
                    [
                        new StatRow("Attack", "1.214 to 1.460"),
                        new StatRow("Speed", "32"),
                        new Divider(),
                        new StatRow("Needs strength", "2.100") { Color = Theme.Bad },
                    ],
                },
                filter,
                levels,
                new StatRow("Sells for", Price(412_000)),
                new Footer(new Button("Cancel"), Primary("Equip")) { HasEqualWidths = true }),
            Frame("Rebirth", 360,
                new ItemRow(Potions, "20 in the stack"),
                new StatRow("Take off", new NumberInput { Value = 12 }),
                new StatRow("Coins", Price(5_000_000, held: 12)),
                new SectionHead("Rewards", new Pips(2)),
                new Row { Gap = Theme.Gap, Children = [new RewardStrip(Chest, Potions, Wings), new RewardStrip(Jewel, Pearl) { IsClaimed = true }] },
                new ChanceBar().Show(85),
                new ScrollView
                {
                    Grow = 1, IsStriped = true, Children = [.. Enumerable.Range(1, 9).Select(static i => new StatRow("Critical hits", $"{i * 4} %"))],
                }));

        // Makes slots without an item, which have just the sign of what belongs there.
        static Column Slots(Icon[] icons) => new() { Gap = Theme.Gap, Children = [.. icons.Select(static icon => new UIItemSlot { Sign = icon })] };
    }

    /// <summary>The character sample with its 3D figure, which only a native window draws.</summary>
    [Gallery(World = true)]
    static void Figure(GameDriver driver)
    {
        // Adds the row to the root itself and returns nothing, so the gallery shows the whole
        // screen instead of a single element.
        Game.Root.Add(Character());
        // Runs ten frames of 0.1 seconds, as Step splits longer times, so the figure has game time
        // to appear.
        driver.Step(1);
    }

    /// <summary>
    /// Shows crafting from start to end: the mix with its materials, the choice of an item, and the
    /// result. The materials cover a first number below the second, one above it, and an empty
    /// slot.
    /// </summary>
    [Gallery]
    static Row Crafts()
    {
        var terms = new CraftingFooter("Mix", static () => { }) { Points = 40, Amount = { Visible = true } };
        terms.Chance.Show(50, 5);
        terms.ShowPrice(1_000_000);
        var kinds = new SideList<(Icon Icon, string Name)>(static kind => new ListRow(kind.Name) { Icon = kind.Icon }) { Chosen = static _ => { } };
        kinds.Fill([(Icon.ArrowUp, "Level"), (Icon.Plus, "Option"), (Icon.Note, "Harmony"), (Icon.Daggers, "PvP option")]);
        // Nothing was chosen before, so this takes the first kind, Level. It has to follow Fill,
        // which supplies the kinds.
        kinds.SelectCurrentOrFirst();
        // Covers the states of a socket around the ring: filled, empty and selected, and locked.
        UIItemSlot[] sockets =
        [
            new(new Item(6365)), new(new Item(6375)), new() { Sign = Icon.Gem, IsSelected = true }, new() { Sign = Icon.Lock }, new(new Item(6395)),
        ];
        return Desk(
            Frame("Mix", 732, Panes(kinds, Blocks(
                new Stage(new Label("Wings of the Gull") { Look = Look.Name }, new UIItemSlot(Wings, 84), new Pips(11, 15))
                {
                    // The glow has the same color as the rarity of Wings, the item on this stage;
                    // change both together.
                    Height = 219, Glow = Theme.Legendary,
                },
                new SectionHead("Materials"),
                new Row { Gap = Theme.Gap, Children = [new MaterialSlot().Show(Jewel, 4, 6), new MaterialSlot().Show(Pearl, 2, 1), new MaterialSlot()] },
                new Spacer(),
                terms))),
            Frame("Choose an item", 360,
                new Card(new Remark(Icon.Info, "An excellent item of level 4 or higher.") { Sign = { Color = Theme.Amber } }),
                Filled(
                    new Rows<Item>(static item => new ItemRow(item) { HasCheckBox = true }) { Grow = 1, Chosen = static _ => { } },
                    1,
                    Sword,
                    Wings,
                    Pearl,
                    Potions),
                new Footer(Primary("Choose")) { HasEqualWidths = true }),
            Frame("Success", 384,
                new Stage(new UIItemSlot(Wings, 84), new Label("Gull Wings") { Look = Look.Name.In(Theme.Legendary) }) { HasRays = true, Height = 186 },
                new Stage(new SocketRing(new UIItemSlot(new(6344, rarity: Theme.Socket, level: 3), 72), sockets)) { Grow = 1, Glow = Theme.Ancient }));
    }

    [Gallery]
    static Row Quests()
    {
        // Put places a slot by column and row. Columns 4 and 7 stay empty, which leaves longer
        // links there.
        var tree = new TreeLayout(new(72, 63));
        Slot[] nodes =
        [
            tree.Put(Skill(1, level: 10), 0, 1), tree.Put(Skill(2, level: 20), 1, 1), tree.Put(Skill(3, level: 12), 2, 0),
            tree.Put(Skill(4, level: 7), 3, 1), tree.Put(Skill(5), 5, 1), tree.Put(Skill(6), 6, 2), tree.Put(Skill(7), 8, 1),
        ];
        // The pairs are indices into nodes, so keep its order. A link is lit when it starts at
        // nodes 0 to 2, whose levels of 10, 20 and 12 count as mastered in Skill. Node 3 has level
        // 7, so its link and those after it stay dark.
        foreach (var (from, to) in new[] { (0, 1), (1, 2), (1, 3), (3, 4), (4, 5), (4, 6) }) tree.Link(nodes[from], nodes[to], isLit: from < 3);
        // Each row made by head.Row below needs its five values in the order of these columns.
        var head = new TableHead(
            new("Day", IsSortable: true), new("Level", 90, IsNumber: true), new("Damage", 150, IsNumber: true, IsSortable: true), new("Kills", 120, IsNumber: true),
            new("Experience", 150, IsNumber: true));
        // One value for each of the 18 days in the table. The two zeros let the graph show days
        // without damage; the others are multiplied by a million when the graph is filled, so 41
        // becomes 41,000,000.
        long[] millions = [41, 48, 44, 58, 52, 0, 63, 71, 66, 74, 69, 82, 78, 0, 85, 91, 80, 94];
        // Marks the day column as sorted, newest first. The list does not exist yet, so its rows
        // are not sorted by this; Reverse below puts day 18 on top to match.
        head.SetOrder(0, isDescending: true);
        // Makes a row from the day alone: day 18 gives level 214 and day 1 gives 197, while the
        // other columns repeat fixed texts.
        var days = new VirtualList<int>(day => head.Row($"{day} March", 196 + day, "94.128.780", "4.418", "29.279.120"))
        {
            Grow = 1, RowHeight = 30, IsStriped = true,
        };
        days.Fill(Enumerable.Range(1, 18).Reverse());
        return Desk(
            Frame("Dailies", 732,
                tree,
                new SectionHead("To do", new Chip("In progress", icon: Icon.Hourglass), new Chip("Accepted", Theme.Good, Icon.Check)),
                Task("Defeat 200 monsters", 200, 200), Task("Upgrade an item three times", 1, 3),
                new Spacer(),
                new Footer(new Remark(Icon.Clock, "New quests in <b>6 h</b>"), new Pager { Grow = 1, Pages = 20, Page = 7 }, Primary("Claim all"))),
            Frame("Hunting log", 1104,
                new Tabs
                {
                    Children =
                    [
                        new Tab("Damage") { Icon = Icon.Sword, Value = true },
                        new Tab("Healing") { Icon = Icon.Heart },
                        new Tab("Kills") { Count = 2 },
                    ],
                },
                new LineGraph().Show(millions.Select(static m => m * 1_000_000), 31),
                new Column { Grow = 1, Children = [head, days] }));

        // One comparison drives both the button and the highlight of the card, so they agree: 200
        // of 200 can be claimed, 1 of 3 cannot. Only an exact match counts as done.
        static Card Task(string name, int done, int needed) => new(new Row
        {
            Gap = Theme.WideGap,
            Children =
            [
                new Showpiece(48, new Item(8710)) { Color = default },
                new Progress(name, 9) { Grow = 1 }.Show(done, needed),
                new RewardStrip(Item.Coins, Potions),
                new Button("Claim") { Interactable = done == needed },
            ],
        })
        { IsClaimable = done == needed };
    }
}
