/*
 * Checks where the name of a boss is drawn: near its plate before a fight, and out of sight once
 * the boss bar shows it.
 */
using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Tests.Client;

public sealed class BossNamePlateTests
{
    /// <summary>
    /// Searches anew at each use, and throws if no unit with this name is in view.
    /// </summary>
    static Name3D Warden => Game.Root.All<Name3D>().First(static one => one.Name.Contains("Warden"));

    [Fact]
    public void The_wardens_name_is_visible_from_close_by()
    {
        using var game = TestGame.InTown();
        game.Command("peace").Command("hero").Warp(TestGame.HUNTING_GROUND, 166, 60);
        game.Step(1);
        var place = Warden.ToFollow!.Position;
        // Stands three units away on both axes, close enough for the plate and for the attack
        // below.
        game.Warp(TestGame.HUNTING_GROUND, (int)place.X + 3, (int)place.Z - 3);
        game.Step(1);
        Assert.InRange(Warden.Node.All<NamePlate>().Single().Offset.Y, 0, 100);

        // During the fight, the boss bar shows the name, and the plate is far outside the screen.
        game.Attack();
        game.WaitUntil(() => NamePlate.Boss is not null);
        game.Step();
        Assert.True(Warden.Node.All<NamePlate>().Single().Offset.Y < -1000);
    }
}
