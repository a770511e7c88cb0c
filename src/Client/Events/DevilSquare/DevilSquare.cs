using Talveria.Client.Hud;
using Talveria.Client.Map;

namespace Talveria.Client.Events;

/// <summary>The Devil's Deck: a fight against waves of monsters and the clock. The client only adds music and a line below the upper timer.</summary>
public static class DevilSquare
{
    static byte s_state;

    [RunAtStart]
    static void Init()
    {
        Game.OnRestart(static () => s_state = EventState.NONE);
        PacketReceiver.RegisterHandler(PacketCode.EVENT_DEVIL_SQUARE_FAIL, HandleFail);
    }

    public static void StateChange(byte state)
    {
        // The task is the same in every state.
        UIUpperTimer.UpdateText(T(1128, "Slay all that climb on deck"));
        if (state != s_state) WorldManager.PlayBackground(state == EventState.PLAYING ? EventTrack.PLAYING : EventTrack.USUAL, loop: true);
        s_state = state;
    }

    static void HandleFail(InPacket packet) => PopUp.Show(T(1288, "Devil's Deck"), T(2571, "You cannot go on deck just now."));
}
