/*
 * Builds three screens of sample windows from invented data: a shop, social windows and events.
 * Each sample first prepares the widgets that must be filled, selected or changed by index, then
 * nests them in Frame windows and returns them as one Desk row, which Sample.Call hands to the
 * gallery. The samples take no GameDriver, so Call invokes them without arguments. The handlers
 * for choices are empty: what belongs together on a screen, such as a chosen row and its details,
 * is matched by hand in the data.
 */
using Talveria.Client.Items;
using Talveria.Client.World;

namespace Talveria.Client.Ui;

// People, events and the market.
partial class Kit
{
    /// <summary>
    /// The id is cut to a byte, so it has to stay within 0 to 255; the samples pass 0 to 5. The
    /// other values are fixed, so two portraits differ by the id alone.
    /// </summary>
    static CharacterClassData Class(int id) => new((byte)id, ChangeUp: 1, Gender: 0, Version: 1, ModelChangeUp: 1);

    /// <summary>
    /// Puts the price states side by side: reduced from 1200 to 960, plain, too dear because 3000
    /// exceeds the 2340 held, and free but sold out. The held amount repeats the balance of the
    /// purse, so change both together.
    /// </summary>
    [Gallery]
    static Row Shop()
    {
        var purse = new BalanceCard();
        purse.Balance.SetPrice(Jewel, 2340);
        Offer[] offers =
        [
            Large("2 days 4 hours", Chest, Pearl, new(7185)).SetPrice(Jewel, 960, before: 1200),
            Large("", Wings).SetPrice(Jewel, 1500),
            Large("2 / 3 left", new Item(7212, "Feast Mask", Theme.Socket)).SetPrice(Jewel, 3000, held: 2340),
            Large("0 / 1 left", new Item(7168, "First Rations")).SetPrice("Free", Theme.Good),
        ];
        // These three lines address offers by position, so they must move along when an offer is
        // inserted or reordered. Large has already made each star and heart visible; Value turns
        // on just the first star and the second heart.
        offers[0].Star.Value = true;
        offers[1].Heart.Value = true;
        offers[3].IsSoldOut = true;
        // Filled gets five items for eight columns, so the sample shows a row that is not full,
        // with its first item chosen.
        var small = new Rows<Item>(static item => new Offer { Line = "3 / 10" }.Show(item).SetPrice(Jewel, 40))
        {
            Columns = 8, Gap = Theme.Gap, Chosen = static _ => { },
        };
        var sections = Filled(new SideList<string>(static name => new ListRow(name)) { Chosen = static _ => { } }, 0, "Featured", "Bundles", "Potions");
        // Goes in as a ready element and not as a model, because the list's own factory gets just
        // a name and sets no second line. Adding it after Filled has made the rows puts it below
        // them.
        sections.Add(new ListEntry(null, "Lamp Feast", "6 days left"));
        var shop = Frame("Shop", 1290,
            new Row
            {
                Gap = Theme.WideGap,
                Children =
                [
                    new Tabs("Talverians", "Tokens") { Grow = 1, Selected = 0 },
                    purse,
                    new Button(Icon.Cart) { Kind = ButtonKind.Normal, Count = 3 },
                    new Count(12),
                ],
            },
            Panes(sections, Blocks(
                new Poster(new("Feast", Mood.Frost, Skyline.Hull), new(7204), new(7194), new(7214))
                {
                    Height = 153, Title = "The Lamp Feast", Line = "Every top-up brings a fifth more.",
                },
                new Grid { Columns = 4, Gap = Theme.Gap, Children = offers },
                Filled(small, 0, Wings, Sword, Pearl, Chest, Jewel),
                new Pager { Pages = 3 })));
        // Frame gives each window a height of 624, so the taller shop replaces it afterwards. Desk
        // aligns windows at the start instead of stretching them, which keeps such different
        // heights.
        shop.Height = 768;
        return Desk(shop);

        // Takes several items for a bundle, as in the first offer with three. The price is left to
        // the caller, who chains SetPrice onto the returned offer.
        static Offer Large(string line, params Item[] items) =>
            new Offer(isLarge: true) { Line = line, Star = { Visible = true }, Heart = { Visible = true } }.Show(items);
    }

