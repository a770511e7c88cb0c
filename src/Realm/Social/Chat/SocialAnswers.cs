/*
 * Takes each TALK packet and either runs its text as a command, if it starts with #, or relays it
 * to the playing sessions.
 */
namespace Talveria.Realm;

/// <summary>Chat, and the commands in it.</summary>
sealed class SocialAnswers : Answers
{
    public SocialAnswers(PracticeRealm realm) : base(realm) => On(PacketCode.TALK, Talk);

    void Talk(Session player, InPacket packet)
    {
        var (type, name, text) = (packet.GetUInt8(), packet.GetString(), packet.GetString());
        if (text.StartsWith('#'))
        {
            Realm.Get<CommandAnswers>().Obey(player, text[1..]);
            return;
        }
        // Type 2 reaches only the sender and whoever bears exactly the given name, so with an
        // unknown name the sender just sees the own line.
        foreach (var listener in Realm.Playing)
            if (type != 2 || listener == player || listener.Character.Name == name)
                listener.Send(PacketCode.TALK, line => line.AddUInt8(type).AddUInt32(player.Index).AddString(player.Character.Name).AddString(text).AddUInt8(0));
    }
}
