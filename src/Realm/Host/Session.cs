using Talveria.Client.Social;

namespace Talveria.Realm;

/// <summary>A client's connection to a server of the realm.</summary>
public sealed class Session : IWireListener
{
    readonly PacketEncode _encode = new();
    readonly TcpReceive _frames;
    readonly List<byte> _unsent = [];

    /// <summary>The texts that <see cref="TellOnce"/> has sent.</summary>
    readonly HashSet<string> _sentOnce = [];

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

    /// <summary>Null before the login, but never in handlers of <c>OnAccount</c>.</summary>
    public Account Account { get; set; } = null!;

    /// <summary>Null unless <see cref="IsPlaying"/>, but never in handlers of <c>On</c>, hooks and commands.</summary>
    public Character Character { get; internal set; } = null!;
    public bool IsPlaying => Character is not null;
    public Bags Bags => Character.Bags;
    public Purse Purse => Character.Purse;

    /// <summary>The character in the world; null while the client loads a map.</summary>
    public Person? Person => Realm.World.Find(this);

    /// <summary>The NPC whose window is open.</summary>
    public Creature? CurrentNpc { get; internal set; }

    /// <summary>The chat channel of the running command, which also gets its output.</summary>
    internal ChatType? CommandChannel { get; set; }

    /// <summary>How often the character has entered a map since it was chosen.</summary>
    internal int Entries { get; set; }

    /// <summary>The language of the client. Texts from the realm use it, too.</summary>
    public string Language { get; set; } = SystemLanguage.English;

    /// <summary>Identifies the player's machine. Sent only to the connect server.</summary>
    public string DeviceId { get; set; } = "";

    /// <summary>The id of the player's unit in the world.</summary>
    public uint Index { get; set; }

    /// <summary>The ids of the characters that the player can attack in a match or duel.</summary>
    internal HashSet<uint> Foes { get; } = [];

    /// <summary>Whether the character is near an NPC with this role.</summary>
    public bool IsAt(string role) =>
        Person is { IsDead: false } person && Realm.World.Near<Creature>(person, Role.REACH).Exists(npc => npc.Role?.Name == role);

    public bool IsTalkingTo(string role) => CurrentNpc?.Role?.Name == role;

    /// <summary>Reports a <see cref="Deed"/> to all subjects.</summary>
    public void Report(string kind, int id = 0, long count = 1) => Realm.Hooks.DeedDone.Raise((this, new(kind, id, count)));

    /// <summary>Writes a chat line, by default where the running command was typed. System lines also show at the top of the screen.</summary>
    public void Tell(Caption text, ChatType? channel = null) => Say(text, channel ?? CommandChannel ?? ChatType.System, default);

    /// <summary>Writes a line only once per connection, such as advice when a window opens.</summary>
    public void TellOnce(Caption text)
    {
        if (_sentOnce.Add(text)) Tell(text);
    }

    /// <summary>Writes a red line, which also shows at the top of the screen at once, even if others are queued.</summary>
    public void Warn(Caption text) => Say(text, ChatType.System, Theme.Bad);

    /// <summary>The client ignores the fourth byte of the colour.</summary>
    void Say(Caption text, ChatType channel, Color color) => Send(PacketCode.MESSAGE, packet =>
        packet.AddUInt8((byte)channel).AddUInt8(color.R).AddUInt8(color.G).AddUInt8(color.B).AddUInt8(0).AddString(text));

    /// <summary>Opens a message box without a title, for a refusal that the client has no text for.</summary>
    public void ShowBox(Caption text) => Send(PacketCode.MESSAGE_BOX, packet => packet.AddString("").AddString(text));

    /// <summary>Sends a packet. Texts in its body are in the player's language.</summary>
    public void Send(ushort code, Action<OutPacket>? body = null)
    {
        using var scope = UseLanguage(Language);
        Send(OutPacket.Create(code, body));
    }

    /// <summary>Sends a packet that contains only a result.</summary>
    public void Send(ushort code, byte result) => Send(OutPacket.Create(code).AddUInt8(result));

    public void Send(OutPacket packet)
    {
        Server.OnSend?.Invoke(packet);
        if (!Server.IsSilent) SendRaw(_encode.Encode(packet));
    }

    /// <summary>Sends bytes as they are. Tests use it for invalid frames.</summary>
    public void SendRaw(byte[] data)
    {
        switch (Server.StreamSplit)
        {
            case StreamSplit.Frames:
                Wire.Send(data);
                break;
            case StreamSplit.Bytes:
                foreach (var piece in data) Wire.Send([piece]);
                break;
            case StreamSplit.Steps:
                _unsent.AddRange(data);
                break;
        }
    }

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
        if (Server.DisconnectsAt == code)
        {
            Close();
            return;
        }
        if (Server.IsGame && Realm.IgnoredCodes.Contains(code)) return;
        var table = Server.IsGame ? Realm.GamePackets : Realm.ConnectPackets;
        if (!table.TryGetValue(code, out var answer) || !answer.IsFor(this)) return;
        using var scope = UseLanguage(Language);
        Realm.Guard(() => answer.Run(this, new InPacket(code, body)), $"answer to packet {code}");
    }

    void IWireListener.Connected() { }

    void IWireListener.Received(ReadOnlySpan<byte> data)
    {
        if (!_frames.WriteData(data)) Wire.Close();
    }

    void IWireListener.Ended() => Realm.Post(() => Server.Leave(this));
}