    [Gallery]
    static Row People()
    {
        // Lists the 64 fields of an 8 × 8 emblem row by row: the remainder is the column and the
        // quotient the row. Field 13 is column 5 of row 1 and gets color 3.
        var emblem = GuildEmblemColor.CreateEmblemSprite([.. Enumerable.Range(0, 64).Select(static field => ColorOf(field % 8, field / 8))]);
        var pennant = Emblem.OnPennant(emblem);
        pennant.Place = Place.At(0, -Theme.WideGap);
        string[] names = ["Corrin", "Maedra", "Senara", "Dunmere", "Ilvane", "Brenna"];
        // The model is an index that picks both the name and the class, so the numbers given to
        // Filled must stay within the six names. Indices 0 to 3 are online; 4 and 5 are away, with
        // a grey, dimmed look. In the call of Filled below, the first number, 2, is the chosen
        // index and the rest are models.
        var friends = new Rows<int>(i => new ListEntry(new Portrait(Class(i)), names[i], i < 4 ? "Online" : "Away for 2 hours")
        {
            LineIcon = Icon.Lozenge,
            LineColor = i < 4 ? Theme.Good : Theme.Ash,
            IsDim = i >= 4,
            Right = [new Button(Icon.Chat), new Button(Icon.Mail), new Button(Icon.RemovePerson)],
        })
        { Grow = 1, IsStriped = true, Chosen = static _ => { } };
        return Desk(
            Frame("Guild", 360,
                new Poster(new("Guild", Mood.Dusk, Skyline.Hull)) { Height = 210, Children = [pennant] },
                new Row { Gap = Theme.Gap, Children = [new InfoTile(Icon.Trophy, "Score", "12.480"), new InfoTile(Icon.People, "Members", "34")] },
                new SectionHead("Announcement", new Button(Icon.Pencil)),
                new Card(new Label("Siege sign-up closes at nine. Bring lamp oil for the night watch.")) { Grow = 1 },
                new Tile(new ListEntry(new Emblem(emblem), "Red Claws", "28 members") { Right = [new Remark(Icon.Trophy, "9.310")] })
                {
                    Padding = 3, Value = true,
                }),
            Frame("Friends and mail", 546,
                new Tabs { HasEqualWidths = true, Children = [new Tab("Friends") { Value = true }, new Tab("Requests") { Count = 2 }, new Tab("Blocked")] },
                Filled(friends, 2, 0, 1, 2, 3, 4, 5),
                new Footer(new Button("Applicants") { Count = 3 }, new Button(Icon.AddPerson, "Add friend") { Kind = ButtonKind.Primary })),
            Frame("Party finder", 732,
                Post("Boss hunt", Theme.Bad), Post("Experience", Theme.Excellent),
                new Row
                {
                    Gap = Theme.WideGap,
                    Children =
                    [
                        new Badge(96) { Text = "14" },
                        .. Enumerable.Range(1, 4).Select(static rank => new Badge { Rank = rank }),
                        new Badge { Icon = Icon.Check, Fill = Theme.Good },
                        new Badge(60) { Icon = Icon.Daggers },
                    ],
                },
                new Stage(
                    new Showpiece(84, new Item(7215, rarity: Theme.Upgraded), Item.Coins, Sword),
                    new Label("Victory") { Look = Look.BossName.In(Theme.Excellent) })
                { Height = 162 }));

        // The order of the checks matters: row 5 is color 5 over its full width, even where
        // columns 3 and 4 cross it. Those columns and row 1 form a cross in color 3 on a ground of
        // color 1.
        static byte ColorOf(int column, int row)
        {
            if (row == 5) return 5;
            return (byte)(column is 3 or 4 || row == 1 ? 3 : 1);
        }

        // Shows the states of a party's places in one row: the leader, a member, an open place and
        // a closed one. The places without a member have level 0 and no class. The caller's color
        // marks the kind of party on the stripe.
        static Tile Post(string name, Color color) => new(new Row
        {
            Gap = Theme.Gap,
            Children =
            [
                new Column { Grow = 1, Children = [new Label(name) { Look = Look.Name }, new Label("Ribwater, led by Odrec") { Look = Look.Quiet }] },
                new Portrait(Class(4), 36) { Level = 221, IsLeader = true }, new Portrait(Class(5), 36) { Level = 163 },
                new Portrait(size: 36) { Level = 0 }, new Portrait(size: 36) { Level = 0, IsClosed = true },
                new Spacer(Theme.Gap),
                new Button("Join") { Width = 96 },
            ],
        })
        { Height = 66, Padding = (15, 6, 12, 0), Stripe = color };
    }

    [Gallery]
    static Row Events()
    {
        (string Name, Mood Mood, ushort Item)[] events =
        [
            ("Blood Keep", Mood.Ember, 4),
            ("Devil's Deck", Mood.Gold, 8715),
            ("Chaos Hold", Mood.Storm, 7193),
            ("Ghost Tide", Mood.Tide, 7194),
            ("Pearl Beds", Mood.Frost, 41),
        ];
        // The model is an index into events, so the name, mood and item of a poster come from the
        // same entry. Indices 3 and 4 are dimmed to show that state too.
        var posters = new Rows<int>(i => new Poster(new(events[i].Name, events[i].Mood), new Item(events[i].Item))
        {
            Height = 90, Title = events[i].Name, Line = "In 2 hours", IsDim = i > 2,
        })
        { Width = 264, Gap = Theme.Gap, Chosen = static _ => { } };
        var wheel = new PrizeWheel();
        (Item Item, int Amount)[] prizes =
            [(Wings, 1), (Item.Coins, 50), (Pearl, 3), (new(7185), 5), (Chest, 1), (new(7198), 2), (Jewel, 100), (Potions, 20)];
        // Zip stops at the shorter side, so the number of prizes should match the fields of the
        // wheel: a surplus prize is dropped silently, and a surplus field stays unloaded.
        foreach (var (field, prize) in wheel.Items.Zip(prizes)) field.Load("", prize.Item, prize.Amount);
        // The large poster repeats the name, mood and item of the first event, which is the one
        // chosen in the list. Choosing another index in Filled means changing this poster as well.
        return Desk(
            Frame("Events", 918, Panes(Filled(posters, 0, 0, 1, 2, 3, 4), Blocks(
                new Poster(new("Blood Keep", Mood.Ember, Skyline.Gate), new Item(4))
                {
                    Height = 222, Title = "Blood Keep", Line = "Cross the drawbridge<br>and break the gate.",
                },
                new Row
                {
                    Gap = Theme.Gap,
                    Children =
                    [
                        new InfoTile(Icon.People, "Players", "1 to 10"),
                        new InfoTile(Icon.Handshake, "Party", "Yes"),
                        new InfoTile(Icon.ArrowUp, "Level", "181 to 230"),
                    ],
                },
                new Poster(new("Welcome", Mood.Noon, Skyline.Masts), new Item(7215)) { Grow = 1 },
                new Footer(
                    new UISwitchSelect { Options = ["Tier 3"], Color = Theme.Excellent },
                    new Spacer(),
                    new Button(Icon.Enter, "Enter") { Kind = ButtonKind.Primary, Large = true })))),
            Frame("Wheel of fortune", 732, Panes(wheel, new Stack { Grow = 1, Children = [new Rays(Theme.Amber)] })));
    }
}
