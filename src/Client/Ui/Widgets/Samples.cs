/*
 * Builds ready-made examples of name plates, the inventory window and item and skill slots for the
 * gallery. Each method marked for the gallery takes no arguments and returns a placed element,
 * while Sheet and Name do the shared framing and setup. Names and skills are made up here, but the
 * item slots take their items from InventoryManager, so how many appear depends on what it holds
 * at that moment.
 */
using Talveria.Client.Combat;
using Talveria.Client.Foundation;
using Talveria.Client.Items;
using Talveria.Client.World;
using Talveria.Engine;

namespace Talveria.Client.Ui;

/// <summary>The game's own widgets for the gallery, with something in them.</summary>
static class Samples
{
    static Plate Sheet(params Element[] children) => new()
    {
        Place = Place.At(48, 48),
        Padding = 36,
        Fill = Theme.InkHigh,
        FillBottom = Theme.Ink,
        Corner = Theme.WindowCorner,
        Children = [new Column { Gap = 18, AlignChildren = Align.Start, Children = children }],
    };

    /// <summary>Names stand on bright ground, so they are looked at there.</summary>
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
                plate.SetNameColor((Theme.PartyName, Theme.PartyName));
                // The 64 bytes form an 8 by 8 grid, with i % 8 as column and i / 8 as row. Both
                // diagonals get 4 and the rest 3: index 14 is column 6 of row 1, and 6 == 7 - 1,
                // so it gets 4.
                plate.SetTeam(Theme.GuildLine, "Saltgate Watch", [.. Enumerable.Range(0, 64).Select(static i => (byte)(i % 8 == i / 8 || i % 8 == 7 - i / 8 ? 4 : 3))]);
            }),
            Name(384, "Brenna", 0, static plate => plate.SetQuestMarkerState(true)),
            Name(564, "Odrec", 0, static plate => plate.SetDialog("The bridge is out. Take the lower road, and keep your lamp lit.", 0)),
        ],
    };

    static NamePlate Name(float x, string name, byte health, Action<Name3D> say)
    {
        var plate = new Name3D();
        plate.SetName(name);
        plate.SetDisplayName(true);
        plate.SetHP(health);
        // A health of 0 means that no health is displayed, as for Brenna and Odrec.
        plate.SetDisplayHP(health > 0);
        // Runs after the common setup, so that setup cannot overwrite what the caller sets.
        say(plate);
        return new(plate) { Place = Place.At(x, 60), Offset = default };
    }

    /// <summary>The bag of the player in the practice realm.</summary>
    [Gallery]
    static UIWindow Inventory() => new(20202, static _ => new UIStorage(StorageType.Inventory)) { Place = Place.At(48, 48) };

    [Gallery]
    static Plate SlotStates()
    {
        // There may be fewer than six items, so each use of a slot by index below is guarded by
        // the length. With three items only the first three marks are used.
        var items = InventoryManager.Instance.GetItems().Values.Take(6).ToArray();
        var slots = items.Select(static item =>
        {
            var slot = new UIItemSlot();
            slot.Assign(item);
            return slot;
        }).ToArray();
        var marks = new[] { SlotMarks.New, SlotMarks.Padlock, SlotMarks.Clock | SlotMarks.Padlock, SlotMarks.Broken };
        for (var i = 0; i < Math.Min(marks.Length, slots.Length); i++) slots[i].Marks = marks[i];
        if (slots.Length > 4) slots[4].SetElementalAttribute(ElementAttributeType.FIRE);
        if (slots.Length > 5) slots[5].SetBusy(true);

        var skills = new UISpellSlot[5];
        for (var i = 0; i < skills.Length; i++)
        {
            skills[i] = new() { Mark = $"{i + 1}" };
            // The first four slots get skills with ids 5 to 8 and levels 0 to 3. The fifth stays
            // without a skill.
            if (i < 4) skills[i].Assign(new Skill { Id = (ushort)(i + 5) }.AddChainedValue(SkillChainedId.LEVEL, i));
            skills[i].Mark = $"{i + 1}";
        }
        skills[1].IsSelected = true;
        // Starts in the past, so the cooldown is seen partly done: 3 of 11 have passed.
        skills[2].StartCooldown(Game.Clock.Now - 3, Game.Clock.Now + 8);
        skills[3].IsGrey = true;
        return Sheet(new Row { Gap = 6, Children = [.. slots, new UIItemSlot { Sign = Icon.Helm }] }, new Row { Gap = 6, Children = skills });
    }
}
