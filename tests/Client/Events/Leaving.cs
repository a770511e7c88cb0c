using Talveria.Client.Events;
using Talveria.Realm;

namespace Talveria.Tests.Client;

static class Leaving
{
    /// <summary>The people who live in the town.</summary>
    const int TOWNSFOLK = 14;

    /// <summary>Takes the player away from the present place by "warp", "death" or a cut "link".</summary>
    public static void Leave(this TestGame game, string way)
    {
        if (way == "warp") game.Command("warp 1");
        else if (way == "death") game.Realm.World.Kill(game.Player.Person!);
        else
        {
            game.CutLink();
            game.ComeBack();
        }
    }

    /// <summary>Leaves an event, and checks that nothing of it stays behind.</summary>
    public static void LeaveEvent(this TestGame game, ushort ground, string way)
    {
        game.Leave(way);
        game.AwaitMap(World.TOWN);
        game.Step(2);
        // A player who has fallen knows the result already.
        if (way == "death") Assert.False(IsTold());
        else game.Until(IsTold, 5);

        // Only those with a part to play, such as a ferryman, belong to the ground.
        Assert.DoesNotContain(game.Realm.World.On(game.Realm.World.Map(ground)), static being => being is not Creature { Role: not null });
        // Whoever took part is back in town.
        Assert.Equal(TOWNSFOLK, game.Realm.World.Townsfolk.Count());
        Assert.All([game.Look("UIUpperTimer"), game.Look<UIBottomTimer>()], static part => Assert.False(part.IsShown));

        bool IsTold() => game.Look("UIEventMessage").Texts.Any(static text => text.Contains(" lost"));
    }
}
