namespace Talveria.Realm;

/// <summary>Chat, and the commands in it.</summary>
sealed class SocialAnswers : Answers
{
    const byte SYSTEM = 5;

    public SocialAnswers(PracticeRealm realm) : base(realm)
    {
        On(PacketCode.TALK, Talk);
        Command("help", "lists these commands", (player, _) =>
        {
            foreach (var (name, command) in realm.Commands.OrderBy(static entry => entry.Key)) Tell(player, $"#{name} {command.Help}");
        });
    }

    /// <summary>Puts a line of the realm's own into the chat.</summary>
    public static void Tell(Session player, string text) =>
        player.Send(PacketCode.MESSAGE, packet => packet.AddUInt8(SYSTEM).AddUInt32(0).AddString(text));

    void Talk(Session player, InPacket packet)
    {
        var (type, name, text) = (packet.GetUInt8(), packet.GetString(), packet.GetString());
        if (text.StartsWith('#'))
        {
            Obey(player, text[1..].Split(' ', StringSplitOptions.RemoveEmptyEntries));
            return;
        }
        foreach (var listener in Realm.Players.Where(static listener => listener.Character is not null))
            if (type != 2 || listener == player || listener.Character!.Name == name)
                listener.Send(PacketCode.TALK, line => line.AddUInt8(type).AddUInt32(player.Index).AddString(player.Character?.Name).AddString(text).AddUInt8(0));
    }

    void Obey(Session player, string[] words)
    {
        if (words.Length == 0 || !Realm.Commands.TryGetValue(words[0], out var command))
        {
            Tell(player, "There is no such command; #help lists them.");
            return;
        }
        // What was written stands before its outcome, as some of that can't be seen.
        Tell(player, $"#{string.Join(' ', words)}");
        try { command.Run(player, words[1..]); }
        catch (Exception e) when (e is FormatException or OverflowException or IndexOutOfRangeException or ArgumentException) { Tell(player, $"#{words[0]} {command.Help}"); }
    }
}
