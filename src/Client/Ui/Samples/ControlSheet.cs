/*
 * Lays out samples of the controls at fixed positions in four columns. Layout pairs each heading
 * with a sample from one of the builder methods, and At gives both their place and, where none is
 * set, their width. Some builders make whole examples, such as a guild window, from sample data
 * written here. Once the sheet starts, OnStart focuses the text field that Fields stored while
 * Layout ran.
 */
namespace Talveria.Client.Ui;

/// <summary>Every control in each of its states on one screen, for visual checks.</summary>
public sealed partial class ControlSheet : Composite
{
    TextField _focused = null!;

    /// <summary>
    /// Needs Layout to have run, because Fields sets _focused; before that it is null.
    /// </summary>
    protected override void OnStart() => _focused.TakeFocus();

    /// <summary>
    /// Columns start at x 42, 510, 978 and 1446, 468 apart: 432 for the content and 36 between. The
    /// last ends at 1878, 42 short of 1920. The y values are typed in, so a sample that grows needs
    /// the ones below it moved by hand.
    /// </summary>
    protected override Element Layout() => new Plate
    {
        Fill = Theme.Hex(0x1A2832),
        FillBottom = Theme.Hex(0x10171F),
        Corner = 0,
        Children =
        [
            Heading(42, 42, "Window", "header 54, tabs and rows 36"), At(42, 84, Guild()),
            Heading(42, 618, "Tooltip", "width 240 to 336"), At(42, 660, Tooltip()),
            Heading(42, 798, "Notification", "stays 5 s"), At(42, 840, Notifications()),

            Heading(510, 42, "Buttons", "36 high, large 48"), At(510, 81, Buttons()),
            Heading(510, 273, "Toggle and check box"), At(510, 315, Toggles()),
            Heading(510, 447, "Slider", "hit area 24"), At(510, 488, Slider()),
            Heading(510, 567, "Range slider"), At(510, 608, Range()),
            Heading(510, 687, "Number input"), At(510, 729, Number()),
            Heading(510, 795, "Progress bar", "12 high"), At(510, 836, Progress()),
            Heading(510, 906, "Skill slots", "60, gap 6"), At(510, 948, SkillSlots()),

            Heading(978, 42, "Text field", "36 high"), At(978, 84, Fields()),
            Heading(978, 360, "Drop-down", "rows 36"), At(978, 402, DropDowns()),
            Heading(978, 716, "Type"), At(978, 757, Types()),

            Heading(1446, 42, "Item slots", "60, gap 6"), At(1446, 84, ItemSlots()),
            Heading(1446, 294, "Spinner", "900 ms a turn"), At(1446, 336, Spinners()),
            Heading(1446, 420, "Empty state"), At(1446, 462, Empty()),
            Heading(1446, 734, "Palette"), At(1446, 776, Palette()),
        ],
    };

    static Element At(float x, float y, Element element)
    {
        element.Place = Place.At(x, y);
        // NaN means that no width was set. Such an element gets the column's 432, while one with
        // its own width keeps it.
        if (float.IsNaN(element.Width)) element.Width = 432;
        return element;
    }

    /// <summary>
    /// The pair has no width of its own, so At makes it 432 and the measure ends at the column's
    /// right edge.
    /// </summary>
    static Element Heading(float x, float y, string name, string measure = "") =>
        At(x, y, Pair(new Label(name) { Look = Look.Name }, new Label(measure) { Look = Look.Hint }));

    static Row Pair(Element left, Element right) => new() { Spread = Spread.Between, Children = [left, right] };

