using Talveria.Client.Ui;
using Talveria.Client.World;

namespace Talveria.Tests.Client;

public sealed class GiantPlateTests
{
    static Name3D Warden => Game.Root.All<Name3D>().First(static one => one.Name.Contains("Warden"));

    [Fact]
    public void Who_stands_before_the_warden_can_read_his_name()
    {
        using var game = TestGame.InTown();
        game.Command("peace").Command("hero").Warp(TestGame.HUNTING_GROUND, 166, 60);
        game.Step(1);
        var place = Warden.ToFollow!.Position;
        game.Warp(TestGame.HUNTING_GROUND, (int)place.X + 3, (int)place.Z - 3);
        game.Step(1);
        Assert.InRange(Warden.Node.All<NamePlate>().Single().Offset.Y, 0, 100);

        // In the fight the bar at the top says his name, and the plate waits far off the screen.
        game.Attack();
        game.Until(() => NamePlate.Boss is not null);
        game.Step();
        Assert.True(Warden.Node.All<NamePlate>().Single().Offset.Y < -1000);
    }
}
