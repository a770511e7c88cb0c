using Talveria.Client.Events;
using Talveria.Realm;

namespace Talveria.Tests.Client;

static class Leaving
{
    /// <summary>The number of simulated players in town.</summary>
    const int SIMULATED_PLAYERS = 14;

    /// <summary>Makes the player leave by "warp", by "death" or by a lost connection ("link").</summary>
    public static void Leave(this TestGame game, string way)
    {
        if (way == "warp") game.Command("warp 1");
        else if (way == "death") game.Realm.World.Kill(game.Player.Person!);
        else
        {
            game.CutConnection();
            game.AwaitReconnect();
        }
    }

    /// <summary>Leaves an event and checks that everything is cleaned up.</summary>
    public static void LeaveEvent(this TestGame game, ushort ground, string way)
    {
        game.Leave(way);
        game.AwaitMap(World.TOWN);
        game.Step(2);
        // A death ends the match, so leaving afterwards is not reported.
        if (way == "death") Assert.False(IsEndReported());
        else game.WaitUntil(IsEndReported, 5);

        // Only NPCs with a role, such as the ferryman, stay on the map.
        Assert.DoesNotContain(game.Realm.World.On(game.Realm.World.Map(ground)), static being => being is not Creature { Role: not null });
        // All simulated players are back in town.
        Assert.Equal(SIMULATED_PLAYERS, game.Realm.World.SimulatedPlayersInTown.Count());
        Assert.All([game.Locate("UIUpperTimer"), game.Locate<UIBottomTimer>()], static part => Assert.False(part.IsShown));

        bool IsEndReported() => game.Locate("UIEventMessage").Texts.Any(static text => text.Contains("match has ended") || text.Contains("interrupted match"));
    }
}
