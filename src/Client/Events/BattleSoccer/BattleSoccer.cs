using Talveria.Client.World;

namespace Talveria.Client.Events;

/// <summary>What comes of a challenge to a ball match, and the referee's calls. The score stands under the upper timer.</summary>
public static class BattleSoccer
{
    public const byte ASKED = 0, NOBODY = 1, NOT_LEADER = 2, NO_RIVAL = 3, BUSY = 4, PITCH_TAKEN = 5, OWN_SIZE = 9, OTHER_SIZE = 10, NOT_HERE = 11;

    [Wakes]
    static void Init()
    {
        Template.Register<Lifeless>();
        PacketReceiver.Claim(PacketCode.BATTLE_SOCCER_REQUEST, HandleRequest);
        PacketReceiver.Claim(PacketCode.BATTLE_SOCCER_START, HandleStart);
    }

    static void HandleRequest(InPacket packet)
    {
        Caption refusal = packet.GetUInt8() switch
        {
            NOBODY => T(1937, "That player cannot be challenged just now."),
            NOT_LEADER or NO_RIVAL => T(1938, "A match is arranged between the leaders of two different parties."),
            BUSY => T(1939, "One of you is in a fight already."),
            PITCH_TAKEN => T(1940, "The pitch is taken. Try again in a few minutes."),
            OWN_SIZE => T(1941, "Your party needs {0} to {1} members for a match.", packet.GetInt32(), packet.GetInt32()),
            OTHER_SIZE => T(1942, "The other party needs {0} to {1} members for a match.", packet.GetInt32(), packet.GetInt32()),
            NOT_HERE => T(1943, "A match cannot be arranged from here."),
            _ => default,
        };
        if (!refusal.IsEmpty) PopUp.ShowError(refusal);
    }

    static void HandleStart(InPacket packet) => AudioManager.PlayClip(new AudioEventData($"BattleSoccer_{packet.GetUInt8()}", Path: "BattleSoccer/"));
}

/// <summary>On the model of a ball. Only a creature can be struck, so the server shows it as one.</summary>
public sealed class Lifeless : Component
{
    protected override void OnEnable()
    {
        if (Node.GetAbove<WorldUnit>() is not { } unit) return;
        unit.IsLifeless = true;
        unit.UpdateDisplayHP();
    }
}
