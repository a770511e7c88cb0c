namespace Talveria.Realm;

/// <summary>
/// One subject of the realm: the packets that it answers, the commands that it takes, and what it remembers in its
/// fields. Every realm makes one of each subclass by itself.
/// </summary>
public abstract class Answers(PracticeRealm realm)
{
    protected PracticeRealm Realm { get; } = realm;

    /// <summary>Answers a packet of the game link from players who are logged in.</summary>
    protected void On(ushort code, Action<Session, InPacket> answer) => Realm.GamePackets.Add(code, new(answer, ForStrangers: false));

    /// <summary>Answers a packet of the game link from anybody.</summary>
    protected void OnStranger(ushort code, Action<Session, InPacket> answer) => Realm.GamePackets.Add(code, new(answer, ForStrangers: true));

    /// <summary>Answers a packet of the connect link.</summary>
    protected void OnCSS(ushort code, Action<Session, InPacket> answer) => Realm.ConnectPackets.Add(code, new(answer, ForStrangers: true));

    /// <summary>Takes a chat line "#name words", which makes the realm send what nobody asked for.</summary>
    protected void Command(string name, string help, Action<Session, string[]> run) => Realm.Commands.Add(name, new(help, run));

    /// <summary>Called as time goes by.</summary>
    protected internal virtual void Step(double seconds) { }

    /// <summary>Called when a character leaves the world, whatever the reason.</summary>
    protected internal virtual void Left(Session player) { }
}

/// <summary>What a server does with the packets of one code.</summary>
sealed record Answer(Action<Session, InPacket> Run, bool ForStrangers);

/// <summary>What a chat line that begins with # does.</summary>
sealed record Command(string Help, Action<Session, string[]> Run);
