/*
 * Builds small screens of widgets in chosen states, from fixed values and partly from items in the
 * player's inventory. The methods marked Gallery each return the element to look at, and the
 * unmarked ones are helpers: Sheet lays out most samples, while Name and Speech make the parts of
 * NamePlates. State is set through the widgets' own setters, mostly before they are placed in a
 * parent. ToolTip works differently, as it puts a slot on the live screen and moves the pointer
 * there. Amounts and ToolTip need a fitting item in the inventory and throw without one, whereas
 * SlotStates makes do with fewer items.
 */
using Talveria.Client.Combat;
using Talveria.Client.Items;
using Talveria.Client.World;

namespace Talveria.Client.Ui;

/// <summary>Samples of single widgets.</summary>
static class Samples
{
    /// <summary>
    /// All children share one column, so a sample that wants widgets side by side passes a Row as a
    /// single child.
    /// </summary>
    static Plate Sheet(params Element[] children) => new()
    {
        Place = Place.At(48, 48),
        Padding = 36,
        Fill = Theme.InkHigh,
        FillBottom = Theme.Ink,
        Corner = Theme.WindowCorner,
        Children = [new Column { Gap = 18, AlignChildren = Align.Start, Children = children }],
    };

    /// <summary>The background is bright, like most of the terrain behind name plates.</summary>
    [Gallery]
    static Plate NamePlates() => new()
    {
        Place = Place.At(48, 48),
        Size = (900, 240),
        Fill = Theme.Hex(0x8D9A63),
        FillBottom = Theme.Hex(0xB89A72),
        Children =
        [
            Name(24, "Sailback Hound", 44, static plate => plate.SetElementalAttribute(ElementAttributeType.WATER)),
            Name(204, "Maedra", 100, static plate =>
            {
                // The emblem set below has 64 bytes, eight rows of eight: i % 8 is the column and
                // i / 8 the row. Byte 9 (column 1, row 1) and byte 14 (column 6, row 1) lie on the
                // diagonals and get 4; byte 10 gets 3.
                plate.SetNameColor((Theme.PartyName, Theme.PartyName));
                // Both diagonals of the emblem differ from its background.
                plate.SetTeam(Theme.GuildLine, "Saltgate Watch",
                    [.. Enumerable.Range(0, 64).Select(static i => (byte)(i % 8 == i / 8 || i % 8 == 7 - i / 8 ? 4 : 3))]);
            }),
            Name(384, "Brenna", 0, static plate => plate.SetQuestMarkerState(true)),
            Name(564, "Odrec", 0, static _ => { }),
            Speech(465, 0, "The bridge is out. Take the lower road, and keep your lamp lit."),
        ],
    };

    static NamePlate Name(float x, string name, byte health, Action<Name3D> adjust)
    {
        var plate = new Node(name).Add(new Name3D());
        plate.SetName(name);
        plate.SetDisplayName(true);
        plate.SetHP(health);
        // A health of 0 means a plate without a health display, as for Brenna and Odrec; 44 and
        // 100 show one.
        plate.SetDisplayHP(health > 0);
        // Runs last, so a caller can override anything set above.
        adjust(plate);
        return new(plate) { Place = Place.At(x, 60), Offset = default };
    }

    static NamePlate.SpeechBubble Speech(float x, float y, string text)
    {
        var speech = new NamePlate.SpeechBubble { Place = Place.At(x, y), Offset = default };
        speech.Say(text);
        return speech;
    }

    [Gallery]
    static Plate SlotStates()
    {
        var items = InventoryManager.Instance.GetItems().Values.Take(6).ToArray();
        // ToArray is needed here: a lazy Select would make new slots each time it is read, and the
        // marks set below would be lost on slots that are never shown.
        var slots = items.Select(static item =>
        {
            var slot = new UIItemSlot();
            slot.Assign(item);
            return slot;
        }).ToArray();
        var marks = new[] { SlotMarks.New, SlotMarks.Padlock, SlotMarks.Clock | SlotMarks.Padlock, SlotMarks.Broken };
        // Bounded by both arrays: with two items only the first two marks are used, and the checks
        // below skip slots 4 and 5.
        for (var i = 0; i < Math.Min(marks.Length, slots.Length); i++) slots[i].Marks = marks[i];
        if (slots.Length > 4) slots[4].SetElementalAttribute(ElementAttributeType.FIRE);
        if (slots.Length > 5) slots[5].SetBusy(true);

        var skills = new UISpellSlot[5];
        for (var i = 0; i < skills.Length; i++)
        {
            skills[i] = new() { CornerText = $"{i + 1}" };
            // The fifth slot stays empty but keeps its corner text. The others get ids 1 to 4 with
            // levels 0 to 3.
            if (i < 4) skills[i].Assign(new Skill { Id = (ushort)(i + 1) }.AddChainedValue(SkillChainedId.LEVEL, i));
        }
        skills[1].IsSelected = true;
        // Starts 3 before now and ends 8 after it, so the slot appears partway through, with 3 of
        // 11 gone.
        skills[2].StartCooldown(Game.Clock.Now - 3, Game.Clock.Now + 8);
        skills[3].IsGrey = true;
        return Sheet(new Row { Gap = 6, Children = [.. slots, new UIItemSlot { Sign = Icon.Helm }] }, new Row { Gap = 6, Children = skills });
    }

