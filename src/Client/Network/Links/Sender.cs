/*
 * Builds each request as an OutPacket and sends it at once without opening a Request, so no
 * waiting state or timeout follows.
 */
namespace Talveria.Client.Network;

/// <summary>Simple requests to the servers.</summary>
public static class Sender
{
    public static void SendCharacterList() => OutPacket.SendSimple(PacketCode.CHARACTER_LIST);

    /// <param name="type">A <c>LogoutKind</c>.</param>
    public static void SendLogout(byte type) => OutPacket.Create(PacketCode.LOGOUT).AddUInt8(type).Send();

    /// <summary>Sets the language of the texts that both servers send.</summary>
    public static void SendLanguage(string language)
    {
        OutPacket.Create(PacketCode.LANGUAGE).AddString(language).Send();
        // This needs a second packet because the connect server has its own code; it bypasses
        // OutPacket.SendToGameServer, so a test's replacement does not see it.
        OutPacket.Create(PacketCodeCSS.LANGUAGE).AddString(language).SendCSS();
    }

    /// <summary>
    /// The target travels as four little-endian bytes: 258 becomes 02 01 00 00.
    /// </summary>
    public static void SendDuelRequest(uint target) => OutPacket.Create(PacketCode.DUEL_REQUEST).AddUInt32(target).Send();
    public static void SendDuelAnswer(byte result) => OutPacket.Create(PacketCode.DUEL_ANSWER).AddUInt8(result).Send();
    public static void SendBattleSoccerRequest(uint target) => OutPacket.Create(PacketCode.BATTLE_SOCCER_REQUEST).AddUInt32(target).Send();
    public static void SendBattleSoccerAnswer(byte result) => OutPacket.Create(PacketCode.BATTLE_SOCCER_ANSWER).AddUInt8(result).Send();
}