    static Element Guild()
    {
        (string, string, string, int)[] members =
        [
            ("Odrec", "Master", "Low Mooring", 221), ("Ysmera", "Captain", "Ribwater", 214), ("Corrin", "Captain", "Ribwater", 187),
            ("Maedra", "Member", "The Dry Light", 163), ("Tolvar", "Member", "Saltgate", 142), ("Ilvane", "Member", "Low Mooring", 96),
            ("Brenna", "Recruit", "Saltgate", 58), ("Sefton", "Recruit", "Saltgate", 37), ("Senara", "Recruit", "Low Mooring", 22),
            ("Pell", "Recruit", "Ribwater", 20), ("Osk", "Recruit", "Ribwater", 14), ("Anselm", "Recruit", "Saltgate", 9),
        ];
        // Corrin's hover and Ysmera's Value are found by name, so renaming a member in the array
        // above loses that state.
        var rows = new Rows<(string Name, string Rank, string Map, int Level)>(static member => new ListRow
        {
            ShownAs = member.Name == "Corrin" ? ControlState.Hovered : ControlState.Normal,
            Value = member.Name == "Ysmera",
            Children =
            [
                new Row
                {
                    // Fixed widths of 96 and 90 align name and rank across the rows; the map takes
                    // what is left, which moves the level to the right edge.
                    Children =
                    [
                        new Label(member.Name) { Look = Look.Value, Width = 96, Lines = 1 },
                        new Label(member.Rank) { Look = Look.Quiet, Width = 90, Lines = 1 },
                        new Label(member.Map) { Look = Look.Quiet, Grow = 1, Lines = 1 },
                        new Label(member.Level.ToString()) { Look = Look.Value },
                    ],
                },
            ],
        });
        rows.Fill(members);
        return new WindowFrame("Guild")
        {
            Size = (432, 504),
            Closed = static () => { },
            Children =
            [
                new Column
                {
                    // The sheet's heading gives rows as 36 high, so 12 members need at least 432
                    // in a view of 324, and the list scrolls. The pager's 4 pages are set apart
                    // from this data.
                    Gap = 9,
                    Children =
                    [
                        new Tabs("Members", "Alliance", "Vault", "Log") { Selected = 0 },
                        new ScrollView { Height = 324, ScrollBarSpace = 15, Children = [rows] },
                        new Pager { Pages = 4, Page = 2 },
                    ],
                },
            ],
        };
    }

    /// <summary>
    /// With the slot at the 60 that the Item slots heading gives, 60 + 18 + 336 makes 414, which
    /// fits the column's 432.
    /// </summary>
    static Element Tooltip() => new Row
    {
        Gap = 18,
        AlignChildren = Align.Start,
        Children =
        [
            new Slot { Sprite = Item(5, 0), Rarity = Theme.Socket, CornerText = "+7", ShownAs = ControlState.Hovered },
            new TooltipFrame
            {
                Width = 336,
                Children =
                [
                    new Label("Tidewatch Staff +7") { Look = Look.Name.In(Theme.Socket) },
                    new Label("Socket staff") { Look = Look.Quiet },
                    new Spacer(6),
                    new Label("Magic damage +12 %") { Color = Theme.Option },
                ],
            },
        ],
    };

    static Element Notifications()
    {
        // Built from a plain Plate, not from the NotificationPlate that UIPopUpNotification shows,
        // so a change to that one does not appear here.
        static Element Note(Icon icon, Color color, string title, string text) => new Plate
        {
            Height = 68,
            Fill = Theme.InkHigh,
            FillBottom = Theme.Ink,
            Border = Theme.Line,
            Corner = Theme.WindowCorner,
            Shadow = Shadow.Medium,
            Padding = (15, 12),
            Children =
            [
                new Row
                {
                    Gap = 12,
                    Children =
                    [
                        new Glyph(icon) { Color = color },
                        new Column { Grow = 1, Children = [new Label(title) { Look = Look.Value }, new Label(text) { Look = Look.Quiet }] },
                        new Button(Icon.Close) { Size = (18, 18), IconSize = 15 },
                    ],
                },
            ],
        };
        // Two notes of 68 and a gap of 9 take 145, so from y 840 they end at 985.
        return new Column
        {
            Gap = 9,
            Children =
            [
                Note(Icon.Mail, Theme.Amber, "A letter from Corrin", "With it came 12.000 coins."),
                Note(Icon.Warn, Theme.Bad, "Your bag is full", "Two items were left on the ground."),
            ],
        };
    }
}
