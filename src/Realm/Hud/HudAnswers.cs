/*
 * Registers five chat commands in the constructor, each of which turns the typed words into one
 * packet for the player who typed them. Nothing is stored here, so a display is not sent again
 * when the player enters later.
 */
using Talveria.Client.Items;

namespace Talveria.Realm;

/// <summary>Chat commands for HUD elements that only a server can show.</summary>
sealed class HudAnswers : Answers
{
    const byte COUNTS_DOWN = 1, COUNTS_UP = 2;
    const bool IS_BACK = false;

    public HudAnswers(PracticeRealm realm) : base(realm)
    {
        Command("tier", T("number: names the tier of the map, 0 for none"), (player, words) =>
            player.Send(PacketCode.MAP_TIER, packet => packet.AddUInt8(words.Number<byte>(0))));
        Command("boss", T("seconds: announces the boss of the map"), (player, words) =>
            player.Send(PacketCode.MINIMAP_BOSS, packet => packet.AddBool(IS_BACK).AddUInt32(words.Number<uint>(0, 0, DAY))));
        Command("away", T("dims the screen until you strike Escape"),
            static (player, _) => player.Send(PacketCode.AFK_MODE, static packet => packet.AddBool(true)));
        // Only exactly two words with "up" as the second count upwards: "90 up" does, while "90"
        // and "90 up now" count down.
        Command("timer", T("seconds [up]: starts the clock at the top; 0 ends it"), static (player, words) =>
            player.Send(PacketCode.TIMER, packet =>
                packet.AddUInt8(words is [_, "up"] ? COUNTS_UP : COUNTS_DOWN).AddUInt32(words.Number<uint>(0, 0, 999_999))));
        Command("score", T("ball, guilds or left, and numbers: shows how it stands, under the #timer"), Score);
    }

    static void Score(Session player, string[] words)
    {
        const byte IN_RED_TEAM = 1;

        // Word 0 is the kind of score, so the numbers start at word 1. The second may be missing:
        // "ball 3" sends 3 and 0, and "left" ignores it.
        var first = words.Number(1, 0, 9999);
        var second = words.Number(2, 0, 9999, defaultValue: 0);
        // The packet is built before Send runs, so an unknown kind throws and sends nothing.
        player.Send(words[0] switch
        {
            "ball" => OutPacket.Create(PacketCode.BATTLE_SOCCER_SCORE).AddInt32(first).AddInt32(second).AddUInt8(IN_RED_TEAM),
            "left" => OutPacket.Create(PacketCode.LAST_MAN_STANDING_REMAINING_PLAYERS).AddInt32(first),
            "guilds" => OutPacket.Create(PacketCode.PVP_SCORE).AddInt32(first).AddInt32(second)
                .AddString(T("Keelwardens")).AddString(T("Red Claws")).AddUInt8(ItemColorType.OPTION).AddUInt8(ItemColorType.LOW_LEVEL),
            _ => throw new CommandFault(T("Scores are of ball, guilds or left.")),
        });
    }
}
