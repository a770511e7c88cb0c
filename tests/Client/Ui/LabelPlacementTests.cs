/*
 * Checks that labels in the 3D scene stay clear of the HUD, of monsters and of the player, and
 * that a name can be clicked like its owner. Each test starts its own game in town, moves the
 * player or creates labels, and gives the placement time to settle. BoxesOf then turns elements
 * into screen boxes, which are compared with other boxes or with scene positions projected to
 * pixels.
 */
using SkiaSharp;
using Talveria.Client.Items;
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Tests.Client;

/// <summary>Names and other labels in the 3D scene avoid the HUD, monsters and the player.</summary>
public sealed class LabelPlacementTests
{
    /// <summary>
    /// Places in the town from which the first test looks at the names, so that different sets of
    /// labels meet the HUD.
    /// </summary>
    static readonly (int X, int Z)[] s_places = [(128, 130), (133, 132), (121, 130), (136, 112), (126, 122)];

    /// <summary>The labels that are fully visible. All others are hidden or fading.</summary>
    static IEnumerable<WorldLabel> Labels => Game.Root.All<WorldLabel>().Where(static label => label is { AvoidsOverlap: true, IsOn: true, Alpha: 1 });

    /// <summary>A label whose place is out of view is positioned far outside the screen.</summary>
    static bool IsInView(WorldLabel label) => label.Offset.X > -1000;

    /// <summary>
    /// Hidden elements and empty boxes are left out because they cover nothing. The array holds the
    /// boxes as they are at the time of the call; later steps don't change it.
    /// </summary>
    static SKRect[] BoxesOf(IEnumerable<Element> elements) =>
        [.. elements.Where(static element => element.IsOn).Select(static element => element.ScreenBox).Where(static box => !box.IsEmpty)];

    [Fact]
    public void Names_in_town_are_fully_visible_and_do_not_overlap_the_HUD()
    {
        using var game = TestGame.InTown();
        foreach (var (x, z) in s_places)
        {
            game.Warp(TestGame.TOWN, x, z);
            game.Step(1);
            var parts = BoxesOf(Game.Root.All<Element>().Where(static element => element.RepelsLabels));
            var names = BoxesOf(Labels.Where(IsInView));
            // All passes on an empty list, so the test first makes sure that there are names to
            // check.
            Assert.True(names.Length > 2);
            Assert.All(names, name =>
            {
                Assert.True(name.Left >= 0 && name.Top >= 0 && name.Right <= Window.Width && name.Bottom <= Window.Height, $"{name}");
                // The negative inflation shrinks the name's box by 2 pixels on each side, which
                // tolerates a slight touch at the edges.
                Assert.DoesNotContain(parts, part => part.IntersectsWith(SKRect.Inflate(name, -2, -2)));
            });
        }
    }

    [Fact]
    public void A_click_on_a_name_works_like_a_click_on_its_owner()
    {
        using var game = TestGame.InTown();
        var smith = ViewportManager.UnitList.First(static unit => unit.Name.Contains("Smith"));
        // The plate must be fully visible and on the screen before its middle is a useful target
        // for the pointer.
        game.WaitUntil(() => smith.NamePlate!.Node.All<NamePlate>().Single() is { Alpha: 1, Offset.X: > 0 });
        Game.Input.MovePointer(smith.NamePlate!.Node.All<NamePlate>().Single().ScreenMiddle);
        game.Step(0.2);
        Assert.True(Window.HasHandCursor);

        // The step between press and release lets the game see the button held down. The target is
        // set as soon as the button is released, without another step.
        Game.Input.Set(MouseButton.Left, true);
        game.Step();
        Game.Input.Set(MouseButton.Left, false);
        Assert.Equal(smith.ID, ViewportManager.Target);

        game.WaitUntil(static () => UIWindow.IsWindowOpen(WindowId.Vendor), 10);

        // The end of the conversation also clears the target.
        game.PressKey(Key.Escape);
        Assert.Equal(ViewportManager.NO_TARGET, ViewportManager.Target);
    }

    [Fact]
    public void Labels_of_dropped_items_do_not_cover_monsters()
    {
        using var game = TestGame.InTown();
        game.Warp(TestGame.HUNTING_GROUND, 68, 130);
        game.Command("loot 40").Step(2);
        // Labels that are still fading count here too, unlike in Labels, because they can already
        // cover a monster.
        var items = BoxesOf(Game.Root.All<LootObject>().SelectMany(static loot => loot.Node.All<WorldLabel>()).Where(static label => label.Alpha > 0));
        var monsters = ViewportManager.UnitList.Where(static unit => unit.Type == WorldObjectType.Creature)
            .Select(static monster => Camera.Main!.WorldToPixels(monster.Position)).ToArray();
        Assert.True(items.Length > 20 && monsters.Length > 3);
        // Tests a point 6 pixels above each monster's feet. The counts checked before it keep the
        // test from passing without items or monsters.
        Assert.All(monsters, feet => Assert.DoesNotContain(items, item => item.Contains(feet.X, feet.Y - 6)));
    }

    [Fact]
    public void A_speech_bubble_does_not_cover_the_player_behind_the_speaker()
    {
        using var game = TestGame.InTown();
        game.Warp(TestGame.TOWN, 134, 134);
        game.Step(1);
        var smith = ViewportManager.UnitList.First(static unit => unit.Name.Contains("Smith"));
        smith.SetCurrentDialog("Bring me your worn blades. I will make them sharp again.", 10);
        game.Step(1);
        // The speech lasts 10 seconds and one has passed, so exactly one visible label must start
        // with its first word.
        var speech = Assert.Single(Labels, static label => label.Node.All<Label>().Any(static text => text.Text.StartsWith("Bring")));
        var feet = Camera.Main!.WorldToPixels(ViewportManager.Me!.Position);
        var name = ViewportManager.Me.NamePlate!.Node.All<NamePlate>().Single().ScreenBox;
        // The protected area reaches from the top of the player's name down to the feet, as wide
        // as the name less 2 pixels on each side.
        Assert.False(speech.ScreenBox.IntersectsWith(new(name.Left + 2, name.Top, name.Right - 2, feet.Y)), $"{speech.ScreenBox} covers {name} or {feet}");
    }
}
