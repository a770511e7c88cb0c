/*
 * Uses chat commands to start a siege, breach the castle and declare it won, with a picture of the
 * crown and one of the victory.
 */
using Talveria.Client.Events;
using Talveria.Client.Map;

namespace Talveria.Desktop;

partial class Tour
{
    /// <summary>Takes the castle in a siege.</summary>
    [Station(order: 175)]
    IEnumerable<Step> Siege()
    {
        yield return Say("#event siege");
        // A running siege is not enough, since its map may still be loading.
        yield return Until("the siege", static () => CastleSiege.Instance.IsRunning && !WorldManager.IsLoading);
        yield return Pause(1);
        yield return Say("#breach");
        yield return Pause(2);
        yield return Picture("crown");
        yield return Say("#verdict won");
        yield return Pause(1);
        yield return Picture("castle-taken");
        yield return Until("the town", static () => WorldManager.World == Realm.World.TOWN && !WorldManager.IsLoading);
        // The reward window is still open back in town and would be in the way of the next
        // station.
        yield return Click("UiGenericWindowReward/_buttonClose");
    }
}
