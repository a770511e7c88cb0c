using Talveria.Client.Map;

namespace Talveria.Client.World;

/// <summary>Takes back a question about a thing in the world when the player walks away from the thing, or dies.</summary>
static class PlaceQuestion
{
    const float AWAY = 3;

    public static IEnumerator<Wait> Watch(Node thing, PopUpData question)
    {
        var nearest = float.MaxValue;
        while (ViewportManager.Me is { IsLive: true } me)
        {
            var distance = WorldData.Distance2(thing.Position, me.Position);
            if (distance > nearest + AWAY) break;
            nearest = Math.Min(nearest, distance);
            yield return Wait.Seconds(0.25);
        }
        PopUp.Withdraw(question);
    }
}
