/*
 * Builds the samples that the sheet's Layout places, one method for each group of controls. The
 * states are forced through properties such as ShownAs, IsGrey or Error, so nothing has to be
 * clicked to see them. Captions and numbers beside the controls are literals, apart from the
 * colour codes in Palette. Item and Skill supply the pictures and may return null, in which case
 * the slot has none.
 */
namespace Talveria.Client.Ui;

partial class ControlSheet
{
    static Element Buttons()
    {
        var grid = new Grid { Columns = 4, Gaps = (12, 12) };
        // Cells are added in reading order: 4 headings, then 3 kinds with 4 states each, 16 in
        // all. The headings and the states are separate arrays, so both must keep the same order.
        foreach (var state in new[] { "Normal", "Hover", "Pressed", "Disabled" })
            grid.Add(new Label(state) { Look = Look.Quiet, TextAlign = Align.Centre, Height = 18 });
        foreach (var (kind, text) in new[] { (ButtonKind.Normal, "Trade"), (ButtonKind.Primary, "Accept"), (ButtonKind.Danger, "Leave") })
            foreach (var state in new[] { ControlState.Normal, ControlState.Hovered, ControlState.Pressed, ControlState.Disabled })
                grid.Add(new Button(text) { Kind = kind, ShownAs = state });
        return grid;
    }

    static Element Toggles()
    {
        // One flag, usable, switches the whole row through Interactable and also picks the label's
        // colour, which keeps the two in step.
        static Row Line(string name, bool on, string box, bool ticked, bool usable = true) => new()
        {
            Interactable = usable,
            Children =
            [
                new Label(name) { Width = 156, Color = usable ? Theme.Bone : Theme.Smoke.Fade(.6f) },
                new Toggle { Value = on },
                new Spacer(24),
                new CheckBox(box) { Value = ticked },
            ],
        };
        return new Column
        {
            Gap = 15,
            Children =
            [
                Line("Show names", true, "Auto-loot", true),
                Line("Show guilds", false, "Lock the action bar", false),
                Line("Vertical sync", false, "Hardware pointer", false, usable: false),
            ],
        };
    }

    /// <summary>
    /// Puts name and value on one line above the control. The value is only text, so a new setting
    /// on the control does not change it.
    /// </summary>
    static Element Named(string name, string value, Element control, float gap = 3) =>
        new Column { Gap = gap, Children = [Pair(new Label(name), new Label(value) { Look = Look.Value }), control] };

    static Element Slider() => Named("Music", "64 %", new Slider { Value = .64f });

    static Element Range()
    {
        var slider = new RangeSlider { Max = 300 };
        slider.SetSilently(90, 222);
        return Named("Item level", "120 to 210", slider);
    }

    static Element Number() => new Row { Gap = 24, Children = [new NumberInput { Max = 84, Value = 12 }, new Label("of 84 potions") { Look = Look.Quiet }] };

    static Element Progress()
    {
        var bar = new Bar(BarFill.Progress);
        bar.SetAtOnce(.63f);
        return Named("Loading Ribwater", "63 %", bar, 6);
    }

    static Element SkillSlots()
    {
        var cooling = new Slot { IsSkill = true, Sprite = Skill(74), CornerText = "3" };
        cooling.CoolDown(6.9, 11);
        // Within this method the local function hides the class's Named, even though their
        // parameters differ.
        static Element Named(Slot slot, string state) =>
            new Column { AlignChildren = Align.Centre, Gap = 6, Children = [slot, new Label(state) { Look = Look.Quiet }] };
        return new Row
        {
            Spread = Spread.Between,
            Children =
            [
                Named(new Slot { IsSkill = true, Sprite = Skill(23), CornerText = "1" }, "Ready"),
                Named(new Slot { IsSkill = true, Sprite = Skill(4), CornerText = "2", IsSelected = true }, "In use"),
                Named(cooling, "Cooling"),
                Named(new Slot { IsSkill = true, Sprite = Skill(7), CornerText = "4", IsGrey = true }, "No mana"),
                Named(new Slot { IsSkill = true, CornerText = "5" }, "Empty"),
            ],
        };
    }

