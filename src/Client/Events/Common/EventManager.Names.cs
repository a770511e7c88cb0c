/*
 * Translates event IDs 0 to 3 into display names; any other ID gives the text of an empty caption.
 */
namespace Talveria.Client.Events;

// What the timed events are called.
public static partial class EventManager
{
    public static string GetEventName(int eventId) => eventId switch
    {
        0 => T(1115, "Blood Keep"),
        1 => T(1288, "Devil's Deck"),
        2 => T(1289, "Chaos Hold"),
        3 => T(2235, "Ghost Tide"),
        _ => default(Caption),
    };
}
