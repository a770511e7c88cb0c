using Talveria.Client.Map;

namespace Talveria.Client.World;

/// <summary>Takes back what the player was asked about a thing in the world: who turns away from it, or falls, has answered.</summary>
static class PlaceQuestion
{
    const float AWAY = 3;

    public static IEnumerator<Wait> Watch(Node thing, PopUpData question)
    {
        for (var nearest = float.MaxValue; ViewportManager.Me is { IsLive: true } me;)
        {
            var distance = WorldData.Distance2(thing.Position, me.Position);
            if (distance > nearest + AWAY) break;
            nearest = Math.Min(nearest, distance);
            yield return Wait.Seconds(0.25);
        }
        PopUp.Withdraw(question);
    }
}
