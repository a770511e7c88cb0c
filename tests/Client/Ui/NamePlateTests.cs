/*
 * Checks the plate above a unit: its texts and health bar, its reuse for another unit, speech, the
 * target mark and the placement of names in a crowd. Named creates a creature in the shared test
 * world and gives it a name, and the tests then work on its NamePlate. Texts and Height read what
 * is displayed at that moment.
 */
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Tests.Client;

public sealed class NamePlateTests : InWorld
{
    static readonly byte[] s_emblem = new byte[64];

    [Fact]
    public void A_name_plate_shows_the_data_of_its_unit_and_is_cleared_for_the_next_one()
    {
        var plate = Named(7, "Bor").NamePlate!;
        plate.SetTitle(3, "{0} the Bold");
        plate.SetTeam(Color.White, "Reds", s_emblem);
        plate.SetGuild(new GuildInfo(1).Load("Watch", []), "");
        plate.SetHP(40);
        GameInWorld.Step();
        // The team is shown in place of the guild while both are set. Once the team is empty, the
        // guild's line appears.
        Assert.Equal(["<Reds>", "Bor the Bold"], Texts(plate));
        Assert.Equal(0.4f, plate.Node.All<Bar>().Single().Value);

        plate.SetTeam(Color.White, "", []);
        plate.SetGuild(new GuildInfo(1).Load("Watch", []), "Coast");
        Assert.Equal(["<Watch - Coast>", "Bor the Bold"], Texts(plate));
        plate.SetDisplayName(false);
        Assert.Empty(Texts(plate));
        // Sets a team again so that the plate still holds a name and an emblem when its unit is
        // removed. The next unit gets the same plate and must inherit neither these nor the title,
        // the guild or the hidden name.
        plate.SetTeam(Color.White, "Reds", s_emblem);

        const bool IS_LOOT = false;
        GameInWorld.Receive(PacketCode.VIEWPORT_REMOVE, packet => packet.AddBool(IS_LOOT).AddUInt32(7));
        var next = Named(8, "Pell");
        Assert.Same(plate, next.NamePlate);
        Assert.Equal(["Pell"], Texts(plate));
        Assert.Null(plate.TeamEmblem);

        // The brace isn't closed, so the format can't be applied. The plate falls back to the
        // plain name and reports one error.
        plate.SetTitle(3, "{0 the Bold");
        Assert.Equal(["Pell"], Texts(plate));
        Assert.Single(GameInWorld.TakeErrors());
    }

    [Fact]
    public void Speech_disappears_after_its_time_and_the_target_is_marked()
    {
        var plate = Named(7, "Bor").NamePlate!;
        plate.SetDialog("Halt!", 3);
        // At 2.9 of 3 seconds the speech is still there; at 3.1 it is gone.
        GameInWorld.Step(2.9);
        Assert.Contains("Halt!", Texts(plate));
        GameInWorld.Step(0.2);
        Assert.DoesNotContain("Halt!", Texts(plate));

        var height = Height(plate);
        ViewportManager.Target = 7;
        Assert.True(Height(plate) > height);
        ViewportManager.Target = ViewportManager.NO_TARGET;
        Assert.Equal(height, Height(plate));
    }

    [Fact]
    public void Names_in_a_crowd_do_not_overlap_and_the_name_of_the_target_stays_visible()
    {
        const int FIRST = 10, TARGET = 17;

        Game.Root.Add(new Node("Eye", new Camera()) { Position = new(0, 1, -10) });
        var crowd = new List<NamePlate>();
        for (uint index = FIRST; index <= TARGET; index++) crowd.Add(Named(index, "Sailback Hound").NamePlate!.Node.All<NamePlate>().Single());
        // All eight plates follow one point 10 units in front of the camera, so they compete for
        // the same place.
        foreach (var plate in crowd) plate.Follows = static () => Camera.Main!.Node.Position + Camera.Main.Node.Forward * 10;
        ViewportManager.Target = TARGET;
        GameInWorld.Step(0.5);

        static float Bottom(NamePlate plate) => plate.Offset.Y + plate.Extent.Y;
        // Sorted from the bottom up: the target's plate must be the lowest, and each further one
        // must end above the top of the one below it, with 1 pixel of tolerance.
        var shown = crowd.Where(static plate => plate.Alpha > 0).OrderByDescending(Bottom).ToArray();
        Assert.InRange(shown.Length, 2, 4);
        Assert.Same(crowd[^1], shown[0]);
        foreach (var (lower, upper) in shown.Zip(shown.Skip(1))) Assert.True(Bottom(upper) <= lower.Offset.Y + 1);

        // Side by side, all names fit.
        foreach (var (place, plate) in crowd.Index()) plate.Shift = new(place * 150 - 600, 0);
        GameInWorld.Step(0.5);
        Assert.All(crowd, static plate => Assert.Equal(1, plate.Alpha));
    }

    WorldCreature Named(uint index, string name)
    {
        var creature = Creature(index, 1, 2);
        creature.SetName(name);
        return creature;
    }

    /// <summary>
    /// A change of the target affects the height only after a layout, so the layout is updated here
    /// instead of by a game step.
    /// </summary>
    static float Height(Name3D plate)
    {
        Screen.UpdateLayout();
        return plate.Node.All<NamePlate>().Single().Extent.Y;
    }

    /// <summary>
    /// Hidden and empty labels are skipped, so an unused line of the plate doesn't appear in the
    /// comparisons.
    /// </summary>
    static IEnumerable<string> Texts(Name3D plate) =>
        plate.Node.All<Label>().Where(static label => label.IsOn && label.Text != "").Select(static label => label.Text);
}
