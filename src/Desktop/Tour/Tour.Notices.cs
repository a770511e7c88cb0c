/*
 * Has chat commands trigger a notification and a pop-up question, photographs both together, and
 * dismisses them.
 */
using Talveria.Client.Ui;

namespace Talveria.Desktop;

partial class Tour
{
    /// <summary>Receives a notification and a question from the server.</summary>
    [Station(order: 10)]
    IEnumerable<Step> Notices()
    {
        yield return Say("#notify The Ghost Tide, It rises this evening.");
        const int TITLE = 276, QUESTION = 2307;
        // The cast makes the command carry the number of the enum value and not its name.
        yield return Say($"#popup {(int)PopUpType.FULL} {TITLE} {QUESTION}");
        // Passes the method itself, so that it can be called repeatedly.
        yield return Until("a question", UIPopUpManager.IsActiveInstance);
        yield return Click("SignsDock/Notifications");
        yield return Pause(0.5);
        yield return Picture("question");
        yield return Click("UIPopUpManager/_cancel");
        yield return Press(Key.Escape);
    }
}
