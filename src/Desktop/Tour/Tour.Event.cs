/*
 * Looks at the event window, then uses chat commands to start an event and to decide it as lost,
 * so that the outcome does not depend on the fighting.
 */
using Talveria.Client.Events;
using Talveria.Client.Map;

namespace Talveria.Desktop;

partial class Tour
{
    /// <summary>Opens the event window, fights in an event, and returns to town from its score.</summary>
    [Station(order: 170)]
    IEnumerable<Step> Event()
    {
        yield return Press(Key.O);
        yield return Pause(1);
        yield return Picture("events");
        // The key that opened the window closes it again.
        yield return Press(Key.O);
        yield return Say("#event hold");
        yield return Until("the fight on the deck", static () => ChaosCastle.Instance.State == EventState.PLAYING);
        yield return Pause(2);
        yield return Picture("hold");
        yield return Say("#verdict lost");
        yield return Pause(1);
        yield return Picture("score");
        yield return Press(Key.Escape);
        // Leaving the score leads back to town, where the next station has to begin.
        yield return Until("the town", static () => WorldManager.World == Realm.World.TOWN && !WorldManager.IsLoading);
        yield return Pause(1);
    }
}