    /// <summary>
    /// Not static, because it sets _focused while it builds the second field. The third field's
    /// error is set directly, not found by a check: "Ys" has 2 letters, under the 4 that the
    /// message asks for.
    /// </summary>
    Element Fields() => new Column
    {
        Gap = 15,
        Children =
        [
            new TextField("Character name") { Placeholder = "4 to 10 letters" },
            _focused = new TextField("Character name") { Text = "Ysmera" },
            new TextField("Character name") { Text = "Ys", Error = "The name needs at least 4 letters." },
        ],
    };

    static Element DropDowns()
    {
        // These options serve both samples. The list comes from the second one and is laid out
        // below it as a normal child, so it shows without a click.
        Caption[] classes = ["All classes", "Knight", "Archer", "Wizard", "Duelist"];
        var open = new DropDown { Options = classes, Selected = 1, ShownAs = ControlState.Hovered };
        return new Column { Gap = 15, Children = [new DropDown { Options = classes }, new Column { Gap = 3, Children = [open, open.List(2)] }] };
    }

    static Element Types()
    {
        // The left text is drawn in the look itself, but the font name on the right is typed in
        // and does not follow a change of the look.
        static Element Line(string text, Look look, string name) => Pair(new Label(text) { Look = look }, new Label(name) { Look = Look.Hint });
        return new Column
        {
            Gap = 6,
            Children =
            [
                Line("Ysmera", Look.StageName, "EB Garamond 48"), Line("Window title", Look.Title, "EB Garamond 27"),
                Line("Item and quest name", Look.Name, "EB Garamond 24"),
                Line("48,210", Look.Large, "Lato Bold 21"), Line("Button and value", Look.Value, "Lato Bold 15"),
                Line("Running text and labels", Look.Text, "Lato Regular 15"),
            ],
        };
    }

    static Element ItemSlots()
    {
        // Common and Disabled colour only the name: their slot gets the default rarity. Ancient,
        // for example, passes its colour to both. This also covers the empty slot, which uses the
        // Disabled colour and null art.
        static Element Named(string name, Color color, Sprite? art, bool dim = false) => new Column
        {
            AlignChildren = Align.Start,
            Gap = 3,
            Children =
            [
                new Slot { Sprite = art, Rarity = color == Theme.Common || color == Theme.Disabled ? default : color, IsDim = dim },
                new Label(name) { Color = color },
            ],
        };
        return new Grid
        {
            Columns = 4,
            Gap = 12,
            Children =
            [
                Named("Common", Theme.Common, Item(1, 4)), Named("Option", Theme.Option, Item(4, 0)),
                Named("Excellent", Theme.Excellent, Item(7, 3)), Named("Ancient", Theme.Ancient, Item(13, 4)),
                Named("Legendary", Theme.Legendary, Item(12, 8)), Named("Socket", Theme.Socket, Item(5, 0)),
                Named("Disabled", Theme.Disabled, Item(0, 0), true), Named("Empty", Theme.Disabled, null),
            ],
        };
    }

    static Element Spinners() =>
        new Row { Gap = 36, Children = [new Spinner(54), new Spinner(), new Spinner(24), new Label("Connecting") { Look = Look.Quiet }] };

    /// <summary>
    /// At 462 on the sheet, a height of 241 ends at 703, which leaves 31 above the Palette heading
    /// at 734.
    /// </summary>
    static Element Empty() => new Plate
    {
        Height = 241,
        Corner = Theme.WindowCorner,
        Border = Theme.Line,
        Children = [new EmptyState(Icon.Mail, "No letters", "Letters from friends and traders arrive here.", new Button("Write a letter"))],
    };

    static Element Palette()
    {
        // The code under the name is made from the colour, so it follows the theme. The border
        // depends on the name "Ink", so renaming that patch removes it.
        static Element Patch(string name, Color color) => new Column
        {
            Children =
            [
                new Plate { Height = 48, Fill = color, Border = name == "Ink" ? Theme.Line.Fade(.5f) : default },
                new Spacer(2),
                new Label(name),
                new Label($"#{color.RgbHex}") { Look = Look.Hint },
            ],
        };
        return new Grid
        {
            Columns = 4,
            Gap = 12,
            Children =
            [
                Patch("Ink", Theme.Ink), Patch("Slate", Theme.SlateHigh), Patch("Line", Theme.LineHigh), Patch("Bone", Theme.Bone),
                Patch("Amber", Theme.Amber), Patch("Teal", Theme.Teal), Patch("Threat", Theme.Threat), Patch("Health", Theme.Hex(0xCF5340)),
            ],
        };
    }
}
