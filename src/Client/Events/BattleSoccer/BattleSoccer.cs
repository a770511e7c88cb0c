/*
 * Registers two packet handlers at start. A reply to a match request goes to a table of texts
 * keyed by result code, and a start packet carries one byte that picks a sound clip. The class
 * keeps no match state, so each packet is handled on its own.
 */
namespace Talveria.Client.Events;

/// <summary>Shows why a challenge to a ball match failed, and plays the referee's calls. The upper timer shows the score.</summary>
public static class BattleSoccer
{
    public const byte ASKED = 0, NOBODY = 1, NOT_LEADER = 2, NO_RIVAL = 3, BUSY = 4, PITCH_TAKEN = 5, OWN_PARTY_SIZE = 9, OTHER_PARTY_SIZE = 10, NOT_HERE = 11;

    /// <summary>
    /// Must stand above s_refusals, because static fields are initialised in textual order and the
    /// table takes this value for two of its entries.
    /// </summary>
    static readonly Caption s_notLeaders = T(1938, "A match is arranged between the leaders of two different parties.");
    /// <summary>
    /// The party-size entries are functions because their limits come in the packet. Arguments are
    /// evaluated from left to right, so the first Int32 fills {0} and the second {1}.
    /// </summary>
    static readonly ResultTexts s_refusals = new()
    {
        { NOBODY, T(1937, "That player cannot be challenged right now.") },
        { NOT_LEADER, s_notLeaders },
        { NO_RIVAL, s_notLeaders },
        { BUSY, T(1939, "One of you is in a fight already.") },
        { PITCH_TAKEN, T(1940, "The pitch is taken. Try again in a few minutes.") },
        { OWN_PARTY_SIZE, static packet => T(1941, "Your party needs {0} to {1} members for a match.", packet.GetInt32(), packet.GetInt32()) },
        { OTHER_PARTY_SIZE, static packet => T(1942, "The other party needs {0} to {1} members for a match.", packet.GetInt32(), packet.GetInt32()) },
        { NOT_HERE, T(1943, "A match cannot be arranged from here.") },
    };

    [RunAtStart]
    static void Init()
    {
        PacketReceiver.RegisterHandler(PacketCode.BATTLE_SOCCER_REQUEST, static packet => s_refusals.Show(packet));
        PacketReceiver.RegisterHandler(PacketCode.BATTLE_SOCCER_START, HandleStart);
    }

    static void HandleStart(InPacket packet)
    {
        var call = packet.GetUInt8();
        AudioManager.PlayClip(new AudioEventData($"BattleSoccer_{call}", Path: "BattleSoccer/"));
    }
}
