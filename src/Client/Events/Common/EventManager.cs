/*
 * Handles the server's packets about timed events, and defines the numbers they use. Init
 * registers one handler for each of three packets: the state, the timed announcement and the
 * general notification. HandleState stores the event's ID and passes the state to that event's
 * class, while the other two handlers only produce text for the player. Event code calls IsIn to
 * ignore packets that do not concern the current event, as the Chaos Hold does with its kill
 * count.
 */
using Talveria.Client.Items;
using Talveria.Client.Social;

namespace Talveria.Client.Events;

/// <summary>The server's IDs of the timed events.</summary>
public static class EventID
{
    public const byte BLOOD_CASTLE = 0, DEVIL_SQUARE = 1, CHAOS_CASTLE = 2, DOPPELGANGER = 3, NONE = 255;
}

/// <summary>The states of every timed event.</summary>
public static class EventState
{
    public const byte NONE = 0, OPEN = 1, STANDBY = 2, PLAYING = 3, PLAYEND = 4;
}

/// <summary>Announcements of the timed events: OPEN_1 says that an event opens soon, OPEN_2 that it is open.</summary>
public static class EventTimeMessage
{
    /// <summary>
    /// These values are indexes into EventManager.s_timeMessages: for each event, an even number
    /// for OPEN_1 and the next odd one for OPEN_2.
    /// </summary>
    public const ushort BLOOD_CASTLE_OPEN_1 = 0, BLOOD_CASTLE_OPEN_2 = 1, DEVIL_SQUARE_OPEN_1 = 2, DEVIL_SQUARE_OPEN_2 = 3;
    public const ushort CHAOS_CASTLE_OPEN_1 = 4, CHAOS_CASTLE_OPEN_2 = 5, LAST_MAN_STANDING_OPEN_1 = 6, LAST_MAN_STANDING_OPEN_2 = 7;
}

/// <summary>The music tracks of event maps.</summary>
public static class EventTrack
{
    public const int USUAL = 0, PLAYING = 1, END = 2;
}

/// <summary>Stores the player's current timed event, forwards its state, and shows the server's announcements.</summary>
public static class EventManager
{
    /// <summary>
    /// EventNotification casts packet bytes to this enum and the next, so the order of their
    /// members is part of the protocol.
    /// </summary>
    public enum Argument : byte { None, Number, Duration, DurationWithSeconds, Text }
    public enum Display : byte { EventMessage, Notification, ChatLine, PopUp }

    /// <summary>
    /// The order must follow EventTimeMessage. For example, message 4 with value 5 reads "The Chaos
    /// Hold opens in 5 min."
    /// </summary>
    static readonly Caption[] s_timeMessages =
    [
        T(1001, "The Blood Keep opens in {0} min."), T(1002, "The Blood Keep is open for {0} min."),
        T(1003, "The Devil's Deck opens in {0} min."), T(1004, "The Devil's Deck is open for {0} min."),
        T(1005, "The Chaos Hold opens in {0} min."), T(1006, "The Chaos Hold is open for {0} min."),
        T(2410, "Last One Standing opens in {0} min."), T(2411, "Last One Standing is open for {0} min."),
    ];

    /// <summary>One of <see cref="EventID"/>, as last sent by the server.</summary>
    public static byte ID { get; private set; } = EventID.NONE;

    [RunAtStart]
    static void Init()
    {
        // The ID is static and would otherwise outlive a restart, so that IsIn could still report
        // the previous event.
        Game.OnRestart(static () => ID = EventID.NONE);
        PacketReceiver.RegisterHandler(PacketCode.EVENT_STATE, HandleState);
        PacketReceiver.RegisterHandler(PacketCode.EVENT_TIME_MESSAGE, HandleTimeMessage);
        PacketReceiver.RegisterHandler(PacketCode.EVENT_NOTIFICATION, EventNotification);
    }

    /// <summary>
    /// The ID alone is not enough, because it keeps its last value when the player leaves the
    /// gameplay scene.
    /// </summary>
    public static bool IsIn(byte eventId) => SceneLoader.IsGameplay && ID == eventId;

    public static string GetEventName(int eventId) => eventId switch
    {
        EventID.BLOOD_CASTLE => T(1115, "Blood Keep"),
        EventID.DEVIL_SQUARE => T(1288, "Devil's Deck"),
        EventID.CHAOS_CASTLE => T(1289, "Chaos Hold"),
        EventID.DOPPELGANGER => T(2235, "Ghost Tide"),
        _ => default(Caption),
    };

    static void HandleState(InPacket packet)
    {
        // The ID is stored before the state is forwarded, so IsIn already reports the new event
        // while StateChange runs. It is also stored for events without a case below.
        ID = packet.GetUInt8();
        var state = packet.GetUInt8();
        // Only the Blood Keep uses the sub-state.
        var subState = packet.GetUInt8();
        // The Ghost Tide has a state packet of its own.
        switch (ID)
        {
            case EventID.BLOOD_CASTLE: BloodCastle.Instance.StateChange(state, subState); break;
            case EventID.DEVIL_SQUARE: DevilSquare.StateChange(state); break;
            case EventID.CHAOS_CASTLE: ChaosCastle.Instance.StateChange(state); break;
        }
    }

    static void HandleTimeMessage(InPacket packet)
    {
        var message = packet.GetUInt16();
        var value = packet.GetUInt32();
        // A number beyond the table is ignored, and so is an announcement that arrives outside
        // gameplay.
        if (SceneLoader.IsGameplay && message < s_timeMessages.Length) ChatManager.AddEventMessage(s_timeMessages[message].With(value));
    }

    static void EventNotification(InPacket packet)
    {
        var id = packet.GetInt32();
        var argument = (Argument)packet.GetUInt8();
        var display = (Display)packet.GetUInt8();
        // The argument's value follows the display byte, and its type depends on the argument: a
        // 32-bit number or a string. It must be read here, before a chat line reads its own
        // fields. An unknown argument reads nothing and gives the text without a value.
        var text = argument switch
        {
            Argument.Number => TextById(id, packet.GetInt32()),
            Argument.Duration => TextById(id, MyUtil.SecToString(packet.GetInt32(), seconds: false)),
            Argument.DurationWithSeconds => TextById(id, MyUtil.SecToString(packet.GetInt32(), seconds: true)),
            Argument.Text => TextById(id, packet.GetString()),
            _ => TextById(id),
        };
        switch (display)
        {
            case Display.EventMessage: ChatManager.AddEventMessage(text); break;
            case Display.Notification: PopUp.ShowNotification(text); break;
            case Display.ChatLine:
                // Only chat lines carry these two extra fields, a type and a colour, at the end of
                // the packet.
                var type = (ChatType)packet.GetUInt8();
                var color = ItemColorType.GetColor(packet.GetInt32());
                ChatManager.Instance.AddMessage(type, "", text, color);
                break;
            case Display.PopUp: PopUp.Show("", text); break;
        }
    }
}
