/*
 * Registers two commands that send a box to the player who enters them, one with free text and one
 * with text ids.
 */
using Talveria.Client.Network;

namespace Talveria.Realm;

/// <summary>Message boxes that the server opens.</summary>
sealed class UiAnswers : Answers
{
    public UiAnswers(PracticeRealm realm) : base(realm)
    {
        // The words are joined again with spaces, so the text needs no quotes.
        Command("message", "text: opens a message box", static (player, words) =>
            player.Send(PacketCode.MESSAGE_BOX, packet => packet.AddString("").AddString(string.Join(' ', words))));
        // For example, "popup 1 200 201" sends type 1, title 200 and content 201. The type must
        // fit in a byte.
        Command("popup", "type title content: opens a box with texts by their ids", static (player, words) =>
            player.Send(PacketCode.SHOW_GENERIC_POPUP, packet => packet
                .AddUInt16(0).AddUInt8(byte.Parse(words[0])).AddInt32(int.Parse(words[1])).AddInt32(int.Parse(words[2])).AddInt32(-1).AddInt32(-1).AddInt32(-1)));
    }
}
