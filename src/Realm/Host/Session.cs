using Talveria.Client.Social;

namespace Talveria.Realm;

/// <summary>Somebody who is connected to a server of the realm.</summary>
public sealed class Session : IWireListener
{
    readonly PacketEncode _encode = new();
    readonly TcpReceive _frames;
    readonly List<byte> _unsent = [];

    /// <summary>The lines that <see cref="TellOnce"/> has told.</summary>
    readonly HashSet<string> _told = [];

    internal Session(Server server)
    {
        Server = server;
        _frames = new((code, body) =>
        {
            server.OnReceived?.Invoke(code, body);
            server.Realm.Post(() => Handle(code, body));
        });
    }

    public Server Server { get; }
    internal IWire Wire { get; set; } = null!;
    internal bool HasEnded { get; set; }
    PracticeRealm Realm => Server.Realm;

    /// <summary>Set once the login was right, and so in all answers of <c>OnAccount</c>.</summary>
    public Account Account { get; set; } = null!;

    /// <summary>Set while <see cref="IsPlaying"/>, and so in all answers of <c>On</c>, in hooks and in commands.</summary>
    public Character Character { get; internal set; } = null!;
    public bool IsPlaying => Character is not null;
    public Bags Bags => Character.Bags;
    public Purse Purse => Character.Purse;

    /// <summary>The character where it stands; there is none while its game loads a map.</summary>
    public Person? Person => Realm.World.Find(this);

    /// <summary>The NPC whose window is open.</summary>
    public Creature? TalksTo { get; internal set; }

    /// <summary>Where the command that runs just now was written, and where the player looks for what it tells.</summary>
    internal ChatType? CommandChannel { get; set; }

    /// <summary>How often the character has entered a map since it was chosen.</summary>
    internal int Entries { get; set; }

    /// <summary>The language of the player's game, in which the realm speaks to the player, too.</summary>
    public string Language { get; set; } = SystemLanguage.English;

    /// <summary>The player's machine, as the greeting named it.</summary>
    public string DeviceId { get; set; } = "";

    /// <summary>The number of the player's unit in the world.</summary>
    public uint Index { get; set; }

    /// <summary>The numbers of the people who are shown to the player as foes, in a match or in the ring.</summary>
    internal HashSet<uint> Foes { get; } = [];

    /// <summary>Whether the character stands within reach of an NPC of that role.</summary>
    public bool IsAt(string role) =>
        Person is { IsDead: false } person && Realm.World.Near<Creature>(person, Role.REACH).Exists(npc => npc.Role?.Name == role);

    public bool IsTalkingTo(string role) => TalksTo?.Role?.Name == role;

    /// <summary>Tells a <see cref="Deed"/> to all subjects that count.</summary>
    public void Did(string kind, int id = 0, long count = 1) => Realm.Hooks.Done.Raise((this, new(kind, id, count)));

    /// <summary>Puts a line into the chat. What a command tells goes where it was typed. A line of the system also shows at the top of the screen.</summary>
    public void Tell(Caption text, ChatType? channel = null) => Say(text, channel ?? CommandChannel ?? ChatType.System, default);

    /// <summary>Tells a line only the first time, for what is not worth hearing each time that a window opens.</summary>
    public void TellOnce(Caption text)
    {
        if (_told.Add(text)) Tell(text);
    }

    /// <summary>Says in red what goes against the player. Such a line waits for no other at the top of the screen.</summary>
    public void Warn(Caption text) => Say(text, ChatType.System, Theme.Bad);

    /// <summary>Sends a line of chat. Its colour has a fourth byte, which means nothing.</summary>
    void Say(Caption text, ChatType channel, Color color) => Send(PacketCode.MESSAGE, packet =>
        packet.AddUInt8((byte)channel).AddUInt8(color.R).AddUInt8(color.G).AddUInt8(color.B).AddUInt8(0).AddString(text));

    /// <summary>Opens a message box without a title, for a refusal that the game has no words of its own for.</summary>
    public void ShowBox(Caption text) => Send(PacketCode.MESSAGE_BOX, packet => packet.AddString("").AddString(text));

    public void Send(ushort code, Action<OutPacket>? body = null) => Speak(() => Send(OutPacket.Create(code, body)));

    /// <summary>An answer that is only its result.</summary>
    public void Send(ushort code, byte result) => Send(OutPacket.Create(code).AddUInt8(result));

    public void Send(OutPacket packet)
    {
        Server.OnSend?.Invoke(packet);
        if (!Server.IsSilent) SendRaw(_encode.Encode(packet));
    }

    /// <summary>Sends bytes that need not be a frame.</summary>
    public void SendRaw(byte[] data)
    {
        switch (Server.Cut)
        {
            case Cut.Frames:
                Wire.Send(data);
                break;
            case Cut.Bytes:
                foreach (var piece in data) Wire.Send([piece]);
                break;
            case Cut.Steps:
                _unsent.AddRange(data);
                break;
        }
    }

    /// <summary>Hangs up.</summary>
    public void Close()
    {
        Flush();
        Wire.Close();
    }

    internal void Flush()
    {
        if (_unsent.Count == 0) return;
        Wire.Send([.. _unsent]);
        _unsent.Clear();
    }

    void Handle(ushort code, byte[] body)
    {
        if (Server.HangsUpAt == code)
        {
            Close();
            return;
        }
        if (Server.IsGame && Realm.Unanswered.Contains(code)) return;
        var table = Server.IsGame ? Realm.GamePackets : Realm.ConnectPackets;
        if (table.TryGetValue(code, out var answer) && answer.IsFor(this))
            Speak(() => Realm.Guard(() => answer.Run(this, new InPacket(code, body)), $"answer to packet {code}"));
    }

    /// <summary>Does something during which all texts are made in the player's language.</summary>
    void Speak(Action act)
    {
        var last = Listener;
        Listener = Language;
        try { act(); }
        finally { Listener = last; }
    }

    void IWireListener.Connected() { }

    void IWireListener.Received(ReadOnlySpan<byte> data)
    {
        if (!_frames.WriteData(data)) Wire.Close();
    }

    void IWireListener.Ended() => Realm.Post(() => Server.Leave(this));
}
