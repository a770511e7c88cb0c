/*
 * Lays out four name plates with fixed sample data on a bright ground within a dark background.
 * Each goes through the same helper, which sets name and health, and a callback then adds what
 * that sample is meant to show, such as an element, a team or a dialogue.
 */
using Talveria.Client.Items;
using Talveria.Client.World;
using Talveria.Engine;

namespace Talveria.Client.Ui;

/// <summary>The game's own widgets with sample data on one screen, to be looked at.</summary>
public sealed class WidgetSheet : Composite
{
    protected override Element Layout() => new Plate
    {
        Fill = Theme.Hex(0x1A2832),
        FillBottom = Theme.Hex(0x10171F),
        Corner = 0,
        Children = [Plates()],
    };

    /// <summary>Names stand on bright ground, so they are looked at there.</summary>
    static Plate Plates()
    {
        NamePlate.Init();
        return new()
        {
            Place = Place.At(42, 42),
            Size = (900, 240),
            Fill = Theme.Hex(0x8D9A63),
            FillBottom = Theme.Hex(0xB89A72),
            Children =
            [
                Plate(24, "Sailback Hound", 44, plate => plate.SetElementalAttribute(ElementAttributeType.WATER)),
                Plate(204, "Maedra", 100, plate =>
                {
                    plate.SetNameColor((Theme.PartyName, Theme.PartyName));
                    // The 64 values form 8 rows of 8, with 4 on both diagonals and 3 elsewhere:
                    // index 9 (row 1, column 1) gives 4, index 10 gives 3.
                    plate.SetTeam(Theme.GuildLine, "Saltgate Watch", [.. Enumerable.Range(0, 64).Select(static i => (byte)(i % 8 == i / 8 || i % 8 == 7 - i / 8 ? 4 : 3))]);
                }),
                Plate(384, "Brenna", 0, plate => plate.SetQuestMarkerState(true)),
                Plate(564, "Odrec", 0, plate => plate.SetDialog("The bridge is out. Take the lower road, and keep your lamp lit.", 0)),
            ],
        };
    }

    static NamePlate Plate(float x, string name, byte health, Action<Name3D> say)
    {
        var plate = new Name3D();
        plate.SetName(name);
        plate.SetDisplayName(true);
        plate.SetHP(health);
        // A sample with health 0 shows no health, only its name and extras.
        plate.SetDisplayHP(health > 0);
        // Runs after the common values, so a sample can override them.
        say(plate);
        return new(plate) { Place = Place.At(x, 60) };
    }
}
