using Talveria.Client.Map;

namespace Talveria.Client.World;

/// <summary>Closes a question about an object, such as a gate, when the player walks away from it or dies.</summary>
static class PlaceQuestion
{
    /// <summary>The question closes when the player's distance has grown by this many cells.</summary>
    const float AWAY = 3;

    public static IEnumerator<Wait> CloseWhenAway(Node target, PopUpData question)
    {
        var nearest = float.MaxValue;
        while (ViewportManager.Me is { IsLive: true } me)
        {
            var distance = WorldData.Distance2(target.Position, me.Position);
            if (distance > nearest + AWAY) break;
            nearest = Math.Min(nearest, distance);
            yield return Wait.Seconds(0.25);
        }
        PopUp.Withdraw(question);
    }
}