    [Gallery]
    static Element ToolTip(GameDriver driver)
    {
        // The slot has to be on the screen before the pointer can hover over it.
        var slot = Game.Root.Add(new UIItemSlot { Place = Place.At(48, 48) });
        slot.Assign(InventoryManager.Instance.GetItems().Values.First(static item => item.Level > 0));
        driver.Hover(slot);
        // The tooltip is not a child of the slot; its frame is looked up below Game.Persistent.
        return Game.Persistent.GetBelow<TooltipFrame>()!;
    }

    [Gallery]
    static Plate Choices()
    {
        var level = new UISliderRange("Item level") { Min = 1, Max = 400, Width = 420 };
        level.SetValues(120, 210);
        var step = new UISlider("Quality") { Names = ["Low", "Medium", "High"], Width = 420 };
        // An index into Names, counted from 0, so this picks "Medium".
        step.SetSilently(1);
        return Sheet(
            level,
            step,
            new UISwitchSelect { Options = ["All classes", "Knight", "Archer"], Width = 420 },
            new UIDynamicGrid(4, 2) { Size = (420, 84), Gap = Theme.Gap, Children = [.. Enumerable.Range(1, 8).Select(static day => new Button($"{day}"))] },
            new TabPages(("Members", new Label("Odrec, Ysmera, Corrin")), ("Alliance", new Label("The Dry Light"))) { Width = 420 });
    }

    [Gallery]
    static Plate Amounts()
    {
        // One stackable item serves as the currency of both amounts; First throws if the inventory
        // has none.
        var coins = InventoryManager.Instance.GetItems().Values.First(static item => item.IsStackable);
        var money = new UICurrency();
        var price = new UICurrency { HasEffect = false };
        money.SetCurrency(coins);
        money.SetValue(1_284_060);
        price.SetCurrency(coins);
        price.SetValue(342, 1000);
        var potion = new UISelectFieldItem { Width = 420 };
        potion.SetData([.. InventoryManager.Instance.GetItems().Values.Where(static item => item.IsStackable)]);
        // The Max of the number input is above 4,294,967,295, so it shows that amounts beyond 32
        // bits fit.
        return Sheet(
            new Row { Gap = 36, Children = [money, price] },
            new NumberInput { Max = 5_000_000_000, Value = 1_284_060, FieldWidth = 144 },
            potion,
            potion.List(1),
            new UINumericPad());
    }

    [Gallery]
    static Plate Motions()
    {
        // Toggle and check box both start on, so the chain built below begins with the check box
        // shown and the Invite button enabled.
        var toggle = new Toggle { Value = true };
        var extra = new CheckBox("Only friends") { Value = true };
        // One instance is used twice: the Map button calls its Toggle, and the plate at the end
        // carries it in With. Separate instances would leave the button without effect on that
        // plate.
        var slide = new UISlide();
        return Sheet(
            new Row
            {
                Gap = 36,
                Children =
                [
                    new Glyph(Icon.Mail, 48) { Color = Theme.Amber, With = [new UIFadeInOut()] },
                    new Glyph(Icon.Star, 48) { Color = Theme.Teal, With = [new UIEffect1()] },
                    new Glyph(Icon.Gear, 48) { With = [new UIImageRotate(90)] },
                    new Glyph(Icon.Down, 48) { With = [new UISinNoise1DEffect()] },
                    new Glyph(Icon.Warn, 48) { Color = Theme.Bad, With = [new UIBlinkingImage()] },
                    new Glyph(Icon.Map, 48) { With = [new UIZoomInOut()] },
                    new Glyph(Icon.Heart, 48) { With = [new UIAnimatedText(60)] },
                ],
            },
            new Stack
            {
                Size = (420, 48),
                Children =
                [
                    new Button("Season pass") { Kind = ButtonKind.Primary, Large = true },
                    new UiShineShaderEffect { Delay = 0.9, Duration = 0.6 },
                ],
            },
            new Row { Gap = 18, Children = [toggle, extra.ShowWith(toggle), new Button("Invite").EnableWith(extra)] },
            new Row
            {
                Gap = 18,
                Children =
                [
                    new UIButtonExtension("Ask again") { DisableTime = 5 },
                    new UiButtonWithPrompt("Leave", "Leave the party?") { Kind = ButtonKind.Danger },
                    new Button("Map") { Clicked = slide.Toggle, With = [new UIOnMouseOverTranslate(6)] },
                ],
            },
            new Plate
            {
                Size = (420, 48), Fill = Theme.Well, Border = Theme.Line, With = [slide],
                Children = [new Label("A panel that slides") { Place = Place.On(Corner.Centre) }],
            });
    }
}
